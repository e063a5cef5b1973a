// What users write about the plan of a fiscal year, as a file of any kind.
#include "import.h"
#include "report.h"

#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "utilbox/characters.h"
#include "utilbox/edgetext.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/temporaryfolder.h"

#include <iostream>

namespace {

// With the alternative that an option names.
Ref<TKostWJ> PlannedYear(Installation& installation, const Arguments& arguments, const PtString& option) {
    // The alternative is set for the whole project before the year is fetched, so that the year is
    // used with that plan. The option is called "alternative" for showing and "plan" for
    // importing.
    installation.Project().SetSimulation(installation.Alternative(option));
    TKostKreis& unit = installation.Unit();
    Ref<TKostWJ> year;
    (void)unit.GetKostWJAt(ReportDate(arguments, unit), year.Out());
    return year;
}

void Show(const Arguments& arguments) {
    constexpr const char* notShown = "the comment can't be shown";
    Installation installation(arguments);
    // The target is checked before the comment is looked for, and so before anything is written to
    // it.
    if (arguments.Has("output")) installation.CheckTarget(arguments.Text("output"));
    const Ref<TKostWJ> year = PlannedYear(installation, arguments, "alternative");
    if (!year->HasKommentarBericht(-1))
        throw Failure{"there is no comment on this plan; \"zerna-host import comment\" takes one"};
    // The folder has to live until ReadBytes is done, as the comment lies in it unless --output
    // names another file.
    const TemporaryFolder folder;
    const Path file = arguments.Text("output", (folder.Folder() / "comment").Text());
    Require(year->WriteKommentarBericht(file), notShown);
    if (arguments.Has("output")) return Tell("The comment is in " + file.Text());
    PtBlob text;
    Require(TFileSystemTool::ReadBytes(file, text), notShown);
    // Only --output gives the file as it was stored. The text shown here has gone through FromFile
    // and Printable and need not have the same bytes.
    std::cout << Printable(FromFile(text.Bytes()).Utf8());
}

} // namespace

void ImportComment(Installation& installation, const Arguments& arguments) {
    // The first operand of the import is the word "comment", so the file is the second one.
    Require(PlannedYear(installation, arguments, "plan")->ReadKommentarBericht(arguments[1]),
            "the comment was not stored");
    Tell("The comment is stored.");
}

const Command commentCommand{
    "comment",
    "",
    "shows what was written about the plan of a year",
    {{"date", "MONTH", "one of the fiscal year; the last with actual values without"},
     {"alternative", "NUMBER", "the plan alternative in place of the plan"},
     {"output", "FILE", "writes it into a file, as it was imported"},
     {"client", "NUMBER", "needed where the folder holds several"}},
    "  echo 'Zwei neue Maschinen ab April' > plan.txt\n"
    "  zerna-host import comment plan.txt --date 01.2025\n"
    "  zerna-host comment --date 01.2025\n",
    Show,
    Access::Read};
