/*
 * Reads an import file record by record and splits each into views of its columns. Open skips the
 * head lines and reads the first record ahead, so that PruefeSpalten can compare it with the
 * format before Next hands it out. Next passes over empty records and splits the others at
 * separators or by width. The views point into m_satz or m_entdoppelt, which the next record
 * overwrites.
 */
#include "importdatei.h"

#include "utilbox/characters.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/messagequeue.h"

#include <algorithm>

inline namespace zerna {

using namespace imports;

namespace {

// A field ends at the first separator outside quotes, which begin it. Others are characters, such as the sign
// for inches, and so is one that nothing closes.
std::string_view TakeField(std::string_view& text, char trenner) {
    std::size_t end = std::min(text.find_first_not_of(' '), text.size());
    // With "a""b";c the first pass ends at 3, where another quote stands, and the second at 6, so
    // the field is "a""b" with all its quotes. Unquoted and AddSpalte take them off later.
    while (text.substr(end).starts_with('"')) { // again for one that is doubled
        const std::size_t closing = text.find('"', end + 1);
        if (closing == std::string_view::npos) break;
        end = closing + 1;
    }
    end = std::min(text.find(trenner, end), text.size());
    const std::string_view field = text.substr(0, end);
    text.remove_prefix(end);
    return field;
}

// Without the quotes around it.
std::string_view Unquoted(std::string_view field) {
    if (field.size() < 2 || field.front() != '"' || field.back() != '"') return field;
    const std::string_view inner = field.substr(1, field.size() - 2);
    // Quotes inside must come in pairs; "a"b" has a single one and stays as it is, outer quotes
    // included.
    for (std::size_t quote = 0; (quote = inner.find('"', quote)) != std::string_view::npos; quote += 2) {
        if (!inner.substr(quote + 1).starts_with('"')) return field;
    }
    return inner;
}

std::string_view TakeCharacters(std::string_view& text, std::int32_t count) {
    std::size_t end = 0;
    for (; end < text.size(); ++end) {
        // Stops where the character after the last wanted one begins, so that one of several bytes
        // is never cut. A count of 0 or less takes nothing.
        if (BeginsCharacter(text[end]) && count-- <= 0) break;
    }
    const std::string_view taken = text.substr(0, end);
    text.remove_prefix(end);
    return taken;
}

// Also the character with which some programs end a file, and the lines of a spreadsheet behind its last one.
bool IsEmpty(const PtString& satz, char trenner) {
    // Without the cast, bytes of umlauts could be negative and pass for blanks.
    const auto isEmpty = [=](char c) { return static_cast<unsigned char>(c) <= ' ' || c == trenner; };
    return std::ranges::all_of(satz.Utf8(), isEmpty);
}

} // namespace

Status Importdatei::Open(const Path& datei) {
    if (!m_datei.Open(datei, m_format.oem ? TextCode::Oem : TextCode::Erkannt).Ok()) {
        GetMessageQueue().Error() << "Die Importdatei " << datei.Text() << " kann nicht gelesen werden.";
        return NichtLesbar;
    }
    if (m_datei.IsOtherCode()) {
        GetMessageQueue().Error() << "Die Importdatei " << datei.Text()
                                  << " hat einen anderen Zeichensatz als die Formatbeschreibung.";
        return NichtLesbar;
    }
    m_zeile = 0;
    m_vorgelesen = false;
    // ReadRecord and not Next, because empty head lines count too.
    for (std::int32_t kopf = 0; kopf < m_format.kopfzeilen && ReadRecord(); ++kopf) {
    }
    m_gelesen = 0;
    m_vorgelesen = Next();
    if (!m_vorgelesen) return Status::Done;
    // A file of 10000 bytes whose first record has 99 is taken for 100 records.
    const std::int64_t laenge = std::ssize(m_satz.Utf8()) + 1; // with its end
    m_geschaetzt = static_cast<std::int32_t>(TFileSystemTool::FileSize(datei) / laenge);
    return Status::Done;
}

Status Importdatei::PruefeSpalten() const {
    // Says something only between Open and the first Next, which clears m_vorgelesen.
    if (!m_vorgelesen || IsVollstaendig()) return Status::Done;
    GetMessageQueue().Error() << "Die Anzahl der Spalten aus der Formatbeschreibung "
                              << m_format.spalten.size() << " stimmt nicht mit der Anzahl der Felder "
                              << m_felder << " der Importdatei überein.";
    return AndereSpalten;
}

bool Importdatei::Next() {
    if (m_vorgelesen) {
        m_vorgelesen = false;
        return true;
    }
    do {
        if (!ReadRecord()) return false;
    } while (IsEmpty(m_satz, m_format.trenner));
    m_spalten.clear();
    m_format.festeBreite ? TeileNachBreite() : Teile();
    return true;
}

bool Importdatei::ReadRecord() {
    if (!m_datei.ReadLine(m_satz)) return false;
    ++m_zeile;
    ++m_gelesen;
    if (!m_format.zwoelfKommentare) return true;
    const auto isOpen = [](const PtString& text) { return std::ranges::count(text.Utf8(), '"') % 2 != 0; };
    m_offen = isOpen(m_satz);
    // An odd number of quotes opens a text, and the next line with an odd number closes it. Each
    // line raises m_zeile, but the whole record raises m_gelesen once.
    for (PtString line; m_offen && m_datei.ReadLine(line); ++m_zeile) {
        m_offen = !isOpen(line);
        m_satz += "\n" + line;
    }
    // Where the file ends inside quotes, the record is withheld and m_offen stays set for
    // IsAbgeschnitten.
    return !m_offen;
}

// In quotes, each quote of the text is doubled.
void Importdatei::AddSpalte(std::string_view field) {
    const std::string_view text = Unquoted(field);
    if (text.size() == field.size() || text.find('"') == std::string_view::npos) {
        m_spalten.push_back(text);
        return;
    }
    PtString einfach(text);
    einfach.Replace("\"\"", "\"");
    // A deque leaves its elements in place when it grows at the end, so the views of earlier
    // columns stay valid.
    m_spalten.push_back(m_entdoppelt.emplace_back(std::move(einfach)).Utf8());
}

void Importdatei::Teile() {
    const std::size_t spalten = m_format.spalten.size();
    std::string_view rest = m_satz.Utf8();
    m_entdoppelt.clear();
    AddSpalte(TakeField(rest, m_format.trenner));
    // The rest begins with the separator that ended the last field. One at the very end of the
    // record therefore yields an empty column.
    while (!rest.empty()) {
        rest.remove_prefix(1);
        AddSpalte(TakeField(rest, m_format.trenner));
    }
    // Some programs close the last column with a separator, others leave it out where it is empty.
    if (m_spalten.size() == spalten + 1 && m_spalten.back().empty()) m_spalten.pop_back();
    if (m_spalten.size() + 1 == spalten) m_spalten.emplace_back();
    m_felder = m_spalten.size();
}

void Importdatei::TeileNachBreite() {
    std::string_view rest = m_satz.Utf8();
    std::int32_t anfang = 0;
    for (const std::int32_t ende : m_format.enden) {
        m_spalten.push_back(Trimmed(TakeCharacters(rest, ende - anfang)));
        // Ends of 3 and 8 give widths of 3 and 5. An end that lies before an earlier one gives an
        // empty column and doesn't move the start back.
        anfang = std::max(anfang, ende);
    }
    m_felder = m_spalten.size();
}

} // namespace zerna
