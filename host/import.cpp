// Text files of users. Each is one unit of work: what can't be taken is left out and named, and when the run
// itself fails, nothing has changed.
#include "datafile.h"
#include "installation.h"
#include "rownotation.h"

#include "cfgsvc/initext.h"
#include "costcentres/kostenstellen.h"
#include "costcentres/stellenverwaltung.h"
#include "fwcore/xmltree.h"
#include "import/buchungimport.h"
#include "postings/buchungsstapel.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "rows/kostkennzahl.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/numbers.h"

#include <algorithm>
#include <array>
#include <filesystem>
#include <iostream>

namespace {

constexpr const char* nothingImported = "nothing was imported";

// Locks an object while it is changed. What was refused on the way is given up.
template<class T, class F> void Edit(T& object, F change) {
    struct Lock {
        T& object;
        ~Lock() { (void)object.UnLockObject(); }
    };
    Require(object.LockObject(), nothingImported);
    const Lock lock{object};
    change();
    Require(object.SaveDBObj(), nothingImported);
}

std::int32_t ReadNumber(const DataLine& line, std::int32_t last) {
    const std::int32_t number = line.Number("Nummer");
    if (number < 1 || number > last) throw Refused{"numbers are 1 to " + PtString(last)};
    return number;
}

void Report(std::int32_t read, std::int32_t imported, std::int32_t refused, const PtString& next) {
    std::cout << "Lines read: " << read << ", imported: " << imported << ", refused: " << refused << '\n';
    if (refused > 0) throw Failure{next};
}

// --- master data

using Lines = std::vector<DataLine>;
using Refusals = std::map<std::int32_t, PtString>; // by the place of their line

// Takes the lines that can be taken, and answers why the others can't.
template<class F> Refusals TakeOnce(const Lines& lines, PtBase& base, F take) {
    Refusals refusals;
    for (const DataLine& line : lines) {
        UnitOfWork single(base, Join::Savepoint);
        try {
            if (!line.fault.IsEmpty()) throw Refused{line.fault};
            take(line);
            Require(single.Commit(), nothingImported);
        } catch (const Refused& refused) {
            refusals[line.place] = refused.reason;
        }
    }
    return refusals;
}

// Lines may stand in any order: what needs others comes behind them, and again as long as that helps.
template<class F>
void TakeLines(Lines lines, TKostKreis& unit, Stammdaten kind, const char* needsOthers, F take) {
    PtBase& base = *unit.GetStammBase(kind);
    UnitOfWork all(base);
    Require(all.Begun(), nothingImported);
    if (unit.IsNew()) Edit(unit, [&] { unit.SetUsed(); });
    const std::size_t read = lines.size();
    std::ranges::stable_partition(lines, [&](const DataLine& line) { return line[needsOthers].IsEmpty(); });
    Refusals refusals;
    for (std::size_t before = read + 1; lines.size() < before && !lines.empty();) {
        before = lines.size();
        refusals = TakeOnce(lines, base, take);
        std::erase_if(lines, [&](const DataLine& line) { return !refusals.contains(line.place); });
    }
    Require(all.Commit(), nothingImported);
    for (const auto& [place, reason] : refusals) std::cerr << "Line " << place << ": " << reason << '\n';
    Report(static_cast<std::int32_t>(read), static_cast<std::int32_t>(read - lines.size()),
           static_cast<std::int32_t>(lines.size()),
           "correct the refused lines and import the file again; what is there already only gets its values");
}

// "100-199;210"
struct Range {
    std::uint32_t from;
    std::uint32_t to;
};
std::vector<Range> ReadRanges(const PtString& text) {
    std::vector<Range> ranges;
    for (const PtString& part : text.Split(';')) {
        const std::vector<PtString> ends = part.Split('-');
        const auto from = ParseNumber32(ends.front().Trim()), to = ParseNumber32(ends.back().Trim());
        if (ends.size() > 2 || !from || !to)
            throw Refused{"\"" + part + "\" is neither a number nor a range like 100-199"};
        ranges.push_back({*from, *to});
    }
    return ranges;
}

std::int32_t ReadKind(const PtString& word) {
    const auto found = std::ranges::find_if(RowKinds, [&](const char* kind) { return word == kind; });
    const auto kind = static_cast<std::int32_t>(found - RowKinds.begin());
    if (found == RowKinds.end() || kind == TKostZeile::Umlage)
        throw Refused{"\"" + word + "\" is none of Kostenart, Kennzahl, Statistik and Text"};
    return kind;
}

Ref<TKostZeile> FindOrCreateRow(TKostKreis& unit, const DataLine& line) {
    const std::int32_t number = ReadNumber(line, TKostZeilenVerwaltung::LetzteNummer);
    const PtString word = line["Art"];
    Ref<TKostZeile> row;
    if (!unit.GetZeile(row.Out(), number).Ok()) {
        const std::int32_t kind = word.IsEmpty() ? TKostZeile::Kostenart : ReadKind(word);
        Require(unit.GetZeilenVerwaltung()->CreateZeile(row.Out(), number, kind), nothingImported);
    } else if (!word.IsEmpty() && row->GetType() != ReadKind(word)) {
        throw Refused{"row " + PtString(number) + " is there already, as " +
                      RowKinds[static_cast<std::size_t>(row->GetType())] + "; choose another number"};
    }
    return row;
}

// A row that is not there would count as zero.
void CheckRows(const TKostRechenNode& node, TKostKreis& unit) {
    const auto first = [](const TKostRechenNode& each) { return each.wert.zeile; };
    if (node.operation == TKostRechenNode::Summe) {
        const std::uint32_t from = first(node.operanden[0]), to = first(node.operanden[1]);
        if (unit.GetZeilenVerwaltung()->Bereich(from, to).empty())
            throw Refused{"there is no row from " + PtString(from) + " to " + PtString(to)};
        return;
    }
    Ref<TKostZeile> row;
    if (node.wert.art == TKostOperand::Zeile &&
        !unit.GetZeile(row.Out(), static_cast<std::int32_t>(node.wert.zeile)).Ok())
        throw Refused{"there is no row " + PtString(node.wert.zeile)};
    for (const TKostRechenNode& operand : node.operanden) CheckRows(operand, unit);
}

void SetFormula(TKostKennZahl& figure, const PtString& text, TKostKreis& unit) {
    const TKostRechenTree formula = ReadFormula(text);
    CheckRows(formula.terme.front(), unit);
    QZXMLTree xml("Formeldefinition");
    PtBlob stored;
    Status set = formula.ToXml(*xml.GetRootItem());
    if (set.Ok()) set = xml.WriteToBlob(stored);
    if (set.Ok()) set = figure.SetXmlFormelBlob(stored);
    Require(set, nothingImported);
    if (!figure.CheckErgZlnForProzPlan({}, unit).Ok()) throw Refused{"the formula leads back to its own row"};
}

void TakeRow(TKostKreis& unit, const DataLine& line) {
    const Ref<TKostZeile> row = FindOrCreateRow(unit, line);
    const PtString formula = line["Formel"];
    if (row->IsErgebniszeile() && line.Has("Formel") && formula.IsEmpty())
        throw Refused{"a Kennzahl needs a formula"};
    if (!row->IsErgebniszeile() && !formula.IsEmpty()) throw Refused{"only a Kennzahl has a formula"};
    Edit(*row, [&] {
        if (line.Has("Bezeichnung")) row->SetBezeichnung(line["Bezeichnung"]);
        if (!formula.IsEmpty()) SetFormula(*row.As<TKostKennZahl>(), formula, unit);
    });
}

std::vector<std::uint32_t> ReadMembers(const TKostStellen& all, const PtString& text) {
    std::vector<std::uint32_t> members;
    for (const Range& range : ReadRanges(text)) {
        const bool isRange = range.from != range.to;
        const std::vector<std::uint32_t> found = all.GetKStIntervall(range.from, range.to, !isRange);
        if (found.empty())
            throw Refused{"there is no cost centre " + PtString(range.from) +
                          (isRange ? " to " + PtString(range.to) : PtString())};
        members.insert(members.end(), found.begin(), found.end());
    }
    return members;
}

void SetMembers(TKostKreis& unit, TKostStelle& area, const PtString& text) {
    TKostStellen all(unit, TKostStellen::AlleArten, PtDate(0));
    const std::vector<std::uint32_t> members = ReadMembers(all, text);
    for (const Ref<TKostStelle>& old : area.GetKStChilds(unit))
        if (std::ranges::count(members, old->GetNummer()) == 0)
            Require(all.KontractBereich(&area, old->GetNummer()), nothingImported);
    for (const std::uint32_t member : members) {
        const Status added = all.ExtendBereich(&area, member);
        if (added == Status::Failed)
            throw Refused{PtString(member) + " can't be a member: it is the area itself, or contains it"};
        Require(added, nothingImported);
    }
}

Ref<TKostStelle> FindOrCreateCostCentre(TKostKreis& unit, const DataLine& line) {
    const std::int32_t number = ReadNumber(line, TKostStellenVerwaltung::LetzteNummer);
    const bool isArea = !line["Mitglieder"].IsEmpty();
    Ref<TKostStelle> stelle;
    if (!unit.GetStelle(stelle.Out(), number).Ok()) {
        Require(unit.GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), number), nothingImported);
        Edit(*stelle, [&] { stelle->SetBereich(isArea); });
    }
    if (isArea && !stelle->IsBereich())
        throw Refused{PtString(number) + " is no area; choose another number for this one"};
    if (isArea && stelle->IsAutomatisch())
        throw Refused{PtString(number) + " is an area that finds its members itself"};
    if (!isArea && stelle->IsBereich() && line.Has("Mitglieder"))
        throw Refused{PtString(number) + " is an area and needs members"};
    return stelle;
}

