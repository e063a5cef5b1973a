/*
 * Turns faults of the file system into a Status, a zero or an empty result, through error codes
 * instead of exceptions. Contents pass through memory whole. Writing goes through FileReplacement,
 * so WriteBytes and CopyFile leave an existing target as it was until the new content is complete,
 * and refuse what FileReplacement refuses.
 */
#include "utilbox/filesystemtool.h"

#include "utilbox/filereplacement.h"

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

inline namespace zerna {

bool TFileSystemTool::ExistFile(const Path& file) {
    std::error_code fault;
    // Follows links. A folder, a device or a file that can't be examined gives false.
    return fs::is_regular_file(file.Native(), fault);
}

std::int64_t TFileSystemTool::FileSize(const Path& file) {
    std::error_code fault;
    const std::uintmax_t size = fs::file_size(file.Native(), fault);
    // On a fault file_size returns the largest number, which would become -1 here.
    return fault ? 0 : static_cast<std::int64_t>(size);
}

Status TFileSystemTool::MakePath(const Path& folder) {
    std::error_code fault;
    fs::create_directories(folder.Native(), fault);
    // A folder that exists already is no fault.
    return fault ? Status::Storage : Status::Done;
}

std::vector<PtString> TFileSystemTool::Files(const Path& folder, const PtString& pattern) {
    std::vector<PtString> names;
    std::error_code fault;
    // increment takes the error code, where ++ would throw. A missing folder gives an empty list,
    // and a fault on the way ends it with the names found so far.
    for (fs::directory_iterator entry(folder.Native(), fault), end; !fault && entry != end;
         entry.increment(fault)) {
        const PtString name = entry->path().filename().string();
        if (name.Matches(pattern) && ExistFile(folder / name)) names.push_back(name);
    }
    // The system lists a folder in no particular order.
    std::sort(names.begin(), names.end());
    return names;
}

Status TFileSystemTool::ReadBytes(const Path& file, PtBlob& bytes) {
    bytes.Clear();
    // Failed means that there is no such file, Storage that it could not be read.
    if (!ExistFile(file)) return Status::Failed;
    std::ifstream stream(file.Native(), std::ios::binary);
    std::string content(static_cast<std::size_t>(FileSize(file)), '\0');
    stream.read(content.data(), static_cast<std::streamsize>(content.size()));
    // A file that has become shorter since its size was asked fails here. An empty one passes, as
    // zero bytes are read in full.
    if (!stream) return Status::Storage;
    bytes.Assign(content.data(), content.size());
    return Status::Done;
}

Status TFileSystemTool::WriteBytes(const Path& file, const PtBlob& bytes) {
    FileReplacement replacement;
    if (Status opened = replacement.Open(file); !opened.Ok()) return opened;
    replacement.Write(bytes.Bytes());
    return replacement.Commit();
}

Status TFileSystemTool::CopyFile(const Path& from, const Path& to) {
    PtBlob bytes;
    if (Status read = ReadBytes(from, bytes); !read.Ok()) return read;
    return WriteBytes(to, bytes);
}

// Never a file that somebody else has put there as a link. It is not opened to be read, because closing it
// would give back the locks of a database.
void TFileSystemTool::GiveToOwnerOf(const Path& other, const Path& file) {
    if (geteuid() != 0) return;
    // O_PATH yields a handle on the file without opening its content. Together with O_NOFOLLOW a
    // link is not refused but opened as the link itself, which S_ISREG then rejects.
    const int opened = open(file.Native(), O_PATH | O_NOFOLLOW | O_CLOEXEC);
    struct stat owner {
    }, own{};
    // With a second hard link, the change of owner would also reach the file under its other name.
    const bool isPlain = opened >= 0 && fstat(opened, &own) == 0 && S_ISREG(own.st_mode) && own.st_nlink == 1;
    // Only what root owns is handed over. The change goes through the handle, so it hits the file
    // that was examined even if the name leads elsewhere by now.
    if (isPlain && own.st_uid == 0 && stat(other.Native(), &owner) == 0)
        (void)!fchownat(opened, "", owner.st_uid, owner.st_gid, AT_EMPTY_PATH);
    if (opened >= 0) close(opened);
}

Status TFileSystemTool::DeleteFile(const Path& file) {
    // A file that is already gone counts as deleted.
    return unlink(file.Native()) == 0 || errno == ENOENT ? Status::Done : Status::Storage;
}

Path TFileSystemTool::GetTempFileName(const PtString& pattern) {
    std::error_code fault;
    const PtString ending = Path(pattern).Extension();
    std::string name = (fs::temp_directory_path(fault) / "XXXXXX").string() + ending.Utf8();
    // Replaces the six X and creates the file in one step, so no one else gets the same name. It
    // needs the length of the ending to find the X before it. The empty file stays, and deleting
    // it is up to the caller.
    const int file = mkstemps(name.data(), static_cast<int>(ending.Utf8().size()));
    if (file < 0) return {};
    close(file);
    return PtString(name);
}

} // namespace zerna
