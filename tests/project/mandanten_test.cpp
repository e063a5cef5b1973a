// Questions that concern all clients, where some can't be read.
#include "project/mandanten.h"

#include "damage.h"
#include "modell.h"

#include <gmock/gmock.h>

#include <filesystem>

using testing::ElementsAre;
using testing::HasSubstr;

TEST(Mandanten, WhoCannotBeReadIsNamedAndNotTakenForOneWithoutAPart) {
    KostHost host;
    std::vector<std::string> dateien;
    for (const std::uint32_t nummer : {20, 21, 22})
        dateien.push_back(host.AddMandant(nummer, "Kunde")->GetBase().File().Native());
    host.Close();
    std::filesystem::remove(dateien[0]);
    const DamagedPage seite(dateien[1], "KostKreis");
    host.Reopen();

    std::vector<std::uint32_t> gefragte;
    EXPECT_EQ(FuerAlleMandanten("Vielleicht.",
                                [&](const TMandant& mandant) {
                                    for (const Ref<KostKreis>& kreis : PtAllSet<KostKreis>(mandant.GetBase()))
                                        (void)kreis;
                                    gefragte.push_back(mandant.GetMandantNr());
                                    return Status::Done;
                                }),
              Status::Storage);
    EXPECT_THAT(gefragte, ElementsAre(10010, 21, 22));
    for (const std::uint32_t nummer : {10010, 20, 21, 22})
        EXPECT_EQ(host.Manager().FindOpen(nummer) != nullptr, nummer == 10010)
            << nummer << " is as it was before";
    const auto gemeldet = [&] { return testing::PrintToString(host.log.Texts()); };
    EXPECT_THAT(gemeldet(), HasSubstr("Mandant 20 kann nicht gelesen werden. Vielleicht."));
    EXPECT_THAT(gemeldet(), HasSubstr("Mandant 21 kann nicht gelesen werden. Vielleicht."));

    // Nobody knows whether they share the model, or consolidate this client.
    const auto modell = NeuesModell(host);
    EXPECT_NE(modell->DeleteDBObj(0), 0);
    EXPECT_THAT(gemeldet(), HasSubstr("Mandant 20 kann nicht gelesen werden. Vielleicht teilt"));
    EXPECT_NE(host.Project().ExchangeKostKreis(), 0);
    EXPECT_THAT(gemeldet(), HasSubstr("Vielleicht konsolidiert er diesen."));
    EXPECT_EQ(host.Project().DeleteKostKreis(0, 0), 0) << "readers are only named";
}

TEST(Mandanten, WhoIsClosedGivesBackHisLocksAndHisDatabase) {
    KostHost host;
    host.AddMandant(20, "Kunde");
    PtObjectId record;
    std::string datei;
    {
        Ref<TMandant> mandant;
        Ref<TKostProjectImp> projekt;
        ASSERT_EQ(OeffneProjekt(20, mandant, projekt), 0);
        ASSERT_TRUE(projekt->GetKostKreis(0));
        ASSERT_EQ(projekt->LockProject(1), 0);
        record = projekt->GetRecord()->Id();
        datei = mandant->GetBase().File().Native();
    }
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
