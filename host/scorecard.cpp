// The client's standard scorecard, in the month of forecasts and the one before, and the file that says what
// it shows.
#include "analysis.h"
#include "table.h"
#include "takelines.h"

#include "analyses/balancedscorecards.h"
#include "fwcore/monatjahr.h"
#include "utilbox/numbers.h"
#include "utilbox/strmfmt.h"

#include <set>

namespace {

using Card = TKostBalancedScoreCard;

constexpr const char* notChanged = "the scorecard stays as it was";

// --- from a file

const std::vector<PtString> columns{"Gruppe",  "Bezeichnung", "Quelle",      "Nummer",   "Kostenstelle",
                                    "Grenzen", "Besser",      "Geringfügig", "Vergleich"};
const std::vector<PtString> directions{"mehr", "weniger"};

// What a line shows, as the module's files name it.
struct Cell {
    const char* type;
    PtString code1, code2;
};

Cell ReadCostAccounting(const DataLine& line, const char* type, TKostKreis* unit) {
    if (!unit) throw Refused{PtString("the client has no ") + line["Quelle"]};
    if (line["Nummer"].IsEmpty()) throw Refused{"\"Nummer\" is missing, the row that it shows"};
    const PtString costCentre = line["Kostenstelle"];
    if (!costCentre.IsEmpty()) (void)ReadCostCentre(costCentre, *unit);
    return {type, ReadRow(line["Nummer"], *unit), costCentre};
}

Cell ReadCell(const DataLine& line, TKostProjectImp& project) {
    const std::vector<PtString> sources{"KOST 1", "KOST 2", "Konto", "Bilanz", "Kennzahl", "Bilanzkennzahl"};
    const std::int32_t source = ReadWord(line["Quelle"], sources);
    if (source < 2)
        return ReadCostAccounting(line, source ? "Kost 2" : "Kost 1", project.GetKostKreis(source));
    if (!line["Kostenstelle"].IsEmpty()) throw Refused{"only rows of KOST 1 and KOST 2 have a cost centre"};
    const PtString number = line["Nummer"];
    if (!ParseNumber32(number)) throw Refused{"\"" + number + "\" is not a number"};
    switch (source) {
    case 2:
        return {"Finanzbuchhaltung", number, {}};
    case 3:
        return {"Bilanz", number, {}};
    case 4:
        return {"Kennzahlen", number, project.IsCompact() ? 4 : 3};
    default:
        return {"Kennzahlen", number, 0};
    }
}

double ReadAmount(const PtString& text, const char* column) {
    const std::optional<double> amount = ParseAmount(text.Utf8(), ',', '.');
    if (!amount) throw Refused{"\"" + text + "\" is no amount for \"" + column + "\""};
    return *amount;
}

void SetLimits(Card& card, const DataLine& line, const VxGUID& id) {
    const PtString text = line["Grenzen"], direction = line["Besser"], small = line["Geringfügig"];
    const std::vector<PtString> limits = text.Split(';');
    if (limits.size() > 2) throw Refused{"\"Grenzen\" are one or two percentages, \"5;10\""};
    const auto limit = [&](const PtString& one) { return one.IsEmpty() ? 0 : ReadAmount(one, "Grenzen"); };
    const bool hasOwn = !text.IsEmpty() || !small.IsEmpty();
    const bool lowerIsBetter = !direction.IsEmpty() && ReadWord(direction, directions) == 1;
    (void)card.SetMinMax(hasOwn, lowerIsBetter, limit(limits.front()), limit(limits.back()),
                         small.IsEmpty() ? 0 : ReadAmount(small, "Geringfügig"), id);
}

// With the plan unless the line says something else.
void SetComparison(Card& card, const DataLine& line, const VxGUID& id) {
    const PtString with = line["Vergleich"];
    const bool isPlan = with.IsEmpty() || with == "Plan", isYearBefore = with == "Vorjahr";
    const double amount = isPlan || isYearBefore ? 0 : ReadAmount(with, "Vergleich");
    // The card takes 0 for none.
    if (!isPlan && !isYearBefore && IsGleich(amount, 0))
        throw Refused{"\"Vergleich\" can't be 0; without, it is the plan"};
    (void)card.SetComparsionValue(isYearBefore, amount, id);
}

// The group of this name, or one that the file has no more.
std::int32_t FindGroup(Card& card, const PtString& name, const std::set<PtString>& inFile) {
    std::int32_t free = Card::Gruppen;
    for (std::int32_t group = Card::Gruppen - 1; group >= 0; --group) {
        PtString existing;
        (void)card.GetGroupName(existing, group);
        if (existing == name) return group;
        if (!inFile.contains(existing)) free = group;
    }
    if (!card.SetGroupName(name, free).Ok()) throw Refused{"a scorecard has four groups"};
    return free;
}

void Take(Card& card, const DataLine& line, std::int32_t group, TKostProjectImp& project) {
    if (line["Gruppe"].IsEmpty()) throw Refused{"\"Gruppe\" is missing"};
    const Cell cell = ReadCell(line, project);
    VxGUID id;
    (void)card.AddNewBSCLine(group, id);
    if (!card.SetDefinition(Card::Encode(cell.type, cell.code1, cell.code2), id, 0).Ok())
        throw Refused{"there is no " + line["Quelle"] + " " + line["Nummer"]};
    (void)card.SetName(line["Bezeichnung"], !line["Bezeichnung"].IsEmpty(), id);
    SetLimits(card, line, id);
    SetComparison(card, line, id);
}

void RemoveLines(Card& card) {
    for (std::int32_t group = 0; group < Card::Gruppen; ++group)
        while (card.RemoveBSCLine(card.GetObjectId(group, 0)).Ok()) {
        }
}

// All lines of the file take the place of all that there are, or none does.
void TakeLines(Card& card, const Lines& lines, TKostProjectImp& project) {
    std::set<PtString> groups;
    for (const DataLine& line : lines) groups.insert(line["Gruppe"]);
    RemoveLines(card);
    bool isWhole = true;
    for (const DataLine& line : lines) {
        try {
            if (!line.fault.IsEmpty()) throw Refused{line.fault};
            Take(card, line, FindGroup(card, line["Gruppe"], groups), project);
        } catch (const Refused& refused) {
            std::cerr << "Line " << line.place << ": " << refused.reason << '\n';
            isWhole = false;
        }
    }
    if (!isWhole) throw Failure{PtString("correct these lines; ") + notChanged};
    std::int32_t placed = 0; // the groups stand as the file has them
    for (const DataLine& line : lines)
        if (const std::int32_t group = FindGroup(card, line["Gruppe"], groups); group >= placed)
            (void)card.MoveGroup(group, placed++);
}

// --- as a table

// 1 is a percentage.
bool IsFigure(Status found) {
    return found.Ok() || found == Card::Prozentwert;
}

// Of one month, with the marks of reports before a figure that others see yellow or red.
void AddFigures(const Card& card, const Card::Zeile& line, std::int32_t month, std::vector<PtString>& cells) {
    std::int32_t state = 0;
    bool isSmall = false;
    const auto ask = [&](Card::Was what, const auto& print) {
        double value = 0;
        const Status found = card.GetWert(value, state, isSmall, line, what, month);
        cells.push_back(IsFigure(found) ? print(value) : PtString());
    };
    const auto amount = [](double value) {
        const std::int32_t decimals = std::abs(value) < 1000 ? 2 : 0;
        return StrmFmt(value, NumberForm::Screen, decimals).Text();
    };
    ask(Card::Wert, [&](double value) {
        const char* const mark = state == Urteil::Rot ? "!!" : state == Urteil::Gelb ? "!" : "";
        return mark + amount(value);
    });
    ask(Card::Vergleich, amount);
    ask(Card::Abweichung, [&](double value) { return amount(value) + " %"; });
    ask(Card::Verhaeltnis, [&](double ratio) {
        const std::int32_t status = Card::CalculateStatus(ratio, isSmall);
        return status ? PtString(status) : PtString();
    });
}

PtString NameOf(const Card& card, const Card::Zeile& line) {
    PtString own, text, more, cell;
    bool isIndividual = false;
    (void)card.GetNames(own, text, more, isIndividual, line);
    (void)card.GetDefinitionString(cell, line);
    if (isIndividual) return own;
    if (text.IsEmpty()) return own.IsEmpty() ? cell : own;
    return more.IsEmpty() ? text : text + ", " + more;
}

// Lines that show something yet.
std::vector<Card::Zeile> LinesOf(const Card& card, std::int32_t group) {
    std::vector<Card::Zeile> lines;
    for (std::int32_t i = 0; i < card.GetCodeCount(group); ++i) {
        PtString cell;
        if (card.GetDefinitionString(cell, {group, i}).Ok() && !cell.IsEmpty()) lines.push_back({group, i});
    }
    return lines;
}

bool HasFigures(const Card& card) {
    for (std::int32_t group = 0; group < Card::Gruppen; ++group) {
        for (const Card::Zeile& line : LinesOf(card, group)) {
            double value = 0;
            std::int32_t state = 0;
            bool isSmall = false;
            if (IsFigure(card.GetWert(value, state, isSmall, line, Card::Wert, 0))) return true;
        }
    }
    return false;
}

void Show(const Card& card, const PtDate& date) {
    std::vector<TableColumn> headings{{card.GetBezeichnung()}};
    for (const std::int32_t back : {0, 1}) {
        const PtString month = "\n" + StrmFmt(TMonatJahr::Verschoben(date, -back).Monat(), 5).Text();
        if (back) headings.push_back({"", TableColumn::Value});
        for (const char* const what : {"Ist", "Vergleich", "Abweichung", "Status"})
            headings.push_back({what + month, TableColumn::Value});
    }
    Table table(headings);
    for (std::int32_t group = 0; group < Card::Gruppen; ++group) {
        const std::vector<Card::Zeile> lines = LinesOf(card, group);
        if (lines.empty()) continue;
        PtString name;
        (void)card.GetGroupName(name, group);
        table.Space();
        table.Add({name}, true);
        for (const Card::Zeile& line : lines) {
            std::vector<PtString> cells{"  " + NameOf(card, line)};
            AddFigures(card, line, 0, cells);
            cells.emplace_back();
            AddFigures(card, line, 1, cells);
            table.Add(std::move(cells));
        }
    }
    table.Print();
}

Ref<Card> Open(Installation& installation) {
    TKostBalancedScoreCards cards(&installation.Project());
    Ref<Card> card;
    Status found = cards.Find(0, card.Out());
    if (found.IsEnd()) {
        installation.CheckRight(Access::Write);
        Tell("There is no scorecard yet, so one is made.");
        found = cards.CreateStandardBalancedScoreCard(card.Out());
    }
    Require(found, "there is no scorecard");
    return card;
}

// A file takes the place of all that the scorecard has, so one that can't be read goes.
void TakeFile(Installation& installation, Ref<Card>& card) {
    const Arguments& arguments = installation.GetArguments();
    TKostProjectImp& project = installation.Project();
    installation.CheckRight(Access::Write);
    const Lines lines =
        ReadDataFile(arguments.Text("lines"), columns, {"Quelle", "Nummer", "Kostenstelle", "Vergleich"});
    if (lines.empty()) throw Failure{PtString("the file has no lines; ") + notChanged};
    const bool isReadable = card->LoadXMLContent().Ok();
    if (!isReadable) (void)PtBase::AnswerFailedRead(); // none of it is needed
    UnitOfWork work(project.GetMandant()->GetBase());
    if (!isReadable) {
        Require(card->LockObject(), notChanged);
        Require(card->DeleteDBObj(), notChanged);
        Require(TKostBalancedScoreCards(&project).CreateStandardBalancedScoreCard(card.Out()), notChanged);
    }
    Require(EditObject(*card, [&] { TakeLines(*card, lines, project); }), notChanged);
    Require(work.Commit(), notChanged);
}

} // namespace

void AnalyseScorecard(Installation& installation) {
    TKostProjectImp& project = installation.Project();
    CheckSeesAll(*project.GetKostKreis(0), "a scorecard is about all cost centres");
    PtDate date(0);
    (void)project.GetPrognoseDatum(date);
    constexpr TInterface figures{0, 0, 39}; // of KOST 1 in the data cube, which has rights of its own
    Ref<TObject> cube;
    Require(project.GetDataInterface(date, figures, cube.OutObject()), "you may not see scorecards");
    Ref<Card> card = Open(installation);
    if (installation.GetArguments().Has("lines")) TakeFile(installation, card);
    Require(card->Aktualisiere(false), "the scorecard can't be read, and --lines sets it anew");
    Show(*card, date);
    if (!HasFigures(*card))
        Tell("None of these figures is there for " + StrmFmt(date, 5).Text() +
             ". FILES.md tells how the accounting writes its own, and --lines sets others.");
}
