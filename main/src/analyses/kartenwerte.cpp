// The figures of a scorecard: what the data cube answers for its lines.
#include "costcentres/kostenstelle.h"
#include "fwcore/fibuproject.h"
#include "fwcore/monatjahr.h"
#include "fwcore/tmandant.h"
#include "kartenxml.h"
#include "liquidity/kennzahlen.h"
#include "project/progress.h"
#include "project/tkostprojectimp.h"

#include <algorithm>

inline namespace zerna {

namespace {

using Karte = TKostBalancedScoreCard;

constexpr std::int32_t bilanz = 1, kennzahl = 6; // kinds of cells
constexpr std::int32_t monateImJahr = 12;

// 0 is the month of the cube's date, 1 the one before; Frage turns the number into an offset by
// its negative.
bool IsMonat(std::int32_t monat) {
    return monat == 0 || monat == 1;
}

TIdentifikation ZelleOf(const Karte::Einstellung& zeile) {
    WerteDefinition werte;
    TIdentifikation zelle, bis;
    (void)ScanFrom(zeile.definition, werte, zelle, bis);
    return zelle;
}

// The accounting plans neither accounts nor positions of the balance sheet.
bool HatNiePlan(const TIdentifikation& zelle) {
    return zelle.art == bilanz || zelle.IsKonto();
}

// Its cost centre, or its scheme of key figures.
std::optional<TIdentifikation> RahmenOf(TIdentifikation zelle) {
    if (!zelle.IsKost() && zelle.art != kennzahl) return std::nullopt;
    zelle.zeile = {};
    zelle.kennzahl = 0;
    return zelle;
}

// Without accounting, and for cells that are no key figure, these are default limits.
Rechnungswesen::Grenzen Kennzahlgrenzen(TKostProjectImp* project, const TIdentifikation& zelle) {
    TMandant* const mandant = project ? project->GetMandant() : nullptr;
    Ref<TFibuProject> fibu;
    const bool hasFibu = mandant && mandant->GetProject(TFibuProject::Art, fibu.Out()).Ok();
    return hasFibu && zelle.art == kennzahl ? fibu->GetGrenzen(zelle) : Rechnungswesen::Grenzen();
}

void Nenne(const Rechnungswesen::Grenzen& grenzen, bool& kleinerIstBesser, double& grenze1, double& grenze2,
           double& geringfuegig) {
    kleinerIstBesser = grenzen.kleinerIstBesser;
    grenze1 = grenzen.grenze1;
    grenze2 = grenzen.grenze2;
    geringfuegig = grenzen.geringfuegig;
}

// Older programs had no field for the plan of a position of the balance sheet. Who wanted to see its
// deviation in percent entered it as the small amount.
void Konvertiere(Karte::Einstellung& zeile) {
    // The small amount moves into the plan and becomes 0, or it would count as a small amount as
    // well. Lines without percent limits, with the previous year as comparison or with a plan of
    // their own keep it.
    const bool hasProzente = !IsGleich(zeile.grenze1, 0) || !IsGleich(zeile.grenze2, 0);
    if (ZelleOf(zeile).art == bilanz && hasProzente && !zeile.mitVorjahr && !zeile.HasEigenenPlan())
        zeile.plan = std::exchange(zeile.geringfuegig, 0);
}

} // namespace

// --- limits, and what a figure is compared with

Status TKostBalancedScoreCard::GetMinMax(bool& eigeneGrenzen, bool& kleinerIstBesser, double& grenze1,
                                         double& grenze2, double& geringfuegig, const Zeile& zeile) const {
    const sBSCLine* const found = GetBSCLine(zeile);
    eigeneGrenzen = found && found->eigeneGrenzen;
    Nenne(found ? Rechnungswesen::Grenzen(*found) : Rechnungswesen::Grenzen(), kleinerIstBesser, grenze1,
          grenze2, geringfuegig);
    return found ? Status::Done : Status::Failed;
}

Status TKostBalancedScoreCard::SetMinMax(bool eigeneGrenzen, bool kleinerIstBesser, double grenze1,
                                         double grenze2, double geringfuegig, const Zeile& zeile) {
    sBSCLine* const found = Find(zeile);
    if (!found) return Status::Failed;
    found->eigeneGrenzen = eigeneGrenzen;
    static_cast<Rechnungswesen::Grenzen&>(*found) = {kleinerIstBesser, grenze1, grenze2, geringfuegig};
    // New limits change only the judgement, so the stored results are judged again without asking
    // the cube.
    for (const std::int32_t monat : {0, 1}) (void)RechneMinMax(zeile, monat);
    return Status::Done;
}

// These are the accounting's limits, whatever the line has set; RechneMinMax uses them for key
// figures as long as eigeneGrenzen is off.
Status TKostBalancedScoreCard::GetLimitsDW(bool& kleinerIstBesser, double& grenze1, double& grenze2,
                                           double& geringfuegig, const Zeile& zeile) const {
    const sBSCLine* const found = GetBSCLine(zeile);
    const TIdentifikation zelle = found ? ZelleOf(*found) : TIdentifikation();
    Nenne(Kennzahlgrenzen(m_project.Get(), zelle), kleinerIstBesser, grenze1, grenze2, geringfuegig);
    return found ? Status::Done : Status::Failed;
}

Status TKostBalancedScoreCard::GetComparsionValue(bool& mitVorjahr, double& plan, const Zeile& zeile) const {
    const sBSCLine* const found = GetBSCLine(zeile);
    mitVorjahr = found && found->mitVorjahr;
    plan = found ? found->plan : 0;
    return found ? Status::Done : Status::Failed;
}

Status TKostBalancedScoreCard::SetComparsionValue(bool mitVorjahr, double plan, const Zeile& zeile) {
    sBSCLine* const found = Find(zeile);
    if (!found) return Status::Failed;
    found->mitVorjahr = mitVorjahr;
    found->plan = plan;
    // The comparison itself may now come from another place, so here the cube is asked again,
    // where SetMinMax only judges anew.
    for (const std::int32_t monat : {0, 1}) (void)Frage(*found, monat); // GetWert tells what came of it
    return Status::Done;
}

// Only month 0 counts, as its last Frage left it. A comparison with the previous year is no plan.
bool TKostBalancedScoreCard::HasValidPlan(const Zeile& zeile) const {
    const sBSCLine* const found = GetBSCLine(zeile);
    return found && !found->mitVorjahr && found->ergebnisse[0].vergleich.status.Ok();
}

// --- asking the cube

Status TKostBalancedScoreCard::Aktualisiere(bool geladenes) {
    Status read;
    // With geladenes the content in memory is used as it stands. If reading fails, the rest still
    // runs with what is in memory, and the failure is returned at the end.
    if (!geladenes) read = m_record ? m_record->Refresh() : Status(Status::Failed);
    if (!geladenes && read.Ok()) read = LoadXMLContent();
    if (m_version < Version) {
        for (sBSCGroup& gruppe : m_gruppen) std::ranges::for_each(gruppe.zeilen, Konvertiere);
        // Set whether or not saving works, so the lines aren't converted twice in memory.
        m_version = Version;
        // While somebody else edits the card it stays as it is, to be converted the next time.
        if (!geladenes && read.Ok()) (void)Sichere();
    }

    // The sources were handed out by the old cube, so they go before it. The next Frage opens both
    // again.
    m_quellen.clear();
    m_wuerfel.Clear();
    std::int32_t anzahl = 0;
    for (std::int32_t gruppe = 0; gruppe < Gruppen; ++gruppe) anzahl += GetCodeCount(gruppe);
    TProgress progress("Kennzahlen ermitteln", anzahl, 0);
    for (sBSCGroup& gruppe : m_gruppen) {
        for (sBSCLine& zeile : gruppe.zeilen) {
            for (const std::int32_t monat : {0, 1}) (void)Frage(zeile, monat);
            (void)progress.Step();
        }
    }
    return read;
}

// The cube is opened when first needed and then kept until Aktualisiere clears it. Without a
// project or client there is none, and callers must cope with null.
TWuerfel* TKostBalancedScoreCard::OpenWuerfel() {
    const TMandant* const mandant = m_project ? m_project->GetMandant() : nullptr;
    if (m_wuerfel || !mandant) return m_wuerfel.Get();
    m_wuerfel = MakeRef<TWuerfel>();
    PtDate datum(0);
    (void)m_project->GetPrognoseDatum(datum);
    // Stays 0 if PruefeGesamtsicht doesn't agree; the cube is then there, but no range was loaded
    // into it.
    m_bereich = 0;
    if (PruefeGesamtsicht(mandant->GetBase(), "Eine Scorecard zeigt").Ok()) m_bereich = LadeBereich(datum);
    return m_wuerfel.Get();
}

std::uint32_t TKostBalancedScoreCard::LadeBereich(const PtDate& datum) {
    std::uint32_t kreise = 0;
    (void)m_project->GetFibuBuKreisKost(kreise);
    return m_wuerfel->LoadBereich(m_project->GetMandant()->GetMandantNr(), datum, kreise);
}

Status TKostBalancedScoreCard::GetWuerfel(TWuerfel*& out) {
    // Hands out a reference of its own, which the caller has to give back; m_wuerfel keeps the
    // card's.
    out = Ref<TWuerfel>::Hold(OpenWuerfel()).Release();
    return out ? Status::Done : Status::Failed;
}

TDataInterface* TKostBalancedScoreCard::OpenQuelle(const TIdentifikation& zelle) {
    const PtString name = analyses::QuelleOf(zelle);
    // The entry is made before opening, so a source that can't be opened stays as null and isn't
    // tried again for each line until the map is cleared.
    const auto [quelle, isNew] = m_quellen.try_emplace(name);
    if (!isNew || !OpenWuerfel()) return quelle->second.Get();
    const Status opened = m_wuerfel->GetDataInterface(m_bereich, name, quelle->second.Out());
    // Where the accounting has not begun the fiscal year yet, it has the months before.
    PtDate beginn(0), ende(0);
    // A source opened this way belongs to another range than m_bereich, so FrageWert has to ask
    // key figures with quelle.bereich.
    if (!opened.Ok() && !zelle.IsKost() && m_wuerfel->GetNextWj(m_bereich, beginn, ende, -1).Ok())
        (void)m_wuerfel->GetDataInterface(LadeBereich(ende), name, quelle->second.Out());
    return quelle->second.Get();
}

// Asks for the name of a single key figure as a probe; the answer is yes if its source can be
// opened and knows the name.
bool TKostBalancedScoreCard::TestForKennzahl() {
    TIdentifikation bankguthaben;
    bankguthaben.SetKennzahl(m_project && m_project->IsCompact() ? 4 : 3, 3000);
    TDataInterface* const quelle = OpenQuelle(bankguthaben);
    PtString text;
    return quelle &&
           quelle->GetTextValue(bankguthaben, text, TDataInterface::TextSpaltenDefinition::Bezeichnung).Ok();
}

void TKostBalancedScoreCard::SetzeDefinition(sBSCLine& zeile, const PtString& definition) {
    // The same definition again keeps its results. For another one the texts and both months are
    // emptied, so no old figure stands beside a new definition.
    if (zeile.definition == definition) return;
    zeile.definition = definition;
    zeile.text = zeile.zusatz = {};
    zeile.ergebnisse = {};
}

Status TKostBalancedScoreCard::SetDefinition(const PtString& definition, const Zeile& zeile,
                                             std::int32_t monat) {
    sBSCLine* const found = Find(zeile);
    if (!found || !IsMonat(monat)) return Status::Failed;
    SetzeDefinition(*found, definition);
    // Only this month is asked; after a change of definition the other one stays empty until it is
    // asked, too.
    return Frage(*found, monat);
}

Status TKostBalancedScoreCard::Frage(sBSCLine& zeile, std::int32_t monat) {
    Ergebnis& ergebnis = zeile.ergebnisse[static_cast<std::size_t>(monat)];
    ergebnis = {};
    zeile.text = zeile.zusatz = {};
    // The offset -monat makes month 1 the previous one. RechneMinMax follows even after a failure,
    // so the state fits the emptied result.
    const Status asked = FrageWerte(zeile, ergebnis, -monat);
    (void)RechneMinMax(zeile.id, monat);
    return asked;
}

Status TKostBalancedScoreCard::FrageWerte(sBSCLine& zeile, Ergebnis& ergebnis, std::int32_t versatz) {
    using Texte = TDataInterface::TextSpaltenDefinition;
    const TIdentifikation zelle = ZelleOf(zeile);
    TDataInterface* const quelle = OpenQuelle(zelle);
    if (!quelle) return Status::Failed;
    // A cell whose name the source doesn't give is not asked for values.
    if (const Status known = quelle->GetTextValue(zelle, zeile.text, Texte::Bezeichnung); !known.Ok())
        return known;
    // All cost centres together have no name.
    if (const auto rahmen = RahmenOf(zelle))
        (void)quelle->GetTextValue(*rahmen, zeile.zusatz, Texte::Bezeichnung);

    ergebnis.wert = FrageWert(*quelle, zelle, AddWertart::Ist, versatz);
    // The first that applies wins: a plan entered in the line, the previous year, the plan of the
    // cube. For month 1 the previous year is an offset of -1 - 12 = -13 months. A position of the
    // balance sheet with neither of the first two gets no comparison.
    if (zeile.HasEigenenPlan())
        ergebnis.vergleich = {zeile.plan, Status::Done};
    else if (zeile.mitVorjahr)
        ergebnis.vergleich = FrageWert(*quelle, zelle, AddWertart::Ist, versatz - monateImJahr);
    else if (zelle.art != bilanz)
        ergebnis.vergleich = FrageWert(*quelle, zelle, AddWertart::Plan, versatz);
    return Status::Done;
}

TDataInterface::Antwort TKostBalancedScoreCard::FrageWert(TDataInterface& quelle,
                                                          const TIdentifikation& zelle, AddWertart art,
                                                          std::int32_t versatz) {
    const PtDate monat = TMonatJahr::Verschoben(m_wuerfel->GetBereichsDatum(m_bereich).Monat(), versatz);
    WerteDefinition frage;
    // Cells other than cost centres get the month itself, within the range of their source; cost
    // centres get an offset from the cube's date, and none for the current month.
    if (!zelle.IsKost())
        frage = Kennzahlfrage(*m_wuerfel, quelle.bereich, monat);
    else if (versatz != 0)
        frage.periode = {0, versatz, WerteDefinition::TagVersatz};
    frage.periodenModus = 0;
    frage.wertArt = static_cast<std::int32_t>(art);
    frage.planIndex = m_simulation;
    TDataInterface::Antwort antwort;
    antwort.status = quelle.GetWert(zelle, frage, antwort.wert);
    Runde(antwort.wert);
    // Of rows the cube answers so for 0, too.
    if (zelle.IsKost() && antwort.status == TDataInterface::NichtsDa) {
        PtDate beginn(0), ende(0);
        std::int32_t zustand = 0;
        // No data in a month for which the project finds a fiscal year is a real 0; otherwise the
        // answer stays NichtsDa.
        if (m_project->GetWJAt(monat, beginn, ende, zustand, 0).Ok()) antwort.status = Status::Done;
    }
    return antwort;
}

// --- what is shown

Status TKostBalancedScoreCard::RechneMinMax(const Zeile& zeile, std::int32_t monat) {
    sBSCLine* const found = Find(zeile);
    if (!found || !IsMonat(monat)) return Status::Failed;
    Ergebnis& ergebnis = found->ergebnisse[static_cast<std::size_t>(monat)];
    // Only the part with the judgement is replaced; value and comparison in the same result stay.
    Urteil& urteil = ergebnis;
    urteil = Urteil{found->definition.IsEmpty() ? Urteil::OhneDefinition : Urteil::Gut};
    const TIdentifikation zelle = ZelleOf(*found);
    const bool verglichen = ergebnis.vergleich.status.Ok();
    // Without a value there is nothing to judge. A missing comparison ends it, too, unless none
    // was to be expected: then Beurteile measures the value against the small amount.
    if (!ergebnis.wert.status.Ok() || (!verglichen && (found->mitVorjahr || !HatNiePlan(zelle))))
        return Status::Done;
    // A line's own limits go before those of the accounting, which are there for key figures only.
    const bool mitFibugrenzen = zelle.art == kennzahl && !found->eigeneGrenzen;
    urteil =
        Beurteile(ergebnis.wert.wert, verglichen ? std::optional(ergebnis.vergleich.wert) : std::nullopt,
                  mitFibugrenzen ? Kennzahlgrenzen(m_project.Get(), zelle) : Rechnungswesen::Grenzen(*found));
    return Status::Done;
}

Status TKostBalancedScoreCard::GetWert(double& wert, std::int32_t& zustand, bool& geringfuegig,
                                       const Zeile& zeile, std::int32_t was, std::int32_t monat) const {
    const sBSCLine* const found = GetBSCLine(zeile);
    // State and small-amount flag are given whichever value is asked for; a line or month that
    // isn't there gives an empty result.
    const Ergebnis ergebnis =
        found && IsMonat(monat) ? found->ergebnisse[static_cast<std::size_t>(monat)] : Ergebnis();
    zustand = ergebnis.zustand;
    geringfuegig = ergebnis.geringfuegig;
    const Status abweichung = ergebnis.abweichung ? Prozentwert : TDataInterface::NichtsDa;
    switch (was) {
    case Vergleich:
        wert = ergebnis.vergleich.wert;
        return ergebnis.vergleich.status;
    case Abweichung:
        wert = ergebnis.abweichung.value_or(0);
        return abweichung;
    case Verhaeltnis:
        wert = ergebnis.verhaeltnis;
        return abweichung;
    default:
        wert = ergebnis.wert.wert;
        return ergebnis.wert.status;
    }
}

} // namespace zerna
