// The fiscal year behind the last one.
#include "installation.h"

#include "fwcore/monatjahr.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textlist.h"
#include "values/wertecontent.h"

#include <algorithm>
#include <bit>
#include <iterator>

namespace {

// The lock, the unit of work, the creation and the commit in CreateYear all fail with this one
// message.
constexpr const char* notCreated = "the fiscal year could not be created";

struct Source {
    const char* name;
    Planmethode method;
};
// These names are what --plan takes. ChoosePlan uses the end of the table as its mark for a name
// it didn't find.
constexpr Source sources[] = {{"actual", Planmethode::Ist},
                              {"plan", Planmethode::Plan},
                              {"forecast", Planmethode::IstUndPlan},
                              {"none", Planmethode::Keine}};

// What the options don't name stays as it was for the year before.
void ChoosePlan(const Arguments& arguments, TKostProjectImp& project) {
    const PtString name = arguments.Text("plan");
    const auto* const source =
        std::ranges::find_if(sources, [&](const Source& each) { return name == each.name; });
    // Without --plan the pointer may stand at the end of the table, so the loop below reads
    // source->method only when the option is there.
    if (arguments.Has("plan") && source == std::end(sources))
        throw UsageError{"--plan takes actual, plan, forecast or none"};
    // The default only gives ToAmount something to read. Has decides below whether a surcharge was
    // asked for, so --surcharge 0 sets it to zero, while leaving the option out keeps the old one.
    const double surcharge = Arguments::ToAmount(arguments.Text("surcharge", "0"));
    for (const std::int32_t number : {0, 1}) {
        TKostKreis& unit = *project.GetKostKreis(number);
        const Planmethode method = arguments.Has("plan") ? source->method : unit.GetPlanmethode();
        const double percent = arguments.Has("surcharge") ? surcharge : unit.GetPlanZuschlag();
        // Each unit is compared with its own settings, so an option that repeats the old choice
        // writes nothing.
        if (method != unit.GetPlanmethode() || percent != unit.GetPlanZuschlag())
            Require(unit.SetPlanhochrechnung(method, percent), "the way to plan could not be changed");
    }
}

// What has no actual values yet would have no plan in the new year. Where nothing was entered at all there is
// nothing to miss.
void RequireActualValues(TKostProjectImp& project) {
    std::int32_t actual = 0;
    bool areMissed = false;
    Ref<TKostWJ> last;
    for (const std::int32_t number : {0, 1}) {
        TKostKreis& unit = *project.GetKostKreis(number);
        if (unit.GetPlanmethode() != Planmethode::Ist) continue;
        // back() needs at least one fiscal year, which is why CreateYear asks for their number
        // before it calls this.
        last = unit.AlleWJ().back();
        areMissed = areMissed || last->GetWerteContent()->Werte().GetNum() > 0;
        // Months count from 0, so one more gives how many are covered: a last month of 8 makes 9.
        // The unit that got furthest decides for both.
        actual = std::max(actual, last->GetWerteContent()->GetLetzterIstmonat(false) + 1);
    }
    // If neither unit plans from actual values, `last` is still null. areMissed is false then and
    // has to be tested first. With 9 of 12 months covered, a year beginning in January is reported
    // from October to December.
    if (!areMissed || actual == last->GetAnzahlPerioden()) return;
    const PtDate from = TMonatJahr::Verschoben(last->GetBeginn(), actual);
    throw Failure{"the last fiscal year has no actual values from " + StrmFmt(from, 5).Text() + " to " +
                  StrmFmt(last->GetEnde(), 5).Text() +
                  ", and the new one would have no plan in these months; --plan forecast takes the plan for "
                  "them, and --plan actual leaves them empty"};
}

// The months between others in which the unit has no postings. Its new plan takes nothing from them.
std::vector<PtDate> FindGaps(TKostKreis& unit) {
    std::vector<PtDate> gaps;
    // The list has to be tested before back() is called on it.
    if (unit.AlleWJ().empty() || !(unit.IsPlanIst() || unit.IsPlanIstPlan())) return gaps;
    TKostWJ& last = *unit.AlleWJ().back();
    const auto posted = static_cast<std::uint32_t>(last.GetWerteContent()->GetIstmonate(false).to_ulong());
    // Bit n stands for month n, counted from 0. Postings in months 0, 1 and 3 give binary 1011 and
    // an end of 4, so the loop finds month 2. Without postings the end is 0 and the loop doesn't
    // run.
    auto end = static_cast<std::int32_t>(std::bit_width(posted));
    PtDate forecast(0); // until somebody sets it, all that is posted counts
    const bool hasForecast = unit.GetProject()->GetPrognoseDatum(forecast) != Prognosemodus::Buchungsmonat;
    // A forecast can only bring the end forward, never move it behind the last posted month.
    if (unit.IsPlanIstPlan() && hasForecast) end = std::min(end, last.MonateBis(forecast));
    // Starting at the lowest set bit leaves out the empty months before the first posting, so the
    // month before the first gap is one with postings. TellGaps relies on that.
    for (std::int32_t month = std::countr_zero(posted); month < end; ++month)
        if (!(posted >> month & 1)) gaps.push_back(TMonatJahr::Verschoben(last.GetBeginn(), month));
    return gaps;
}

// Who has posted something ahead doesn't expect them. Who books by the quarter does.
void TellGaps(const std::vector<PtDate>& gaps, std::int32_t unit, const PtDate& year) {
    if (gaps.empty()) return;
    const auto nameOf = [](const PtDate& month) { return StrmFmt(month, 5).Text(); };
    PtString months;
    for (const PtDate& gap : gaps) AddPart(months, nameOf(gap), ", ");
    Tell("\"KOST " + PtString(unit + 1) + "\" has no postings in " + months +
         ", and no plan from these months.");
    // The gaps are in ascending order, so the forecast goes to the month before the first one: for
    // gaps in March and May that is February. The year has to go first, as --plan forecast only
    // takes effect when a year is made.
    Tell("If they are still to come, delete the new year (\"zerna-host delete --year " + nameOf(year) +
         "\"),\nset \"zerna-host forecast " + nameOf(TMonatJahr::Verschoben(gaps.front(), -1)) +
         "\", and make it with --plan forecast.");
}

// Nobody who leaves it out expects one.
void TellSurcharge(const Arguments& arguments, TKostKreis& unit) {
    if (arguments.Has("surcharge") || unit.IsPlanNo() || unit.GetPlanZuschlag() == 0) return;
    Tell("Planned amounts rose by " + AmountText(unit.GetPlanZuschlag()) +
         " %, as the last time; with --surcharge 0 they don't.");
}

// It follows the last one. Only where all were deleted the user says when it begins.
PtDate Begin(const Arguments& arguments, TKostProjectImp& project) {
    PtDate last(0);
    const PtDate from = arguments.Date("from").Monat();
    // A failure here is taken to mean that there is no fiscal year left, and then --from is
    // required.
    if (!project.GetEndDateLastWJ(last).Ok()) {
        if (!arguments.Has("from"))
            throw UsageError{"there is no fiscal year; --from says when the first one begins"};
        // The range is checked only for a first year. Later, --from has to equal the computed
        // month anyway.
        if (from.m_bMonat > 12) throw UsageError{"a fiscal year begins in a month from 1 to 12"};
        return from;
    }
    // A last year that ends in June 2028 is followed by one that begins in July 2028.
    const PtDate begin = TMonatJahr::Verschoben(last.Monat(), 1);
    if (arguments.Has("from") && from != begin)
        throw UsageError{"the next fiscal year begins in " + StrmFmt(begin, 5).Text()};
    return begin;
}

void CreateYear(const Arguments& arguments) {
    Installation installation(arguments);
    TKostProjectImp& project = installation.Project();
    CheckSeesAll(*project.GetKostKreis(0), "a fiscal year is planned for all cost centres");
    // Eleven months on is the twelfth month: January 2028 leads to December 2028. It is both the
    // default and the latest end allowed; the earliest is the first month itself, for a year of
    // one month.
    const PtDate begin = Begin(arguments, project), usual = TMonatJahr::Verschoben(begin, 11);
    const PtDate end = arguments.Has("until") ? arguments.Date("until").Monat() : usual;
    if (end < begin || end > usual || end.m_bMonat > 12)
        throw UsageError{"the fiscal year ends between " + StrmFmt(begin, 5).Text() + " and " +
                         StrmFmt(usual, 5).Text()};
    const PtDate firstDay(begin.m_sJahr, begin.m_bMonat, 1), lastDay = TMonatJahr::LetzterTag(end);
    Require(project.LockProject(1), notCreated); // until all of it is stored
    JointUnitOfWork work = project.MitModellen(First::Shared);
    Require(work.Begun(), notCreated);
    // This comes before the two checks below, because they read the planning method that the new
    // year will use.
    ChoosePlan(arguments, project);
    // Somebody who names a source has decided about the empty months. The failure message itself
    // recommends --plan actual, which must then get past this point.
    if (!arguments.Has("plan") && project.GetWJAnzahl() > 0) RequireActualValues(project);
    // The gaps have to be collected before CreateWj. Afterwards the last year of each unit would
    // be the new one.
    const std::vector<PtDate> gaps[] = {FindGaps(*project.GetKostKreis(0)),
                                        FindGaps(*project.GetKostKreis(1))};
    Require(project.CreateWj(firstDay, lastDay, nullptr, 1, 0, false), notCreated);
    Require(work.Commit(), notCreated);
    // Everything from here on only informs and comes after the commit, so no message speaks of a
    // year that wasn't stored.
    Tell("Fiscal year " + StrmFmt(firstDay, 2).Text() + " to " + StrmFmt(lastDay, 2).Text() + " is ready.");
    TellSurcharge(arguments, *project.GetKostKreis(0));
    for (const std::int32_t number : {0, 1}) TellGaps(gaps[number], number, firstDay);
}

} // namespace

// CreateYear and its helpers ask for the options by these names, so a name changed here has to
// change there, too.
const Command yearCommand{"year",
                          "",
                          "makes the next fiscal year",
                          {{"from", "MONTH", "its first one, needed where there is no fiscal year left"},
                           {"until", "MONTH", "its last one, for a short fiscal year; twelve months without"},
                           {"plan", "SOURCE", "what its plan is made of: actual, plan, forecast or none"},
                           {"surcharge", "PERCENT", "that planned amounts rise by"},
                           {"client", "NUMBER", "needed where the folder holds several"}},
                          "  zerna-host year\n"
                          "  zerna-host year --until 06.2028\n"
                          "  zerna-host year --plan actual --surcharge 2,5\n"
                          "\n"
                          "Its plan comes from the year before: its actual values, its plan, or its actual\n"
                          "values up to the forecast and the plan behind it, in whole Euros. Without --plan\n"
                          "and --surcharge that is done as it was the last time, and at first from actual\n"
                          "values, as soon as there are some up to the last month. Loans, assets, customer\n"
                          "projects and percentages of other rows go on in any case, and so do risks.\n",
                          CreateYear};
