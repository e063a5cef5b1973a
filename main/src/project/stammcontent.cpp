#include "project/stammcontent.h"

Status TStammContent::GetNext(TObject*& out) {
    const Status next = TContent::GetNext(out);
    if (!next.IsEnd()) return next;
    const Status last = GetLast(out);
    return last.Ok() ? Status(1) : last;
}

Status TStammContent::GetPrev(TObject*& out) {
    const Status previous = TContent::GetPrev(out);
    return previous.IsEnd() ? GetFirst(out) : previous;
}
