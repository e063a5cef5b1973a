/*
 * Posts the monthly values of members as vouchers of the group, or compares them with vouchers
 * already there. Both ways run through Jeden, which reads the values, splits them by month and
 * kind and hands each posting to a callback, so that both see amounts made by the same rules.
 * Uebernimm writes them into a batch for each unit and month, while Pruefe looks them up in the
 * batches found by month and name. PruefeUebrige relies on the names that Pruefe has noted, so it
 * comes after all members. Read failures are asked for separately, once the batches were walked.
 */
#include "istuebernahme.h"

#include "fwcore/periode.h"
#include "objectdb/readfailure.h"
#include "postings/belege.h"
#include "utilbox/messagequeue.h"
#include "utilbox/rounding.h"
#include "utilbox/strmfmt.h"

#include <algorithm>

inline namespace zerna {

using namespace consolidation;
using namespace postings;

namespace {

using Block = TKostElementWerte::Block;

// The units that a batch has vouchers from. Its name tells, unless a check has made it for lost ones.
std::set<Tochterkreis> HerkunftOf(const KostBuchungsStapel& stapel) {
    // An empty batch has no origin, even if its name tells one.
    if (stapel.m_setKostBelege.Count() == 0) return {};
    if (const auto kreis = LiesKonsolidierungsstapel(stapel.m_ObjektBezeichnung)) return {*kreis};
    // Otherwise the voucher texts tell, and a batch can then hold several units.
    std::set<Tochterkreis> kreise;
    for (const Ref<KostBeleg>& beleg : stapel.m_setKostBelege)
        if (const auto stelle = Tochterstelle::Lies(beleg->m_BuchungsText)) kreise.insert(stelle->kreis);
    return kreise;
}

PtString Betrag(double betrag) {
    return StrmFmt(betrag, NumberForm::Screen, 2).Text();
}

// What a check compares for a month: the vouchers of its batch with what would be posted.
class Monatspruefung {
public:
    using Kennung = std::tuple<std::uint32_t, std::uint32_t, std::int32_t, PtString>;

    explicit Monatspruefung(const PtString& stapel)
        : m_stapel(stapel) {}

    const PtString& Stapel() const { return m_stapel; }
    // Fixed and variable ones were posted together.
    bool HasGesamtbetraege() const { return m_gesamtbetraege; }

    Status Lies(const KostBuchungsStapel& stapel) {
        m_belege = stapel.m_setKostBelege.Count();
        return stapel.m_setKostBelege.ScanBackward( // of equal ones the first counts
            [&](const KostBeleg& beleg) -> Status {
                // One voucher of this kind is enough to make the month count as posted in total
                // amounts.
                m_gesamtbetraege |= beleg.m_WerteArt == Belegwert::Gesamt;
                m_betraege[{beleg.m_KostenArt, beleg.m_KostenStelle, beleg.m_WerteArt,
                            beleg.m_BuchungsText}] = beleg.m_Betrag;
                return Status::Done;
            },
            &KostBeleg::m_KostenArt, &KostBeleg::m_KostenStelle, &KostBeleg::m_WerteArt,
            &KostBeleg::m_BuchungsText, &KostBeleg::m_Betrag);
    }

    Status Vergleiche(const Kennung& kennung, double betrag) {
        // Counted before any way out, as VergleicheAnzahl needs all postings, matched or not.
        ++m_posten;
        if (!m_belege) return Status::Done; // the missing batch says it all
        const auto beleg = m_betraege.find(kennung);
        const bool gefunden = beleg != m_betraege.end();
        if (gefunden && IsGleich(beleg->second, betrag)) return Status::Done;
        const auto& [koa, kst, wertart, text] = kennung;
        // The difference is the current amount less the posted one: 120 against 100 gives 20.
        GetMessageQueue().Error()
            << "Die Buchung Kostenart: " << koa << ", Kostenstelle: " << kst << ", Art: " << wertart
            << ", Betrag: " << Betrag(gefunden ? beleg->second : betrag) << ", Text: " << text
            << (gefunden ? " im Konsolidierungsstapel " + m_stapel +
                               " weicht vom aktuellen Saldo des Tochtermandanten: " + Betrag(betrag) +
                               " ab. Differenz: " + Betrag(betrag - beleg->second)
                         : " wurde nicht im Konsolidierungsstapel " + m_stapel + " gefunden.");
        return Status::Failed;
    }

    Status VergleicheAnzahl(std::uint32_t mandant) const {
        // Finds what the single comparisons can't: vouchers that no posting asks for, such as 5
        // vouchers against 4 postings. A missing batch counts as 0, so it is no error in a month
        // without postings.
        if (m_posten == m_belege.value_or(0)) return Status::Done;
        if (m_belege)
            GetMessageQueue().Error()
                << "Die Anzahl (" << m_posten << ") der Buchungen für den Konsolidierungsmandanten "
                << mandant << " stimmt nicht mit der Anzahl (" << *m_belege
                << ") Buchungen des Konsolidierungsstapels " << m_stapel << " überein.";
        else
            GetMessageQueue().Error()
                << "Der Konsolidierungsstapel: " << m_stapel << " wurde nicht gefunden.";
        return Status::Failed;
    }

private:
    PtString m_stapel;
    bool m_gesamtbetraege = false;
    std::int32_t m_posten = 0;
    std::optional<std::int32_t> m_belege; // none without batch
    std::map<Kennung, double> m_betraege;
};

} // namespace

// --- batches

PtString Istuebernahme::Stapelname(const Mitglied& mitglied, std::int32_t monat) const {
    // Month indices count from 0, periods from 1.
    const TPeriode periode(monat + 1, m_wj.GetBeginn(), m_wj.GetEnde());
    return Konsolidierungsstapel(mitglied.Herkunft(), periode.Datum());
}

// An empty one keeps the place in the journal of one that was opened again.
std::vector<Ref<TKostBuchungsstapel>> Istuebernahme::Fruehere() const {
    std::vector<Ref<TKostBuchungsstapel>> fruehere;
    TKostBuchungsstapelWJ alle(m_wj, TKostBuchungsstapelWJ::Erzeugte);
    for (const Ref<TKostBuchungsstapel>& stapel : Walk<TKostBuchungsstapel>(alle)) {
        const std::int32_t monat = stapel->GetPeriode().Index();
        const bool isPlatzhalter = stapel->IsJournalisiert() && stapel->GetCountBelege() == 0;
        if (stapel->GetRecord().m_sArt == TKostBuchungsstapel::Konsolidierung && !isPlatzhalter &&
            monat >= m_monate.von && monat < m_monate.bis)
            fruehere.push_back(stapel);
    }
    return fruehere;
}

std::map<Tochterkreis, std::set<std::int32_t>> Istuebernahme::FruehereMonate() const {
    std::map<Tochterkreis, std::set<std::int32_t>> monate;
    // A batch of several units adds its month to each of them.
    for (const Ref<TKostBuchungsstapel>& stapel : Fruehere())
        for (const Tochterkreis& kreis : HerkunftOf(stapel->GetRecord()))
            monate[kreis].insert(stapel->GetPeriode().Index());
    return monate;
}

Status Istuebernahme::LoescheFruehere() {
    const std::vector<Ref<TKostBuchungsstapel>> fruehere = Fruehere();
    // Asked after Fruehere, because a failed read could have shortened the list. Together with the
    // journalised batches below it decides before anything is deleted: one batch that must stay
    // keeps them all.
    Status loeschbar = FailedReadOf(m_wj.GetRecord()->Base());
    for (const Ref<TKostBuchungsstapel>& stapel : fruehere) {
        if (!stapel->IsJournalisiert()) continue;
        GetMessageQueue().Error() << "Der Buchungsstapel " << stapel->GetRecord().m_ObjektBezeichnung
                                  << " konnte nicht gelöscht werden, weil er journalisiert ist.";
        loeschbar |= Status(Status::Failed);
    }
    return loeschbar.Ok()
               ? TKostBuchungsstapelWJ(m_wj, TKostBuchungsstapelWJ::Keine).DeleteBuchungsstapel(fruehere)
               : loeschbar;
}

Status Istuebernahme::LegeStapelAn(Ref<TKostBuchBelege>& out, const PtString& name,
                                   std::int32_t monat) const {
    Ref<TKostBuchungsstapel> stapel;
    const Status made = TKostBuchungsstapelWJ(m_wj, TKostBuchungsstapelWJ::Keine)
                            .LegeStapelAn(stapel.Out(), {name,
                                                         {monat + 1, m_wj.GetBeginn(), m_wj.GetEnde()},
                                                         TKostBuchungsstapel::Konsolidierung});
    // On failure out is not set here, so the caller must look at the status first.
    if (made.Ok())
        out = MakeRef<TKostBuchBelege>(*stapel);
    else
        GetMessageQueue().Error() << "Der Konsolidierungsstapel: " << name
                                  << " konnte nicht angelegt werden.";
    return made;
}

// --- what is posted

// By cost centre, as vouchers are found: written in another order they take longer. Some are read together.
Status Istuebernahme::Jeden(const Mitglied& mitglied, const Jahrespaar& jahre,
                            const std::function<Status(const Posten&)>& each) const {
    constexpr std::size_t zusammen = 16;
    const std::span alle(mitglied.stellen);
    // For each row, the values of the cost centres in the current group. Statistics rows are not
    // read, so their lists stay empty.
    std::vector<std::vector<std::optional<Block>>> werte(mitglied.zeilen.size());
    for (std::size_t erste = 0; erste < alle.size(); erste += zusammen) {
        // 40 cost centres are read as 16, 16 and 8.
        const auto stellen = alle.subspan(erste, std::min(zusammen, alle.size() - erste));
        for (std::size_t i = 0; i < werte.size(); ++i) {
            if (mitglied.zeilen[i].statistik) continue;
            const Status read = jahre.Lies(werte[i], mitglied.zeilen[i], stellen, {});
            if (!read.Ok()) return read;
        }
        for (std::size_t stelle = 0; stelle < stellen.size(); ++stelle) {
            const auto& [von, nach, vortrag] = stellen[stelle];
            // A cost centre that keeps its number is written as 0. The text lives here because the
            // target only refers to it, so a callback must not keep a posting beyond its call.
            const PtString text = Tochterstelle{mitglied.Herkunft(), von == nach ? 0 : von}.Text();
            for (std::size_t i = 0; i < werte.size(); ++i) {
                // The statistics test comes first, since those lists are empty and must not be
                // indexed.
                if (mitglied.zeilen[i].statistik || !werte[i][stelle]) continue;
                const Ziel ziel{mitglied.zeilen[i].nummer, nach, text};
                if (const Status done = Jeden(*werte[i][stelle], ziel, each); !done.Ok()) return done;
            }
        }
    }
    return Status::Done;
}

// What rounds to 0.00 is no posting.
Status Istuebernahme::Jeden(const Block& werte, const Ziel& ziel,
                            const std::function<Status(const Posten&)>& each) const {
    const auto& [fix, variabel, menge] = werte;
    for (std::int32_t monat = m_monate.von; monat < m_monate.bis; ++monat) {
        const auto m = static_cast<std::size_t>(monat);
        const bool gesamt = m_gesamtkosten[m];
        // With total amounts, fixed 70 and variable 30 become one posting of 100, otherwise two.
        // Rounding follows the addition: 0.004 and 0.004 give 0.01 together, but nothing when
        // posted apart. Quantities stay separate in both cases.
        const std::pair<std::int32_t, double> betraege[] = {
            {Belegwert::Gesamt, gesamt ? fix[m] + variabel[m] : 0},
            {Belegwert::Fix, gesamt ? 0 : fix[m]},
            {Belegwert::Variabel, gesamt ? 0 : variabel[m]},
            {Belegwert::Menge, menge[m]}};
        for (const auto& [wertart, betrag] : betraege) {
            if (Gerundet(betrag) == 0) continue;
            const Status done = each({ziel, monat, wertart, Gerundet(betrag)});
            if (!done.Ok()) return done;
        }
    }
    return Status::Done;
}

Status Istuebernahme::Buche(Buchungslauf& lauf, TKostBuchBelege& belege, const Posten& posten) {
    KostEingabePuffer eingabe;
    eingabe.Flags |= KostEingabePuffer::KeineWaehrung;
    eingabe.BelegDatum.Set(PtDate::Today());
    eingabe.KostenArt.Set(posten.ziel.koa);
    eingabe.KostenStelle.Set(posten.ziel.kst);
    eingabe.Wertart.Set(posten.wertart);
    eingabe.Betrag.Set(posten.betrag);
    eingabe.Text.Set(posten.ziel.text);
    Ref<TKostBelegI> beleg;
    // Each step runs only if the one before succeeded, and the first failure is passed on as the
    // answer.
    Status gebucht = belege.GetNew(beleg.Out());
    if (gebucht.Ok()) gebucht = beleg->UpdateEingabe(eingabe);
    return gebucht.Ok() ? beleg->BucheGanz(lauf) : gebucht;
}

Status Istuebernahme::Uebernimm(Buchungslauf& lauf, const Mitglied& mitglied, const Jahrespaar& jahre) {
    // Kept through the whole run, since cost centres are the outer loop and each of them comes
    // back to the same months.
    std::map<std::int32_t, Ref<TKostBuchBelege>> stapel; // by month
    return Jeden(mitglied, jahre, [&](const Posten& posten) -> Status {
        Ref<TKostBuchBelege>& belege = stapel[posten.monat];
        // Made with the first posting of a month, so a month without postings gets no batch, and
        // the check expects none.
        if (!belege) {
            const Status made = LegeStapelAn(belege, Stapelname(mitglied, posten.monat), posten.monat);
            if (!made.Ok()) return made;
        }
        return Buche(lauf, *belege, posten);
    });
}

// --- check

Status Istuebernahme::FindeZuPruefende() {
    if (m_zuPruefen) return Status::Done;
    // Several batches may have the same month and name, and all of them are kept.
    std::multimap<Stapelort, Ref<TKostBuchungsstapel>> alle;
    for (const Ref<TKostBuchungsstapel>& stapel : Fruehere())
        alle.emplace(Stapelort(stapel->GetPeriode().Index(), stapel->GetRecord().m_ObjektBezeichnung),
                     stapel);
    // Stored only after a complete read, so a failure is not kept and the next member tries again.
    if (const Status failed = FailedReadOf(m_wj.GetRecord()->Base()); !failed.Ok()) return failed;
    m_zuPruefen = std::move(alle);
    return Status::Done;
}

Status Istuebernahme::Pruefe(const Mitglied& mitglied, const Jahrespaar& jahre) {
    if (const Status found = FindeZuPruefende(); !found.Ok()) return found;
    std::map<std::int32_t, Monatspruefung> monate;
    Status read;
    for (std::int32_t monat = m_monate.von; monat < m_monate.bis; ++monat) {
        const PtString name = Stapelname(mitglied, monat);
        // Made for every month of the run, even without a batch, as the comparison looks each
        // month up and would otherwise throw.
        Monatspruefung& pruefung = monate.try_emplace(monat, name).first->second;
        const auto [first, last] = m_zuPruefen->equal_range({monat, name});
        for (auto stapel = first; stapel != last; ++stapel) {
            // Noted so that PruefeUebrige passes over it.
            m_verglichene.insert(name);
            read |= pruefung.Lies(stapel->second->GetRecord());
        }
    }
    read |= FailedReadOf(m_wj.GetRecord()->Base());
    // Must come before Jeden, which splits the amounts by this. Every month of the run is set, so
    // nothing is left over from the member before; without vouchers it is false, and fixed and
    // variable amounts are counted apart.
    for (const auto& [monat, pruefung] : monate)
        m_gesamtkosten[static_cast<std::size_t>(monat)] = pruefung.HasGesamtbetraege();
    Status gleich;
    // Two results are kept apart: gleich gathers differences, read only what stops the reading.
    // The callback answers Done even for a difference, so that Jeden goes on and the later ones
    // are named too.
    if (read.Ok())
        read = Jeden(mitglied, jahre, [&](const Posten& posten) -> Status {
            gleich |= monate.at(posten.monat)
                          .Vergleiche({posten.ziel.koa, posten.ziel.kst, posten.wertart, posten.ziel.text},
                                      posten.betrag);
            return Status::Done;
        });
    // After an incomplete read the number of postings could be too small, so the counts are not
    // compared.
    if (!read.Ok()) return read;
    for (const auto& [monat, pruefung] : monate) gleich |= pruefung.VergleicheAnzahl(mitglied.Mandant());
    return gleich;
}

Status Istuebernahme::PruefeUebrige(const std::set<Tochterkreis>& genannte) const {
    Status result;
    for (const Ref<TKostBuchungsstapel>& stapel : Fruehere()) {
        const PtString& name = stapel->GetRecord().m_ObjektBezeichnung;
        if (stapel->GetCountBelege() == 0 || m_verglichene.contains(name)) continue;
        const auto isGenannt = [&](const Tochterkreis& kreis) { return genannte.contains(kreis); };
        // Passed over if even one of its units was named. A batch whose units can't be told
        // matches none and is reported.
        if (std::ranges::any_of(HerkunftOf(stapel->GetRecord()), isGenannt)) continue;
        GetMessageQueue().Error() << "Der Konsolidierungsstapel: " << name
                                  << " hat Werte eines Tochtermandanten, der nicht mehr konsolidiert wird.";
        result = Status::Failed;
    }
    // A failed read may have hidden batches, so it spoils the answer even where none was reported.
    return result |= FailedReadOf(m_wj.GetRecord()->Base());
}

} // namespace zerna
