// A conversation with Excel, which hands a report over command by command:
//
//     Initialize           target file; LegacyFont; LegacyHead; AutoFitColumns; "de-DE" or "en-US"
//     SetTitles            title; second title; name of the plan alternative
//     SetHead              date; unit 1 or 2; client number; client short name
//     SetAuswertungRange   lines; report columns; heading lines; leading columns; cells when there are any
//     AddSpalte            sheet column; "left", "center" or "right"; value; percent; width; decimals
//     AddZeile             line; bold; italic; gray
//     SetWert              sheet row; sheet column; text
//     LoadAuswertung
//
// Numbers are decimal, switches "true" or "false".
#pragma once

#include "fwcore/excelchannel.h"
#include "utilbox/ptstring.h"

inline namespace zerna {

class PLATFORM_API TExcelTransaction {
public:
    explicit TExcelTransaction(const std::string& name);
    ~TExcelTransaction();
    TExcelTransaction(const TExcelTransaction&) = delete;
    TExcelTransaction& operator=(const TExcelTransaction&) = delete;

    // As ExcelChannel::Send.
    Status DdeTransaction(const std::string& command, std::vector<std::string>& arguments, std::int32_t& code,
                          std::string& reply);
    // Makes a text safe to send: in one line, without control characters, and never a formula.
    void Substitute(PtString& text) const;
};

} // namespace zerna
