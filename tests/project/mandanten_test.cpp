// Questions that concern all clients, where some can't be read.
#include "project/mandanten.h"

#include "costcentres/stellenverwaltung.h"
#include "damage.h"
#include "liquidity/liquiditaetszeilen.h"
#include "modell.h"
#include "project/geteilt.h"
#include "rows/kostart.h"
#include "rows/zeilenverwaltung.h"

#include <gmock/gmock.h>

#include <filesystem>

using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::Property;

namespace {

// A client with a model that has row 4000. The database of client 20 is gone: he may share it or not.
struct Modellnutzer {
    KostHost host;
    Ref<TModellKostKreis> modell;
    Ref<TKostZeile> zeile;

    // The steps have a fixed order. The path of the database can only be asked for while client 20
    // is still open, and the file goes only after Close. The unit follows the new model before the
    // row is created, so row 4000 is made in the model although it is asked for through the unit.
    Modellnutzer() {
        const std::string datei = host.AddMandant(20, "Kunde")->GetBase().File().Native();
        host.Close();
        std::filesystem::remove(datei);
        host.Reopen();
        modell = NeuesModell(host);
        Folge(host.Kreis(), *modell);
        EXPECT_EQ(host.Kreis().GetZeilenVerwaltung()->CreateZeile(zeile.Out(), 4000, TKostZeile::Kostenart),
                  0);
    }
};

} // namespace

TEST(Mandanten, WhoCannotBeReadIsNamedAndNotTakenForOneWithoutAPart) {
    KostHost host;
    std::vector<std::string> dateien;
    for (const std::uint32_t nummer : {20, 21, 22})
        dateien.push_back(host.AddMandant(nummer, "Kunde")->GetBase().File().Native());
    host.Close();
    std::filesystem::remove(dateien[0]);
    // Client 20 has lost its whole file, client 21 keeps a file in which the page of its units is
    // damaged, and client 22 is sound. So one fails on opening and one only on reading.
    const DamagedPage seite(dateien[1], "KostKreis");
    host.Reopen();

    std::vector<std::uint32_t> gefragte;
    EXPECT_EQ(FuerAlleMandanten("Vielleicht.",
                                [&](const TMandant& mandant) {
                                    // Walking over the units is what meets the damaged page of
                                    // client 21. Without this loop nothing would be read and 21
                                    // would pass for sound.
                                    for (const Ref<KostKreis>& kreis : PtAllSet<KostKreis>(mandant.GetBase()))
                                        (void)kreis;
                                    // Reached for 21 as well, since the loop above just ends
                                    // early. The callback reports Done all the same, and yet the
                                    // whole question ends with Storage.
                                    gefragte.push_back(mandant.GetMandantNr());
                                    return Status::Done;
                                }),
              Status::Storage);
    // Client 20 is missing here because the callback never ran for it: its database couldn't be
    // opened. The loss of one doesn't end the round for those behind it.
    EXPECT_THAT(gefragte, ElementsAre(10010, 21, 22));
    // Only 10010 was open before the question. The others were opened for it at most, and have to
    // be closed again afterwards, whether they could be read or not.
    for (const std::uint32_t nummer : {10010, 20, 21, 22})
        EXPECT_EQ(host.Manager().FindOpen(nummer) != nullptr, nummer == 10010)
            << nummer << " is as it was before";
    // A lambda rather than a value, so that each check reads the log as it is by then, with the
    // messages of the later calls.
    const auto gemeldet = [&] { return testing::PrintToString(host.log.Texts()); };
    EXPECT_THAT(gemeldet(), HasSubstr("Mandant 20 kann nicht gelesen werden. Vielleicht."));
    EXPECT_THAT(gemeldet(), HasSubstr("Mandant 21 kann nicht gelesen werden. Vielleicht."));

    // Nobody knows whether they share the model, or consolidate this client.
    const auto modell = NeuesModell(host);
    // Deleting the model and exchanging the units are refused on the mere possibility that client
    // 20 is affected, while deleting a unit goes through.
    EXPECT_NE(modell->DeleteDBObj(0), 0);
    EXPECT_THAT(gemeldet(), HasSubstr("Mandant 20 kann nicht gelesen werden. Vielleicht teilt"));
    EXPECT_NE(host.Project().ExchangeKostKreis(), 0);
    EXPECT_THAT(gemeldet(), HasSubstr("Vielleicht konsolidiert er diesen."));
    EXPECT_EQ(host.Project().DeleteKostKreis(0, 0), 0) << "readers are only named";
}

// Only who shares the model for certain keeps others from changing it.
TEST(Mandanten, WhoCannotBeReadKeepsNobodyFromHisWork) {
    Modellnutzer nutzer;
    KostHost& host = nutzer.host;
    const Ref<TKostZeile>& zeile = nutzer.zeile;
    ASSERT_EQ(EditObject(*zeile, [] {}), 0);
    // Each call is one complete edit of the same row in the model, so the return value tells
    // whether the model may be changed at this moment.
    const auto planeInDollar = [&](bool an) {
        return EditObject(*zeile, [&] { zeile.As<TKostArt>()->SetPlaneingabeWaehrung(an); });
    };
    // Only the first unit follows the model so far. Client 20 might share it, but that is no
    // certainty, so the edit goes through and leaves a message.
    EXPECT_EQ(planeInDollar(true), 0);
    EXPECT_THAT(host.log.Texts().back().Utf8(), HasSubstr("Mandant 20 kann nicht gelesen werden."));
    // From here on two units share the model for certain, even though both belong to the same
    // client, and the same edit is refused.
    Folge(host.Kreis(1), *nutzer.modell);
    EXPECT_EQ(planeInDollar(false), WirdGeteilt);
    // Units are counted from 0 in the code and from 1 in the message, so Kreis(1) is KOST 2.
    EXPECT_THAT(host.log.Texts().back().Utf8(),
                HasSubstr("wird geteilt (Mandant 10010, KOST 1; Mandant 10010, KOST 2)"));

    // Who works for one client hears of no other.
    host.users.LogIn("Jens");
    host.users.Grant("Jens/20", "*");
    // The log already holds messages with 10010 from the edit before. The count marks where the
    // new ones begin, so that only these are searched.
    const std::size_t bisher = host.log.Texts().size();
    EXPECT_EQ(planeInDollar(false), WirdGeteilt);
    const std::vector<PtString> texte = host.log.Texts();
    EXPECT_THAT(std::vector(texte.begin() + static_cast<std::ptrdiff_t>(bisher), texte.end()),
                Each(Property(&PtString::Utf8, Not(HasSubstr("10010")))));
}

