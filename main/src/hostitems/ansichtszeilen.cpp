/*
 * Fills a view with rows according to the kind of report: rows of a stored scheme, a block of
 * forecast rows, or the lines of the liquidity preview. BaueZeilen empties the view and then
 * chooses the path. Scheme and forecast rows both go through JeStelle, which repeats them for the
 * chosen cost centres and adds page breaks and headings. A row carries a cell address, a format
 * and sometimes a formula, but no value. Some formulas count rows upwards, so the order and number
 * of rows added is part of their meaning.
 */
#include "ansichtsaufbau.h"

#include "berichtsdokument.h"
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "reportdefs/berichtsarten.h"
#include "reports/liquiditaetsvorschau.h"
#include "rows/zeilenverwaltung.h"
#include "zeilenformat.h"

#include <algorithm>

inline namespace zerna {

using namespace hostitems;

namespace {

using sListInfo = TKostLayoutSchema::sListInfo;

// A reference relative to the row that holds it: Nachbar(4) gives "Row[-4]", four rows up.
PtString Nachbar(std::int32_t darueber) {
    return PtString("Row[-") + darueber + "]";
}

// What a report lists; nothing where it has no scheme.
std::vector<sListInfo> Entfaltet(const TKostLayoutSchema* schema) {
    // Initialize runs on a copy, not on the scheme that was passed in. If it fails, the result is
    // the same empty list as without a scheme, so callers cannot tell the two apart.
    if (!schema) return {};
    const Ref<TKostLayoutSchema> kopie = schema->Kopie();
    return kopie->Initialize(Kostenstellenliste, PtDate(0), PtDate(0)).Ok() ? kopie->GetListIncl()
                                                                            : std::vector<sListInfo>();
}

} // namespace

Status Ansichtsaufbau::BaueZeilen() {
    m_quelle.SetSprache(Berichtsdokument(&m_ansicht.Einstellungen()).GetSprache());
    // Building again replaces the rows. SchemaZeilen also uses the row count as an index for the
    // chart, which therefore has to start at 0 here.
    m_ansicht.SetRowCount(0);
    switch (m_art) {
    case Kostenstellenliste:
    case Planungsdokument:
    case Istwertedokument:
        return SchemaZeilen(Stellen());
    case Kostenstellenuebersicht:
        return SchemaZeilen({0}); // its columns are the cost centres
    case Prognosebericht:
        Prognosezeilen();
        return Status::Done;
    case Liquiditaetsvorschau:
        return Liquidzeilen();
    default:
        return Status::Failed;
    }
}

TWuerfelAnsicht::RowDef Ansichtsaufbau::Zelle(std::uint32_t zeile, std::uint32_t kst) const {
    // A 0 stands for no row or no cost centre, so Zelle(0, 0) is the start of a blank row or a
    // page break.
    RowDef neu;
    neu.zelle.art = m_kreis.GetKostKreisNr() == 0 ? 4 : 5;
    neu.zelle.zeile = zeile;
    neu.zelle.kst = kst;
    return neu;
}

// Only 0 for a view on one cost centre, which the user chooses. A list of none stays empty.
std::vector<std::uint32_t> Ansichtsaufbau::Stellen() const {
    if (!m_auswertung || !m_auswertung->Stellen() || !m_gewuenscht) return {0};
    std::vector<std::uint32_t> stellen;
    for (const sListInfo& stelle : Entfaltet(m_auswertung->Stellen()))
        if (stelle.nummer) stellen.push_back(stelle.nummer);
    // Entries numbered 0 were skipped above, so a scheme can end up empty although it has entries.
    // The cost-centre list then gets no rows, while other kinds fall back to one pass without a
    // cost centre.
    if (stellen.empty() && m_art != Kostenstellenliste) return {0};
    return stellen;
}

// Calls zeilen once for each entry. With {100, 200} the view gets heading 100, its rows, a page
// break, heading 200 and its rows. With {0} it gets the bare rows, and with an empty list nothing.
template<class F> void Ansichtsaufbau::JeStelle(const std::vector<std::uint32_t>& stellen, F zeilen) {
    // The title names it.
    if (!stellen.empty() && stellen.front())
        m_ansicht.SetDefaultKSt(stellen.front(), m_kreis.GetKostKreisNr());
    for (const std::uint32_t& kst : stellen) {
        // Compares addresses, not numbers, so kst has to stay a reference into the vector. A
        // number that occurs twice still gets its page break.
        if (&kst != &stellen.front()) {
            RowDef umbruch = Zelle(0, 0);
            umbruch.format = Seitenumbruch;
            AddZeile(umbruch);
        }
        if (kst) {
            RowDef kopf = Zelle(0, kst);
            kopf.format = Ueberschriftformat;
            AddZeile(kopf);
        }
        zeilen(kst);
    }
}

// --- of a row scheme

Status Ansichtsaufbau::SchemaZeilen(const std::vector<std::uint32_t>& stellen) {
    if (!m_auswertung || !m_auswertung->Zeilen()) return Status::Failed;
    // Expanded once and shared by the passes for the cost centres. An empty list is no failure:
    // headings and page breaks are still added.
    const std::vector<sListInfo> liste = Entfaltet(m_auswertung->Zeilen());
    const bool mitAnteilen = m_art == Kostenstellenliste || m_art == Kostenstellenuebersicht;
    const bool mitGrafik = IsGrafik() && (m_art == Kostenstellenliste || stellen.size() == 1);
    JeStelle(stellen, [&](std::uint32_t kst) {
        for (const sListInfo& eintrag : liste) {
            RowDef zeile = Zelle(eintrag.nummer, eintrag.nummer ? kst : 0); // an empty line names nobody
            zeile.format = Zeilenformat(eintrag.format & TKostLayoutSchema::Fett,
                                        eintrag.format & TKostLayoutSchema::Kursiv,
                                        eintrag.format & TKostLayoutSchema::Abstand);
            if (mitAnteilen) zeile.formel = Vergleiche(eintrag.nummer, kst);
            // The count before AddZeile is the index that this row is about to get, so the order
            // of the two matters. With several cost centres a chart row is entered once for each
            // of them.
            if (mitGrafik && eintrag.format & TKostLayoutSchema::Grafik)
                m_ansicht.GetGrafikVarianteAt(0).zeilen.push_back(m_ansicht.GetRowCount());
            AddZeile(std::move(zeile));
        }
    });
    return Status::Done;
}

// The cells that percentages of the row refer to. Their signs are those that people see.
PtString Ansichtsaufbau::Vergleiche(std::uint32_t nummer, std::uint32_t kst) const {
    // Builds terms joined by semicolons. For unit 0, row 30, comparison row 20, cost centre 100
    // and base 900, without an average row, the result is "VglZ:=Ko1[20][100];VglB:=Ko1[30][900]".
    const TKostSpaltenCalc::Reihe zeile = m_calc.BereiteZeile(nummer);
    if (!zeile.vorhanden) return {};
    const TKostSpaltenSchema* const spalten = m_auswertung->Spalten();
    std::uint32_t basis = spalten ? spalten->GetBasisBereich() : 0;
    // The base comes from the column scheme, else from the unit's total cost centre, and from the
    // constant if that call fails too.
    if (!basis && !m_kreis.GetGesamtKSt(basis).Ok()) basis = TKostStelleExt::Gesamt;

    PtString formel;
    const auto vergleiche = [&](const char* name, std::uint32_t mit, std::uint32_t stelle) {
        // A row that the calculation does not have is left out, so no term refers to it. The
        // second bracket is missing where the cost centre is 0.
        if (!m_calc.BereiteZeile(mit).vorhanden) return;
        formel += PtString(formel.IsEmpty() ? "" : ";") + name + "Ko" + (m_kreis.GetKostKreisNr() + 1) + "[" +
                  PtString(mit) + "]";
        if (stelle) formel += "[" + PtString(stelle) + "]";
    };
    if (zeile.vergleich) vergleiche("VglZ:=", zeile.vergleich, kst);
    if (spalten && spalten->GetDurchschnittZeile())
        vergleiche("DurchZ:=", spalten->GetDurchschnittZeile(), kst);
    // Here the row is compared with itself at the base, whereas the terms before stay at the cost
    // centre and change the row.
    vergleiche("VglB:=", nummer, basis);
    return formel;
}

// --- forecast

void Ansichtsaufbau::Prognosezeilen() {
    // Starts with the defaults of the unit. A request then decides about trend and isolation, and
    // the first row with values in its scheme replaces the default row.
    std::uint32_t kst = 0, nummer = 0;
    std::int32_t mitTrend = 0, zweiter = 0;
    m_kreis.GetDefaultNrPrognose(kst, nummer, mitTrend, zweiter);
    bool isoliert = false;
    if (m_wunsch) {
        mitTrend = Zahl("trend") == 1;
        isoliert = Zahl("prognoseisoliert") == 1;
    }
    if (m_auswertung && m_wunsch) {
        const std::vector<sListInfo> liste = Entfaltet(m_auswertung->Zeilen());
        const auto erste = std::ranges::find_if(
            liste, [](const sListInfo& zeile) { return zeile.nummer && zeile.attribut != TKostZeile::Text; });
        if (erste != liste.end()) nummer = erste->nummer;
    }
    // Headings have no values, and neither has a row that is gone by now.
    Ref<TKostZeile> gewaehlte;
    // GetZeile has to succeed before gewaehlte is used, so the order of the two tests matters. The
    // replacement is the first row of the unit that is no heading, or 0 if there is none.
    if (!m_kreis.GetZeile(gewaehlte.Out(), static_cast<std::int32_t>(nummer)).Ok() || gewaehlte->IsText()) {
        const auto& alle = m_kreis.GetZeilenVerwaltung()->Alle();
        const auto erste = std::ranges::find_if(alle, [](const auto& zeile) { return !zeile->IsText(); });
        nummer = erste == alle.end() ? 0 : (*erste)->GetNummer();
    }

    JeStelle(Stellen(), [&](std::uint32_t stelle) {
        const RowDef zeile = Zelle(nummer, stelle);
        AddPrognose(zeile, false, mitTrend, isoliert);
        // This blank row is counted by the references from the running block back to the monthly
        // one. Without it they would hit the wrong row.
        AddZeile(Zelle(0, 0));
        AddPrognose(zeile, true, mitTrend, isoliert);
    });
}

// Of each month, or of the year up to it.
void Ansichtsaufbau::AddPrognose(RowDef zeile, bool laufend, bool mitTrend, bool isoliert) {
    const PtString einzug = PtString("     ") + (laufend ? "lfd. " : "");
    zeile.definition.periodenModus = laufend ? 2 : 0;
    // Reuses one row as a template. Name, kind of value, format and formula are set on every call,
    // so that nothing is left over from the row before.
    const auto add = [&](const PtString& name, AddWertart art, bool fett, const PtString& formel = {}) {
        zeile.bezeichnung = name;
        zeile.definition.wertArt = static_cast<std::int32_t>(art);
        zeile.format = fett ? Zeilenformat(true, false, false) : PtString();
        zeile.formel = formel;
        AddZeile(zeile);
    };
    add(laufend ? einzug + "Ist" : PtString("{orig} : Ist"), AddWertart::Ist, true);
    add(einzug + "Plan", AddWertart::Plan, false);
    add(einzug + "neg. Progn.",
        isoliert ? AddWertart::NegativePrognoseIsoliert : AddWertart::NegativePrognose, true);
    add(einzug + "pos. Progn.",
        isoliert ? AddWertart::PositivePrognoseIsoliert : AddWertart::PositivePrognose, true);
    if (mitTrend) add(einzug + "Trend", AddWertart::Trend, false);
    if (laufend) add("     Planfortschr.", AddWertart::Planfortschreibung, false);

    // How far the two lines on top are above the next one. Sums go on behind the forecast date, where the
    // month has no deviation; adding nothing of that leaves them empty, too.
    const std::int32_t ist = 4 + mitTrend + laufend;
    // Without trend the monthly block takes rows 0 to 5, the blank one 6 and the running block 7
    // to 13. Its deviation in row 12 reaches the monthly deviation in row 4 with 8, and the
    // percentage in row 13 with 9. A trend adds a row to both blocks but moves the distance by
    // just one.
    const auto wieMonat = [&](std::int32_t darueber) {
        return laufend ? " + 0 * " + Nachbar(darueber + mitTrend) : PtString();
    };
    // In the monthly block without trend this is row 4, so ist = 4 meets the actual values in row
    // 0 and 3 the plan in row 1. The percentage below needs one more for both. A row added above
    // has to be counted in ist.
    add(einzug + "Abweich.", AddWertart::IstVorgabe, true,
        Nachbar(ist) + " - " + Nachbar(ist - 1) + wieMonat(8));
    add(einzug + "Abw. %", AddWertart::IstVorgabe, true,
        Abweichungsformel(Nachbar(ist + 1), Nachbar(ist), wieMonat(9)));
}

// --- liquidity preview

Status Ansichtsaufbau::Liquidzeilen() {
    TKostLiquidReportDescr* const vorschau = m_quelle.GetLiquidRep(m_alternative);
    if (!vorschau) return Status::Failed;
    PtString titel;
    // Title and description are set where the preview has them; otherwise the view keeps what it
    // had.
    if (vorschau->GetUeberschrift(titel).Ok()) m_ansicht.SetReportName(titel);
    if (vorschau->GetUeberschrift1(titel).Ok()) m_ansicht.SetReportDesc(titel);
    for (const auto& linie : vorschau->Zeilen()) {
        if (linie->IsHide()) continue;
        RowDef zeile = Zelle(linie->nummer, 0);
        // Replaces the kind that Zelle took from the unit, because for the preview the project
        // decides.
        zeile.zelle.art = m_kreis.GetProject()->IsLiquidVorschauKost2() ? 5 : 4;
        zeile.format = Zeilenformat(linie->IsBold(), linie->IsItalic(), linie->IsExtra());
        AddZeile(zeile);
    }
    return Status::Done;
}

} // namespace zerna
