/*
 * Shows for each area and row of the scheme the values of the area's members and then their sum.
 * BeginneZeilen collects the areas and tells the number of steps. The first step of an area fills
 * m_mitglieder, which its later steps reuse, so the steps must run in ascending order.
 */
#include "reports/bereichsvergleich.h"

#include "project/kostkreis.h"
#include "rows/kostzeile.h"

#include <algorithm>
#include <iterator>

inline namespace zerna {

std::int32_t TBereichsVglReportDescr::BeginneZeilen() {
    m_bereiche.clear();
    std::ranges::copy_if(Stellen(), std::back_inserter(m_bereiche), &sListInfo::IsBereich);
    // Without rows or areas there are no steps, so BaueWeiter doesn't divide by zero.
    return static_cast<std::int32_t>(m_bereiche.size() * Reihen().size());
}

// A step is one row of one area.
void TBereichsVglReportDescr::BaueWeiter(std::int32_t schritt) {
    const std::size_t nummer = static_cast<std::size_t>(schritt);
    // With 10 rows, step 23 is row 3 of area 2, both counted from 0.
    const sListInfo& bereich = m_bereiche[nummer / Reihen().size()];
    const sListInfo& reihe = Reihen()[nummer % Reihen().size()];
    if (nummer % Reihen().size() == 0) BeginneBereich(bereich);
    // Comes after the head, so an area whose scheme starts with a text still gets one.
    if (reihe.attribut == TKostZeile::Text) return;

    AddReihenkopf(reihe).format |= TKostLayoutSchema::Fett | TKostLayoutSchema::Kursiv | Zeile::Immer;
    for (const sListInfo& mitglied : m_mitglieder) AddWerte(mitglied, reihe.nummer);
    // Calculated for the area itself, not added up from the lines above.
    Zeile& summe = AddWerte(bereich, reihe.nummer);
    summe.bezeichnung = Uebersetzt("Bereichssumme");
    summe.format |= TKostLayoutSchema::Fett | TKostLayoutSchema::Abstand;
    summe.seite = Zeile::OhneNummer;
}

void TBereichsVglReportDescr::BeginneBereich(const sListInfo& bereich) {
    if (!m_zeilen.empty()) AddZeile(); // parts two areas
    AddStelle(bereich).seite = Zeile::Gruppenkopf;
    m_mitglieder.clear();
    for (const Ref<TKostStelle>& mitglied : SichtbareMitglieder(bereich.nummer)) {
        sListInfo& info = m_mitglieder.emplace_back();
        info.nummer = mitglied->GetNummer();
        info.attribut = mitglied->IsBereich();
    }
}

TKostFlexReportLine& TBereichsVglReportDescr::AddWerte(const sListInfo& stelle, std::uint32_t reihe) {
    Zeile& zeile = AddStelle(stelle);
    zeile.kst = stelle.nummer;
    zeile.zeile = reihe;
    CalcLine(zeile);
    return zeile;
}

} // namespace zerna
