// The data cube: areas of figures, each one fiscal year of a client, and behind them the interfaces that
// answer for accounts, balance sheet, key figures and the two units of cost accounting.
#pragma once

#include "fwcore/datainterface.h"
#include "fwcore/rechnungswesen.h"

#include <memory>
#include <set>
#include <vector>

inline namespace zerna {

class FibuWerte;

class PLATFORM_API TWuerfel : public TObject {
public:
    ~TWuerfel() override;

    // The area of the fiscal year that contains the date, restricted to booking circles; 0 when there are no
    // data. A year that only the cost accounting knows has an area, too. The same question twice loads once,
    // and moves the area to the month of its date.
    std::uint32_t LoadBereich(std::uint32_t mandant, PtDate datum, std::uint32_t kreise);
    // 0 when none.
    std::uint32_t GetFirstBereich() const { return m_bereiche.empty() ? 0 : 1; }

    // "Finanzbuchhaltung", "Bilanz" and "Kennzahlen"; "Kost 1" and "Kost 2" come from the client's cost
    // accounting. A new one each time, so that views don't change each other's figures.
    Status GetDataInterface(std::uint32_t bereich, const PtString& name, TDataInterface*& out);

    // The area's fiscal year, and the one so many steps away; EndOfSet without one.
    Status GetBereichsWj(std::uint32_t bereich, PtDate& von, PtDate& bis) const {
        return GetNextWj(bereich, von, bis, 0);
    }
    Status GetNextWj(std::uint32_t bereich, PtDate& von, PtDate& bis, std::int32_t schritte) const;
    Key GetBereichsWaehrung(std::uint32_t bereich) const;

    // The date that the area was loaded for last; empty without area.
    PtDate GetBereichsDatum(std::uint32_t bereich) const;

    // The actual amount of the area's month; without area that of the one which was loaded last.
    WerteDefinition GetDefaultDefinition(std::uint32_t bereich) const;
    WerteDefinition GetDefaultDefinition() const { return GetDefaultDefinition(m_zuletzt); }

private:
    friend TDataInterface;

    using Jahre = std::vector<Rechnungswesen::Jahr>;
    struct Bereich {
        std::uint32_t mandant;
        std::shared_ptr<FibuWerte> werte; // null where only the cost accounting has the year
        Jahre jahre;
        std::int32_t jahr; // position
        PtDate datum{0};
    };

    const Bereich* Find(std::uint32_t bereich) const;
    std::shared_ptr<FibuWerte> OpenWerte(std::uint32_t mandant, std::uint32_t kreise) const;
    Status MakeInterface(const Bereich& bereich, const PtString& name, Ref<TDataInterface>& out) const;
    void Vergiss(TDataInterface& ende) { m_interfaces.erase(&ende); }

    std::vector<Bereich> m_bereiche; // number 1 first
    std::uint32_t m_zuletzt = 0;
    std::set<TDataInterface*> m_interfaces; // that are in use
};

} // namespace zerna
