#include "reports/kostenstellenliste.h"

#include "costcentres/stellenverwaltung.h"
#include "fwcore/xmltree.h"
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "rows/kostzeile.h"

#include <algorithm>

namespace {

using sListInfo = TKostLayoutSchema::sListInfo;
using Zeile = TKostFlexReportLine;

} // namespace

Status TKoLiReportDescr::GetKostenstelle(TKostStelle*& out) const {
    out = Ref(m_stelle).Release();
    return out ? Status::Done : Status::Failed;
}

PtString TKoLiReportDescr::GetUeberschriftGraphik() {
    const PtDate& datum = m_calc.GetDatum();
    return (m_stelle ? m_stelle->GetBezeichnung(m_sprache) : PtString()) + " " + Uebersetzt("per") + " " +
           datum.m_bMonat + "." + datum.m_sJahr;
}

PtString TKoLiReportDescr::GetStdReportName(std::int32_t sprache) {
    return m_kreis.GetProject()->GetTranslation(ControlReportName(Kostenstellenliste), sprache);
}

std::int32_t TKoLiReportDescr::HasActionHead(std::int32_t aktion, std::int32_t bereich, std::int32_t art,
                                             bool gesperrt) {
    if (bereich != 0) return aktion == 2;
    switch (aktion) {
    case 0:
        return 1;
    case 3:
        return !gesperrt;
    case 5:
        return !gesperrt && art >= 0 && art <= 2;
    case 6:
        return !gesperrt && (art == 0 || art == 2 || art == 3);
    default:
        return 0;
    }
}

// --- lines

std::int32_t TKoLiReportDescr::BeginneZeilen() {
    m_seiteJeGruppe = m_stelle || !m_kreis.IsChPgAusw();
    m_stellen.clear();
    if (m_stelle) {
        sListInfo& info = m_stellen.emplace_back();
        info.nummer = m_stelle->GetNummer();
        info.attribut = m_stelle->IsBereich();
    } else {
        m_stellen = m_stellenschema->GetListIncl();
    }
    m_namen.clear();
    for (const sListInfo& info : m_zeilenschema->GetListIncl())
        m_namen.push_back(m_kreis.GetZeilenBezeichnung(info.nummer, false, m_sprache));
    return static_cast<std::int32_t>(m_stellen.size());
}

void TKoLiReportDescr::BaueWeiter(std::int32_t schritt) {
    if (schritt == 0) m_calc.BeginFunctionLog("KStListe");
    const std::size_t anfang = m_zeilen.size();
    if (!m_zeilen.empty()) AddZeile(); // parts two cost centres
    const bool leer = !BaueStelle(m_stellen[static_cast<std::size_t>(schritt)]);
    if (schritt + 1 == m_schritte) m_calc.EndFunctionLog();
    if (!leer || m_stelle || !m_spaltenschema->IsWaechter()) return;
    for (std::size_t i = anfang; i < m_zeilen.size(); ++i) m_zeilen[i]->LeaveReport();
    m_zeilen.resize(anfang);
}

void TKoLiReportDescr::BaueMemo(std::uint32_t kst) {
    Ref<TKostStelle> stelle;
    PtString text;
    if (!m_kreis.IsPrintKStMemo() || m_druck > vxPrintMod::Print ||
        !m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(kst)).Ok())
        return;
    (void)stelle->GetKommentar(text);
    if (text.IsEmpty()) return;
    Zeile& memo = AddZeile();
    memo.nummer = 1;
    memo.bezeichnung = text;
    memo.seite = Zeile::NichtTeilen | Zeile::OhneWerte;
}

bool TKoLiReportDescr::BaueStelle(const sListInfo& stelle) {
    Zeile& kopf = AddZeile();
    kopf.nummer = kopf.kst = stelle.nummer;
    kopf.bezeichnung = m_kreis.GetStellenBezeichnung(stelle.nummer, false, m_sprache);
    kopf.format = Zeile::Stellenart * (stelle.IsBereich() ? 2 : 1);
    kopf.seite = Zeile::Gruppenkopf;
    BaueMemo(stelle.nummer);

    bool hatWerte = false, offen = false; // rows that the next key figure sums up
    auto name = m_namen.begin();
    for (const sListInfo& info : m_zeilenschema->GetListIncl()) {
        Zeile& zeile = AddZeile();
        zeile.nummer = zeile.zeile = info.nummer;
        zeile.kst = stelle.nummer;
        zeile.bezeichnung = *name++;
        const bool seitenwechsel = info.format & TKostLayoutSchema::Seitenvorschub && info.nummer;
        zeile.format =
            (seitenwechsel ? info.format & ~std::uint32_t{TKostLayoutSchema::Seitenvorschub} : info.format) |
            Zeile::Zeilenart * static_cast<std::uint32_t>(info.attribut + 1);
        if (info.attribut != TKostZeile::Ergebnis) {
            zeile.format |= Zeile::Mitglied;
            offen = true;
        } else if (std::exchange(offen, false)) {
            zeile.format |= info.flags & TKostLayoutSchema::Warnung ? Zeile::OffenerKopf : Zeile::Kopf;
        }
        if (info.attribut == TKostZeile::Text) {
            zeile.seite = Zeile::OhneWerte;
            continue;
        }
        CalcLine(zeile);
        hatWerte |=
            !zeile.Zellen().empty() && zeile.Zellen()[0].HasWert() && !IsGleich(zeile.Zellen()[0].wert, 0);
        if (seitenwechsel)
            AddZeile().format = std::uint32_t{Zeile::Mitglied} | TKostLayoutSchema::Seitenvorschub;
    }
    return hatWerte || m_nurStruktur;
}

// --- settings

void TKoLiReportDescr::LiesEinstellungen(const QZXMLTree& einstellungen) {
    const std::int32_t bisher = m_stelle ? static_cast<std::int32_t>(m_stelle->GetNummer()) : 0;
    (void)m_kreis.GetStellenVerwaltung()->Get(m_stelle.Out(), einstellungen.GetInt("kst", bisher));
    if (m_stelle && DarfSehen(*m_stelle)) return;
    const auto& alle = m_kreis.GetStellenVerwaltung()->Alle();
    const auto erste = std::ranges::find_if(alle, [&](const auto& stelle) { return DarfSehen(*stelle); });
    m_stelle = erste == alle.end() ? nullptr : *erste;
}

void TKoLiReportDescr::SchreibeEinstellungen(QZXMLItem& einstellungen) const {
    einstellungen.AddItem("kst", m_stelle ? m_stelle->GetNummer() : 0);
}

Status TKoLiReportDescr::FillReportByXML(const QZXMLItem* wunsch) {
    const Status filled = TKostFlexReportDescr::FillReportByXML(wunsch);
    m_stelle.Clear(); // the document says which
    if (filled.Ok()) return filled;
    Ref<TKostAuswertung> standard;
    if (TKostAuswertungen(m_kreis).GetDefault(standard.Out(), m_nTyp).Ok()) m_auswertung = standard;
    std::uint32_t gesamt = 0;
    if (m_kreis.GetGesamtKSt(gesamt).Ok())
        (void)m_kreis.GetStelle(m_stelle.Out(), static_cast<std::int32_t>(gesamt));
    if (!m_stelle || !DarfSehen(*m_stelle)) LiesEinstellungen(QZXMLTree());
    return m_auswertung ? Status::Done : Status::Failed;
}
