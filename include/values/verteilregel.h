// How an amount is spread over cost centres: what allocation rows and distribution keys have in common. Both
// have settings and receivers of their own, and others that take their place from a month on.
#pragma once

#include "objectdb/ptlist.h"
#include "project/change.h"
#include "utilbox/ptdate.h"
#include "values/wertfrage.h"

#include <algorithm>
#include <span>
#include <vector>

inline namespace zerna {

struct KostKstBezug;
class TBasisKostKreis;
class TKostWerteContent;

// A cost centre, or each one of an interval.
struct ZERNA_API Empfaenger {
    std::uint32_t kst = 0;
    std::uint32_t bis = 0; // the last one of an interval, 0 for a single cost centre
    double gewicht = 1;    // a factor or a percentage
    bool ausIntervall = false;

    bool operator==(const Empfaenger&) const = default;

    // Stands for this cost centre and no other.
    bool IsAllein(std::uint32_t nummer) const { return kst == nummer && (bis == 0 || bis == nummer); }

    static Empfaenger Of(const KostKstBezug& bezug);
    void Write(KostKstBezug& bezug) const;
};

// With the codes as they are stored. Who has no setting for something leaves it as it is here.
struct ZERNA_API Verteilregel {
    static constexpr std::int32_t Mengen = 1, Jahr = 1, AlleJahre = 2, NurPositive = 1, NurNegative = 2;

    std::uint32_t bezugszeile = 0; // whose values weigh the receivers, 0 none
    std::int32_t basis = 0;        // its Mengen, else its amounts
    std::int32_t periode = 0;      // the Jahr up to the month, AlleJahre, else see the owner
    std::int32_t wertebereich = 0; // else values of either sign
    bool inaktiv = false;
    bool automatisch = false; // every cost centre receives
    bool nachBereich = false; // the cost centres of an area receive
    std::uint32_t bereich = 0;

    bool operator==(const Verteilregel&) const = default;

    std::uint32_t GetFlags() const;
    void SetFlags(std::uint32_t flags);
    static constexpr std::uint32_t AlleFlags = 0x3FF000;

    // As a run goes by it: a reference row that has quantities only counts by these.
    Verteilregel ImLauf(TBasisKostKreis& kreis) const;
    // What the reference row has for each of these cost centres in a month, 0 where it has nothing. `frage`
    // says which kind of values.
    std::vector<double> Bezugswerte(TKostWerteContent& werte, std::span<const std::uint32_t> stellen,
                                    std::int32_t monat, Wertfrage frage) const;
    // What a receiver weighs with such a value, nothing where its sign doesn't count.
    double Gewicht(double gewicht, double bezugswert) const;
};

// Where values of both signs nearly cancel out, some cost centre would get many times the amount. Then only
// the sign that outweighs the other goes on to count.
ZERNA_API void NurUeberwiegende(std::span<double> gewichte);

// Of those that are named one by one, who receives beside a cost centre: areas don't, nor who is gone.
ZERNA_API std::vector<Empfaenger> AndereEmpfaenger(TBasisKostKreis& kreis, std::vector<Empfaenger> genannte,
                                                   std::uint32_t kst);
// Whether the cost centre is named, and the last that receives.
ZERNA_API bool IsLetzterEmpfaenger(TBasisKostKreis& kreis, const std::vector<Empfaenger>& genannte,
                                   std::uint32_t kst);

// The settings of a record, R, and those that it owns for later months, V. Nothing is stored before the
// record is.
template<class R, class V> class Regelwerk {
public:
    Regelwerk(R& record, PtOwnedSet<V>& spaetere)
        : m_record(record)
        , m_spaetere(spaetere) {}

    // The months from which on others take the place of the record's own, ascending.
    std::vector<PtDate> GetBeginne() const {
        std::vector<PtDate> beginne;
        for (const Ref<V>& spaetere : m_spaetere) beginne.push_back(spaetere->m_dateGueltigAb);
        return beginne;
    }

    // With the empty date, which stands for the record's own.
    std::vector<PtDate> GetStaende() const {
        std::vector<PtDate> staende = GetBeginne();
        staende.insert(staende.begin(), PtDate(0));
        return staende;
    }

    // What holds at a date. Day 0 is the whole month; with the empty date these are the record's own.
    Verteilregel Get(const PtDate& datum) const {
        return Bei(datum, [](const auto& stand) {
            Verteilregel regel;
            regel.SetFlags(stand.m_ulFlags);
            regel.bezugszeile = stand.m_ulBezugsZeile;
            if constexpr (requires { stand.m_ulBereich; }) {
                regel.nachBereich = stand.m_nNachBereich != 0;
                regel.bereich = stand.m_ulBereich;
            }
            return regel;
        });
    }
    // By number.
    std::vector<Empfaenger> GetEmpfaenger(const PtDate& datum) const {
        std::vector<Empfaenger> empfaenger = Bei(datum, [](const auto& stand) {
            std::vector<Empfaenger> alle;
            for (const auto& bezug : stand.m_setKostKstBezug) alle.push_back(Empfaenger::Of(*bezug));
            return alle;
        });
        std::ranges::stable_sort(empfaenger, {}, &Empfaenger::kst);
        return empfaenger;
    }

    // Both answer whether something changed.
    bool Set(const PtDate& datum, const Verteilregel& regel) {
        if (Get(datum) == regel) return false;
        Bei(datum, [&](auto& stand) {
            stand.m_ulFlags = (stand.m_ulFlags & ~Verteilregel::AlleFlags) | regel.GetFlags();
            stand.m_ulBezugsZeile = regel.bezugszeile;
            if constexpr (requires { stand.m_ulBereich; }) {
                stand.m_nNachBereich = regel.nachBereich;
                stand.m_ulBereich = regel.bereich;
            }
        });
        return true;
    }
    bool SetEmpfaenger(const PtDate& datum, std::vector<Empfaenger> empfaenger) {
        std::ranges::stable_sort(empfaenger, {}, &Empfaenger::kst);
        if (GetEmpfaenger(datum) == empfaenger) return false;
        Bei(datum, [&](auto& stand) {
            SetzeElemente(m_record, stand.m_setKostKstBezug, empfaenger,
                          [](KostKstBezug& bezug, const Empfaenger& neuer) { neuer.Write(bezug); });
        });
        return true;
    }

    // A receiver is named by itself, and not only as one of an interval.
    bool NenntEmpfaenger(std::uint32_t kst) const {
        return std::ranges::any_of(GetStaende(), [&](const PtDate& stand) {
            return std::ranges::any_of(GetEmpfaenger(stand),
                                       [&](const Empfaenger& einer) { return einer.IsAllein(kst); });
        });
    }
    // Takes it out wherever it is.
    bool EntferneEmpfaenger(std::uint32_t kst) {
        bool entfernt = false;
        for (const PtDate& stand : GetStaende()) {
            std::vector<Empfaenger> empfaenger = GetEmpfaenger(stand);
            std::erase_if(empfaenger, [&](const Empfaenger& einer) { return einer.IsAllein(kst); });
            entfernt |= SetEmpfaenger(stand, std::move(empfaenger));
        }
        return entfernt;
    }

    // Settings from a month on, empty or those that hold at `von`. They replace what began there before.
    void Beginne(const PtDate& ab, const PtDate* von) {
        const Verteilregel regel = von ? Get(*von) : Verteilregel();
        const std::vector<Empfaenger> empfaenger = von ? GetEmpfaenger(*von) : std::vector<Empfaenger>();
        (void)Beende(ab);
        const std::vector<PtDate> beginne = GetBeginne();
        const auto neue = MakeRef<V>(m_record.Base());
        neue->m_dateGueltigAb = ab;
        m_spaetere.InsertBefore(
            static_cast<std::int32_t>(std::ranges::lower_bound(beginne, ab) - beginne.begin()), *neue);
        (void)Set(ab, regel);
        (void)SetEmpfaenger(ab, empfaenger);
    }
    // False where none begin then.
    bool Beende(const PtDate& ab) {
        const std::vector<PtDate> beginne = GetBeginne();
        const auto found = std::ranges::find(beginne, ab);
        if (found == beginne.end()) return false;
        m_spaetere.RemoveAt(static_cast<std::int32_t>(found - beginne.begin()));
        return true;
    }
    bool operator==(const Regelwerk& andere) const {
        std::vector<PtDate> stufen = GetBeginne();
        if (stufen != andere.GetBeginne()) return false;
        stufen.push_back(PtDate(0));
        return std::ranges::all_of(stufen, [&](const PtDate& ab) {
            return Get(ab) == andere.Get(ab) && GetEmpfaenger(ab) == andere.GetEmpfaenger(ab);
        });
    }

private:
    // Hands the settings that hold at a date to `f`, those of the record or later ones.
    template<class F> auto Bei(const PtDate& datum, F f) const {
        const PtDate bis = datum.m_bTag ? datum : PtDate(datum.m_sJahr, datum.m_bMonat, 31);
        Ref<V> gueltige;
        for (const Ref<V>& spaetere : m_spaetere)
            if (!datum.IsEmpty() && spaetere->m_dateGueltigAb <= bis) gueltige = spaetere;
        return gueltige ? f(*gueltige) : f(m_record);
    }

    R& m_record;
    PtOwnedSet<V>& m_spaetere;
};

} // namespace zerna
