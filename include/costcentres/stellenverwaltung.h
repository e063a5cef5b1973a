// The cost centres of a unit by number.
#pragma once

#include "costcentres/kostenstelle.h"
#include "project/stammverwaltung.h"

inline namespace zerna {

class ZERNA_API TKostStellenVerwaltung : public TStammVerwaltung<TKostStelle, Kostenstelle> {
public:
    static constexpr std::int32_t LetzteNummer = 999'999'999;

    // The unit owns its administration.
    explicit TKostStellenVerwaltung(TBasisKostKreis& kreis)
        : TStammVerwaltung(kreis, StammKostenstellen, "KreisIndexKst", LetzteNummer) {}

    // Failed for a number that is taken or none.
    Status CreateKostStelle(TKostStelle*& out, std::int32_t nummer);
    // The areas that name a cost centre as a member, or with an interval for it alone.
    Status GetBereicheMit(std::uint32_t nummer, std::vector<Ref<Kostenstelle>>& out);
    // Takes the cost centre out of all areas that name it as a member.
    Status DeleteFromBereichen(TKostStelle* stelle, TransKontext* = nullptr);
    // The total "GESAMT" of these plain cost centres: an area without record, which has number 1,000,000,000
    // for all of them and one behind it for any other selection. The same ones always have the same total.
    Ref<TKostStelle> GetGesamt(const std::vector<std::uint32_t>& stellen);
    // Lets the users of each area, and nobody else, see its plain cost centres. For the project, inside its
    // unit of work.
    Status SetAllowedUsersFromRangeToKSt(TransKontext* = nullptr);

private:
    Ref<TKostStelle> Make(Kostenstelle& record) override { return MakeRef<TKostStelle>(&record); }
    Ref<TKostStelle> MakeSpecial(std::uint32_t nummer) override;
    Status BereicheMitMitglied(const Kostenstelle& record, PtOnDemandSet<Kostenstelle>& out) const;

    std::vector<std::vector<std::uint32_t>> m_auswahlen; // that have totals of their own
};

} // namespace zerna
