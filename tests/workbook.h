// An Excel workbook as a spreadsheet program finds it.
#pragma once

#include "fwcore/xmltree.h"
#include "utilbox/temporaryfolder.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <map>
#include <string>

using Cells = std::map<std::string, std::string>;

inline void Unpack(const Path& workbook, const TemporaryFolder& folder) {
    const std::string unpack =
        "cd '" + folder.Folder().Text().Utf8() + "' && cmake -E tar xf '" + workbook.Text().Utf8() + "'";
    EXPECT_EQ(std::system(unpack.c_str()), 0);
}

// The filled cells of a sheet by their address, texts in quotes.
inline Cells ReadSheet(const Path& workbook, std::int32_t sheet = 1) {
    const TemporaryFolder folder;
    Unpack(workbook, folder);
    QZXMLTree tree;
    EXPECT_EQ(tree.ReadFile(folder.Folder() / "xl/worksheets" / ("sheet" + PtString(sheet) + ".xml")), 0);
    QZXMLTree shared; // texts that several cells may have
    (void)shared.ReadFile(folder.Folder() / "xl/sharedStrings.xml");
    Cells cells;
    if (!tree.GetRootItem()) return cells;
    for (const QZXMLItem* const cell : tree.GetRootItem()->QuerySubItem("c")) {
        std::string value = cell->Get("v").Utf8();
        const QZXMLItem* const text = cell->GetParam("t") == "s"
                                          ? shared.GetRootItem()->Items().at(std::stoul(value)).get()
                                          : cell->SearchSubItem("is");
        if (text) value = "\"" + text->Get("t").Utf8() + "\"";
        if (!value.empty()) cells[cell->GetParam("r").Utf8()] = value;
    }
    return cells;
}
