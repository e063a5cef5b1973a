// What a check of a unit answers and tells. Tests of other rooms ask it whether vouchers, batches and values
// still agree after all that they did:
//
//     EXPECT_THAT(Stimme(host, host.Kreis()).zeilen, IsEmpty());
#pragma once

#include "kosthost.h"
#include "reconciliation/kostabstimm.h"

struct Antwort {
    std::int32_t code = 0;
    std::vector<std::string> zeilen; // of the log, without the one that ends it
};

inline Antwort Stimme(KostHost& host, TKostKreis& kreis, bool korrigieren = false) {
    EXPECT_FALSE(kreis.IsNew()) << "of which nothing is checked";
    const auto vorher = std::ssize(host.log.Texts());
    Antwort antwort{KostAbstimm(kreis, korrigieren).DoWJs(true, KostAbstimm::AlleJahre), {}};
    const std::vector<PtString> texte = host.log.Texts();
    for (auto text = texte.begin() + vorher; text != texte.end(); ++text)
        if (!text->StartsWith("Beim Abstimmprogramm")) antwort.zeilen.push_back(text->Utf8());
    return antwort;
}
