// The evaluations of another accounting program as one scheme of rows: those with accounts, sums of them, and
// texts. A unit that is taken over gets its rows and a row scheme from it.
#pragma once

#include "fwcore/abstractbwa.h"
#include "fwcore/xmltree.h"
#include "uebernahmequelle.h"

#include <vector>

inline namespace zerna {

namespace imports {

struct TTsenitZeile {
    enum Art { Kostenart, Ergebnis, Text };
    enum Summenart { Zwischensumme = 1, Gesamtsumme = 2 };

    std::int64_t id = 0; // of the position in the other program
    double nummer = 0;
    PtString name;
    bool umkehr = false;
    std::int64_t basis = 0; // the position that it is compared with
    Art art = Text;
    std::int32_t summenart = 0;
    std::vector<VonBis> zuordnung = {}; // accounts, or the rows of a sum

    // Takes numbers and ranges as "4000-4999;5000". A formula that says something else is named and gives no
    // accounts.
    void FillKontenzuordnung(const PtString& formel);
};

class TTsenitSchema {
public:
    // For "KOST 1" or "KOST 2", which messages name.
    explicit TTsenitSchema(std::int32_t kost)
        : m_kost(kost) {}

    // Those that the chart of cost accounts of the last fiscal year feeds.
    Status Lies(const Uebernahmequelle& quelle);

    // Into the items of a model's file.
    void SchreibeZeilen(QZXMLItem& zeilenstamm) const;
    void SchreibeSchema(QZXMLItem& auswertungsstamm) const;

private:
    Status LiesRahmen(const Uebernahmequelle& quelle, std::int64_t& rahmen) const;
    // By number. Of two that have the same the first one counts, and the other one is named.
    void AddZeile(const TTsenitZeile& zeile);
    void Numeriere();
    void SetSummenBereich(std::vector<TTsenitZeile>::iterator summe);

    std::int32_t m_kost;
    std::vector<TTsenitZeile> m_zeilen;
};

} // namespace imports

} // namespace zerna
