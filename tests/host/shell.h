// A shell in which the built program is used as a person does, in an empty folder of its own.
#pragma once

#include "utilbox/temporaryfolder.h"

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <iterator>
#include <sstream>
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
    std::istringstream lines(list);
    std::string rest;
    for (std::string line; std::getline(lines, line);) {
        const std::size_t begin = std::min(line.find_first_not_of(' '), line.size()),
                          end = std::min(line.find("  ", begin), line.size());
        const std::string first = line.substr(begin, end - begin);
        const bool isId = first == "Id" || first.find_first_not_of("0123456789") == std::string::npos ||
                          first.find_first_not_of('-') == std::string::npos;
        rest += (isId ? line.substr(std::min(end + 2, line.size())) : line.substr(begin)) + "\n";
    }
    return rest;
}
