// Takes files of users into a unit, and says what became of their lines.
#include "import.h"
#include "allocations.h"
#include "detailplans.h"
#include "distribute.h"
#include "formatfile.h"
#include "installation.h"
#include "masterdata.h"
#include "model.h"
#include "report.h"
#include "risks.h"

#include "import/buchungimport.h"
#include "postings/buchungsstapel.h"
#include "project/geteilt.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "utilbox/strmfmt.h"

#include <algorithm>
#include <array>

namespace {

// Prints the counts before it throws, so that the user sees what was taken even when lines were
// refused. The Failure undoes nothing; it makes the command end as failed and says what to do
// next.
void Report(const ImportResult& result, const PtString& next) {
    PtString done = "Lines read: " + PtString(result.read) + ", imported: " + result.imported;
    if (result.inPart > 0) done += ", in part: " + PtString(result.inPart);
    done += ", refused: " + PtString(result.refused);
    // The four counts must not overlap, or this remainder is wrong. With 10 lines read, 6
    // imported, 1 in part and 2 refused, 1 was left out.
    const std::int32_t leftOut = result.read - result.imported - result.inPart - result.refused;
    if (leftOut > 0)
        done += ", left out: " + PtString(leftOut) + " without an amount or excluded by the section";
    Tell(done);
    if (result.refused + result.inPart > 0) throw Failure{next};
}

// The fiscal year of amounts is not to be guessed.
bool NeedsDate(const Buchungsformat& format) {
    // True for a section that has an amount but neither a posting date nor that date split into
    // columns of its own. CheckOrder then asks for --date if there are several fiscal years to
    // choose from.
    return format.Enthaelt(Importfeld::Betrag) && !format.Enthaelt(Importfeld::DatumBuch) &&
           !format.BuchungsdatumGesplittet();
}

// Its postings are known by its name, so that none is posted twice. Where a section leaves lines to others,
// such as credits, each has a part of the file.
struct PostedFile {
    // Kept for the advice to the user, who can type it again as it stands.
    PtString path; // as the user names it
    // The file name without folder and extension, shared by all parts of one file.
    PtString whole;
    // The name under which the batches are stored and found again. With whole "march" and a
    // section Credits that has conditions it is "march/Credits"; without conditions it is "march".
    // It is made from whole, so it has to stay declared behind it.
    PtString name;

    PostedFile(const PtString& file, const FormatSection& layout)
        : path(file)
        , whole(ImportName(file))
        , name(layout.format.HatBedingung() ? whole + "/" + layout.section : whole) {}

