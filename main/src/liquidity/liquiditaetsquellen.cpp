// What the amounts of the liquidity preview are made of.
#include "rechnung.h"

#include "costcentres/kostenstelle.h"
#include "fwcore/tmandant.h"
#include "utilbox/rounding.h"

#include <algorithm>

inline namespace zerna {

using namespace liquidity;

using Art = Liquiditaetsart;
using Quelle = Liquiditaetsquelle;

// Hands over the sources of one line and month one after the other. Fuelle adds up their payments
// and Quellen lists them, so a total and its list come from the same amounts. The methods called
// here report unconverted amounts; the wrapper multiplies a copy by the rate and leaves
// percentages and tax rates alone.
void Liquiditaet::Rechnung::Nenne(const Liquiditaetszeile& zeile, TMonatJahr monat, const Nimm& nimm) const {
    const auto inWaehrung = [&](Quelle quelle) {
        quelle.betrag *= optionen.kurs;
        quelle.zahlung *= optionen.kurs;
        nimm(quelle);
    };
    // There is no return here, because what the user entered adds to the other sources, as with a
    // loan line that has details as well.
    if (const Eigenzeile* const eigene = FindeEigene(zeile.nummer)) NenneEingabe(*eigene, monat, inWaehrung);
    // Has to come before the switch: a line with an open balance is paid from its distribution,
    // whatever its kind.
    if (m_offene.contains(zeile.nummer)) return NenneBestand(zeile.nummer, monat, inWaehrung);
    switch (zeile.art) {
    case Art::Einnahme:
    case Art::Ausgabe:
        return m_plaene.at(zeile.nummer).NenneZahlungen(monat, m_leser->JahrOf(monat), inWaehrung);
    case Art::Umsatzsteuer:
        return NenneUmsatzsteuer(monat, inWaehrung);
    case Art::Steuern:
        return NenneSteuern(monat, inWaehrung);
    default:
        NenneDetails(zeile.art, monat, inWaehrung);
    }
}

void Liquiditaet::Rechnung::NenneEingabe(const Eigenzeile& zeile, TMonatJahr monat, const Nimm& nimm) const {
    // Months outside the series read as 0 and give no source. With a reference, the source names
    // the line the amounts were read from.
    const double wert = zeile.werte[monat];
    if (wert != 0)
        nimm({.art = Quelle::Eingabe,
              .monat = monat,
              .zeile = zeile.bezug ? zeile.bezug : zeile.nummer,
              .betrag = wert,
              .zahlung = wert});
}

void Liquiditaet::Rechnung::NenneBestand(std::uint32_t zeile, TMonatJahr monat, const Nimm& nimm) const {
    const Offene& bestand = m_offene.at(zeile);
    // A month before the first one would be negative and turns into a huge index, so the size
    // check below covers both ends.
    const auto spaet = static_cast<std::size_t>(monat - monate.von);
    const double prozent = spaet < bestand.anteile.size() ? bestand.anteile[spaet] : 0;
    // A balance of 10000 with 25 percent in the second month gives a payment of 2500 there. The
    // source is dated to the month before the preview, where the balance stands.
    if (bestand.betrag * prozent != 0)
        nimm({.art = Quelle::Bestand,
              .monat = Verschoben(monate.von, -1),
              .zeile = zeile,
              .betrag = bestand.betrag,
              .prozent = prozent,
              .zahlung = bestand.betrag * prozent / 100,
              .istwert = true});
}

void Liquiditaet::Rechnung::NenneDetails(Art art, TMonatJahr monat, const Nimm& nimm) const {
    // Items of the own client get client 0, so a number other than 0 marks an item that comes from
    // elsewhere.
    const std::uint32_t eigener = projekt.GetMandant()->GetMandantNr();
    for (const TKostDetailItemInfo& posten : m_details->Posten(art, monat))
        nimm({.art = Quelle::Detail,
              .monat = monat,
              .zeile = posten.zeile,
              .kst = posten.kst,
              .mandant = posten.mandant == eigener ? 0 : posten.mandant,
              .name = posten.name,
              .betrag = posten.betrag,
              .zahlung = Detailposten::Zahlung(art, posten)});
}

// Costs bring input tax back, revenues make it due.
void Liquiditaet::Rechnung::NenneUmsatzsteuer(TMonatJahr monat, const Nimm& nimm) const {
    // One payment month can settle several months. Those before the preview count as actual,
    // except for investments, which have no line number.
    m_steuertermine.JeMonat(monat, [&](TMonatJahr von) {
        const bool istwert = von < monate.von;
        const auto nenne = [&](std::uint32_t zeile, double netto, double steuer) {
            // Tax other than zero also means a net amount other than zero for the plans below, so
            // the rate can be divided out.
            if (steuer != 0)
                nimm({.art = Quelle::Steuer,
                      .monat = von,
                      .zeile = zeile,
                      .betrag = netto,
                      .steuersatz = steuer / netto * 100,
                      .zahlung = steuer,
                      .istwert = istwert && zeile});
        };
        for (const auto& [nummer, plan] : m_plaene) {
            const double satz = plan.steuersaetze[von];
            if (satz == 0) continue;
            const double netto = plan.Steuerbasis(von, m_leser->JahrOf(von));
            nenne(nummer, netto, netto * satz / 100);
        }
        for (const TKostDetailItemInfo& posten : m_details->Posten(Art::Investitionen, von)) {
            // An item of 1190 with 190 input tax has a net amount of 1000 and a rate of 19. If the
            // item is 190 of pure tax, the net amount is 0 and the tax itself serves as base,
            // which gives 100 percent.
            const double netto = posten.betrag - posten.vorsteuer;
            nenne(0, IsNull(netto) ? posten.vorsteuer : netto, posten.vorsteuer); // it may be nothing but tax
        }
    });
    // Comes on top of the tax settled in that month and lowers the payment.
    if (m_vorauszahlung != 0 && monat == m_vorauszahlungsmonat)
        nimm({.art = Quelle::Vorauszahlung,
              .monat = monat,
              .betrag = -m_vorauszahlung,
              .zahlung = -m_vorauszahlung});
}

// The amounts are stored positive as costs and leave as negative payments. With a later due date,
// the months that fall due in this month are reported under their own date; otherwise the month
// pays its own tax.
void Liquiditaet::Rechnung::NenneSteuern(TMonatJahr monat, const Nimm& nimm) const {
    const auto nenne = [&](TMonatJahr von) {
        const double betrag = m_steuern[von];
        if (betrag != 0)
            nimm({.art = Quelle::Planmonat,
                  .monat = von,
                  .zeile = m_steuerzeile,
                  .betrag = betrag,
                  .zahlung = -betrag,
                  .istwert = von < monate.von});
    };
    if (m_spaetereSteuer)
        m_spaetereSteuer->JeMonat(monat, nenne);
    else
        nenne(monat);
}

// --- for lists

// What the user may not see of a row stays together, with what rounding leaves.
void Liquiditaet::Rechnung::TeileNachStellen(Quelle summe, const Zeilenplan* plan,
                                             std::vector<Quelle>& out) const {
    // The kind of value has to be the one the total was read with, or the parts would not add up
    // to it.
    const bool fest = plan && plan->weise.festeMonate;
    // The total has already been converted by Nenne, so the parts need the rate as well as the
    // sign of the plan.
    const double mal = (plan ? plan->vorzeichen : 1) * optionen.kurs;
    const std::int32_t wertart = summe.istwert ? Wertart::Ist : fest ? Wertart::Plan : optionen.wertart;
    // LiesWerte has taken this cost centre out of the planned amounts, so it must not appear as a
    // part of them.
    const std::uint32_t ohne = plan && plan->nummer == m_zinsziel.zeile ? m_zinsziel.kst : 0;
    const std::vector<double> betraege =
        m_leser->JeStelle({summe.zeile, 0, wertart, optionen.alternative}, m_stellen, summe.monat);
    // Carries tax and percentage over to the parts. With an amount of 1000 and a payment of 595, a
    // cost centre with 400 gets 238, and 600 with 357 remain.
    const double jeBetrag = summe.zahlung / summe.betrag;
    for (std::size_t i = 0; i < betraege.size(); ++i) {
        if (betraege[i] == 0 || m_stellen[i] == ohne) continue;
        Ref<TKostStelle> stelle;
        (void)kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(m_stellen[i]));
        // A skipped cost centre is not subtracted, so its share stays in the remainder without
        // being named.
        if (!stelle || !DarfSehen(*kreis.GetMandantBase(), *stelle)) continue;
        Quelle& teil = out.emplace_back(summe);
        teil.kst = m_stellen[i];
        teil.name = stelle->GetBezeichnung(-1);
        teil.betrag = betraege[i] * mal;
        teil.zahlung = teil.betrag * jeBetrag;
        summe.betrag -= teil.betrag;
        summe.zahlung -= teil.zahlung;
    }
    if (!IsNull(summe.zahlung)) out.push_back(summe);
}

