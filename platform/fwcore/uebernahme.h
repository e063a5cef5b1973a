// A client of another accounting program that is taken over, as the host describes it to the projects which
// do so. What they read of him comes from SqlSource.
#pragma once

#include "fwcore/tobject.h"
#include "fwcore/xmltree.h"
#include "utilbox/path.h"

#include <map>
#include <optional>
#include <utility>
#include <vector>

inline namespace zerna {

// What the host tells every project; cost accounting needs nothing of it.
class PLATFORM_API TUebParam {};

// The other program.
class PLATFORM_API TUebSourceType : public TObject {
public:
    using Schritte = std::map<PtString, std::vector<PtString>>; // by module, in their order

    // Without steps it has those of "Controlling".
    explicit TUebSourceType(const PtString& bezeichnung, Schritte schritte = {});

    const PtString& GetBezeichnung() const { return m_bezeichnung; }
    std::vector<PtString> GetSteps(const PtString& modul) const;
    // Whether its database can be read.
    Status ConnectODBC() const;

private:
    PtString m_bezeichnung;
    Schritte m_schritte;
};

// The folder in which a project keeps the files of its take-over.
class PLATFORM_API TUebSourceProject : public TObject {
public:
    explicit TUebSourceProject(const Path& ordner)
        : m_ordner(ordner) {}

    const Path& GetProjectSourcePath() const { return m_ordner; }

private:
    Path m_ordner;
};

class PLATFORM_API TUebSourceMandant : public TObject {
public:
    // The folder is for what belongs to his take-over: files and choices.
    TUebSourceMandant(Ref<TUebSourceType> type, std::uint32_t nummer, const Path& ordner)
        : m_type(std::move(type))
        , m_nummer(nummer)
        , m_ordner(ordner) {}

    // Lent; null for a client of no known program.
    TUebSourceType* GetType() const { return m_type.Get(); }
    // In the other program.
    std::uint32_t GetSrcMandantNr() const { return m_nummer; }
    const Path& GetMandantSourcePath() const { return m_ordner; }
    // 18 for cost accounting. Makes the folder.
    Status GetSourceProject(std::int32_t art, TUebSourceProject*& out) const;

private:
    Ref<TUebSourceType> m_type;
    std::uint32_t m_nummer;
    Path m_ordner;
};

// What the user chose for the take-over of a client, in a file of its folder.
class PLATFORM_API TUebCFGReader {
public:
    using Werte = std::vector<std::pair<PtString, std::int32_t>>;

    TUebCFGReader(const Path& ordner, std::uint32_t mandant);

    // Fails for a file that can't be read. None for a key that it doesn't have.
    Status Read(const PtString& section, const PtString& key, std::optional<std::int32_t>& wert) const;
    // Stores all of them or none; others stay.
    Status Write(const PtString& section, const Werte& werte);

private:
    Path m_datei;
    QZXMLTree m_inhalt;
    Status m_gelesen;
};

} // namespace zerna
