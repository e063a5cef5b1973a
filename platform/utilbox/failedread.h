// Reading goes on after a failure: a list or file that can't be read to its end just ends. So whoever reads
// rows or lines notes here what failed, and whoever shows, keeps or sends on what he got asks behind it
// whether all of it was there. Each database has its own failures, under the name of its file; all other
// files share those without name. Data that were read before count as well, so databases are asked by
// objectdb/readfailure.h, which then reads them anew.
#pragma once

#include "utilbox/export.h"
#include "utilbox/ptstring.h"
#include "utilbox/status.h"

#include <string>
#include <vector>

inline namespace zerna {

class PLATFORM_API FailedRead {
public:
    static void Note(Status result, const std::string& database = {}) {
        if (!result.Ok()) Add(result, database);
    }
    // The same for data that no program of ours can have written, with a message that says which. A fault
    // that many reads meet is told once.
    static Status Refuse(const PtString& what, const std::string& database = {});
    // The first one since somebody answered for it; 0 when there is none.
    static Status Get(const std::string& database = {});
    static Status Answer(const std::string& database = {});

    // The first one of each, in the order in which they happened.
    struct Failure {
        std::string database;
        Status status;
        bool isClosed = false; // the database, so that only who asks for all has to hear of it
    };
    static const std::vector<Failure>& All();
    static Status First() { return All().empty() ? Status() : All().front().status; }
    static Status AnswerAll();
    static void Close(const std::string& database);

private:
    static void Add(Status result, const std::string& database);
};

} // namespace zerna
