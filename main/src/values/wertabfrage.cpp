/*
 * Answers what a row is worth at a cost centre for a given question, and keeps each answer until
 * the data behind it changes. A question goes from Beantworte to the column of its row and
 * question, then to the entry of the cost centre; Berechne runs for an entry that can't be used as
 * it is. Berechne takes stored values, the sum of an area's members or a formula, and formulas ask
 * back through the same path. While an answer is computed, m_fremd and m_zeitraum gather whether
 * it rests on other cost centres or on the report's period, which decides when it lapses and where
 * it is kept. Changes must be taken over before the lookup, because Find and Antworte don't look
 * for them.
 */
#include "wertabfrage.h"

#include "cfgsvc/settings.h"
#include "costcentres/stellenverwaltung.h"
#include "funktionslog.h"
#include "fwcore/monatjahr.h"
#include "fwcore/tmandant.h"
#include "fwcore/waehrung.h"
#include "planning/risikosimulation.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "rows/kostart.h"
#include "rows/kostkennzahl.h"
#include "rows/wertart.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/messagequeue.h"
#include "utilbox/rounding.h"
#include "utilbox/strmfmt.h"
#include "values/wertecontent.h"

#include <algorithm>

inline namespace zerna {

using namespace values;

namespace {

// Counted in entries, not bytes. FindOrMakeBlock counts a whole block as soon as one of its
// entries is needed.
constexpr std::int32_t standardAntworten = 20'000'000;
// Of questions. A formula takes two of them, one for the months of a period, and there is some more below.
constexpr std::int32_t hoechsteTiefe = 2 * TKostRechenTree::MaxStufen + 20;

// Find and Antworte return it by reference for an unknown row or cost centre, so it has to outlive
// the calls.
const Antwort nichts;

// A forecast that is put together from actual and plan months, or no forecast at all.
bool IsAusMonaten(std::int32_t wertart) {
    // Just this one flag is taken off. Another flag still set makes the comparisons fail, so
    // callers pass a type from which Marken has been removed.
    wertart &= ~Wertart::NaechsteMonate;
    return wertart == Wertart::Ist || wertart == Wertart::Plan || wertart == Wertart::Fortschreibung;
}

// Who asks for many values reads them next, and they lie all over the memory.
void HoleBetraege(const TKostElementWerte::Block& werte) {
    // The step in amounts, 8 where a double has 8 bytes. The loop counts through the first two
    // rows of the block as if they were one: the division gives the row, the remainder the place
    // in it.
    constexpr std::size_t cachezeile = 64 / sizeof(double);
    for (std::size_t i = 0; i < 2 * TKostElementWerte::Perioden; i += cachezeile)
        __builtin_prefetch(&werte[i / TKostElementWerte::Perioden][i % TKostElementWerte::Perioden]);
}

// It neither moves nor scales, so that a number tells it from others.
bool IsUeblich(const Wertfrage& frage) {
    return frage.versatz == 0 && frage.faktor == 1;
}
// Only forecasts look at the year before.
std::uint64_t Zahl(const Wertfrage& frage) {
    // For other value types it is 0, so that questions that differ only in this field share one
    // answer.
    const std::int32_t vormonate = frage.wertart > Wertart::Soll ? std::clamp(frage.vormonate, 0, 0xFF) : 0;
    // The fields lie side by side: 3 for vormonate, 2 for wertart, 1 for sicht and 5 for
    // alternative give 0x0003000000020105. Going through 32 unsigned bits keeps the sign of a
    // negative wertart out of the upper field. An alternative counts with its low eight bits, and
    // sicht has to fit into eight as well.
    return static_cast<std::uint64_t>(vormonate) << 48 |
           std::uint64_t{static_cast<std::uint32_t>(frage.wertart)} << 16 |
           static_cast<std::uint64_t>(frage.sicht) << 8 |
           static_cast<std::uint64_t>(frage.alternative & 0xFF);
}

} // namespace

// The project year and the source are referred to, not owned, and have to outlive this object. The
// two bases are reached through m_kreis, so it must be declared before them in the class.
Wertabfrage::Wertabfrage(TKostWJ& wj, Wertquelle& quelle)
    : m_wj(wj)
    , m_kreis(*wj.GetKreis())
    , m_base(m_kreis.GetProject()->GetMandant()->GetBase())
    , m_kanzlei(m_kreis.GetProject()->GetMandant()->GetKanzleiBase())
    , m_quelle(&quelle) {
    // A negative setting becomes 0. Then UebernimmAenderungen drops the answers whenever it finds
    // that something was kept.
    const std::int32_t antworten = GetIniWert("Controlling", "cacheErg", standardAntworten, "todebug.ini");
    m_hoechstens = static_cast<std::size_t>(std::max(antworten, 0));
}
Wertabfrage::~Wertabfrage() = default;

// --- noticing changes

std::uint64_t Wertabfrage::Stammdatenstand() const {
    // A single sum stands for all these counters. That works as long as none of them goes down,
    // since a fall in one could hide a rise in another.
    std::uint64_t stand = 0;
    for (const PtBase* base : {&m_base, &m_kanzlei})
        stand += base->Changes<KostKreis>() + base->Changes<KostWj>() + base->Changes<KostProjekt>() +
                 base->Changes<KostAlternativPlan>() + base->Changes<KostZeile>() +
                 base->Changes<Kostenstelle>() + base->Changes<KostKontenbereich>() + base->Changes<Notiz>() +
                 base->Changes<Risiko>() + base->Changes<Risikoauswirkung>() +
                 base->Changes<Risikosimulation>() + base->Changes<RisikosimulationElement>();
    return stand;
}

// Goes from the cheap test to the costly ones: first whether anything changed at all, then whether
// master data did, then whether values did. Only changed master data cost the rows and the list of
// cost centres; changed values merely make entries lapse.
void Wertabfrage::UebernimmAenderungen() {
    // The shortcut hands out its answer without looking at a stand, so it can't outlive an update.
    m_letzte = {};
    // This ends the life of the references that Find handed out before, so none may be held across
    // an update.
    if (m_behalten > m_hoechstens) LeereAntworten();
    const std::uint64_t gesehen = Changes();
    if (gesehen == m_gesehen) return;
    m_gesehen = gesehen;
    if (const std::uint64_t stammdaten = Stammdatenstand(); stammdaten != m_stammdaten) {
        // Entries are found by the place of a cost centre in m_stellen, and ReadStellen gives out
        // the places anew. Entries kept from before would answer for the wrong cost centre, so
        // both steps belong together.
        m_stammdaten = stammdaten;
        m_monate = m_wj.GetAnzahlPerioden();
        Leere();
        ReadStellen();
    }
    // With the 1 added the sum is above 0 even before the first change.
    const std::uint64_t werte = m_base.Changes<KostWerteKSt>() + Wertauflage::Changes() + 1;
    if (werte == m_werteStand) return;
    m_werteStand = werte;
    // Answers that rest on several cost centres are measured by this counter and lapse with any
    // change of values. The others are measured by the stand of their own cost centre: a change at
    // cost centre 100 leaves the plain answers of 110 as they are.
    ++m_fremdStand;
    m_quelle->Update([this](std::uint32_t kst) {
        // The source may be unable to name a cost centre; then all of them lapse. A number that
        // the index doesn't know has no place, and so no entries to lapse.
        if (kst == Wertquelle::Alle) {
            VergissWerte();
        } else if (const std::uint32_t stelle = m_stellenIndex.Find(kst); stelle != Zahlenindex::Keiner) {
            ++m_stellen[stelle].stand;
        }
    });
}

// Raising the stands deletes nothing: the entries keep their memory and are computed again when
// somebody asks for them.
void Wertabfrage::VergissWerte() {
    for (Stelle& stelle : m_stellen) ++stelle.stand;
}

// The place is the size before the new element is added, and it stays the same until ReadStellen
// runs. Adding may move the elements of m_stellen, so no reference to one of them may be held
// across this call.
std::uint32_t Wertabfrage::AddStelle(const Ref<TKostStelle>& stelle) {
    const auto platz = static_cast<std::uint32_t>(m_stellen.size());
    m_stellenIndex.Add(stelle->GetNummer(), platz);
    Stelle& neu = m_stellen.emplace_back();
    neu.stelle = stelle;
    neu.nummer = stelle->GetNummer();
    neu.bereich = stelle->IsBereich();
    neu.perDatum = stelle->WaehltPerDatum(m_kreis);
    neu.vortrag = stelle->IsVortrag();
    return platz;
}

// Gives a place to a cost centre that ReadStellen didn't list but that m_kreis can deliver.
// Numbers up to Gesamt are turned down, and so are those that can't be delivered; the caller then
// gets Keiner.
std::uint32_t Wertabfrage::AddGesamt(std::uint32_t kst) {
    Ref<TKostStelle> gesamt;
    if (kst <= TKostStelleExt::Gesamt ||
        !m_kreis.GetStelle(gesamt.Out(), static_cast<std::int32_t>(kst)).Ok())
        return Zahlenindex::Keiner;
    const std::uint32_t platz = AddStelle(gesamt);
    m_letzte = {};
    return platz;
}

// The order of Alle becomes the order of the places. Beantworte for several cost centres guesses
// by it, and FindOrMakeBlock fetches ahead by it.
void Wertabfrage::ReadStellen() {
    m_stellen.clear();
    m_stellenIndex.Clear();
    m_letzteStelle = Zahlenindex::Keiner;
    // These flags are stored by place and mean nothing once the places change. Setting
    // m_verzeichnet back makes Belegte go through the cost centres again.
    m_belegte.clear();
    m_verzeichnet = 0;
    for (const Ref<TKostStelle>& stelle : m_kreis.GetStellenVerwaltung()->Alle()) AddStelle(stelle);
    Ref<TKostStelle> gesamt;
    if (m_kreis.GetStelle(gesamt.Out(), TKostStelleExt::Gesamt).Ok()) AddStelle(gesamt);
    ReadAlternativen();
}

// Works in two passes: the first takes over what each plan has stored, the second lets simulations
// take the settings of the plan they show. Without a project record all alternatives keep their
// defaults.
void Wertabfrage::ReadAlternativen() {
    m_alternativen = {};
    m_risiken.clear();
    const KostProjekt* const projekt = m_kreis.GetProject()->GetRecord();
    if (!projekt) return;
    for (const Ref<KostAlternativPlan>& plan : projekt->m_setAlternativPlaene) {
        // A number outside the array is left out here, and AlternativeOf answers for it with the
        // defaults.
        if (plan->m_nID < 0 || plan->m_nID >= std::ssize(m_alternativen)) continue;
        Alternative& alternative = m_alternativen[static_cast<std::size_t>(plan->m_nID)];
        alternative.abhaengig = !(plan->m_wFlags & 0x1);
        // The first matching flag decides: with both 0x4 and 0x8 set the result is Plan2.
        alternative.kursart = plan->m_wFlags & 0x4   ? KursArt::Plan2
                              : plan->m_wFlags & 0x8 ? KursArt::Plan3
                                                     : KursArt::Plan;
        if (plan->m_bRisikosimulation)
            alternative.basis = static_cast<std::int32_t>(plan->m_ulRisikosimulation);
    }
    // The second pass reads from this copy, so that the result doesn't depend on the order. If 3
    // is based on 2 and 2 on 1, then 3 gets what was stored for 2, not what 2 has just taken over
    // from 1.
    const auto gespeicherte = m_alternativen;
    for (Alternative& alternative : m_alternativen) {
        if (!alternative.basis) continue;
        const auto basis = static_cast<std::size_t>(*alternative.basis);
        // A negative basis turns into a huge number in the cast and so ends up with the defaults,
        // too.
        const Alternative gezeigte = basis < gespeicherte.size() ? gespeicherte[basis] : Alternative();
        alternative.abhaengig = gezeigte.abhaengig;
        alternative.kursart = gezeigte.kursart;
    }
}

// All of these have to go together: the keys of the columns contain question numbers, m_jeZeitraum
// has the addresses of columns in its keys, and m_letzte points to columns and answers. The rows
// stay, so that their formulas needn't be built again.
void Wertabfrage::LeereAntworten() {
    m_spalten.clear();
    m_spaltenIndex.Clear();
    m_jeZeitraum.clear();
    m_letzte = {};
    m_fragen.clear();
    m_fragenIndex.Clear();
    m_grade.clear();
    m_gemeldeteVormonate = 0;
    m_behalten = 0;
}

// The answers go first, because the columns point to the rows in m_zeilen.
void Wertabfrage::Leere() {
    LeereAntworten();
    m_zeilen.clear();
    m_prognoseMonat.reset();
    for (Stelle& stelle : m_stellen) stelle.mitgliederBekannt = false;
}

// FindZeile stores a currency key from this object in the rows, so the rows have to be read again
// and not just the answers.
void Wertabfrage::SetWaehrung(TWaehrung* waehrung) {
    m_waehrung = Ref<TWaehrung>::Hold(waehrung);
    Leere();
}

// Any number may be asked for; those outside the array share one default object.
const Wertabfrage::Alternative& Wertabfrage::AlternativeOf(std::int32_t nummer) const {
    static const Alternative andere;
    return nummer >= 0 && nummer < std::ssize(m_alternativen)
               ? m_alternativen[static_cast<std::size_t>(nummer)]
               : andere;
}

// Actual values know no risks, and neither does an alternative without a basis. The effects are
// built at the first question and then stay until ReadAlternativen, so they survive the dropping
// of answers.
const Risikowirkungen* Wertabfrage::RisikenOf(const Wertfrage& frage) {
    if (frage.wertart == Wertart::Ist || !AlternativeOf(frage.alternative).basis) return nullptr;
    std::unique_ptr<const Risikowirkungen>& risiken = m_risiken[frage.alternative];
    if (!risiken) risiken = std::make_unique<Risikowirkungen>(m_wj, frage.alternative);
    return risiken.get();
}

// Tells how many months at the start of the year are actual ones. If the year begins in April and
// the forecast date lies in the following July, that is 7 - 4 + 1 = 4, April to July. 0 means that
// the whole year is plan, -1 that the date lies behind its end.
std::int32_t Wertabfrage::PrognoseMonat() {
    if (m_prognoseMonat) return *m_prognoseMonat;
    PtDate ab(0);
    (void)m_kreis.GetProject()->GetDatumPrognose(ab, 0);
    const std::int32_t monat =
        (ab.m_sJahr - m_wj.GetBeginn().m_sJahr) * 12 + ab.m_bMonat - m_wj.GetBeginn().m_bMonat + 1;
    // This needs a value of its own, since clamping would make it look like a date in the last
    // month.
    if (ab.Monat() > m_wj.GetEnde().Monat())
        m_prognoseMonat = -1;
    else
        m_prognoseMonat = std::clamp(monat, 0, TKostElementWerte::Monate);
    return *m_prognoseMonat;
}

// --- answers that are kept

std::uint32_t Wertabfrage::FindFrage(const Wertfrage& frage) {
    // Gives each question a small number, which goes into the key of the columns. Usual questions
    // are found through the index; the others are searched one by one, because their number alone
    // doesn't tell the shift and the factor.
    const Kennung kennung{Zahl(frage), frage.versatz, frage.faktor};
    if (IsUeblich(frage)) {
        const std::uint32_t known = m_fragenIndex.Find(kennung.zahl);
        if (known != Zahlenindex::Keiner) return known;
    } else if (const auto known = std::ranges::find(m_fragen, kennung); known != m_fragen.end()) {
        return static_cast<std::uint32_t>(known - m_fragen.begin());
    }
    const auto nummer = static_cast<std::uint32_t>(m_fragen.size());
    m_fragen.push_back(kennung);
    if (IsUeblich(frage)) m_fragenIndex.Add(kennung.zahl, nummer);
    return nummer;
}

// A row that doesn't exist is not remembered, so it is looked up again each time. Columns keep the
// address of the info, so m_zeilen has to leave its elements in place when others are added.
Zeileninfo* Wertabfrage::FindZeile(std::uint32_t nummer) {
    if (const auto known = m_zeilen.find(nummer); known != m_zeilen.end()) return &known->second;
    Ref<TKostZeile> zeile;
    if (!m_kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer)).Ok()) return nullptr;
    Zeileninfo& info = m_zeilen[nummer];
    info.zeile = zeile;
    info.art = dynamic_cast<TKostArt*>(zeile.Get());
    if (info.art && info.art->IsKostenart()) {
        (void)info.art->GetBaseLineDep(info.basis, info.planart);
        const PtString iso = info.art->GetPlaneingabeWaehrung() ? info.art->GetWaehrungISO() : PtString();
        // The key is set even if no currency object is there to fill it. Having a key at all tells
        // AlsPlan that the row is planned in a currency of its own.
        if (!iso.IsEmpty()) info.waehrung = Key();
        if (info.waehrung && m_waehrung) (void)m_waehrung->GetWaehrungsIDFromISOCode(iso, *info.waehrung);
    }
    // The formula gets this object so that it can ask for its operands here.
    if (const auto* kennzahl = dynamic_cast<const TKostKennZahl*>(zeile.Get()))
        info.formel = std::make_unique<Formel>(*kennzahl, *this);
    return &info;
}

