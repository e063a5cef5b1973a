// The data cube: areas of figures, each one fiscal year of a client, and behind them the interfaces that
// answer for accounts, balance sheet, key figures and the two units of cost accounting.
#pragma once

#include "fwcore/datainterface.h"

#include <map>
#include <memory>
#include <vector>

inline namespace zerna {

class FibuWerte;

class PLATFORM_API TWuerfel : public TObject {
public:
    ~TWuerfel() override;

    // The area of the fiscal year that contains the date, restricted to booking circles; 0 when there are no
    // data. The same question twice loads once.
    std::uint32_t LoadBereich(std::uint32_t mandant, PtDate datum, std::uint32_t kreise);
    // 0 when none.
    std::uint32_t GetFirstBereich() const { return m_bereiche.empty() ? 0 : 1; }

    // "Finanzbuchhaltung", "Bilanz" and "Kennzahlen"; "Kost 1" and "Kost 2" come from the client's cost
    // accounting.
    Status GetDataInterface(std::uint32_t bereich, const PtString& name, TDataInterface*& out);

    // The area's fiscal year, and the one so many steps away; EndOfSet without one.
    Status GetBereichsWj(std::uint32_t bereich, PtDate& von, PtDate& bis) const {
        return GetNextWj(bereich, von, bis, 0);
    }
    Status GetNextWj(std::uint32_t bereich, PtDate& von, PtDate& bis, std::int32_t schritte) const;
    Key GetBereichsWaehrung(std::uint32_t bereich) const;

    // The actual amount of the month for which an area was loaded last.
    WerteDefinition GetDefaultDefinition() const;

private:
    struct Bereich {
        std::shared_ptr<FibuWerte> werte;
        std::int32_t jahr; // position
        std::map<PtString, Ref<TDataInterface>> interfaces;
    };

    const Bereich* Find(std::uint32_t bereich) const;
    std::shared_ptr<FibuWerte> OpenWerte(std::uint32_t mandant, std::uint32_t kreise) const;
    Status MakeInterface(const Bereich& bereich, const PtString& name, Ref<TDataInterface>& out) const;

    std::vector<Bereich> m_bereiche; // number 1 first
    PtDate m_datum{0};
    std::int32_t m_periode = 0;
};

} // namespace zerna
