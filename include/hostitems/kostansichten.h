// The views of cost accounting that the host offers for its data cube: those that each unit has from the
// beginning, and behind them the ones that users stored.
#pragma once

#include "fwcore/ansichten.h"
#include "project/export.h"

inline namespace zerna {

class TKostProjectImp;

class ZERNA_API TKostAnsichten : public TAnsichten {
public:
    explicit TKostAnsichten(TKostProjectImp& project);

    Status GetDescription(PtString& text) override;
    Status GetSubItem(std::int32_t quelle, PtString& text) override;
    Status GetSubLevel(std::int32_t quelle, std::int32_t ansicht, PtString& text,
                       std::int32_t& merkmal) override;
    // Whoever lacks the right that the liquidity preview needs is told so.
    Status LoadAnsicht(std::int32_t quelle, std::int32_t nummer, TWuerfelAnsicht& ansicht) override;
};

} // namespace zerna
