// The lock of a whole project or unit, which is taken in steps: reading, which others may too, and on top of
// it writing, which is granted while nobody else reads.
#pragma once

#include "objectdb/ptobject.h"
#include "project/export.h"

inline namespace zerna {

class ZERNA_API StufenSperre {
public:
    enum Stufe : std::int32_t { Keine, Lesen, Schreiben };

    explicit StufenSperre(LockMode schreiben)
        : m_schreiben(schreiben) {}
    ~StufenSperre();
    StufenSperre(const StufenSperre&) = delete;
    StufenSperre& operator=(const StufenSperre&) = delete;

    Stufe Get() const { return m_stufe; }
    // A step that is refused leaves the one before it.
    Status Set(PtObject& record, Stufe ziel);

private:
    LockMode m_schreiben;
    Stufe m_stufe = Keine;
    Ref<PtObject> m_record; // while it is locked
};

} // namespace zerna
