#include "fwcore/wuerfel.h"

#include "fwcore/fibuwerte.h"
#include "fwcore/periode.h"
#include "fwcore/qzmanager.h"

inline namespace zerna {

TWuerfel::~TWuerfel() {
    // Others may hold an interface longer.
    for (const Bereich& bereich : m_bereiche) {
        for (const auto& [name, source] : bereich.interfaces) source->wuerfel = nullptr;
    }
}

std::shared_ptr<FibuWerte> TWuerfel::OpenWerte(std::uint32_t mandant, std::uint32_t kreise) const {
    for (const Bereich& bereich : m_bereiche) {
        if (bereich.werte->Mandant() == mandant && bereich.werte->Kreise() == kreise) return bereich.werte;
    }
    return FibuWerte::Open(mandant, kreise);
}

std::uint32_t TWuerfel::LoadBereich(std::uint32_t mandant, PtDate datum, std::uint32_t kreise) {
    const auto werte = OpenWerte(mandant, kreise);
    const std::int32_t jahr = werte ? werte->Stamm().FindJahr(datum) : -1;
    if (jahr < 0 || !werte->HasWerte(jahr)) return 0;

    TPeriode periode;
    periode.SetPeriode(datum, werte->JahrAt(jahr)->beginn);
    m_datum = datum;
    m_periode = periode.Nummer();

    std::uint32_t number = 1;
    for (const Bereich& bereich : m_bereiche) {
        if (bereich.werte == werte && bereich.jahr == jahr) return number;
        ++number;
    }
    m_bereiche.push_back({werte, jahr, {}});
    return number;
}

const TWuerfel::Bereich* TWuerfel::Find(std::uint32_t bereich) const {
    return bereich >= 1 && bereich <= m_bereiche.size() ? &m_bereiche[bereich - 1] : nullptr;
}

Status TWuerfel::GetDataInterface(std::uint32_t bereich, const PtString& name, TDataInterface*& out) {
    out = nullptr;
    if (!Find(bereich)) return Status::NotFound;
    Bereich& loaded = m_bereiche[bereich - 1];
    auto known = loaded.interfaces.find(name);
    if (known == loaded.interfaces.end()) {
        Ref<TDataInterface> made;
        if (const Status status = MakeInterface(loaded, name, made); !status.Ok()) return status;
        made->wuerfel = this;
        made->bereich = bereich;
        known = loaded.interfaces.emplace(name, made).first;
    }
    out = Ref(known->second).Release();
    return Status::Done;
}

Status TWuerfel::MakeInterface(const Bereich& bereich, const PtString& name, Ref<TDataInterface>& out) const {
    if (name == "Finanzbuchhaltung" || name == "Bilanz" || name == "Kennzahlen") {
        out = MakeRef<FibuInterface>(name, bereich.werte, bereich.jahr);
        return Status::Done;
    }
    const std::int32_t kreis = name == "Kost 1" ? 39 : name == "Kost 2" ? 40 : 0;
    QZManager* manager = GetCurrentQZManager();
    if (!kreis || !manager) return Status::NotFound;
    Ref<TMandant> mandant;
    Ref<TProject> kost;
    if (!manager->GetMandant(bereich.werte->Mandant(), mandant.Out()).Ok()) return Status::NotFound;
    if (!mandant->GetProject(18, kost.Out()).Ok()) return Status::NotFound;
    PtDate datum = m_datum;
    const Status asked = kost->GetDataInterface(datum, {0, 0, kreis}, out.OutObject());
    return asked.Ok() && !out ? Status(Status::NotFound) : asked;
}

Status TWuerfel::GetNextWj(std::uint32_t bereich, PtDate& von, PtDate& bis, std::int32_t schritte) const {
    const Bereich* loaded = Find(bereich);
    if (!loaded) return Status::NotFound;
    const Rechnungswesen::Jahr* jahr = loaded->werte->JahrAt(loaded->jahr + schritte);
    if (!jahr) return Status::EndOfSet;
    von = jahr->beginn;
    bis = jahr->ende;
    return Status::Done;
}

Key TWuerfel::GetBereichsWaehrung(std::uint32_t bereich) const {
    const Bereich* loaded = Find(bereich);
    return loaded ? loaded->werte->JahrAt(loaded->jahr)->waehrung : Key();
}

WerteDefinition TWuerfel::GetDefaultDefinition() const {
    WerteDefinition definition;
    definition.periodenModus = 0;
    definition.betragsArt = 1;
    definition.wertArt = 0;
    definition.unterModus = 0;
    definition.periode = {0, m_periode, 0};
    return definition;
}

} // namespace zerna
