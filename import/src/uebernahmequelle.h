// What the take-over of a client reads of the other program's database. The user is told what can't be read.
#pragma once

#include "fwcore/sqlsource.h"
#include "fwcore/uebernahme.h"
#include "import/uebernahme.h"
#include "utilbox/ptdate.h"

#include <optional>
#include <vector>

inline namespace zerna {

namespace imports {

class Uebernahmequelle {
public:
    struct Jahr {
        std::int64_t id = 0;
        PtDate beginn{0}, ende{0};
        std::int32_t kennzeichen = 0; // of its chart of accounts
    };

    explicit Uebernahmequelle(const TUebSourceMandant& mandant)
        : m_mandant(mandant) {}

    // With `meldung` for the user where it fails.
    Status Lies(const PtString& meldung, const PtString& sql, const std::vector<std::int64_t>& werte,
                const SqlSource::Leser& leser) const;

    // Oldest first.
    Status LiesJahre(std::vector<Jahr>& jahre) const;
    Status LiesKostkreise(std::vector<ControlUebernahmeKK>& kreise) const;

    // The empty date for no text, none for what is no date.
    static std::optional<PtDate> Datum(const PtString& text);

private:
    // The accounting firm's clients are kept apart from others.
    bool IsKanzlei() const;
    Status FindPerson(std::int64_t& person) const;

    const TUebSourceMandant& m_mandant;
};

} // namespace imports

} // namespace zerna
