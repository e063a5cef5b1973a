// The allocations of a month, and who gave what to whom.
#include "report.h"
#include "table.h"

#include "fwcore/monatjahr.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textlist.h"
#include "values/kostumlagen.h"
#include "values/wertekst.h"

#include <iostream>

namespace {

constexpr const char* notAllocated = "nothing was allocated";

using Entry = KUmlProtoEintr;

// Exactly 0 becomes an empty cell. Columns where a zero has to be seen, such as the total and the
// weight of a receiver, call AmountText directly.
PtString Amount(double amount) {
    return amount == 0 ? PtString() : AmountText(amount);
}

PtString Named(const Entry::Name& name) {
    return PtString(name.nummer) + " " + name.bezeichnung;
}

// The unit follows after a space only where there is one, so that a bare share has no trailing
// space.
PtString Share(const Entry& entry) {
    return AmountText(entry.anteil) + (entry.einheit.IsEmpty() ? PtString() : " " + entry.einheit);
}

// Relies on the order of the entries: a head opens a block and its receivers follow it, while
// settled ones precede the head they belong to. Entries of other types are passed over.
void Print(const std::vector<Entry>& entries) {
    Table table({{"Cost centre", TableColumn::Key},
                 {"Name"},
                 {"Reference", TableColumn::Value},
                 {"Weight", TableColumn::Value},
                 {"Share", TableColumn::Value},
                 {"Fixed", TableColumn::Value},
                 {"Variable", TableColumn::Value},
                 {"Amount", TableColumn::Value}});
    // Shared by heads and receivers so that their columns agree. Weight and share are filled for
    // receivers only; a head leaves both cells empty.
    const auto add = [&](const PtString& number, const PtString& name, const Entry& entry, bool bold) {
        const bool isReceiver = entry.typ == Entry::Empfaenger;
        table.Add({number, name, Amount(entry.bezugswert),
                   isReceiver ? AmountText(entry.gewicht) : PtString(),
                   isReceiver ? Share(entry) : PtString(), Amount(entry.betrag.fix),
                   Amount(entry.betrag.variabel), AmountText(entry.betrag.Gesamt())},
                  bold);
    };
    // Points into entries, which stays unchanged while the loop runs.
    std::vector<const Entry*> settled; // come before the row that they would receive from
    for (const Entry& entry : entries) {
        if (entry.typ == Entry::Abgerechnet) {
            settled.push_back(&entry);
        } else if (entry.typ == Entry::Kopf) {
            // Sets each block apart from the one before.
            table.Space();
            add(entry.quellstelle.nummer,
                Named(entry.wer) + ": " + entry.quellstelle.bezeichnung + ", " + Named(entry.quellzeile),
                entry, true);
            // They could not be printed when they were met, since the head they stand under had
            // not come yet.
            for (const Entry* each : settled)
                table.Add({each->wer.nummer, each->wer.bezeichnung + " (settled)"});
            // Without this, the next head would list them a second time.
            settled.clear();
        } else if (entry.typ == Entry::Empfaenger) {
            add(entry.wer.nummer, entry.wer.bezeichnung, entry, false);
        }
    }
    table.Print();
}

// Closed ones keep what they have.
std::vector<PtDate> OpenMonths(const TKostWJ& year) {
    // Closed months are the first ones of the year, so counting is enough. With 12 periods and 3
    // closed months, i = 0 to 2 go into the message and i = 3 to 11 are returned, nine months in
    // ascending order.
    std::vector<PtDate> months;
    PtString closed;
    for (std::int32_t i = 0; i < year.GetAnzahlPerioden(); ++i) {
        // Each month is represented by its last day.
        const PtDate month = TMonatJahr::LetzterTag(TMonatJahr::Verschoben(year.GetBeginn(), i));
        if (i < year.GeschlosseneMonate())
            AddPart(closed, StrmFmt(month, 5).Text(), ", ");
        else
            months.push_back(month);
    }
    // Callers can count on at least one month. The check comes before the message about closed
    // months, so that nobody is told only half of it.
    if (months.empty()) throw Failure{"all months of the year are closed; " + PtString(notAllocated)};
    if (!closed.IsEmpty()) Tell("Closed, and left as they are: " + closed);
    return months;
}

// Settles first what is to be run, then runs all months within one unit of work, and prints only
// after the commit. The entries are therefore kept per month instead of being shown as they arise.
void Allocate(const Arguments& arguments) {
    Installation installation(arguments);
    TKostKreis& unit = installation.Unit();
    CheckSeesAll(unit, "allocations change all cost centres");
    // --alternative is enough by itself; it doesn't need --plan beside it.
    const bool isPlan = arguments.Has("plan") || arguments.Has("alternative");
    const std::int32_t values =
        isPlan ? Wertindex::OfAlternative(installation.Alternative("alternative")) : Wertindex::Ist;
    const PtDate date = ReportDate(arguments, unit);
    const Ref<TKostWJ> year = FindYear(unit, date);
    const bool isYear = arguments.Has("year");
    // With --year this check would be too strict: OpenMonths leaves closed months out instead of
    // refusing them.
    if (!isYear) RequireOpen(*year, date);
    const std::vector<PtDate> months = isYear ? OpenMonths(*year) : std::vector{date};
    UnitOfWork work(year->GetRecord()->Base()); // all months, or none
    Require(work.Begun(), notAllocated);
    // Runs parallel to months: entries[i] belongs to months[i].
    std::vector<std::vector<Entry>> entries(months.size());
    // The same flag goes into the run of each month and is read once at the end.
    bool weighsByYear = false;
    for (std::size_t i = 0; i < months.size(); ++i)
        Require(TKostUmlagen(unit).Do(entries[i], months[i], values, weighsByYear),
                StrmFmt(months[i], 5).Text() + " can't be allocated; " + notAllocated);
    Require(work.Commit(), notAllocated);
    for (std::size_t i = 0; i < months.size(); ++i) {
        const PtString name = StrmFmt(months[i], 5).Text();
        // A month without entries is no failure; it gets a line of its own in place of an empty
        // table.
        if (entries[i].empty()) {
            Tell(name + ": there was nothing to allocate.");
            continue;
        }
        std::cout << name << (isPlan ? ", plan" : "") << ":\n";
        Print(entries[i]);
    }
    // After --year the advice would be pointless, as all open months have just been run.
    if (weighsByYear && !isYear)
        Tell("Some rows weigh by the whole year. Where its values have changed, run all months again with "
             "--year.");
}

} // namespace

const Command allocateCommand{
    "allocate",
    "",
    "passes costs on to the cost centres that caused them",
    WithUnit({{"date", "MONTH", "\"03.2025\"; the last one with actual values without"},
              {"year", nullptr, "all months of its fiscal year, one after the other"},
              {"plan", nullptr, "the plan in place of actual values"},
              {"alternative", "NUMBER", "that plan alternative"}}),
    "  printf 'Nummer;Bezeichnung\\n200;Vertrieb\\n' > more.csv\n"
    "  zerna-host import cost-centres more.csv\n"
    "  printf 'Nummer;Kostenstelle;Zeile;Empfänger\\n7900;100;4000;200\\n' > allocations.csv\n"
    "  zerna-host import allocations allocations.csv\n"
    "  zerna-host allocate --date 03.2025\n"
    "\n"
    "A month that runs again gets the new amounts in place of the old ones. Closed months keep theirs, and "
    "so "
    "do\nall where nobody receives what a row has to give.\n",
    Allocate};
