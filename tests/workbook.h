// An Excel workbook as a spreadsheet program finds it.
#pragma once

#include "fwcore/xmltree.h"
#include "utilbox/temporaryfolder.h"

#include <gtest/gtest.h>

#include <clocale>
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

// The host writes numbers as its user does, 12,5, while this lives. Few machines that run tests know such a
// language, so one is made that has nothing else.
class GermanNumbers {
public:
    GermanNumbers() {
        const std::string languages = m_folder.Folder().Text().Utf8();
        const std::string make = "cd '" + languages + R"(' && echo 'CHARMAP
END CHARMAP' >characters && echo 'LC_NUMERIC
decimal_point ","
END LC_NUMERIC' >numbers && localedef -c -f ./characters -i ./numbers ./comma >messages 2>&1)";
        (void)!std::system(make.c_str()); // complains about all that is missing
        setenv("LOCPATH", languages.c_str(), 1);
        EXPECT_TRUE(std::setlocale(LC_NUMERIC, "comma"));
    }
    ~GermanNumbers() {
        std::setlocale(LC_NUMERIC, "C");
        unsetenv("LOCPATH");
    }

private:
    TemporaryFolder m_folder;
};
