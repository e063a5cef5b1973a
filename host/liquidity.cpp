// What the liquidity preview needs to know beside plans and payment terms.
#include "report.h"
#include "table.h"

#include "fwcore/monatjahr.h"
#include "project/kostkreis.h"
#include "reports/liquiditaetsvorschau.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textlist.h"

#include <algorithm>

namespace {

// Both texts are the first half of a message: Require adds a colon and the reason.
constexpr const char* notStored = "this is not stored";
constexpr const char* noPreview = "there is no liquidity preview";

// Any of these makes the command one that stores. "unit" is among them, so --unit 2 alone changes
// whose plans are previewed. "from" is not, as it is refused without "credit-limit".
constexpr const char* settingOptions[] = {"unit",        "balance", "credit-limit", "interest",
                                          "interest-by", "vat",     "prepayment",   "payment-statistics"};

// How VAT is settled: by the quarter, and a month later.
struct Settlement {
    const char* name;
    bool quarterly;
    bool extended;
};
// Holds all four pairs of the two flags, so each stored setting has a name here. "quarter+1" is
// settled by the quarter and a month later.
constexpr Settlement settlements[] = {
    {"month", false, false}, {"quarter", true, false}, {"month+1", false, true}, {"quarter+1", true, true}};

// What stands like that already is as good as stored.
void Store(Status stored) {
    // Only a status below 0 is a refusal. Require by itself would also end the program for one
    // that is neither Ok nor an error.
    if (stored < 0) Require(stored, notStored);
}

// Taken from the first value column, so the preview must have been through Init, as it has for
// both callers.
PtDate FirstMonth(const TKostLiquidReportDescr& preview) {
    TKostFlexReportDescr::Spalteneigenschaften month;
    (void)preview.GetSpalteProps(0, month);
    return month.datum.Monat();
}

void SetBalance(const Arguments& arguments, TKostLiquidReportDescr& preview) {
    // A balance that the accounting has posted is not to be replaced by one entered by hand.
    if (preview.IsKontoKorrentGebucht())
        throw Failure{"the accounting has the balance of the account; --balance is for clients without"};
    Store(preview.SetKontoKorrent(Arguments::ToAmount(arguments.Text("balance"))));
}

void SetCreditLimit(const Arguments& arguments, TKostLiquidReportDescr& preview) {
    const double limit = Arguments::ToAmount(arguments.Text("credit-limit"));
    if (limit < 0) throw UsageError{"a credit limit is not below 0"};
    CheckIsMonth(arguments.Date("from"));
    const TMonatJahr first(FirstMonth(preview));
    const TMonatJahr from = arguments.Has("from") ? TMonatJahr(arguments.Date("from")) : first;
    // The distance in months is also the position that is stored. In a preview of 12 months from
    // 07.2025, 09.2025 is 2, and the last month allowed is 06.2026 with 11; 07.2026 would be 12
    // and is refused.
    if (from < first || from - first >= preview.AnzahlWertspalten())
        throw Failure{"the preview doesn't show " + StrmFmt(from.Datum(), 5).Text() + "; " + notStored};
    Store(preview.SetKreditlimit(from - first, limit));
}

// Begins with what is stored, since the three values can only be set together: --interest-by alone
// keeps the rates, and --interest alone keeps the period.
void SetInterest(const Arguments& arguments, TKostLiquidReportDescr& preview) {
    double within = 0, beyond = 0;
    bool quarterly = false;
    (void)preview.GetKontoKorrentZins(within, beyond, quarterly);
    if (arguments.Has("interest")) {
        const std::vector<PtString> rates = arguments.Text("interest").Split(';');
        if (rates.size() > 2) throw UsageError{"--interest is \"9,5\", or \"9,5;14\""};
        // With one rate the first and the last part are the same, so "9,5" holds within the limit
        // and beyond it. "9,5;14" gives 9.5 and 14.
        within = Arguments::ToAmount(rates.front());
        beyond = Arguments::ToAmount(rates.back());
        // Equal rates pass, which the short form with one rate needs; "14;9,5" is refused.
        if (within < 0 || beyond < within)
            throw UsageError{"interest is not below 0, and beyond the credit limit not less than within"};
    }
    const PtString period = arguments.Text("interest-by", quarterly ? "quarter" : "month");
    if (period != "month" && period != "quarter") throw UsageError{"interest is settled by month or quarter"};
    Store(preview.SetKontoKorrentZins(within, beyond, period == "quarter"));
}

// The name must match exactly. The reference stays valid, as it points into the constant table.
const Settlement& FindSettlement(const PtString& name) {
    for (const Settlement& each : settlements)
        if (name == each.name) return each;
    throw UsageError{"--vat is month, quarter, month+1 or quarter+1"};
}

// Reads the stored flags and finds their entry. The stored prepayment is handed back through the
// parameter, so both callers get all three values in one call.
const Settlement& FindSettlement(const TKostLiquidReportDescr& preview, double& prepayment) {
    bool extended = false, quarterly = false;
    preview.GetUStRechnung(extended, quarterly, prepayment);
    for (const Settlement& each : settlements)
        if (each.quarterly == quarterly && each.extended == extended) return each;
    return settlements[0];
}

void SetVat(const Arguments& arguments, TKostLiquidReportDescr& preview) {
    double prepayment = 0;
    const Settlement& before = FindSettlement(preview, prepayment);
    const Settlement& settlement = arguments.Has("vat") ? FindSettlement(arguments.Text("vat")) : before;
    if (arguments.Has("prepayment")) prepayment = Arguments::ToAmount(arguments.Text("prepayment"));
    // Judged by the settlement that will hold afterwards, not by the option: --prepayment 2500
    // alone is accepted where "month+1" is stored already, but not together with --vat month.
    if (arguments.Has("prepayment") && !settlement.extended)
        throw UsageError{"only who settles VAT a month later, --vat month+1, has a prepayment"};
    Store(preview.SetUStRechnung(settlement.extended, settlement.quarterly, prepayment));
}

// Who has no invoices keeps what was stored for him, and is the answer.
PtString TakePaymentStatistics(TKostLiquidReportDescr& preview) {
    PtString missing;
    // Each side is worked out for itself, so a lack of customers' invoices doesn't keep the
    // company's from being stored. If both lack them, the answer is "customers or the company".
    for (const auto& [open, who] : {std::pair(0, "customers"), std::pair(1, "the company")}) {
        TKostLiquidReportDescr::Anteile paid{}, before{};
        if (!preview.BerechneZahlungsStatistik(open, 0, paid).Ok()) {
            AddPart(missing, who, " or ");
            continue;
        }
        (void)preview.GetIstVerteilung(open, before, 0);
        // An unchanged distribution isn't written again. The two other properties are read and
        // passed back as they are, because the call stores them along with it.
        if (paid != before)
            Require(preview.StoreIstVerteilung(open, paid, preview.IsForderung(open),
                                               preview.IsUeberlagerung(open), 0),
                    notStored);
    }
    return missing;
}

// All options together, or none where one is refused. Answers who has no invoices.
PtString Set(Installation& installation, TKostLiquidReportDescr& preview) {
    const Arguments& arguments = installation.GetArguments();
    const auto has = [&](std::initializer_list<const char*> options) {
        return std::ranges::any_of(options, [&](const char* each) { return arguments.Has(each); });
    };
    // Every setter below may throw, which leaves this function before Commit; then nothing of the
    // options is kept.
    JointUnitOfWork work = installation.Project().MitModellen(First::Own);
    Require(work.Begun(), notStored);
    // The project keeps this as a yes or no: 2 is the second unit, 1 the first.
    if (has({"unit"})) Store(installation.Project().SetLiquidVorschauKost2(arguments.Number("unit", 1) == 2));
    PtString missing;
    if (has({"payment-statistics"})) missing = TakePaymentStatistics(preview);
    // Stands behind the two settings that don't go through the set-up preview, and ahead of the
    // others: the credit limit needs its first month and its number of columns.
    Require(preview.Init(), noPreview);
    if (has({"balance"})) SetBalance(arguments, preview);
    if (has({"credit-limit"})) SetCreditLimit(arguments, preview);
    // One call for both options, as they are stored together; the same goes for VAT and its
    // prepayment.
    if (has({"interest", "interest-by"})) SetInterest(arguments, preview);
    if (has({"vat", "prepayment"})) SetVat(arguments, preview);
    Require(work.Commit(), notStored);
    return missing;
}

void Show(const TKostKreis& unit, const TKostLiquidReportDescr& preview) {
    Table settings({{"Setting"}, {"From"}, {"Value", TableColumn::Value}});
    settings.Add({"Unit", "", unit.GetBez()});
    TMonatJahr month(FirstMonth(preview));
    const auto name = [](TMonatJahr of) { return StrmFmt(of.Datum(), 5).Text(); };
    settings.Add({"Opening balance", name(month), AmountText(preview.GetKontoKorrent())});
    // Columns count from 1 here, and `month` moves along with them.
    for (std::int32_t i = 1; i <= preview.AnzahlWertspalten(); ++i, month += 1) {
        const double limit = preview.GetKreditLimit(i);
        // A line appears only where the limit changes. With 150000 in July and August and 200000
        // from September on there are two, named by July and September. The first column has none
        // before it to compare with.
        if (i == 1 || limit != preview.GetKreditLimit(i - 1))
            settings.Add({"Credit limit", name(month), AmountText(limit)});
    }
    double within = 0, beyond = 0, prepayment = 0;
    bool quarterly = false;
    (void)preview.GetKontoKorrentZins(within, beyond, quarterly);
    settings.Add({"Interest within the limit", "", AmountText(within) + " %"});
    settings.Add({"Interest beyond it", "", AmountText(beyond) + " %"});
    settings.Add({"Interest is settled by", "", quarterly ? "quarter" : "month"});
    // Fills `prepayment` as well, which is shown below only for a settlement that has one.
    const Settlement& vat = FindSettlement(preview, prepayment);
    settings.Add({"VAT is settled by", "", vat.name});
    if (vat.extended)
        settings.Add(
            {"VAT prepayment", name(Liquiditaet::Vorauszahlungsmonat(unit)), AmountText(prepayment)});
    settings.Print();
}

void RunLiquidity(const Arguments& arguments) {
    // Refused before the data are opened, since --from alone would have no effect.
    if (arguments.Has("from") && !arguments.Has("credit-limit"))
        throw UsageError{"--from goes with --credit-limit"};
    Installation installation(arguments);
    TKostProjectImp& project = installation.Project();
    const auto isGiven = [&](const char* option) { return arguments.Has(option); };
    // Without --unit the stored choice serves as the index: no is 0, the first unit, and yes is 1,
    // the second.
    TKostKreis& unit =
        isGiven("unit") ? installation.Unit() : *project.GetKostKreis(project.IsLiquidVorschauKost2());
    TKostLiquidReportDescr preview(unit, 0);
    PtString missing;
    if (std::ranges::any_of(settingOptions, isGiven)) {
        // The command is registered for reading, so that anybody who may see the data can look at
        // the settings. The right to change them, and whether anything can be changed at all, is
        // asked only here.
        installation.CheckRight(Access::Write);
        if (isGiven("payment-statistics"))
            CheckSeesAll(*project.GetKostKreis(0),
                         "open receivables and payables are those of all cost centres");
        missing = Set(installation, preview);
    } else {
        // Set does this itself at the point where it fits; here nothing is stored, so it can come
        // at once.
        Require(preview.Init(), noPreview);
    }
    // All other options are committed by now. The failure only names who was left as he was, and
    // the table isn't shown.
    if (!missing.IsEmpty()) throw Failure{"the accounting has no invoices that " + missing + " paid"};
    Show(unit, preview);
}

} // namespace

