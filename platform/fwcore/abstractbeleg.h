// A line of a voucher list, whoever keeps the voucher. A getter that has nothing to tell answers Failed and
// leaves its argument alone.
#pragma once

#include "corestore/kontonummer.h"
#include "fwcore/tobject.h"
#include "utilbox/ptdate.h"
#include "utilbox/ptstring.h"

inline namespace zerna {

class PLATFORM_API TAbstractBeleg : public TObject {
public:
    virtual Status GetBuchungsDatum(PtDate&) { return Status::Failed; }
    virtual Status GetBelegDatum(PtDate&) { return Status::Failed; }
    virtual Status GetKonto(KontoNummer&) { return Status::Failed; }
    virtual Status GetGegenKonto(KontoNummer&) { return Status::Failed; }
    virtual Status GetKostenstelle(KontoNummer&) { return Status::Failed; }
    virtual Status GetKostenart(KontoNummer&) { return Status::Failed; }
    virtual Status GetNummer(PtString&) { return Status::Failed; }
    virtual Status GetText(PtString&) { return Status::Failed; }
    virtual Status GetKStBezeichnung(PtString&) { return Status::Failed; }
    virtual Status GetKoABezeichnung(PtString&) { return Status::Failed; }
    virtual Status GetBetrag(double&) { return Status::Failed; }
    // In home currency, which is what sums add up.
    virtual Status GetHausbetrag(double& betrag) { return GetBetrag(betrag); }
    virtual Status GetMenge(double&) { return Status::Failed; }
    virtual Status GetProzent(double&) { return Status::Failed; }
    virtual Status GetBetrag2(double&) { return Status::Failed; }
    virtual Status GetProzent2(double&) { return Status::Failed; }

    virtual Status GetLink(PtString&) { return Status::Failed; }
    virtual Status SetLink(const PtString&) { return Status::Failed; }
};

} // namespace zerna
