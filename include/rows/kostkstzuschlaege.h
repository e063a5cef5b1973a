// Surcharges, in percent, that projected plan values of a cost type get at some cost centres. They go before
// the cost type's own surcharge.
#pragma once

#include "rows/kostintervalle.h"

inline namespace zerna {

class TKostArt;
class TKostKStZuschlaege;

class ZERNA_API TKostKStZuschlag : public TIntervall<KostKStZuschlag> {
public:
    using TIntervall::TIntervall;

    std::uint32_t GetKStVon() const { return m_record->m_ulKStVon; }
    std::uint32_t GetKStBis() const { return m_record->m_ulKStBis; }
    double GetZuschlag() const { return m_record->m_dZuschlag; }
    // The cost type.
    std::uint32_t GetKoANr() const { return m_record->m_ulNummer; }

    // Stored at once, or refused where another surcharge of the cost type is in the way.
    Status SetKStVon(std::uint32_t kst, TKostKStZuschlaege* zuschlaege);
    Status SetKStBis(std::uint32_t kst, TKostKStZuschlaege* zuschlaege);
    Status SetZuschlag(double prozent, TKostKStZuschlaege* zuschlaege);

    // For TIntervalle.
    static constexpr auto Reihe = &KostKStZuschlag::m_ulNummer;
    static constexpr auto Von = &KostKStZuschlag::m_ulKStVon;
    static constexpr auto Bis = &KostKStZuschlag::m_ulKStBis;
    static constexpr auto HatEigene = &TKostWJ::HasKStZuschlaege;
    static constexpr const char* Name = "KSt-Zuschlag";
    static constexpr const char* Mehrzahl = "KSt-Zuschläge";
    static constexpr double ZuLang = 1e8;
    static void MeldeUeberschneidung(const KostKStZuschlag& neu, const KostKStZuschlag& andere);
    // Those that overlap already may stay as they are.
    bool Widerspricht(const TKostKStZuschlag& andere) const {
        return andere.GetKStBis() < GetKStVon() || GetKStBis() < andere.GetKStVon();
    }
};

class ZERNA_API TKostKStZuschlaege : public TIntervalle<TKostKStZuschlag> {
public:
    // The unit outlives it.
    explicit TKostKStZuschlaege(TBasisKostKreis& kreis, TKostWJ* wj = nullptr)
        : TIntervalle(kreis, wj) {}

    bool EntriesAvailable() { return GetNum() > 0; }
    // 0 where there is none.
    double GetZuschlag(std::uint32_t zeile, std::uint32_t kst);
    // A cost type with a surcharge at the cost centre, 0 none.
    std::uint32_t IsFreeFirst(std::uint32_t kst);

    // Must not touch another one of the cost type.
    Status CreateKStZuschlag(std::uint32_t zeile, std::uint32_t von, std::uint32_t bis, double prozent,
                             TKostKStZuschlag*& out);
    Status CreateKStZuschlag(const TKostArt* art, std::uint32_t von, std::uint32_t bis, double prozent,
                             TKostKStZuschlag*& out);

    // --- many at once

    // Joins equal surcharges of a cost type that follow each other. Failed where there are none.
    Status Verdichte(std::uint32_t zeile);
    // For cost centres that get more digits: 100 to 199 become 1000 to 1999.
    Status ConvertKStZuschlaege(std::int32_t faktor, bool melden);
    // Adds those of another set. What is in the way stays.
    Status CreateCopy(TKostKStZuschlaege* quelle);
    Status DeleteZuschlaegePerNummer(std::uint32_t zeile, TransKontext* = nullptr);

private:
    friend class TKostKStZuschlag;

    Status Set(TKostKStZuschlag& zuschlag, std::uint32_t von, std::uint32_t bis, double prozent);
};

} // namespace zerna
