// Cost centres 10 to 50 and cost types 400 to 440 of a unit, and what makes others use them: allocations and
// risks.
#pragma once

#include "planning/risiken.h"
#include "postings/buchungen.h"
#include "values/kostumlage.h"

class Geflecht : public Buchungen {
protected:
    Geflecht() {
        Kostenarten({420, 430, 440});
        for (const std::int32_t kst : {30, 40, 50}) Stelle(kst);
    }

    // Of what row 400 has at cost centre 10.
    Ref<TKostUmlage> Umlage(std::int32_t nummer, const std::vector<Empfaenger>& empfaenger,
                            const Verteilregel& regel = {},
                            std::int32_t verfahren = TKostUmlage::NachBezugswerten) {
        const auto umlage = Zeile<TKostUmlage>(nummer, TKostZeile::Umlage);
        Jahr::Aendere(umlage, [&](TKostUmlage& neu) {
            neu.SetUmlVerfahren(verfahren);
            EXPECT_EQ(neu.SetQuelleKstNr(10), 0);
            neu.SetQuelleZeileNr(400);
            neu.SetUmlageProps(PtDate(0), regel);
            neu.SetKstBezuege(empfaenger, PtDate(0));
        });
        return umlage;
    }

    // Changes a row at a cost centre of a unit. It lies with the year of "KOST 1".
    void Risiko(std::int32_t nummer, std::uint32_t zeile, std::uint32_t kst, std::int32_t kreis) {
        Ref<TKostRisikoContainer> risiken;
        Wj()->GetRisikoContainer(risiken.Out());
        Ref<TKostRisiko> risiko;
        ASSERT_EQ(risiken->CreateRisiko(risiko.Out(), nummer), 0);
        Ref<TKostRisikoAuswirkung> auswirkung;
        ASSERT_EQ(TKostRisikoAuswirkungContainer(*risiko, TKostRisikoAuswirkungContainer::Eintritt)
                      .CreateAuswirkung(auswirkung.Out(), nummer),
                  0);
        Jahr::Aendere(auswirkung, [&](TKostRisikoAuswirkung& neu) {
            neu.GetDBObj()->m_ulZeile = zeile;
            neu.GetDBObj()->m_ulKSt = kst;
            neu.GetDBObj()->m_nKostKreis = kreis;
        });
    }
};
