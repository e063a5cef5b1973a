/*
 * Writes, copies, lists and deletes real files in a temporary folder and checks both the status
 * and what is left on the disk. A FileReplacement collects new content in a draft that takes the
 * target's place at Commit, so after a failure the old content must survive and the count of
 * entries must show no leftover draft. Two kinds of fault, Failed and Storage, are told apart
 * throughout. Pipes, owners and the limit on file size need a POSIX system.
 */
#include "utilbox/filereplacement.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/process.h"
#include "utilbox/temporaryfolder.h"

#include <gmock/gmock.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <sys/resource.h>
#include <sys/stat.h>

using testing::ElementsAre;
using Tool = TFileSystemTool;

namespace {

class Files : public testing::Test {
protected:
    TemporaryFolder temporary;
    Path folder = temporary.Folder();

    static PtString Content(const Path& file) {
        PtBlob bytes;
        return Tool::ReadBytes(file, bytes).Ok() ? PtString(bytes.Bytes()) : "(unreadable)";
    }
    static Status Write(const Path& file, const PtString& text) {
        return Tool::WriteBytes(file, {text.Utf8().data(), text.Utf8().size()});
    }
    std::ptrdiff_t Entries() const {
        return std::distance(std::filesystem::directory_iterator(folder.Native()), {});
    }
};

TEST_F(Files, BytesComeBackAsTheyWereWritten) {
    // The length is given because the text starts with a zero byte, at which a C string would end.
    const std::string bytes("\0\r\n\xff\x1a", 5);
    const Path file = folder / "bild.bmp";
    EXPECT_EQ(Tool::WriteBytes(file, {bytes.data(), bytes.size()}), Status::Done);
    EXPECT_TRUE(Tool::ExistFile(file));
    EXPECT_EQ(Tool::FileSize(file), 5);
    EXPECT_EQ(Tool::CopyFile(file, folder / "kopie.bmp"), Status::Done);
    EXPECT_EQ(Content(folder / "kopie.bmp"), bytes);
    EXPECT_EQ(Write(file, ""), Status::Done);
    EXPECT_EQ(Content(file), "");
}

TEST_F(Files, NewContentTakesThePlaceOfTheOldOnlyWhenItIsWhole) {
    const Path file = folder / "plan.csv";
    EXPECT_EQ(Write(file, "alt"), Status::Done);
    {
        FileReplacement replacement;
        EXPECT_EQ(replacement.Open(file), Status::Done);
        // Leaving the scope without Commit drops the draft.
        replacement.Write("halb");
    }
    EXPECT_EQ(Content(file), "alt");

    FileReplacement replacement;
    EXPECT_EQ(replacement.Open(file), Status::Done);
    replacement.Write("ganz");
    EXPECT_EQ(Content(file), "alt");
    EXPECT_EQ(replacement.Commit(), Status::Done);
    EXPECT_EQ(Content(file), "ganz");
    EXPECT_EQ(replacement.Commit(), Status::Failed);
    EXPECT_EQ(Entries(), 1) << "no draft stays behind";
}

TEST_F(Files, OnlyFilesAreReplaced) {
    const Path file = folder / "plan.csv", link = folder / "link.csv", pipe = folder / "pipe";
    EXPECT_EQ(Write(file, "alt"), Status::Done);
    std::filesystem::create_symlink(file.Native(), link.Native());
    EXPECT_EQ(Write(link, "neu"), Status::Done);
    EXPECT_EQ(Content(file), "neu") << "the link still leads there";

    ASSERT_EQ(mkfifo(pipe.Native(), 0600), 0);
    // Replacing by rename would turn the pipe into a plain file, and opening it for writing would
    // block without a reader; neither may happen.
    EXPECT_EQ(Write(pipe, "neu"), Status::Storage);
    EXPECT_TRUE(std::filesystem::is_fifo(pipe.Native()));
    EXPECT_EQ(Write(folder, "neu"), Status::Storage);
}

TEST_F(Files, AnOutputNeverReplacesADatabase) {
    const Path database = folder / "mandant3.db", log = folder / "mandant3.db-wal";
    // 23 bytes: 16 for the SQLite header with its closing zero, 7 for Bücher, whose ü takes two.
    std::ofstream(database.Native()) << std::string_view("SQLite format 3\0Bücher", 23);
    // This file lacks the SQLite header, so its refusal below cannot rest on that.
    std::ofstream(log.Native()) << "Buchung";
    const PtString books = Content(database);
    EXPECT_EQ(Write(database, "Bericht"), Status::Failed);
    EXPECT_EQ(Write(log, "Bericht"), Status::Failed);
    EXPECT_EQ(Content(database), books);
    EXPECT_EQ(Content(log), "Buchung");
    EXPECT_EQ(Entries(), 2);
}

TEST_F(Files, WhoMayReadTheOldContentMayReadTheNew) {
    const Path file = folder / "rechte.ini";
    ASSERT_EQ(Write(file, "alt"), Status::Done);
    ASSERT_EQ(chmod(file.Native(), 0640), 0);
    // Root hands the file to another user, so a replacement owned by the writer would show. Others
    // cannot give files away and keep their own.
    const uid_t owner = geteuid() == 0 ? 65534 : geteuid(); // root may write for others
    ASSERT_EQ(chown(file.Native(), owner, getegid()), 0);
    ASSERT_EQ(Write(file, "neu"), Status::Done);
    struct stat state {};
    ASSERT_EQ(stat(file.Native(), &state), 0);
    EXPECT_EQ(state.st_mode & 0777, 0640u);
    EXPECT_EQ(state.st_uid, owner);
}

TEST_F(Files, AFullDiskLeavesTheTargetAlone) {
    const Path file = folder / "plan.csv";
    EXPECT_EQ(Write(file, "alt"), Status::Done);

    // A limit of 1000 bytes stands in for the full disk. Beyond it the system sends SIGXFSZ, which
    // would end the process; ignored, the write just fails. The hard limit is kept so that the
    // soft one can be raised again. Limit and handler are restored before the checks, whose output
    // could hit the limit too.
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    const rlimit full{1000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    const Status written = Write(file, std::string(100'000, 'x'));
    setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, handler);

    EXPECT_EQ(written, Status::Storage);
    EXPECT_EQ(Content(file), "alt");
    EXPECT_EQ(Entries(), 1);
}

TEST_F(Files, FaultsAreToldApartFromNothingToDo) {
    // The backslash separates folders here as well: the slash form 1001/kost names the same folder
    // below.
    EXPECT_EQ(Tool::MakePath(folder / "1001\\kost"), Status::Done);
    EXPECT_EQ(Tool::MakePath(folder / "1001\\kost"), Status::Done);
    const Path file = folder / "1001/self.cfg";
    EXPECT_EQ(Write(file, "x"), Status::Done);
    EXPECT_EQ(Tool::MakePath(file), Status::Storage);

    const Path missing = folder / "fehlt/x";
    PtBlob bytes;
    // A missing source is Failed; a place that cannot be written, as in the folder fehlt, is
    // Storage.
    EXPECT_EQ(Tool::ReadBytes(missing, bytes), Status::Failed);
    EXPECT_EQ(Tool::CopyFile(missing, file), Status::Failed);
    EXPECT_EQ(Content(file), "x");
    EXPECT_EQ(Write(missing, "x"), Status::Storage);
    EXPECT_EQ(Tool::FileSize(missing), 0);
    EXPECT_FALSE(Tool::ExistFile(folder)) << "a folder is no plain file";

    // What is not there counts as deleted, an empty path included.
    EXPECT_EQ(Tool::DeleteFile(""), Status::Done);
    EXPECT_EQ(Tool::DeleteFile(missing), Status::Done);
    EXPECT_EQ(Tool::DeleteFile(folder / "1001/kost"), Status::Storage);
    EXPECT_EQ(Tool::DeleteFile(file), Status::Done);
    EXPECT_FALSE(Tool::ExistFile(file));
}

TEST_F(Files, APatternFindsPlainFilesSortedByName) {
    for (const char* name : {"Zubehör.CSV", "Ähre.csv", "anbau.csv", "plan.txt"})
        EXPECT_EQ(Write(folder / name, ""), Status::Done);
    EXPECT_EQ(Tool::MakePath(folder / "ordner.csv"), Status::Done);
    // Case is ignored for umlauts too, and Ä sorts as A, so Ähre stands before anbau. ordner.csv
    // matches but is a folder.
    EXPECT_THAT(Tool::Files(folder, "*.csv"), ElementsAre("Ähre.csv", "anbau.csv", "Zubehör.CSV"));
    EXPECT_THAT(Tool::Files(folder, "ZUBEHÖR.*"), ElementsAre("Zubehör.CSV"));
    EXPECT_THAT(Tool::Files(folder / "fehlt", "*"), ElementsAre());
}

TEST_F(Files, TemporaryFilesAreNewAndKeepTheirEnding) {
    // The file exists as soon as its name is returned, so whoever asks for one must delete it.
    const Path first = Tool::GetTempFileName("*.RTF");
    const Path second = Tool::GetTempFileName("*.RTF");
    EXPECT_FALSE(first == second);
    for (const Path& file : {first, second}) {
        EXPECT_EQ(file.Extension(), ".RTF");
        EXPECT_TRUE(Tool::ExistFile(file));
        EXPECT_EQ(Tool::DeleteFile(file), Status::Done);
    }
}

TEST(Process, HasANumberAndAComputer) {
    EXPECT_NE(CurrentProcess(), 0u);
    EXPECT_FALSE(ComputerName().IsEmpty());
}

} // namespace
