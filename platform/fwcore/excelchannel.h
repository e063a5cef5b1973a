// The way to Excel: commands that build up a sheet, sent one after the other.
#pragma once

#include "utilbox/export.h"
#include "utilbox/port.h"
#include "utilbox/status.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

inline namespace zerna {

class ExcelChannel;
template<> PLATFORM_API Port<ExcelChannel>* Port<ExcelChannel>::s_newest;

class PLATFORM_API ExcelChannel : public Port<ExcelChannel> {
public:
    // The channel in force; workbook files when nobody made one.
    static ExcelChannel& Current();

    // Begins a conversation under a name.
    virtual void Begin(const std::string& name) = 0;
    // Answers 0 when the command was delivered. `code` is 0 when it was accepted; `reply` is empty or says
    // what is wrong.
    virtual Status Send(const std::string& command, const std::vector<std::string>& arguments,
                        std::int32_t& code, std::string& reply) = 0;
    virtual void End() = 0;
};

// Remembers the commands and answers as the test says.
class PLATFORM_API ExcelRecorder : public ExcelChannel {
public:
    struct Command {
        std::string name;
        std::vector<std::string> arguments;
        bool operator==(const Command&) const = default;
    };
    struct Answer {
        Status delivered;
        std::int32_t code = 0;
        std::string reply = {};
    };

    std::vector<Command> commands;
    std::map<std::string, Answer> answers; // by command; all others are accepted
    std::vector<std::string> open;         // conversations

    void Begin(const std::string& name) override { open.push_back(name); }
    Status Send(const std::string& command, const std::vector<std::string>& arguments, std::int32_t& code,
                std::string& reply) override;
    void End() override { open.pop_back(); }
};

} // namespace zerna
