// Lays out the predefined views of the data cube: those on cost centres follow a report definition, the
// others have a column for each month. What a view is to show stands below the root of its settings, as in
// the items of report files (see MakeDokumentbericht); "trend" and "prognoseisoliert" are for the forecast
// view.
#pragma once

#include "fwcore/wuerfelansicht.h"
#include "hostitems/controlinterface.h"
#include "reportdefs/auswertung.h"
#include "reportdefs/spaltencalc.h"

inline namespace zerna {
namespace hostitems {

// How far one figure is from another in percent; a planned loss doesn't turn the sign.
inline PtString Abweichungsformel(const PtString& wert, const PtString& mit, const PtString& zusatz = {}) {
    return "(" + wert + " - " + mit + ") / ( wenn " + mit + " < 0 dann - " + mit + " sonst " + mit + " )" +
           zusatz + " %";
}

class Ansichtsaufbau {
public:
    Ansichtsaufbau(TControlInterface& quelle, const PtString& name, TWuerfelAnsicht& ansicht);

    // Failed for a view that there is not, or that the user may not see.
    Status BaueSpalten();
    Status BaueZeilen();

private:
    using ColumnDef = TWuerfelAnsicht::ColumnDef;
    using RowDef = TWuerfelAnsicht::RowDef;
    using sSpalte = TKostSpaltenSchema::sSpalte;
    using Operand = TKostSpaltenSchema::Operand;

    std::int32_t Zahl(const char* name, std::int32_t sonst = 0) const {
        return m_wunsch ? m_wunsch->GetInt(name, sonst) : sonst;
    }
    bool IsGrafik() const;

    // --- columns, in ansichtsspalten.cpp

    void AddSpalte(const ColumnDef& spalte, bool inGrafik);
    Status SchemaSpalten();
    Status Stellenspalten();
    Status Prognosespalten();
    Status Liquidspalten();
    Status Jahresspalten();
    void AddJahr(const TKostWJ& wj, std::int32_t versatz);
    void AddMonate(const TKostWJ& wj, const WerteDefinition& definition);
    // Columns that refer to each other, each to those of this group only.
    std::vector<ColumnDef> Gruppe(const std::vector<sSpalte>& spalten) const;
    ColumnDef Spalte(const sSpalte& spalte, const std::vector<sSpalte>& gruppe) const;
    PtString Formel(const sSpalte& spalte, const std::vector<sSpalte>& gruppe) const;
    // Column of the view; 0 where the group does not show it.
    std::int32_t FindOperand(const Operand& op, const std::vector<sSpalte>& gruppe) const;
    // None for what the cube can't be asked for.
    std::optional<WerteDefinition> Definition(const Operand& op) const;
    std::int32_t AlternativeOf(const Operand& op) const {
        return op.alternative == Operand::EigeneAlternative ? m_alternative : op.alternative;
    }
    void WaehleStelle() const;

    // --- rows, in ansichtszeilen.cpp

    void AddZeile(RowDef zeile) { m_ansicht.SetRowFormat(m_ansicht.GetRowCount(), std::move(zeile)); }
    RowDef Zelle(std::uint32_t zeile, std::uint32_t kst) const;
    std::vector<std::uint32_t> Stellen() const;
    // Each on a page of its own, below its name.
    template<class F> void JeStelle(const std::vector<std::uint32_t>& stellen, F zeilen);
    Status SchemaZeilen(const std::vector<std::uint32_t>& stellen);
    PtString Vergleiche(std::uint32_t zeile, std::uint32_t kst) const;
    void Prognosezeilen();
    void AddPrognose(RowDef zeile, bool laufend, bool mitTrend, bool isoliert);
    Status Liquidzeilen();

    TControlInterface& m_quelle;
    TWuerfelAnsicht& m_ansicht;
    const QZXMLItem* m_wunsch; // null without settings
    std::int32_t m_art;        // a Berichtsart
    TKostKreis& m_kreis;
    std::int32_t m_alternative;
    TKostSpaltenCalc m_calc; // on the month of the cube
    Ref<TKostAuswertung> m_auswertung;
    bool m_gewuenscht = false; // the settings say something about the definition
};

} // namespace hostitems
} // namespace zerna
