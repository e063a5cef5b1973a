// The cost centres of a unit by number.
#pragma once

#include "costcentres/kostenstelle.h"
#include "project/stammverwaltung.h"

#include <functional>

inline namespace zerna {

class ZERNA_API TKostStellenVerwaltung : public TStammVerwaltung<TKostStelle, Kostenstelle> {
public:
    static constexpr std::int32_t LetzteNummer = 999'999'999;

    // The unit owns its administration.
    explicit TKostStellenVerwaltung(TBasisKostKreis& kreis)
        : TStammVerwaltung(kreis, StammKostenstellen, "KreisIndexKst", LetzteNummer) {}

    // Failed for a number that is taken or none. A car dealer's number says what the cost centre is called
    // and which categories it has; without its brand none is made, see TKostSKR51Kfz.
    Status CreateKostStelle(TKostStelle*& out, std::int32_t nummer);
    // One that `fuelle` describes before it is stored. None is made where it answers a failure.
    Status CreateKostStelle(std::uint32_t nummer, const std::function<Status(TKostStelle&)>& fuelle);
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
    // Makes a person responsible for the cost centres of a selection such as "100-199;300", and answers for
    // how many. Those that the user may not see, or that somebody is editing, stay as they are.
    std::int32_t ReplaceKStVerantw(const PtString& auswahl, const PtString& person, TransKontext* = nullptr);

    // For a unit that follows SKR51: makes the first five categories those that the numbers of its cost
    // centres say, and lets new cost centres have them from then on. All of it or nothing; the log tells what
    // is in the way, such as categories that are in use for something else. With `zuruecksetzen` these are
    // given up, after the cost centres are written to a file. A unit that has none may get up to 1000 to try
    // things out.
    Status CareProgramForSkr51Kfz(bool testStellen, bool zuruecksetzen, TransKontext* = nullptr);

    // --- what older databases hold otherwise. Each does nothing where all is converted, and all or nothing.

    // How automatic areas select.
    Status ConvertAutoRangeProperties();
    // Members that belong to another unit, in place of the own cost centres with their numbers.
    Status ConvertChildKST();
    // Notes in the unit that its names can be searched with umlauts, which they always can.
    Status SetLangCode();
    Status SetLangCodeConv();

private:
    Ref<TKostStelle> Make(Kostenstelle& record) override { return MakeRef<TKostStelle>(&record); }
    Ref<TKostStelle> MakeSpecial(std::uint32_t nummer) override;
    Status BenenneNachSkr51(TKostStelle& stelle);
    Status Create(TKostStelle*& out, std::uint32_t nummer, const std::function<Status(TKostStelle&)>& fuelle);
    Status BereicheMitMitglied(const Kostenstelle& record, PtOnDemandSet<Kostenstelle>& out) const;
    // Calls `f` for each area, as one unit of work.
    Status FuerAlleBereiche(const std::function<Status(TKostStelle&)>& f);

    std::vector<std::vector<std::uint32_t>> m_auswahlen; // that have totals of their own
};

} // namespace zerna
