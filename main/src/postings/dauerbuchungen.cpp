// Recurring batches hold templates. The postings of a month are made from them, and they go along into the
// next fiscal year. Until that one posts a batch itself, what changes in the year before arrives there, too.
#include "postings/dauerbuchungen.h"

#include "belegpruefung.h"
#include "objectdb/storedclass.h"
#include "postings/buchungslauf.h"
#include "project/change.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/progress.h"
#include "stapelstatus.h"
#include "utilbox/fingerprint.h"
#include "utilbox/messagequeue.h"
#include "utilbox/numbers.h"

#include <map>

inline namespace zerna {

using namespace postings;

namespace {

// The voucher as it is stored, for another batch.
Ref<KostBeleg> Kopie(const KostBeleg& beleg, const KostBuchungsStapel& ziel) {
    const auto kopie = MakeRef<KostBeleg>(beleg.Base());
    // This also copies the reference to the counter voucher, which is still the one of the
    // template until Kopiere puts another in its place.
    beleg.CopyStoredFields(*kopie);
    // Batch and date come from the target, so Stand has to leave both out when it compares a copy
    // with its template.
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
        // The fresh copy still points to the counter voucher of the template. That one is loaded
        // through it, copied in turn and replaced by its copy; otherwise template and copy would
        // share one counter voucher.
        if (const Status found = kopie->m_Umbuchungsbeleg.Get(gegen.Out()); !found.Ok()) return found;
        gegen = Kopie(*gegen, ziel);
        gegen->m_Umbuchungsbeleg.Clear(); // until both are stored
        kopie->m_Umbuchungsbeleg.SetReference(gegen.Get());
    }
    // Release hands the reference over to the caller, who takes it up with Out() of a Ref.
    out = MakeRef<TKostBelegI>(belege, *kopie, false).Release();
    return Status::Done;
}

// Calls `buche` for a copy of each template.
template<class F> Status AusVorlagen(TKostBuchungsstapel& dauerstapel, TKostBuchungsstapel& ziel, F buche) {
    const auto belege = MakeRef<TKostBuchBelege>(ziel);
    TProgress progress("Dauerbuchungen anlegen ", dauerstapel.GetCountBelege(), 100);
    return Jeden(dauerstapel.GetRecord().m_setKostBelege, [&](const KostBeleg& vorlage) -> Status {
        Ref<TKostBelegI> beleg;
        if (!progress.Step()) return Status::Stopped;
        const Status kopiert = Kopiere(vorlage, *belege, beleg.Out());
        return kopiert.Ok() ? buche(*beleg) : kopiert;
    });
}

// In the month of its new batch. The user is told why not.
Status BucheImMonat(TKostBelegI& beleg, const PtDate& datum, Buchungslauf& lauf) {
    // Both sides of a transfer need the date of the month. A voucher without a counter voucher
    // gives null here.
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
    // NurGebucht counts as success, so such a voucher is neither reported nor counted as left out.
    if (gebucht.Ok() || gebucht == TKostBelegI::NurGebucht) return Status::Done;
    GetMessageQueue().Error() << "Diese Dauerbuchung wurde ausgelassen:"
                              << TKostBelegI::GetBuchungsInfoText(eingabe, 2);
    return gebucht;
}

// The name ties the batch of a month to its templates. HasDauerbuchungen and DeleteLeere search
// for it and IsAusDauerstapel looks at its ending, so another wording would make earlier runs
// unknown.
PtString Monatsname(const TKostBuchungsstapel& dauerstapel, const TPeriode& periode) {
    return dauerstapel.GetRecord().m_ObjektBezeichnung + DauerbuchungenIm(periode.Datum());
}

// Whoever edits the templates has their batch locked; it then tells an earlier month.
Status MerkeUebernahme(KostDauerBuchungsStapel& dauerstapel, const PtDate& monat) {
    const RecordLock lock(&dauerstapel);
    // The month moves forward only: after a run for March, one for February leaves March in place.
    // A batch that cannot be locked is no failure either, because its postings are already made.
    if (!lock.Result().Ok() || monat <= dauerstapel.m_LetzteUebernahme) return Status::Done;
    dauerstapel.m_LetzteUebernahme = monat;
    return dauerstapel.Store();
}

// --- what a fiscal year has from the one before

constexpr std::uint32_t uebernommene = 3; // among the texts of a year that follows the one before

// Visitor for KostBeleg::Fields that strings together the stored form of the plain fields.
// References add nothing, because a copy points to another counter voucher than its template and
// would otherwise look different.
struct Angaben {
    const KostBeleg& beleg;
    std::string text;

    template<class M, class C> void Field(const char*, M C::*feld, const auto&...) {
        OpsOf<M>().save(&(beleg.*feld), text);
    }
    void Ref(const char*, auto, auto...) {}
    void Index(const char*, auto...) {}
    void Partition(auto) {}
};

// Tells whether somebody changed a template, or its counter voucher. A copy has the same.
std::int64_t Stand(const KostBeleg& vorlage) {
    std::string text;
    Ref<KostBeleg> gegen;
    (void)vorlage.m_Umbuchungsbeleg.Get(gegen.Out());
    for (const KostBeleg* const each : {&vorlage, static_cast<const KostBeleg*>(gegen.Get())}) {
        if (!each) continue;
        const auto ohneOrt = MakeRef<KostBeleg>(each->Base());
        each->CopyStoredFields(*ohneOrt);
        // Batch, number and date belong to the place of a voucher, not to its content. They are
        // blanked on a temporary record, so the voucher itself stays untouched.
        ohneOrt->m_TopfIDWJ = ohneOrt->m_BuchungsNr = 0;
        ohneOrt->m_Buchungsdatum = PtDate(0);
        Angaben angaben{*ohneOrt, {}};
        KostBeleg::Fields(angaben);
        text += angaben.text;
    }
    // This number is kept in the entry of the year. If the fields or their stored form change,
    // copies that nobody touched look edited and no longer follow their templates.
    return Fingerprint(text);
}

struct Vorlagenkopie {
    std::int32_t id = 0;    // of its record; 0 for a template that came too late
    std::int64_t stand = 0; // of the template when it was copied
};
using Kopien = std::map<std::int32_t, Vorlagenkopie>; // by the number of the template's record

bool FolgtDemVorjahr(const KostWj& wj) {
    return wj.m_mapPropDataExt.Has(uebernommene);
}
Kopien LiesKopien(const KostWj& wj) {
    Kopien kopien;
    // An entry consists of template, copy and stand: "12 87 5551;" says that voucher 87 was copied
    // from template 12. Pieces without exactly three parts are passed over, such as the empty one
    // behind the last semicolon.
    for (const PtString& eintrag : wj.m_mapPropDataExt.Text(uebernommene).Split(';'))
        if (const std::vector<PtString> teile = eintrag.Split(' '); teile.size() == 3)
            kopien[teile[0].ToInt()] = {teile[1].ToInt(), StringToInt64(teile[2])};
    return kopien;
}
Status MerkeKopien(KostWj& wj, const Kopien& kopien) {
    PtString text;
    for (const auto& [vorlage, kopie] : kopien)
        text += PtString(vorlage) + " " + kopie.id + " " + kopie.stand + ";";
    return ChangeRecord(&wj, [&] { wj.m_mapPropDataExt.Set(uebernommene, text); });
}

// Its own by now: the year has made postings of a month from it.
bool HatGebucht(const TKostBuchungsstapel& dauerstapel) {
    // A new copy of a batch starts with the mark of the year before. In a year that begins in
    // January a mark of December is still too early; the first run for a month of the year moves
    // it on and makes this true. The cast throws if the batch is not a recurring one.
    return dynamic_cast<const KostDauerBuchungsStapel&>(dauerstapel.GetRecord()).m_LetzteUebernahme >=
           dauerstapel.GetWJ().GetBeginn().Monat();
}

// Follows the templates of the year before. A copy that somebody changed or deleted stays as he left it, and
// so do what was entered beside them and batches that the year has posted itself.
class Vorlagenkopien {
public:
    Vorlagenkopien(TKostWJ& von, TKostWJ& nach)
        : m_vorlagen(von, TKostBuchungsstapelWJ::Dauer)
        , m_eigene(nach, TKostBuchungsstapelWJ::Dauer)
        , m_record(*nach.GetRecord())
        , m_erstmals(!FolgtDemVorjahr(m_record))
        , m_kopien(LiesKopien(m_record)) {}

    Status GleicheAb() {
        // One unit of work holds the vouchers and the list that names them, so both are committed
        // together.
        UnitOfWork unit(m_record.Base(), Join::Savepoint);
        Buchungslauf lauf(m_eigene.GetWJ());
        // Deleting comes first: it takes the entries of outdated copies out of m_kopien, and
        // KopiereNeue copies just those templates that have no entry.
        Status done = LoescheUeberholte(lauf);
        if (done.Ok()) done = KopiereNeue(lauf);
        if (done.Ok()) done = lauf.Commit();
        if (done.Ok()) done = MerkeKopien(m_record, m_kopien);
        if (done.Ok()) done = SageErsatzWeiter();
        return done.Ok() ? unit.Commit() : done;
    }

private:
    // What has changed since is copied anew.
    Status LoescheUeberholte(Buchungslauf& lauf) {
        std::map<std::int32_t, std::int64_t> staende;
        for (const Ref<TKostBuchungsstapel>& stapel : Walk<TKostBuchungsstapel>(m_vorlagen))
            for (const Ref<KostBeleg>& vorlage : stapel->GetRecord().m_setKostBelege)
                staende[vorlage->Id().id] = Stand(*vorlage);
        // Collects copies whose template is gone or no longer has the remembered stand. Whether
        // such a copy may be deleted is decided below.
        std::map<std::int32_t, std::int32_t> veraltete; // templates by their copies
        for (const auto& [vorlage, kopie] : m_kopien)
            if (const auto jetzt = staende.find(vorlage);
                jetzt == staende.end() || jetzt->second != kopie.stand)
                veraltete[kopie.id] = vorlage;
        for (const Ref<TKostBuchungsstapel>& stapel : Walk<TKostBuchungsstapel>(m_eigene)) {
            if (veraltete.empty() || HatGebucht(*stapel)) continue;
            TKostBuchBelege belege(*stapel);
            PtOnDemandSet<KostBeleg> alle;
            // Gathered before the loop, because the loop deletes vouchers from this batch.
            belege.LoadInOndemandSet(alle);
            for (const Ref<KostBeleg>& beleg : alle) {
                const auto kopie = veraltete.find(beleg->Id().id);
                // Template and copy are held against the same remembered number. With 5
                // remembered, a template now at 8 and a copy still at 5 mean that the copy is
                // replaced. A copy at 6 was edited and stays, and its entry stays too, which keeps
                // KopiereNeue from making a second one.
                if (kopie == veraltete.end() || Stand(*beleg) != m_kopien[kopie->second].stand) continue;
                if (const Status gone = TKostBelegI(belege, *beleg, false).Loesche(lauf); !gone.Ok())
                    return gone;
                // Keeps the number of the deleted copy, so that its successor can be matched with
                // it. If the template is gone, no successor is made and this goes unused.
                m_ueberholte[kopie->second] = kopie->first;
                m_kopien.erase(kopie->second);
            }
        }
        return Status::Done;
    }

    Status KopiereNeue(Buchungslauf& lauf) {
        TProgress progress("Dauerbuchungen übernehmen ", m_vorlagen.CountBelege(), 100);
        for (const Ref<TKostBuchungsstapel>& stapel : Walk<TKostBuchungsstapel>(m_vorlagen)) {
            Ref<TKostBuchBelege> ziel;
            // The first time, each batch of templates gets its counterpart, even an empty one.
            // Later a batch is looked up or made just when a template needs it, so one that the
            // year has deleted does not come back empty.
            Status copied = m_erstmals ? FindeOderMache(*stapel, ziel) : Status();
            for (const Ref<KostBeleg>& vorlage : stapel->GetRecord().m_setKostBelege) {
                if (!progress.Step()) return Status::Stopped;
                // The entry decides, not whether the copy still exists. This is how a copy that
                // somebody deleted stays deleted.
                if (m_kopien.contains(vorlage->Id().id)) continue;
                if (copied.Ok() && !ziel) copied = FindeOderMache(*stapel, ziel);
                if (copied.Ok()) copied = KopiereNeue(*vorlage, *ziel, lauf);
                if (!copied.Ok()) return copied;
            }
            if (!copied.Ok()) return copied;
        }
        return Status::Done;
    }

    Status KopiereNeue(const KostBeleg& vorlage, TKostBuchBelege& ziel, Buchungslauf& lauf) {
        // The entry is there at once, with id 0. If the batch has already posted, it stays so and
        // marks a template that came too late, which later runs then pass over. After an error
        // GleicheAb returns before the list is stored.
        Vorlagenkopie& neue = m_kopien[vorlage.Id().id];
        if (HatGebucht(ziel.GetBuchungsstapel())) return Status::Done;
        Ref<TKostBelegI> kopie;
        Status copied = Kopiere(vorlage, ziel, kopie.Out());
        if (copied.Ok()) copied = kopie->Buche(lauf);
        if (!copied.Ok()) return copied;
        neue = {kopie->GetRecord().Id().id, Stand(vorlage)};
        // Pairs the old copy with the new one, say 87 with 95, for SageErsatzWeiter.
        if (const auto alte = m_ueberholte.find(vorlage.Id().id); alte != m_ueberholte.end())
            m_ersatz[alte->second] = neue.id;
        return Status::Done;
    }

    // The batch of the same name.
    Status FindeOderMache(TKostBuchungsstapel& vorlage, Ref<TKostBuchBelege>& out) {
        const auto& von = dynamic_cast<const KostDauerBuchungsStapel&>(vorlage.GetRecord());
        Ref<TKostBuchungsstapel> ziel;
        // The search does not end at the first match: if several batches have this name, the last
        // one is taken.
        for (const Ref<TKostBuchungsstapel>& eigener : Walk<TKostBuchungsstapel>(m_eigene))
            if (eigener->GetRecord().m_ObjektBezeichnung == von.m_ObjektBezeichnung) ziel = eigener;
        if (!ziel) {
            const Status made =
                m_eigene.AddBuchungsstapel(ziel.Out(), von.m_ObjektBezeichnung, {}, von.m_Herkunft);
            if (!made.Ok()) return made;
            // HatGebucht judges by this mark, so a new batch has to start with that of the year
            // before until it makes postings of its own.
            dynamic_cast<KostDauerBuchungsStapel&>(ziel->GetRecord()).m_LetzteUebernahme =
                von.m_LetzteUebernahme;
        }
        out = MakeRef<TKostBuchBelege>(*ziel);
        return Status::Done;
    }

    // The next year may follow this one already, with a copy of its own that somebody changed.
    Status SageErsatzWeiter() {
        TKostWJ& wj = m_eigene.GetWJ();
        Ref<TKostWJ> naechstes;
        if (m_ersatz.empty() || !wj.GetKreis()->GetNextWJ(&wj, naechstes.Out()).Ok() ||
            !FolgtDemVorjahr(*naechstes->GetRecord()))
            return Status::Done;
        // The copies of this year are the templates of the next. If copy 87 was replaced by 95,
        // the entry under 87 moves to 95 with its copy and stand unchanged, so that an edited copy
        // over there still belongs to its template. Otherwise 87 would seem deleted and 95 new,
        // and a second copy would be made beside the edited one.
        Kopien kopien = LiesKopien(*naechstes->GetRecord());
        for (const auto& [alte, neue] : m_ersatz)
            if (auto kopie = kopien.extract(alte)) {
                kopie.key() = neue;
                kopien.insert(std::move(kopie));
            }
        return MerkeKopien(*naechstes->GetRecord(), kopien);
    }

    TKostBuchungsstapelWJ m_vorlagen, m_eigene;
    // Has to be declared before m_erstmals and m_kopien, because members are initialised in this
    // order and both are read from the record.
    KostWj& m_record;
    bool m_erstmals;
    Kopien m_kopien;
    std::map<std::int32_t, std::int32_t> m_ueberholte, // copies that are gone, by their templates
        m_ersatz;                                      // ... what was copied in their place
};

} // namespace

