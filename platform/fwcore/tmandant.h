// A client that is open: its record, its database and its projects.
#pragma once

#include "corestore/mandant.h"
#include "fwcore/tproject.h"

#include <map>

inline namespace zerna {

class PLATFORM_API TMandant : public TObject {
public:
    TMandant(Ref<Mandant> record, Ref<PtBase> base, Ref<PtBase> kanzlei);
    ~TMandant() override;

    std::uint32_t GetMandantNr() const { return m_record->m_ulNummer; }
    // The client's partition, not its number: key of its scorecards and fiscal years.
    std::uint32_t GetMandantID() const { return m_record->m_ulTopfMandant; }
    // For headings.
    PtString GetMandantKurzName() const { return m_record->m_strKurzName; }
    PtString GetKurzBezeichnung() const { return m_record->m_KurzBezeichnung; }

    Mandant& GetRecord() const { return *m_record; }
    PtBase& GetBase() const { return *m_base; }
    // The accounting firm's database, which holds the models.
    PtBase& GetKanzleiBase() const { return *m_kanzlei; }
    // Shows what other processes wrote to the databases that his figures come from. Whatever begins to show
    // something calls it first; it costs one question to each file.
    Status RefreshLoaded() const;

    // 18 cost accounting, 6 financial accounting. A client has one of each kind, made when first asked for;
    // NotFound when it has none.
    template<class P> Status GetProject(std::int32_t art, P*& out) {
        out = nullptr;
        TProject* project = nullptr;
        if (const Status found = FindProject(art, project); !found.Ok()) return found;
        out = dynamic_cast<P*>(project);
        if (!out) return Status::NotFound;
        out->Remember();
        return Status::Done;
    }

    // The booking circles of its financial accounting, and those with a cost connection: circle n is bit n
    // - 1.
    std::uint32_t Kreise() const;
    std::uint32_t KostKreise() const;

    // Before the manager closes.
    void EndProjects();

    // Deletes the filed reports of a kind ("Controllingbericht") about the months from one to another,
    // whoever filed them. The log names those that can't be deleted.
    void StarteBerichteLoeschen(const PtString& art, PtDate von, PtDate bis);

private:
    // Lends.
    Status FindProject(std::int32_t art, TProject*& out);
    Status MakeProject(std::int32_t art, Ref<TProject>& out);
    Status MakeFibuProject(Ref<TProject>& out);

    Ref<Mandant> m_record;
    Ref<PtBase> m_base;
    Ref<PtBase> m_kanzlei;
    std::map<std::int32_t, Ref<TProject>> m_projects;
};

} // namespace zerna
