// Employees with their pay, as the payroll program knows them, for whoever plans personnel costs.
#pragma once

#include "fwcore/tobject.h"
#include "project/export.h"
#include "utilbox/ptstring.h"

#include <cstdint>
#include <vector>

inline namespace zerna {

class PtBase;
class TKostKreis;

// Whether the current user may know what each person earns; the log tells him where not.
Status PruefeLohnrecht(const PtBase& base);

struct TKostArbeitnehmer {
    std::uint32_t nummer = 0;
    PtString name;
    PtString vorname;
    double brutto = 0; // without payments that are made once
    std::uint32_t kst = 0;
    bool import = false; // chosen by the user
};

class ZERNA_API TKostPersonalImport : public TObject {
public:
    // Asks anew. Failed without payroll program, and for users who may not see pay.
    Status FillList(TKostKreis& kreis, std::uint32_t kst, bool kostentraeger);
    // Those of the cost centre, or all, which are also those of cost centre 0. Lent.
    std::vector<TKostArbeitnehmer*> GetListe(bool alle);

    // Kept for the dialogue in which they are chosen.
    bool bruttoUebernehmen = false;
    double sozialkosten = 0; // percent
    bool compact = false;

private:
    std::uint32_t m_kst = 0;
    std::vector<TKostArbeitnehmer> m_alle;
};

} // namespace zerna
