/*
 * Gathers rows of text, measures them, and prints them as aligned columns in one or more blocks.
 * Headings pass through Add like other rows, so that m_widths covers both. Widths are final only
 * when all rows are in, so Print comes last. It first drops columns that show nothing, then finds
 * the longest text width with TextLimit, which tries out divisions with Blocks, and prints all
 * blocks with that one limit. Columns are known by their index throughout, so the column, width
 * and cell lists must stay equally long.
 */
#include "table.h"

#include "installation.h"

#include "utilbox/characters.h"

#include <algorithm>
#include <climits>
#include <iostream>
#include <sys/ioctl.h>
#include <unistd.h>

namespace {

constexpr std::int32_t gap = 2;
// Texts are not cut shorter than this to save a block.
constexpr std::int32_t readable = 24;
// Dates and numbers that stand as texts are not cut at all.
constexpr std::int32_t whole = 10;

std::int32_t Room() {
    // COLUMNS goes before the real size, so a user can set the width even for a file or a pipe.
    // Zero, negative or unreadable values fall through to the terminal.
    if (const char* columns = std::getenv("COLUMNS"); columns && PtString(columns).ToInt() > 0)
        return PtString(columns).ToInt();
    winsize size{};
    const bool known = ioctl(STDOUT_FILENO, TIOCGWINSZ, &size) == 0 && size.ws_col > 0;
    // Half of INT_MAX is as good as endless, but leaves space for adding widths without overflow.
    return known ? size.ws_col : INT_MAX / 2;
}

// Shortens to less than the width, so that the ellipsis has a column: with width 10, a text of 15
// keeps 9 and gets "…". What fits exactly stays whole.
PtString Cut(PtString text, std::int32_t width) {
    if (DisplayWidth(text.Utf8()) <= width) return text;
    while (!text.IsEmpty() && DisplayWidth(text.Utf8()) >= width) text = text.Left(text.Length() - 1);
    return text.Trim() + "…";
}

bool IsText(const TableColumn& column) {
    return column.kind == TableColumn::Text || column.kind == TableColumn::Rare;
}

std::string Blanks(std::int32_t count) {
    // A negative count would turn into a huge size in the cast.
    return std::string(static_cast<std::size_t>(std::max(count, 0)), ' ');
}

} // namespace

Table::Table(std::vector<TableColumn> columns)
    : m_columns(std::move(columns))
    , m_widths(m_columns.size()) {
    std::vector<std::vector<PtString>> lines;
    std::size_t most = 0;
    for (const TableColumn& column : m_columns)
        most = std::max(most, lines.emplace_back(column.heading.Split('\n')).size());
    // Headings with fewer lines are filled up below: "A\nB" beside "C" gives the rows A, C and B,
    // empty.
    for (std::size_t line = 0; line < most; ++line) {
        std::vector<PtString> cells;
        for (const auto& heading : lines) cells.push_back(line < heading.size() ? heading[line] : PtString());
        Add(std::move(cells), true);
    }
    // Leaves m_rows empty, so that IsEmpty and the check for a first row see data only.
    m_headings.swap(m_rows);
}

void Table::Add(std::vector<PtString> cells, bool bold) {
    cells.resize(m_columns.size());
    for (std::size_t i = 0; i < cells.size(); ++i) {
        // Cleaned up before measuring, because the width must be that of what is printed. A line
        // break would tear the row apart.
        cells[i] = Printable(cells[i].Utf8());
        cells[i].Replace("\n", " ");
        m_widths[i] = std::max(m_widths[i], DisplayWidth(cells[i].Utf8()));
    }
    // The exchange stands first so that the flag is cleared even if there is no row yet; a Space
    // before the first row has no effect.
    const bool apart = std::exchange(m_space, false) && !m_rows.empty();
    m_rows.push_back({std::move(cells), bold, apart});
}

std::int32_t Table::Width(std::size_t column, std::int32_t textLimit) const {
    // With a limit of 5, a text column 30 wide still gets 10, and one 8 wide keeps 8. Keys and
    // values are never narrowed, since a cut number would mislead.
    return IsText(m_columns[column]) ? std::min(m_widths[column], std::max(textLimit, whole))
                                     : m_widths[column];
}

bool Table::IsEmpty(std::size_t column) const {
    return std::ranges::all_of(m_rows, [&](const Row& row) { return row.cells[column].IsEmpty(); });
}

void Table::Remove(std::size_t column) {
    const auto remove = [&](auto& from) { from.erase(from.begin() + std::ptrdiff_t(column)); };
    remove(m_columns);
    remove(m_widths);
    for (Row& row : m_headings) remove(row.cells);
    for (Row& row : m_rows) remove(row.cells);
}

void Table::RemoveRareColumns() {
    const auto isRare = [](const TableColumn& column) {
        return column.kind == TableColumn::Rare ||
               (column.kind == TableColumn::Key && column.heading.IsEmpty());
    };
    // Goes from the back, as Remove shifts the columns behind the removed one.
    for (std::size_t i = m_columns.size(); i-- > 0;)
        if (isRare(m_columns[i]) && IsEmpty(i)) Remove(i);
}

// Those that have a heading and nothing below it, unless no value would be left.
void Table::RemoveEmptyColumns() {
    std::vector<std::size_t> empty;
    std::size_t values = 0;
    for (std::size_t i = 0; i < m_columns.size(); ++i) {
        // Columns of width 0 only set groups apart and are no values.
        if (m_columns[i].kind != TableColumn::Value || m_widths[i] == 0) continue;
        ++values;
        // Put in front, so the highest index is removed first and the others stay valid.
        if (IsEmpty(i)) empty.insert(empty.begin(), i);
    }
    if (empty.size() == values) return;
    for (const std::size_t i : empty) Remove(i);
}

