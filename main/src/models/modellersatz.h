// Makes room in a model for master data from a file, which units may be working with. What files don't have,
// such as users' rights, then goes on with whatever has the same number.
#pragma once

#include "fwcore/xmltree.h"
#include "project/modellkostkreis.h"

#include <functional>
#include <vector>

inline namespace zerna {

namespace models {

class Modellersatz {
public:
    explicit Modellersatz(TModellKostKreis& modell)
        : m_modell(modell) {}

    // Adds the rows and cost centres that the file lacks while units have values on them.
    Status BehalteGeteilte(QZXMLItem& datei) const;
    Status Leere();
    // When the new ones are there. The log names rows and cost centres that are no more.
    Status Ergaenze();

private:
    TModellKostKreis& m_modell;
    std::vector<std::function<Status()>> m_spaeter;
};

} // namespace models

} // namespace zerna
