/*
 * Sets up reports that compare forecast methods for one cost centre, with built-in columns and a
 * choice of lines. The constructor picks the columns by kind of report; lines and cost centre come
 * from stored settings or from a standard. The flexible variant differs in its name, its chart
 * colours and the mark that GetMarke gives a line.
 */
#include "reports/prognosevergleich.h"

#include "fwcore/xmltree.h"
#include "grafikfarben.h"
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "reportdefs/berichtseinstellungen.h"
#include "rows/kostart.h"

inline namespace zerna {

using namespace reports;

namespace {

constexpr std::uint32_t methoden = 1200, mitFlexibler = 1201; // built-in columns

} // namespace

TKostPrognoseVglReportDescr::TKostPrognoseVglReportDescr(TKostKreis& kreis, TKostAuswertung* auswertung,
                                                         const PtDate& datum, std::int32_t simulation,
                                                         std::int32_t berichtsart)
    : TKoLiReportDescr(kreis, auswertung, datum, simulation, berichtsart) {
    // Any kind other than Prognosevergleich gets the columns with the flexible forecast.
    SetSpaltenSchema(
        MakeRef<TKostSpaltenSchema>(berichtsart == Prognosevergleich ? methoden : mitFlexibler).Get());
}

void TKostPrognoseVglReportDescr::SetZeilenSchema(TKostLayoutSchema* zeilen) {
    if (!zeilen) return;
    // The evaluation is made anew with the other lines but keeps the cost centres of the old one.
    // Without lines, the present evaluation stays.
    m_auswertung =
        MakeRef<TKostAuswertung>(zeilen, m_auswertung ? m_auswertung->Stellen() : nullptr, nullptr, m_kreis);
}

Status TKostPrognoseVglReportDescr::FillReportByXML(const QZXMLItem* wunsch) {
    // A document may ask for the report before any settings were read, so an evaluation is
    // provided before the base class fills it.
    if (!m_auswertung) NimmStandard();
    return TKoLiReportDescr::FillReportByXML(wunsch);
}

std::int32_t TKostPrognoseVglReportDescr::HasActionHead(std::int32_t aktion, std::int32_t bereich,
                                                        std::int32_t art, bool gesperrt) {
    // Action 0 is open in the first area even when gesperrt is set; the lock counts only for
    // actions on cost centres.
    return bereich == 0 && (aktion == 0 || IsStellenaktion(aktion, art, gesperrt));
}

Status TKostPrognoseVglReportDescr::GetUeberschrift(PtString& text) {
    text = GetBezeichnung();
    return Status::Done;
}

void TKostPrognoseVglReportDescr::ReadEinstellungen(const QZXMLTree& einstellungen) {
    const std::int32_t kst = einstellungen.GetInt(reportdefs::EinstellungKstVon, 0);
    // A stored cost centre that can't be shown leaves the present one in place. Only if there is
    // none is the first one taken.
    if (const Ref<TKostStelle> stelle = SichtbareStelle(static_cast<std::uint32_t>(kst))) m_stelle = stelle;
    if (!m_stelle) m_stelle = ErsteStelle();
    SetZeilenSchema(ReadZeilenschema(einstellungen).Get());
}

void TKostPrognoseVglReportDescr::SchreibeEinstellungen(QZXMLItem& einstellungen) const {
    const TKostLayoutSchema* const zeilen = Zeilenquelle();
    // 0 stands for no line schema and, below, for no cost centre.
    einstellungen.AddItem("koaschema", zeilen ? zeilen->GetNummer() : 0);
    einstellungen.AddItem(reportdefs::EinstellungKstVon, m_stelle ? m_stelle->GetNummer() : 0);
}

std::vector<ChartSerie> TKostPrognoseVglReportDescr::Serien() const {
    return {{dunkelblau}, {hellgrau}, {rot}, {gruen}};
}

// --- the flexible forecast

std::vector<ChartSerie> TKostPrognoseMixReportDescr::Serien() const {
    return {{grau}, {dunkelblau}, {hellgrau}, {rot}, {gruen}, {dunkelgrau}};
}

PtString TKostPrognoseMixReportDescr::GetStdReportName(std::int32_t sprache) {
    return m_kreis.GetProject()->GetTranslation("Flexible Prognose", sprache);
}

std::int32_t TKostPrognoseMixReportDescr::GetMarke(const Zeile& zeile) const {
    Ref<TKostZeile> reihe;
    // Lines without a number, unknown ones and those that are no cost type get no mark.
    if (!zeile.zeile || !m_kreis.GetZeile(reihe.Out(), static_cast<std::int32_t>(zeile.zeile)).Ok() ||
        !reihe->IsKostenart())
        return 0;
    // The default forecast of the cost type is scaled by Prognosemarke, so a default of 2 yields
    // twice that constant and 0 yields no mark.
    return reihe.As<TKostArt>()->GetDefaultPrognose() * Prognosemarke;
}

} // namespace zerna
