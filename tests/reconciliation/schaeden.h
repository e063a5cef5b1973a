// A small company whose vouchers, batches and values agree, and what a failing disk or program may do to its
// file. Each kind of damage names what a check says about it.
#pragma once

#include "abstimmung.h"
#include "postings/buchungen.h"
#include "values/kostumlage.h"

// The expected texts rely on the sums of March 2024. Cost centre 10 has 1050 in row 400 (R1 1000,
// P2 50), 700 in 420, -60 in 410 and 60 in 200. Cost centre 20 has 500 + 60 = 560 in 410, -50 in
// 400 and -60 in 200. January has 300 from J1 and 80 from J2. Whoever changes an amount here has
// to change those texts, the numbers written by Wertsatz and the 735 and 514.5 of the allocation
// tests as well.
class Abstimmung : public Buchungen {
protected:
    // 400 has 30 % fixed costs, 420 has fixed costs up to 500 a month. Cost centre 20 gives by row 200. Cost
    // centre 30 and row 430 have a plan only, and 2023 has nothing else.
    Abstimmung()
        : Abstimmung(Wirtschaftsjahre{GanzesJahr({2023, 1, 1}), GanzesJahr({2024, 1, 1})}) {}
    // The second year has January to April 2024.
    explicit Abstimmung(const Wirtschaftsjahre& jahre)
        : Buchungen(jahre) {
        host.Kreis().SetUsed();
        // Stored, so that the setting is still there after the file was closed and opened again.
        EXPECT_EQ(host.Kreis().GetRecord()->Store(), 0);
        // Only these two are new; 400 and 410, which are used below as well, exist already.
        Kostenarten({420, 430});
        Aendere(Art(420), [](TKostArt& art) {
            // Without the percentage the 500 is an amount per month. R3 with 700 therefore splits
            // into 500 fixed and 200 variable, while the 30 % of 400 split R1 into 300 and 700.
            art.SetFixPercent(false);
            art.SetFix(500);
        });
        // An area over 10 and 20. A voucher on it counts as one on an unknown cost centre, which
        // BereichBebucht relies on.
        Stelle(90, {10, 20});
        // This row is calculated from two others, so a voucher on it counts as one on an unknown
        // cost type (KennzahlBebucht).
        Kennzahl(9000, "Addition(Z400,Z410)");
        // Statistics take values but no vouchers. BereichBebucht posts to this row and to area 90
        // at once, to get both into one line.
        Zeile(700, TKostZeile::Statistik);
        Aendere(Zeile<TKostUmlage>(200, TKostZeile::Umlage), [](TKostUmlage& zeile) {
            // Manual, so its values come from vouchers such as P3 and can be compared with them,
            // unlike those of a row that a run fills.
            zeile.SetUmlVerfahren(TKostUmlage::Manuell);
            EXPECT_EQ(zeile.SetQuelleKstNr(20), 0);
        });
        Stelle(30);
        // This value makes the check of the first year meet cost centre 20 and row 420, so a lost
        // master record is reported for 2023 too.
        Setze(20, 420, {5}, Wertindex::Plan, 2023);
        // Plan values need no vouchers. Without cost centre 30 or row 430 there are balances that
        // lack a master record, but no voucher that depends on one, and so the damage can be
        // mended.
        Setze(30, 410, {5}, Wertindex::Plan);
        Setze(10, 430, {5}, Wertindex::Plan);

        // R1 to P1 go to the batch that is open already, called März in the damages. R4 has a
        // quantity of 8 and no amount, so that quantities are compared as well.
        Erfasse("R1", Eingabe({400, 10, 1000}));
        Erfasse("R2", Eingabe({410, 20, 500}));
        Erfasse("R3", Eingabe({420, 10, 700}));
        Erfasse("R4", Eingabe({410, 10, 8, Belegwert::Menge}));
        // A transfer makes two vouchers under one number: -60 on cost centre 10 and 60 on 20.
        Erfasse("P1", Umbuchung({410, 10, 60}, 20));
        stapel = Stapel("Umbuchungen", TKostBuchungsstapelWJ::Umgekehrte);
        // This one runs the other way, -50 on 20 and 50 on 10, and it is alone in its batch, which
        // EinzigerBeleg needs.
        Erfasse("P2", Umbuchung({400, 20, 50}, 10));
        stapel = Stapel("Umlagen", TKostBuchungsstapelWJ::Umlagen);
        Erfasse("P3", Umlagezeile());
        stapel = Stapel("Januar", TKostBuchungsstapelWJ::Buchbare, {2024, 1, 1});
        Erfasse("J1", Eingabe({410, 10, 300}));
        Erfasse("J2", Eingabe({400, 20, 80}));
        // Both vouchers have to be in before this step. It gives the checks a journalised batch
        // beside the others.
        EXPECT_EQ(stapel->Journalisiere(), 0);
        stapel = Stapel("Offene", TKostBuchungsstapelWJ::Buchbare, {2024, 4, 1});
        KostEingabePuffer offen = Eingabe({410, 10, 70});
        offen.BelegNr.Aendere("W1");
        // Posted without updating, so the 70 is missing from the balances of April, and the check
        // has to accept that.
        EXPECT_EQ(Neu(offen)->Buche(), 0);
        stapel = Stapel("Miete", TKostBuchungsstapelWJ::Dauer);
        // The 900 of a template is not in the balance of March, which stays at -60 for this cost
        // centre and row.
        Erfasse("D1", Eingabe({410, 10, 900}));
        // A batch still held would keep the file open, and the damages need it closed.
        stapel.Clear();
    }

