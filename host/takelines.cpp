/*
 * Turns the texts of a data line into numbers, rows, cost centres, ranges and months, and throws
 * Refused with a message where a text doesn't fit. Accept does the same for the outcome of a call,
 * with the errors that LineLog has collected meanwhile as the reason. What LineLog still holds at
 * its end goes on to the sink it keeps in m_before.
 */
#include "takelines.h"

#include "rows/kostzeile.h"
#include "utilbox/numbers.h"
#include "utilbox/textlist.h"

void Accept(Status done) {
    // These go to Require even if errors were logged, so they are not passed off as a mistake in
    // the line.
    constexpr std::int32_t ends[] = {Status::Locked, Status::Doomed, Status::Storage, Status::Stopped};
    // Null if another sink is current; then Require alone judges the status.
    auto* const log = dynamic_cast<LineLog*>(&LogSink::Current());
    if (log && !done.Ok() && !std::ranges::count(ends, std::int32_t{done}))
        if (const PtString why = log->TakeErrors(); !why.IsEmpty())
            throw Refused{done == WirdGeteilt ? why + " " + ownCopy +
                                                    "; what nobody uses yet can be deleted with --model, "
                                                    "and imported anew"
                                              : why};
    Require(done, nothingImported);
}

LineLog::~LineLog() {
    // Errors that TakeErrors has removed are not repeated here, as they were already handed out as
    // text.
    for (const LogEntry& entry : m_entries) m_before.Line(entry);
    if (!m_entries.empty()) m_before.Show();
}

PtString LineLog::TakeErrors() {
    PtString errors;
    for (const LogEntry& entry : m_entries)
        if (entry.severity == Severity::Error) AddPart(errors, entry.text, " ");
    // Only errors go; warnings and notes wait for the destructor.
    std::erase_if(m_entries, [](const LogEntry& entry) { return entry.severity == Severity::Error; });
    return errors;
}

std::int32_t ReadNumber(const DataLine& line, std::int32_t last) {
    const PtString text = line["Nummer"];
    const std::optional<std::uint32_t> number = ParseNumber32(text);
    if (!number) throw Refused{"\"" + text + "\" is not a number"};
    // cmp_greater compares signed with unsigned by value. With last = 12, both 0 and 13 are
    // refused.
    if (*number < 1 || std::cmp_greater(*number, last)) throw Refused{"numbers are 1 to " + PtString(last)};
    return static_cast<std::int32_t>(*number);
}

std::int32_t ReadWord(const PtString& text, const std::vector<PtString>& words) {
    const auto found = std::ranges::find(words, text);
    // Counts from 0, so the order of the words given decides the code.
    if (found != words.end()) return static_cast<std::int32_t>(found - words.begin());
    throw Refused{"\"" + text + "\" is none of " + Joined(words, ", ")};
}

Ref<TKostStelle> ReadCostCentre(const PtString& text, TKostKreis& unit) {
    const std::optional<std::uint32_t> number = ParseNumber32(text);
    Ref<TKostStelle> found;
    if (number) (void)unit.GetStelle(found.Out(), static_cast<std::int32_t>(*number));
    // Callers can use the result without checking for null.
    if (!found) throw Refused{"there is no cost centre " + text};
    return found;
}

std::uint32_t ReadRow(const PtString& text, TKostKreis& unit) {
    const std::optional<std::uint32_t> number = ParseNumber32(text);
    Ref<TKostZeile> row;
    if (number) (void)unit.GetZeile(row.Out(), static_cast<std::int32_t>(*number));
    // An empty text is allowed and means no row, which is returned as 0; any other text must name
    // an existing one.
    if (!row && !text.IsEmpty()) throw Refused{"there is no row " + text};
    return row ? *number : 0;
}

TKostStelle::Intervall ReadRange(const PtString& text) {
    const std::vector<PtString> ends = text.Split('-');
    // Without a "-" both ends are the same part, so "210" gives {210, 210}. "1-2-3" has three and
    // is refused.
    const auto from = ParseNumber32(ends.front().Trim()), to = ParseNumber32(ends.back().Trim());
    if (ends.size() > 2 || !from || !to)
        throw Refused{"\"" + text + "\" is neither a number nor a range like 100-199"};
    if (*from > *to) throw Refused{"\"" + text + "\" ends before it begins"};
    return {*from, *to};
}

std::vector<TKostStelle::Intervall> ReadRanges(const PtString& text) {
    std::vector<TKostStelle::Intervall> ranges;
    for (const PtString& part : text.Split(';')) ranges.push_back(ReadRange(part));
    return ranges;
}

PtDate ReadMonth(const PtString& text) {
    try {
        const PtDate month = Arguments::ToDate(text).Monat();
        // Months above 12 fall through to the last throw.
        if (month.m_bMonat <= 12) return month;
    } catch (const UsageError& error) {
        // Made a Refused like the other errors in a line, though ToDate reports it as one of
        // usage.
        throw Refused{error.message};
    }
    throw Refused{"\"" + text + "\" is a closing period, and nothing begins there"};
}

PtDate ReadBegin(const DataLine& line) {
    // An empty cell gives the date 0 instead of an error.
    return line["Ab"].IsEmpty() ? PtDate(0) : ReadMonth(line["Ab"]);
}
