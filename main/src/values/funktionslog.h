// Notes which questions to the value engine take long, and how many don't, for tuning.
#pragma once

#include "utilbox/textfile.h"
#include "values/elementwerte.h"

#include <chrono>

class TKostWJ;

class Funktionslog {
public:
    // The files lie with the logs and carry the mark and the year's first month in their names.
    Funktionslog(const PtString& kennung, const TKostWJ& wj);
    ~Funktionslog();

    struct Frage {
        std::uint32_t zeile, kst;
        PeriodeWert sicht;
        std::int32_t wertart;
        bool kostenart, bereich;
    };
    using Dauer = std::chrono::steady_clock::duration;
    void Note(const Frage& frage, Dauer dauer);

private:
    TextWriter m_datei;
    PtString m_monat;
    std::int64_t m_teure = 0, m_billige = 0;
    double m_zeit = 0; // microseconds
};
