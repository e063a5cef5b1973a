/*
 * Defines where the newest Excel channel is kept, falls back on ExcelWorkbook when none is in
 * force, and lets ExcelRecorder note each command before it looks up the scripted answer.
 */
#include "fwcore/excelchannel.h"

#include "fwcore/excelworkbook.h"

inline namespace zerna {

template<> Port<ExcelChannel>* Port<ExcelChannel>::s_newest = nullptr;

ExcelChannel& ExcelChannel::Current() {
    return CurrentOr<ExcelWorkbook>();
}

Status ExcelRecorder::Send(const std::string& command, const std::vector<std::string>& arguments,
                           std::int32_t& code, std::string& reply) {
    commands.push_back({command, arguments});
    const auto scripted = answers.find(command);
    const Answer answer = scripted == answers.end() ? Answer() : scripted->second;
    code = answer.code;
    reply = answer.reply;
    return answer.delivered;
}

} // namespace zerna
