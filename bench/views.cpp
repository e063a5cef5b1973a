// Views of the data cube against the questions that they ask.

#include "comparison.h"
#include "mandantenjahr.h"

#include "fwcore/wuerfel.h"
#include "fwcore/wuerfelansicht.h"
#include "reportdefs/spaltenschema.h"

namespace {

constexpr std::uint32_t Stellen = 100;
constexpr std::int32_t Monate = 12;
// The number under which the columns are stored. The view names it in its text, so both have to
// agree.
constexpr std::uint32_t Spaltenschema = 1;

// Each month as it was and as it was planned. The cube asks the installation that was made last.
Mandantenjahr& MitSpalten() {
    static Mandantenjahr jahr(Stellen);
    Ref<TKostSpaltenSchema> schema;
    const TKostSpaltenSchemen schemen(jahr.Kreis());
    // The year is static but this function runs for both sides. The second call finds the columns
    // stored and must not create them again.
    if (schemen.Get(Spaltenschema, schema.Out()).Ok()) return jahr;
    Check(TKostSpaltenSchemen(jahr.Kreis()).CreateSpaltenSchema(Spaltenschema, schema.Out()).Ok() &&
              jahr.Kreis().SetPrognoseDatum(2, {2024, 12, 31}).Ok(),
          "the columns");
    // Makes 24 columns in pairs, one pair for each month. Column 5 takes Wertarten[1] and the
    // offset 5 / 2 = 2, which is the third month.
    for (std::int32_t spalte = 0; spalte < 2 * Monate; ++spalte) {
        TKostSpaltenSchema::Operand& op = schema->AddSpalte().op[0];
        op.wertart = Wertarten[spalte % 2];
        op.monat = MonatErster;
        op.offset = static_cast<std::int16_t>(spalte / 2);
    }
    // Saving needs the lock. && stops at the first step that fails, and the check reports it.
    Check(schema->LockObject().Ok() && schema->SaveDBObj().Ok() && schema->UnLockObject().Ok(),
          "storing the columns");
    return jahr;
}

// From its layout to the last of 500 rows for each cost centre.
Side Ansicht() {
    Mandantenjahr& jahr = MitSpalten();
    // Cube, view and layout are made anew in each run, so nothing of an earlier view is reused.
    // Only the year itself stays in memory.
    return {[&jahr] {
        const auto wuerfel = MakeRef<TWuerfel>();
        const std::uint32_t mandant = jahr.Kreis().GetProject()->GetMandant()->GetMandantNr();
        const auto ansicht =
            MakeRef<TWuerfelAnsicht>(*wuerfel, wuerfel->LoadBereich(mandant, {2024, 6, 30}, 1));
        // Numbers are appended as text, so the lists read from 1 to the last row and from 1 to 100
        // for the cost centres.
        const PtString wunsch = PtString("<ansicht><auswahl>1</auswahl><koamodus>2</koamodus><koaliste>1-") +
                                Zeilen + "</koaliste><kstmodus>2</kstmodus><kstliste>1-" + Stellen +
                                "</kstliste><spaltenschema>" + Spaltenschema + "</spaltenschema></ansicht>";
        Check(ansicht->Einstellungen().ReadText(wunsch).Ok() &&
                  ansicht->LoadAnsicht("Kost 1", "KStInfo").Ok(),
              "the view");
        double summe = 0;
        std::size_t zellen = 0;
        std::vector<TDataInterface::Antwort> werte;
        for (std::int32_t zeile = 0; zeile < ansicht->GetRowCount(); ++zeile) {
            ansicht->GetZeile(zeile, werte);
            // Some rows of the view, such as headings, stand for no row of the unit. They are left
            // out, or the count of cells would be too high.
            if (ansicht->GetRowFormat(zeile).zelle.zeile.IsNone()) continue;
            for (const auto& antwort : werte) summe += antwort.wert;
            zellen += werte.size() - 1; // the first one is a text
        }
        // 500 rows, 100 cost centres and 24 columns are 1,200,000 cells. A view that left some out
        // would not be comparable with the questions below.
        Check(summe != 0 && zellen == Zeilen * Stellen * 2 * Monate, "its values");
    }};
}

Side Fragen() {
    Mandantenjahr& jahr = MitSpalten();
    return {[&jahr] {
        double summe = 0, fix = 0, variabel = 0;
        Ref<TKostErgebnis> ergebnis;
        // Walks through the cells in the order of the view: cost centre, row, column. Column and
        // month belong together as in MitSpalten.
        for (std::uint32_t kst = 1; kst <= Stellen; ++kst) {
            for (std::uint32_t zeile = 1; zeile <= Zeilen; ++zeile) {
                for (std::int32_t spalte = 0; spalte < 2 * Monate; ++spalte) {
                    const Wertfrage frage{.wertart = Wertarten[spalte % 2]};
                    (void)jahr.Werte().GetErgebnisWerte(ergebnis.Out(), zeile, kst, frage);
                    // Without a result there is nothing to read, and the cell adds nothing.
                    if (!ergebnis) continue;
                    (void)ergebnis->GetElementWert(fix, TKostElementWerte::ZeileFix, spalte / 2);
                    (void)ergebnis->GetElementWert(variabel, TKostElementWerte::ZeileVariabel, spalte / 2);
                    summe += fix + variabel;
                }
            }
        }
        benchmark::DoNotOptimize(summe);
    }};
}

// Neither side gives a count, as both go through the same cells and are compared as a whole.
const Comparison ansicht("a view of 100 cost centres, against asking for its cells", 3, Ansicht, Fragen);

} // namespace
