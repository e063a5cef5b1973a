// The cost centres of a unit by number. One object stands for each, and finding it is a look into a hash map.
#pragma once

#include "costcentres/kostenstelle.h"
#include "project/stammcontent.h"

#include <unordered_map>

class ZERNA_API TKostStellenVerwaltung : public TStammContent {
public:
    static constexpr std::int32_t LetzteNummer = 999'999'999;

    // The unit owns its administration.
    explicit TKostStellenVerwaltung(TBasisKostKreis& kreis)
        : m_kreis(kreis) {}

    // Also the total "GESAMT", number 1,000,000,000. Failed for a number without cost centre.
    Status Get(TKostStelle*& out, std::int32_t nummer);
    Status Find(std::int32_t nummer, TKostStelle*& out) { return Get(out, nummer); }
    // All cost centres and areas by number.
    const std::vector<Ref<TKostStelle>>& Alle();

    Status Step(std::int32_t& position, TObject*& out) override;
    std::int32_t GetNum() override { return static_cast<std::int32_t>(Alle().size()); }
    // The number before (`neighbour` -1) or behind a number.
    Status GetPrevNextNr(std::uint32_t nummer, std::int32_t& neighbour);

    // Failed for a number that is taken or none.
    Status CreateKostStelle(TKostStelle*& out, std::int32_t nummer);
    // Takes the cost centre out of all areas that name it.
    Status DeleteFromBereichen(TKostStelle* stelle, TransKontext* = nullptr);

    void ClearCache();
    void DelCacheObj(std::int32_t nummer);

private:
    std::uint64_t Stand() const;
    Status Load(std::uint32_t nummer, TKostStelle*& out);
    TKostStelle& Keep(Kostenstelle& record);

    TBasisKostKreis& m_kreis;
    std::unordered_map<std::uint32_t, Ref<TKostStelle>> m_stellen;
    std::vector<Ref<TKostStelle>> m_alle;
    std::uint64_t m_stand = 0; // of the cost centres in the database when all were read
    bool m_gelesen = false;
};
