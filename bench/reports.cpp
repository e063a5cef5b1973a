// Reports against the questions that they ask.

#include "bericht.h"
#include "comparison.h"
#include "mandantenjahr.h"

#include "postings/eingabepuffer.h"
#include "reports/abweichungsanalyse.h"
#include "reports/bereichsvergleich.h"
#include "reports/haendlermeldung.h"
#include "reports/kategorienberichte.h"
#include "reports/kontenuebersicht.h"
#include "reports/kostenstellenliste.h"
#include "reports/kostenstellenuebersicht.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/temporaryfolder.h"

#include <memory>

namespace {

// Pairs each report with a baseline, as a rule the single questions whose answers the report
// shows, and hands both to a Comparison as functions. Such a function first fetches its data and
// makes its settings, then returns a Side with the work as a lambda. A report is built and read
// through ReadSummen or written to a file; a baseline loops over rows and cost centres with
// GetErgebnisWerte and Betrag. The data are held by reference, so settings made on the Kreis
// outlast the function.
constexpr std::uint32_t Berichtszeilen = 300, Stellen = 1000;
constexpr std::int32_t Monate = 12;
constexpr std::uint32_t Gesamtbereich = 200'000;

// Twelve months of 300 rows for 1,000 cost centres, from construction to the last cell.
Side Liste() {
    Mandantenjahr& jahr = Jahr(Stellen);
    // Both lambdas hold this pointer and so work on the same slot: run leaves its report there,
    // and releasing it is left to the other lambda.
    const auto bericht = std::make_shared<Ref<TKoLiReportDescr>>();
    const auto run = [&jahr, bericht] {
        const auto spalten = MakeRef<TKostSpaltenSchema>(1001u, Monate);
        *bericht = NeuerBericht<TKoLiReportDescr>(jahr.Kreis(), "1-" + PtString(Berichtszeilen),
                                                  "1-" + PtString(Stellen), *spalten, {2024, 6, 30});
        Check(ReadSummen(**bericht, Monate)[0] != 0, "its values");
    };
    return {run, 1, [bericht] { bericht->Clear(); }};
}

// The list of the months behind June as they are expected, which looks back on months of the year before.
template<std::int32_t vormonate> class Prognoseliste : public TKoLiReportDescr {
public:
    // The parameters are those of the base class, since NeuerBericht creates a report by its type
    // and is told nothing of earlier months. Their number is therefore a template argument.
    Prognoseliste(TKostKreis& kreis, TKostAuswertung* auswertung, const PtDate& datum,
                  std::int32_t alternative)
        : TKoLiReportDescr(kreis, auswertung, datum, alternative) {
        m_calc.SetVormonatePrognose(vormonate);
    }
};

// An object of its own, so that the second business year and the forecast date stay out of the one
// that Jahr returns. It is built on the first call and shared by both versions of Vorausschau.
Mandantenjahr& MitVorjahr() {
    static Mandantenjahr jahr(Stellen);
    // The date is set once 2023 exists, and is skipped if that fails. The result is kept, so later
    // calls meet the same failure in Check.
    static const bool isReady = jahr.Kreis().CreateWJ({2023, 1, 1}, {2023, 12, 31}, false, true).Ok() &&
                                jahr.Kreis().SetPrognoseDatum(2, {2024, 6, 30}).Ok();
    Check(isReady, "the year before");
    return jahr;
}

template<std::int32_t vormonate> Side Vorausschau() {
    Mandantenjahr& jahr = MitVorjahr();
    using Bericht = Prognoseliste<vormonate>;
    const auto bericht = std::make_shared<Ref<Bericht>>();
    const auto run = [&jahr, bericht] {
        const auto spalten = MakeRef<TKostSpaltenSchema>(1000u, 0);
        // The offset counts from the month of the report's date: with 30 June, 1 is July and 6 is
        // December.
        for (std::int16_t monat = 1; monat <= 6; ++monat) {
            TKostSpaltenSchema::Operand& op = spalten->AddSpalte().op[0];
            op.wertart = Wertart::NegativePrognose;
            op.offset = monat;
        }
        *bericht = NeuerBericht<Bericht>(jahr.Kreis(), "1-" + PtString(Berichtszeilen),
                                         "1-" + PtString(Stellen), *spalten, {2024, 6, 30});
        Check(ReadSummen(**bericht, 6)[0] != 0, "its values");
    };
    return {run, 1, [bericht] { bericht->Clear(); }};
}

// Adds the fixed and the variable part of one month, counted from 0 for January. An empty result
// gives 0, and a part that is not filled in adds nothing, as both start at 0.
double Betrag(const Ref<TKostErgebnis>& ergebnis, std::int32_t monat) {
    double fix = 0, variabel = 0;
    if (!ergebnis) return 0;
    (void)ergebnis->GetElementWert(fix, TKostElementWerte::ZeileFix, monat);
    (void)ergebnis->GetElementWert(variabel, TKostElementWerte::ZeileVariabel, monat);
    return fix + variabel;
}

Side Fragen() {
    Mandantenjahr& jahr = Jahr(Stellen);
    return {[&jahr] {
        double summe = 0;
        Ref<TKostErgebnis> ergebnis;
        for (std::uint32_t kst = 1; kst <= Stellen; ++kst) {
            for (std::uint32_t zeile = 1; zeile <= Berichtszeilen; ++zeile) {
                // The question does not depend on the month, yet it is put here for each cell:
                // 1,000 * 300 * 12 = 3,600,000 calls. Outside this loop there would be 300,000, a
                // twelfth of the work to compare with.
                for (std::int32_t monat = 0; monat < Monate; ++monat) {
                    (void)jahr.Werte().GetErgebnisWerte(ergebnis.Out(), zeile, kst, {});
                    summe += Betrag(ergebnis, monat);
                }
            }
        }
        benchmark::DoNotOptimize(summe);
    }};
}

// The months of the year with their sum, which is compared with the plan.
Side Abweichungen() {
    Mandantenjahr& jahr = Jahr(Stellen);
    // Part of the setup, so it is not repeated with each run. The forecast reaches to December,
    // while the report is dated 30 June.
    Check(jahr.Kreis().SetPrognoseDatum(2, {2024, 12, 31}).Ok(), "the forecast date");
    const auto bericht = std::make_shared<Ref<TKostMonateReportDescr>>();
    const auto run = [&jahr, bericht] {
        const auto ohneSpalten = MakeRef<TKostSpaltenSchema>(1000u, 0);
        *bericht =
            NeuerBericht<TKostMonateReportDescr>(jahr.Kreis(), "1-" + PtString(Berichtszeilen),
                                                 "1-" + PtString(Stellen), *ohneSpalten, {2024, 6, 30});
        // Twelve months and their sum make 13 values, although no column was added to the schema.
        // The one checked is the last, at index 12.
        Check(ReadSummen(**bericht, 1 + Monate).back() != 0, "its values");
    };
    return {run, 1, [bericht] { bericht->Clear(); }};
}

Side Vergleiche() {
    Mandantenjahr& jahr = Jahr(Stellen);
    return {[&jahr] {
        double summe = 0;
        Ref<TKostErgebnis> ergebnis;
        for (std::uint32_t kst = 1; kst <= Stellen; ++kst) {
            for (std::uint32_t zeile = 1; zeile <= Berichtszeilen; ++zeile) {
                const auto frage = [&](const Wertfrage& wie, std::int32_t monat) {
                    (void)jahr.Werte().GetErgebnisWerte(ergebnis.Out(), zeile, kst, wie);
                    summe += Betrag(ergebnis, monat);
                };
                // First the months with the default question, then each kind of value for the
                // year, read at Monate - 1 = 11, which is December.
                for (std::int32_t monat = 0; monat < Monate; ++monat) frage({}, monat);
                for (const std::int32_t wertart : Wertarten)
                    frage({.sicht = PeriodeWert::Jahr, .wertart = wertart}, Monate - 1);
            }
        }
        benchmark::DoNotOptimize(summe);
    }};
}

// June as it was and as it was planned, for 5,000 cost centres and 100 rows.
constexpr std::uint32_t Matrixzeilen = 100, Matrixstellen = 5000;
constexpr std::int32_t Juni = 5;

Side Matrix() {
    Mandantenjahr& jahr = Jahr(Matrixstellen);
    (void)jahr.Kreis().SetKStGrouping(true); // two columns for each
    const auto bericht = std::make_shared<Ref<TBABReportDescr>>();
    const auto run = [&jahr, bericht] {
        const auto spalten = MakeRef<TKostSpaltenSchema>(1000u, 0);
        for (const std::int32_t wertart : Wertarten) spalten->AddSpalte().op[0].wertart = wertart;
        *bericht = NeuerBericht<TBABReportDescr>(jahr.Kreis(), "1-" + PtString(Matrixzeilen),
                                                 "1-" + PtString(Matrixstellen), *spalten, {2024, 6, 30});
        // The factor comes from Wertarten, as do the columns added above, so both stay in step
        // when an entry is added. Two columns for each of 5,000 cost centres make 10,000 sums.
        const std::vector<double> summen = ReadSummen(**bericht, Matrixstellen * std::size(Wertarten));
        Check(summen.back() != 0, "its values");
    };
    return {run, 1, [bericht] { bericht->Clear(); }};
}

Side Matrixfragen() {
    Mandantenjahr& jahr = Jahr(Matrixstellen);
    return {[&jahr] {
        double summe = 0;
        Ref<TKostErgebnis> ergebnis;
        for (std::uint32_t zeile = 1; zeile <= Matrixzeilen; ++zeile) {
            for (std::uint32_t kst = 1; kst <= Matrixstellen; ++kst) {
                for (const std::int32_t wertart : Wertarten) {
                    (void)jahr.Werte().GetErgebnisWerte(ergebnis.Out(), zeile, kst, {.wertart = wertart});
                    summe += Betrag(ergebnis, Juni);
                }
            }
        }
        benchmark::DoNotOptimize(summe);
    }};
}

// The folder is static, so each name leads into the same one until the program ends.
// HaendlerzeilenVonHand needs that to find the file of Haendlermeldung.
Path Haendlerdatei(const char* name) {
    static const TemporaryFolder ordner;
    return ordner.Folder() / name;
}

Side Haendlermeldung() {
    Mandantenjahr& jahr = Jahr(Stellen);
    const auto bericht = std::make_shared<Ref<TVWReportDescr>>();
    // The manufacturer has the same numbers.
    const Path nummern = Haendlerdatei("nummern.txt");
    // One rule to a line, with the same pattern on both sides, for one to four places. The highest
    // number here, cost centre 1000, has four.
    constexpr std::string_view regeln = "#;#\n##;##\n###;###\n####;####\n";
    Check(TFileSystemTool::WriteBytes(nummern, {regeln.data(), regeln.size()}).Ok(), "the dealer's numbers");
    const auto run = [&jahr, bericht, nummern] {
        constexpr std::int32_t mandantendaten = 19;
        SettingsMap einstellungen;
        einstellungen.Set(CDestinationManager::Get(mandantendaten) / 10010 / "self.cfg", "Fibu", "KostMap",
                          nummern.Text());
        const auto spalten = MakeRef<TKostSpaltenSchema>(1001u, Monate);
        *bericht = NeuerBericht<TVWReportDescr>(jahr.Kreis(), "1-" + PtString(Berichtszeilen),
                                                "1-" + PtString(Stellen), *spalten, {2024, 6, 30});
        Check((*bericht)->WriteFile(Haendlerdatei("bericht.txt")).Ok(), "the dealer's file");
    };
    return {run, 1, [bericht] { bericht->Clear(); }};
}

// Writes the lines of Haendlermeldung one by one and then compares the sizes of both files. A run
// of Haendlermeldung must therefore have left its bericht.txt before.
Side HaendlerzeilenVonHand() {
    Mandantenjahr& jahr = Jahr(Stellen);
    return {[&jahr] {
        // Binary mode keeps the line ends as they are. Text mode on Windows would add a second \r
        // to each and change the size.
        std::FILE* const datei = std::fopen(Haendlerdatei("hand.txt").Native(), "wb");
        Ref<TKostErgebnis> ergebnis;
        for (std::uint32_t zeile = 1; zeile <= Berichtszeilen; ++zeile) {
            if (zeile % 10 == 0) continue; // a key figure
            for (std::uint32_t kst = 1; kst <= Stellen; ++kst) {
                (void)jahr.Werte().GetErgebnisWerte(ergebnis.Out(), zeile, kst, {});
                double summe = 0;
                for (std::int32_t monat = 0; monat <= Juni; ++monat) summe += Betrag(ergebnis, monat);
                // Sums closer to 0 than 0.001 leave no line. Row 1, cost centre 7 and a sum of 100
                // give ;;06;24;;1;7;+00000100.00, where sign and zeros fill up twelve places.
                if (std::abs(summe) >= 0.001)
                    std::fprintf(datei, ";;06;24;;%u;%u;%+012.2f\r\n", zeile, kst, summe);
            }
        }
        // Closing writes out what is still buffered, so it has to come before the sizes are
        // compared.
        std::fclose(datei);
        Check(TFileSystemTool::FileSize(Haendlerdatei("hand.txt")) ==
                  TFileSystemTool::FileSize(Haendlerdatei("bericht.txt")),
              "the same lines by hand");
    }};
}

const Comparison haendler("the dealer's file, against writing its lines by hand", 3, Haendlermeldung,
                          HaendlerzeilenVonHand);

// With an area of all cost centres, and a voucher on one of two accounts behind each value.
Mandantenjahr& MitBelegen() {
    // Kept apart from the object that Jahr returns, so that the area and the vouchers do not
    // change what other comparisons work on.
    static Mandantenjahr jahr(Stellen);
    static const bool isReady = [] {
        jahr.AddBereich(Gesamtbereich, 0, Stellen);
        UnitOfWork unit(jahr.Base());
        for (std::uint32_t kst = 1; kst <= Stellen; ++kst) {
            for (std::uint32_t zeile = 1; zeile <= Berichtszeilen; ++zeile) {
                if (!Mandantenjahr::HatWerte(zeile, kst)) continue;
                const auto beleg = MakeRef<KostBeleg>(jahr.Base());
                beleg->m_TopfIDWJ = jahr.Wj().TopfId();
                beleg->m_Aktualisiert = 1;
                beleg->m_KostenStelle = kst;
                beleg->m_KostenArt = zeile;
                beleg->m_Herkunft = Fibu;
                // The tens keep the rows apart, and the last digit tells even from odd cost
                // centres: row 1 has accounts 4010 and 4011, row 300 has 7000 and 7001.
                beleg->m_dKonto = 4000 + 10 * zeile + kst % 2;
                beleg->m_Buchungsdatum = {2024, 6, 0};
                beleg->m_WerteArt = Belegwert::Gesamt;
                beleg->m_Betrag = 100;
                Check(beleg->Store().Ok(), "a voucher");
            }
        }
        return unit.Commit().Ok();
    }();
    Check(isReady, "the vouchers");
    return jahr;
}

// Creates the report directly and not through NeuerBericht, so it has to call Init itself, after
// the period has been set.
Side Kontenmatrix() {
    Mandantenjahr& jahr = MitBelegen();
    const auto bericht = std::make_shared<Ref<TKtoLAReportDescr>>();
    const auto run = [&jahr, bericht] {
        const auto zeilen = MakeRef<TKostLayoutSchema>(0u, TKostLayoutSchema::Zeilen, jahr.Kreis());
        zeilen->FillIntervalleByString("1-" + PtString(Berichtszeilen));
        Ref<TKostStelle> alle;
        (void)jahr.Kreis().GetStelle(alle.Out(), Gesamtbereich);
        *bericht = MakeRef<TKtoLAReportDescr>(jahr.Kreis(), zeilen.Get(), alle.Get(), PtDate(2024, 6, 30), 0);
        (void)(*bericht)->SetPeriode(ZeitJahr);
        // The 300 rows alone would not make more than 600 lines, so this passes when lines for
        // accounts have joined them.
        Check((*bericht)->Init().Ok() && (*bericht)->Zeilen().size() > 2 * Berichtszeilen, "the accounts");
        // A month and a year for each of 1,000 cost centres and for the area: 2 * 1,001 = 2,002
        // values.
        Check(ReadSummen(**bericht, 2 * (Stellen + 1)).back() != 0, "its values");
    };
    return {run, 1, [bericht] { bericht->Clear(); }};
}

Side Kontenfragen() {
    Mandantenjahr& jahr = MitBelegen();
    return {[&jahr] {
        double summe = 0;
        Ref<TKostErgebnis> ergebnis;
        for (std::uint32_t zeile = 1; zeile <= Berichtszeilen; ++zeile) {
            // 0 is not a cost centre but stands for the area; the call below puts Gesamtbereich in
            // its place.
            for (std::uint32_t kst = 0; kst <= Stellen; ++kst) {
                for (const PeriodeWert sicht : {PeriodeWert::Monat, PeriodeWert::Jahr}) {
                    (void)jahr.Werte().GetErgebnisWerte(ergebnis.Out(), zeile, kst ? kst : Gesamtbereich,
                                                        {.sicht = sicht});
                    summe += Betrag(ergebnis, Juni);
                }
            }
        }
        for (std::uint32_t kst = 1; kst <= Stellen; ++kst)
            for (const Kontowert& wert : jahr.Werte().GetKontowerte(kst)) summe += wert.werte[0];
        benchmark::DoNotOptimize(summe);
    }};
}

const Comparison konten("the overview with accounts, against asking for both", 3, Kontenmatrix, Kontenfragen);
const Comparison matrix("the cost-centre overview, against asking for its cells", 3, Matrix, Matrixfragen);
const Comparison abweichungen("the deviation analysis, against asking for its figures", 3, Abweichungen,
                              Vergleiche);
const Comparison vormonate("the cost-centre list with previous months, against one without", 1.5,
                           Vorausschau<3>, Vorausschau<0>);
const Comparison liste("the cost-centre list, against asking for its cells", 2.5, Liste, Fragen);

// --- reports that add up the cost centres that they show

// All 1,000 cost centres and what `Bericht` adds them up to, with the first months of the year.
template<class Bericht> Side Summenbericht(std::int16_t monate, std::size_t wertspalten) {
    Mandantenjahr& jahr = Jahr(Stellen);
    (void)jahr.Kreis().SetKStGrouping(true); // the overview has columns for each month
    const auto bericht = std::make_shared<Ref<Bericht>>();
    // The two counts are copied, as run outlives this function and its parameters.
    const auto run = [=, &jahr] {
        const auto spalten = MakeRef<TKostSpaltenSchema>(1000u, 0);
        // The offsets end at 0, the month of the report's date. With monate = 5 and 28 May they
        // are -4 to 0, so January to May. A 28th exists in each month.
        for (std::int16_t monat = 0; monat < monate; ++monat)
            spalten->AddSpalte().op[0].offset = static_cast<std::int16_t>(monat + 1 - monate);
        *bericht = NeuerBericht<Bericht>(jahr.Kreis(), "1-" + PtString(Berichtszeilen),
                                         PtString(ErsterBereich) + "-" + (ErsterBereich + Bereiche - 1),
                                         *spalten, {2024, monate, 28});
        Check(ReadSummen(**bericht, wertspalten).back() != 0, "its values");
    };
    return {run, 1, [bericht] { bericht->Clear(); }};
}

// Of the areas or the total, and of all cost centres.
Side Summenfragen(std::int32_t monate, std::vector<std::uint32_t> stellen) {
    Mandantenjahr& jahr = Jahr(Stellen);
    // Numbers from ErsterBereich on are passed over, so an area is asked for when the caller has
    // listed it, and not a second time.
    for (const std::uint32_t kst : jahr.Stellen())
        if (kst < ErsterBereich) stellen.push_back(kst);
    return {[&jahr, monate, stellen] {
        double summe = 0;
        Ref<TKostErgebnis> ergebnis;
        for (std::uint32_t zeile = 1; zeile <= Berichtszeilen; ++zeile) {
            for (const std::uint32_t kst : stellen) {
                for (std::int32_t monat = 0; monat < monate; ++monat) {
                    (void)jahr.Werte().GetErgebnisWerte(ergebnis.Out(), zeile, kst, {});
                    summe += Betrag(ergebnis, monat);
                }
            }
        }
        benchmark::DoNotOptimize(summe);
    }};
}

constexpr std::int16_t JeStelle = 5; // columns at most

// Gives Comparison a function without parameters. With 12 months, the total and 1,000 cost centres
// it stands for 300 * 1,001 * 12 = 3,603,600 questions.
template<std::int32_t monate> Side MitGesamt() {
    return Summenfragen(monate, {TKostStelleExt::Gesamt});
}

const Comparison bereiche(
    "the area comparison, against asking for its cells", 3,
    [] { return Summenbericht<TBereichsVglReportDescr>(Monate, Monate); },
    [] {
        std::vector<std::uint32_t> alle;
        for (std::uint32_t i = 0; i < Bereiche; ++i) alle.push_back(ErsterBereich + i);
        return Summenfragen(Monate, alle);
    });
const Comparison kostenarten(
    "the cost-type list by categories, against asking for it", 3,
    [] { return Summenbericht<TKostKoALstCategoryReportDescr>(Monate, Monate); }, MitGesamt<Monate>);
// Five months for each cost centre and for the total make 1,001 * 5 = 5,005 value columns, and the
// questions cover the same five.
const Comparison kostenstellen(
    "the cost-centre overview by categories, against asking for it", 3,
    [] { return Summenbericht<TKostKStUebCategoryReportDescr>(JeStelle, (Stellen + 1) * JeStelle); },
    MitGesamt<JeStelle>);
// The value columns follow the 300 rows here and not the months, so a single month is enough to
// fill them.
const Comparison uebersicht(
    "the cost-type overview by categories, against asking for it", 3,
    [] { return Summenbericht<TKostKoAUebCategoryReportDescr>(1, Berichtszeilen); }, MitGesamt<1>);

} // namespace
