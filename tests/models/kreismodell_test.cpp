// Units that are made like a model or an evaluation scheme, and aligned with it later.
#include "bwa.h"
#include "costcentres/kostcategories.h"
#include "costcentres/stellenverwaltung.h"
#include "models/abschnitte.h"
#include "models/modellende.h"
#include "models/modellsuche.h"
#include "reportdefs/auswertung.h"
#include "rows/kontenbereiche.h"
#include "rows/zeilenstamm.h"
#include "stammdatei.h"
#include "values/kostumlage.h"
#include "waisen.h"

using models::Abgleich;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

namespace {

// "KOST 1" has rows with accounts and cost centres; "KOST 2" has nothing yet.
class Kreismodelle : public Zeilenstamm {
protected:
    // Runs before each test, so every one of them starts with rows 400 and 500, an account range
    // for each, cost centre 10 and the area 900 as the total in KOST 1.
    Kreismodelle() {
        Neu(400, "Erlöse");
        Neu(500, "Material");
        Konten(host.Kreis(), 400, 4400, 4499);
        Konten(host.Kreis(), 500, 4900, 4999);
        Stelle(host.Kreis(), 10);
        Stelle(host.Kreis(), 900)->SetBereich(true);
        (void)host.Kreis().SetKStGesamt(900);
    }
    // The properties are set in the callback while the cost centre is being created. It is then
    // read back by its number, so callers get what the unit itself hands out. The number 900 is
    // the one that becomes an area.
    static Ref<TKostStelle> Stelle(TBasisKostKreis& kreis, std::uint32_t nummer) {
        EXPECT_EQ(kreis.GetStellenVerwaltung()->CreateKostStelle(nummer,
                                                                 [&](TKostStelle& neue) {
                                                                     neue.SetBereich(nummer == 900);
                                                                     return Status();
                                                                 }),
                  0);
        Ref<TKostStelle> stelle;
        // GetStelle takes a signed number, hence the cast.
        EXPECT_EQ(kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(nummer)), 0);
        return stelle;
    }
    // A failure here is recorded but doesn't end the test, because helpers that return a value or
    // are called in passing use EXPECT and not ASSERT.
    static void Konten(TBasisKostKreis& kreis, std::uint32_t zeile, double von, double bis) {
        Ref<TKontenbereich> neu;
        EXPECT_EQ(TKontenbereiche(kreis).CreateKontenbereich(zeile, 0, von, bis, neu.Out()), 0);
    }
    // "400: 4400-4499"
    static std::vector<PtString> Konten(TBasisKostKreis& kreis) {
        // The ranges come in the order of their accounts and not of their rows. A row whose
        // accounts are split by another row therefore shows up more than once.
        std::vector<PtString> texte;
        TKontenbereiche alle(kreis);
        for (const Ref<TKontenbereich>& bereich : Walk<TKontenbereich>(alle))
            texte.push_back(PtString(bereich->GetKlaNr()) + ": " + bereich->GetVon() + "-" +
                            bereich->GetBis());
        return texte;
    }
    static std::size_t Zeilen(TBasisKostKreis& kreis) { return kreis.GetZeilenVerwaltung()->Alle().size(); }
    static std::size_t Stellen(TBasisKostKreis& kreis) { return kreis.GetStellenVerwaltung()->Alle().size(); }

    TKostKreis& Quelle() { return host.Kreis(0); }
    TKostKreis& Ziel() { return host.Kreis(1); }
    // Locked, and saved if all of it was done.
    template<class F> static Status Gesperrt(TBasisKostKreis& kreis, F change) {
        // The lock is a named object so that it lasts until the function returns, which includes
        // the saving. A change that fails is answered as it is, and SaveDBObj isn't called.
        const RecordLock lock(kreis.GetRecord());
        const Status done = change(kreis);
        return done.Ok() ? kreis.SaveDBObj() : done;
    }
    // With 0 for `teile` no rows or cost centres are asked for, but the settings of the model are
    // still copied.
    static Status Kopiere(TBasisKostKreis& ziel, TBasisKostKreis& modell, std::uint32_t teile) {
        return Gesperrt(ziel, [&](TBasisKostKreis& kreis) { return kreis.CopyData(modell, teile); });
    }
    // Flags of 0 mean that the unit is only checked: the last argument of UpdateData becomes true,
    // differences are logged and nothing is changed. With any flag set, the alignment is carried
    // out.
    static Status GleicheAb(TBasisKostKreis& ziel, TBasisKostKreis& modell, std::uint32_t flags) {
        return Gesperrt(ziel,
                        [&](TBasisKostKreis& kreis) { return kreis.UpdateData(modell, flags, flags == 0); });
    }
};

} // namespace