void TakeCostCentre(TKostKreis& unit, const DataLine& line) {
    const Ref<TKostStelle> stelle = FindOrCreateCostCentre(unit, line);
    Edit(*stelle, [&] {
        if (line.Has("Bezeichnung")) stelle->SetBezeichnung(line["Bezeichnung"]);
        if (line.Has("Verantwortlich")) stelle->SetVerantwortlicher(line["Verantwortlich"]);
    });
    if (!line["Mitglieder"].IsEmpty()) SetMembers(unit, *stelle, line["Mitglieder"]);
}

void ImportRows(Installation& installation, const Arguments& arguments) {
    Lines lines = ReadDataFile(arguments[1], {"Nummer", "Bezeichnung", "Art", "Formel"});
    TKostKreis& unit = installation.Unit();
    TakeLines(std::move(lines), unit, StammZeilen, "Formel",
              [&](const DataLine& line) { TakeRow(unit, line); });
}

void ImportCostCentres(Installation& installation, const Arguments& arguments) {
    Lines lines = ReadDataFile(arguments[1], {"Nummer", "Bezeichnung", "Verantwortlich", "Mitglieder"});
    TKostKreis& unit = installation.Unit();
    TakeLines(std::move(lines), unit, StammKostenstellen, "Mitglieder",
              [&](const DataLine& line) { TakeCostCentre(unit, line); });
}

