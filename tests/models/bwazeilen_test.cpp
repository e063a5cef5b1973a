/*
 * Builds rows from a small business report scheme and compares existing rows with it. Each test
 * fills bwa, and perhaps rows of its own, and then calls Kopiere() for a unit without rows or
 * GleicheAb() for one that has some. It checks the rows, their formulas as text and the log. Both
 * calls lock the unit's record first and work inside a master data run.
 */
#include "models/bwazeilen.h"

#include "bwa.h"
#include "rows/zeilenstamm.h"
#include "stammdatei.h"

using testing::ElementsAre;

namespace {

class Schemazeilen : public Zeilenstamm {
protected:
    Status Kopiere() {
        const RecordLock lock(host.Kreis().GetRecord());
        return ImLauf(models::zeilenstamm, host.Kreis(),
                      [&](models::Stammlauf& lauf) { return models::KopiereZeilen(lauf, bwa); });
    }
    Status GleicheAb(std::uint32_t flags) {
        const RecordLock lock(host.Kreis().GetRecord());
        return ImLauf(models::zeilenstamm, host.Kreis(), [&](models::Stammlauf& lauf) {
            // Without flags the last argument is true, and the tests then expect differences to be
            // reported and the rows left as they are.
            return models::GleicheZeilenAb(lauf, bwa, flags, flags == 0);
        });
    }
    PtString FormelOf(std::int32_t nummer) { return Find(nummer)->GetRechenTree().ToString(); }

    Bwa bwa;
};

} // namespace

TEST_F(Schemazeilen, AreMadeAsTheSchemeSays) {
    using Op = bwaRechenOp;
    bwa.Konten(10, "Erlöse aus Lieferungen und Leistungen", {{8000, 8999, {}}}).umkehr = true;
    bwa.Konten(20, "Äpfel, Öle und Übriges ..", {{3000, 3999, {}}}).vergleich = 10;
    bwa.Konten(30, "Überschrift", {});
    bwa.Add(40, "Köpfe").op = Op::Statistik;
    bwa.Add(50, "Schemasteuerung").op = Op::Text;
    bwa.Ergebnis(100, "Material", Op::Summe, {{20, 29, {}}});
    bwa.Ergebnis(110, "Kosten", Op::Summe, {{20, 29, {}}, {60, 60, {}}});
    bwa.Ergebnis(120, "Rohertrag", Op::Differenz, {{10, 20, {}}}).umkehr = true;
    bwa.Ergebnis(130, "Quote", Op::Prozent, {{100, 10, {}}});
    bwa.Ergebnis(140, "Summe der Quoten", Op::Summe, {{130, 130, {}}});
    bwa.Ergebnis(150, "unklar", Op::Quotient, {{10, 20, {}}, {30, 40, {}}});
    // Number 20 a second time: the first row wins, and this one is only reported.
    bwa.Konten(20, "doppelt", {{1, 2, {}}});
    ASSERT_EQ(Kopiere(), 0);

    const auto erloese = Zeile(10), kosten = Zeile(20);
    // The 37 characters become 25 and a full stop. The next name has 25 characters but 28 bytes in
    // UTF-8, so counting bytes would cut it wrongly.
    EXPECT_EQ(erloese->GetBezeichnung(-1), "Erlöse aus Lieferungen un.") << "cut by characters";
    EXPECT_TRUE(erloese->GetVorzUmkehr() && erloese->IsErloes() && erloese->IsFixPercent());
    EXPECT_EQ(kosten->GetBezeichnung(-1), "Äpfel, Öle und Übriges ..");
    EXPECT_EQ(kosten->GetVerglZeileNr(), 10u);
    EXPECT_TRUE(Zeile(30)->IsText() && Zeile(40)->IsStatistik());
    // The control row makes no row at all, so its number remains free.
    EXPECT_TRUE(Verwaltung().IsFreeNr(50));
    EXPECT_EQ(FormelOf(100), "Z[20] .. Z[29]");
    // The range 20 to 29 is just what row 100 adds up, so row 110 takes that result instead of the
    // range, and the log says so.
    EXPECT_EQ(FormelOf(110), "Z[60] + Z[100]");
    EXPECT_EQ(FormelOf(120), "Z[10] - Z[20]");
    EXPECT_TRUE(Find(120)->IsVorzeichenumkehr());
    EXPECT_EQ(FormelOf(130), "Z[100].fv % Z[10].fv");
    // Areas compute percentages on their totals, and what adds them up, too.
    EXPECT_TRUE(Find(130)->IsNeuBerechnen() && Find(140)->IsNeuBerechnen());
    EXPECT_FALSE(Find(110)->IsNeuBerechnen());
    EXPECT_THAT(
        host.log.Texts(),
        ElementsAre("Die Zeile 20, doppelt hat keine eigene Nummer und bleibt außer Acht.",
                    "Die Ergebniszeile 100, Material wird in die Ergebniszeile 110, Kosten eingerechnet.",
                    "Die Ergebniszeile 150, unklar wurde ohne Operanden angelegt. Bitte ergänzen Sie "
                    "die Rechenoperationen."));

    EXPECT_EQ(Kopiere(), Status::Failed) << "there are rows now";
    const std::size_t vorher = host.log.Texts().size();
    // The comparison finds the rows just as the copy made them, with shortened names and replaced
    // ranges, and must not take these for differences.
    EXPECT_EQ(GleicheAb(0), 0);
    EXPECT_EQ(host.log.Texts().size(), vorher + 1) << "nothing differs, but the scheme has a row twice";
}

