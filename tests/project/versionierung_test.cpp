/*
 * Puts records into the state that older programs left, runs the conversion of the database and
 * checks what the project's objects then say. Old values are stored through the records themselves
 * or by SQL, because the current setters would write the new form. How a step ended is kept in the
 * database under its title, so a test can ask for it after a run, and deleting those entries makes
 * the next run do the steps again. One test converts nothing itself but opens a client and expects
 * the conversion to have happened on the way.
 */
#include "project/versionierung.h"

#include "autohaus.h"
#include "costcentres/kostenstelle.h"
#include "costcentres/skr51kfz.h"
#include "costcentres/stellenverwaltung.h"
#include "kosthost.h"
#include "ledgerstore/kostbalancedscorecard.h"
#include "liquidity/cash.h"
#include "modell.h"
#include "rows/kostkennzahl.h"
#include "rows/zeilenverwaltung.h"
#include "values/rechentree.h"

namespace {

// A bit in m_ulFlags of the project's record. The conversion clears it and turns on the setting
// that IsSKR51Kfz reads.
constexpr std::uint32_t alterSchalter = 0x1000; // of the project, for the car trade
// The sum at the beginning is what the tests look for afterwards: K10+K20 becomes Z[10] + Z[20].
constexpr const char* alteFormel = "E1=K10+K20;K0;K0;00;MM;31;31;31;0;";

class Umstellung : public testing::Test {
protected:
    // Takes a new object for each run, so what one run knows of the previous one comes from the
    // database.
    Status Run() { return TKostDbVersionierung().Run(host.Base()); }
    // As if an older program had made the database.
    void Altere() { (void)host.Sql("DELETE FROM DatenbankVersion"); }
    // The number selects the step, but its status is filed under the title together with the
    // program number 18.
    static std::int32_t StatusOf(std::int32_t nummer) {
        TKostDbVersionierung versionierung;
        return DatenbankUpdateInfo::GetUpdateInfo(versionierung.Schritte().at(nummer).titel, 18)->m_nStatus;
    }
    PtString Marken() {
        PtString text;
        EXPECT_EQ(host.Kreis().GetKostKreisProperty(TKostSKR51Kfz::Einstellung, text), 0);
        return text;
    }

    KostHost host;
};

} // namespace

TEST_F(Umstellung, ConvertsWhatOlderProgramsStored) {
    TKostStelle* neue = nullptr;
    ASSERT_EQ(host.Kreis().GetStellenVerwaltung()->CreateKostStelle(neue, 900), 0);
    const auto bereich = Ref<TKostStelle>::Take(neue);
    bereich->GetKostenstelle()->m_ulType = 1;
    bereich->GetKostenstelle()->m_ulFlags = 0x18; // selects by the responsible person
    ASSERT_EQ(bereich->GetKostenstelle()->Store(), 0);
    Ref<TKostZeile> zeile;
    ASSERT_EQ(host.Kreis().GetZeilenVerwaltung()->CreateZeile(zeile.Out(), 100, TKostZeile::Ergebnis), 0);
    auto* const formel = dynamic_cast<KostKennziffer*>(zeile->GetRecord());
    // The cast gives null if the row has another kind of record, so the test stops here before it
    // writes through the pointer.
    ASSERT_TRUE(formel);
    formel->m_strFormel = alteFormel;
    ASSERT_EQ(formel->Store(), 0);
    host.Project().GetRecord()->m_ulFlags |= alterSchalter;
    ASSERT_EQ(host.Project().GetRecord()->Store(), 0);

    ASSERT_EQ(Run(), 0);
    // What follows is to come from the database and not from objects loaded before the run, so the
    // cost centre and the row are fetched again.
    host.Restart();
    Ref<TKostStelle> danach;
    ASSERT_EQ(host.Kreis().GetStellenVerwaltung()->Get(danach.Out(), 900), 0);
    // The old selection 0x18 in the flags has become index 2.
    EXPECT_EQ(danach->GetBereichAutoFilterIndex(), 2);
    ASSERT_EQ(host.Kreis().GetZeile(zeile.Out(), 100), 0);
    EXPECT_EQ(zeile.As<TKostKennZahl>()->GetRechenTree().ToString(), "Z[10] + Z[20]");
    EXPECT_TRUE(host.Kreis().IsKStLangCodeConv());
    EXPECT_TRUE(host.Kreis().IsSKR51Kfz());
    EXPECT_FALSE(host.Project().GetRecord()->m_ulFlags & alterSchalter);
    for (std::int32_t nummer = 1; nummer <= 9; ++nummer)
        EXPECT_EQ(StatusOf(nummer), DatenbankUpdateInfo::Gelungen) << nummer;
}

