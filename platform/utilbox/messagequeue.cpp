/*
 * Turns each logging statement into one entry, which the destructor of LogLine hands to Add. The
 * sink gets every entry at once, even within a group; only showing waits until the outermost group
 * ends.
 */
#include "utilbox/messagequeue.h"

#include <string_view>
#include <utility>

inline namespace zerna {

LogLine::~LogLine() {
    m_queue.Add(m_severity, std::move(m_text));
}

LogLine MessageQueue::Begin(Severity severity, const char* source, const std::source_location& where) {
    std::string prefix;
    if (source) prefix = std::string(source) + ',' + std::to_string(where.line()) + ": ";
    // Built directly in the caller's place, as LogLine cannot be copied, so its destructor writes
    // the entry once.
    return {*this, severity, std::move(prefix)};
}

void MessageQueue::Add(Severity severity, const PtString& text) {
    LogSink::Current().Line({severity, m_title, text});
    m_unseen = true;
    if (m_groups == 0) Show();
}

void MessageQueue::Stop() {
    // A Stop without Start must not take the count below 0.
    if (m_groups == 0) return;
    if (--m_groups == 0) Show();
}

void MessageQueue::Show() {
    if (std::exchange(m_unseen, false)) LogSink::Current().Show();
}

MessageQueue& GetMessageQueue() {
    static MessageQueue queue;
    return queue;
}

void DebugOutput::Line(const PtString& text, std::source_location where) {
    const std::string_view path = where.file_name();
    const std::string file(path.substr(path.find_last_of('/') + 1));
    GetMessageQueue().Add(Severity::Trace, file + ", " + std::to_string(where.line()) + ": " + text.Utf8());
}

DebugOutput* GetCurrentTaskWindeb() {
    static DebugOutput output;
    return &output;
}

} // namespace zerna
