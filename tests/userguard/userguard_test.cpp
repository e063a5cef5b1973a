#include "userguard/userguard.h"

#include "utilbox/filesystemtool.h"
#include "utilbox/logsink.h"
#include "utilbox/temporaryfolder.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

// Rights do not depend on a database, so any object does for one.
const int anything = 0;
const PtBase& base = reinterpret_cast<const PtBase&>(anything);

TEST(UserGuard, NoAnswerMeansNo) {
    const LogRecorder log;
    EXPECT_EQ(QrvAskUserName(base), "");
    EXPECT_EQ(log.Texts().size(), 1u) << "it tells a host that forgot its users";
    EXPECT_FALSE(QrvGetMandantRight(base, 1001, "Controlling"));
    EXPECT_FALSE(GetRight({"Anna"}, "KOST"));
    EXPECT_EQ(GetUser(base, "Anna"), nullptr);
    EXPECT_THAT(GetAllUsers(base), ElementsAre());

    UserRecorder users;
    users.Grant("", "*");
    EXPECT_FALSE(QrvGetMandantRight(base, 1001, "Controlling")) << "nobody is logged in";
}

TEST(UserGuard, RightsAreAskedOfTheCurrentUserAndOfOthers) {
    UserRecorder users;
    users.Grant("Örs", "*");
    users.Grant("Zoe", "KOST");
    users.Grant("Anna", "Controlling/Planung");
    users.LogIn("ANNA");
    EXPECT_THAT(GetAllUsers(base), ElementsAre("Anna", "Örs", "Zoe"));

    EXPECT_EQ(QrvAskUserName(base), "ANNA");
    EXPECT_TRUE(QrvGetAttributRight(base, "planung", "Controlling"));
    EXPECT_FALSE(QrvGetAttributRight(base, "Planung | Alternativpläne anzeigen", "Controlling"));
    EXPECT_FALSE(QrvGetMandantRight(base, 1001, "Controlling")) << "a single right is not the module";
    EXPECT_FALSE(QrvGetProjektRight(base, "FIBU"));

    const User* zoe = GetUser(base, "zoe");
    const User* oers = GetUser(base, "örs");
    ASSERT_TRUE(zoe && oers);
    EXPECT_TRUE(GetRight(*zoe, "KOST"));
    EXPECT_FALSE(GetRight(*zoe, "KOST", "Berechtigung für alle Kostenstellen"));
    EXPECT_TRUE(GetRight(*oers, "KOST", "Berechtigung für alle Kostenstellen"));
    EXPECT_EQ(GetUser(base, "Otto"), nullptr);

    using Question = UserRecorder::Question;
    EXPECT_EQ(users.Asked()[2], (Question{"ANNA", {"Controlling", "", 1001}}));
    EXPECT_EQ(users.Asked()[4], (Question{"Zoe", {"KOST"}}));
}

TEST(UserGuard, ANewInstallationBelongsToWhoMadeIt) {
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
    EXPECT_EQ(RightsFile::Create(temporary.Folder()), Status::Done);
    EXPECT_FALSE(QrvGetMandantRight(base, 1001, "Controlling"));
    EXPECT_TRUE(QrvGetProjektRight(base, "FIBU"));
}

} // namespace
