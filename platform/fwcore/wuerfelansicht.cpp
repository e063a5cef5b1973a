#include "fwcore/wuerfelansicht.h"

#include "fwcore/ansichten.h"
#include "fwcore/wuerfel.h"

#include <algorithm>

inline namespace zerna {

Status TWuerfelAnsicht::LoadAnsicht(const PtString& quelle, const PtString& name) {
    SetColCount(0);
    SetRowCount(0);
    m_grafiken.clear();
    if (const Status found = m_wuerfel.GetDataInterface(m_bereich, quelle, m_quelle.Out()); !found.Ok())
        return found;
    if (Ansichtenablage* ablage = Ansichtenablage::Current()) {
        const Status geladen = ablage->Lade(quelle, name, *this);
        if (geladen != Status::NotFound) return geladen;
    }
    const Status spalten = m_quelle->LoadDefaultSpaltenDefinition(name, *this);
    return spalten.Ok() ? m_quelle->LoadDefaultZeilenDefinition(name, *this) : spalten;
}

void TWuerfelAnsicht::SetColumnFormat(std::int32_t spalte, const ColumnDef& definition) {
    SetColCount(std::max(GetColCount(), spalte + 1));
    m_spalten[static_cast<std::size_t>(spalte)] = {definition, Ansichtsformel(definition.formel)};
}

void TWuerfelAnsicht::SetRowFormat(std::int32_t zeile, const RowDef& definition) {
    SetRowCount(std::max(GetRowCount(), zeile + 1));
    Zeile& neu = m_zeilen[static_cast<std::size_t>(zeile)];
    neu = {definition, {}, {}};
    if (definition.formel.Find(":=") < 0) {
        neu.formel = Ansichtsformel(definition.formel);
        return;
    }
    constexpr const char* namen[] = {"VglZ:=", "VglB:=", "DurchZ:="};
    for (const PtString& teil : definition.formel.Split(';')) {
        for (std::size_t i = 0; i < neu.vergleiche.size(); ++i) {
            if (!teil.StartsWith(namen[i])) continue;
            WerteDefinition ohne;
            TIdentifikation bis;
            (void)ScanFrom(teil.Mid(PtString(namen[i]).Length()), ohne, neu.vergleiche[i], bis);
        }
    }
}

Status TWuerfelAnsicht::Frage(TIdentifikation zelle, const Zeile& zeile, const Spalte& spalte,
                              double& wert) const {
    WerteDefinition frage = spalte.definition.definition;
    frage.Overload(zeile.definition.definition);
    if (zelle.kst.IsNone() && frage.kst.IsNone()) zelle.kst = m_kst;
    return m_quelle->GetWert(zelle, frage, wert);
}

std::optional<double> TWuerfelAnsicht::Operand(Ansichtsformel::Bezug bezug, std::int32_t zeile,
                                               std::int32_t spalte) const {
    const auto& hier = m_zeilen[static_cast<std::size_t>(zeile)];
    const auto& oben = m_spalten[static_cast<std::size_t>(spalte)];
    double wert = 0;
    Status gefragt = Status::Failed;
    switch (bezug.art) {
    case Ansichtsformel::Bezug::Spalte:
        // Computed columns rest on plain ones, so nothing rests on itself.
        if (bezug.nummer >= 0 && bezug.nummer < GetColCount() &&
            m_spalten[static_cast<std::size_t>(bezug.nummer)].formel.IsEmpty())
            gefragt = GetWert(zeile, bezug.nummer, wert);
        break;
    case Ansichtsformel::Bezug::Zeile:
        if (bezug.nummer < 0) gefragt = GetWert(zeile + bezug.nummer, spalte, wert);
        break;
    case Ansichtsformel::Bezug::Tabelle:
        gefragt = Frage(hier.definition.zelle, hier, oben, wert);
        break;
    default: {
        const auto welche =
            static_cast<std::size_t>(bezug.art) - std::size_t{Ansichtsformel::Bezug::Vergleichszeile};
        if (hier.vergleiche[welche].art) gefragt = Frage(hier.vergleiche[welche], hier, oben, wert);
    }
    }
    // Nothing posted counts as 0.
    return gefragt.Ok() || gefragt == TDataInterface::NichtsDa ? std::optional(wert) : std::nullopt;
}

Status TWuerfelAnsicht::GetWert(std::int32_t zeile, std::int32_t spalte, double& wert) const {
    wert = 0;
    if (!m_quelle || zeile < 0 || zeile >= GetRowCount() || spalte < 0 || spalte >= GetColCount())
        return Status::Failed;
    const Zeile& hier = m_zeilen[static_cast<std::size_t>(zeile)];
    const Spalte& oben = m_spalten[static_cast<std::size_t>(spalte)];
    if (hier.definition.zelle.Hauptnummer().IsNone() || oben.definition.art != ColumnDef::Wert)
        return TDataInterface::NichtsDa;
    const Ansichtsformel& formel = hier.formel.IsEmpty() ? oben.formel : hier.formel;
    if (formel.IsEmpty()) return Frage(hier.definition.zelle, hier, oben, wert);

    const std::optional<double> gerechnet =
        formel.Rechne([&](Ansichtsformel::Bezug bezug) { return Operand(bezug, zeile, spalte); });
    wert = gerechnet.value_or(0);
    return !gerechnet ? TDataInterface::Unmoeglich : IsNull(wert) ? TDataInterface::NichtsDa : Status::Done;
}

} // namespace zerna
