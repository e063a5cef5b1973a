/*
 * Breaks report cells down into the account lines behind them. Of walks the cells, lets IstSumme
 * leave out those that are no plain sum of posted values, and has Read collect the cost centres,
 * whose postings Add sums by period. NummerOf gives the key under which values meet in one line
 * and by which the resulting map is ordered. Values read per cost centre and year stay in
 * m_gelesen and labels in m_namen, so later cells reuse them.
 */
#include "reportdefs/kontensalden.h"

#include "costcentres/kostenstelle.h"
#include "fwcore/datainterface.h"
#include "postings/eingabepuffer.h"
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "values/wertecontent.h"

#include <algorithm>
#include <tuple>

inline namespace zerna {

namespace {

// Of the lines: for accounts the origin and eight digits follow the first one.
constexpr std::uint32_t konten = 1'000'000'000, zusammenfassung = 2'000'000'000, uebrige = 2'000'000'001;
constexpr std::uint32_t jeHerkunft = 100'000'000;
constexpr double ohneZeile = jeHerkunft; // an account that is summed up with others

// Origin 3 with 4711 from ToUInt32 gives 1,300,004,711, and even origin 9 with 99,999,999 gives
// 1,999,999,999, still below the two collective numbers, which therefore sort last. The summed-up
// check comes first, since adding ohneZeile would run into the range of the next origin.
std::uint32_t NummerOf(const Kontowert& wert) {
    if (wert.konto >= ohneZeile) return zusammenfassung;
    if (wert.herkunft > 9) return uebrige;
    return konten + static_cast<std::uint32_t>(wert.herkunft) * jeHerkunft +
           KontoNummer(wert.konto).ToUInt32();
}

// No month of the year is forecast.
bool IsVorbei(const TKostSpaltenCalc::Frage& frage) {
    // With twelve periods a forecast month of 11 still lies in the year, while 12 lies behind it.
    // The caller must have checked that werte is set.
    const std::int32_t prognose = frage.werte->GetPrognoseMonat();
    return prognose == -1 || prognose >= frage.wj->GetAnzahlPerioden();
}

// Which values are behind a cell. Neighbouring ones mostly show months of the same year.
auto HerkunftOf(const Zelladresse& zelle) {
    const TKostSpaltenCalc::Frage& frage = zelle.spalte->frage[0];
    return std::tuple(zelle.kst, zelle.zeile, frage.wj.Get(), frage.sicht == PeriodeWert::Gesamt);
}

} // namespace

// As the accounting of the report's year calls it.
PtString Kontensalden::Kontoname(const KontoNummer& konto) const {
    Ref<TKostWJ> wj;
    (void)m_kreis.GetKostWJAt(m_calc.GetDatum(), wj.Out());
    // Without a year at the report's date, or without its accounting, the general name stays. wj
    // has to be held while fibu is in use, since that is a plain pointer obtained through it.
    TDataInterface* const fibu = wj ? wj->GetWerteContent()->Fibu() : nullptr;
    PtString name = "Fibu-Konto";
    if (fibu) (void)fibu->GetTextValue({2, konto}, name, TDataInterface::TextSpaltenDefinition::Bezeichnung);
    return name;
}

const PtString& Kontensalden::BezeichnungOf(const Kontowert& wert) {
    const std::uint32_t nummer = NummerOf(wert);
    // The origin belongs to the key because all origins above 9 share one number and would
    // otherwise get the label of whichever came first. An origin that no branch below names keeps
    // an empty label.
    const auto [eintrag, neu] = m_namen.try_emplace({nummer, wert.herkunft});
    PtString& name = eintrag->second;
    const KontoNummer konto = wert.konto;
    if (!neu) return name;
    if (nummer == zusammenfassung)
        name = m_kreis.GetProject()->GetTranslation("Zusammenfassung", m_sprache);
    else if (IsSelbstErfasst(wert.herkunft))
        name = "Kostbuchungen";
    else if (wert.herkunft == Lohn)
        name = konto.Text() + " Lohnart";
    else if (wert.herkunft == Fibu)
        name = (konto.Text() + " " + Kontoname(konto)).Trim();
    return name;
}

// Averages and the rest of a year have no sum, and a year that goes on as planned is more than was posted.
bool Kontensalden::IstSumme(const TKostSpaltenCalc::Spalte& spalte) const {
    const TKostSpaltenSchema::Operand& op = spalte.spalte.op[0];
    // The check for werte has to stand before the switch, as IsVorbei dereferences it.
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
        return op.Grundart() == Wertart::Ist || IsVorbei(spalte.frage[0]);
    default:
        return true;
    }
}

