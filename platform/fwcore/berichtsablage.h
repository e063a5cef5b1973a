// The reports that users filed. Below the root of filed reports each user has a folder, with one for each
// client: a report is a folder there, whose "content.xml" tells its area and date; a plain file is no report
// of ours.
#pragma once

#include "utilbox/path.h"
#include "utilbox/port.h"
#include "utilbox/ptdate.h"
#include "utilbox/status.h"

#include <cstdint>
#include <map>
#include <utility>
#include <vector>

inline namespace zerna {

struct Bericht {
    PtString link;
    PtString bereich; // "Controllingbericht"; empty for a plain file
    PtString ordner;  // below the root of filed reports; empty for a plain file
    PtDate datum{0};

    bool operator==(const Bericht&) const = default;
};

class Berichtsablage;
template<> PLATFORM_API Port<Berichtsablage>* Port<Berichtsablage>::s_newest;

class PLATFORM_API Berichtsablage : public Port<Berichtsablage> {
public:
    // The one in force; the folders of the installation when nobody made one.
    static Berichtsablage& Current();

    // Who has filed anything.
    virtual std::vector<PtString> Benutzer() = 0;
    // A user's reports of a client. NotFound for one who never filed any.
    virtual Status Berichte(const PtString& user, std::uint32_t mandant, std::vector<Bericht>& out) = 0;
    // Refuses plain files, and folders outside.
    virtual Status Loeschen(const Bericht& bericht) = 0;
};

class PLATFORM_API Berichtsordner : public Berichtsablage {
public:
    std::vector<PtString> Benutzer() override;
    Status Berichte(const PtString& user, std::uint32_t mandant, std::vector<Bericht>& out) override;
    Status Loeschen(const Bericht& bericht) override;
};

class PLATFORM_API BerichtsListe : public Berichtsablage {
public:
    void Add(const PtString& user, std::uint32_t mandant, const Bericht& bericht) {
        m_koerbe[user].emplace_back(mandant, bericht);
    }
    const std::vector<Bericht>& Geloescht() const { return m_geloescht; }

    std::vector<PtString> Benutzer() override;
    Status Berichte(const PtString& user, std::uint32_t mandant, std::vector<Bericht>& out) override;
    Status Loeschen(const Bericht& bericht) override;

private:
    // By user; each report with its client.
    std::map<PtString, std::vector<std::pair<std::uint32_t, Bericht>>> m_koerbe;
    std::vector<Bericht> m_geloescht;
};

} // namespace zerna
