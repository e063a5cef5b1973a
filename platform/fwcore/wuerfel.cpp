/*
 * Loads areas, each a client with the fiscal year around a date, and hands out interfaces to their
 * figures. LoadBereich takes the year from the financial accounting if that has values for it,
 * else from the cost accounting, and returns a number counted from 1. The other methods find the
 * area by this number through Find. MakeInterface chooses the source by name, and each interface
 * points back to its cube until the destructor clears that pointer.
 */
#include "fwcore/wuerfel.h"

#include "fwcore/fibuwerte.h"
#include "fwcore/periode.h"
#include "fwcore/qzmanager.h"
#include "fwcore/tkostproject.h"
#include "fwcore/waehrung.h"

#include <algorithm>

inline namespace zerna {

namespace {

Status GetKost(std::uint32_t nummer, Ref<TKostProject>& out) {
    QZManager* const manager = GetCurrentQZManager();
    Ref<TMandant> mandant;
    // A missing manager and a client that cannot be had both end as NotFound.
    if (!manager || !manager->GetMandant(nummer, mandant.Out()).Ok()) return Status::NotFound;
    return mandant->GetProject(18, out.Out());
}

// The fiscal years of the cost accounting, in its currency.
std::vector<Rechnungswesen::Jahr> Kostjahre(std::uint32_t mandant) {
    std::vector<Rechnungswesen::Jahr> jahre;
    Ref<TKostProject> kost;
    if (!GetKost(mandant, kost).Ok()) return jahre;
    Ref<TWaehrung> waehrung;
    (void)kost->GetWaehrung(waehrung.Out());
    Rechnungswesen::Jahr jahr;
    jahr.waehrung = waehrung ? waehrung->GetHauswaehrung() : Key();
    std::int32_t zustand = 0;
    // The count of years found so far is also the position of the next one. The first position
    // that fails ends the list; each entry copies the currency set above.
    while (kost->GetWJ(static_cast<std::int32_t>(jahre.size()), jahr.beginn, jahr.ende, zustand).Ok())
        jahre.push_back(jahr);
    return jahre;
}

} // namespace

TWuerfel::~TWuerfel() {
    // Others may hold an interface longer.
    for (TDataInterface* const source : m_interfaces) source->wuerfel = nullptr;
}

// Areas of one client with the same circles share one FibuWerte, whatever their year. LoadBereich
// relies on this when it compares the pointers to recognise an area.
std::shared_ptr<FibuWerte> TWuerfel::OpenWerte(std::uint32_t mandant, std::uint32_t kreise) const {
    for (const Bereich& bereich : m_bereiche) {
        if (bereich.werte && bereich.mandant == mandant && bereich.werte->Kreise() == kreise)
            return bereich.werte;
    }
    return FibuWerte::Open(mandant, kreise);
}

std::uint32_t TWuerfel::LoadBereich(std::uint32_t mandant, PtDate datum, std::uint32_t kreise) {
    const QZManager* const manager = GetCurrentQZManager();
    if (const TMandant* const open = manager ? manager->FindOpen(mandant) : nullptr)
        (void)open->RefreshLoaded();
    Bereich neu{mandant, OpenWerte(mandant, kreise), {}, -1, datum};
    // Besides answering whether a year contains the date, it sets the years and the position in
    // neu. A second call with other years overwrites both.
    const auto finde = [&](const Jahre& jahre) {
        const auto found =
            std::ranges::find_if(jahre, [&](const auto& jahr) { return jahr.Enthaelt(datum); });
        neu.jahr = found == jahre.end() ? -1 : static_cast<std::int32_t>(found - jahre.begin());
        neu.jahre = jahre;
        return neu.jahr >= 0;
    };
    // The order counts: HasWerte needs the position that finde has just set.
    if (!neu.werte || !finde(neu.werte->Stamm().jahre) || !neu.werte->HasWerte(neu.jahr)) {
        // Null marks an area that rests on the cost accounting alone; MakeInterface then refuses
        // the names of the financial accounting.
        neu.werte = nullptr;
        if (!finde(Kostjahre(mandant))) return 0;
    }
    // By its begin: its position changes when years before it come or go.
    const auto beginn = [](const Bereich& bereich) {
        return bereich.jahre[static_cast<std::size_t>(bereich.jahr)].beginn;
    };
    const auto known = std::ranges::find_if(m_bereiche, [&](const Bereich& bereich) {
        return bereich.mandant == mandant && bereich.werte == neu.werte && beginn(bereich) == beginn(neu);
    });
    // Worked out before push_back, which may make the iterator invalid. For a new area `known` is
    // the end, so with two areas present it gets 3, its number once appended. A known area is
    // replaced in its place and keeps its number.
    m_zuletzt = static_cast<std::uint32_t>(known - m_bereiche.begin()) + 1;
    if (known == m_bereiche.end())
        m_bereiche.push_back(std::move(neu));
    else
        *known = std::move(neu);
    return m_zuletzt;
}

// 0, which LoadBereich returns for a failure, is never an area. The pointer lasts only until
// LoadBereich next changes the list.
const TWuerfel::Bereich* TWuerfel::Find(std::uint32_t bereich) const {
    return bereich >= 1 && bereich <= m_bereiche.size() ? &m_bereiche[bereich - 1] : nullptr;
}

Status TWuerfel::GetDataInterface(std::uint32_t bereich, const PtString& name, TDataInterface*& out) {
    out = nullptr;
    const Bereich* const loaded = Find(bereich);
    if (!loaded) return Status::NotFound;
    Ref<TDataInterface> made;
    if (const Status status = MakeInterface(*loaded, name, made); !status.Ok()) return status;
    made->wuerfel = this;
    made->bereich = bereich;
    // The set holds plain pointers and keeps no interface alive; the reference goes to the caller
    // through Release.
    m_interfaces.insert(made.Get());
    out = made.Release();
    return Status::Done;
}

Status TWuerfel::MakeInterface(const Bereich& bereich, const PtString& name, Ref<TDataInterface>& out) const {
    if (name == "Finanzbuchhaltung" || name == "Bilanz" || name == "Kennzahlen") {
        if (!bereich.werte) return Status::NotFound;
        out = MakeRef<FibuInterface>(name, bereich.werte, bereich.jahr);
        return Status::Done;
    }
    // Any name but these two gives 0 and ends as NotFound.
    const std::int32_t kreis = name == "Kost 1" ? 39 : name == "Kost 2" ? 40 : 0;
    Ref<TKostProject> kost;
    if (!kreis || !GetKost(bereich.mandant, kost).Ok()) return Status::NotFound;
    PtDate datum = bereich.datum;
    const Status asked = kost->GetDataInterface(datum, {0, 0, kreis}, out.OutObject());
    // Success without an interface becomes NotFound, because GetDataInterface uses the interface
    // after any Ok.
    return asked.Ok() && !out ? Status(Status::NotFound) : asked;
}

Status TWuerfel::GetNextWj(std::uint32_t bereich, PtDate& von, PtDate& bis, std::int32_t schritte) const {
    const Bereich* loaded = Find(bereich);
    if (!loaded) return Status::NotFound;
    // Counted from the area's own year: 0 is that year, -1 the one before. Beyond either end the
    // result is EndOfSet, and von and bis stay untouched.
    const std::int32_t position = loaded->jahr + schritte;
    if (position < 0 || position >= std::ssize(loaded->jahre)) return Status::EndOfSet;
    const Rechnungswesen::Jahr& jahr = loaded->jahre[static_cast<std::size_t>(position)];
    von = jahr.beginn;
    bis = jahr.ende;
    return Status::Done;
}

Key TWuerfel::GetBereichsWaehrung(std::uint32_t bereich) const {
    const Bereich* loaded = Find(bereich);
    // The position needs no check, as LoadBereich only keeps areas whose year was found.
    return loaded ? loaded->jahre[static_cast<std::size_t>(loaded->jahr)].waehrung : Key();
}

PtDate TWuerfel::GetBereichsDatum(std::uint32_t bereich) const {
    const Bereich* loaded = Find(bereich);
    return loaded ? loaded->datum : PtDate(0);
}

WerteDefinition TWuerfel::GetDefaultDefinition(std::uint32_t bereich) const {
    PtDate beginn(0), ende(0);
    TPeriode periode;
    if (GetBereichsWj(bereich, beginn, ende).Ok()) periode.SetPeriode(GetBereichsDatum(bereich), beginn);
    // Sets the modes and kinds explicitly, since the defaults of a WerteDefinition mean "not set":
    // wertArt 0 asks for actual values, while 5 would leave it open.
    WerteDefinition definition;
    definition.periodenModus = 0;
    definition.betragsArt = 1;
    definition.wertArt = 0;
    definition.unterModus = 0;
    // Day 0 makes the month a period of the fiscal year; day 1 would turn it into an offset. If
    // the fiscal year cannot be had, the number is that of an untouched TPeriode.
    definition.periode = {0, periode.Nummer(), 0};
    return definition;
}

} // namespace zerna
