// What copies and alignments of rows have in common, whether the rows come from a model or from an evaluation
// scheme.
#pragma once

#include "models/abschnitte.h"
#include "utilbox/messagequeue.h"

inline namespace zerna {

namespace models {

// Failed, with a message, where the unit is not locked or has rows already.
Status BereitFuerKopie(const Stammlauf& lauf);
Status BereitFuerAbgleich(const Stammlauf& lauf, bool nurPruefen);

// Tells of a row that the unit lacks, and lets `lege` make it where that is wanted.
template<class F>
Status ErgaenzeZeile(std::uint32_t nummer, const PtString& name, std::uint32_t flags, F lege) {
    const PtString zeile = "Die Zeile " + PtString(nummer) + ", " + name;
    GetMessageQueue().Error() << zeile << " existiert nicht im Kostkreis.";
    if (!(flags & Abgleich::FehlendeZeilen)) return Status::Done;
    const Status made = lege();
    if (made.Ok()) GetMessageQueue().Error() << zeile << " wurde angelegt.";
    return made;
}

} // namespace models

} // namespace zerna
