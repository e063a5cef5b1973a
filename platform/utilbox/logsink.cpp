/*
 * Passes log entries to the sink made last, or to a ConsoleLog when there is none. ConsoleLog
 * appends each entry to its file at once, if it has one, but holds it back from standard error
 * until Show prints all that is waiting and forgets it.
 */
#include "utilbox/logsink.h"

#include "utilbox/characters.h"
#include "utilbox/clock.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/strmfmt.h"

#include <fcntl.h>
#include <iostream>
#include <unistd.h>

inline namespace zerna {

namespace {

// 2024-03-05 08:30:00
PtString Stamp(const Moment& moment) {
    // Adding 100 keeps the leading zero: 8 becomes "108" and then "08".
    const auto digits = [](int number) { return PtString(100 + number).Right(2); };
    const PtTime& zeit = moment.zeit;
    return StrmFmt(moment.datum, 40).Text() + " " + digits(zeit.m_bStunde) + ":" + digits(zeit.m_bMinute) +
           ":" + digits(zeit.m_bSekunde);
}

// Never through a link: whoever may write in the folder could lead it to a file of the user's own.
void Append(const Path& file, const std::string& line) {
    const int opened = open(file.Native(), O_WRONLY | O_APPEND | O_CREAT | O_NOFOLLOW | O_CLOEXEC, 0666);
    // An entry that cannot get into the file is still in m_unseen for Show.
    if (opened < 0) return;
    (void)!write(opened, line.data(), line.size());
    close(opened);
}

const char* Label(Severity severity) {
    switch (severity) {
    case Severity::Error:
        return "Fehler: ";
    case Severity::Warning:
        return "Warnung: ";
    default:
        return "";
    }
}

} // namespace

template<> Port<LogSink>* Port<LogSink>::s_newest = nullptr;

LogSink& LogSink::Current() {
    return CurrentOr<ConsoleLog>();
}

void ConsoleLog::Line(const LogEntry& raw) {
    // The reference stays valid because nothing else is added to m_unseen before the method ends.
    const LogEntry& entry = m_unseen.emplace_back(
        LogEntry{raw.severity, Printable(raw.title.Utf8()), Printable(raw.text.Utf8())});
    if (m_file.IsEmpty()) return;
    const PtString title = entry.title.IsEmpty() ? PtString() : entry.title + ": ";
    // Asked before Append, which creates the file; afterwards a new file could not be told from an
    // old one.
    const bool isNew = !TFileSystemTool::ExistFile(m_file);
    const PtString line = Stamp(Clock::Now()) + " " + title + Label(entry.severity) + entry.text + "\n";
    Append(m_file, line.Utf8());
    if (isNew) TFileSystemTool::GiveToOwnerOf(m_file.Folder(), m_file);
}

void ConsoleLog::Show() {
    PtString title;
    for (const LogEntry& entry : m_unseen) {
        // A title is printed only where it changes, so entries in a row under one title share a
        // single heading.
        if (!(entry.title == title) && !entry.title.IsEmpty()) std::cerr << entry.title << '\n';
        title = entry.title;
        std::cerr << Label(entry.severity) << entry.text << '\n';
    }
    std::cerr.flush();
    m_unseen.clear();
}

std::vector<PtString> LogRecorder::Texts(Severity severity) const {
    std::vector<PtString> texts;
    for (const LogEntry& entry : m_entries)
        if (entry.severity == severity) texts.push_back(entry.text);
    return texts;
}

} // namespace zerna
