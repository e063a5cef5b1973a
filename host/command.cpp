/*
 * Turns the words behind a command's name into operands and options, and builds the help from the
 * same Command tables. The constructor of Arguments sorts the words, looks up the options and
 * counts the operands. Values stay text until a command asks for a number, date or amount, so a
 * wrong one is refused only then, with the same UsageError.
 */
#include "command.h"

#include "fwcore/monatjahr.h"
#include "utilbox/numbers.h"
#include "utilbox/rounding.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textdate.h"

#include <algorithm>
#include <iostream>

namespace {

// The result points into the given vector, which must outlive it; it is null where no option has
// the name.
const Option* Find(const std::vector<Option>& options, const PtString& name) {
    const auto found =
        std::find_if(options.begin(), options.end(), [&](const Option& each) { return name == each.name; });
    return found == options.end() ? nullptr : &*found;
}

PtString Described(const Option& option) {
    const PtString value = option.value ? PtString(" ") + option.value : PtString();
    return HelpLine(PtString("--") + option.name + value, option.help, 26);
}

} // namespace

const std::vector<Option>& CommonOptions() {
    static const std::vector<Option> options{
        {"data", "FOLDER", "the folder that holds everything; \"zerna-data\" without"},
        {"help", nullptr, "shows this, as does -h"},
    };
    return options;
}

// consolidateCommand calls this while globals are being initialised, so it must not depend on a
// global of this file.
std::vector<Option> WithUnit(std::vector<Option> options) {
    options.push_back({"client", "NUMBER", "needed where the folder holds several"});
    options.push_back({"unit", "1|2", "\"KOST 1\" (without) or \"KOST 2\""});
    return options;
}

PtString HelpLine(const PtString& what, const PtString& help, std::int32_t column) {
    // "--data FOLDER" takes 16 places with its margins and gets ten more for column 26. A longer
    // text keeps one space and pushes the help to the right.
    PtString line = "  " + what + " ";
    while (line.Length() < column) line += " ";
    return line + help + "\n";
}

PtString HelpText(const Command& command) {
    PtString text = PtString("Usage: zerna-host ") + command.name;
    if (*command.operands) text += PtString(" ") + command.operands;
    text += PtString(" [OPTIONS]\n\n") + command.summary + "\n\nOptions:\n";
    for (const Option& option : command.options) text += Described(option);
    for (const Option& option : CommonOptions()) text += Described(option);
    return text + "\nExample:\n" + command.example;
}

PtString AmountText(double amount) {
    return StrmFmt(amount, NumberForm::Screen, 2).Text();
}

void Tell(const PtString& done) {
    std::cerr << done << '\n';
}

Arguments::Arguments(const Command& command, const std::vector<PtString>& words)
    : m_access(command.access) {
    for (auto word = words.begin(); word != words.end(); ++word) {
        const bool isShort = *word == "-h";
        if (!isShort && !word->StartsWith("--")) {
            m_operands.push_back(*word);
            continue;
        }
        const PtString name = isShort ? "help" : word->Mid(2);
        const Option* option = Find(command.options, name);
        if (!option) option = Find(CommonOptions(), name);
        if (!option) throw UsageError{"there is no option " + *word};
        if (!option->value) {
            m_options[name] = "";
        } else if (std::next(word) == words.end()) {
            throw UsageError{*word + " needs a value: " + option->value};
        } else {
            // The next word is taken as it is, even one that starts with dashes. An option given
            // twice keeps the last value.
            m_options[name] = *++word;
        }
    }
    // With --help the operands may be missing, so they are not counted; an unknown option has been
    // refused by then.
    m_help = Has("help");
    if (!m_help) CheckOperands(command);
}

void Arguments::CheckOperands(const Command& command) const {
    const std::vector<PtString> wanted = PtString(command.operands).Split(' ');
    // "NUMBER [NAME]" gives most 2 and least 1. Operands that may be left out must come last,
    // because the message below picks the missing one by its position.
    std::size_t most = 0, least = 0;
    for (const PtString& each : wanted) {
        most += !each.IsEmpty();
        least += !each.IsEmpty() && !each.StartsWith("[");
    }
    if (m_operands.size() > most) throw UsageError{"too many arguments: \"" + m_operands[most] + "\""};
    if (m_operands.size() < least) throw UsageError{wanted[m_operands.size()] + " is missing"};
}

PtString Arguments::Text(const PtString& option, const PtString& fallback) const {
    const auto found = m_options.find(option);
    return found == m_options.end() ? fallback : found->second;
}

std::int32_t Arguments::Number(const PtString& option, std::int32_t fallback) const {
    return Has(option) ? ToNumber(Text(option)) : fallback;
}

PtDate Arguments::Date(const PtString& option) const {
    return Has(option) ? ToDate(Text(option)) : PtDate(0);
}

std::int32_t Arguments::ToNumber(const PtString& text) {
    const std::optional<std::uint32_t> number = ParseNumber32(text);
    // The upper limit keeps the cast from turning 2147483648 into a negative number.
    if (!number || *number > INT32_MAX) throw UsageError{"\"" + text + "\" is not a number"};
    return static_cast<std::int32_t>(*number);
}

PtDate Arguments::ToDate(const PtString& text) {
    const PtDate date = ReadDate(text);
    // Months 13 to 15 pass; a command that needs calendar months tests that itself, as closing
    // does. The day is held against the last one of its month, so 30.02.2025 is refused.
    const bool isDate = !date.IsEmpty() && date.m_bMonat >= 1 && date.m_bMonat <= 15 &&
                        date.m_bTag <= TMonatJahr::LetzterTag(date).m_bTag;
    if (!isDate) throw UsageError{"\"" + text + "\" is not a date like 31.12.2024 or 12.2024"};
    return date;
}

double Arguments::ToAmount(const PtString& text) {
    const std::optional<double> amount = ParseAmount(text.Utf8(), ',', '.');
    // An amount that rounding would change is refused, so that no digits get lost unnoticed.
    if (!amount || Gerundet(*amount) != *amount)
        throw UsageError{"\"" + text + "\" is not an amount like 1234,50"};
    return *amount;
}