// What the values behind a column without any text take up, as far as the next such column.
std::int32_t Table::GroupWidth(std::size_t space) const {
    std::int32_t width = 0;
    // Two values 8 wide make 20: each brings the gap before it.
    for (std::size_t i = space + 1; i < m_columns.size() && m_widths[i] > 0; ++i) width += gap + m_widths[i];
    return width;
}

// Each holds all texts and keys, and as many values as fit, at least one. A group of values stays together
// where a block has room for it.
std::vector<Table::Block> Table::Blocks(std::int32_t textLimit, std::int32_t room) const {
    Block texts;
    std::int32_t forValues = room;
    for (std::size_t i = 0; i < m_columns.size(); ++i) {
        if (m_columns[i].kind == TableColumn::Value) continue;
        texts.push_back(i);
        forValues -= Width(i, textLimit) + gap;
    }
    std::vector<Block> blocks{texts};
    std::int32_t left = forValues;
    for (std::size_t i = 0; i < m_columns.size(); ++i) {
        if (m_columns[i].kind != TableColumn::Value) continue;
        const std::int32_t group = m_widths[i] == 0 ? GroupWidth(i) : 0;
        // A group that opens a block loses its empty column and the gap, hence the comparison
        // without one gap: a group of 20 stays together in 18. One too wide for any block is
        // divided value by value.
        const std::int32_t needed = group - gap <= forValues ? std::max(group, m_widths[i]) : m_widths[i];
        // A block with texts only takes its first value even if that is too wide; otherwise no
        // block would ever hold it.
        if (needed > left && blocks.back().size() > texts.size()) {
            blocks.push_back(texts);
            left = forValues;
        }
        if (m_widths[i] == 0 && blocks.back().size() == texts.size()) continue; // nothing to set apart
        blocks.back().push_back(i);
        left -= m_widths[i] + gap;
    }
    // Texts were put in first, so this brings back the order of the columns.
    for (Block& block : blocks) std::sort(block.begin(), block.end());
    return blocks;
}

// The longest texts that cost no further block, as long as they leave room for a value.
std::int32_t Table::TextLimit(std::int32_t room) const {
    // If there is no value, -gap takes back the gap counted behind the last text: two texts 10
    // wide need -2 + 12 + 12 = 22.
    std::int32_t longest = 1, value = -gap;
    for (std::size_t i = 0; i < m_columns.size(); ++i) {
        std::int32_t& widest = m_columns[i].kind == TableColumn::Value ? value : longest;
        widest = std::max(widest, m_widths[i]);
    }
    const auto hasRoom = [&](std::int32_t limit) {
        std::int32_t line = value;
        for (std::size_t i = 0; i < m_columns.size(); ++i)
            if (m_columns[i].kind != TableColumn::Value) line += Width(i, limit) + gap;
        return line <= room;
    };
    // Texts cut to the readable length set the number of blocks to aim for. The limit then falls
    // from the longest text until it costs no more than that, and further, even below readable, if
    // a value has no room.
    const std::size_t fewest = Blocks(readable, room).size();
    while (longest > readable && Blocks(longest, room).size() > fewest) --longest;
    while (longest > 1 && !hasRoom(longest)) --longest;
    return longest;
}

PtString Table::Line(const Block& block, const std::vector<PtString>& cells, std::int32_t textLimit) const {
    std::string line;
    std::int32_t missing = 0; // nothing is written behind the last text
    for (const std::size_t i : block) {
        const std::int32_t width = Width(i, textLimit);
        const PtString text = Cut(cells[i], width);
        const std::int32_t blanks = width - DisplayWidth(text.Utf8());
        const bool left = IsText(m_columns[i]);
        if (!text.IsEmpty()) line += Blanks(missing + (left ? 0 : blanks)) + text.Utf8();
        // Blanks are owed until another text follows, and an empty cell adds its whole width. "ab"
        // in a width of 5 owes 3 + 2, and a "7" to the right in a width of 3 adds 2, so 7 blanks
        // stand between them.
        missing = text.IsEmpty() ? missing + width + gap : (left ? blanks : 0) + gap;
    }
    return line;
}

void Table::PrintBlock(const Block& block, std::int32_t textLimit) const {
    // Escape sequences for bold would be litter in a file.
    const bool terminal = isatty(STDOUT_FILENO);
    const auto print = [&](const Row& row) {
        const bool bold = terminal && row.bold;
        if (row.apart) std::cout << '\n';
        std::cout << (bold ? "\033[1m" : "") << Line(block, row.cells, textLimit) << (bold ? "\033[0m" : "")
                  << '\n';
    };
    for (const Row& row : m_headings)
        if (!Line(block, row.cells, textLimit).IsEmpty()) print(row);
    // As long as all columns, because Line picks cells by column index, not by place in the block.
    std::vector<PtString> rule(m_columns.size());
    for (const std::size_t i : block)
        rule[i] = std::string(static_cast<std::size_t>(Width(i, textLimit)), '-');
    print({rule, false, false});
    std::for_each(m_rows.begin(), m_rows.end(), print);
}

void Table::Print() {
    // What lacks lines that could not be read looks like any other table.
    Require(PtBase::AnswerFailedRead(), "the data can't be read");
    RemoveRareColumns();
    const std::int32_t room = Room();
    // Empty value columns go only if the table doesn't fit into one block, and the limit is worked
    // out anew afterwards, as there may be more room for texts.
    if (Blocks(TextLimit(room), room).size() > 1) RemoveEmptyColumns();
    const std::int32_t limit = TextLimit(room);
    const std::vector<Block> blocks = Blocks(limit, room);
    for (const Block& block : blocks) {
        if (&block != &blocks.front()) std::cout << '\n';
        PrintBlock(block, limit);
    }
}