// Only usual questions use the shortcut, since Zahl leaves out the shift and the factor.
Wertabfrage::Spalte* Wertabfrage::FindSpalte(std::uint32_t zeile, const Wertfrage& frage) {
    if (!IsUeblich(frage)) return FindOrMakeSpalte(zeile, frage);
    Letzte& letzte = LetzteOf(frage);
    if (letzte.spalte && letzte.zeile == zeile && letzte.frage == Zahl(frage)) return letzte.spalte;
    // The remembered answer is cleared with the column, or Beantworte could return one that
    // belongs to another row. A null column never counts as a hit above, so a missing row is
    // searched again.
    letzte = {zeile, 0, Zahl(frage), FindOrMakeSpalte(zeile, frage), nullptr};
    return letzte.spalte;
}

Wertabfrage::Spalte* Wertabfrage::FindOrMakeSpalte(std::uint32_t zeile, const Wertfrage& frage) {
    // Row 7 with question number 3 becomes 0x0000000700000003.
    const std::uint64_t zahl = std::uint64_t{zeile} << 32 | FindFrage(frage);
    const std::uint32_t known = m_spaltenIndex.Find(zahl);
    if (known != Zahlenindex::Keiner) return m_spalten[known].get();
    Zeileninfo* const info = FindZeile(zeile);
    if (!info) return nullptr;
    m_spaltenIndex.Add(zahl, static_cast<std::uint32_t>(m_spalten.size()));
    // Each column is allocated on its own, so its address holds while the vector grows. Callers
    // and the keys of m_jeZeitraum rely on that.
    m_spalten.push_back(std::make_unique<Spalte>(info));
    return m_spalten.back().get();
}

