// The seasonal curve that a fiscal year is planned with: which part of its amount each month has.
#include "analysis.h"
#include "report.h"
#include "table.h"

#include "analyses/saisonkurve.h"
#include "project/kostkreis.h"
#include "rows/kostart.h"

#include <algorithm>
#include <array>

namespace {

// Ends the messages of settings that are refused, of basic values that can't be taken and of a
// failed save. Until SaveData the settings are made on the curve object, so all of these say the
// same about what is stored.
constexpr const char* notStored = "the seasonal curve was not stored";

struct Part {
    const char* name;
    std::int32_t code;
};
// Codes go where month numbers go as well, so one call serves a month, a quarter or a half-year.
// The order here is also the order of the rows that Show prints below the months.
constexpr Part parts[] = {{"Q1", TKostSaisonkurve::Quartal1},  {"Q2", TKostSaisonkurve::Quartal2},
                          {"Q3", TKostSaisonkurve::Quartal3},  {"Q4", TKostSaisonkurve::Quartal4},
                          {"H1", TKostSaisonkurve::Halbjahr1}, {"H2", TKostSaisonkurve::Halbjahr2}};

using Series = std::vector<std::int32_t>;

// A series counts only if its sum can be read and isn't null. An empty result makes SetRow ask for
// a curve by hand, and makes Show leave out the columns and sums of the series.
Series SeriesWithValues(const TKostSaisonkurve& curve) {
    Series series;
    double sum = 0;
    for (std::int32_t each = 1; each <= TKostSaisonkurve::Reihen; ++each)
        if (curve.GetdSum(sum, each).Ok() && !IsNull(sum)) series.push_back(each);
    return series;
}

// --- setting it

std::int32_t FindMonth(const TKostSaisonkurve& curve, const PtString& name) {
    PtString each;
    // The curve itself ends the loop by refusing the first number behind its last month, so a
    // short year needs no length here. Months count from 1 in the order of the fiscal year: if
    // that begins in July, "Juli" is 1.
    for (std::int32_t month = 1; curve.GetstrMonBez(each, month).Ok(); ++month)
        if (each == name) return month;
    throw UsageError{"\"" + name + "\" is no month of the fiscal year, such as \"März\""};
}

std::int32_t FindPart(const TKostSaisonkurve& curve, const PtString& name) {
    // The fixed names come first; what is none of them has to be a month, and FindMonth throws if
    // it isn't. The spelling must match exactly, so "q1" is looked up as a month.
    for (const Part& part : parts)
        if (name == part.name) return part.code;
    return FindMonth(curve, name);
}

// "Dezember=100;Juli=80"
template<class F> void ForEachSetting(const PtString& text, F set) {
    // Settings take effect one after the other, so those before a bad one are already in the curve
    // object when this throws. The exception then keeps Set from reaching SaveData.
    for (const PtString& setting : text.Split(';')) {
        const std::vector<PtString> sides = setting.Split('=');
        // "Juli" gives one side and "Juli=80=90" three; both are refused before anything is set.
        if (sides.size() != 2) throw UsageError{"\"" + setting + "\" is not like \"Dezember=12,50\""};
        if (!set(sides[0].Trim(), Arguments::ToAmount(sides[1].Trim())).Ok())
            throw Failure{"\"" + setting + "\" is not possible; " + notStored};
    }
}

void SetRow(std::int32_t row, TKostSaisonkurve& curve) {
    // The row has to be set before GetBasicValues, which takes no row itself and works on what the
    // curve holds.
    if (!curve.SetulKoA(static_cast<std::uint32_t>(row)).Ok())
        throw Failure{"there is no row " + PtString(row) + " with values; see \"zerna-host list rows\""};
    // 0 takes the row away from the curve, so there are no values to fetch.
    if (row == 0) return;
    const Status taken = curve.GetBasicValues();
    // This status is not Ok but no failure either: it only leads to a notice, and the curve goes
    // on to be saved. Other results are left to Require.
    if (taken == TKostSaisonkurve::FremdeVorzeichen)
        Tell("Months with the opposite sign of their year count as 0.");
    else
        Require(taken, notStored);
    if (SeriesWithValues(curve).empty())
        Tell("The row has no twelve months of actual values before the year, so it needs a curve by hand.");
}

void SetWeights(const PtString& text, TKostSaisonkurve& curve) {
    // The place in the text is the number of the series: "3;2;1" weights series 1 with 3, series 2
    // with 2 and series 3 with 1. With "3;2" this function doesn't touch series 3.
    std::int32_t series = 0;
    for (const PtString& weight : text.Split(';'))
        if (!curve.SetdGewichtung(Arguments::ToAmount(weight.Trim()), ++series).Ok())
            throw UsageError{"--weights takes up to three numbers from 0 on, such as \"3;2;1\""};
}

void SetCurve(const PtString& text, TKostSaisonkurve& curve) {
    if (text == "computed") return curve.ClearManualSeasonCurve(true);
    ForEachSetting(text, [&](const PtString& part, double percent) {
        // CalculateManualSeasonCurve needs somewhere to put the rest, but nothing here depends on
        // it.
        double rest = 0;
        return curve.CalculateManualSeasonCurve(rest, FindPart(curve, part), percent);
    });
    // A half-year that is set later changes the months of both.
    ForEachSetting(text, [&](const PtString& part, double percent) {
        // Each part is read back once all are set, and one that no longer has its percentage ends
        // in a Failure before the save. "Q1=20;Q1=30" can't pass, as one reading can't be both.
        // Where the values are equal the status of the reading still counts, or a failed one would
        // pass for "Q1=0", because set starts at 0.
        double set = 0;
        const Status read = curve.GetdMonSKProz(set, FindPart(curve, part));
        return IsGleich(set, percent) ? read : Status(Status::Failed);
    });
}

void Set(const Arguments& arguments, TKostSaisonkurve& curve) {
    // Has to be asked before the changes, since the notice at the end compares both states. The
    // row can go by "--row 0" or by one of the later steps.
    const bool hadRow = curve.GetulKoA() != 0;
    // The row comes first because it brings in the basic values; weights, single months and the
    // curve by hand are then set on top of them. SaveData comes once, after all of them.
    if (arguments.Has("row")) SetRow(arguments.Number("row", 0), curve);
    if (arguments.Has("weights")) SetWeights(arguments.Text("weights"), curve);
    // Only months are looked up here, so "Q1" is refused, unlike in --curve. Without --series the
    // values go to series 1.
    if (arguments.Has("months"))
        ForEachSetting(arguments.Text("months"), [&](const PtString& month, double value) {
            return curve.SetdMonValue(value, arguments.Number("series", 1), FindMonth(curve, month) - 1);
        });
    if (arguments.Has("curve")) SetCurve(arguments.Text("curve"), curve);
    Require(curve.SaveData(), notStored);
    if (hadRow && !curve.GetulKoA()) Tell("No row belongs to the curve any more.");
}

// --- showing it

// What can't be added up over months, such as employees, has no total.
bool AddsUp(TKostKreis& unit, std::uint32_t number) {
    // A row that isn't found leaves this null. The cast then gives null, too, and the values count
    // as ones that add up.
    Ref<TKostZeile> row;
    (void)unit.GetZeile(row.Out(), static_cast<std::int32_t>(number));
    const auto* const type = dynamic_cast<const TKostArt*>(row.Get());
    return !type || !type->IsStatistik() || !type->GetKumulierungsverbotJahr();
}

// The cells of AddPart and AddSums must keep this order: the name, two for each series, the curve
// and, if there is one, the curve by hand. Two series make six columns, or seven with the curve by
// hand.
std::vector<TableColumn> Columns(const TKostWJ& year, const TKostSaisonkurve& curve, const Series& series) {
    const PtString row = PtString(curve.GetulKoA()) + " " + curve.GetstrKoABez();
    std::vector<TableColumn> columns{
        {(curve.GetulKoA() ? row : "Monat") + "\n" + MonthsText(year.GetBeginn(), year.GetEnde())}};
    for (const std::int32_t each : series) {
        columns.push_back({"Reihe " + PtString(each), TableColumn::Value});
        columns.push_back({"%", TableColumn::Value});
    }
    columns.push_back({"Kurve", TableColumn::Value});
    if (curve.HasHandkurve()) columns.push_back({"von Hand", TableColumn::Value});
    return columns;
}

// A month or another part of the year.
void AddPart(Table& table, const TKostSaisonkurve& curve, const Series& series, const PtString& name,
             std::int32_t part) {
    double value = 0;
    // The getter runs as the argument, before the body reads value, so each call formats what was
    // just fetched. A failed getter gives an empty cell, which keeps the later ones in their
    // columns.
    const auto text = [&](Status found) { return found.Ok() ? AmountText(value) : PtString(); };
    if (!curve.GetdKurve(value, part).Ok()) return; // behind the end of a short year
    std::vector<PtString> cells{name};
    for (const std::int32_t each : series) {
        cells.push_back(text(curve.GetdMonValue(value, each, part)));
        cells.push_back(text(curve.GetdMonProz(value, each, part)));
    }
    // Read a second time because the cells of the series have overwritten value since the check
    // above.
    cells.push_back(text(curve.GetdKurve(value, part)));
    if (curve.HasHandkurve()) cells.push_back(text(curve.GetdMonSKProz(value, part)));
    table.Add(std::move(cells));
}

void AddSums(Table& table, const TKostSaisonkurve& curve, const Series& series, bool addsUp) {
    std::vector<PtString> sums{"Jahr"}, weights{"Gewicht"};
    for (const std::int32_t each : series) {
        double sum = 0, weight = 0;
        (void)curve.GetdSum(sum, each);
        (void)curve.GetdGewichtung(weight, each);
        // The second cell stands under "%" and stays empty, as does the sum of what doesn't add
        // up. Without these the next series would slip to the left. The rows end before "Kurve",
        // and Table::Add fills up the rest.
        sums.insert(sums.end(), {addsUp ? AmountText(sum) : PtString(), PtString()});
        weights.insert(weights.end(), {AmountText(weight), PtString()});
    }
    table.Space();
    table.Add(std::move(sums), true);
    table.Add(std::move(weights));
}

void Show(const TKostWJ& year, const TKostSaisonkurve& curve) {
    // One list serves columns, parts and sums, so that their cells match.
    const Series series = SeriesWithValues(curve);
    Table table(Columns(year, curve, series));
    PtString month;
    for (std::int32_t number = 1; curve.GetstrMonBez(month, number).Ok(); ++number)
        AddPart(table, curve, series, month, number);
    table.Space();
    for (const Part& part : parts) AddPart(table, curve, series, part.name, part.code);
    if (!series.empty()) AddSums(table, curve, series, AddsUp(*year.GetKreis(), curve.GetulKoA()));
    table.Print();
}

} // namespace

