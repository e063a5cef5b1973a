/*
 * Reads risks and their impacts on the plan from a data file, lists them, and chooses which of
 * them a plan alternative counts. Each line of a file becomes one impact record, which is copied
 * into every fiscal year that it reaches; a set of numbers shared by all lines of the file sees to
 * it that old impacts are removed once only. The list walks the same years and impacts the other
 * way and drops what earlier years have shown. The choice is kept per alternative and year, and
 * can be read back as text.
 */
#include "risks.h"

#include "report.h"
#include "table.h"

#include "costcentres/stellenverwaltung.h"
#include "planning/risiken.h"
#include "planning/risikosimulation.h"
#include "project/kostwj.h"
#include "rows/kostart.h"
#include "utilbox/numbers.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textlist.h"

#include <set>

namespace {

using Impacts = TKostRisikoAuswirkungContainer;

// The highest number that Take accepts for a risk.
constexpr std::int32_t lastNumber = 999'999;
constexpr const char* notChosen = "the risks could not be chosen";

// By Impacts::Typ.
const std::vector<PtString> kinds{"Eintritt", "Maßnahme"};
// The text itself is stored, unlike the kinds above, of which the position is stored. The first
// one stands in where a line names none.
const std::vector<PtString> rhythms{"Monatlich", "Vierteljährlich", "Halbjährlich"};

Ref<TKostRisikoContainer> RisksOf(const TKostWJ& year) {
    Ref<TKostRisikoContainer> risks;
    year.GetRisikoContainer(risks.Out());
    return risks;
}

// Gathers the references first, so that RemoveImpacts can delete the impacts while it goes through
// the result.
std::vector<Ref<TKostRisikoAuswirkung>> ImpactsOf(const TKostRisiko& risk) {
    std::vector<Ref<TKostRisikoAuswirkung>> all;
    for (const Impacts::Typ kind : {Impacts::Eintritt, Impacts::Massnahmen}) {
        Impacts impacts(risk, kind);
        for (const Ref<TKostRisikoAuswirkung>& impact : Walk<TKostRisikoAuswirkung>(impacts))
            all.push_back(impact);
    }
    return all;
}

// --- from a file

std::uint32_t ReadCostType(const PtString& text, TKostKreis& unit) {
    const std::uint32_t number = ReadRow(text, unit);
    Ref<TKostZeile> row;
    // The row has to exist and be a Kostenart; both faults get the same message.
    if (!unit.GetZeile(row.Out(), static_cast<std::int32_t>(number)).Ok() || !row->IsKostenart())
        throw Refused{"risks change the plan of a Kostenart, and \"" + text + "\" is none"};
    return number;
}

std::uint32_t ReadPlannedCostCentre(const PtString& text, TKostKreis& unit) {
    const Ref<TKostStelle> costCentre = ReadCostCentre(text, unit);
    if (costCentre->IsBereich()) throw Refused{text + " is an area; name one of its cost centres"};
    if (!DarfSehen(*unit.GetMandantBase(), *costCentre)) throw Refused{"you may not see cost centre " + text};
    return costCentre->GetNummer();
}

// "1.200,00" or "15 %"
void ReadChange(const PtString& text, Risikoauswirkung& impact) {
    // "15 %" sets the mark for percentages and leaves "15" to be read; "1.200,00" is read whole as
    // 1200, with the comma for decimals and the point for thousands.
    impact.m_nBetragsArt = text.Right(1) == "%";
    const PtString number = impact.m_nBetragsArt ? text.Left(text.Length() - 1).Trim() : text;
    const std::optional<double> change = ParseAmount(number.Utf8(), ',', '.');
    if (!change) throw Refused{"\"" + text + "\" is neither an amount nor a percentage like 15 %"};
    impact.m_dWert = *change;
}

std::int32_t ReadTimes(const PtString& text) {
    // An empty cell means once. ParseNumber32 yields nothing for other text, and that is refused
    // together with 0 and 1001.
    const std::optional<std::uint32_t> times = text.IsEmpty() ? 1 : ParseNumber32(text);
    if (!times || *times < 1 || *times > 1000) throw Refused{"\"Anzahl\" is 1 to 1000"};
    return static_cast<std::int32_t>(*times);
}

// All but the risk that it belongs to.
Ref<Risikoauswirkung> ReadImpact(const DataLine& line, TKostKreis& unit) {
    // The record belongs to no risk yet, so AddImpact can put copies of it under the risk of each
    // year.
    const auto impact = MakeRef<Risikoauswirkung>(*unit.GetMandantBase());
    impact->m_nKostKreis = unit.GetKostKreisNr();
    impact->m_ulTyp =
        line["Art"].IsEmpty() ? Impacts::Eintritt : static_cast<std::uint32_t>(ReadWord(line["Art"], kinds));
    impact->m_ulKSt = ReadPlannedCostCentre(line["Kostenstelle"], unit);
    impact->m_ulZeile = ReadCostType(line["Zeile"], unit);
    ReadChange(line["Änderung"], *impact);
    impact->m_dateErstmals = ReadBegin(line);
    // The file must have this column, but its cell may still be empty in a line.
    if (line["Ab"].IsEmpty()) throw Refused{"\"Ab\" is missing, the month from which on it counts"};
    impact->m_nAnzahl = ReadTimes(line["Anzahl"]);
    const PtString rhythm = line["Rhythmus"];
    impact->m_strPeriodizitaet = rhythm.IsEmpty() ? rhythms.front() : rhythms[ReadWord(rhythm, rhythms)];
    return impact;
}

// In all fiscal years.
void RemoveImpacts(TKostKreis& unit, std::int32_t number) {
    // Impacts of the other unit under the same number stay. One that the user may not see refuses
    // the line, so nobody replaces values unknown to them.
    for (const Ref<TKostWJ>& year : unit.AlleWJ()) {
        Ref<TKostRisiko> risk;
        // A year without this risk has nothing to remove.
        if (!RisksOf(*year)->Get(risk.Out(), number).Ok()) continue;
        for (const Ref<TKostRisikoAuswirkung>& impact : ImpactsOf(*risk)) {
            if (impact->GetDBObj()->m_nKostKreis != unit.GetKostKreisNr()) continue;
            if (!IsVisible(unit, impact->GetDBObj()->m_ulKSt))
                throw Refused{"risk " + PtString(number) + " also changes what you may not see"};
            const RecordLock lock(impact->GetDBObj());
            Accept(impact->DeleteDBObj());
        }
    }
}

void AddImpact(const TKostWJ& year, std::int32_t number, const PtString& name,
               const Risikoauswirkung& impact) {
    Ref<TKostRisiko> risk;
    Accept(TKostRisiko::GetOrCreate(risk.Out(), year, number));
    // An empty cell keeps the name that the risk has, so further lines for the same risk need not
    // repeat it.
    if (!name.IsEmpty()) Edit(*risk, [&] { risk->GetDBObj()->m_strBezeichnung = name; });
    Accept(Impacts(*risk, static_cast<Impacts::Typ>(impact.m_ulTyp)).AddKopie(impact));
}

// Each fiscal year has risks of its own, so one that goes on is entered in all that it reaches.
void Take(TKostKreis& unit, const DataLine& line, std::set<std::int32_t>& replaced) {
    // Traced for two lines with number 7: the first finds 7 not yet replaced, removes the old
    // impacts in all years and adds its own. The second only adds, so the risk ends up with both.
    const std::int32_t number = ReadNumber(line, lastNumber);
    const Ref<Risikoauswirkung> impact = ReadImpact(line, unit);
    std::vector<Ref<TKostWJ>> years;
    std::ranges::copy_if(unit.AlleWJ(), std::back_inserter(years), [&](const Ref<TKostWJ>& year) {
        return TKostRisikoAuswirkung::IsIn(*impact, *year);
    });
    // Tested before anything is removed, so a line that reaches no year leaves the old impacts
    // alone.
    if (years.empty()) throw Refused{"there is no fiscal year for \"" + line["Ab"] + "\""};
    if (!replaced.contains(number)) RemoveImpacts(unit, number);
    for (const Ref<TKostWJ>& year : years) AddImpact(*year, number, line["Bezeichnung"], *impact);
    // Noted last, so a line that was refused on the way doesn't count as having replaced the risk.
    replaced.insert(number);
}

// --- as a table

std::vector<PtString> Cells(const TKostRisiko& risk, const TKostRisikoAuswirkung& impact, TKostKreis& unit) {
    // The cells have to keep the order of the columns in ListRisks.
    const Risikoauswirkung& record = *impact.GetDBObj();
    Ref<TKostZeile> row;
    (void)unit.GetZeile(row.Out(), static_cast<std::int32_t>(record.m_ulZeile));
    const auto costType = row.As<TKostArt>();
    // The currency is named only for amounts of a Kostenart that is planned in one; a percentage
    // has none. For a row that is no Kostenart, costType is empty and the test stops there.
    const bool isForeign = costType && costType->GetPlaneingabeWaehrung() && !impact.IsProzentual();
    const PtString currency = isForeign ? " " + costType->GetWaehrungISO() : PtString();
    return {record.m_ulRisiko,
            risk.GetDBObj()->m_strBezeichnung,
            record.m_ulTyp < kinds.size() ? kinds[record.m_ulTyp] : PtString(),
            record.m_nKostKreis + 1,
            record.m_ulKSt,
            record.m_ulZeile,
            AmountText(record.m_dWert) + (impact.IsProzentual() ? " %" : currency),
            StrmFmt(record.m_dateErstmals, 5).Text(),
            PtString(impact.GetAnzahl()) +
                (impact.GetAnzahl() > 1 ? ", " + record.m_strPeriodizitaet : PtString()),
            AmountText(impact.BerechneGesamtBetrag(&unit, 0)) + currency};
}

} // namespace

