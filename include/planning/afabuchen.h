// Books the planned depreciation of a month as actual costs, into a batch of its own.
#pragma once

#include "fwcore/tobject.h"
#include "project/export.h"
#include "utilbox/ptdate.h"

inline namespace zerna {

class TKostWJ;

class ZERNA_API TKostAfaBuchen : public TObject {
public:
    // The fiscal year outlives it.
    explicit TKostAfaBuchen(TKostWJ& wj)
        : m_wj(wj) {}

    // In place of what was booked for this month before. Extra depreciation is left out, and consumption is
    // the actual one. A plan of several assets has one voucher, or `jeAnlage` one for each. Where the cost
    // centre or row is gone or settled nothing is posted, which the log names. If anything else can't be
    // posted the user is told, and all stays as it was. A month with nothing to write off gets no batch.
    Status BucheAfA(const PtDate& monat, bool jeAnlage);

private:
    TKostWJ& m_wj;
};

} // namespace zerna
