// The installation in a data folder, opened as the system's programs do: its settings, users and clients,
// with the cost accounting started in it.
#pragma once

#include "command.h"

#include "cfgsvc/destinations.h"
#include "cfgsvc/settings.h"
#include "fwcore/kursquelle.h"
#include "fwcore/progress.h"
#include "fwcore/qzmanager.h"
#include "project/tkostprojectimp.h"
#include "userguard/userguard.h"
#include "utilbox/logsink.h"

#include <set>

// What helps who wants to change what others share.
inline constexpr const char* ownCopy = "\"zerna-host model leave\" gives the client a copy of his own";

// Ends the program unless something was done, with what the user can do about it.
void Require(Status done, const PtString& failure);

// Knows whether users were told of an error. It gives each warning once: a report that is read again, for
// cents or a file, has the same ones.
class HostLog : public ConsoleLog {
public:
    using ConsoleLog::ConsoleLog;
    void Line(const LogEntry& entry) override;
    static bool HasErrors();

private:
    bool m_hasErrors = false;
    std::set<PtString> m_warnings;
};

// Ends the program for a user who may not see all cost centres. `why` begins the reason.
void CheckSeesAll(const PtBase& base, const char* why);
void CheckSeesAll(TKostKreis& unit, const char* why);

class Installation {
public:
    // In the folder that the arguments name. Only `neu` makes one that is not there yet.
    explicit Installation(const Arguments& arguments, bool neu = false);
    ~Installation();
    Installation(const Installation&) = delete;
    Installation& operator=(const Installation&) = delete;

    const Arguments& GetArguments() const { return m_arguments; }
    QZManager& Manager() { return *m_manager; }
    // Ends the program for a file that would lie in the data folder: the system may look for one of its name.
    void CheckTarget(const PtString& file) const;
    // Those that the user may see, by number.
    std::vector<Ref<Mandant>> Clients() const;
    bool HasClients() const;
    // Ends the program where the client's file is damaged, and `mends` what can be made anew. Comes before
    // anything is read of him: what an index leaves out would look lost.
    void CheckFile(bool mends);
    // That of the client, see WithUnit, which becomes the host's current one.
    TKostProjectImp& Project() { return m_project ? *m_project : Project(Client()); }
    TKostProjectImp& Project(std::uint32_t client);
    TKostKreis& Unit();
    // The plan alternative that an option names; 0, the plan itself, without.
    std::int32_t Alternative(const PtString& option);
    // Ends the program for a user who has none for the open client, and where nothing can be changed. That of
    // the command was asked for already: who only looks at what would be done needs none to change it.
    void CheckRight(Access access);
    // ... for models, which belong to the firm. Clients that share one need it to change what they share.
    void CheckModelRight(Access access, const PtString& what = "models");
    void CheckRightToShared(std::uint32_t masterData, const char* andSo = "");
    // ... to see and plan alternatives.
    void CheckAlternativeRight();

private:
    std::uint32_t Client() const;
    void CheckCanChange() const;
    void CheckRight(Access access, const PtBase& base, const PtString& what);
    void TellOldRates();

    const Arguments& m_arguments;
    const Path m_folder;
    const InstalledFolders m_folders;
    const IniFiles m_settings;
    RightsFile m_rights;
    const KursDatei m_kurse;
    const HostLog m_log;
    const std::unique_ptr<ProgressDisplay> m_progress;
    std::unique_ptr<QZManager> m_manager;
    Ref<TKostProjectImp> m_project;
};
