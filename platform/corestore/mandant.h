// Clients, their projects, and the partitions under which the records of a client, a unit or a fiscal year
// lie.
#pragma once

#include "objectdb/storedclass.h"

inline namespace zerna {

struct PLATFORM_API Mandant : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_ulNummer = 0; // shown to users and used in links; never 0
    std::uint32_t m_KurzBezeichnung = 0;
    PtString m_strKurzName; // in headings
    PtString m_strBezeichnung;
    std::int16_t m_nDatenbank = 0;     // number of the client's file
    std::uint32_t m_ulTopfMandant = 0; // the client's partition in that file

    template<class V> static void Fields(V& v) {
        v.Field("m_ulNummer", &Mandant::m_ulNummer);
        v.Field("m_KurzBezeichnung", &Mandant::m_KurzBezeichnung);
        v.Field("m_strKurzName", &Mandant::m_strKurzName);
        v.Field("m_strBezeichnung", &Mandant::m_strBezeichnung);
        v.Field("m_nDatenbank", &Mandant::m_nDatenbank);
        v.Field("m_ulTopfMandant", &Mandant::m_ulTopfMandant);
        v.Index("MandantNummerIndex", Unique::Yes, &Mandant::m_ulNummer);
        v.Index("MandantKurzBezeichnungIndex", Unique::No, &Mandant::m_KurzBezeichnung);
    }
};

// A partition: its identity is what all records in it carry. 0 and 0xFFFFFFFF are none.
struct PLATFORM_API Topf : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_ulTopfMandant = 0; // partition of the client that it was made below

    std::uint32_t Id() const { return static_cast<std::uint32_t>(PtObject::Id().id); }

    template<class V> static void Fields(V& v) { v.Field("m_ulTopfMandant", &Topf::m_ulTopfMandant); }
};

// Makes partitions in one database. They are stored at once, because their identity is needed.
class PLATFORM_API TopfManager {
public:
    explicit TopfManager(PtBase& base)
        : m_base(base) {}

    // Below a client; for one without partition, the client's own.
    Status CreateTopf(const Mandant& mandant, Ref<Topf>& out) { return Create(mandant.m_ulTopfMandant, out); }
    // Of the accounting firm, for models.
    Status CreateKanzleiTopf(Ref<Topf>& out) { return Create(0, out); }

private:
    Status Create(std::uint32_t topfMandant, Ref<Topf>& out);

    PtBase& m_base;
};

// A project's record of one year, from which each kind of project derives its own.
struct PLATFORM_API MandantenProjektVj : PtObject {
    using PtObject::PtObject;

    std::int16_t m_Vj = 0;

    template<class V> static void Fields(V& v) { v.Field("m_Vj", &MandantenProjektVj::m_Vj); }
};

struct PLATFORM_API MandantenProjekt : PtObject {
    using PtObject::PtObject;

    std::uint16_t m_wProjNr = 0; // kind of project, 18 cost accounting
    PtOwnedSet<MandantenProjektVj> m_setVj{*this};

    template<class V> static void Fields(V& v) {
        v.Field("m_wProjNr", &MandantenProjekt::m_wProjNr);
        v.Owns("m_setVj", &MandantenProjekt::m_setVj, Stored::Apart);
    }
};

// What the host hands to the maker of a project.
struct MandantenProjektIndex {
    std::uint16_t m_wProjNr = 0;
    PtOnDemand<MandantenProjektVj> m_odProjektVj;
};

} // namespace zerna
