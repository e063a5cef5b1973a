/*
 * Frames runs over master data and picks the sections they touch. AlsGanzes puts NurLesend into a
 * unit of work; FuerAlle walks the five sections in a fixed order, and FuerEigene is FuerAlle with
 * DarfAendern asked before each step. The two pairs don't call each other, so a caller nests them,
 * with FuerEigene inside the function it gives to AlsGanzes.
 */
#include "gesamtlauf.h"

#include "fwcore/progress.h"
#include "objectdb/readfailure.h"
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "reportdefs/auswertung.h"
#include "utilbox/messagequeue.h"

#include <array>

inline namespace zerna {

using namespace models;

namespace {

JointUnitOfWork BeginneLauf(const TBasisKostKreis& kreis) {
    // A project makes the unit for its own TKostKreis; all others join their base with itself.
    const auto* const eigener = dynamic_cast<const TKostKreis*>(&kreis);
    if (eigener && eigener->GetProject()) return eigener->GetProject()->MitModellen(First::Own);
    PtBase& base = kreis.GetRecord()->Base();
    return {base, base, First::Own};
}

} // namespace

Status models::AlsGanzes(TBasisKostKreis& kreis, const Lauf& tue) {
    JointUnitOfWork unit = BeginneLauf(kreis);
    if (!unit.Begun().Ok()) return unit.Begun();
    const Status done = NurLesend(kreis, tue);
    return done.Ok() ? unit.Commit() : done;
}

Status models::NurLesend(TBasisKostKreis& kreis, const Lauf& tue) {
    const LogGroup zusammen;
    Stammlauf lauf(kreis);
    return tue(lauf);
}

bool models::DarfAendern(TBasisKostKreis& kreis, const Abschnitt& abschnitt) {
    constexpr std::uint32_t stellen = StammKostenstellen | StammKategorien;
    if (abschnitt.stamm & stellen && TKostAuswertung::IsKompakt(kreis)) return false;
    // One bit of its own is enough: with stamm 6 and m_ulGlobalStamm 2, 4 is left and the section
    // may be changed.
    const std::uint32_t eigene = abschnitt.stamm & ~kreis.GetRecord()->m_ulGlobalStamm;
    if (eigene) return true;
    GetMessageQueue().Info() << abschnitt.name << " gehören zum Modell " << kreis.GetModellNr()
                             << " und bleiben, wie sie sind.";
    return false;
}

Status models::FuerAlle(const TBasisKostKreis& kreis, const PtString& was, const Schritt& schritt) {
    const std::array alle{&kategorienstamm, &stellenstamm, &zeilenstamm, &verteilungsstamm,
                          &auswertungsstamm};
    std::int32_t fertig = 0;
    for (const Abschnitt* const abschnitt : alle) {
        const ProgressScope anzeige(was + " " + abschnitt->name);
        // Counted before the step, so the display runs 0, 20, 40, 60, 80.
        if (!anzeige.Show(100 * fertig++ / static_cast<std::int32_t>(alle.size()))) return Status::Stopped;
        if (const Status done = schritt(*abschnitt); !done.Ok()) return done;
    }
    // A failed read that no step has reported still spoils the result here.
    return AnswerFailedReadOf(*kreis.GetMandantBase());
}

Status models::FuerEigene(TBasisKostKreis& kreis, const PtString& was, const Schritt& schritt) {
    return FuerAlle(kreis, was, [&](const Abschnitt& abschnitt) {
        return DarfAendern(kreis, abschnitt) ? schritt(abschnitt) : Status();
    });
}

} // namespace zerna
