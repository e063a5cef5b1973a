/*
 * Turns a map from unit and number to a set of periods into one text in a fiscal year's record,
 * and back.
 */
#include "consolidation/beitraege.h"

#include "project/change.h"
#include "utilbox/textlist.h"

inline namespace zerna {

using namespace consolidation;
using namespace postings;

namespace {

// Among the texts of a fiscal year: "Mand.4711(2) 0 4095", with semicolons between them.
constexpr std::uint32_t Beitragstext = 4;

} // namespace

// An entry whose unit can't be read, or that hasn't exactly three parts, is left out. The last
// part is a bit mask with a bit for each period: 4095 has the lowest twelve set.
Beitraege consolidation::LiesBeitraege(const TKostWJ& wj) {
    Beitraege beitraege;
    for (const PtString& eintrag : wj.GetRecord()->m_mapPropDataExt.Text(Beitragstext).Split(';')) {
        const std::vector<PtString> teile = eintrag.Split(' ');
        const auto kreis = Tochterkreis::In(teile.front());
        if (kreis && teile.size() == 3)
            beitraege[{*kreis, teile[1].ToInt()}] = static_cast<std::uint32_t>(teile[2].ToInt());
    }
    return beitraege;
}

Status consolidation::MerkeBeitraege(const TKostWJ& wj, const Beitraege& beitraege) {
    PtString text;
    for (const auto& [von, perioden] : beitraege)
        if (perioden.any())
            AddPart(text, von.first.Text() + " " + von.second + " " +
                              static_cast<std::uint32_t>(perioden.to_ulong()));
    PtTexte& texte = wj.GetRecord()->m_mapPropDataExt;
    // An unchanged text is not written again, which spares the record a change.
    if (texte.Text(Beitragstext) == text) return Status::Done;
    return ChangeRecord(wj.GetRecord(), [&] { texte.Set(Beitragstext, text); });
}

} // namespace zerna
