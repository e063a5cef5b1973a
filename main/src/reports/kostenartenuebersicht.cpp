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
        std::int32_t stelle = breite;
        while (stelle > 0 && text.At(stelle) != " " && text.At(stelle) != "-") --stelle;
        if (stelle > 0) {
            zeile = text.Left(text.At(stelle) == "-" ? stelle + 1 : stelle);
            text = text.Mid(stelle + 1);
            continue;
        }
        zeile = text.Left(breite) + ".";
        text = text.Mid(breite);
        text = text.Mid(text.Contains(" ") ? text.Find(" ") : text.Length());
    }
    return zeilen;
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
    std::vector<sListInfo> zeilen = Reihen();
    std::erase_if(zeilen, [](const sListInfo& zeile) { return zeile.attribut == TKostZeile::Text; });
    m_zeilenspalten = static_cast<std::int32_t>(zeilen.size());
    const std::vector<sSpalte> ansichten = Ansichten();
    for (const sSpalte& ansicht : ansichten) {
        const Wertspalte erste = MakeWertspalte(ansicht);
        // Charts show the first group.
        const bool inGrafik = &ansicht == &ansichten.front();
        for (const sListInfo& zeile : zeilen) {
            Wertspalte& spalte = m_spalten.emplace_back(erste);
            spalte.zeile = zeile.nummer;
            const PtString name = m_kreis.GetZeilenBezeichnung(zeile.nummer, false, m_sprache);
            const PtString kurz = m_kreis.GetZeilenBezeichnung(zeile.nummer, true, m_sprache);
            const PtString unten = kurz.IsEmpty() ? name : kurz;
            spalte.grafik = inGrafik && zeile.format & TKostLayoutSchema::Grafik ? unten : PtString();
            if (m_kreis.IsKommune()) {
                spalte.ueberschrift = {4, Umbrochen(name, Breite(ansicht) + ansicht.nachkomma)};
            } else if (ansichten.size() == 1) {
                spalte.ueberschrift = {2, {zeile.nummer, unten, {}, {}}};
                if (!kurz.IsEmpty()) spalte.kurzname = 1;
            } else {
                // The first column of a group says what the group shows.
                auto& texte = spalte.ueberschrift.zeilen;
                if (&zeile != &zeilen.front()) texte = {};
                spalte.ueberschrift = {4, {texte[0], texte[1], zeile.nummer, unten}};
                if (!kurz.IsEmpty()) spalte.kurzname = 3;
            }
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
        m_zweiterTitel += " per " + ueberschrift.zeilen[1];
        break;
    }
}

Status TKoAUebersichtReportDescr::SetSpalte(sSpalte& spalte) {
    const auto uebernimm = [](sSpalte& ziel, const sSpalte& quelle) {
        ziel.op[0].wertart = quelle.op[0].wertart;
        ziel.op[0].betrag = quelle.op[0].betrag;
        ziel.op[0].zeitraum = quelle.op[0].zeitraum;
    };
    if (!m_eigeneSpalte) {
        m_eigeneSpalte.emplace();
        const TKostSpaltenSchema* const schema = m_auswertung ? m_auswertung->Spalten() : nullptr;
        if (schema && !schema->Spalten().empty()) uebernimm(*m_eigeneSpalte, schema->Spalten()[0]);
        uebernimm(spalte, *m_eigeneSpalte);
        return Status::Failed;
    }
    const TKostSpaltenSchema::Operand &alt = m_eigeneSpalte->op[0], &neu = spalte.op[0];
    if (alt.wertart == neu.wertart && alt.betrag == neu.betrag && alt.zeitraum == neu.zeitraum)
        return Status::Failed;
    uebernimm(*m_eigeneSpalte, spalte);
    return Status::Done;
}

std::int32_t TKoAUebersichtReportDescr::HasActionHead(std::int32_t aktion, std::int32_t bereich, std::int32_t,
                                                      bool) {
    return bereich != 0 ? aktion == 0 || aktion == 3 : aktion == 1 || aktion == 4;
}

std::span<const TKostFlexReportDescr::Textspalte> TKoAUebersichtReportDescr::Textspalten() const {
    static constexpr Textspalte mitNummer[] = {{Textspalte::Nummer, 9}, {Textspalte::Bezeichnung, 24}},
                                ohne[] = {{Textspalte::Bezeichnung, 25, 17}};
    return GetShowNumbers() ? std::span<const Textspalte>(mitNummer) : ohne;
}

// The names of rows are broken into lines that fit where nothing else stands there.
bool TKoAUebersichtReportDescr::KuerztUeberschriften() const {
    return !m_kreis.IsKommune();
}

