#include "reportdefs/flexreport.h"

#include "costcentres/kostenstelle.h"
#include "fwcore/monatjahr.h"
#include "fwcore/qzmanager.h"
#include "fwcore/waehrung.h"
#include "fwcore/xmltree.h"
#include "project/kostkreis.h"
#include "project/progress.h"
#include "project/tkostprojectimp.h"
#include "utilbox/rounding.h"

#include <algorithm>

namespace {

using sSpalte = TKostSpaltenSchema::sSpalte;
using Zelle = TKostFlexReportLine::Zelle;

constexpr std::int32_t sichtbareSchritte = 60;

// Settings of the unit itself stand under these numbers.
bool HatEinstellungen(std::int32_t berichtsart) {
    constexpr std::int32_t planschluessel = 28, kategorien = 34, autohandel = 40;
    return berichtsart != planschluessel && berichtsart != kategorien && berichtsart != autohandel;
}

std::int32_t Zellstatus(const Zellwert& zelle) {
    switch (zelle.art) {
    case Zellwert::Nichts:
        return Zelle::OhneWert;
    case Zellwert::Prozent:
        return Zelle::Prozent;
    case Zellwert::NichtBerechenbar:
        return Zelle::NichtBerechenbar;
    default:
        return 0;
    }
}

} // namespace

TKostFlexReportDescr::TKostFlexReportDescr(TKostKreis& kreis, TKostAuswertung* auswertung,
                                           const PtDate& datum, std::int32_t simulation,
                                           std::int32_t berichtsart)
    : m_kreis(kreis)
    , m_calc(kreis, datum)
    , m_auswertung(Ref<TKostAuswertung>::Hold(auswertung))
    , m_simulation(simulation)
    , m_ohneLeere(kreis.IsNoemptyLines())
    , m_kommentare(kreis, m_calc) {
    m_nTyp = berichtsart;
    if (QZManager* const manager = GetCurrentQZManager()) m_sprache = manager->Arbeitsplatz().GetSprache();
    Ref<TWaehrung> waehrung;
    if (kreis.GetProject()->GetWaehrung(waehrung.Out()).Ok()) m_waehrung = waehrung->GetHauswaehrung();
}

TKostFlexReportDescr::~TKostFlexReportDescr() {
    Leere();
}

void TKostFlexReportDescr::SetAuswertung(TKostAuswertung* auswertung) {
    if (auswertung) m_auswertung = Ref<TKostAuswertung>::Hold(auswertung);
}

void TKostFlexReportDescr::SetSprache(std::int32_t sprache) {
    m_sprache = sprache;
    if (QZManager* const manager = GetCurrentQZManager()) manager->Arbeitsplatz().SetSprache(sprache);
}

void TKostFlexReportDescr::SetWaehrung(const Key& waehrung, double kurs) {
    m_waehrung = waehrung;
    m_calc.SetKurs(kurs);
}

PtString TKostFlexReportDescr::Uebersetzt(const char* text) const {
    return m_kreis.GetProject()->GetTranslation(text, m_sprache);
}

// --- building

void TKostFlexReportDescr::Leere() {
    for (const Ref<Zeile>& zeile : m_zeilen) zeile->LeaveReport();
    m_zeilen.clear();
    m_zellen.clear();
    m_freieZellen = {};
    m_spalten.clear();
    m_kommentare.Vergiss();
    m_reihen.clear();
    m_schritte = m_schritt = 0;
    m_stelleImBericht = -1;
    m_grafikAb = 0;
    m_zweiterTitel = {};
}

std::span<Zelle> TKostFlexReportDescr::NeueZellen() {
    constexpr std::size_t aufVorrat = 4096;
    const std::size_t anzahl = m_spalten.size();
    if (m_freieZellen.size() < anzahl) {
        const std::size_t neue = std::max(anzahl, aufVorrat);
        m_freieZellen = {m_zellen.emplace_back(std::make_unique<Zelle[]>(neue)).get(), neue};
    }
    const std::span<Zelle> zellen = m_freieZellen.first(anzahl);
    m_freieZellen = m_freieZellen.subspan(anzahl);
    return zellen;
}

