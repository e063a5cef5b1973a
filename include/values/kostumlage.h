// An allocation row, which spreads values over cost centres.
#pragma once

#include "rows/kostzeile.h"

class ZERNA_API TKostUmlage : public TKostZeile {
public:
    explicit TKostUmlage(Kostumlage* record)
        : TKostZeile(record) {}

    Status SaveDBObj(TransKontext* = nullptr) override;
    Status DeleteDBObj(TransKontext* = nullptr) override;
};
