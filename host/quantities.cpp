// The quantities of lead cost centres for those that follow them.
#include "report.h"
#include "voucher.h"

#include "fwcore/periode.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "utilbox/strmfmt.h"
#include "values/leitkopie.h"

namespace {

// Whatever is neither "OK" nor "Wert" counts as settled, so a new status would show up under that
// word too.
PtString Outcome(const PtString& status) {
    return status == "OK" ? "copied" : status == "Wert" ? "has its own" : "settled";
}

// Answers whether there was any quantity.
bool Print(const std::vector<Leitkopie>& copies) {
    // Set per follower and not per lead: a lead cost centre whose rows have no followers adds no
    // line and counts as no quantity. The table, headings included, is printed only if there is a
    // line.
    bool isAny = false;
    Table table({{"Lead", TableColumn::Key},
                 {"Row", TableColumn::Key},
                 {"Name"},
                 {"Quantity", TableColumn::Value},
                 {"Cost centre", TableColumn::Key},
                 {"Name"},
                 {"Result"}});
    for (const Leitkopie& lead : copies)
        for (const Leitkopie::Zeile& row : lead.zeilen)
            for (const Leitkopie::Stelle& follower : row.stellen) {
                table.Add({lead.nummer, row.nummer, row.bezeichnung, AmountText(row.menge), follower.nummer,
                           follower.bezeichnung, Outcome(follower.status)});
                isAny = true;
            }
    if (isAny) table.Print();
    return isAny;
}

void CopyQuantities(const Arguments& arguments) {
    Installation installation(arguments);
    TKostKreis& unit = installation.Unit();
    // Copying can't be limited to the cost centres that someone sees, so whoever sees only some
    // stops here, before anything is written.
    CheckSeesAll(unit, "quantities are copied to all cost centres");
    const PtDate date = ReportDate(arguments, unit);
    const Ref<TKostWJ> year = FindYear(unit, date);
    const TPeriode month = year->PeriodeOf(date);
    CheckIsOpen(*year, month);
    std::vector<Leitkopie> copies;
    // The status is kept and judged only after printing. That way the table still shows which cost
    // centres got their quantity when others were left out.
    const Status copied = year->CopyLeitKSt(date, arguments.Has("replace"), copies);
    const bool isAny = Print(copies);
    // Copies with a failed status mean that part of the work was done, so the message may say
    // "nothing" only for an empty list.
    Require(copied, copies.empty() ? "nothing was copied" : "some cost centres were left out");
    // Reached only after success, where an empty table needs a word of its own.
    if (!isAny) Tell(StrmFmt(date, 5).Text() + ": the lead cost centres have no quantities.");
}

} // namespace

const Command quantitiesCommand{
    "quantities",
    "",
    "copies those of lead cost centres to the ones that follow them",
    WithUnit({{"date", "MONTH", "\"03.2025\"; the last one with actual values without"},
              {"replace", nullptr, "also where a cost centre has a quantity of its own"}}),
    "  printf 'Nummer;Bezeichnung;Leitkostenstelle\\n100;Fertigung;\\n101;Montage;100\\n' > followers.csv\n"
    "  zerna-host import cost-centres followers.csv\n"
    "  zerna-host quantities --date 03.2025\n"
    "\n"
    "They are those of all rows that are a Statistik, such as square metres or employees.\n",
    CopyQuantities};
