/*
 * Translates the cells of a data line into an allocation rule and its list of receivers.
 * ReadSpreading handles only columns that the line has, so a caller can fill in an existing
 * Spreading bit by bit. The receivers are either one of the special words, an area, or a list of
 * numbers and ranges with weights. The texts are checked against the unit on the way, and what
 * doesn't fit is thrown as Refused.
 */
#include "spreading.h"

#include "command.h"
#include "takelines.h"

#include "utilbox/numbers.h"
#include "utilbox/textlist.h"

#include <algorithm>
#include <array>

namespace {

constexpr const char* receiversColumn = "Empfänger";
constexpr const char* rowColumn = "Bezugszeile";
constexpr const char* everybody = "alle";
constexpr const char* nobody = "keine";
constexpr const char* areaPrefix = "Bereich ";

// The words of a column, by their codes.
struct Choice {
    const char* column;
    std::int32_t Verteilregel::*setting;
    // The position of a word is its code, so the order must not change: "Negativ" is stored as 2.
    std::vector<PtString> words;
};
const std::array<Choice, 3>& Choices() {
    static const std::array<Choice, 3> choices{{
        {"Bezug", &Verteilregel::basis, {"Betrag", "Menge"}},
        {"Periode", &Verteilregel::periode, {"Monat", "Jahr", "Alle Jahre", "Summe Umlagemonate"}},
        {"Wertebereich", &Verteilregel::wertebereich, {"Alles", "Positiv", "Negativ"}},
    }};
    return choices;
}

// "100-199" or "210=2,5"
Empfaenger ReadReceiver(const PtString& text, TKostKreis& unit) {
    const std::vector<PtString> parts = text.Split('=');
    const TKostStelle::Intervall range = ReadRange(parts.front());
    // Without "=" the weight is 1; "210=2,5" gives 2.5, with the comma as decimal sign.
    const auto weight = parts.size() == 1 ? 1 : ParseAmount(parts.back().Trim().Utf8(), ',', '.');
    if (parts.size() > 2 || !weight) throw Refused{"\"" + text + "\" has no weight like 210=2,5"};
    // "100-199" becomes {100, 199, 1}, and its ends need not exist. A single number is looked up
    // and gets 0 as its end: "210" becomes {210, 0, 1}, and so does "210-210".
    if (range.von != range.bis) return {range.von, range.bis, *weight};
    if (ReadCostCentre(range.von, unit)->IsBereich())
        throw Refused{PtString(range.von) + " is an area; write \"Bereich " + range.von + "\""};
    return {range.von, 0, *weight};
}

std::uint32_t ReadArea(const PtString& text, TKostKreis& unit) {
    const std::optional<std::uint32_t> number = ParseNumber32(text.Trim());
    Ref<TKostStelle> area;
    if (number) (void)unit.GetStelle(area.Out(), static_cast<std::int32_t>(*number));
    if (!area || !area->IsBereich()) throw Refused{"there is no area " + text};
    return *number;
}

void ReadReceivers(const PtString& text, TKostKreis& unit, Spreading& spreading) {
    Verteilregel& rule = spreading.rule;
    // A new text replaces the old receivers altogether. The flags are all assigned below for the
    // same reason, so nothing of an earlier kind of receiver stays.
    spreading.receivers.clear();
    rule.inaktiv = text == nobody;
    rule.automatisch = text == everybody;
    rule.nachBereich = text.StartsWith(areaPrefix);
    rule.bereich = rule.nachBereich ? ReadArea(text.Mid(PtString(areaPrefix).Length()), unit) : 0;
    // An empty text leaves no flag and no receivers.
    if (rule.inaktiv || rule.automatisch || rule.nachBereich || text.IsEmpty()) return;
    for (const PtString& part : text.Split(';')) spreading.receivers.push_back(ReadReceiver(part, unit));
}

} // namespace

const std::vector<PtString>& SpreadingColumns() {
    static const std::vector<PtString> columns = [] {
        std::vector<PtString> names{receiversColumn, rowColumn};
        for (const Choice& choice : Choices()) names.push_back(choice.column);
        // ReadSpreading doesn't read this one; ReadBegin does.
        names.push_back("Ab");
        return names;
    }();
    return columns;
}

void ReadSpreading(const DataLine& line, TKostKreis& unit, Spreading& spreading) {
    if (line.Has(receiversColumn)) ReadReceivers(line[receiversColumn], unit, spreading);
    if (line.Has(rowColumn)) spreading.rule.bezugszeile = ReadRow(line[rowColumn], unit);
    for (const Choice& choice : Choices())
        if (line.Has(choice.column))
            spreading.rule.*choice.setting =
                line[choice.column].IsEmpty() ? 0 : ReadWord(line[choice.column], choice.words);
}
