// Takes a posted voucher out again, and rows and cost centres that nobody needs any more.
#include "delete.h"
#include "model.h"
#include "voucher.h"

#include "costcentres/stellenverwaltung.h"
#include "project/geteilt.h"
#include "project/kostkreis.h"
#include "project/verwendungen.h"
#include "reconciliation/verlorenerbeleg.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/textlist.h"

#include <algorithm>

namespace {

constexpr const char* notDeleted = "nothing was deleted";

// The text is put together before the deletion, while the record is sure to hold its values.
// Figures are not corrected here, so the message sends the user on to the check that does it.
void DeleteLostVoucher(TKostKreis& unit, KostBeleg& voucher) {
    const PtString deleted = AmountText(voucher.m_Betrag) + ": " + voucher.m_KostenArt + ", " +
                             voucher.m_KostenStelle + " (Id " + voucher.Id().id + ")";
    Require(LoescheVerlorenen(unit, voucher), notDeleted);
    Tell("Deleted " + deleted + "; \"zerna-host check --mend\" then puts the figures right");
}

// Lost vouchers are looked for first, and one that is found never gets to FindVoucher. Either way
// the voucher goes at once: --yes is not asked for.
void DeleteVoucher(TKostKreis& unit, const PtString& id) {
    if (const Ref<KostBeleg> lost = FindLostVoucher(unit, id)) return DeleteLostVoucher(unit, *lost);
    const Ref<TKostBelegI> voucher = FindVoucher(unit, id);
    const PtString deleted = VoucherText(*voucher);
    Require(voucher->Loesche(), notDeleted);
    Tell("Deleted " + deleted);
}

// What goes with a row or cost centre, and what stays without it.
PtString BelongingTo(TBasisKostKreis& unit, Nummernart kind, std::uint32_t number) {
    // Has to run before the deletion, while the uses can still be asked for.
    std::vector<Verwendung> uses;
    Require(GetVerwendungen(unit, kind, number, uses), notDeleted);
    PtString going, staying;
    // A use with the role Owner goes along, any other just loses its entry. An owner "plan" and
    // another use "area 9" give " (with plan; taken out of area 9)"; no uses at all give an empty
    // text without brackets.
    for (const Verwendung& use : uses) AddPart(use.rolle == Role::Owner ? going : staying, use.name, ", ");
    PtString text;
    if (!going.IsEmpty()) text = "with " + going;
    if (!staying.IsEmpty()) AddPart(text, "taken out of " + staying, "; ");
    return text.IsEmpty() ? text : " (" + text + ")";
}

// Returns what the message will name, and reads name and uses before DeleteZeile. Whether the
// deletion lasts is up to the caller's unit of work, which Finish commits or not.
PtString DeleteRow(TBasisKostKreis& unit, std::int32_t number) {
    Ref<TKostZeile> row;
    if (!unit.GetZeile(row.Out(), number).Ok()) throw Failure{"there is no row " + PtString(number)};
    const PtString deleted = "row " + PtString(number) + " " + row->GetBezeichnung(-1) +
                             BelongingTo(unit, Nummernart::Zeile, row->GetNummer());
    Require(unit.DeleteZeile(row.Get()), notDeleted);
    return deleted;
}

// Goes in the same order as DeleteRow: find, describe, then delete within the caller's unit of
// work.
PtString DeleteCostCentre(TBasisKostKreis& unit, std::int32_t number) {
    Ref<TKostStelle> stelle;
    if (!unit.GetStelle(stelle.Out(), number).Ok())
        throw Failure{"there is no cost centre " + PtString(number)};
    const PtString deleted = "cost centre " + PtString(number) + " " + stelle->GetBezeichnung(-1) +
                             BelongingTo(unit, Nummernart::Stelle, stelle->GetNummer());
    Require(unit.DeleteStelle(stelle.Get()), notDeleted);
    return deleted;
}

// Whatever isn't --row counts as cost centres, which also holds for --settled and --unused.
std::uint32_t KindOf(const Arguments& arguments) {
    return arguments.Has("row") ? StammZeilen : StammKostenstellen;
}

// Serves the unit of a client as well as a model. Where the master data is shared, it is refused
// before anything is deleted, with the option that leads to the model.
PtString DeleteOne(const Arguments& arguments, TBasisKostKreis& unit) {
    const bool isRow = arguments.Has("row");
    if (unit.IsGlobalStamm(KindOf(arguments)))
        throw Failure{"it belongs to a model; \"--model " + PtString(unit.GetModellNr()) +
                      "\" deletes it there, if none of its clients uses it"};
    // The default 0 is never used: callers come here only with --row or --cost-centre, and Delete
    // has made sure that it is one of them.
    return isRow ? DeleteRow(unit, arguments.Number("row", 0))
                 : DeleteCostCentre(unit, arguments.Number("cost-centre", 0));
}

// Those that can't go stay, and the messages name them.
PtString DeleteMany(TKostKreis& unit, Status (TKostKreis::*deleteThem)()) {
    if (unit.IsGlobalStamm(StammKostenstellen))
        throw Failure{"the cost centres belong to a model; \"--cost-centre NUMBER --model " +
                      PtString(unit.GetModellNr()) + "\" deletes one there, if none of its clients uses it"};
    // Taken before the deletion. These references keep the objects within reach, so number and
    // name can still be read of those that went.
    const auto all = unit.GetStellenVerwaltung()->Alle();
    Require((unit.*deleteThem)(), notDeleted);
    PtString deleted;
    // The deletion doesn't say which ones it took. They are found by comparison: what was listed
    // before and is no longer stored has gone.
    for (const Ref<TKostStelle>& stelle : all)
        if (!stelle->GetKostenstelle()->IsStored())
            AddPart(deleted, PtString(stelle->GetNummer()) + " " + stelle->GetBezeichnung(-1), ", ");
    // An empty text means that nothing went, and DeleteMasterData relies on that.
    return deleted.IsEmpty() ? deleted : "cost centres " + deleted;
}

// Without --yes all of it is done, and taken back: so whatever would stand in the way is told.
template<class Work> void Finish(const Arguments& arguments, Work& work, const PtString& deleted) {
    // Returning without Commit is what takes the deletions back, once the caller's work goes out
    // of scope.
    if (!arguments.Has("yes")) {
        Tell("Would delete " + deleted + "; nothing has changed yet, --yes does it");
        return;
    }
    // Success is told after the Commit, so a Commit that fails never reads as done.
    Require(work.Commit(), notDeleted);
    Tell("Deleted " + deleted);
}

// The joint work has to begin before the first deletion, so that a run without --yes can take back
// what it did in the client and in shared models.
void DeleteMasterData(const Arguments& arguments, TKostKreis& unit) {
    JointUnitOfWork work = unit.GetProject()->MitModellen(First::Shared);
    Require(work.Begun(), notDeleted);
    // --year was dealt with in Delete, so without --row and --cost-centre the choice here is
    // between --settled and --unused.
    const PtString deleted =
        arguments.Has("row") || arguments.Has("cost-centre")
            ? DeleteOne(arguments, unit)
            : DeleteMany(unit, arguments.Has("settled") ? &TKostKreis::DeleteAllAbgerKSt
                                                        : &TKostKreis::DeleteAllKStOhneBuchungen);
    if (deleted.IsEmpty())
        Tell("No cost centre can go");
    else
        Finish(arguments, work, deleted);
}

// The access comes from Delete: Read for a run that just shows, Write with --yes. It goes to
// FindModel, as this path leaves Delete before its own CheckRight.
void DeleteOfModel(Installation& installation, Access access) {
    const Arguments& arguments = installation.GetArguments();
    const Ref<TModellKostKreis> model = FindModel(installation, arguments.Number("model", 0), access);
    const Modellnutzung usage; // all clients are asked who shares it, once
    // Those who do are asked one by one. Others may change the firm's data until the first deletion.
    UnitOfWork work(model->GetRecord()->Base(), Join::Deferred);
    Require(work.Begun(), notDeleted);
    // DeleteOne runs first, being an argument: when Finish looks at --yes, the deletion is already
    // done within the work.
    Finish(arguments, work, DeleteOne(arguments, *model));
    // Reached with and without --yes, so those who share the model are also named when nothing has
    // changed yet.
    MeldeTeilhaber(*model, KindOf(arguments));
}

void Delete(const Arguments& arguments) {
    constexpr const char* what[] = {"row", "cost-centre", "settled", "unused", "year"};
    // Exactly one target is allowed. "delete 117" counts 0 + 1 and "delete --row 6600" counts 1 +
    // 0; "delete 117 --unused" makes 2, plain "delete" makes 0, and both are refused. --model is
    // not in the list, as it only says where the row or cost centre is.
    const auto chosen = std::ranges::count_if(what, [&](const char* each) { return arguments.Has(each); });
    if (static_cast<std::size_t>(chosen) + arguments.Count() != 1)
        throw UsageError{
            "say what to delete: the Id of a voucher, or one of --row, --cost-centre, --settled, "
            "--unused and --year"};
    if (arguments.Has("model") && !arguments.Has("row") && !arguments.Has("cost-centre"))
        throw UsageError{"of a model only a --row or a --cost-centre can be deleted"};
    Installation installation(arguments);
    // A voucher has no option among the chosen ones and goes without --yes, so it needs Write. The
    // others need Write with --yes alone.
    const Access access = chosen && !arguments.Has("yes") ? Access::Read : Access::Write;
    if (arguments.Has("model")) return DeleteOfModel(installation, access);
    TKostKreis& unit = installation.Unit();
    // Comes before the year, master data and voucher paths, so none of them begins without the
    // right.
    installation.CheckRight(access);
    if (arguments.Has("year")) return DeleteYear(installation);
    if (chosen)
        DeleteMasterData(arguments, unit);
    else
        DeleteVoucher(unit, arguments[0]);
}

} // namespace

