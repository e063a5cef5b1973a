// Texts inside records that somebody damaged, with another tool or by half a backup.
#include "kosthost.h"

#include "costcentres/kostcategories.h"
#include "costcentres/kostenstelle.h"
#include "costcentres/stellenverwaltung.h"
#include "fwcore/xmltree.h"
#include "planning/planschluessel.h"
#include "project/change.h"
#include "rows/kontenbereiche.h"
#include "rows/kostkennzahl.h"
#include "rows/zeilenverwaltung.h"

#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

// The constructor makes the records that hold the texts, partly by the same methods that the test
// calls again later. Those hand back the status of their edit, so one method can both fill a text
// and show whether a damaged one is refused.
class DamagedText : public testing::Test {
protected:
    // A unit with one text of each kind.
    DamagedText() {
        Ref<TKostZeile> zeile;
        EXPECT_EQ(host.Kreis().GetZeilenVerwaltung()->CreateZeile(zeile.Out(), 10, TKostZeile::Kostenart), 0);
        EXPECT_EQ(host.Kreis().GetZeilenVerwaltung()->CreateZeile(zeile.Out(), 50, TKostZeile::Ergebnis), 0);
        EXPECT_EQ(SetzeFormel(), 0);
        EXPECT_TRUE(host.Kreis().AddPlanschluessel(true));
        EXPECT_EQ(SetzeTitel(), 0);
        Ref<TKostStelle> stelle;
        EXPECT_EQ(host.Kreis().GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), 100), 0);
        EXPECT_EQ(EditObject(*stelle, [&] { stelle->SetBereich(true); }), 0);
        EXPECT_EQ(SetzeAuswahl("3"), 0);
        Ref<TKontenbereich> bereich;
        // SetzeKonten looks the range up by row number 10 and takes the first of the list, so it
        // has to exist before that call. There its end moves from 4999 to 4500.
        EXPECT_EQ(TKontenbereiche(host.Kreis()).CreateKontenbereich(10, 0, 4000, 4999, bereich.Out()), 0);
        EXPECT_EQ(SetzeKonten("7"), 0);
    }

    // Replaces the formula as a whole, without building on the stored one. That is why the test
    // expects it to succeed even on a damaged text.
    Status SetzeFormel() {
        Ref<TKostZeile> zeile;
        EXPECT_EQ(host.Kreis().GetZeile(zeile.Out(), 50), 0);
        const PtBlob formel = PtBlob::FromText("<Formeldefinition><Formel/></Formeldefinition>");
        return EditObject(*zeile, [&] { EXPECT_EQ(zeile.As<TKostKennZahl>()->SetXmlFormelBlob(formel), 0); });
    }
    // Changes the name and leaves the formula in the same record alone, so saving must cope with
    // the formula as it was stored.
    Status BenenneKennzahl() {
        Ref<TKostZeile> zeile;
        EXPECT_EQ(host.Kreis().GetZeile(zeile.Out(), 50), 0);
        return EditObject(*zeile, [&] { zeile->SetBezeichnung("Ergebnis"); });
    }
    Status SetzeTitel() {
        TKostCategoriesMgmt& kategorien = *host.Kreis().GetKostCategoriesMgmt();
        kategorien.SetTitle(2, "Region");
        return kategorien.WriteXmlSettings();
    }
    Status SetzeAuswahl(const PtString& nummern) {
        Ref<TKostStelle> stelle;
        EXPECT_EQ(host.Kreis().GetStelle(stelle.Out(), 100), 0);
        return EditObject(*stelle, [&] { stelle->SetAutoRangeMultipleSelection({{nummern}, false}); });
    }
    Status SetzeKonten(const PtString& unterkonten) {
        TKontenbereiche konten(host.Kreis());
        std::vector<Ref<TKontenbereich>> bereiche;
        EXPECT_EQ(konten.GetListByNumber(10, bereiche), 0);
        bereiche.front()->SetMitUnterKonten(true);
        bereiche.front()->SetUnterKonten(unterkonten);
        // The status handed back is that of SetBis alone, so the other two values are set before
        // it.
        return bereiche.front()->SetBis(4500, &konten);
    }

    KostHost host;
};

} // namespace

TEST_F(DamagedText, IsToldAndStaysUntilSomebodyMendsIt) {
    const struct {
        std::string table, column, content;
        std::function<Status()> save;
        const char* message;
    } texts[] = {
        {"KostKreisProperty", "m_strWert", "listeplan",
         [&] { return Status(host.Kreis().AddPlanschluessel(true) ? Status::Done : Status::Failed); },
         "Planschlüssel"},
        {"KostKreisProperty", "m_strWert", "KostCategories", [&] { return SetzeTitel(); }, "Kategorien"},
        {"Notiz", "m_strText", "StoreString", [&] { return SetzeAuswahl("5"); }, "Bereichs 100"},
        {"KostKontenbereich", "m_Extra", "unterkonten", [&] { return SetzeKonten("9"); }, "Konten ab 4000"},
        {"KostZeile", "m_strFormelXML", "Formeldef", [&] { return BenenneKennzahl(); }, "Ergebniszeile 50"},
    };
    for (const auto& text : texts) {
        SCOPED_TRACE(text.message);
        // The repair finds its record by the same condition as the damage, so the marker must
        // survive the cut. A closing Formeldefinition loses five characters with its bracket, and
        // Formeldef is still found.
        const std::string where = " WHERE " + text.column + " LIKE '%" + text.content + "%'",
                          select = "SELECT " + text.column + " FROM " + text.table + where,
                          update = "UPDATE " + text.table + " SET " + text.column + " = ";
        const PtString whole = host.Sql(select);
        const PtString half = whole.Left(whole.Length() - 5);
        (void)host.Sql(update + "'" + half.Utf8() + "'" + where);
        {
            const LogRecorder log;
            // The second attempt shows that a refusal leaves nothing behind in memory that would
            // let the next save through.
            for (int i = 0; i < 2; ++i) EXPECT_NE(text.save(), 0);
            ASSERT_FALSE(log.Texts().empty());
            EXPECT_THAT(log.Texts().front().Utf8(), HasSubstr(text.message));
        }
        // Neither attempt may write over the damaged text, since somebody could still mend it by
        // hand.
        EXPECT_EQ(host.Sql(select), half);
        // The loop runs by reference, so the address tells the last entry. Its formula stays
        // damaged for the check after the loop.
        if (&text == std::end(texts) - 1) break;
        (void)host.Sql(update + "'" + whole.Utf8() + "'" + where);
        // With the whole text back, the same save works in the running program, without a restart.
        EXPECT_EQ(text.save(), 0);
    }
    EXPECT_EQ(SetzeFormel(), 0) << "a new formula takes the place of a damaged one";
    EXPECT_EQ(BenenneKennzahl(), 0);
}
