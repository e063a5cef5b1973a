#include "utilbox/failedread.h"

#include <utility>

Status& FailedRead::First() {
    static Status first;
    return first;
}

Status FailedRead::Answer() {
    return std::exchange(First(), Status::Done);
}
