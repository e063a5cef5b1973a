// A planning key: how the plan amount of a year is spread over its months. The shares lie with each fiscal
// year under the key's code, or follow the monthly quantities of a row. Rows choose a key by its code.
#pragma once

#include "fwcore/tobject.h"
#include "project/export.h"
#include "utilbox/ptstring.h"

class QZXMLItem;

// What is set here is stored when the unit saves its keys.
class ZERNA_API TKostPlanschluessel : public TObject {
public:
    const PtString& GetBezeichnung() const { return m_bezeichnung; }
    void SetBezeichnung(const PtString& name) { m_bezeichnung = name; }
    // The code: 0 the default key, else 205, 305 to 1005.
    std::int32_t GetDBIndex() const { return m_dbIndex; }
    void SetDBIndex(std::int32_t code) { m_dbIndex = code; }

    // The shares follow a row, and which one.
    bool IsVerteilSchlZeile() const { return m_isZeile; }
    void SetVerteilSchlZeile(bool an) { m_isZeile = an; }
    std::uint32_t GetVertSchluessel() const { return m_zeile; }
    void SetVertSchluessel(std::uint32_t zeile) { m_zeile = zeile; }

    // Of the default key: the unit plans with distribution keys.
    bool GetVerteilung() const { return m_verteilung; }
    void SetVerteilung(bool an) { m_verteilung = an; }

    // An item of a unit's list. What it lacks stays as it is; Failed for an item of another name.
    Status ReadXMLData(const QZXMLItem& item);
    void WriteXMLData(QZXMLItem& liste) const;

private:
    PtString m_bezeichnung = "Saisonkurve";
    std::int32_t m_dbIndex = -1;
    bool m_isZeile = false;
    std::uint32_t m_zeile = 0;
    bool m_verteilung = false;
};
