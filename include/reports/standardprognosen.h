// What users call the four forecasts that cost centres may be preset to. The settings of the
// target-achievement report hold the names.
#pragma once

#include "project/export.h"
#include "utilbox/ptstring.h"
#include "utilbox/status.h"

#include <array>
#include <cstdint>

inline namespace zerna {

class QZXMLItem;
class TKostKreis;

class ZERNA_API Standardprognosen {
public:
    static constexpr std::int32_t Anzahl = 4;

    explicit Standardprognosen(const TKostKreis& kreis);

    // By an index from 0; Failed for another one.
    Status Get(PtString& name, std::int32_t index) const;
    // An empty name stands for the usual one.
    Status Set(const PtString& name, std::int32_t index);
    void Schreibe(QZXMLItem& einstellungen) const;

private:
    std::array<PtString, Anzahl> m_namen;
};

} // namespace zerna
