/*
 * Carries a run's text and percent to the display in force and the user's wish to stop back to the
 * run. ProgressScope goes through the current QZManager, which remembers what is shown; without a
 * manager nothing appears and the run is told to go on. Scopes nest, because each one puts back
 * what it found.
 */
#include "fwcore/progress.h"

#include "fwcore/qzmanager.h"
#include "utilbox/characters.h"

#include <csignal>
#include <iostream>

inline namespace zerna {

template<> Port<ProgressDisplay>* Port<ProgressDisplay>::s_newest = nullptr;

ProgressDisplay& ProgressDisplay::Current() {
    return CurrentOr<NoProgress>();
}

namespace {

volatile std::sig_atomic_t interrupted = 0;
struct sigaction handlerBefore; // the program's own

void TakeInterrupt() {
    struct sigaction ours {};
    ours.sa_handler = [](int) { interrupted = 1; };
    // SA_RESTART lets interrupted system calls go on; SA_RESETHAND puts the default action back at
    // the first signal.
    ours.sa_flags = SA_RESTART | SA_RESETHAND; // the second one ends the program
    sigaction(SIGINT, &ours, &handlerBefore);
}

} // namespace

void ConsoleProgress::Show(const PtString& text, std::int32_t prozent) {
    const bool show = !text.IsEmpty();
    // The handler is swapped only between clear and shown, so that a repeated Show doesn't save
    // our own handler as the program's.
    if (show != m_shown) {
        interrupted = 0;
        if (show)
            TakeInterrupt();
        else
            sigaction(SIGINT, &handlerBefore, nullptr);
    }
    m_shown = show;
    std::cerr << "\r\x1b[K"; // back to the start of the line, and empty it
    if (show) std::cerr << Printable(text.Utf8()) << ' ' << prozent << " %";
    std::cerr.flush();
}

bool ConsoleProgress::IsStopWanted() const {
    return interrupted;
}

void ProgressRecorder::Show(const PtString& text, std::int32_t prozent) {
    m_entries.push_back({text, prozent});
    // After StopAt(50), 40 leaves the wish unset, 50 sets it, and a later 10 keeps it until an
    // empty text.
    m_stopWanted = !text.IsEmpty() && (m_stopWanted || prozent >= m_stopAt);
}

ProgressScope::ProgressScope(const PtString& text)
    : m_text(text) {
    if (const QZManager* manager = GetCurrentQZManager()) {
        m_textBefore = manager->ProgressText();
        m_prozentBefore = manager->ProgressProzent();
    }
    (void)Show(0);
}

ProgressScope::~ProgressScope() {
    if (QZManager* manager = GetCurrentQZManager())
        (void)manager->ShowProgress(m_textBefore, m_prozentBefore);
}

bool ProgressScope::Show(std::int32_t prozent) const {
    QZManager* manager = GetCurrentQZManager();
    return !manager || manager->ShowProgress(m_text, prozent);
}

} // namespace zerna
