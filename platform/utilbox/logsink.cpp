#include "utilbox/logsink.h"

#include <iostream>

namespace {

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

template<> Port<LogSink>*& Port<LogSink>::Newest() {
    static Port<LogSink>* newest = nullptr;
    return newest;
}

LogSink& LogSink::Current() {
    return CurrentOr<ConsoleLog>();
}

void ConsoleLog::Show() {
    PtString title;
    for (const LogEntry& entry : m_unseen) {
        if (!(entry.title == title) && !entry.title.IsEmpty()) std::cerr << entry.title.Utf8() << '\n';
        title = entry.title;
        std::cerr << Label(entry.severity) << entry.text.Utf8() << '\n';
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
