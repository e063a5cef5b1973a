#include "planning/artikelplan.h"

#include "planinfo.h"
#include "planning/planzeile.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "rows/kostart.h"
#include "utilbox/rounding.h"

#include <algorithm>
#include <numeric>

namespace {

constexpr std::uint32_t nurBetrag = 0x1, mengenGelten = 0x8; // of the flags of a product, and of the plan

} // namespace

// --- a product

template<class F> double TKostDetailProdukt::Summe(std::int32_t monat, F wert) const {
    if (monat >= 0 && monat < Jahr) return wert(static_cast<std::size_t>(monat));
    double summe = 0;
    for (std::size_t each = 0; monat == Jahr && each < m_monate; ++each) summe += wert(each);
    return GerundetAuf(summe, 8);
}

double TKostDetailProdukt::GetMenge(std::int32_t monat) const {
    return Summe(monat, [&](std::size_t each) { return m_mengen[each]; });
}
double TKostDetailProdukt::GetUmsatz(std::int32_t monat) const {
    return Summe(monat, [&](std::size_t each) { return GerundetAuf(m_mengen[each] * m_preise[each], 8); });
}
double TKostDetailProdukt::GetWEeff(std::int32_t monat) const {
    return Summe(monat, [&](std::size_t each) {
        return m_mengen[each] * m_preise[each] * m_wareneinsatz[each] / 100;
    });
}
double TKostDetailProdukt::GetPreis(std::int32_t monat) const {
    if (monat != Jahr) return Summe(monat, [&](std::size_t each) { return m_preise[each]; });
    const double menge = GetMenge(Jahr);
    return IsNull(menge) ? 0 : GetUmsatz(Jahr) / menge;
}
double TKostDetailProdukt::GetWE(std::int32_t monat) const {
    if (monat != Jahr) return Summe(monat, [&](std::size_t each) { return m_wareneinsatz[each]; });
    const double umsatz = GetUmsatz(Jahr);
    return IsNull(umsatz) ? 0 : GetWEeff(Jahr) / umsatz * 100;
}

std::vector<double> TKostDetailProdukt::Verteile(double wert, const Reihe& bisher, double einheit) const {
    std::vector<double> anteile(bisher.begin(), bisher.begin() + static_cast<std::ptrdiff_t>(m_monate));
    if (IsNull(std::accumulate(anteile.begin(), anteile.end(), 0.0))) std::ranges::fill(anteile, 1);
    return Verteilt(wert, anteile, einheit);
}

void TKostDetailProdukt::SetMenge(std::int32_t monat, double menge) {
    if (monat == Jahr)
        std::ranges::copy(Verteile(menge, m_mengen, 1), m_mengen.begin());
    else
        Setze(m_mengen, monat, menge);
}

void TKostDetailProdukt::SetUmsatz(std::int32_t monat, double umsatz) {
    if (monat == Jahr) {
        Reihe bisher{};
        for (std::size_t each = 0; each < m_monate; ++each) bisher[each] = m_mengen[each] * m_preise[each];
        const std::vector<double> betraege = Verteile(umsatz, bisher, 0.01);
        for (std::size_t each = 0; each < m_monate; ++each) SetzeBetrag(each, betraege[each]);
    } else if (monat >= 0 && monat < Jahr) {
        const auto each = static_cast<std::size_t>(monat);
        const bool hatPreis = !m_ohneMenge && !IsNull(m_preise[each]);
        const double menge = hatPreis ? Runde0NK(umsatz / m_preise[each]) : 0;
        if (hatPreis && (menge != 0 || IsNull(umsatz)))
            m_mengen[each] = menge;
        else
            SetzeBetrag(each, umsatz);
    }
}

// To the cent: the quantity stays as near as whole units allow, and the price follows. A product without any
// quantity is planned as an amount.
void TKostDetailProdukt::SetzeBetrag(std::size_t monat, double umsatz) {
    m_ohneMenge = m_ohneMenge || std::ranges::all_of(m_mengen, IsNull);
    double& menge = m_mengen[monat];
    if (!IsNull(m_preise[monat]) && !m_ohneMenge) menge = Runde0NK(umsatz / m_preise[monat]);
    if (m_ohneMenge || IsNull(menge)) menge = 1;
    m_preise[monat] = umsatz / menge;
}

void TKostDetailProdukt::GetValues(const Detailwerte& werte) {
    m_mengen = werte.reihen[0];
    m_preise = werte.reihen[1];
    m_wareneinsatz = werte.reihen[2];
    m_ohneMenge = werte.Hat(nurBetrag);
}

// A short year has nothing behind its last month.
void TKostDetailProdukt::PutValues(Detailwerte& werte) const {
    werte.reihen = {m_mengen, m_preise, m_wareneinsatz};
    for (Reihe& reihe : werte.reihen)
        std::fill(reihe.begin() + static_cast<std::ptrdiff_t>(m_monate), reihe.end(), 0.0);
    werte.Setze(nurBetrag, m_ohneMenge);
}

// --- the plan of products

