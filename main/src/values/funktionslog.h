// Notes which questions to the value engine take long, and how many don't, for tuning.
#pragma once

#include "utilbox/textfile.h"
#include "values/wertfrage.h"

#include <chrono>

inline namespace zerna {

class TKostKreis;
class TKostWJ;

namespace values {

class Funktionslog {
public:
    // The files lie with the logs and carry the mark and the year's first month in their names.
    Funktionslog(const PtString& kennung, const TKostWJ& wj);
    ~Funktionslog();

    struct Gefragt {
        std::uint32_t zeile = 0, kst = 0;
        Wertfrage frage;
        std::int64_t nummer = 0;
        std::int32_t tiefe = 0; // 1 for what no other question asked
    };
    // Takes the time from here to its end: of a question, or of the plain computation behind some. Without a
    // log it does nothing.
    class Messung {
    public:
        explicit Messung(Funktionslog* log)
            : m_log(log) {
            if (log) m_beginn = std::chrono::steady_clock::now();
        }
        Messung(Funktionslog* log, std::uint32_t zeile, std::uint32_t kst, const Wertfrage& frage)
            : Messung(log) {
            if (log) m_gefragt = log->Beginne(zeile, kst, frage);
        }
        ~Messung() {
            if (m_log) m_log->Beende(m_gefragt, std::chrono::steady_clock::now() - m_beginn);
        }
        Messung(const Messung&) = delete;
        Messung& operator=(const Messung&) = delete;

    private:
        Funktionslog* m_log;
        std::chrono::steady_clock::time_point m_beginn;
        Gefragt m_gefragt;
    };

private:
    struct Statistik {
        std::int64_t teure = 0, billige = 0;
        double zeit = 0; // microseconds
    };
    static Gefragt Beginne(std::uint32_t zeile, std::uint32_t kst, const Wertfrage& frage);
    void Beende(const Gefragt& gefragt, std::chrono::duration<double, std::micro> dauer);
    void Schreibe(const Gefragt& gefragt, double zeit);

    TKostKreis& m_kreis;
    TextWriter m_datei;
    PtString m_monat;
    Statistik m_fragen, m_einfache;
};

} // namespace values

} // namespace zerna