// The blocks are sorted by place, and a missing one is inserted where the search ended, which
// keeps the order. Entries lie in memory of their own behind the pointer, so inserting a block
// doesn't move them.
void Wertabfrage::FindOrMakeBlock(Spalte& spalte, std::size_t platz) {
    auto block =
        std::ranges::lower_bound(spalte.bloecke, platz, {}, [](const auto& each) { return each.first; });
    if (block == spalte.bloecke.end() || block->first != platz) {
        block = spalte.bloecke.emplace(block, platz, std::make_unique<Eintragsblock>());
        m_behalten += std::tuple_size_v<Eintragsblock>;
    }
    // Who goes from one cost centre to the next goes on behind it.
    if (const auto naechster = block + 1; spalte.platz < platz && naechster != spalte.bloecke.end())
        for (const Eintrag& eintrag : *naechster->second) __builtin_prefetch(&eintrag);
    spalte.platz = platz;
    spalte.block = block->second.get();
}

// Computes the answer, unless it is one of those that each period of a report has of its own.
const Wertabfrage::Eintrag& Wertabfrage::Erneuere(Spalte& spalte, std::uint32_t stelle,
                                                  const Wertfrage& frage) {
    // The answer for a question that comes back to itself, or that is nested too deeply. It is a
    // failure, which ends the circle.
    static const Eintrag imKreis{{Status::Failed, {}}, 0, Zustand::Leer};
    Eintrag& fuerAlle = EintragOf(spalte, stelle);
    // An entry starts out as one for all periods. If computing it shows that the period counts,
    // the answer moves to m_jeZeitraum and the shared entry keeps only the mark JeZeitraum. Later
    // questions see the mark and go to the entry of their period directly.
    if (fuerAlle.zustand == Zustand::InArbeit || m_tiefe > hoechsteTiefe) return imKreis;
    const bool isNeu = fuerAlle.zustand != Zustand::JeZeitraum;
    if (isNeu && !Berechne(fuerAlle, spalte, stelle, frage)) return fuerAlle;

    // Berechne has put back the flag of the question outside. That question now uses an answer
    // that depends on the period, so it does, too.
    m_zeitraum = true;
    // Computing below may add further entries to the same map, so its elements must stay where
    // they are.
    Eintrag& eigener = m_jeZeitraum[{&spalte, stelle, frage.von, frage.bis}];
    if (isNeu) {
        eigener = std::exchange(fuerAlle, {{}, 0, Zustand::JeZeitraum});
        ++m_behalten;
    }
    // The shared entry only carries the mark by now, so a circle within one period has to be
    // caught here.
    if (eigener.zustand == Zustand::InArbeit) return imKreis;
    if (!IsBekannt(eigener, stelle)) (void)Berechne(eigener, spalte, stelle, frage);
    return eigener;
}

