// The first fiscal year or the last one, with all that is stored for it.
#include "delete.h"

#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "utilbox/numbers.h"
#include "utilbox/strmfmt.h"

#include <utility>

namespace {

// Also told when the statistics for the preview can't be read.
constexpr const char* notDeleted = "the fiscal year was not deleted";

// "2023" or a month of it. Where two fiscal years share a calendar year only the month tells.
Ref<TKostWJ> FindYear(TKostKreis& unit, const PtString& text) {
    // A text that is a plain number is a calendar year; anything else is read as a date, and then
    // its month decides.
    const std::optional<std::uint32_t> number = ParseNumber32(text);
    const PtDate month = number ? PtDate(0) : Arguments::ToDate(text);
    std::vector<Ref<TKostWJ>> found = unit.AlleWJ();
    // Removes years that don't fit. With fiscal years 07.2022 to 06.2023 and 07.2023 to 06.2024,
    // "2023" lies within both and the user is asked for a month, while "10.2023" leaves the
    // second. The std::cmp functions compare by value even where one side is signed and the other
    // is not.
    std::erase_if(found, [&](const Ref<TKostWJ>& year) {
        return number ? std::cmp_greater(year->GetBeginn().m_sJahr, *number) ||
                            std::cmp_less(year->GetEnde().m_sJahr, *number)
                      : !year->IsInWJ(month);
    });
    if (found.empty()) throw Failure{"there is no fiscal year " + text + "; see \"zerna-host list years\""};
    if (found.size() > 1) throw UsageError{"several fiscal years have months in " + text + "; name a month"};
    return found.front();
}

} // namespace

// Looks the year up in unit 0 and uses its position for both units.
void DeleteYear(Installation& installation) {
    const Arguments& arguments = installation.GetArguments();
    if (arguments.Has("unit"))
        throw UsageError{"--unit doesn't go with --year: both units have the same ones"};
    TKostProjectImp& project = installation.Project();
    const Ref<TKostWJ> year = FindYear(*project.GetKostKreis(0), arguments.Text("year"));
    // The number counts from 1, positions from 0.
    const std::int32_t position = year->GetNummer() - 1;
    std::int32_t vouchers = 0, withValues = 0;
    for (const std::int32_t number : {0, 1}) {
        Ref<TKostWJ> each;
        std::int32_t costCentres = 0, state = 0, posted = 0;
        // A unit without a year at this position adds nothing to the sums.
        if (project.GetKostKreis(number)->GetKostWJ(position, each.Out()).Ok())
            Require(each->GetStatistik(position, costCentres, state, posted), notDeleted);
        vouchers += posted;
        withValues += costCentres;
    }
    const PtString name = "fiscal year " + StrmFmt(year->GetBeginn(), 2).Text() + " to " +
                          StrmFmt(year->GetEnde(), 2).Text() +
                          " and all that both units have stored for it (vouchers: " + PtString(vouchers) +
                          ", cost centres with values: " + PtString(withValues) + ")";
    // Checked before --yes is looked at, so a run that just shows names the same obstacles. Unlike
    // with rows and cost centres, nothing is deleted for the preview.
    Require(project.PruefeLoeschung(position, position + 1), notDeleted);
    if (!arguments.Has("yes")) {
        Tell("Would delete " + name + "; nothing has changed yet, --yes does it");
        return;
    }
    Require(project.DeleteWJ(position), notDeleted);
    Tell("Deleted " + name);
}
