// An export file as records of columns, in the place of the old one when it is complete. Whatever the format
// says of them, columns end at a semicolon and amounts have a decimal comma.
#pragma once

#include "exportsatz.h"
#include "fwcore/waehrung.h"
#include "import/buchungsformat.h"
#include "project/kostkreis.h"
#include "utilbox/textfile.h"

#include <optional>
#include <string>

inline namespace zerna {

namespace imports {

// A text as a column that an import reads back, without what has no place in a line.
PtString Textspalte(PtString text);

class Exportdatei {
public:
    Exportdatei(const Buchungsformat& format, TKostKreis& kreis);

    // Begins with the head lines, the last of which names the columns.
    Status Open(const Path& datei);
    // Leaves out what belongs to a cost centre that the user may not see, and tells him once.
    void Schreibe(const Exportsatz& satz);
    // How many records it has.
    std::int32_t Anzahl() const { return m_anzahl; }
    Status Commit() { return m_datei.Commit(); }

private:
    bool DarfSehen(const Exportsatz& satz) const;
    // None where the mask for balances has more or fewer digits: it also chooses rows.
    std::optional<PtString> Zeilennummer(std::uint32_t zeile) const;
    void Spalte(Importfeld feld, const Exportsatz& satz);
    void Nummer(std::int64_t nummer);
    void Betrag(const std::optional<double>& betrag);
    void Menge(const std::optional<double>& menge);
    void Prozent(const std::optional<double>& prozent);
    void Datum(PtDate datum);
    void Text(const PtString& text) { m_text += Textspalte(text).Utf8(); }
    // Empty for an amount in home currency, and where the format doesn't name the currency.
    PtString Fremdwaehrung(const Exportsatz& satz) const;

    const Buchungsformat& m_format;
    TKostKreis& m_kreis;
    TKostKreis* m_anderer;            // null without
    std::optional<PtString> m_nutzer; // who may see some cost centres only
    bool m_hatVerborgene = false;
    bool m_ohneTag = false; // foreign amounts, whose rate it tells
    Ref<TWaehrung> m_waehrungen;
    PtString m_hauswaehrung;
    std::int32_t m_dezimalen;
    TextWriter m_datei;
    std::int32_t m_anzahl = 0;
    bool m_umkehren = false; // amounts of the record
    std::string m_text;      // of the record's columns so far
    PtString m_zeile;
};

} // namespace imports

} // namespace zerna
