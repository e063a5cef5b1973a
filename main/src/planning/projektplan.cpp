/*
 * Plans customer projects from their revenues and payments, month by month. Each project keeps its
 * entries and works out its course from them when first asked; the plan adds these courses up and
 * takes from the sum the monthly values for its own row and, if one is set, for the BV row.
 * Payments can also be listed project by project for the liquidity preview. Entries arrive from
 * stored values or from file lines, and both ways drop the course worked out before.
 */
#include "planning/projektplan.h"

#include "planinfo.h"
#include "planning/planzeile.h"
#include "project/kostwj.h"
#include "utilbox/rounding.h"

#include <algorithm>

inline namespace zerna {

// --- a project

void TKostDetailProjekt::SetZahlungsvorgaenge(std::vector<Zahlungsvorgang> vorgaenge) {
    m_vorgaenge = std::move(vorgaenge);
    // The cached course would still hold the old sums. References handed out by Rechne end here
    // too.
    m_verlauf.reset();
}

void TKostDetailProjekt::AddZahlungsvorgang(const Zahlungsvorgang& vorgang) {
    m_vorgaenge.push_back(vorgang);
    m_verlauf.reset();
}

void TKostDetailProjekt::SortProjektDetail(bool aufsteigend) {
    // Entries of the same month keep their order in both directions, which reversing an ascending
    // list would not do. The cached course can stay, as it adds up by month and not by position.
    std::ranges::stable_sort(m_vorgaenge, [&](const Zahlungsvorgang& a, const Zahlungsvorgang& b) {
        return aufsteigend ? a.monat < b.monat : b.monat < a.monat;
    });
}

const Projektverlauf& TKostDetailProjekt::Rechne() const {
    if (!m_verlauf) m_verlauf.emplace(m_vorgaenge);
    return *m_verlauf;
}

void TKostDetailProjekt::GetValues(const Detailwerte& werte) {
    std::vector<Zahlungsvorgang> vorgaenge;
    for (const KostDetailwertX& wert : werte.vorgaenge)
        vorgaenge.push_back({wert.m_strText, TMonatJahr(wert.m_dateDatum),
                             wert.m_sArt ? Zahlungsvorgang::Zahlung : Zahlungsvorgang::Umsatz,
                             wert.m_dBetrag});
    SetZahlungsvorgaenge(std::move(vorgaenge));
}

void TKostDetailProjekt::PutValues(Detailwerte& werte) const {
    werte.vorgaenge.clear();
    for (const Zahlungsvorgang& vorgang : m_vorgaenge)
        werte.vorgaenge.push_back({vorgang.text, vorgang.monat.IsEmpty() ? PtDate(0) : vorgang.monat.Datum(1),
                                   vorgang.art, vorgang.betrag});
}

// --- the plan

TKostDetailProjektPlng::TKostDetailProjektPlng(TKostWJ& wj, const Ort& ort)
    : TKostDetailPlan(Detailplanart::Kundenprojekt, wj,
                      AufHauptzeile(Detailplanart::Kundenprojekt, wj, ort)) {}

Projektverlauf TKostDetailProjektPlng::Rechne() const {
    Projektverlauf alle;
    // Each project brings its own BV into the sum, so one cannot offset another: with one project
    // 100 ahead in payments and another 100 behind, lfdDiff is 0 but lfdBV is 100.
    for (const Ref<TKostDetailProjekt>& projekt : Alle<TKostDetailProjekt>()) alle += projekt->Rechne();
    return alle;
}

std::uint32_t TKostDetailProjektPlng::GetZeileBV() const {
    return FolgezeileOf(GetKreis(), GetArt(), GetOrt().zeile);
}
Status TKostDetailProjektPlng::SetZeileBV(std::uint32_t zeile) {
    return SetzeFolgezeile(GetZeileBV(), zeile);
}

std::vector<TKostDetailPlan::Wertreihe> TKostDetailProjektPlng::GetPlanwertTypes() const {
    std::vector<Wertreihe> reihen{{Umsatz, GetOrt().zeile}};
    if (const std::uint32_t zeile = GetZeileBV()) reihen.push_back({BV, zeile});
    return reihen;
}

TKostDetailPlan::Monatswerte TKostDetailProjektPlng::GetWerte(std::int32_t art, const TKostWJ& wj) {
    const Projektverlauf verlauf = Rechne();
    return ImJahr(wj, [&](TMonatJahr monat) {
        const Kumulationsvorgang* const summe = verlauf.Find(monat);
        if (!summe) return 0.0;
        return art == Umsatz ? summe->umsatz : art == Zahlung ? summe->zahlung : summe->mtlBV;
    });
}

Status TKostDetailProjektPlng::GetDetailItems(std::vector<TKostDetailItemInfo>& out, TMonatJahr monat,
                                              std::uint32_t zeile) const {
    if (zeile != Liquizeile::Anzahlungen) return Status::Failed;
    // Done without items means that there is nothing to list, while Failed above means that this
    // plan has no items for the row at all.
    if (!m_inLiquiditaet) return Status::Done;
    for (const Ref<TKostDetailProjekt>& projekt : Alle<TKostDetailProjekt>()) {
        // Points into the project's cached course, so it is valid as long as the project's entries
        // do not change.
        const Kumulationsvorgang* const summe = projekt->Rechne().Find(monat);
        if (!summe || IsNull(summe->zahlung)) continue;
        out.push_back(InfoOf(*projekt));
        out.back().betrag = summe->zahlung;
    }
    return Status::Done;
}

namespace {

constexpr const char *liquiditaet = "Liquiditaet", *inVorschau = "InLiquiditätsvorschau";

} // namespace

void TKostDetailProjektPlng::InitBasics(const Detailwerte& kopf) {
    m_inLiquiditaet = kopf.Lies(liquiditaet) == "1";
}
void TKostDetailProjektPlng::SaveBasics(Detailwerte& kopf) const {
    kopf.einstellungen.clear();
    kopf.Setze(liquiditaet, m_inLiquiditaet ? "1" : "0");
}

// --- files

void TKostDetailProjektPlng::SchreibeTitel(std::vector<Titelangabe>& titel) const {
    titel.push_back({"BV-Zeile", GetZeileBV() ? "1" : "0"});
    titel.push_back({inVorschau, m_inLiquiditaet ? "1" : "0"});
}
Status TKostDetailProjektPlng::LiesTitel(const std::vector<Titelangabe>& titel) {
    m_inLiquiditaet = TextOf(titel, inVorschau) == "1";
    return Status::Done;
}

// A line for the project, and one for each revenue and payment.
std::vector<std::vector<PtString>> TKostDetailProjektPlng::Dateizeilen() {
    std::vector<std::vector<PtString>> zeilen;
    for (const Ref<TKostDetailProjekt>& projekt : Alle<TKostDetailProjekt>()) {
        const PtString nummer = projekt->GetNummer();
        // The order of the fields must match that of the columns in MerkmaleOf, since
        // Planzeile::Text finds a field by its column's position there.
        zeilen.push_back({nummer, projekt->GetBezeichnung(), {}, {}, {}, projekt->GetKommentar()});
        for (const Zahlungsvorgang& vorgang : projekt->GetZahlungsvorgaenge()) {
            const bool isUmsatz = vorgang.art == Zahlungsvorgang::Umsatz;
            zeilen.push_back({nummer,
                              vorgang.text,
                              Planzeile::AlsMonat(vorgang.monat.Datum()),
                              Planzeile::AlsBetrag(isUmsatz ? vorgang.betrag : 0),
                              Planzeile::AlsBetrag(isUmsatz ? 0 : vorgang.betrag),
                              {}});
        }
    }
    return zeilen;
}

// A line may have both, and so may the one that begins a project.
Status TKostDetailProjektPlng::LiesZeile(const Planzeile& zeile) {
    const auto nummer = zeile.Nummer("Nr");
    const auto monat = zeile.Monat("Datum");
    const auto umsatz = zeile.Betrag("Umsatz"), zahlung = zeile.Betrag("Zahlung");
    // All four fields are read before this test, so a line with several bad fields reports each of
    // them.
    if (!nummer || !monat || !umsatz || !zahlung) return Status::Failed;
    auto projekt = Ref<TKostDetailItem>::Hold(Get(*nummer)).As<TKostDetailProjekt>();
    if (!projekt) {
        projekt = CreateItem(zeile).As<TKostDetailProjekt>();
        if (!projekt) return Status::Failed;
        // The line of a new project with neither month nor amount is just its heading, as
        // Dateizeilen writes it, and makes no entry.
        if (monat->IsEmpty() && IsNull(*umsatz) && IsNull(*zahlung)) return Status::Done;
    }
    // This is only a warning: the entry is still added, but Projektverlauf leaves out entries
    // without a month.
    if (monat->IsEmpty()) zeile.Vermisse("Datum");
    const Zahlungsvorgang vorgang{zeile.Text("Bez"), TMonatJahr(*monat)};
    // Revenue 100 and payment 40 make two entries, payment 40 alone makes one, and a line with
    // neither is kept as a revenue of 0.
    if (!IsNull(*umsatz) || IsNull(*zahlung))
        projekt->AddZahlungsvorgang({vorgang.text, vorgang.monat, Zahlungsvorgang::Umsatz, *umsatz});
    if (!IsNull(*zahlung))
        projekt->AddZahlungsvorgang({vorgang.text, vorgang.monat, Zahlungsvorgang::Zahlung, *zahlung});
    return Status::Done;
}

} // namespace zerna
