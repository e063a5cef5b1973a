#include "userguard/userguard.h"

#include "utilbox/filesystemtool.h"
#include "utilbox/messagequeue.h"

#include <algorithm>
#include <pwd.h>
#include <unistd.h>

inline namespace zerna {

template<> Port<UserGuard>* Port<UserGuard>::s_newest = nullptr;

namespace {

class Nobody : public UserGuard {
public:
    Nobody() {
        GetMessageQueue().Error() << "Der Host hat keinen UserGuard gemacht, also hat niemand Rechte.";
    }

private:
    PtString CurrentUser() override { return {}; }
    std::vector<PtString> Users() override { return {}; }
    bool HasRight(const PtString&, const Right&) override { return false; }
};

PtString SystemUser() {
    const passwd* user = getpwuid(getuid());
    return user ? user->pw_name : "";
}

// The same modules and rights for every client.
bool Grants(const IniText& rights, const PtString& user, const Right& right) {
    const PtString key = right.attribut.IsEmpty() ? right.modul : right.modul + "/" + right.attribut;
    return rights.Find(user, key) == "1" || rights.Find(user, "*") == "1";
}

bool CurrentUserHas(const Right& right) {
    const PtString user = UserGuard::Current().CurrentUser();
    return !user.IsEmpty() && UserGuard::Current().HasRight(user, right);
}

} // namespace

UserGuard& UserGuard::Current() {
    return CurrentOr<Nobody>();
}

const User* UserGuard::Find(const PtString& name) {
    for (const PtString& user : Users())
        if (user.Compare(name, -1, TextMode::IgnoreCase) == 0)
            return &m_lent.try_emplace(user, User{user}).first->second;
    return nullptr;
}

Status RightsFile::Create(const Path& dataFolder) {
    const Path file = dataFolder / fileName;
    if (TFileSystemTool::ExistFile(file)) return Status::Done;
    const PtString user = SystemUser();
    if (user.IsEmpty()) {
        GetMessageQueue().Error() << "Das System kennt keinen Namen für den Benutzer " << PtString(getuid())
                                  << ", und Rechte werden nach Namen vergeben.";
        return Status::Failed;
    }
    const std::string text = "[" + user.Utf8() + "]\r\n*=1\r\n";
    return TFileSystemTool::WriteBytes(file, {text.data(), text.size()});
}

Status RightsFile::Require(const Path& dataFolder) {
    const Path file = dataFolder / fileName;
    if (TFileSystemTool::ExistFile(file)) return Status::Done;
    GetMessageQueue().Error() << "Die Datei " << file.Text()
                              << " fehlt. Sie sagt, wer was darf; bitte holen Sie sie aus einer Sicherung.";
    return Status::Failed;
}

PtString RightsFile::CurrentUser() {
    return SystemUser();
}

std::vector<PtString> RightsFile::Users() {
    return m_rights.Text().Sections();
}

bool RightsFile::HasRight(const PtString& user, const Right& right) {
    return Grants(m_rights.Text(), user, right);
}

bool UserRecorder::HasRight(const PtString& user, const Right& right) {
    m_asked.push_back({user, right});
    return Grants(m_rights, user, right);
}

PtString QrvAskUserName(const PtBase&) {
    return UserGuard::Current().CurrentUser();
}

PtString QrvGetUserName(const PtBase& base) {
    return QrvAskUserName(base);
}

bool QrvGetMandantRight(const PtBase&, std::uint32_t mandant, const char* modul) {
    return CurrentUserHas({modul, {}, mandant});
}

bool QrvGetAttributRight(const PtBase&, const char* attribut, const char* modul) {
    return CurrentUserHas({modul, attribut});
}

bool QrvGetProjektRight(const PtBase&, const char* projekt) {
    return CurrentUserHas({projekt});
}

std::vector<PtString> GetAllUsers(const PtBase&) {
    std::vector<PtString> names = UserGuard::Current().Users();
    std::sort(names.begin(), names.end());
    return names;
}

const User* GetUser(const PtBase&, const PtString& name) {
    return UserGuard::Current().Find(name);
}

bool GetRight(const User& user, const char* modul, const char* attribut) {
    return UserGuard::Current().HasRight(user.name, {modul, attribut});
}

} // namespace zerna
