#include "stammnummern.h"

#include "costcentres/stellenverwaltung.h"
#include "objectdb/readfailure.h"
#include "project/kostkreis.h"
#include "rows/zeilenverwaltung.h"
#include "values/kostumlage.h"

inline namespace zerna {

using namespace reconciliation;

namespace {

Stammnummern::Art ArtOf(const TKostZeile& zeile) {
    if (!zeile.IsUmlagezeile())
        return IsBebuchbar(zeile) ? Stammnummern::Art::Bebuchbar : Stammnummern::Art::Andere;
    return IsBebuchbar(zeile) ? Stammnummern::Art::ManuelleZeile : Stammnummern::Art::Umlage;
}
Stammnummern::Art ArtOf(const TKostStelle& stelle) {
    return stelle.IsBereich() ? Stammnummern::Art::Andere : Stammnummern::Art::Bebuchbar;
}

// A record that no object can be made of exists all the same.
template<class R, class V> Status LiesAlle(V& verwaltung, auto& out) {
    const Stammort ort = verwaltung.Ort();
    if (!ort) return Status::Failed;
    const auto add = [&](const R& record) { out[record.m_ulNummer] = Stammnummern::Art::Andere; };
    Status read = PtQuery<R>().Set(&R::m_ulTopfKostKreis, ort.topf).Scan(*ort.base, add, &R::m_ulNummer);
    for (const auto& objekt : verwaltung.Alle()) out[objekt->GetNummer()] = ArtOf(*objekt);
    return read |= AnswerFailedReadOf(*ort.base);
}

// That of the client was looked at before. What a damaged index leaves out would look lost.
Status PruefeModelldatei(TKostKreis& kreis) {
    for (const std::uint32_t stammdaten : {StammZeilen, StammKostenstellen}) {
        PtBase* const base = kreis.IsGlobalStamm(stammdaten) ? kreis.GetStammBase(stammdaten) : nullptr;
        if (base) return base->CheckFile().Ok() ? Status() : AnswerFailedReadOf(*base); // all models lie there
    }
    return Status::Done;
}

} // namespace

Status Stammnummern::Lies(TKostKreis& kreis) {
    if (const Status checked = PruefeModelldatei(kreis); !checked.Ok()) return checked;
    const Status zeilen = LiesAlle<KostZeile>(*kreis.GetZeilenVerwaltung(), m_zeilen);
    return zeilen.Ok() ? LiesAlle<Kostenstelle>(*kreis.GetStellenVerwaltung(), m_stellen) : zeilen;
}

} // namespace zerna
