// How other programs post into cost accounting: whole batches through TKostBuchung, single lines of the
// financial accounting through TKostDirektStapel. Cost accounting supplies both.
#pragma once

#include "corestore/sharedrecords.h"
#include "fwcore/tobject.h"
#include "utilbox/ptdate.h"
#include "utilbox/ptstring.h"

#include <cstdint>

inline namespace zerna {

// One posting of a transfer program, with what it means in each of the two units.
struct PLATFORM_API TKostEingabe {
    std::int32_t m_Waehrung = 0;
    std::int32_t m_Kost = 0; // which units it is for: 1 "KOST 1", 2 "KOST 2", 3 both
    PtString m_BelegNr;
    PtDate m_Belegdatum{0};
    PtDate m_Periodendatum{0}; // its month, in a run with batches by month
    PtString m_BuchungsText;
    double m_dKonto = 0;
    double m_dUnterkonto = 0;
    std::uint32_t m_KostenArt[2] = {};
    std::uint32_t m_KostenStelle[2] = {};
    double m_Betrag = 0;
    double m_Menge = 0;
    std::int32_t m_Buchungsarten = 0; // 1 debit, 2 credit, 4 opening balance
    PtString m_strZusatz;
    DbBase* m_pDbObj = nullptr;
};

// One run at a time: Open, perhaps Clear, an Insert for each posting, Close.
class PLATFORM_API TKostBuchung : public TObject {
public:
    bool m_bStill = false; // makes no cost centres, and tells of no posting without cost type
    // Each posting goes into a batch of its own month. Else all go into the month of the run, whatever their
    // dates.
    bool m_bMonatsstapel = false;

    // `datum` is the month of the run. With `ersetzen` the batches are those of a transfer, which Clear may
    // delete.
    virtual Status Open(std::int32_t herkunft, const PtString& name, const PtDate& datum,
                        std::int32_t ersetzen) = 0;
    // Deletes what earlier runs that replace made for the same month: batches whose name begins so. `kreise`
    // is 0 for "KOST 1", 1 for "KOST 2", and anything else for both, unlike m_Kost. Answers how many are
    // gone, -1 where one had to stay.
    virtual std::int32_t Clear(std::int32_t kreise, const PtString& name) = 0;
    // The units that it was not posted in, as in m_Kost; negative where a batch of that name can't be had.
    virtual std::int32_t Insert(TKostEingabe& eingabe) = 0;
    // How many postings were refused.
    virtual std::int32_t Close() = 0;
    virtual Status TestForStapel(const PtDate& datum, const PtString& name, std::int32_t kreis) = 0;
};

// The postings keep the numbers that the financial accounting gave them.
class PLATFORM_API TKostDirektStapel : public TObject {
public:
    virtual Status AktualisiereBuchung(std::uint32_t buchung, const PtDate& beleg, double konto,
                                       double unterkonto, const PtString& belegNr, std::uint32_t koa,
                                       std::uint32_t kst, const PtString& text, double wert,
                                       std::int32_t buchungsart, const PtString& zusatz,
                                       TransKontext* kontext, std::int32_t kreis, std::int32_t wertart) = 0;
    virtual Status DeleteBuchung(std::uint32_t buchung, TransKontext* kontext, std::int32_t kreis) = 0;
    virtual Status DeleteBuchungsStapel() = 0;
    virtual Status ValidateAndPrepare(const PtDate& datum, double konto, double unterkonto, std::uint32_t kst,
                                      std::int32_t kreis, std::int32_t buchungsart, std::uint32_t& koa) = 0;
    virtual Status StartMultiMode() = 0;
    virtual Status EndMultiMode() = 0;

    // Whether each posting reaches the values at once.
    virtual bool IsSofortAktualisieren() { return false; }
    virtual Status SetSofortAktualisieren(bool) { return Status::Failed; }
};

// The base of vouchers.
class PLATFORM_API BelegImplementation : public TObject {};

} // namespace zerna
