// The plan of a new fiscal year, against storing the same values.

#include "comparison.h"
#include "mandantenjahr.h"

#include <memory>
#include <unordered_map>

namespace {

using Block = TKostElementWerte::Block;

// A second year, and two alternatives that have values of their own beside the plan.
Mandantenjahr& MitAlternativen() {
    // The client is made once for both sides, apart from those in Jahr, because the alternatives
    // and the second year change it for good.
    static Mandantenjahr jahr(1000);
    // Runs once, after the client exists. The alternatives and the method of projection are in
    // place before the year 2025 is created.
    static const bool isReady = [] {
        TKostKreis& kreis = jahr.Kreis();
        Alternativplan eigenstaendige;
        eigenstaendige.abhaengig = false;
        for (const std::int32_t nummer : {1, 2})
            Check(kreis.GetProject()->CreateSimulation(eigenstaendige, nummer, {.von = 0}).Ok(),
                  "an alternative");
        return kreis.SetPlanhochrechnung(Planmethode::Plan, 3).Ok() &&
               kreis.CreateWJ({2025, 1, 1}, {2025, 12, 31}, false, false).Ok();
    }();
    Check(isReady, "the second year");
    return jahr;
}

TKostWJ& Folgejahr() {
    // The list counts from 0, and entry 0 is the year 2024 from the constructor.
    return *MitAlternativen().Kreis().AlleWJ()[1];
}
// Serves both sides as prepare, so each run starts without a plan in the new year and has to store
// it in full.
void NimmPlanWeg() {
    Check(Folgejahr().ResetPlanwerte(0).Ok(), "taking the plan away");
}
void Plane() {
    Check(MitAlternativen().Kreis().BerechnePlanzahlen(1).Ok(), "the plan of the new year");
}

const Comparison neuesJahr(
    "the plan of a new fiscal year, against storing it", 3,
    []() -> Side {
        return {Plane, 1, NimmPlanWeg};
    },
    []() -> Side {
        struct Reihe {
            TKostWerteKSt::Eintrag eintrag;
            Block werte;
        };
        // The values to be stored must exist before they can be read. They are copied into the map
        // by cost centre, so they outlast the removal that comes before the first timed run.
        Plane();
        auto plan = std::make_shared<std::unordered_map<std::uint32_t, std::vector<Reihe>>>();
        const auto lies = [&](TKostWerteKSt& each) {
            for (const TKostWerteKSt::Eintrag& eintrag : each.GetEintraege())
                (*plan)[each.GetRecord()->m_ulKSt].push_back(
                    {eintrag, *each.GetWerte(eintrag.zeile, eintrag.index)});
            return Status();
        };
        Check(Folgejahr().GetWerteContent()->Werte().ChangeAll(lies).Ok(), "reading the plan");
        return {[plan] {
                    const auto schreibe = [&](TKostWerteKSt& each) {
                        Status stored;
                        // A cost centre without entries gets an empty list here, and its status
                        // stays as it was created. Otherwise |= gathers the results of the single
                        // writes.
                        for (const auto& [eintrag, werte] : (*plan)[each.GetRecord()->m_ulKSt])
                            stored |= each.SetWerte(eintrag.zeile, eintrag.index, DestProjektion, werte);
                        return stored;
                    };
                    Check(Folgejahr().GetWerteContent()->Werte().ChangeAll(schreibe).Ok(),
                          "storing the plan");
                },
                1, NimmPlanWeg};
    });

} // namespace