TEST_F(Kreismodelle, AreFoundByNumberAndMadeOnce) {
    TModellSuche suche(host.Kanzlei());
    Ref<TModellKostKreis> modell;
    // Made in descending order, so that the walk below, which gives 7 before 12, shows that models
    // are sorted by number. After the loop `modell` is number 7.
    for (const std::uint32_t nummer : {12u, 7u}) {
        ASSERT_EQ(suche.CreateModell(modell.Out(), nummer), 0);
    }
    EXPECT_TRUE(modell->IsPlanIst());
    std::uint32_t zeile = 0;
    EXPECT_EQ(modell->GetPlankostenRng(zeile), 2);
    EXPECT_EQ(modell->GetFmtErgZeilen(), 3);

    // The reference still held model 7 before this call. A refused creation has to leave it empty,
    // so that nobody goes on working with the wrong model.
    EXPECT_EQ(suche.CreateModell(modell.Out(), 12), Status::Duplicate);
    EXPECT_FALSE(modell);
    EXPECT_THAT(host.log.Texts(), ElementsAre("Unter der angegebenen Nummer existiert bereits ein Modell."));
    EXPECT_EQ(suche.Get(modell.Out(), 9), Status::NotFound);
    std::vector<std::uint32_t> nummern;
    for (const Ref<TModellKostKreis>& each : Walk<TModellKostKreis>(suche))
        nummern.push_back(each->GetModellNr());
    EXPECT_THAT(nummern, ElementsAre(7, 12));
}

TEST_F(Kreismodelle, GiveANewUnitWhatItAsksFor) {
    // Accounts come along with the rows, without being asked for. The total cost centre 900 is a
    // setting, but it stays 0 as long as the unit has no such cost centre.
    ASSERT_EQ(Kopiere(Ziel(), Quelle(), TBasisKostKreis::KopiereZeilen), 0);
    EXPECT_EQ(Zeilen(Ziel()), 2u);
    EXPECT_EQ(Stellen(Ziel()), 0u);
    EXPECT_EQ(Ziel().GetRecord()->m_ulGesamtKSt, 0u) << "which it doesn't have";
    EXPECT_THAT(Konten(Ziel()), ElementsAre("400: 4400-4499", "500: 4900-4999"));
    // A second copy may add what the first left out. Now that 900 exists in the unit, it also
    // becomes its total.
    ASSERT_EQ(Kopiere(Ziel(), Quelle(), TBasisKostKreis::KopiereStellen), 0);
    EXPECT_EQ(Stellen(Ziel()), 2u);
    EXPECT_EQ(Ziel().GetRecord()->m_ulGesamtKSt, 900u);
    EXPECT_THAT(host.log.Texts(), IsEmpty());
}

// What "create" gave the unit makes room for the model's, although its rows come first.
TEST_F(Kreismodelle, ReplaceTheReportsThatANewUnitBeginsWith) {
    // Both units get the same standard reports, so report 1 exists on either side and the copy has
    // to deal with the clash.
    for (const std::int32_t kreis : {0, 1})
        ASSERT_EQ(TKostAuswertungen(host.Kreis(kreis)).CreateStandard(), 0);
    Ref<TKostAuswertung> auswertung;
    ASSERT_EQ(TKostAuswertungen(Quelle()).Get(1, auswertung.Out()), 0);
    // Renamed in the source alone: the name tells afterwards whose report 1 the target has.
    ASSERT_EQ(EditObject(*auswertung, [&] { auswertung->SetBezeichnung("Betriebsergebnis"); }), 0);
    ASSERT_EQ(Kopiere(Ziel(), Quelle(), TBasisKostKreis::KopiereAlles), 0);
    ASSERT_EQ(TKostAuswertungen(Ziel()).Get(1, auswertung.Out()), 0);
    EXPECT_EQ(auswertung->GetBezeichnung(), "Betriebsergebnis");
    EXPECT_THAT(host.log.Texts(), IsEmpty());
}

