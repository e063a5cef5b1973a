/*
 * Decides whether a cost centre, a row or a whole model may be deleted, and tells the user why
 * not. For a model's data PruefeTeilhaber comes first: it runs the check on the model itself and
 * then asks the units that share it. Run fills m_verwendungen, which the later tests read,
 * collects what stands in the way in m_hindernisse, and tries for locks last. Refusals for a row
 * or cost centre end in Lehne, which writes one message and answers InGebrauch. NachZugriff takes
 * the answer of the deletion that follows and relies on m_frei, which Run sets.
 */
#include "loeschpruefung.h"

#include "costcentres/stellenverwaltung.h"
#include "ledgerstore/kostbuchungsstapel.h"
#include "ledgerstore/kostdetailplanung.h"
#include "postings/verteilung.h"
#include "project/geteilt.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/modellkostkreis.h"
#include "project/tkostprojectimp.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/messagequeue.h"
#include "utilbox/numbers.h"
#include "utilbox/textlist.h"
#include "values/kostumlage.h"
#include "values/wertecontent.h"

#include <set>

inline namespace zerna {

namespace project {

// The right to the whole view is asked before anything else, so a user without it learns nothing
// of models or who shares them. Master data that come from a model are refused here in the unit.
// With a nonzero stammdaten the users of a model are not asked, because PruefeTeilhaber does that
// for the single row or cost centre.
Status PruefeBesitz(TBasisKostKreis& kreis, std::uint32_t stammdaten) {
    if (const Status darf = PruefeGesamtsicht(*kreis.GetMandantBase(), "Das Löschen betrifft"); !darf.Ok())
        return darf;
    if (stammdaten && kreis.IsGlobalStamm(stammdaten)) {
        GetMessageQueue().Error() << "Das gehört zum Modell " << kreis.GetRecord()->m_ulModell
                                  << " und kann nur dort gelöscht werden: im Modell selbst, wenn niemand es "
                                     "verwendet, der das Modell teilt.";
        return TBasisKostKreis::InGebrauch;
    }
    std::vector<PtString> nutzer;
    // ~0u sets all bits of the mask, so a unit counts as a user whichever kind of master data it
    // shares. If the users cannot be determined, that status is returned and the deletion does not
    // go ahead.
    if (kreis.IsModell() && !stammdaten)
        if (const Status found = Modellnutzung::GetNutzer(*kreis.GetRecord(), ~0u, nutzer); !found.Ok())
            return found;
    if (nutzer.empty()) return Status::Done;
    GetMessageQueue().Error() << "Das Modell " << kreis.GetRecord()->m_ulIsModell
                              << " wird noch geteilt: " << NenneTeilhaber(nutzer) << ".";
    return TBasisKostKreis::InGebrauch;
}

// One of m_stelle and m_zeile is set and the other stays null by its default in the class. Later
// code chooses its branch and its wording by testing these pointers, so a constructor must never
// leave both null.
Loeschpruefung::Loeschpruefung(TBasisKostKreis& kreis, TKostStelle& stelle)
    : m_kreis(kreis)
    , m_stelle(&stelle)
    , m_art(Nummernart::Stelle)
    , m_nummer(stelle.GetNummer()) {}

Loeschpruefung::Loeschpruefung(TBasisKostKreis& kreis, TKostZeile& zeile)
    : m_kreis(kreis)
    , m_zeile(&zeile)
    , m_art(Nummernart::Zeile)
    , m_nummer(zeile.GetNummer()) {}

Status Loeschpruefung::PruefeTeilhaber() {
    if (!m_kreis.IsModell()) return Status::Done;
    // What the model itself needs it for is known at once, and clients are thousands.
    Loeschpruefung imModell =
        m_stelle ? Loeschpruefung(m_kreis, *m_stelle) : Loeschpruefung(m_kreis, *m_zeile);
    if (const Status frei = imModell.Run(); !frei.Ok()) return frei;
    // Shared rows may give to cost centres that a unit has of its own.
    const bool empfaengt = std::ranges::any_of(m_kreis.GetZeilenVerwaltung()->Alle(), [&](const auto& zeile) {
        const auto umlage = zeile.template As<TKostUmlage>();
        return m_stelle && umlage && umlage->NenntEmpfaenger(m_nummer);
    });
    // The mask chooses which units are visited. For a cost centre these are the units that share
    // the model's cost centres. If an allocation row of the model names it as a receiver, the
    // units that share only the rows are visited as well, since their own cost centre may bear the
    // same number.
    std::uint32_t stammdaten = m_stelle ? StammKostenstellen : StammZeilen;
    if (empfaengt) stammdaten |= StammZeilen;
    std::vector<PtString> nutzer;
    const Status asked = Modellnutzung::FuerNutzer(
        *m_kreis.GetRecord(), stammdaten, [&](TKostKreis& kreis, const PtString& name) {
            // Each unit gets a check of its own, with its own list of usages, but for the same
            // number and the model's object. Run is not used here, since its refusals would write
            // one message per unit instead of one for all.
            Loeschpruefung seine =
                m_stelle ? Loeschpruefung(kreis, *m_stelle) : Loeschpruefung(kreis, *m_zeile);
            const Status found = GetVerwendungen(kreis, m_art, m_nummer, seine.m_verwendungen);
            PtString wofuer = seine.HatWerte() ? "Werte" : "";
            for (const Verwendung& verwendung : seine.m_verwendungen)
                if (&verwendung.record->Base() != &m_kreis.GetRecord()->Base() &&
                    !verwendung.record.As<KostWerteKSt>())
                    AddPart(wofuer, verwendung.name, ", ");
            // An empty wofuer means that the unit does not need it, so its empty value records can
            // go. If reading the usages failed, an empty list proves nothing, and the failure is
            // returned instead of clearing anything.
            if (wofuer.IsEmpty()) return found.Ok() ? seine.RaeumeWerte() : found;
            // An empty name stays empty, without the reasons in brackets, so NenneTeilhaber can
            // still tell such a unit from a named one.
            nutzer.push_back(name.IsEmpty() ? name : name + " (" + wofuer + ")");
            return found;
        });
    if (!asked.Ok() || nutzer.empty()) return asked;
    return Lehne(" Sie wird noch verwendet: " + NenneTeilhaber(nutzer) + ".");
}

// Meant to run once per object, since m_hindernisse is only appended to and a second run would
// list the same obstacles twice. Postings and detail plans refuse at once with a message of their
// own, while the other obstacles are collected so that the user sees them together.
Status Loeschpruefung::Run() {
    const Status besitzt = PruefeBesitz(m_kreis, m_stelle ? StammKostenstellen : StammZeilen);
    if (!besitzt.Ok()) return besitzt;
    if (const Status found = GetVerwendungen(m_kreis, m_art, m_nummer, m_verwendungen); !found.Ok())
        return found;
    // Also what was not posted yet, or recurs.
    if (HatSatz("KostBeleg") || HatFibuwerte() || HatEroeffnung())
        return Lehne(m_stelle ? " Für die Kostenstelle sind Buchungen vorhanden."
                              : " Für die Zeile sind Buchungen vorhanden.");
    if (HatSatz("KostDetailplanung") || (m_zeile && m_kreis.HasDetailplanung(*m_zeile)))
        return Lehne(m_stelle ? "\r\nFür diese Kostenstelle liegen Detailpläne vor."
                              : "\r\nFür diese Kostenart liegen Detailpläne vor.");
    for (const Verwendung& verwendung : m_verwendungen) {
        // Receivers and members can leave what names them, unless it is a model's.
        const bool kannGehen = dynamic_cast<const KostKstBezug*>(verwendung.record.Get()) ||
                               dynamic_cast<const Kostenstelle*>(verwendung.record.Get());
        const bool gehoertIhm = &verwendung.record->Base() == &m_kreis.GetRecord()->Base();
        // Only usages in the role Basis can block here. A receiver or an area in the unit's own
        // database does not, but the same record in a model's database does, because deleting in
        // the unit must not change the model.
        if (verwendung.rolle == Role::Basis && !(kannGehen && gehoertIhm))
            m_hindernisse.push_back(verwendung.name);
    }
    if (m_stelle) {
        SammleAngewiesene();
        SammleUmgelegte();
        SammleBereiche();
    }
    if (!m_hindernisse.empty())
        return Lehne(" Sie wird noch gebraucht: " + Joined(m_hindernisse, ", ") + ".");
    // Set before the locks are tried: from here on a failure can only mean that something is in
    // use, and NachZugriff may say so. After an earlier refusal it stays false, so the user does
    // not get a second, misleading reason.
    m_frei = true;
    const std::vector<PtString> offene = GetOffene();
    return offene.empty() ? Status() : LehneZugriff(" Gerade bearbeitet: " + Joined(offene, ", ") + ".");
}

Status Loeschpruefung::NachZugriff(Status deleted) const {
    // Only Locked and Failed are turned into a message about access, without names, since by now
    // it is not known who was in the way. Other answers, success included, pass through unchanged.
    return m_frei && (deleted == Status::Locked || deleted == Status::Failed) ? LehneZugriff({}) : deleted;
}

// What would change with it, and somebody else has open.
std::vector<PtString> Loeschpruefung::GetOffene() const {
    std::vector<PtString> offene;
    for (const Verwendung& verwendung : m_verwendungen) {
        // The lock is tried on the outermost owner, since a record that is part of a larger one is
        // edited together with it.
        Ref<PtObject> ganzes = verwendung.record;
        while (const Ref<PtObject> groesseres = ganzes->Owner()) ganzes = groesseres;
        // The lock is a temporary and is gone at the end of the condition, so this is only a
        // snapshot. Somebody can still open the record before the deletion, which is what
        // NachZugriff is for. Results other than Locked are not reported here.
        if (RecordLock(ganzes.Get()).Result() == Status::Locked) offene.push_back(verwendung.name);
    }
    return offene;
}

Status Loeschpruefung::LehneZugriff(const PtString& wer) const {
    return Lehne((m_stelle ? " Evtl. sind Bereiche - in denen diese Kostenstelle enthalten ist - im Zugriff."
                           : " Evtl. ist im Zugriff, was zu ihr gehört.") +
                 wer);
}

Status Loeschpruefung::Lehne(const PtString& grund) const {
    GetMessageQueue().Error() << (m_stelle ? "Die Kostenstelle / Kostenträger " : "Die Zeile ") << m_nummer
                              << " kann nicht gelöscht werden!" << grund;
    return TBasisKostKreis::InGebrauch;
}

// Counts only records that belong to it, in the role Owner. A record of the same class that merely
// refers to it does not count.
bool Loeschpruefung::HatSatz(const char* klasse) const {
    return std::ranges::any_of(m_verwendungen, [&](const Verwendung& verwendung) {
        return verwendung.rolle == Role::Owner && verwendung.record->Class().name == klasse;
    });
}

// What was taken back leaves records that hold nothing. They go by themselves, which does no harm.
Status Loeschpruefung::RaeumeWerte() {
    // The cast holds because PruefeTeilhaber calls this only on a check built with a TKostKreis.
    // HatWerte casts in the same way, so neither may be called for a model.
    auto& kreis = static_cast<TKostKreis&>(m_kreis);
    if (!HatSatz("KostWerteKSt")) return Status::Done;
    UnitOfWork unit(kreis.GetRecord()->Base()); // nobody can post from here on
    Status deleted = unit.Begun();
    // Asked again inside the unit of work, because a posting could have arrived between the first
    // question and its beginning. On this path, as on a failed deletion, there is no Commit.
    if (deleted.Ok() && HatWerte()) return Lehne(" Gerade wurde darauf gebucht.");
    if (deleted.Ok())
        deleted = m_stelle ? kreis.DelKstWerteForAllWJ(m_stelle) : kreis.DelKlaWerteForAllWJ(m_zeile);
    return deleted.Ok() ? unit.Commit() : deleted;
}

bool Loeschpruefung::HatWerte() const {
    const auto hatWerte = [&](const Ref<TKostWJ>& wj) {
        // A row is looked up by its number in the values of each year, up to that year's number of
        // periods. A cost centre has a value record of its own, and if that cannot be fetched, the
        // year counts as having no values.
        if (m_zeile) return wj->GetWerteContent()->HasWerteBis(wj->GetAnzahlPerioden(), m_nummer);
        Ref<TKostWerteKSt> werte;
        return wj->GetWerteContent()->GetQZWerteKSt(m_nummer, werte.Out(), true).Ok() &&
               werte->HasWerteBis(TKostElementWerte::Monate);
    };
    return std::ranges::any_of(static_cast<TKostKreis&>(m_kreis).AlleWJ(), hatWerte) || HatFibuwerte() ||
           HatEroeffnung();
}

// In a compact project the financial accounting posts on all of them.
bool Loeschpruefung::HatFibuwerte() const {
    auto* const kreis = dynamic_cast<TKostKreis*>(&m_kreis);
    if (!kreis || !kreis->GetProject() || !kreis->GetProject()->IsCompact()) return false;
    // In a compact project each cost centre that is not an area counts as posted to, without a
    // look at its figures. A row counts only if it is a cost type and has a result over all cost
    // centres in some year.
    if (m_stelle) return !m_stelle->IsBereich();
    return m_zeile->IsKostenart() && std::ranges::any_of(kreis->AlleWJ(), [&](const Ref<TKostWJ>& wj) {
               Ref<TKostErgebnis> werte;
               return wj->GetWerteContent()
                          ->GetErgebnisWerte(werte.Out(), m_nummer, TKostStelleExt::Gesamt, Wertfrage{})
                          .Ok() &&
                      werte->HasWerte();
           });
}

// What the first fiscal year opens with was posted in years that are gone, and counts in all sums to date.
bool Loeschpruefung::HatEroeffnung() const {
    // Run also comes here for models, which are no TKostKreis and have no fiscal years, hence the
    // dynamic_cast. Only the first year in the list is read, so the answer depends on AlleWJ being
    // in order of time.
    auto* const kreis = dynamic_cast<TKostKreis*>(&m_kreis);
    if (!kreis || kreis->AlleWJ().empty()) return false;
    TKostWJ& erstes = *kreis->AlleWJ().front();
    const auto eroeffnet = [](const KostZeileWert& wert) {
        // The division drops the lower four bits of m_wArt, so that all variants of a kind match:
        // 32 to 47 all give 2, and 48 gives 3.
        return wert.m_wArt / 16 == Wertindex::Ist && !IsNull(wert.m_dWerte[TKostElementWerte::Vortrag]);
    };
    if (m_stelle) {
        Ref<TKostWerteKSt> werte;
        return erstes.GetWerteContent()->GetQZWerteKSt(m_nummer, werte.Out(), true).Ok() &&
               std::ranges::any_of(werte->GetRecord()->m_setZeileWert, eroeffnet);
    }
    bool gefunden = false;
    // There is no record per row, so the value records of all cost centres in the year are scanned
    // for it. The fields named at the end are those that the callback reads.
    const Status read = erstes.GetWerteContent()
                            ->Werte()
                            .Records(erstes.GetRecord()->Base())
                            .Scan(
                                &KostWerteKSt::m_setZeileWert,
                                [&](const KostWerteKSt&, const KostZeileWert& wert) {
                                    gefunden |= wert.m_ulZeile == m_nummer && eroeffnet(wert);
                                },
                                &KostZeileWert::m_ulZeile, &KostZeileWert::m_wArt, &KostZeileWert::m_dWerte);
    // If the scan fails, the opening counts as present, so that a deletion is refused rather than
    // allowed on half the data.
    return gefunden || !read.Ok();
}

// Looks for allocation rows and distributions that depend on this cost centre as a receiver. Rows
// that only name it are no obstacle here, for BrauchtEmpfaenger is asked and not NenntEmpfaenger.
void Loeschpruefung::SammleAngewiesene() {
    for (const Ref<TKostZeile>& zeile : m_kreis.GetZeilenVerwaltung()->Alle())
        if (const auto umlage = zeile.As<TKostUmlage>(); umlage && umlage->BrauchtEmpfaenger(m_nummer))
            m_hindernisse.push_back(PtString("Umlagezeile ") + zeile->GetNummer() + " als Empfänger");
    for (const Ref<TKostVerteilung>& verteilung : TKostVerteilungen(m_kreis).GetAngewiesene(m_nummer))
        m_hindernisse.push_back("Verteilung von Konto " + ConvertFTOA(verteilung->GetKonto()) +
                                " als Empfänger");
}

// What was allocated adds up to nothing only together with what others have.
void Loeschpruefung::SammleUmgelegte() {
    auto* const kreis = dynamic_cast<TKostKreis*>(&m_kreis);
    // A set, because the same row can have values in several years but should appear once in the
    // message. For a model there are no years, and it stays empty.
    std::set<std::uint32_t> zeilen;
    for (const Ref<TKostWJ>& wj : kreis ? kreis->AlleWJ() : std::vector<Ref<TKostWJ>>()) {
        Ref<TKostWerteKSt> werte;
        if (!wj->GetWerteContent()->GetQZWerteKSt(m_nummer, werte.Out(), true).Ok()) continue;
        for (const KostZeileWert& wert : werte->GetRecord()->m_setZeileWert) {
            Ref<TKostZeile> zeile;
            // A row whose amounts are all zero does not count. One amount other than zero is
            // enough, even if the amounts of the row cancel out over the periods.
            if (m_kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(wert.m_ulZeile)).Ok() &&
                zeile->IsUmlagezeile() && !std::ranges::all_of(wert.m_dWerte, IsNull))
                zeilen.insert(wert.m_ulZeile);
        }
    }
    for (const std::uint32_t zeile : zeilen)
        m_hindernisse.push_back(PtString("Umlagezeile ") + zeile + " mit umgelegten Werten");
}

// An area that goes takes its cost centres out of the areas around it.
void Loeschpruefung::SammleBereiche() {
    if (!m_stelle->IsBereich()) return;
    const std::vector<std::uint32_t> seine = m_stelle->GetUnterKStListNr(m_kreis);
    for (const Verwendung& verwendung : m_verwendungen) {
        Ref<TKostStelle> aeusserer;
        const auto* const record = dynamic_cast<const Kostenstelle*>(verwendung.record.Get());
        if (!record || verwendung.rolle != Role::Basis ||
            !m_kreis.GetStelle(aeusserer.Out(), static_cast<std::int32_t>(record->m_ulNummer)).Ok())
            continue;
        // Collects what the outer area would still hold without this one: its other members and
        // all that lies beneath them. Say area 900 holds 10 and 20, and the outer area also has 10
        // and an area with 20. Then nothing is lost and 900 may go. If the outer area has only 10
        // besides, 20 would drop out and the outer area is an obstacle. An area without cost
        // centres is never one.
        std::set<std::uint32_t> andere;
        for (const Ref<TKostStelle>& mitglied : aeusserer->GetKStChilds(m_kreis)) {
            if (mitglied->GetNummer() == m_nummer) continue;
            andere.insert(mitglied->GetNummer());
            if (mitglied->IsBereich())
                for (const std::uint32_t kst : mitglied->GetUnterKStListNr(m_kreis)) andere.insert(kst);
        }
        if (!std::ranges::all_of(seine, [&](std::uint32_t kst) { return andere.contains(kst); }))
            m_hindernisse.push_back(verwendung.name + ", der ihre Kostenstellen enthält");
    }
}

} // namespace project

Status TModellKostKreis::GetNutzer(std::uint32_t stammdaten, std::vector<PtString>& out) const {
    return Modellnutzung::GetNutzer(*GetRecord(), stammdaten, out);
}

} // namespace zerna
