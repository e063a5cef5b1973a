// The step of an import that writes plan values: twelve months of a row and cost centre, into the plan or one
// of its alternatives, and the comments on them.
#pragma once

#include "importlauf.h"
#include "kontosummen.h"
#include "planning/detailplanmngr.h"
#include "values/kommentare.h"

#include <map>
#include <optional>
#include <set>
#include <utility>

inline namespace zerna {

class TKostArt;
class TKostZeile;
struct Alternativplan;

namespace imports {

class Planwertimport {
public:
    // Alternative 0 is the plan itself.
    Planwertimport(Importlauf& lauf, std::int32_t alternative, const Alternativplan& plan);

    void Uebernimm(Importsatz& satz);
    // Behind the last record: what stays as it was planned, and which detail plans no longer say what the
    // plan is.
    void Melde() const;

private:
    void PruefeZeile(const TKostZeile& zeile, Importsatz& satz) const;
    void RechneUm(const TKostArt* art, const TKostWJ& wj, Importsatz& satz) const;
    std::optional<double> Plankurs(const PtString& waehrung, const char* seite, const PtDate& datum,
                                   Importsatz& satz) const;
    void Skaliere(const TKostZeile& zeile, Importsatz& satz) const;
    void Schreibe(const TKostWJ& wj, TKostWerteKSt& werte, const TKostZeile& zeile, Importsatz& satz);
    void BehalteGeschlossene(const TKostWJ& wj, const TKostElementWerte::Block& bisher,
                             TKostElementWerte::Block& neue);
    void NotiereDetailplan(TKostWJ& wj, const Importsatz& satz);
    void SchreibeKommentare(TKostWJ& wj, Importsatz& satz);

    Importlauf& m_lauf;
    std::int32_t m_alternative;
    std::int32_t m_kursart;
    Kontosummen m_summen;
    std::set<PtDate> m_geschlossene; // months with other values in the file
    std::map<const TKostWJ*, TKostDetailPlanMngr::Geplante> m_detailplaene;
    TKostDetailPlanMngr::Geplante m_verdeckte;
    TKostKommentare m_kommentare;
};

} // namespace imports

} // namespace zerna