    // Posts into the batch that stapel holds, which a test has to set first, as the constructor
    // leaves it empty. The buffer is taken by value because the number is written into it. Posting
    // and updating go together, so the balances contain the voucher at once.
    void Erfasse(const char* nummer, KostEingabePuffer eingabe) {
        eingabe.BelegNr.Aendere(nummer);
        EXPECT_EQ(Neu(eingabe)->BucheUndAktualisiere(), 0) << nummer;
    }
    // 5 units at 12 make the 60 of P3. No row is given, since the giving cost centre 20 leads to
    // row 200. The counter voucher has to take the same quantity from cost centre 20, so the -6
    // that Gegenmenge writes there is a finding.
    static KostEingabePuffer Umlagezeile() {
        KostEingabePuffer eingabe(false, true);
        eingabe.BelegDatum.Aendere({2024, 3, 5});
        eingabe.UmlageKSt.Aendere(20);
        eingabe.KostenStelle.Aendere(10);
        eingabe.Wertart.Aendere(static_cast<std::int32_t>(Belegwert::MengeMalPreis));
        eingabe.Menge.Aendere(5);
        eingabe.Preis.Aendere(12);
        return eingabe;
    }

    // Runs the statements of a damage on the closed file.
    void Beschaedige(const std::vector<std::string>& sql) {
        // The order counts, since a statement may build on the one before: GegenbelegWeg gives the
        // counter voucher a new number and then deletes it by that number. Results are dropped, so
        // a statement that matches no row shows only when the expected findings fail to appear.
        for (const std::string& each : sql) (void)host.Sql(each);
    }

    // Without the :: the name would lead back to this member instead of the free function. Nothing
    // is corrected by default, so the same damage can be checked twice.
    Antwort Stimme(bool korrigieren = false) { return ::Stimme(host, host.Kreis(), korrigieren); }
};

// --- damages. Each voucher has a number of its own, which its counter voucher shares

struct Schaden {
    // Part of the test's name, so it has to be unique and made of plain letters and digits.
    const char* name;
    std::vector<std::string> sql;
    // One for each line, in the order in which the check reports them. Where a line only has to be
    // about a certain voucher, its number is enough, such as P1.
    std::vector<std::string> meldungen; // a piece of each line
    // There is one code for the whole check. A single finding that can't be mended makes it
    // NichtBehebbar, even if the lines beside it could be mended alone.
    std::int32_t antwort = KostAbstimm::Behebbar;

    // GoogleTest finds this by the type of its argument. Without it, a failed test would show the
    // bytes of the struct instead of the name.
    friend void PrintTo(const Schaden& schaden, std::ostream* out) { *out << schaden.name; }
};

