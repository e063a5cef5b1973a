// The figures of a client's financial accounting as the data cube asks for them: by cell, value kind and
// period. Accounts have the movement of each period, positions of the balance sheet and key figures the value
// up to its end; a year's values are put into this form once, when they are first asked for.
#pragma once

#include "fwcore/datainterface.h"
#include "fwcore/rechnungswesen.h"

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <vector>

inline namespace zerna {

class FibuWerte {
public:
    // Restricted to booking circles; null for a client without accounting.
    static std::shared_ptr<FibuWerte> Open(std::uint32_t mandant, std::uint32_t kreise);

    std::uint32_t Mandant() const { return m_mandant; }
    std::uint32_t Kreise() const { return m_kreise; }
    const Rechnungswesen::Stammdaten& Stamm() const { return *m_stamm; }
    // Null for a position outside.
    const Rechnungswesen::Jahr* JahrAt(std::int32_t position) const;

    // With the cells that have values in the years that were read, but no name.
    const std::map<TIdentifikation, PtString>& Namen() const { return m_namen; }
    // Whether the values of the year can be had.
    bool HasWerte(std::int32_t jahr) { return Load(jahr) != nullptr; }
    // Of period 1 to 15. In 15 an account has the last month of the year with all closing entries.
    std::optional<double> Wert(std::int32_t jahr, const TIdentifikation& zelle, AddWertart art,
                               std::int32_t periode);
    // The postings on the accounts from one to the other.
    std::vector<std::shared_ptr<const Rechnungswesen::Buchung>>
    Buchungen(std::int32_t jahr, std::int32_t periode, KontoNummer von, KontoNummer bis);

private:
    using Perioden = std::array<std::optional<double>, 16>;
    struct Jahreswerte {
        std::shared_ptr<const Rechnungswesen::Jahresdaten> daten;
        std::map<std::pair<TIdentifikation, AddWertart>, Perioden> werte;
        std::vector<const Rechnungswesen::Buchung*> journal; // by period and account
    };

    // Null for a year that does not exist or cannot be read. Every year is read once.
    const Jahreswerte* Load(std::int32_t position);
    void Fill(Jahreswerte& jahr, std::size_t monate);

    std::uint32_t m_mandant = 0;
    std::uint32_t m_kreise = 0;
    std::shared_ptr<const Rechnungswesen::Stammdaten> m_stamm;
    std::map<TIdentifikation, PtString> m_namen;
    std::map<std::int32_t, Jahreswerte> m_jahre; // by position, as far as they were read
};

// A window on these figures, counted from one fiscal year.
class FibuInterface : public TDataInterface {
public:
    FibuInterface(const PtString& quelle, std::shared_ptr<FibuWerte> werte, std::int32_t jahr);

    Status GetIdentListFromTo(const TIdentifikation& von, const TIdentifikation& bis,
                              std::vector<TIdentifikation>& out) override;
    Status GetWert(const TIdentifikation& zelle, const WerteDefinition& definition, double& wert) override;
    TPeriode GetPeriode(const TIdentifikation& zelle, const WerteDefinition& definition) override;
    Status GetTextValue(const TIdentifikation& zelle, PtString& text, TextSpaltenDefinition spalte) override;
    Status GetBelegDaten(const TIdentifikation& von, const TIdentifikation& bis,
                         const WerteDefinition& definition, PtDate monat, TPtrList* belege) override;

private:
    WerteDefinition Ergaenzt(const WerteDefinition& definition) const;
    bool FindMonat(const WerteDefinition& frage, std::int32_t& jahr, std::int32_t& periode) const;

    std::shared_ptr<FibuWerte> m_werte;
    std::int32_t m_jahr; // position
};

} // namespace zerna
