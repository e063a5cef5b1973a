// Where the entries of the message queue go: standard error and a log file for a command-line host, a list
// for tests.
#pragma once

#include "utilbox/export.h"
#include "utilbox/path.h"
#include "utilbox/port.h"

#include <cstdint>
#include <vector>

inline namespace zerna {

enum class Severity { Error, Warning, Info, Trace };

struct LogEntry {
    Severity severity;
    PtString title;
    PtString text;

    bool operator==(const LogEntry&) const = default;
};

class LogSink;
template<> PLATFORM_API Port<LogSink>* Port<LogSink>::s_newest;

class PLATFORM_API LogSink : public Port<LogSink> {
public:
    // The sink in force; standard error when nobody made one.
    static LogSink& Current();

    // Takes an entry and keeps it safe.
    virtual void Line(const LogEntry& entry) = 0;
    // Shows the user what came since the last time, together.
    virtual void Show() = 0;
};

// Shows entries on standard error. With a log file each of them is in there first, with its time.
class PLATFORM_API ConsoleLog : public LogSink {
public:
    explicit ConsoleLog(const Path& file = {})
        : m_file(file) {}
    void Line(const LogEntry& entry) override;
    void Show() override;

private:
    Path m_file;
    std::vector<LogEntry> m_unseen;
};

class PLATFORM_API LogRecorder : public LogSink {
public:
    // Everything that was logged, in order.
    const std::vector<LogEntry>& Entries() const { return m_entries; }
    std::vector<PtString> Texts(Severity severity = Severity::Error) const;
    // How often the user was shown entries.
    std::int32_t Shown() const { return m_shown; }

    void Line(const LogEntry& entry) override { m_entries.push_back(entry); }
    void Show() override { ++m_shown; }

private:
    std::vector<LogEntry> m_entries;
    std::int32_t m_shown = 0;
};

} // namespace zerna
