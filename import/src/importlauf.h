// What the steps of an import share: the unit and fiscal year that it works on, and the one unit of work that
// reaches into every year for which the file has postings, and into the master data of a model.
#pragma once

#include "import/buchungsformat.h"
#include "importsatz.h"
#include "postings/buchungslauf.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"

#include <optional>
#include <vector>

inline namespace zerna {

class TKostWerteKSt;
class TWaehrung;

namespace imports {

class Importlauf {
public:
    Importlauf(TKostKreis& kreis_, TKostWJ& wj_, const Buchungsformat& format_);
    ~Importlauf();
    Importlauf(const Importlauf&) = delete;
    Importlauf& operator=(const Importlauf&) = delete;

    TKostKreis& kreis;
    TKostWJ& wj;
    const Buchungsformat& format;
    Ref<TWaehrung> waehrung;
    PtString hauswaehrung; // empty without currencies

    double Skaliert(double wert) const { return format.Skaliert(wert); }

    Buchungslauf& Lauf(TKostWJ& jahr);
    // The fiscal year of a date, the import's own for the empty one. Null without, which the record is told.
    Ref<TKostWJ> Jahr(const PtDate& datum, Importsatz& satz) const;
    bool SiehtAlle() const { return !m_nutzer; }
    // Refuses a record for a cost centre that the user may not see.
    void PruefeSicht(Importsatz& satz) const;
    void PruefeSicht(std::uint32_t kst, Importsatz& satz) const;
    // The record's cost centre can have values.
    bool PruefeKostenstelle(Importsatz& satz) const;
    // Those values; null where somebody else has them, which ends the import.
    TKostWerteKSt* Werte(TKostWJ& jahr, std::uint32_t kst);

    // The values of a cost centre, for what looks at the stored ones or begins a unit of work of its own.
    void Speichere(TKostWJ& jahr, std::uint32_t kst);
    // Ends the import where somebody else has what it needs: he is done with it soon, and the file is not to
    // blame. Answers whether that is so.
    bool ScheitertAnSperre(Status done);
    // Tells why something that a record wants can't be done.
    void Beanstande(Status failure, const PtString& grund, Importsatz& satz);
    // Why nothing of the import will be kept.
    Status Failure() const;
    Status Commit();

private:
    struct Jahreslauf {
        explicit Jahreslauf(TKostWJ& jahr)
            : wj(Ref<TKostWJ>::Hold(&jahr))
            , lauf(jahr) {}

        Ref<TKostWJ> wj;
        Buchungslauf lauf;
    };
    std::optional<PtString> m_nutzer; // who may see some cost centres only
    JointUnitOfWork m_unit;
    // Each began inside the one before, and ends before it.
    std::vector<std::unique_ptr<Jahreslauf>> m_laeufe;
};

} // namespace imports

} // namespace zerna
