// Cost accounting as the host's other programs know it. Every operation answers 0 or nothing until the cost
// accounting of a client overrides it.
#pragma once

#include "corestore/kontonummer.h"
#include "corestore/vxguid.h"
#include "fwcore/tproject.h"
#include "utilbox/ptrlist.h"

inline namespace zerna {

struct TIdentifikation;
class TKostDirektStapel;
class TWaehrung;

class PLATFORM_API TKostProject : public TProject {
public:
    using TProject::TProject;

    // Fiscal years: position, begin, end and state.
    virtual Status GetCurrentWJ(std::int32_t& id, PtDate& beginn, PtDate& ende, std::int32_t& zustand);
    virtual Status GetWJ(std::int32_t position, PtDate& beginn, PtDate& ende, std::int32_t& zustand);
    virtual Status GetWJAt(PtDate datum, PtDate& beginn, PtDate& ende, std::int32_t& zustand,
                           std::int32_t naechstes);
    virtual Status CreateWJID(PtDate datum, std::int32_t& id);
    virtual Status GetProjectWJDeletionManager(TProjectWJDeletionManagerAbstract*& out);

    // The forecast mode 0 to 2, -1 without date.
    virtual std::int32_t GetDatumPrognose(PtDate& datum, std::int32_t);
    virtual Status GetWaehrung(TWaehrung*& out);

    // Master data of a unit, 0 or 1.
    virtual Status AddKostenStelle(std::int32_t kreis, KontoNummer& nummer, PtString& name,
                                   PtString& verantwortlich, std::int16_t vortrag);
    virtual Status GetKostenStelle(std::int32_t kreis, KontoNummer& nummer, PtString& name,
                                   std::int32_t& abgerechnet, std::int32_t ohneBereiche, const PtDate& datum);
    virtual Status AddKostArt(std::int32_t kreis, std::int32_t& nummer, PtString& name,
                              std::int32_t fixProzent, double fix);
    virtual Status GetKostArt(std::int32_t kreis, std::int32_t& nummer, PtString& name);
    virtual bool AreRequiredDataAvailable(const PtString& was, std::int32_t kreis, const PtDate& datum);

    // The row of an account.
    virtual Status GetKontoZuordnung(const TIdentifikation& konto, TIdentifikation& zeile, TPtrList* konten,
                                     const PtDate& datum, std::int32_t kreis);
    virtual Status SetKontoZuordnung(const TIdentifikation& konto, TIdentifikation& zeile,
                                     const PtDate& datum, std::int32_t kreis);

    // The batch that another program posts into.
    virtual Status GetKostDirektstapel(const VxGUID& stapel, std::int32_t art, const PtDate& datum,
                                       const PtString& name, TKostDirektStapel*& out);

    virtual std::int32_t GetKostKreisNr(TObject* kreis);
    virtual std::int32_t IsTraegerRng(std::int32_t kreis);
    virtual std::int32_t IsUsable(std::int32_t kreis);
    virtual std::int32_t IsSKR51Kfz(std::int32_t kreis);
    virtual bool IsCompact();
    virtual bool IsTresoVia();
    virtual std::int32_t HasQRVRight(std::uint32_t mandant, const char* attribut);
};

} // namespace zerna
