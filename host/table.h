// Tables on standard output, as wide as the terminal. Where it is too narrow, columns without any value are
// left out, long texts are cut short, and values that have no room go on in another block under the same
// texts. A file or a program gets all in one block.
#pragma once

#include "utilbox/ptstring.h"

#include <vector>

struct TableColumn {
    enum Kind {
        Text,  // to the left; cut short where room is scarce
        Key,   // a short number or code, to the right. One without heading is rare, too
        Value, // to the right; may go on in another block. One without heading sets groups of them apart
        Rare,  // a text that stands there only where some row has it
    };

    PtString heading; // lines separated by "\n"
    Kind kind = Text;
};

class Table {
public:
    explicit Table(std::vector<TableColumn> columns);

    // With a text for each column; missing ones are empty.
    void Add(std::vector<PtString> cells, bool bold = false);
    // Sets the next row apart.
    void Space() { m_space = true; }
    void Print();

private:
    using Block = std::vector<std::size_t>; // the columns that stand side by side

    std::int32_t Width(std::size_t column, std::int32_t textLimit) const;
    bool IsEmpty(std::size_t column) const;
    void Remove(std::size_t column);
    void RemoveRareColumns();
    void RemoveEmptyColumns();
    std::int32_t GroupWidth(std::size_t space) const;
    std::vector<Block> Blocks(std::int32_t textLimit, std::int32_t room) const;
    std::int32_t TextLimit(std::int32_t room) const;
    PtString Line(const Block& block, const std::vector<PtString>& cells, std::int32_t textLimit) const;
    void PrintBlock(const Block& block, std::int32_t textLimit) const;

    struct Row {
        std::vector<PtString> cells;
        bool bold;
        bool apart;
    };
    std::vector<TableColumn> m_columns;
    std::vector<std::int32_t> m_widths; // with which nothing is cut
    std::vector<Row> m_headings;
    std::vector<Row> m_rows;
    bool m_space = false;
};
