// What an export writes: the vouchers of some months of a fiscal year, their sums, or the balances behind
// reports. Of what may be long, one record at a time is in memory.
#pragma once

#include "exportdatei.h"
#include "project/kostwj.h"
#include "values/elementwerte.h"

#include <functional>
#include <optional>

inline namespace zerna {

class TKostBelegContainer;
struct Belegfrage;

namespace imports {

class Exportlauf {
public:
    // The months from one date to the other, both of the fiscal year.
    Exportlauf(TKostWJ& wj, const Buchungsformat& format, const PtDate& von, const PtDate& bis);

    Status Schreibe(Exportdatei& datei);

private:
    Status ExportBelege(Exportdatei& datei);
    Status ExportBelegSalden(Exportdatei& datei);
    Status ExportSalden(Exportdatei& datei);
    Status MeldeUnverteilte() const;
    // Calls `each` with one voucher after the other. It has what an Exportsatz reads of it.
    Status JeBeleg(const Belegfrage& frage, const std::function<void(const KostBeleg&)>& each);
    // ... with the vouchers of one cost centre after the other. They know their neighbours.
    Status JeStelle(const Belegfrage& frage, const std::function<void(TKostBelegContainer&)>& each);
    // The balances of a row at a cost centre, which the record names.
    void SchreibeMonate(Exportsatz& satz, Exportdatei& datei);
    std::optional<TKostElementWerte::Block> Werte(const Exportsatz& satz, std::int32_t wertart) const;

    TKostWJ& m_wj;
    TKostKreis& m_kreis;
    const Buchungsformat& m_format;
    bool m_mitIst, m_mitPlan;
    PtDate m_von, m_bis;
};

} // namespace imports

} // namespace zerna
