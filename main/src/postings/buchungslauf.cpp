/*
 * Carries postings into the values of a fiscal year as one run and keeps the batches it touches
 * locked meanwhile. A caller announces changes to a batch with Aendere, posts through Buche or
 * SetMengen and ends with Commit. Months whose fixed part has to be worked out again are gathered
 * in m_zuTeilen on the way and dealt with at the commit. Batches are also stored in between, so
 * that a long run does not pile up too much in memory.
 */
#include "postings/buchungslauf.h"

#include "fwcore/periode.h"
#include "ledgerstore/kostbuchungsstapel.h"
#include "project/kostwj.h"
#include "stapelstatus.h"
#include "utilbox/messagequeue.h"
#include "values/kontowerte.h"
#include "values/wertecontent.h"

inline namespace zerna {

using namespace postings;

namespace {

// A batch remembers what was appended until it is stored.
constexpr std::int32_t aenderungenImSpeicher = 5000;

} // namespace

struct Buchungslauf::Stapelsperre {
    explicit Stapelsperre(KostBuchungsStapel& stapel)
        : record(Ref<KostBuchungsStapel>::Hold(&stapel))
        , lock(&stapel) {}

    Ref<KostBuchungsStapel> record; // outlives who posted on it
    RecordLock lock;
    // Counts the calls of Aendere for this batch and is not set back after storing; what matters
    // is the remainder by 5000.
    std::int32_t aenderungen = 0;
};

Buchungslauf::Buchungslauf(TKostWJ& wj)
    : m_werte(wj) {}
Buchungslauf::~Buchungslauf() = default;

bool AendertGeschlossene(const TKostWJ& wj, const TKostWerteKSt& werte, std::uint32_t zeile,
                         std::int32_t vonMonat, std::span<const double> mengen) {
    // A row without values counts as all zeros, so entering 0 there is no change and passes even
    // in a closed month.
    const auto bisher = werte.GetWerte(zeile, Wertindex::Ist).value_or(TKostElementWerte::Block{});
    auto monat = static_cast<std::size_t>(vonMonat);
    return std::ranges::any_of(mengen, [&](double menge) {
        // The increment turns the index from 0 into a month number from 1: with vonMonat 3 the
        // first quantity is compared at index 3 and then asked for as period 4.
        const bool isNeu = menge != bisher[TKostElementWerte::ZeileMenge][monat++];
        const TPeriode periode(static_cast<std::int32_t>(monat), wj.GetBeginn(), wj.GetEnde());
        return isNeu && !wj.IsErlaubteBuchungsPeriode(periode, true);
    });
}

Status Buchungslauf::Buche(const Buchungswert& wert, bool zurueck) {
    TKostWerteKSt* const werte = Werte(wert.kst);
    if (!werte) return Status::Locked;
    werte->Buche(wert, zurueck);
    if (zurueck && wert.HatGrenze() && wert.fix.grenze != 0)
        m_zuTeilen[{wert.kst, wert.zeile}].insert(wert.monat);
    return Status::Done;
}

// How much of a total was fixed rested on what the month had then, which nobody knows any more when it is
// taken back. So the parts of these months are those of the vouchers that are left.
void Buchungslauf::TeileNeu() {
    for (const auto& [reihe, monate] : m_zuTeilen) {
        const auto& [kst, zeile] = reihe;
        // Adds up all months of the row in one go. A month with no voucher left keeps 0 and is
        // split as 0.
        std::array<Buchungswert::Werte, TKostElementWerte::Monate> summen{};
        for (const Kontowert& wert : GetWJ().GetWerteContent()->GetKontowerte(kst, zeile))
            for (std::size_t art = 0; art < wert.werte.size(); ++art)
                summen[static_cast<std::size_t>(wert.monat)][art] += wert.werte[art];
        for (const std::int32_t monat : monate)
            Werte(kst)->Teile(zeile, monat, summen[static_cast<std::size_t>(monat)]);
    }
    m_zuTeilen.clear();
}

Status Buchungslauf::SetMengen(std::uint32_t zeile, std::uint32_t kst, std::int32_t vonMonat,
                               std::span<const double> mengen, eKostDestVal aenderungsart) {
    TKostWerteKSt* const werte = Werte(kst);
    if (!werte) return Status::Locked;
    // One changed quantity in a closed month refuses the whole call, before anything is written.
    if (AendertGeschlossene(GetWJ(), *werte, zeile, vonMonat, mengen)) return Status::Failed;
    auto neue = werte->GetWerte(zeile, Wertindex::Ist).value_or(TKostElementWerte::Block{});
    std::ranges::copy(mengen, neue[TKostElementWerte::ZeileMenge].begin() + vonMonat);
    return werte->SetWerte(zeile, Wertindex::Ist, aenderungsart, neue);
}

Status Buchungslauf::Aendere(KostBuchungsStapel& stapel) {
    std::unique_ptr<Stapelsperre>& sperre = m_stapel[&stapel];
    if (!sperre) {
        sperre = std::make_unique<Stapelsperre>(stapel);
        Status changeable = MeldeSperre(stapel, sperre->lock.Result());
        if (changeable.Ok() && !IsBebuchbar(stapel)) {
            GetMessageQueue().Error() << "Stapel ist zwischenzeitlich nicht mehr bebuchbar";
            changeable = Status::Failed;
        }
        if (!changeable.Ok()) {
            // The entry was made before the lock was tried. Left in place, it would make the next
            // call take the batch for locked and checked.
            m_stapel.erase(&stapel);
            return changeable;
        }
    }
    // The 5000th call, the 10000th and so on store the batch and return what came of it.
    return ++sperre->aenderungen % aenderungenImSpeicher ? Status() : Speichere(stapel);
}

Status Buchungslauf::Speichere(KostBuchungsStapel& stapel) {
    // An entered control sum outlives its voucher, but not the last one of the batch.
    if (stapel.m_Kontrollsumme != 0 && stapel.m_setKostBelege.IsEmpty()) stapel.m_Kontrollsumme = 0;
    return Scheitere(stapel.Store());
}

Status Buchungslauf::Commit() {
    for (const auto& [stapel, sperre] : m_stapel)
        if (stapel->IsStored()) (void)Speichere(*stapel);
    // Has to come before the values are stored, because it still changes them.
    TeileNeu();
    if (const Status stored = m_werte.Speichere(); !stored.Ok()) return stored;
    m_stapel.clear(); // as the values: nobody must find anything locked
    return m_werte.Commit();
}

} // namespace zerna
