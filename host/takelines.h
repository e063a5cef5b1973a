// How commands take the lines of a file into a unit: all that can be taken, as one unit of work. The others
// are named on standard error, and when the import itself fails, nothing has changed.
#pragma once

#include "datafile.h"
#include "installation.h"

#include "costcentres/kostenstelle.h"
#include "project/change.h"
#include "project/geteilt.h"
#include "project/kostkreis.h"
#include "utilbox/logsink.h"

#include <algorithm>
#include <iostream>

struct ImportResult {
    std::int32_t read = 0; // lines
    std::int32_t imported = 0;
    std::int32_t refused = 0;
    std::int32_t inPart = 0; // neither, but between them
};

inline constexpr const char* nothingImported = "nothing was imported";

// The number that a line begins with, Refused from `last` + 1 on.
std::int32_t ReadNumber(const DataLine& line, std::int32_t last);
// Its place among those that a column may have.
std::int32_t ReadWord(const PtString& text, const std::vector<PtString>& words);
// One that is there.
Ref<TKostStelle> ReadCostCentre(const PtString& text, TKostKreis& unit);
// A row that is there; 0 for an empty text.
std::uint32_t ReadRow(const PtString& text, TKostKreis& unit);
// One of the year, "07.2025".
PtDate ReadMonth(const PtString& text);
// The month in "Ab", empty without one.
PtDate ReadBegin(const DataLine& line);
// "100-199"
TKostStelle::Intervall ReadRange(const PtString& text);
// "100-199;210"
std::vector<TKostStelle::Intervall> ReadRanges(const PtString& text);

// For what is done with a line. What the system refuses, and tells why, leaves out this line alone; a file
// that can't be written or somebody else has ends the import.
void Accept(Status done);
template<class T, class F> void Edit(T& object, F change) {
    Accept(EditObject(object, change));
}

using Lines = std::vector<DataLine>;
using Refusals = std::map<std::int32_t, PtString>; // by the place of their line

// What the system tells of a line while this lives. Of one that is taken, or ends the import, the user is
// told as always.
class LineLog : public LogSink {
public:
    explicit LineLog(LogSink& before)
        : m_before(before) {}
    ~LineLog() override;

    void Line(const LogEntry& entry) override { m_entries.push_back(entry); }
    void Show() override {}
    // Why it is refused, which nobody else is told any more; empty where that wasn't said.
    PtString TakeErrors();

private:
    LogSink& m_before;
    std::vector<LogEntry> m_entries;
};

// Takes the lines that can be taken, and answers why the others can't. They may change the client's data and
// those of a model.
template<class F> Refusals TakeOnce(const Lines& lines, PtBase& own, PtBase& shared, F take) {
    Refusals refusals;
    for (const DataLine& line : lines) {
        UnitOfWork single(own, Join::Savepoint), ofModel(shared, Join::Savepoint);
        LineLog log(LogSink::Current());
        try {
            if (!line.fault.IsEmpty()) throw Refused{line.fault};
            take(line);
            Require(ofModel.Commit(), nothingImported);
            Require(single.Commit(), nothingImported);
        } catch (const Refused& refused) {
            refusals[line.place] = refused.reason;
        }
    }
    return refusals;
}

// Their `kind` is one of Stammdaten, or 0 for what is no master data. Lines may stand in any order: what
// needs others comes behind them, and again as long as that helps.
template<class F>
ImportResult TakeLines(Lines lines, TKostKreis& unit, std::uint32_t kind, const char* needsOthers, F take) {
    const Modellnutzung usage(unit, kind); // clients are asked before their firm's database waits for this
    PtBase &own = *unit.GetMandantBase(), &shared = *unit.GetStammBase(kind);
    JointUnitOfWork all = unit.GetProject()->MitModellen(First::Shared);
    Require(all.Begun(), nothingImported);
    if (unit.IsNew()) Edit(unit, [&] { unit.SetUsed(); });
    const std::size_t read = lines.size();
    std::ranges::stable_partition(lines, [&](const DataLine& line) { return line[needsOthers].IsEmpty(); });
    Refusals refusals;
    for (std::size_t before = read + 1; lines.size() < before && !lines.empty();) {
        before = lines.size();
        refusals = TakeOnce(lines, own, shared, take);
        std::erase_if(lines, [&](const DataLine& line) { return !refusals.contains(line.place); });
    }
    Require(all.Commit(), nothingImported);
    if (lines.size() < read) MeldeTeilhaber(unit, kind);
    for (const auto& [place, reason] : refusals) std::cerr << "Line " << place << ": " << reason << '\n';
    return {static_cast<std::int32_t>(read), static_cast<std::int32_t>(read - lines.size()),
            static_cast<std::int32_t>(lines.size()), 0};
}
