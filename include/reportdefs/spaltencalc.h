// The value of one cell of a report, and the heading of its column. What a column means on the report's date
// (which year, month and view) is worked out once; a cell then costs little more than asking the value
// engine.
#pragma once

#include "project/kostwj.h"
#include "reportdefs/spaltenschema.h"
#include "utilbox/rounding.h"
#include "values/elementwerte.h"
#include "values/wertfrage.h"

#include <array>
#include <optional>

inline namespace zerna {

class TKostKreis;
class TKostProjectImp;
class TKostWerteContent;

// What a cell shows.
struct Zellwert {
    enum Art : std::int32_t { Nichts = 0, Betrag = 1, Prozent = 2, NichtBerechenbar = 3 };

    double wert = 0;
    std::int32_t art = Nichts;
};

class ZERNA_API TKostSpaltenCalc : public TObject {
public:
    using sSpalte = TKostSpaltenSchema::sSpalte;
    using Operand = TKostSpaltenSchema::Operand;

    // As decimals of a value that others are computed from.
    static constexpr std::uint16_t Ungerundet = 0xFFFF;

    // How an operand is asked for.
    struct Frage : Wertfrage {
        Ref<TKostWJ> wj; // null: there is no such year, and all is 0
        TKostWerteContent* werte = nullptr;
        std::int32_t monat = 0; // of the year, from 0; 12 and more is nothing
        std::uint16_t betrag = BetragGesamt;
        bool erlaubt = true; // the user may see the alternative
    };
    // A column on the report's date.
    struct Spalte {
        sSpalte spalte;
        Frage frage[2];
        Frage plan; // of the first operand
    };

    // The unit outlives it.
    TKostSpaltenCalc(TKostKreis& kreis, const PtDate& datum)
        : m_kreis(kreis)
        , m_datum(datum) {}

    const PtDate& GetDatum() const { return m_datum; }
    void SetDatum(const PtDate& datum) { m_datum = datum; }
    // Amounts in another currency.
    void SetKurs(double faktor) {
        if (!IsGleich(faktor, 0)) m_kurs = faktor;
    }
    double GetKurs() const { return m_kurs; }
    // How many months of the year before count in forecasts.
    void SetVormonatePrognose(std::int32_t monate) { m_vormonate = monate; }
    // Revenues stay negative.
    void SetIgnoreVorzUmkehr(bool an) { m_ohneUmkehr = an; }
    // See TKostWerteContent, for all fiscal years.
    void BeginFunctionLog(const PtString& kennung) const;
    void EndFunctionLog() const;

    // --- time

    // The month that an operand ends with; a whole year that is moved by a number of years lies so many
    // fiscal years away. Failed, with the empty date, outside of all fiscal years.
    Status GetDateAW(PtDate& out, const Operand& op) const;
    // What it covers; from the empty date on for the total. The rest of a year begins behind the month;
    // without `rest` the answer is the time up to it. Failed for the rest behind the last month.
    Status CalcAuswZeitraum(const Operand& op, PtDate& von, PtDate& bis, bool rest) const;
    // By which month users know what it covers: a running or whole year is month 13 of the calendar year in
    // which the fiscal year ends. Empty outside of all fiscal years.
    PtDate GetSpaltenmonat(const Operand& op) const;
    // The first and the last of the months that the columns end with, also for areas that select by
    // settlement. Whether there is another one than the report's.
    bool CalcDateMinMaxAw(const std::vector<sSpalte>& spalten, PtDate& von, PtDate& bis);

    // --- cells

    // `alternative` is the report's own.
    Spalte Bereite(const sSpalte& spalte, std::int32_t alternative) const;
    // What cells need to know of their row.
    struct Reihe {
        std::uint32_t nummer = 0;
        std::uint32_t vergleich = 0; // the row that it is compared with
        bool vorhanden = false;
        bool statistik = false;   // it shows its quantity
        bool umkehr = false;      // its amounts are shown with the opposite sign
        std::int32_t warnung = 0; // see TKostZeile::GetWarnState, for amounts as the value engine has them
    };
    Reihe BereiteZeile(std::uint32_t nummer) const;
    // The columns of a line often show several months of the same answer, which is kept until then.
    void BeginneZeile() { m_letzte = {}; }
    Zellwert CalcSpalte(const Spalte& spalte, const Reihe& zeile, std::uint32_t kst) const;
    Zellwert CalcSpalte(const sSpalte& spalte, std::int32_t alternative, std::uint32_t zeile,
                        std::uint32_t kst) const {
        m_letzte = {};
        return CalcSpalte(Bereite(spalte, alternative), BereiteZeile(zeile), kst);
    }
    // What the column shows of a part of the row's values, such as those of one account. They are those of
    // the fiscal year that the column is about, by month; Nichts for an amount of 0.
    Zellwert CalcAnteil(const Spalte& spalte, const Reihe& zeile,
                        const TKostElementWerte::Block& werte) const;
    // How far a value is from another: ArtSubtraktion, or ArtAbweichung in percent of its size, but not of
    // nothing.
    static Zellwert Abweichung(const Zellwert& wert, const Zellwert& mit, std::uint16_t art,
                               std::int32_t dezimalen);
    // A row's value for a cost centre at a month: Failed, with 0, where it can't be computed. A sum of what
    // can't be added up, such as square metres over months, is NichtSummierbar.
    static constexpr std::int32_t NichtSummierbar = -2;
    Status CalcBasicVal(double& wert, std::uint32_t zeile, std::uint32_t kst, const Frage& frage) const;
    // The running year and its average begin with the year, or with the month `ab` of it.
    Frage Bereite(const Operand& op, const PtDate& datum, std::int32_t alternative,
                  const PtDate& ab = PtDate(0)) const;

    // The column shows actual values (0) or the plan (1); a continuation is the one up to the forecast date
    // and the other behind it.
    bool EqualsIPS(const sSpalte& spalte, std::int32_t wertart) const;

    // --- headings

    struct Ueberschrift {
        std::int32_t anzahl = 2;
        std::array<PtString, 4> zeilen;
    };
    // Language -1 is the main one.
    Ueberschrift CalcSpUeb(const sSpalte& spalte, std::int32_t sprache) const;

private:
    Ref<TKostWJ> WjAt(const PtDate& datum) const;
    Ref<TKostWJ> JahrImAbstand(std::int32_t jahre) const;
    Status QuartalsEnde(PtDate& out, const Operand& op) const;
    PtDate Prognosedatum() const;
    Zellwert Rechne(const Spalte& spalte, const Reihe& zeile, std::uint32_t kst) const;
    Zellwert InMengen(Spalte spalte, const Reihe& zeile, std::uint32_t kst) const;
    Zellwert Basiswert(const Spalte& spalte, std::uint32_t zeile, std::uint32_t kst) const;
    Zellwert Vergleich(const Spalte& spalte, const Reihe& zeile, std::uint32_t kst) const;
    Zellwert IstAbweichung(const Spalte& spalte, std::uint32_t zeile, std::uint32_t kst) const;
    Zellwert GesamtProzent(const Spalte& spalte, std::uint32_t zeile, std::uint32_t kst) const;
    Zellwert Verknuepfung(const Spalte& spalte, std::uint32_t zeile, std::uint32_t kst) const;

    PtString Uebersetzt(const char* text, std::int32_t sprache) const;
    PtString WasGezeigtWird(const sSpalte& spalte, std::int32_t sprache) const;
    PtString Planname(std::int32_t alternative, std::int32_t sprache) const;
    PtString Wertname(const sSpalte& spalte, std::int32_t sprache) const;
    PtString Zeitraumname(const sSpalte& spalte) const;

    static double Gezeigt(double wert, const sSpalte& wie, bool umkehr);

    TKostKreis& m_kreis;
    PtDate m_datum;
    double m_kurs = 1;
    std::int32_t m_vormonate = 0;
    bool m_ohneUmkehr = false;
    PtDate m_von{0}, m_bis{0}; // see CalcDateMinMaxAw
    // What was asked last.
    struct Letzte {
        TKostWerteContent* werte = nullptr;
        std::uint32_t zeile = 0, kst = 0;
        Wertfrage frage;
        Status gefragt;
        Ref<TKostErgebnis> ergebnis;
    };
    mutable Letzte m_letzte;
};

} // namespace zerna
