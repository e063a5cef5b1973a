// Recurring batches hold templates. The postings of a month are made from them, and they go along into the
// next fiscal year.
#include "belegpruefung.h"
#include "postings/buchungslauf.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/progress.h"
#include "stapelstatus.h"
#include "utilbox/messagequeue.h"

inline namespace zerna {

using namespace postings;

namespace {

// The voucher as it is stored, for another batch.
Ref<KostBeleg> Kopie(const KostBeleg& beleg, const KostBuchungsStapel& ziel) {
    const auto kopie = MakeRef<KostBeleg>(beleg.Base());
    beleg.CopyStoredFields(*kopie);
    kopie->m_TopfIDWJ = ziel.m_TopfIDWJ;
    kopie->m_Buchungsdatum = ziel.m_Buchungsdatum;
    return kopie;
}

// The same with its counter voucher.
Status Kopiere(const KostBeleg& vorlage, TKostBuchBelege& belege, TKostBelegI*& out) {
    const KostBuchungsStapel& ziel = belege.GetBuchungsstapel().GetRecord();
    const Ref<KostBeleg> kopie = Kopie(vorlage, ziel);
    if (kopie->m_Umbuchungsbeleg.IsSet()) {
        Ref<KostBeleg> gegen;
        if (const Status found = kopie->m_Umbuchungsbeleg.Get(gegen.Out()); !found.Ok()) return found;
        gegen = Kopie(*gegen, ziel);
        gegen->m_Umbuchungsbeleg.Clear(); // until both are stored
        kopie->m_Umbuchungsbeleg.SetReference(gegen.Get());
    }
    out = MakeRef<TKostBelegI>(belege, *kopie, false).Release();
    return Status::Done;
}

// Calls `buche` for a copy of each template.
template<class F>
Status AusVorlagen(TKostBuchungsstapel& dauerstapel, TKostBuchungsstapel& ziel, const char* text, F buche) {
    const auto belege = MakeRef<TKostBuchBelege>(ziel);
    TProgress progress(text, dauerstapel.GetCountBelege(), 100);
    return Jeden(dauerstapel.GetRecord().m_setKostBelege, [&](const KostBeleg& vorlage) -> Status {
        Ref<TKostBelegI> beleg;
        if (!progress.Step()) return Status::Stopped;
        const Status kopiert = Kopiere(vorlage, *belege, beleg.Out());
        return kopiert.Ok() ? buche(*beleg) : kopiert;
    });
}

// In the month of its new batch. The user is told why not.
Status BucheImMonat(TKostBelegI& beleg, const PtDate& datum, Buchungslauf& lauf) {
    for (KostBeleg* const each : {&beleg.GetRecord(), beleg.GetGegenbeleg()}) {
        if (!each) continue;
        each->m_BelegDatum = datum;
        each->m_KontrollsummeEingabe = 0; // that of the templates
    }
    KostEingabePuffer eingabe;
    (void)beleg.GetEingabe(eingabe, false);
    eingabe.Flags |= KostEingabePuffer::OhneUmrechnung;
    Status gebucht = Belegpruefung(beleg, eingabe, Melden::Alles).Pruefe(false);
    if (gebucht.Ok()) gebucht = beleg.BucheUndAktualisiere(lauf);
    if (gebucht.Ok() || gebucht == TKostBelegI::NurGebucht) return Status::Done;
    GetMessageQueue().Error() << "Diese Dauerbuchung wurde ausgelassen:"
                              << TKostBelegI::GetBuchungsInfoText(eingabe, 2);
    return gebucht;
}

PtString Monatsname(const TKostBuchungsstapel& dauerstapel, const TPeriode& periode) {
    return dauerstapel.GetRecord().m_ObjektBezeichnung + DauerbuchungenIm(periode.Datum());
}

// Whoever edits the templates has their batch locked; it then tells an earlier month.
Status MerkeUebernahme(KostDauerBuchungsStapel& dauerstapel, const PtDate& monat) {
    const RecordLock lock(&dauerstapel);
    if (!lock.Result().Ok() || monat <= dauerstapel.m_LetzteUebernahme) return Status::Done;
    dauerstapel.m_LetzteUebernahme = monat;
    return dauerstapel.Store();
}

} // namespace

// --- the postings of a month

Status TKostBuchungsstapelWJ::DoDauerbuchungsstapel(const TPeriode& periode, TKostBuchungsstapel*& out,
                                                    TKostBuchungsstapel& dauerstapel) {
    out = nullptr;
    auto* const record = RecordAs<KostDauerBuchungsStapel>(&dauerstapel.GetRecord());
    if (!record) return Status::Failed;
    const PtString name = Monatsname(dauerstapel, periode);
    UnitOfWork unit(record->Base(), Join::Savepoint);
    Ref<TKostBuchungsstapel> neuer;
    Status made = HasDauerbuchungen(periode, dauerstapel)
                      ? PruefeName(name, {StapelOffen, StapelAktuell, StapelJournalisiert})
                      : DeleteLeere(name);
    if (made.Ok()) made = TKostBuchungsstapelWJ(m_wj, Keine).LegeStapelAn(neuer.Out(), {name, periode});
    if (!made.Ok()) return made;

    std::int32_t ausgelassen = 0;
    {
        Buchungslauf lauf(m_wj);
        made = AusVorlagen(dauerstapel, *neuer, "Dauerbuchungen anlegen ", [&](TKostBelegI& beleg) {
            ausgelassen += !BucheImMonat(beleg, periode.Datum(), lauf).Ok();
            return lauf.Failure();
        });
        if (made.Ok()) made = lauf.Commit();
    }
    if (made.Ok()) made = MerkeUebernahme(*record, periode.Datum());
    if (made.Ok()) made = unit.Commit();
    if (!made.Ok()) return made;
    out = neuer.Release();
    return ausgelassen;
}

Status TKostBuchungsstapelWJ::DoDauerbuchungsstapel(const TPeriode& periode, TKostBuchungsstapel*& out,
                                                    std::int32_t position) {
    out = nullptr;
    Ref<TKostBuchungsstapel> dauerstapel;
    const Status found = GetAt(dauerstapel.OutObject(), position);
    if (found.Ok()) return DoDauerbuchungsstapel(periode, out, *dauerstapel);
    GetMessageQueue().Error() << "Kann Buchungsstapel nicht finden, Position " << position;
    return found;
}

bool TKostBuchungsstapelWJ::HasDauerbuchungen(const TPeriode& periode,
                                              const TKostBuchungsstapel& dauerstapel) const {
    PtOnDemandSet<KostBuchungsStapel> gefundene;
    (void)FindName(Monatsname(dauerstapel, periode), {StapelOffen, StapelAktuell, StapelJournalisiert},
                   gefundene);
    return HabenBelege(gefundene);
}

// Somebody deleted all vouchers of an earlier run.
Status TKostBuchungsstapelWJ::DeleteLeere(const PtString& name) {
    PtOnDemandSet<KostBuchungsStapel> leere;
    const Status found = FindName(name, {StapelOffen, StapelAktuell}, leere);
    return found.Ok()
               ? Jeden(leere,
                       [&](KostBuchungsStapel& record) { return DeleteBuchungsstapel(*Stapel(record)); })
               : found;
}

// --- another fiscal year

Status TKostBuchungsstapelWJ::CopyDauerbuchungsstapel(TKostWJ& ziel) {
    if (m_status != Dauer || &ziel == &m_wj) return Status::Failed;
    UnitOfWork unit(m_wj.GetRecord()->Base(), Join::Savepoint);
    TKostBuchungsstapelWJ neue(ziel, Dauer);
    Status copied = ReadDauerstapel();
    while (copied.Ok() && neue.GetNum() > 0) copied = neue.DeleteBuchungsstapel(0);
    if (!copied.Ok()) return copied;

    Buchungslauf lauf(ziel);
    copied = Jeden(m_stapel, [&](KostBuchungsStapel& record) -> Status {
        Ref<TKostBuchungsstapel> neuer;
        const Status made =
            neue.AddBuchungsstapel(neuer.Out(), record.m_ObjektBezeichnung, {}, record.m_Herkunft);
        if (!made.Ok()) return made;
        auto* const nach = RecordAs<KostDauerBuchungsStapel>(&neuer->GetRecord());
        if (const auto* const von = RecordAs<KostDauerBuchungsStapel>(&record))
            nach->m_LetzteUebernahme = von->m_LetzteUebernahme;
        return AusVorlagen(*Stapel(record), *neuer, "Dauerbuchungen übernehmen ",
                           [&](TKostBelegI& beleg) { return beleg.Buche(lauf); });
    });
    if (copied.Ok()) copied = lauf.Commit();
    return copied.Ok() ? unit.Commit() : copied;
}

Status TKostKreis::CopyDauerbuchungsstapel(std::int32_t position) {
    Ref<TKostWJ> von, nach;
    if (!GetKostWJ(position - 1, von.Out()).Ok() || !GetKostWJ(position, nach.Out()).Ok())
        return Status::Failed;
    return TKostBuchungsstapelWJ(*von, TKostBuchungsstapelWJ::Dauer).CopyDauerbuchungsstapel(*nach);
}

Status TKostKreis::UebernimmDauerbuchungen(std::int32_t position) {
    Ref<TKostWJ> wj;
    if (position == 0) return Status::Done;
    if (const Status found = GetKostWJ(position, wj.Out()); !found.Ok()) return found;
    const bool hatEigene = TKostBuchungsstapelWJ(*wj, TKostBuchungsstapelWJ::Dauer).GetNum() > 0;
    return hatEigene ? Status(Status::Done) : CopyDauerbuchungsstapel(position);
}

} // namespace zerna
