#include "stammlauf.h"

#include "utilbox/messagequeue.h"

inline namespace zerna {

using namespace models;

Status Stammlauf::Unlesbar(const PtString& element, const PtString& text) const {
    GetMessageQueue().Error() << wovon << ": \"" << text << "\" ist als " << element << " nicht lesbar.";
    return Status::Failed;
}

} // namespace zerna
