// Risks of a client, and plan alternatives that count them in. Both fiscal years begin in January unless a
// test says otherwise.
#pragma once

#include "planning/risiken.h"
#include "planning/risikosimulation.h"
#include "reports/betrieb.h"

// An impact on row 10 of cost centre 1, unless it says otherwise.
struct Auswirkung {
    // An amount, or a percentage of the plan if prozentual is set.
    double wert = 0;
    bool prozentual = false;
    // With an empty text, all occurrences fall into the first month: three times 30 give 90 there.
    const char* rhythmus = "Monatlich";
    // How often it occurs; 0 counts as once.
    std::int32_t anzahl = 1;
    PtDate erstmals{2024, 1, 1};
    std::uint32_t zeile = 10, kst = 1;
    std::int32_t kreis = 0;
};

// Lets a test describe risks in a few words and read the plan with them. A failing helper reports
// through EXPECT and lets the test go on.
class Risikotest : public Berichtstest {
protected:
    using Berichtstest::Berichtstest;
    using Typ = TKostRisikoAuswirkungContainer::Typ;

    static constexpr std::int32_t Simulation = 5; // the alternative that counts risks in

    // Fetches the risk, or creates it if the year has none with this number. After a deletion the
    // same call therefore returns a new, empty one.
    Ref<TKostRisiko> Risiko(std::int32_t nummer, std::int32_t jahr = 2024) {
        Ref<TKostRisikoContainer> risiken;
        Wj(jahr)->GetRisikoContainer(risiken.Out());
        Ref<TKostRisiko> risiko;
        if (!risiken->Get(risiko.Out(), nummer).Ok()) {
            EXPECT_EQ(risiken->CreateRisiko(risiko.Out(), nummer), 0);
        }
        return risiko;
    }
    // Each call asks for number 1 and relies on getting the next free one, so repeated calls give
    // a risk several impacts.
    Ref<TKostRisikoAuswirkung> Add(const Ref<TKostRisiko>& risiko, const Auswirkung& auswirkung,
                                   Typ typ = Typ::Eintritt) {
        Ref<TKostRisikoAuswirkung> neue;
        std::int32_t nummer = 1;
        EXPECT_EQ(TKostRisikoAuswirkungContainer(*risiko, typ).CreateAuswirkung(neue.Out(), nummer), 0);
        Setze(neue, auswirkung);
        return neue;
    }
    // Overwrites every field set here, including those left at their defaults, so nothing of an
    // earlier setting remains. It would hide the Setze of Jahr, which the using declaration below
    // brings back.
    void Setze(const Ref<TKostRisikoAuswirkung>& auswirkung, const Auswirkung& werte) {
        Aendere(auswirkung, [&](TKostRisikoAuswirkung& neue) {
            neue.SetProzentual(werte.prozentual);
            Risikoauswirkung& record = *neue.GetDBObj();
            record.m_dWert = werte.wert;
            record.m_strPeriodizitaet = werte.rhythmus;
            record.m_nAnzahl = werte.anzahl;
            record.m_dateErstmals = werte.erstmals;
            record.m_ulZeile = werte.zeile;
            record.m_ulKSt = werte.kst;
            record.m_nKostKreis = werte.kreis;
        });
    }
    using Jahr::Setze;

    // Makes the alternative at first.
    Ref<TKostRisikoSimulation> Zaehle(const std::vector<Risikowahl>& gewaehlte, std::uint32_t basis = 0) {
        Ref<TKostRisikoSimulation> simulation;
        const TKostRisikoSimulationen alle(host.Project());
        if (!alle.Get(simulation.Out(), Simulation).Ok()) {
            // The alternative has to exist before it can be marked as one that counts risks.
            EXPECT_EQ(host.Project().CreateSimulation({}, Simulation), 0);
            EXPECT_EQ(host.Project().SetSimulationRisikosimulation(Simulation, true, basis), 0);
            EXPECT_EQ(alle.CreateSimulation(simulation.Out(), Simulation), 0);
        }
        for (const Risikowahl& wahl : gewaehlte) {
            // Chosen for the fiscal year 2024 of the first unit.
            EXPECT_EQ(simulation->SetSimulationsItem(*Wj(), wahl), 0);
        }
        return simulation;
    }
    // An empty result means that there are no values, which differs from twelve zeros.
    Monate Plan(std::uint32_t zeile = 10, std::uint32_t kst = 1, std::int32_t alternative = Simulation,
                std::int32_t jahr = 2024) {
        return Frage(zeile, kst, Wertfrage{alternative, PeriodeWert::Monat, Wertart::Plan}, jahr).monate;
    }
};
