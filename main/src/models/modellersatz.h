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

    Status Leere();
    // When the new ones are there. The log names rows and cost centres that are no more.
    Status Ergaenze();

private:
    TModellKostKreis& m_modell;
    std::vector<std::function<Status()>> m_spaeter;
};

// Puts the contents of a file in the place of the model's.
using Einlesen = std::function<Status(const QZXMLItem& datei)>;

// While units share the model they may have values on its rows and cost centres. So those that the file lacks
// are added to it, and those that it would have read in another way stay as they are (`bleibenAndere`).
Status BehalteGeteilte(TModellKostKreis& modell, QZXMLItem& datei, const Einlesen& lies, bool& bleibenAndere);

} // namespace models

} // namespace zerna
