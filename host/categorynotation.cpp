#include "categorynotation.h"

#include "command.h"

#include "costcentres/kostcategories.h"
#include "fwcore/xmltree.h"
#include "project/kostkreis.h"
#include "utilbox/textlist.h"

#include <array>

namespace {

// All that there are.
PtString CategoryNames(const TKostCategoriesMgmt& categories) {
    PtString text;
    for (std::int32_t i = 0; i < categories.GetVisibleCount(); ++i) {
        PtString names;
        for (const auto& value : categories.GetKostCategories(categories.GetTypePerVisibleIndex(i))->Werte())
            AddPart(names, value->GetBezeichnung());
        if (!names.IsEmpty()) AddPart(text, categories.GetTitlePerVisibleIndex(i) + "=" + names);
    }
    return text;
}

// -1 for a title that none has.
std::int32_t FindType(const TKostCategoriesMgmt& categories, const PtString& title) {
    for (std::int32_t i = 0; i < categories.GetVisibleCount(); ++i)
        if (title.Compare(categories.GetTitlePerVisibleIndex(i), -1, TextMode::IgnoreCase) == 0)
            return categories.GetTypePerVisibleIndex(i);
    return -1;
}

Failure NoCategory(const PtString& name, const TKostCategoriesMgmt& categories) {
    const PtString all = CategoryNames(categories);
    return {"there is no category \"" + name + "\"; " +
            (all.IsEmpty() ? PtString("the unit has none") : "there are \"" + all + "\"")};
}

} // namespace

void ChooseCategories(const PtString& text, TKostKreis& unit, QZXMLItem& settings) {
    TKostCategoriesMgmt& categories = *unit.GetKostCategoriesMgmt();
    std::array<PtString, TKostCategoriesMgmt::Types> chosen;
    std::int32_t type = -1;
    for (const PtString& part : text.Split(';')) {
        const std::int32_t sign = part.Find("=");
        if (sign >= 0) type = FindType(categories, part.Left(sign).Trim());
        std::uint32_t number = 0;
        if (!categories.GetKostCategoryNumber(type, part.Mid(sign + 1).Trim(), number, false).Ok())
            throw NoCategory(part, categories);
        AddPart(chosen[static_cast<std::size_t>(type)], number);
    }
    for (std::size_t i = 0; i < chosen.size(); ++i)
        settings.AddItem("kostcategories" + PtString(std::string(1, static_cast<char>('A' + i))), chosen[i]);
}
