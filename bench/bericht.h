// Reports as their readers get them: made, and read to the last cell.
#pragma once

#include "hand.h"

#include "reportdefs/flexreport.h"

// Rows and cost centres are intervals ("100-199").
template<class Bericht>
Ref<Bericht> NeuerBericht(TKostKreis& kreis, const PtString& zeilen, const PtString& stellen,
                          TKostSpaltenSchema& spalten, const PtDate& datum, std::int32_t alternative = 0) {
    // Rows and cost centres differ only in type and intervals, so one lambda makes both schemas.
    const auto schema = [&](std::int32_t typ, const PtString& intervalle) {
        auto neu = MakeRef<TKostLayoutSchema>(0u, typ, kreis);
        neu->FillIntervalleByString(intervalle);
        return neu;
    };
    const auto zeilenschema = schema(TKostLayoutSchema::Zeilen, zeilen);
    const auto stellenschema = schema(TKostLayoutSchema::Stellen, stellen);
    const auto auswertung =
        MakeRef<TKostAuswertung>(zeilenschema.Get(), stellenschema.Get(), &spalten, kreis);
    auto bericht = MakeRef<Bericht>(kreis, auswertung.Get(), datum, alternative);
    Check(bericht->Init().Ok(), "the report");
    return bericht;
}

// The sum of each column.
inline std::vector<double> ReadSummen(TKostFlexReportDescr& bericht, std::size_t spalten) {
    // A report without lines leaves all sums at 0.
    std::vector<double> summen(spalten);
    Ref<TFlexReportLine> zeile;
    // The first status that is not Ok ends the reading, whether it means the end or a failure.
    for (Status found = bericht.GetFirst(zeile.Out()); found.Ok(); found = bericht.GetNext(zeile.Out())) {
        double wert = 0;
        // Starts anew on each line, so summen[0] collects column 2 and summen[11] column 13.
        std::int32_t status = 0, col = 2; // behind number and name
        for (double& summe : summen) {
            // A line is left at the first column it cannot give. What it gave before stays in the
            // sums.
            if (!zeile->GetWert(col++, wert, status).Ok()) break;
            summe += wert;
        }
    }
    return summen;
}