// Sums with the opposite sign count with it.
TEST_F(Schemazeilen, SubtractSumsThatAreReversed) {
    bwa.Ergebnis(100, "a", bwaRechenOp::Summe, {{20, 29, {}}}).umkehr = true;
    bwa.Ergebnis(110, "b", bwaRechenOp::Summe, {{20, 29, {}}, {60, 60, {}}}).umkehr = true;
    bwa.Ergebnis(120, "c", bwaRechenOp::Summe, {{20, 29, {}}, {60, 60, {}}});
    ASSERT_EQ(Kopiere(), 0);
    // If rows 20 to 29 give 50, row 100 shows -50 because of its sign, and 0 - (-50) brings the 50
    // back. Row 120, which is not reversed, keeps the range instead.
    EXPECT_EQ(FormelOf(110), "Z[60].fv + ( 0,00 - Z[100].fv )");
    EXPECT_EQ(FormelOf(120), "( Z[20] .. Z[29] ) + Z[60]");
}

TEST_F(Schemazeilen, TellWhereTheyDifferFromTheScheme) {
    using A = models::Abgleich;
    bwa.Konten(10, "Erlöse", {{8000, 8999, {}}});
    bwa.Konten(20, "Material", {{3000, 3999, {}}});
    bwa.Ergebnis(30, "Ergebnis", bwaRechenOp::Summe, {{10, 20, {}}});
    // Row 10 differs in name and, by the line below, in sign. Row 30 is a plain row where the
    // scheme has a result, and row 20 is missing.
    Neu(10, "Umsatz");
    Neu(30, "eigene");
    bwa.zeilen[0]->umkehr = true;
    EXPECT_EQ(GleicheAb(0), 0);
    EXPECT_EQ(Zeile(10)->GetBezeichnung(-1), "Umsatz");
    EXPECT_THAT(
        host.log.Texts(),
        ElementsAre("Die Bezeichnung von Zeile 10 im Kostkreis: Umsatz unterscheidet sich von der des "
                    "Modells: Erlöse.",
                    "Das Erlöskennzeichen in Zeile 10, Umsatz ist unterschiedlich gesteuert.",
                    "Die Zeile 20, Material existiert nicht im Kostkreis.",
                    "Die Zeile 30, eigene des Kostkreises hat einen anderen Typ."));
    // The flags mend the name, the sign and the missing row; a wrong type has no flag here.
    EXPECT_EQ(GleicheAb(A::FehlendeZeilen | A::Zeilennamen | A::Liquiditaet), 0);
    EXPECT_EQ(Zeile(10)->GetBezeichnung(-1), "Erlöse");
    EXPECT_TRUE(Zeile(10)->GetVorzUmkehr());
    EXPECT_EQ(Zeile(20)->GetBezeichnung(-1), "Material");
    EXPECT_EQ(host.log.Texts(Severity::Warning).size(), 2u);
}
