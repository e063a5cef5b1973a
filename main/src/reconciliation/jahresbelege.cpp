/*
 * Reads the vouchers and batches that matter to one fiscal year into plain vectors and settles
 * which batch entry holds each voucher. Lies drives it: first the vouchers of the year and the
 * booked ones that fit no year, then the year's batches, then what those batches and the pairs
 * name, and last the batches of other years. The vectors refer to each other by number or index,
 * so belege has to be sorted by number and eintraege by batch before anything is looked up.
 * OrdneZu works out the assignment from scratch and runs again when batches of other years have
 * been added.
 */
#include "jahresbelege.h"

#include "fwcore/periode.h"
#include "objectdb/readfailure.h"
#include "postings/buchungsstapel.h"
#include "postings/eingabepuffer.h"
#include "postings/zustand.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "utilbox/rounding.h"
#include "values/wertecontent.h"

#include <algorithm>
#include <tuple>

inline namespace zerna {

using namespace postings;
using namespace reconciliation;

namespace {

// Copies what the checks need, so that the record need not stay loaded. The scan in LiesBelege
// names its columns, so a field that is newly read here has to be named there too.
Beleg Of(const KostBeleg& beleg) {
    return {.nummer = beleg.Id().id,
            .gegen = beleg.m_Umbuchungsbeleg.Id().id,
            .kst = beleg.m_KostenStelle,
            .zeile = beleg.m_KostenArt,
            .ort = {beleg.m_TopfIDWJ, beleg.m_Buchungsdatum},
            .betrag = beleg.m_Betrag,
            .menge = beleg.m_Menge,
            .fixProzent = beleg.m_FixProzent,
            .wertart = static_cast<std::int16_t>(beleg.m_WerteArt),
            .gebucht = IsGebucht(beleg),
            .verteilbar = !IsSelbstErfasst(beleg.m_Herkunft) || beleg.m_dKonto != 0,
            .uebergeben = !IsSelbstErfasst(beleg.m_Herkunft)};
}

} // namespace

bool Stapel::BrauchtGegenbuchung() const {
    return art == TKostBuchungsstapel::Umgekehrt || art == TKostBuchungsstapel::Umlagen;
}

// --- fiscal years

std::int32_t reconciliation::MonatIn(const TKostWJ& wj, const Ort& ort) {
    // Counts from 0: with twelve periods 0 to 11 are valid, and an index of 12 or below 0 gives
    // -1, as does a place with the id of another year.
    const std::int32_t monat = wj.PeriodeOf(ort.datum).Index();
    return ort.topf == wj.TopfId() && monat >= 0 && monat < wj.GetAnzahlPerioden() ? monat : -1;
}

// Takes the years under both numbers of the project, not just those beside the given one, because
// a voucher counts as stray only if none of them has it. One that is new adds nothing.
Jahre::Jahre(const TKostWJ& eines) {
    for (const std::int32_t nr : {0, 1})
        if (TKostKreis& kreis = *eines.GetKreis()->GetProject()->GetKostKreis(nr); !kreis.IsNew())
            std::ranges::copy(kreis.AlleWJ(), std::back_inserter(m_alle));
}

// Stricter than MitTopf: the date has to lie in the year as well, so a voucher with a known id and
// a date outside that year gets null.
TKostWJ* Jahre::Mit(const Ort& ort) const {
    TKostWJ* const wj = MitTopf(ort.topf);
    return wj && MonatIn(*wj, ort) >= 0 ? wj : nullptr;
}

TKostWJ* Jahre::MitTopf(std::uint32_t topf) const {
    const auto found = std::ranges::find(m_alle, topf, &TKostWJ::TopfId);
    return found == m_alle.end() ? nullptr : found->Get();
}

Jahresbelege::Jahresbelege(TKostWJ& wj)
    : jahre(wj)
    , m_wj(wj)
    , m_base(wj.GetRecord()->Base()) {}

// Each step needs the one before. LiesFremde looks for vouchers without an entry, which are known
// only after OrdneZu, and after a failed read nothing is assigned, since belege may then be
// incomplete or unsorted.
Status Jahresbelege::Lies() {
    Status read = LiesBelege();
    if (read.Ok())
        read = LiesStapel(PtQuery<KostBuchungsStapel>().Set(&KostBuchungsStapel::m_TopfIDWJ, m_wj.TopfId()));
    if (read.Ok()) read = LiesGenannte();
    if (read.Ok()) OrdneZu();
    return read.Ok() ? LiesFremde() : read;
}

// --- reading

Status Jahresbelege::LiesBelege() {
    // In the order of the table: by the index each would be looked up in it.
    return PtQuery<KostBeleg>()
        .AnyOf([&](PtQuery<KostBeleg>& eines) {
            eines.Set(&KostBeleg::m_TopfIDWJ, m_wj.TopfId());
            eines.AllOf([&](PtQuery<KostBeleg>& verirrte) { verirrte = OhneJahr(); });
        })
        .WithoutIndex()
        .Scan(
            m_base,
            [&](const KostBeleg& beleg) {
                const Beleg neuer = Of(beleg);
                // The query compares dates only, while Mit decides by the periods of the year, so
                // it has the last word on whether a voucher without this year's id is stray.
                if (neuer.ort.topf == m_wj.TopfId() || !jahre.Mit(neuer.ort)) belege.push_back(neuer);
            },
            &KostBeleg::m_TopfIDWJ, &KostBeleg::m_KostenStelle, &KostBeleg::m_KostenArt,
            &KostBeleg::m_Buchungsdatum, &KostBeleg::m_Betrag, &KostBeleg::m_Menge, &KostBeleg::m_FixProzent,
            &KostBeleg::m_WerteArt, &KostBeleg::m_Aktualisiert, &KostBeleg::m_Herkunft, &KostBeleg::m_dKonto,
            &KostBeleg::m_Umbuchungsbeleg);
}

// In the values of this year, if its month is right.
PtQuery<KostBeleg> Jahresbelege::OhneJahr() const {
    // Day 31 is used whatever the length of the month, so this is only a bound to compare with.
    const auto letzterTag = [](const TKostWJ& wj) {
        return PtDate(wj.GetEnde().m_sJahr, wj.GetEnde().m_bMonat, 31);
    };
    PtQuery<KostBeleg> verirrte = TKostWerteContent::GebuchteBelege();
    verirrte.Set(&KostBeleg::m_Buchungsdatum, m_wj.GetBeginn().Monat(), Op::GreaterEqual)
        .Set(&KostBeleg::m_Buchungsdatum, letzterTag(m_wj), Op::LessEqual);
    // For each year a voucher has to miss the id or the span of dates. With id 7 for 2020, a
    // voucher with id 7 dated March 2021 passes by its date, and is then read by the year that
    // covers March 2021.
    for (const Ref<TKostWJ>& wj : jahre)
        verirrte.AnyOf([&](PtQuery<KostBeleg>& nichtSeine) {
            nichtSeine.Set(&KostBeleg::m_TopfIDWJ, wj->TopfId(), Op::NotEqual)
                .Set(&KostBeleg::m_Buchungsdatum, wj->GetBeginn().Monat(), Op::Less)
                .Set(&KostBeleg::m_Buchungsdatum, letzterTag(*wj), Op::Greater);
        });
    return verirrte;
}

Status Jahresbelege::LiesStapel(const PtQuery<KostBuchungsStapel>& welche) {
    PtOnDemandSet<KostBuchungsStapel> alle;
    const Status asked = welche.Run(m_base, alle);
    for (const Ref<KostBuchungsStapel>& record : alle) {
        // The queries of LiesFremde can return the same batch several times; a second copy would
        // double its entries.
        if (!m_gelesene.insert(record->Id().id).second) continue;
        // This is the index in stapel, not the number of the record. As it only grows and the
        // places are added in order, eintraege stays sorted by batch and place, which BelegeIn
        // needs for its search.
        const auto nummer = static_cast<std::int32_t>(stapel.size());
        stapel.push_back({.nummer = record->Id().id,
                          .name = record->m_ObjektBezeichnung,
                          .ort = {record->m_TopfIDWJ, record->m_Buchungsdatum},
                          .status = record->m_Buchungsstatus,
                          .art = record->m_sArt,
                          .fremd = record->m_TopfIDWJ != m_wj.TopfId() && jahre.MitTopf(record->m_TopfIDWJ),
                          .uebergeben = !IsSelbstErfasst(record->m_Herkunft)});
        const std::int32_t anzahl = record->m_setKostBelege.Count();
        for (std::int32_t platz = 0; platz < anzahl; ++platz)
            eintraege.push_back({record->m_setKostBelege.At(platz).Id().id, nummer, platz});
    }
    // The records are loaded on demand, so a query that went well is not enough: a failure while
    // going through them is asked for afterwards.
    return asked.Ok() ? FailedReadOf(m_base) : asked;
}

// Those that batches and pairs name, and that say another year.
Status Jahresbelege::LiesGenannte() {
    std::set<std::int32_t> genannte;
    for (const Eintrag& eintrag : eintraege)
        if (!Finde(eintrag.beleg)) genannte.insert(eintrag.beleg);
    const Status read = LiesEinzeln(genannte);
    // The second round also covers the vouchers that the first has just added, whose counter
    // vouchers may be absent as well.
    genannte.clear();
    for (const Beleg& beleg : belege)
        if (beleg.gegen && !Finde(beleg.gegen)) genannte.insert(beleg.gegen);
    return read.Ok() ? LiesEinzeln(genannte) : read;
}

Status Jahresbelege::LiesEinzeln(const std::set<std::int32_t>& nummern) {
    for (const std::int32_t nummer : nummern) {
        Ref<KostBeleg> record;
        // A voucher that is gone is no failure. It is left out, and Finde returns null for its
        // number from then on.
        const Status found = PtObject::Find({nummer, m_base.Number()}, record.Out());
        if (found.Ok())
            belege.push_back(Of(*record));
        else if (!found.IsGone())
            return found;
    }
    // Appending breaks the order by number that Finde searches in. It also moves the elements, so
    // no pointer into belege may be kept across this call.
    if (!nummern.empty()) std::ranges::sort(belege, {}, &Beleg::nummer);
    return Status::Done;
}

// Batches of other years that list vouchers of this one, and those that list what is listed here but says
// another year.
Status Jahresbelege::LiesFremde() {
    const std::uint32_t topf = m_wj.TopfId();
    const auto andere = [&] {
        return PtQuery<KostBuchungsStapel>().Set(&KostBuchungsStapel::m_TopfIDWJ, topf, Op::NotEqual);
    };
    const std::size_t bisher = stapel.size();
    const auto isOhneStapel = [&](const Beleg& beleg) { return beleg.ort.topf == topf && beleg.eintrag < 0; };
    Status read;
    // The search through all other years is made only if a voucher of this year is still without
    // an entry.
    if (std::ranges::any_of(belege, isOhneStapel))
        read = LiesStapel(andere().Has(&KostBuchungsStapel::m_setKostBelege,
                                       PtQuery<KostBeleg>().Set(&KostBeleg::m_TopfIDWJ, topf)));
    for (const Beleg& beleg : belege) {
        if (beleg.ort.topf == topf || !read.Ok()) continue;
        read = LiesStapel(
            andere().Has(&KostBuchungsStapel::m_setKostBelege, PtObjectId{beleg.nummer, m_base.Number()}));
    }
    // Without new batches the first assignment stands. Otherwise their entries may name further
    // vouchers and may take precedence, so both steps are repeated.
    if (!read.Ok() || stapel.size() == bisher) return read;
    read = LiesGenannte();
    if (read.Ok()) OrdneZu();
    return read;
}

// --- who lists whom

Beleg* Jahresbelege::Finde(std::int32_t nummer) {
    // Lookups mostly come in ascending order, so the element behind the last hit is tried first.
    // After a hit at index 7 the voucher at index 8 is found without a search.
    if (m_naechster >= belege.size() || belege[m_naechster].nummer != nummer) {
        const auto found = std::ranges::lower_bound(belege, nummer, {}, &Beleg::nummer);
        if (found == belege.end() || found->nummer != nummer) return nullptr;
        m_naechster = static_cast<std::size_t>(found - belege.begin());
    }
    return &belege[m_naechster++];
}

// The batch has to be an element of stapel, as its index comes from its address. An entry counts
// only if it is the one that holds the voucher: one listed twice appears once, and a counter
// voucher that was given the entry of its pair is left out.
std::vector<Beleg*> Jahresbelege::BelegeIn(const Stapel& einer) {
    std::vector<Beleg*> seine;
    for (const Eintrag& eintrag :
         std::ranges::equal_range(eintraege, &einer - stapel.data(), {}, &Eintrag::stapel))
        if (Beleg* const beleg = Finde(eintrag.beleg); beleg && &EintragOf(*beleg) == &eintrag)
            seine.push_back(beleg);
    return seine;
}

// Being named is not enough, both must share an entry. Two vouchers that no batch lists also
// match, as both have -1.
Beleg* Jahresbelege::FindeGegen(const Beleg& beleg) {
    Beleg* const gegen = beleg.gegen ? Finde(beleg.gegen) : nullptr;
    return gegen && gegen->eintrag == beleg.eintrag ? gegen : nullptr;
}

void Jahresbelege::OrdneZu() {
    for (Beleg& beleg : belege) beleg.eintrag = -1;
    for (std::int32_t i = 0; i < std::ssize(eintraege); ++i) {
        const Eintrag& eintrag = eintraege[static_cast<std::size_t>(i)];
        Beleg* const beleg = Finde(eintrag.beleg);
        if (beleg && (beleg->eintrag < 0 || HatVorrang(eintrag, EintragOf(*beleg), *beleg)))
            beleg->eintrag = i;
    }
    // Tried both ways round, as either of the two may be the counter voucher. Pairs come before
    // the counting below, because they move vouchers to other entries.
    for (Beleg& beleg : belege)
        if (Beleg* const gegen = beleg.gegen ? Finde(beleg.gegen) : nullptr)
            (void)(OrdneZuPaar(beleg, *gegen) || OrdneZuPaar(*gegen, beleg));
    for (Stapel& each : stapel) each.erster = nullptr;
    for (const Beleg& beleg : belege)
        if (IsGelistet(beleg)) stapel[static_cast<std::size_t>(EintragOf(beleg).stapel)].Zaehle(beleg);
}

// Of entries in several batches that of its year and month stays, then one in the journal, then one where it
// lacks no counter voucher, then the oldest; within a batch the first.
bool Jahresbelege::HatVorrang(const Eintrag& neuer, const Eintrag& bisheriger, const Beleg& beleg) const {
    // Compared from left to right, true above false. If batches 40 and 52 are equal in the first
    // three, -40 is greater than -52 and 40 wins. Entries of the same batch are equal, so the
    // earlier one stays.
    const auto rang = [&](const Eintrag& eintrag) {
        const Stapel& each = stapel[static_cast<std::size_t>(eintrag.stapel)];
        const bool imJournal = each.status == StapelJournalisiert || each.status == StapelAbgebrochen;
        return std::tuple(each.ort == beleg.ort, imJournal, beleg.gegen || !each.BrauchtGegenbuchung(),
                          -each.nummer);
    };
    return rang(neuer) > rang(bisheriger);
}

// The counter voucher has its place by that of its pair, also where one of them has forgotten the other. It
// was stored behind it. A voucher may also name one that it has nothing to do with: the amounts of a pair
// cancel out.
bool Jahresbelege::OrdneZuPaar(Beleg& gegen, Beleg& gelisteter) {
    // If both are listed, the lower number leads: for 811 and 812 the call with 811 as counter
    // voucher fails, and the reverse one gives 812 the entry of 811.
    if (!IsGelistet(gelisteter) || (IsGelistet(gegen) && gegen.nummer < gelisteter.nummer)) return false;
    const bool nennenSich = gegen.gegen == gelisteter.nummer && gelisteter.gegen == gegen.nummer;
    if (!nennenSich && !IsNull(gegen.betrag + gelisteter.betrag)) return false;
    // At least one already names the other, so at most one link is changed here, and a return of
    // false leaves both as they were.
    for (const auto& [einer, anderer] : {std::pair(&gegen, &gelisteter), std::pair(&gelisteter, &gegen)}) {
        if (einer->gegen == anderer->nummer) continue;
        const Beleg* const genannter = einer->gegen ? Finde(einer->gegen) : nullptr;
        if (genannter && genannter->gegen == einer->nummer) return false; // it has another one
        einer->gegen = anderer->nummer;
        einer->ohneVerweis = true;
    }
    gegen.eintrag = gelisteter.eintrag;
    return true;
}

} // namespace zerna
