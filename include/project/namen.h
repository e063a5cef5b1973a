// Names that a record holds in several languages. -1 is the main language.
#pragma once

#include "objectdb/pttexte.h"

inline namespace zerna {

// What was not translated keeps its main name.
inline PtString BezeichnungIn(std::int32_t sprache, const PtString& name, const PtTexte& fremdsprachen) {
    const PtString fremd = fremdsprachen.Text(static_cast<std::uint32_t>(sprache));
    return fremd.IsEmpty() ? name : fremd;
}

// A short name that was not translated is empty.
inline PtString KurzBezIn(std::int32_t sprache, const PtString& name, const PtTexte& fremdsprachen) {
    return sprache == -1 ? name : fremdsprachen.Text(static_cast<std::uint32_t>(sprache));
}

} // namespace zerna
