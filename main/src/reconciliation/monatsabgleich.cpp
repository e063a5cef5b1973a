/*
 * Compares the months of a row at a cost centre with what their postings add up to, and turns
 * differences into findings and into months to be set anew. Rows have to be handed over in
 * ascending order of cost centre and row. The postings lie in the same order in m_offene, which is
 * used up from the front, so a row that came too late would miss its postings. Manual allocation
 * rows can be judged only over all cost centres, so their findings wait in m_umlagen until Beende,
 * which has to be the last call.
 */
#include "monatsabgleich.h"

#include "befundtext.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "utilbox/rounding.h"

#include <algorithm>

inline namespace zerna {

using namespace reconciliation;

namespace {

constexpr std::size_t fix = TKostElementWerte::ZeileFix, variabel = TKostElementWerte::ZeileVariabel,
                      menge = TKostElementWerte::ZeileMenge;

double Summe(const Buchungswert::Werte& werte) {
    return werte[fix] + werte[variabel];
}

// From 0.001 on, also where that is a little less in a double.
bool Weicht(double ist, double soll) {
    // A difference of 0.0009999999 is rounded to 0.001 and counts, 0.0009 doesn't. The test is
    // negated because comparisons with NaN are false: a NaN that comes through the rounding then
    // counts as a difference.
    return !(GerundetAuf(std::abs(ist - soll), 6) < 0.001);
}

} // namespace

// --- side by side

void Monatsabgleich::Vergleiche(const Istreihe& reihe) {
    const std::uint64_t platz = Posten::Platz(reihe.kst, reihe.zeile, 0);
    // Postings in front of this row belong to rows without stored values and are compared with
    // zeros first. If row 5 of a cost centre has postings only and row 7 is handed over, row 5 is
    // dealt with here, and Nimm then finds row 7 at the front.
    VergleicheOhneWerte(platz);
    VergleicheReihe(reihe, Nimm(platz));
}

// Without this an allocation would look unbalanced: if -500 stands at a known cost centre and 500
// at the lost one, the sum would stay at -500 and the known one would be reported.
void Monatsabgleich::ZaehleMit(const Istreihe& reihe) {
    if (IsManuell(reihe.zeile))
        for (std::int32_t monat = 0; monat < std::ssize(reihe.werte); ++monat) (void)Zaehle(reihe, monat);
}

bool Monatsabgleich::IsManuell(std::uint32_t zeile) const {
    const Stammnummern::Art* const art = m_nummern.Zeile(zeile);
    return art && *art == Stammnummern::Art::ManuelleZeile;
}

// Those of the same cost centre and row.
Monatsabgleich::Postenliste Monatsabgleich::Nimm(std::uint64_t platz) {
    // Looks only at the front and stops at the first posting of another row, so the result is
    // empty for a row without postings.
    const auto ende =
        std::ranges::find_if(m_offene, [&](const Posten& posten) { return posten.Reihe() != platz; });
    const auto anzahl = static_cast<std::size_t>(ende - m_offene.begin());
    const Postenliste genommene = m_offene.first(anzahl);
    m_offene = m_offene.subspan(anzahl);
    return genommene;
}

void Monatsabgleich::VergleicheOhneWerte(std::uint64_t bis) {
    // Nimm gets the row of the front posting itself and so takes at least that one, which brings
    // the loop to its end.
    while (!m_offene.empty() && m_offene.front().platz < bis) {
        Istreihe leere;
        leere.kst = m_offene.front().beleg->kst;
        leere.zeile = m_offene.front().beleg->zeile;
        VergleicheReihe(leere, Nimm(m_offene.front().Reihe()));
    }
}

void Monatsabgleich::Beende() {
    VergleicheOhneWerte(~std::uint64_t{0});
    // What runs wrote adds up to nothing over all cost centres, and has no vouchers.
    for (const auto& [wo, umlage] : m_umlagen) {
        // With -500 at one cost centre, 500 at another and no vouchers, the findings of both are
        // dropped. With 400 at the second the sum is -100, and both are passed on.
        if (!umlage.hatBelege && IsGleich(umlage.betrag, 0) && IsGleich(umlage.menge, 0)) continue;
        m_befunde.alle.insert(m_befunde.alle.end(), umlage.befunde.alle.begin(), umlage.befunde.alle.end());
        m_befunde.monate.insert(m_befunde.monate.end(), umlage.befunde.monate.begin(),
                                umlage.befunde.monate.end());
    }
}

// --- a row at a cost centre

void Monatsabgleich::VergleicheReihe(const Istreihe& reihe, Postenliste posten) {
    const bool isManuell = IsManuell(reihe.zeile);
    // The row needs master data, since its kind is read here without a test for null. Rows that
    // are neither manual nor Bebuchbar are left alone.
    if (!isManuell && *m_nummern.Zeile(reihe.zeile) != Stammnummern::Art::Bebuchbar) return;
    for (std::int32_t monat = 0; monat < std::ssize(reihe.werte); ++monat) {
        // Within a row the postings are sorted by month, so each round cuts its month off the
        // front. A month without postings is compared as well, and its values then have to be
        // zero.
        const auto ende =
            std::ranges::find_if(posten, [&](const Posten& each) { return each.Monat() != monat; });
        const Postenliste desMonats(posten.begin(), ende);
        posten = Postenliste(ende, posten.end());
        if (!isManuell) {
            VergleicheMonat(reihe, monat, desMonats, m_befunde);
            continue;
        }
        Umlagemonat& umlage = Zaehle(reihe, monat);
        // One voucher at any cost centre is enough for this row and month to be reported even if
        // the sums are zero.
        umlage.hatBelege |= !desMonats.empty() || m_belege.IsVerlassen(reihe.zeile, monat);
        VergleicheMonat(reihe, monat, desMonats, umlage.befunde);
    }
}

Monatsabgleich::Umlagemonat& Monatsabgleich::Zaehle(const Istreihe& reihe, std::int32_t monat) {
    const Werte& ist = reihe.werte[static_cast<std::size_t>(monat)];
    // The first access creates the entry with zeros. Each call adds to it, so a row at a cost
    // centre may be counted only once.
    Umlagemonat& umlage = m_umlagen[{reihe.zeile, monat}];
    umlage.betrag += Summe(ist);
    umlage.menge += ist[menge];
    return umlage;
}

// A difference that is gone once the vouchers are mended is theirs, and no finding of its own.
void Monatsabgleich::VergleicheMonat(const Istreihe& reihe, std::int32_t monat, Postenliste posten,
                                     Befunde& out) const {
    const auto index = static_cast<std::size_t>(monat);
    const Werte& ist = reihe.werte[index];
    const Soll soll = Rechne(posten, false);
    std::vector<PtString> unterschiede = Unterschiede(ist, soll);
    if (unterschiede.empty()) return;
    // Example: a voucher of 200 was never posted and the month holds 0. Mended vouchers give 200,
    // the former state gives 0 and matches, so the month is noted with its new values but gets no
    // finding of its own.
    const bool isErklaert = reihe.keineZahl[index] || Unterschiede(ist, Rechne(posten, true)).empty();
    // The amount of a voucher whose row or cost centre is gone may be among them.
    const bool behebbar = isErklaert || !m_belege.IsUngeklaert(monat);
    if (behebbar) out.monate.push_back({reihe.kst, reihe.zeile, monat, soll.werte});
    if (isErklaert) return;
    for (const PtString& unterschied : unterschiede)
        out.alle.push_back({.art = Befundart::Saldo,
                            .text = Saldentext(m_wj, reihe.kst, reihe.zeile, monat) + unterschied,
                            .behebbar = behebbar,
                            .kst = reihe.kst,
                            .zeile = reihe.zeile,
                            .monat = monat});
}

// What posting them one after the other gives. `bisher`: as they are before they are mended.
Monatsabgleich::Soll Monatsabgleich::Rechne(Postenliste posten, bool bisher) const {
    Soll soll;
    for (const Posten& each : posten) {
        const Beleg& beleg = *each.beleg;
        const Belegabgleich::Bisher* const alt = bisher ? m_belege.FindBisher(beleg) : nullptr;
        if (alt && !alt->gebucht) continue;
        soll.hatBelege = true;
        Buchungswert wert{beleg.kst,         beleg.zeile,  each.Monat(),
                          beleg.wertart,     beleg.betrag, alt ? alt->menge : beleg.menge,
                          {beleg.fixProzent}};
        wert.SucheGrenze(*m_wj.GetKreis());
        soll.teilt = soll.teilt && !wert.HatGrenze();
        // Auf gets the total so far, because with a limit the split into fixed and variable
        // depends on what the month already holds. One voucher with a limit clears `teilt`, and
        // the split is then no longer compared.
        const Werte neue = wert.Auf(soll.werte);
        // Rounding after each posting keeps the small errors of doubles from adding up over many
        // vouchers.
        for (std::size_t art = 0; art < neue.size(); ++art)
            soll.werte[art] = GerundetAuf(soll.werte[art] + neue[art], 6);
    }
    return soll;
}

// --- words

std::vector<PtString> Monatsabgleich::Unterschiede(const Werte& ist, const Soll& soll) const {
    std::vector<PtString> texte;
    const auto melde = [&](const char* text, double saldo, double summe) {
        texte.push_back(text + Betragstext(saldo) + " und Summe der Buchungen " + Betragstext(summe) + ".");
    };
    constexpr const char* arten[] = {"-> Differenz zwischen Betragssaldo (Fixwert) ",
                                     "-> Differenz zwischen Betragssaldo (Variabel) ",
                                     "-> Differenz zwischen Betragssaldo (Menge): "};
    // Here each kind has to be zero by itself: fixed 50 and variable -50 give two texts, although
    // their sum is 0.
    if (!soll.hatBelege) {
        for (std::size_t art = 0; art < ist.size(); ++art)
            if (!IsNull(ist[art])) melde(arten[art], ist[art], 0);
        return texte;
    }
    // The split matters only if the totals agree: 60 fixed and 40 variable against 70 and 30 are
    // both 100, so the fixed amounts are reported, 60 against 70. The variable difference follows
    // from that and gets no text.
    if (Weicht(Summe(ist), Summe(soll.werte)))
        melde("  -> Differenz zwischen Betragssaldo ", Summe(ist), Summe(soll.werte));
    else if (soll.teilt && Weicht(ist[fix], soll.werte[fix]))
        melde(arten[fix], ist[fix], soll.werte[fix]);
    if (Weicht(ist[menge], soll.werte[menge]))
        melde("-> Differenz zwischen Mengensaldo ", ist[menge], soll.werte[menge]);
    return texte;
}

} // namespace zerna