// --- postings

// The system looks for names without folder beside its data.
Path Existing(const PtString& file) {
    if (!TFileSystemTool::ExistFile(file)) throw Failure{"there is no file " + file};
    return std::filesystem::absolute(Path(file).Native()).string();
}

// Batches are named after their file. Under another name it would be posted twice.
void CheckIsNew(TKostKreis& unit, const PtString& name) {
    for (const Ref<TKostWJ>& year : unit.AlleWJ()) {
        TKostBuchungsstapelWJ batches(*year, TKostBuchungsstapelWJ::Alle);
        for (const Ref<TKostBuchungsstapel>& batch : Walk<TKostBuchungsstapel>(batches)) {
            const PtString& known = batch->GetRecord().m_ObjektBezeichnung;
            if (!known.StartsWith(name + " ")) continue;
            if (known.Mid(name.Length() + 1).Split(' ').front().EndsWith("Import"))
                throw Failure{"this file was imported already, as \"" + known +
                              "\"; other postings need a file of another name"};
        }
    }
}

void ImportPostings(Installation& installation, const Arguments& arguments) {
    if (!arguments.Has("format") || !arguments.Has("section"))
        throw UsageError{"postings need --format FILE and --section NAME"};
    const Path file = Existing(arguments[1]), formats = Existing(arguments.Text("format"));
    const PtString section = arguments.Text("section");
    const std::vector<PtString> sections = IniText(formats).Sections();
    if (std::ranges::none_of(sections,
                             [&](const PtString& each) { return each.ToLower() == section.ToLower(); }))
        throw Failure{arguments.Text("format") + " has no section \"" + section + "\""};

    TKostKreis& unit = installation.Unit();
    const PtString name = file.Name().Left(file.Name().Length() - file.Extension().Length());
    CheckIsNew(unit, name);
    std::int32_t read = 0, imported = 0;
    const auto import = MakeRef<TKostBuchungImport>();
    const Status done =
        import->ImportBuchungen(file, name, arguments.Date("date"), formats, section, unit.GetKostKreisNr(),
                                arguments.Number("plan", 0), read, imported);
    if (done != TKostBuchungImport::SatzFehlerhaft) Require(done, nothingImported);
    Report(read, imported, import->GetFehlerhafte(),
           "copy the refused lines into a file of another name, correct them there and import that");
}

