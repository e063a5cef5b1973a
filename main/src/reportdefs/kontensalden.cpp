#include "reportdefs/kontensalden.h"

#include "costcentres/kostenstelle.h"
#include "fwcore/datainterface.h"
#include "postings/eingabepuffer.h"
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "values/wertecontent.h"

#include <algorithm>

namespace {

// Of the lines: for accounts the origin and eight digits follow the first one.
constexpr std::uint32_t konten = 1'000'000'000, zusammenfassung = 2'000'000'000, uebrige = 2'000'000'001;
constexpr std::uint32_t jeHerkunft = 100'000'000;

std::uint32_t NummerOf(const Kontowert& wert) {
    const std::uint32_t konto = KontoNummer(wert.konto).ToUInt32();
    if (konto >= jeHerkunft || wert.konto >= jeHerkunft) return zusammenfassung;
    if (wert.herkunft > 9) return uebrige;
    return konten + static_cast<std::uint32_t>(wert.herkunft) * jeHerkunft + konto;
}

} // namespace

PtString Kontensalden::MakeBezeichnung(const Kontowert& wert) const {
    if (NummerOf(wert) == zusammenfassung)
        return m_kreis.GetProject()->GetTranslation("Zusammenfassung", m_sprache);
    const KontoNummer konto = wert.konto;
    switch (wert.herkunft) {
    case KeineHerkunft:
    case Kostenrechnung:
        return "Kostbuchungen";
    case Lohn:
        return konto.Text() + " Lohnart";
    case Fibu:
        break;
    default:
        return {};
    }
    Ref<TKostWJ> wj;
    (void)m_kreis.GetKostWJAt(m_calc.GetDatum(), wj.Out());
    TDataInterface* const fibu = wj ? wj->GetWerteContent()->Fibu() : nullptr;
    PtString name = "Fibu-Konto";
    if (fibu) (void)fibu->GetTextValue({2, konto}, name, TDataInterface::TextSpaltenDefinition::Bezeichnung);
    return (konto.Text() + " " + name).Trim();
}

// Averages and the rest of a year have no sum, and a year that goes on as planned is more than was posted.
bool Kontensalden::IstSumme(const TKostSpaltenCalc::Spalte& spalte) const {
    const TKostSpaltenSchema::Operand& op = spalte.spalte.op[0];
    if (spalte.spalte.art != ArtWert || !spalte.frage[0].werte ||
        !m_calc.EqualsIPS(spalte.spalte, Wertart::Ist))
        return false;
    switch (op.zeitraum) {
    case ZeitMittelwert:
    case ZeitRestjahr:
        return false;
    case ZeitGesamt:
        return !m_kreis.GetProject()->IsCompact();
    case ZeitJahr:
        return op.Grundart() == Wertart::Ist || spalte.frage[0].werte->GetPrognoseMonat() == -1;
    default:
        return true;
    }
}

std::vector<std::uint32_t> Kontensalden::Stellen(const Zelladresse& zelle) const {
    const TKostSpaltenCalc::Frage& frage = zelle.spalte->frage[0];
    Ref<TKostStelle> stelle;
    const bool bereich =
        m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(zelle.kst)).Ok() && stelle->IsBereich();
    return bereich ? stelle->GetUnterKStListNr(m_kreis, frage.von, frage.bis) : std::vector{zelle.kst};
}

void Kontensalden::Add(Jahreswerte& summen, std::uint32_t kst, std::uint32_t zeile, TKostWJ& wj,
                       bool alsVortrag) {
    const auto [stelle, neu] = m_gelesen.try_emplace({kst, wj.GetNummer()});
    if (neu) stelle->second = wj.GetWerteContent()->GetKontowerte(kst);
    for (const Kontowert& wert : std::ranges::equal_range(stelle->second, zeile, {}, &Kontowert::zeile)) {
        const std::uint32_t nummer = NummerOf(wert);
        PtString& name = m_namen[nummer];
        if (name.IsEmpty()) name = MakeBezeichnung(wert);
        auto& summe = summen[nummer];
        if (!summe) summe = std::make_shared<TKostElementWerte::Block>();
        const std::int32_t periode = alsVortrag ? std::int32_t{TKostElementWerte::Vortrag} : wert.monat;
        for (std::size_t i = 0; i < wert.werte.size(); ++i)
            (*summe)[i][static_cast<std::size_t>(periode)] += wert.werte[i];
    }
}

Kontensalden::Jahreswerte Kontensalden::Read(const Zelladresse& zelle) {
    const TKostSpaltenCalc::Frage& frage = zelle.spalte->frage[0];
    Jahreswerte summen;
    for (const std::uint32_t kst : Stellen(zelle)) {
        Add(summen, kst, zelle.zeile, *frage.wj, false);
        Ref<TKostStelle> stelle;
        if (frage.sicht != PeriodeWert::Gesamt ||
            !m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(kst)).Ok() || !stelle->IsVortrag())
            continue;
        for (const Ref<TKostWJ>& wj : m_kreis.AlleWJ())
            if (wj->GetNummer() < frage.wj->GetNummer()) Add(summen, kst, zelle.zeile, *wj, true);
    }
    return summen;
}

std::map<std::uint32_t, Kontensalden::Saldo> Kontensalden::Of(std::span<const Zelladresse> zellen) {
    std::map<std::uint32_t, Saldo> salden;
    // Neighbouring cells mostly show months of the same year.
    const Zelladresse* letzte = nullptr;
    Jahreswerte summen;
    const auto isWieLetzte = [&](const Zelladresse& zelle) {
        const auto was = [](const Zelladresse& wo) {
            const TKostSpaltenCalc::Frage& frage = wo.spalte->frage[0];
            return std::tuple(wo.kst, wo.zeile, frage.wj.Get(), frage.sicht == PeriodeWert::Gesamt);
        };
        return letzte && was(*letzte) == was(zelle);
    };
    for (std::size_t i = 0; i < zellen.size(); ++i) {
        const Zelladresse& zelle = zellen[i];
        if (!zelle.spalte || !IstSumme(*zelle.spalte)) continue;
        if (!isWieLetzte(zelle)) summen = Read(zelle);
        letzte = &zelle;
        for (const auto& [nummer, werte] : summen) {
            Saldo& saldo = salden[nummer];
            if (saldo.werte.empty())
                saldo = {m_namen[nummer], std::vector<TKostErgebnis::Werteblock>(zellen.size())};
            saldo.werte[i] = werte;
        }
    }
    return salden;
}