// A step that fails takes back those before it, and the settings.
TEST_F(Kreismodelle, GiveAllOrNothing) {
    // The last argument puts this row into KOST 2. Number 100 isn't used in KOST 1, so it is no
    // clash of numbers: a row of its own is enough to make the copying of rows fail.
    Neu(100, "Eigenes", TKostZeile::Kostenart, 1);
    (void)Quelle().SetNoemptyLines(true);
    EXPECT_EQ(Kopiere(Ziel(), Quelle(), TBasisKostKreis::KopiereAlles), Status::Failed);
    EXPECT_THAT(host.log.Texts(), Contains("Der Kostkreis konnte nicht vollständig kopiert werden!"));
    // The general message is somewhere in the log, and the step that failed is named last.
    EXPECT_EQ(host.log.Texts().back(), "Fehler beim Kopieren der Zeilen!");
    // The source has this setting switched on, so false means that the settings were taken back
    // too.
    EXPECT_FALSE(Ziel().IsNoemptyLines());
    EXPECT_EQ(Stellen(Ziel()), 0u);
}

TEST_F(Kreismodelle, GiveNothingToWhomHasNoLockOrStops) {
    // Called directly and not through Gesperrt, so there is no lock. Even a copy of the mere
    // settings is refused then.
    EXPECT_EQ(Ziel().CopyData(Quelle(), 0), Status::Failed);
    // Stopped on the way, the copy answers Stopped and not Failed, and again leaves no cost
    // centres behind.
    host.progress.StopAt(40);
    EXPECT_EQ(Kopiere(Ziel(), Quelle(), TBasisKostKreis::KopiereAlles), Status::Stopped);
    EXPECT_EQ(Stellen(Ziel()), 0u);
}

TEST_F(Kreismodelle, AddTheirSettingsToThoseOfTheUnit) {
    ASSERT_EQ(Gesperrt(Quelle(),
                       [](TBasisKostKreis& kreis) {
                           (void)kreis.SetNoemptyLines(true);
                           (void)kreis.SetPlankostenRng(1, 400);
                           // Zero is a value like others here and must arrive as 0, not be passed
                           // over as if nothing had been set.
                           kreis.SetFmtErgZeilen(0);
                           return kreis.SetSchwellenAW(5, 10, 0);
                       }),
              0);
    // Set in the target alone. It has to survive the copy, since switches of the model are added
    // and don't replace those of the unit.
    ASSERT_EQ(Gesperrt(Ziel(), [](TBasisKostKreis& kreis) { return kreis.SetPersNr(true); }), 0);
    ASSERT_EQ(Kopiere(Ziel(), Quelle(), 0), 0);
    EXPECT_TRUE(Ziel().IsNoemptyLines() && Ziel().IsPersNr());
    EXPECT_EQ(Ziel().GetFmtErgZeilen(), 0);
    double erste = 0, zweite = 0, betrag = 0;
    Ziel().GetSchwellenAW(erste, zweite, betrag);
    // The extra parentheses are needed: the preprocessor doesn't see braces as a group and would
    // split the macro's arguments at the commas.
    EXPECT_THAT((std::vector{erste, zweite, betrag}), ElementsAre(5, 10, 0));
    std::uint32_t zeile = 0;
    // The source has kind 1 with row 400. No rows were copied, so the target can't refer to row
    // 400 and has 2 instead.
    EXPECT_EQ(Ziel().GetPlankostenRng(zeile), 2) << "without the row";
}

