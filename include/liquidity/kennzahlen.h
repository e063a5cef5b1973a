// What the financial accounting knows of a client's money at the end of a month: how its accounts stand, and
// what customers and suppliers have not paid yet. A consolidation has that of its subsidiaries, too.
#pragma once

#include "fwcore/wuerfel.h"
#include "project/export.h"

#include <array>
#include <vector>

inline namespace zerna {

class TKostKreis;

struct Liquiditaetskennzahl {
    std::int32_t nummer;
    PtString name = {};
    double wert = 0;
    bool angelegt = false;  // the accounting knows it
    bool vorhanden = false; // ... and has it for the month
};

struct ZERNA_API Liquiditaetskennzahlen {
    static constexpr std::int32_t LetztePflicht = 3002; // an accounting need not have the others

    bool gefragt = false; // there is an accounting
    Liquiditaetskennzahl kontostand{3000};
    // Receivables, payables, and what else is open.
    std::array<Liquiditaetskennzahl, 7> bestaende{{{3001}, {3002}, {3005}, {3006}, {3007}, {3008}, {3009}}};

    // Under which number the project keeps how one of them is paid: there payables come first.
    static constexpr std::int32_t Verteilungsart(std::int32_t bestand) {
        return bestand == 0 ? 1 : bestand == 1 ? 0 : bestand;
    }

    std::vector<Liquiditaetskennzahl*> Alle();
    // The accounting knows all that it has to have.
    bool SindAngelegt() const {
        return kontostand.angelegt && bestaende[0].angelegt && bestaende[1].angelegt;
    }
};

// As they are at the end of the month. What a client lacks is named in the log, the rest is there, and the
// answer is 1. A new cube then has the client's own accounting as its first area.
ZERNA_API Status SetKennzahlen(Liquiditaetskennzahlen& out, TKostKreis& kreis, const PtDate& monat,
                               TWuerfel& wuerfel);

// Asks for the actual value of a key figure at the end of a month, in the area's fiscal year, the next one or
// one before it. That of a year's last month has the closing entries.
WerteDefinition Kennzahlfrage(const TWuerfel& wuerfel, std::uint32_t bereich, const PtDate& monat);

} // namespace zerna