// Whoever copies a model later on gets its formulas, too.
TEST_F(Umstellung, ConvertsModels) {
    const Ref<TModellKostKreis> modell = NeuesModell(host);
    Ref<TKostZeile> zeile;
    ASSERT_EQ(modell->GetZeilenVerwaltung()->CreateZeile(zeile.Out(), 100, TKostZeile::Ergebnis), 0);
    auto* const formel = dynamic_cast<KostKennziffer*>(zeile->GetRecord());
    formel->m_strFormel = alteFormel;
    ASSERT_EQ(formel->Store(), 0);
    ASSERT_EQ(TKostDbVersionierung().Run(host.Kanzlei()), 0);
    // There is no restart here: the row object held since before the run has to give the new
    // formula as well.
    EXPECT_EQ(zeile.As<TKostKennZahl>()->GetRechenTree().ToString(), "Z[10] + Z[20]");
}

TEST_F(Umstellung, WritesNothingWhereAllIsConverted) {
    ASSERT_EQ(Run(), 0);
    // Counted after the first run, which may still write. The second one must leave both the
    // client's base and the manager's untouched.
    const std::uint64_t hier = host.Base().Changes(), manager = host.Manager().Base().Changes();
    EXPECT_EQ(Run(), 0);
    EXPECT_EQ(host.Base().Changes(), hier);
    EXPECT_EQ(host.Manager().Base().Changes(), manager);
}

TEST_F(Umstellung, GivesCarDealersTheirBrandsFromTheFileOfAllClients) {
    SchreibeSkr51(host, Mandantendaten, "Kfz-Marke-Standort.csv",
                  "Mandant;KRM-ID;KRM-Typ;Teil-KSt;Teil-Bez;Herstellerschlüssel\r\n"
                  "4711;1;Marke;1;Beta;13\r\n"
                  "10010;1;Marke;1;Alpha;12\r\n");
    // Of the two lines the one for 10010 is taken and loses its first column, so
    // 10010;1;Marke;1;Alpha;12 becomes 1;Marke;1;Alpha;12.
    ASSERT_EQ(Run(), 0);
    EXPECT_EQ(Marken(), "1;Marke;1;Alpha;12");
}

// Also those that were made since, when a step runs again.
TEST_F(Umstellung, LeavesTheSettingsOfTheCarTradeAlone) {
    ASSERT_EQ(host.Kreis().SetSKR51Kfz(true), 0);
    ASSERT_EQ(host.Kreis().SetKostKreisProperty(TKostSKR51Kfz::Einstellung, "Marke;1;Alpha;0001"), 0);
    // Without this the steps could count as done, and the settings would survive merely because
    // nothing ran.
    Altere();
    ASSERT_EQ(Run(), 0);
    EXPECT_TRUE(host.Kreis().IsSKR51Kfz());
    EXPECT_EQ(Marken(), "Marke;1;Alpha;0001");
}

TEST_F(Umstellung, RepeatsWhatFailed) {
    const auto karte = MakeRef<KostBalancedScoreCard>(host.Base());
    karte->m_ulTopfMandant = host.Mandant().GetMandantID();
    // XML that cannot be read makes step 5 fail. Step 8 succeeds all the same, so a failure does
    // not hold up the later steps.
    karte->m_strXML = "<kaputt";
    ASSERT_EQ(karte->Store(), 0);
    EXPECT_NE(Run(), 0);
    EXPECT_EQ(StatusOf(4), DatenbankUpdateInfo::Gelungen);
    EXPECT_EQ(StatusOf(5), DatenbankUpdateInfo::Gescheitert);
    EXPECT_EQ(StatusOf(8), DatenbankUpdateInfo::Gelungen);
    // A failed step does not count as done: it is tried again and fails until the damaged card is
    // gone.
    EXPECT_NE(Run(), 0);
    (void)host.Sql("DELETE FROM KostBalancedScoreCard");
    EXPECT_EQ(Run(), 0);
    EXPECT_EQ(StatusOf(5), DatenbankUpdateInfo::Gelungen);
}

