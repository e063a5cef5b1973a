// Answers the commands of an Excel conversation with a workbook file, which takes the place of the target at
// "LoadAuswertung". Rows are written as they come, from top to bottom, so a long report needs no memory.
// Titles and head come first, then the table; each number shows as the report wrote it, and columns are
// always as wide as what they hold, so the settings for the look of older workbooks change nothing.
#pragma once

#include "fwcore/excelchannel.h"
#include "utilbox/graphlist.h"

#include <memory>

inline namespace zerna {

class PLATFORM_API ExcelWorkbook : public ExcelChannel {
public:
    ExcelWorkbook();
    ~ExcelWorkbook() override;

    // The next workbook has a second sheet with these values and a chart of them.
    void SetChart(const PtString& title, TGraphList values) {
        m_chartTitle = title.Trim();
        m_chart = std::move(values);
    }

    void Begin(const std::string& name) override;
    Status Send(const std::string& command, const std::vector<std::string>& arguments, std::int32_t& code,
                std::string& reply) override;
    void End() override;

private:
    class Sheet;

    // False for a command that is unknown, incomplete or out of turn.
    bool Run(const std::string& command, const std::vector<std::string>& arguments);

    std::string m_name;
    PtString m_chartTitle;
    TGraphList m_chart;
    std::unique_ptr<Sheet> m_sheet; // from "Initialize" on
};

} // namespace zerna
