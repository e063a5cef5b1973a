// A client whose financial accounting keeps the amounts: there is nothing but cost centre 1.
#pragma once

#include "kosthost.h"

#include "costcentres/stellenverwaltung.h"

// No vouchers may have been posted yet.
inline void WirdKompakt(KostHost& host) {
    TKostStellenVerwaltung& stellen = *host.Kreis().GetStellenVerwaltung();
    for (const Ref<TKostStelle>& stelle : std::vector(stellen.Alle()))
        ASSERT_EQ(stelle->GetKostenstelle()->Delete(), 0);
    Ref<TKostStelle> einzige;
    ASSERT_EQ(stellen.CreateKostStelle(einzige.Out(), 1), 0);
    ASSERT_EQ(host.Project().SetCompactModus(true), 0);
}
