// Takes text files of users into a unit, and says what became of their lines.
#include "installation.h"
#include "masterdata.h"

#include "cfgsvc/initext.h"
#include "import/buchungimport.h"
#include "postings/buchungsstapel.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "utilbox/filesystemtool.h"

#include <algorithm>
#include <array>
#include <filesystem>
#include <iostream>

namespace {

void Report(const ImportResult& result, const PtString& next) {
    std::cout << "Lines read: " << result.read << ", imported: " << result.imported
              << ", refused: " << result.refused;
    // Lines without amount, and those that the format excludes.
    const std::int32_t leftOut = result.read - result.imported - result.refused;
    if (leftOut > 0) std::cout << ", left out: " << leftOut;
    std::cout << '\n';
    if (result.refused > 0) throw Failure{next};
}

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
    const std::int32_t plan = installation.Alternative("plan");
    const PtString name = file.Name().Left(file.Name().Length() - file.Extension().Length());
    CheckIsNew(unit, name);
    std::int32_t read = 0, imported = 0;
    const auto import = MakeRef<TKostBuchungImport>();
    const Status done = import->ImportBuchungen(file, name, arguments.Date("date"), formats, section,
                                                unit.GetKostKreisNr(), plan, read, imported);
    if (done != TKostBuchungImport::SatzFehlerhaft) Require(done, nothingImported);
    Report({read, imported, import->GetFehlerhafte()},
           "copy the refused lines into a file of another name, correct them there and import that");
}

template<ImportResult (*import)(TKostKreis&, const PtString&)>
void ImportMasterData(Installation& installation, const Arguments& arguments) {
    Report(import(installation.Unit(), arguments[1]),
           "correct the refused lines and import the file again; what is there already only gets its values");
}

struct Import {
    const char* what;
    void (*run)(Installation&, const Arguments&);
};
constexpr std::array<Import, 3> imports{{
    {"rows", ImportMasterData<ImportRows>},
    {"cost-centres", ImportMasterData<ImportCostCentres>},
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
        {"plan", "NUMBER", "plan values: their plan alternative; the plan itself without"},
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
