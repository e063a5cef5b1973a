/*
 * Turns the stamps on records into entries for a list of changes and sorts that list. An entry
 * carries its dates as text for display and the change date itself for sorting. The functions
 * share no state: AenderungOf builds the entries one by one, Sortiere then orders all of them in
 * place.
 */
#include "project/stammprotokoll.h"

#include "utilbox/strmfmt.h"

#include <algorithm>
#include <functional>

inline namespace zerna {

PtString StempelText(const PtDate& datum) {
    return datum.IsEmpty() ? PtString("vor Stand 3/2005") : StrmFmt(datum, 3).Text();
}

void GetAenderungstext(const Stempel* stempel, PtString& text, std::int32_t& nurAngelegt) {
    const PtDate geaendert = stempel ? stempel->m_dateChangeDate : PtDate(0);
    text = StempelText(geaendert);
    nurAngelegt = !geaendert.IsEmpty() && stempel->m_dateCreateDate == geaendert;
}

StammAenderung AenderungOf(const Stempel& stempel, std::int32_t art, const PtString& objekt,
                           std::uint32_t nummer, const PtString& name) {
    // Without a later change the text of the change date stays empty, though user and sort date
    // still come from the change stamp.
    const bool geaendert = stempel.m_dateCreateDate < stempel.m_dateChangeDate;
    return {art,
            objekt,
            stempel.m_strChangeUser,
            StempelText(stempel.m_dateCreateDate),
            geaendert ? StempelText(stempel.m_dateChangeDate) : PtString(),
            nummer,
            name,
            stempel.m_dateChangeDate};
}

void Sortiere(std::vector<StammAenderung>& aenderungen, std::int32_t sortierung) {
    // Each pass is stable, so the order of earlier passes survives among equals: with 1 the newest
    // come first, within a date by user, within a user by number.
    const auto nachNummer = [&] {
        const auto nummer = [](const StammAenderung& each) { return each.nummer.ToDouble(); };
        std::ranges::stable_sort(aenderungen, std::less<>(), nummer);
    };
    const auto nachDatum = [&] {
        std::ranges::stable_sort(aenderungen, std::greater<>(), &StammAenderung::zuletzt);
    };
    const auto nachUser = [&] {
        std::ranges::stable_sort(aenderungen, std::less<>(), &StammAenderung::user);
    };
    // What counts most comes last.
    if (sortierung == 1) {
        nachNummer();
        nachUser();
        nachDatum();
    } else if (sortierung == 2) {
        nachNummer();
        nachDatum();
        nachUser();
    } else {
        nachUser();
        nachDatum();
        nachNummer();
    }
}

} // namespace zerna
