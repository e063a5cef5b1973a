#include "utilbox/failedread.h"

#include <utility>

constinit Status FailedRead::first;

Status FailedRead::Answer() {
    return std::exchange(first, Status::Done);
}
