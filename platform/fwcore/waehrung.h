// Currencies and conversions as seen from one home currency. Key 0 is the home currency everywhere, and rates
// are foreign units for one home unit.
#pragma once

#include "corestore/key.h"
#include "fwcore/kursquelle.h"
#include "fwcore/tobject.h"

#include <optional>

inline namespace zerna {

class PLATFORM_API TWaehrung : public TObject {
public:
    explicit TWaehrung(const Key& haus)
        : m_haus(haus) {
        ClearKursCache();
    }

    Key GetHauswaehrung() const { return m_haus; }
    bool CheckWaehrung(const Key& waehrung) const { return Find(waehrung) != nullptr; }
    // Empty for an unknown currency.
    PtString GetKuerzel(const Key& waehrung) const;
    PtString GetISOCode(const Key& waehrung) const;
    // Key 0 for an unknown one.
    Key GetWaehrungsID(const PtString& kuerzel) const;
    Status GetWaehrungsIDFromISOCode(const PtString& isoCode, Key& waehrung) const;

    // Whether the rate never changes: between the Euro and the currencies that it replaced.
    bool IsFixerKurs(const Key& waehrung) const;
    // The latest rate up to the date; 0 and NotFound without one.
    Status GetKurs(const Key& waehrung, KursArt art, PtDate datum, double& kurs) const;
    // At today's current rate, not rounded. Without a rate NotFound, and the result stays as it was.
    Status CalcFromTo(const Key& von, const Key& nach, double wert, double& ergebnis) const;
    // Reads currencies and rates again.
    void ClearKursCache();

private:
    const Waehrung* Find(const Key& waehrung) const;
    Key OhneNull(const Key& waehrung) const { return waehrung.IsSet() ? waehrung : m_haus; }
    // 0 without a rate.
    double ProEuro(const Key& waehrung, KursArt art, PtDate datum) const;
    std::optional<double> Umgerechnet(double wert, const Key& von, const Key& nach, KursArt art,
                                      PtDate datum) const;

    Key m_haus;
    // The rates ordered by currency, kind and date.
    Kurstabelle m_tabelle;
};

} // namespace zerna
