#include "mitglied.h"

#include "fwcore/monatjahr.h"
#include "utilbox/failedread.h"
#include "values/wertecontent.h"

#include <algorithm>

inline namespace zerna {

using namespace consolidation;

using Block = TKostElementWerte::Block;

Block Jahrespaar::InGruppe(const Block& werte, bool vortrag) const {
    Block neue{};
    for (std::size_t art = 0; art < werte.size(); ++art) {
        double& eroeffnung = neue[art][TKostElementWerte::Vortrag];
        if (erstes) eroeffnung = werte[art][TKostElementWerte::Vortrag];
        for (std::int32_t monat = 0; monat < TKostElementWerte::Monate; ++monat) {
            const double wert = werte[art][static_cast<std::size_t>(monat)];
            const std::int32_t ziel = monat + versatz;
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
    std::vector<std::uint32_t> nummern(stellen.size());
    std::ranges::transform(stellen, nummern.begin(), &Stellenpaar::von);
    std::vector<const Block*> werte(stellen.size());
    von->GetWerteContent()->GetErgebnisWerte(zeile.nummer, nummern, frage, werte);
    out.assign(stellen.size(), std::nullopt);
    for (std::size_t i = 0; i < stellen.size(); ++i) {
        if (!werte[i]) continue;
        TKostElementWerte gezeigte(*werte[i]);
        gezeigte.Skaliere(zeile.umkehren ? -1 : 1);
        out[i] = InGruppe(gezeigte.Werte(), stellen[i].vortrag);
    }
    return FailedRead::Get();
}

Monatsspanne::Monatsspanne(const Konsolidierungsauftrag& auftrag, const TKostWJ& wj)
    : von(std::max(TMonatJahr(auftrag.von) - TMonatJahr(wj.GetBeginn()), 0))
    , bis(wj.MonateBis(auftrag.bis)) {}

} // namespace zerna
