// New content of a file. It is written beside the target and takes its place at Commit; until then, and
// after any fault, the target is as it was.
#pragma once

#include "utilbox/path.h"
#include "utilbox/status.h"

#include <cstdio>
#include <functional>
#include <string>
#include <string_view>

inline namespace zerna {

class PLATFORM_API FileReplacement {
public:
    FileReplacement() = default;
    ~FileReplacement() { Drop(); }
    FileReplacement(const FileReplacement&) = delete;
    FileReplacement& operator=(const FileReplacement&) = delete;

    // Storage for a device, a pipe or a folder, Failed for a file of a database.
    Status Open(const Path& target);
    // What cannot be written fails at Commit.
    void Write(std::string_view bytes);
    // Puts something else in place of what was written so far, piece by piece. Without any it is asked once.
    Status Rewrite(const std::function<std::string(std::string_view piece)>& change);
    Status Commit();

private:
    bool Close();
    void Drop();

    Path m_target;
    Path m_draft;
    std::FILE* m_file = nullptr;
};

} // namespace zerna
