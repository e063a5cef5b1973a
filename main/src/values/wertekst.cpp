/*
 * Keeps the values of one cost centre for a year: for each line and index (actuals, plan,
 * alternatives) rows of monthly values with an opening value. Entries are sparse, and a dependent
 * alternative shows the plan until it has entries of its own. Block writes therefore pass through
 * Setze, which compares with the plan, lets EroeffneMit handle a changed opening and only then has
 * Schreibe write. Postings take a shorter way through AendereMonat, straight to the actuals.
 * Changes gather in m_record until Speichere stores it. The content class at the end finds, steps
 * through and counts the records of a year.
 */
#include "values/wertekst.h"

#include "cfgsvc/destinations.h"
#include "costcentres/kostenstelle.h"
#include "ledgerstore/kostbuchungsstapel.h"
#include "objectdb/ptallset.h"
#include "objectdb/readfailure.h"
#include "planerbe.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "rows/kostzeile.h"
#include "userguard/userguard.h"
#include "utilbox/rounding.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textfile.h"

#include <algorithm>

inline namespace zerna {

namespace {

// GetWerteKSt answers with this instead of NotFound when there is no record and none was to be
// created; out is null then.
constexpr std::int32_t nothingStored = 1;

using Block = TKostElementWerte::Block;
using Reihe = TKostElementWerte::Reihe;
// The opening value sits behind the periods of a row, so comparing a row up to this position
// leaves the opening out.
constexpr std::size_t Vortrag = TKostElementWerte::Vortrag;

} // namespace

// --- a row

bool TKostWerteKSt::IsAbhaengig(std::int32_t index) const {
    // Only indexes above the plan can depend on it. The Kreis numbers alternatives one lower than
    // the index, and the two dates are not used here.
    PtDate von{0}, bis{0};
    return index > Wertindex::Plan && !m_wj.GetKreis()->IsSimulationAutonom(index - 1, von, bis);
}

std::span<const KostZeileWert> TKostWerteKSt::Arten(std::uint32_t zeile, std::int32_t index) const {
    // The span looks into the record's own entries, so don't hold on to it across a write.
    return m_record->Entries(zeile, Wertindex::Art(index, TKostElementWerte::ZeileFix),
                             Wertindex::Art(index, TKostElementWerte::ZeileMenge));
}

std::optional<Block> TKostWerteKSt::GetGespeicherte(std::uint32_t zeile, std::int32_t index) const {
    const auto arten = Arten(zeile, index);
    // No entry at all is something else than entries full of zeros: only the former lets a
    // dependent alternative show the plan.
    if (arten.empty()) return {};
    Block werte{};
    // The low four bits of m_wArt are the row, the rest is the index: 34 is row 2 of index 2. Rows
    // without an entry stay zero.
    for (const KostZeileWert& wert : arten) std::ranges::copy(wert.m_dWerte, werte[wert.m_wArt % 16].begin());
    return werte;
}

std::optional<Block> TKostWerteKSt::GetPlan(std::uint32_t zeile, bool abhaengig) const {
    // Empty both when the index doesn't depend on the plan and when the plan has nothing stored;
    // callers turn either into zeros.
    return abhaengig ? GetGespeicherte(zeile, Wertindex::Plan) : std::nullopt;
}

std::optional<Block> TKostWerteKSt::GetWerte(std::uint32_t zeile, std::int32_t index) const {
    const std::optional<Block> eigene = GetGespeicherte(zeile, index);
    // The plan and the indexes below it inherit nothing. Above it, own entries are combined with
    // the plan, and without own entries the plan itself is the answer, which is empty for an
    // autonomous alternative.
    if (index <= Wertindex::Plan) return eigene;
    const std::optional<Block> plan = GetPlan(zeile, IsAbhaengig(index));
    return eigene ? planerbe::Gezeigt(*eigene, plan.value_or(Block{})) : plan;
}

bool TKostWerteKSt::HasMonate(std::uint32_t zeile, std::int32_t index) const {
    // Looks at stored months only: neither an opening value nor anything inherited from the plan
    // counts.
    return std::ranges::any_of(Arten(zeile, index), [](const KostZeileWert& wert) {
        return !std::all_of(wert.m_dWerte, wert.m_dWerte + TKostElementWerte::Monate, IsNull);
    });
}

Status TKostWerteKSt::SetWerte(std::uint32_t zeile, std::int32_t index, eKostDestVal aenderungsart,
                               const Block& werte) {
    return Setze(zeile, index, aenderungsart, werte, IsAbhaengig(index), false);
}
// The caller says whether the target depends on the plan, the Kreis isn't asked. What was stored
// before has no say in which values become the target's own.
Status TKostWerteKSt::SetKopie(std::uint32_t zeile, std::int32_t index, const Block& werte, bool abhaengig) {
    return Setze(zeile, index, DestKopie, werte, abhaengig, true);
}

// Takes the values as they are to be shown and stores what the index needs of its own to show
// them.
Status TKostWerteKSt::Setze(std::uint32_t zeile, std::int32_t index, eKostDestVal aenderungsart,
                            const Block& werte, bool abhaengig, bool neu) {
    const std::optional<Block> eigene = GetGespeicherte(zeile, index);
    const Block plan = GetPlan(zeile, abhaengig).value_or(Block{});
    // An alternative that would only repeat the plan gets no entries and so goes on following it.
    // Without dependence the plan is all zeros here, so zeros don't create entries either.
    if (!eigene && planerbe::IsGleich(werte, plan)) return Status::Done;
    // Has to run before Schreibe: if the year before can't be marked, the values stay unwritten.
    const Status opened = EroeffneMit(werte, zeile, index, eigene.value_or(plan));
    if (opened.Ok())
        Schreibe(zeile, index, aenderungsart,
                 planerbe::Eigene(werte, abhaengig, plan, neu ? std::nullopt : eigene));
    return opened;
}

bool TKostWerteKSt::HasWerteBis(std::int32_t monate, std::uint32_t zeile) const {
    return monate > 0 && std::ranges::any_of(m_record->m_setZeileWert, [&](const KostZeileWert& wert) {
               return (zeile == 0 || wert.m_ulZeile == zeile) &&
                      !(std::all_of(wert.m_dWerte, wert.m_dWerte + monate, IsNull) &&
                        IsNull(wert.m_dWerte[Vortrag]));
           });
}

Status TKostWerteKSt::DeleteWerte(std::uint32_t zeile, std::int32_t index) {
    const std::optional<Block> eigene = GetGespeicherte(zeile, index);
    if (!eigene) return Status::Done;
    const Block plan = GetPlan(zeile, IsAbhaengig(index)).value_or(Block{});
    // Once its entries are gone the line opens like the plan, or with zeros if it doesn't depend
    // on it, so that is passed as the new opening.
    const Status opened = EroeffneMit(plan, zeile, index, *eigene);
    for (std::int32_t art = 0; opened.Ok() && art < TKostElementWerte::Zeilen; ++art)
        m_record->DeleteEntry(zeile, Wertindex::Art(index, art));
    return opened;
}

template<class F> Status TKostWerteKSt::DeleteEintraege(F welche) {
    Status deleted;
    // GetEintraege returns a copy, so the loop may delete from the record. One failure doesn't
    // keep the remaining entries from being deleted; it shows in the combined status.
    for (const Eintrag& eintrag : GetEintraege())
        if (welche(eintrag)) deleted |= DeleteWerte(eintrag.zeile, eintrag.index);
    return deleted;
}
Status TKostWerteKSt::DeleteKoA(std::uint32_t zeile) {
    return DeleteEintraege([&](const Eintrag& eintrag) { return eintrag.zeile == zeile; });
}
Status TKostWerteKSt::DeleteSimulation(std::int32_t alternative) {
    return DeleteEintraege(
        [&](const Eintrag& eintrag) { return eintrag.index == Wertindex::OfAlternative(alternative); });
}

// What a year opens with is what the year before closed with: whoever writes something else there lets it be
// brought forward anew. Alternatives that open like the plan go on doing so.
Status TKostWerteKSt::EroeffneMit(const Block& werte, std::uint32_t zeile, std::int32_t index,
                                  const Block& bisher) {
    // A change in the months alone ends here and leaves the year before as it is.
    if (planerbe::HasGleichenVortrag(werte, bisher)) return Status::Done;
    Ref<TKostWJ> vorjahr;
    // Without a year before there is nothing to mark, but the alternatives below still have to
    // follow.
    if (m_wj.GetKreis()->GetPrevWJ(&m_wj, vorjahr.Out()).Ok()) {
        if (const Status marked = vorjahr->SetAndStoreVortragUpToDate(false); !marked.Ok()) return marked;
    }
    if (index != Wertindex::Plan) return Status::Done;
    for (const std::int32_t alternative : GetAbhaengige(zeile)) {
        Block eigene = GetGespeicherte(zeile, alternative).value_or(Block{});
        // If the plan's opening goes from 100 to 120, an alternative that opened with 100 is taken
        // to 120, while one that opened with 90 keeps it.
        if (!planerbe::HasGleichenVortrag(eigene, bisher)) continue;
        for (std::size_t art = 0; art < eigene.size(); ++art) eigene[art][Vortrag] = werte[art][Vortrag];
        Schreibe(zeile, alternative, DestBuchung, eigene);
    }
    return Status::Done;
}

// Who planned stays known when only the carry-forward changes. An alternative that differs from the plan by
// zeros alone needs an entry to say so.
void TKostWerteKSt::Schreibe(std::uint32_t zeile, std::int32_t index, eKostDestVal aenderungsart,
                             const Block& werte) {
    for (std::int32_t art = 0; art < TKostElementWerte::Zeilen; ++art) {
        const Reihe& neu = werte[static_cast<std::size_t>(art)];
        const std::uint16_t wertart = Wertindex::Art(index, art);
        KostZeileWert::Werte bisher;
        (void)m_record->GetValueRange(bisher, zeile, wertart);
        // A consolidation is recorded even where it brings the same values again, unless the row
        // is all zeros.
        const bool gemerkt = aenderungsart == DestKonsolidierung && !std::ranges::all_of(neu, IsNull);
        if (gemerkt || !std::equal(neu.begin(), neu.begin() + Vortrag, bisher))
            m_record->SetValueRange(zeile, wertart, neu.data(), TKostElementWerte::Perioden,
                                    QrvAskUserName(m_record->Base()), aenderungsart);
        else if (neu[Vortrag] != bisher[Vortrag])
            m_record->SetVortrag(zeile, wertart, neu[Vortrag]);
    }
    // A zero opening in one row is enough: GetGespeicherte then finds an entry and returns zeros
    // instead of letting the plan show through.
    if (Arten(zeile, index).empty())
        m_record->SetVortrag(zeile, Wertindex::Art(index, TKostElementWerte::ZeileVariabel), 0);
}

Status TKostWerteKSt::SetVal(std::uint32_t zeile, std::uint16_t art, std::uint16_t periode, double wert,
                             bool addieren, eKostDestVal aenderungsart) {
    // The art carries index and row together: 34 changes row 2 of index 2. Neither row nor period
    // is checked against the size of the block.
    return Aendere(zeile, art / 16, aenderungsart, [&](Block& werte) {
        double& bisher = werte[art % 16][periode];
        bisher = addieren ? bisher + wert : wert;
    });
}

Status TKostWerteKSt::SetValRange(std::uint32_t zeile, std::uint16_t betragsart, std::int32_t index,
                                  const double* werte, std::int32_t anzahl, eKostDestVal aenderungsart) {
    // Values behind the first anzahl stay as they were. Here betragsart is the bare row, without
    // the index that SetVal expects in its art.
    return Aendere(zeile, index, aenderungsart,
                   [&](Block& neue) { std::copy_n(werte, anzahl, neue[betragsart].begin()); });
}

// --- carry-forwards

Status TKostWerteKSt::SetVortrag(std::uint32_t zeile, std::int32_t index,
                                 const std::array<double, 3>& vortrag) {
    // Starts from what is shown, including inherited months, so that SetWerte sees a change in the
    // opening only. The three values follow the order of the rows: fixed, variable, quantity.
    Block werte = GetWerte(zeile, index).value_or(Block{});
    const Block bisher = werte;
    for (std::size_t art = 0; art < werte.size(); ++art) werte[art][Vortrag] = vortrag[art];
    return planerbe::HasGleichenVortrag(werte, bisher) ? Status(Status::Done)
                                                       : SetWerte(zeile, index, DestBuchung, werte);
}

// The lines in ausser must be sorted ascending for the binary search. This covers every index and
// bypasses EroeffneMit, so the year before isn't marked.
void TKostWerteKSt::ResetVortrag(std::span<const std::uint32_t> ausser) {
    const auto& alle = m_record->m_setZeileWert;
    for (std::size_t i = 0; i < alle.size(); ++i)
        if (alle[i].m_dWerte[Vortrag] != 0 && !std::ranges::binary_search(ausser, alle[i].m_ulZeile))
            m_record->SetVortrag(alle[i].m_ulZeile, alle[i].m_wArt, 0);
}

// --- postings

Buchungswert Buchungswert::Of(const KostBeleg& beleg, TKostKreis& kreis, std::int32_t monat) {
    Buchungswert wert{beleg.m_KostenStelle, beleg.m_KostenArt,   monat, beleg.m_WerteArt, beleg.m_Betrag,
                      beleg.m_Menge,        {beleg.m_FixProzent}};
    wert.SucheGrenze(kreis);
    return wert;
}

bool Buchungswert::HatGrenze() const {
    constexpr std::int32_t gesamt = 1;
    // A negative percentage means that the fixed part depends on a limit of the cost type, which
    // matters only for amounts still to be split.
    return fix.prozent < 0 && wertart == gesamt;
}

void Buchungswert::SucheGrenze(TKostKreis& kreis) {
    Ref<TKostZeile> kostenart;
    // The line is read only if its limit is needed; if it can't be found, grenze keeps its initial
    // value.
    if (HatGrenze() && kreis.GetZeile(kostenart.Out(), static_cast<std::int32_t>(zeile)).Ok())
        fix.grenze = Fixanteil::Of(*kostenart).grenze;
}

// Spreads one posting over the rows fixed, variable and quantity; the result is what to add, not
// the new total.
Buchungswert::Werte Buchungswert::Auf(const Werte& bisher) const {
    switch (wertart) {
    case 1: {
        // The fixed part may depend on what the month already holds. The variable part is the
        // remainder: if 30 of 100 are fixed, the result is 30, 70 and 0.
        const double fixer =
            fix.Von(betrag, bisher[TKostElementWerte::ZeileVariabel], bisher[TKostElementWerte::ZeileFix]);
        return {fixer, Gerundet(betrag - fixer), 0};
    }
    case 2:
        return {betrag, 0, 0};
    case 3:
        return {0, betrag, 0};
    case 4:
        // For this kind betrag itself is the quantity, and menge isn't used.
        return {0, 0, betrag};
    case 5:
    case 6:
    case 7:
        return {0, betrag, menge};
    default:
        // An unknown kind yields zeros, and Buche then changes nothing.
        return {};
    }
}

// Gives change the three rows of one month of the actuals and writes back only the rows that
// differ, so an untouched row gets no entry.
template<class F> void TKostWerteKSt::AendereMonat(std::uint32_t zeile, std::int32_t monat, F change) {
    constexpr std::uint16_t ersteArt = Wertindex::Art(Wertindex::Ist, TKostElementWerte::ZeileFix),
                            letzteArt = Wertindex::Art(Wertindex::Ist, TKostElementWerte::ZeileMenge);
    Buchungswert::Werte bisher{};
    std::array<std::int16_t, TKostElementWerte::Zeilen> arten{}; // who wrote what the year opens with
    for (const KostZeileWert& eintrag : m_record->Entries(zeile, ersteArt, letzteArt)) {
        // The kinds of the three rows follow one another, so the distance from the first is the
        // row. Rows without an entry count as zero.
        bisher[eintrag.m_wArt - std::size_t{ersteArt}] = eintrag.m_dWerte[monat];
        arten[eintrag.m_wArt - std::size_t{ersteArt}] = eintrag.m_sAenderungsart;
    }
    const Buchungswert::Werte neue = change(bisher);
    for (std::size_t art = 0; art < neue.size(); ++art)
        if (neue[art] != bisher[art])
            m_record->SetValue(zeile, Wertindex::Art(Wertindex::Ist, static_cast<std::int32_t>(art)),
                               static_cast<std::uint16_t>(monat), neue[art], false, {}, arten[art]);
}

void TKostWerteKSt::Buche(Buchungswert wert, bool zurueck) {
    if (zurueck) {
        wert.betrag = -wert.betrag;
        wert.menge = -wert.menge;
    }
    AendereMonat(wert.zeile, wert.monat, [&](const Buchungswert::Werte& bisher) {
        Buchungswert::Werte neue = wert.Auf(bisher);
        // Decimal fractions don't add up exactly: without rounding a million postings would leave a trace
        // when they are taken back.
        for (std::size_t art = 0; art < neue.size(); ++art)
            neue[art] = neue[art] == 0 ? bisher[art] : GerundetAuf(bisher[art] + neue[art], 6);
        return neue;
    });
}

void TKostWerteKSt::Teile(std::uint32_t zeile, std::int32_t monat, const Buchungswert::Werte& werte) {
    constexpr std::size_t fix = TKostElementWerte::ZeileFix, variabel = TKostElementWerte::ZeileVariabel;
    AendereMonat(zeile, monat, [&](const Buchungswert::Werte& bisher) {
        Buchungswert::Werte neue = bisher;
        // Only the split may change, not the sum: 30 and 70 can become 40 and 60, but 40 and 70
        // are ignored without notice. The quantity stays in any case.
        if (!IsGleich(bisher[fix] + bisher[variabel], werte[fix] + werte[variabel])) return neue;
        for (const std::size_t art : {fix, variabel}) neue[art] = GerundetAuf(werte[art], 6);
        return neue;
    });
}

// --- what there is

std::vector<TKostWerteKSt::Eintrag> TKostWerteKSt::GetEintraege() const {
    std::vector<Eintrag> eintraege;
    for (const KostZeileWert& wert : m_record->m_setZeileWert) {
        const Eintrag eintrag{wert.m_ulZeile, wert.m_wArt / 16};
        // Comparing with the last one suffices because entries of the same line and index lie next
        // to each other: kinds 32, 33 and 34 of a line give one Eintrag with index 2.
        if (eintraege.empty() || eintraege.back() != eintrag) eintraege.push_back(eintrag);
    }
    return eintraege;
}

// Finds only alternatives with entries of their own; the others show the plan anyway and need no
// update.
std::vector<std::int32_t> TKostWerteKSt::GetAbhaengige(std::uint32_t zeile) const {
    std::vector<std::int32_t> abhaengige;
    for (const KostZeileWert& wert :
         m_record->Entries(zeile, Wertindex::Art(Wertindex::Plan + 1, 0), 0xFFFF)) {
        const std::int32_t index = wert.m_wArt / 16;
        if ((abhaengige.empty() || abhaengige.back() != index) && IsAbhaengig(index))
            abhaengige.push_back(index);
    }
    return abhaengige;
}

// --- the record

Status TKostWerteKSt::Speichere() {
    // Marked first, because values stored without the mark would leave the next year with an
    // outdated opening that counts as current.
    const Status marked = m_wj.SetAndStoreVortragUpToDate(false);
    return marked.Ok() ? m_record->Store() : marked;
}

Status TKostWerteKSt::Loesche() {
    const Status marked = m_wj.SetAndStoreVortragUpToDate(false);
    return marked.Ok() ? m_record->Delete() : marked;
}

// --- records of the year

PtBase* TKostWerteKStContent::Base() const {
    return m_wj.GetKreis() ? m_wj.GetKreis()->GetMandantBase() : nullptr;
}

PtAllSet<KostWerteKSt> TKostWerteKStContent::Records(PtBase& base) const {
    PtAllSet<KostWerteKSt> records(base);
    (void)records.SortByIndex("KostWerteKStIndex");
    (void)records.SetFilter(PtQuery<KostWerteKSt>().Set(&KostWerteKSt::m_ulTopfWj, m_wj.TopfId()));
    return records;
}

// Cost centre 0 is accepted unchecked; any other must exist and must not be a Bereich. On success
// the caller takes over the reference in out.
Status TKostWerteKStContent::GetWerteKSt(std::uint32_t kst, TKostWerteKSt*& out, bool refresh, bool anlegen) {
    out = nullptr;
    PtBase* const base = Base();
    if (!base) return Status::Failed;
    if (kst) {
        Ref<TKostStelle> stelle;
        const Status found = m_wj.GetKreis()->GetStelle(stelle.Out(), static_cast<std::int32_t>(kst));
        if (!found.Ok() || stelle->IsBereich()) return Status::Failed;
    }
    Ref<KostWerteKSt> record;
    PtAllSet<KostWerteKSt> records = Records(*base);
    const Status found = anlegen ? records.SearchOrCreate(record.Out(), m_wj.TopfId(), kst)
                                 : records.Search(record.Out(), m_wj.TopfId(), kst);
    if (!found.Ok()) return found == Status::NotFound ? Status(nothingStored) : found;
    if (refresh) {
        if (const Status read = record->Refresh(); !read.Ok()) return read;
    }
    out = MakeRef<TKostWerteKSt>(m_wj, record).Release();
    return Status::Done;
}

Status TKostWerteKStContent::Step(std::int32_t& position, TObject*& out) {
    out = nullptr;
    PtBase* const base = Base();
    if (!base) return Status::EndOfSet;
    Ref<KostWerteKSt> record;
    const Status found = Records(*base).Get(record.Out(), position, Seek::Start);
    if (!found.Ok()) return found;
    // Moves on only after a successful read, so a failed step can be repeated with the same
    // position.
    ++position;
    out = MakeRef<TKostWerteKSt>(m_wj, record).Release();
    return Status::Done;
}

std::int32_t TKostWerteKStContent::GetNum() {
    PtBase* const base = Base();
    return base ? Records(*base).GetNum() : 0;
}

Status TKostWerteKStContent::Statistic() {
    PtBase* const base = Base();
    if (!base) return Status::Failed;
    const PtString monat = StrmFmt(m_wj.GetBeginn(), 40).Text().Left(7);
    TextWriter datei;
    const Status opened = datei.Open(CDestinationManager::Get(6) / ("statistic KStWerte " + monat + ".csv"));
    if (!opened.Ok()) return opened;
    datei.Line("Kostenstelle;Werte;Nuller");
    for (const Ref<KostWerteKSt>& record : Records(*base)) {
        // Counts entries in which every value is zero, the opening included.
        const auto nuller = std::ranges::count_if(record->m_setZeileWert, [](const KostZeileWert& wert) {
            return std::ranges::all_of(wert.m_dWerte, [](double each) { return IsGleich(each, 0); });
        });
        datei.Line(PtString(record->m_ulKSt) + ";" + PtString(record->m_setZeileWert.size()) + ";" +
                   PtString(nuller));
    }
    // The loop can't report a failed read, it would just end early. Asking here keeps an
    // incomplete file from being committed.
    const Status read = AnswerFailedReadOf(*Base());
    return read.Ok() ? datei.Commit() : read;
}

} // namespace zerna
