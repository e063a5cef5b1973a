// A planning key: how the plan amount of a year is spread over its months. The shares lie with each fiscal
// year under the key's code, or follow the monthly quantities of a row. Rows choose a key by its code.
#pragma once

#include "fwcore/tobject.h"
#include "project/export.h"
#include "utilbox/ptstring.h"

#include <optional>

inline namespace zerna {

class QZXMLItem;

// What is set here is stored when the unit saves its keys.
class ZERNA_API TKostPlanschluessel : public TObject {
public:
    const PtString& GetBezeichnung() const { return m_werte.bezeichnung; }
    void SetBezeichnung(const PtString& name) { m_werte.bezeichnung = name; }
    // The code: 0 the default key, else 205, 305 to 1005.
    std::int32_t GetDBIndex() const { return m_werte.dbIndex; }
    void SetDBIndex(std::int32_t code) { m_werte.dbIndex = code; }

    // The shares follow a row, and which one.
    bool IsVerteilSchlZeile() const { return m_werte.isZeile; }
    void SetVerteilSchlZeile(bool an) { m_werte.isZeile = an; }
    std::uint32_t GetVertSchluessel() const { return m_werte.zeile; }
    void SetVertSchluessel(std::uint32_t zeile) { m_werte.zeile = zeile; }

    // Of the default key: the unit plans with distribution keys.
    bool GetVerteilung() const { return m_werte.verteilung; }
    void SetVerteilung(bool an) { m_werte.verteilung = an; }

    // An item of a unit's list. What it lacks stays as it is; Failed for an item of another name.
    Status ReadXMLData(const QZXMLItem& item);
    void WriteXMLData(QZXMLItem& liste) const;

    // The code under which the file holds the key; none for a new one.
    std::optional<std::int32_t> GespeicherterCode() const;
    // What it says now is in the file.
    void SetGespeichert() { m_gespeichert = m_werte; }
    // Takes over what others wrote, save for what was set here since.
    void Uebernimm(const TKostPlanschluessel& gespeicherter);

private:
    struct Werte {
        PtString bezeichnung = "Saisonkurve";
        std::int32_t dbIndex = -1;
        bool isZeile = false;
        std::uint32_t zeile = 0;
        bool verteilung = false;
    };
    Werte m_werte;
    std::optional<Werte> m_gespeichert;
};

} // namespace zerna
