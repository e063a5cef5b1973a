/*
 * Takes a stat snapshot at each question and keeps it for the next, so asking twice without a
 * write answers false.
 */
#include "utilbox/filewatch.h"

#include <sys/stat.h>
#include <utility>

inline namespace zerna {

bool FileWatch::HasChanged() {
    struct stat now {};
    if (stat(m_file.Native(), &now) != 0) now = {};
    const State state{static_cast<std::int64_t>(now.st_ino), now.st_size, now.st_mtim.tv_sec,
                      now.st_mtim.tv_nsec};
    return std::exchange(m_seen, state) != state;
}

} // namespace zerna
