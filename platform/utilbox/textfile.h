// Text files as people exchange them, line by line: any code is read, Windows-1252 is written.
#pragma once

#include "utilbox/filereplacement.h"
#include "utilbox/path.h"
#include "utilbox/status.h"

#include <cstddef>

enum class TextCode {
    Erkannt, // UTF-8 when the whole file is valid UTF-8, else Windows-1252
    Oem,
};

class PLATFORM_API TextReader {
public:
    // Failed for a file that is missing or holds zero bytes, and so is no text.
    Status Open(const Path& file, TextCode code = TextCode::Erkannt);
    // The next line without its end; false after the last one.
    bool ReadLine(PtString& line);

private:
    PtString m_text;
    std::size_t m_next = 0;
};

// The file appears, or takes the place of the old one, at Commit.
class PLATFORM_API TextWriter {
public:
    Status Open(const Path& file) { return m_file.Open(file); }
    void Line(const PtString& text);
    Status Commit() { return m_file.Commit(); }

private:
    FileReplacement m_file;
};
