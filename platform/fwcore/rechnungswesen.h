// What the financial accounting knows of a client: fiscal years, accounts, postings, and the balance sheet
// and key figures that it computes itself. Debits are positive amounts, credits negative ones. A posting's
// month is its period in the fiscal year: 0 the opening balance, 1 to 12 the months, 13 to 15 the closing
// entries.
#pragma once

#include "corestore/key.h"
#include "fwcore/wertedefinition.h"
#include "utilbox/path.h"
#include "utilbox/port.h"
#include "utilbox/rounding.h"

#include <map>
#include <memory>
#include <utility>
#include <vector>

inline namespace zerna {

class Rechnungswesen;
template<> PLATFORM_API Port<Rechnungswesen>* Port<Rechnungswesen>::s_newest;

class PLATFORM_API Rechnungswesen : public Port<Rechnungswesen> {
public:
    struct Jahr {
        PtDate beginn{0};
        PtDate ende{0};
        Key waehrung{1};
        std::vector<std::int32_t> offeneStapel = {}; // periods of the batches that are not posted yet

        std::int32_t Monate() const;
        // Also a month 13 to 15 of the year in which it ends.
        bool Enthaelt(PtDate datum) const;
    };
    // An invoice: a receivable is a debit, a payable a credit. Without a date of payment it is open.
    struct Posten {
        KontoNummer konto;
        double betrag = 0;
        PtDate rechnung{0};
        PtDate zahlung{0};
    };
    // What a figure is judged by.
    struct Grenzen {
        bool kleinerIstBesser = false;
        double grenze1 = 0, grenze2 = 0; // deviations in percent
        double geringfuegig = 0;         // amounts that don't matter

        bool HasGrenzen() const {
            return !IsGleich(grenze1, 0) || !IsGleich(grenze2, 0) || !IsGleich(geringfuegig, 0);
        }
        bool operator==(const Grenzen&) const = default;
    };
    struct Stammdaten {
        std::vector<Jahr> jahre = {}; // in order
        // Accounts, positions of the balance sheet, key figures; key figure 0 names its scheme. A cell may
        // have values without a name.
        std::map<TIdentifikation, PtString> namen = {};
        // Of key figures, in the text form of cells: "kto[1200] + kto[1400-1499]".
        std::map<TIdentifikation, PtString> formeln = {};
        std::map<TIdentifikation, Grenzen> grenzen = {}; // of key figures
        std::vector<Posten> posten = {};
        // Booking circles, and those with a cost connection: circle n is bit n - 1.
        std::uint32_t kreise = 1;
        std::uint32_t kostKreise = 1;

        // The position of the year that contains the date, -1 without one.
        std::int32_t FindJahr(PtDate datum) const;
    };

    struct Buchung {
        std::int32_t periode = 0;
        KontoNummer konto;
        double betrag = 0;
        KontoNummer gegenkonto = {};
        PtDate belegdatum{0};
        PtString belegnummer = {};
        PtString text = {};
        std::int32_t kreis = 1;
    };
    // A position of the balance sheet or a key figure.
    struct Wertreihe {
        TIdentifikation zelle;
        AddWertart art = AddWertart::Ist;
        std::map<std::int32_t, double> werte = {}; // up to the end of month 1 to 12; 13 with closing entries
    };
    struct Jahresdaten {
        std::vector<Buchung> buchungen = {};
        std::vector<Wertreihe> reihen = {};
    };

    // The accounting in force; the files in the clients' folders when nobody made one.
    static Rechnungswesen& Current();

    // Null for a client without accounting, and for data that cannot be read.
    virtual std::shared_ptr<const Stammdaten> GetStammdaten(std::uint32_t mandant) = 0;
    virtual std::shared_ptr<const Jahresdaten> GetJahresdaten(std::uint32_t mandant, PtDate beginn) = 0;
    // Writes the scanned original of a voucher. With an empty path it only answers whether there is one.
    virtual Status GetOriginal(std::uint32_t mandant, PtDate datum, const PtString& beleg,
                               const Path& ziel) = 0;
};

// An accounting that a test fills.
class PLATFORM_API Musterbuchhaltung : public Rechnungswesen {
public:
    std::map<std::uint32_t, Stammdaten> stamm;                     // by client
    std::map<std::pair<std::uint32_t, PtDate>, Jahresdaten> jahre; // by client and begin
    std::map<PtString, PtString> originale;                        // text by voucher

    std::shared_ptr<const Stammdaten> GetStammdaten(std::uint32_t mandant) override;
    std::shared_ptr<const Jahresdaten> GetJahresdaten(std::uint32_t mandant, PtDate beginn) override;
    Status GetOriginal(std::uint32_t mandant, PtDate datum, const PtString& beleg, const Path& ziel) override;
};

} // namespace zerna
