// The lines of voucher lists, and what a list does with them. Sorting and condensing read one key from each
// line; a table tells which getters make up the key of a column.
#include "values/belegliste.h"

#include "corestore/sharedrecords.h"
#include "fwcore/progress.h"
#include "utilbox/numbers.h"
#include "utilbox/strmfmt.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

inline namespace zerna {

namespace {

// A list needs more lines than this before sorting shows its progress; exactly 1000 is not enough.
constexpr std::size_t langeListe = 1000;

// The overloads define for each type what counts as no value. TellIfAny picks one by type, so a
// getter of a new type needs its own overload.
bool IsLeer(double wert) {
    return IsGleich(wert, 0);
}
bool IsLeer(const KontoNummer& nummer) {
    return nummer.IsNone();
}
bool IsLeer(const PtString& text) {
    return text.IsEmpty();
}
bool IsLeer(const PtDate& datum) {
    return datum.IsEmpty();
}

template<class V> Status Tell(V& out, const V& wert) {
    out = wert;
    return Status::Done;
}
// Writes the value in any case, and says whether there is one.
template<class V> Status TellIfAny(V& out, const V& wert) {
    out = wert;
    return IsLeer(wert) ? Status::Failed : Status::Done;
}

template<class V> V Leer() {
    return V();
}
// An empty date has to be built from 0 explicitly; the sum lines use the same value for "no common
// date".
template<> PtDate Leer() {
    return PtDate(0);
}
// What a line answers; zero or empty where it has nothing to tell.
template<class V> V Ask(TAbstractBeleg& beleg, Status (TAbstractBeleg::*getter)(V&)) {
    V wert = Leer<V>();
    // Drops what a failing getter may have written. Sums and keys can thus use the result
    // directly: a line without a quantity simply counts as 0.
    return (beleg.*getter)(wert).Ok() ? wert : Leer<V>();
}

} // namespace

// --- stored vouchers

TKostBelegInfo::TKostBelegInfo(KostBeleg* beleg)
    : m_beleg(Ref<KostBeleg>::Hold(beleg))
    , m_link(beleg ? beleg->m_Link : PtString()) {}

bool TKostBelegInfo::IsMenge() const {
    return m_beleg && m_beleg->m_WerteArt == Mengenbeleg;
}

// An account that is not set is reported as Failed, not as account 0.
Status TKostBelegInfo::GetKonto(KontoNummer& konto) {
    return m_beleg && !IsLeer(m_beleg->m_dKonto) ? Read(konto, &KostBeleg::m_dKonto) : Status(Status::Failed);
}

// The contra account comes from the posting that the voucher refers to as its source. If the
// source cannot be loaded or is no FibuBuchung, the answer is 0 with Failed.
Status TKostBelegInfo::GetGegenKonto(KontoNummer& konto) {
    if (!m_beleg) return Status::Failed;
    Ref<PtObject> quelle;
    Ref<FibuBuchung> buchung;
    const Status found = m_beleg->m_Quelle.Load(quelle, &ClassOf<FibuBuchung>());
    const bool isBuchung = HandOut(found, quelle, buchung.Out()).Ok();
    konto = isBuchung ? buchung->m_dKonto : 0;
    return isBuchung ? Status::Done : Status::Failed;
}

Status TKostBelegInfo::GetBetrag(double& betrag) {
    // The currency amount is used only where there is one. Otherwise the house amount answers,
    // which for a quantity voucher is 0.
    if (!m_beleg || IsMenge() || IsLeer(m_beleg->m_WaehrungsBetrag)) return GetHausbetrag(betrag);
    return Tell(betrag, m_beleg->m_WaehrungsBetrag);
}

Status TKostBelegInfo::GetHausbetrag(double& betrag) {
    // m_Betrag holds the quantity in a quantity voucher and money in others. Answering 0 here
    // keeps quantities out of money totals; GetMenge reads the same field for them.
    return IsMenge() ? Tell(betrag, 0.0) : Read(betrag, &KostBeleg::m_Betrag);
}

Status TKostBelegInfo::GetMenge(double& menge) {
    return IsMenge() ? Read(menge, &KostBeleg::m_Betrag) : Status(Status::Failed);
}

Status TKostBelegInfo::GetLink(PtString& link) {
    return TellIfAny(link, m_link);
}
Status TKostBelegInfo::SetLink(const PtString& link) {
    // Changes only the copy of the link that this line took when it was built, not the voucher
    // record.
    return Tell(m_link, link);
}

Status TKostBelegInfo::GetNeighbourKSt(std::uint32_t& kst) const {
    // Written even when there is none; 0 then goes with Failed.
    kst = m_nachbar;
    return kst ? Status::Done : Status::Failed;
}

// --- computed lines

Status TKostBelegInfoExt::GetBuchungsDatum(PtDate& datum) {
    // Dates, number and text of a computed line always answer Done, even when empty, so callers
    // cannot take the status as proof of content.
    return Tell(datum, werte.buchungsdatum);
}
Status TKostBelegInfoExt::GetBelegDatum(PtDate& datum) {
    return Tell(datum, werte.belegdatum);
}
Status TKostBelegInfoExt::GetNummer(PtString& nummer) {
    return Tell(nummer, werte.nummer);
}
Status TKostBelegInfoExt::GetText(PtString& text) {
    return Tell(text, werte.text);
}
// From here on, empty or zero values are written out but reported as Failed. Ask returns the same
// zero in either case.
Status TKostBelegInfoExt::GetKostenstelle(KontoNummer& kst) {
    return TellIfAny(kst, werte.kst);
}
Status TKostBelegInfoExt::GetKostenart(KontoNummer& zeile) {
    return TellIfAny(zeile, werte.kostenart);
}
Status TKostBelegInfoExt::GetKStBezeichnung(PtString& name) {
    return TellIfAny(name, werte.kstName);
}
Status TKostBelegInfoExt::GetKoABezeichnung(PtString& name) {
    return TellIfAny(name, werte.kostenartName);
}
Status TKostBelegInfoExt::GetBetrag(double& betrag) {
    return TellIfAny(betrag, werte.betrag);
}
Status TKostBelegInfoExt::GetProzent(double& prozent) {
    return TellIfAny(prozent, werte.prozent);
}
Status TKostBelegInfoExt::GetBetrag2(double& betrag) {
    return TellIfAny(betrag, werte.betrag2);
}
Status TKostBelegInfoExt::GetProzent2(double& prozent) {
    return TellIfAny(prozent, werte.prozent2);
}

// --- sum lines

TKostSumBeleg::TKostSumBeleg(TAbstractBeleg& erster, std::int32_t spalte)
    : m_spalte(spalte) {
    // Sums are kept in house currency, since the lines may carry amounts in different currencies.
    m_werte.betrag = Ask(erster, &TAbstractBeleg::GetHausbetrag);
    m_werte.buchungsdatum = Ask(erster, &TAbstractBeleg::GetBuchungsDatum);
    // Only what the lines of a group have in common is taken over from the first one. Which fields
    // that includes depends on the column by which the list is condensed.
    if (spalte == TKostBelegContainer::Konto) m_werte.konto = Ask(erster, &TAbstractBeleg::GetKonto);
    if (spalte == TKostBelegContainer::Konto || spalte == TKostBelegContainer::Kostenart)
        m_werte.kostenart = Ask(erster, &TAbstractBeleg::GetKostenart);
    if (spalte != TKostBelegContainer::Kostenstelle) return;
    m_werte.kst = Ask(erster, &TAbstractBeleg::GetKostenstelle);
    m_werte.kstName = Ask(erster, &TAbstractBeleg::GetKStBezeichnung);
    m_werte.prozent = Ask(erster, &TAbstractBeleg::GetProzent);
    m_werte.prozent2 = Ask(erster, &TAbstractBeleg::GetProzent2);
    // Only computed lines pass their text on; for stored vouchers the text of the sum stays empty.
    if (const auto* const berechnet = dynamic_cast<const TKostBelegInfoExt*>(&erster))
        m_werte.text = berechnet->werte.text;
}

void TKostSumBeleg::Add(TAbstractBeleg& beleg) {
    m_werte.betrag += Ask(beleg, &TAbstractBeleg::GetHausbetrag);
    PtDate datum{0};
    // The date survives only while the lines agree. After 1 March, 1 March and 2 March it is
    // empty, and another 1 March does not bring it back, because that differs from the empty date
    // too. A line without a date changes nothing.
    if (beleg.GetBuchungsDatum(datum).Ok() && datum != m_werte.buchungsdatum)
        m_werte.buchungsdatum = PtDate(0);
}

Status TKostSumBeleg::GetBuchungsDatum(PtDate& datum) {
    // Failed here leaves `datum` as the caller set it, unlike TellIfAny.
    return IsLeer(m_werte.buchungsdatum) ? Status(Status::Failed) : Tell(datum, m_werte.buchungsdatum);
}
Status TKostSumBeleg::GetText(PtString& text) {
    return TellIfAny(text, m_werte.text);
}
Status TKostSumBeleg::GetKonto(KontoNummer& konto) {
    // Answered only when the list was condensed by account; the sum may otherwise cover several of
    // them. GetKostenstelle follows the same rule for its column.
    return m_spalte == TKostBelegContainer::Konto ? Tell(konto, m_werte.konto) : Status(Status::Failed);
}
Status TKostSumBeleg::GetKostenstelle(KontoNummer& kst) {
    return m_spalte == TKostBelegContainer::Kostenstelle ? Tell(kst, m_werte.kst) : Status(Status::Failed);
}
Status TKostSumBeleg::GetKostenart(KontoNummer& zeile) {
    // Always Done, even with row 0. RechneSaldo2 therefore counts sum lines too, as it skips lines
    // that fail here.
    return Tell(zeile, m_werte.kostenart);
}
Status TKostSumBeleg::GetKStBezeichnung(PtString& name) {
    return TellIfAny(name, m_werte.kstName);
}
Status TKostSumBeleg::GetBetrag(double& betrag) {
    return Tell(betrag, m_werte.betrag);
}
Status TKostSumBeleg::GetProzent(double& prozent) {
    return TellIfAny(prozent, m_werte.prozent);
}
Status TKostSumBeleg::GetProzent2(double& prozent) {
    return TellIfAny(prozent, m_werte.prozent2);
}

// --- keys

namespace {

// What a line is sorted by: first `zahl`, then `zweite`, then `text`. Keys leave unused parts at
// their defaults, which compare as equal and so let the next part decide.
struct Schluessel {
    double zahl = 0;
    double zweite = 0;
    PtString text = {};

    friend bool operator<(const Schluessel& a, const Schluessel& b) {
        if (a.zahl != b.zahl) return a.zahl < b.zahl;
        return a.zweite != b.zweite ? a.zweite < b.zweite : a.text < b.text;
    }
};

double AlsZahl(const KontoNummer& nummer) {
    return nummer.ToDouble();
}
double AlsZahl(const PtDate& datum) {
    // Puts year, month and day into one number that sorts by time: 5 March 2024 becomes 20240305.
    return datum.m_sJahr * 10'000 + datum.m_bMonat * 100 + datum.m_bTag;
}

using Beleg = TAbstractBeleg;

template<auto getter> Schluessel Text(Beleg& beleg) {
    return {.text = Ask(beleg, getter)};
}
template<auto getter> Schluessel Zahl(Beleg& beleg) {
    return {.zahl = AlsZahl(Ask(beleg, getter))};
}
template<auto first, auto second> Schluessel Zahlen(Beleg& beleg) {
    return {.zahl = AlsZahl(Ask(beleg, first)), .zweite = AlsZahl(Ask(beleg, second))};
}
// Sorts by size without regard to sign, so -50 and 50 have equal keys.
template<auto getter> Schluessel Hoehe(Beleg& beleg) {
    return {.zahl = std::abs(Ask(beleg, getter))};
}
// Quantity vouchers have amount 0, so in ascending order they come before lines with money and are
// ordered among themselves by quantity.
Schluessel Betragshoehe(Beleg& beleg) {
    return {.zahl = std::abs(Ask(beleg, &Beleg::GetBetrag)),
            .zweite = std::abs(Ask(beleg, &Beleg::GetMenge))};
}

Schluessel Belegnummer(Beleg& beleg) {
    const auto [isText, schluessel] = NumberOrder(Ask(beleg, &Beleg::GetNummer));
    // Puts numbers that count as text behind the others, by 1 against 0; within each group the
    // text from NumberOrder decides.
    return {.zahl = isText ? 1.0 : 0.0, .text = schluessel};
}
Schluessel NummerAlsZahl(Beleg& beleg) {
    return {.zahl = static_cast<double>(Ask(beleg, &Beleg::GetNummer).ToInt64())};
}
Schluessel Mandant(Beleg& beleg) {
    const auto* const info = dynamic_cast<const TKostBelegInfo*>(&beleg);
    // Lines that are no stored vouchers count as client 0.
    return {.zahl = info ? info->mandant : 0.0};
}
std::uint32_t Nachbar(const Beleg& beleg) {
    std::uint32_t kst = 0;
    if (const auto* const info = dynamic_cast<const TKostBelegInfo*>(&beleg))
        (void)info->GetNeighbourKSt(kst);
    return kst;
}
Schluessel Nachbarkostenstelle(Beleg& beleg) {
    return {.zahl = static_cast<double>(Nachbar(beleg))};
}

using Liste = TKostBelegContainer;

// One entry for each column that can be sorted. A grouped column must have its whole key in
// `zahl`, since condensing looks at nothing else, and TKostSumBeleg must answer the same getter,
// or existing sums will not be found again.
constexpr struct {
    std::int32_t spalte;
    Schluessel (*schluessel)(Beleg&);
    bool gruppiert = false; // lines with the same key are condensed
} spalten[] = {
    {Liste::Betrag, Betragshoehe},
    {Liste::Buchungstext, Text<&Beleg::GetText>},
    {Liste::Konto, Zahl<&Beleg::GetKonto>, true},
    {Liste::Kostenart, Zahl<&Beleg::GetKostenart>, true},
    {Liste::Kostenstelle, Zahl<&Beleg::GetKostenstelle>, true},
    {Liste::Belegnummer, Belegnummer},
    {Liste::Belegdatum, Zahl<&Beleg::GetBelegDatum>},
    {Liste::Buchungsdatum, Zahl<&Beleg::GetBuchungsDatum>, true},
    {Liste::NummerAlsZahl, NummerAlsZahl},
    {Liste::NummerAlsText, Text<&Beleg::GetNummer>},
    {Liste::Mandant, Mandant},
    {Liste::Gegenkonto, Zahl<&Beleg::GetGegenKonto>},
    {Liste::BuchungsdatumKostenstelle, Zahlen<&Beleg::GetBuchungsDatum, &Beleg::GetKostenstelle>},
    {Liste::Prozent, Hoehe<&Beleg::GetProzent>},
    {Liste::NameKostenart, Text<&Beleg::GetKoABezeichnung>},
    {Liste::KostenstelleKostenart, Zahlen<&Beleg::GetKostenstelle, &Beleg::GetKostenart>},
    {Liste::Betrag2, Hoehe<&Beleg::GetBetrag2>},
    {Liste::Nachbarkostenstelle, Nachbarkostenstelle},
    {Liste::Prozent2, Hoehe<&Beleg::GetProzent2>},
    {Liste::NameKostenstelle, Text<&Beleg::GetKStBezeichnung>},
};

// Null for an unknown column. SortBelege then leaves the order alone, and KomprimiereListBelege
// makes a sum line for each voucher.
const auto* FindSpalte(std::int32_t spalte) {
    const auto* const found =
        std::ranges::find_if(spalten, [&](const auto& each) { return each.spalte == spalte; });
    return found == std::end(spalten) ? nullptr : found;
}

} // namespace

// --- the list

void TKostBelegContainer::SortBelege(bool absteigend, std::int32_t spalte, bool anzeigen) {
    const auto* const gesucht = FindSpalte(spalte);
    if (!gesucht) return;
    // Optional, so that the progress display exists only for long lists and lasts until the sort
    // is done.
    std::optional<ProgressScope> anzeige;
    if (anzeigen && m_belege.size() > langeListe)
        anzeige.emplace("Sortieren von " + StrmFmt(GetCount(), NumberForm::Screen, 0).Text() + " ...");

    // Each key is read once.
    std::vector<std::pair<Schluessel, Ref<TAbstractBeleg>>> sortiert;
    sortiert.reserve(m_belege.size());
    for (Ref<TAbstractBeleg>& beleg : m_belege) {
        // Read while the list still holds the line; the next statement moves the reference away,
        // and the list has empty places until the end of the function.
        Schluessel schluessel = gesucht->schluessel(*beleg);
        sortiert.emplace_back(std::move(schluessel), std::move(beleg));
    }
    std::ranges::stable_sort(sortiert, [&](const auto& a, const auto& b) {
        // Descending order swaps the operands instead of reversing the result, so lines with equal
        // keys keep their previous order in both directions.
        return absteigend ? b.first < a.first : a.first < b.first;
    });
    std::ranges::transform(sortiert, m_belege.begin(), [](auto& each) { return std::move(each.second); });
}

// Adds the lines of this list to sum lines in `ziel`. With accounts 4000, 4000 and 4100 and
// amounts 10, 20 and 5, it leaves two lines of 30 and 5. `ziel` must be a different list, because
// appending to it would invalidate the loop over this one.
void TKostBelegContainer::KomprimiereListBelege(TKostBelegContainer& ziel, std::int32_t spalte) const {
    const auto* const gesucht = FindSpalte(spalte);
    const bool gruppiert = gesucht && gesucht->gruppiert;
    std::unordered_map<double, TKostSumBeleg*> summen;
    // Sum lines already in `ziel` are continued, so several lists can be condensed into one by
    // calling this for each with the same column.
    for (const Ref<TAbstractBeleg>& zeile : ziel.m_belege) {
        auto* const summe = dynamic_cast<TKostSumBeleg*>(zeile.Get());
        if (gruppiert && summe) summen.try_emplace(gesucht->schluessel(*summe).zahl, summe);
    }
    for (const Ref<TAbstractBeleg>& beleg : m_belege) {
        TKostSumBeleg* einzeln = nullptr;
        // A new key gets a null pointer in the map, which marks the first line of its group.
        // Without grouping the reference names the fresh `einzeln`, so each line starts a sum of
        // its own.
        TKostSumBeleg*& summe = gruppiert ? summen[gesucht->schluessel(*beleg).zahl] : einzeln;
        if (summe) {
            summe->Add(*beleg);
            continue;
        }
        const auto neu = MakeRef<TKostSumBeleg>(*beleg, spalte);
        // Entered in the map through the reference. The plain pointer stays valid because `ziel`
        // holds the line, even when its vector grows.
        summe = neu.Get();
        ziel.m_belege.push_back(neu);
    }
}

void TKostBelegContainer::RechneSaldo() {
    const auto isMenge = [](const Ref<TAbstractBeleg>& beleg) {
        double menge = 0;
        return beleg->GetMenge(menge).Ok();
    };
    // Adds quantities only if every line has one. In a mixed list house amounts are added, to
    // which stored quantity vouchers contribute 0. An empty list gives 0.
    const auto was = std::ranges::all_of(m_belege, isMenge) ? &Beleg::GetMenge : &Beleg::GetHausbetrag;
    saldo = 0;
    for (const Ref<TAbstractBeleg>& beleg : m_belege) saldo += Ask(*beleg, was);
}

void TKostBelegContainer::RechneSaldo2() {
    saldo = summeBetrag2 = summeProzent = summeProzent2 = 0;
    for (const Ref<TAbstractBeleg>& beleg : m_belege) {
        const auto* const berechnet = dynamic_cast<const TKostBelegInfoExt*>(beleg.Get());
        KontoNummer zeile;
        // Lines without a cost row and computed sum lines are left out; the latter would count
        // their parts twice.
        if (!beleg->GetKostenart(zeile).Ok() || (berechnet && berechnet->IsSummenzeile())) continue;
        saldo += Ask(*beleg, &Beleg::GetHausbetrag);
        summeBetrag2 += Ask(*beleg, &Beleg::GetBetrag2);
        summeProzent += Ask(*beleg, &Beleg::GetProzent);
        summeProzent2 += Ask(*beleg, &Beleg::GetProzent2);
    }
}

// Adds to the balances already in `salden` without clearing them, so several lists can be
// collected. Done means that at least one line was complete.
Status TKostBelegContainer::GetKStKTrSaldo(std::map<Saldenschluessel, double>& salden) const {
    Status result = Status::Failed;
    for (const Ref<TAbstractBeleg>& beleg : m_belege) {
        PtDate datum{0};
        KontoNummer zeile, kst;
        // A line needs a date, a cost row and a cost centre other than 0. A missing account does
        // not exclude it; it goes into the key as 0.
        const bool isVollstaendig = beleg->GetBuchungsDatum(datum).Ok() && beleg->GetKostenart(zeile).Ok() &&
                                    beleg->GetKostenstelle(kst).Ok() && kst.ToUInt32() != 0;
        if (!isVollstaendig) continue;
        salden[{datum, Ask(*beleg, &Beleg::GetKonto).ToDouble(), zeile.ToUInt32(), kst.ToUInt32(),
                Nachbar(*beleg)}] += Ask(*beleg, &Beleg::GetHausbetrag);
        result = Status::Done;
    }
    return result;
}

bool TKostBelegContainer::HasBelegLink() const {
    return std::ranges::any_of(m_belege, [](const auto& beleg) {
        PtString link;
        return beleg->GetLink(link).Ok();
    });
}

} // namespace zerna
