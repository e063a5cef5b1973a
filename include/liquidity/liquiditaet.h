// What flows into and out of a company's accounts in the months to come, and whether it is enough. The
// preview is a list of lines that are found by what they are. Each amount is the sum of sources that it can
// name: reports, charts and lists of single payments all ask here.
//
//     Liquiditaet vorschau(kreis, {.monate = 12});
//     if (vorschau.Rechne().Ok()) vorschau.Wert(Liquiditaetsart::Saldo, TMonatJahr(2025, 4));
#pragma once

#include "fwcore/monatjahr.h"
#include "project/export.h"
#include "rows/wertart.h"
#include "utilbox/ptstring.h"
#include "utilbox/status.h"

#include <array>
#include <memory>
#include <vector>

inline namespace zerna {

class TKostDetailItemInfo;
class TKostKreis;
class TWuerfel;
struct Liquiditaetskennzahlen;

// In the order of the lines.
enum class Liquiditaetsart : std::uint8_t {
    Einnahme, // of a revenue row
    Anzahlungen,
    SummeEinnahmen,
    Ausgabe,
    SummeAusgaben,
    Forderungen, // what the financial accounting has open
    Verbindlichkeiten,
    AndereBestaende,
    Umsatzsteuer,
    Ergebnis1,
    Bilanzbewegung,
    SummeBilanzbewegungen,
    Ergebnis2,
    Finanzposten, // the user's own lines
    Investitionen,
    Darlehensaufnahme,
    Tilgung,
    GewaehrteDarlehen,
    ErhalteneTilgung,
    Zinsen, // on what the current account is overdrawn
    SummeFinanzierung,
    Ergebnis3,
    Steuern,
    Sonstiges, // the user's own lines
    SummeSonstiges,
    Ergebnis4,
    Saldo,
    Kreditlimit,
    Kreditposten, // the user's own lines
    Finanzierungsluecke,
    Darlehenssaldo,
};

struct Liquiditaetsoptionen {
    std::int32_t monate = 12;
    std::int32_t wertart = Wertart::Plan; // how the months to come are taken
    bool abJahresbeginn = false;          // begins with the fiscal year, and not behind the forecast date
    std::int32_t alternative = 0;
    double kurs = 1; // all amounts are shown in another currency

    bool operator==(const Liquiditaetsoptionen&) const = default;
};

struct Liquiditaetszeile {
    Liquiditaetsart art;
    std::uint32_t nummer = 0;   // of a row, or of TBasisKostKreis::GetSpezialZeileBezeichnung
    std::vector<double> monate; // unrounded
    bool umkehr = false;        // it counts with the opposite sign
    bool eingabe = false;       // users enter its values
    PtString name = {};         // from the user or the accounting; others are called by their number
};

// A part of an amount.
struct Liquiditaetsquelle {
    enum Art : std::uint8_t {
        Planmonat, // what was planned for a month, by the row's payment terms
        Bestand,   // what was open at the beginning
        Steuer,    // VAT on the amount of a month
        Vorauszahlung,
        Detail, // an asset, a loan or a project
        Eingabe,
    };
    Art art = Planmonat;
    TMonatJahr monat; // that it belongs to
    std::uint32_t zeile = 0;
    std::uint32_t kst = 0;
    std::uint32_t mandant = 0; // 0 the unit's own
    PtString name = {};        // empty for what the user may not see
    double betrag = 0;         // net, all of it
    double prozent = 100;      // ... of which is paid
    double steuersatz = 0;     // in percent
    double zahlung = 0;        // what it adds to the line
    bool istwert = false;
};

class ZERNA_API Liquiditaet {
public:
    // The unit outlives it.
    explicit Liquiditaet(TKostKreis& kreis, const Liquiditaetsoptionen& optionen = {});
    ~Liquiditaet();

    // Reads what the preview rests on, and computes all lines. The log names what is missing, and the rest is
    // computed. Failed without fiscal year, and for users who may not see the total of all cost centres.
    Status Rechne();
    // With other options. What the accounting and the subsidiaries have told is not asked again.
    Status Rechne(const Liquiditaetsoptionen& optionen);
    const Liquiditaetsoptionen& Optionen() const;

    // The first month and how many there are: what was asked for, as far as there are fiscal years.
    TMonatJahr Beginn() const;
    std::int32_t Monate() const;
    const std::vector<Liquiditaetszeile>& Zeilen() const;
    // Null where there is none. Of kinds with several lines the one with this number.
    const Liquiditaetszeile* Find(Liquiditaetsart art, std::uint32_t nummer = 0) const;
    // 0 outside of its months and for lines that there are not. Of kinds with several lines the first.
    double Wert(Liquiditaetsart art, TMonatJahr monat) const;
    // All that the amount of a line in a month is made of. They add up to it. Sums and what follows from
    // balances have none.
    std::vector<Liquiditaetsquelle> Quellen(const Liquiditaetszeile& zeile, TMonatJahr monat) const;
    // The assets, loans and projects among them, with their terms and in home currency.
    const std::vector<TKostDetailItemInfo>& Einzelposten(Liquiditaetsart art, TMonatJahr monat) const;
    // The credit limit with the lines that raise or lower it.
    double Kreditrahmen(TMonatJahr monat) const;
    // ... and what these lines come to, also in the two months before the preview.
    double Zusatzkredit(TMonatJahr monat) const;
    // Of the current account at the end of a month that has happened.
    double Kontostand(TMonatJahr monat);
    // What the financial accounting had at the beginning.
    const Liquiditaetskennzahlen& Kennzahlen() const;
    // That accounting, which names the positions of the balance sheet; null before it was asked.
    TWuerfel* Wuerfel() const;
    // By which receivables are spread: the revenue of the last twelve months, the latest first.
    const std::array<double, 12>& Saisonkurve() const;
    // The next February behind the forecast date. The project keeps the prepayment for the permanent
    // extension for the year of this month, so that it is neither lost at the turn of the year nor due again
    // a year later.
    static TMonatJahr Vorauszahlungsmonat(const TKostKreis& kreis);

    // --- what users change in the preview: stored at once, together with the balances and the interest that
    // follow, and computed anew. 1 where nothing changes; refused in foreign currency

    double Anfangsbestand() const;
    Status SetAnfangsbestand(double wert);
    // From a month on.
    Status SetKreditlimit(TMonatJahr ab, double wert);
    // Of a line that takes values, in a month or `bisEnde` in all that follow, too.
    Status SetWert(const Liquiditaetszeile& zeile, TMonatJahr monat, double wert, bool bisEnde);
    // Percent a year within the credit limit and beyond it, and whether interest is settled by the quarter.
    Status SetZinsen(double zins, double ueberziehung, bool quartal);
    // The cost centre and row whose plan interest becomes. Failed for a target that can't be one, which
    // switches it off; the log tells why.
    Status SetUebernahmeZins(bool an, std::uint32_t kst, std::uint32_t zeile);

private:
    struct Rechnung;
    // There is such a month, and amounts are in home currency.
    bool NimmtWerte(TMonatJahr monat) const;

    std::unique_ptr<Rechnung> m_rechnung;
};

} // namespace zerna