// Whether the period of the report counts.
bool Wertabfrage::Berechne(Eintrag& eintrag, Spalte& spalte, std::uint32_t stelle, const Wertfrage& frage) {
    // The first question is measured where it comes in.
    const Funktionslog::Messung messung(m_tiefe ? m_log : nullptr, spalte.zeile->zeile->GetNummer(),
                                        m_stellen[stelle].nummer, frage);
    // The flags belong to the question being computed, and questions are nested. Those of the
    // outer one are set aside here and put back at the end. An area starts as foreign, because its
    // answer rests on its members.
    const std::uint32_t aussen = std::exchange(m_stelle, stelle);
    const bool aussenFremd = std::exchange(m_fremd, m_stellen[stelle].bereich);
    const bool aussenZeitraum = std::exchange(m_zeitraum, false);
    ++m_tiefe;
    // Has to be set before computing, since Erneuere recognises a circle by it.
    eintrag.zustand = Zustand::InArbeit;
    eintrag.antwort = Berechne(*spalte.zeile, stelle, frage);
    // m_fremd is complete only after computing. It chooses the counter that the entry is measured
    // by: the common one for foreign answers, or else that of the cost centre itself.
    eintrag.zustand = m_fremd ? Zustand::Fremd : Zustand::Eigen;
    eintrag.stand = m_fremd ? m_fremdStand : m_stellen[stelle].stand;
    --m_tiefe;
    m_stelle = aussen;
    m_fremd = aussenFremd;
    return std::exchange(m_zeitraum, aussenZeitraum);
}

const Antwort& Wertabfrage::Antworte(const Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage) {
    Spalte* const spalte = FindSpalte(zeile.zeile->GetNummer(), frage);
    return spalte ? Antworte(*spalte, stelle, frage) : nichts;
}

// Doesn't look for changes itself. Beantworte does so beforehand, and AbfrageOf for the query of
// another year.
const Antwort& Wertabfrage::Find(std::uint32_t zeile, std::uint32_t kst, const Wertfrage& frage) {
    const std::uint32_t stelle = FindStelle(kst);
    Spalte* const spalte = stelle == Zahlenindex::Keiner ? nullptr : FindSpalte(zeile, frage);
    return spalte ? Antworte(*spalte, stelle, frage) : nichts;
}

const Antwort& Wertabfrage::FindBei(Wertabfrage& andere, std::uint32_t zeile, std::uint32_t kst,
                                    const Wertfrage& frage) {
    if (&andere == this) return Find(zeile, kst, frage);
    // The other query gathers into a flag of its own. It is cleared first, so that afterwards it
    // speaks of this question alone; then it is added to ours, and what it held before is put
    // back. Otherwise an answer here could be kept for all periods though it depends on one.
    const bool ihrZeitraum = std::exchange(andere.m_zeitraum, false);
    const Antwort& antwort = andere.Find(zeile, kst, frage);
    m_zeitraum |= andere.m_zeitraum;
    andere.m_zeitraum |= ihrZeitraum;
    return antwort;
}

// Repeated questions are answered from the slot of the last one, without searching for the column
// or the entry.
const Antwort& Wertabfrage::Beantworte(std::uint32_t zeile, std::uint32_t kst, const Wertfrage& frage) {
    Aktualisiere();
    if (!IsUeblich(frage)) return Find(zeile, kst, frage);
    Letzte& letzte = LetzteOf(frage);
    const auto isDieselbe = [&] { return letzte.zeile == zeile && letzte.frage == Zahl(frage); };
    if (letzte.antwort && letzte.kst == kst && isDieselbe()) return *letzte.antwort;
    m_zeitraum = false;
    const Antwort& antwort = Find(zeile, kst, frage);
    // Zahl doesn't contain the dates of the period, so an answer that depends on them must not be
    // remembered here. The slot is compared again because Find may have used it for questions of
    // its own.
    if (!m_zeitraum && letzte.spalte && isDieselbe()) {
        letzte.kst = kst;
        letzte.antwort = &antwort;
    }
    return antwort;
}

void Wertabfrage::Beantworte(std::uint32_t zeile, std::span<const std::uint32_t> stellen,
                             const Wertfrage& frage, std::span<const TKostElementWerte::Block*> werte) {
    // Looks for changes and for the column once for the whole list. The span werte has to be at
    // least as long as stellen. It receives pointers into kept answers, null where there are no
    // values, and they hold only as long as those answers do.
    Aktualisiere();
    Spalte* const spalte = FindSpalte(zeile, frage);
    std::uint32_t stelle = Zahlenindex::Keiner;
    for (std::size_t i = 0; i < stellen.size(); ++i) {
        ++stelle; // they mostly come in order
        // The guess is the place after the last one. With 100, 110 and 120 at places 0 to 2,
        // asking for 100 and then 120 guesses place 1, finds 110 there and falls back to
        // FindStelle. The first guess and the one after an unknown number are checked in the same
        // way.
        if (stelle >= m_stellen.size() || m_stellen[stelle].nummer != stellen[i])
            stelle = FindStelle(stellen[i]);
        werte[i] =
            spalte && stelle != Zahlenindex::Keiner ? Antworte(*spalte, stelle, frage).Werte() : nullptr;
        if (werte[i]) HoleBetraege(*werte[i]);
    }
}

// Reads what is stored as plan under cost centre 0 and keeps no answer. Of the question only the
// alternative and the factor count.
Antwort Wertabfrage::Sonderzeile(std::uint32_t zeile, const Wertfrage& frage) {
    Aktualisiere();
    const TKostErgebnis::Werteblock gespeichert = LesePlan(0, zeile, frage.alternative);
    if (!gespeichert) return {};
    TKostElementWerte werte(*gespeichert);
    if (frage.faktor != 1) werte.Skaliere(frage.faktor);
    return {0, MakeRef<TKostErgebnis>(zeile, 0u, frage.alternative,
                                      std::make_shared<TKostElementWerte::Block>(werte.Werte()))};
}

