// Imports a text file of postings, quantities, plan values or master data into a unit of a client. A format
// says how the file is laid out and what it may change.
#pragma once

#include "fwcore/tobject.h"
#include "import/buchungsformat.h"
#include "utilbox/ptdate.h"

#include <set>
#include <vector>

inline namespace zerna {

class TKostBuchungsstapel;
class TKostWJ;

class ZERNA_API TKostBuchungImport : public TObject {
public:
    using sFormat = Buchungsformat;

    enum Ergebnis : std::int32_t {
        SatzFehlerhaft = -2, // all but the records that the log names
        NichtLesbar = -3,
        OhneEinstellungen = -4,
        AndereSpalten = -5, // or a format that this system does not read
    };
    static constexpr std::int32_t OhneAlternative = -1;

    // The client, 0 for the host's current one. The host goes on with the client that it works on.
    std::uint32_t m_mandant = 0;
    Status Initialize(std::uint32_t mandant);

    // Everything happens in one unit of work: a file that can't be read, a storage that fails and a user who
    // stops the run leave all as it was, save master data that a model owns, which lie in another database.
    // Records that can't be imported are reported with their line and left out.
    //
    // `einstellungen` comes with its folder: without one the settings are looked for in the data folder.
    // Batches are named after `bezeichnung`. The date names the fiscal year and is that of records without
    // one; with the empty date it is `wj`, or the current one for null. Unit 0 is "KOST 1"; plan values need
    // the alternative that they belong to, 0 the plan itself. `zeilen` counts up by the lines behind the head
    // lines, `saetze` by the records that changed something.
    Status ImportBuchungen(const Path& datei, const PtString& bezeichnung, const PtDate& datum,
                           const Path& einstellungen, const PtString& abschnitt, std::int32_t kreis,
                           std::int32_t alternative, std::int32_t& zeilen, std::int32_t& saetze,
                           TKostWJ* wj = nullptr);
    // How many records of the last import the log names: refused, or imported in part.
    std::int32_t GetFehlerhafte() const { return m_fehlerhafte; }
    // Those among them of which a part was imported.
    std::int32_t GetTeilweise() const { return m_teilweise; }
    // Those for whose date there is no fiscal year.
    std::int32_t GetOhneJahr() const { return m_ohneJahr; }
    // Postings of closed months.
    std::int32_t GetGeschlossene() const { return m_geschlossene; }

    // The batches of the import with that name, in whatever case, in a fiscal year. Who deletes them takes
    // its postings back. "May/credits" is a part of "May".
    static std::vector<Ref<TKostBuchungsstapel>> GetStapel(TKostWJ& wj, const PtString& bezeichnung);
    // The statistics rows that have imported quantities in the months of some batches. These have no
    // vouchers, so they stay when the batches are deleted.
    using Monatszeile = std::pair<PtDate, std::uint32_t>;
    static std::set<Monatszeile> GetMengen(const std::vector<Ref<TKostBuchungsstapel>>& stapel);

private:
    std::int32_t m_fehlerhafte = 0;
    std::int32_t m_teilweise = 0;
    std::int32_t m_ohneJahr = 0;
    std::int32_t m_geschlossene = 0;
};

} // namespace zerna
