// What it costs that a plan counts risks in.

#include "bericht.h"
#include "comparison.h"
#include "mandantenjahr.h"

#include "planning/risiken.h"
#include "planning/risikosimulation.h"
#include "reports/kostenstellenliste.h"

#include <memory>

namespace {

// Sets a cost-centre list under plan alternative 1, which counts risks in, against the same list
// under alternative 0. MitRisiken creates one year with a simulation and 1,000 risks on first use,
// and both sides work on it, so that the alternative is all that differs. A run builds the list
// and reads its sums; the prepare step drops the old list and changes a risk.
constexpr std::uint32_t Berichtszeilen = 300, Stellen = 1000, Risiken = 1000;
constexpr std::int32_t Monate = 12, Simulation = 1;

// Each risk raises a planned row by a percentage, and adds an amount where nothing is planned.
void AddRisiken(Mandantenjahr& jahr, TKostRisikoSimulation& simulation) {
    Ref<TKostRisikoContainer> risiken;
    jahr.Wj().GetRisikoContainer(risiken.Out());
    for (std::uint32_t i = 1; i <= Risiken; ++i) {
        Ref<TKostRisiko> risiko;
        auto nummer = static_cast<std::int32_t>(i);
        Check(risiken->CreateRisiko(risiko.Out(), nummer).Ok(), "a risk");
        // Risk i acts on cost centre i, so each of the 1,000 gets two impacts: number 1 is a
        // percentage, number 2 an amount.
        for (const bool prozentual : {true, false}) {
            const auto auswirkung = MakeRef<Risikoauswirkung>(jahr.Base());
            auswirkung->m_ulTopfWj = jahr.Wj().TopfId();
            auswirkung->m_ulRisiko = i;
            auswirkung->m_ulNummer = prozentual ? 1 : 2;
            auswirkung->m_nBetragsArt = prozentual;
            auswirkung->m_dWert = 12.5;
            auswirkung->m_strPeriodizitaet = "Monatlich";
            auswirkung->m_dateErstmals = {2024, 1, 1};
            auswirkung->m_nAnzahl = Monate;
            auswirkung->m_ulKSt = i;
            // The search goes up from row 1 to the first whose HatWerte answer equals prozentual:
            // a row with values for the percentage, one without for the amount. It relies on each
            // cost centre having both kinds.
            auswirkung->m_ulZeile = 1;
            while (Mandantenjahr::HatWerte(auswirkung->m_ulZeile, i) != prozentual) ++auswirkung->m_ulZeile;
            Check(auswirkung->Store().Ok(), "an impact");
        }
        Check(simulation.SetSimulationsItem(jahr.Wj(), {i}).Ok(), "choosing it");
    }
}

Mandantenjahr& MitRisiken() {
    static Mandantenjahr jahr(Stellen); // the others have no plan alternatives
    static const bool isReady = [] {
        TKostProjectImp& project = *jahr.Kreis().GetProject();
        Ref<TKostRisikoSimulation> simulation;
        UnitOfWork unit(jahr.Base());
        // The project gets the simulation first, and the later steps use the same number. A
        // failure stops the chain, and AddRisiken needs the object that the last call delivers.
        Check(project.CreateSimulation({}, Simulation).Ok() &&
                  project.SetSimulationRisikosimulation(Simulation, true, 0).Ok() &&
                  TKostRisikoSimulationen(project).CreateSimulation(simulation.Out(), Simulation).Ok(),
              "the simulation");
        AddRisiken(jahr, *simulation);
        return unit.Commit().Ok();
    }();
    Check(isReady, "the risks");
    return jahr;
}

// Twelve planned months of 300 rows for 1,000 cost centres. A risk was changed before, so that nothing is
// known any more.
template<std::int32_t alternative> Side Planliste() {
    Mandantenjahr& jahr = MitRisiken();
    const auto bericht = std::make_shared<Ref<TKoLiReportDescr>>();
    const auto run = [&jahr, bericht] {
        const auto spalten = MakeRef<TKostSpaltenSchema>(1000u, 0);
        // Offsets count from the report's date, 31 January, so 0 to 11 are January to December.
        for (std::int16_t monat = 0; monat < Monate; ++monat) {
            TKostSpaltenSchema::Operand& op = spalten->AddSpalte().op[0];
            op.wertart = Wertart::Plan;
            op.offset = monat;
        }
        *bericht =
            NeuerBericht<TKoLiReportDescr>(jahr.Kreis(), "1-" + PtString(Berichtszeilen),
                                           "1-" + PtString(Stellen), *spalten, {2024, 1, 31}, alternative);
        Check(ReadSummen(**bericht, Monate)[0] != 0, "its values");
    };
    const auto prepare = [&jahr, bericht] {
        bericht->Clear();
        Ref<TKostRisikoContainer> risiken;
        jahr.Wj().GetRisikoContainer(risiken.Out());
        Ref<TKostRisiko> risiko;
        // Flipping the lowest bit makes a real change on each call, say from 0 to 1 and then back
        // to 0, so the value does not grow with the number of calls.
        Check(risiken->Get(risiko.Out(), 1).Ok() &&
                  EditObject(*risiko, [&] { risiko->GetDBObj()->m_ulKategorie ^= 1; }).Ok(),
              "changing a risk");
    };
    return {run, 1, prepare};
}

const Comparison bericht("a report with 1,000 risks, against the same on the plan", 3, Planliste<Simulation>,
                         Planliste<0>);

} // namespace
