// Users and their rights. No answer means no, and names compare without case.
#pragma once

#include "cfgsvc/initext.h"
#include "utilbox/port.h"
#include "utilbox/status.h"

#include <cstdint>
#include <unordered_map>
#include <vector>

inline namespace zerna {

class PtBase;

struct User {
    PtString name;
};

// A module or a single right inside it, for a client or, with 0, for all.
struct Right {
    PtString modul;
    PtString attribut = {};
    std::uint32_t mandant = 0;

    bool operator==(const Right&) const = default;
};

class UserGuard;
template<> PLATFORM_API Port<UserGuard>* Port<UserGuard>::s_newest;

class PLATFORM_API UserGuard : public Port<UserGuard> {
public:
    // The guard in force; one that knows nobody when there is none.
    static UserGuard& Current();

    // Empty when nobody is logged in.
    virtual PtString CurrentUser() = 0;
    virtual std::vector<PtString> Users() = 0;
    virtual bool HasRight(const PtString& user, const Right& right) = 0;

    // Lends a user for as long as the guard lives; null when unknown.
    const User* Find(const PtString& name);

private:
    std::unordered_map<PtString, User> m_lent;
};

// The user of the operating system, and the rights that the data folder's "rechte.ini" gives: a section for
// each user with "module=1", "module/attribute=1", or "*=1" for everything. What "[user/20]" gives besides
// counts for client 20 alone.
class PLATFORM_API RightsFile : public UserGuard {
public:
    explicit RightsFile(const Path& dataFolder)
        : m_rights(dataFolder / fileName) {}
    // Gives a new installation its first user, who may do everything. An existing file stays as it is.
    static Status Create(const Path& dataFolder);
    // Failed, with a message, where a file that there was is missing: it would let nobody do anything.
    static Status Require(const Path& dataFolder);

    PtString CurrentUser() override;
    std::vector<PtString> Users() override;
    bool HasRight(const PtString& user, const Right& right) override;

private:
    static constexpr const char* fileName = "rechte.ini";

    IniFile m_rights;
};

// Users and rights as a test gives them; remembers what was asked.
class PLATFORM_API UserRecorder : public UserGuard {
public:
    struct Question {
        PtString user;
        Right right;
        bool operator==(const Question&) const = default;
    };

    void LogIn(const PtString& user) { m_current = user; }
    // A right as "rechte.ini" names it.
    void Grant(const PtString& user, const PtString& right) { m_rights.Set(user, right, "1"); }
    const std::vector<Question>& Asked() const { return m_asked; }

    PtString CurrentUser() override { return m_current; }
    std::vector<PtString> Users() override;
    bool HasRight(const PtString& user, const Right& right) override;

private:
    PtString m_current;
    IniText m_rights;
    std::vector<Question> m_asked;
};

// The current user; empty when nobody is logged in.
PLATFORM_API PtString QrvAskUserName(const PtBase&);
PLATFORM_API PtString QrvGetUserName(const PtBase&);

// Rights of the current user: the module for the client, a single right of the module, the project. The last
// two are for the client whose database it is.
PLATFORM_API bool QrvGetMandantRight(const PtBase&, std::uint32_t mandant, const char* modul);
PLATFORM_API bool QrvGetAttributRight(const PtBase&, const char* attribut, const char* modul);
PLATFORM_API bool QrvGetProjektRight(const PtBase&, const char* projekt);

// Names of all users, sorted.
PLATFORM_API std::vector<PtString> GetAllUsers(const PtBase&);
// Lent; null when unknown.
PLATFORM_API const User* GetUser(const PtBase&, const PtString& name);
// Whether a user has the right there; without attribute, whether he may use the module.
PLATFORM_API bool GetRight(const PtBase&, const User& user, const char* modul,
                           const char* attribut = nullptr);

} // namespace zerna
