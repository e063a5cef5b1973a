// The batches of a fiscal year: one query for what a list shows, and the operations on whole batches.
#include "postings/belege.h"
#include "postings/buchungslauf.h"
#include "project/change.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/progress.h"
#include "project/tkostprojectimp.h"
#include "stapelstatus.h"
#include "utilbox/messagequeue.h"
#include "utilbox/strmfmt.h"
#include "values/wertecontent.h"

inline namespace zerna {

using namespace postings;

namespace {

using Query = PtQuery<KostBuchungsStapel>;

// The states are alternatives within one group, and the group as a whole joins the other
// conditions of the query.
void StatusEiner(Query& query, std::initializer_list<std::int32_t> status) {
    query.AnyOf([&](Query& einer) {
        for (const std::int32_t each : status) einer.Set(&KostBuchungsStapel::m_Buchungsstatus, each);
    });
}

// Behind the last month that is closed.
void Buchbar(Query& query, TKostBuchungsstapel::Art art, TKostWJ& wj) {
    // Stays zero where the unit has no project.
    PtDate geschlossenBis{0};
    if (TKostProjectImp* const project = wj.GetKreis()->GetProject())
        (void)project->GetDateGesperrt(geschlossenBis);
    StatusEiner(query, {StapelAktuell, StapelOffen});
    // Batches carry a month, not a day, so both sides are compared as months: closed up to some
    // day in March, the list begins with April.
    query.Set(&KostBuchungsStapel::m_sArt, art)
        .Set(&KostBuchungsStapel::m_Buchungsdatum, geschlossenBis.Monat(), Op::Greater);
}

// What a list shows; false where it shows nothing.
bool Waehle(Query& query, std::int32_t status, TKostWJ& wj) {
    // Recurring batches have no case here, because Refresh reads them before it gets this far. An
    // unknown kind ends in false and leaves the list empty.
    switch (status) {
    case TKostBuchungsstapelWJ::Buchbare:
        Buchbar(query, TKostBuchungsstapel::Erfasst, wj);
        return true;
    case TKostBuchungsstapelWJ::Umgekehrte:
        Buchbar(query, TKostBuchungsstapel::Umgekehrt, wj);
        return true;
    case TKostBuchungsstapelWJ::Umlagen:
        Buchbar(query, TKostBuchungsstapel::Umlagen, wj);
        return true;
    case TKostBuchungsstapelWJ::ZuJournalisieren:
        // Batches in StapelOffen are missing here, unlike in the lists for posting.
        StatusEiner(query, {StapelAktuell, StapelAbgebrochen});
        query.Set(&KostBuchungsStapel::m_sArt, TKostBuchungsstapel::Verteilung, Op::NotEqual)
            .Set(&KostBuchungsStapel::m_sArt, TKostBuchungsstapel::Schalter7, Op::NotEqual);
        return true;
    case TKostBuchungsstapelWJ::Journal:
        // Batches from Verteilung upwards belong here whatever their state, the others only once
        // they are journalised. Both this bound and the one below rely on the numbers of the
        // kinds: Verteilung has to stay below Schalter7.
        query.AnyOf([](Query& eine) {
            eine.Set(&KostBuchungsStapel::m_Buchungsstatus, StapelJournalisiert)
                .Set(&KostBuchungsStapel::m_sArt, TKostBuchungsstapel::Verteilung, Op::GreaterEqual);
        });
        query.Set(&KostBuchungsStapel::m_sArt, TKostBuchungsstapel::Schalter7, Op::Less);
        return true;
    case TKostBuchungsstapelWJ::MitHerkunft:
        query.Set(&KostBuchungsStapel::m_Herkunft, 0, Op::Greater);
        return true;
    case TKostBuchungsstapelWJ::Alle:
        return true;
    case TKostBuchungsstapelWJ::Erzeugte:
        query.Set(&KostBuchungsStapel::m_sArt, TKostBuchungsstapel::Verteilung, Op::GreaterEqual);
        return true;
    case TKostBuchungsstapelWJ::MitBelegen:
        // The empty query for entries asks no more than that there is at least one, so empty
        // batches drop out. The kinds are again taken by number, up to and including Umgekehrt.
        query.Set(&KostBuchungsStapel::m_Buchungsstatus, StapelDauer, Op::NotEqual)
            .Set(&KostBuchungsStapel::m_sArt, TKostBuchungsstapel::Umgekehrt, Op::LessEqual)
            .Has(&KostBuchungsStapel::m_setKostBelege, PtQuery<KostBeleg>());
        return true;
    default:
        return false;
    }
}

// Goes by number, so the kinds of list between Buchbare and Dauer have to stay together in their
// enumeration. AddBuchungsstapel refuses to make a batch in a list outside this range.
bool IsListeZumBuchen(std::int32_t status) {
    return status >= TKostBuchungsstapelWJ::Buchbare && status <= TKostBuchungsstapelWJ::Dauer;
}

// Recurring batches are asked for by a query of their own.
template<class R>
Status FrageNachStapeln(PtBase& base, const PtQuery<R>& query, PtOnDemandSet<KostBuchungsStapel>& out) {
    // A failed query is reported here, so callers can return or drop the status without writing
    // about the query themselves.
    const Status asked = query.Run(base, out);
    if (!asked.Ok())
        GetMessageQueue().Error("stapelliste")
            << "Queryfehler: " << PtString(static_cast<std::int32_t>(asked))
            << " KostBuchungsStapel. Bitte führen Sie einen Datenbankcheck durch!";
    return asked;
}

std::int32_t ZaehleBelege(const PtOnDemandSet<KostBuchungsStapel>& stapel) {
    std::int32_t belege = 0;
    for (const Ref<KostBuchungsStapel>& each : stapel) belege += each->m_setKostBelege.Count();
    return belege;
}

} // namespace

// The list is filled at once. As Refresh drops the status of its query, a failure shows here as an
// empty list.
TKostBuchungsstapelWJ::TKostBuchungsstapelWJ(TKostWJ& wj, std::int32_t status, const PtDate& datum)
    : m_wj(wj)
    , m_status(status)
    , m_datum(datum) {
    Refresh();
}

// --- the list

Status TBuchungsliste::GetPrev(TObject*& out) {
    // Whatever keeps TContent from going back, the caller sees it as Failed.
    return TContent::GetPrev(out).Ok() ? Status::Done : Status::Failed;
}

// The place moves only if the last batch was really delivered; after a failure the list stands
// where it stood.
Status TBuchungsliste::GetLast(TObject*& out) {
    const std::int32_t letzte = GetNum() - 1;
    const Status found = GetAt(out, letzte);
    if (found.Ok()) m_place = letzte;
    return found;
}

// The start of the queries for this year. Without it they would also reach batches of other fiscal
// years in the same database. ReadDauerstapel sets the same condition itself, as its query has
// another type.
Query TKostBuchungsstapelWJ::DesJahres() const {
    return Query().Set(&KostBuchungsStapel::m_TopfIDWJ, m_wj.TopfId());
}

Status TKostBuchungsstapelWJ::Find(const Query& query, PtOnDemandSet<KostBuchungsStapel>& out) const {
    return FrageNachStapeln(m_wj.GetRecord()->Base(), query, out);
}

// An empty date keeps the month set before and does not lift it. With bis the list takes that
// month and all earlier ones of the year, otherwise that month alone.
void TKostBuchungsstapelWJ::SetStatus(std::int32_t status, const PtDate& datum, bool bis) {
    m_status = status;
    if (!datum.IsEmpty()) m_datum = datum;
    m_bis = bis;
    Refresh();
}

void TKostBuchungsstapelWJ::SortiereStapel(std::int32_t sortierung, bool absteigend) {
    m_sortierung = sortierung;
    m_richtung = absteigend ? Order::Descending : Order::Ascending;
    m_bis = false;
    Refresh();
}

// Clearing comes first, so an unknown kind leaves the list empty instead of showing the previous
// one. Recurring batches branch off before the month is applied, since they are created without
// one.
void TKostBuchungsstapelWJ::Refresh() {
    m_stapel.Clear();
    if (m_status == Dauer) return (void)ReadDauerstapel();
    Query query = DesJahres();
    if (!m_datum.IsEmpty())
        query.Set(&KostBuchungsStapel::m_Buchungsdatum, m_datum.Monat(), m_bis ? Op::LessEqual : Op::Equal);
    if (!Waehle(query, m_status, m_wj)) return;
    // State or month is added before the name, which then orders batches that agree in it. In the
    // other sort modes the name alone decides.
    if (m_sortierung == NachStatus) query.SortBy(&KostBuchungsStapel::m_Buchungsstatus, m_richtung);
    if (m_sortierung == NachDatum) query.SortBy(&KostBuchungsStapel::m_Buchungsdatum, m_richtung);
    (void)Find(query.SortBy(&KostBuchungsStapel::m_ObjektBezeichnung, m_richtung), m_stapel);
}

// The two sort fields belong to the recurring record type, hence the separate query type. Its
// results still go into the same list, and the name again decides between equal values.
Status TKostBuchungsstapelWJ::ReadDauerstapel() {
    PtQuery<KostDauerBuchungsStapel> query;
    query.Set(&KostBuchungsStapel::m_TopfIDWJ, m_wj.TopfId());
    if (m_sortierung == NachAenderung) query.SortBy(&KostDauerBuchungsStapel::m_LetzteAenderung, m_richtung);
    if (m_sortierung == NachUebernahme)
        query.SortBy(&KostDauerBuchungsStapel::m_LetzteUebernahme, m_richtung);
    query.SortBy(&KostBuchungsStapel::m_ObjektBezeichnung, m_richtung);
    return FrageNachStapeln(m_wj.GetRecord()->Base(), query, m_stapel);
}

// Makes a new object with each call, so two callers asking for the same batch hold different
// objects around one record.
Ref<TKostBuchungsstapel> TKostBuchungsstapelWJ::Stapel(KostBuchungsStapel& record) const {
    return MakeRef<TKostBuchungsstapel>(record, m_wj);
}

Status TKostBuchungsstapelWJ::Step(std::int32_t& position, TObject*& out) {
    out = nullptr;
    Ref<KostBuchungsStapel> record;
    Status found;
    // Deleted batches are skipped and the position moves past them: with the batch at 3 gone, a
    // call with position 3 delivers the one at 4 and leaves 5. The end is reported as Failed,
    // other failures keep their status.
    do found = m_stapel.Get(record.Out(), position++);
    while (found.IsGone());
    if (found.Ok()) out = Stapel(*record).Release();
    return found.IsEnd() ? Status(Status::Failed) : found;
}

// --- making and deleting

Status TKostBuchungsstapelWJ::FindName(const PtString& name, std::initializer_list<std::int32_t> status,
                                       PtOnDemandSet<KostBuchungsStapel>& out) const {
    Query query = DesJahres();
    query.Set(&KostBuchungsStapel::m_ObjektBezeichnung, name);
    StatusEiner(query, status);
    return Find(query, out);
}

// The answer holds only while the fiscal year is locked, which is why creating and renaming take
// the lock before they ask. A name in use gives NameVergeben, so that callers can tell it from a
// failed query.
Status TKostBuchungsstapelWJ::PruefeName(const PtString& name,
                                         std::initializer_list<std::int32_t> status) const {
    PtOnDemandSet<KostBuchungsStapel> gleiche;
    if (const Status asked = FindName(name, status, gleiche); !asked.Ok()) return asked;
    if (gleiche.IsEmpty()) return Status::Done;
    GetMessageQueue().Error() << "Buchungsstapelbezeichnung ist bereits verwendet.";
    return NameVergeben;
}

// Recurring batches and those being worked on have separate sets of names. Journalised batches are
// not searched, so their names can be used again.
Status TKostBuchungsstapelWJ::PruefeName(const PtString& name, bool dauerstapel) const {
    return dauerstapel ? PruefeName(name, {StapelDauer}) : PruefeName(name, {StapelOffen, StapelAktuell});
}

// Empty names and forbidden periods are turned away before the lock. Whether the name is free is
// asked under the lock, which is held until the record is stored, so that two users cannot both
// take the same name. On failure out is null, otherwise the caller owns the object.
Status TKostBuchungsstapelWJ::LegeStapelAn(TKostBuchungsstapel*& out,
                                           const TKostBuchungsstapel::Vorgabe& vorgabe) {
    out = nullptr;
    if (vorgabe.name.IsEmpty()) {
        GetMessageQueue().Error() << "Buchungsstapelbezeichnung muss eingegeben werden.";
        return Status::Failed;
    }
    if (!vorgabe.dauerstapel && !m_wj.IsErlaubteBuchungsPeriode(vorgabe.periode, true)) return Status::Failed;
    const RecordLock lock(m_wj.GetRecord());
    if (!lock.Result().Ok()) {
        GetMessageQueue().Error("stapelliste") << "Fehler beim Sperren des Wirtschaftsjahres.";
        return lock.Result();
    }
    // Distributions share one name, so the check would refuse the second of them.
    if (vorgabe.art != TKostBuchungsstapel::Verteilung)
        if (const Status frei = PruefeName(vorgabe.name, vorgabe.dauerstapel); !frei.Ok()) return frei;

    PtBase& base = m_wj.GetRecord()->Base();
    // A recurring batch differs by its record type as well as by its state; the code below fills
    // both through the base type.
    const Ref<KostBuchungsStapel> record =
        vorgabe.dauerstapel ? MakeRef<KostDauerBuchungsStapel>(base) : MakeRef<KostBuchungsStapel>(base);
    record->m_Buchungsstatus = vorgabe.dauerstapel ? StapelDauer : StapelAktuell;
    // Recurring batches get no month, and therefore the checks of the period leave them out here
    // and in PruefeLoeschbar.
    if (!vorgabe.dauerstapel) record->m_Buchungsdatum = vorgabe.periode.Datum().Monat();
    record->m_TopfIDWJ = m_wj.TopfId();
    record->m_ObjektBezeichnung = vorgabe.name;
    record->m_sArt = vorgabe.art;
    record->m_Herkunft = vorgabe.herkunft;
    record->m_GUID = vorgabe.guid;
    if (const Status stored = record->Store(); !stored.Ok()) return stored;
    // The new batch shows without another query. It stands at the end until the next Refresh sorts
    // it in.
    m_stapel.Append(*record);
    out = Stapel(*record).Release();
    return Status::Done;
}

// The kind of list decides the kind of batch: in the list Umlagen the batch becomes one of
// Umlagen, whatever art7 says. art7 counts only in the list Buchbare, and a recurring batch keeps
// the kind that Vorgabe starts with.
Status TKostBuchungsstapelWJ::AddBuchungsstapel(TKostBuchungsstapel*& out, const PtString& name,
                                                const TPeriode& periode, std::int32_t herkunft, bool art7) {
    out = nullptr;
    if (!IsListeZumBuchen(m_status)) {
        GetMessageQueue().Error("stapelliste")
            << "Buchungsstapel können nur im Buchungsmodus angelegt werden.";
        return Status::Failed;
    }
    TKostBuchungsstapel::Vorgabe vorgabe{name, periode};
    vorgabe.herkunft = herkunft;
    vorgabe.dauerstapel = m_status == Dauer;
    if (m_status == Buchbare && art7) vorgabe.art = TKostBuchungsstapel::Schalter7;
    if (m_status == Umgekehrte) vorgabe.art = TKostBuchungsstapel::Umgekehrt;
    if (m_status == Umlagen) vorgabe.art = TKostBuchungsstapel::Umlagen;
    return LegeStapelAn(out, vorgabe);
}

// Takes the same lock as LegeStapelAn, so a batch being created cannot take the name between the
// check and the change. The name is compared within the batch's own group, recurring or not.
Status TKostBuchungsstapelWJ::RenameBuchungsstapel(const PtString& name, TKostBuchungsstapel& stapel) {
    const RecordLock lock(m_wj.GetRecord());
    if (!lock.Result().Ok()) return lock.Result();
    if (const Status frei = PruefeName(name, stapel.IsDauerstapel()); !frei.Ok()) return frei;
    KostBuchungsStapel& record = stapel.GetRecord();
    return ChangeRecord(&record, [&] { record.m_ObjektBezeichnung = name; });
}

// A recurring batch belongs to no month, so no locked period can keep it from being deleted.
Status TKostBuchungsstapelWJ::PruefeLoeschbar(const TKostBuchungsstapel& stapel) const {
    if (stapel.IsDauerstapel() || m_wj.IsErlaubteBuchungsPeriode(stapel.GetPeriode(), false))
        return Status::Done;
    GetMessageQueue().Error()
        << "Der Buchungsstapel: " << stapel.GetRecord().m_ObjektBezeichnung
        << " wurde nicht gelöscht. Das Buchungsdatum liegt in einer gesperrten Periode.";
    return Status::Failed;
}

// A single batch takes the same path as several. The reference holds the object until the deletion
// is over.
Status TKostBuchungsstapelWJ::DeleteBuchungsstapel(TKostBuchungsstapel& stapel) {
    const auto einer = Ref<TKostBuchungsstapel>::Hold(&stapel);
    return DeleteBuchungsstapel({&einer, 1});
}

// All batches are checked before the first is touched, so one in a locked period stops the whole
// deletion. What follows goes through one run with a single commit at the end.
Status TKostBuchungsstapelWJ::DeleteBuchungsstapel(std::span<const Ref<TKostBuchungsstapel>> alle) {
    for (const Ref<TKostBuchungsstapel>& stapel : alle)
        if (const Status loeschbar = PruefeLoeschbar(*stapel); !loeschbar.Ok()) return loeschbar;
    const RecordLock lock(m_wj.GetRecord());
    if (!lock.Result().Ok()) {
        GetMessageQueue().Error() << "Das Wirtschaftsjahr kann nicht gesperrt werden.";
        return lock.Result();
    }
    Buchungslauf lauf(m_wj);
    for (const Ref<TKostBuchungsstapel>& stapel : alle) {
        // Without this step the values would go on containing the amounts of a batch that no
        // longer exists.
        Status deleted = stapel->NimmAusWerten(lauf);
        if (deleted.Ok()) deleted = stapel->GetRecord().Delete();
        if (!deleted.Ok()) return deleted;
    }
    const Status committed = lauf.Commit();
    // The list follows only after the commit, or it would lose batches that are still in the
    // database.
    if (committed.Ok())
        for (const Ref<TKostBuchungsstapel>& stapel : alle) (void)m_stapel.Remove(stapel->GetRecord());
    return committed;
}

// The position refers to the list as it is filtered and sorted now; one noted before a Refresh may
// mean another batch.
Status TKostBuchungsstapelWJ::DeleteBuchungsstapel(std::int32_t position) {
    Ref<TKostBuchungsstapel> stapel;
    const Status found = GetAt(stapel.OutObject(), position);
    return found.Ok() ? DeleteBuchungsstapel(*stapel) : found;
}

Status TKostBuchungsstapelWJ::AktualisiereBuchungsstapel(std::int32_t position) {
    Ref<TKostBuchungsstapel> stapel;
    const Status found = GetAt(stapel.OutObject(), position);
    return found.Ok() ? stapel->AktualisiereStapel() : found;
}

// Returns the number of batches deleted, -1 if the period is not allowed or the query fails, and
// the status of the deletion if one of them fails. Each batch is deleted in a call and commit of
// its own, so a failure at the third does not bring back the first two.
std::int32_t TKostBuchungsstapelWJ::DeleteStapelPerDate(const PtDate& datum, std::int32_t herkunft,
                                                        std::int16_t art, const PtString& name) {
    if (!m_wj.IsErlaubteBuchungsPeriode(m_wj.PeriodeOf(datum), true)) {
        GetMessageQueue().Error() << "Die Buchungsstapel konnten nicht per " << StrmFmt(datum, 7).Text()
                                  << " gelöscht werden.";
        return -1;
    }
    Query query = DesJahres();
    query.Set(&KostBuchungsStapel::m_Buchungsdatum, datum.Monat());
    query.AnyOf([&](Query& eine) {
        eine.Set(&KostBuchungsStapel::m_Herkunft, herkunft);
        // Batches without an origin count as belonging to Kostenrechnung.
        if (herkunft == Kostenrechnung) eine.Set(&KostBuchungsStapel::m_Herkunft, KeineHerkunft);
    });
    query.AnyOf([&](Query& eine) {
        eine.Set(&KostBuchungsStapel::m_sArt, art);
        // For origins that IsSelbstErfasst denies, the distributions of the same month and origin
        // go along with the kind asked for.
        if (!IsSelbstErfasst(herkunft))
            eine.Set(&KostBuchungsStapel::m_sArt, TKostBuchungsstapel::Verteilung);
    });
    // The beginning is enough: "Lohn" also takes "Lohn 2". An empty name sets no limit.
    if (!name.IsEmpty()) query.Begins(&KostBuchungsStapel::m_ObjektBezeichnung, name);
    PtOnDemandSet<KostBuchungsStapel> gefundene;
    if (!Find(query, gefundene).Ok()) return -1;
    std::int32_t geloescht = 0;
    // The loop runs over a set of its own, as each deletion takes its batch out of m_stapel.
    for (const Ref<KostBuchungsStapel>& record : gefundene) {
        if (const Status deleted = DeleteBuchungsstapel(*Stapel(*record)); !deleted.Ok()) {
            GetMessageQueue().Error()
                << "Der Buchungsstapel " << record->m_ObjektBezeichnung << " konnte nicht gelöscht werden.";
            return deleted;
        }
        ++geloescht;
    }
    return geloescht;
}

// --- finding

Status TKostBuchungsstapelWJ::FindEinen(const Query& query, TKostBuchungsstapel*& out) const {
    // Exactly one hit counts. Two matching batches give Failed just as none does, so the caller
    // does not get an arbitrary one of them.
    out = nullptr;
    PtOnDemandSet<KostBuchungsStapel> gefundene;
    Ref<KostBuchungsStapel> record;
    if (!Find(query, gefundene).Ok() || gefundene.Count() != 1 || !gefundene.Get(record.Out(), 0).Ok())
        return Status::Failed;
    out = Stapel(*record).Release();
    return Status::Done;
}

// Goes by the order of the state numbers: batches in a state above StapelAktuell are not
// considered, so they cannot make the name ambiguous.
Status TKostBuchungsstapelWJ::FindStapelWithName(TKostBuchungsstapel*& out, const PtString& name) {
    return FindEinen(DesJahres()
                         .Set(&KostBuchungsStapel::m_ObjektBezeichnung, name)
                         .Set(&KostBuchungsStapel::m_Buchungsstatus, StapelAktuell, Op::LessEqual),
                     out);
}

// Looks through the list as it is loaded, not through the year. A batch that the current kind or
// month leaves out is not found.
Status TKostBuchungsstapelWJ::FindStapelWithGUID(TKostBuchungsstapel*& out, const VxGUID& guid) const {
    out = nullptr;
    for (const Ref<KostBuchungsStapel>& record : m_stapel) {
        if (!(record->m_GUID == guid)) continue;
        out = Stapel(*record).Release();
        return Status::Done;
    }
    return Status::Failed;
}

// The position is the index of the entry within its batch, not that of the batch in the list. It
// stays -1 unless both are found.
Status TKostBuchungsstapelWJ::FindStapelWithBeleg(TKostBuchungsstapel*& out, PtObjectId beleg,
                                                  std::int32_t* position) {
    if (position) *position = -1;
    out = nullptr;
    if (beleg.base != m_wj.GetRecord()->Base().Number()) return Status::Failed; // that of another client
    Ref<KostBeleg> record;
    const Status found = FindEinen(DesJahres().Has(&KostBuchungsStapel::m_setKostBelege, beleg), out);
    if (position && found.Ok() && PtObject::Find(beleg, record.Out()).Ok())
        *position = out->GetRecord().m_setKostBelege.Find(*record);
    return found;
}

// Appends to out without clearing it. A query that ran but found nothing gives Failed, so success
// means at least one batch was added.
Status TKostBuchungsstapelWJ::FindeBuchungenMitKSt(std::uint32_t kst,
                                                   std::vector<Ref<TKostBuchungsstapel>>& out) const {
    Query query = DesJahres();
    StatusEiner(query, {StapelOffen, StapelAktuell, StapelJournalisiert});
    query.Has(&KostBuchungsStapel::m_setKostBelege,
              PtQuery<KostBeleg>().Set(&KostBeleg::m_KostenStelle, kst));
    PtOnDemandSet<KostBuchungsStapel> gefundene;
    const Status asked = Find(query, gefundene);
    for (const Ref<KostBuchungsStapel>& record : gefundene) out.push_back(Stapel(*record));
    return asked.Ok() && gefundene.IsEmpty() ? Status(Status::Failed) : asked;
}

Status TKostBuchungsstapelWJ::ReplaceKSt(std::uint32_t alte, std::uint32_t neue) {
    std::vector<Ref<TKostBuchungsstapel>> alle;
    const Status found = FindeBuchungenMitKSt(alte, alle);
    // Failed can simply mean that no batch uses the old cost centre. That does not end the
    // replacement: a message is written and the call below still runs, with an empty list.
    if (!found.Ok() && found != Status::Failed) return found;
    if (alle.empty())
        GetMessageQueue().Error() << "Es wurden in Kost keine Buchungsstapel mit Buchungen auf Kostenstelle "
                                  << alte << " gefunden.";
    return TKostBuchBelege::ReplaceKSt(m_wj, alle, alte, neue);
}

// --- counting

Status TKostBuchungsstapelWJ::GetUnverteilte(const PtDate& bis,
                                             std::map<std::uint32_t, double>& betraege) const {
    // Adds up per cost type: entries booked without a cost centre count as positive, those of
    // distributions as negative. With 500 booked on a type and 300 of it distributed, 200 remains.
    // The sums go on top of what the map already holds, and a failure midway leaves it partly
    // filled.
    const auto add = [&](PtOnDemandSet<KostBeleg>& belege, double vorzeichen) {
        return Jeden(belege, [&](const KostBeleg& beleg) -> Status {
            // Quantities are not amounts and would distort the sum.
            if (beleg.m_WerteArt != Belegwert::Menge)
                betraege[beleg.m_KostenArt] += vorzeichen * beleg.m_Betrag;
            return Status::Done;
        });
    };
    // Day 31 serves as the upper bound for every month; in February, too, no day lies above it.
    const PtDate letzter(bis.m_sJahr, bis.m_bMonat, 31);
    PtOnDemandSet<KostBeleg> ohneStelle;
    Status gelesen = m_wj.GetWerteContent()
                         ->GebuchteBelege(0, 0)
                         .Set(&KostBeleg::m_KostenStelle, 0)
                         .Set(&KostBeleg::m_Buchungsdatum, letzter, Op::LessEqual)
                         .Run(m_wj.GetRecord()->Base(), ohneStelle);
    if (gelesen.Ok()) gelesen = add(ohneStelle, 1);
    PtOnDemandSet<KostBuchungsStapel> verteilungen;
    if (gelesen.Ok())
        gelesen = Find(DesJahres()
                           .Set(&KostBuchungsStapel::m_sArt, TKostBuchungsstapel::Verteilung)
                           .Set(&KostBuchungsStapel::m_Buchungsdatum, letzter, Op::LessEqual),
                       verteilungen);
    if (!gelesen.Ok()) return gelesen;
    // Every entry of a distribution is deducted, whatever cost centre it carries.
    return Jeden(verteilungen, [&](const KostBuchungsStapel& verteilung) -> Status {
        PtOnDemandSet<KostBeleg> verteilte;
        const Status asked = verteilung.m_setKostBelege.Query(PtQuery<KostBeleg>(), verteilte);
        return asked.Ok() ? add(verteilte, -1) : asked;
    });
}

// Counts entries, not batches, and just those in batches of the kinds Erfasst and Uebergabe. A
// failed query gives the largest number instead of the -1 used further down, so it cannot pass for
// a small year.
std::int32_t TKostBuchungsstapelWJ::GetAnzahlBuchungen() const {
    Query query = DesJahres();
    StatusEiner(query, {StapelOffen, StapelAktuell, StapelJournalisiert});
    query.AnyOf([](Query& eine) {
        eine.Set(&KostBuchungsStapel::m_sArt, TKostBuchungsstapel::Erfasst)
            .Set(&KostBuchungsStapel::m_sArt, TKostBuchungsstapel::Uebergabe);
    });
    PtOnDemandSet<KostBuchungsStapel> stapel;
    return Find(query, stapel).Ok() ? ZaehleBelege(stapel) : std::numeric_limits<std::int32_t>::max();
}

// Covers the batches in the list, so kind and month limit the count.
std::int32_t TKostBuchungsstapelWJ::CountBelege() const {
    return ZaehleBelege(m_stapel);
}

// Asks the database for the whole year, whatever the list shows; -1 means that the query failed, 0
// that there are none.
std::int32_t TKostBuchungsstapelWJ::GetNumOfJournalisiert() const {
    PtOnDemandSet<KostBuchungsStapel> stapel;
    const Status asked =
        Find(DesJahres().Set(&KostBuchungsStapel::m_Buchungsstatus, StapelJournalisiert), stapel);
    return asked.Ok() ? stapel.Count() : -1;
}

// Searches within the loaded list, so a list whose kind excludes StapelOffen gives 0 even if the
// year has such batches.
std::int32_t TKostBuchungsstapelWJ::GetNumOfNichtAktualisiert() const {
    PtOnDemandSet<KostBuchungsStapel> offene;
    const Status asked =
        m_stapel.Query(Query().Set(&KostBuchungsStapel::m_Buchungsstatus, StapelOffen), offene);
    return asked.Ok() ? offene.Count() : -1;
}

} // namespace zerna
