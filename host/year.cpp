// The fiscal year behind the last one.
#include "risks.h"

#include "fwcore/monatjahr.h"
#include "utilbox/strmfmt.h"

namespace {

void CreateYear(const Arguments& arguments) {
    Installation installation(arguments);
    TKostProjectImp& project = installation.Project();
    PtDate last(0);
    Require(project.GetEndDateLastWJ(last), "the fiscal years can't be read");
    const PtDate begin = TMonatJahr::Verschoben(last.Monat(), 1), usual = TMonatJahr::Verschoben(begin, 11);
    const PtDate end = arguments.Has("until") ? arguments.Date("until").Monat() : usual;
    if (end < begin || end > usual || end.m_bMonat > 12)
        throw UsageError{"the fiscal year ends between " + StrmFmt(begin, 5).Text() + " and " +
                         StrmFmt(usual, 5).Text()};
    const PtDate firstDay(begin.m_sJahr, begin.m_bMonat, 1), lastDay = TMonatJahr::LetzterTag(end);
    Require(project.CreateWj(firstDay, lastDay, nullptr, 0, 0, false),
            "the fiscal year could not be created");
    ContinueRisks(project);
    Tell("Fiscal year " + StrmFmt(firstDay, 2).Text() + " to " + StrmFmt(lastDay, 2).Text() + " is ready.");
}

} // namespace

const Command yearCommand{"year",
                          "",
                          "makes the next fiscal year",
                          {{"until", "MONTH", "its last one, for a short fiscal year; twelve months without"},
                           {"client", "NUMBER", "needed where the folder holds several"}},
                          "  zerna-host year\n"
                          "  zerna-host year --until 06.2028\n",
                          CreateYear};
