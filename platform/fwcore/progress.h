// How long runs show where they stand, and how their user stops them.
#pragma once

#include "utilbox/port.h"
#include "utilbox/ptstring.h"

#include <cstdint>
#include <limits>
#include <vector>

inline namespace zerna {

class ProgressDisplay;
template<> PLATFORM_API Port<ProgressDisplay>* Port<ProgressDisplay>::s_newest;

class PLATFORM_API ProgressDisplay : public Port<ProgressDisplay> {
public:
    // The display in force; one that shows nothing when nobody made any.
    static ProgressDisplay& Current();

    // An empty text clears the display.
    virtual void Show(const PtString& text, std::int32_t prozent) = 0;
    // The user asked to stop since the display was last clear.
    virtual bool IsStopWanted() const = 0;
};

class PLATFORM_API NoProgress : public ProgressDisplay {
public:
    void Show(const PtString&, std::int32_t) override {}
    bool IsStopWanted() const override { return false; }
};

// One line on standard error. Ctrl+C asks the run to stop, a second one ends the program.
class PLATFORM_API ConsoleProgress : public ProgressDisplay {
public:
    void Show(const PtString& text, std::int32_t prozent) override;
    bool IsStopWanted() const override;

private:
    bool m_shown = false;
};

class PLATFORM_API ProgressRecorder : public ProgressDisplay {
public:
    struct Entry {
        PtString text;
        std::int32_t prozent = 0;
        bool operator==(const Entry&) const = default;
    };

    // Plays a user who asks to stop once this much is shown.
    void StopAt(std::int32_t prozent) { m_stopAt = prozent; }
    // Everything that was shown, in order; a cleared display is an empty text.
    const std::vector<Entry>& Entries() const { return m_entries; }

    void Show(const PtString& text, std::int32_t prozent) override;
    bool IsStopWanted() const override { return m_stopWanted; }

private:
    std::vector<Entry> m_entries;
    std::int32_t m_stopAt = std::numeric_limits<std::int32_t>::max();
    bool m_stopWanted = false;
};

// Shows the progress of its scope and puts back at its end what stood there before.
class PLATFORM_API ProgressScope {
public:
    explicit ProgressScope(const PtString& text);
    ~ProgressScope();
    ProgressScope(const ProgressScope&) = delete;
    ProgressScope& operator=(const ProgressScope&) = delete;

    // False once the user asked to stop: the run leaves its unit of work without commit and answers Stopped.
    bool Show(std::int32_t prozent) const;

private:
    PtString m_text;
    PtString m_textBefore;
    std::int32_t m_prozentBefore = 0;
};

} // namespace zerna
