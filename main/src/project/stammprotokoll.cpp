#include "project/stammprotokoll.h"

#include "utilbox/strmfmt.h"

inline namespace zerna {

PtString StempelText(const PtDate& datum) {
    return datum.IsEmpty() ? PtString("vor Stand 3/2005") : StrmFmt(datum, 3).Text();
}

StammAenderung AenderungOf(const Stempel& stempel, std::int32_t art, const PtString& objekt,
                           std::uint32_t nummer, const PtString& name) {
    const bool geaendert = stempel.m_dateCreateDate < stempel.m_dateChangeDate;
    return {art,
            objekt,
            stempel.m_strChangeUser,
            StempelText(stempel.m_dateCreateDate),
            geaendert ? StempelText(stempel.m_dateChangeDate) : PtString(),
            nummer,
            name};
}

} // namespace zerna
