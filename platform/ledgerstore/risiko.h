// Risks, their impacts on plan values, and the simulations that count them in. What belongs to a year lies
// with the years of "KOST 1", what belongs to the project with the partition of "KOST 1".
#pragma once

#include "ledgerstore/nummern.h"
#include "objectdb/storedclass.h"

inline namespace zerna {

struct PLATFORM_API Risikokategorie : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_ulTopfProject = 0;
    std::uint32_t m_ulNummer = 0;
    PtString m_strBezeichnung;

    template<class V> static void Fields(V& v) {
        v.Field("m_ulTopfProject", &Risikokategorie::m_ulTopfProject);
        v.Field("m_ulNummer", &Risikokategorie::m_ulNummer);
        v.Field("m_strBezeichnung", &Risikokategorie::m_strBezeichnung);
        v.Index("IndexRisikokategorie", Unique::Yes, &Risikokategorie::m_ulTopfProject,
                &Risikokategorie::m_ulNummer);
        v.Partition(&Risikokategorie::m_ulTopfProject, Deleted::WithClient);
    }
};

struct PLATFORM_API Risiko : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_ulTopfWj = 0;
    std::uint32_t m_ulNummer = 0;
    std::uint32_t m_ulKategorie = 0; // Risikokategorie::m_ulNummer
    PtString m_strBezeichnung;
    PtString m_strKommentar;

    template<class V> static void Fields(V& v) {
        v.Field("m_ulTopfWj", &Risiko::m_ulTopfWj);
        v.Field("m_ulNummer", &Risiko::m_ulNummer);
        v.Field("m_ulKategorie", &Risiko::m_ulKategorie);
        v.Field("m_strBezeichnung", &Risiko::m_strBezeichnung);
        v.Field("m_strKommentar", &Risiko::m_strKommentar);
        v.Index("IndexRisiko", Unique::Yes, &Risiko::m_ulTopfWj, &Risiko::m_ulNummer);
        v.Partition(&Risiko::m_ulTopfWj, Deleted::WithPartition);
    }
};

// A change of plan values that a risk, or a measure against it, causes.
struct PLATFORM_API Risikoauswirkung : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_ulTopfWj = 0;
    std::uint32_t m_ulRisiko = 0;
    std::uint32_t m_ulTyp = 0; // 0 occurrence, 1 measures
    std::uint32_t m_ulNummer = 0;
    std::int32_t m_nKostKreis = 0; // unit whose values change, 0 or 1
    std::uint32_t m_ulZeile = 0;
    std::uint32_t m_ulKSt = 0;
    std::int32_t m_nBetragsArt = 0; // 1 percent of the plan value, else an amount per occurrence
    double m_dWert = 0;
    PtString m_strPeriodizitaet; // "Monatlich", "Vierteljährlich", "Halbjährlich"
    PtDate m_dateErstmals{0};
    std::int32_t m_nAnzahl = 0; // of occurrences

    template<class V> static void Fields(V& v) {
        v.Field("m_ulTopfWj", &Risikoauswirkung::m_ulTopfWj);
        v.Field("m_ulRisiko", &Risikoauswirkung::m_ulRisiko);
        v.Field("m_ulTyp", &Risikoauswirkung::m_ulTyp);
        v.Field("m_ulNummer", &Risikoauswirkung::m_ulNummer);
        v.Field("m_nKostKreis", &Risikoauswirkung::m_nKostKreis);
        v.Field("m_ulZeile", &Risikoauswirkung::m_ulZeile, Zeilennummer(Role::Owner).In("m_nKostKreis"));
        v.Field("m_ulKSt", &Risikoauswirkung::m_ulKSt, Stellennummer(Role::Owner).In("m_nKostKreis"));
        v.Field("m_nBetragsArt", &Risikoauswirkung::m_nBetragsArt);
        v.Field("m_dWert", &Risikoauswirkung::m_dWert);
        v.Field("m_strPeriodizitaet", &Risikoauswirkung::m_strPeriodizitaet);
        v.Field("m_dateErstmals", &Risikoauswirkung::m_dateErstmals);
        v.Field("m_nAnzahl", &Risikoauswirkung::m_nAnzahl);
        v.Index("IndexRisikoAuswirkung", Unique::Yes, &Risikoauswirkung::m_ulTopfWj,
                &Risikoauswirkung::m_ulRisiko, &Risikoauswirkung::m_ulTyp, &Risikoauswirkung::m_ulNummer);
        v.Partition(&Risikoauswirkung::m_ulTopfWj, Deleted::WithPartition);
    }
};

// The damage that each level stands for. Of several records of a year the first counts.
struct PLATFORM_API Risikoschadensskala : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_ulTopfWj = 0;
    double m_dSchaden[11] = {};

    template<class V> static void Fields(V& v) {
        v.Field("m_ulTopfWj", &Risikoschadensskala::m_ulTopfWj);
        v.Field("m_dSchaden", &Risikoschadensskala::m_dSchaden);
        v.Index("IndexRisikoSkala", Unique::No, &Risikoschadensskala::m_ulTopfWj);
        v.Partition(&Risikoschadensskala::m_ulTopfWj, Deleted::WithPartition);
    }
};

// A risk of a year in a simulation.
struct PLATFORM_API RisikosimulationElement : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_ulTopfWj = 0;
    std::uint32_t m_ulRisiko = 0;
    bool m_bEintritt = false;   // the impacts of its occurrence count
    bool m_bMassnahmen = false; // the impacts of the measures against it count

    template<class V> static void Fields(V& v) {
        v.Field("m_ulTopfWj", &RisikosimulationElement::m_ulTopfWj);
        v.Field("m_ulRisiko", &RisikosimulationElement::m_ulRisiko);
        v.Field("m_bEintritt", &RisikosimulationElement::m_bEintritt);
        v.Field("m_bMassnahmen", &RisikosimulationElement::m_bMassnahmen);
        v.Partition(&RisikosimulationElement::m_ulTopfWj, Deleted::WithPartition);
    }
};

// The risks that count in a plan alternative.
struct PLATFORM_API Risikosimulation : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_ulTopfProject = 0;
    std::uint32_t m_ulNummer = 0;                             // KostAlternativPlan::m_nID
    PtOwnedSet<RisikosimulationElement> m_setElemente{*this}; // of all years

    template<class V> static void Fields(V& v) {
        v.Field("m_ulTopfProject", &Risikosimulation::m_ulTopfProject);
        v.Field("m_ulNummer", &Risikosimulation::m_ulNummer);
        v.Owns("m_setElemente", &Risikosimulation::m_setElemente);
        v.Index("IndexRisikosimulation", Unique::Yes, &Risikosimulation::m_ulTopfProject,
                &Risikosimulation::m_ulNummer);
        v.Partition(&Risikosimulation::m_ulTopfProject, Deleted::WithClient);
    }
};

} // namespace zerna
