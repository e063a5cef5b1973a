/*
 * Answers the cost accounting's questions from a client's master data, from fiscal years and
 * account names to payment habits. Methods that look something up take a snapshot from Stamm() and
 * hold its shared pointer while they read, because the years and rows they look at live inside it.
 * Accounting that cannot be read looks like accounting without content, so lookups simply find
 * nothing. Scanned vouchers do not use the snapshot but are requested directly from
 * Rechnungswesen::Current().
 */
#include "fwcore/fibuproject.h"

#include "fwcore/tmandant.h"

#include <algorithm>
#include <chrono>
#include <cmath>

inline namespace zerna {

namespace {

using Stammdaten = Rechnungswesen::Stammdaten;

// The year that begins in the month of the date, null without one.
const Rechnungswesen::Jahr* FindBeginn(const Stammdaten& stamm, PtDate beginn) {
    // The result points into stamm, so the caller must keep that object alive while using it.
    const auto found = std::find_if(stamm.jahre.begin(), stamm.jahre.end(),
                                    [&](const auto& jahr) { return jahr.beginn.SameMonth(beginn); });
    return found == stamm.jahre.end() ? nullptr : &*found;
}

// Counts calendar days, so 31 January to 1 March 2023 gives 29; negative when bis lies before von.
std::int64_t Tage(PtDate von, PtDate bis) {
    const auto tag = [](PtDate datum) {
        return std::chrono::sys_days(std::chrono::year(datum.m_sJahr) / datum.m_bMonat / datum.m_bTag);
    };
    return (tag(bis) - tag(von)).count();
}

} // namespace

std::shared_ptr<const Stammdaten> TFibuProject::Stamm() const {
    const auto stamm = Rechnungswesen::Current().GetStammdaten(GetMandant()->GetMandantNr());
    // The empty substitute spares every caller a null check.
    return stamm ? stamm : std::make_shared<Stammdaten>();
}

// Nothing is selected or stored; the answer only tells whether such a year exists.
Status TFibuProject::SetWJ(PtDate beginn) const {
    return FindBeginn(*Stamm(), beginn) ? Status::Done : Status::NotFound;
}

Status TFibuProject::GetWJ(std::int32_t position, PtDate& beginn, PtDate& ende) const {
    const auto stamm = Stamm();
    // Positions count from 0, so a caller can walk the years until EndOfSet; beginn and ende then
    // keep their old values.
    if (position < 0 || position >= static_cast<std::int32_t>(stamm->jahre.size())) return Status::EndOfSet;
    const Rechnungswesen::Jahr& jahr = stamm->jahre[static_cast<std::size_t>(position)];
    beginn = jahr.beginn;
    ende = jahr.ende;
    return Status::Done;
}

Status TFibuProject::FindWJ(PtDate datum, std::int32_t& position) const {
    position = Stamm()->FindJahr(datum);
    return position < 0 ? Status::NotFound : Status::Done;
}

Status TFibuProject::GetCurrentWJ(std::int32_t& position) const {
    if (FindWJ(PtDate::Today(), position).Ok()) return Status::Done;
    // With three years and none containing today this gives 2; without years it gives -1 and
    // NotFound.
    position = static_cast<std::int32_t>(Stamm()->jahre.size()) - 1;
    return position < 0 ? Status::NotFound : Status::Done;
}

Status TFibuProject::GetKonto(const KontoNummer& konto, PtString& name) const {
    name = {};
    const auto stamm = Stamm();
    // Accounts are keyed with kind 2, the same key that FibuWerte::Fill builds.
    const auto found = stamm->namen.find({2, konto});
    if (found == stamm->namen.end()) return Status::NotFound;
    name = found->second;
    return Status::Done;
}

PtString TFibuProject::GetFormel(const TIdentifikation& kennzahl) const {
    const auto stamm = Stamm();
    const auto found = stamm->formeln.find(kennzahl);
    return found == stamm->formeln.end() ? PtString() : found->second;
}

Rechnungswesen::Grenzen TFibuProject::GetGrenzen(const TIdentifikation& kennzahl) const {
    const auto stamm = Stamm();
    const auto found = stamm->grenzen.find(kennzahl);
    return found == stamm->grenzen.end() ? Rechnungswesen::Grenzen() : found->second;
}

std::int32_t TFibuProject::CountOffeneStapel(PtDate beginn, std::int32_t vonPeriode,
                                             std::int32_t bisPeriode) const {
    const auto stamm = Stamm();
    const Rechnungswesen::Jahr* jahr = FindBeginn(*stamm, beginn);
    if (!jahr) return 0;
    // The list has one period number per batch: with 3, 3, 5 and a range of 3 to 4 the result is
    // 2.
    return static_cast<std::int32_t>(
        std::count_if(jahr->offeneStapel.begin(), jahr->offeneStapel.end(),
                      [&](std::int32_t periode) { return periode >= vonPeriode && periode <= bisPeriode; }));
}

Status TFibuProject::GetZahlungsstatistik(const ZahlungsFrage& frage, std::vector<ZahlungsZeile>& out) const {
    out.clear();
    if (frage.perioden < 0) return Status::Failed;
    const auto stamm = Stamm();
    std::map<KontoNummer, ZahlungsZeile> zeilen;
    for (const Rechnungswesen::Posten& posten : stamm->posten) {
        // The sign separates the two sides: positive items are receivables, the rest payables.
        const bool isForderung = posten.betrag > 0;
        if (isForderung != frage.forderungen || posten.rechnung < frage.von || posten.rechnung > frage.bis)
            continue;
        // Column 0 is for payment at once and the last for anything later, so 3 periods need 5
        // columns.
        const std::size_t spalten = static_cast<std::size_t>(frage.perioden) + 2;
        // The row is made before payment is checked, so an account with nothing but unpaid
        // invoices still appears.
        ZahlungsZeile& zeile =
            zeilen.try_emplace(posten.konto, ZahlungsZeile{posten.konto, std::vector<double>(spalten), 0})
                .first->second;
        const double betrag = std::abs(posten.betrag);
        // The state at the end of the range counts: an invoice paid after frage.bis is still open.
        if (posten.zahlung.IsEmpty() || posten.zahlung > frage.bis) {
            zeile.offen += betrag;
            continue;
        }
        // Rounds up to periods begun: 0 days give 0, 1 to 30 give 1, 31 give 2. Early payments are
        // raised to 0 days, since a negative period would turn into a huge index and land in the
        // last column.
        const std::int64_t periode =
            (std::max<std::int64_t>(Tage(posten.rechnung, posten.zahlung), 0) + 29) / 30;
        // With 3 periods, 200 days give period 7, which is capped to column 4.
        zeile.betraege[std::min(static_cast<std::size_t>(periode), spalten - 1)] += betrag;
    }
    for (auto& [konto, zeile] : zeilen) out.push_back(std::move(zeile));
    return Status::Done;
}

Status TFibuProject::GetBelegDokument(PtDate datum, const VxGUID& stapel, std::uint32_t nummer,
                                      const Path& ziel) const {
    // The voucher key joins batch and number; the other overload joins the posting's file and id
    // instead.
    const PtString beleg = stapel.Text() + "-" + nummer;
    return Rechnungswesen::Current().GetOriginal(GetMandant()->GetMandantNr(), datum, beleg, ziel);
}

Status TFibuProject::GetBelegDokument(PtDate datum, const PtObject& buchung, const Path& ziel) const {
    const PtObjectId id = buchung.Id();
    const PtString beleg = PtString(id.File()) + "-" + id.id;
    return Rechnungswesen::Current().GetOriginal(GetMandant()->GetMandantNr(), datum, beleg, ziel);
}

} // namespace zerna
