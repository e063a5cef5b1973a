// Reports on the cost centres of some categories. Each shows what another one does, but in place of the cost
// centres of its definition all plain ones with their total. Which categories count is chosen in the
// definition that GetAuswertung hands out: it is the report's own, and the one that it was given stays as it
// is.
#pragma once

#include "reports/kostenartenliste.h"
#include "reports/kostenartenuebersicht.h"
#include "reports/kostenstellenuebersicht.h"

inline namespace zerna {

template<class Bericht, Berichtsart art, TKostLayoutSchema::Eingebaut schema>
class NachKategorien : public Bericht {
public:
    NachKategorien(TKostKreis& kreis, TKostAuswertung* auswertung, const PtDate& datum,
                   std::int32_t simulation)
        : Bericht(kreis, nullptr, datum, simulation, art) {
        NachKategorien::SetAuswertung(auswertung);
    }

    // What the definition selects already still counts.
    void SetAuswertung(TKostAuswertung* auswertung) override {
        const bool fremde = auswertung && auswertung->Stellen() && auswertung != this->m_auswertung.Get();
        Bericht::SetAuswertung(fremde ? auswertung->MitStellen(schema).Get() : auswertung);
    }

    std::int32_t HasActionHead(std::int32_t aktion, std::int32_t bereich, std::int32_t was,
                               bool gesperrt) override {
        return aktion != 1 && Bericht::HasActionHead(aktion, bereich, was, gesperrt);
    }
    // The asterisk refers to the additional information.
    Status GetUeberschrift(PtString& text) override {
        const Status done = Bericht::GetUeberschrift(text);
        PtString kategorien;
        if (GetAdditionalInformation(kategorien).Ok()) text += this->Uebersetzt(" nach Kategorien*");
        return done;
    }
    // The categories that were chosen; Failed for none.
    Status GetAdditionalInformation(PtString& text) override {
        const TKostLayoutSchema* const stellen = this->Stellenquelle();
        text = stellen ? stellen->GetKostCategoriesSelection() : PtString();
        return text.IsEmpty() ? Status::Failed : Status::Done;
    }
};

class ZERNA_API TKostKStUebCategoryReportDescr
    : public NachKategorien<TBABReportDescr, KostenstellenuebersichtKategorien,
                            TKostLayoutSchema::GesamtZuerst> {
    using NachKategorien::NachKategorien;
};

class ZERNA_API TKostKoALstCategoryReportDescr
    : public NachKategorien<TKoAReportDescr, KostenartenlisteKategorien, TKostLayoutSchema::GesamtZuletzt> {
    using NachKategorien::NachKategorien;
};

class ZERNA_API TKostKoAUebCategoryReportDescr
    : public NachKategorien<TKoAUebersichtReportDescr, KostenartenuebersichtKategorien,
                            TKostLayoutSchema::GesamtZuletzt> {
    using NachKategorien::NachKategorien;
};

} // namespace zerna
