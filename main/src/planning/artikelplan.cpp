/*
 * Plans sales and costs by product. A product holds quantities, prices and cost percentages by
 * month, and turnover is derived from them, so entering a turnover works backwards into quantity
 * and price, through SetUmsatz and SetzeBetrag. The plan creates products, carries them over from
 * the previous year and writes and reads them as lines of a file. A sales plan can also feed a
 * second row with the cost of the goods.
 */
#include "planning/artikelplan.h"

#include "planinfo.h"
#include "planning/planzeile.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "rows/kostart.h"
#include "utilbox/messagequeue.h"
#include "utilbox/rounding.h"

#include <algorithm>
#include <numeric>

inline namespace zerna {

namespace {

constexpr std::uint32_t nurBetrag = 0x1, mengenGelten = 0x8; // of the flags of a product, and of the plan
constexpr const char* zeileWE = "ZeileWE";

} // namespace

// --- a product

double TKostDetailProdukt::GetMenge(std::int32_t monat) const {
    return Summe(monat, m_mengen);
}
double TKostDetailProdukt::GetUmsatz(std::int32_t monat) const {
    // Rounding to 8 places takes out the noise of a price that came from a division: 3 units at
    // 100 / 3 read as 100 again.
    return Summe(monat, [&](std::size_t each) { return GerundetAuf(m_mengen[each] * m_preise[each], 8); });
}
double TKostDetailProdukt::GetWEeff(std::int32_t monat) const {
    return Summe(monat, [&](std::size_t each) {
        return m_mengen[each] * m_preise[each] * m_wareneinsatz[each] / 100;
    });
}
// Prices don't add up, so that of the year is the average weighted by quantity: 10 units at 2 and
// 30 at 4 give 140 / 40 = 3.5. A year without quantity has the price 0.
double TKostDetailProdukt::GetPreis(std::int32_t monat) const {
    if (monat != Jahr) return Summe(monat, m_preise);
    const double menge = GetMenge(Jahr);
    return IsNull(menge) ? 0 : GetUmsatz(Jahr) / menge;
}
double TKostDetailProdukt::GetWE(std::int32_t monat) const {
    if (monat != Jahr) return Summe(monat, m_wareneinsatz);
    // Weighted by turnover: 100 at 50 % and 300 at 10 % cost 80, which is 20 % of 400.
    const double umsatz = GetUmsatz(Jahr);
    return IsNull(umsatz) ? 0 : GetWEeff(Jahr) / umsatz * 100;
}

double TKostDetailProdukt::GetWert(std::int32_t art, std::int32_t monat) const {
    switch (art) {
    case TKostDetailArtikelplan::Menge:
        return GetMenge(monat);
    case TKostDetailArtikelplan::Preis:
        return GetPreis(monat);
    case TKostDetailArtikelplan::WEProzent:
        return GetWE(monat);
    case TKostDetailArtikelplan::Umsatz:
        return GetUmsatz(monat);
    default:
        return GetWEeff(monat);
    }
}

void TKostDetailProdukt::SetUmsatz(std::int32_t monat, double umsatz) {
    if (monat == Jahr) {
        Reihe bisher{};
        for (std::size_t each = 0; each < Monate(); ++each) bisher[each] = m_mengen[each] * m_preise[each];
        // The year goes to the months in proportion to what they have so far, in cents.
        // SetzeBetrag then keeps each share to the cent, which the whole units for a single month
        // below may not.
        const std::vector<double> betraege = Verteile(umsatz, bisher, 0.01);
        for (std::size_t each = 0; each < Monate(); ++each) SetzeBetrag(each, betraege[each]);
    } else if (monat >= 0 && monat < Jahr) {
        const auto each = static_cast<std::size_t>(monat);
        const bool hatPreis = !m_ohneMenge && !IsNull(m_preise[each]);
        // A known price is kept and the quantity follows in whole units, so the turnover may
        // differ from the entry: 100 at a price of 30 gives 3 units and 90. If it rounds to 0
        // units, as 10 at 30 does, SetzeBetrag stores 1 unit at 10 instead.
        const double menge = hatPreis ? Runde0NK(umsatz / m_preise[each]) : 0;
        if (menge != 0)
            m_mengen[each] = menge;
        else
            SetzeBetrag(each, umsatz);
    }
}

// To the cent: the quantity stays as near as whole units allow, and the price follows. A product without any
// quantity is planned as an amount. Where nothing is sold the price stays.
void TKostDetailProdukt::SetzeBetrag(std::size_t monat, double umsatz) {
    double& menge = m_mengen[monat];
    // One factor of 0 is enough for an amount of 0. The quantity is given up and the price kept;
    // only where there is no price does the quantity stay.
    if (IsNull(umsatz) && !m_ohneMenge) {
        (IsNull(m_preise[monat]) ? m_preise[monat] : menge) = 0;
        return;
    }
    // Decided before the quantity becomes 1 below, and it has to stick: with that 1 in place the
    // quantities are no longer all 0.
    m_ohneMenge = m_ohneMenge || std::ranges::all_of(m_mengen, IsNull);
    if (!IsNull(m_preise[monat]) && !m_ohneMenge) menge = Runde0NK(umsatz / m_preise[monat]);
    // With 1 unit the price carries the whole amount, and the division below never meets a 0.
    // Otherwise 100 at a price of 30 becomes 3 units at 33.33...
    if (m_ohneMenge || IsNull(menge)) menge = 1;
    m_preise[monat] = umsatz / menge;
}

void TKostDetailProdukt::GetValues(const Detailwerte& werte) {
    m_mengen = werte.reihen[0];
    m_preise = werte.reihen[1];
    m_wareneinsatz = werte.reihen[2];
    m_ohneMenge = werte.Hat(nurBetrag);
}

void TKostDetailProdukt::PutValues(Detailwerte& werte) const {
    werte.reihen = {ImJahr(m_mengen), ImJahr(m_preise), ImJahr(m_wareneinsatz)};
    werte.Setze(nurBetrag, m_ohneMenge);
}

// --- the plan of products

Ref<TKostDetailItem> TKostDetailArtikelplan::Create() {
    return MakeRef<TKostDetailProdukt>(Monate());
}

Status TKostDetailArtikelplan::CreateDummy(std::uint32_t nummer, const PtString& name,
                                           const Monatswerte& werte) {
    const auto produkt = CreateAbstract(nummer).As<TKostDetailProdukt>();
    if (!produkt) return Status::Failed;
    produkt->SetBezeichnung(name);
    // As long as the product has no quantities, the first amount makes SetzeBetrag plan it by
    // amounts, so each month with an amount becomes 1 unit at that price.
    for (std::int32_t monat = 0; monat < TKostDetailProdukt::Jahr; ++monat)
        if (const double wert = werte[static_cast<std::size_t>(monat)]; !IsNull(wert))
            produkt->SetUmsatz(monat, wert);
    return Status::Done;
}

void TKostDetailArtikelplan::CopyFromVorjahr(const TKostDetailJahresplan& vorjahr,
                                             const Vorjahresuebernahme& wie) {
    for (const Ref<TKostDetailProdukt>& altes : vorjahr.Alle<TKostDetailProdukt>()) {
        const auto neues = Nachfolger(*altes, wie.mitKommentaren).As<TKostDetailProdukt>();
        for (std::int32_t monat = 0; monat < GetWJ().GetAnzahlPerioden(); ++monat) {
            const std::int32_t damals = MonatIn(vorjahr, monat);
            neues->SetMenge(monat, wie.mengen.Auf(altes->GetMenge(damals)));
            neues->SetPreis(monat, wie.preise.Auf(altes->GetPreis(damals)));
            neues->SetWE(monat, altes->GetWE(damals));
        }
    }
}

// --- files

std::vector<std::vector<PtString>> TKostDetailArtikelplan::Dateizeilen() {
    std::vector<std::vector<PtString>> zeilen;
    for (const Ref<TKostDetailProdukt>& produkt : Alle<TKostDetailProdukt>()) {
        std::vector<PtString>& felder = zeilen.emplace_back();
        felder = {produkt->GetNummer(), produkt->GetBezeichnung(), produkt->GetNoQuantity() ? "1" : "0"};
        // Quantities and turnover are written but no prices; LiesZeile gets those back through
        // SetUmsatz.
        Planzeile::Schreibe(felder, produkt->GetWerte(Menge));
        Planzeile::Schreibe(felder, produkt->GetWerte(Umsatz));
        if (GetArt() == Detailplanart::Umsatz) Planzeile::Schreibe(felder, produkt->GetWerte(WEProzent));
        felder.push_back(produkt->GetKommentar());
    }
    return zeilen;
}

Status TKostDetailArtikelplan::LiesZeile(const Planzeile& zeile) {
    const auto mengen = LiesMonate(zeile, "Menge"), umsaetze = LiesMonate(zeile, "Umsatz");
    const auto prozente = GetArt() == Detailplanart::Umsatz ? zeile.Monate("Einsatz%") : Detailwerte::Reihe{};
    // Checked before a product is created, so that a line with unreadable months leaves nothing
    // behind.
    if (!mengen || !umsaetze || !prozente) return Status::Failed;
    const auto produkt = CreateItem(zeile).As<TKostDetailProdukt>();
    if (!produkt) return Status::Failed;
    for (std::int32_t monat = 0; monat < GetWJ().GetAnzahlPerioden(); ++monat) {
        produkt->SetMenge(monat, (*mengen)[static_cast<std::size_t>(monat)]);
        produkt->SetWE(monat, (*prozente)[static_cast<std::size_t>(monat)]);
    }
    // A second loop, because SetzeBetrag looks at the quantities of all months. Take 0 units and a
    // turnover of 50 in the first month and 10 units in the second: a single loop would find no
    // quantity yet and turn the product into one planned by amounts.
    for (std::int32_t monat = 0; monat < GetWJ().GetAnzahlPerioden(); ++monat)
        if (const double umsatz = (*umsaetze)[static_cast<std::size_t>(monat)]; !IsNull(umsatz))
            produkt->SetUmsatz(monat, umsatz);
    // Comes last: in a product planned by amounts, SetzeBetrag would have replaced the quantities
    // by 1.
    if (zeile.Text("M-Kz").ToInt() != 0) produkt->SetNoQuantity(true); // the quantities of the file stay
    return Status::Done;
}

// --- sales

TKostDetailUmsatz::TKostDetailUmsatz(TKostWJ& wj, const Ort& ort)
    : TKostDetailArtikelplan(Detailplanart::Umsatz, wj, AufHauptzeile(Detailplanart::Umsatz, wj, ort)) {}

std::uint32_t TKostDetailUmsatz::GetZeileWE() const {
    return FolgezeileOf(GetKreis(), GetArt(), GetOrt().zeile, m_fruehereWE);
}

std::vector<TKostDetailPlan::Wertreihe> TKostDetailUmsatz::GetPlanwertTypes() const {
    std::vector<Wertreihe> reihen{{Umsatz, GetOrt().zeile}};
    if (const std::uint32_t zeile = GetZeileWE()) reihen.push_back({Wareneinsatz, zeile});
    return reihen;
}

// Older plans name the row themselves.
void TKostDetailUmsatz::InitBasics(const Detailwerte& kopf) {
    m_mengenGelten = kopf.Hat(mengenGelten);
    m_fruehereWE = static_cast<std::uint32_t>(kopf.Lies(zeileWE).ToInt());
}
void TKostDetailUmsatz::SaveBasics(Detailwerte& kopf) const {
    kopf.Setze(mengenGelten, m_mengenGelten);
    // Cleared before the old row is written again, so that it disappears from the plan once
    // SetZeileWE has reset it to 0.
    kopf.einstellungen.clear();
    if (m_fruehereWE) kopf.Setze(zeileWE, m_fruehereWE);
}

Status TKostDetailUmsatz::SetZeileWE(std::uint32_t zeile) {
    const Status set = SetzeFolgezeile(GetZeileWE(), zeile);
    // The old number is given up only on success; after a failure GetZeileWE still goes by it.
    if (set.Ok()) m_fruehereWE = 0;
    return set;
}

void TKostDetailUmsatz::SchreibeTitel(std::vector<Titelangabe>& titel) const {
    if (const std::uint32_t zeile = GetZeileWE()) titel.push_back({"WEinsatzzeile", zeile});
}
// Another client may lack the row.
Status TKostDetailUmsatz::LiesTitel(const std::vector<Titelangabe>& titel) {
    const PtString text = TextOf(titel, "WEinsatzzeile");
    const auto nummer = static_cast<std::uint32_t>(text.ToInt());
    if (text.IsEmpty()) return Status::Done;
    if (!FindeKostenart(GetKreis(), nummer)) {
        GetMessageQueue().Warn() << "Die WEinsatzzeile " << text
                                 << " gibt es nicht. Der Wareneinsatz wird nicht geplant.";
        return Status::Done;
    }
    const Status set = SetZeileWE(nummer);
    if (set == Status::Failed)
        GetMessageQueue().Error()
            << "Die Zeile " << nummer
            << " kann nicht die WEinsatzzeile sein. Vielleicht wird sie anders geplant.";
    return set;
}

// --- costs

TKostDetailKosten::TKostDetailKosten(TKostWJ& wj, const Ort& ort)
    : TKostDetailArtikelplan(Detailplanart::Kosten, wj, AufHauptzeile(Detailplanart::Kosten, wj, ort)) {}

void TKostDetailKosten::SchreibeTitel(std::vector<Titelangabe>& titel) const {
    if (!m_name.IsEmpty()) titel.push_back({"individuelle Planbezeichnung", m_name});
}
Status TKostDetailKosten::LiesTitel(const std::vector<Titelangabe>& titel) {
    // Replaced in any case: SchreibeTitel leaves out an empty name, so a file without the title
    // clears it.
    m_name = TextOf(titel, "individuelle Planbezeichnung");
    return Status::Done;
}

} // namespace zerna
