// The data cube's cells against the questions that they ask.

#include "comparison.h"
#include "mandantenjahr.h"

#include "fwcore/wuerfel.h"

#include <random>

namespace {

// Asks the data cube for a million cells and, on the other side, asks the client's values for the
// results behind the same cells. Both sides use the year from Jahr and the one list from Zellen.
// The cube gives a cell in one call, while Fragen fetches a result and adds its fixed and variable
// parts.
constexpr std::uint32_t Stellen = 1000;

// Row and cost centre count from 1, the month from 0.
struct Zelle {
    std::uint32_t zeile, kst;
    std::int32_t monat, wertart;
};

// The same million for both sides.
const std::vector<Zelle>& Zellen() {
    static const std::vector<Zelle> zellen = [] {
        // The standard fixes the sequence of this generator, and braces evaluate from left to
        // right, so the cells are the same in each run.
        std::mt19937 zufall(25);
        // Gives 0 to grenze - 1: a month from 0 to 11, or with 1 added a cost centre from 1 to
        // 1000.
        const auto bis = [&](std::uint32_t grenze) { return static_cast<std::uint32_t>(zufall()) % grenze; };
        std::vector<Zelle> neue(1'000'000);
        for (Zelle& zelle : neue)
            zelle = {1 + bis(Zeilen), 1 + bis(Stellen), static_cast<std::int32_t>(bis(12)),
                     Wertarten[bis(2)]};
        return neue;
    }();
    return zellen;
}

Side Wuerfel() {
    Mandantenjahr& jahr = Jahr(Stellen);
    Check(jahr.Kreis().SetPrognoseDatum(2, {2024, 12, 31}).Ok(), "the forecast date");
    const auto wuerfel = MakeRef<TWuerfel>();
    const std::uint32_t mandant = jahr.Kreis().GetProject()->GetMandant()->GetMandantNr();
    Ref<TDataInterface> kost;
    Check(
        wuerfel->GetDataInterface(wuerfel->LoadBereich(mandant, {2024, 6, 30}, 1), "Kost 1", kost.Out()).Ok(),
        "the cube");
    return {[wuerfel, kost] {
        double summe = 0;
        WerteDefinition frage;
        frage.periodenModus = 0;
        frage.unterModus = 4;
        for (const Zelle& zelle : Zellen()) {
            frage.wertArt = zelle.wertart; // the same codes
            // The cube counts months from 1, so month 0 is asked for as 1.
            frage.periode = {0, zelle.monat + 1, 0};
            // Starts at 0 for each cell because the status is ignored; a value from the cell
            // before must not count twice.
            double wert = 0;
            (void)kost->GetWert({4, {}, zelle.zeile, zelle.kst}, frage, wert);
            summe += wert;
        }
        // Shows that values were found, and keeps the sum in use.
        Check(summe != 0, "its values");
    }};
}

Side Fragen() {
    Mandantenjahr& jahr = Jahr(Stellen);
    return {[&jahr] {
        double summe = 0;
        Ref<TKostErgebnis> ergebnis;
        for (const Zelle& zelle : Zellen()) {
            (void)jahr.Werte().GetErgebnisWerte(ergebnis.Out(), zelle.zeile, zelle.kst,
                                                {.wertart = zelle.wertart});
            for (const std::int32_t art : {TKostElementWerte::ZeileFix, TKostElementWerte::ZeileVariabel}) {
                double wert = 0;
                // Without a result both parts count as 0. The month goes in from 0 here.
                if (ergebnis) (void)ergebnis->GetElementWert(wert, art, zelle.monat);
                summe += wert;
            }
        }
        Check(summe != 0, "its values");
    }};
}

const Comparison cube("a million cells of the data cube, against asking for them", 3, Wuerfel, Fragen);

} // namespace
