// What others ask a unit and its fiscal years about postings: the batch of a transfer, batches that still
// have to be posted, and whether there are vouchers, also on a row or cost centre.
#include "costcentres/kostenstelle.h"
#include "postings/buchungsstapel.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "rows/kostzeile.h"
#include "stapelstatus.h"
#include "utilbox/strmfmt.h"
#include "values/wertecontent.h"

#include <algorithm>

inline namespace zerna {

using namespace postings;

Status TKostWJ::GetBuchungsStapel(const VxGUID& guid, const PtDate& datum, const PtString& name,
                                  std::int32_t herkunft, TKostBuchungsstapel*& out) {
    // A date whose period number lies beyond the last period is moved to the period of the year's
    // end: with 12 periods, number 13 lands there. The name of the batch still shows the date that
    // was asked for.
    const bool isImJahr = PeriodeOf(datum).Nummer() <= GetAnzahlPerioden();
    const TPeriode periode = PeriodeOf(isImJahr ? datum : GetEnde());
    TKostBuchungsstapelWJ liste(*this, TKostBuchungsstapelWJ::Erzeugte, periode.Datum());
    // The guid alone decides whether the batch exists already, so a later call with another name
    // gets the same batch back. Only a search without success creates one.
    if (liste.FindStapelWithGUID(out, guid).Ok()) return Status::Done;
    return liste.LegeStapelAn(out, {"QTRM " + StrmFmt(datum, 7).Text() + " / " + name + " / " + guid.Text(),
                                    periode, TKostBuchungsstapel::Uebergabe, herkunft, guid});
}

std::int32_t TKostWJ::CountBuchungsstapel(std::int32_t von, std::int32_t bis) {
    std::int32_t offene = 0;
    TKostBuchungsstapelWJ liste(*this, TKostBuchungsstapelWJ::Keine);
    // Both ends are included, and bis is cut to the periods the year has: 11 to 15 in a year of 12
    // periods counts 11 and 12. If von lies above bis the result is 0.
    for (std::int32_t nummer = von; nummer <= std::min(bis, GetAnzahlPerioden()); ++nummer) {
        liste.SetStatus(TKostBuchungsstapelWJ::Buchbare, TPeriode(nummer, GetBeginn(), GetEnde()).Datum(),
                        false);
        offene += liste.GetNumOfNichtAktualisiert();
    }
    return offene;
}

Status TKostWJ::OpenJournalisierteBuchStapel(const PtDate& datum) {
    return TKostBuchungsstapelWJ(*this, TKostBuchungsstapelWJ::Keine).OpenJournalisierteBuchStapel(datum);
}

// Where it can't be found out there may be some.
bool TKostWJ::IsBebucht(std::int32_t von, std::int32_t bis) const {
    PtOnDemandSet<KostBuchungsStapel> stapel;
    const Status asked = PtQuery<KostBuchungsStapel>()
                             .Set(&KostBuchungsStapel::m_TopfIDWJ, TopfId())
                             .Set(&KostBuchungsStapel::m_Buchungsstatus, StapelDauer, Op::NotEqual)
                             .Run(m_record->Base(), stapel);
    if (!asked.Ok()) return true;
    for (const Ref<KostBuchungsStapel>& each : stapel) {
        const std::int32_t monat = PeriodeOf(each->m_Buchungsdatum).Index();
        // A von of -1 asks for the whole year, whatever bis says. Otherwise both limits are
        // compared with the index of the period, not with its number as in CountBuchungsstapel. A
        // batch without vouchers doesn't count.
        const bool isGefragt = von == -1 || (monat >= von && monat <= bis);
        if (isGefragt && !each->m_setKostBelege.IsEmpty()) return true;
    }
    return false;
}

bool TKostWJ::HasBuchung(const TKostStelle& stelle) {
    return GetWerteContent()->HasBuchung(stelle.GetNummer(), 0);
}
bool TKostWJ::HasBuchung(const TKostZeile& zeile) {
    return GetWerteContent()->HasBuchung(0, zeile.GetNummer());
}

Status TKostWJ::GetStatistik(std::int32_t position, std::int32_t& werte, std::int32_t& zustand,
                             std::int32_t& belege) {
    PtDate beginn{0}, ende{0};
    (void)m_kreis->GetWJ(position, beginn, ende, zustand);
    werte = GetWerteContent()->Werte().GetNum();
    belege = TKostBuchungsstapelWJ(*this, TKostBuchungsstapelWJ::Alle).CountBelege();
    return Status::Done;
}

bool TKostKreis::HasBuchung(const TKostStelle& stelle) {
    // The search ends at the first year with a posting; a unit without years has none.
    return std::ranges::any_of(AlleWJ(), [&](const auto& wj) { return wj->HasBuchung(stelle); });
}
bool TKostKreis::HasBuchung(const TKostZeile& zeile) {
    return std::ranges::any_of(AlleWJ(), [&](const auto& wj) { return wj->HasBuchung(zeile); });
}

// The first unit leads, for both.
Status TKostKreis::GetJuengstesBuchenWJ(TKostWJ*& out) {
    TKostKreis* const erster = m_project ? m_project->GetKostKreis(0) : nullptr;
    // If erster is set, m_project is too, so the project is asked for its current year only where
    // it exists. Without a project, or without years in the first unit, 0 is passed instead. The
    // year itself is looked up in this unit.
    return GetKostWJ(erster && !erster->AlleWJ().empty() ? m_project->GetAktWJ() : 0, out);
}

} // namespace zerna
