// A client whose units read each other, with all that he keeps about them: risks on both, comments, a
// scorecard, settings, jobs and reports.
#pragma once

#include "analyses/balancedscorecards.h"
#include "analyses/breakeven.h"
#include "fwcore/jobkette.h"
#include "fwcore/periode.h"
#include "fwcore/xmltree.h"
#include "liststore/vortrag.h"
#include "planning/risikotest.h"
#include "process.h"
#include "utilbox/filesystemtool.h"
#include "waisen.h"

#include <atomic>
#include <thread>

// Gives both units the same rows but different amounts, so a wrong number shows which unit it came
// from. Tests take Zahlen, Nennungen or Inhalt before and after their work and compare them.
class ZweiKreise : public Risikotest {
protected:
    ZweiKreise() {
        for (const std::int32_t nr : {0, 1}) {
            host.Kreis(nr).SetUsed();
            EXPECT_EQ(host.Kreis(nr).GetRecord()->Store(), 0);
            Zeile(10, TKostZeile::Kostenart, nr);
            Ref<TKostStelle> stelle;
            EXPECT_EQ(host.Kreis(nr).GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), 1), 0);
            // The first unit gets 100 and 1000, the second 200 and 2000. Row 10 and cost centre 1
            // are made before, because the amounts are stored under them.
            Setze(nr, Wertindex::Ist, 100 * (nr + 1));
            Setze(nr, Wertindex::Plan, 1000 * (nr + 1));
            // Row 80 reads the first unit and row 81 the second, in both units. So each unit has
            // one figure from itself and one from the other.
            Liest(nr, 80, 0);
            Liest(nr, 81, 1);
            const Ref<TAuswertProp> breakEven = TKostBreakEvenInfo::GetSettings(host.Kreis(nr));
            breakEven->SetProperty("Fixkosten", nr + 1);
            EXPECT_EQ(breakEven->Save(), 0);
        }
        EXPECT_EQ(host.Project().SetBuMonate({2024, 3, 1}, {2024, 1, 1}), 0);
        const Ref<TKostRisiko> risiko = Risiko(1);
        // The risk changes both units, the first by an effect of 7 and the second by a measure of
        // 9.
        Add(risiko, {.wert = 7, .anzahl = 12, .kreis = 0});
        Add(risiko, {.wert = 9, .anzahl = 12, .kreis = 1}, Typ::Massnahmen);
        Zaehle({{1, true, true}});
        Ref<TKostRisikoKategorie> kategorie;
        std::int32_t nummer = 1;
        EXPECT_EQ(TKostRisikoKategorien(host.Project()).CreateKategorie(kategorie.Out(), nummer), 0);
        Ref<TKostRisikoSchadensSkala> skala;
        EXPECT_EQ(Wj()->CreateRisikoSchadensSkala(skala.Out()), 0);
        // The length 7 leaves out the terminating zero of the text. The file has to be written
        // before the year reads it as its comment.
        EXPECT_EQ(TFileSystemTool::WriteBytes(m_datei, {"Bericht", 7}), 0);
        EXPECT_EQ(Wj()->ReadKommentarBericht(m_datei), 0);

        Ref<TKostBalancedScoreCard> karte;
        EXPECT_EQ(
            TKostBalancedScoreCards(&host.Project())
                .CreateBalancedScoreCard(1, "Ziele", TKostBalancedScoreCards::KeineKopie, {}, karte.Out()),
            0);
        Aendere(karte, [](TKostBalancedScoreCard& neu) {
            EXPECT_EQ(neu.SetDefinition("Kost 1", "10", "1", {0, 0}, false), 0);
            EXPECT_EQ(neu.SetDefinition("Kost 2", "10", "1", {1, 0}, false), 0);
        });
        // Project number and type start out equal, 18 or 118. Nennungen prints both, so it shows
        // when just one of them has been changed.
        for (const std::uint16_t programm : {18, 118}) {
            const auto vortrag = MakeRef<AuswertEinzelVortrag>(host.Base());
            vortrag->m_dwFirmNr = host.Mandant().GetMandantNr();
            vortrag->m_wProjNr = programm;
            vortrag->m_wTyp = programm;
            EXPECT_EQ(vortrag->Store(), 0);
        }
        EXPECT_EQ(TJobkette(host.Mandant(), "Monat", 18).Insert(*MakeRef<TAuswertProp>(), 1), 0);
        for (const char* const bereich : {"Controllingbericht", "Bilanz"})
            host.berichte.Add("Anna", host.Mandant().GetMandantNr(), {bereich, bereich, bereich});
    }

    void Setze(std::int32_t kreis, std::int32_t index, double betrag) {
        Ref<TKostWerteKSt> werte;
        // The steps depend on their order: the values are changed while locked and saved before
        // the lock is given up. If locking fails, the assertion leaves this method before the
        // values are touched, but the caller goes on.
        ASSERT_EQ(Werte(2024, kreis).LockQZWerteKSt(1, werte.Out(), false), 0);
        const Monate monate(12, betrag);
        EXPECT_EQ(werte->SetValRange(10, 1, index, monate.data(), 12, DestBuchung), 0);
        EXPECT_EQ(Werte(2024, kreis).SaveQZWerteKSt(1), 0);
        EXPECT_EQ(Werte(2024, kreis).UnLockQZWerteKSt(werte.Get()), 0);
    }
    // A key figure of a unit shows row 10 of one that it names.
    void Liest(std::int32_t kreis, std::int32_t nummer, std::int32_t quelle) {
        SetzeFormel(*Zeile<TKostKennZahl>(nummer, TKostZeile::Ergebnis, kreis), quelle);
    }
    // Builds a formula with a single operand, row 10 of the unit with this index, and stores it as
    // XML in one edit. It takes an existing key figure, so a test can also point one at another
    // unit.
    static void SetzeFormel(TKostKennZahl& kennzahl, std::int32_t quelle) {
        TKostRechenTree formel;
        TKostRechenNode& term = formel.terme.emplace_back();
        term.wert.art = TKostOperand::Zeile;
        term.wert.kreis = quelle;
        term.wert.zeile = 10;
        QZXMLTree xml("Formeldefinition");
        EXPECT_EQ(formel.ToXml(*xml.GetRootItem()), 0);
        EXPECT_EQ(EditObject(kennzahl, [&] { EXPECT_EQ(kennzahl.SetXmlFormel(xml), 0); }), 0);
    }

    // What a unit shows: actual values, plan, and the plan with risks.
    std::vector<Monate> Zahlen(std::int32_t kreis) {
        std::vector<Monate> zahlen;
        // Gives nine entries, three questions for each of three rows. The plan of row 80, for
        // example, is at index 4.
        for (const std::uint32_t zeile : {10, 80, 81})
            for (const Wertfrage& frage : {Wertfrage{0, PeriodeWert::Monat, Wertart::Ist},
                                           Wertfrage{0, PeriodeWert::Monat, Wertart::Plan},
                                           Wertfrage{Simulation, PeriodeWert::Monat, Wertart::Plan}}) {
                // A new reference for each question, so one that yields nothing cannot repeat the
                // amounts of the question before.
                Ref<TKostErgebnis> ergebnis;
                (void)Werte(2024, kreis).GetErgebnisWerte(ergebnis.Out(), zeile, 1, frage);
                zahlen.push_back(
                    Betraege(ergebnis, {TKostElementWerte::ZeileFix, TKostElementWerte::ZeileVariabel}));
            }
        return zahlen;
    }
    // Of the scorecard, of both break-even analyses and of the carry-forwards.
    std::vector<std::string> Nennungen() {
        // The order is fixed for comparison: both groups of the scorecard, the fixed costs of both
        // units, then the carry-forwards as they come from the base.
        std::vector<std::string> texte;
        Ref<TKostBalancedScoreCard> karte;
        EXPECT_EQ(TKostBalancedScoreCards(&host.Project()).Find(1, karte.Out()), 0);
        PtString text;
        for (const std::int32_t gruppe : {0, 1}) {
            EXPECT_EQ(karte->GetDefinitionString(text, {gruppe, 0}), 0);
            texte.push_back(text.Utf8());
        }
        for (const std::int32_t nr : {0, 1})
            texte.push_back(TKostBreakEvenInfo::GetSettings(host.Kreis(nr))->GetProperty("Fixkosten").Utf8());
        for (const Ref<AuswertEinzelVortrag>& vortrag : PtAllSet<AuswertEinzelVortrag>(host.Base()))
            texte.push_back(std::to_string(vortrag->m_wTyp) + " in " + std::to_string(vortrag->m_wProjNr));
        return texte;
    }
    bool HasKommentar(std::int32_t jahr = 2024) { return Wj(jahr)->HasKommentarBericht(0); }

    // Every record of the client's file, without the counts of its changes.
    std::set<std::string> Inhalt() {
        // Each record becomes one line of table name and values. In a set, two records with the
        // same values are one line, so the loss of one of them would not show.
        std::set<std::string> zeilen;
        SqlConnection datei;
        // A connection of its own sees what has been committed, not what the host still holds in
        // an open transaction. It waits up to five seconds if the file is busy.
        EXPECT_EQ(datei.Open(host.Base().File().Native(), std::chrono::seconds(5)), 0);
        const auto frage = [&](const std::string& sql, auto each) {
            SqlStatement rows = datei.Prepare(sql);
            while (rows.Step()) each(std::string(rows.Text(0)));
            // The loop ends in the same way after the last row and after an error, so the result
            // has to tell them apart.
            EXPECT_EQ(rows.Result(), 0) << sql;
        };
        frage("SELECT name FROM sqlite_master WHERE type = 'table' AND name <> 'table_versions'",
              [&](const std::string& tabelle) {
                  std::string spalten;
                  frage("SELECT name FROM pragma_table_info('" + tabelle +
                            "') WHERE name NOT IN ('version', 'm_dateChangeDate', 'm_strChangeUser')",
                        [&](const std::string& spalte) {
                            // Columns a and b of table T give 'T' || '|' || coalesce(a, '') || '|'
                            // || coalesce(b, ''). Without coalesce a single NULL would make the
                            // whole line NULL. In return NULL and an empty text look alike.
                            spalten += " || '|' || coalesce(" + spalte + ", '')";
                        });
                  frage("SELECT '" + tabelle + "'" + spalten + " FROM " + tabelle + " ORDER BY 1",
                        [&](const std::string& zeile) { zeilen.insert(zeile); });
              });
        return zeilen;
    }
    // What is in the file now and was not, or the reverse.
    std::vector<std::string> Geaendert(const std::set<std::string>& vorher) {
        std::vector<std::string> anders;
        // Both sets are sorted, as the algorithm requires. A changed record appears twice, in its
        // old and its new form, an added or deleted one once.
        std::ranges::set_symmetric_difference(Inhalt(), vorher, std::back_inserter(anders));
        return anders;
    }

    // Another process that does this is killed, later each time, until something is left of it. Whether that
    // is all is for the test to see.
    template<class F> void LassSterben(F work) {
        // The work must change something in the file, or the loop goes on until its limit.
        ASSERT_EQ(host.Project().UpdateVortrag(0, 0), 0); // else opening the client changes something
        const std::set<std::string> vorher = Inhalt();
        const Shared<std::atomic<bool>> begonnen;
        // The delay grows by a fifth, from 300 to 360 to 432 microseconds. A round is repeated
        // only if the file is as before, so every attempt starts from the same content. If the
        // work finishes before it is killed, that ends the loop, too.
        for (int mikrosekunden = 300; Geaendert(vorher).empty(); mikrosekunden = mikrosekunden * 6 / 5) {
            ASSERT_LT(mikrosekunden, 30'000'000);
            *begonnen = false;
            // Closed first, so that the two processes do not share an open database. The other one
            // opens it for itself.
            host.Close();
            {
                const Process anderer([&] {
                    // Opening and fetching the first unit come before the signal, so the delay
                    // counts from the start of the work and not from that of the process.
                    host.Reopen();
                    (void)host.Project().GetKostKreis(0);
                    *begonnen = true;
                    (void)work();
                });
                while (!*begonnen) std::this_thread::yield();
                // The process ends with the block, so this pause decides how far the work gets.
                std::this_thread::sleep_for(std::chrono::microseconds(mikrosekunden));
            }
            // Opens the file again after the other process is gone, and the loop condition then
            // looks at what it left.
            host.Reopen();
        }
    }

private:
    // Must stay declared before the path, which is built from it: members are initialized in the
    // order of their declaration.
    TemporaryFolder m_ordner;
    const Path m_datei = m_ordner.Folder() / "bericht.rtf";
};
