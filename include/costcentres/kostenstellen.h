// A set of a unit's cost centres as a list or a report shows them: one kind, narrowed by settlement, by a
// search and by what a user may see, in an order of its own. It also maintains the areas.
#pragma once

#include "costcentres/kostenstelle.h"
#include "project/stammtabelle.h"

#include <functional>
#include <optional>
#include <vector>

inline namespace zerna {

class ZERNA_API TKostStellen : public TStammTabelle<TKostStelle, Kostenstelle> {
public:
    // What a set holds, as bits; 3 and 51 are everything.
    enum Auswahl : std::int32_t {
        Einfache = 1,
        Bereiche = 2,
        Abgerechnete = 17,
        NichtAbgerechnete = 33,
        AlleArten = 51
    };
    enum Sortierung : std::int32_t { NachNummer = 0, NachName = 1, NachArt = 2, NachVerantwortlichem = 3 };

    // Settlement is judged as of the date; the empty date counts every settled one.
    TKostStellen(TBasisKostKreis& kreis, std::int32_t erlaubt, const PtDate& datum);

    // Chooses the kind, clears the search, and stands on `position` when that is in the set.
    Status Filter(std::int32_t filter, const TKostStelle* position = nullptr);
    bool IsFilterAllowed(std::int32_t filter) const;
    std::int32_t GetAktFilter() const { return m_filter; }
    // A part of the name, or of the responsible person; a number starts the set there. 1 when nothing
    // changed.
    std::int32_t SetSuchString(const PtString& text, bool imNamen = true);
    // Only what this user may see; the empty name lifts the restriction.
    Status SetUserRestriction(const PtString& user);
    // Only what the current user may see: everything for who may see all cost centres, nothing when nobody is
    // logged in.
    Status SetCurrentUserRestriction();

    // See TKostStellenVerwaltung. The set shows it when it is chosen or sorted again.
    Status CreateKostStelle(TKostStelle*& out, std::int32_t nummer);

    const std::vector<std::uint32_t>& KostStellenNrList() const { return Nummern(); }
    void GetStatistik(std::int32_t& einfache, std::int32_t& bereiche) const;
    // -1 for none, the length of the list for a number that is not in it.
    std::int32_t GetKStPosition(std::uint32_t nummer) const;

    // Changes since a date: by number, by date or by user.
    std::vector<StammAenderung> GetDataChanges(const PtDate& seit, std::int32_t sortierung) const;

    // --- areas

    // Adds a member in the order of the numbers. Failed for the area itself and for an area that contains it.
    Status ExtendBereich(TKostStelle* bereich, std::uint32_t nummer);
    Status KontractBereich(TKostStelle* bereich, std::uint32_t nummer);
    // Exactly those that a list names: a number stands for a cost centre or an area, an interval for the
    // plain cost centres in it, also for those that come later unless the list names areas, too.
    // StelleFehlt and EnthaeltBereich say which entry can't be a member; Failed where the area finds its
    // members in another way.
    static constexpr std::int32_t StelleFehlt = -2, EnthaeltBereich = -3;
    Status SetMitglieder(TKostStelle& bereich, const std::vector<TKostStelle::Intervall>& liste,
                         TKostStelle::Intervall& hindernis);
    // Adds members behind those that there are, in this order. Calls `hindernis` with each one that can't be
    // a member, and why.
    Status AddMitglieder(TKostStelle& bereich, const std::vector<std::uint32_t>& nummern,
                         const std::function<void(std::uint32_t nummer, Status warum)>& hindernis);
    // Whom the area could still take in.
    Status GetExFromBereich(const TKostStelle* bereich, std::vector<TKostStellenItem>& out) const;
    std::vector<Ref<TKostStelle>> GetBereiche() const;
    std::vector<Ref<TKostStelle>> FindBereicheWithKst(const TKostStelle& stelle) const;
    std::vector<std::uint32_t> GetKStIntervall(std::uint32_t von, std::uint32_t bis, bool mitBereichen) const;

    // A cost centre that an area holds twice: through which of its areas.
    struct Doppelt {
        std::uint32_t nummer = 0;
        std::uint32_t ersterBereich = 0;
        std::uint32_t zweiterBereich = 0;

        bool operator==(const Doppelt&) const = default;
    };
    // By number.
    std::vector<Doppelt> ValidateBereich(const TKostStelle& bereich) const;
    std::vector<Doppelt> ValidateBereiche() const;

private:
    TStammVerwaltung<TKostStelle, Kostenstelle>& Verwaltung() const override;
    bool IsInSet(const TKostStelle& stelle) const override;
    bool IsListed(const TKostStelle& stelle) const override {
        return !m_user || stelle.HasUserRight(*m_user);
    }
    PtString Sortiertext(const TKostStelle& stelle) const override;

    bool IsOfKind(const TKostStelle& stelle) const;
    const std::vector<Ref<TKostStelle>>& Alle() const { return Verwaltung().Alle(); }
    Ref<TKostStelle> FindKandidat(const TKostStelle& bereich, std::uint32_t nummer) const;
    Status ChangeMembers(TKostStelle* bereich, const std::function<Status(Kostenstelle& record)>& change);

    std::int32_t m_erlaubt;
    PtDate m_datum;
    std::int32_t m_filter = 0;
    bool m_sucheImNamen = true;
    std::optional<PtString> m_user; // an empty name sees nothing
};

} // namespace zerna
