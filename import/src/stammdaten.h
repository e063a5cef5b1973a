// The step of an import that makes and updates master data: cost types, cost centres and their categories.
#pragma once

#include "importlauf.h"

#include <optional>

inline namespace zerna {

class TKostStelle;

namespace imports {

class Stammdatenimport {
public:
    explicit Stammdatenimport(Importlauf& lauf)
        : m_lauf(lauf) {}

    // A format of only postings needs none of this.
    static bool IsNoetig(const Buchungsformat& format) {
        return format.legeKostenartenAn || format.legeKostenstellenAn || format.aktualisiereNamen;
    }
    void Uebernimm(Importsatz& satz);

private:
    void UebernimmKostenart(Importsatz& satz);
    void UebernimmKostenstelle(Importsatz& satz);
    Ref<TKostStelle> LegeKostenstelleAn(Importsatz& satz);
    std::optional<std::uint32_t> Kategorie(std::size_t art, Importsatz& satz);

    Importlauf& m_lauf;
};

} // namespace imports

} // namespace zerna
