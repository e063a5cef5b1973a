// Where currencies and their exchange rates come from: a text file for an installation, a table for tests.
// The Euro and the currencies that it replaced are known without it.
#pragma once

#include "corestore/key.h"
#include "utilbox/export.h"
#include "utilbox/path.h"
#include "utilbox/port.h"
#include "utilbox/ptdate.h"
#include "utilbox/ptstring.h"

#include <cstdint>
#include <vector>

inline namespace zerna {

enum class KursArt : std::int32_t { Aktuell = 0, Plan = 2, Plan2 = 3, Plan3 = 4 };

struct Waehrung {
    Key schluessel;
    PtString kuerzel;
    PtString isoCode;
};

struct Kurs {
    Key waehrung;
    KursArt art;
    PtDate ab;
    // Units of the currency for one Euro.
    double proEuro;
};

struct Kurstabelle {
    std::vector<Waehrung> waehrungen;
    std::vector<Kurs> kurse;
    bool vollstaendig = true; // else an older rate may count in place of one that was left out
};

class Kursquelle;
template<> PLATFORM_API Port<Kursquelle>* Port<Kursquelle>::s_newest;

class PLATFORM_API Kursquelle : public Port<Kursquelle> {
public:
    // What the source in force knows now; nothing without one.
    static Kurstabelle Lesen();

protected:
    virtual Kurstabelle Tabelle() const = 0;
};

// The file of an installation. It need not exist; a line that it cannot understand is reported and left out.
class PLATFORM_API KursDatei : public Kursquelle {
public:
    explicit KursDatei(const Path& datei)
        : m_datei(datei) {}

private:
    Kurstabelle Tabelle() const override;

    Path m_datei;
};

// Filled by a test.
class PLATFORM_API KursListe : public Kursquelle {
public:
    Kurstabelle tabelle;

private:
    Kurstabelle Tabelle() const override { return tabelle; }
};

} // namespace zerna
