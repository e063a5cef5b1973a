/*
 * Arranges a client's postings and value series by cell, value kind and period, and answers the
 * data cube from that. FibuWerte::Open takes the master data; Load fetches a year on first use and
 * has Fill build its tables, which Wert and Buchungen then read. FibuInterface shares one
 * FibuWerte and translates a cube definition into a year's position and a period. Loading a year
 * also adds its unnamed cells to the names, so listings and the check in GetWert know such cells
 * only after that year was loaded.
 */
#include "fwcore/fibuwerte.h"

#include "fwcore/abstractbeleg.h"
#include "fwcore/monatjahr.h"
#include "fwcore/periode.h"
#include "fwcore/wuerfel.h"

#include <algorithm>

inline namespace zerna {

namespace {

// The order of the journal.
bool IsBefore(const Rechnungswesen::Buchung* a, const Rechnungswesen::Buchung* b) {
    // Looks at period and account alone, so that Buchungen can search with probes that have
    // nothing else filled in.
    return a->periode != b->periode ? a->periode < b->periode : a->konto < b->konto;
}

// Where a range ends; one without end is its beginning alone.
const TIdentifikation& EndOf(const TIdentifikation& von, const TIdentifikation& bis) {
    // Returns a reference to one of its arguments, which must outlive the use of the result.
    return bis.konto.IsNone() && bis.kennzahl == 0 ? von : bis;
}

// A posting in a voucher list.
class FibuBeleg : public TAbstractBeleg {
public:
    // The month comes from the list's request and serves as booking date. The shared pointer keeps
    // the posting's whole year in memory for as long as the voucher lives.
    FibuBeleg(std::shared_ptr<const Rechnungswesen::Buchung> buchung, PtDate monat)
        : m_buchung(std::move(buchung))
        , m_monat(monat) {}

    Status GetBuchungsDatum(PtDate& datum) override { return Tell(datum, m_monat); }
    Status GetBelegDatum(PtDate& datum) override { return Tell(datum, m_buchung->belegdatum); }
    Status GetKonto(KontoNummer& konto) override { return Tell(konto, m_buchung->konto); }
    Status GetGegenKonto(KontoNummer& konto) override {
        return m_buchung->gegenkonto.IsNone() ? Status(Status::Failed) : Tell(konto, m_buchung->gegenkonto);
    }
    Status GetNummer(PtString& nummer) override { return Tell(nummer, m_buchung->belegnummer); }
    Status GetText(PtString& text) override { return Tell(text, m_buchung->text); }
    Status GetBetrag(double& betrag) override { return Tell(betrag, m_buchung->betrag); }

private:
    template<class T> static Status Tell(T& out, const T& value) {
        out = value;
        return Status::Done;
    }

    std::shared_ptr<const Rechnungswesen::Buchung> m_buchung;
    PtDate m_monat;
};

} // namespace

std::shared_ptr<FibuWerte> FibuWerte::Open(std::uint32_t mandant, std::uint32_t kreise) {
    const auto stamm = Rechnungswesen::Current().GetStammdaten(mandant);
    if (!stamm) return nullptr;
    const auto werte = std::make_shared<FibuWerte>();
    werte->m_mandant = mandant;
    werte->m_kreise = kreise;
    werte->m_stamm = stamm;
    // A copy, because Fill adds cells to it while the master data is shared and const.
    werte->m_namen = stamm->namen;
    return werte;
}

const Rechnungswesen::Jahr* FibuWerte::JahrAt(std::int32_t position) const {
    const bool exists = position >= 0 && position < static_cast<std::int32_t>(m_stamm->jahre.size());
    // The pointer stays valid as long as this object, which holds the master data.
    return exists ? &m_stamm->jahre[static_cast<std::size_t>(position)] : nullptr;
}

const FibuWerte::Jahreswerte* FibuWerte::Load(std::int32_t position) {
    const Rechnungswesen::Jahr* jahr = JahrAt(position);
    if (!jahr) return nullptr;
    // The entry is made before reading, so a year that failed is remembered with null data and not
    // tried again. Map entries do not move, so pointers returned earlier survive the loading of
    // further years.
    const auto [place, isNew] = m_jahre.try_emplace(position);
    Jahreswerte& werte = place->second;
    if (isNew) {
        werte.daten = Rechnungswesen::Current().GetJahresdaten(m_mandant, jahr->beginn);
        if (werte.daten) Fill(werte, static_cast<std::size_t>(jahr->Monate()));
    }
    return werte.daten ? &werte : nullptr;
}

void FibuWerte::Fill(Jahreswerte& jahr, std::size_t monate) {
    for (const Rechnungswesen::Buchung& buchung : jahr.daten->buchungen) {
        // Circle 1 is the lowest bit: a mask of 5 lets circles 1 and 3 through. The value series
        // below are not filtered by it.
        if ((m_kreise >> (buchung.kreis - 1) & 1) == 0) continue;
        // Points into jahr.daten, which the same Jahreswerte holds and so keeps valid.
        jahr.journal.push_back(&buchung);
        const TIdentifikation konto{2, buchung.konto};
        m_namen.try_emplace(konto);
        // Adds up the postings of a period. A period without any stays empty, which Wert can tell
        // from a sum of 0.
        auto& bewegung = jahr.werte[{konto, AddWertart::Ist}][static_cast<std::size_t>(buchung.periode)];
        bewegung = bewegung.value_or(0) + buchung.betrag;
    }
    // Stable, so postings of the same period and account keep the order in which they were
    // delivered.
    std::stable_sort(jahr.journal.begin(), jahr.journal.end(), IsBefore);
    // Must run before the series are added: so far the table has only accounts, whose movements
    // may be summed. With 100 in month 12, -20 in 13 and 5 in 15, period 15 becomes 85. A short
    // year of 6 months starts from period 6 instead of 12.
    for (auto& [konto, perioden] : jahr.werte) {
        std::optional<double> jahresende;
        for (const std::size_t periode : {monate, std::size_t{13}, std::size_t{14}, std::size_t{15}}) {
            if (perioden[periode]) jahresende = jahresende.value_or(0) + *perioden[periode];
        }
        perioden[15] = jahresende;
    }

    // Series hold values up to a period's end, so they are set and not summed.
    for (const Rechnungswesen::Wertreihe& reihe : jahr.daten->reihen) {
        m_namen.try_emplace(reihe.zelle);
        Perioden& perioden = jahr.werte[{reihe.zelle, reihe.art}];
        for (const auto& [periode, wert] : reihe.werte) perioden[static_cast<std::size_t>(periode)] = wert;
        // Before there are closing entries the year ends with its last month.
        if (!perioden[13]) perioden[13] = perioden[monate];
        // A month 12 of 500 without a period 13 gives 500 in 13 to 15; a period 13 of 480 gives
        // 480 in all three.
        perioden[14] = perioden[15] = perioden[13];
    }
}

std::optional<double> FibuWerte::Wert(std::int32_t position, const TIdentifikation& zelle, AddWertart art,
                                      std::int32_t periode) {
    const Jahreswerte* jahr = Load(position);
    // Slot 0 of the array exists only so that periods can serve as indexes, and is never handed
    // out.
    if (!jahr || periode < 1 || periode > 15) return std::nullopt;
    const auto found = jahr->werte.find({zelle, art});
    return found == jahr->werte.end() ? std::nullopt : found->second[static_cast<std::size_t>(periode)];
}

std::vector<std::shared_ptr<const Rechnungswesen::Buchung>>
FibuWerte::Buchungen(std::int32_t position, std::int32_t periode, KontoNummer von, KontoNummer bis) {
    std::vector<std::shared_ptr<const Rechnungswesen::Buchung>> found;
    const Jahreswerte* jahr = Load(position);
    if (!jahr) return found;
    // Probes for the search, with just the period and account that IsBefore compares.
    const Rechnungswesen::Buchung first{periode, von};
    const Rechnungswesen::Buchung last{periode, bis};
    auto place = std::lower_bound(jahr->journal.begin(), jahr->journal.end(), &first, IsBefore);
    // Runs up to and including the last account; if von lies behind bis, nothing is found. Each
    // result points at one posting but shares ownership of the year's data, so it may outlive this
    // object.
    for (; place != jahr->journal.end() && !IsBefore(&last, *place); ++place)
        found.emplace_back(jahr->daten, *place);
    return found;
}

FibuInterface::FibuInterface(const PtString& quelle, std::shared_ptr<FibuWerte> werte, std::int32_t jahr)
    : TDataInterface(quelle)
    , m_werte(std::move(werte))
    , m_jahr(jahr) {
    // Reads through m_werte because the parameter has been moved from. The position must be that
    // of an existing year.
    waehrung = m_werte->JahrAt(jahr)->waehrung;
}

Status FibuInterface::GetIdentListFromTo(const TIdentifikation& von, const TIdentifikation& bis,
                                         std::vector<TIdentifikation>& out) {
    out.clear();
    const auto& namen = m_werte->Namen();
    const TIdentifikation& last = EndOf(von, bis);
    // Both ends are included, and von need not be a known cell itself.
    for (auto zelle = namen.lower_bound(von); zelle != namen.end() && !(last < zelle->first); ++zelle)
        out.push_back(zelle->first);
    return Status::Done;
}

WerteDefinition FibuInterface::Ergaenzt(const WerteDefinition& definition) const {
    // The cube's default for this area is the base on which the given definition is applied;
    // without a cube the base is blank.
    WerteDefinition frage = wuerfel ? wuerfel->GetDefaultDefinition(bereich) : WerteDefinition();
    frage.Overload(definition);
    return frage;
}

// The month that is asked for, as a year's position and a period in it.
bool FibuInterface::FindMonat(const WerteDefinition& frage, std::int32_t& jahr, std::int32_t& periode) const {
    // Without an offset the definition's month is already the period number, counted in the
    // window's own year.
    jahr = m_jahr + frage.jahrVersatz;
    periode = frage.periode.m_bMonat;
    if (!frage.IsVersatz()) return true;
    // An offset is relative to the cube's date for the area, so it cannot be resolved without a
    // cube.
    if (!wuerfel) return false;
    const PtDate monat = TMonatJahr::Verschoben(wuerfel->GetBereichsDatum(bereich).Monat(), frage.Versatz());
    // The shifted month decides the year, not m_jahr. If it is December 2023 and its year began in
    // July 2023, the period is 6. The year offset is applied afterwards and may lead outside the
    // known years, which JahrAt answers with null.
    const std::int32_t seines = m_werte->Stamm().FindJahr(monat);
    if (seines < 0) return false;
    TPeriode gefunden;
    gefunden.SetPeriode(monat, m_werte->JahrAt(seines)->beginn);
    jahr = seines + frage.jahrVersatz;
    periode = gefunden.Nummer();
    return true;
}

TPeriode FibuInterface::GetPeriode(const TIdentifikation&, const WerteDefinition& definition) {
    std::int32_t position = 0, periode = 0;
    // Resolves the month just as GetWert does, so that heading and value speak of the same period.
    if (!FindMonat(Ergaenzt(definition), position, periode)) return {};
    const Rechnungswesen::Jahr* const jahr = m_werte->JahrAt(position);
    return jahr ? TPeriode(periode, jahr->beginn, jahr->ende) : TPeriode();
}

Status FibuInterface::GetWert(const TIdentifikation& zelle, const WerteDefinition& definition, double& wert) {
    wert = 0;
    // Failed means an unknown cell, Unmoeglich a question that cannot be answered, and NichtsDa a
    // known cell without a value.
    if (!m_werte->Namen().contains(zelle)) return Status::Failed;
    const WerteDefinition frage = Ergaenzt(definition);
    // There is neither fixed nor variable, and of accounts only the movement of a month.
    const bool isMonat = frage.periodenModus != 1 && frage.periodenModus != 2;
    if (frage.betragsArt > 1 || (zelle.IsKonto() && !isMonat)) return Unmoeglich;

    std::int32_t jahr = 0, periode = 0;
    if (!FindMonat(frage, jahr, periode)) return NichtsDa;
    const auto art = static_cast<AddWertart>(frage.wertArt);
    // IstVorgabe is answered with the actual values, since postings are stored under Ist.
    const auto found =
        m_werte->Wert(jahr, zelle, art == AddWertart::IstVorgabe ? AddWertart::Ist : art, periode);
    wert = found.value_or(0);
    return found ? Status::Done : NichtsDa;
}

Status FibuInterface::GetTextValue(const TIdentifikation& zelle, PtString& text,
                                   TextSpaltenDefinition spalte) {
    text = {};
    const auto found = m_werte->Namen().find(zelle);
    if (found == m_werte->Namen().end()) return Status::NotFound;
    // Columns not listed here leave the text empty and still return Done.
    switch (spalte) {
    case TextSpaltenDefinition::Art:
    case TextSpaltenDefinition::Zeilenart:
        text = zelle.art == 1 ? "Bilanz" : zelle.art == 6 ? "Kennzahl" : "Konto";
        break;
    case TextSpaltenDefinition::Nummer:
        text = zelle.art == 6 ? PtString(zelle.kennzahl) : zelle.konto.Text();
        break;
    case TextSpaltenDefinition::Kostenstelle:
    case TextSpaltenDefinition::Bezeichnung:
        // Empty for a cell that is known only from a year's data.
        text = found->second;
        break;
    }
    return Status::Done;
}

Status FibuInterface::GetBelegDaten(const TIdentifikation& von, const TIdentifikation& bis,
                                    const WerteDefinition&, PtDate monat, TPtrList* belege) {
    // The month alone selects the year; neither m_jahr nor the definition has a say.
    const std::int32_t position = m_werte->Stamm().FindJahr(monat);
    if (!belege || position < 0 || !von.IsKonto()) return Status::Failed;
    TPeriode periode;
    periode.SetPeriode(monat, m_werte->JahrAt(position)->beginn);
    // Without an upper end only the account von is listed.
    for (auto& buchung : m_werte->Buchungen(position, periode.Nummer(), von.konto, EndOf(von, bis).konto))
        belege->AddTail(MakeRef<FibuBeleg>(std::move(buchung), monat).Release());
    return Status::Done;
}

} // namespace zerna
