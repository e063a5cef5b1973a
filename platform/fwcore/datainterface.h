// One source of figures behind the data cube: accounts, balance sheet or key figures of the financial
// accounting, or the rows and cost centres of a unit. Cells are asked by name, values by a definition.
#pragma once

#include "corestore/key.h"
#include "fwcore/periode.h"
#include "fwcore/tobject.h"
#include "fwcore/wertedefinition.h"
#include "utilbox/ptrlist.h"
#include "utilbox/ptstring.h"

#include <cstdint>
#include <span>
#include <utility>
#include <vector>

inline namespace zerna {

class TWuerfel;
class TWuerfelAnsicht;

class PLATFORM_API TDataInterface : public TObject {
public:
    // The texts of a cell.
    enum class TextSpaltenDefinition : std::int32_t {
        Art = 1, // kind of row
        Zeilenart = 2,
        Nummer = 4,
        Kostenstelle = 5, // name of the cost centre; an account's own
        Bezeichnung = 7,
    };
    // What GetWert answers besides 0, and Failed for an unknown cell.
    static constexpr std::int32_t NichtsDa = 2;
    static constexpr std::int32_t Unmoeglich = 3;

    explicit TDataInterface(const PtString& quelle)
        : m_quelle(quelle) {}
    ~TDataInterface() override;

    // "Finanzbuchhaltung", "Bilanz", "Kennzahlen", "Kost 1" or "Kost 2"
    const PtString& Quelle() const { return m_quelle; }

    // Set by the cube that hands the interface out, which may end before it; null without one.
    TWuerfel* wuerfel = nullptr;
    std::uint32_t bereich = 0;
    Key waehrung;
    // Set by the view that it is for, whose columns are compared and added up.
    bool inAnsicht = false;

    // Steps from cell to cell. Failed, and the cell stays, where there is no other; the first one of none
    // leaves its number open.
    virtual Status GetFirst(TIdentifikation& zelle);
    virtual Status GetNext(TIdentifikation& zelle);
    virtual Status GetPrev(TIdentifikation& zelle);
    // All cells that have what the pattern names.
    virtual Status GetIdentList(const TIdentifikation& muster, std::vector<TIdentifikation>& out);
    // The cells from one to the other, in ascending order.
    virtual Status GetIdentListFromTo(const TIdentifikation& von, const TIdentifikation& bis,
                                      std::vector<TIdentifikation>& out);
    // The value is 0 whenever the answer is not.
    virtual Status GetWert(const TIdentifikation& zelle, const WerteDefinition& definition, double& wert);
    // The same of one cell for several definitions at once, in their order, which costs less.
    struct Antwort {
        double wert = 0;
        Status status;
    };
    virtual void SetDefinitionen(std::vector<WerteDefinition> definitionen) {
        m_definitionen = std::move(definitionen);
    }
    virtual void GetWerte(const TIdentifikation& zelle, std::span<Antwort> werte);
    // The month of the fiscal year that the definition asks for, or the last one of them; number 0 where
    // there is none.
    virtual TPeriode GetPeriode(const TIdentifikation& zelle, const WerteDefinition& definition);
    // NotFound for an unknown cell.
    virtual Status GetTextValue(const TIdentifikation& zelle, PtString& text, TextSpaltenDefinition spalte);
    // Adds the postings of a month as TAbstractBeleg, each handed out. Months 13 and 14 are closing entries.
    virtual Status GetBelegDaten(const TIdentifikation& von, const TIdentifikation& bis,
                                 const WerteDefinition& definition, PtDate monat, TPtrList* belege);

    // Lay out a predefined view: first its columns, then its rows. Failed for one that the source has not.
    virtual Status LoadDefaultSpaltenDefinition(const PtString& ansicht, TWuerfelAnsicht& ziel);
    virtual Status LoadDefaultZeilenDefinition(const PtString& ansicht, TWuerfelAnsicht& ziel);
    // Users may choose what it shows: its rows (0), and its columns or cost centres (1).
    virtual bool HasPrjProp(const PtString& ansicht, std::int32_t was);
    // Lets them choose over a window of the host's, and tells the view, which then is to be loaded anew.
    // Anything but Done leaves it as it is.
    virtual Status ManipulatePrjProp(const PtString& ansicht, std::int32_t was, TWuerfelAnsicht& ziel,
                                     void* fenster);

protected:
    std::vector<WerteDefinition> m_definitionen;

private:
    PtString m_quelle;
};

} // namespace zerna
