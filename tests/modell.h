// A model of the accounting firm, and a client's unit that takes its master data from it.
#pragma once

#include "fwcore/tmandant.h"
#include "kosthost.h"
#include "project/modellkostkreis.h"

inline Ref<TModellKostKreis> NeuesModell(TestHost& host, std::uint32_t nummer = 7) {
    const auto record = MakeRef<KostKreis>(host.Kanzlei());
    Ref<Topf> topf;
    EXPECT_EQ(TopfManager(host.Kanzlei()).CreateKanzleiTopf(topf), 0);
    record->m_ulIsModell = nummer;
    record->m_odTopf.SetReference(topf.Get());
    EXPECT_EQ(record->Store(), 0);
    return MakeRef<TModellKostKreis>(record.Get());
}

inline void Folge(TKostKreis& kreis, const TModellKostKreis& modell,
                  std::uint32_t stammdaten = AlleStammdaten) {
    kreis.GetRecord()->m_ulModell = modell.GetRecord()->m_ulIsModell;
    kreis.SetGlobalStamm(stammdaten);
    EXPECT_EQ(kreis.GetRecord()->Store(), 0);
}
