// The cost centres and areas of a unit in files, their copies and their alignment with a model.
#include "costcentres/kostcategories.h"
#include "costcentres/kostenstellen.h"
#include "costcentres/stellenverwaltung.h"
#include "models/abschnitte.h"
#include "objectdb/readfailure.h"
#include "project/basiskostkreis.h"
#include "stellenelemente.h"

#include <iterator>
#include <set>

inline namespace zerna {

using namespace models;

namespace {

// Links the item name to the two flags of a kind, for writing and for reading. SchreibeStellen
// relies on finding a row for every cost centre, so a new kind needs its own row here.
constexpr struct {
    const char* item;
    bool bereich;
    bool automatisch;
} arten[] = {{"Kostenstelle", false, false}, {"Bereich", true, false}, {"AutoBereich", true, true}};

// A responsible person may see his cost centres, so only who sees all of them says who that is.
Status SiehtAlle(const Stammlauf& lauf) {
    if (!Sichtbeschraenkung(*lauf.kreis.GetMandantBase())) return Status::Done;
    GetMessageQueue().Error()
        << "Der Kostenstellenstamm enthält alle Kostenstellen, und Sie dürfen nicht alle sehen.";
    return Status::Failed;
}

// --- files

Status SchreibeStellen(Stammlauf& lauf, QZXMLItem& item) {
    if (const Status sees = SiehtAlle(lauf); !sees.Ok()) return sees;
    // Walks over a copy of the list, so the loop doesn't depend on the list staying unchanged
    // while elements are written.
    for (const Ref<TKostStelle>& stelle : std::vector(lauf.kreis.GetStellenVerwaltung()->Alle())) {
        const auto* const art = std::ranges::find_if(arten, [&](const auto& each) {
            return each.bereich == stelle->IsBereich() && each.automatisch == stelle->IsAutomatisch();
        });
        QZXMLItem& ding = item.AddItem(art->item);
        // The number is written apart from Stellenelemente(), because on reading it is needed
        // before there is an object to fill.
        ding.AddItem("Nr", stelle->GetNummer());
        Schreibe(*stelle, Stellenelemente(), ding, lauf);
    }
    // Getters such as KommentarOf drop the status of their read, so whether one failed is asked
    // once at the end.
    return AnswerFailedReadOf(*lauf.kreis.GetMandantBase());
}

Status LiesStelle(Stammlauf& lauf, const QZXMLItem& item) {
    // Until the number is known, messages name the item by its kind and name; afterwards they use
    // the number.
    lauf.wovon = item.Name() + " \"" + item.Get("Name") + "\"";
    const auto* const art =
        std::ranges::find_if(arten, [&](const auto& each) { return item.Name() == each.item; });
    if (art == std::end(arten)) return lauf.Unlesbar("Kostenstelle", item.Name());
    std::optional<std::uint32_t> nummer;
    if (const Status read = LiesWert(nummer, "Nr", Noetig(ImmerNummer()), item, lauf); !read.Ok())
        return read;
    // The upper limit keeps cost centres out of the numbers behind it, which belong to totals.
    if (*nummer < 1 || *nummer > std::uint32_t{TKostStellenVerwaltung::LetzteNummer})
        return lauf.Unlesbar("Nr", *nummer);

    lauf.wovon = "Kostenstelle " + PtString(*nummer);
    TKostStellenVerwaltung& stellen = *lauf.kreis.GetStellenVerwaltung();
    // The kind is set before Lies, because the conditional elements ask the object whether it is
    // an automatic area or one that names members. For an automatic one true becomes function 1,
    // the one that Traegerfunktion leaves unwritten.
    const Status created = stellen.CreateKostStelle(*nummer, [&](TKostStelle& neue) {
        neue.SetBereich(art->bereich);
        neue.SetTraegerFkt(art->automatisch);
        return Lies(neue, Stellenelemente(), item, lauf);
    });
    // If the number is still free, something else went wrong and the failure goes back to the
    // caller. If it is taken, the item counts as a duplicate: a second "100" is reported and left
    // out, and the import goes on.
    if (created.Ok() || stellen.IsFreeNr(static_cast<std::int32_t>(*nummer))) return created;
    GetMessageQueue().Error() << "Die Kostenstelle: " << *nummer
                              << " konnte nicht importiert werden. Überprüfen Sie, ob diese Kostenstelle "
                                 "eventuell mehrfach vorhanden ist.";
    return Status::Done;
}

Status LiesStellen(Stammlauf& lauf, const QZXMLItem& item) {
    Status result = SiehtAlle(lauf);
    if (!result.Ok()) return result;
    for (const auto& stelle : item.Items()) {
        const Status read = LiesStelle(lauf, *stelle);
        if (!read.Ok())
            GetMessageQueue().Error() << "Beim Import von Kostenstelle: " << stelle->Get("Nr")
                                      << " ist ein Fehler aufgetreten. Bitte prüfen Sie die Importdatei.";
        // Failures are collected instead of ending the loop, so one import reports all faulty
        // items.
        result |= read;
    }
    // Members are assigned only when every item was read, since any of them may be a member of an
    // area.
    return result.Ok() ? lauf.Nachholen() : result;
}

// --- copies

// Values of categories may have other numbers in the model: they are the same by name.
class Vorlagen {
public:
    Vorlagen(Stammlauf& lauf, TBasisKostKreis& modell)
        : m_lauf(lauf)
        , m_modell(modell) {}

    // With all that is no user's right.
    Status Kopiere(const TKostStelle& vorlage) {
        return m_lauf.kreis.GetStellenVerwaltung()->CreateKostStelle(
            vorlage.GetNummer(), [&](TKostStelle& neue) {
                Kostenstelle& record = *neue.GetKostenstelle();
                // The whole record is copied first, and then what must not come along is cleared.
                // The members in particular would be records of the model; UebernimmMitglieder
                // queues them by number instead, to be found in this unit.
                CopyFields(*vorlage.GetKostenstelle(), record);
                record.m_setAllowedUser.clear();
                record.m_ulUmlageZeile = 0;
                record.m_setChildKST.Clear();
                UebernimmMitglieder(vorlage);
                Status copied;
                // The copied numbers are still those of the model and are replaced in place by
                // those of this unit.
                for (std::int32_t type = 0; type < TKostStelle::Kategorien; ++type)
                    copied |= Uebersetze(type, record.m_ulKostCategory[type]);
                return copied.Ok() ? UebersetzeAuswahl(neue) : copied;
            });
    }

    // The title of a category that an automatic area selects by and that the unit has for something else.
    PtString FremdeAuswahl(const TKostStelle& vorlage) const {
        TKostStelle::Mehrfachauswahl auswahl;
        // Empty text means that nothing stands in the way. Only categories with a condition are
        // looked at, and the first that clashes is named.
        if (!vorlage.IsAutomatisch() || !vorlage.GetAutoRangeMultipleSelection(auswahl).Ok()) return {};
        for (std::int32_t type = 0; type < TKostStelle::Kategorien; ++type)
            if (!auswahl.kategorien[type].IsEmpty() && IsAndere(type))
                return m_modell.GetKostCategoriesMgmt()->GetTitle(type);
        return {};
    }

private:
    // The unit has a category of its own there.
    bool IsAndere(std::int32_t type) const {
        // A category without values isn't the unit's own yet, whatever its title. One with values
        // is another if the titles differ: values under "Region" here and the title "Sparte" in
        // the model must not be mixed.
        return !Werte(m_lauf.kreis, type).Werte().empty() &&
               m_lauf.kreis.GetKostCategoriesMgmt()->GetTitle(type) !=
                   m_modell.GetKostCategoriesMgmt()->GetTitle(type);
    }

    void UebernimmMitglieder(const TKostStelle& vorlage) {
        std::map<std::uint32_t, PtString> namen;
        std::vector<std::uint32_t> nummern;
        // The names are taken from the model now, because a member that is missing in this unit
        // has no name there to be reported by.
        for (const Ref<Kostenstelle>& mitglied : vorlage.GetKostenstelle()->m_setChildKST) {
            nummern.push_back(mitglied->m_ulNummer);
            namen[mitglied->m_ulNummer] = mitglied->m_strBezeichnung;
        }
        MerkeMitglieder(m_lauf, vorlage.GetNummer(), std::move(nummern), std::move(namen));
    }

    // 0 for a value that is gone, or that says something else here.
    Status Uebersetze(std::int32_t type, std::uint32_t& nummer) {
        // nummer goes in as the model's and comes out as the unit's: if 7 is "Nord" in the model
        // and "Nord" is 3 here, 7 becomes 3. With an empty name it stays at 0, which is no error.
        PtString name;
        if (nummer && !IsAndere(type))
            (void)m_modell.GetKostCategoriesMgmt()->GetKostCategoryName(type, nummer, name);
        nummer = 0;
        return name.IsEmpty() ? Status() : m_lauf.KategorieOf(type, name, nummer);
    }

    Status UebersetzeAuswahl(TKostStelle& neue) {
        TKostStelle::Mehrfachauswahl auswahl;
        // The selection was copied with the record and still holds the model's numbers. They are
        // turned into names by the model's values and then into numbers by this unit's, each
        // result replacing its own source.
        Status result = neue.GetAutoRangeMultipleSelection(auswahl);
        for (std::int32_t type = 0; type < TKostStelle::Kategorien; ++type)
            result |= Werte(m_lauf.kreis, type)
                          .NummernOf(Auswahlnamen(Werte(m_modell, type), auswahl.kategorien[type]),
                                     auswahl.kategorien[type], true);
        // Written back only when every category was translated, so no mixture of both units'
        // numbers is stored.
        if (result.Ok()) neue.SetAutoRangeMultipleSelection(auswahl);
        return result;
    }

    static TKostCategories& Werte(TBasisKostKreis& kreis, std::int32_t type) {
        return *kreis.GetKostCategoriesMgmt()->GetKostCategories(type);
    }

    Stammlauf& m_lauf;
    TBasisKostKreis& m_modell;
};

Status KopiereStellen(Stammlauf& lauf, TBasisKostKreis& modell) {
    Status copied =
        lauf.BereitFuerKopie("der Kostenstellen", lauf.kreis.GetStellenVerwaltung()->Alle().empty());
    if (copied.Ok()) copied = SiehtAlle(lauf);
    Vorlagen vorlagen(lauf, modell);
    // After a failure the remaining templates are skipped, and the queued members are not assigned
    // either.
    for (const Ref<TKostStelle>& vorlage : std::vector(modell.GetStellenVerwaltung()->Alle()))
        if (copied.Ok()) copied = vorlagen.Kopiere(*vorlage);
    return copied.Ok() ? lauf.Nachholen() : copied;
}

// --- alignment

const char* ArtOf(const TKostStelle& stelle) {
    return stelle.IsBereich() ? "Bereich " : "Kostenstelle ";
}

// "100 Lager"
PtString NameOf(const TKostStelle& stelle) {
    return PtString(stelle.GetNummer()) + " " + stelle.GetBezeichnung(-1);
}

// A difference whose text tells both values, ...
using Textwert = PtString (*)(const TKostStelle&);
// With mitName the value follows the number and name: "Die Notiz von Kostenstelle 100 Lager: alt
// unterscheidet sich von der des Modells: neu." Without it only the number precedes, as the value
// is itself a name. The texts are kept as pointers in static lists, so they must be literals.
Unterschied<TKostStelle> ImText(std::int32_t gruppe, std::uint32_t flag, const char* was, const char* vom,
                                Textwert wert, bool mitName) {
    return {gruppe, flag, [=](const TKostStelle& stelle, const TKostStelle& modell) {
                return was + PtString(" von ") + ArtOf(stelle) +
                       (mitName ? NameOf(stelle) + ": " : PtString(stelle.GetNummer()) + " ") + wert(stelle) +
                       " unterscheidet sich von " + vom + " des Modells: " + wert(modell) + ".";
            }};
}
// ... or only what differs.
Unterschied<TKostStelle> ImStand(std::int32_t gruppe, const char* was, const char* vom) {
    // Says "Kostenstelle" outright, so it fits only differences that areas don't have.
    return {gruppe, Abgleich::Stellenwerte, [=](const TKostStelle& stelle, const TKostStelle&) {
                return was + PtString(" von Kostenstelle ") + NameOf(stelle) + " unterscheidet sich von " +
                       vom + " des Modells.";
            }};
}

const std::vector<Unterschied<TKostStelle>>& Unterschiede(const TKostStelle& stelle) {
    using T = TKostStelle;
    // These lambdas capture nothing, which lets them convert to the plain function pointer
    // Textwert.
    constexpr auto name = [](const T& von) { return von.GetBezeichnung(-1); };
    constexpr auto person = [](const T& von) { return von.GetVerantwortlicher(); };
    static const std::vector<Unterschied<T>> vonAllen{
        ImText(Stellenname, Abgleich::Stellennamen, "Die Bezeichnung", "der", name, false),
        ImText(Stellenkurzname, Abgleich::Stellennamen, "Die Kurzbezeichnung", "der", KurzBezOf<T>, false),
        ImText(Verantwortlicher, Abgleich::Stellenwerte, "Der Verantwortliche", "dem", person, true),
        ImText(Stellennotiz, Abgleich::Stellenwerte, "Die Notiz", "der", KommentarOf, true),
    };
    static const std::vector<Unterschied<T>> vonEinfachen = [] {
        // Starts from the common list, so a difference added to vonAllen is told for areas and for
        // single cost centres.
        std::vector<Unterschied<T>> alle = vonAllen;
        alle.push_back(ImStand(Abgerechnet, "Das Abgerechnet-Kennzeichen", "dem"));
        alle.push_back(ImStand(Startdatum, "Das Startdatum", "dem"));
        alle.push_back(ImStand(Vortrag, "Das Vortragskennzeichen", "dem"));
        alle.push_back(ImStand(Leitkostenstelle, "Die Leitkostenstelle", "der"));
        return alle;
    }();
    return stelle.IsBereich() ? vonAllen : vonEinfachen;
}

Status GleicheStelleAb(TKostStelle& stelle, const TKostStelle& modell, std::uint32_t flags) {
    // Only the same kind can be aligned. Otherwise the conflict is reported, nothing is changed,
    // and Done lets the run go on with the next number.
    if (stelle.IsBereich() == modell.IsBereich())
        return GleicheAb(stelle, modell, Stellenelemente(), Unterschiede(stelle), flags);
    const auto art = [](const TKostStelle& von) {
        return von.IsBereich() ? "ein Bereich" : "eine Kostenstelle";
    };
    GetMessageQueue().Error() << "Die Kostenstelle " << NameOf(stelle) << " ist im Kostkreis " << art(stelle)
                              << " und im Modell " << art(modell) << ".";
    return Status::Done;
}

// Areas that hold a cost centre twice, since there are these new ones.
void NenneKonflikte(TBasisKostKreis& kreis, const std::set<std::uint32_t>& neue) {
    TKostStellen alle(kreis, TKostStellen::AlleArten, PtDate(0));
    if (neue.empty() || !alle.Filter(TKostStellen::AlleArten).Ok()) return;
    std::set<std::uint32_t> bereiche;
    // An overlap counts if the cost centre or one of its two areas is new. If the new 300 lies in
    // 900 and then in 950, 950 is named; the set names an area once, however many overlaps it has.
    for (const TKostStellen::Doppelt& doppelt : alle.ValidateBereiche())
        if (neue.contains(doppelt.nummer) || neue.contains(doppelt.ersterBereich) ||
            neue.contains(doppelt.zweiterBereich))
            bereiche.insert(doppelt.zweiterBereich);
    for (const std::uint32_t nummer : bereiche) {
        Ref<TKostStelle> bereich;
        if (kreis.GetStelle(bereich.Out(), static_cast<std::int32_t>(nummer)).Ok())
            GetMessageQueue().Error() << "Für den Bereich " << nummer << ", " << bereich->GetBezeichnung(-1)
                                      << " ist ein Bereichskonflikt aufgetreten. Bitte prüfen.";
    }
}

Status GleicheStellenAb(Stammlauf& lauf, TBasisKostKreis& modell, std::uint32_t flags, bool nurPruefen) {
    // Without flags the checks below still report differences, but no missing cost centre or area
    // gets created.
    if (nurPruefen) flags = 0;
    const LogGroup zusammen;
    Status result = lauf.BereitFuerAbgleich("des Kostenstellenstammes", nurPruefen);
    if (result.Ok()) result = SiehtAlle(lauf);
    Vorlagen vorlagen(lauf, modell);
    std::set<std::uint32_t> neue;
    for (const Ref<TKostStelle>& vorlage : std::vector(modell.GetStellenVerwaltung()->Alle())) {
        // Catches a failed check before the loop as well as a failure in the previous pass, which
        // reaches this point by continue. Members queued so far are then not assigned.
        if (!result.Ok()) return result;
        const std::uint32_t nummer = vorlage->GetNummer();
        Ref<TKostStelle> stelle;
        if (lauf.kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(nummer)).Ok()) {
            result = GleicheStelleAb(*stelle, *vorlage, flags);
            continue;
        }
        const PtString wer = (vorlage->IsBereich() ? "Der " : "Die ") + PtString(ArtOf(*vorlage));
        GetMessageQueue().Error() << wer << NameOf(*vorlage) << " existiert nicht im Kostkreis.";
        // What is missing is reported in any case; areas and cost centres each have their own flag
        // for being created.
        if (!(flags & (vorlage->IsBereich() ? Abgleich::FehlendeBereiche : Abgleich::FehlendeStellen)))
            continue;
        // Without that category the new area would lose a condition and select something else, so
        // it is left out, which is no failure of the run.
        if (const PtString kategorie = vorlagen.FremdeAuswahl(*vorlage); !kategorie.IsEmpty()) {
            GetMessageQueue().Error() << wer << nummer << " wurde nicht angelegt, denn die Kategorie "
                                      << kategorie << ", nach der er wählt, gibt es hier nicht.";
            continue;
        }
        result = vorlagen.Kopiere(*vorlage);
        if (!result.Ok()) continue;
        neue.insert(nummer);
        GetMessageQueue().Error() << wer << nummer << " wurde angelegt.";
    }
    // Conflicts can be seen only after the new areas have been given their members, so this order
    // matters.
    if (result.Ok()) result = lauf.Nachholen();
    if (result.Ok()) NenneKonflikte(lauf.kreis, neue);
    return result;
}

} // namespace

// The functions are matched by position: write, read, copy, align.
const Abschnitt models::stellenstamm{"Kostenstellenstamm", "Kostenstellen", StammKostenstellen,
                                     SchreibeStellen,      LiesStellen,     KopiereStellen,
                                     GleicheStellenAb};

} // namespace zerna
