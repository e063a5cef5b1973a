// A million vouchers written into a text file, against a query that prints the same lines.

#include "comparison.h"
#include "importmandant.h"

#include <iterator>

namespace {

// Writes the vouchers of one client into a text file with Exportiere, and on the other side with a
// query whose lines Drucke formats itself. ByHand prints once and compares the two files before it
// is timed. Our side must therefore have run by then, or there is no file to compare with.
const TemporaryFolder folder;
// Defined after the folder, since objects of one file are initialised in order and both paths need
// it.
const Path unsere = folder.Folder() / "unsere.csv", andere = folder.Folder() / "andere.csv";

void Drucke(Hand& hand) {
    sqlite3_stmt* const belege = hand.Prepare(
        "SELECT m_KostenArt, m_KostenStelle, m_Betrag, m_Buchungsdatum, m_BelegNr, m_BuchungsText FROM "
        "KostBeleg ORDER BY m_TopfIDWJ, m_KostenStelle, m_KostenArt, m_Buchungsdatum, m_BelegDatum, "
        "m_BelegNr");
    const auto text = [&](int spalte) {
        return reinterpret_cast<const char*>(sqlite3_column_text(belege, spalte));
    };
    std::FILE* const datei = std::fopen(andere.Native(), "wb");
    while (sqlite3_step(belege) == SQLITE_ROW) {
        char betrag[40];
        const int laenge = std::snprintf(betrag, sizeof betrag, "%.2f", sqlite3_column_double(belege, 2));
        // Two decimals put the point third from the end: "12.50" has length 5, and index 2 becomes
        // a comma.
        betrag[laenge - 3] = ',';
        const char* const datum = text(3); // "2024-03-00"
        // The precisions cut the date into pieces: "2024-03-00" gives "03" and "2024", printed as
        // 01.03.2024.
        std::fprintf(datei, "%d;%d;%s;01.%.2s.%.4s;%s;%s\r\n", sqlite3_column_int(belege, 0),
                     sqlite3_column_int(belege, 1), betrag, datum + 5, datum, text(4), text(5));
    }
    sqlite3_reset(belege);
    // Closing flushes the buffer, so a failed write can still show here.
    Check(std::fclose(datei) == 0, "printing the lines");
}

bool IsGleicherInhalt() {
    std::ifstream a(unsere.Native()), b(andere.Native());
    using Bytes = std::istreambuf_iterator<char>;
    // With both ends given, files of different length are unequal too.
    return std::equal(Bytes(a), Bytes(), Bytes(b), Bytes());
}

Side Ours() {
    return {[] { Gebucht().Exportiere(unsere); }};
}

Side ByHand() {
    const auto hand = std::make_shared<Hand>(Gebucht().File());
    Drucke(*hand);
    Check(IsGleicherInhalt(), "the same lines");
    return {[hand] { Drucke(*hand); }};
}

const Comparison belege("a million vouchers exported, against a query that prints them", 3, Ours, ByHand);

} // namespace