Antwort Wertabfrage::WieEingegeben(std::uint32_t zeile, std::uint32_t kst, std::int32_t alternative) {
    Aktualisiere();
    TKostErgebnis::Werteblock werte = LesePlan(kst, zeile, alternative);
    // Risks change amounts, also in foreign currency, but no percentages.
    const Zeileninfo* const info = FindZeile(zeile);
    const bool prozentual = info && info->basis && info->planart == TKostArt::Prozentual;
    // The question serves only to find the effects of the alternative; plan is named because
    // RisikenOf gives none for actual values.
    const Risikowirkungen* const risiken =
        prozentual ? nullptr : RisikenOf({alternative, PeriodeWert::Monat, Wertart::Plan});
    if (info && info->zeile->IsKostenart() && risiken && risiken->HasZeile(kst, zeile)) {
        // Changes a copy, since the block that was read may be in use elsewhere. Without a stored
        // plan it starts from zeros, so that a risk alone can give amounts.
        const auto geaenderte =
            std::make_shared<TKostElementWerte::Block>(werte ? *werte : TKostElementWerte::Block{});
        risiken->WendeAn(*info->zeile, kst, *geaenderte);
        werte = geaenderte;
    }
    if (!werte) return {};
    return {0, MakeRef<TKostErgebnis>(zeile, kst, alternative, std::move(werte))};
}

// What they were multiplied with keeps all its digits, so that the same amounts come back.
void Wertabfrage::AlsPlan(std::uint32_t zeile, std::uint32_t kst, std::int32_t alternative,
                          std::int32_t monate, TKostElementWerte::Block& werte) {
    // Turns amounts in place into what would be entered as plan: percentages of a basis row or
    // amounts in the currency of the row. Rows that have neither stay as they are.
    Zeileninfo* const info = FindZeile(zeile);
    const bool prozentual = info && info->basis && info->planart == TKostArt::Prozentual;
    if (!info || !(prozentual || info->waehrung)) return;
    const Monatswerte faktoren =
        prozentual ? ProzentJeBetrag(info->basis, kst) : Plankurse(*info, alternative);
    for (std::size_t monat = 0; std::cmp_less(monat, monate); ++monat) {
        double &fixer = werte[TKostElementWerte::ZeileFix][monat],
               &variabler = werte[TKostElementWerte::ZeileVariabel][monat];
        // Taken before multiplying, because the message needs the original amount. A factor of 0
        // means that the month can't be converted, and its amount is lost.
        const double betrag = fixer + variabler, faktor = faktoren[monat];
        if (faktor == 0 && !IsGleich(betrag, 0)) MeldeVerlust(zeile, kst, monat, betrag);
        fixer *= faktor;
        variabler *= faktor;
        // A percentage stands in the variable row as a whole. With 30 fixed, 20 variable and a
        // basis of 200 the factor is 0.5, which gives 15 and 10, stored as 0 and 25 percent.
        if (prozentual) variabler += std::exchange(fixer, 0);
    }
}

// The row must exist; AlsPlan has looked it up before it calls this.
void Wertabfrage::MeldeVerlust(std::uint32_t zeile, std::uint32_t kst, std::size_t monat, double betrag) {
    const Zeileninfo& info = *FindZeile(zeile);
    const PtDate datum = TMonatJahr::Verschoben(m_wj.GetBeginn(), static_cast<std::int32_t>(monat));
    GetMessageQueue().Warn()
        << "Dem Alternativplan fehlt ein Istwert, weil "
        << (info.planart == TKostArt::Prozentual ? "die Basiszeile " + PtString(info.basis) + " keinen hat"
                                                 : PtString("der Plankurs fehlt"))
        << ": Zeile " << zeile << ", Kostenstelle " << kst << ", " << StrmFmt(datum, 5).Text() << ": "
        << StrmFmt(info.zeile->GetVorzUmkehr() ? -betrag : betrag, NumberForm::Screen, 2).Text();
}

// Of its actual values; 0 for months without any. The sign is as for the plan.
Wertabfrage::Monatswerte Wertabfrage::ProzentJeBetrag(std::uint32_t basis, std::uint32_t kst) {
    // An actual value of 200 gives 100 / 200 = 0.5 per unit, or -0.5 if the sign of the basis row
    // is reversed. Months too close to zero keep the factor 0, which AlsPlan reports as a loss.
    const Zeileninfo* const info = FindZeile(basis);
    const double prozent = info && info->zeile->GetVorzUmkehr() ? -100 : 100;
    const Antwort ist = Beantworte(basis, kst, {});
    Monatswerte faktoren{};
    for (std::size_t monat = 0; monat < faktoren.size() && ist.Werte(); ++monat) {
        const double betrag = (*ist.Werte())[TKostElementWerte::ZeileFix][monat] +
                              (*ist.Werte())[TKostElementWerte::ZeileVariabel][monat];
        if (!IsGleich(betrag, 0)) faktoren[monat] = prozent / betrag;
    }
    return faktoren;
}

// Finds the query for the year with the same number in another KostKreis. It returns null if that
// has no such year, so callers have to check.
Wertabfrage* Wertabfrage::InKreis(std::int32_t kreis) {
    if (kreis == m_kreis.GetKostKreisNr()) return this;
    TKostKreis* const anderer = m_kreis.GetProject()->GetKostKreis(kreis);
    Ref<TKostWJ> wj;
    if (!anderer || !anderer->GetKostWJ(m_wj.GetNummer() - 1, wj.Out()).Ok()) return nullptr;
    return &AbfrageOf(*wj);
}

Wertabfrage& Wertabfrage::AbfrageOf(TKostWJ& wj) {
    // The stand of the asking cost centre says nothing about values of another year. The answer
    // being computed is therefore marked as foreign and lapses with any change of values.
    m_fremd = true;
    Wertabfrage& andere = wj.GetWerteContent()->Abfrage();
    andere.Aktualisiere();
    return andere;
}

