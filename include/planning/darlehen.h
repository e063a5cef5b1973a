// What a loan costs and when it is repaid. Its terms go in, its months come out: nothing here knows a plan, a
// database or today's date. Payments are whole cents, and the last one leaves exactly nothing.
#pragma once

#include "fwcore/monatjahr.h"
#include "project/export.h"
#include "utilbox/rounding.h"

#include <cstdint>
#include <map>
#include <vector>

inline namespace zerna {

// When interest and instalments are paid. The codes are stored.
struct ZERNA_API Zahlweise {
    struct Termine {
        std::int32_t alle;  // so many months
        std::int32_t monat; // one of the calendar months that are meant

        bool Hat(TMonatJahr wann) const { return (wann - TMonatJahr(0, monat)) % alle == 0; }
    };

    std::uint32_t code;
    const char* name;
    Termine zins;
    Termine tilgung;

    // Without a name, and monthly, for a code that there is not.
    static const Zahlweise& Of(std::uint32_t code);
    // By the rules for repayment and interest, as files name them. Null for two that don't go together.
    static const Zahlweise* Find(std::uint32_t tilgung, std::uint32_t zins);
};

struct ZERNA_API Darlehen {
    // The codes are stored.
    enum Art : std::uint32_t {
        Annuitaet = 0,   // an instalment is repayment and interest together
        Tilgung = 1,     // ... repayment alone
        Faelligkeit = 2, // repaid at its end
    };

    Art art = Annuitaet;
    double betrag = 0;
    TMonatJahr aufnahme = {}; // without it there are no months
    double disagio = 0;       // counts as interest of the first year
    std::uint32_t zahlweise = 0;
    // The last month. What is still owed then is repaid by loans without instalments, and with `restschuld`
    // by others; else these end when their instalments have repaid them.
    TMonatJahr ende = {};
    bool restschuld = false;
    // By the month from which each holds; under no month from the beginning.
    std::map<TMonatJahr, double> zinssaetze = {}; // percent a year
    // Until the first one equal ones are paid that repay all of it until its end.
    std::map<TMonatJahr, double> raten = {};
    std::map<TMonatJahr, double> sondertilgungen = {}; // beside the instalment of their month

    bool operator==(const Darlehen&) const = default;

    // Also where no instalment is due until then.
    bool EndetFest() const;
    // There is an end or an instalment.
    bool WirdGetilgt() const;
    double ZinssatzIm(TMonatJahr monat) const;
    std::map<TMonatJahr, double> Raten() const;
    // The instalment whose last payment until this month repays the last of it: the usual one for so many
    // payments, unless rates that change or a short first period make it miss that.
    double RateBis(TMonatJahr letzter) const;

private:
    // It follows from the end, at least for the first months.
    bool HatRechnerischeRate() const;
};

struct ZERNA_API DarlehenRate {
    // The codes are the host's.
    enum Art : std::int32_t { OhneZahlung = 0, Zahlung = 1, Jahr = 2, Aufnahme = 3, Gesamt = 4 };

    TMonatJahr monat;
    Art art = OhneZahlung;
    double stand = 0; // owed at its beginning
    double tilgung = 0;
    double zins = 0; // paid, not accrued

    double Restschuld() const { return Gerundet(stand - tilgung); }
    // What is paid in a later month, too.
    void Addiere(const DarlehenRate& spaetere);
};

class ZERNA_API Tilgungsplan {
public:
    // Instalments may be too small to repay a loan ever.
    static constexpr std::size_t HoechstensMonate = 600;

    explicit Tilgungsplan(const Darlehen& darlehen);

    // The amount, with the disagio as interest.
    const DarlehenRate& Aufnahme() const { return m_aufnahme; }
    // From the one in which it is taken up to the last payment.
    const std::vector<DarlehenRate>& Monate() const { return m_monate; }
    // Null for months before and behind these.
    const DarlehenRate* Find(TMonatJahr monat) const;
    // By calendar year, each dated in its last month and the last one in December. The disagio is in the
    // first.
    std::vector<DarlehenRate> Jahre() const;
    DarlehenRate Gesamt() const;

private:
    DarlehenRate m_aufnahme;
    std::vector<DarlehenRate> m_monate;
};

} // namespace zerna