Status TKostFlexReportDescr::EntfalteSchemen() {
    m_zeilenschema.Clear();
    m_stellenschema.Clear();
    m_spaltenschema.Clear();
    if (!m_auswertung || !m_auswertung->Spalten() || !m_auswertung->Zeilen()) return Status::Failed;
    m_spaltenschema = m_auswertung->Spalten()->Kopie();
    m_zeilenschema = m_auswertung->Zeilen()->Kopie();
    (void)m_zeilenschema->Initialize(m_nTyp, PtDate(0), PtDate(0));
    PtDate von(0), bis(0);
    (void)m_calc.CalcDateMinMaxAw(m_spaltenschema->Spalten(), von, bis);
    if (m_auswertung->Stellen()) m_stellenschema = m_auswertung->Stellen()->Kopie();
    if (FesteStelle()) return Status::Done;
    return m_stellenschema ? m_stellenschema->Initialize(m_nTyp, von, bis) : Status(Status::Failed);
}

Status TKostFlexReportDescr::Init() {
    Leere();
    if (const Status expanded = EntfalteSchemen(); !expanded.Ok()) return expanded;
    for (const sSpalte& spalte : m_spaltenschema->Spalten()) m_spalten.push_back(MakeWertspalte(spalte));
    if (!FesteStelle()) SetShowNumbers(m_spaltenschema->IsNrSpalte());
    if (const Status built = BaueSpalten(); !built.Ok()) return built;
    m_kopfzeilen = 2;
    for (const Wertspalte& spalte : m_spalten)
        m_kopfzeilen = std::max(m_kopfzeilen, spalte.ueberschrift.anzahl);
    m_schritte = BeginneZeilen();
    if (BaueBis(0)) SetGruppentitel(0);
    return Status::Done;
}

Status TKostFlexReportDescr::InitStructure() {
    const bool vorher = std::exchange(m_nurStruktur, true);
    Status built = Init();
    if (built.Ok()) built = BaueAlle();
    m_nurStruktur = vorher;
    return built;
}

Status TKostFlexReportDescr::DeInit() {
    Leere();
    return Status::Done;
}

TKostFlexReportDescr::Wertspalte TKostFlexReportDescr::MakeWertspalte(const sSpalte& spalte,
                                                                      std::uint32_t zeile) const {
    Wertspalte neu{m_calc.Bereite(spalte, m_simulation), m_calc.CalcSpUeb(spalte, m_sprache), zeile};
    if (spalte.grafik) neu.grafik = neu.ueberschrift.zeilen[0] + " " + neu.ueberschrift.zeilen[1];
    return neu;
}

std::int32_t TKostFlexReportDescr::Stellen(const sSpalte& spalte) {
    const bool mitVorzeichen = spalte.art == ArtIstAbweichung || spalte.art == ArtZeilenProzent ||
                               spalte.art == ArtGesamtProzent || spalte.art == ArtProzent ||
                               spalte.art == ArtAbweichung || spalte.art == ArtZweiteZeile;
    return spalte.vorkomma + mitVorzeichen;
}

std::int32_t TKostFlexReportDescr::Breite(const sSpalte& spalte) {
    const std::int32_t stellen = Stellen(spalte);
    return stellen == 0 || spalte.art == ArtLeer ? stellen : stellen + ((stellen - 1) / 3 + 1) / 2;
}

// Asked once for each row of the report.
const TKostSpaltenCalc::Reihe& TKostFlexReportDescr::ReiheOf(std::uint32_t nummer) {
    const auto [reihe, neu] = m_reihen.try_emplace(nummer);
    if (neu) reihe->second = m_calc.BereiteZeile(nummer);
    return reihe->second;
}

void TKostFlexReportDescr::CalcLine(Zeile& zeile) {
    if (m_nurStruktur || zeile.seite & Zeile::OhneWerte) return;
    m_calc.BeginneZeile();
    const TKostSpaltenCalc::Reihe& eigene = ReiheOf(zeile.zeile);
    auto naechste = zeile.Zellen().begin();
    for (const Wertspalte& spalte : m_spalten) {
        const TKostSpaltenCalc::Reihe& reihe = spalte.zeile ? ReiheOf(spalte.zeile) : eigene;
        const Zellwert wert = m_calc.CalcSpalte(spalte.bereit, reihe, zeile.kst);
        Zelle& zelle = *naechste++;
        zelle = {wert.wert, Zellstatus(wert)};
        // In a document an amount of nothing stays blank.
        if (m_druck == vxPrintMod::ReportFile && zelle.status == 0 && spalte.bereit.spalte.art == ArtWert &&
            IsGleich(wert.wert, 0))
            zelle.status = Zelle::OhneWert;
    }
    if (m_mitKommentaren) MarkiereKommentare(zeile);
}

