// How transfer programs hand over their postings, one by one and up to a hundred thousand in a run. Each is
// durable when Insert returns. What the run needs again it keeps: its batches and the accounts of both units.
#pragma once

#include "uebergabe.h"

#include <array>
#include <map>

inline namespace zerna {

namespace postings {

class TKostBuchungImp : public TKostBuchung {
public:
    explicit TKostBuchungImp(TKostProjectImp& project);
    ~TKostBuchungImp() override;

    // -2 for an unknown origin. An open run ends.
    Status Open(std::int32_t herkunft, const PtString& name, const PtDate& datum,
                std::int32_t ersetzen) override;
    std::int32_t Clear(std::int32_t kreise, const PtString& name) override;
    std::int32_t Insert(TKostEingabe& eingabe) override;
    std::int32_t Close() override;
    Status TestForStapel(const PtDate& datum, const PtString& name, std::int32_t kreis) override;

private:
    struct Kreis {
        Ref<TKostKreis> unit;
        Ref<TKostWJ> wj; // that of the run's date, null without
        std::unique_ptr<Kontierung> kontierung;
    };
    // A batch with its year, which has to outlive it.
    struct Stapel {
        Ref<TKostWJ> wj;
        Ref<TKostBuchBelege> belege;
    };
    using Monat = std::pair<Ref<TKostWJ>, PtDate>;

    void Beende();
    // Where an earlier run may have left batches, and how their names begin in the monthly mode.
    std::vector<Monat> Monate(const Ref<TKostWJ>& aktuelles) const;
    PtString Monatsname() const;
    void VergissGeloeschte();

    bool RechneUm(TKostEingabe& eingabe) const;
    Uebergabeposten Posten(const TKostEingabe& eingabe, std::int32_t kreis) const;
    Status Buche(const TKostEingabe& eingabe, std::int32_t kreis, bool mitQuelle);
    // Fills what is to be found by account and cost centre.
    Status Kontiere(Uebergabeposten& posten, std::int32_t kreis);
    Status GetBelege(TKostBuchBelege*& out, std::int32_t kreis, const PtDate& datum);
    Status MacheStapel(Stapel& out, std::int32_t kreis, const PtDate& datum) const;

    Ref<TKostProjectImp> m_project;
    std::int32_t m_herkunft = KeineHerkunft;
    PtString m_name;
    PtDate m_datum{0};
    bool m_ersetzen = false;
    PtString m_zeitstempel;
    std::array<Kreis, 2> m_kreise;
    std::map<std::pair<std::int32_t, PtDate>, Stapel> m_stapel; // by unit and posting month
    std::int32_t m_fehler = 0;                                  // postings refused since it was made
};

} // namespace postings

} // namespace zerna
