// The allocations of a month, and who gave what to whom.
#include "report.h"
#include "table.h"

#include "fwcore/monatjahr.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "utilbox/strmfmt.h"
#include "values/kostumlagen.h"
#include "values/wertekst.h"

#include <iostream>

namespace {

constexpr const char* notAllocated = "nothing was allocated";

using Entry = KUmlProtoEintr;

PtString Amount(double amount) {
    return amount == 0 ? PtString() : AmountText(amount);
}

PtString Named(const Entry::Name& name) {
    return PtString(name.nummer) + " " + name.bezeichnung;
}

PtString Share(const Entry& entry) {
    return AmountText(entry.anteil) + (entry.einheit.IsEmpty() ? PtString() : " " + entry.einheit);
}

void Print(const std::vector<Entry>& entries) {
    Table table({{"Cost centre", TableColumn::Key},
                 {"Name"},
                 {"Reference", TableColumn::Value},
                 {"Weight", TableColumn::Value},
                 {"Share", TableColumn::Value},
                 {"Fixed", TableColumn::Value},
                 {"Variable", TableColumn::Value},
                 {"Amount", TableColumn::Value}});
    const auto add = [&](const PtString& number, const PtString& name, const Entry& entry, bool bold) {
        const bool isReceiver = entry.typ == Entry::Empfaenger;
        table.Add({number, name, Amount(entry.bezugswert),
                   isReceiver ? AmountText(entry.gewicht) : PtString(),
                   isReceiver ? Share(entry) : PtString(), Amount(entry.betrag.fix),
                   Amount(entry.betrag.variabel), AmountText(entry.betrag.Gesamt())},
                  bold);
    };
    std::vector<const Entry*> settled; // come before the row that they would receive from
    for (const Entry& entry : entries) {
        if (entry.typ == Entry::Abgerechnet) {
            settled.push_back(&entry);
        } else if (entry.typ == Entry::Kopf) {
            table.Space();
            add(entry.quellstelle.nummer,
                Named(entry.wer) + ": " + entry.quellstelle.bezeichnung + ", " + Named(entry.quellzeile),
                entry, true);
            for (const Entry* each : settled)
                table.Add({each->wer.nummer, each->wer.bezeichnung + " (settled)"});
            settled.clear();
        } else if (entry.typ == Entry::Empfaenger) {
            add(entry.wer.nummer, entry.wer.bezeichnung, entry, false);
        }
    }
    table.Print();
}

void Allocate(const Arguments& arguments) {
    Installation installation(arguments);
    TKostKreis& unit = installation.Unit();
    CheckSeesAll(unit, "allocations change all cost centres");
    const bool isPlan = arguments.Has("plan") || arguments.Has("alternative");
    const std::int32_t values =
        isPlan ? Wertindex::OfAlternative(installation.Alternative("alternative")) : Wertindex::Ist;
    const PtDate date = ReportDate(arguments, unit);
    const Ref<TKostWJ> year = FindYear(unit, date);
    std::vector<PtDate> months{date};
    if (arguments.Has("year")) {
        months.clear();
        for (std::int32_t month = 0; month < year->GetAnzahlPerioden(); ++month)
            months.push_back(TMonatJahr::LetzterTag(TMonatJahr::Verschoben(year->GetBeginn(), month)));
    }
    for (const PtDate& month : months) {
        std::vector<Entry> entries;
        bool weighsByYear = false;
        Require(TKostUmlagen(unit).Do(entries, month, values, weighsByYear), notAllocated);
        const PtString name = StrmFmt(month, 5).Text();
        if (entries.empty()) {
            Tell(name + ": there was nothing to allocate.");
            continue;
        }
        std::cout << name << (isPlan ? ", plan" : "") << ":\n";
        Print(entries);
        if (weighsByYear && months.size() == 1)
            Tell(
                "Some rows weigh by the whole year. Where its values have changed, run all months again with "
                "--year.");
    }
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
    "A month that runs again gets the new amounts in place of the old ones.\n",
    Allocate};
