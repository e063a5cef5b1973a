/*
 * Takes over postings from another program and turns each into vouchers in one or both units. Open
 * prepares the units for a date, Clear can delete the batches of an earlier run, Insert posts one
 * entry after the other, and Close returns the number of failed entries. An entry is converted to
 * home currency once, then Buche finds its batch, assigns its accounts and posts amount and
 * quantity as separate vouchers. Batches are made when first needed and kept in m_stapel, which
 * must hold only batches that are still stored.
 */
#include "kostbuchung.h"

#include "fwcore/qzmanager.h"
#include "fwcore/waehrung.h"
#include "postings/schnittstellen.h"
#include "project/tkostprojectimp.h"
#include "stapelstatus.h"
#include "utilbox/clock.h"
#include "utilbox/strmfmt.h"

inline namespace zerna {

using namespace postings;

namespace {

constexpr std::int32_t unmoeglich = -2;
const Key euro(1);

void MeldeHauswaehrung(std::int32_t herkunft) {
    const PtString sender = herkunft == Fibu   ? "in der " + QZManager::Programmname(Fibu)
                            : herkunft == Lohn ? "in " + QZManager::Programmname(Lohn)
                                               : PtString("des Übergabeprogramms");
    GetMessageQueue().Error() << "Die Hauswährung " << sender << " ist Euro. Die Hauswährung in "
                              << QZManager::Programmname(Kostenrechnung)
                              << " muss vor der Datenübernahme auch auf Euro umgestellt werden.";
}

} // namespace

Ref<TKostBuchung> NeueKostBuchung(TKostProjectImp& project) {
    return MakeRef<TKostBuchungImp>(project);
}

TKostBuchungImp::TKostBuchungImp(TKostProjectImp& project)
    : m_project(Ref<TKostProjectImp>::Hold(&project)) {}
TKostBuchungImp::~TKostBuchungImp() {
    Beende();
}

// --- a run

Status TKostBuchungImp::Open(std::int32_t herkunft, const PtString& name, const PtDate& datum,
                             std::int32_t ersetzen) {
    // An object can be opened again, so the run before is ended first.
    Beende();
    m_herkunft = herkunft;
    m_name = name;
    m_datum = datum;
    m_ersetzen = ersetzen != 0;
    // The time is taken once, so all monthly batches of a run carry the same stamp in their names.
    m_zeitstempel = StrmFmt(Clock::Now()).Text();

    Status opened = Kontierung::IsHerkunft(herkunft) ? Status::Done : Status(unmoeglich);
    for (const std::int32_t nr : {0, 1}) {
        TKostKreis* const unit = m_project->GetKostKreis(nr);
        if (!unit) return unmoeglich;
        Kreis& kreis = m_kreise[nr];
        kreis.unit = Ref<TKostKreis>::Hold(unit);
        kreis.kontierung = std::make_unique<Kontierung>(*unit, datum);
        // A date without a fiscal year doesn't make Open fail. The year is looked up again when
        // the first batch is made, and a posting is refused there.
        if (unit->GetKostWJAt(datum, kreis.wj.Out()).Ok()) (void)kreis.wj->SetBatchMode(true);
    }
    return opened;
}

void TKostBuchungImp::Beende() {
    m_stapel.clear();
    // Only years still in batch mode are switched back, so this can run several times, as it does
    // when Close is followed by the destructor.
    for (const Kreis& kreis : m_kreise)
        if (kreis.wj && kreis.wj->IsBatchMode()) (void)kreis.wj->SetBatchMode(false);
}

std::int32_t TKostBuchungImp::Close() {
    Beende();
    return m_fehler;
}

Status TKostBuchungImp::TestForStapel(const PtDate&, const PtString& name, std::int32_t kreis) {
    // Any number but 1 means the first unit.
    const Ref<TKostWJ>& wj = m_kreise[kreis == 1].wj;
    Ref<TKostBuchungsstapel> stapel;
    return wj ? TKostBuchungsstapelWJ(*wj).FindStapelWithName(stapel.Out(), name) : Status(Status::Failed);
}

// --- an earlier run

PtString TKostBuchungImp::Monatsname() const {
    // MacheStapel appends the month and the time stamp to this name. Clear passes it as the
    // beginning of the name, without the stamp, which differs from run to run.
    return "QTRM Leistung aus " + MonatJahr(m_datum);
}

// Batches by month lie in the year of the run and in those around it. Where nothing may be posted they stay.
std::vector<TKostBuchungImp::Monat> TKostBuchungImp::Monate(const Ref<TKostWJ>& aktuelles) const {
    if (!m_bMonatsstapel) return {{aktuelles, m_datum}};
    std::vector<Monat> monate;
    // For a current year with number 7 the years 6, 7 and 8 are tried; one that doesn't exist is
    // passed over.
    for (const std::int32_t abstand : {-1, 0, 1}) {
        Ref<TKostWJ> wj;
        if (!aktuelles->GetKreis()->GetWJviaID(aktuelles->GetNummer() + abstand, wj.Out()).Ok()) continue;
        for (std::int32_t nummer = 1; nummer <= wj->GetAnzahlPerioden(); ++nummer) {
            const TPeriode periode(nummer, wj->GetBeginn(), wj->GetEnde());
            if (wj->IsErlaubteBuchungsPeriode(periode, false)) monate.emplace_back(wj, periode.Datum());
        }
    }
    return monate;
}

std::int32_t TKostBuchungImp::Clear(std::int32_t kreise, const PtString& name) {
    const PtString anfang = m_bMonatsstapel ? Monatsname() : name;
    std::int32_t geloescht = 0;
    // Nothing is deleted unless the run is meant to replace an earlier one and there is a name to
    // select by.
    if (!m_ersetzen || anfang.IsEmpty()) return geloescht;
    for (const std::int32_t nr : {0, 1}) {
        // Here 0 and 1 are the numbers of single units and any other value means both. This is not
        // the bit mask of Insert, where 1 is the first unit and 2 the second.
        const bool isGemeint = kreise == nr || (kreise != 0 && kreise != 1);
        if (!isGemeint || !m_kreise[nr].wj) continue;
        for (const auto& [wj, monat] : Monate(m_kreise[nr].wj)) {
            const std::int32_t anzahl = TKostBuchungsstapelWJ(*wj).DeleteStapelPerDate(
                monat, m_herkunft, TKostBuchungsstapel::Uebergabe, anfang);
            if (anzahl < 0) return anzahl;
            geloescht += anzahl;
        }
    }
    VergissGeloeschte();
    return geloescht;
}

void TKostBuchungImp::VergissGeloeschte() {
    // A batch that was deleted, or whose creation was not committed, must leave the map, or
    // GetBelege would go on handing it out.
    std::erase_if(m_stapel, [](const auto& each) {
        return !each.second.belege->GetBuchungsstapel().GetRecord().IsStored();
    });
}

// --- a posting

// Both units work in the home currency of the first one.
bool TKostBuchungImp::RechneUm(TKostEingabe& eingabe) const {
    const Key waehrung(eingabe.m_Waehrung);
    // Without a currency the amount counts as home currency already.
    if (!waehrung.IsSet()) return true;
    Ref<TWaehrung> service;
    (void)m_project->GetWaehrung(service.Out());
    if (waehrung == euro && !(service && service->GetHauswaehrung() == euro)) {
        MeldeHauswaehrung(m_herkunft);
        return false;
    }
    // The result replaces the amount in the caller's entry while its currency stays, so an entry
    // must pass through here only once. Insert therefore converts before its loop over the units.
    if (service && service->CalcFromTo(waehrung, Key(), eingabe.m_Betrag, eingabe.m_Betrag).Ok()) return true;
    GetMessageQueue().Error() << "Fehlerhafte WährungsID";
    return false;
}

// All vouchers of a posting reach the disk together, but each stands for itself: one that is refused leaves
// the others.
std::int32_t TKostBuchungImp::Insert(TKostEingabe& eingabe) {
    // The two lowest bits name the units: 1 the first, 2 the second, 3 both. The result uses the
    // same bits for the units that failed, so 2 means that only the second one did.
    const std::int32_t kreise = eingabe.m_Kost & 3;
    // Open fills the units in order, so a Kontierung in the second one shows that the first has
    // its own too.
    const bool isOffen = m_kreise[1].kontierung != nullptr;
    if (!isOffen || !RechneUm(eingabe)) {
        ++m_fehler;
        return kreise;
    }
    if (kreise == 0) return 0;
    JointUnitOfWork unit = m_project->MitModellen(First::Shared);
    std::int32_t gescheitert = 0;
    for (const std::int32_t kreis : {0, 1}) {
        const std::int32_t bit = 1 << kreis;
        if (!(kreise & bit)) continue;
        // The source object goes with only one unit. With 3 it is the first; with 2 the second
        // gets it, being the only one.
        const Status gebucht = Buche(eingabe, kreis, kreis == 0 || kreise == bit);
        if (gebucht == TKostBuchungsstapelWJ::NameVergeben) gescheitert = gebucht;
        // A name already in use is reported by its own status code. Once that has made the result
        // negative, no bits may be mixed into it.
        if (!gebucht.Ok() && gescheitert >= 0) gescheitert |= bit;
    }
    // If the commit fails, nothing of the entry was stored in either unit, and batches made for it
    // have to be forgotten as well.
    if (!unit.Commit().Ok()) {
        gescheitert = kreise;
        VergissGeloeschte();
    }
    // An entry counts as one error, even if both units refused it.
    if (gescheitert) ++m_fehler;
    return gescheitert;
}

Uebergabeposten TKostBuchungImp::Posten(const TKostEingabe& eingabe, std::int32_t kreis) const {
    return {.herkunft = m_herkunft,
            .konto = eingabe.m_dKonto,
            .unterkonto = eingabe.m_dUnterkonto,
            .buchungsarten = eingabe.m_Buchungsarten,
            .koa = eingabe.m_KostenArt[kreis],
            .kst = eingabe.m_KostenStelle[kreis],
            .datum = eingabe.m_Belegdatum,
            .nummer = eingabe.m_BelegNr,
            .text = eingabe.m_BuchungsText,
            .link = m_bMonatsstapel ? PtString() : eingabe.m_strZusatz};
}

Status TKostBuchungImp::Buche(const TKostEingabe& eingabe, std::int32_t kreis, bool mitQuelle) {
    // Leaving before GetBelege keeps an entry without amount and quantity from creating a batch.
    if (eingabe.m_Betrag == 0 && eingabe.m_Menge == 0) return Status::Done;
    const bool eigenerMonat = m_bMonatsstapel && !eingabe.m_Periodendatum.IsEmpty();
    Ref<TKostBuchBelege> belege;
    const Status found =
        GetBelege(belege.Out(), kreis, eigenerMonat ? eingabe.m_Periodendatum : eingabe.m_Belegdatum);
    if (!found.Ok()) return found;
    Uebergabeposten posten = Posten(eingabe, kreis);
    if (mitQuelle) posten.quelle = eingabe.m_pDbObj;
    if (const Status kontiert = Kontiere(posten, kreis); !kontiert.Ok()) return kontiert;

    // Both calls share one posten and change only value type and value. A zero value makes no
    // voucher, so amount 0 with quantity 5 leads to the quantity voucher alone.
    const auto buche = [&](std::int32_t wertart, double wert) {
        if (wert == 0) return Status();
        posten.wertart = wertart;
        posten.wert = wert;
        Ref<TKostBelegI> beleg;
        const Status made = posten.MacheBeleg(*belege, beleg.Out());
        return made.Ok() ? beleg->BucheUndAktualisiere() : made;
    };
    Status gebucht = buche(Belegwert::Gesamt, eingabe.m_Betrag);
    // The quantity also follows an amount that waits in the batch.
    if (gebucht.Ok() || gebucht == TKostBelegI::NurGebucht)
        gebucht |= buche(Belegwert::Menge, eingabe.m_Menge);
    return gebucht;
}

Status TKostBuchungImp::Kontiere(Uebergabeposten& posten, std::int32_t kreis) {
    Kontierung& kontierung = *m_kreise[kreis].kontierung;
    if (m_herkunft == Lohn && !m_bMonatsstapel) {
        const TKostKreis& unit = *m_kreise[kreis].unit;
        if (!unit.IsPersNr()) posten.nummer = "1"; // what a person earns stays unknown
        // The given cost type is used as an account here: 4100 moves to konto and koa becomes 0.
        // This has to happen before the test below, which then looks up the cost type for that
        // account.
        if (unit.IsKavsLohn() && posten.koa) posten.konto = std::exchange(posten.koa, 0);
    }
    Status kontiert;
    if (!posten.koa) kontiert = kontierung.FindKostenart(posten);
    // In silent mode there is no message, and the cost centre isn't looked after either.
    if (m_bStill) return kontiert;
    if (!kontiert.Ok()) kontierung.MeldeOhneKostenart(posten);
    // Whether the voucher can do without its cost centre is for its own check to say.
    if (posten.kst && (m_herkunft == Fibu || m_herkunft == Lohn))
        (void)kontierung.SorgeFuerStelle(
            posten.kst, " Die Kostenstellen-Anlage durch Importschnittstellen ist nicht gestattet.");
    return kontiert;
}

// --- its batch

Status TKostBuchungImp::GetBelege(TKostBuchBelege*& out, std::int32_t kreis, const PtDate& datum) {
    // With monthly batches, postings dated in March and April get a batch each. Otherwise the date
    // of the run decides, and the unit has one batch for the whole run.
    const PtDate monat = (m_bMonatsstapel ? datum : m_datum).Monat();
    Stapel& stapel = m_stapel[{kreis, monat}];
    if (!stapel.belege) {
        const Status made = MacheStapel(stapel, kreis, monat);
        if (!made.Ok() && made != Status::Locked && m_bMonatsstapel)
            GetMessageQueue().Error() << "Zu dem Datum " << StrmFmt(datum, 2).Text()
                                      << " wurde im Controlling kein bebuchbares Wirtschaftsjahr gefunden.";
        if (!made.Ok()) {
            // The lookup above has already put an empty entry into the map. It has to go, because
            // VergissGeloeschte uses belege of each entry without testing it.
            m_stapel.erase({kreis, monat});
            return made;
        }
    }
    // The map keeps its own reference, and the caller receives a second one that it has to
    // release.
    out = Ref(stapel.belege).Release();
    return Status::Done;
}

Status TKostBuchungImp::MacheStapel(Stapel& out, std::int32_t kreis, const PtDate& datum) const {
    const Status found = m_kreise[kreis].unit->GetKostWJAt(datum, out.wj.Out());
    if (!found.Ok()) return found;
    const PtString name =
        m_bMonatsstapel ? Monatsname() + " in " + MonatJahr(datum) + " / " + m_zeitstempel : m_name;
    // Clear deletes only batches of the kind Uebergabe, so those of a run that doesn't replace are
    // spared by later ones.
    const auto art = m_ersetzen ? TKostBuchungsstapel::Uebergabe : TKostBuchungsstapel::Erfasst;
    Ref<TKostBuchungsstapel> stapel;
    const Status made = TKostBuchungsstapelWJ(*out.wj, TKostBuchungsstapelWJ::Keine)
                            .LegeStapelAn(stapel.Out(), {name, out.wj->PeriodeOf(datum), art, m_herkunft});
    if (made.Ok()) out.belege = MakeRef<TKostBuchBelege>(*stapel);
    return made;
}

} // namespace zerna