// They lay with the rows, so all who share a model had the same ones.
TEST_F(Umstellung, GivesEachUnitTheBankConnectionsThatItHadWithItsModel) {
    const Ref<TModellKostKreis> modell = NeuesModell(host);
    Folge(host.Kreis(), *modell);
    const auto bank = MakeRef<KostBankVerbindung>(host.Kanzlei());
    bank->m_ulTopf = modell->TopfId();
    bank->m_ulNummer = 7;
    bank->m_strBezeichnung = "Sparkasse";
    // The limit is stored as text under key 1 and comes back as the number 12500.5.
    bank->m_mapPropDataExt.Set(1, "12500.5");
    ASSERT_EQ(bank->Store(), 0);
    Altere();
    // Ages the database again after each pass, so the second run meets connections that were
    // already handed over. The count of one shows that it does not add them twice.
    for (std::int32_t mal = 0; mal < 2; ++mal, Altere()) {
        ASSERT_EQ(Run(), 0);
        TKostCashKontenVerwaltung banken(host.Kreis());
        Ref<TKostBankverbindung> seine;
        ASSERT_EQ(banken.Get(seine.Out(), 7), 0);
        EXPECT_EQ(banken.GetNum(), 1);
        EXPECT_EQ(seine->GetBezeichnung(), "Sparkasse");
        EXPECT_EQ(seine->GetKreditlimit(), 12500.5);
        // The second unit does not follow the model and so gets none of its connections.
        EXPECT_EQ(TKostCashKontenVerwaltung(host.Kreis(1)).GetNum(), 0);
    }
}

// Such as a member of a consolidation, or whoever shares a model.
TEST_F(Umstellung, HasReachedEveryClientThatIsOpened) {
    // Path and step number are read while the host is open, because both are needed after it has
    // been closed.
    const std::string datei = host.AddMandant(20, "Autohaus")->GetBase().File().Native();
    const PtObjectId dran =
        DatenbankUpdateInfo::GetUpdateInfo("Reorganisation der Einstellungen von SKR51 Kfz-Branche", 18)
            ->Id();
    host.Close();
    {
        SqlConnection alte;
        ASSERT_EQ(alte.Open(datei, {}), 0);
        // The flag is added with a bitwise or, so the project's other flags stay. As decimal text
        // 0x1000 is 4096.
        ASSERT_EQ(alte.Script(
                      "DELETE FROM DatenbankVersion; UPDATE MandantenProjektVj SET m_ulFlags = m_ulFlags | " +
                      std::to_string(alterSchalter)),
                  0);
    }
    host.Reopen();
    Ref<TMandant> autohaus;
    std::unique_ptr<LockFile> anderer;
    ASSERT_EQ(LockFile::Open(host.Manager().Base().File().Native(), anderer), 0);
    // The lock lies at the position given by the number of the step's entry, in the manager's
    // file. While another holds it, opening the client reports Locked instead of handing out a
    // client that is not converted yet.
    ASSERT_EQ(anderer->Lock(dran.id, LockMode::Write), 0);
    EXPECT_EQ(host.Manager().GetMandant(20, autohaus.Out()), Status::Locked) << "somebody is converting him";
    // Destroying the lock file gives up the lock, so the next attempt can convert and open the
    // client.
    anderer.reset();

    ASSERT_EQ(host.Manager().GetMandant(20, autohaus.Out()), 0);
    Ref<KostProjekt> record;
    // Reads the first project record straight from the client's base. Nothing but GetMandant was
    // called, so the flag was cleared by opening.
    ASSERT_EQ(PtAllSet<KostProjekt>(autohaus->GetBase()).Get(record.Out(), 0, Seek::Start), 0);
    EXPECT_FALSE(record->m_ulFlags & alterSchalter);
}
