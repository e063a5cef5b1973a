// Writes what a unit has into text files that can be changed and imported again.
#include "detailplans.h"
#include "formatfile.h"
#include "model.h"
#include "report.h"

#include "import/buchungexport.h"
#include "project/kostkreis.h"
#include "utilbox/strmfmt.h"

#include <algorithm>
#include <array>
#include <filesystem>

namespace {

// Serves both "vouchers" and "balances": arguments[0] tells which, and arguments[1] is the target.
// The section is tested before the date and the target are looked at, so unfit settings end the
// command before anything is written.
void ExportPostings(Installation& installation, const Arguments& arguments) {
    const FormatSection layout = ReadFormatSection(arguments);
    const bool isBalances = arguments[0] == "balances";
    // The test goes one way. A section with Salden=YES can't give vouchers, but balances may use
    // one without it, because the kind of export is set by m_salden below. One section can thus
    // serve both.
    if (layout.format.salden && !isBalances)
        throw UsageError{"section \"" + layout.section + "\" describes balances"};
    if (layout.format.zwoelfBetraege)
        throw UsageError{"section \"" + layout.section +
                         "\" takes the amounts of twelve months from a line, and exports write one"};
    TKostKreis& unit = installation.Unit();
    const PtDate date = ReportDate(arguments, unit);
    // month is a text of its own for the messages; file, by its &, is a reference to arguments[1].
    const PtString month = StrmFmt(date, 5).Text(), &file = arguments[1];
    installation.CheckTarget(file);
    // Takes the error that equivalent() reports for a target that isn't there yet. The result is
    // then false and the export goes on; without this argument the call would throw. As files are
    // compared and not spellings, a relative path or a link to the settings is caught as well.
    std::error_code isNew;
    if (std::filesystem::equivalent(Path(file).Native(), layout.file.Native(), isNew))
        throw Failure{file + " holds the settings; choose another file for the " + arguments[0]};
    const auto postings = MakeRef<TKostBuchungExport>();
    postings->m_salden = isBalances;
    const Status done = postings->Export(file, date, arguments.Has("year"), layout.file, layout.section,
                                         false, unit.GetKostKreisNr());
    // Tested ahead of Require, so that a month without postings gets a message that names it.
    if (done == TKostBuchungExport::NichtsDa)
        throw Failure{"there are no " + arguments[0] + " of " + month + ", and so " + file + " has none"};
    Require(done, file + " was not written");
    Tell("Written to " + file + ", " + arguments[0] + " up to " + month + ": " +
         PtString(postings->GetZeilen()));
}

struct Export {
    const char* what;
    void (*run)(Installation&, const Arguments&);
};
// Vouchers and balances share a function that compares arguments[0] with "balances" again, so
// renaming that entry means changing the comparison, too. The array size has to match the entries:
// one too many would leave an entry whose name is null, and the search would compare with it.
constexpr std::array<Export, 4> exports{{
    {"detail-plans", ExportDetailPlans},
    {"vouchers", ExportPostings},
    {"balances", ExportPostings},
    {"model", ExportModel},
}};

void RunExport(const Arguments& arguments) {
    // The kind is looked up before the Installation is made, so a misspelt one is refused without
    // opening anything.
    const auto found =
        std::ranges::find_if(exports, [&](const Export& each) { return arguments[0] == each.what; });
    if (found == exports.end()) throw UsageError{"\"" + arguments[0] + "\" can't be exported"};
    Installation installation(arguments);
    found->run(installation, arguments);
}

} // namespace

// The kinds in the second string repeat the table above by hand; a new one needs an entry in both.
// All kinds share the options, which is why their texts begin with the kind they are for.
const Command exportCommand{
    "export",
    "detail-plans|vouchers|balances|model FOLDER|FILE",
    "writes text files that can be changed and imported again",
    WithUnit({
        {"format", "FILE", "vouchers, balances: the settings that describe how files are laid out"},
        {"section", "NAME", "vouchers, balances: the section that describes this one"},
        {"date", "MONTH", "vouchers, balances: \"06.2025\"; the last with actual values without"},
        {"year", nullptr, "vouchers, balances: from the begin of the fiscal year to that month"},
        {"model", "NUMBER", "model: which one"},
        {"alternative", "NUMBER", "detail plans that this plan alternative has of its own"},
    }),
    "  zerna-host export detail-plans plans\n"
    "  printf '[Export]\\nIgnorerows=1\\nMaxPos=5\\nDatumBuch=1\\nKostenart=2\\nKostenstelle=3\\n' > "
    "export.ini\n"
    "  printf 'Betrag=4\\nText=5\\nDatumformat=dd.mm.yyyy\\n' >> export.ini\n"
    "  zerna-host export vouchers vouchers.csv --format export.ini --section Export --year\n"
    "  zerna-host export balances balances.csv --format export.ini --section Export\n"
    "\n"
    "Vouchers and balances have the columns that a section of the settings names, as files that are imported "
    "do; see\n"
    "\"zerna-host import --help\". Between them stands a semicolon, and amounts have a decimal comma. These "
    "are only for exports:\n"
    "  PlanBetrag                    balances: the plan of the month\n"
    "  KStAndererKostKreis, KStAndererKostKreisBez\n"
    "                                the cost centre to which another program posted the same in the other "
    "unit;\n"
    "                                balances with it are sums of vouchers, by account\n"
    "  IniWert0, IniWert1, IniWert2  what the settings Ini0, Ini1 and Ini2 lead to: with "
    "\"Ini0=Berater;Nummer;firma.ini\"\n"
    "                                the value of \"Nummer\" in a section of the same name in firma.ini,\n"
    "                                which lies in the data folder; with a path also beside the settings\n"
    "These settings are about balances:\n"
    "  ArtAllgem=2                   fixed amounts, 3 variable ones\n"
    "  ZeileFormat=4###              writes cost type 123 as 4123, and leaves out numbers of other "
    "lengths\n"
    "  Salden=YES                    the section is for balances\n"
    "Amounts are divided by ScaleBetrag, as an import multiplies them by it.\n",
    RunExport,
    Access::Read};
