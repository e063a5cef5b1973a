// Distribution keys from text files, and the distribution of a month: the postings that came from other
// programs without a cost centre.
#include "distribute.h"

#include "report.h"
#include "spreading.h"
#include "table.h"

#include "corestore/kontonummer.h"
#include "postings/buchungsstapel.h"
#include "postings/verteilung.h"
#include "postings/verteilungslauf.h"
#include "project/kostwj.h"
#include "utilbox/numbers.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textlist.h"

#include <algorithm>
#include <array>

// --- keys

namespace {

// The position is the stored value, so the order must stay: FIBU is 0, LOHN is 1.
constexpr std::array<const char*, 2> sources{"FIBU", "LOHN"}; // by TKostVerteilung::Quelle

// An empty field means FIBU, the same 0 that the name gives; "LOHN" gives 1. Other texts refuse
// the line.
std::int32_t ReadSource(const PtString& text) {
    const auto found = std::ranges::find_if(sources, [&](const char* source) { return text == source; });
    if (found == sources.end() && !text.IsEmpty()) throw Refused{"\"" + text + "\" is neither FIBU nor LOHN"};
    return text.IsEmpty() ? 0 : static_cast<std::int32_t>(found - sources.begin());
}

// An empty field or a missing column gives 0, which FindOrCreate takes for "no sub-account". A
// text that isn't a number refuses the line instead of counting as 0.
std::uint32_t ReadOptional(const PtString& text) {
    const std::optional<std::uint32_t> number = text.IsEmpty() ? 0 : ParseNumber32(text);
    if (!number) throw Refused{"\"" + text + "\" is not a number"};
    return *number;
}

// Looks for a key by source, first account and sub-account, makes one if there is none, and then
// stretches it to the last account of the line.
Ref<TKostVerteilung> FindOrCreate(TKostVerteilungen& keys, const DataLine& line) {
    const TKostStelle::Intervall accounts = ReadRange(line["Konto"]);
    const std::uint32_t subAccount = ReadOptional(line["Unterkonto"]);
    if (subAccount && accounts.von != accounts.bis)
        throw Refused{"a key with a sub-account is for a single account"};
    // With a sub-account the column "Quelle" isn't read at all: MitUnterkonto takes the place of
    // the source.
    const std::int32_t source = subAccount ? TKostVerteilung::MitUnterkonto : ReadSource(line["Quelle"]);
    Ref<TKostVerteilung> key;
    Status found = keys.DefinitionGet(key.Out(), source, accounts.von, subAccount);
    // The search may find a key that begins at another account and covers this one. If a key
    // begins at 6300 and a line says 6310, the line is refused rather than changing the wider key.
    if (found.Ok() && key->GetKonto() != accounts.von)
        throw Refused{"the key of " + KontoNummer(key->GetKonto()).Text() + " is for this account, too"};
    if (!found.Ok()) found = keys.CreateKostVerteilung(key.Out(), accounts.von, source, 0, subAccount);
    Accept(found);
    // Set inside the edit and looked at after it, as the status of Expand has to get out of the
    // lambda.
    Status expanded;
    Edit(*key, [&] { expanded = keys.Expand(*key, accounts.bis); });
    if (!expanded.Ok()) throw Refused{"another key is for some of these accounts"};
    return key;
}

// Takes over one line. Refusals are thrown before the edit below, so rule and receivers of the key
// stay as they were.
void Take(TKostKreis& unit, const DataLine& line) {
    const PtDate begin = ReadBegin(line);
    TKostVerteilungen keys(unit);
    const Ref<TKostVerteilung> key = FindOrCreate(keys, line);
    // Starts from what the key has at this date, so ReadSpreading changes a rule that is there
    // instead of building one from nothing.
    Spreading spreading{key->GetVerteilProps(begin), key->GetKstBezuege(begin)};
    ReadSpreading(line, unit, spreading);
    // A receiver with a bis other than 0 stands for a range of cost centres, which a distribution
    // key can't have.
    const bool hasRange = std::ranges::any_of(spreading.receivers, &Empfaenger::bis);
    if (spreading.rule.inaktiv || spreading.rule.nachBereich || hasRange)
        throw Refused{"a distribution key names cost centres, or \"alle\""};
    Edit(*key, [&] {
        // An empty field or a missing column leaves the level as it is; writing a 0 takes a "0" in
        // the file.
        if (!line["Stufe"].IsEmpty()) key->SetStufe(ReadOptional(line["Stufe"]));
        // The new period is made before rule and receivers are set for the same date. Without a
        // date no period is made.
        if (!begin.IsEmpty()) key->CreateNewValidityPerDate(begin);
        key->SetVerteilProps(begin, spreading.rule);
        key->SetKstBezuege(spreading.receivers, begin);
    });
}

} // namespace

// "Konto" stands first and is therefore the required column. With the three keys it tells lines
// apart: 6310 may come twice with different dates in "Ab", but a second line that agrees in the
// four columns gets a fault.
ImportResult ImportDistributionKeys(TKostKreis& unit, const PtString& file) {
    std::vector<PtString> columns{"Konto", "Quelle", "Unterkonto", "Stufe"};
    columns.insert(columns.end(), SpreadingColumns().begin(), SpreadingColumns().end());
    return TakeLines(ReadDataFile(file, columns, {"Quelle", "Unterkonto", "Ab"}), unit, StammVerteilungen,
                     "Ab", [&](const DataLine& line) { Take(unit, line); });
}