PtString Liquiditaet::Rechnung::NameOf(const Quelle& quelle) const {
    switch (quelle.art) {
    case Quelle::Steuer:
        return quelle.zeile ? kreis.GetZeilenBezeichnung(quelle.zeile, false, -1) : "VSt Investition";
    case Quelle::Vorauszahlung:
        return "Dauerfristkorrektur";
    case Quelle::Bestand:
        return m_offene.at(quelle.zeile).name;
    case Quelle::Eingabe: {
        // The number may be that of a referenced line, which need not be one of the user's own;
        // then the name comes from the unit.
        const Eigenzeile* const eigene = FindeEigene(quelle.zeile);
        return eigene ? eigene->name : kreis.GetZeilenBezeichnung(quelle.zeile, false, -1);
    }
    default:
        return quelle.name;
    }
}

std::vector<Quelle> Liquiditaet::Rechnung::Quellen(const Liquiditaetszeile& zeile, TMonatJahr monat) const {
    std::vector<Quelle> quellen;
    if (!monate.Hat(monat)) return quellen;
    // The tax line may also be among the plans, but its amounts were read without the sign of a
    // plan, so it is split without one.
    const auto plan = zeile.art == Art::Steuern ? m_plaene.end() : m_plaene.find(zeile.nummer);
    Nenne(zeile, monat, [&](const Quelle& quelle) {
        if (quelle.art == Quelle::Planmonat) {
            TeileNachStellen(quelle, plan == m_plaene.end() ? nullptr : &plan->second, quellen);
        } else {
            quellen.push_back(quelle);
            quellen.back().name = NameOf(quelle);
        }
    });
    return quellen;
}

} // namespace zerna