// Its client has one cost centre, and nothing to allocate. A model keeps them for others.
TEST_F(Kreismodelle, GiveACompactProjectItsRowsOnly) {
    // A third row, which the models below receive but the compact project doesn't: of 3 rows and 2
    // cost centres, 2 rows and no cost centres arrive.
    Neu<TKostUmlage>(900, "Umlage", TKostZeile::Umlage);
    const Ref<TModellKostKreis> modell = NeuesModell(host), zweites = NeuesModell(host, 8);
    // Filled before the project becomes compact, so the model surely has everything that the later
    // copies could take.
    ASSERT_EQ(Kopiere(*modell, Quelle(), TBasisKostKreis::KopiereAlles), 0);
    ASSERT_EQ(host.Project().SetCompactModus(true), 0);
    ASSERT_EQ(Kopiere(Ziel(), *modell, TBasisKostKreis::KopiereAlles), 0);
    EXPECT_THAT((std::vector{Zeilen(Ziel()), Stellen(Ziel())}), ElementsAre(2, 0));
    // Aligning with all flags mustn't bring in by the back door what the copy left out.
    EXPECT_EQ(GleicheAb(Ziel(), *modell, Abgleich::Alles), 0);
    EXPECT_THAT((std::vector{Zeilen(Ziel()), Stellen(Ziel())}), ElementsAre(2, 0));
    // The project is still compact, but here the target is a model, so it gets all 3 rows and both
    // cost centres.
    ASSERT_EQ(Kopiere(*zweites, *modell, TBasisKostKreis::KopiereAlles), 0);
    EXPECT_THAT((std::vector{Zeilen(*zweites), Stellen(*zweites)}), ElementsAre(3, 2));
}

TEST_F(Kreismodelle, AreNeitherCopiedNorAlignedWhereTheyAreShared) {
    const Ref<TModellKostKreis> modell = NeuesModell(host);
    ASSERT_EQ(Kopiere(*modell, Quelle(), TBasisKostKreis::KopiereAlles), 0);
    // Rows, reports and distributions are now shared with the model, while cost centres remain the
    // unit's own. That is why the copy below still brings 2 of them.
    Folge(Ziel(), *modell, StammZeilen | StammAuswertungen | StammVerteilungen);
    ASSERT_EQ(Kopiere(Ziel(), *modell, TBasisKostKreis::KopiereAlles), 0);
    EXPECT_EQ(Stellen(Ziel()), 2u);
    EXPECT_EQ(Zeilen(*modell), 2u);
    // Row 600 is new in KOST 1. If the alignment wrote to the shared rows, it would land in the
    // model, whose count would then be 3.
    Neu(600, "Neu", TKostZeile::Kostenart, 0);
    EXPECT_EQ(GleicheAb(Ziel(), Quelle(), Abgleich::Alles), 0);
    EXPECT_EQ(Zeilen(*modell), 2u);
    EXPECT_THAT(host.log.Texts(Severity::Info), Contains(Mit("gehören zum Modell 7")));
}