// Access::Read at the end is enough to start the command, as many runs just show something. Delete
// asks for Write itself when it is needed.
const Command deleteCommand{
    "delete",
    "[ID]",
    "deletes a voucher, rows and cost centres, or a fiscal year",
    WithUnit(
        {{"row", "NUMBER", "a row with its plan, accounts and comments"},
         {"cost-centre", "NUMBER", "a cost centre or an area, with all that belongs to it"},
         {"settled", nullptr, "all cost centres that are settled"},
         {"unused", nullptr, "all cost centres without postings and values"},
         {"model", "NUMBER", "the row or cost centre is that of a model, which clients may share"},
         {"year", "YEAR", "the first or the last fiscal year, of both units: \"2023\", or a month of it"},
         {"yes", nullptr, "does it; without, only shows what would go"}}),
    "  zerna-host delete 117\n"
    "  zerna-host delete --unused\n"
    "  zerna-host delete --settled --yes\n"
    "  zerna-host delete --year 2025\n"
    "\n"
    "\"find\" and \"vouchers\" show the Id of a voucher, which goes at once. Rows and cost centres, as in\n"
    "\"--row 6600\" and \"--cost-centre 320\", stay while there are postings on them, or values in closed\n"
    "months, and while formulas, allocations or settings need them.\n"
    "Those of a model, as in \"--row 8205 --model 1\", stay while a client who shares it uses them.\n"
    "\n"
    "A fiscal year goes with its plan, postings, comments, risks and filed reports. What it closed with\n"
    "stays where the next one begins. The last one goes while nothing is posted in it.\n",
    Delete,
    Access::Read};
