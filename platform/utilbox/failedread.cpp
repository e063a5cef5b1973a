#include "utilbox/failedread.h"

#include "utilbox/messagequeue.h"

#include <utility>

inline namespace zerna {

constinit Status FailedRead::first;

Status FailedRead::Refuse(const PtString& what) {
    if (first.Ok()) GetMessageQueue().Error() << what;
    first |= Status::Storage;
    return Status::Storage;
}

Status FailedRead::Answer() {
    return std::exchange(first, Status::Done);
}

} // namespace zerna
