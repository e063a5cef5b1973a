// Takes back what an import has posted, or a run: of recurring postings, depreciation or a consolidation.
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

// By the name of the file, or as lists show it.
Batches FindImported(TKostKreis& unit, const PtString& name) {
    // The name is looked up as it was typed, and only where that finds no batch does ImportName
    // convert it for a second search. Nothing found either way gives an empty list and no failure;
    // Undo takes that as the sign to look for a run.
    const Batches found = ImportedBatches(unit, name);
    return found.empty() ? ImportedBatches(unit, ImportName(name)) : found;
}

// A distribution (kind Verteilung) is not among these kinds, so unless it counts as coming from a
// recurring batch, FindMadeByRun answers with its hint to "reopen" the month.
bool IsMadeByRun(const TKostBuchungsstapel& batch) {
    const std::int16_t kind = batch.GetRecord().m_sArt;
    return batch.IsAusDauerstapel() || kind == TKostBuchungsstapel::Konsolidierung ||
           kind == TKostBuchungsstapel::Abschreibung;
}

Batches FindNamed(TKostKreis& unit, const PtString& name) {
    Batches found;
    // The same name may stand in several fiscal years. Batches of each of them are collected, so
    // one "undo" can reach across years.
    for (const Ref<TKostWJ>& year : unit.AlleWJ()) {
        TKostBuchungsstapelWJ batches(*year, TKostBuchungsstapelWJ::Alle);
        for (const Ref<TKostBuchungsstapel>& batch : Walk<TKostBuchungsstapel>(batches))
            if (batch->GetRecord().m_ObjektBezeichnung.Compare(name, -1, TextMode::IgnoreCase) == 0)
                found.push_back(batch);
    }
    return found;
}

Batches FindMadeByRun(TKostKreis& unit, const PtString& name) {
    Batches found = FindNamed(unit, name);
    if (found.empty())
        throw Failure{"there are no postings of " + name +
                      "; \"zerna-host list batches\" shows what was imported, recurs or came from a run"};
    // Held by its own reference, because the filter below may empty the vector while the kind and
    // month of a batch are still needed for the "reopen" message.
    const Ref<TKostBuchungsstapel> first = found.front();
    std::erase_if(found, [](const Ref<TKostBuchungsstapel>& batch) { return !IsMadeByRun(*batch); });
    // Where batches of a run share the name with others, only those of the run go on to be
    // deleted; the rest are passed over without a message.
    if (!found.empty()) return found;
    if (first->GetRecord().m_sArt == TKostBuchungsstapel::Verteilung)
        throw Failure{MonthCommand("reopen", *first) + " takes a distribution back"};
    throw Failure{name + " is no file or run; \"zerna-host delete\" takes its postings back one by one"};
}

void CheckIsDeletable(TKostKreis& unit, const TKostBuchungsstapel& batch) {
    CheckIsOpen(batch);
    CheckIsNotDistributed(batch, batch.IsVerteilt());
    if (!IsVisible(unit, batch))
        throw Failure{"some of these postings are on cost centres that you may not see"};
}

// Answers how many postings are gone.
std::int32_t Delete(TKostKreis& unit, const Batches& batches) {
    std::int32_t postings = 0;
    std::map<TKostWJ*, Batches> byYear;
    // Each batch is checked before the first one is deleted, since deleting waits for the second
    // loop. The postings are counted here, too, while the batches still exist. Two batches of 2024
    // and one of 2025 make two entries in the map, and so two calls below, each on the container
    // of its own year.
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

// "200 Stück in 03.2025". Nothing tells which file brought them.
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
    const Batches imported = FindImported(unit, arguments[0]);
    // Has to come before Delete, for the months and rows are worked out from the very batches that
    // it removes. For a run the list of batches is empty here.
    const PtString quantities = RemainingQuantities(unit, imported);
    // An imported file has precedence: a run of the same name is looked for only when no import
    // matches. FindMadeByRun throws rather than answer an empty list, so Delete gets at least one
    // batch.
    const std::int32_t postings =
        Delete(unit, imported.empty() ? FindMadeByRun(unit, arguments[0]) : imported);
    Require(work.Commit(), notUndone);
    Tell("Took " + arguments[0] + " back, postings: " + postings);
    if (!quantities.IsEmpty())
        Tell("Imported quantities of these months stay until others take their place, whichever file they "
             "came from: " +
             quantities);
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
    "So it does with what a consolidation or \"depreciate\" posted, such as 'Abschreibungen Mrz 2025'.\n"
    "Plan values and quantities of statistics rows stay: the next import of them replaces "
    "them.\n",
    Undo};