// --- the run

namespace {

constexpr const char* notDistributed = "nothing was distributed";

// Gives each entry a line with its account and whole amount, and below it a line for each cost
// centre that got a share.
void Print(const std::vector<sProtoVerteilEntry>& entries) {
    Table table({{"Account", TableColumn::Key},
                 {"Cost centre", TableColumn::Key},
                 {"Name"},
                 {"Reference", TableColumn::Value},
                 {"Weight", TableColumn::Value},
                 {"Share", TableColumn::Value},
                 {"Amount", TableColumn::Value}});
    for (const sProtoVerteilEntry& entry : entries) {
        table.Space();
        table.Add({KontoNummer(entry.dKonto).Text(),
                   {},
                   PtString(entry.ulKostenArt) + " " + entry.strKostenArt,
                   {},
                   {},
                   {},
                   AmountText(entry.dBetrag)},
                  true);
        // The reference value is shown only where the entry has a reference row; elsewhere the
        // field stays empty, so that no figure seems to stand behind the weight.
        for (const sProtoVerteilKSt& line : entry.lstKSt)
            table.Add({{},
                       line.ulKSt,
                       line.strKSt,
                       entry.ulBezugsZeile ? AmountText(line.dBezugswert) : PtString(),
                       AmountText(line.dGewichtung),
                       AmountText(line.dAnteil) + " %",
                       AmountText(line.dBetrag)});
    }
    table.Print();
}

// Posts first and complains last: what was distributed and which batches were closed is told
// before a Failure names the rest.
void Distribute(const Arguments& arguments) {
    Installation installation(arguments);
    TKostKreis& unit = installation.Unit();
    // Comes before the run, as its postings and the table printed from them take in cost centres
    // that a restricted user would not see.
    CheckSeesAll(unit, "a distribution posts to all cost centres");
    const PtDate date = ReportDate(arguments, unit);
    const Ref<TKostWJ> year = FindYear(unit, date);
    std::vector<sProtoVerteilEntry> entries;
    std::vector<Ref<TKostBuchungsstapel>> closed;
    Ref<TKostBuchungsstapel> batch;
    const Status done = TKostBuchungsstapelWJ(*year).MakeVerteilung(entries, date, batch.Out(), closed);
    // A status above 0 stands for missing keys. It is caught first, so that the user hears how to
    // make them.
    if (done > 0)
        throw Failure{"nothing was distributed, as keys are missing; \"zerna-host import "
                      "distribution-keys\" makes them"};
    // NichtAllesVerteilt counts as done for now, because vouchers may have been made and are still
    // to be shown; the last check turns it into a Failure. Any other failure ends here.
    const bool isAll = done != TKostBuchungsstapelWJ::NichtAllesVerteilt;
    Require(isAll ? done : Status(Status::Done), notDistributed);
    if (!entries.empty()) Print(entries);
    for (const Ref<TKostBuchungsstapel>& each : closed)
        Tell("Closed: " + each->GetRecord().m_ObjektBezeichnung);
    PtString left;
    // Collects the accounts whose entry didn't get the status Verteilt, with their amounts.
    for (const sProtoVerteilEntry& entry : entries)
        if (entry.nStatus != sProtoVerteilEntry::Verteilt)
            AddPart(left, KontoNummer(entry.dKonto).Text() + " with " + AmountText(entry.dBetrag), ", ");
    // The run may leave no batch, and then the message says 0 vouchers.
    const std::int32_t vouchers = batch ? batch->GetCountBelege() : 0;
    Tell(StrmFmt(date, 5).Text() + ": " + PtString(vouchers) +
         " vouchers distribute what had no cost centre.");
    // Goes before the check of isAll: if both apply, the user hears of the keys first.
    if (!left.IsEmpty())
        throw Failure{"not distributed: " + left +
                      "; nobody receives these. Correct their keys and distribute the month again"};
    if (!isAll)
        throw Failure{"hours are not distributed, nor what came from elsewhere; the messages above name the "
                      "batches, which stay open. \"zerna-host vouchers ROW 0\" shows such postings, and "
                      "\"zerna-host correct ID --cost-centre NUMBER\" gives them a cost centre"};
}

} // namespace

// The quotes in the example are needed: without them 6310;100=70;200=30 has 3 fields against 2 in
// the head, and ReadLine gives the line a fault.
const Command distributeCommand{
    "distribute",
    "",
    "gives postings without a cost centre to those that their keys name",
    WithUnit({{"date", "MONTH", "\"03.2025\"; the last one with actual values without"}}),
    "  printf 'Konto;Empfänger\\n6310;\"100=70;200=30\"\\n' > keys.csv\n"
    "  zerna-host import distribution-keys keys.csv\n"
    "  zerna-host distribute --date 03.2025\n"
    "\n"
    "The batches of the other programs are closed with it, unless some of their postings are left, such as "
    "hours.\nA month that is distributed again gets the new vouchers in place of the old ones.\n",
    Distribute};
