// A new folder of the system's temporary files, deleted with all it holds at the end of its scope.
#pragma once

#include "utilbox/path.h"

inline namespace zerna {

class PLATFORM_API TemporaryFolder {
public:
    TemporaryFolder();
    ~TemporaryFolder();
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    // Empty when it could not be made.
    const Path& Folder() const { return m_folder; }

private:
    Path m_folder;
};

} // namespace zerna
