/*
 * Builds the host's walk, forwards, backwards and by index, from the one operation that a
 * container supplies: Step, which finds the next element and moves the position behind it. The
 * host's place is the index of the element handed out last, -1 before the first. GetAt and GetNum
 * count with positions of their own and leave it alone.
 */
#include "fwcore/tcontent.h"

#include "fwcore/qzmanager.h"
#include "objectdb/readfailure.h"
#include "utilbox/failedread.h"

inline namespace zerna {

namespace {

// The host walks lists of its current client.
Status Gelesen() {
    const QZManager* const manager = GetCurrentQZManager();
    Ref<TMandant> mandant;
    if (manager) (void)manager->GetCurrentMandant(mandant.Out());
    return mandant ? FailedReadOf(mandant->GetBase()) : FailedRead::First();
}

} // namespace

Status TContent::GetFirst(TObject*& out) {
    m_place = -1;
    // The qualified call stays with this GetNext even where a derived class overrides it.
    return TContent::GetNext(out);
}

Status TContent::GetNext(TObject*& out) {
    std::int32_t position = m_place + 1;
    const Status found = Step(position, out);
    // With place 0 and a gap at 1, Step finds element 2 and moves the position to 3, so the place
    // becomes 2.
    if (found.Ok()) m_place = position - 1;
    if (!found.IsEnd()) return found;
    // An end counts only when no read has failed, or a list cut short would look complete.
    const Status read = Gelesen();
    return read.Ok() ? found : read;
}

Status TContent::GetPrev(TObject*& out) {
    for (std::int32_t before = m_place - 1; before >= 0; --before) {
        // A step from a gap leads to an element further on.
        std::int32_t position = before;
        Ref<TObject> element;
        // If 1 is a gap, the step from there ends at 3 instead of 2 and is passed over.
        if (!Step(position, element.Out()).Ok() || position != before + 1) continue;
        m_place = before;
        out = element.Release();
        return Status::Done;
    }
    out = nullptr;
    return Status::EndOfSet;
}

Status TContent::GetLast(TObject*& out) {
    Ref<TObject> last;
    std::int32_t position = 0;
    for (Ref<TObject> element; Step(position, element.Out()).Ok(); last = element) m_place = position - 1;
    out = last.Release();
    return out ? Status::Done : Status::EndOfSet;
}

Status TContent::GetAt(TObject*& out, std::int32_t position) {
    out = nullptr;
    Status found = Status::EndOfSet;
    Ref<TObject> element;
    std::int32_t next = 0;
    // Counts existing elements, not indexes: with a gap at 1, position 1 gives the element at
    // index 2. A negative position gives the end.
    for (std::int32_t i = 0; i <= position; ++i) {
        found = Step(next, element.Out());
        if (!found.Ok()) return found;
    }
    out = element.Release();
    return found;
}

std::int32_t TContent::GetNum() {
    std::int32_t count = 0;
    std::int32_t position = 0;
    for (Ref<TObject> element; Step(position, element.Out()).Ok();) ++count;
    return count;
}

} // namespace zerna
