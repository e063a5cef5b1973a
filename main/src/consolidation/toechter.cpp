/*
 * Opens the client of a consolidation member under a read lock, chooses which of its two possible
 * units take part, and finds the fiscal years and cost centres that matter to a run. Oeffne has to
 * come first, as the choice of units and the search for open batches use the client and project
 * that it finds. WaehleKreise follows the stored settings of members from unit to unit; what it
 * meets on the way is kept for MeldeDoppelte, which compares two clients. PruefeAufKreis makes the
 * same search from the settings alone, without an opened Tochter.
 */
#include "toechter.h"

#include "costcentres/kostenstelle.h"
#include "fwcore/fibuproject.h"
#include "fwcore/monatjahr.h"
#include "fwcore/waehrung.h"
#include "objectdb/ptquery.h"
#include "objectdb/readfailure.h"
#include "project/mandanten.h"
#include "utilbox/messagequeue.h"
#include "values/wertecontent.h"

#include <algorithm>

inline namespace zerna {
namespace consolidation {

namespace {

// The unit is the group, or adds it up, perhaps through others. Settings that are not in use count, too: what
// their members brought may still be there.
Status Enthaelt(TKostKreis& kreis, TKostKreis& gruppe, std::set<PtObjectId>& gesehene, bool& out) {
    out = kreis.GetRecord() == gruppe.GetRecord();
    // Each unit is followed once, which also ends circles: where A adds up B and B adds up A, the
    // second visit to A stops here with `out` still false. The group itself isn't put into the
    // set.
    if (out || !gesehene.insert(kreis.GetRecord()->Id()).second) return Status::Done;
    PtOnDemandSet<KostKonsMandant> mitglieder;
    Status read = LiesMitglieder(MitgliederOrt(kreis), mitglieder);
    for (const Ref<KostKonsMandant>& mitglied : mitglieder) {
        Ref<TMandant> mandant;
        Ref<TKostProjectImp> projekt;
        const Status opened = OeffneProjekt(mitglied->m_ulNummer, mandant, projekt);
        if (opened.IsEnd()) continue; // who is gone adds up nobody
        read |= opened;
        for (const KostKonsEntry& eintrag : mitglied->m_setEntries) {
            // After a failed opening the project may not be there, so it isn't asked, and the
            // failure leaves by the return below.
            TKostKreis* const naechster = read.Ok() ? projekt->GetKostKreis(eintrag.Kreis) : nullptr;
            if (naechster) read = Enthaelt(*naechster, gruppe, gesehene, out);
            if (out || !read.Ok()) return read;
        }
    }
    return read |= AnswerFailedReadOf(*kreis.GetMandantBase()); // a list that ended early
}

// The same for a unit of a member. Names one that can't be read.
Status Enthaelt(std::uint32_t mandant, TKostKreis& kreis, TKostKreis& gruppe, std::set<PtObjectId>& gesehene,
                bool& out) {
    const Status read = Enthaelt(kreis, gruppe, gesehene, out);
    if (!read.Ok())
        GetMessageQueue().Error() << "Es kann nicht gelesen werden, wen "
                                  << Kreisname({mandant, kreis.GetKostKreisNr()}) << " konsolidiert.";
    return read;
}

} // namespace

Status Tochter::Oeffne() {
    const auto verweigere = [&](Status failure, const char* grund) {
        GetMessageQueue().Error() << NenneMandant("Der Mandant ", Nummer(), "Ein anderer Mandant") << grund;
        return failure;
    };
    if (!KenntMandant(Nummer()))
        return verweigere(Status::Failed,
                          " kann nicht konsolidiert werden, weil Sie ihn nicht sehen dürfen.");
    const Status opened = OeffneProjekt(Nummer(), m_mandant, m_projekt);
    if (opened.IsEnd() && !m_mandant) return verweigere(opened, " wurde nicht in der Datenbank gefunden.");
    // An end with a client in hand means that it has no project. One without a known currency is
    // refused in the same words.
    if (opened.IsEnd() || (opened.Ok() && !HauswaehrungOf(*m_projekt)))
        return verweigere(Status::Failed, " hat kein Kost-/Controllingprojekt.");
    if (!opened.Ok()) return verweigere(opened, " kann nicht gelesen werden.");
    const Status darf = PruefeGesamtsicht(m_mandant->GetBase(), "Die Konsolidierung von Mandant " +
                                                                    PtString(Nummer()) + " betrifft");
    if (!darf.Ok()) return darf;
    const Status locked = m_sperre.Set(*m_projekt->GetRecord(), StufenSperre::Lesen);
    if (!locked.Ok()) return verweigere(locked, " wird gerade von jemandem allein bearbeitet.");
    // Behind the lock, as what the caches hold may date from before it.
    for (const std::int32_t nr : {0, 1})
        if (TKostKreis* const kreis = m_projekt->GetKostKreis(nr)) (void)kreis->ClearCacheMap();
    // Brings what is carried forward up to date before the run reads it. Stopped goes back without
    // a message, other failures get one.
    const Status eroeffnet = m_projekt->UpdateVortrag(0, 0);
    return eroeffnet.Ok() || eroeffnet == Status::Stopped
               ? eroeffnet
               : verweigere(eroeffnet, " hat Vorträge, die nicht aktualisiert werden konnten.");
}

Status Tochter::WaehleKreise(TKostKreis& gruppe, Laufprotokoll& protokoll) {
    for (const std::int32_t nr : {0, 1}) {
        TKostKreis* const kreis = m_einstellungen.IsKostkreis(nr) ? m_projekt->GetKostKreis(nr) : nullptr;
        if (!kreis) continue;
        bool istKreis = false;
        // A new set for each unit. One left from a search that met the group would hold the units
        // on the way there, and a second search through them would turn back without finding it.
        std::set<PtObjectId> gesehene;
        if (const Status read = Enthaelt(Nummer(), *kreis, gruppe, gesehene, istKreis); !read.Ok())
            return read;
        if (istKreis) {
            protokoll.Vermisse(Kreisname({Nummer(), nr}) +
                               " wird nicht mit konsolidiert, weil dort dieser Kostkreis enthalten ist.");
            continue;
        }
        m_kreise.push_back({m_einstellungen, nr, *kreis});
        // The finished search has put the unit itself into the set, but just what lies below it
        // counts as contained.
        gesehene.erase(kreis->GetRecord()->Id());
        m_enthaltene.merge(gesehene);
    }
    return Status::Done;
}

void Tochter::MeldeDoppelte(const Tochter& andere) const {
    // Looks in one direction, at the other client's units within what this one adds up. A pair has
    // to be asked both ways to see either case.
    for (const Mitglied& mitglied : andere.Kreise())
        if (m_enthaltene.contains(mitglied.kreis.GetRecord()->Id()))
            GetMessageQueue().Warn() << Kreisname(mitglied.Herkunft()) << " ist auch in Mandant " << Nummer()
                                     << " enthalten. Was beide bringen, zählt doppelt.";
}

void Tochter::MeldeOffeneStapel(TKostWJ& wj, const Konsolidierungsauftrag& auftrag,
                                Laufprotokoll& protokoll) const {
    constexpr std::int32_t alle = 15; // with the closing periods
    const std::int32_t von = wj.IsInWJ(auftrag.von) ? wj.MonateBis(auftrag.von) : 0;
    // A run that reaches the year's last month, or ends outside the year, takes the closing
    // periods along. In a year up to December, one that ends in June stops there, while one that
    // ends in December goes up to 15.
    const bool endetVorher = wj.IsInWJ(auftrag.bis) && !auftrag.bis.SameMonth(wj.GetEnde());
    const std::int32_t bis = endetVorher ? wj.MonateBis(auftrag.bis) : alle;
    const auto melde = [&](const char* wo) {
        protokoll.Vermisse(PtString("Im ") + wo + " des Tochtermandanten " + PtString(Nummer()) +
                           " liegen nicht aktualisierte Buchungsstapel vor. Die Aktualisierung der "
                           "Buchungsstapel ist durchzuführen. Danach ist die Konsolidierung nochmals zu "
                           "starten.");
    };
    Ref<TFibuProject> fibu;
    if (m_mandant->GetProject(TFibuProject::Art, fibu.Out()).Ok() &&
        fibu->CountOffeneStapel(wj.GetBeginn(), von, bis) > 0)
        melde("Rechnungswesen");
    if (wj.CountBuchungsstapel(von, bis) > 0) melde("Controlling");
}

Status PruefeAufKreis(const TKostKonsMandant& einstellungen, TKostKreis& gruppe) {
    const std::uint32_t nummer = einstellungen.GetNummer();
    Ref<TMandant> mandant;
    Ref<TKostProjectImp> projekt;
    const Status opened = OeffneProjekt(nummer, mandant, projekt);
    if (opened.IsEnd()) return Status::Done; // who is gone adds up nobody
    if (!opened.Ok()) {
        GetMessageQueue().Error() << NenneMandant("Der Mandant ", nummer, "Ein anderer Mandant")
                                  << " kann nicht gelesen werden.";
        return opened;
    }
    Status result;
    for (const std::int32_t nr : {0, 1}) {
        TKostKreis* const kreis = einstellungen.IsKostkreis(nr) ? projekt->GetKostKreis(nr) : nullptr;
        if (!kreis) continue;
        bool istKreis = false;
        std::set<PtObjectId> gesehene;
        // Failures are gathered instead of returned at once, so both units get their messages.
        result |= Enthaelt(nummer, *kreis, gruppe, gesehene, istKreis);
        if (!istKreis) continue;
        GetMessageQueue().Error()
            << Kreisname({nummer, nr})
            << " kann nicht konsolidiert werden, weil dort dieser Kostkreis enthalten ist.";
        result |= Status(Status::Failed);
    }
    return result;
}

Stammort MitgliederOrt(const TKostKreis& kreis) {
    return {kreis.GetMandantBase(), kreis.TopfId()};
}

Status LiesMitglieder(const Stammort& ort, PtOnDemandSet<KostKonsMandant>& out) {
    constexpr std::uint32_t kopfnummer = 0;
    return ort ? PtQuery<KostKonsMandant>()
                     .Set(&KostKonsMandant::m_TopfKK, ort.topf)
                     .Set(&KostKonsMandant::m_ulNummer, kopfnummer, Op::Greater)
                     .SortBy(&KostKonsMandant::m_ulNummer)
                     .Run(*ort.base, out)
               : Status(Status::Failed);
}

std::optional<Key> HauswaehrungOf(TKostProjectImp& projekt) {
    Ref<TWaehrung> waehrung;
    (void)projekt.GetWaehrung(waehrung.Out());
    return waehrung ? std::optional(waehrung->GetHauswaehrung()) : std::nullopt;
}

bool HasWaehrungVon(TKostProjectImp& projekt, const TKostKreis& gruppe) {
    return HauswaehrungOf(projekt) == HauswaehrungOf(*gruppe.GetProject());
}

std::vector<Ref<TKostWJ>> JahreIn(TKostKreis& kreis, const TKostWJ& gruppenjahr) {
    std::vector<Ref<TKostWJ>> jahre;
    // Two spans overlap where each begins no later than the other ends, by whole months. A year
    // from July 2023 to June 2024 belongs to a group year from January to December 2024, and so
    // does the one that begins in July 2024.
    std::ranges::copy_if(kreis.AlleWJ(), std::back_inserter(jahre), [&](const Ref<TKostWJ>& wj) {
        return TMonatJahr(wj->GetBeginn()) <= TMonatJahr(gruppenjahr.GetEnde()) &&
               TMonatJahr(gruppenjahr.GetBeginn()) <= TMonatJahr(wj->GetEnde());
    });
    return jahre;
}

bool PassenZusammen(const TKostWJ& a, const TKostWJ& b) {
    // Positive where `a` begins later. With `a` from April to December and `b` from January to
    // December it is 3, and `a` has to be number 1 of its unit; with number 2 they don't fit.
    const std::int32_t spaeter = TMonatJahr(a.GetBeginn()) - TMonatJahr(b.GetBeginn());
    return a.GetEnde().SameMonth(b.GetEnde()) && (spaeter == 0 || (spaeter > 0 ? a : b).GetNummer() == 1);
}

namespace {

// One of the periods of an answer that count.
bool HatWert(const TKostElementWerte::Block& werte, const std::vector<std::size_t>& perioden) {
    return std::ranges::any_of(werte, [&](const TKostElementWerte::Reihe& reihe) {
        return std::ranges::any_of(perioden, [&](std::size_t periode) { return !IsNull(reihe[periode]); });
    });
}

} // namespace

std::vector<std::uint32_t> StellenMitWerten(const Mitglied& mitglied, TKostWJ& wj,
                                            const Konsolidierungsauftrag& auftrag, bool eroeffnet,
                                            std::span<const std::uint32_t> zeilen,
                                            std::span<const std::uint32_t> stellen) {
    // Those still without a value. A cost centre moves to `mit` with its first one and isn't asked
    // about again, so another row or alternative can't add it a second time.
    std::vector<std::uint32_t> ohne(stellen.begin(), stellen.end()), mit;
    const auto frage = [&](const Wertfrage& wonach, std::int32_t von, std::int32_t bis) {
        std::vector<std::size_t> perioden;
        // The end is exclusive: 0 and 3 give the periods 0, 1 and 2.
        for (std::int32_t monat = von; monat < bis; ++monat)
            perioden.push_back(static_cast<std::size_t>(monat));
        if (eroeffnet) perioden.push_back(TKostElementWerte::Vortrag);
        for (const std::uint32_t zeile : zeilen) {
            // Answers go by position: werte[i] belongs to ohne[i] and may stay null. So `ohne` is
            // replaced after the loop over both, not within it.
            std::vector<const TKostElementWerte::Block*> werte(ohne.size());
            wj.GetWerteContent()->GetErgebnisWerte(zeile, ohne, wonach, werte);
            std::vector<std::uint32_t> weiter;
            for (std::size_t i = 0; i < ohne.size(); ++i)
                (werte[i] && HatWert(*werte[i], perioden) ? mit : weiter).push_back(ohne[i]);
            ohne = std::move(weiter);
        }
    };
    const Monatsspanne monate(auftrag, wj);
    if (auftrag.ist) frage({}, monate.von, monate.bis);
    // A plan is asked for the whole year, whatever months the run has, and under the id that the
    // member uses for the alternative.
    if (auftrag.plan)
        for (const std::int32_t id : auftrag.alternativen)
            frage({.alternative = mitglied.Alternative(id), .wertart = Wertart::Plan}, 0,
                  TKostElementWerte::Monate);
    // They were found row by row, so the order by number has to be made here.
    std::ranges::sort(mit);
    return mit;
}

} // namespace consolidation
} // namespace zerna
