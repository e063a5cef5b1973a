// The host's business-object manager: an installation in a data folder with its databases and clients, the
// makers that modules register, and the ways to the user (progress, links, workspace).
#pragma once

#include "corestore/key.h"
#include "fwcore/tkostproject.h"
#include "fwcore/tmandant.h"
#include "fwcore/workspace.h"
#include "utilbox/path.h"
#include "utilbox/port.h"

#include <functional>
#include <map>
#include <memory>

inline namespace zerna {

class Berichtsablage;
class QZManager;
class TFibuProject;
template<> PLATFORM_API Port<QZManager>* Port<QZManager>::s_newest;

// Null without host.
PLATFORM_API QZManager* GetCurrentQZManager();

using ProjectFactory = std::function<Status(TProject*& out, TMandant* mandant, MandantenProjektIndex* index)>;
using InterfaceFactory = std::function<Status(TObject*& out, const TInterface& key)>;

// The current manager for as long as it lives. Clients stay open that long, unless somebody closes them.
class PLATFORM_API QZManager : public Port<QZManager> {
public:
    // Opens the installation in a data folder, or makes a new one.
    static Status Open(const Path& ordner, std::unique_ptr<QZManager>& out);
    ~QZManager() override;

    // The manager's own database, with the list of clients.
    PtBase& Base() const { return *m_base; }
    // The accounting firm's, with the models.
    PtBase& KanzleiBase() const { return *m_kanzlei; }

    // Makers of a kind of project, and of the service objects of a type; a later one replaces.
    void SetNewHandler(std::int32_t type, ProjectFactory factory);
    void SetNewHandler(std::int32_t type, InterfaceFactory factory);
    // The service object of a module: {18, 0, 33} its report administration, 70 work items, 550 conversion.
    Status GetInterface(const TInterface& key, TObject*& out) const;
    // Converts what an older program stored, by the steps that the cost accounting has registered. What can't
    // be converted stays as it is, and the user is told; it fails only while another workstation converts.
    // Who reads models without a client calls it for the firm's database.
    Status BringUpToDate(PtBase& base) const;
    // For clients, which keep their projects.
    Status MakeProject(TMandant& mandant, MandantenProjektIndex& index, Ref<TProject>& out) const;

    // A new client with an empty cost accounting; Duplicate for a number in use.
    Status CreateMandant(std::uint32_t nummer, const PtString& name, TMandant*& out);
    // Whoever opens him, and for whatever reason: his data and the models are up to date then.
    Status GetMandant(std::uint32_t nummer, TMandant*& out);
    Status GetMandant(const Mandant& record, TMandant*& out) { return GetMandant(record.m_ulNummer, out); }
    // His data as they lie there, neither read nor converted: for who checks his file first.
    Status OpenMandant(std::uint32_t nummer, Ref<TMandant>& out) const;
    // Lent; null for a client that nobody has asked for yet.
    TMandant* FindOpen(std::uint32_t nummer) const;
    // Gives back his database with its locks, and all memory: who goes through a whole firm closes each
    // client before the next. Whoever holds him goes on with him, and he is closed when that one gives him
    // back. His project ends with him.
    void CloseMandant(std::uint32_t nummer);
    // This login writes some client's project as a whole.
    bool IsAnyMandantExclusive() const;

    // The client that the user works on, 0 none.
    Status SetCurrentMandantNr(std::uint32_t nummer);
    std::uint32_t GetCurrentMandantNr() const { return m_current; }
    Status GetCurrentMandant(TMandant*& out) const;
    Status GetKostProject(TKostProject*& out) const;
    Status GetFibuProject(TFibuProject*& out) const;

    // The currency service with this home currency.
    Status GetWaehrung(const Key& haus, TWaehrung*& out);

    // False once the user asked to stop. The same text and percent again cost nothing; an empty text and 0
    // clear the display.
    bool ShowProgress(const PtString& text, std::int32_t prozent);
    const PtString& ProgressText() const { return m_progressText; }
    std::int32_t ProgressProzent() const { return m_progressProzent; }
    Status HandleLink(const PtString& link) const;

    TWorkspace& Arbeitsplatz() { return m_workspace; }
    Berichtsablage& Ablage() const;

    // The program that data come from, in messages.
    static PtString Programmname(std::int32_t herkunft);

private:
    friend QZManager* GetCurrentQZManager();

    explicit QZManager(const Path& ordner);

    Status OpenBases(bool isNew);
    template<class P> Status GetCurrentProject(std::int32_t art, P*& out) const;
    Status NewDatenbank(std::int16_t& nummer) const;
    Path MandantDatei(std::int16_t nummer) const { return m_ordner / ("mandant" + PtString(nummer) + ".db"); }

    Path m_ordner;
    Ref<PtBase> m_base;
    Ref<PtBase> m_kanzlei;
    std::map<std::int32_t, ProjectFactory> m_projectFactories;
    std::map<std::int32_t, InterfaceFactory> m_interfaceFactories;
    std::map<std::uint32_t, Ref<TMandant>> m_mandanten; // the open ones, by number
    std::uint32_t m_current = 0;
    std::map<std::int32_t, Ref<TWaehrung>> m_waehrungen; // by key of the home currency

    PtString m_progressText;
    std::int32_t m_progressProzent = 0;
    TWorkspace m_workspace;
};

// Has a client open for its scope. Who was not open before is closed again, so that a question to all clients
// of a firm never has many of them open.
class PLATFORM_API MandantVisit {
public:
    MandantVisit(QZManager& manager, std::uint32_t nummer);
    ~MandantVisit();
    MandantVisit(const MandantVisit&) = delete;
    MandantVisit& operator=(const MandantVisit&) = delete;

    Status Result() const { return m_result; }
    TMandant& operator*() const { return *m_mandant; }

private:
    QZManager& m_manager;
    std::uint32_t m_nummer;
    bool m_wasOpen;
    Ref<TMandant> m_mandant;
    Status m_result;
};

// Works on another client for its scope.
class PLATFORM_API CurrentMandant {
public:
    explicit CurrentMandant(std::uint32_t nummer);
    ~CurrentMandant();
    CurrentMandant(const CurrentMandant&) = delete;
    CurrentMandant& operator=(const CurrentMandant&) = delete;

    Status Result() const { return m_result; }

private:
    std::uint32_t m_before = 0;
    Status m_result = Status::Failed;
};

} // namespace zerna
