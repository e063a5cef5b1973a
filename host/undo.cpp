// Takes back what an import has posted.
#include "import.h"
#include "voucher.h"

#include "project/kostkreis.h"
#include "project/kostwj.h"

namespace {

constexpr const char* notUndone = "nothing was taken back";

// Answers how many postings are gone; none for an import that there was not.
std::optional<std::int32_t> DeleteImport(TKostKreis& unit, const PtString& name) {
    std::optional<std::int32_t> postings;
    for (const Ref<TKostBuchungsstapel>& batch : ImportedBatches(unit, name)) {
        CheckIsOpen(*batch);
        if (!IsVisible(unit, *batch))
            throw Failure{"some of these postings are on cost centres that you may not see"};
        postings = postings.value_or(0) + batch->GetCountBelege();
        TKostBuchungsstapelWJ batches(batch->GetWJ(), TKostBuchungsstapelWJ::Keine);
        Require(batches.DeleteBuchungsstapel(*batch), notUndone);
    }
    return postings;
}

void Undo(const Arguments& arguments) {
    Installation installation(arguments);
    TKostKreis& unit = installation.Unit();
    UnitOfWork work(*unit.GetMandantBase());
    Require(work.Begun(), notUndone);
    auto postings = DeleteImport(unit, arguments[0]); // as lists show it
    if (!postings) postings = DeleteImport(unit, ImportName(arguments[0]));
    if (!postings)
        throw Failure{"there are no postings of " + arguments[0] +
                      "; \"zerna-host list batches\" shows what was imported"};
    Require(work.Commit(), notUndone);
    Tell("Took " + arguments[0] + " back, postings: " + *postings);
}

} // namespace

const Command undoCommand{
    "undo",
    "FILE",
    "takes back all postings of an imported file, which may then be imported again",
    WithUnit({}),
    "  zerna-host undo march.csv\n"
    "\n"
    "Plan values and quantities of statistics rows stay: the next import of them replaces "
    "them.\n",
    Undo};
