// How allocation rows and distribution keys say to whom they give: settings and receivers, which others
// replace from a month on.
#pragma once

#include "elemente.h"
#include "values/verteilregel.h"

inline namespace zerna {

namespace models {

struct Gueltigkeit {
    PtDate ab{0}; // empty for what holds at first
    Verteilregel regel;
    std::vector<Empfaenger> empfaenger;
};

// "Nr", "NrBis" and "Gewichtung". Older files call the first one "KStNr".
const Elemente<Empfaenger>& Empfaengerelemente();

// An item for each month from which on something else holds, and a last one for the "Start". `liste` are the
// elements behind its date. In older files they stand among those of the thing itself. `Regeln` hands out the
// Regelwerk of a thing.
template<class T, class F> Element<T> Gueltigkeiten(F regeln, const Elemente<Gueltigkeit>& liste) {
    static constexpr const char* name = "Gültigkeitsbereich";
    const Elemente<Gueltigkeit> mitDatum =
        Zusammen<Gueltigkeit>({{Wert("Datum", &Gueltigkeit::ab, Noetig(Beginn()))}, liste});
    return {[=](const T& ding, QZXMLItem& item, Stammlauf& lauf) {
                const auto alle = regeln(ding);
                std::vector<PtDate> beginne = alle.GetBeginne();
                beginne.push_back(PtDate(0));
                for (const PtDate& ab : beginne)
                    Schreibe({ab, alle.Get(ab), alle.GetEmpfaenger(ab)}, mitDatum, item.AddItem(name), lauf);
            },
            [=](T& ding, const QZXMLItem& item, Stammlauf& lauf) {
                std::vector<Gueltigkeit> stufen;
                Status read = LiesTeile(stufen, name, mitDatum, item, lauf);
                auto alle = regeln(ding);
                if (read.Ok() && stufen.empty()) {
                    stufen.push_back({PtDate(0), alle.Get(PtDate(0)), alle.GetEmpfaenger(PtDate(0))});
                    read = Lies(stufen.back(), liste, item, lauf);
                }
                if (!read.Ok()) return read;
                for (const Gueltigkeit& stufe : stufen) {
                    if (!stufe.ab.IsEmpty()) alle.Beginne(stufe.ab, nullptr);
                    (void)alle.Set(stufe.ab, stufe.regel);
                    (void)alle.SetEmpfaenger(stufe.ab, stufe.empfaenger);
                }
                return read;
            }};
}

} // namespace models

} // namespace zerna
