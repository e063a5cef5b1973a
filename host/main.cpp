// A host for the command line. It opens an installation as the system's programs do and calls what the cost
// accounting offers them; what figures mean is the module's business.
#include "command.h"

#include "objectdb/ptbase.h"
#include "utilbox/characters.h"
#include "utilbox/edgetext.h"

#include <algorithm>
#include <array>
#include <csignal>
#include <filesystem>
#include <iostream>

namespace {

const std::array commands{&createCommand,     &yearCommand,        &listCommand,        &importCommand,
                          &undoCommand,       &alternativeCommand, &postCommand,        &recurringCommand,
                          &findCommand,       &correctCommand,     &deleteCommand,      &allocateCommand,
                          &distributeCommand, &reopenCommand,      &closeCommand,       &planCommand,
                          &forecastCommand,   &reportCommand,      &vouchersCommand,    &commentCommand,
                          &quantitiesCommand, &exportCommand,      &scheduleCommand,    &depreciateCommand,
                          &liquidityCommand,  &analysisCommand,    &consolidateCommand, &exchangeCommand,
                          &emptyCommand,      &modelCommand,       &checkCommand};

PtString Usage() {
    PtString text = "Usage: zerna-host COMMAND [ARGUMENTS] [OPTIONS]\n\nCommands:\n";
    for (const Command* command : commands) text += HelpLine(command->name, command->summary, 15);
    return text + "\n\"zerna-host COMMAND --help\" tells more about one of them.\n";
}

const Command* Find(const PtString& name) {
    const auto found = std::find_if(commands.begin(), commands.end(),
                                    [&](const Command* command) { return name == command->name; });
    return found == commands.end() ? nullptr : *found;
}

void Run(const std::vector<PtString>& words) {
    if (words.front() == "--help" || words.front() == "-h") {
        std::cout << Usage();
        return;
    }
    const Command* const command = Find(words.front());
    if (!command) throw UsageError{"there is no command \"" + words.front() + "\""};
    const Arguments arguments(*command, {words.begin() + 1, words.end()});
    if (arguments.WantsHelp()) {
        std::cout << HelpText(*command);
    } else {
        command->run(arguments);
        if (!PtBase::AnswerFailedRead().Ok())
            throw Failure{"not all data could be read, so something may be missing here"};
    }
}

// Scripts may be Windows-1252, like the files that they import. What there is may have any name, also the
// folder that a new file is for.
PtString Word(const std::string& bytes) {
    std::error_code unreadable;
    if (std::filesystem::exists(bytes, unreadable)) return bytes;
    const std::size_t behind = bytes.rfind('/') + 1;
    const std::size_t name = std::filesystem::is_directory(bytes.substr(0, behind), unreadable) ? behind : 0;
    return PtString(bytes.substr(0, name)) + FromFile(bytes.substr(name));
}

int Fail(int code, const PtString& message) {
    std::cerr << "zerna-host: " << Printable(message.Utf8()) << '\n';
    return code;
}

} // namespace

// 0 done, 1 failed, 2 not understood.
int main(int argc, char** argv) {
    std::signal(SIGXFSZ, SIG_IGN); // a limit for files is met like a full disk
    if (argc < 2) {
        std::cerr << Usage();
        return 2;
    }
    try {
        std::vector<PtString> words;
        std::transform(argv + 1, argv + argc, std::back_inserter(words), Word);
        Run(words);
    } catch (const Failure& failure) {
        return Fail(1, failure.message);
    } catch (const UsageError& error) {
        const PtString command = Find(argv[1]) ? PtString(argv[1]) + " " : PtString();
        return Fail(2, error.message + "; see zerna-host " + command + "--help");
    }
    return std::cout.flush() ? 0 : Fail(1, "cannot write the output");
}
