/*
 * Makes a private copy of a database that can't be written where it lies, and tells beforehand
 * whether one is needed. The main file is copied first and its log behind it. Size and time of
 * both are taken before and after, and when they differ the round counts as locked and is
 * repeated. A final failure is returned as a status and also told to the user.
 */
#include "objectdb/readcopy.h"

#include "utilbox/filesystemtool.h"
#include "utilbox/messagequeue.h"

#include <array>
#include <fcntl.h>
#include <filesystem>
#include <unistd.h>

namespace fs = std::filesystem;

inline namespace zerna {

int Upkeep::s_open = 0;

namespace {

// Committed changes may still stand in it.
fs::path LogOf(const fs::path& database) {
    return database.string() + "-wal";
}

Status CopyOne(const fs::path& from, const fs::path& to) {
    std::error_code fault;
    fs::copy_file(from, to, fs::copy_options::overwrite_existing, fault);
    // The copy can inherit the mode of a source that may only be read, so the owner is given the
    // right to write.
    if (!fault) fs::permissions(to, fs::perms::owner_read | fs::perms::owner_write, fault);
    return fault ? Status::Storage : Status::Done;
}

// Tells whether somebody wrote in between.
std::array<std::pair<fs::file_time_type, std::uintmax_t>, 2> StateOf(const fs::path& database) {
    std::error_code missing;
    const auto stateOf = [&](const fs::path& file) {
        // A missing log yields fixed error values, so absent before and after compares equal,
        // while one that appears or vanishes counts as a change.
        return std::pair(fs::last_write_time(file, missing), fs::file_size(file, missing));
    };
    return {stateOf(database), stateOf(LogOf(database))};
}

} // namespace

bool ReadCopy::IsNeeded(const Path& file) {
    const auto isWritable = [](const Path& path) {
        return faccessat(AT_FDCWD, path.Native(), W_OK, AT_EACCESS) == 0;
    };
    const fs::path folder = fs::path(file.Native()).parent_path();
    return TFileSystemTool::ExistFile(file) &&
           !(isWritable(file) && isWritable(folder.empty() ? "." : folder.string()));
}

Status ReadCopy::Make(const Path& file) {
    m_file = m_folder.Folder() / "copy.db";
    const fs::path from = file.Native(), to = m_file.Native();
    constexpr int tries = 10;
    // Locked is the value that lets the loop run. Without a temporary folder it is Storage, and
    // nothing is tried.
    Status copied = m_folder.Folder().IsEmpty() ? Status::Storage : Status::Locked;
    for (int i = 0; i < tries && copied == Status::Locked; ++i) {
        const auto before = StateOf(from);
        std::error_code ignored;
        // A log left from the round before would not belong to the main file copied now.
        fs::remove(LogOf(to), ignored);
        copied = CopyOne(from, to);
        if (copied.Ok() && fs::exists(LogOf(from), ignored)) copied = CopyOne(LogOf(from), LogOf(to));
        if (StateOf(from) != before) copied = Status::Locked;
    }
    if (!copied.Ok())
        GetMessageQueue().Error()
            << "Die Datenbank " << file.Text()
            << (copied == Status::Locked
                    ? " wird gerade geändert."
                    : " kann nur gelesen werden, und eine temporäre Kopie ist nicht möglich.");
    return copied;
}

} // namespace zerna
