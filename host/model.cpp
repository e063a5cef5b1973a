// Master data that several clients have alike: models of the accounting firm, which units share or copy.
#include "model.h"
#include "formatfile.h"
#include "installation.h"
#include "table.h"

#include "costcentres/stellenverwaltung.h"
#include "models/abschnitte.h"
#include "models/kostschema.h"
#include "models/modellende.h"
#include "project/kostkreis.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/filesystemtool.h"

#include <algorithm>
#include <array>
#include <iostream>

namespace {

constexpr const char *notChanged = "nothing was changed", *hasAll = "a model has all cost centres";

// Tells a number that isn't there from a model that can't be read. Rights are not checked here, so
// callers have to do that first.
Ref<TModellKostKreis> FindModel(Installation& installation, std::uint32_t number) {
    Ref<TModellKostKreis> model;
    const Status found = TModellSuche(installation.Manager().KanzleiBase()).Get(model.Out(), number);
    if (found.IsEnd())
        throw Failure{"there is no model " + PtString(number) + "; see \"zerna-host list models\""};
    Require(found, "the model can't be read");
    return model;
}

// Whoever works for one client sees the model that he has, but none that was made of another client.
Ref<TModellKostKreis> FindModelFor(Installation& installation, TKostKreis& unit, std::uint32_t number) {
    // A unit with model 3 may ask for 3 without a right to models, but asking for 4 needs it.
    if (number != unit.GetModellNr()) installation.CheckModelRight(Access::Read);
    return FindModel(installation, number);
}

// The action itself is the first argument, so the number is the second and two are needed.
std::uint32_t Number(const Arguments& arguments) {
    if (arguments.Count() < 2) throw UsageError{"NUMBER is missing"};
    return static_cast<std::uint32_t>(Arguments::ToNumber(arguments[1]));
}

// Locks a unit, and saves it if all of `change` was done.
template<class F> Status Change(TBasisKostKreis& unit, F change) {
    // The lock lives until the function returns, so saving still happens under it. If locking or
    // `change` fails, that status is returned and the unit isn't saved. What `change` has written
    // elsewhere by then is up to the caller's unit of work.
    const RecordLock lock(unit.GetRecord());
    const Status changed = lock.Result().Ok() ? change() : lock.Result();
    return changed.Ok() ? unit.SaveDBObj() : changed;
}

// The unit is only read here. Creating, naming and filling the model all happen in one unit of
// work on the firm's database, and Commit is reached only when each step went well, so a failed
// copy doesn't get as far as committing an empty model.
void Make(Installation& installation) {
    const Arguments& arguments = installation.GetArguments();
    const std::uint32_t number = Number(arguments);
    if (number < 1 || number > TKostschemaImport::LetzteNummer)
        throw UsageError{"models have the numbers 1 to " + PtString(TKostschemaImport::LetzteNummer)};
    if (arguments.Count() < 3 || arguments[2].Trim().IsEmpty()) throw UsageError{"NAME is missing"};
    TKostKreis& unit = installation.Unit();
    PtBase& firm = installation.Manager().KanzleiBase();
    UnitOfWork work(firm);
    Require(work.Begun(), notChanged);
    Ref<TModellKostKreis> model;
    const Status created = TModellSuche(firm).CreateModell(model.Out(), number);
    // Told apart from other failures because the user can help himself with another number.
    if (created == Status::Duplicate)
        throw Failure{"there is a model " + PtString(number) + " already; choose another number"};
    Require(created, notChanged);
    Status made = Change(*model, [&] {
        (void)model->SetName(arguments[2]);
        return model->CopyData(unit, TBasisKostKreis::KopiereAlles);
    });
    if (made.Ok()) made = work.Commit();
    Require(made, notChanged);
    Tell("Model " + PtString(number) + ", " + arguments[2] + ", is ready.");
}

// A new unit gets copies, and shares the rest with the model.
void Take(Installation& installation, std::uint32_t copies, std::uint32_t shared) {
    // `copies` says what is copied into the unit and `shared` what it goes on using from the
    // model. Copy passes everything and 0, plain sharing passes 0 and everything, and sharing with
    // own cost centres divides the two. The unit of work begins before the unit is locked and is
    // committed after it was saved.
    TKostKreis& unit = installation.Unit();
    const Ref<TModellKostKreis> model = FindModelFor(installation, unit, Number(installation.GetArguments()));
    JointUnitOfWork work = installation.Project().MitModellen(First::Own);
    Require(work.Begun(), notChanged);
    Status taken = Change(unit, [&] {
        // Nobody else can give it any from here on.
        if (!unit.GetZeilenVerwaltung()->Alle().empty() || !unit.GetStellenVerwaltung()->Alle().empty())
            throw Failure{
                "the unit has rows or cost centres already; \"zerna-host model compare\" shows how they "
                "differ from the model"};
        (void)unit.SetModell(*model->GetRecord());
        (void)unit.SetBasisModell(false, model->GetRecord()->m_ulModellVersion);
        // Set before the copying and saved by Change afterwards. If CopyData fails, neither the
        // tie to the model nor this mask is saved with the unit.
        unit.SetGlobalStamm(shared);
        unit.SetUsed();
        return unit.CopyData(*model, copies);
    });
    if (taken.Ok()) taken = work.Commit();
    Require(taken, notChanged);
    Tell(unit.GetBez() + (shared ? " shares" : " has a copy of") + " model " + model->GetModellNr() + ", " +
         model->GetModellBez() + ".");
}
void Copy(Installation& installation) {
    Take(installation, TBasisKostKreis::KopiereAlles, 0);
}
void Share(Installation& installation) {
    if (!installation.GetArguments().Has("own-cost-centres")) {
        Take(installation, 0, AlleStammdaten);
        return;
    }
    // These kinds are taken out of what is shared and come as copies instead. Both arguments below
    // must be changed together: a kind that is in neither would be missing from the unit.
    constexpr std::uint32_t ofCostCentres = StammKostenstellen | StammKategorien | StammVerteilungen;
    Take(installation, TBasisKostKreis::KopiereStellen | TBasisKostKreis::KopiereVerteilungen,
         AlleStammdaten & ~ofCostCentres);
}

void Leave(Installation& installation) {
    TKostKreis& unit = installation.Unit();
    // Read before the unit leaves, since the message names the model that it had. The PtString
    // around the comma is needed, as a number plus a plain literal would only move a pointer.
    const PtString model = unit.GetModellNr() + PtString(", ") + unit.GetModellBez();
    const Status left = VerlasseModell(unit);
    // NotFound is an answer here, not a fault of the database, so it gets its own message ahead of
    // Require.
    if (left == Status::NotFound) throw Failure{"the unit shares no model"};
    Require(left, notChanged);
    Tell(unit.GetBez() + " has a copy of its own of all that it shared with model " + model + ".");
}

// What is told about differences is the result here.
void Align(Installation& installation, bool onlyCompare) {
    // With a number the unit is held against that model, otherwise against its own, where 0 means
    // that it has none. Comparing and aligning run the same UpdateData and differ in its last
    // argument, and in that aligning goes through Change.
    TKostKreis& unit = installation.Unit();
    const Arguments& arguments = installation.GetArguments();
    const std::uint32_t number = arguments.Count() > 1 ? Number(arguments) : unit.GetModellNr();
    if (number == 0) throw UsageError{"the unit has no model; name one behind the command"};
    const Ref<TModellKostKreis> model = FindModelFor(installation, unit, number);
    std::vector<LogEntry> told;
    // The recorder exists only during UpdateData. Its entries are copied out before it goes, and
    // what is added to the message queue later is no longer recorded.
    const auto align = [&] {
        const LogRecorder recorder;
        const Status done = unit.UpdateData(*model, models::Abgleich::Alles, onlyCompare);
        told = recorder.Entries();
        return done;
    };
    // Comparing needs neither lock nor save. When Change can't get its lock, UpdateData doesn't
    // run and `told` stays empty.
    const Status done = onlyCompare ? align() : Change(unit, align);
    if (!done.Ok())
        for (const LogEntry& entry : told) GetMessageQueue().Add(entry.severity, entry.text);
    Require(done, notChanged);
    for (const LogEntry& difference : told) std::cout << difference.text << '\n';
    if (told.empty()) Tell("No differences from model " + PtString(number));
    const PtString others = "formulas, signs and warnings of key figures, cost types that are planned in "
                            "a currency or in percent of another row, payment terms of plan alternatives, "
                            "preset forecasts, members of areas, categories of cost centres, settings of "
                            "allocations and of the unit, reports, other languages";
    // Distribution keys are named only when comparing; the list for aligning leaves them out.
    Tell(onlyCompare ? "Not compared: " + others + ", distribution keys" : "Left as they are: " + others);
}
void Compare(Installation& installation) {
    Align(installation, true);
}
void Align(Installation& installation) {
    Align(installation, false);
}

// The defaults suit an action that changes the unit and no model, so the table names only what
// differs. `access` is about the unit and `changesModels` about the models: "make" reads the one
// and writes the other.
struct Action {
    const char* name;
    void (*run)(Installation&);
    Access access = Access::Write;
    bool changesModels = false;
};
constexpr std::array<Action, 6> actions{{{"make", Make, Access::Read, true},
                                         {"copy", Copy},
                                         {"share", Share},
                                         {"leave", Leave},
                                         {"compare", Compare, Access::Read},
                                         {"align", Align}}};

// The word is looked up before the installation is opened, so a mistyped one is refused without
// touching any data. Rights come before the action runs, and the actions rely on that: apart from
// FindModelFor they check none themselves. Seeing all cost centres is asked of every action, even
// "compare".
void RunModel(const Arguments& arguments) {
    const auto action =
        std::ranges::find_if(actions, [&](const Action& each) { return arguments[0] == each.name; });
    if (action == actions.end()) throw UsageError{"models have no \"" + arguments[0] + "\""};
    Installation installation(arguments);
    if (action->changesModels) installation.CheckModelRight(Access::Write);
    CheckSeesAll(installation.Unit(), hasAll);
    installation.CheckRight(action->access);
    action->run(installation);
}

} // namespace