// Of what only the unit has, nothing is lost.
TEST_F(Kreismodelle, AreWhatUnitsAreAlignedWith) {
    ASSERT_EQ(Kopiere(Ziel(), Quelle(), TBasisKostKreis::KopiereAlles), 0);
    // Right after a copy there is no difference to report, so messages further down come from the
    // changes made in between.
    EXPECT_EQ(GleicheAb(Ziel(), Quelle(), 0), 0);
    EXPECT_THAT(host.log.Texts(), IsEmpty());

    // Three kinds of difference follow: a row renamed in the source, one that only the source has
    // (510), and one that only the target has (4985) with accounts out of the range of row 500.
    Aendere(Zeile(400), [](TKostArt& art) { art.SetBezeichnung("Umsatz"); });
    Neu(510, "Energie");
    Neu(4985, "Eigene", TKostZeile::Kostenart, 1);
    ASSERT_EQ(TKontenbereiche(Ziel()).DeleteBereichePerNummer(500), 0);
    Konten(Ziel(), 4985, 4985, 4989);
    // The check names row 510 but doesn't add it: the target keeps 400, 500 and 4985.
    EXPECT_EQ(GleicheAb(Ziel(), Quelle(), 0), 0);
    EXPECT_THAT(host.log.Texts(), Contains("Die Zeile 510, Energie existiert nicht im Kostkreis."));
    EXPECT_EQ(Zeilen(Ziel()), 3u);
    EXPECT_EQ(GleicheAb(Ziel(), Quelle(), Abgleich::Alles), 0);
    EXPECT_EQ(Zeilen(Ziel()), 4u);
    EXPECT_EQ(Ziel().GetZeilenBezeichnung(400, false, -1), "Umsatz");
    // Row 500 gets back 4900-4999 except for what row 4985 holds. Taking out 4985-4989 leaves
    // 4900-4984 and 4990-4999, so there are four ranges. Row 510 has no accounts and isn't listed.
    EXPECT_THAT(Konten(Ziel()),
                ElementsAre("400: 4400-4499", "500: 4900-4984", "4985: 4985-4989", "500: 4990-4999"));

    // One has the fine control: then accounts are left alone, and the rest is aligned.
    (void)Quelle().SetKontozuordnungFeinsteuerung(true);
    Aendere(Zeile(400), [](TKostArt& art) { art.SetBezeichnung("Erlöse"); });
    // This range must not reach the target, which keeps its four, while the new name of row 400
    // does.
    Konten(Quelle(), 400, 4500, 4599);
    EXPECT_EQ(GleicheAb(Ziel(), Quelle(), Abgleich::Alles), 0);
    EXPECT_THAT(host.log.Texts(), Contains(Mit("Ein Abgleich der Kontensteuerung ist nicht möglich.")));
    EXPECT_EQ(Ziel().GetZeilenBezeichnung(400, false, -1), "Erlöse");
    EXPECT_EQ(Konten(Ziel()).size(), 4u);
}

TEST_F(Kreismodelle, MayBeEvaluationSchemes) {
    Bwa bwa;
    bwa.Konten(1010, "Umsatzerlöse", {{8000, 8999, {}}}).umkehr = true;
    // The accounts 8500-8510 already lie within 8000-8999 of row 1010. They aren't given to a
    // second row, and a message names them.
    bwa.Konten(1060, "Material", {{3000, 3999, {}}, {8500, 8510, {}}});
    bwa.Ergebnis(1080, "Rohertrag", bwaRechenOp::Differenz, {{1010, 1060, {}}});
    ASSERT_EQ(Gesperrt(Ziel(), [&](TBasisKostKreis& kreis) { return kreis.CopyData(bwa); }), 0);
    EXPECT_EQ(Zeilen(Ziel()), 3u);
    EXPECT_THAT(Konten(Ziel()), ElementsAre("1060: 3000-3999", "1010: 8000-8999"));
    EXPECT_THAT(host.log.Texts(), Contains(Mit("8500")));

    // The unit's own row 2000 takes 3500-3599 from the middle of what the scheme has for 1060,
    // whose range was deleted first.
    Neu(2000, "Eigene", TKostZeile::Kostenart, 1);
    ASSERT_EQ(TKontenbereiche(Ziel()).DeleteBereichePerNummer(1060), 0);
    Konten(Ziel(), 2000, 3500, 3599);
    const auto gleicheAb = [&](bool nurPruefen) {
        // Unlike in GleicheAb, flags and checking are separate here: the flags stay 0 and the
        // accounts are aligned all the same once `nurPruefen` is false.
        return Gesperrt(Ziel(), [&](TBasisKostKreis& kreis) { return kreis.UpdateData(bwa, 0, nurPruefen); });
    };
    EXPECT_EQ(gleicheAb(true), 0);
    EXPECT_THAT(Konten(Ziel()), ElementsAre("2000: 3500-3599", "1010: 8000-8999"));
    EXPECT_EQ(gleicheAb(false), 0);
    // Row 1060 is to have 3000-3999. Without 3500-3599, which row 2000 keeps, that makes 3000-3499
    // and 3600-3999.
    EXPECT_THAT(Konten(Ziel()),
                ElementsAre("1060: 3000-3499", "2000: 3500-3599", "1060: 3600-3999", "1010: 8000-8999"));
}

