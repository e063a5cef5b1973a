/*
 * Asks about users and rights and checks the answers that come from whatever source is alive in
 * the test: none, a UserRecorder filled by Grant and LogIn, or a RightsFile in a temporary folder.
 * The Qrv functions ask for the user who is logged in, GetRight for a named one. No source, no
 * login and no file mean no right. The client set in the database counts as well, since a grant
 * can hold for one client.
 */
#include "userguard/userguard.h"

#include "database.h"

#include "utilbox/filesystemtool.h"
#include "utilbox/logsink.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

class UserGuardTest : public Database {
protected:
    const PtBase& base = *m_base;
};

TEST_F(UserGuardTest, NoAnswerMeansNo) {
    const LogRecorder log;
    EXPECT_EQ(QrvAskUserName(base), "");
    EXPECT_EQ(log.Texts().size(), 1u) << "it tells a host that forgot its users";
    EXPECT_FALSE(QrvGetMandantRight(base, 1001, "Controlling"));
    EXPECT_FALSE(GetRight(base, {"Anna"}, "KOST"));
    EXPECT_EQ(GetUser(base, "Anna"), nullptr);
    EXPECT_THAT(GetAllUsers(base), ElementsAre());

    UserRecorder users;
    // The name of nobody is empty too, so this grant would match if just the names were compared.
    users.Grant("", "*");
    EXPECT_FALSE(QrvGetMandantRight(base, 1001, "Controlling")) << "nobody is logged in";
}

TEST_F(UserGuardTest, RightsAreAskedOfTheCurrentUserAndOfOthers) {
    UserRecorder users;
    users.Grant("Örs", "*");
    users.Grant("Zoe", "KOST");
    users.Grant("Anna", "Controlling/Planung");
    users.LogIn("ANNA");
    // Granted in another order and sorted here by letter; by bytes, Ö would come after Z.
    EXPECT_THAT(GetAllUsers(base), ElementsAre("Anna", "Örs", "Zoe"));

    EXPECT_EQ(QrvAskUserName(base), "ANNA");
    EXPECT_TRUE(QrvGetAttributRight(base, "planung", "Controlling"));
    EXPECT_FALSE(QrvGetAttributRight(base, "Planung | Alternativpläne anzeigen", "Controlling"));
    EXPECT_FALSE(QrvGetMandantRight(base, 1001, "Controlling")) << "a single right is not the module";
    EXPECT_FALSE(QrvGetProjektRight(base, "FIBU"));

    const User* zoe = GetUser(base, "zoe");
    const User* oers = GetUser(base, "örs");
    ASSERT_TRUE(zoe && oers);
    EXPECT_TRUE(GetRight(base, *zoe, "KOST"));
    EXPECT_FALSE(GetRight(base, *zoe, "KOST", "Berechtigung für alle Kostenstellen"));
    EXPECT_TRUE(GetRight(base, *oers, "KOST", "Berechtigung für alle Kostenstellen"));
    EXPECT_EQ(GetUser(base, "Otto"), nullptr);

    using Question = UserRecorder::Question;
    // Questions about rights are counted from 0; looking up names adds none. Number 2 carries the
    // login as typed, number 4 the spelling of the grant, though zoe was looked up.
    EXPECT_EQ(users.Asked()[2], (Question{"ANNA", {"Controlling", "", 1001}}));
    EXPECT_EQ(users.Asked()[4], (Question{"Zoe", {"KOST"}}));
}

TEST_F(UserGuardTest, RightsMayBeThoseForOneClient) {
    UserRecorder users;
    users.Grant("Anna", "KOST");
    // The number behind the slash limits a grant to that client and is not part of the user's
    // name. FIRM/Uwe has no number there, so the whole is the name.
    users.Grant("Anna/20", "Controlling");
    users.Grant("Anna/20", "Controlling/Planung");
    users.Grant("Kim/21", "*");
    users.Grant("FIRM/Uwe", "*");
    EXPECT_THAT(GetAllUsers(base), ElementsAre("Anna", "FIRM/Uwe", "Kim"));

    users.LogIn("Anna");
    const auto mayPlan = [&](std::uint32_t client) {
        m_base->SetMandant(client);
        EXPECT_TRUE(GetRight(base, {"Anna"}, "KOST")) << "which counts for all";
        EXPECT_EQ(QrvGetProjektRight(base, "Controlling"), client == 20) << client;
        EXPECT_EQ(QrvGetMandantRight(base, client, "Controlling"), client == 20) << client;
        EXPECT_EQ(GetRight(base, {"Kim"}, "FIBU", "Planung"), client == 21) << client;
        return QrvGetAttributRight(base, "Planung", "Controlling");
    };
    EXPECT_TRUE(mayPlan(20));
    // 2 and 200 share digits with 20, which must match as a whole; 21 is the client of Kim.
    for (const std::uint32_t other : {0, 2, 21, 200}) EXPECT_FALSE(mayPlan(other)) << other;
}

TEST_F(UserGuardTest, ANewInstallationBelongsToWhoMadeIt) {
    const TemporaryFolder temporary;
    RightsFile rights(temporary.Folder());
    EXPECT_FALSE(QrvGetMandantRight(base, 1001, "Controlling")) << "a lost file gives no rights";

    EXPECT_EQ(RightsFile::Create(temporary.Folder()), Status::Done);
    const PtString user = QrvAskUserName(base);
    EXPECT_THAT(GetAllUsers(base), ElementsAre(user));
    EXPECT_TRUE(QrvGetMandantRight(base, 1001, "Controlling"));

    const std::string text = "[" + user.Utf8() + "]\nControlling=0\nFIBU=1\n";
    EXPECT_EQ(TFileSystemTool::WriteBytes(temporary.Folder() / "rechte.ini", {text.data(), text.size()}),
              Status::Done);
    // Create keeps a file that is there and still reports Done; had it written a new one,
    // Controlling would be granted again.
    EXPECT_EQ(RightsFile::Create(temporary.Folder()), Status::Done);
    EXPECT_FALSE(QrvGetMandantRight(base, 1001, "Controlling"));
    EXPECT_TRUE(QrvGetProjektRight(base, "FIBU"));
}

} // namespace
