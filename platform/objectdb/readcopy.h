// A database that can only be read, such as an archive, is opened as a copy that is gone when it is closed.
// Even to read one, SQLite and the locks need files beside it, and one of an older program must be converted
// first.
#pragma once

#include "utilbox/status.h"
#include "utilbox/temporaryfolder.h"

inline namespace zerna {

class ReadCopy {
public:
    // The file is there, and can't be written or has a folder where nothing can be made.
    static bool IsNeeded(const Path& file);

    // As the file is between two changes of others.
    Status Make(const Path& file);
    const Path& File() const { return m_file; }

private:
    TemporaryFolder m_folder;
    Path m_file;
};

// What the system brings up to date by itself goes into such a copy within this scope. Everybody else is told
// that nothing can be changed: his work would be lost.
class PLATFORM_API Upkeep {
public:
    Upkeep() { ++s_open; }
    ~Upkeep() { --s_open; }
    Upkeep(const Upkeep&) = delete;
    Upkeep& operator=(const Upkeep&) = delete;

    static bool IsUnderWay() { return s_open > 0; }

private:
    static int s_open;
};

} // namespace zerna