ImportResult ImportRisks(TKostKreis& unit, const PtString& file) {
    // Lives as long as the whole file is read, since its lines have to know of each other.
    std::set<std::int32_t> replaced;
    return TakeLines(ReadDataFile(file,
                                  {"Nummer", "Bezeichnung", "Art", "Kostenstelle", "Zeile", "Änderung", "Ab",
                                   "Anzahl", "Rhythmus"},
                                  {"Art", "Kostenstelle", "Zeile", "Ab"}),
                     unit, 0, "Nummer", [&](const DataLine& line) { Take(unit, line, replaced); });
}

void ListRisks(Installation& installation) {
    Table table({{"Risk", TableColumn::Key},
                 {"Name"},
                 {"Kind"},
                 {"Unit", TableColumn::Key},
                 {"Cost centre", TableColumn::Key},
                 {"Row", TableColumn::Key},
                 {"Change", TableColumn::Value},
                 {"From"},
                 {"Times"},
                 {"Total", TableColumn::Value}});
    TKostProjectImp& project = installation.Project();
    // A risk without impacts has no cost centre by which to judge it, so it is shown only to those
    // without restrictions.
    const bool seesAll = !Sichtbeschraenkung(*project.GetKostKreis(0)->GetMandantBase());
    std::set<std::vector<PtString>> listed; // of the years before, from which some go on
    for (const Ref<TKostWJ>& year : project.GetKostKreis(0)->AlleWJ()) {
        std::vector<std::vector<PtString>> lines;
        const Ref<TKostRisikoContainer> risks = RisksOf(*year);
        for (const Ref<TKostRisiko>& risk : Walk<TKostRisiko>(*risks)) {
            const auto impacts = ImpactsOf(*risk);
            // What it changed may be gone.
            if (impacts.empty() && seesAll)
                lines.push_back({risk->GetDBObj()->m_ulNummer, risk->GetDBObj()->m_strBezeichnung});
            for (const Ref<TKostRisikoAuswirkung>& impact : impacts) {
                // Turns the stored unit into index 0 or 1, whatever other number it is.
                TKostKreis& unit = *project.GetKostKreis(impact->GetDBObj()->m_nKostKreis != 0);
                if (IsVisible(unit, impact->GetDBObj()->m_ulKSt))
                    lines.push_back(Cells(*risk, *impact, unit));
            }
        }
        // Compared with earlier years alone, as the set grows after this loop: two equal lines of
        // one year both appear, and the same line in the next year does not.
        for (const std::vector<PtString>& line : lines)
            if (!listed.contains(line)) table.Add(line);
        listed.insert(lines.begin(), lines.end());
    }
    table.Print();
}

