// Notes which questions to the value engine take long, and how many don't, for tuning.
#pragma once

#include "utilbox/textfile.h"
#include "wertabfrage.h"

namespace values {

class Funktionslog {
public:
    // The files lie with the logs and carry the mark and the year's first month in their names.
    Funktionslog(const PtString& kennung, const TKostWJ& wj);
    ~Funktionslog();

    // Passes the question on and takes the time.
    const Antwort& Miss(Wertabfrage& abfrage, std::uint32_t zeile, std::uint32_t kst, const Wertfrage& frage);

private:
    TextWriter m_datei;
    PtString m_monat;
    std::int64_t m_teure = 0, m_billige = 0;
    double m_zeit = 0; // microseconds
};

} // namespace values
