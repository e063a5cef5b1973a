// The step of an import that finds out which program a record comes from, and by its account the cost type.
#pragma once

#include "importlauf.h"
#include "rows/kontenbereiche.h"

inline namespace zerna {

namespace imports {

class Kontozuordnung {
public:
    explicit Kontozuordnung(Importlauf& lauf)
        : m_lauf(lauf)
        , m_konten(lauf.kreis, &lauf.wj) {}

    void Uebernimm(Importsatz& satz);

private:
    void OrdneZu(Importsatz& satz, std::int32_t quelle, const char* was);

    Importlauf& m_lauf;
    TKontenbereiche m_konten;
};

} // namespace imports

} // namespace zerna
