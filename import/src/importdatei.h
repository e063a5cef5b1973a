// An import file as records of columns. A format decides whether columns end at a separator or have a width
// of their own; a record is one line, or several where comments may hold line breaks.
#pragma once

#include "import/buchungsformat.h"
#include "utilbox/textfile.h"

#include <deque>
#include <string_view>
#include <vector>

inline namespace zerna {

namespace imports {

class Importdatei {
public:
    static constexpr std::int32_t NichtLesbar = -3;
    static constexpr std::int32_t AndereSpalten = -5;

    explicit Importdatei(const Buchungsformat& format)
        : m_format(format) {}

    // Begins at the first record behind the head lines. The user is told why a file is refused.
    Status Open(const Path& datei);
    // ... and why its first record doesn't fit the format.
    Status PruefeSpalten() const;
    // The next record that is not empty.
    bool Next();
    // A quote that nothing closes has swallowed the rest of the file.
    bool IsAbgeschnitten() const { return m_offen; }

    // One for each column of the format. They last until the next record.
    const std::vector<std::string_view>& Spalten() const { return m_spalten; }
    // The record has the columns of the format.
    bool IsVollstaendig() const { return m_felder == m_format.spalten.size(); }
    bool HatWeitereSpalten() const { return m_felder > m_format.spalten.size(); }

    // Where the record ends in the file, from 1.
    std::int32_t Zeile() const { return m_zeile; }
    // How many came behind the head lines so far, with the empty ones.
    std::int32_t Gelesen() const { return m_gelesen; }
    // About how many there are.
    std::int32_t Geschaetzt() const { return m_geschaetzt; }

private:
    bool ReadRecord();
    void AddSpalte(std::string_view field);
    void Teile();
    void TeileNachBreite();

    const Buchungsformat& m_format;
    TextReader m_datei;
    PtString m_satz;
    std::vector<std::string_view> m_spalten;
    std::deque<PtString> m_entdoppelt; // texts that had quotes of their own
    std::size_t m_felder = 0;
    std::int32_t m_zeile = 0;
    std::int32_t m_gelesen = 0;
    std::int32_t m_geschaetzt = 1;
    bool m_offen = false;
    bool m_vorgelesen = false;
};

} // namespace imports

} // namespace zerna
