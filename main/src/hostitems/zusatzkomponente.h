// An add-on component of the host, which makes charts and tables for a report file. It lives as long as the
// object. Where the host has no such component, all calls fail.
#pragma once

#include "utilbox/ptstring.h"

#include <optional>
#include <vector>

inline namespace zerna {

namespace hostitems {

class Zusatzkomponente {
public:
    // "ValueLevers" and its class "Classes.ControlInit".
    Zusatzkomponente(const PtString& paket, const PtString& klasse);
    Zusatzkomponente(const Zusatzkomponente&) = delete;
    ~Zusatzkomponente();

    bool Exists() const { return !m_id.IsEmpty(); }
    // What it answers, which may be nothing. None where the call fails: the user is told why.
    std::optional<PtString> Rufe(const PtString& funktion, std::vector<PtString> argumente = {});

private:
    PtString m_id;
};

} // namespace hostitems

} // namespace zerna
