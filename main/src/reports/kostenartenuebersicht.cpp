#include "reports/kostenartenuebersicht.h"

#include "cfgsvc/settings.h"
#include "costcentres/kostenstelle.h"
#include "fwcore/xmltree.h"
#include "project/kostkreis.h"
#include "rows/kostzeile.h"
#include "utilbox/strmfmt.h"

#include <algorithm>

namespace {

using sListInfo = TKostLayoutSchema::sListInfo;
using sSpalte = TKostSpaltenSchema::sSpalte;

// With more rows each has one column.
constexpr std::int32_t wenigeZeilen = 5;
constexpr std::size_t meisteAnsichten = 3;

// A name on up to four lines, broken at blanks and hyphens. A word that is too long is cut.
std::array<PtString, 4> Umbrochen(PtString text, std::int32_t breite) {
    std::array<PtString, 4> zeilen;
    for (PtString& zeile : zeilen) {
        if (text.Length() <= breite) {
            zeile = text;
            break;
        }
        std::int32_t ende = breite;
        while (ende > 0 && text.At(ende) != " " && text.At(ende - 1) != "-") --ende;
        zeile = ende > 0 ? text.Left(ende) : text.Left(breite - 1) + ".";
        const std::int32_t wortende = ende > 0 ? ende : text.Find(" ");
        text = wortende < 0 ? PtString() : text.Mid(wortende).Trim();
    }
    return zeilen;
}

// In headings of a limited width.
PtString Gekuerzt(const PtString& text, std::int32_t breite) {
    if (breite < 2 || text.Length() < breite) return text;
    const PtString kurz = text.Left(breite - 2);
    return kurz.EndsWith(".") ? kurz : kurz + ".";
}

} // namespace

// --- columns

std::vector<sSpalte> TKoAUebersichtReportDescr::Ansichten() const {
    std::vector<sSpalte> ansichten = m_spaltenschema->Spalten();
    std::erase_if(ansichten, [](const sSpalte& spalte) { return spalte.art == ArtLeer; });
    if (m_eigeneSpalte) {
        sSpalte eigene = *m_eigeneSpalte;
        if (!ansichten.empty()) {
            eigene.vorkomma = ansichten[0].vorkomma;
            eigene.nachkomma = ansichten[0].nachkomma;
            eigene.potenz = ansichten[0].potenz;
        }
        ansichten = {eigene};
    }
    const bool eine = m_kreis.IsKommune() || m_zeilenspalten > wenigeZeilen;
    ansichten.resize(std::min(ansichten.size(), eine ? std::size_t{1} : meisteAnsichten));
    return ansichten;
}

Status TKoAUebersichtReportDescr::BaueSpalten() {
    m_spalten.clear();
    std::vector<sListInfo> zeilen = m_zeilenschema->GetListIncl();
    std::erase_if(zeilen, [](const sListInfo& zeile) { return zeile.attribut == TKostZeile::Text; });
    m_zeilenspalten = static_cast<std::int32_t>(zeilen.size());
    const std::vector<sSpalte> ansichten = Ansichten();
    if (ansichten.empty()) return Status::Failed;
    for (const sSpalte& ansicht : ansichten) {
        for (const sListInfo& zeile : zeilen) {
            Wertspalte& spalte = m_spalten.emplace_back(MakeWertspalte(ansicht, zeile.nummer));
            const PtString name = m_kreis.GetZeilenBezeichnung(zeile.nummer, false, m_sprache);
            const PtString kurz = m_kreis.GetZeilenBezeichnung(zeile.nummer, true, m_sprache);
            spalte.grafik =
                zeile.format & TKostLayoutSchema::Grafik ? (kurz.IsEmpty() ? name : kurz) : PtString();
            const std::int32_t breite = Breite(ansicht) + ansicht.nachkomma;
            if (m_kreis.IsKommune()) {
                spalte.ueberschrift = {4, Umbrochen(name, breite)};
                continue;
            }
            // The first column of a group says what the group shows.
            const bool mehrere = ansichten.size() > 1;
            const auto was = zeile.nummer == zeilen.front().nummer && mehrere ? spalte.ueberschrift.zeilen
                                                                              : std::array<PtString, 4>();
            const PtString unten = kurz.IsEmpty() ? Gekuerzt(name, breite) : kurz;
            if (mehrere)
                spalte.ueberschrift = {4, {was[0], was[1], zeile.nummer, unten}};
            else
                spalte.ueberschrift = {2, {zeile.nummer, unten, {}, {}}};
        }
    }
    if (ansichten.size() == 1) SetZweitenTitel(ansichten[0]);
    return Status::Done;
}

void TKoAUebersichtReportDescr::SetZweitenTitel(const sSpalte& spalte) {
    const auto ueberschrift = m_calc.CalcSpUeb(spalte, m_sprache);
    m_zweiterTitel = ueberschrift.zeilen[0];
    Ref<TKostWJ> wj;
    const bool imJahr = m_kreis.GetKostWJAt(m_calc.GetDatum(), wj.Out()).Ok();
    const auto monat = [](const PtDate& datum) { return StrmFmt(datum, 5).Text(); };
    if (m_zweiterTitel.IsEmpty()) return;
    switch (spalte.op[0].zeitraum) {
    case ZeitLaufendesJahr:
    case ZeitJahr:
        if (imJahr)
            m_zweiterTitel += " " + monat(wj->GetBeginn()) + " - " +
                              monat(spalte.op[0].zeitraum == ZeitJahr ? wj->GetEnde() : m_calc.GetDatum());
        break;
    case ZeitGesamt:
        m_zweiterTitel += " " + ueberschrift.zeilen[1];
        break;
    default:
        m_zweiterTitel += " " + Uebersetzt("per") + " " + ueberschrift.zeilen[1];
        break;
    }
}