// For other commands, which don't pass through RunModel. The right is checked before the search,
// so without it nobody learns which numbers are taken.
Ref<TModellKostKreis> FindModel(Installation& installation, std::int32_t number, Access access) {
    installation.CheckModelRight(access);
    return FindModel(installation, static_cast<std::uint32_t>(number));
}

// This asks for the general right to read, not for the one to models, unlike exporting and
// importing. The two counts come from fetching all rows and cost centres of each model.
void ListModels(Installation& installation) {
    installation.CheckRight(Access::Read);
    Table table({{"Model", TableColumn::Key},
                 {"Name"},
                 {"Rows", TableColumn::Value},
                 {"Cost centres", TableColumn::Value}});
    TModellSuche models(installation.Manager().KanzleiBase());
    for (const Ref<TModellKostKreis>& model : Walk<TModellKostKreis>(models))
        table.Add({model->GetModellNr(), model->GetModellBez(), model->GetZeilenVerwaltung()->Alle().size(),
                   model->GetStellenVerwaltung()->Alle().size()});
    table.Print();
}

void ExportModel(Installation& installation, const Arguments& arguments) {
    installation.CheckModelRight(Access::Read);
    const PtString& folder = arguments[1];
    installation.CheckTarget(folder);
    if (!arguments.Has("model")) throw UsageError{"which model? Choose one with --model NUMBER"};
    // The default of 0 is never used, because a missing --model was refused just before.
    const Ref<TModellKostKreis> model =
        FindModel(installation, static_cast<std::uint32_t>(arguments.Number("model", 0)));
    // The folder is made only once the model is found, so a wrong number leaves no empty folder
    // behind.
    Require(TFileSystemTool::MakePath(folder), "cannot make the folder " + folder);
    Require(TKostschemaExport(*model).ExportSchema(folder), "the model was not written");
    Tell("Model " + PtString(model->GetModellNr()) + ", " + model->GetModellBez() + ", written to " + folder);
}