// --- lines

// Whether there is a line at an index, which is built when it is its turn.
bool TKostFlexReportDescr::BaueBis(std::int32_t index) {
    while (index >= std::ssize(m_zeilen) && m_schritt < m_schritte) BaueWeiter(m_schritt++);
    return index >= 0 && index < std::ssize(m_zeilen);
}

const std::vector<Ref<TKostFlexReportLine>>& TKostFlexReportDescr::Zeilen() {
    if (m_schritt == m_schritte) return m_zeilen;
    TProgress progress("Auswertung berechnen", m_schritte - m_schritt, sichtbareSchritte);
    while (m_schritt < m_schritte && progress.Step()) BaueWeiter(m_schritt++);
    return m_zeilen;
}

Status TKostFlexReportDescr::BaueAlle() {
    (void)Zeilen();
    return m_schritt < m_schritte ? Status::Stopped : Status::Done;
}

// A group head becomes the second title where each group has a page. Compact projects leave out the first.
void TKostFlexReportDescr::SetGruppentitel(std::int32_t index) {
    const Zeile& zeile = *m_zeilen[static_cast<std::size_t>(index)];
    if (!zeile.IsGruppenkopf() || !m_seiteJeGruppe) return;
    m_zweiterTitel = {};
    if (index == 0 && m_kreis.GetProject()->IsCompact()) return;
    m_zweiterTitel = PtString(zeile.nummer) + " " + zeile.bezeichnung;
    Ref<TKostStelle> stelle;
    if (!m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(zeile.nummer)).Ok()) return;
    const PtString verantwortlicher = stelle->GetVerantwortlicher();
    if (!verantwortlicher.IsEmpty()) m_zweiterTitel += " (" + verantwortlicher + ")";
}

Status TKostFlexReportDescr::Reiche(std::int32_t index, TFlexReportLine*& out) {
    out = nullptr;
    if (!BaueBis(index)) return Status::Failed;
    SetGruppentitel(index);
    out = Ref<TFlexReportLine>(m_zeilen[static_cast<std::size_t>(index)]).Release();
    return Status::Done;
}

Status TKostFlexReportDescr::GetFirst(TFlexReportLine*& out) {
    m_stelleImBericht = 0;
    return GetNext(out);
}
Status TKostFlexReportDescr::GetNext(TFlexReportLine*& out) {
    const Status found = Reiche(m_stelleImBericht, out);
    if (found.Ok()) ++m_stelleImBericht;
    return found;
}
Status TKostFlexReportDescr::GetPrev(TFlexReportLine*& out) {
    return BaueBis(m_stelleImBericht) ? Reiche(m_stelleImBericht--, out) : GetLast(out);
}
Status TKostFlexReportDescr::GetLast(TFlexReportLine*& out) {
    m_stelleImBericht = GetRowCount() - 1;
    return Reiche(m_stelleImBericht, out);
}

Status TKostFlexReportDescr::GetLineAt(Zeile*& out, std::int32_t index, bool rechnen) {
    out = nullptr;
    if (!BaueBis(index)) return Status::Failed;
    const Ref<Zeile>& zeile = m_zeilen[static_cast<std::size_t>(index)];
    if (rechnen && zeile->kst && !zeile->IsGruppenkopf()) CalcLine(*zeile);
    out = Ref(zeile).Release();
    return Status::Done;
}

Status TKostFlexReportDescr::GetWert(std::int32_t index, std::int32_t col, double& wert,
                                     std::int32_t& status) {
    return BaueBis(index) ? m_zeilen[static_cast<std::size_t>(index)]->GetWert(col, wert, status)
                          : Status(Status::Failed);
}

