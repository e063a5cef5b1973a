/*
 * Holds together the nested units of work of an import: m_unit outside, and inside it one run for
 * each fiscal year that is touched, begun on first use. The checks tell a record why it is
 * refused, whereas a lock held by somebody else is entered as a failure of the import's own year.
 * Commit goes from the innermost run outwards and reaches m_unit only if every run succeeded.
 */
#include "importlauf.h"

#include "costcentres/kostenstelle.h"
#include "fwcore/waehrung.h"
#include "utilbox/messagequeue.h"
#include "values/wertekst.h"

#include <algorithm>
#include <ranges>

inline namespace zerna {

using namespace imports;

Importlauf::Importlauf(TKostKreis& kreis_, TKostWJ& wj_, const Buchungsformat& format_)
    : kreis(kreis_)
    , wj(wj_)
    , format(format_)
    , m_nutzer(Sichtbeschraenkung(*kreis.GetMandantBase()))
    , m_unit(kreis.GetProject()->MitModellen(First::Shared)) {
    (void)kreis.GetProject()->GetWaehrung(waehrung.Out());
    if (waehrung) hauswaehrung = waehrung->GetISOCode(waehrung->GetHauswaehrung());
    (void)Lauf(wj);
}

// A vector doesn't promise to destroy its elements from the back, but the runs must end in reverse
// order, and before m_unit.
Importlauf::~Importlauf() {
    while (!m_laeufe.empty()) m_laeufe.pop_back();
}

Buchungslauf& Importlauf::Lauf(TKostWJ& jahr) {
    // One run for each year, found by the address of its object. The runs are held by pointer, so
    // a returned reference survives the growth of the vector.
    const auto found =
        std::ranges::find_if(m_laeufe, [&](const auto& each) { return each->wj.Get() == &jahr; });
    if (found != m_laeufe.end()) return (*found)->lauf;
    return m_laeufe.emplace_back(std::make_unique<Jahreslauf>(jahr))->lauf;
}

Ref<TKostWJ> Importlauf::Jahr(const PtDate& datum, Importsatz& satz) const {
    if (datum.IsEmpty() || wj.IsInWJ(datum)) return Ref<TKostWJ>::Hold(&wj);
    Ref<TKostWJ> jahr;
    satz.ohneJahr = !kreis.GetKostWJAt(datum, jahr.Out()).Ok();
    // An earlier fault of the record must not be erased by a year that is found.
    satz.fehlerhaft = satz.fehlerhaft || satz.ohneJahr;
    return jahr;
}

void Importlauf::PruefeSicht(Importsatz& satz) const {
    PruefeSicht(satz.kst, satz);
    PruefeSicht(static_cast<std::uint32_t>(satz.gegenKst), satz);
}

void Importlauf::PruefeSicht(std::uint32_t kst, Importsatz& satz) const {
    Ref<TKostStelle> stelle;
    // A record already refused gets no second reason. A cost centre that doesn't exist passes
    // here; PruefeKostenstelle reports that of the record itself.
    if (m_nutzer && !satz.verworfen && kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(kst)).Ok() &&
        !stelle->HasUserRight(*m_nutzer))
        satz.Verwirf("Sie dürfen die Kostenstelle " + PtString(kst) + " nicht sehen.");
}

bool Importlauf::PruefeKostenstelle(Importsatz& satz) const {
    Ref<TKostStelle> stelle;
    if (!kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(satz.kst)).Ok()) {
        satz.Vermisse("Kostenstelle", satz.kst);
        return false;
    }
    if (!stelle->IsBereich()) return true;
    satz.Verwirf("Die Kostenstelle " + PtString(satz.kst) +
                 " ist ein Bereich. Auf Bereiche können keine Werte importiert werden.");
    return false;
}

TKostWerteKSt* Importlauf::Werte(TKostWJ& jahr, std::uint32_t kst) {
    TKostWerteKSt* const werte = Lauf(jahr).Werte(kst);
    // Entered in the run of the import's own year, even if the values belong to another one;
    // Failure gathers from all runs.
    if (!werte) (void)ScheitertAnSperre(Status::Locked);
    return werte;
}

void Importlauf::Speichere(TKostWJ& jahr, std::uint32_t kst) {
    Buchungslauf& lauf = Lauf(jahr);
    // Without a cost centre, with kst 0, nothing is stored.
    if (TKostWerteKSt* const werte = kst ? lauf.Werte(kst) : nullptr)
        (void)lauf.Scheitere(werte->Speichere());
}

bool Importlauf::ScheitertAnSperre(Status done) {
    return done == Status::Locked && !Lauf(wj).Scheitere(done).Ok();
}

void Importlauf::Beanstande(Status failure, const PtString& grund, Importsatz& satz) {
    // A lock is no fault of the record, so its reason goes straight to the user.
    if (ScheitertAnSperre(failure))
        GetMessageQueue().Error() << grund;
    else
        satz.Beanstande(grund);
}

Status Importlauf::Failure() const {
    Status failure;
    for (const auto& each : m_laeufe) failure |= each->lauf.Failure();
    return failure;
}

Status Importlauf::Commit() {
    Status committed;
    for (const auto& each : m_laeufe | std::views::reverse) {
        // After the first failure the outer runs are not committed any more, nor is m_unit.
        if (committed.Ok()) committed = each->lauf.Commit();
    }
    return committed.Ok() ? m_unit.Commit() : committed;
}

} // namespace zerna