// Needs the right to write models, as "make" does, but no unit. An existing model with the same
// number is replaced only with --replace.
void ImportModel(Installation& installation, const Arguments& arguments) {
    installation.CheckModelRight(Access::Write);
    const Path file = ExistingFile(arguments[1]);
    const auto models = MakeRef<TModellSuche>(installation.Manager().KanzleiBase());
    const Status done = TKostschemaImport(models.Get())
                            .ImportSchema(file.Folder(), {0, {}, file.Name()}, arguments.Has("replace"));
    if (done == TKostschemaImport::NummerVergeben)
        throw Failure{"--replace puts it in the place of the model that has its number"};
    // This and the next status mean that the model is in, if incompletely. They have to be caught
    // before Require, which would say that nothing was imported. As a Failure they still end the
    // program with 1, so a script notices.
    if (done == TKostschemaImport::NichtAlles)
        throw Failure{
            "imported " + arguments[1] +
            ", but for what the messages above name: clients that share the model have values there"};
    if (done == TKostschemaImport::BezugFehlt)
        throw Failure{
            "the model was imported, but its figures lack the rows and cost centres that it hasn't"};
    Require(done, "nothing was imported");
    Tell("Imported " + arguments[1]);
}

// Read is the least that any action needs; RunModel asks for more according to its table. The
// names in the usage and in the help text are written by hand and have to follow that table.
const Command modelCommand{
    "model",
    "make|copy|share|leave|compare|align [NUMBER] [NAME]",
    "keeps master data of several clients alike: rows, cost centres, keys and reports",
    WithUnit(
        {{"own-cost-centres", nullptr, "share: cost centres are copied, and the unit's own from then on"}}),
    "  zerna-host model make 1 Handwerk\n"
    "  zerna-host create 20 \"Beck Möbel\" --from 01.2025\n"
    "  zerna-host model copy 1 --client 20\n"
    "  zerna-host model compare --client 20\n"
    "\n"
    "make      makes a model of what a unit has\n"
    "copy      gives it to a new unit, which may change it\n"
    "share     lets a new unit work with the model itself: what is changed there, all of them have\n"
    "leave     ends that: the unit gets a copy of its own, and its reports stay as they are\n"
    "compare   shows where a unit differs from its model, or from the one that is named\n"
    "align     ... and corrects it. What only the unit has stays\n",
    RunModel,
    Access::Read};
