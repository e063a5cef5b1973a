// The return on investment as a tree: what stands below a line is what it comes from.
#include "analysis.h"
#include "table.h"

#include "analyses/roibaum.h"
#include "project/kostkreis.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textlist.h"

#include <algorithm>

namespace {

struct Line {
    std::int32_t node;
    const char* name;
    bool isPlanned = true;
};
constexpr Line tree[] = {
    {ROIKnoten::ROI, "Return on Investment"},
    {ROIKnoten::Umsatzrendite, "  Umsatzrendite"},
    {ROIKnoten::Ergebnis, "    Ergebnis"},
    {ROIKnoten::Deckungsbeitrag, "      Deckungsbeitrag"},
    {ROIKnoten::Gesamtleistung, "        Gesamtleistung"},
    {ROIKnoten::VariableKosten, "        - variable Kosten"},
    {ROIKnoten::Fixkosten, "      - fixe Kosten"},
    {ROIKnoten::Umsatz, "    Umsatz"},
    {ROIKnoten::Kapitalumschlag, "  Kapitalumschlag"},
    {ROIKnoten::Gesamtkapital, "    Gesamtkapital", false},
    {ROIKnoten::Anlagevermoegen, "      Anlagevermögen", false},
    {ROIKnoten::Umlaufvermoegen, "      Umlaufvermögen", false},
    {ROIKnoten::Eigenkapital, "      Eigenkapital", false},
    {ROIKnoten::Fremdkapital, "      Fremdkapital", false},
};

const ROIWertart& FindValues(const PtString& name) {
    PtString known;
    for (const ROIWertart& each : roiWertarten) {
        if (name == each.name) return each;
        AddPart(known, PtString("\"") + each.name + "\"", ", ");
    }
    throw UsageError{"--values is one of " + known};
}

PtDate Month(const Arguments& arguments, TKostProjectImp& project) {
    PtDate month = arguments.Date("date");
    if (month.IsEmpty()) (void)project.GetPrognoseDatum(month);
    return month;
}

} // namespace

void AnalyseROI(Installation& installation) {
    const Arguments& arguments = installation.GetArguments();
    const ROIWertart& values = FindValues(arguments.Text("values", roiWertarten[0].name));
    TKostProjectImp& project = installation.Project();
    CheckSeesAll(*project.GetKostKreis(0), "a return on investment is that of all cost centres");
    const PtDate month = Month(arguments, project);
    const PtString monthName = StrmFmt(month, 5).Text();
    TROIBaum roi(project, month, 0);
    roi.CalcKennzahlen(values.art, values.hochgerechnet);
    const auto isThere = [&](const Line& line) {
        return roi.GetKennzahl(line.node, TROIBaum::Ist).has_value();
    };
    if (std::ranges::none_of(tree, isThere))
        throw Failure{"the accounting has no key figures for " + monthName + "; FILES.md tells which ones"};

    Table table({{monthName},
                 {values.name, TableColumn::Value},
                 {"Plan", TableColumn::Value},
                 {"Abweichung", TableColumn::Value}});
    for (const Line& line : tree) {
        std::vector<PtString> cells{line.name};
        for (const auto column : {TROIBaum::Ist, TROIBaum::Plan, TROIBaum::Abweichung})
            if (column == TROIBaum::Ist || line.isPlanned)
                cells.push_back(roi.GetKennzahlString(line.node, column));
        table.Add(std::move(cells));
    }
    table.Print();
}