void ChooseRisks(TKostProjectImp& project, std::int32_t alternative, const PtString& risks, bool measures) {
    const TKostRisikoSimulationen simulations(project);
    Ref<TKostRisikoSimulation> simulation;
    if (!simulations.Get(simulation.Out(), alternative).Ok())
        Require(simulations.CreateSimulation(simulation.Out(), alternative), notChosen);
    // Starts with all ranges and loses those that a risk was found for in any year. For "3-5;9"
    // with risk 4 alone, 9 remains and is named in the failure. "chosen" stays whole, so that risk
    // 5 still matches after 4 has struck out the range.
    std::vector<TKostStelle::Intervall> missing = ReadRanges(risks);
    const std::vector<TKostStelle::Intervall> chosen = missing;
    for (const Ref<TKostWJ>& year : project.GetKostKreis(0)->AlleWJ()) {
        // The former choice goes first, so the alternative holds just what is named now.
        for (const Risikowahl& item : simulation->GetSimulationsItems(*year))
            Require(simulation->DeleteSimulationsItem(*year, item.risiko), notChosen);
        const Ref<TKostRisikoContainer> there = RisksOf(*year);
        for (const Ref<TKostRisiko>& risk : Walk<TKostRisiko>(*there)) {
            const std::uint32_t number = risk->GetDBObj()->m_ulNummer;
            const auto isIn = [&](const auto& range) { return range.von <= number && number <= range.bis; };
            if (std::ranges::none_of(chosen, isIn)) continue;
            Require(simulation->SetSimulationsItem(*year, {number, true, measures}), notChosen);
            std::erase_if(missing, isIn);
        }
    }
    if (!missing.empty())
        throw Failure{"there is no risk " + PtString(missing.front().von) +
                      "; \"zerna-host list risks\" shows them"};
}

// Empty where the alternative is no risk simulation or has none stored.
PtString ChosenRisks(TKostProjectImp& project, std::int32_t alternative) {
    std::int32_t changed = 0;
    Ref<TKostRisikoSimulation> simulation;
    if (!project.IsSimulationRisikosimulation(alternative, changed) ||
        !TKostRisikoSimulationen(project).Get(simulation.Out(), alternative).Ok())
        return {};
    // Joins the years: a risk chosen in several is named once, and measures in a single year are
    // enough for the addition.
    std::set<std::uint32_t> numbers;
    bool measures = false;
    for (const Ref<TKostWJ>& year : project.GetKostKreis(0)->AlleWJ()) {
        for (const Risikowahl& item : simulation->GetSimulationsItems(*year)) {
            numbers.insert(item.risiko);
            measures |= item.massnahmen;
        }
    }
    PtString text = Joined(numbers);
    if (measures) text += " with measures";
    // IsSimulationRisikosimulation has filled this number; 0 adds nothing to the text.
    return changed ? text + ", of " + changed : text;
}
