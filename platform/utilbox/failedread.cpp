/*
 * Keeps one list for the whole process, with at most one failure for each database name, in the
 * order in which the names first came in. Get only looks, while Answer and AnswerAll also forget
 * what they report. A closed entry is passed over by Get but still found through All, First and
 * AnswerAll.
 */
#include "utilbox/failedread.h"

#include "utilbox/messagequeue.h"

#include <algorithm>
#include <utility>

inline namespace zerna {

namespace {

std::vector<FailedRead::Failure>& Unanswered() {
    static auto* all = new std::vector<FailedRead::Failure>; // outlives every other static object
    return *all;
}

} // namespace

void FailedRead::Add(Status result, const std::string& database) {
    const auto known = std::ranges::find(Unanswered(), database, &Failure::database);
    if (known == All().end())
        Unanswered().push_back({database, result});
    else if (std::exchange(known->isClosed, false))
        known->status = result;
}

Status FailedRead::Refuse(const PtString& what, const std::string& database) {
    // Asked before Add, whose new entry would otherwise silence its own message.
    if (Get(database).Ok()) GetMessageQueue().Error() << what;
    Add(Status::Storage, database);
    return Status::Storage;
}

Status FailedRead::Get(const std::string& database) {
    const auto found = std::ranges::find(All(), database, &Failure::database);
    return found == All().end() || found->isClosed ? Status() : found->status;
}

Status FailedRead::Answer(const std::string& database) {
    const Status failed = Get(database);
    std::erase_if(Unanswered(), [&](const Failure& failure) { return failure.database == database; });
    return failed;
}

void FailedRead::Close(const std::string& database) {
    for (Failure& failure : Unanswered()) failure.isClosed |= failure.database == database;
}

const std::vector<FailedRead::Failure>& FailedRead::All() {
    return Unanswered();
}

Status FailedRead::AnswerAll() {
    // Copied before the list is cleared.
    const Status first = First();
    Unanswered().clear();
    return first;
}

} // namespace zerna