// Documents leave room for thousands separators, too.
void TKoAUebersichtReportDescr::GetSpaltenFormat(std::int32_t col, std::int32_t& breite,
                                                 std::int32_t& dezimalen, std::int32_t& stil) {
    TKostFlexReportDescr::GetSpaltenFormat(col, breite, dezimalen, stil);
    const std::int32_t wertspalte = col - GetAnzahlTextSpalten();
    if (wertspalte >= 0 && wertspalte < AnzahlWertspalten())
        breite = Breite(m_spalten[static_cast<std::size_t>(wertspalte)].bereit->spalte);
}

// --- lines

std::int32_t TKoAUebersichtReportDescr::BeginneZeilen() {
    m_seiteJeGruppe = false;
    const bool nurErsterBereich = GetIniWert("Kost", "KoAUebSpezial", 0, "mirsamdi.ini");
    m_stellen = nurErsterBereich ? Bereichsmitglieder() : Stellen();
    const auto hat = [&](std::uint32_t flag) { return m_stellenschema->ContainsItems(flag); };
    m_faltbar = m_stellenschema->GetKStSelection() == 0 && !hat(TKostLayoutSchema::AddParentBefore) &&
                !hat(TKostLayoutSchema::WithoutRange);
    // In documents nothing can be unfolded.
    std::erase_if(m_stellen, [&](const sListInfo& stelle) {
        const bool gefaltet = !stelle.IsBereich() && stelle.flags & TKostLayoutSchema::Detailed &&
                              !(stelle.flags & TKostLayoutSchema::Expanded);
        return stelle.nummer == 0 || (m_druck == vxPrintMod::ReportFile && gefaltet);
    });
    return static_cast<std::int32_t>(m_stellen.size());
}

void TKoAUebersichtReportDescr::BaueWeiter(std::int32_t schritt) {
    const sListInfo& stelle = m_stellen[static_cast<std::size_t>(schritt)];
    const bool offen = stelle.flags & TKostLayoutSchema::Expanded;
    Zeile& zeile = AddStelle(stelle);
    zeile.kst = stelle.nummer;
    zeile.format |= TKostLayoutSchema::Grafikgruppe1;
    if (stelle.IsBereich()) zeile.format |= TKostLayoutSchema::Fett;
    if (m_faltbar && stelle.flags & TKostLayoutSchema::Detailed)
        zeile.format |= stelle.IsBereich() ? (offen ? Zeile::Kopf : Zeile::OffenerKopf)
                                           : Zeile::Mitglied | (offen ? Zeile::OffenerKopf : Zeile::Kopf);
    CalcLine(zeile);
}

// The members of the first area, and the area as their total.
std::vector<sListInfo> TKoAUebersichtReportDescr::Bereichsmitglieder() const {
    std::vector<sListInfo> mitglieder;
    const auto& alle = Stellen();
    const auto erster = std::ranges::find_if(alle, &sListInfo::IsBereich);
    Ref<TKostStelle> bereich;
    if (erster == alle.end() ||
        !m_kreis.GetStelle(bereich.Out(), static_cast<std::int32_t>(erster->nummer)).Ok())
        return mitglieder;
    for (const Ref<TKostStelle>& stelle : bereich->GetKStChilds(m_kreis))
        if (DarfSehen(*stelle)) mitglieder.emplace_back().nummer = stelle->GetNummer();
    mitglieder.push_back(*erster);
    mitglieder.back().flags = 0;
    return mitglieder;
}

bool TKoAUebersichtReportDescr::IsColSortable(std::int32_t) {
    return !m_stellenschema || !m_stellenschema->ContainsItems(TKostLayoutSchema::Detailed);
}

PtString TKoAUebersichtReportDescr::GetUeberschriftGraphik() {
    constexpr const char* werte[] = {"Ist", "Plan", "Soll"};
    constexpr const char* betraege[] = {" Betrag", " fix", " var", " Menge"};
    constexpr const char* zeiten[] = {" mtl.", " lfd. Jahr", " Jahr", " alle Jahre"};
    PtString text;
    if (m_eigeneSpalte) {
        const TKostSpaltenSchema::Operand& op = m_eigeneSpalte->op[0];
        if (op.wertart < std::ssize(werte)) text += Uebersetzt(werte[op.wertart]);
        if (op.betrag < std::ssize(betraege)) text += " " + Uebersetzt(betraege[op.betrag]);
        if (op.zeitraum < std::ssize(zeiten)) text += " " + Uebersetzt(zeiten[op.zeitraum]);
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

Status TKoAUebersichtReportDescr::WriteXMLData() {
    return IsFeingesteuert() ? Status(Status::Failed) : TKostFlexReportDescr::WriteXMLData();
}

void TKoAUebersichtReportDescr::SchreibeEinstellungen(QZXMLItem& einstellungen) const {
    einstellungen.AddItem("auswertungsnummer", GetNrAW());
}
