// The values of cost centres, and the comments on them. Each cost centre has one record of values and one of
// comments for a fiscal year.
#pragma once

#include "ledgerstore/nummern.h"
#include "ledgerstore/stempel.h"

#include <span>

inline namespace zerna {

// The values of one row and kind. In an alternative that is not autonomous twelve zeros inherit the plan, and
// 0.002 is a zero that was entered. What is planned in percent is stored as percentages, and a plan in
// foreign currency in that one: the row (KostZeile) says so.
struct KostZeileWert {
    static constexpr std::uint16_t Perioden = 13; // twelve periods and the carry-forward
    using Werte = double[Perioden];

    std::uint32_t m_ulZeile = 0;
    // 16 * (0 actual, 1 plan, n + 1 alternative n) + (0 fixed, 1 variable, 2 quantity)
    std::uint16_t m_wArt = 0;
    PtDate m_dateCreateDate{0};
    PtDate m_dateChangeDate{0};
    PtString m_strChangeUser;
    // 0 posting or entry, 1 copy, 2 import, 3 projection, 4 distribution, 5 consolidation
    std::int16_t m_sAenderungsart = 0;
    Werte m_dWerte = {};

    static auto Keys(auto& value) { return std::tie(value.m_ulZeile, value.m_wArt); }
    template<class V> static void Fields(V& v) {
        v.Field("m_ulZeile", &KostZeileWert::m_ulZeile, Zeilennummer(Role::Owner));
        v.Field("m_wArt", &KostZeileWert::m_wArt);
        v.Field("m_dateCreateDate", &KostZeileWert::m_dateCreateDate);
        v.Field("m_dateChangeDate", &KostZeileWert::m_dateChangeDate);
        v.Field("m_strChangeUser", &KostZeileWert::m_strChangeUser);
        v.Field("m_sAenderungsart", &KostZeileWert::m_sAenderungsart);
        v.Field("m_dWerte", &KostZeileWert::m_dWerte);
    }
};

// Values are read from m_setZeileWert or through the operations, and changed through the operations only.
struct PLATFORM_API KostWerteKSt : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_ulTopfWj = 0;
    std::uint32_t m_ulKSt = 0; // 0 holds the rows above 100,000,000
    PtValues<KostZeileWert> m_setZeileWert{*this};

    // These three answer 1 and zeros when nothing is stored.
    Status GetValue(double& out, std::uint32_t zeile, std::uint16_t art, std::uint16_t periode) const;
    Status GetValueRange(KostZeileWert::Werte& out, std::uint32_t zeile, std::uint16_t art) const;
    // The kinds `basis` to `basis` + 2, and in `stempel` the entry that was written last.
    Status GetExtValueRange(KostZeileWert::Werte& fix, KostZeileWert::Werte& variabel,
                            KostZeileWert::Werte& menge, std::uint32_t zeile, std::uint16_t basis,
                            KostZeileWert* stempel = nullptr) const;

    // The entries of a row between two kinds.
    std::span<const KostZeileWert> Entries(std::uint32_t zeile, std::uint16_t von, std::uint16_t bis) const;

    // Writers make the entry where it is missing, and stamp it.
    void SetValue(std::uint32_t zeile, std::uint16_t art, std::uint16_t periode, double wert, bool addieren,
                  const PtString& user, std::int16_t aenderungsart, PtDate datum = PtDate::Today());
    // The first `anzahl` periods; the others stay.
    void SetValueRange(std::uint32_t zeile, std::uint16_t art, const double* werte, std::int32_t anzahl,
                       const PtString& user, std::int16_t aenderungsart, PtDate datum = PtDate::Today());
    // Leaves the stamps of an entry: who planned it stays known.
    void SetVortrag(std::uint32_t zeile, std::uint16_t art, double wert);
    void DeleteEntry(std::uint32_t zeile, std::uint16_t art);

    // The rows with entries, ascending; EndOfSet after the last.
    Status GetFirstKoA(std::uint32_t& zeile) const;
    Status GetNextKoA(std::uint32_t nach, std::uint32_t& zeile) const;

    // A value other than 0.
    bool HasValue(std::uint16_t periode) const;
    bool HasData(std::uint32_t zeile, std::uint16_t art) const;

    template<class V> static void Fields(V& v) {
        v.Field("m_ulTopfWj", &KostWerteKSt::m_ulTopfWj);
        v.Field("m_ulKSt", &KostWerteKSt::m_ulKSt, Stellennummer(Role::Owner));
        v.Values("m_setZeileWert", &KostWerteKSt::m_setZeileWert);
        v.Index("KostWerteKStIndex", Unique::Yes, &KostWerteKSt::m_ulTopfWj, &KostWerteKSt::m_ulKSt);
        v.Partition(&KostWerteKSt::m_ulTopfWj);
    }
};