const Command liquidityCommand{
    "liquidity",
    "",
    "sets what the liquidity preview begins with, the credit limit, interest and VAT, or shows them",
    {{"client", "NUMBER", "needed where the folder holds several"},
     {"unit", "1|2", "whose plans it previews, \"KOST 1\" until you say so"},
     {"balance", "AMOUNT", "of the current account when the preview begins; below 0 it is overdrawn"},
     {"credit-limit", "AMOUNT", "how far it may be overdrawn"},
     {"from", "MONTH", "... from this month on, \"09.2025\"; from the first of the preview without"},
     {"interest", "PERCENT", "a year within the limit, and beyond it: \"9,5;14\""},
     {"interest-by", "WHEN", "it is settled by \"month\" or \"quarter\""},
     {"vat", "WHEN",
      "it is settled by \"month\" or \"quarter\"; a month later with \"month+1\" or \"quarter+1\""},
     {"prepayment", "AMOUNT", "for the permanent extension that lets VAT be settled a month later"},
     {"payment-statistics", nullptr, "what is open is paid as late as the invoices of the accounting were"}},
    "  zerna-host liquidity --balance 48000 --credit-limit 150000 --interest \"9,5;14\"\n"
    "  zerna-host liquidity --vat month+1 --prepayment 2500\n"
    "  zerna-host report Liquiditätsvorschau\n"
    "\n"
    "The preview begins behind the month that \"zerna-host forecast\" sets. Enter the --balance anew for\n"
    "each begin, unless the accounting has it. A prepayment for the permanent extension is paid each\n"
    "February, and the last one is set off. Enter what is still to be paid then: with 12.000,00 this year\n"
    "and 9.500,00 set off that is 2500. The preview shows it once, in its first February.\n",
    RunLiquidity,
    Access::Read};
