// Text files as people exchange them, line by line: any code is read, and written is what ToFile says.
#pragma once

#include "utilbox/filereplacement.h"
#include "utilbox/path.h"
#include "utilbox/status.h"

#include <fstream>
#include <string>

inline namespace zerna {

enum class TextCode {
    Erkannt, // UTF-8 when the whole file is valid UTF-8, else Windows-1252
    Oem,
};

// Holds one line at a time, however long the file is.
class PLATFORM_API TextReader {
public:
    // Failed for a file that is missing or holds zero bytes, and so is no text.
    Status Open(const Path& file, TextCode code = TextCode::Erkannt);
    // The next line without its end; false after the last one, and after a failure, which FailedRead
    // remembers.
    bool ReadLine(PtString& line);
    // Its bytes say that it was written in another code than it is read in.
    bool IsOtherCode() const { return m_otherCode; }

private:
    Status Examine(TextCode code);

    std::ifstream m_file;
    std::string m_bytes; // of the line
    PtString (*m_decode)(std::string_view bytes) = nullptr;
    bool m_otherCode = false;
};

// The file appears, or takes the place of the old one, at Commit. What its code is depends on all of its
// lines: the first one that Windows-1252 can't write changes those before it.
class PLATFORM_API TextWriter {
public:
    Status Open(const Path& file, TextCode code = TextCode::Erkannt);
    void Line(const PtString& text);
    Status Commit() { return m_rewritten.Ok() ? m_file.Commit() : m_rewritten; }

private:
    void GoOnInUtf8();

    FileReplacement m_file;
    TextCode m_code = TextCode::Erkannt;
    bool m_utf8 = false;
    Status m_rewritten;
};

} // namespace zerna
