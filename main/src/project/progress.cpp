/*
 * Turns steps or positions into a percentage for a display, and scales long runs down to a maximum
 * number of moves.
 */
#include "project/progress.h"

inline namespace zerna {

TProgress::TProgress(const PtString& text, std::int32_t total, std::int32_t maximum)
    : m_display(text)
    , m_total(total) {
    if (maximum == 0 || total <= maximum) return;
    m_total = maximum;
    m_moves = maximum;
    m_steps = total;
}

bool TProgress::Step() {
    m_rest += m_moves;
    // With 250 steps and a maximum of 100, each step adds 100 and a move costs 250, so the display
    // moves at steps 3, 5, 8 and 10.
    if (m_rest >= m_steps) {
        m_rest -= m_steps;
        // More steps than were announced go on ever slower.
        if (m_total > 0 && m_current == m_total) m_total += 2;
        ++m_current;
    }
    return Show();
}

bool TProgress::SetPos(std::int32_t position) {
    m_current = position;
    if (m_total > 0 && position >= m_total) m_total = position + 10;
    return Show();
}

bool TProgress::Show() const {
    return m_display.Show(m_total > 0 ? static_cast<std::int32_t>(std::int64_t{m_current} * 100 / m_total)
                                      : 0);
}

} // namespace zerna
