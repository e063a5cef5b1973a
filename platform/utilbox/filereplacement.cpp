/*
 * Collects new content in a draft and renames it over the target at Commit, so readers see either
 * the old content or the new. Open comes first and drops an earlier draft. Write reports nothing
 * itself: the stream remembers its error until Close looks. While m_file is set, the draft belongs
 * to this object and Drop deletes it; whoever clears m_file must rename or unlink the draft
 * himself.
 */
#include "utilbox/filereplacement.h"

#include "utilbox/messagequeue.h"
#include "utilbox/process.h"

#include <filesystem>
#include <fstream>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

inline namespace zerna {

namespace {

// With the files that belong to it, which have its name and an ending.
bool BelongsToDatabase(const Path& file) {
    // The zero at the end belongs to the header, and the view includes it only because the length
    // is given.
    constexpr std::string_view begin("SQLite format 3\0", 16);
    std::string name = file.Text().Utf8();
    // The files beside a database don't carry its header, so "kunden.db-wal" is judged by
    // "kunden.db".
    for (const std::string_view ending : {"-wal", "-shm", "-journal", ".locks"})
        if (name.ends_with(ending)) name.erase(name.size() - ending.size());
    std::string found(begin.size(), ' ');
    // A file that is missing or shorter than the header fails the read and counts as no database.
    return std::ifstream(name, std::ios::binary).read(found.data(), std::ssize(found)) && found == begin;
}

} // namespace

Status FileReplacement::Open(const Path& target) {
    static std::uint32_t drafts = 0;
    Drop();
    // A link goes on leading to its file, and what is no file can't be replaced by one.
    std::error_code failed;
    // status follows links, so a link to a folder is refused like the folder itself. A target that
    // doesn't exist yet passes.
    const std::filesystem::file_status there = std::filesystem::status(target.Native(), failed);
    if (std::filesystem::exists(there) && !std::filesystem::is_regular_file(there)) return Status::Storage;
    m_target = std::filesystem::exists(there)
                   ? Path(std::filesystem::canonical(target.Native(), failed).string())
                   : target;
    // Tested on the resolved name, because a link's own name need not show an ending such as
    // "-wal".
    if (BelongsToDatabase(m_target)) {
        GetMessageQueue().Error() << target.Text()
                                  << " gehört zu einer Datenbank und wird nicht überschrieben.";
        return Status::Failed;
    }
    // Process and counter keep the drafts of several writers apart, as in "liste.csv.4711-2.neu".
    m_draft = target.Text().Utf8() + '.' + std::to_string(CurrentProcess()) + '-' + std::to_string(++drafts) +
              ".neu";
    // Open for reading too, because Rewrite reads the draft back.
    m_file = std::fopen(m_draft.Native(), "w+b");
    if (!m_file) return Status::Storage;
    // Who could read and write the old one can do so with the new one.
    struct stat old {};
    if (stat(m_target.Native(), &old) != 0) return Status::Done;
    // Only root may give a file to another owner. If this or the next call fails, Open still
    // succeeds.
    if (geteuid() == 0) (void)!fchown(fileno(m_file), old.st_uid, old.st_gid);
    (void)fchmod(fileno(m_file), old.st_mode & 0777);
    return Status::Done;
}

void FileReplacement::Write(std::string_view bytes) {
    if (m_file) std::fwrite(bytes.data(), 1, bytes.size(), m_file);
}

Status FileReplacement::Rewrite(const std::function<std::string(std::string_view piece)>& change) {
    FileReplacement changed;
    Status result = m_file ? changed.Open(m_target) : Status(Status::Failed);
    if (result.Ok() && (std::fflush(m_file) != 0 || std::fseek(m_file, 0, SEEK_SET) != 0))
        result = Status::Storage;
    std::string piece(1 << 16, ' ');
    // A short read ends the loop. Exactly 65536 bytes therefore bring a second, empty piece, and
    // empty content brings one empty piece. A cut can fall inside a line or a character, which
    // `change` has to cope with.
    for (std::size_t read = piece.size(); result.Ok() && read == piece.size();) {
        read = std::fread(piece.data(), 1, piece.size(), m_file);
        changed.Write(change(std::string_view(piece).substr(0, read)));
    }
    if (result.Ok() && std::ferror(m_file)) result = Status::Storage;
    if (!result.Ok()) return result;
    // Now `changed` holds the old draft, and its destructor closes and deletes it. After a fault
    // above, it deletes the new one instead. Both have the same target.
    std::swap(m_file, changed.m_file);
    std::swap(m_draft, changed.m_draft);
    return result;
}

Status FileReplacement::Commit() {
    if (!m_file) return Status::Failed;
    if (Close() && std::rename(m_draft.Native(), m_target.Native()) == 0) return Status::Done;
    // Close has already cleared m_file, so Drop would no longer delete the draft.
    unlink(m_draft.Native());
    return Status::Storage;
}

// Whether all of it has reached the disk.
bool FileReplacement::Close() {
    std::FILE* file = std::exchange(m_file, nullptr);
    // fflush empties the buffer into the system and fsync brings it to the disk. ferror still
    // knows of an earlier fwrite that failed, even when the last flush succeeds.
    const bool written = std::fflush(file) == 0 && !std::ferror(file) && fsync(fileno(file)) == 0;
    // fclose stands first so that the file is closed even when `written` is false.
    return std::fclose(file) == 0 && written;
}

void FileReplacement::Drop() {
    if (!m_file) return;
    std::fclose(std::exchange(m_file, nullptr));
    unlink(m_draft.Native());
}

} // namespace zerna
