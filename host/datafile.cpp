/*
 * Turns a text file with semicolons into records whose fields are found by the name of their
 * column. The head line is read first, and the order of its names decides where each later field
 * belongs. A file that is missing, unreadable or empty, or whose head doesn't fit, ends in a
 * Failure. A single bad line is kept with its place and a fault text instead, so the caller can
 * report it and still take the others. Lines that agree in the key columns are found on the way:
 * the first stays good, later ones get a fault.
 */
#include "datafile.h"

#include "command.h"

#include "utilbox/csvfield.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/textfile.h"
#include "utilbox/textlist.h"

#include <algorithm>
#include <optional>

namespace {

// Without a value if CsvFields can't take the line apart. Trimming lets " Konto " in a head match
// the column "Konto".
std::optional<std::vector<PtString>> Split(const PtString& line) {
    auto fields = CsvFields(line);
    if (fields)
        for (PtString& field : *fields) field = field.Trim();
    return fields;
}

// Below a table and beside it spreadsheets write fields that were never filled.
bool IsBlank(const PtString& line) {
    // A line like ";;;" is blank; one that holds quotation marks is not.
    return line.Utf8().find_first_not_of("; \t") == std::string::npos;
}

std::vector<PtString> ReadHead(const PtString& file, const PtString& line,
                               const std::vector<PtString>& columns) {
    const PtString wanted = "; its first line names the columns: " + Joined(columns);
    const std::vector<PtString> head = Split(line).value_or(std::vector<PtString>());
    for (const PtString& name : head) {
        // Columns without a name keep their position in the result but are not compared, so
        // several of them don't count as double.
        if (name.IsEmpty()) continue;
        if (std::ranges::count(columns, name) == 0)
            throw Failure{file + " has a column \"" + name + "\", which is none of this import" + wanted};
        if (std::ranges::count(head, name) > 1) throw Failure{file + " has two columns \"" + name + "\""};
    }
    // Just the first column is required. Others may be missing, and DataLine::Has tells that.
    if (std::ranges::count(head, columns.front()) == 0)
        throw Failure{file + " has no column \"" + columns.front() + "\"" + wanted};
    return head;
}

// Sets a fault instead of throwing. With the head "Konto;Ab", the line "6310;a;b" has 3 fields
// against 2 and keeps none of them.
DataLine ReadLine(const PtString& text, const std::vector<PtString>& head) {
    DataLine line;
    const auto fields = Split(text);
    if (!fields)
        line.fault = "a quotation mark is not closed";
    else if (fields->size() != head.size())
        line.fault = "it has " + PtString(fields->size()) + " fields, the first line " +
                     PtString(head.size()) +
                     (fields->size() > head.size() ? "; one that holds semicolons needs quotes" : "");
    else
        for (std::size_t i = 0; i < head.size(); ++i) {
            // Columns without a name share the empty key, where the last one wins; the fault below
            // makes sure that their content isn't lost unseen.
            line.fields[head[i]] = (*fields)[i];
            if (head[i].IsEmpty() && !(*fields)[i].IsEmpty())
                line.fault = "\"" + (*fields)[i] + "\" stands in a column without a name";
        }
    return line;
}

} // namespace

PtString DataLine::operator[](const char* column) const {
    const auto found = fields.find(column);
    return found == fields.end() ? PtString() : found->second;
}

std::vector<DataLine> ReadDataFile(const PtString& file, const std::vector<PtString>& columns,
                                   const std::vector<const char*>& keys) {
    if (!TFileSystemTool::ExistFile(file)) throw Failure{"there is no file " + file};
    TextReader reader;
    if (!reader.Open(file).Ok())
        throw Failure{file + " can't be read as text; save it as \"CSV UTF-8\" with semicolons"};
    PtString text;
    if (!reader.ReadLine(text)) throw Failure{file + " is empty"};
    const std::vector<PtString> head = ReadHead(file, text, columns);

    std::vector<DataLine> lines;
    std::map<std::vector<PtString>, std::int32_t> places; // by what stands in the key columns
    PtString same = columns.front();
    for (const char* const column : keys) AddPart(same, column, ", ");
    for (std::int32_t place = 2; reader.ReadLine(text); ++place) {
        if (IsBlank(text)) continue;
        DataLine& line = lines.emplace_back(ReadLine(text, head));
        line.place = place;
        // A faulty line doesn't enter its key, so a later good line is not taken for its double.
        if (!line.fault.IsEmpty()) continue;
        std::vector<PtString> key{line.fields[columns.front()]};
        // A key column that the file doesn't have reads as empty, and then doesn't tell lines
        // apart.
        for (const char* const column : keys) key.push_back(line[column]);
        const auto [first, isNew] = places.try_emplace(std::move(key), place);
        if (!isNew) line.fault = "line " + PtString(first->second) + " has the same " + same;
    }
    return lines;
}
