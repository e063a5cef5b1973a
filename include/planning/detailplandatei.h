// A detail plan as a text file with semicolons, for spreadsheets and for other clients:
//     Kostendetailplanung (WJ-Ende: M12.2025, Alternative: 0, Kostenstelle: 100, Kostenart: 5100)
//     Nr;Bez;M-Kz;Menge01; ...
//     1;Leim;0;12,00; ...
// The first line says whose plan it is. The second names the columns of its items, and so tells its kind.
#pragma once

#include "planning/detailplanmngr.h"

inline namespace zerna {

class ZERNA_API Detailplandatei {
public:
    // Why a file was not written, or SchonDa a plan not read; the log tells it.
    enum Grund : std::int32_t { SchonDa = -2, FalscheEndung = -3, NichtZuOeffnen = -4 };

    // "5100Kosten100_2025A2.csv"
    static PtString NameOf(const TKostDetailPlan& plan);
    // Into a file that ends with ".csv", or under its own name into a folder, which ends with "/". There a
    // file of this name stays.
    static Status Export(TKostDetailPlan& plan, Path ziel);
    // Hands out a new plan, as it was stored. All of the file is taken, or nothing.
    static Status Import(Ref<TKostDetailPlan>& plan, const Path& datei, TKostWJ& wj,
                         const Detailplanimport& wie);
};

} // namespace zerna
