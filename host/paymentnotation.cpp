/*
 * Turns the text of three columns into the liquidity, tax rates and payment key of a TKostArt, and
 * back. SetPayment settles liquidity first, because the other two columns are accepted only for a
 * row that is paid by then; ReadTaxes and ReadTerms then take their text apart through ReadShares.
 * TellPayment goes the other way through TaxText and TermsText, and leaves out what empty text
 * would mean anyway. Text that breaks the notation ends in Refused.
 */
#include "paymentnotation.h"

#include "takelines.h"

#include "utilbox/numbers.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textlist.h"

#include <algorithm>
#include <array>
#include <numeric>

namespace {

constexpr const char *liquidityColumn = "Liquidität", *taxColumn = "Steuersatz", *paymentColumn = "Zahlung";

// The values are positions in liquidities: SetPayment compares what ReadWord finds with them, and
// TellPayment indexes the list by them, so both need the same order.
enum Liquidity : std::int32_t { Expense, Revenue, None };
const std::vector<PtString> liquidities{"Ausgabe", "Einnahme", "keine"};

Liquidity LiquidityOf(const TKostArt& row) {
    return !row.IsLiquid() ? None : row.IsErloes() ? Revenue : Expense;
}

PtString PercentText(double percent) {
    PtString text = ConvertFTOA(percent);
    text.Replace(".", ",");
    return text;
}

struct Share {
    PtString when; // empty where there is only a percentage
    double percent;
};

// "19;07.2020=16" gives 19 with an empty when, and 16 with "07.2020". Each percentage is checked
// alone here; whether they add up to 100 matters only to ReadTerms.
std::vector<Share> ReadShares(const PtString& text) {
    std::vector<Share> shares;
    for (const PtString& part : text.IsEmpty() ? std::vector<PtString>() : text.Split(';')) {
        const std::vector<PtString> sides = part.Split('=');
        // The percentage is the last side with or without "=", while "a=b=5" has three sides and
        // is refused.
        const auto percent = ParseAmount(sides.back().Trim().Utf8(), ',', '.');
        if (sides.size() > 2 || !percent || *percent < 0 || *percent > 100)
            throw Refused{"\"" + part + "\" has no percentage from 0 to 100"};
        shares.push_back({sides.size() == 2 ? sides.front().Trim() : PtString(), *percent});
    }
    return shares;
}

// --- VAT

std::vector<TKostArt::TaxValidity> ReadTaxes(const PtString& text) {
    // There is one entry from the start, the rate without a month. Text that begins with a month,
    // such as "07.2020=16", leaves that entry at its default and adds a second one.
    std::vector<TKostArt::TaxValidity> rates{{}};
    const std::vector<Share> shares = ReadShares(text);
    for (const Share& share : shares) {
        if (!share.when.IsEmpty())
            rates.push_back({ReadMonth(share.when), share.percent});
        else if (&share == &shares.front())
            rates.front().satz = share.percent;
        else
            throw Refused{"\"" + text + "\" says not from which month on " + PercentText(share.percent) +
                          " % counts"};
    }
    return rates;
}

PtString TaxText(const TKostArt& row) {
    PtString text;
    // Index 0 is the rate without a month, and those with one follow up to and including the
    // count. An initial rate of 0 is not written, as ReadTaxes assumes it when the text begins
    // with a month.
    for (std::int32_t index = 0; index <= row.CountSteuerBindung(); ++index) {
        double rate = 0;
        PtDate from(0);
        (void)row.GetSteuerBindung(rate, from, index);
        if (index > 0)
            AddPart(text, StrmFmt(from, 7).Text() + "=" + PercentText(rate));
        else if (rate != 0)
            text = PercentText(rate);
    }
    return text;
}

// --- payment

// What is paid at once, and in each of the months behind or of the year.
struct Terms {
    // Empty text means this, everything at once; ReadTerms clears it as soon as there are shares
    // to read.
    double atOnce = 100;
    // Index 0 is one month later, or January if isCalendar is set.
    std::array<double, 12> monthly{};
    bool isCalendar = false;
};

constexpr const char* atOnce = "sofort";

// Takes months from 0. ReadTerms compares with this spelling and TermsText writes it, so what is
// written can be read again.
PtString NameOf(std::size_t month) {
    return StrmFmt(PtDate(2000, static_cast<std::int32_t>(month) + 1, 0), 11).Text().Split(' ').front();
}

Terms ReadTerms(const PtString& text) {
    Terms terms;
    if (text.IsEmpty()) return terms;
    terms.atOnce = 0;
    bool isLater = false;
    for (const Share& share : ReadShares(text)) {
        if (share.when == atOnce) {
            terms.atOnce += share.percent;
            continue;
        }
        std::size_t month = 0;
        while (month < terms.monthly.size() && share.when != NameOf(month)) ++month;
        const bool isCalendar = month < terms.monthly.size();
        // "3" becomes index 2. For "0" and for what is no number, 0 - 1 wraps around to the
        // largest std::size_t, which the range check below refuses.
        if (!isCalendar) month = ParseNumber32(share.when).value_or(0) - std::size_t{1};
        if (month >= terms.monthly.size())
            throw Refused{"\"" + share.when +
                          "\" is neither \"sofort\", nor 1 to 12 months later, nor a month"};
        // Shares of the same month add up: "1=30;1=30;sofort=40" is 60 a month later.
        terms.monthly[month] += share.percent;
        (isCalendar ? terms.isCalendar : isLater) = true;
    }
    // Both kinds fill the same twelve places and one flag tells how to read them, so a mix could
    // not be told apart afterwards.
    if (isLater && terms.isCalendar)
        throw Refused{"\"" + text + "\" mixes months of the year with later ones"};
    const double sum = std::accumulate(terms.monthly.begin(), terms.monthly.end(), terms.atOnce);
    if (!IsGleich(sum, 100)) throw Refused{"\"" + text + "\" makes " + PercentText(sum) + " %, and not 100"};
    return terms;
}

PtString TermsText(const TKostArt& row) {
    Terms terms;
    std::int32_t isCalendar = 0;
    (void)row.GetLiquidKey(terms.atOnce, terms.monthly.data(), isCalendar, 0, 0);
    if (IsGleich(terms.atOnce, 100)) return {};
    PtString text;
    if (!IsNull(terms.atOnce)) text = PtString(atOnce) + "=" + PercentText(terms.atOnce);
    for (std::size_t month = 0; month < terms.monthly.size(); ++month)
        if (!IsNull(terms.monthly[month]))
            AddPart(text, (isCalendar ? NameOf(month) : PtString(month + 1)) + "=" +
                              PercentText(terms.monthly[month]));
    return text;
}

} // namespace

