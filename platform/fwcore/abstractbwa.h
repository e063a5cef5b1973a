// An evaluation scheme of the financial accounting, row by row, from which a unit can take its rows.
#pragma once

#include "corestore/kontonummer.h"
#include "fwcore/tcontent.h"
#include "utilbox/ptstring.h"

#include <cstdint>

inline namespace zerna {

// How a row follows from others.
enum class bwaRechenOp : std::int32_t {
    Produkt = 0,
    Quotient = 1,
    Summe = 2,
    Differenz = 3,
    Prozent = 4,
    Statistik = 5,
    Statistik2 = 6,
    Text = 7,
};

// Accounts, or for a computed row the numbers of other rows.
struct PLATFORM_API VonBis {
    double von = 0;
    double bis = 0;
    PtString text;
};

class PLATFORM_API TAbstractBWAZeile : public TObject {
public:
    virtual KontoNummer GetNummer() { return 0; }
    virtual PtString GetBezeichnung() { return {}; }
    virtual bool IsKostenart() { return false; }
    virtual bool IsBold() { return false; }
    virtual bool IsGrey() { return false; }
    virtual bool IsHidden() { return false; }
    virtual bool IsChangePage() { return false; }
    virtual bool GetVorzUmkehr() { return false; }
    virtual std::int32_t IsGrafik() { return 0; }
    virtual std::int32_t GetLinesAfter() { return 0; }
    virtual Status GetVerglZeilen(std::int32_t& erste, std::int32_t& zweite) {
        erste = zweite = 0;
        return Status::Done;
    }
    virtual bwaRechenOp GetRechenOp() { return bwaRechenOp::Produkt; }
    // The i-th range; EndOfSet past the last one.
    virtual Status GetZuordnung(std::int32_t, VonBis&) { return Status::EndOfSet; }
};

// The rows in the order of the scheme.
class PLATFORM_API TAbstractBWA : public TContent {
public:
    virtual KontoNummer GetNummer() { return 0; }
    virtual PtString GetBezeichnung() { return {}; }
};

} // namespace zerna
