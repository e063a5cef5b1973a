// Finds out whether the vouchers, the batches and the values of a unit still agree, and mends what can be
// mended: after a disk or a program has failed. Checking reads only.
#pragma once

#include "objectdb/ptobject.h"
#include "project/export.h"

inline namespace zerna {

class TKostKreis;

class ZERNA_API KostAbstimm {
public:
    static constexpr std::int32_t AlleJahre = -1;
    // The answer where something was found that only people can put right.
    static constexpr std::int32_t NichtBehebbar = -99;

    // The unit outlives it.
    KostAbstimm(TKostKreis& kreis, bool korrigieren)
        : m_kreis(kreis)
        , m_korrigieren(korrigieren) {}

    // One fiscal year by its position, or all of them. `zahlen` also looks for values that are no numbers.
    // The log tells each finding. Answers 1 where something was found that mending repairs.
    Status DoWJs(bool zahlen, std::int32_t jahr);

private:
    TKostKreis& m_kreis;
    bool m_korrigieren;
};

} // namespace zerna