// A firm has thousands, so that takes a while.
TEST(Mandanten, AreAskedOnceAndBeforeOthersHaveToWait) {
    Modellnutzer nutzer;
    KostHost& host = nutzer.host;
    Ref<TKostStelle> stelle;
    Ref<TObject> posten;
    // Only the first month gets 60, the other eleven are zero.
    const double spaeter[12] = {60};
    ASSERT_EQ(
        EditObject(*nutzer.zeile, [&] { nutzer.zeile.As<TKostArt>()->SetLiquidKey(40, spaeter, 0, 1); }), 0);
    ASSERT_EQ(host.Kreis().GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), 10), 0);
    ASSERT_EQ(EditObject(*stelle, [] {}), 0);
    TKostLiqZeilen zahlungen(host.Kreis(), TKostLiqSonst::Zahlung);
    ASSERT_EQ(zahlungen.CreateLiqZeile(posten.Out(), "Pacht"), 0);
    // The second unit follows last. Had it shared the model earlier, the edits above would have
    // been refused with WirdGeteilt.
    Folge(host.Kreis(1), *nutzer.modell);

    // Listens to the log and notes, at the moment when client 20 is reported as unreadable,
    // whether the client's or the firm's database was inside a unit. The length of the list tells
    // how often the clients were asked.
    struct Zeuge : LogSink {
        const std::function<bool()> muessenWarten;
        std::vector<bool> fragen; // with whether others had to wait
        explicit Zeuge(std::function<bool()> warten)
            : muessenWarten(std::move(warten)) {}
        void Line(const LogEntry& entry) override {
            if (entry.text.Contains("Mandant 20 kann nicht gelesen")) fragen.push_back(muessenWarten());
        }
        void Show() override {}
    } zeuge([&] { return host.Base().InUnit() || host.Kanzlei().InUnit(); });
    // The exchange empties the list as it is read, so each check counts only the questions of the
    // call just before it.
    const auto fragen = [&] { return std::exchange(zeuge.fragen, {}); };
    EXPECT_EQ(EditObject(*stelle, [&] { stelle->SetBereich(true); }), WirdGeteilt);
    // One element means asked once, and false means that neither database was in a unit then.
    EXPECT_THAT(fragen(), ElementsAre(false));
    EXPECT_EQ(zahlungen.DeleteLiqZeile(*posten.As<TKostLiqSonst>()), WirdGeteilt);
    EXPECT_THAT(fragen(), ElementsAre(false));
    EXPECT_EQ(host.Project().CreateSimulation({}, 1, {.von = 0}), 0);
    EXPECT_EQ(fragen().size(), 1u) << "for both units";
}

TEST(Mandanten, WhoShareAModelAreNamedUpToTen) {
    std::vector<PtString> viele;
    // Twelve names are two more than are written out, so the last case ends in "und 2 weitere".
    for (std::int32_t nummer = 1; nummer <= 12; ++nummer) viele.push_back("M" + PtString(nummer));
    // An empty name is counted but not shown: of "", "M2" and "" one is named and two are added as
    // a number. If no name is left, the number stands alone.
    for (const auto& [namen, text] : std::initializer_list<std::pair<std::vector<PtString>, const char*>>{
             {{"M1", "M2"}, "M1; M2"},
             {{"", "M2", ""}, "M2 und 2 weitere"}, // whose clients the user doesn't work with
             {{"", ""}, "2 weitere"},
             {viele, "M1; M2; M3; M4; M5; M6; M7; M8; M9; M10 und 2 weitere"}})
        EXPECT_EQ(NenneTeilhaber(namen), PtString(text));
}

TEST(Mandanten, WhoIsClosedGivesBackHisLocksAndHisDatabase) {
    KostHost host;
    host.AddMandant(20, "Kunde");
    PtObjectId record;
    std::string datei;
    {
        // Both references end with this block. What is still locked after it is held by the
        // manager's open client and not by the test.
        Ref<TMandant> mandant;
        Ref<TKostProjectImp> projekt;
        ASSERT_EQ(OeffneProjekt(20, mandant, projekt), 0);
        ASSERT_TRUE(projekt->GetKostKreis(0));
        ASSERT_EQ(projekt->LockProject(1), 0);
        record = projekt->GetRecord()->Id();
        datei = mandant->GetBase().File().Native();
    }
    // Tries the lock through a LockFile of its own, as another workstation would, and opens it
    // anew for each question.
    const auto isFree = [&] {
        std::unique_ptr<LockFile> anderer;
        EXPECT_EQ(LockFile::Open(datei, anderer), 0);
        return anderer->Lock(record.id, LockMode::Exclusive).Ok();
    };
    EXPECT_FALSE(isFree());
    host.Manager().CloseMandant(20);
    EXPECT_TRUE(isFree());
    EXPECT_FALSE(PtBase::IsNumberOpen(record.base));
}