    // Other parts stay.
    PtString Undo() const { return "\"zerna-host undo " + (name == whole ? path : name) + "\""; }
};

// Stops an import whose postings are there already. It has to run before ImportBuchungen, because
// afterwards the batches of this very import would be found.
void CheckIsNew(TKostKreis& unit, const PostedFile& file) {
    auto batches = ImportedBatches(unit, file.name);
    if (batches.empty()) {
        // Nothing is there under the exact name, but the file may have been posted as a whole,
        // which would include the lines of this part. Batches of other parts are dropped from the
        // result: for "march/Credits", one named "march/Debits" doesn't count, while one named
        // "march" stops the import. The slash in the comparison keeps "march2" from being taken
        // for a part of "march".
        batches = ImportedBatches(unit, file.whole);
        std::erase_if(batches, [&](const Ref<TKostBuchungsstapel>& batch) {
            return batch->GetRecord().m_ObjektBezeichnung.StartsWith(file.whole + "/", TextMode::IgnoreCase);
        });
    }
    if (batches.empty()) return;
    // The list isn't empty here, so front() is valid. It is filled year by year, so this is a
    // month from the first fiscal year in that list that has such postings.
    const PtString month = StrmFmt(batches.front()->GetPeriode().Datum(), 5).Text();
    throw Failure{"a file of this name was imported already, with postings of " + month +
                  "; if these are others, rename the file. " + file.Undo() +
                  " takes back those that are there"};
}

// What to do about refused lines. Plan values and quantities of all accounts are replaced together, so that
// no file may have some of them.
PtString NextStep(const Buchungsformat& format, const TKostBuchungImport& import, const PostedFile& file,
                  bool isNothingPosted) {
    // Steps that the user has to take before any new import. Both can apply, and then the fiscal
    // year comes first.
    PtString first = import.GetOhneJahr() ? "\"zerna-host year\" makes the next fiscal year; then " : "";
    if (import.GetGeschlossene()) first += "open the closed months with \"zerna-host close\"; then ";
    // If missing years and closed months explain all faulty lines, the file itself is right. With
    // 5 faulty lines, 3 without a year and 2 in closed months, it can be imported again as it is;
    // with a sixth faulty line it has to be corrected.
    const PtString again = import.GetOhneJahr() + import.GetGeschlossene() == import.GetFehlerhafte()
                               ? "import the file again"
                               : "correct the file and import it again";
    // No posted batch stands in the way here, so the same file can simply be imported once more.
    if (format.IsPlan() || isNothingPosted) return first + again;
    // From here on some postings are stored, and CheckIsNew would refuse the same name. Accounts
    // that are looked up by FremdktoKA need the whole file back first; otherwise the stored lines
    // stay and just the missing ones come in under a new name.
    if (format.Enthaelt(Importfeld::FremdktoKA))
        return first + "take the file back with " + file.Undo() + " and " + again;
    return first + "copy what is missing into a file of another name, correct it there and import that";
}

// Before anything is read of the file.
void CheckOrder(Installation& installation, const PtString& section, const Buchungsformat& format) {
    const Arguments& arguments = installation.GetArguments();
    // The plan alternative would have no effect on postings, so the option is refused instead of
    // ignored.
    if (arguments.Has("plan") && !format.IsPlan())
        throw UsageError{"section \"" + section +
                         "\" describes postings, which no plan takes; plan values "
                         "have Betrag12=YES and not Ist=YES"};

    TKostKreis& unit = installation.Unit();
    // With a single fiscal year there is nothing to choose, and the date may be left out. From two
    // on, amounts without a date could belong to either.
    if (!arguments.Has("date") && unit.AlleWJ().size() > 1 && NeedsDate(format))
        throw UsageError{"the file has no dates; name its fiscal year with --date MONTH"};
    // The year itself isn't needed here; the call ends the import early where no fiscal year has
    // the date.
    if (arguments.Has("date")) (void)FindYear(unit, arguments.Date("date"));
}

// Settings, options and the plan alternative are checked first, then everything from the search
// for earlier batches to the commit runs in one unit of work. An exception on the way leaves it
// without a commit, which is what the messages about nothing being imported depend on. The user is
// told about results only after the commit.
void ImportPostings(Installation& installation, const Arguments& arguments) {
    const Path file = ExistingFile(arguments[1]);
    const FormatSection layout = ReadFormatSection(arguments);
    // Names the members of FormatSection in their order: formats is the settings file, not to be
    // confused with file, which holds the postings.
    const auto& [formats, section, format] = layout;
    CheckOrder(installation, section, format);
    TKostKreis& unit = installation.Unit();
    const std::int32_t plan = installation.Alternative("plan");
    JointUnitOfWork work = installation.Project().MitModellen(First::Shared);
    Require(work.Begun(), nothingImported);
    // Made before the import, because it is asked afterwards which shared master data have
    // changed.
    const Teilungshinweis shared(unit);
    const PostedFile posted(arguments[1], layout);
    // Done inside the unit of work, together with the import that depends on its answer.
    CheckIsNew(unit, posted);
    std::int32_t read = 0, imported = 0;
    const auto import = MakeRef<TKostBuchungImport>();
    // Fills read and imported. The batches get posted.name, by which they are looked up below and
    // recognised in a later import. The section is passed on by file and name, and not as the
    // format that was read above.
    const Status done = import->ImportBuchungen(file, posted.name, arguments.Date("date"), formats, section,
                                                unit.GetKostKreisNr(), plan, read, imported);
    // SatzFehlerhaft means that lines were refused, which doesn't stop the others: they are
    // committed, and Report names the refused ones. Any other failure ends the import here, before
    // the commit.
    if (done != TKostBuchungImport::SatzFehlerhaft) Require(done, nothingImported);
    std::int32_t withoutCostCentre = 0; // in no report until they are distributed
    // Looked up again after the import, so these are the batches it has just made. An empty list
    // also tells NextStep that nothing was posted.
    const std::vector<Ref<TKostBuchungsstapel>> batches = ImportedBatches(unit, posted.name);
    for (const Ref<TKostBuchungsstapel>& batch : batches) withoutCostCentre += batch->GetCountBelege(0, 0);
    // Most files need no new rows or cost centres, whatever their settings allow.
    installation.CheckRightToShared(shared.GetGeaenderte(), ", so nothing was imported");
    // The right to change shared data has to be tested before this line, since what was imported
    // is kept from here on. A Failure from Report further down no longer takes it back.
    Require(work.Commit(), nothingImported);
    shared.Melde();
    if (withoutCostCentre)
        Tell("Without cost centre: " + PtString(withoutCostCentre) +
             "; reports show them after \"zerna-host distribute\"");
    // Lines taken in part are counted among the imported and among the faulty ones, so they are
    // subtracted from both. With 10 lines read, 8 imported, 3 faulty and 1 in part, Report gets 7
    // imported, 2 refused and 1 in part, which add up to 10.
    const std::int32_t inPart = import->GetTeilweise();
    // The advice is put together in any case, but Report uses it only if lines were refused or
    // taken in part.
    Report({read, imported - inPart, import->GetFehlerhafte() - inPart, inPart},
           NextStep(format, *import, posted, batches.empty()));
}

// Turns an import function that knows just a unit and a file into one with the signature that the
// table needs. Both template arguments are fixed at compile time, so each kind gets a function of
// its own. changed holds the flags of the shared master data that the kind may change, joined with
// | where there are several; 0 stands for none.
template<ImportResult (*import)(TKostKreis&, const PtString&), std::uint32_t changed = 0>
void ImportMasterData(Installation& installation, const Arguments& arguments) {
    // Tested before the file is read, as the kind alone decides what may change. ImportPostings
    // can't do so, because there it depends on the lines.
    installation.CheckRightToShared(changed);
    Report(import(installation.Unit(), arguments[1]),
           "correct the refused lines and import the file again; what is there already only gets its values");
}

// One kind of import: the word that the user types, the function that runs it, and whether it is
// restricted.
struct Import {
    const char* what;
    void (*run)(Installation&, const Arguments&);
    // Null lets the kind run without the check for all cost centres; a text switches the check on
    // and goes into its message.
    const char* concernsAll = nullptr; // why it is for who sees all cost centres
};
// A new kind is an entry here, with the array size raised by one. A size that is too large would
// add an entry with a null name, which the search in RunImport would compare with the argument.
// The flags beside each function have to cover all shared data it changes, since the right is
// tested by them alone.
constexpr std::array<Import, 9> imports{{
    {"rows", ImportMasterData<ImportRows, StammZeilen>},
    {"cost-centres", ImportMasterData<ImportCostCentres, StammKostenstellen | StammKategorien>,
     "cost centres decide who may see them"},
    {"allocations", ImportMasterData<ImportAllocations, StammZeilen>, "allocations change all cost centres"},
    {"distribution-keys", ImportMasterData<ImportDistributionKeys, StammVerteilungen>,
     "a distribution posts to all cost centres"},
    {"risks", ImportMasterData<ImportRisks>},
    {"postings", ImportPostings},
    {"detail-plans", ImportDetailPlans},
    {"comment", ImportComment},
    {"model", ImportModel},
}};

// The kind is settled before the installation is opened, and the right to see all cost centres
// before the file is touched. Each import function can therefore count on both.
void RunImport(const Arguments& arguments) {
    const auto import =
        std::ranges::find_if(imports, [&](const Import& each) { return arguments[0] == each.what; });
    if (import == imports.end()) throw UsageError{"\"" + arguments[0] + "\" can't be imported"};
    Installation installation(arguments);
    // This comes on top of the right to shared data, which ImportMasterData tests by itself.
    if (import->concernsAll) CheckSeesAll(installation.Unit(), import->concernsAll);
    import->run(installation, arguments);
}

} // namespace