double Vorjahresaenderung::Auf(double wert) const {
    constexpr std::array einheiten{0.01, 1.0, 10.0, 100.0, 1000.0};
    const double neu = wert + wert * prozent / 100;
    const bool hatEinheit = rundung > 0 && rundung < std::ssize(einheiten);
    const double gerundet =
        GerundetAufEinheit(neu, hatEinheit ? einheiten[static_cast<std::size_t>(rundung)] : 0.01);
    return IsNull(gerundet) ? neu : gerundet;
}

Ref<TKostDetailItem> TKostDetailArtikelplan::Create() {
    return MakeRef<TKostDetailProdukt>(static_cast<std::size_t>(GetWJ().GetAnzahlPerioden()));
}

TKostDetailPlan::Monatswerte TKostDetailArtikelplan::GetWerte(std::int32_t art, const TKostWJ&) {
    Monatswerte summen{};
    for (const Ref<TKostDetailProdukt>& produkt : Alle<TKostDetailProdukt>())
        for (std::size_t monat = 0; monat < summen.size(); ++monat) {
            const auto each = static_cast<std::int32_t>(monat);
            summen[monat] += art == Wareneinsatz ? produkt->GetWEeff(each) : produkt->GetUmsatz(each);
        }
    return summen;
}

Status TKostDetailArtikelplan::CreateDummy(std::uint32_t nummer, const PtString& name,
                                           const Monatswerte& werte) {
    const auto produkt = CreateAbstract(nummer).As<TKostDetailProdukt>();
    if (!produkt) return Status::Failed;
    produkt->SetBezeichnung(name);
    for (std::int32_t monat = 0; monat < TKostDetailProdukt::Jahr; ++monat)
        if (const double wert = werte[static_cast<std::size_t>(monat)]; !IsNull(wert))
            produkt->SetUmsatz(monat, wert);
    return Status::Done;
}

void TKostDetailArtikelplan::CopyFromVorjahr(const TKostDetailArtikelplan& vorjahr,
                                             const Vorjahresaenderung& mengen,
                                             const Vorjahresaenderung& preise, bool mitKommentaren) {
    for (const Ref<TKostDetailProdukt>& altes : vorjahr.Alle<TKostDetailProdukt>()) {
        Ref<TKostDetailProdukt> neues =
            Ref<TKostDetailItem>::Hold(Get(altes->GetNummer())).As<TKostDetailProdukt>();
        if (!neues) neues = CreateAbstract(altes->GetNummer()).As<TKostDetailProdukt>();
        neues->SetBezeichnung(altes->GetBezeichnung());
        if (mitKommentaren) neues->SetKommentar(altes->GetKommentar());
        for (std::int32_t monat = 0; monat < GetWJ().GetAnzahlPerioden(); ++monat) {
            neues->SetMenge(monat, mengen.Auf(altes->GetMenge(monat)));
            neues->SetPreis(monat, preise.Auf(altes->GetPreis(monat)));
            neues->SetWE(monat, altes->GetWE(monat));
        }
    }
}

// --- files

std::vector<std::vector<PtString>> TKostDetailArtikelplan::Dateizeilen() {
    std::vector<std::vector<PtString>> zeilen;
    for (const Ref<TKostDetailProdukt>& produkt : Alle<TKostDetailProdukt>()) {
        std::vector<PtString>& felder = zeilen.emplace_back();
        felder = {produkt->GetNummer(), produkt->GetBezeichnung(), produkt->GetNoQuantity() ? "1" : "0"};
        const auto schreibe = [&](double (TKostDetailProdukt::*wert)(std::int32_t) const) {
            for (std::int32_t monat = 0; monat < TKostDetailProdukt::Jahr; ++monat)
                felder.push_back(Planzeile::AlsBetrag((produkt.Get()->*wert)(monat)));
        };
        schreibe(&TKostDetailProdukt::GetMenge);
        schreibe(&TKostDetailProdukt::GetUmsatz);
        if (GetArt() == Detailplanart::Umsatz) schreibe(&TKostDetailProdukt::GetWE);
        felder.push_back(produkt->GetKommentar());
    }
    return zeilen;
}

Status TKostDetailArtikelplan::LiesZeile(const Planzeile& zeile) {
    const auto nummer = zeile.Nummer("Nr");
    const auto mengen = zeile.Monate("Menge"), umsaetze = zeile.Monate("Umsatz");
    const auto prozente = GetArt() == Detailplanart::Umsatz ? zeile.Monate("Einsatz%") : Detailwerte::Reihe{};
    if (!nummer || !mengen || !umsaetze || !prozente) return Status::Failed;
    const auto produkt = CreateAbstract(*nummer).As<TKostDetailProdukt>();
    if (!produkt)
        return zeile.Beanstande("Die Nummer " + PtString(*nummer) + " ist vergeben oder unzulässig.");
    produkt->SetBezeichnung(zeile.Text("Bez"));
    produkt->SetKommentar(zeile.Text("Kommentar"));
    for (std::int32_t monat = 0; monat < GetWJ().GetAnzahlPerioden(); ++monat) {
        produkt->SetMenge(monat, (*mengen)[static_cast<std::size_t>(monat)]);
        produkt->SetWE(monat, (*prozente)[static_cast<std::size_t>(monat)]);
    }
    for (std::int32_t monat = 0; monat < GetWJ().GetAnzahlPerioden(); ++monat)
        if (const double umsatz = (*umsaetze)[static_cast<std::size_t>(monat)]; !IsNull(umsatz))
            produkt->SetUmsatz(monat, umsatz);
    if (zeile.Text("M-Kz").ToInt() != 0) produkt->SetNoQuantity(true); // the quantities of the file stay
    return Status::Done;
}

