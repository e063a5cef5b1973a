#include "belegabgleich.h"

#include "befundtext.h"
#include "fwcore/periode.h"
#include "objectdb/ptallset.h"
#include "postings/buchungsstapel.h"
#include "postings/eingabepuffer.h"
#include "postings/zustand.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "rows/kostzeile.h"
#include "utilbox/rounding.h"
#include "values/wertecontent.h"

#include <algorithm>
#include <map>

inline namespace zerna {

using namespace postings;
using namespace reconciliation;

namespace {

// All its vouchers are in the values. Those that an old program brought along need not be.
bool IsGanzGebucht(const Stapel& stapel) {
    return stapel.status != StapelOffen && !stapel.name.StartsWith("Dosimport");
}
bool HatMengenpreis(const Beleg& beleg) {
    return beleg.wertart == Belegwert::MengeMalIBL || beleg.wertart == Belegwert::MengeMalPreis;
}

// Another program posted it without a cost centre, and only batches of such programs are distributed.
bool WartetVergebens(const Beleg& beleg, const Stapel& stapel) {
    return !beleg.kst && beleg.uebergeben && !stapel.uebergeben;
}

PtString Falsches(const Ort& ist, const Ort& soll) {
    return ist.datum.SameMonth(soll.datum) ? PtString("Das Wirtschaftsjahr") : Buchungsdatum(ist.datum);
}

} // namespace

Belegabgleich::Belegabgleich(TKostWJ& wj, const Stammnummern& nummern, Jahresbelege& alle,
                             std::vector<Befund>& befunde)
    : m_wj(wj)
    , m_nummern(nummern)
    , m_alle(alle)
    , m_befunde(befunde)
    , m_werte(alle.jahre) {}

const Belegabgleich::Bisher* Belegabgleich::FindBisher(const Beleg& beleg) const {
    const auto found = m_bisher.find(beleg.nummer);
    return found == m_bisher.end() ? nullptr : &found->second;
}

void Belegabgleich::Pruefe() {
    for (Stapel& stapel : m_alle.stapel) PruefeStapelmonat(stapel);
    const Stapel* unvollstaendiger = nullptr;
    for (const Eintrag& eintrag : m_alle.eintraege) {
        const Stapel& stapel = m_alle.StapelOf(eintrag);
        Beleg* const beleg = m_alle.Finde(eintrag.beleg);
        if (!beleg) {
            if (std::exchange(unvollstaendiger, &stapel) != &stapel) // all that are gone are one finding
                Melde(&stapel, Befundart::BelegFehlt,
                      Stapeltext(m_wj, stapel.name) +
                          "  -> Es existieren nicht referenzierte Belege (-2017).");
        } else if (&m_alle.EintragOf(*beleg) != &eintrag) {
            MeldeMehrfach(*beleg, eintrag, stapel);
        } else if (stapel.status != StapelDauer) { // whose vouchers are templates
            PruefeEintrag(*beleg, eintrag, stapel);
        }
    }
    for (const Beleg& beleg : m_alle.belege) {
        if (beleg.eintrag >= 0) continue;
        if (beleg.ort.topf == m_wj.TopfId())
            PruefeOhneStapel(beleg);
        else if (beleg.gebucht && !m_alle.jahre.Mit(beleg.ort))
            PruefeOhneJahr(beleg);
    }
    std::ranges::sort(m_posten, {},
                      [](const Posten& posten) { return std::pair(posten.platz, posten.beleg); });
}

// --- batches

void Belegabgleich::PruefeStapelmonat(Stapel& stapel) {
    if (stapel.status == StapelDauer || !stapel.erster) return;
    if (const Ort richtiger = RichtigerOrt(stapel); richtiger != stapel.ort)
        MeldeStapelmonat(stapel, richtiger);
    if (stapel.ort.topf != m_wj.TopfId() || MonatOf(stapel.ort) >= 0) return;
    LasseOffen(stapel.ort);
    Melde(&stapel, Befundart::Stapelmonat,
          Stapeltext(m_wj, stapel.name) + "  -> " + Buchungsdatum(stapel.ort.datum) +
              " liegt nicht im Wirtschaftsjahr.")
        .behebbar = false;
}

// One wrong field of a batch is no fault of all its vouchers. One that agrees with it is enough: others may
// be there by mistake. A month that no fiscal year has is nobody's.
Ort Belegabgleich::RichtigerOrt(const Stapel& stapel) {
    if (stapel.bestaetigt) return stapel.ort;
    const Ort anderer = OrtDerMeisten(stapel);
    const TKostKreis* const kreis = KreisMit(stapel.ort);
    if (!kreis || anderer == stapel.ort) return anderer;
    const bool bleibt =
        KreisMit(anderer) == kreis ? HatRecht(stapel, anderer) : BleibtImKreis(stapel, anderer);
    return bleibt ? stapel.ort : anderer;
}

// Its vouchers say the other unit. It goes there only where the values of either show that it must.
bool Belegabgleich::BleibtImKreis(const Stapel& stapel, const Ort& anderer) {
    return IsInWerten(stapel, stapel.ort).value_or(true) && !IsInWerten(stapel, anderer).value_or(false);
}

// Null for a month that no fiscal year has.
const TKostKreis* Belegabgleich::KreisMit(const Ort& ort) const {
    const TKostWJ* const wj = m_alle.jahre.Mit(ort);
    return wj ? wj->GetKreis() : nullptr;
}

// That of the batch where none of its vouchers knows better.
Ort Belegabgleich::OrtDerMeisten(const Stapel& stapel) const {
    std::map<std::pair<std::uint32_t, PtDate>, std::int32_t> anzahl;
    for (const Beleg* const beleg : m_alle.BelegeIn(stapel))
        if (KreisMit(beleg->ort)) ++anzahl[{beleg->ort.topf, beleg->ort.datum.Monat()}];
    const auto meiste = std::ranges::max_element(anzahl, {}, [](const auto& ort) { return ort.second; });
    return meiste == anzahl.end() ? stapel.ort : Ort{meiste->first.first, meiste->first.second};
}

// Where its vouchers say another month the values tell who is right. Where they don't, all vouchers together
// count for more than their batch, and some of them for less.
bool Belegabgleich::HatRecht(const Stapel& stapel, const Ort& anderer) {
    const std::optional<bool> hier = IsInWerten(stapel, stapel.ort);
    if (stapel.einig) return hier ? *hier : !IsInWerten(stapel, anderer).value_or(true);
    return hier.value_or(true) || !IsInWerten(stapel, anderer).value_or(false);
}

// Whether the values are as if the batch lay there, by the first of its vouchers. None for what is in no
// values.
std::optional<bool> Belegabgleich::IsInWerten(const Stapel& stapel, const Ort& ort) {
    const Beleg& erster = *stapel.erster;
    if (!KreisMit(ort) || !erster.kst || !erster.gebucht) return {};
    const auto art = erster.wertart == Belegwert::Menge ? Wertvergleich::Menge : Wertvergleich::Betrag;
    double ueberschuss = m_werte.Ueberschuss(erster, ort)[art];
    const auto nimm = [&](const Beleg* beleg) {
        if (beleg && beleg->kst == erster.kst && beleg->zeile == erster.zeile && beleg->gebucht &&
            beleg->ort != ort)
            ueberschuss -= Wertvergleich::Of(*beleg)[art];
    };
    for (const Beleg* const beleg : m_alle.BelegeIn(stapel)) {
        nimm(beleg);
        nimm(m_alle.FindeGegen(*beleg));
    }
    return IsGleich(ueberschuss, 0);
}

void Belegabgleich::MeldeStapelmonat(Stapel& stapel, const Ort& richtiger) {
    const Ort bisher = std::exchange(stapel.ort, richtiger);
    Befund& befund = Melde(&stapel, Befundart::Stapelmonat,
                           Stapeltext(m_wj, stapel.name) + "  -> " + Falsches(bisher, stapel.ort) +
                               " stimmt nicht mit dem " + (stapel.einig ? "aller" : "der meisten") +
                               " Buchungen überein (" + Monatstext(stapel.ort.datum) + ").");
    befund.datum = stapel.ort.datum;
    befund.topf = stapel.ort.topf;
}

void Belegabgleich::MeldeMehrfach(const Beleg& beleg, const Eintrag& eintrag, const Stapel& stapel) {
    const Stapel& bleibt = m_alle.StapelOf(m_alle.EintragOf(beleg));
    const PtString wo = bleibt.nummer == stapel.nummer ? PtString("im Stapel mehrfach")
                                                       : "auch im Stapel \"" + bleibt.name + "\"";
    const Ref<KostBeleg> satz = Satz(beleg);
    Melde(&stapel, Befundart::Mehrfach,
          Ortstext(&stapel, *satz) + "  -> Die Buchung mit der Beleg-Nr " + Belegtext(*satz) +
              ", Kostenstelle: " + beleg.kst + ", Kostenart: " + beleg.zeile + ") ist " + wo + " vorhanden.",
          beleg.nummer)
        .platz = eintrag.platz;
}

// --- vouchers of a batch

// One that got into the list by mistake is judged by the batch that it gets.
void Belegabgleich::PruefeEintrag(Beleg& beleg, const Eintrag& eintrag, const Stapel& stapel) {
    Beleg* const gegen = m_alle.FindeGegen(beleg);
    if (!GehoertWoandershin(beleg, gegen, stapel)) return PruefeBeleg(beleg, gegen, stapel);
    MeldeFalschenStapel(beleg, eintrag, stapel);
    PruefeBeleg(beleg, gegen,
                {.nummer = stapel.nummer,
                 .name = stapel.name,
                 .ort = beleg.ort,
                 .status = StapelAktuell,
                 .fremd = beleg.ort.topf != m_wj.TopfId()});
}

// The values have it in the month that it says, and not in that of the batch. One that waits to be
// distributed is in no values.
bool Belegabgleich::GehoertWoandershin(const Beleg& beleg, const Beleg* gegen, const Stapel& stapel) {
    if (beleg.ort == stapel.ort || !KreisMit(beleg.ort) || !KreisMit(stapel.ort)) return false;
    if (!gegen && WartetVergebens(beleg, stapel)) return true;
    const auto isRichtig = [&](const Beleg& einer) {
        return einer.kst && einer.gebucht && einer.ort == beleg.ort &&
               m_werte.IsWieBelege(einer, beleg.ort) && m_werte.IsWieBelege(einer, stapel.ort);
    };
    return isRichtig(beleg) && (!gegen || isRichtig(*gegen));
}

void Belegabgleich::MeldeFalschenStapel(const Beleg& beleg, const Eintrag& eintrag, const Stapel& stapel) {
    const Ref<KostBeleg> satz = Satz(beleg);
    const TKostKreis& kreis = *KreisMit(beleg.ort);
    Befund& befund =
        Melde(&stapel, Befundart::FalscherStapel,
              Ortstext(&stapel, *satz) + "  -> Die Buchung mit der Beleg-Nr " + Belegtext(*satz) +
                  ", Kostenstelle: " + beleg.kst + ", Kostenart: " + beleg.zeile +
                  ") gehört nicht in diesen Stapel. " +
                  (beleg.kst ? "Ihr Betrag steht in den Monatssalden von " +
                                   (&kreis == m_wj.GetKreis() ? PtString() : kreis.GetBez(-1) + " / ") +
                                   Monatstext(beleg.ort.datum) + "."
                             : PtString("Sie wird dort nicht verteilt.")),
              beleg.nummer);
    befund.platz = eintrag.platz;
    befund.datum = beleg.ort.datum;
    befund.topf = beleg.ort.topf;
    befund.zustand = beleg.gebucht ? BelegGebucht : BelegOffen;
}

void Belegabgleich::PruefeBeleg(Beleg& beleg, Beleg* gegen, const Stapel& stapel) {
    PruefeMonat(beleg, stapel);
    if (gegen) PruefeMonat(*gegen, stapel);
    // The other unit has rows and cost centres of its own.
    if (stapel.ort.topf != m_wj.TopfId() && KreisMit(stapel.ort) != m_wj.GetKreis()) return;
    if (gegen && HatMengenpreis(beleg)) PruefeMengen(beleg, *gegen, stapel);
    const bool isBekannt = PruefeBuchbar(beleg, &stapel);
    const bool isGegenBekannt = gegen && PruefeBuchbar(*gegen, &stapel);
    if (isBekannt && beleg.kst) PruefeGegenbuchung(beleg, gegen, stapel);

    // Both of a pair are in the values, or neither.
    if (!IsGanzGebucht(stapel) && !beleg.gebucht && !(gegen && gegen->gebucht)) return;
    if (isBekannt) PruefeGebucht(beleg, beleg, stapel);
    if (isGegenBekannt) PruefeGebucht(*gegen, beleg, stapel);
}

void Belegabgleich::PruefeMonat(Beleg& beleg, const Stapel& stapel) {
    if (beleg.ort == stapel.ort || !KreisMit(stapel.ort)) return;
    // What a run wrote there has nothing to do with it.
    const bool isInWerten =
        beleg.kst && beleg.gebucht && KreisMit(beleg.ort) && m_werte.IsWieBelege(beleg, beleg.ort);
    if (isInWerten) m_verlassene.emplace(beleg.zeile, MonatOf(beleg.ort));
    const Ort bisher = std::exchange(beleg.ort, stapel.ort);
    const Ref<KostBeleg> satz = Satz(beleg);
    Befund& befund =
        Melde(&stapel, Befundart::Monat,
              Saldentext(m_wj, beleg.kst, beleg.zeile, MonatOf(stapel.ort)) + "-> " +
                  Falsches(bisher, stapel.ort) + " von der Buchung mit der Beleg-Nr. " + satz->m_BelegNr +
                  " stimmt nicht mit der Periode der Referenzliste der Buchungen überein (Text: " +
                  satz->m_BuchungsText + ", Betrag: " + Betragstext(beleg.betrag) + ").",
              beleg.nummer);
    befund.datum = stapel.ort.datum;
    befund.topf = stapel.ort.topf;
    befund.ausWerten = isInWerten && bisher.topf != stapel.ort.topf;
}

void Belegabgleich::PruefeMengen(const Beleg& beleg, Beleg& gegen, const Stapel& stapel) {
    if (IsNull(gegen.menge + beleg.menge)) return;
    m_bisher[gegen.nummer] = {gegen.gebucht, gegen.menge};
    gegen.menge = -beleg.menge;
    const Ref<KostBeleg> satz = Satz(beleg);
    Melde(&stapel, Befundart::Gegenmenge,
          Ortstext(&stapel, *satz) + "  -> Die Menge in der Buchung mit Beleg-Nr. " + satz->m_BelegNr.Trim() +
              " (Text: " + satz->m_BuchungsText + ") zu der manuellen Umlagezeile " + beleg.zeile +
              " ist nicht in der abgebenden Kostenstelle " + gegen.kst + " gespeichert.",
          gegen.nummer)
        .soll = gegen.menge;
}

void Belegabgleich::PruefeGegenbuchung(const Beleg& beleg, bool hatGegen, const Stapel& stapel) {
    if (hatGegen && !beleg.ohneVerweis) return;
    if (!hatGegen && beleg.gegen && !stapel.BrauchtGegenbuchung()) return MeldeOhneGegenbeleg(beleg, &stapel);
    if (!hatGegen && !stapel.BrauchtGegenbuchung()) return;
    const Ref<KostBeleg> satz = Satz(beleg);
    Melde(&stapel, Befundart::GegenbuchungFehlt,
          Ortstext(&stapel, *satz) + "  -> In Buchung mit der Beleg-Nr " + Belegtext(*satz) +
              ", Kostenstelle: " + beleg.kst + ", Kostenart " + beleg.zeile + ") fehlt die Gegenbuchung.",
          beleg.nummer)
        .behebbar = false;
}

void Belegabgleich::PruefeGebucht(Beleg& beleg, const Beleg& gelisteter, const Stapel& stapel) {
    if (beleg.kst && !beleg.gebucht) {
        const Ref<KostBeleg> satz = Satz(gelisteter);
        const bool isGegen = &beleg != &gelisteter;
        Befund& befund = Melde(
            &stapel, Befundart::NichtGebucht,
            Ortstext(&stapel, *satz) + (isGegen ? "  -> Die Gegenbuchung zu Buchung" : "  -> Die Buchung") +
                " mit der Beleg-Nr " + Belegtext(*satz) + ") ist nicht in den Monatssaldo zu Kostenstelle " +
                beleg.kst + " und Kostenart " + beleg.zeile + " eingerechnet.",
            beleg.nummer);
        // What people post on such a row no more is in no month that the check knows.
        befund.behebbar = *m_nummern.Zeile(beleg.zeile) != Stammnummern::Art::Umlage;
        befund.zustand = !isGegen && stapel.status == StapelJournalisiert ? BelegJournalisiert : BelegGebucht;
        Ref<TKostZeile> zeile;
        if (beleg.fixProzent < 0 && Belegwert::IsKostenart(beleg.wertart) &&
            m_wj.GetKreis()->GetZeile(zeile.Out(), static_cast<std::int32_t>(beleg.zeile)).Ok())
            beleg.fixProzent = Fixanteil::Of(*zeile).prozent;
        befund.soll = beleg.fixProzent;
        m_bisher.try_emplace(beleg.nummer, Bisher{false, beleg.menge});
    }
    Verbuche(beleg);
}

// One that can't be posted as it is counts in no month until people have put it right.
bool Belegabgleich::PruefeBuchbar(const Beleg& beleg, const Stapel* stapel) {
    if (PruefeStammdaten(beleg, stapel) && PruefeBetrag(beleg, stapel)) return true;
    LasseOffen(beleg.ort);
    return false;
}

bool Belegabgleich::PruefeBetrag(const Beleg& beleg, const Stapel* stapel) {
    const bool hatWertart = beleg.wertart >= Belegwert::Gesamt && beleg.wertart <= Belegwert::Betrag;
    if (hatWertart && IsZahl(beleg.betrag) && IsZahl(beleg.fixProzent) &&
        (Belegwert::IsKostenart(beleg.wertart) || IsZahl(beleg.menge)))
        return true;
    const Ref<KostBeleg> satz = Satz(beleg);
    Melde(stapel, Befundart::OhneBetrag,
          Ortstext(stapel, *satz) + "  -> Die Buchung mit der Beleg-Nr " + Belegtext(*satz) +
              ", Kostenstelle: " + beleg.kst + ", Kostenart: " + beleg.zeile +
              ") hat keinen gültigen Betrag. Dieser Fehler kann nicht automatisch behoben werden.",
          beleg.nummer)
        .behebbar = false;
    return false;
}

// A row or cost centre that takes no postings is as good as none.
bool Belegabgleich::PruefeStammdaten(const Beleg& beleg, const Stapel* stapel) {
    const auto fehlt = [](const Stammnummern::Art* art) { return !art || *art == Stammnummern::Art::Andere; };
    const bool ohneZeile = fehlt(m_nummern.Zeile(beleg.zeile)),
               ohneStelle = beleg.kst ? fehlt(m_nummern.Stelle(beleg.kst)) : !beleg.verteilbar;
    if (!ohneZeile && !ohneStelle) return true;
    const PtString zeile = PtString("Kostenart (") + beleg.zeile + ")",
                   stelle = PtString("die Kostenstelle (") + beleg.kst + ")";
    const Ref<KostBeleg> satz = Satz(beleg);
    Melde(stapel, Befundart::StammdatenFehlen,
          Ortstext(stapel, *satz) + "  -> Für die Buchung mit der Beleg-Nr " + Belegtext(*satz) +
              ") existiert " +
              (ohneZeile && ohneStelle ? "weder " + stelle + " noch " + zeile + "."
               : ohneZeile             ? "die " + zeile + " nicht."
                                       : stelle + " nicht.") +
              " Dieser Fehler kann nicht automatisch behoben werden.",
          beleg.nummer)
        .behebbar = false;
    return false;
}

// --- vouchers that no batch lists

void Belegabgleich::PruefeOhneStapel(const Beleg& beleg) {
    const std::int32_t monat = MonatOf(beleg.ort);
    Befund& befund = MeldeOhneStapel(beleg, monat >= 0);
    befund.topf = beleg.ort.topf;
    befund.datum = beleg.ort.datum;
    befund.zustand = beleg.gebucht ? BelegGebucht : BelegOffen;
    if (beleg.gegen && !m_alle.Finde(beleg.gegen)) MeldeOhneGegenbeleg(beleg, nullptr);
    if (!PruefeBuchbar(beleg, nullptr) || !beleg.gebucht) return;
    if (monat < 0) LasseOffen(beleg.ort);
    Verbuche(beleg);
}

// Nobody knows whether its month is right, but this year may have the amount. Its own one tells of it, if
// there is such a year.
void Belegabgleich::PruefeOhneJahr(const Beleg& beleg) {
    LasseOffen({m_wj.TopfId(), beleg.ort.datum});
    if (!m_alle.jahre.MitTopf(beleg.ort.topf)) MeldeOhneStapel(beleg, false);
}

// A template has no month, either. In a batch it would be posted.
Befund& Belegabgleich::MeldeOhneStapel(const Beleg& beleg, bool hatMonat) {
    const PtString ohneMonat = PtString(" Sie hat auch keinen Monat eines Wirtschaftsjahres (Id ") +
                               beleg.nummer + "). Bitte löschen Sie sie, und buchen Sie neu.";
    Befund& befund =
        Melde(nullptr, Befundart::OhneStapel,
              Jahrestext(m_wj) + "  -> Die Buchung mit der Beleg-Nr. " + Ganzertext(*Satz(beleg)) +
                  ") ist in keinem Buchungsstapel vorhanden." + (hatMonat ? PtString() : ohneMonat),
              beleg.nummer);
    befund.behebbar = hatMonat;
    return befund;
}

void Belegabgleich::MeldeOhneGegenbeleg(const Beleg& beleg, const Stapel* stapel) {
    const Ref<KostBeleg> satz = Satz(beleg);
    Melde(stapel, Befundart::GegenbelegFehlt,
          Jahrestext(m_wj) + "  -> Zu der Buchung mit der Beleg-Nr. " + Ganzertext(*satz) +
              ") existiert der Gegenbeleg nicht mehr.",
          beleg.nummer)
        .behebbar = false;
}

// --- what all of them use

Befund& Belegabgleich::Melde(const Stapel* stapel, Befundart art, const PtString& text, std::int32_t beleg) {
    std::vector<Befund>& liste = stapel && stapel->fremd ? m_anderswo : m_befunde;
    return liste.emplace_back(
        Befund{.art = art, .text = text, .stapel = stapel ? stapel->nummer : 0, .beleg = beleg});
}

void Belegabgleich::Verbuche(const Beleg& beleg) {
    const std::int32_t monat = MonatOf(beleg.ort);
    if (beleg.kst && monat >= 0) m_posten.push_back({Posten::Platz(beleg.kst, beleg.zeile, monat), &beleg});
}

void Belegabgleich::LasseOffen(const Ort& ort) {
    const std::int32_t monat = MonatOf(ort);
    if (monat < 0)
        m_ungeklaert.fill(true);
    else
        m_ungeklaert[static_cast<std::size_t>(monat)] = true;
}

std::int32_t Belegabgleich::MonatOf(const Ort& ort) const {
    return MonatIn(m_wj, ort);
}

// For the text of a finding. One that can't be read any more is told without its words.
Ref<KostBeleg> Belegabgleich::Satz(const Beleg& beleg) const {
    PtBase& base = m_wj.GetRecord()->Base();
    Ref<KostBeleg> satz;
    return PtObject::Find({beleg.nummer, base.Number()}, satz.Out()).Ok() ? satz : MakeRef<KostBeleg>(base);
}

PtString Belegabgleich::Ortstext(const Stapel* stapel, const KostBeleg& beleg) const {
    if (!stapel) return Jahrestext(m_wj);
    return Stapeltext(m_wj, stapel->name) + " / Buchungsdatum: " + Monatstext(beleg.m_Buchungsdatum);
}

} // namespace zerna