// Lets a year stand on its own: it takes over the latest changes once more and then removes the
// entry. After that UebernimmDauerbuchungen leaves the year alone as long as it has recurring
// batches. If taking over fails, the entry stays and the year goes on following.
Status BeginneDauerbuchungen(TKostWJ& wj) {
    KostWj& record = *wj.GetRecord();
    if (!FolgtDemVorjahr(record)) return Status::Done;
    // A position is expected here, one less than the number of the year: year 3 goes in as
    // position 2.
    const Status taken = wj.GetKreis()->UebernimmDauerbuchungen(wj.GetNummer() - 1);
    return taken.Ok() ? ChangeRecord(&record, [&] { record.m_mapPropDataExt.Remove(uebernommene); }) : taken;
}

// --- the postings of a month

Status TKostBuchungsstapelWJ::DoDauerbuchungsstapel(const TPeriode& periode, TKostBuchungsstapel*& out,
                                                    TKostBuchungsstapel& dauerstapel) {
    // Stays null until the unit is committed, so a failed call hands out no batch.
    out = nullptr;
    auto* const record = RecordAs<KostDauerBuchungsStapel>(&dauerstapel.GetRecord());
    if (!record) return Status::Failed;
    const PtString name = Monatsname(dauerstapel, periode);
    UnitOfWork unit(record->Base(), Join::Savepoint);
    Ref<TKostBuchungsstapel> neuer;
    // Has to come before the templates are read, because it may replace them by newer copies.
    Status made = m_wj.GetKreis()->UebernimmDauerbuchungen(m_wj.GetNummer() - 1);
    if (made.Ok())
        made = HasDauerbuchungen(periode, dauerstapel)
                   ? PruefeName(name, {StapelOffen, StapelAktuell, StapelJournalisiert})
                   : DeleteLeere(name);
    if (made.Ok()) made = TKostBuchungsstapelWJ(m_wj, Keine).LegeStapelAn(neuer.Out(), {name, periode});
    if (!made.Ok()) return made;

    std::int32_t ausgelassen = 0;
    {
        Buchungslauf lauf(m_wj);
        made = AusVorlagen(dauerstapel, *neuer, [&](TKostBelegI& beleg) {
            // A template that is refused is counted, and its own status goes no further. What the
            // loop gets is the failure of the run as a whole.
            ausgelassen += !BucheImMonat(beleg, periode.Datum(), lauf).Ok();
            return lauf.Failure();
        });
        if (made.Ok()) made = lauf.Commit();
    }
    if (made.Ok()) made = MerkeUebernahme(*record, periode.Datum());
    if (made.Ok()) made = unit.Commit();
    if (!made.Ok()) return made;
    out = neuer.Release();
    // A count handed back as a status: 0 if no template was left out, 2 if two were. The batch is
    // committed in either case, so a caller must not take such a number for a failed call.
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

// A batch whose vouchers were all deleted does not count, which is what leads
// DoDauerbuchungsstapel to DeleteLeere.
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
    // Journalised batches are not searched for, so they are kept. That the others are empty is not
    // checked again; the caller has to ask HasDauerbuchungen first.
    const Status found = FindName(name, {StapelOffen, StapelAktuell}, leere);
    return found.Ok()
               ? Jeden(leere,
                       [&](KostBuchungsStapel& record) { return DeleteBuchungsstapel(*Stapel(record)); })
               : found;
}