// The stored values of 2024 by cost centre, row and kind (see KostZeileWert).
inline std::string Wertsatz(std::int32_t kst, std::int32_t zeile, std::int32_t art, const std::string& neue) {
    // The highest id of a cost centre is its record of 2024. Months count from 0, so m_dWerte_2 is
    // March, and m_dWerte_12 is the value carried forward. Kind 0 is the fixed part, 1 the
    // variable part and 2 the quantity. FixStattVariabel swaps the 315 and 735 of kinds 0 and 1:
    // the total stays 1050, so only the fixed part is reported.
    return "UPDATE KostWerteKSt_m_setZeileWert SET " + neue + " WHERE m_ulZeile = " + std::to_string(zeile) +
           " AND m_wArt = " + std::to_string(art) +
           " AND owner = (SELECT max(id) FROM KostWerteKSt WHERE m_ulKSt = " + std::to_string(kst) + ")";
}
// A posting number above 0 marks the voucher itself and 0 its counter voucher, so one side of a
// pair can be damaged alone. The balances stay as they were. When AndereZeile moves R1 from row
// 400 to 410, the vouchers of 400 fall from 1050 to 50 and those of 410 rise from -60 to 940,
// which makes two findings.
inline std::string Beleg(const char* nummer, const std::string& neue) {
    return "UPDATE KostBeleg SET " + neue + " WHERE m_BuchungsNr > 0 AND m_BelegNr = '" + nummer + "'";
}
// For P1 this is the 60 on cost centre 20. What is left of a pair decides the finding: a voucher
// whose reference is empty lacks its counter posting (VerweisWeg), while one whose reference leads
// to a deleted voucher is told that this no longer exists (GegenbelegWeg).
inline std::string Gegenbeleg(const char* nummer, const std::string& neue) {
    return "UPDATE KostBeleg SET " + neue + " WHERE m_BuchungsNr = 0 AND m_BelegNr = '" + nummer + "'";
}
// The vouchers in the batch keep their own month and year, and the majority decides who is wrong.
// With März set to May and R2 to July, most vouchers still say March, so the batch gets one
// finding and R2 another.
inline std::string Stapelsatz(const char* name, const std::string& neue) {
    return "UPDATE KostBuchungsStapel SET " + neue + " WHERE m_ObjektBezeichnung = '" + name + "'";
}

// Stands for a value within other statements and so has to yield a single id. The posting number
// keeps out the counter voucher, which has the same voucher number.
inline std::string Belegnummer(const char* nummer) {
    return "(SELECT id FROM KostBeleg WHERE m_BuchungsNr > 0 AND m_BelegNr = '" + std::string(nummer) + "')";
}
// The entry of a voucher in its batch.
inline std::string Eintrag(const char* nummer) {
    // Starts with a blank and FROM, so that callers can put DELETE or a SELECT in front. With
    // DELETE the voucher and its amount in the balances remain, but no batch lists it any more.
    // That can be mended for R1, but not for the template D1.
    return " FROM KostBuchungsStapel_m_setKostBelege WHERE member = " + Belegnummer(nummer);
}
// Batches are found by name, so the names given in Abstimmung have to differ from each other.
inline std::string Stapelnummer(const char* name) {
    return "(SELECT id FROM KostBuchungsStapel WHERE m_ObjektBezeichnung = '" + std::string(name) + "')";
}
// Once more, there or in another batch.
inline std::string Doppelt(const char* nummer, const std::string& stapel = "owner") {
    // By default owner is the column itself, and the copy stays in the batch of the original. With
    // Stapelnummer in its place the copy goes to another batch. Half a position lies between two
    // whole ones, so it meets no entry that is there already.
    return "INSERT INTO KostBuchungsStapel_m_setKostBelege SELECT " + stapel + ", position + 0.5, member" +
           Eintrag(nummer);
}

// It left its batch for that one.
inline std::string Verirrt(const char* nummer, const char* stapel) {
    // The entry is moved, not copied, and the voucher keeps its month. J1 in März is therefore
    // reported as foreign to that batch, while its 300 stays in the balances of January.
    return "UPDATE KostBuchungsStapel_m_setKostBelege SET position = 0.5, owner = " + Stapelnummer(stapel) +
           " WHERE member = " + Belegnummer(nummer);
}

