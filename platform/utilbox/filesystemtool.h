// Files and folders as a whole. A new content takes the place of the old one only when all of it is written.
#pragma once

#include "utilbox/path.h"
#include "utilbox/ptblob.h"
#include "utilbox/status.h"

#include <cstdint>
#include <vector>

inline namespace zerna {

class PLATFORM_API TFileSystemTool {
public:
    // Whether there is a plain file.
    static bool ExistFile(const Path& file);
    // 0 when it cannot be read.
    static std::int64_t FileSize(const Path& file);
    // Creates the folder with its parents; one that exists is fine.
    static Status MakePath(const Path& folder);
    // Names of the plain files that match a pattern with "*" and "?", without their folder, sorted.
    static std::vector<PtString> Files(const Path& folder, const PtString& pattern);

    static Status ReadBytes(const Path& file, PtBlob& bytes);
    static Status WriteBytes(const Path& file, const PtBlob& bytes);
    // Replaces the target.
    static Status CopyFile(const Path& from, const Path& to);
    // What root makes for others belongs to the owner of another file or folder, who could not write it
    // otherwise. Does nothing for other users.
    static void GiveToOwnerOf(const Path& other, const Path& file);
    // An empty name or a missing file is fine.
    static Status DeleteFile(const Path& file);
    // A new empty file with the ending of the pattern ("*.csv"); empty on failure.
    static Path GetTempFileName(const PtString& pattern);
};

} // namespace zerna
