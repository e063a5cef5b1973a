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
    // The answers where something was found: only what mending repairs, or also what people have to put
    // right.
    static constexpr std::int32_t Behebbar = 1, NichtBehebbar = -99;

    // The unit outlives it.
    KostAbstimm(TKostKreis& kreis, bool korrigieren)
        : m_kreis(kreis)
        , m_korrigieren(korrigieren) {}

    // One fiscal year by its position, or all of them, for who may see all cost centres. `zahlen` also looks
    // for values that are no numbers. The log tells each finding. A year is mended as a whole or not at all;
    // those before a failure stay mended. Nothing is mended in a file that is damaged itself: whoever has
    // read nothing of it yet may call PtBase::MendFile first.
    Status DoWJs(bool zahlen, std::int32_t jahr);

private:
    TKostKreis& m_kreis;
    bool m_korrigieren;
};

} // namespace zerna