// A month with vouchers gets one line for the total, a month without them separate lines for fixed
// and variable costs. In MonatNichtImJahr the pair P2 leaves March. Cost centre 10 still has R1
// there and gets one line. Cost centre 20 has no other voucher in row 400 and gets two, for the
// -15 and -35 that made up its -50.
inline const std::vector<Schaden>& Schaeden() {
    // For damage where the rest of the file can't tell what was there, such as the cost centre of
    // R1 once it is 0, or a counter voucher that is gone. A wrong month of one voucher is
    // different, as its batch and the balances still show the right one.
    constexpr std::int32_t nicht = KostAbstimm::NichtBehebbar;
    // A subquery, as the ids are only known in the file. The lowest belongs to the first year,
    // where the vouchers and batches of 2024 are out of place.
    const std::string jahr2023 = "(SELECT min(m_odTopf) FROM KostWj)";
    // The limits are tested here as well. In a month with vouchers a difference of 0.0009 passes
    // and 0.001 is reported, though both sides then read -60,00. In a month without vouchers
    // 0.000009 passes and 0.00001 is reported.
    static const std::vector<Schaden> alle = {
        // --- values
        {"KeineZahl",
         {Wertsatz(10, 410, 1, "m_dWerte_2 = 9e999")},
         {"Kostenstelle 10 / Zeile: 410 / Periode: Mrz 2024, letzte Änderung: 15.03.2024 -> Wert in den "
          "Istwerten aus ungültigem Zahlenbereich (variabel) gefunden."}},
        {"KeineZahlImVortrag",
         {Wertsatz(30, 410, 17, "m_wArt = 65, m_dWerte_12 = -1.1e20, m_dWerte_0 = 1e20")},
         {"Periode: Vortrag, letzte Änderung: 15.03.2024/Anna -> Wert im Alternativplan 3 aus"}},
        {"KeineZahlEinerFremdenArt",
         {Wertsatz(10, 430, 17, "m_wArt = 21, m_dWerte_0 = 9e999")},
         {"-> Wert im Originalplan aus ungültigem Zahlenbereich  gefunden."}},
        {"OhneKostenart",
         {Wertsatz(10, 430, 17, "m_ulZeile = 0")},
         {"Kostenstelle 10 / Werteposition: 1 von 9, letzte Änderung: 15.03.2024/Anna -> Werte für ungültige "
          "Kostenart gefunden.",
          "-> Es wurden 1 Werte für ungültige Kostenarten gefunden."}},
        {"StelleOhneBelege",
         {"DELETE FROM Kostenstelle WHERE m_ulNummer = 30"},
         {"2024  -> Zu den Monatssalden der Kostenstelle 30 existiert kein Kostenstellenstamm."}},
        {"StelleMitBelegen",
         {"DELETE FROM Kostenstelle WHERE m_ulNummer = 20"},
         {"2023  -> Zu den Monatssalden der Kostenstelle 20 existiert kein Kostenstellenstamm.",
          "R2 (Text: , Betrag: 500,00) existiert die Kostenstelle (20) nicht.", "P1", "P2", "P3", "J2",
          "2024  -> Zu den Monatssalden der Kostenstelle 20 existiert kein Kostenstellenstamm."},
         nicht},
        {"ZeileOhneBelege",
         {"DELETE FROM KostZeile WHERE m_ulNummer = 430"},
         {"Kostenstelle 10  -> Zu den Monatssalden der Zeile 430 existiert kein Zeilenstamm."}},
        {"ZeileMitBelegen",
         {"DELETE FROM KostZeile WHERE m_ulNummer = 420"},
         {"2023 / Monatssalden der Kostenstelle 20  -> Zu den Monatssalden der Zeile 420 existiert kein",
          "existiert die Kostenart (420) nicht.", "Zeile 420 existiert kein Zeilenstamm."},
         nicht},
        {"OhneBelege",
         {Wertsatz(10, 410, 1, "m_dWerte_4 = 200, m_dWerte_5 = 0.000009"),
          Wertsatz(10, 400, 0, "m_dWerte_4 = 0.00001"), Wertsatz(10, 410, 2, "m_dWerte_4 = 3")},
         {"Zeile: 400 / Periode: 5 (Mai 2024) -> Differenz zwischen Betragssaldo (Fixwert) 0,00 und",
          "Zeile: 410 / Periode: 5 (Mai 2024) -> Differenz zwischen Betragssaldo (Variabel) 200,00 und Summe "
          "der Buchungen 0,00.",
          "Differenz zwischen Betragssaldo (Menge): 3,00 und"}},
        {"Betrag",
         {Wertsatz(10, 410, 1, "m_dWerte_2 = m_dWerte_2 + 0.001"),
          Wertsatz(20, 410, 1, "m_dWerte_2 = m_dWerte_2 + 0.0009")},
         {"Kostenstelle 10 / Zeile: 410 / Periode: 3 (Mrz 2024)   -> Differenz zwischen Betragssaldo -60,00 "
          "und Summe der Buchungen -60,00."}},
        {"Menge",
         {Wertsatz(10, 410, 2, "m_dWerte_2 = 9")},
         {"(Mrz 2024) -> Differenz zwischen Mengensaldo 9,00 und Summe der Buchungen 8,00."}},
        {"FixStattVariabel",
         {Wertsatz(10, 400, 0, "m_dWerte_2 = 735"), Wertsatz(10, 400, 1, "m_dWerte_2 = 315")},
         {"Zeile: 400 / Periode: 3 (Mrz 2024) -> Differenz zwischen Betragssaldo (Fixwert) 735,00 und Summe "
          "der Buchungen 315,00."}},
        {"KeineWerte",
         {"DELETE FROM KostWerteKSt_m_setZeileWert WHERE m_ulZeile = 420"},
         {"Zeile: 420 / Periode: 3 (Mrz 2024)   -> Differenz zwischen Betragssaldo 0,00 und Summe der "
          "Buchungen 700,00."}},
        {"Umlagezeile",
         {Wertsatz(10, 200, 1, "m_dWerte_2 = 61, m_dWerte_4 = 30")},
         {"Differenz zwischen Betragssaldo 61,00 und Summe der Buchungen 60,00.",
          "Periode: 5 (Mai 2024) -> Differenz zwischen Betragssaldo (Variabel) 30,00"}},
        // --- vouchers and their batches
        {"Buchungsmonat",
         {Beleg("R1", "m_Buchungsdatum = '2024-05-00'")},
         {"Kostenstelle 10 / Zeile: 400 / Periode: 3 (Mrz 2024) -> Das Buchungsdatum 05.2024 von der Buchung "
          "mit der Beleg-Nr. R1 stimmt nicht mit der Periode der Referenzliste der Buchungen überein (Text: "
          ", Betrag: 1.000,00)."}},
        {"Gegenbuchungsmonat",
         {Gegenbeleg("P1", "m_Buchungsdatum = '2024-05-00'")},
         {"Kostenstelle 20 / Zeile: 410 / Periode: 3 (Mrz 2024) -> Das Buchungsdatum 05.2024 von der Buchung "
          "mit der Beleg-Nr. P1"}},
        {"Belegjahr",
         {Beleg("R1", "m_TopfIDWJ = " + jahr2023)},
         {"2024 / Monatssalden der Kostenstelle 10 / Zeile: 400 / Periode: 3 (Mrz 2024) -> Das "
          "Wirtschaftsjahr von der Buchung mit der Beleg-Nr. R1 stimmt nicht"}},
        {"BelegOhneJahr",
         {Beleg("R1", "m_TopfIDWJ = 77777")},
         {"Das Wirtschaftsjahr von der Buchung mit der Beleg-Nr. R1 stimmt nicht"}},
        {"Stapelmonat",
         {Stapelsatz("März", "m_Buchungsdatum = '2024-05-00'")},
         {"2024 / Buchungsstapel: März  -> Das Buchungsdatum 05.2024 stimmt nicht mit dem aller Buchungen "
          "überein (Mrz 2024)."}},
        {"StapelmonatUndEinBeleg",
         {Stapelsatz("März", "m_Buchungsdatum = '2024-05-00'"),
          Beleg("R2", "m_Buchungsdatum = '2024-07-00'")},
         {"2024 / Buchungsstapel: März  -> Das Buchungsdatum 05.2024 stimmt nicht mit dem der meisten "
          "Buchungen",
          "Das Buchungsdatum 07.2024 von der Buchung mit der Beleg-Nr. R2 stimmt nicht"}},
        {"Stapeljahr",
         {Stapelsatz("März", "m_TopfIDWJ = " + jahr2023)},
         {"2023 / Buchungsstapel: März  -> Das Wirtschaftsjahr stimmt nicht mit dem aller Buchungen "
          "überein"}},
        {"StapelOhneJahr",
         {Stapelsatz("März", "m_TopfIDWJ = 77777")},
         {"2024 / Buchungsstapel: März  -> Das Wirtschaftsjahr stimmt nicht mit dem aller Buchungen "
          "überein"}},
        {"StapelOhneMonat",
         {Stapelsatz("März", "m_Buchungsdatum = '2019-05-00'"),
          Beleg("R2", "m_Buchungsdatum = '2024-05-00'")},
         {"Das Buchungsdatum 05.2019 stimmt nicht mit dem der meisten Buchungen überein (Mrz 2024).",
          "Das Buchungsdatum 05.2024 von der Buchung mit der Beleg-Nr. R2"}},
        {"EinzigerBeleg",
         {Beleg("P2", "m_Buchungsdatum = '2024-05-00'")},
         {"Das Buchungsdatum 05.2024 von der Buchung mit der Beleg-Nr. P2"}},
        {"BelegeOhneMonat",
         {"UPDATE KostBeleg SET m_Buchungsdatum = '' WHERE m_BelegNr = 'P2'",
          Wertsatz(20, 400, 1, "m_dWerte_2 = 7")},
         {"Das Buchungsdatum  von der Buchung mit der Beleg-Nr. P2",
          "Das Buchungsdatum  von der Buchung mit der Beleg-Nr. P2",
          "Kostenstelle 20 / Zeile: 400 / Periode: 3"}},
        {"MonatNichtImJahr",
         {Beleg("P2", "m_Buchungsdatum = '2019-05-00'"), Gegenbeleg("P2", "m_Buchungsdatum = '2019-05-00'"),
          Stapelsatz("Umbuchungen", "m_Buchungsdatum = '2019-05-00'")},
         {"Das Buchungsdatum 05.2019 liegt nicht im Wirtschaftsjahr.",
          "Kostenstelle 10 / Zeile: 400 / Periode: 3", "Kostenstelle 20 / Zeile: 400 / Periode: 3",
          "Kostenstelle 20 / Zeile: 400 / Periode: 3"},
         nicht},
        {"Gegenmenge",
         {Gegenbeleg("P3", "m_Menge = -6")},
         {"Umlagen / Buchungsdatum: Mrz 2024  -> Die Menge in der Buchung mit Beleg-Nr. P3 (Text: ) zu der "
          "manuellen Umlagezeile 200 ist nicht in der abgebenden Kostenstelle 20 gespeichert."}},
        {"GegenmengeInWerten",
         {Gegenbeleg("P3", "m_Menge = -6"), Wertsatz(20, 200, 2, "m_dWerte_2 = -6")},
         {"Die Menge in der Buchung mit Beleg-Nr. P3"}},
        {"StelleNichtBekannt",
         {Beleg("R1", "m_KostenStelle = 9999")},
         {"März / Buchungsdatum: Mrz 2024  -> Für die Buchung mit der Beleg-Nr R1 (Text: , Betrag: 1.000,00) "
          "existiert die Kostenstelle (9999) nicht. Dieser Fehler kann nicht automatisch behoben werden.",
          "Zeile: 400 / Periode: 3 (Mrz 2024)   -> Differenz zwischen Betragssaldo 1.050,00"},
         nicht},
        {"ZeileNichtBekannt",
         {Beleg("R1", "m_KostenArt = 9999")},
         {"existiert die Kostenart (9999) nicht.",
          "Zeile: 400 / Periode: 3 (Mrz 2024)   -> Differenz zwischen Betragssaldo 1.050,00"},
         nicht},
        {"KennzahlBebucht",
         {Beleg("R1", "m_KostenArt = 9000")},
         {"existiert die Kostenart (9000) nicht.", "Zeile: 400 / Periode: 3 (Mrz 2024)   -> Differenz"},
         nicht},
        {"BereichBebucht",
         {Beleg("R1", "m_KostenStelle = 90, m_KostenArt = 700")},
         {"existiert weder die Kostenstelle (90) noch Kostenart (700).", "Differenz"},
         nicht},
        {"StelleVerloren",
         {Beleg("R1", "m_KostenStelle = 0")},
         {"existiert die Kostenstelle (0) nicht.", "Zeile: 400 / Periode: 3 (Mrz 2024)   -> Differenz"},
         nicht},
        {"KeinBetrag",
         {Beleg("R1", "m_Betrag = 9e999")},
         {"März / Buchungsdatum: Mrz 2024  -> Die Buchung mit der Beleg-Nr R1 (Text: , Betrag: ***, "
          "Kostenstelle: 10, Kostenart: 400) hat keinen gültigen Betrag. Dieser Fehler kann nicht",
          "Zeile: 400 / Periode: 3 (Mrz 2024)   -> Differenz"},
         nicht},
        {"WertartNichtBekannt",
         {Beleg("R1", "m_WerteArt = 9")},
         {"R1 (Text: , Betrag: 1.000,00, Kostenstelle: 10, Kostenart: 400) hat keinen gültigen Betrag.",
          "Zeile: 400 / Periode: 3 (Mrz 2024)   -> Differenz"},
         nicht},
        {"AndereZeile",
         {Beleg("R1", "m_KostenArt = 410")},
         {"Zeile: 400 / Periode: 3 (Mrz 2024)   -> Differenz zwischen Betragssaldo 1.050,00 und Summe der "
          "Buchungen 50,00.",
          "Zeile: 410 / Periode: 3 (Mrz 2024)   -> Differenz zwischen Betragssaldo -60,00 und Summe der "
          "Buchungen 940,00."}},
        {"GegenbuchungWeg",
         {"UPDATE KostBeleg SET m_Umbuchungsbeleg = NULL WHERE m_BelegNr = 'P2'",
          "DELETE FROM KostBeleg WHERE m_BuchungsNr = 0 AND m_BelegNr = 'P2'"},
         {"  -> In Buchung mit der Beleg-Nr P2 (Text: , Betrag: -50,00, Kostenstelle: 20, Kostenart 400) "
          "fehlt die Gegenbuchung.",
          "Differenz zwischen Betragssaldo 1.050,00 und Summe der Buchungen 1.000,00."},
         nicht},
        {"VerweisWeg",
         {Beleg("P1", "m_Umbuchungsbeleg = NULL")},
         {"Betrag: -60,00, Kostenstelle: 10, Kostenart 410) fehlt die Gegenbuchung."},
         nicht},
        {"VerweisEinesPaarsVerirrt",
         {Beleg("P1", "m_Umbuchungsbeleg = " + Belegnummer("J1"))},
         {"Betrag: -60,00, Kostenstelle: 10, Kostenart 410) fehlt die Gegenbuchung."},
         nicht},
        {"VerweisOhnePaar",
         {Beleg("J2", "m_Umbuchungsbeleg = " + Belegnummer("R2"))},
         {"J2 (Text: , Betrag: 80,00, Buchungsdatum: Jan 2024, Kostenstelle: 20, Kostenart: 400) existiert "
          "der Gegenbeleg nicht mehr."},
         nicht},
        {"GegenbelegWeg",
         {Gegenbeleg("P1", "m_Umbuchungsbeleg = NULL, m_BelegNr = 'weg'"),
          "DELETE FROM KostBeleg WHERE m_BelegNr = 'weg'"},
         {"2024  -> Zu der Buchung mit der Beleg-Nr. P1 (Text: , Betrag: -60,00, Buchungsdatum: Mrz 2024, "
          "Kostenstelle: 10, Kostenart: 410) existiert der Gegenbeleg nicht mehr.",
          "Kostenstelle 20 / Zeile: 410 / Periode: 3 (Mrz 2024)   -> Differenz"},
         nicht},
        {"NichtGebucht",
         {Beleg("R1", "m_Aktualisiert = 0")},
         {"-> Die Buchung mit der Beleg-Nr R1 (Text: , Betrag: 1.000,00) ist nicht in den Monatssaldo zu "
          "Kostenstelle 10 und Kostenart 400 eingerechnet."}},
        {"NichtInWerten",
         {Beleg("R3", "m_Aktualisiert = 0"), Wertsatz(10, 420, 0, "m_dWerte_2 = 0"),
          Wertsatz(10, 420, 1, "m_dWerte_2 = 0")},
         {"-> Die Buchung mit der Beleg-Nr R3"}},
        {"NichtGebuchtImJournal",
         {Beleg("J1", "m_Aktualisiert = 0")},
         {"Januar / Buchungsdatum: Jan 2024  -> Die Buchung mit der Beleg-Nr J1"}},
        {"GegenbuchungNichtGebucht",
         {Gegenbeleg("P1", "m_Aktualisiert = 0")},
         {"-> Die Gegenbuchung zu Buchung mit der Beleg-Nr P1 (Text: , Betrag: -60,00) ist nicht in den "
          "Monatssaldo zu Kostenstelle 20 und Kostenart 410 eingerechnet."}},
        {"Doppelt",
         {Doppelt("R2")},
         {"-> Die Buchung mit der Beleg-Nr R2 (Text: , Betrag: 500,00, Kostenstelle: 20, Kostenart: 410) ist "
          "im Stapel mehrfach vorhanden."}},
        {"InZweiStapeln",
         {Doppelt("R2", Stapelnummer("Januar"))},
         {"Januar / Buchungsdatum: Mrz 2024  -> Die Buchung mit der Beleg-Nr R2 (Text: , Betrag: 500,00, "
          "Kostenstelle: 20, Kostenart: 410) ist auch im Stapel \"März\" vorhanden."}},
        {"InNeueremStapel",
         {Doppelt("R2", Stapelnummer("Umlagen"))},
         {"Umlagen / Buchungsdatum: Mrz 2024  -> Die Buchung mit der Beleg-Nr R2"}},
        {"InJournalisiertemStapel",
         {Doppelt("R2", Stapelnummer("Umlagen")), Stapelsatz("Umlagen", "m_Buchungsstatus = 6")},
         {"März / Buchungsdatum: Mrz 2024  -> Die Buchung mit der Beleg-Nr R2", "fehlt die Gegenbuchung"},
         nicht},
        {"GegenbelegGelistet",
         {"INSERT INTO KostBuchungsStapel_m_setKostBelege SELECT owner, 99, (SELECT max(id) FROM KostBeleg "
          "WHERE m_BelegNr = 'P1')" +
          Eintrag("P1")},
         {"Betrag: 60,00, Kostenstelle: 20, Kostenart: 410) ist im Stapel mehrfach vorhanden."}},
        {"FalscherStapel",
         {Verirrt("J1", "März")},
         {"März / Buchungsdatum: Jan 2024  -> Die Buchung mit der Beleg-Nr J1 (Text: , Betrag: 300,00, "
          "Kostenstelle: 10, Kostenart: 410) gehört nicht in diesen Stapel. Ihr Betrag steht in den "
          "Monatssalden von Jan 2024."}},
        {"MengeImFalschenStapel",
         {Verirrt("R4", "Januar")},
         {"Januar / Buchungsdatum: Mrz 2024  -> Die Buchung mit der Beleg-Nr R4"}},
        {"PaarImFalschenStapel",
         {Verirrt("P1", "Januar")},
         {"Januar / Buchungsdatum: Mrz 2024  -> Die Buchung mit der Beleg-Nr P1"}},
        {"UmlageImFalschenStapel",
         {Verirrt("P3", "Januar")},
         {"Januar / Buchungsdatum: Mrz 2024  -> Die Buchung mit der Beleg-Nr P3"}},
        {"NurFalscheImStapel",
         {"DELETE" + Eintrag("J1"), "DELETE" + Eintrag("J2"), Verirrt("R2", "Januar")},
         {"Januar  -> Das Buchungsdatum 01.2024 stimmt nicht mit dem aller Buchungen überein (Mrz 2024).",
          "J1", "J2"}},
        {"OhneStapel",
         {"DELETE" + Eintrag("R1")},
         {"2024  -> Die Buchung mit der Beleg-Nr. R1 (Text: , Betrag: 1.000,00, Buchungsdatum: Mrz 2024, "
          "Kostenstelle: 10, Kostenart: 400) ist in keinem Buchungsstapel vorhanden."}},
        {"PaarOhneStapel",
         {"DELETE" + Eintrag("P1")},
         {"Betrag: -60,00, Buchungsdatum: Mrz 2024, Kostenstelle: 10, Kostenart: 410) ist in keinem",
          "Betrag: 60,00, Buchungsdatum: Mrz 2024, Kostenstelle: 20, Kostenart: 410) ist in keinem"}},
        {"OffenerOhneStapel", {"DELETE" + Eintrag("W1")}, {"W1"}},
        {"VorlageOhneStapel", {"DELETE" + Eintrag("D1")}, {"D1"}, nicht},
        {"OhneStapelUndMonat",
         {"DELETE" + Eintrag("R1"), Beleg("R1", "m_Buchungsdatum = '2019-05-00'")},
         {"Buchungsdatum: Mai 2019, Kostenstelle: 10, Kostenart: 400) ist in keinem Buchungsstapel",
          "Zeile: 400 / Periode: 3 (Mrz 2024)   -> Differenz"},
         nicht},
        {"OhneStapelUndJahr",
         {"DELETE" + Eintrag("R1"), Beleg("R1", "m_TopfIDWJ = " + jahr2023)},
         {"2023  -> Die Buchung mit der Beleg-Nr. R1 (Text: , Betrag: 1.000,00, Buchungsdatum: Mrz 2024, "
          "Kostenstelle: 10, Kostenart: 400) ist in keinem Buchungsstapel vorhanden. Sie hat auch keinen "
          "Monat "
          "eines Wirtschaftsjahres (Id ",
          "Zeile: 400 / Periode: 3 (Mrz 2024)   -> Differenz"},
         nicht},
        {"OhneStapelUndUnbekanntesJahr",
         {"DELETE" + Eintrag("R1"), Beleg("R1", "m_TopfIDWJ = 77777")},
         {"2024  -> Die Buchung mit der Beleg-Nr. R1", "Zeile: 400 / Periode: 3 (Mrz 2024)   -> Differenz"},
         nicht},
        {"BelegWeg",
         {"DELETE FROM KostBeleg WHERE m_BelegNr = 'R1'"},
         {"2024 / Buchungsstapel: März  -> Es existieren nicht referenzierte Belege (-2017).",
          "Differenz zwischen Betragssaldo 1.050,00 und Summe der Buchungen 50,00."}},
    };
    // The table is static, so the reference stays valid after the call.
    return alle;
}
