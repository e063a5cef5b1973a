// What the host asks before it lets its users do something, and what it reports on changes.

#include "project/basiskostkreis.h"

#include "fwcore/link.h"
#include "fwcore/qzmanager.h"
#include "project/kostkreis.h"
#include "project/stammprotokoll.h"
#include "project/tkostprojectimp.h"
#include "rows/kostart.h"
#include "rows/kostkennzahl.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/messagequeue.h"

namespace {

constexpr std::int32_t zeilenAufgabe = 1066; // work item that shows the rows

// " Zeile 10 ->  Zeile 20"
PtString Text(const std::vector<Zeilenbezug>& pfad) {
    PtString text;
    for (const Zeilenbezug& bezug : pfad) {
        if (!text.IsEmpty()) text += " -> ";
        if (bezug.kreis != -1) text += "Kost " + PtString(bezug.kreis + 1) + " /";
        text += " Zeile " + PtString(bezug.zeile);
    }
    return text;
}

// What is wrong with a row, empty when nothing is.
PtString Befund(TKostZeile& zeile, TBasisKostKreis& kreis) {
    if (const auto* const kennzahl = dynamic_cast<const TKostKennZahl*>(&zeile)) {
        std::vector<std::uint32_t> kette;
        std::vector<Zeilenbezug> pfad;
        if (kennzahl->CheckErgZlnForProzPlan(kette, kreis, &pfad).Ok()) return {};
        pfad.insert(pfad.begin(), {zeile.GetNummer(), -1});
        return Text(pfad);
    }
    const auto* const art = dynamic_cast<const TKostArt*>(&zeile);
    if (!art || !art->IsKostenart() || !art->IsProzPlanung()) return {};
    std::uint32_t basis = 0;
    std::int32_t planart = 0;
    (void)art->GetBaseLineDep(basis, planart);
    Ref<TKostZeile> basiszeile;
    (void)kreis.GetZeile(basiszeile.Out(), static_cast<std::int32_t>(basis));
    const auto kennzahl = basiszeile.As<TKostKennZahl>();
    std::vector<std::uint32_t> kette{zeile.GetNummer()};
    if (!kennzahl || kennzahl->CheckErgZlnForProzPlan(kette, kreis).Ok()) return {};
    return "Die Ergebniszeile " + PtString(basis) + " wird für die prozentuale Planung der Zeile " +
           PtString(zeile.GetNummer()) + " als Basiszeile verwendet. ";
}

} // namespace

bool TBasisKostKreis::CheckAllErgZeilen(bool melden) {
    PtString befund;
    for (const Ref<TKostZeile>& zeile : GetZeilenVerwaltung()->Alle()) {
        befund = Befund(*zeile, *this);
        if (!befund.IsEmpty()) break;
    }
    if (befund.IsEmpty() || !melden) return befund.IsEmpty();
    const LogGroup zusammen;
    GetMessageQueue().SetTitle("Folgende Ergebniszeilen bilden einen Zyklus:");
    GetMessageQueue().Error() << befund;
    Link link;
    const auto* const kreis = dynamic_cast<const TKostKreis*>(this);
    if (kreis && kreis->GetProject()) link.Add("mandant", kreis->GetProject()->GetMandant()->GetMandantNr());
    if (QZManager* const manager = GetCurrentQZManager())
        (void)manager->HandleLink(link.Add("WOID", zeilenAufgabe));
    return false;
}

void TBasisKostKreis::GetDataChanges(std::vector<StammAenderung>& out, const PtDate& seit) const {
    if (!m_record || (!seit.IsEmpty() && m_record->m_dateChangeDate < seit)) return;
    StammAenderung zeile = AenderungOf(*m_record, 1, "Koststamm", 0, {});
    zeile.nummer = {};
    out.push_back(zeile);
}
