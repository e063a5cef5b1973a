// One kind of master data at a time, in a file and back, or from a model.
#pragma once

#include "modell.h"
#include "models/abschnitte.h"
#include "objectdb/jointunit.h"

inline PtString Geschrieben(const models::Abschnitt& abschnitt, TBasisKostKreis& kreis) {
    models::Stammlauf lauf(kreis);
    QZXMLTree datei(abschnitt.item);
    PtString text;
    EXPECT_EQ(abschnitt.schreibe(lauf, *datei.GetRootItem()), 0);
    EXPECT_EQ(datei.WriteText(text), 0);
    return text;
}

// All of it or, after a failure, nothing. `f` gets the run.
template<class F> Status ImLauf(const models::Abschnitt& abschnitt, TBasisKostKreis& kreis, F f) {
    models::Stammlauf lauf(kreis);
    JointUnitOfWork unit(kreis.GetRecord()->Base(), *kreis.GetStammBase(abschnitt.stamm), First::Own);
    const Status done = f(lauf);
    return done.Ok() ? unit.Commit() : done;
}

inline Status Gelesen(const models::Abschnitt& abschnitt, TBasisKostKreis& kreis, const PtString& text) {
    QZXMLTree datei;
    EXPECT_EQ(datei.ReadText(text), 0) << text;
    return ImLauf(abschnitt, kreis,
                  [&](models::Stammlauf& lauf) { return abschnitt.lies(lauf, *datei.GetRootItem()); });
}

inline Status Kopiert(const models::Abschnitt& abschnitt, TBasisKostKreis& kreis, TBasisKostKreis& modell) {
    const RecordLock lock(kreis.GetRecord());
    return ImLauf(abschnitt, kreis, [&](models::Stammlauf& lauf) { return abschnitt.kopiere(lauf, modell); });
}

inline Status Abgeglichen(const models::Abschnitt& abschnitt, TBasisKostKreis& kreis, TBasisKostKreis& modell,
                          std::uint32_t flags) {
    const RecordLock lock(kreis.GetRecord());
    return ImLauf(abschnitt, kreis, [&](models::Stammlauf& lauf) {
        return abschnitt.gleicheAb(lauf, modell, flags, flags == 0);
    });
}