void AnalyseSeason(Installation& installation) {
    const Arguments& arguments = installation.GetArguments();
    // Checked before anything is read, because Set looks at --series only along with --months and
    // would otherwise ignore it silently.
    if (arguments.Has("series") && !arguments.Has("months")) throw UsageError{"--series goes with --months"};
    TKostKreis& unit = installation.Unit();
    CheckSeesAll(unit, "a seasonal curve is that of all cost centres");
    PtDate month = arguments.Date("date");
    // Without --date the evaluation date of the unit decides which fiscal year is shown.
    if (month.IsEmpty()) (void)unit.GetAuswertungsdatum(month);
    const Ref<TKostWJ> year = FindYear(unit, month);
    TKostSaisonkurve curve(*year);
    const Status read = curve.ReadData();
    // A year without a stored curve is no error yet, since the options may be about to make one.
    if (read != Status::NotFound) Require(read, "the seasonal curve can't be read");
    // A first curve needs a row other than 0 or a curve by hand; --weights or --months alone have
    // nothing to build on. "--row 0" counts like no row.
    if (!read.Ok() && arguments.Number("row", 0) == 0 && !arguments.Has("curve"))
        throw Failure{"the fiscal year has no seasonal curve yet; --row says whose values make it"};
    const auto isSet = [&](const char* option) { return arguments.Has(option); };
    // The right to write is asked for only if something is to be changed, so just looking works
    // without it. --series is not in the list, as it can't come without --months.
    if (std::ranges::any_of(std::array{"row", "weights", "months", "curve"}, isSet)) {
        installation.CheckRight(Access::Write);
        Set(arguments, curve);
    }
    // Shows the same object that Set has changed, so the new curve appears without being read
    // again.
    Show(*year, curve);
}
