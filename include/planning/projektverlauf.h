// What a customer's project earns and when it is paid, month by month. Its revenues and payments go in, the
// months come out: nothing here knows a plan, a database or today's date.
#pragma once

#include "fwcore/monatjahr.h"
#include "project/export.h"
#include "utilbox/ptstring.h"

#include <cstdint>
#include <vector>

inline namespace zerna {

struct Zahlungsvorgang {
    // The codes are stored.
    enum Art : std::int16_t { Umsatz = 0, Zahlung = 1 };

    PtString text = {};
    TMonatJahr monat = {}; // without one it doesn't count yet
    Art art = Umsatz;
    double betrag = 0;

    bool operator==(const Zahlungsvorgang&) const = default;
};

// A month, or a whole year, which is dated in December.
struct Kumulationsvorgang {
    TMonatJahr monat = {};
    double umsatz = 0;
    double zahlung = 0;
    double mtlDiff = 0; // payments less revenues
    double mtlBV = 0;   // change of what has been paid ahead
    double lfdDiff = 0; // all payments so far less all revenues
    double lfdBV = 0;   // what has been paid ahead

    bool operator==(const Kumulationsvorgang&) const = default;
};

class ZERNA_API Projektverlauf {
public:
    Projektverlauf() = default;
    explicit Projektverlauf(const std::vector<Zahlungsvorgang>& vorgaenge);
    // Several projects together: each counts until the end of its last year.
    Projektverlauf& operator+=(const Projektverlauf& anderer);

    // From the first revenue or payment to the December behind the last.
    const std::vector<Kumulationsvorgang>& Monate() const { return m_monate; }
    std::vector<Kumulationsvorgang> Jahre() const;
    // Null for a month outside.
    const Kumulationsvorgang* Find(TMonatJahr monat) const;

private:
    void Erweitere(TMonatJahr erster, TMonatJahr letzter);
    Kumulationsvorgang& Im(TMonatJahr monat);

    std::vector<Kumulationsvorgang> m_monate;
};

} // namespace zerna
