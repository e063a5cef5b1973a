// The financial accounting of a client as its cost accounting asks for it.
#pragma once

#include "corestore/vxguid.h"
#include "fwcore/rechnungswesen.h"
#include "fwcore/tproject.h"

inline namespace zerna {

// How late invoices are paid: those dated from `von` to `bis`, by so many periods of 30 days.
struct PLATFORM_API ZahlungsFrage {
    PtDate von{0};
    PtDate bis{0};
    std::int32_t perioden = 0;
    bool forderungen = true; // else payables
};

struct PLATFORM_API ZahlungsZeile {
    KontoNummer konto;
    std::vector<double> betraege; // paid at once, in each period, later
    double offen = 0;             // at the end
};

class PLATFORM_API TFibuProject : public TProject {
public:
    static constexpr std::uint16_t Art = 6;

    using TProject::TProject;

    // Whether a fiscal year begins on this day. Accounts are the same in all years.
    Status SetWJ(PtDate beginn) const;
    Status GetWJ(std::int32_t position, PtDate& beginn, PtDate& ende) const;
    Status FindWJ(PtDate datum, std::int32_t& position) const;
    // The year of today, else the last one.
    Status GetCurrentWJ(std::int32_t& position) const;

    Status GetKonto(const KontoNummer& konto, PtString& name) const;
    // Of a key figure; empty where none is known.
    PtString GetFormel(const TIdentifikation& kennzahl) const;
    // All 0 for one that has none.
    Rechnungswesen::Grenzen GetGrenzen(const TIdentifikation& kennzahl) const;
    // Batches of these periods that are not posted yet, both ends included.
    std::int32_t CountOffeneStapel(PtDate beginn, std::int32_t vonPeriode, std::int32_t bisPeriode) const;
    // A row for each account with invoices, in ascending order.
    Status GetZahlungsstatistik(const ZahlungsFrage& frage, std::vector<ZahlungsZeile>& out) const;

    // Writes the scanned original of a voucher, found by batch and number or by the posting it came from.
    // With an empty path it only answers whether there is one.
    Status GetBelegDokument(PtDate datum, const VxGUID& stapel, std::uint32_t nummer, const Path& ziel) const;
    Status GetBelegDokument(PtDate datum, const PtObject& buchung, const Path& ziel) const;

private:
    // Empty when the accounting cannot be read.
    std::shared_ptr<const Rechnungswesen::Stammdaten> Stamm() const;
};

} // namespace zerna
