/*
 * Keeps a walk through master records from running off either end: where there is no next or
 * previous record, the last or first one is delivered again. GetLast passes over records that are
 * gone.
 */
#include "project/stammcontent.h"

inline namespace zerna {

Status TStammContent::GetNext(TObject*& out) {
    const Status next = TContent::GetNext(out);
    if (!next.IsEnd()) return next;
    const Status last = GetLast(out);
    // 1 marks the repeated last record; an empty set passes EndOfSet on.
    return last.Ok() ? Status(1) : last;
}

Status TStammContent::GetPrev(TObject*& out) {
    const Status previous = TContent::GetPrev(out);
    return previous.IsEnd() ? GetFirst(out) : previous;
}

Status TStammContent::GetLast(TObject*& out) {
    for (std::int32_t position = GetNum(); position > 0; --position)
        if (GetAt(out, position - 1).Ok()) return Status::Done;
    out = nullptr;
    return Status::EndOfSet;
}

Status TStammContent::GetAt(TObject*& out, std::int32_t position) {
    out = nullptr;
    Ref<TObject> element;
    std::int32_t next = position;
    const Status found = Step(next, element.Out());
    if (!found.Ok()) return found;
    // Step moves next past the record it delivers: asked for 4, it leaves 5, but 6 if record 4 was
    // skipped.
    if (next != position + 1) return Status::Failed; // the element itself is gone
    m_place = position;
    out = element.Release();
    return Status::Done;
}

} // namespace zerna
