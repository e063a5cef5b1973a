/*
 * Turns figures of a member's fiscal year into months of the group's year. Lies fetches what a row
 * shows at several cost centres, gives it the sign the group needs and passes each block through
 * InGruppe, which shifts the months. Plans entered in a currency take a path of their own, one
 * cost centre at a time; the others are fetched together.
 */
#include "mitglied.h"

#include "fwcore/monatjahr.h"
#include "objectdb/readfailure.h"
#include "project/mandanten.h"
#include "rows/kostart.h"
#include "rows/wertart.h"
#include "values/wertecontent.h"

#include <algorithm>

inline namespace zerna {

using namespace consolidation;

using Block = TKostElementWerte::Block;

namespace {

// Such a plan goes as it was entered: the group has rates of its own.
bool IsInWaehrung(const TKostWJ& wj, std::uint32_t nummer) {
    Ref<TKostZeile> zeile;
    (void)wj.GetKreis()->GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer));
    // A row that isn't found leaves a null pointer, the cast keeps it null, and the answer is
    // false: Lies then takes the ordinary path.
    const auto* const art = dynamic_cast<const TKostArt*>(zeile.Get());
    return art && art->GetPlaneingabeWaehrung();
}

} // namespace

Block Jahrespaar::InGruppe(const Block& werte, bool vortrag) const {
    Block neue{};
    for (std::size_t art = 0; art < werte.size(); ++art) {
        double& eroeffnung = neue[art][TKostElementWerte::Vortrag];
        if (erstes) eroeffnung = werte[art][TKostElementWerte::Vortrag];
        for (std::int32_t monat = 0; monat < TKostElementWerte::Monate; ++monat) {
            const double wert = werte[art][static_cast<std::size_t>(monat)];
            const std::int32_t ziel = monat + versatz;
            // With versatz -3 the member's month 3 becomes month 0, and its months 0 to 2 can only
            // go into the opening. With versatz 2 its month 0 becomes month 2, and its months 10
            // and 11 fall off the end.
            if (ziel >= 0 && ziel < TKostElementWerte::Monate)
                neue[art][static_cast<std::size_t>(ziel)] = wert;
            else if (ziel < 0 && erstes && vortrag)
                eroeffnung += wert;
        }
    }
    return neue;
}

Status Jahrespaar::Lies(std::vector<std::optional<Block>>& out, const Zeilenpaar& zeile,
                        std::span<const Stellenpaar> stellen, const Wertfrage& frage) const {
    out.assign(stellen.size(), std::nullopt);
    const auto nimm = [&](std::size_t i, const Block& werte) {
        TKostElementWerte gezeigte(werte);
        gezeigte.Skaliere(zeile.umkehren ? -1 : 1);
        out[i] = InGruppe(gezeigte.Werte(), stellen[i].vortrag);
    };
    TKostWerteContent& alle = *von->GetWerteContent();
    if (frage.wertart == Wertart::Plan && IsInWaehrung(nach, zeile.nummer)) {
        for (std::size_t i = 0; i < stellen.size(); ++i) {
            Ref<TKostErgebnis> eingegeben, gezeigt;
            (void)alle.GetProzentPlanErgebnis(eingegeben.Out(), zeile.nummer, stellen[i].von,
                                              frage.alternative);
            (void)alle.GetErgebnisWerte(gezeigt.Out(), zeile.nummer, stellen[i].von, frage);
            // The entry stays empty: SammleIst skips such a one, SammlePlan takes it for zeros.
            if (!eingegeben || !eingegeben->HasWerte() || !gezeigt || !gezeigt->HasWerte()) continue;
            Block werte = *eingegeben->Werte();
            // Months before the group's become openings, which are in the home currency.
            for (std::size_t art = 0; art < werte.size(); ++art)
                std::copy_n((*gezeigt->Werte())[art].begin(), std::max(-versatz, 0), werte[art].begin());
            nimm(i, werte);
        }
        // The loop drops the results of its single calls, so this is where a failed read reaches
        // the caller.
        return FailedReadOf(von->GetRecord()->Base());
    }
    std::vector<std::uint32_t> nummern(stellen.size());
    std::ranges::transform(stellen, nummern.begin(), &Stellenpaar::von);
    std::vector<const Block*> werte(stellen.size());
    alle.GetErgebnisWerte(zeile.nummer, nummern, frage, werte);
    for (std::size_t i = 0; i < stellen.size(); ++i)
        if (werte[i]) nimm(i, *werte[i]);
    return FailedReadOf(von->GetRecord()->Base());
}

PtString consolidation::Kreisname(const Tochterkreis& kreis) {
    // Units count from 0 in the code and from 1 for the user: kreisNr 1 reads "KOST 2".
    return "KOST " + PtString(kreis.kreisNr + 1) +
           NenneMandant(" von Mandant ", kreis.mandant, " von einem anderen Mandanten");
}

// A request that begins before the fiscal year starts at month 0 instead of a negative one.
Monatsspanne::Monatsspanne(const Konsolidierungsauftrag& auftrag, const TKostWJ& wj)
    : von(std::max(TMonatJahr(auftrag.von) - TMonatJahr(wj.GetBeginn()), 0))
    , bis(wj.MonateBis(auftrag.bis)) {}

} // namespace zerna