// Goes through all fiscal years, because the dates in one file may lie in several of them. The
// result is in the order of the years and empty where the name is unknown, which callers take as
// "not imported".
std::vector<Ref<TKostBuchungsstapel>> ImportedBatches(TKostKreis& unit, const PtString& name) {
    std::vector<Ref<TKostBuchungsstapel>> batches;
    // The list that GetStapel returns is a temporary, so its references can be moved out instead
    // of copied.
    for (const Ref<TKostWJ>& year : unit.AlleWJ())
        std::ranges::move(TKostBuchungImport::GetStapel(*year, name), std::back_inserter(batches));
    return batches;
}

// The folder isn't part of the name, so files of the same name from two folders count as the same
// import. CheckIsNew therefore asks the user to rename a file that has other postings.
PtString ImportName(const Path& file) {
    return file.Name().Left(file.Name().Length() - file.Extension().Length());
}

// The kinds in the second string repeat the table of imports by hand, and a new one needs an entry
// in both, as well as its columns in the help text. The options are common to all kinds; where one
// is for certain kinds, its text names them first.
const Command importCommand{
    "import",
    "rows|cost-centres|allocations|distribution-keys|risks|postings|detail-plans|comment|model FILE",
    "takes a text file with semicolons into a unit, a comment on its plan, or a model",
    WithUnit({
        {"format", "FILE", "postings: the settings that describe how files are laid out"},
        {"section", "NAME", "postings: the section that describes this one"},
        {"date", "DATE", "postings: of lines without date; also names the fiscal year"},
        {"plan", "NUMBER", "plan values, comment: the plan alternative; the plan itself without"},
        {"replace", nullptr, "detail plans, model: in place of the one that is there"},
    }),
    "  printf 'Nummer;Bezeichnung\\n4000;Material\\n' > rows.csv\n"
    "  zerna-host import rows rows.csv\n"
    "  printf 'Nummer;Bezeichnung\\n100;Fertigung\\n' > cost-centres.csv\n"
    "  zerna-host import cost-centres cost-centres.csv\n"
    "  printf '[Buchungen]\\nMaxPos=4\\nDatumBuch=1\\nKostenart=2\\nKostenstelle=3\\nBetrag=4\\n' > "
    "formats.ini\n"
    "  printf 'Datumformat=dd.mm.yyyy\\n' >> formats.ini\n"
    "  printf '10.03.2025;4000;100;99,50\\n' > march.csv\n"
    "  zerna-host import postings march.csv --format formats.ini --section Buchungen\n"
    "\n"
    "Rows:          Nummer;Bezeichnung;Art;Formel;Konten;Prozent von;Vorzeichen;Warnung;Summe über;\n"
    "               Vergleichszeile;Liquidität;Steuersatz;Zahlung\n"
    "               Art is Kostenart, Kennzahl, Statistik or Text. The formula of a Kennzahl has rows, "
    "ranges\n"
    "               of rows, + - * / and parentheses; constants have a comma:\n"
    "               (8000-8999 - 4000-4999) / 8000-8999 * 100,0\n"
    "               Konten like \"4400-4499;4510\", in quotes, are the accounts that feed a Kostenart.\n"
    "               One with a row in \"Prozent von\" is planned in percent of its plan.\n"
    "               Vorzeichen is \"umgekehrt\" for revenue that is booked as credit: reports show it\n"
    "               without the minus. Formulas take a Kostenart as booked, a Kennzahl as shown.\n"
    "               Warnung is the side of its plan that is bad for a Kennzahl: darunter, darüber or\n"
    "               keine. Summe über is what a Statistik is added up over: alles, Monate,\n"
    "               Kostenstellen (but not months: employees) or nichts. \"Ist ZL%\" in reports is the\n"
    "               share of a row in its Vergleichszeile.\n"
    "               Liquidität is Ausgabe, Einnahme or, for what nobody pays, keine. Steuersatz is the VAT\n"
    "               in percent, 19 or \"19;07.2020=16;01.2021=19\". Zahlung is when a Kostenart is paid:\n"
    "               \"sofort=40;1=60\" with the rest a month later, \"März=50;September=50\" in these "
    "months\n"
    "               of each year.\n"
    "Cost centres:  Nummer;Bezeichnung;Verantwortlich;Mitglieder;Leitkostenstelle;Kategorien\n"
    "               Members like \"100-199;210\", in quotes, make an area of cost centres. \"quantities\" "
    "copies\n"
    "               those of the Leitkostenstelle. Kategorien are like \"Region=Nord;Sparte=Metall\", in\n"
    "               quotes; those that there are not are made.\n"
    "Allocations:   Nummer;Bezeichnung;Verfahren;Stufe;Kostenstelle;Zeile, and whom it goes to:\n"
    "               Empfänger;Bezugszeile;Bezug;Periode;Wertebereich;Ab\n"
    "               Verfahren is \"nach Bezugswerten\", \"nach Prozent\", \"simultane "
    "Leistungsverrechnung\",\n"
    "               \"Verrechnungspreisverfahren\" or \"manuelle Umlage\". Empfänger are \"100-199;210\", "
    "with\n"
    "               weights or percentages \"100=60;210=40\", \"Bereich 900\", \"alle\" or \"keine\".\n"
    "               They share by what the Bezugszeile has for them: Bezug is Betrag or Menge, Periode is "
    "Monat,\n"
    "               Jahr, \"Alle Jahre\" or \"Summe Umlagemonate\", Wertebereich is Alles, Positiv or "
    "Negativ;\n"
    "               the first of each without. Ab is a month from which on the line takes the place of the "
    "one\n"
    "               without.\n"
    "Keys:          Konto;Quelle;Unterkonto;Stufe, and whom it goes to, as above\n"
    "               Accounts like 4100 or 4100-4199 of the Quelle FIBU, or wage types of LOHN. Empfänger are "
    "single\n"
    "               cost centres or \"alle\".\n"
    "Risks:         Nummer;Bezeichnung;Art;Kostenstelle;Zeile;Änderung;Ab;Anzahl;Rhythmus\n"
    "               Each line changes the plan by an amount or a percentage (\"15 %\"), Anzahl times from "
    "the\n"
    "               month Ab on. Art is Eintritt or Maßnahme, Rhythmus is Monatlich, Vierteljährlich or\n"
    "               Halbjährlich. The lines of a risk take the place of those that it had.\n"
    "The first line names the columns; those that you leave out stay as they are.\n"
    "\n"
    "Detail plans:  files, or a folder of them, as \"zerna-host export\" writes them. Each says which row, "
    "cost\n"
    "               centre, year and plan alternative it is for; --date and --plan name others.\n"
    "               Closed months stay as they were planned. Behind the first line come the columns, 01 to "
    "12 "
    "for\n"
    "               the months:\n"
    "  Kostendetailplanung           Nr;Bez;M-Kz;Menge01...;Umsatz01...;Kommentar\n"
    "  Umsatzdetailplanung           Nr;Bez;M-Kz;Menge01...;Umsatz01...;Einsatz%01...;Kommentar\n"
    "  Personaldetailplanung         Nr;Bez;Gehalt01...;SondZa01...;SK%01...;Kommentar\n"
    "  Kundenprojektplanung          Nr;Bez;Datum;Umsatz;Zahlung;Kommentar\n"
    "  Investitionsdetailplanung     "
    "Nr;ANL-Nr;ZusatzNr;Bez;AnschaffDat;AHK;VSt%;AfA-Art;NutzMon;AfA-Start;\n"
    "                                Bezugszeile;ProzDegrAfa;AHK-Kz;Kommentar\n"
    "                                AfA-Art is linear, degressiv or verbrauchsabh.\n"
    "  Finanzierungsplanung          Nr;Art;Bez;AufnDat;Betrag;Disagio;Tilgung;Zinszahlg;Laufzeit;\n"
    "                                Restschuld;Liq-Kz;Kommentar\n"
    "                                Art is Annuitätendarlehen, Tilgungsdarlehen or Fälligkeitsdarlehen; in "
    "lines\n"
    "                                below with its number XZI1, XZI0, XZA1, XZA0 or XZA2\n"
    "  Planung gew. Darlehen         the same, with Verzinsung in place of Zinszahlg\n"
    "\n"
    "Postings and plan values have the columns that a section of the settings names, \"Betrag=4\" for the "
    "fourth:\n"
    "  Kostenart, Kostenstelle, Betrag, Menge, Text, BelegNummer, DatumBuch, DatumBeleg\n"
    "  Buchungsmonat, Buchungsjahr   in place of DatumBuch\n"
    "  GegenKSt, GegenKoA            to whom or what the amount is passed on\n"
    "  Waehrung                      such as USD\n"
    "  Art                           1 whole amount, 2 fixed, 3 variable, 4 quantity; 14 among plan values "
    "an\n"
    "                                actual quantity of a Statistik row\n"
    "  FremdktoKA, UnterKonto        the account whose cost type is looked up, or the wage type beside a "
    "Kostenart\n"
    "  TypeSoHaAB                    ... also by 1 debit, 2 credit, 4 opening balance; it changes no sign\n"
    "  Integration                   whose account that is: FIBU, LOHN, KANZLEI, EXTERN or KOST; with KOST, "
    "and "
    "without\n"
    "                                it, a Kostenart in the line holds, and the account is only noted\n"
    "  Kommentar                     on plan values\n"
    "  Kost, Mandant                 1 or 2 and the client's number; lines of others are left out\n"
    "  BedCol0, BedCol1, BedCol2     lines with something but 0 in the last of them are left out\n"
    "  KoABez, KoAKurzBez, KStBez, KStKurzBez, Verantwortlich, LeitKSt, Startdatum, KStNotiz, Kategorie1 "
    "to\n"
    "  Kategorie10                   of new cost types and cost centres, and where these have none\n"
    "  KStType                       of new ones: B an area, A one that finds its members itself\n"
    "  Abgerechnet, Sperrdatum, Vorjahresvortrag\n"
    "                                \"abgerechnet\", from a month on; \"Vorjahresvortrag\"\n"
    "Other settings, those with * also in the section [Default]:\n"
    "  MaxPos*, Ignorerows*          how many columns and head lines there are\n"
    "  Separator*                    ; or , or TAB\n"
    "  Fixedsize*=YES                columns have no separator; EndPos1 and so on say where each ends\n"
    "  Dezimal*, Datumformat         , or . and such as dd.mm.yyyy\n"
    "  ConvertToAnsi*=YES            the file comes from DOS\n"
    "  Kostkreis*, ArtAllgem*, WaehrungAllgem*, Fremdsystem*\n"
    "                                for lines without Kost, Art, Waehrung and Integration\n"
    "  KStNull                       the cost centre of lines without one; -1 refuses them\n"
    "  ScaleBetrag*                  amounts and quantities are multiplied by it, such as 0.01\n"
    "  Vorzeichenumkehr*=YES         for rows that are shown with the opposite sign\n"
    "  Betrag12=YES                  twelve plan values in place of Betrag; with Ist*=YES twelve postings\n"
    "  Kommentar12=YES               ... and a comment behind each; a thirteenth pair is the carry-forward\n"
    "  Ausgleichsbuchungen=YES       amounts are balances: what is missing is posted\n"
    "  Systembuchungen*=1            the batches are in nobody's list\n"
    "  AnlageKoA*=YES, AnlageKSt*=YES\n"
    "                                makes cost types and cost centres that are missing\n"
    "  BezeichnungAktualisieren*=YES also changes what cost centres have already\n"
    "  KategorienAktualisieren*=YES  an empty field takes the category away\n"
    "Plan values and quantities of Statistik rows replace those that are there. Where several accounts feed "
    "a row,\n"
    "those of one file add up, and the last line of each account counts.\n",
    RunImport};
