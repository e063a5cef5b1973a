/*
 * Answers for one fiscal year of a unit: which months it has, which of them are still open,
 * whether its carry-forward is current, and which accounts, monthly shares and liquidity values it
 * keeps. Months are counted from the begin of the year, which need not be January. The state lies
 * in the record and is stored through ChangeRecord, while the values in m_werte are set up on
 * first use. The other unit's year with the same begin is involved where the two units depend on
 * each other.
 */
#include "project/kostwj.h"

#include "fwcore/monatjahr.h"
#include "fwcore/periode.h"
#include "planning/detailplanmngr.h"
#include "project/change.h"
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "rows/kontenbereiche.h"
#include "rows/kostart.h"
#include "rows/kostkennzahl.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/messagequeue.h"
#include "utilbox/rounding.h"
#include "values/wertecontent.h"

#include <algorithm>

inline namespace zerna {

namespace {

// Keys into m_mapPropDataExt, which the codes of the monthly shares use too: code 1 there reads
// and writes the same text as kreditlimit here.
constexpr std::int32_t kreditlimit = 1, kontokorrent = 2; // texts of the year

// A formula of the unit names one of the project's.
bool Nennt(TKostKreis& kreis, std::int32_t genannter) {
    return std::ranges::any_of(kreis.GetZeilenVerwaltung()->Alle(), [&](const Ref<TKostZeile>& zeile) {
        // Rows of other types give null in the cast and are passed over; a single formula that
        // names the unit is enough.
        const auto* const kennzahl = dynamic_cast<const TKostKennZahl*>(zeile.Get());
        return kennzahl && kennzahl->GetLesbareFormel().NenntKreis(genannter);
    });
}

} // namespace

TKostWJ::TKostWJ(TKostKreis* kreis, KostWj* record, std::int32_t nummer)
    : m_kreis(kreis)
    , m_record(Ref<KostWj>::Hold(record))
    , m_nummer(nummer) {}
TKostWJ::~TKostWJ() = default;

TKostWerteContent* TKostWJ::GetWerteContent() {
    if (!m_werte) m_werte = MakeRef<TKostWerteContent>(*this);
    return m_werte.Get();
}

void TKostWJ::ClearCacheMap() {
    // Without m_werte there is no cache to empty, and none is created for it.
    if (m_werte) m_werte->ClearCacheMap();
}

TKostWJ* TKostWJ::GetOtherWJ() const {
    TKostProjectImp* const project = m_kreis->GetProject();
    TKostKreis* const anderer =
        project ? project->GetKostKreis(m_kreis->GetKostKreisNr() == 0 ? 1 : 0) : nullptr;
    Ref<TKostWJ> wj;
    if (anderer) (void)anderer->GetKostWJAt(GetBeginn(), wj.Out());
    // The local reference ends here, so the result does not own the year and is good only as long
    // as the other unit keeps it. It is null without a project, the other unit or a year with this
    // begin.
    return wj.Get();
}

const TKostWJ* TKostWJ::GetGemeinsamesWJ() const {
    return m_kreis->GetKostKreisNr() == 0 ? this : GetOtherWJ();
}

// --- its months

std::int32_t TKostWJ::GetAnzahlPerioden() const {
    return PeriodeOf(GetEnde()).Nummer();
}

bool TKostWJ::SindGrenzen(const PtDate& beginn, const PtDate& ende) {
    const auto isMonat = [](const PtDate& datum) {
        return !datum.IsEmpty() && datum.m_bMonat >= 1 && datum.m_bMonat <= 12;
    };
    // Both end months count, hence the 1: July 2023 to June 2024 is 11 + 1 = 12. An end before the
    // begin gives 0 or less and is refused.
    const std::int32_t monate = TMonatJahr(ende) - TMonatJahr(beginn) + 1;
    return isMonat(beginn) && isMonat(ende) && monate >= 1 && monate <= 12;
}

Status TKostWJ::PruefeGrenzen(const PtDate& beginn, const PtDate& ende) {
    if (SindGrenzen(beginn, ende)) return Status::Done;
    GetMessageQueue().Error() << "Ein Wirtschaftsjahr hat einen bis zwölf Kalendermonate.";
    return Status::Failed;
}

bool TKostWJ::IsInWJ(const PtDate& datum) const {
    if (datum.m_bMonat > 15) return false;
    // Months 13 to 15 belong to the year whose end lies in the same calendar year. For July 2023
    // to June 2024, month 13 of 2024 is inside and month 13 of 2023 is not.
    if (datum.m_bMonat > 12) return datum.m_sJahr == GetEnde().m_sJahr;
    return GetBeginn().Monat() <= datum.Monat() && datum.Monat() <= GetEnde().Monat();
}

PtDate TKostWJ::GeschlossenBis() const {
    PtDate geschlossenBis{0};
    if (TKostProjectImp* const project = m_kreis->GetProject())
        (void)project->GetDateGesperrt(geschlossenBis);
    return geschlossenBis.Monat();
}

// Why nothing may be entered in a month; null when it may.
const char* TKostWJ::Hindernis(const PtDate& datum) const {
    const PtDate monat = datum.Monat(), beginn = GetBeginn().Monat(), ende = GetEnde().Monat();
    // The order decides the message. A locked month is reported as locked even if it also lies
    // before the year. After that the calendar year is compared before the month: for a year from
    // July 2023, an open May 2023 gets the text about the month, and a date in 2022 the one about
    // the year.
    if (monat <= GeschlossenBis()) return "Buchungsdatum liegt in gesperrter Periode.";
    if (monat.m_sJahr < beginn.m_sJahr) return "Buchungsdatum < Beginn Wirtschaftsjahr";
    if (monat < beginn) return "Buchungsdatum Monat < Beginn Wirtschaftsjahr";
    if (monat.m_sJahr > ende.m_sJahr) return "Buchungsdatum > Ende Wirtschaftsjahr";
    if (monat > ende) return "Buchungsdatum Monat > Ende Wirtschaftsjahr";
    return nullptr;
}

bool TKostWJ::IsErlaubtePlanungsPeriode(const TPeriode& periode, bool melden) const {
    const char* const hindernis = Hindernis(periode.Datum());
    if (hindernis && melden) GetMessageQueue().Error() << hindernis;
    return !hindernis;
}

bool TKostWJ::IsErlaubteBuchungsPeriode(const TPeriode& periode, bool melden) const {
    // A closed year takes no postings, but planning does not ask for that state. The refusal comes
    // before Hindernis is asked, so it adds no message.
    return !IsGeschlossen() && IsErlaubtePlanungsPeriode(periode, melden);
}

// Gives 3 for a closed year, otherwise how far the lock of the project reaches into it. For
// January to December, a lock up to the previous December gives 0, up to June 1, and up to
// December 2.
std::int32_t TKostWJ::ClosedState() const {
    if (IsGeschlossen()) return 3;
    const PtDate geschlossenBis = GeschlossenBis();
    return geschlossenBis < GetBeginn().Monat() ? 0 : geschlossenBis < GetEnde().Monat() ? 1 : 2;
}

TPeriode TKostWJ::PeriodeOf(const PtDate& datum) const {
    TPeriode periode;
    periode.SetPeriode(datum, GetBeginn());
    return periode;
}

std::int32_t TKostWJ::MonatOf(const PtDate& datum) const {
    // The index starts at 0, and one behind the end is drawn back to the last month: in a year of
    // six months the result is at most 5.
    return std::min(PeriodeOf(datum).Index(), GetAnzahlPerioden() - 1);
}

std::int32_t TKostWJ::MonateBis(const PtDate& datum) const {
    if (datum.IsEmpty()) return 0;
    // Counts the month of the date as well. For a year from July 2023 to June 2024, September 2023
    // gives 2 + 1 = 3, May 2023 gives -1 and so 0, and September 2024 gives 15 and so 12.
    return std::clamp(TMonatJahr(datum) - TMonatJahr(GetBeginn()) + 1, 0, GetAnzahlPerioden());
}

Status TKostWJ::DeleteDBObj() {
    PtBase& base = m_record->Base();
    UnitOfWork unit(base);
    // Plans, partition and record go in one unit of work. A step that fails skips the rest and
    // leaves without Commit, so the year is not deleted by halves.
    Status deleted = unit.Begun();
    if (deleted.Ok()) deleted = TKostDetailPlanMngr(*this).DeleteJahr(); // rows say that they have plans
    if (deleted.Ok()) deleted = base.DeletePartition(TopfId());
    if (deleted.Ok()) deleted = m_record->Delete();
    return deleted.Ok() ? unit.Commit() : deleted;
}

// --- carry-forward into the next year

void TKostWJ::SetVortragUpToDateForIst(bool aktuell) {
    Ref<TKostWJ> naechstes;
    // The flag matters only if an open year follows. It is merely set here; storing the record is
    // left to the caller.
    if (m_kreis->GetNextWJ(this, naechstes.Out()).Ok() && !naechstes->IsGeschlossen())
        Set(VortragAktuell, aktuell);
}

// Formulas of the other unit may read this one.
Status TKostWJ::SetAndStoreVortragUpToDate(bool aktuell) {
    TKostWJ* const anderes = GetOtherWJ();
    Status stored;
    // The other year is touched only when currency is withdrawn and it still counts as current.
    // Nennt comes last because it walks through the formulas of all rows.
    if (anderes && !aktuell && anderes->IsVortragUpToDate() &&
        Nennt(*anderes->GetKreis(), m_kreis->GetKostKreisNr()))
        stored = ChangeRecord(anderes->GetRecord(), [&] { anderes->Set(VortragAktuell, false); });
    if (!stored.Ok() || !IsVortragUpToDate()) return stored;
    return ChangeRecord(m_record.Get(), [&] { Set(VortragAktuell, aktuell); });
}

Status TKostWJ::MerkeVorjahr() {
    // LoescheJahre has this flag set before it deletes the years in front.
    return ChangeRecord(m_record.Get(), [&] { Set(VorjahrGeloescht, true); });
}

// --- account assignment

Status TKostWJ::SetKontoZuordnung(bool eigene) {
    if (HasKontoZuordnung() == eigene) return Status::Done;
    return ChangeRecord(m_record.Get(), [&] {
        // Giving up the year's own assignment deletes its ranges within the same change. If that
        // fails, the flag stays, so it does not deny ranges that are still there.
        const Status deleted = eigene ? Status() : TKontenbereiche(*m_kreis, this).DeleteAll();
        if (deleted.Ok()) Set(EigeneKonten, eigene);
        return deleted;
    });
}

Status TKostWJ::CopyKtoZuordnung(TKontenbereiche* quelle) {
    if (!HasKontoZuordnung()) return Status::Failed;
    // The direction depends on quelle: given, it replaces the year's own ranges; null, the year's
    // own ranges replace the general ones of the unit.
    TKontenbereiche eigene(*m_kreis, this), allgemeine(*m_kreis);
    return quelle ? eigene.ReplaceWith(*quelle) : allgemeine.ReplaceWith(eigene);
}

// --- shares of the months

void TKostWJ::GetVerteilungsSchluessel(double& anteil, std::int32_t monat, std::int32_t code) const {
    anteil = 0;
    if (monat < 0 || monat >= 12) return;
    // The zeros remain when no text is stored under the code, so a missing curve gives a share of
    // 0.
    double anteile[12] = {}, rest = 0;
    if (code == 0)
        std::ranges::copy(m_record->m_dVerteilSchluessel, anteile);
    else
        (void)LoadSaisonkurveWJ(anteile, rest, code);
    anteil = anteile[monat];
}

Status TKostWJ::SetVerteilungsSchluessel(const double* anteile, std::int32_t code) {
    // The lock lasts until the method returns and so covers the change made below, whichever way
    // the shares are stored.
    const RecordLock lock(m_record.Get());
    if (!lock.Result().Ok()) {
        GetMessageQueue().Error() << "Kann Wirtschaftsjahr nicht sperren!";
        return lock.Result();
    }
    if (code != 0) return SaveSaisonkurveWJ(anteile, 0, code);
    return ChangeRecord(m_record.Get(), [&] {
        // For code 0 a null pointer sets all twelve shares to 0.
        for (std::size_t monat = 0; monat < 12; ++monat)
            m_record->m_dVerteilSchluessel[monat] = anteile ? anteile[monat] : 0;
    });
}

Status TKostWJ::LoadSaisonkurveWJ(double* werte, double& rest, std::int32_t id) const {
    const auto text = m_record->m_mapPropDataExt.find(static_cast<std::uint32_t>(id));
    // Neither werte nor rest is written in this case, so callers that ignore the status must fill
    // them beforehand.
    if (text == m_record->m_mapPropDataExt.end()) return Status::NotFound;
    return LiquidKeyFromString(text->second, rest, werte);
}

Status TKostWJ::SaveSaisonkurveWJ(const double* werte, double rest, std::int32_t id) {
    PtString text;
    (void)LiquidKeyToString(text, rest, werte);
    return ChangeRecord(m_record.Get(),
                        [&] { m_record->m_mapPropDataExt.Set(static_cast<std::uint32_t>(id), text); });
}

// --- liquidity

Liquiditaetswerte TKostWJ::GetLiquiditaet() const {
    Liquiditaetswerte werte;
    double rest = 0;
    (void)LoadSaisonkurveWJ(werte.kreditlimit.data(), rest, kreditlimit);
    (void)LoadSaisonkurveWJ(werte.kontokorrent.data(), rest, kontokorrent);
    return werte;
}

Status TKostWJ::SetLiquiditaet(const Liquiditaetswerte& werte) {
    // Both texts are set in one change of the record, so limit and current account are stored
    // together.
    return ChangeRecord(m_record.Get(), [&] {
        const auto setze = [&](std::uint32_t id, const Liquiditaetswerte::Monate& monate) {
            PtString text;
            (void)LiquidKeyToString(text, 0, monate.data());
            // Where all months are null the entry is removed instead of storing a text of zeros;
            // GetLiquiditaet then keeps its start values.
            if (std::ranges::all_of(monate, IsNull))
                m_record->m_mapPropDataExt.Remove(id);
            else
                m_record->m_mapPropDataExt.Set(id, text);
        };
        setze(kreditlimit, werte.kreditlimit);
        setze(kontokorrent, werte.kontokorrent);
    });
}

// --- postings

Status TKostWJ::SetBatchMode(bool an) {
    // The cache is emptied when the mode is switched on as well as off, so no values cached under
    // one mode are used in the other.
    ClearCacheMap();
    m_batchMode = an;
    return Status::Done;
}

} // namespace zerna
