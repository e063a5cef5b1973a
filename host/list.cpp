// What a client has, as tables.
#include "categorynotation.h"
#include "installation.h"
#include "model.h"
#include "risks.h"
#include "rownotation.h"
#include "voucher.h"

#include "costcentres/kostenstellen.h"
#include "costcentres/stellenverwaltung.h"
#include "objectdb/readcopy.h"
#include "postings/buchungsstapel.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "rows/kontenbereiche.h"
#include "rows/kostkennzahl.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textlist.h"
#include "values/belegliste.h"

#include <algorithm>
#include <array>
#include <iostream>

namespace {

// Needs no project: the records come from the manager's base, sorted and already without those
// that the user may not know.
void ListClients(Installation& installation) {
    Table table({{"Client", TableColumn::Key}, {"Name"}});
    for (const Ref<Mandant>& client : installation.Clients())
        table.Add({client->m_ulNummer, client->m_strBezeichnung});
    table.Print();
}

void ListUnits(Installation& installation) {
    Table table({{"Unit", TableColumn::Key},
                 {"Name"},
                 {"Rows", TableColumn::Value},
                 {"Cost centres", TableColumn::Value},
                 {"Model", TableColumn::Rare}});
    // Either unit may be missing and is then left out. The number shown is the one that --unit
    // takes, so 1 for position 0.
    for (const std::int32_t number : {0, 1}) {
        TKostKreis* const unit = installation.Project().GetKostKreis(number);
        if (!unit) continue;
        table.Add({number + 1, unit->GetBez(), unit->GetZeilenVerwaltung()->Alle().size(),
                   unit->GetStellenVerwaltung()->Alle().size(), unit->GetModellBez()});
    }
    table.Print();
}

// The state is the index, so text and value must stay in step: a new state needs its text at the
// same place.
void ListYears(Installation& installation) {
    // By TKostWJ::ClosedState.
    static constexpr const char* states[] = {"open", "open in part", "closed", "plan values only"};
    Table table({{"Year", TableColumn::Key}, {"From"}, {"To"}, {"Postings"}});
    TKostProjectImp& project = installation.Project();
    for (std::int32_t position = 0; position < project.GetWJAnzahl(); ++position) {
        PtDate from(0), to(0);
        std::int32_t state = 0;
        Require(project.GetWJ(position, from, to, state), "the fiscal years can't be read");
        table.Add({position + 1, StrmFmt(from, 2).Text(), StrmFmt(to, 2).Text(), states[state]});
    }
    table.Print();
}

// Position and number are different things: the position only counts through the list, while the
// number is what identifies the alternative, also for its risks.
void ListAlternatives(Installation& installation) {
    Table table({{"Number", TableColumn::Key}, {"Plan alternative"}, {"Risks"}});
    TKostProjectImp& project = installation.Project();
    for (std::int32_t position = 0; position < project.GetPlanAlternativeCount(); ++position) {
        std::int32_t number = 0;
        PtString name, shortName;
        Require(project.GetPlanAlternativeBezAtPos(position, number, name, shortName),
                "the plan alternatives can't be read");
        table.Add({number, name, ChosenRisks(project, number)});
    }
    table.Print();
}

// What its control sum has of hours and other quantities.
double Quantities(const KostBuchungsStapel& batch) {
    double sum = 0;
    (void)batch.m_setKostBelege.ScanBackward(
        [&](const KostBeleg& voucher) {
            if (voucher.m_WerteArt == Belegwert::Menge) sum += voucher.m_Betrag;
            return Status(Status::Done);
        },
        &KostBeleg::m_WerteArt, &KostBeleg::m_Betrag);
    // A reversed batch gets the opposite sign, so that the result can be taken off its control
    // sum.
    return batch.m_sArt == TKostBuchungsstapel::Umgekehrt ? -sum : sum;
}

// Sums tell of cost centres, too.
void ListBatches(Installation& installation) {
    Table table({{"Batch"},
                 {"Vouchers", TableColumn::Key},
                 {"Control sum", TableColumn::Key},
                 {"Quantities", TableColumn::Key}});
    TKostKreis& unit = installation.Unit();
    bool isAll = true;
    for (const Ref<TKostWJ>& year : unit.AlleWJ()) {
        TKostBuchungsstapelWJ batches(*year, TKostBuchungsstapelWJ::Alle);
        for (const Ref<TKostBuchungsstapel>& batch : Walk<TKostBuchungsstapel>(batches)) {
            const KostBuchungsStapel& record = batch->GetRecord();
            const bool isVisible = IsVisible(unit, *batch);
            isAll = isAll && isVisible;
            // Hidden batches aren't added up at all. They keep their line with name and number of
            // vouchers, but both sums stay empty.
            const double quantities = isVisible ? Quantities(record) : 0;
            table.Add({record.m_ObjektBezeichnung, batch->GetCountBelege(),
                       isVisible ? AmountText(record.m_Kontrollsumme - quantities) : PtString(),
                       quantities != 0 ? AmountText(quantities) : PtString()});
        }
    }
    table.Print();
    if (!isAll) Tell("Sums are missing where postings are on cost centres that you may not see");
}

// Whose templates "recurring" posts in that month: a fiscal year without any takes those of the one before.
Ref<TKostWJ> RecurringYear(TKostKreis& unit, const PtDate& date) {
    Ref<TKostWJ> found;
    for (const Ref<TKostWJ>& year : unit.AlleWJ()) {
        // Relies on the years coming in order. If 2023 and 2025 have templates and 2024 has none,
        // May 2024 gives 2023. A date before all years still gets the first one with templates, as
        // the search can't stop before it has found one. The result is null if no year has any.
        if (found && date < year->GetBeginn()) break;
        if (TKostBuchungsstapelWJ(*year, TKostBuchungsstapelWJ::Dauer).GetNum() > 0) found = year;
    }
    return found;
}

// The batch remembers it, but what was posted then may have been taken back.
PtDate LastPosted(const TKostBuchungsstapelWJ& batches, const TKostBuchungsstapel& recurring) {
    const TKostWJ& year = batches.GetWJ();
    // Goes from the last period back, so the first hit is the latest posting that is really there.
    for (std::int32_t month = year.GetAnzahlPerioden(); month > 0; --month) {
        const TPeriode period(month, year.GetBeginn(), year.GetEnde());
        if (batches.HasDauerbuchungen(period, recurring)) return period.Datum();
    }
    const PtDate last =
        dynamic_cast<const KostDauerBuchungsStapel&>(recurring.GetRecord()).m_LetzteUebernahme;
    // The remembered date counts only if it lies before this year. In a year from 01.2025, 12.2024
    // is given back; 03.2025 would have been found by the loop if it still stood, so it was taken
    // back and the answer is no date.
    return last < year.GetBeginn() ? last : PtDate(0);
}

void ListRecurring(Installation& installation) {
    TKostKreis& unit = installation.Unit();
    const Ref<TKostWJ> year = RecurringYear(unit, VoucherDate(installation.GetArguments()));
    // Without templates there is nothing to list, and nothing is printed.
    if (!year) return;
    {
        // The block ends the upkeep before the batches are read below, so that they show the state
        // after it.
        const Upkeep upkeep;
        (void)unit.UebernimmDauerbuchungen(year->GetNummer() - 1); // what is posted then
    }
    TKostBuchungsstapelWJ batches(*year, TKostBuchungsstapelWJ::Dauer);
    for (const Ref<TKostBuchungsstapel>& batch : Walk<TKostBuchungsstapel>(batches)) {
        const KostBuchungsStapel& record = batch->GetRecord();
        std::vector<Ref<TAbstractBeleg>> vouchers;
        // Visibility is decided for each voucher here, not for the batch. One without any visible
        // voucher is left out together with its heading.
        for (const Ref<KostBeleg>& voucher : record.m_setKostBelege)
            if (IsVisible(unit, *voucher)) vouchers.push_back(MakeRef<TKostBelegInfo>(voucher.Get()));
        if (vouchers.empty()) continue;
        const PtString last = StrmFmt(LastPosted(batches, *batch), 5).Text();
        // If no last posting is known, the formatted date is empty and the heading ends after the
        // fiscal year.
        std::cout << record.m_ObjektBezeichnung << ", fiscal year from "
                  << StrmFmt(year->GetBeginn(), 5).Text()
                  << (last.IsEmpty() ? PtString() : ", last posted for " + last) << '\n';
        VoucherTable(vouchers).Print();
        std::cout << '\n';
    }
}

// As they were given: "100-199;210".
template<class Ranges> PtString RangesText(const Ranges& ranges) {
    PtString text;
    for (const auto& [from, to] : ranges)
        AddPart(text, from == to ? PtString(from) : PtString(from) + "-" + to);
    return text;
}

// The accounts of the financial accounting that feed each row.
auto AccountsByRow(TKostKreis& unit) {
    // Gathered in one pass for all rows, so that ListRows need not go through the ranges again for
    // each. Those with an IKz other than 0 are left out.
    std::map<std::uint32_t, std::vector<std::pair<double, double>>> accounts;
    TKontenbereiche all(unit);
    for (const Ref<TKontenbereich>& range : Walk<TKontenbereich>(all))
        if (range->GetIKz() == 0) accounts[range->GetKlaNr()].emplace_back(range->GetVon(), range->GetBis());
    return accounts;
}

void ListRows(Installation& installation) {
    Table table({{"Row", TableColumn::Key},
                 {"Name"},
                 {"Kind"},
                 {"Formula"},
                 {"Accounts", TableColumn::Rare},
                 {"Settings", TableColumn::Rare}});
    TKostKreis& unit = installation.Unit();
    // Not const, since looking up a row without accounts adds an empty list for it, which becomes
    // an empty text.
    auto accounts = AccountsByRow(unit);
    for (const Ref<TKostZeile>& row : unit.GetZeilenVerwaltung()->Alle()) {
        // Null for every row that isn't a figure; its formula column stays empty.
        const auto figure = row.As<TKostKennZahl>();
        table.Add({row->GetNummer(), row->GetBezeichnung(-1),
                   RowKinds[static_cast<std::size_t>(row->GetType())],
                   figure ? FormulaText(figure->GetRechenTree()) : PtString(),
                   RangesText(accounts[row->GetNummer()]), SettingsText(*row)});
    }
    table.Print();
}

PtString Members(const TKostStelle& area, TKostKreis& unit) {
    PtString text;
    // Intervals come first: an area defined by them shows the ranges as entered, not the cost
    // centres that fall into them. An ordinary cost centre has neither and gets an empty text.
    if (area.GetIntervall()) {
        text = RangesText(area.GetIntervallList());
    } else if (area.IsBereich()) {
        for (const Ref<TKostStelle>& member : area.GetKStChilds(unit)) AddPart(text, member->GetNummer());
    }
    return text;
}

void ListCostCentres(Installation& installation) {
    Table table({{"Cost centre", TableColumn::Key},
                 {"Name"},
                 {"Responsible"},
                 {"Members"},
                 {"Categories", TableColumn::Rare}});
    TKostKreis& unit = installation.Unit();
    // The restriction to the current user must be set before the walk, or the table would name
    // cost centres that he may not see.
    TKostStellen visible(unit, TKostStellen::AlleArten, PtDate(0));
    (void)visible.Filter(TKostStellen::AlleArten);
    (void)visible.SetCurrentUserRestriction();
    for (const Ref<TKostStelle>& stelle : Walk<TKostStelle>(visible))
        table.Add({stelle->GetNummer(), stelle->GetBezeichnung(-1), stelle->GetVerantwortlicher(),
                   Members(*stelle, unit), CategoriesText(unit, *stelle)});
    table.Print();
}

struct Listing {
    const char* what;
    void (*print)(Installation&);
};
// The words are compared as typed and also stand in the description of the command below, so a new
// listing needs an entry in both.
constexpr std::array<Listing, 10> listings{{
    {"clients", ListClients},
    {"units", ListUnits},
    {"years", ListYears},
    {"alternatives", ListAlternatives},
    {"rows", ListRows},
    {"cost-centres", ListCostCentres},
    {"batches", ListBatches},
    {"recurring", ListRecurring},
    {"risks", ListRisks},
    {"models", ListModels},
}};

void List(const Arguments& arguments) {
    // Looked up before the installation is opened: a mistyped word is answered without touching
    // the data.
    const auto listing =
        std::ranges::find_if(listings, [&](const Listing& each) { return arguments[0] == each.what; });
    if (listing == listings.end()) throw UsageError{"\"" + arguments[0] + "\" can't be listed"};
    Installation installation(arguments);
    listing->print(installation);
}

} // namespace

const Command listCommand{
    "list",
    "clients|units|years|alternatives|rows|cost-centres|batches|recurring|risks|models",
    "shows what there is",
    WithUnit({{"date", "MONTH", "recurring: as they are in that month; in this one without"}}),
    "  zerna-host list rows --unit 1\n"
    "  zerna-host list recurring --date 12.2025\n",
    List,
    Access::Read};