TEST_F(Kreismodelle, AreNamedByTheirUnits) {
    const Ref<TModellKostKreis> modell = NeuesModell(host);
    (void)modell->SetName("Handwerk");
    EXPECT_EQ(Ziel().GetModellNr(), 0u);
    EXPECT_EQ(Ziel().SetModell(*modell->GetRecord()), 0);
    // Setting the same model again is answered as a failure, and the model set first stays.
    EXPECT_EQ(Ziel().SetModell(*modell->GetRecord()), Status::Failed);
    EXPECT_EQ(Ziel().GetModellNr(), 7u);
    EXPECT_EQ(Ziel().GetModellBez(), "Handwerk");
    EXPECT_EQ(Ziel().SetBasisModell(true, 3), 0);
    EXPECT_EQ(Ziel().SetBasisModell(true, 3), Status::Failed);
    bool schema = false;
    std::uint32_t version = 0;
    EXPECT_EQ(Ziel().GetBasisModell(schema, version), 0);
    EXPECT_TRUE(schema && version == 3);
    // The version is the same as before, but the change from scheme to cost accounting makes it a
    // new value, so it is accepted.
    EXPECT_EQ(Ziel().SetBasisModell(false, 3), 0);
    EXPECT_EQ(Ziel().GetRecord()->m_strBasisModell, "Basis:Kost");
}

