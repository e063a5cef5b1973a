// A test's data cube with one area for each fiscal year, also of clients without financial accounting.
#pragma once

#include "fwcore/wuerfel.h"
#include "kosthost.h"
#include "utilbox/rounding.h"

// On a fixture that has a host.
template<class T> class MitWuerfel : public T {
protected:
    using T::T;

    // Null for users who may not see it.
    Ref<TDataInterface> Open(const PtDate& datum, const char* name = "Kost 1") {
        Ref<TDataInterface> kost;
        const std::uint32_t bereich = wuerfel->LoadBereich(this->host.Mandant().GetMandantNr(), datum, 1);
        EXPECT_NE(bereich, 0u);
        (void)wuerfel->GetDataInterface(bereich, name, kost.Out());
        return kost;
    }

    // What a cell answers: its status, and the value.
    using Antwort = std::pair<std::int32_t, double>;
    static Antwort Wert(const Ref<TDataInterface>& kost, std::uint32_t zeile, std::uint32_t kst,
                        const WerteDefinition& frage, std::int32_t art = 4) {
        double wert = -1;
        const Status status = kost->GetWert({art, {}, zeile, kst}, frage, wert);
        return {status, GerundetAuf(wert, 6)};
    }

    Ref<TWuerfel> wuerfel = MakeRef<TWuerfel>();
};