Status TKostFlexReportDescr::SortPerCol(std::int32_t wertspalte, std::int32_t richtung) {
    if (const Status built = BaueAlle(); !built.Ok()) return built;
    if (m_zeilen.empty()) return Status::Failed;
    if (!IsColSortable(wertspalte) || wertspalte < 0 || wertspalte >= AnzahlWertspalten()) return -2;
    if (richtung != 0 && richtung != 1) return Status::Done;
    const auto wert = [&](const Ref<Zeile>& zeile) {
        return zeile->Zellen()[static_cast<std::size_t>(wertspalte)].wert;
    };
    const auto before = [&](const Ref<Zeile>& a, const Ref<Zeile>& b) {
        return richtung == 1 ? wert(a) > wert(b) : wert(a) < wert(b);
    };
    // Between heads, texts and empty lines, which keep their places.
    const auto fest = [](const Ref<Zeile>& zeile) { return zeile->seite || zeile->nummer == 0; };
    for (auto von = m_zeilen.begin(); von != m_zeilen.end();) {
        const auto bis = std::find_if(von, m_zeilen.end(), fest);
        std::stable_sort(von, bis, before);
        von = std::find_if_not(bis, m_zeilen.end(), fest);
    }
    return Status::Done;
}

void TKostFlexReportDescr::SetHideRange(std::int32_t index) {
    const std::int32_t kopf = std::abs(index);
    if (kopf >= GetRowCount() ||
        !(m_zeilen[static_cast<std::size_t>(kopf)]->format & (Zeile::Kopf | Zeile::OffenerKopf)))
        return;
    for (std::int32_t i = kopf - 1; i >= 0 && m_zeilen[static_cast<std::size_t>(i)]->format & Zeile::Mitglied;
         --i) {
        std::uint32_t& format = m_zeilen[static_cast<std::size_t>(i)]->format;
        format &= ~std::uint32_t{Zeile::Kopf | Zeile::OffenerKopf};
        if (index < 0) format |= Zeile::Kopf;
    }
}

// --- columns

void TKostFlexReportDescr::GetSpaltenFormat(std::int32_t col, std::int32_t& breite, std::int32_t& dezimalen,
                                            std::int32_t& stil) {
    constexpr std::int32_t links = 0, rechts = 2, textspalte = -1;
    const bool dokument = m_druck == vxPrintMod::ReportFile;
    breite = dezimalen = 0;
    stil = -1;
    if (col < 0 || col >= GetAnzahlSpalten()) return;
    if (col < GetAnzahlTextSpalten()) {
        const bool nummern = m_mitNummern && col == 0;
        breite = nummern ? 8 : dokument && !m_mitNummern ? 18 : 25;
        dezimalen = textspalte;
        stil = nummern ? rechts : links;
        return;
    }
    const sSpalte& spalte = m_spalten[static_cast<std::size_t>(col - GetAnzahlTextSpalten())].bereit.spalte;
    breite = dokument ? Stellen(spalte) : Breite(spalte);
    dezimalen = spalte.nachkomma;
    stil = rechts;
}

Status TKostFlexReportDescr::GetHeadLine(std::int32_t zeile, std::int32_t col, PtString& text) {
    text = {};
    const std::int32_t wertspalte = col - GetAnzahlTextSpalten();
    const std::int32_t eigene = zeile - 4 + m_kopfzeilen;
    if (wertspalte >= 0 && wertspalte < AnzahlWertspalten() && eigene >= 0 && eigene < 4)
        text = m_spalten[static_cast<std::size_t>(wertspalte)]
                   .ueberschrift.zeilen[static_cast<std::size_t>(eigene)];
    if (m_druck == vxPrintMod::Print && text.IsEmpty()) text = " ";
    return Status::Done;
}

std::int32_t TKostFlexReportDescr::GetPaperFmt() {
    return m_auswertung && m_auswertung->Spalten() ? m_auswertung->Spalten()->GetFormat() : 0;
}

Status TKostFlexReportDescr::GetSpalteProps(std::int32_t wertspalte, Spalteneigenschaften& out) const {
    out = {};
    if (wertspalte < 0 || wertspalte >= AnzahlWertspalten()) return Status::Failed;
    const sSpalte& spalte = m_spalten[static_cast<std::size_t>(wertspalte)].bereit.spalte;
    out = {spalte.art, spalte.op[0].wertart, spalte.op[0].zeitraum, m_calc.GetSpaltenmonat(spalte.op[0])};
    return Status::Done;
}

// --- texts

PtString TKostFlexReportDescr::GetStdReportName(std::int32_t sprache) {
    return m_kreis.GetProject()->GetTranslation(ControlReportName(m_nTyp), sprache);
}