// Also what copies for new units leave out, because it is a client's own business: here it is his.
TEST_F(Kreismodelle, LeaveAUnitAllThatItShared) {
    const Ref<TModellKostKreis> modell = NeuesModell(host);
    ASSERT_EQ(TKostAuswertungen(Quelle()).CreateStandard(), 0);
    ASSERT_EQ(TKostAuswertungen(Ziel()).CreateStandard(), 0);
    ASSERT_EQ(Kopiere(*modell, Quelle(), TBasisKostKreis::KopiereAlles), 0);
    // From here on the unit works on the model's records, so the edits below, although made
    // through `kreis`, are made to shared data.
    Folge(Ziel(), *modell);
    TKostKreis& kreis = Ziel();
    Ref<TKostZeile> zeile;
    Ref<TKostStelle> stelle, bereich;
    Ref<TKostAuswertung> auswertung;
    Ref<TKostKategorie> berichte;
    Ref<TKostCategory> region;
    // Has to run again after the unit has left the model, since the objects read before belong to
    // the model's records. The results are combined, so a single failed read is enough to fail the
    // check.
    const auto lies = [&] {
        EXPECT_EQ(kreis.GetZeile(zeile.Out(), 400) | kreis.GetStelle(stelle.Out(), 10) |
                      kreis.GetStelle(bereich.Out(), 900) | TKostAuswertungen(kreis).Get(1, auswertung.Out()),
                  0);
    };
    lies();
    ASSERT_EQ(kreis.GetKostCategoriesMgmt()->GetKostCategories(0)->FindOrAdd(region.Out(), "Nord"), 0);
    kreis.GetKostCategoriesMgmt()->SetTitle(0, "Region");
    ASSERT_EQ(kreis.GetKostCategoriesMgmt()->WriteXmlSettings(), 0);
    ASSERT_EQ(TKostBerichtsKategorien(kreis).CreateBerichtsKategorie(berichte.Out(), "Monatlich"), 0);
    // The first month has 70 and the other eleven are 0.
    const double monate[12] = {70};
    ASSERT_EQ(EditObject(*zeile,
                         [&] {
                             auto& art = static_cast<TKostArt&>(*zeile);
                             (void)art.SetZahlschluessel("Z1");
                             (void)art.SetBankId(3);
                             art.SetStatZeileSaison(5);
                             art.SetLiquidKey(30, monate, 0, 1);
                             (void)art.SetPlanInfo(TKostArt::Detailplan, 500, 0, 0);
                         }),
              0);
    ASSERT_EQ(ChangeRecord(stelle->GetKostenstelle(),
                           [&] {
                               stelle->GetKostenstelle()->m_setAllowedUser = {"Anna"};
                               // The cost centre holds just the number of the category, which has
                               // to lead to the same name after the unit has left.
                               stelle->GetKostenstelle()->m_ulKostCategory[0] = region->GetNummer();
                           }),
              0);
    ASSERT_EQ(
        ChangeRecord(bereich->GetKostenstelle(),
                     [&] { bereich->GetKostenstelle()->m_setChildKST.Append(*stelle->GetKostenstelle()); }),
        0);
    ASSERT_EQ(ChangeRecord(auswertung->GetRecord(), [&] { auswertung->GetRecord()->m_setKategorien = {1}; }),
              0);

    // Turns all that matters into plain texts, so that the states before and after can be compared
    // although the objects behind them are replaced. The user who last changed the row is among
    // them and must stay the same too.
    const auto gezeigt = [&] {
        lies();
        auto& art = static_cast<Kostenart&>(*zeile->GetRecord());
        const Kostenstelle& record = *stelle->GetKostenstelle();
        std::vector<PtString> texte{art.m_strZahlschluessel,
                                    art.m_ulBankId,
                                    art.m_ulStatZeileSaison,
                                    art.m_strChangeUser,
                                    record.m_setAllowedUser.empty() ? PtString()
                                                                    : record.m_setAllowedUser.front(),
                                    kreis.GetKostCategoriesMgmt()->GetTitle(0)};
        PtString name;
        (void)kreis.GetKostCategoriesMgmt()->GetKostCategoryName(0, record.m_ulKostCategory[0], name);
        texte.push_back(name);
        std::uint32_t basis = 0;
        std::int32_t planart = 0;
        (void)static_cast<TKostArt&>(*zeile).GetBaseLineDep(basis, planart);
        texte.push_back(PtString(basis) + "/" + planart);
        texte.push_back(static_cast<TKostArt&>(*zeile).HasLiquidKey(1) ? "Alternative" : "");
        // A member counts with its number only if it lies in the same database object as its area,
        // otherwise as 0. A link that still led to the model would thus show up as a difference.
        for (const Ref<Kostenstelle>& mitglied : bereich->GetKostenstelle()->m_setChildKST)
            texte.push_back(&mitglied->Base() == &bereich->GetKostenstelle()->Base() ? mitglied->m_ulNummer
                                                                                     : 0);
        texte.push_back(auswertung->GetRecord()->m_setKategorien.size());
        TKostBerichtsKategorien kategorien(kreis);
        for (const Ref<TKostKategorie>& each : Walk<TKostKategorie>(kategorien))
            texte.push_back(each->GetBezeichnung());
        for (const PtString& konten : Konten(kreis)) texte.push_back(konten);
        return texte;
    };
    const std::vector<PtString> vorher = gezeigt();
    // Makes sure that the settings had arrived at all. Otherwise two equally empty lists would
    // pass as equal below.
    EXPECT_THAT(vorher, testing::IsSupersetOf({"Z1", "3", "5", "Anna", "Region", "Nord", "Alternative", "10",
                                               "Monatlich", "400: 4400-4499"}));
    EXPECT_EQ(VerlasseModell(kreis), 0);
    EXPECT_FALSE(kreis.IsGlobalStamm(AlleStammdaten));
    // Calling `gezeigt` also reads the objects anew, which the check of `zeile` in the next line
    // relies on.
    EXPECT_EQ(gezeigt(), vorher);
    EXPECT_EQ(&zeile->GetRecord()->Base(), &host.Base());
    EXPECT_EQ(kreis.GetModellNr(), 7u) << "to compare with";
    // There is nothing left to leave, and that has an answer of its own. The number of the model
    // is still there, so it doesn't mean that anything is shared.
    EXPECT_EQ(VerlasseModell(kreis), Status::NotFound);
    EXPECT_THAT(Waisen(host), IsEmpty());
}
