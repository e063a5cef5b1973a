#include "rows/zeilenverwaltung.h"

Status TKostZeilenVerwaltung::Get(TKostZeile*& out, std::int32_t nummer) {
    out = nullptr;
    const auto found = m_rows.find(static_cast<std::uint32_t>(nummer));
    if (found == m_rows.end()) return Status::Failed;
    out = Ref(found->second).Release();
    return Status::Done;
}

Status TKostZeilenVerwaltung::Step(std::int32_t&, TObject*& out) {
    out = nullptr;
    return Status::EndOfSet;
}