// As the value engine adds them up.
std::vector<std::uint32_t> Kontensalden::Stellen(const Zelladresse& zelle) const {
    const TKostSpaltenCalc::Frage& frage = zelle.spalte->frage[0];
    Ref<TKostStelle> stelle;
    (void)m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(zelle.kst));
    // A number that is not found or is no area stands for itself. Only an area that chooses its
    // cost centres by date needs the cell's from and to.
    if (!stelle || !stelle->IsBereich()) return {zelle.kst};
    return stelle->WaehltPerDatum(m_kreis) ? stelle->GetUnterKStListNr(m_kreis, frage.von, frage.bis)
                                           : stelle->GetUnterKStListNr(m_kreis);
}

// Who sees an area may not see each of its cost centres: their accounts have no line of their own then.
std::vector<Kontowert> Kontensalden::Read(std::uint32_t kst, TKostWJ& wj) const {
    std::vector<Kontowert> werte = wj.GetWerteContent()->GetKontowerte(kst);
    const PtBase* const base = m_kreis.GetMandantBase();
    Ref<TKostStelle> stelle;
    // Only the account is overwritten, so the amounts still count and NummerOf moves them to the
    // summary line. The line numbers stay untouched, which keeps the order that Add searches by.
    if (base && m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(kst)).Ok() &&
        !DarfSehen(*base, *stelle))
        for (Kontowert& wert : werte) wert.konto = ohneZeile;
    return werte;
}

// With alsVortrag all months of the year land in the carry-forward period, so an earlier year
// shows as one opening amount and does not mix with the months of the current one.
void Kontensalden::Add(Jahreswerte& summen, std::uint32_t kst, std::uint32_t zeile, TKostWJ& wj,
                       bool alsVortrag) {
    // The cost centre fills the upper 32 bits and the year the lower ones, so no two pairs share a
    // key. A cost centre without values is remembered as well.
    const auto [stelle, neu] =
        m_gelesen.try_emplace(std::uint64_t{kst} << 32 | static_cast<std::uint32_t>(wj.GetNummer()));
    if (neu) stelle->second = Read(kst, wj);
    // This is a binary search, so the values must be ordered by zeile.
    for (const Kontowert& wert : std::ranges::equal_range(stelle->second, zeile, {}, &Kontowert::zeile)) {
        auto& [bezeichnung, summe] = summen[NummerOf(wert)];
        if (bezeichnung.IsEmpty()) bezeichnung = BezeichnungOf(wert);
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
        // Earlier years count only in the view over all years, and each cost centre of an area
        // decides for itself whether it carries forward.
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
    const Zelladresse* letzte = nullptr;
    Jahreswerte summen;
    for (std::size_t i = 0; i < zellen.size(); ++i) {
        const Zelladresse& zelle = zellen[i];
        if (!zelle.spalte || !IstSumme(*zelle.spalte)) continue;
        if (!letzte || HerkunftOf(*letzte) != HerkunftOf(zelle)) summen = Read(zelle);
        letzte = &zelle;
        for (const auto& [nummer, summe] : summen) {
            Saldo& saldo = salden[nummer];
            if (saldo.bezeichnung.IsEmpty()) saldo.bezeichnung = summe.bezeichnung;
            // Sized for all cells, including skipped ones, so that i matches the caller's span. A
            // cell without this account keeps an empty entry.
            saldo.werte.resize(zellen.size());
            saldo.werte[i] = summe.werte;
        }
    }
    return salden;
}

} // namespace zerna
