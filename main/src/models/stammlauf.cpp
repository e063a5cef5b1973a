/*
 * Holds the state and the answers that one run over a unit's master data shares: whether the run
 * may start, how its messages read and what it has already looked up. The BereitFuer checks come
 * before any change. While records are handled, the Hat methods test their references and note a
 * gap in m_hatAlleBezuege. Steps that need records still to come are put off with Danach and
 * carried out by Nachholen at the end.
 */
#include "models/stammlauf.h"

#include "costcentres/kostcategories.h"
#include "costcentres/stellenverwaltung.h"
#include "project/change.h"
#include "reportdefs/auswertung.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/messagequeue.h"

#include <algorithm>

inline namespace zerna {

using namespace models;

Stammlauf::Stammlauf(TBasisKostKreis& unit)
    : kreis(unit)
    , istNeu(unit.GetZeilenVerwaltung()->Alle().empty())
    , konten(unit)
    , stufen(unit) {}

bool Stammlauf::IsGesperrt() const {
    const PtBase* const base = kreis.GetMandantBase();
    return TObject::IsLocked(kreis.GetRecord()) || (base && TObject::ProjectLocked(*base).Ok());
}

Status Stammlauf::BereitFuerKopie(const char* was, bool istLeer) const {
    // A copy needs a locked unit that has none of these records yet. If the lock is missing, the
    // message names only that, even when there are records too.
    if (IsGesperrt() && istLeer) return Status::Done;
    GetMessageQueue().Error() << "Kopieren " << was << " nicht möglich, "
                              << (IsGesperrt() ? "es wurden schon welche angelegt!"
                                               : "da der Kostkreis nicht gesperrt ist.");
    return Status::Failed;
}

Status Stammlauf::BereitFuerAbgleich(const char* was, bool nurPruefen) const {
    if (nurPruefen || IsGesperrt()) return Status::Done;
    GetMessageQueue().Error() << "Ein Abgleich " << was
                              << " ist nicht möglich, da der Kostkreis nicht gesperrt ist.";
    return Status::Failed;
}

Status Stammlauf::Unlesbar(const PtString& element, const PtString& text) const {
    GetMessageQueue().Error() << wovon << ": \"" << text << "\" ist als " << element << " nicht lesbar.";
    return Status::Failed;
}

Status Stammlauf::Fehlt(const PtString& element) const {
    GetMessageQueue().Error() << wovon << ": " << element << " fehlt.";
    return Status::Failed;
}

void Stammlauf::Unbekannt(const PtString& element, const PtString& text) const {
    GetMessageQueue().Warn() << wovon << ": \"" << text << "\" ist als " << element
                             << " nicht bekannt und bleibt außer Acht.";
}

template<class V>
bool Stammlauf::Hat(V& verwaltung, const PtString& element, std::uint32_t von, std::uint32_t bis) {
    // A von of 0 is no reference and passes. A bis below von counts as von alone: 4100 and 0 look
    // for 4100 to 4100, and the warning says "4100". One hit within the range is enough.
    if (von == 0 || !verwaltung.Bereich(von, std::max(von, bis)).empty()) return true;
    Unbekannt(element, bis > von ? PtString(von) + "-" + bis : PtString(von));
    return m_hatAlleBezuege = false;
}

bool Stammlauf::HatZeilen(const PtString& element, std::uint32_t von, std::uint32_t bis) {
    return Hat(*kreis.GetZeilenVerwaltung(), element, von, bis);
}

// Totals have numbers behind those of cost centres, and a compact project needs none.
bool Stammlauf::HatStellen(const PtString& element, std::uint32_t von, std::uint32_t bis) {
    return von > std::uint32_t{TKostStellenVerwaltung::LetzteNummer} || TKostAuswertung::IsKompakt(kreis) ||
           Hat(*kreis.GetStellenVerwaltung(), element, von, bis);
}

Status Stammlauf::Mehrfach(const PtString& was) const {
    GetMessageQueue().Error() << wovon << ": Eine " << was
                              << " konnte nicht importiert werden. Überprüfen Sie, ob eine " << was
                              << " eventuell mehrfach vorhanden ist.";
    // Done in spite of the error message, so that one duplicate doesn't end the run.
    return Status::Done;
}

void Stammlauf::Danach(std::uint32_t nummer, std::function<Status()> schritt) {
    m_danach.emplace(nummer, std::move(schritt));
}

Status Stammlauf::Nachholen() {
    Status result;
    // The queue is emptied before the first step runs, so a step may call Danach without
    // disturbing this loop. After a failure the remaining steps are dropped.
    for (const auto& [nummer, schritt] : std::exchange(m_danach, {}))
        if (result.Ok()) result = schritt();
    return result;
}

Status Stammlauf::KategorieOf(std::int32_t type, const PtString& name, std::uint32_t& nummer) {
    const auto [bekannt, isNeu] = m_kategorien.try_emplace({type, name});
    // The unit is asked only when a pair of type and name comes up for the first time; later the
    // number comes from the map.
    if (isNeu) {
        Ref<TKostCategory> wert;
        const Status found =
            kreis.GetKostCategoriesMgmt()->GetKostCategories(type)->FindOrAdd(wert.Out(), name);
        if (!found.Ok()) return found;
        bekannt->second = wert->GetNummer();
    }
    nummer = bekannt->second;
    return Status::Done;
}

const std::vector<Ref<TKontenbereich>>& Stammlauf::KontenOf(std::uint32_t zeile) {
    if (!m_kontenJeZeile) {
        // The first call groups the ranges of all rows by their number, and later calls read that
        // grouping. A row without ranges gets an empty list.
        m_kontenJeZeile.emplace();
        for (const Ref<TKontenbereich>& bereich : Walk<TKontenbereich>(konten))
            (*m_kontenJeZeile)[bereich->GetKlaNr()].push_back(bereich);
    }
    return (*m_kontenJeZeile)[zeile];
}

} // namespace zerna
