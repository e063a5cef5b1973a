/*
 * Reads and writes text files line by line and settles their code on the way. The reader goes
 * through the whole file once in Examine, picks the function that decodes it and returns to the
 * start, before ReadLine hands out lines. The writer begins with Windows-1252 and changes to UTF-8
 * for good at the first line that doesn't fit; a failure of that change shows at Commit.
 */
#include "utilbox/textfile.h"

#include "utilbox/edgetext.h"
#include "utilbox/failedread.h"
#include "utilbox/filesystemtool.h"

#include <optional>
#include <string_view>
#include <utility>

inline namespace zerna {

namespace {

constexpr std::string_view lineEnd = "\r\n";

// A single byte from 0x80 on leaves its high bit in the union of all bytes.
bool IsAscii(std::string_view bytes) {
    unsigned char all = 0;
    for (const char byte : bytes) all |= static_cast<unsigned char>(byte);
    return all < 0x80;
}

} // namespace

Status TextReader::Open(const Path& file, TextCode code) {
    m_file = {};
    if (!TFileSystemTool::ExistFile(file)) return Status::Failed;
    m_file.open(file.Native(), std::ios::binary);
    const Status text = m_file ? Examine(code) : Status(Status::Storage);
    if (!text.Ok()) m_file.close();
    return text;
}

// The code is that of the whole file, so all of it is looked at before the first line is handed out.
Status TextReader::Examine(TextCode code) {
    constexpr std::string_view notInWindows = "\x81\x8D\x8F\x90\x9D";
    bool ascii = true, utf8 = true, windows = true;
    while (std::getline(m_file, m_bytes)) {
        if (m_bytes.find('\0') != std::string::npos) return Status::Failed;
        if (IsAscii(m_bytes)) continue;
        ascii = false;
        utf8 = utf8 && IsUtf8(m_bytes);
        windows = windows && m_bytes.find_first_of(notInWindows) == std::string::npos;
    }
    if (m_file.bad()) return Status::Storage;
    const bool oem = code == TextCode::Oem;
    m_decode = oem ? FromOem : utf8 ? FromUtf8 : FromWindows;
    // Pure ASCII is the same in either code and proves nothing, so it never counts as another
    // code.
    m_otherCode = oem ? utf8 && !ascii : !utf8 && !windows;

    // Reading to the end has set the fail bit, with which seekg would do nothing.
    m_file.clear();
    m_file.seekg(0);
    std::string mark(Utf8Mark.size(), ' ');
    // Reading the mark skips it. A file without it, or shorter than it, is read from its first
    // byte again.
    if (oem || !m_file.read(mark.data(), std::ssize(mark)) || mark != Utf8Mark) {
        m_file.clear();
        m_file.seekg(0);
    }
    return m_file ? Status::Done : Status::Storage;
}

bool TextReader::ReadLine(PtString& line) {
    if (!std::getline(m_file, m_bytes)) {
        if (m_file.bad()) FailedRead::Note(Status::Storage);
        return false;
    }
    std::string_view found = m_bytes;
    if (found.ends_with('\r')) found.remove_suffix(1);
    line = m_decode(found);
    return true;
}

Status TextWriter::Open(const Path& file, TextCode code) {
    m_code = code;
    m_utf8 = false;
    m_rewritten = {};
    return m_file.Open(file);
}

void TextWriter::Line(const PtString& text) {
    if (m_code == TextCode::Oem) return m_file.Write(ToOem(text).append(lineEnd));
    // ASCII lines have the same bytes in both codes and need no decision.
    if (!m_utf8 && !IsAscii(text.Utf8())) {
        if (std::optional<std::string> bytes = ToWindows(text)) return m_file.Write(bytes->append(lineEnd));
        GoOnInUtf8();
    }
    m_file.Write(text.Utf8());
    m_file.Write(lineEnd);
}

void TextWriter::GoOnInUtf8() {
    m_utf8 = true;
    // The exchange puts the mark before the first piece only. Pieces may be cut anywhere, as each
    // character of Windows-1252 is one byte.
    m_rewritten = m_file.Rewrite([mark = std::string(Utf8Mark)](std::string_view piece) mutable {
        return std::exchange(mark, {}) + FromWindows(piece).Utf8();
    });
}

} // namespace zerna
