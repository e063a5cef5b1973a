/*
 * Translates between category texts of the form title=name and the numbers that cost centres and
 * report settings hold. A title leads to a type, which indexes the arrays here, and a name to a
 * number within that type. Choosing for a report only looks up and refuses what it doesn't find,
 * while setting a cost centre may add a type and save the category settings on the way.
 */
#include "categorynotation.h"

#include "takelines.h"

#include "costcentres/kostcategories.h"
#include "costcentres/skr51kfz.h"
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
        // A category without values is left out, so a unit whose categories are all empty gives an
        // empty text, for which NoCategory has its own wording.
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

// The one with this title. A title that there is not goes to one that is not in use.
std::int32_t FindOrAddType(TKostCategoriesMgmt& categories, const PtString& title) {
    if (const std::int32_t type = FindType(categories, title); type >= 0) return type;
    std::int32_t type = 0;
    // A hidden type that still has values is passed over, so that these don't turn up under the
    // new title. The bound is tested first, because type may reach Types.
    while (type < TKostCategoriesMgmt::Types &&
           (categories.IsVisible(type) || !categories.GetKostCategories(type)->Werte().empty()))
        ++type;
    if (type == TKostCategoriesMgmt::Types)
        throw Refused{"there is no category \"" + title + "\", and no room for another; there are \"" +
                      CategoryNames(categories) + "\""};
    categories.SetTitle(type, title);
    categories.SetVisible(type, true);
    Accept(categories.WriteXmlSettings());
    return type;
}

} // namespace

void ChooseCategories(const PtString& text, TKostKreis& unit, QZXMLItem& settings) {
    TKostCategoriesMgmt& categories = *unit.GetKostCategoriesMgmt();
    std::array<PtString, TKostCategoriesMgmt::Types> chosen;
    std::int32_t type = -1;
    for (const PtString& part : text.Split(';')) {
        const std::int32_t sign = part.Find("=");
        // In "Region=Nord;Süd" the second part has no sign: type stays that of Region, and Mid(0)
        // takes the whole part as the name.
        if (sign >= 0) type = FindType(categories, part.Left(sign).Trim());
        std::uint32_t number = 0;
        if (!categories.GetKostCategoryNumber(type, part.Mid(sign + 1).Trim(), number, false).Ok())
            throw NoCategory(part, categories);
        AddPart(chosen[static_cast<std::size_t>(type)], number);
    }
    // Each type gets an item, even without a choice: type 0 goes to "kostcategoriesA", type 2 to
    // "kostcategoriesC".
    for (std::size_t i = 0; i < chosen.size(); ++i)
        settings.AddItem("kostcategories" + PtString(std::string(1, static_cast<char>('A' + i))), chosen[i]);
}

void SetCategories(const PtString& text, TKostKreis& unit, TKostStelle& costCentre) {
    TKostCategoriesMgmt& categories = *unit.GetKostCategoriesMgmt();
    // 0 stands for no category, so a title that the text leaves out ends up with none. An empty
    // text has no parts and leaves all of them 0.
    std::array<std::uint32_t, TKostCategoriesMgmt::Types> numbers{};
    for (const PtString& part : text.IsEmpty() ? std::vector<PtString>() : text.Split(';')) {
        const std::int32_t sign = part.Find("=");
        const PtString title = part.Left(std::max(sign, 0)).Trim(), name = part.Mid(sign + 1).Trim();
        // Without a sign the title is Left(0), thus empty, and the part is refused. Unlike in
        // ChooseCategories, a title doesn't carry over.
        if (title.IsEmpty() || name.IsEmpty())
            throw Refused{"\"" + part + "\" is no category like Region=Nord"};
        const std::int32_t type = FindOrAddType(categories, title);
        std::uint32_t& number = numbers[static_cast<std::size_t>(type)];
        if (number) throw Refused{"a cost centre has one " + title};
        Accept(categories.GetKostCategoryNumber(type, name, number, true));
    }
    const bool byNumber = TKostSKR51Kfz::SagtKategorien(unit, costCentre.GetNummer());
    for (std::int32_t type = 0; type < TKostCategoriesMgmt::Types; ++type) {
        const std::uint32_t number = numbers[static_cast<std::size_t>(type)];
        // Where the number of the cost centre tells its categories, the first Teile types can't be
        // set: a part that names the present value passes, another is refused, and a type not
        // mentioned is left alone. Hidden types keep their value, too.
        if (!byNumber || type >= TKostSKR51Kfz::Teile) {
            if (categories.IsVisible(type)) (void)costCentre.SetKostCategory(type, number);
        } else if (number && number != costCentre.GetKostCategory(type)) {
            throw Refused{"its number says another " + categories.GetTitle(type)};
        }
    }
}

PtString CategoriesText(TKostKreis& unit, const TKostStelle& costCentre) {
    const TKostCategoriesMgmt& categories = *unit.GetKostCategoriesMgmt();
    PtString text;
    for (std::int32_t i = 0; i < categories.GetVisibleCount(); ++i) {
        const std::int32_t type = categories.GetTypePerVisibleIndex(i);
        PtString name;
        if (categories.GetKostCategoryName(type, costCentre.GetKostCategory(type), name).Ok())
            AddPart(text, categories.GetTitlePerVisibleIndex(i) + "=" + name);
    }
    return text;
}
