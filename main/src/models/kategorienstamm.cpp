// The categories of cost centres in files, their copies and their alignment with a model. Values of a
// category are the same by name.
#include "costcentres/kostcategories.h"
#include "costcentres/stellenverwaltung.h"
#include "elemente.h"
#include "models/abschnitte.h"
#include "objectdb/readfailure.h"
#include "utilbox/textlist.h"

#include <set>

inline namespace zerna {

using namespace models;

namespace {

constexpr const char* gruppe = "Gruppe"; // a category with its values

struct Auspraegung {
    std::uint32_t nummer = 0;
    PtString name;
};

struct Kategorie {
    // One past the last valid type. An item whose Index sets nothing keeps it and is dropped by
    // LiesKategorien.
    std::uint32_t type = TKostCategoriesMgmt::Types; // none
    PtString titel;
    bool sichtbar = false;
    std::vector<Auspraegung> werte;

    std::int32_t Type() const { return static_cast<std::int32_t>(type); }
    // A snapshot of the unit's category: what is added or renamed afterwards doesn't show in it.
    // `type` must be below Types, as it is used as an index.
    static Kategorie Of(TBasisKostKreis& kreis, std::int32_t type) {
        const TKostCategoriesMgmt& alle = *kreis.GetKostCategoriesMgmt();
        Kategorie kategorie{static_cast<std::uint32_t>(type), alle.GetTitle(type), alle.IsVisible(type), {}};
        for (const Ref<TKostCategory>& wert : alle.GetKostCategories(type)->Werte())
            kategorie.werte.push_back({wert->GetNummer(), wert->GetBezeichnung()});
        return kategorie;
    }
};

const Elemente<Kategorie>& Kategorienelemente() {
    static const Elemente<Auspraegung> wert{Wert("Name", &Auspraegung::name, ImmerText()),
                                            Wert("Nr", &Auspraegung::nummer, Nummer())};
    static const Elemente<Kategorie> alle{
        Wert("Index", &Kategorie::type, ImmerNummer()),
        Wert("Bezeichnung", &Kategorie::titel, Text()),
        Wert("Anzeige", &Kategorie::sichtbar, Wort<bool>({{"1", true}, {"0", false}})),
        Teile<Kategorie>(
            "Kategorie", &Kategorie::werte,
            [](Kategorie& kategorie, std::vector<Auspraegung> werte) { kategorie.werte = std::move(werte); },
            wert),
    };
    return alle;
}

// Values keep their numbers in a unit where nothing has one yet.
Status AddWerte(TBasisKostKreis& kreis, const Kategorie& neue) {
    TKostCategories& eigene = *kreis.GetKostCategoriesMgmt()->GetKostCategories(neue.Type());
    Status added;
    // With values or cost centres already here, numbers from outside could clash with those in
    // use, so values are matched by name alone and their own numbers are ignored. Nameless ones
    // are passed over, and after the first failure nothing more is added.
    if (!eigene.Werte().empty() || !kreis.GetStellenVerwaltung()->Alle().empty()) {
        for (const Auspraegung& wert : neue.werte) {
            Ref<TKostCategory> eigener;
            if (added.Ok() && !wert.name.IsEmpty()) added = eigene.FindOrAdd(eigener.Out(), wert.name);
        }
        return added;
    }
    // Values with no number or a repeated one get new numbers above the highest given, so these
    // can't meet one that comes later in the list. 3, 0, 3 become 3, 4, 5.
    std::uint32_t letzte = 0;
    for (const Auspraegung& wert : neue.werte) letzte = std::max(letzte, wert.nummer);
    // 0 counts as taken from the start, because it stands for a value without a number.
    std::set<std::uint32_t> vergebene{0};
    std::vector<std::pair<std::int32_t, PtString>> werte;
    for (const Auspraegung& wert : neue.werte) {
        const bool isFrei = vergebene.insert(wert.nummer).second;
        werte.emplace_back(isFrei ? wert.nummer : ++letzte, wert.name);
    }
    return werte.empty() ? added : eigene.AddKostCategories(werte);
}

Status Uebernimm(TBasisKostKreis& kreis, const Kategorie& neue) {
    TKostCategoriesMgmt& alle = *kreis.GetKostCategoriesMgmt();
    // Title and visibility are taken only while the category has no values here. This has to be
    // asked before AddWerte, which fills it.
    if (alle.GetKostCategories(neue.Type())->Werte().empty()) {
        alle.SetTitle(neue.Type(), neue.titel);
        alle.SetVisible(neue.Type(), neue.sichtbar);
    }
    return AddWerte(kreis, neue);
}

// --- files

Status SchreibeKategorien(Stammlauf& lauf, QZXMLItem& item) {
    for (std::int32_t type = 0; type < TKostCategoriesMgmt::Types; ++type) {
        const Kategorie kategorie = Kategorie::Of(lauf.kreis, type);
        // A category without values is left out altogether, so its title and visibility don't get
        // into the file either.
        if (!kategorie.werte.empty()) Schreibe(kategorie, Kategorienelemente(), item.AddItem(gruppe), lauf);
    }
    return AnswerFailedReadOf(*lauf.kreis.GetMandantBase());
}

// What cost centres are classified by here must not get another meaning.
Status PruefeTitel(TBasisKostKreis& kreis, const Kategorie& neue) {
    const Kategorie eigene = Kategorie::Of(kreis, neue.Type());
    // There is no conflict where nothing is classified yet, where the file gives no title, or
    // where both titles agree.
    if (eigene.werte.empty() || neue.titel.IsEmpty() || eigene.titel == neue.titel) return Status::Done;
    // Types count from 0, but users see them from 1: type 0 is told as category 1.
    GetMessageQueue().Error() << "Die Kategorie " << neue.type + 1 << " ist hier \"" << eigene.titel
                              << "\" und in der Datei \"" << neue.titel << "\".";
    return Status::Failed;
}

// Works in two passes: every title is checked before the first category is taken over. So all
// conflicts are named in one go, and a single one keeps the unit's categories unchanged.
Status LiesKategorien(Stammlauf& lauf, const QZXMLItem& item) {
    lauf.wovon = "Kategorien";
    std::vector<Kategorie> kategorien;
    Status result = LiesTeile(kategorien, gruppe, Kategorienelemente(), item, lauf);
    // Must come before the loops below, which use the type as an index. Such categories are
    // dropped without failing the import.
    std::erase_if(kategorien, [](const Kategorie& each) { return each.type >= TKostCategoriesMgmt::Types; });
    for (const Kategorie& neue : kategorien) result |= PruefeTitel(lauf.kreis, neue);
    for (const Kategorie& neue : kategorien)
        if (result.Ok()) result = Uebernimm(lauf.kreis, neue);
    return result.Ok() ? lauf.kreis.GetKostCategoriesMgmt()->WriteXmlSettings() : result;
}

// --- models

Status KopiereKategorien(Stammlauf& lauf, TBasisKostKreis& modell) {
    bool istLeer = true;
    for (std::int32_t type = 0; type < TKostCategoriesMgmt::Types; ++type)
        istLeer &= Kategorie::Of(lauf.kreis, type).werte.empty();
    // Only values count for whether the unit is empty; a title that was changed here doesn't stand
    // in the way, and Uebernimm replaces it.
    Status copied = lauf.BereitFuerKopie("der Kategorien", istLeer);
    for (std::int32_t type = 0; type < TKostCategoriesMgmt::Types; ++type)
        if (copied.Ok()) copied = Uebernimm(lauf.kreis, Kategorie::Of(modell, type));
    return copied.Ok() ? lauf.kreis.GetKostCategoriesMgmt()->WriteXmlSettings() : copied;
}

// What cost centres are classified by here and the model's category hasn't.
PtString AndereWerte(const Kategorie& eigene, const Kategorie& vorlage) {
    // Names are compared without the spaces around them. An empty result means that the model
    // knows all values used here.
    PtString andere;
    for (const Auspraegung& wert : eigene.werte)
        if (std::ranges::none_of(
                vorlage.werte, [&](const Auspraegung& each) { return each.name.Trim() == wert.name.Trim(); }))
            AddPart(andere, wert.name, ", ");
    return andere;
}

// Differences go to the log and still answer Done; only a value that can't be created gives a
// failure. Without `korrigiere` nothing is changed.
Status GleicheKategorieAb(Stammlauf& lauf, const Kategorie& vorlage, bool korrigiere) {
    TKostCategoriesMgmt& alle = *lauf.kreis.GetKostCategoriesMgmt();
    const Kategorie eigene = Kategorie::Of(lauf.kreis, vorlage.Type());
    if (eigene.titel != vorlage.titel) {
        GetMessageQueue().Error() << "Die Bezeichnung der Kategorie " << eigene.titel
                                  << " unterscheidet sich von der des Modells: " << vorlage.titel << ".";
        // A new title would give values that the model doesn't know another meaning. Then the
        // whole category is left alone, including the values it lacks, and Done lets the next
        // category have its turn.
        if (const PtString andere = AndereWerte(eigene, vorlage); !andere.IsEmpty()) {
            GetMessageQueue().Error() << "Die Kategorie " << eigene.titel << " bleibt, wie sie ist, denn das "
                                      << "Modell hat nicht alle ihre Ausprägungen: " << andere << ".";
            return Status::Done;
        }
        if (korrigiere) {
            alle.SetTitle(vorlage.Type(), vorlage.titel);
            GetMessageQueue().Warn() << "Das wurde korrigiert.";
        }
    }
    // `eigene` was read before anything was corrected, so this asks whether the unit had values of
    // its own at the start. If it had, its choice of visibility stays.
    if (korrigiere && eigene.werte.empty()) alle.SetVisible(vorlage.Type(), vorlage.sichtbar);
    for (const Auspraegung& wert : vorlage.werte) {
        // Asked of the live category and not of `eigene`, so a value created in an earlier round
        // is found and a name that the model has twice is made once.
        if (wert.name.IsEmpty() || alle.GetKostCategories(vorlage.Type())->FindName(wert.name)) continue;
        GetMessageQueue().Error() << "Die Ausprägung " << wert.name << " der Kategorie " << vorlage.titel
                                  << " existiert nicht im Kostkreis.";
        if (!korrigiere) continue;
        std::uint32_t nummer = 0;
        // Creates the value by its name and hands out the number it has here, which may differ
        // from the model's.
        const Status made = lauf.KategorieOf(vorlage.Type(), wert.name, nummer);
        if (!made.Ok()) return made;
        GetMessageQueue().Error() << "Die Kategorie " << nummer << " wurde angelegt.";
    }
    return Status::Done;
}

// Categories that the model doesn't use are the unit's own business.
Status GleicheKategorienAb(Stammlauf& lauf, TBasisKostKreis& modell, std::uint32_t flags, bool nurPruefen) {
    const LogGroup zusammen;
    // Categories have no flag of their own and follow that of the cost centres. A run that only
    // checks corrects nothing, whatever the flags say.
    const bool korrigiere = !nurPruefen && flags & Abgleich::Stellen;
    Status result = lauf.BereitFuerAbgleich("der Kategorien", nurPruefen);
    for (std::int32_t type = 0; type < TKostCategoriesMgmt::Types; ++type) {
        const Kategorie vorlage = Kategorie::Of(modell, type);
        // After a failure the remaining categories are passed over, and the failure is what the
        // caller gets.
        if (result.Ok() && !vorlage.werte.empty()) result = GleicheKategorieAb(lauf, vorlage, korrigiere);
    }
    return result.Ok() && korrigiere ? lauf.kreis.GetKostCategoriesMgmt()->WriteXmlSettings() : result;
}

} // namespace

// The only way to the functions above from outside. FuerAlle takes this section first, so the
// values exist before the cost centres that are classified by them are handled.
const Abschnitt models::kategorienstamm{"Kategorienstamm",  "Kategorien",   StammKategorien,
                                        SchreibeKategorien, LiesKategorien, KopiereKategorien,
                                        GleicheKategorienAb};

} // namespace zerna