// A cost type without stored values has none, unless other years count; a key figure may have.
std::vector<std::uint32_t> Wertabfrage::Zeilen(std::uint32_t von, std::uint32_t bis, std::uint32_t kst,
                                               const Wertfrage& frage) {
    // Collects the numbers of rows that may have values and then walks through all rows of the
    // range beside them. Result rows are always listed, since a formula can give something without
    // stored values. The cost centre has to be in the index already.
    const std::uint32_t stelle = m_stellenIndex.Find(kst);
    std::vector<std::uint32_t> zeilen;
    if (stelle == Zahlenindex::Keiner) return zeilen;
    m_fremd |= m_stelle != stelle; // also where it has nothing yet
    const auto alle = m_kreis.GetZeilenVerwaltung()->Bereich(von, bis);
    const bool isBereich = m_stellen[stelle].bereich;
    const bool ueberJahre = Wertart::IsUeberJahre(frage.wertart) ||
                            (isBereich && Wertart::IsUeberJahre(WertartOf(stelle, frage.wertart)));
    const Risikowirkungen* const risiken = ueberJahre ? nullptr : RisikenOf(frage);
    // In these cases the stored rows of this year don't tell enough, so every row of the range is
    // listed.
    const bool jede = ueberJahre || (isBereich && risiken);
    std::vector<std::uint32_t> mitWerten;
    if (!jede && isBereich) {
        const std::vector<std::uint32_t>& mitglieder = Mitglieder(m_stellen[stelle], frage);
        for (const Ref<TKostZeile>& zeile : alle)
            if (HatBelegte(mitglieder, zeile->GetNummer())) mitWerten.push_back(zeile->GetNummer());
    } else if (!jede) {
        mitWerten = m_quelle->Zeilen(kst, von, bis);
    }
    if (!jede && risiken) {
        std::ranges::copy(risiken->Zeilen(kst, von, bis), std::back_inserter(mitWerten));
        // The walk below needs ascending numbers. Rows that come both from the source and from a
        // risk may stand here twice, as the walk passes over the second one.
        std::ranges::sort(mitWerten);
    }
    auto naechste = mitWerten.begin();
    for (const Ref<TKostZeile>& zeile : alle) {
        const std::uint32_t nummer = zeile->GetNummer();
        while (naechste != mitWerten.end() && *naechste < nummer) ++naechste;
        const bool hasWerte = naechste != mitWerten.end() && *naechste == nummer;
        if (hasWerte || jede || zeile->IsErgebniszeile()) zeilen.push_back(nummer);
    }
    return zeilen;
}

// Forecasts that run on over the end of a year count those of the years behind it, too, and what looks back
// those before.
TKostElementWerte::Reihe Wertabfrage::Monatszahl(const Wertfrage& frage) {
    constexpr std::int32_t alle = TKostElementWerte::Monate;
    // The forecast month is -1 if the date lies behind the year; here that counts as 0.
    const std::int32_t wertart = WertartOf(m_stelle, frage.wertart), ab = std::max(PrognoseMonat(), 0);
    const bool isRueckblick = wertart & Wertart::LetzteMonate;
    // With a forecast month of 4 and twelve months, the next months begin at month 4, so position
    // 8 is month 12, the first of the following year. Looking back begins at 4 - 12 = -8, and
    // position 11 then covers the twelve months from -8 to 3.
    const std::int32_t erster = isRueckblick ? ab - alle : wertart & Wertart::NaechsteMonate ? ab : 0;
    const auto isVorhanden = [&](std::int32_t monat) {
        if (!Wertart::IsUeberJahre(wertart)) return monat < m_monate;
        Ref<TKostWJ> wj;
        return m_kreis.GetKostWJAt(TMonatJahr::Verschoben(m_wj.GetBeginn(), monat), wj.Out()).Ok();
    };
    TKostElementWerte werte;
    auto& reihe = werte.Anlegen()[TKostElementWerte::ZeileMenge];
    for (std::int32_t i = 0; i < alle; ++i) {
        const std::int32_t monat = i + frage.versatz;
        // Months that the shift moves out of the period count nothing.
        if (monat < 0 || monat >= alle) continue;
        const std::int32_t letzter = erster + monat; // of those that the period shows
        for (std::int32_t einer = isRueckblick ? letzter - alle + 1 : letzter; einer <= letzter; ++einer)
            reihe[static_cast<std::size_t>(i)] += isVorhanden(einer);
    }
    werte.Zeige(frage.sicht);
    return reihe;
}

// --- computing them

Antwort Wertabfrage::Fertig(const TKostElementWerte& werte, const Zeileninfo& zeile, std::uint32_t stelle,
                            const Wertfrage& frage, std::int32_t code) const {
    return Fertig(werte.HasWerte() ? std::make_shared<TKostElementWerte::Block>(werte.Werte()) : nullptr,
                  zeile, stelle, frage, code);
}

Antwort Wertabfrage::Fertig(TKostErgebnis::Werteblock werte, const Zeileninfo& zeile, std::uint32_t stelle,
                            const Wertfrage& frage, std::int32_t code) const {
    // Cutting off the months behind a short year makes sense only where each place is a month of
    // this year. In other views, and across years, the places mean something else.
    const bool jeMonat = frage.sicht == PeriodeWert::Monat && !Wertart::IsUeberJahre(frage.wertart);
    if (jeMonat) werte = ImJahr(std::move(werte));
    if (!werte && code == Antwort::NichtSummierbar) code = 0; // there is nothing to add up
    return {code, MakeRef<TKostErgebnis>(zeile.zeile->GetNummer(), m_stellen[stelle].nummer,
                                         frage.alternative, std::move(werte))};
}

// A short year has nothing in the months that it lacks, whatever a forecast or a constant says of them.
TKostErgebnis::Werteblock Wertabfrage::ImJahr(TKostErgebnis::Werteblock werte) const {
    // With 9 of twelve months the places 9 to 11 are looked at; what lies behind the months stays
    // untouched. If they are empty already, the same block is returned without a copy.
    const auto endetMitJahr = [&](const auto& reihe) {
        return std::all_of(reihe.begin() + m_monate, reihe.begin() + TKostElementWerte::Monate, IsNull);
    };
    if (!werte || std::ranges::all_of(*werte, endetMitJahr)) return werte;
    // The block may belong to stored values or to another answer, so the zeros go into a copy.
    auto eigene = std::make_shared<TKostElementWerte::Block>(*werte);
    for (auto& reihe : *eigene)
        std::fill(reihe.begin() + m_monate, reihe.begin() + TKostElementWerte::Monate, 0.0);
    return eigene;
}

// Takes the question by value, because a forecast may turn into plain actual or plan values before
// it is passed on.
Antwort Wertabfrage::Berechne(Zeileninfo& zeile, std::uint32_t stelle, Wertfrage frage) {
    if (frage.wertart > Wertart::Soll) {
        const std::int32_t ab = PrognoseMonat();
        // If the forecast date lies behind the year, all its months are actual; if it lies before,
        // all are plan. The whole value type is replaced, along with its flags.
        if (ab == -1) frage.wertart = Wertart::Ist;
        if (ab == 0) frage.wertart = Wertart::Plan;
    }
    // A formula that has to be computed anew for each view gets the view itself. Others can be
    // derived from their months.
    const bool inSicht = zeile.formel && zeile.formel->IsNeuBerechnen();
    if (frage.sicht == PeriodeWert::Monat || inSicht)
        return zeile.formel ? Kennzahl(zeile, stelle, frage) : Zeilenwerte(zeile, stelle, frage);
    if (zeile.formel && zeile.formel->GiltFuerZeitraeume() && !(frage.wertart & Wertart::Marken)) {
        // What only adds and scales is computed from sums of months, so that it is rounded once.
        const Antwort antwort = NachFormel(zeile, stelle, frage);
        if (GiltAlsSumme(antwort, zeile)) return antwort;
    }
    // The monthly answer is asked for as a question of its own, so it is kept and serves the other
    // views as well.
    return InSicht(Antworte(zeile, stelle, frage.In(PeriodeWert::Monat)), zeile, stelle, frage);
}

