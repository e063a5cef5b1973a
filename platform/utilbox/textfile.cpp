#include "utilbox/textfile.h"

#include "utilbox/edgetext.h"
#include "utilbox/filesystemtool.h"

#include <algorithm>

Status TextReader::Open(const Path& file, TextCode code) {
    m_text = {};
    m_next = 0;
    PtBlob content;
    if (Status read = TFileSystemTool::ReadBytes(file, content); !read.Ok()) return read;
    const std::string& bytes = content.Bytes();
    if (bytes.find('\0') != std::string::npos) return Status::Failed;
    m_text = code == TextCode::Oem ? FromOem(bytes) : FromFile(bytes);
    return Status::Done;
}

bool TextReader::ReadLine(PtString& line) {
    const std::string_view text = m_text.Utf8();
    if (m_next >= text.size()) return false;
    const std::size_t end = std::min(text.find('\n', m_next), text.size());
    std::string_view found = text.substr(m_next, end - m_next);
    if (found.ends_with('\r')) found.remove_suffix(1);
    line = found;
    m_next = end + 1;
    return true;
}

void TextWriter::Line(const PtString& text) {
    m_file.Write(ToFile(text) + "\r\n");
}
