// Tells users of a key figure that leads back to itself, and the way that it takes.
#include "fwcore/link.h"
#include "fwcore/qzmanager.h"
#include "fwcore/tmandant.h"
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "utilbox/messagequeue.h"
#include "utilbox/textlist.h"
#include "values/rechentree.h"

inline namespace zerna {

namespace {

constexpr std::int32_t zeilenAufgabe = 1066; // work item that shows the rows

// " Zeile 10 ->  Zeile 20"
PtString Text(const std::vector<Zeilenbezug>& pfad) {
    PtString text;
    for (const Zeilenbezug& bezug : pfad) {
        // A step with kreis -1 gets no prefix. Other values count from 0 but are shown from 1, so
        // kreis 0 with zeile 10 reads "Kost 1 / Zeile 10".
        const PtString kreis = bezug.kreis == -1 ? PtString() : "Kost " + PtString(bezug.kreis + 1) + " /";
        AddPart(text, kreis + " Zeile " + bezug.zeile, " -> ");
    }
    return text;
}

} // namespace

// Issues one of three messages. The depth error is tested first and returns before the title about
// a cycle is set; it reads pfad.back(), so a Zyklus with zuTief needs a path that is not empty.
void Zyklus::Melde() const {
    if (zuTief) {
        GetMessageQueue().Error() << "Unter der Ergebniszeile " << pfad.back().zeile << " bauen mehr als "
                                  << TKostRechenTree::MaxStufen << " Formeln aufeinander auf.";
        return;
    }
    const LogGroup zusammen;
    GetMessageQueue().SetTitle("Folgende Ergebniszeilen bilden einen Zyklus:");
    if (kostenart)
        GetMessageQueue().Error() << "Die Ergebniszeile " << basis
                                  << " wird für die prozentuale Planung der Zeile " << kostenart
                                  << " als Basiszeile verwendet. ";
    else
        GetMessageQueue().Error() << Text(pfad);
}

// True when Find yields nothing. Too many levels also count as failure, because they too arrive as
// a Zyklus. Without melden the result comes back with no message and no link.
bool TBasisKostKreis::CheckAllErgZeilen(bool melden) {
    const std::optional<Zyklus> zyklus = Zyklus::Find(*this);
    if (!zyklus || !melden) return !zyklus;
    zyklus->Melde();
    Link link;
    const auto* const kreis = dynamic_cast<const TKostKreis*>(this);
    // Only a TKostKreis with a project adds its client's number; otherwise the link carries WOID
    // alone.
    if (kreis && kreis->GetProject()) link.Add("mandant", kreis->GetProject()->GetMandant()->GetMandantNr());
    if (QZManager* const manager = GetCurrentQZManager())
        (void)manager->HandleLink(link.Add("WOID", zeilenAufgabe));
    return false;
}

} // namespace zerna
