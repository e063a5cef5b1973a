// Takes back what an import or a run of recurring postings has posted.
#include "import.h"
#include "voucher.h"

#include "import/buchungimport.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textlist.h"

#include <map>

namespace {

constexpr const char* notUndone = "nothing was taken back";

using Batches = std::vector<Ref<TKostBuchungsstapel>>;

// Made from a recurring batch, or by a consolidation.
Batches MadeBatches(TKostKreis& unit, const PtString& name) {
    Batches found;
    for (const Ref<TKostWJ>& year : unit.AlleWJ()) {
        TKostBuchungsstapelWJ batches(*year, TKostBuchungsstapelWJ::Alle);
        for (const Ref<TKostBuchungsstapel>& batch : Walk<TKostBuchungsstapel>(batches))
            if ((batch->IsAusDauerstapel() ||
                 batch->GetRecord().m_sArt == TKostBuchungsstapel::Konsolidierung) &&
                batch->GetRecord().m_ObjektBezeichnung.Compare(name, -1, TextMode::IgnoreCase) == 0)
                found.push_back(batch);
    }
    return found;
}

// By the name of the file, or as lists show it.
Batches FindBatches(TKostKreis& unit, const PtString& name) {
    Batches found = ImportedBatches(unit, name);
    if (found.empty()) found = ImportedBatches(unit, ImportName(name));
    if (found.empty()) found = MadeBatches(unit, name);
    if (found.empty())
        throw Failure{"there are no postings of " + name +
                      "; \"zerna-host list batches\" shows what was imported or recurs"};
    return found;
}

void CheckIsDeletable(TKostKreis& unit, const TKostBuchungsstapel& batch) {
    CheckIsOpen(batch);
    CheckIsNotDistributed(batch.IsVerteilt());
    if (!IsVisible(unit, batch))
        throw Failure{"some of these postings are on cost centres that you may not see"};
}

// Answers how many postings are gone.
std::int32_t Delete(TKostKreis& unit, const Batches& batches) {
    std::int32_t postings = 0;
    std::map<TKostWJ*, Batches> byYear;
    for (const Ref<TKostBuchungsstapel>& batch : batches) {
        CheckIsDeletable(unit, *batch);
        postings += batch->GetCountBelege();
        byYear[&batch->GetWJ()].push_back(batch);
    }
    for (const auto& [year, ofYear] : byYear)
        Require(TKostBuchungsstapelWJ(*year, TKostBuchungsstapelWJ::Keine).DeleteBuchungsstapel(ofYear),
                notUndone);
    return postings;
}

// "200 Stück in 03.2025"
PtString RemainingQuantities(TKostKreis& unit, const Batches& batches) {
    PtString text;
    for (const auto& [month, row] : TKostBuchungImport::GetMengen(batches))
        AddPart(text,
                PtString(row) + " " + unit.GetZeilenBezeichnung(row, false, -1) + " in " +
                    StrmFmt(month, 5).Text(),
                ", ");
    return text;
}

void Undo(const Arguments& arguments) {
    Installation installation(arguments);
    TKostKreis& unit = installation.Unit();
    UnitOfWork work(*unit.GetMandantBase());
    Require(work.Begun(), notUndone);
    const Batches batches = FindBatches(unit, arguments[0]);
    const bool isImport = !batches.front()->IsAusDauerstapel();
    const PtString quantities = isImport ? RemainingQuantities(unit, batches) : PtString();
    const std::int32_t postings = Delete(unit, batches);
    Require(work.Commit(), notUndone);
    Tell("Took " + arguments[0] + " back, postings: " + postings);
    if (!quantities.IsEmpty()) Tell("Imported quantities stay until others take their place: " + quantities);
}

} // namespace

const Command undoCommand{
    "undo",
    "FILE",
    "takes back all postings of an imported file, which may then be imported again",
    WithUnit({}),
    "  zerna-host undo march.csv\n"
    "\n"
    "\"undo 'Miete DB: 3.2025'\" takes back what \"recurring\" posted: \"list batches\" shows the name.\n"
    "So it does with what a consolidation posted, such as 'Konsolid. Mand.21 03.2025'.\n"
    "Plan values and quantities of statistics rows stay: the next import of them replaces "
    "them.\n",
    Undo};
