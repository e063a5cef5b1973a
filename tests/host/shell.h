// A shell in which the built program is used as a person does, in an empty folder of its own.
#pragma once

#include "utilbox/temporaryfolder.h"

#include <cstdlib>
#include <fstream>
#include <iterator>
#include <regex>
#include <string>
#include <sys/wait.h>

// Runs commands of a shell in which $host is the program and $data a folder that is not there yet.
struct Shell {
    struct Result {
        int code;
        std::string output;
        std::string errors;
    };

    Path Data() const { return folder.Folder() / "my data"; }

    Result Run(const std::string& command) const {
        setenv("host", ZERNA_HOST, 1);
        setenv("data", Data().Native(), 1);
        const Path output = folder.Folder() / "output", errors = folder.Folder() / "errors";
        const std::string line =
            "{ " + command + "\n} >'" + output.Text().Utf8() + "' 2>'" + errors.Text().Utf8() + "'";
        const int state = std::system(line.c_str());
        return {WEXITSTATUS(state), Read(output), Read(errors)};
    }

private:
    static std::string Read(const Path& file) {
        std::ifstream stream(file.Native());
        return {std::istreambuf_iterator<char>(stream), {}};
    }

    TemporaryFolder folder;
};

// A list of vouchers without its first column, which changes with the records that a new client has.
inline std::string WithoutId(const std::string& list) {
    return std::regex_replace(list, std::regex("(^|\n) *(Id|-+|[0-9]*)  "), "$1");
}
