// The commands of this program: each says what it takes, gives an example, and does one thing. Results go to
// standard output, messages and progress to standard error.
#pragma once

#include "utilbox/ptdate.h"
#include "utilbox/ptstring.h"

#include <map>
#include <optional>
#include <vector>

struct Option {
    const char* name;  // without dashes
    const char* value; // what stands behind it; null for a switch
    const char* help;
};

class Arguments;

// What a user needs the right to.
enum class Access { Read, Write };

struct Command {
    const char* name;
    const char* operands; // "NUMBER NAME"; those that may be left out in brackets
    const char* summary;
    std::vector<Option> options;
    const char* example; // whole command lines
    void (*run)(const Arguments&);
    Access access = Access::Write;
};

extern const Command createCommand, yearCommand, allocateCommand, distributeCommand, listCommand,
    importCommand, undoCommand, alternativeCommand, postCommand, recurringCommand, findCommand,
    correctCommand, deleteCommand, reopenCommand, closeCommand, planCommand, forecastCommand, reportCommand,
    vouchersCommand, commentCommand, quantitiesCommand, exportCommand, scheduleCommand, depreciateCommand,
    liquidityCommand, analysisCommand, modelCommand, exchangeCommand, emptyCommand, consolidateCommand,
    checkCommand;

// Ends the program. The message says what to do next.
struct Failure {
    PtString message;
};
// The same for a command that can't be understood.
struct UsageError {
    PtString message;
};

// "1.234,50"
PtString AmountText(double amount);
// One line on standard error about what was done.
void Tell(const PtString& done);

// What a user wrote behind the name of a command. Whatever does not fit ends the program with a UsageError.
class Arguments {
public:
    Arguments(const Command& command, const std::vector<PtString>& words);

    bool WantsHelp() const { return m_help; }
    Access GetAccess() const { return m_access; }

    std::size_t Count() const { return m_operands.size(); }
    const PtString& operator[](std::size_t index) const { return m_operands[index]; }

    bool Has(const PtString& option) const { return m_options.count(option) != 0; }
    PtString Text(const PtString& option, const PtString& fallback = {}) const;
    std::int32_t Number(const PtString& option, std::int32_t fallback) const;
    // "31.12.2024" or "12.2024"; empty without the option.
    PtDate Date(const PtString& option) const;

    static std::int32_t ToNumber(const PtString& text);
    static PtDate ToDate(const PtString& text);
    static double ToAmount(const PtString& text);

private:
    void CheckOperands(const Command& command) const;

    std::vector<PtString> m_operands;
    std::map<PtString, PtString> m_options;
    bool m_help = false;
    Access m_access;
};

// The options that every command takes, and those of commands that work on a unit of a client.
const std::vector<Option>& CommonOptions();
std::vector<Option> WithUnit(std::vector<Option> options);
PtString HelpText(const Command& command);
// What something is called and, from a column on, what it does.
PtString HelpLine(const PtString& what, const PtString& help, std::int32_t column);