Antwort Wertabfrage::InSicht(const Antwort& monatlich, const Zeileninfo& zeile, std::uint32_t stelle,
                             const Wertfrage& frage) const {
    // An answer without values is passed on with its code, so that errors stay visible.
    if (!monatlich.Werte()) return monatlich;
    // The monthly answer is a kept one, so the view is made on a copy.
    TKostElementWerte werte = monatlich.ergebnis->Kopie();
    werte.Zeige(frage.sicht);
    // Statistics may be a state, such as a number of employees, that no sum of months tells.
    const bool isBestand = zeile.art && zeile.art->IsStatistik() && frage.sicht != PeriodeWert::Mittel &&
                           (zeile.art->GetKumType() == 2 || zeile.art->GetKumType() == 3);
    return Fertig(werte, zeile, stelle, frage, isBestand ? Antwort::NichtSummierbar : monatlich.code);
}

// Salaried staff and apprentices together are a number of employees, too. Where a formula has costs beside
// them, its results can be added up.
bool Wertabfrage::GiltAlsSumme(const Antwort& antwort, const Zeileninfo& zeile) {
    // Only code 0 is a plain sum. An answer marked NichtSummierbar is accepted if none of the rows
    // beneath it is a cost type or an Umlagezeile; otherwise the caller goes on to add up single
    // answers.
    if (antwort.code != Antwort::NichtSummierbar) return antwort.code == 0;
    return std::ranges::none_of(Grundzeilen(*zeile.zeile, m_kreis), [&](std::uint32_t nummer) {
        const Zeileninfo* const grundzeile = FindZeile(nummer);
        return grundzeile && (grundzeile->zeile->IsKostenart() || grundzeile->zeile->IsUmlagezeile());
    });
}

// A single cost centre goes straight to Einfach. An area is normally the sum of its members; it
// gets a series of its own only if the flag asks for it, the type isn't put together from months
// and the area has a forecast preset.
Antwort Wertabfrage::Zeilenwerte(Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage) {
    const std::int32_t wertart = frage.wertart & ~Wertart::Marken;
    if (!m_stellen[stelle].bereich) return Einfach(zeile, stelle, frage.Als(wertart));
    // An area that is preset to no forecast leaves it to its cost centres.
    const bool hatVorgabe = !Wertart::IsStandardprognose(WertartOf(stelle, wertart));
    if (frage.wertart & Wertart::EigeneReihe && !IsAusMonaten(wertart) && hatVorgabe)
        return AusEigenerReihe(zeile, stelle, frage.Als(wertart));
    // Types put together from months lose their flags, so that they share the kept answers of
    // questions without flags.
    Antwort summe = Bereich(zeile, stelle, IsAusMonaten(wertart) ? frage.Als(wertart) : frage);
    const bool isBestand = zeile.art && zeile.art->IsStatistik() && zeile.art->GetKumType() & 1;
    // Replaces code 0 only, so that an error or another mark from the members isn't hidden.
    if (isBestand && summe.code == 0) summe.code = Antwort::NichtSummierbar;
    return summe;
}

// Areas that choose by date make the answer depend on the period; the others ask with empty dates,
// so one list serves all periods. Only the list of the last period is kept, so the reference must
// not be held across a call with other dates.
const std::vector<std::uint32_t>& Wertabfrage::Mitglieder(Stelle& bereich, const Wertfrage& frage) {
    m_zeitraum |= bereich.perDatum;
    const PtDate von = bereich.perDatum ? frage.von : PtDate(0),
                 bis = bereich.perDatum ? frage.bis : PtDate(0);
    if (bereich.mitgliederBekannt && bereich.von == von && bereich.bis == bis) return bereich.mitglieder;
    bereich.von = von;
    bereich.bis = bis;
    bereich.mitglieder.clear();
    for (const std::uint32_t kst : bereich.stelle->GetUnterKStListNr(m_kreis, von, bis))
        if (const std::uint32_t mitglied = m_stellenIndex.Find(kst); mitglied != Zahlenindex::Keiner)
            bereich.mitglieder.push_back(mitglied); // others were deleted after a total was made of them
    bereich.mitgliederBekannt = true;
    return bereich.mitglieder;
}

// Rows that had values before stay: asking too many is no fault.
const std::vector<bool>& Wertabfrage::Belegte(std::uint32_t zeile) {
    static const std::vector<bool> keine;
    // Keeps for each row which places have values, and reads again only the cost centres whose
    // stand has moved. While m_fremdStand is the same, the loop doesn't run at all.
    for (std::size_t i = 0; m_verzeichnet != m_fremdStand && i < m_stellen.size(); ++i) {
        Stelle& stelle = m_stellen[i];
        // The exchange notes the current stand and returns the one before. With 4 noted and a
        // stand of 5 it compares 4 with 5, reads the rows again and leaves 5 behind.
        if (std::exchange(stelle.verzeichnet, stelle.stand) == stelle.stand) continue;
        for (const std::uint32_t mitWerten : m_quelle->Zeilen(stelle.nummer, 0, UINT32_MAX)) {
            std::vector<bool>& belegte = m_belegte[mitWerten];
            // Places may be added later than the row, so readers must check the size and take a
            // missing place for one without values.
            if (belegte.size() <= i) belegte.resize(m_stellen.size());
            belegte[i] = true;
        }
    }
    m_verzeichnet = m_fremdStand;
    const auto found = m_belegte.find(zeile);
    return found == m_belegte.end() ? keine : found->second;
}

bool Wertabfrage::HatBelegte(const std::vector<std::uint32_t>& stellen, std::uint32_t zeile) {
    const std::vector<bool>& belegte = Belegte(zeile);
    return std::ranges::any_of(
        stellen, [&](std::uint32_t stelle) { return stelle < belegte.size() && belegte[stelle]; });
}

// The sum of its cost centres, in the order of its list. Of a large chart few have values of a row.
Antwort Wertabfrage::Bereich(Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage) {
    Wertfrage einzeln = frage;
    // The forecast preset for the area is settled here once, so that all members are asked for the
    // same type and not each for its own preset.
    einzeln.wertart = WertartOf(stelle, frage.wertart) | (frage.wertart & Wertart::Marken);
    // The index of stored values can rule out members only for plain rows within this year. A
    // formula may give values without any of its own, and other years aren't in the index.
    const bool nurDiesesJahr = !zeile.formel && !Wertart::IsUeberJahre(einzeln.wertart);
    Spalte* const spalte = FindSpalte(zeile.zeile->GetNummer(), einzeln);
    const Risikowirkungen* const risiken = RisikenOf(einzeln);
    const std::vector<bool>* const belegte = nurDiesesJahr ? &Belegte(zeile.zeile->GetNummer()) : nullptr;
    const auto hatWerte = [&](std::uint32_t mitglied) {
        return !belegte || (mitglied < belegte->size() && (*belegte)[mitglied]) ||
               (risiken && risiken->HasStelle(m_stellen[mitglied].nummer));
    };
    TKostElementWerte summe;
    std::int32_t code = 0;
    for (const std::uint32_t mitglied : Mitglieder(m_stellen[stelle], frage)) {
        if (!hatWerte(mitglied)) continue;
        const Antwort& antwort = Antworte(*spalte, mitglied, einzeln);
        // One failing member makes the whole sum fail. A negative code that is no error doesn't
        // stop the adding but marks the sum.
        if (antwort.IsFehler()) return {antwort.code, {}};
        if (antwort.code < 0) code = antwort.code;
        if (const auto* const werte = antwort.Werte()) summe.Addiere(*werte);
    }
    return summe.HasWerte() ? Fertig(summe, zeile, stelle, frage, code) : Antwort();
}

