// Writes the vouchers of a unit, or its balances, into a text file. A format says which columns it has; the
// import reads the file back with the same one.
#pragma once

#include "fwcore/tobject.h"
#include "import/buchungsformat.h"
#include "project/export.h"
#include "utilbox/ptdate.h"

inline namespace zerna {

class TKostBelegContainer;
class TKostKreis;
class TKostProjectImp;
class TKostWJ;

class ZERNA_API TKostBuchungExport : public TObject {
public:
    enum Ergebnis : std::int32_t {
        NichtSchreibbar = -3,
        OhneEinstellungen = -4,
        NichtsDa = -6, // to export; the file has its head lines
    };

    TKostBuchungExport();
    ~TKostBuchungExport() override;

    // Balances, also with a format that doesn't say so.
    bool m_salden = false;

    // Chooses a unit of the host's current client, 0 for "KOST 1", and the fiscal year with that date.
    Status Initialize(std::int32_t kreis, const PtDate& datum);

    // Each replaces the file when all of it is written, and leaves it as it was otherwise. With `mitMenge`
    // the format has to have a column for quantities; without it the answer is MengeFehlt.

    // Of the month with that date, or from the begin of its fiscal year on. What the user may not see is left
    // out, and he is told.
    Status Export(const Path& datei, const PtDate& datum, bool kumuliert, const Path& einstellungen,
                  const PtString& abschnitt, bool mitMenge, std::int32_t kreis);
    // A list that the host has; its lines learn their neighbours where the format names these.
    Status ExportBelegListe(const Path& datei, const Path& einstellungen, const PtString& abschnitt,
                            TKostBelegContainer& liste, bool mitMenge, std::int32_t kreis,
                            const PtDate& datum);
    // What an allocation moved, by cost type or by cost centre.
    Status ExportUmlageWerte(const Path& datei, TKostBelegContainer& liste, std::int32_t kreis,
                             const PtDate& datum, bool nachKostenarten);

    // How many lines the last one has behind its head.
    std::int32_t GetZeilen() const { return m_zeilen; }

private:
    std::uint32_t m_mandant = 0;
    Ref<TKostProjectImp> m_project;
    TKostKreis* m_kreis = nullptr;
    Ref<TKostWJ> m_wj;
    std::int32_t m_zeilen = 0;
};

} // namespace zerna