const std::vector<PtString>& PaymentColumns() {
    static const std::vector<PtString> columns{liquidityColumn, taxColumn, paymentColumn};
    return columns;
}

void SetPayment(const DataLine& line, TKostZeile& row) {
    const PtString liquidity = line[liquidityColumn];
    const bool saysHow = !line[taxColumn].IsEmpty() || !line[paymentColumn].IsEmpty();
    // Rows of other kinds may stand in the same file as long as these columns are empty for them.
    if (!row.IsKostenart()) {
        if (saysHow || !liquidity.IsEmpty()) throw Refused{"only a Kostenart is paid"};
        return;
    }
    auto& type = dynamic_cast<TKostArt&>(row);
    // A missing column changes nothing, but a present and empty one sets the default: Expense
    // here, no rate and everything at once below.
    if (line.Has(liquidityColumn)) {
        const std::int32_t kind = liquidity.IsEmpty() ? Expense : ReadWord(liquidity, liquidities);
        type.SetLiquid(kind != None);
        if (kind != None) type.SetErloes(kind == Revenue);
    }
    // Asks the row and not the text, so that a file without the liquidity column is judged by what
    // the row was before.
    if (!type.IsLiquid()) {
        if (saysHow) throw Refused{"a row that is not paid has neither VAT nor payment terms"};
        return;
    }
    if (line.Has(taxColumn)) type.SetSteuersaetze(ReadTaxes(line[taxColumn]));
    if (line.Has(paymentColumn)) {
        const Terms terms = ReadTerms(line[paymentColumn]);
        type.SetLiquidKey(terms.atOnce, terms.monthly.data(), terms.isCalendar, 0);
    }
}

void TellPayment(const TKostArt& row, const std::function<void(const char*, const PtString&)>& tell) {
    const Liquidity liquidity = LiquidityOf(row);
    if (liquidity != Expense) tell(liquidityColumn, liquidities[liquidity]);
    if (liquidity == None) return;
    if (const PtString tax = TaxText(row); !tax.IsEmpty()) tell(taxColumn, tax);
    if (const PtString terms = TermsText(row); !terms.IsEmpty()) tell(paymentColumn, terms);
}