// Takes off the flags and turns a preset forecast into the actual type: Standardprognose + 2 asks
// the cost centre for its preset number 2. The result can still be a Standardprognose if nothing
// is preset, which callers have to allow for.
std::int32_t Wertabfrage::WertartOf(std::uint32_t stelle, std::int32_t wertart) const {
    wertart &= ~Wertart::Marken;
    return Wertart::IsStandardprognose(wertart)
               ? m_stellen[stelle].stelle->GetDefaultPrognose(wertart - Wertart::Standardprognose)
               : wertart;
}

Antwort Wertabfrage::AusEigenerReihe(Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage) {
    const Antwort reihe = Einfach(zeile, stelle, frage.In(PeriodeWert::Monat));
    return frage.sicht == PeriodeWert::Monat ? reihe : InSicht(reihe, zeile, stelle, frage);
}

Antwort Wertabfrage::Kennzahl(Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage) {
    const Formel& formel = *zeile.formel;
    const bool bereich = m_stellen[stelle].bereich;
    // For an area such a formula is either computed once from the sums of its operands, if it is
    // linear, or added up from the results of its members.
    if (bereich && !formel.IsNeuBerechnen()) {
        // What only adds and scales is computed from its own sums, so that it is rounded once.
        const std::int32_t wertart = frage.wertart & ~Wertart::Marken;
        // Flags may lead to a series of its own, so this shorter way is taken only without them or
        // where they make no difference.
        if (formel.IsLinear() && (wertart == frage.wertart || IsAusMonaten(wertart))) {
            const Antwort antwort = NachFormel(zeile, stelle, frage.Als(wertart));
            if (GiltAlsSumme(antwort, zeile)) return antwort;
        }
        return Zeilenwerte(zeile, stelle, frage);
    }
    const std::int32_t wertart = WertartOf(stelle, frage.wertart);
    const bool ausEigenerReihe =
        frage.wertart & Wertart::EigeneReiheKennzahl || (bereich && frage.wertart & Wertart::EigeneReihe);
    // The ratio of a year is that of its sums, which a series of monthly ratios doesn't tell.
    const bool ausSummen =
        frage.sicht != PeriodeWert::Monat && formel.IsNeuBerechnen() && formel.IsPunktrechnung();
    const bool isPrognose =
        wertart != Wertart::Ist && wertart != Wertart::Plan && !Wertart::IsStandardprognose(wertart);
    // Only a real forecast can have a series of its own. Actual and plan values, and a preset that
    // is still open, go through the formula.
    if (ausEigenerReihe && !ausSummen && isPrognose)
        return AusEigenerReihe(zeile, stelle, frage.Als(wertart));
    return NachFormel(zeile, stelle, frage);
}

// What deleted years left stays, also where a cost centre carries nothing forward any more.
bool Wertabfrage::HatVortrag(Stelle& stelle) const {
    // Apart from the flag, only a first year that has values of the year before can carry
    // something forward.
    if (stelle.vortrag || m_wj.GetNummer() > 1 || !m_wj.HatVorjahreswerte()) return stelle.vortrag;
    // Asks the project year again only after the values of this cost centre have changed.
    if (std::exchange(stelle.eroeffnetStand, stelle.stand) != stelle.stand)
        stelle.eroeffnet = m_wj.IsVortragPerKSt(stelle.nummer);
    return stelle.eroeffnet;
}

// Lets the formula ask back for its operands, then cuts off the months it doesn't hold for and
// puts a stored Vortrag in place where the formula can't give it.
Antwort Wertabfrage::NachFormel(Zeileninfo& zeile, std::uint32_t stelle, const Wertfrage& frage) {
    const Formel& formel = *zeile.formel;
    const std::int32_t wertart = WertartOf(stelle, frage.wertart);
    // A formula may hold for actual or plan values only; a continued plan then has the months of that kind.
    const std::int32_t ab = wertart == Wertart::Fortschreibung ? PrognoseMonat() : 0;
    const bool nurIst = formel.KannIst() && !formel.KannPlan();
    const bool nurPlan = !formel.KannIst();
    // Returns an empty answer without computing, unless a continued plan has months of the kind
    // that the formula holds for.
    if (nurIst && wertart != Wertart::Ist && !(wertart == Wertart::Fortschreibung && ab != 0)) return {};
    if (nurPlan && wertart != Wertart::Plan && !(wertart == Wertart::Fortschreibung && ab != -1)) return {};

    TKostElementWerte werte;
    const std::int32_t code = formel.Rechne(*this, m_stellen[stelle].nummer, frage, werte);
    if (Antwort::IsFehler(code)) return {code, {}};
    if ((nurIst || nurPlan) && wertart == Wertart::Fortschreibung && werte.HasWerte()) {
        for (auto& reihe : werte.Anlegen()) {
            // With a forecast month of 4, a formula for actual values keeps the places 0 to 3, and
            // one for plan values those from 4 on.
            const auto grenze = reihe.begin() + std::max(ab, 0);
            if (nurIst)
                std::fill(grenze, reihe.end(), 0.0);
            else
                std::fill(reihe.begin(), grenze, 0.0);
        }
    }
    // A ratio of the year before can't be carried forward by its formula; it was stored.
    const bool isEinzelne = !m_stellen[stelle].bereich && !formel.IsNeuBerechnen();
    if (isEinzelne && formel.IsPunktrechnung() && HatVortrag(m_stellen[stelle])) {
        const Antwort vortrag =
            Gespeichert(zeile, stelle, frage.Als(frage.wertart ? Wertart::Plan : Wertart::Ist));
        const auto* const gespeichert = vortrag.Werte();
        // Where it came to nothing, nothing is stored.
        if (gespeichert || (werte.HasWerte() && m_wj.HatVorjahreswerte())) {
            // Only the place of the Vortrag is replaced, by 0 if nothing is stored; the months
            // stay as the formula gave them.
            auto& block = werte.Anlegen();
            for (std::size_t i = 0; i < block.size(); ++i)
                block[i][TKostElementWerte::Vortrag] =
                    gespeichert ? (*gespeichert)[i][TKostElementWerte::Vortrag] : 0;
        }
    }
    return Fertig(werte, zeile, stelle, frage, code);
}

} // namespace zerna