// What users call the report: its own title, or the name or number of its definition.
PtString TKostFlexReportDescr::Eigenname(const PtString& vorNummer) const {
    if (!m_titel.IsEmpty()) return m_kreis.GetProject()->GetTranslation(m_titel, m_sprache);
    if (!GetNrAW()) return {};
    const PtString name = m_auswertung->GetBezeichnung(m_sprache);
    return name.IsEmpty() ? vorNummer + Uebersetzt("Nr") + ". " + GetNrAW() : name;
}

Status TKostFlexReportDescr::GetUeberschrift(PtString& text) {
    text = Eigenname(Uebersetzt("Auswertung"));
    if (text.IsEmpty()) text = GetStdReportName(m_sprache);
    return Status::Done;
}

Status TKostFlexReportDescr::GetUeberschrift1(PtString& text) {
    text = m_zweiterTitel;
    return Status::Done;
}

PtString TKostFlexReportDescr::GetBezeichnung() {
    const PtString name = GetStdReportName(m_sprache), eigener = Eigenname({});
    return eigener.IsEmpty() ? name : name + ": " + eigener;
}

PtString TKostFlexReportDescr::GetKreisBez() const {
    return m_kreis.GetBez();
}

PtString TKostFlexReportDescr::GetUeberschriftGraphik() {
    const PtDate& datum = m_calc.GetDatum();
    return Uebersetzt("Kostenstellenbezeichnung") + " " + Uebersetzt("per") + " " + datum.m_bMonat + "." +
           datum.m_sJahr;
}

Status TKostFlexReportDescr::GetMandant(TMandant*& out) {
    out = Ref<TMandant>::Hold(m_kreis.GetProject()->GetMandant()).Release();
    return out ? Status::Done : Status::Failed;
}

std::int32_t TKostFlexReportDescr::InSimulation(PtString& name) {
    PtString kurz;
    const bool vorhanden = m_simulation > 0 && m_kreis.GetProject()->GetSimulationBez(
                                                   m_simulation, name, kurz, m_sprache) == m_simulation;
    return vorhanden ? m_simulation : 0;
}

// --- settings

bool TKostFlexReportDescr::DarfSehen(const TKostStelle& stelle) const {
    PtBase* const base = m_kreis.GetStammBase(StammKostenstellen);
    const auto nutzer = base ? Sichtbeschraenkung(*base) : std::nullopt;
    return !nutzer || stelle.HasUserRight(*nutzer);
}

std::optional<PtString> TKostFlexReportDescr::Vorgabe(const PtString& key) const {
    QZManager* const manager = GetCurrentQZManager();
    if (!manager || m_feinsteuerung.IsEmpty()) return std::nullopt;
    return manager->Arbeitsplatz().GetFeinsteuerung(m_feinsteuerung, key);
}

Status TKostFlexReportDescr::ReadXMLData() {
    if (!m_auswertung) (void)TKostAuswertungen(m_kreis).GetDefault(m_auswertung.Out(), m_nTyp);
    PtString text;
    const Status stored = HatEinstellungen(m_nTyp)
                              ? m_kreis.GetKostKreisProperty(static_cast<std::uint32_t>(m_nTyp), text)
                              : Status(Status::Failed);
    QZXMLTree einstellungen;
    if (stored.Ok() && !einstellungen.ReadText(text).Ok()) einstellungen = QZXMLTree();
    LiesEinstellungen(einstellungen);
    return stored;
}

Status TKostFlexReportDescr::WriteXMLData() {
    if (IsFeingesteuert()) return Status::Done;
    if (!HatEinstellungen(m_nTyp)) return Status::Failed;
    QZXMLTree einstellungen;
    SchreibeEinstellungen(*einstellungen.GetRootItem());
    PtString text;
    const Status written = einstellungen.WriteText(text);
    return written.Ok() ? m_kreis.SetKostKreisProperty(static_cast<std::uint32_t>(m_nTyp), text) : written;
}

Status TKostFlexReportDescr::FillReportByXML(const QZXMLItem* wunsch) {
    if (!m_auswertung) (void)ReadXMLData();
    return TKostAuswertungen(m_kreis).GetAndConfigFromXML(m_auswertung, wunsch, m_nTyp);
}