// --- sales

namespace {

// The revenues that a row of cost of goods follows.
TKostDetailPlan::Ort AufErloese(TKostWJ& wj, TKostDetailPlan::Ort ort) {
    const Ref<TKostArt> zeile = FindeKostenart(*wj.GetKreis(), ort.zeile);
    const Planinfo info = zeile ? Planinfo::Of(*zeile) : Planinfo();
    if (info.IsDetail(Detailplanart::Umsatz) && info.basis) ort.zeile = info.basis;
    return ort;
}

} // namespace

TKostDetailUmsatz::TKostDetailUmsatz(TKostWJ& wj, const Ort& ort)
    : TKostDetailArtikelplan(Detailplanart::Umsatz, wj, AufErloese(wj, ort)) {
    const Ref<TKostArt> zeile = FindeKostenart(GetKreis(), GetOrt().zeile);
    const Planinfo info = zeile ? Planinfo::Of(*zeile) : Planinfo();
    if (info.IsDetail(Detailplanart::Umsatz)) m_zeileWE = info.abhaengige;
}

std::vector<TKostDetailPlan::Wertreihe> TKostDetailUmsatz::GetPlanwertTypes() const {
    std::vector<Wertreihe> reihen{{Umsatz, GetOrt().zeile}};
    if (m_zeileWE) reihen.push_back({Wareneinsatz, m_zeileWE});
    return reihen;
}

// Older plans name the row themselves.
void TKostDetailUmsatz::InitBasics(const Detailwerte& kopf) {
    m_mengenGelten = kopf.Hat(mengenGelten);
    if (!m_zeileWE) m_zeileWE = static_cast<std::uint32_t>(kopf.Lies("ZeileWE").ToInt());
}
void TKostDetailUmsatz::SaveBasics(Detailwerte& kopf) const {
    kopf.Setze(mengenGelten, m_mengenGelten);
    kopf.einstellungen.clear();
}

Status TKostDetailUmsatz::SetZeileWE(std::uint32_t nummer) {
    if (nummer == m_zeileWE) return Status::Done;
    const std::uint32_t eigene = GetOrt().zeile;
    const Ref<TKostArt> neue = FindeKostenart(GetKreis(), nummer);
    const Planinfo info = neue ? Planinfo::Of(*neue) : Planinfo();
    const bool isFrei = info.planart == TKostArt::OhneBasis ||
                        (info.planart == TKostArt::Wareneinsatz && info.basis == eigene);
    if (nummer && (!neue || nummer == eigene || !isFrei)) return Status::Failed;

    JointUnitOfWork unit = GetKreis().GetProject()->MitModellen(First::Shared);
    if (!unit.Begun().Ok()) return unit.Begun();
    constexpr auto umsatz = static_cast<std::int32_t>(Detailplanart::Umsatz);
    Status changed;
    if (const Ref<TKostArt> bisherige = FindeKostenart(GetKreis(), m_zeileWE))
        changed |= Planinfo{TKostArt::Wareneinsatz, Planinfo::OhneDetail, eigene, 0}.Speichere(*bisherige);
    if (neue) changed |= Planinfo{TKostArt::Detailplan, umsatz, eigene, 0}.Speichere(*neue);
    if (const Ref<TKostArt> zeile = FindeKostenart(GetKreis(), eigene))
        changed |= Planinfo{TKostArt::Detailplan, umsatz, 0, nummer}.Speichere(*zeile);
    if (changed.Ok()) changed = unit.Commit();
    if (changed.Ok()) m_zeileWE = nummer;
    return changed;
}

void TKostDetailUmsatz::SchreibeTitel(std::vector<Titelangabe>& titel) const {
    if (m_zeileWE) titel.push_back({"WEinsatzzeile", m_zeileWE});
}
// Another client may lack the row.
Status TKostDetailUmsatz::LiesTitel(const std::vector<Titelangabe>& titel) {
    const auto nummer = static_cast<std::uint32_t>(TextOf(titel, "WEinsatzzeile").ToInt());
    return FindeKostenart(GetKreis(), nummer) ? SetZeileWE(nummer) : Status(Status::Done);
}

// --- costs

void TKostDetailKosten::SchreibeTitel(std::vector<Titelangabe>& titel) const {
    if (!m_name.IsEmpty()) titel.push_back({"individuelle Planbezeichnung", m_name});
}
Status TKostDetailKosten::LiesTitel(const std::vector<Titelangabe>& titel) {
    m_name = TextOf(titel, "individuelle Planbezeichnung");
    return Status::Done;
}
