/*
 * Answers who the current user is and what he may do. Rights are INI text: a section names a user,
 * or a user and a client, and a key set to 1 grants a module or one of its attributes. RightsFile
 * reads them from a file and UserRecorder from memory, both through Grants and UsersOf. The free
 * functions at the end put their questions to UserGuard::Current().
 */
#include "userguard/userguard.h"

#include "objectdb/ptbase.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/messagequeue.h"
#include "utilbox/numbers.h"

#include <algorithm>
#include <pwd.h>
#include <unistd.h>

inline namespace zerna {

template<> Port<UserGuard>* Port<UserGuard>::s_newest = nullptr;

namespace {

// Stands in when there is no other guard: it reports the error on construction, then knows no user
// and refuses every right.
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

// The answer may come over the network, and is needed for each client.
PtString SystemUser() {
    static uid_t asked = 0;
    static PtString name;
    // The name is kept for as long as the user id stays the same. An empty name is not kept, so a
    // failed lookup is tried again at the next call.
    if (!name.IsEmpty() && asked == getuid()) return name;
    asked = getuid();
    const passwd* const user = getpwuid(asked);
    return name = user ? user->pw_name : "";
}

// For user Anna, module M, attribute A and client 10010, the keys "M/A" and "*" are looked up in
// [Anna], then in [Anna/10010]. A grant of "M" alone does not cover "M/A". Client 0 leaves only
// the first section.
bool Grants(const IniText& rights, const PtString& user, const Right& right) {
    const PtString key = right.attribut.IsEmpty() ? right.modul : right.modul + "/" + right.attribut;
    const auto grants = [&](const PtString& section) {
        return rights.Find(section, key) == "1" || rights.Find(section, "*") == "1";
    };
    return grants(user) || (right.mandant && grants(user + "/" + right.mandant));
}

// Each once, whether his sections name clients or not.
std::vector<PtString> UsersOf(const IniText& rights) {
    std::vector<PtString> users;
    for (const PtString& section : rights.Sections()) {
        const PtString client = section.Split('/').back();
        // Only a number after a slash is a client. "Anna/10010" has 10 characters and its client
        // 5, so the left 4 remain: "Anna". A section "10010" without a slash is a user.
        const bool hasClient = client.Length() < section.Length() && ParseNumber32(client);
        const PtString user = hasClient ? section.Left(section.Length() - client.Length() - 1) : section;
        // Names that differ only in case are one user, listed in the spelling that comes first.
        if (std::ranges::none_of(users, [&](const PtString& known) {
                return user.Compare(known, -1, TextMode::IgnoreCase) == 0;
            }))
            users.push_back(user);
    }
    return users;
}

bool CurrentUserHas(const Right& right) {
    const PtString user = UserGuard::Current().CurrentUser();
    // Without a name there are no rights, and the guard is not even asked.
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
    // An existing file is left as it is, so repeated calls do not reset rights.
    if (TFileSystemTool::ExistFile(file)) return Status::Done;
    const PtString user = SystemUser();
    if (user.IsEmpty()) {
        GetMessageQueue().Error() << "Das System kennt keinen Namen für den Benutzer " << PtString(getuid())
                                  << ", und Rechte werden nach Namen vergeben.";
        return Status::Failed;
    }
    // Whoever creates the file gets "*" in a section without a client, and with it every right for
    // every client.
    const std::string text = "[" + user.Utf8() + "]\r\n*=1\r\n";
    return TFileSystemTool::WriteBytes(file, {text.data(), text.size()});
}

// Unlike Create, this writes nothing: a missing file is reported and the call fails, so nobody
// gains full rights by its absence.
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
    return UsersOf(m_rights.Text());
}

bool RightsFile::HasRight(const PtString& user, const Right& right) {
    return Grants(m_rights.Text(), user, right);
}

std::vector<PtString> UserRecorder::Users() {
    return UsersOf(m_rights);
}

bool UserRecorder::HasRight(const PtString& user, const Right& right) {
    // The question is noted before it is answered, so refused rights are recorded too.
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

bool QrvGetAttributRight(const PtBase& base, const char* attribut, const char* modul) {
    return CurrentUserHas({modul, attribut, base.Mandant()});
}

// The project name takes the place of the module in the key.
bool QrvGetProjektRight(const PtBase& base, const char* projekt) {
    return CurrentUserHas({projekt, {}, base.Mandant()});
}

std::vector<PtString> GetAllUsers(const PtBase&) {
    std::vector<PtString> names = UserGuard::Current().Users();
    std::sort(names.begin(), names.end());
    return names;
}

const User* GetUser(const PtBase&, const PtString& name) {
    return UserGuard::Current().Find(name);
}

// Asks about the given user, who need not be the one logged in, for the client of this base.
bool GetRight(const PtBase& base, const User& user, const char* modul, const char* attribut) {
    return UserGuard::Current().HasRight(user.name, {modul, attribut, base.Mandant()});
}

} // namespace zerna
