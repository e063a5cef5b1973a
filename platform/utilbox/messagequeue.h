// What the system tells its users: one entry for each statement, written when the statement ends.
//
//     GetMessageQueue().Error() << "Zeile " << nummer << " fehlt.";
#pragma once

#include "utilbox/export.h"
#include "utilbox/logsink.h"
#include "utilbox/ptstring.h"

#include <cstdint>
#include <source_location>
#include <string>

inline namespace zerna {

class MessageQueue;

// One entry. Its end writes it, also when an exception ends the statement.
class PLATFORM_API LogLine {
public:
    LogLine(MessageQueue& queue, Severity severity, std::string text)
        : m_queue(queue)
        , m_severity(severity)
        , m_text(std::move(text)) {}
    LogLine(const LogLine&) = delete;
    LogLine& operator=(const LogLine&) = delete;
    ~LogLine();

    LogLine& operator<<(const PtString& part) {
        m_text += part.Utf8();
        return *this;
    }

private:
    MessageQueue& m_queue;
    Severity m_severity;
    std::string m_text;
};

class PLATFORM_API MessageQueue {
public:
    // With a source name the entry opens with it and the line of the statement: "TKostArt,120: ".
    LogLine Error(const char* source = nullptr,
                  std::source_location where = std::source_location::current()) {
        return Begin(Severity::Error, source, where);
    }
    LogLine Warn(const char* source = nullptr, std::source_location where = std::source_location::current()) {
        return Begin(Severity::Warning, source, where);
    }
    // What was done, such as a cost centre that a run had to make.
    LogLine Info(const char* source = nullptr, std::source_location where = std::source_location::current()) {
        return Begin(Severity::Info, source, where);
    }

    // Entries between Start and Stop are shown together. Inner pairs join the outer one.
    void Start() { ++m_groups; }
    void Stop();
    void BeginBatchMode() { Start(); }
    void EndBatchMode() { Stop(); }

    // Heading of the entries that follow.
    void SetTitle(const PtString& title) { m_title = title; }
    // Shows now what is collected.
    void Show();

    void Add(Severity severity, const PtString& text);

private:
    LogLine Begin(Severity severity, const char* source, const std::source_location& where);

    PtString m_title;
    std::int32_t m_groups = 0;
    bool m_unseen = false;
};

PLATFORM_API MessageQueue& GetMessageQueue();

// Shows the entries of its scope together.
class PLATFORM_API LogGroup {
public:
    LogGroup() { GetMessageQueue().Start(); }
    ~LogGroup() { GetMessageQueue().Stop(); }
    LogGroup(const LogGroup&) = delete;
    LogGroup& operator=(const LogGroup&) = delete;
};

// Trace lines for developers, wanted when the level is above 0.
class PLATFORM_API DebugOutput {
public:
    std::int32_t Level() const { return m_level; }
    void SetLevel(std::int32_t level) { m_level = level; }
    // Opens with the place that wrote it: "belege.cpp, 120: ".
    void Line(const PtString& text, std::source_location where = std::source_location::current());

private:
    std::int32_t m_level = 0;
};

PLATFORM_API DebugOutput* GetCurrentTaskWindeb();

} // namespace zerna