struct Import {
    const char* what;
    void (*run)(Installation&, const Arguments&);
};
constexpr std::array<Import, 3> imports{{
    {"rows", ImportRows},
    {"cost-centres", ImportCostCentres},
    {"postings", ImportPostings},
}};

void RunImport(const Arguments& arguments) {
    const auto import =
        std::ranges::find_if(imports, [&](const Import& each) { return arguments[0] == each.what; });
    if (import == imports.end()) throw UsageError{"\"" + arguments[0] + "\" can't be imported"};
    Installation installation(arguments);
    import->run(installation, arguments);
}

} // namespace

const Command importCommand{
    "import",
    "rows|cost-centres|postings FILE",
    "takes a text file with semicolons into a unit",
    WithUnit({
        {"format", "FILE", "postings: the settings that describe how files are laid out"},
        {"section", "NAME", "postings: the section that describes this one"},
        {"date", "DATE", "postings: of lines without date; also names the fiscal year"},
        {"plan", "NUMBER", "plan values: their plan alternative; 0, the plan itself, without"},
    }),
    "  printf 'Nummer;Bezeichnung\\n4000;Material\\n' > rows.csv\n"
    "  zerna-host import rows rows.csv\n"
    "  printf 'Nummer;Bezeichnung\\n100;Fertigung\\n' > cost-centres.csv\n"
    "  zerna-host import cost-centres cost-centres.csv\n"
    "\n"
    "Rows:          Nummer;Bezeichnung;Art;Formel\n"
    "               Art is Kostenart, Kennzahl, Statistik or Text. The formula of a Kennzahl has rows, "
    "ranges\n"
    "               of rows, + - * / and parentheses; constants have a comma:\n"
    "               (8000-8999 - 4000-4999) / 8000-8999 * 100,0\n"
    "Cost centres:  Nummer;Bezeichnung;Verantwortlich;Mitglieder\n"
    "               Members like \"100-199;210\", in quotes, make an area of cost centres.\n"
    "The first line names the columns; those that you leave out stay as they are.\n",
    RunImport};
