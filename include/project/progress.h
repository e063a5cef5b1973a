// Shows in the host's display how far a loop of known length has come.
#pragma once

#include "fwcore/progress.h"
#include "project/export.h"

inline namespace zerna {

class ZERNA_API TProgress {
public:
    // A long loop moves the display at most `maximum` times; 0 moves it with every step.
    TProgress(const PtString& text, std::int32_t total, std::int32_t maximum);

    // Both answer false once the user asked to stop, as ProgressScope does.
    bool Step();
    bool SetPos(std::int32_t position);

private:
    bool Show() const;

    ProgressScope m_display;
    std::int32_t m_total; // of the display; 0 shows no steps
    std::int32_t m_current = 0;
    // The display moves `m_moves` times in `m_steps` steps of the loop.
    std::int32_t m_moves = 1;
    std::int32_t m_steps = 1;
    std::int32_t m_rest = 0;
};

} // namespace zerna