// Values of an earlier version, which nothing writes any more.
struct PLATFORM_API Kostenwerte : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_TopfWj = 0;

    template<class V> static void Fields(V& v) {
        v.Field("m_TopfWj", &Kostenwerte::m_TopfWj);
        v.Partition(&Kostenwerte::m_TopfWj);
    }
};

struct KostKommentar {
    std::uint32_t m_ulKoA = 0;
    std::uint32_t m_ulPeriode = 0;    // period + 1: 1 to 12, 13 the year
    std::uint32_t m_ulSimulation = 0; // 0 actual, 1 plan, n + 1 alternative n
    PtString m_strText;               // never empty

    static auto Keys(auto& value) { return std::tie(value.m_ulKoA, value.m_ulPeriode, value.m_ulSimulation); }
    template<class V> static void Fields(V& v) {
        v.Field("m_ulKoA", &KostKommentar::m_ulKoA, Zeilennummer(Role::Owner));
        v.Field("m_ulPeriode", &KostKommentar::m_ulPeriode);
        v.Field("m_ulSimulation", &KostKommentar::m_ulSimulation);
        v.Field("m_strText", &KostKommentar::m_strText);
    }
};

// Who changed the plan of a row, from before KostZeileWert held it.
struct KostZeileAenderungsdaten {
    std::uint32_t m_ulZeile = 0;
    std::int32_t m_nSimulation = -1; // plan alternative, 0 the plan
    PtDate m_dateChangeDate{0};
    PtString m_strChangeUser; // a leading "*" marks a distribution

    template<class V> static void Fields(V& v) {
        v.Field("m_ulZeile", &KostZeileAenderungsdaten::m_ulZeile, Zeilennummer(Role::Owner));
        v.Field("m_nSimulation", &KostZeileAenderungsdaten::m_nSimulation);
        v.Field("m_dateChangeDate", &KostZeileAenderungsdaten::m_dateChangeDate);
        v.Field("m_strChangeUser", &KostZeileAenderungsdaten::m_strChangeUser);
    }
};

// Operations take periods and simulations as they are stored. Those that change answer 0 changed, 1
// unchanged, 2 nothing left: then the record is to be deleted.
struct PLATFORM_API KostKommentare : PtObject {
    using PtObject::PtObject;

    std::uint32_t m_ulTopfWj = 0;
    std::uint32_t m_ulKSt = 0;
    PtValues<KostKommentar> m_setKommentare{*this};
    std::vector<KostZeileAenderungsdaten> m_setAenderungsdaten;

    // 1 without comment.
    Status GetKommentar(PtString& text, std::uint32_t koa, std::uint32_t periode,
                        std::uint32_t simulation) const;
    // An empty text removes the comment.
    Status SetKommentar(const PtString& text, std::uint32_t koa, std::uint32_t periode,
                        std::uint32_t simulation);
    // 1 without change data. Here the simulation is the plan alternative itself.
    Status GetAenderungsdaten(PtDate& datum, PtString& user, std::uint32_t zeile,
                              std::int32_t simulation) const;
    Status SetAenderungsdaten(PtDate datum, const PtString& user, std::uint32_t zeile,
                              std::int32_t simulation);

    Status DeleteEntriesKoA(std::uint32_t koa);
    Status DeleteEntriesSimulation(std::uint32_t simulation);

    // The first comment, and the one that follows the given keys; EndOfSet after the last.
    Status GetFirst(PtString& text, std::uint32_t& koa, std::uint32_t& periode,
                    std::uint32_t& simulation) const;
    Status GetNext(PtString& text, std::uint32_t& koa, std::uint32_t& periode,
                   std::uint32_t& simulation) const;

    template<class V> static void Fields(V& v) {
        v.Field("m_ulTopfWj", &KostKommentare::m_ulTopfWj);
        v.Field("m_ulKSt", &KostKommentare::m_ulKSt, Stellennummer(Role::Owner));
        v.Values("m_setKommentare", &KostKommentare::m_setKommentare);
        v.Values("m_setAenderungsdaten", &KostKommentare::m_setAenderungsdaten);
        v.Index("KostKommentareIndex", Unique::Yes, &KostKommentare::m_ulTopfWj, &KostKommentare::m_ulKSt);
        v.Partition(&KostKommentare::m_ulTopfWj);
    }

private:
    Status Outcome(bool changed) const;
};

} // namespace zerna
