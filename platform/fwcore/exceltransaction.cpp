/*
 * Ties a conversation to an object's life: the constructor begins it, the destructor ends it. Each
 * call asks for the current channel anew, so that must stay the same in between.
 */
#include "fwcore/exceltransaction.h"

#include "utilbox/csvfield.h"

#include <algorithm>

inline namespace zerna {

TExcelTransaction::TExcelTransaction(const std::string& name) {
    ExcelChannel::Current().Begin(name);
}

TExcelTransaction::~TExcelTransaction() {
    ExcelChannel::Current().End();
}

Status TExcelTransaction::DdeTransaction(const std::string& command, std::vector<std::string>& arguments,
                                         std::int32_t& code, std::string& reply) {
    return ExcelChannel::Current().Send(command, arguments, code, reply);
}

void TExcelTransaction::Substitute(PtString& text) const {
    text.Replace("\r\n", "\n");
    std::string line = text.Utf8();
    // Comes before the erasing, which would join the words around a break.
    std::ranges::replace_if(
        line, [](char letter) { return letter == '\n' || letter == '\t'; }, ' ');
    std::erase_if(line, [](unsigned char letter) { return letter < ' ' || letter == 0x7F; });
    text = NoFormula(line);
}

} // namespace zerna