// --- another fiscal year

Status TKostBuchungsstapelWJ::CopyDauerbuchungsstapel(TKostWJ& ziel) {
    // Needs a list of recurring batches. Copying a year onto itself is refused, because the target
    // is emptied first and the templates would be gone.
    if (m_status != Dauer || &ziel == &m_wj) return Status::Failed;
    KostWj& record = *ziel.GetRecord();
    UnitOfWork unit(record.Base(), Join::Savepoint);
    // All recurring batches of the target go, including those entered there. The loop deletes at
    // position 0 until none is left or one fails.
    TKostBuchungsstapelWJ bisherige(ziel, Dauer);
    Status copied;
    while (copied.Ok() && bisherige.GetNum() > 0) copied = bisherige.DeleteBuchungsstapel(0);
    // Must happen before Vorlagenkopien is made, as its constructor reads the entry. Without one
    // it takes this for the first time and copies everything.
    if (copied.Ok()) copied = ChangeRecord(&record, [&] { record.m_mapPropDataExt.Remove(uebernommene); });
    if (copied.Ok()) copied = Vorlagenkopien(m_wj, ziel).GleicheAb();
    return copied.Ok() ? unit.Commit() : copied;
}

Status TKostKreis::CopyDauerbuchungsstapel(std::int32_t position) {
    Ref<TKostWJ> von, nach;
    if (!GetKostWJ(position - 1, von.Out()).Ok() || !GetKostWJ(position, nach.Out()).Ok())
        return Status::Failed;
    return TKostBuchungsstapelWJ(*von, TKostBuchungsstapelWJ::Dauer).CopyDauerbuchungsstapel(*nach);
}

Status TKostKreis::UebernimmDauerbuchungen(std::int32_t position) {
    Ref<TKostWJ> von, nach;
    // The first year has none before it. This also puts an end to the recursion below.
    if (position == 0) return Status::Done;
    if (!GetKostWJ(position - 1, von.Out()).Ok() || !GetKostWJ(position, nach.Out()).Ok())
        return Status::Failed;
    // Batches without the entry mean that the year stands on its own. A year with neither begins
    // to follow here.
    if (!FolgtDemVorjahr(*nach->GetRecord()) &&
        TKostBuchungsstapelWJ(*nach, TKostBuchungsstapelWJ::Dauer).GetNum() > 0)
        return Status::Done;
    // Older years come first: if position 3 follows 2 and 2 follows 1, the call for 3 brings 2 up
    // to date before it copies from it. So a changed template gets through the whole chain in one
    // call.
    if (FolgtDemVorjahr(*von->GetRecord()))
        if (const Status taken = UebernimmDauerbuchungen(position - 1); !taken.Ok()) return taken;
    return Vorlagenkopien(*von, *nach).GleicheAb();
}

} // namespace zerna