Status TKoAUebersichtReportDescr::SetSpalte(const sSpalte& neu) {
    const auto gleich = [&](const sSpalte& spalte) {
        return spalte.op[0].wertart == neu.op[0].wertart && spalte.op[0].betrag == neu.op[0].betrag &&
               spalte.op[0].zeitraum == neu.op[0].zeitraum;
    };
    if (m_eigeneSpalte && gleich(*m_eigeneSpalte)) return Status::Failed;
    m_eigeneSpalte.emplace();
    m_eigeneSpalte->op[0].wertart = neu.op[0].wertart;
    m_eigeneSpalte->op[0].betrag = neu.op[0].betrag;
    m_eigeneSpalte->op[0].zeitraum = neu.op[0].zeitraum;
    return Status::Done;
}

// --- lines

std::int32_t TKoAUebersichtReportDescr::BeginneZeilen() {
    m_seiteJeGruppe = false;
    const bool nurErsterBereich = GetIniWert("Kost", "KoAUebSpezial", 0, "mirsamdi.ini");
    m_stellen = nurErsterBereich ? Bereichsmitglieder() : m_stellenschema->GetListIncl();
    // In documents nothing can be unfolded.
    std::erase_if(m_stellen, [&](const sListInfo& stelle) {
        const bool gefaltet = stelle.bereich && !(stelle.flags & TKostLayoutSchema::Expanded);
        return stelle.nummer == 0 || (m_druck == vxPrintMod::ReportFile && gefaltet);
    });
    return static_cast<std::int32_t>(m_stellen.size());
}

void TKoAUebersichtReportDescr::BaueWeiter(std::int32_t schritt) {
    const sListInfo& stelle = m_stellen[static_cast<std::size_t>(schritt)];
    const bool offen = stelle.flags & TKostLayoutSchema::Expanded;
    Zeile& zeile = AddZeile();
    zeile.nummer = zeile.kst = stelle.nummer;
    zeile.bezeichnung = m_kreis.GetStellenBezeichnung(stelle.nummer, false, m_sprache);
    zeile.kurzBez = m_kreis.GetStellenBezeichnung(stelle.nummer, true, m_sprache);
    zeile.format = TKostLayoutSchema::Grafikgruppe1;
    zeile.format |= Zeile::Stellenart * (stelle.IsBereich() ? 2 : 1);
    if (stelle.IsBereich()) zeile.format |= TKostLayoutSchema::Fett;
    if (stelle.IsBereich() && stelle.flags & TKostLayoutSchema::Detailed)
        zeile.format |= offen ? Zeile::Kopf : Zeile::OffenerKopf;
    if (stelle.bereich) zeile.format |= Zeile::Mitglied | (offen ? Zeile::OffenerKopf : Zeile::Kopf);
    CalcLine(zeile);
}

// The members of the first area, and the area as their total.
std::vector<sListInfo> TKoAUebersichtReportDescr::Bereichsmitglieder() const {
    std::vector<sListInfo> mitglieder;
    const auto& alle = m_stellenschema->GetListIncl();
    const auto erster = std::ranges::find_if(alle, &sListInfo::IsBereich);
    Ref<TKostStelle> bereich;
    if (erster == alle.end() ||
        !m_kreis.GetStelle(bereich.Out(), static_cast<std::int32_t>(erster->nummer)).Ok())
        return mitglieder;
    for (const Ref<TKostStelle>& stelle : bereich->GetKStChilds(m_kreis))
        mitglieder.emplace_back().nummer = stelle->GetNummer();
    mitglieder.push_back(*erster);
    mitglieder.back().flags = 0;
    return mitglieder;
}

bool TKoAUebersichtReportDescr::IsColSortable(std::int32_t) {
    return !m_stellenschema || !m_stellenschema->ContainsItems(TKostLayoutSchema::Detailed);
}

PtString TKoAUebersichtReportDescr::GetUeberschriftGraphik() {
    PtString text;
    if (m_eigeneSpalte) {
        const auto ueberschrift = m_calc.CalcSpUeb(*m_eigeneSpalte, m_sprache);
        text = ueberschrift.zeilen[0];
    }
    const PtDate& datum = m_calc.GetDatum();
    return text + "   " + Uebersetzt("per") + " " + datum.m_bMonat + "." + datum.m_sJahr;
}

// --- settings

void TKoAUebersichtReportDescr::LiesEinstellungen(const QZXMLTree& einstellungen) {
    const std::optional<PtString> vorgabe = Vorgabe("auswertung");
    const std::int32_t nummer = vorgabe ? vorgabe->ToInt() : einstellungen.GetInt("auswertungsnummer", 0);
    Ref<TKostAuswertung> auswertung;
    if (nummer > 0 &&
        TKostAuswertungen(m_kreis).Get(static_cast<std::uint32_t>(nummer), auswertung.Out()).Ok())
        m_auswertung = auswertung;
}

void TKoAUebersichtReportDescr::SchreibeEinstellungen(QZXMLItem& einstellungen) const {
    einstellungen.AddItem("auswertungsnummer", GetNrAW());
}
