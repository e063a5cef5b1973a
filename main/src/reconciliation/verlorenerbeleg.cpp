/*
 * Decides whether a voucher is lost, which means that no fiscal year and no batch accounts for it,
 * and deletes such a voucher. The test is repeated under the record lock, so the deletion goes by
 * what holds at that moment.
 */
#include "reconciliation/verlorenerbeleg.h"

#include "jahresbelege.h"
#include "objectdb/ptbase.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"

inline namespace zerna {

using namespace reconciliation;

namespace {

// Also where that can't be found out.
bool IsGelistet(PtBase& base, const PtObjectId& beleg) {
    PtOnDemandSet<KostBuchungsStapel> stapel;
    const Status asked = PtQuery<KostBuchungsStapel>()
                             .Has(&KostBuchungsStapel::m_setKostBelege, beleg)
                             .First(1)
                             .Run(base, stapel);
    return !asked.Ok() || !stapel.IsEmpty();
}

} // namespace

bool IsVerloren(TKostKreis& kreis, const KostBeleg& beleg) {
    // Without a year front() would have nothing to return, and nothing can be told about the
    // voucher, so it counts as not lost.
    if (kreis.AlleWJ().empty()) return false;
    const Jahre jahre(*kreis.AlleWJ().front());
    const TKostWJ* const seines = jahre.MitTopf(beleg.m_TopfIDWJ);
    if (jahre.Mit({beleg.m_TopfIDWJ, beleg.m_Buchungsdatum}) || (seines && seines->GetKreis() != &kreis))
        return false;
    // A batch that lists the linked voucher keeps this one, too; an id of 0 means that there is no
    // link.
    const PtObjectId gegen = beleg.m_Umbuchungsbeleg.Id();
    return !IsGelistet(beleg.Base(), beleg.Id()) && !(gegen.id && IsGelistet(beleg.Base(), gegen));
}

Status LoescheVerlorenen(TKostKreis& kreis, KostBeleg& beleg) {
    const RecordLock lock(&beleg);
    if (!lock.Result().Ok()) return lock.Result();
    return IsVerloren(kreis, beleg) ? beleg.Delete() : Status(Status::Failed);
}

} // namespace zerna
