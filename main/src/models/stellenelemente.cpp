/*
 * Describes how a cost centre or an area is written to an item, read back and compared with a
 * model. Each element pairs a writer with a reader, and Stellenelemente() joins them into the one
 * list that serves files and alignment alike. Some elements apply only to automatic areas or only
 * to areas that name their members, which is asked of the object itself, so its kind must be set
 * before the rest is read. Members may not exist yet at that time, so MerkeMitglieder puts them
 * off until the run calls Nachholen.
 */
#include "stellenelemente.h"

#include "costcentres/kostcategories.h"
#include "costcentres/kostenstellen.h"

inline namespace zerna {

using namespace models;

namespace {

using T = TKostStelle;

constexpr std::int32_t mehrfachauswahl = 3; // of the ways in which an automatic area selects

// --- what every cost centre has

struct Abrechnungsstand {
    bool abgerechnet = false;
    PtDate ab{0}; // empty for one that always was

    static Abrechnungsstand Of(const T& stelle) {
        Abrechnungsstand stand;
        stand.abgerechnet = stelle.GetAbgerechnet(stand.ab);
        // Without the settlement flag the date is dropped, so that two cost centres that aren't
        // settled compare as equal whatever date the getter filled in.
        return stand.abgerechnet ? stand : Abrechnungsstand();
    }
    bool operator==(const Abrechnungsstand&) const = default;
};

// Three states share one text: not settled gives no text at all, settled with a date gives the
// month, and settled without one gives "kein Sperrdatum". Reading also takes "0" for not settled;
// anything else must be a month or it is unreadable.
Wertform<Abrechnungsstand> AbgerechnetAb() {
    static constexpr const char* ohneDatum = "kein Sperrdatum";
    return {[](const Abrechnungsstand& stand) -> std::optional<PtString> {
                if (!stand.abgerechnet) return std::nullopt;
                return Monat().schreibe(stand.ab).value_or(ohneDatum);
            },
            [](const PtString& text) -> std::optional<Abrechnungsstand> {
                if (text.Trim() == "0") return Abrechnungsstand();
                if (text.Trim() == ohneDatum) return Abrechnungsstand{true};
                const std::optional<PtDate> ab = Monat().lies(text);
                return ab ? std::optional(Abrechnungsstand{true, *ab}) : std::nullopt;
            }};
}

// A model's single character, such as "-", is no comment.
Element<T> Kommentar() {
    Element<T> notiz = Wert<T>("Notiz", KommentarOf, &T::SetKommentar, Text(), Stellennotiz);
    // Replaces the plain comparison: a model note of no or one character matches every cost
    // centre, so a model without a note never asks for one to be removed. Longer notes must be the
    // same text.
    notiz.gleich = [](const T& stelle, const T& modell) {
        const PtString text = KommentarOf(modell);
        return text.Length() <= 1 || text == KommentarOf(stelle);
    };
    return notiz;
}

PtString KategorieName(std::int32_t type) {
    // Types count from 0, names in files from 1: type 0 stands as "Kategorie1".
    return "Kategorie" + PtString(type + 1);
}

Elemente<T> Kategorien() {
    Elemente<T> alle;
    // The file carries the name of a category value, not its number, because numbers belong to a
    // single unit. The lambdas take type by copy, since they run long after this loop has ended.
    for (std::int32_t type = 0; type < T::Kategorien; ++type)
        alle.push_back({[=](const T& stelle, QZXMLItem& item, Stammlauf& lauf) {
                            PtString wert;
                            (void)lauf.kreis.GetKostCategoriesMgmt()->GetKostCategoryName(
                                type, stelle.GetKostCategory(type), wert);
                            if (!wert.IsEmpty()) item.AddItem(KategorieName(type), wert);
                        },
                        [=](T& stelle, const QZXMLItem& item, Stammlauf& lauf) {
                            const PtString wert = item.Get(KategorieName(type)).Trim();
                            // Stays 0 if the item names no value, which clears the category. A
                            // name goes through KategorieOf, which asks the unit with FindOrAdd
                            // and so isn't limited to values that are already there.
                            std::uint32_t nummer = 0;
                            const Status found =
                                wert.IsEmpty() ? Status() : lauf.KategorieOf(type, wert, nummer);
                            (void)stelle.SetKostCategory(type, nummer);
                            return found;
                        }});
    return alle;
}

// The kinds of values that the forecasts of a cost centre are preset to.
Elemente<T> Prognosen() {
    constexpr std::uint32_t keine = 0xFFFF;
    Wertform<std::uint32_t> wertart = Nummer();
    // 0xFFFF marks a forecast without a kind of value and is written as no text.
    wertart.schreibe = [](const std::uint32_t& art) {
        return art == keine ? std::nullopt : std::optional(PtString(art));
    };
    // The former reader is captured before it is replaced, or the new one would call itself. It
    // also keeps the marker out of files: 65534 is accepted, 65535 is unreadable.
    wertart.lies = [lies = wertart.lies](const PtString& text) {
        const std::optional<std::uint32_t> art = lies(text);
        return art && *art < keine ? art : std::nullopt;
    };
    Elemente<T> alle;
    for (std::int32_t i = 0; i < 4; ++i)
        alle.push_back(Wert<T>(
            "Prognose" + PtString(i + 1),
            [i](const T& stelle) -> std::uint32_t { return stelle.GetKostenstelle()->m_wKStPrognose[i]; },
            [i](T& stelle, std::uint32_t art) {
                stelle.SetDefaultPrognose(static_cast<std::int32_t>(art), i);
            },
            wertart));
    return alle;
}

// --- areas

// Whom an automatic area selects by settlement. All of them is what it does without a word.
Wertform<std::int32_t> Traegerfunktion() {
    // Several words share a number, so reading is wider than writing: "Nicht abgerechnete KSt/KTr"
    // and "Alle nicht abg. Kostenträger" both give 2.
    Wertform<std::int32_t> form = Wort<std::int32_t>({{"Nicht abgerechnete KSt/KTr", 2},
                                                      {"Abgerechnete KSt/KTr", 3},
                                                      {"Nicht abgerechnete KSt/KTr ab Datum", 6},
                                                      {"Abgerechnete KSt/KTr ab Datum", 7},
                                                      {"Alle nicht abg. Kostenträger", 2},
                                                      {"Alle abg. Kostenträger", 3},
                                                      {"Alle zugeordneten KSt/KTr", 1},
                                                      {"Alle Kostenträger", 1}});
    form.schreibe = [schreibe = form.schreibe](const std::int32_t& funktion) {
        return funktion == 1 ? std::nullopt : schreibe(funktion);
    };
    return form;
}

Element<T> Intervalle() {
    static constexpr const char *name = "Intervalle", *teil = "Intervall";
    // Both ends are required, so an interval without "Von" or "Bis" is an error and not an open
    // range.
    static const Elemente<T::Intervall> grenzen{Wert("Von", &T::Intervall::von, Noetig(ImmerNummer())),
                                                Wert("Bis", &T::Intervall::bis, Noetig(ImmerNummer()))};
    return {[](const T& bereich, QZXMLItem& item, Stammlauf& lauf) {
                if (bereich.GetIntervall())
                    SchreibeTeile(bereich.GetIntervallList(), teil, grenzen, item.AddItem(name), lauf);
            },
            [](T& bereich, const QZXMLItem& item, Stammlauf& lauf) {
                const QZXMLItem* const intervalle = item.SearchSubItem(name);
                // A missing group leaves the area as it is. A group that is there turns the
                // selection by intervals on, even if it holds no interval.
                if (!intervalle) return Status();
                std::vector<T::Intervall> gelesene;
                const Status read = LiesTeile(gelesene, {}, grenzen, *intervalle, lauf);
                bereich.SetIntervall(true);
                bereich.SetIntervalle(std::move(gelesene));
                return read;
            }};
}

// Intervals count beside every other way to select, which the setter doesn't know.
void SetzeAuswahlart(T& bereich, std::uint32_t art) {
    // The flag is saved before the setter and put back after it, so intervals that were switched
    // on by Intervalle() stay on when the index is set.
    const bool mitIntervallen = bereich.GetIntervall();
    bereich.SetBereichAutoFilterIndex(static_cast<std::int32_t>(art));
    bereich.SetIntervall(mitIntervallen);
}

Element<T> Mehrfachselektion() {
    static constexpr const char *name = "Mehrfachselektion", *person = "Verantwortlich";
    return {[](const T& bereich, QZXMLItem& item, Stammlauf& lauf) {
                // Written only for areas that select in this way; for the others the group is left
                // out, and reading then changes nothing.
                if (bereich.GetBereichAutoFilterIndex() != mehrfachauswahl) return;
                T::Mehrfachauswahl auswahl;
                (void)bereich.GetAutoRangeMultipleSelection(auswahl);
                QZXMLItem& selektion = item.AddItem(name);
                selektion.AddItem(person, auswahl.verantwortlicher ? "true" : "false");
                for (std::int32_t type = 0; type < T::Kategorien; ++type)
                    selektion.AddItem(
                        KategorieName(type),
                        Auswahlnamen(*lauf.kreis.GetKostCategoriesMgmt()->GetKostCategories(type),
                                     auswahl.kategorien[type]));
            },
            [](T& bereich, const QZXMLItem& item, Stammlauf& lauf) {
                const QZXMLItem* const selektion = item.SearchSubItem(name);
                if (!selektion) return Status();
                T::Mehrfachauswahl auswahl;
                // Just the word "true" switches this on; a missing item or any other text counts
                // as false.
                auswahl.verantwortlicher = selektion->Get(person).Trim() == "true";
                Status read;
                // The status is collected over all types, so one bad name doesn't keep the later
                // categories from being looked at.
                for (std::int32_t type = 0; type < T::Kategorien; ++type)
                    read |= lauf.kreis.GetKostCategoriesMgmt()->GetKostCategories(type)->NummernOf(
                        selektion->Get(KategorieName(type)), auswahl.kategorien[type], true);
                bereich.SetAutoRangeMultipleSelection(auswahl);
                return read;
            }};
}

Element<T> UnterKostenstellen() {
    static constexpr const char* name = "UnterKostenstelle";
    return {[](const T& bereich, QZXMLItem& item, Stammlauf& lauf) {
                for (const Ref<T>& mitglied : bereich.GetKStChilds(lauf.kreis))
                    item.AddItem(name, mitglied->GetNummer());
            },
            [](T& bereich, const QZXMLItem& item, Stammlauf& lauf) {
                std::vector<std::uint32_t> nummern;
                Status read;
                // Members stand directly among the other settings of the area, not in a group of
                // their own, so items with other names are passed over here. An unreadable number
                // is reported and the loop goes on, so that one import names all of them.
                for (const auto& mitglied : item.Items()) {
                    if (mitglied->Name() != name || mitglied->Text().IsEmpty()) continue;
                    const std::optional<std::uint32_t> nummer = Nummer().lies(mitglied->Text());
                    if (nummer)
                        nummern.push_back(*nummer);
                    else
                        read |= lauf.Unlesbar(name, mitglied->Text());
                }
                // Only numbers are kept for now, because a member may stand further down in the
                // same file.
                MerkeMitglieder(lauf, bereich.GetNummer(), std::move(nummern));
                return read;
            }};
}

bool IsAutomatisch(const T& stelle) {
    return stelle.IsAutomatisch();
}
bool NenntMitglieder(const T& stelle) {
    // An automatic area finds its members by its own conditions, so a list of them in the file
    // would be a second, competing source.
    return stelle.IsBereich() && !stelle.IsAutomatisch();
}

} // namespace

PtString models::KommentarOf(const TKostStelle& stelle) {
    PtString text;
    (void)stelle.GetKommentar(text);
    return text;
}

PtString models::Auswahlnamen(const TKostCategories& werte, const PtString& nummern) {
    const PtString namen = werte.NamenOf(nummern);
    return namen.IsEmpty() ? nummern : namen;
}

const Elemente<TKostStelle>& models::Stellenelemente() {
    // Built once and shared by all runs, so the elements must keep no state of a run; that comes
    // in with the Stammlauf. The Wenn conditions look at the object in hand. Group numbers such as
    // Stellenname link an element to its message in an alignment.
    static const Elemente<T> alle = Zusammen<T>({
        {Hauptname<T>(Stellenname),
         Wert<T>(
             "Verantwortlicher", &T::GetVerantwortlicher,
             [](T& stelle, const PtString& person) { stelle.SetVerantwortlicher(person, 1); }, Text(),
             Verantwortlicher),
         Kurzname<T>(Stellenkurzname)},
        Wenn<T>(
            IsAutomatisch,
            {Wert<T>("Typ", &T::GetTraegerFkt, &T::SetTraegerFkt, Traegerfunktion()), Intervalle(),
             Wert<T>("BereichAutoFilterIndex", &T::GetBereichAutoFilterIndex, SetzeAuswahlart, ImmerNummer()),
             Mehrfachselektion()}),
        Wenn<T>(NenntMitglieder, {UnterKostenstellen()}),
        {Wert<T>("Leitkostenstelle", &T::GetLeitKst, &T::SetLeitKst, Nummer(), Leitkostenstelle),
         Wert<T>("Vortrag", &T::IsVortrag, &T::SetVortrag, Schalter(), Vortrag),
         Wert<T>(
             "Abgerechnet", Abrechnungsstand::Of,
             [](T& stelle, const Abrechnungsstand& stand) {
                 stelle.SetAbgerechnet(stand.abgerechnet, stand.ab);
             },
             AbgerechnetAb(), Abgerechnet),
         Wert<T>("Startdatum", &T::GetStartDate, &T::SetStartDate, Tag(), Startdatum)},
        Kategorien(),
        {Kommentar(),
         Fremdsprachen<T, Kostenstelle>({{"Name", &Kostenstelle::m_mapPropFremdspracheBez},
                                         {"Kurzbezeichnung", &Kostenstelle::m_mapPropFremdspracheKurzBez}},
                                        &T::GetKostenstelle)},
        Prognosen(),
    });
    return alle;
}

void models::MerkeMitglieder(Stammlauf& lauf, std::uint32_t bereich, std::vector<std::uint32_t> nummern,
                             std::map<std::uint32_t, PtString> namen) {
    if (nummern.empty()) return;
    // The step runs after this call has returned, so it owns its lists, while the unit is held by
    // reference and must outlive the queue. It is mutable because the lookup by [] in namen adds
    // an empty name for an unknown number.
    lauf.Danach(bereich, [&kreis = lauf.kreis, bereich, nummern = std::move(nummern),
                          namen = std::move(namen)]() mutable {
        Ref<TKostStelle> stelle;
        // The area is fetched again by its number, since the object that was being filled when
        // this was queued may be gone.
        if (const Status found = kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(bereich));
            !found.Ok())
            return found;
        // Tells one member that could not be assigned and why. With a known name it reads "200,
        // Lager", otherwise just "200". A member that contains the area itself is refused, as the
        // two would hold each other.
        const auto melde = [&](std::uint32_t nummer, Status warum) {
            PtString mitglied = nummer;
            if (const PtString& name = namen[nummer]; !name.IsEmpty()) mitglied += ", " + name;
            GetMessageQueue().Error() << "Für den Bereich " << bereich << ", " << stelle->GetBezeichnung(-1)
                                      << " wurde das untergeordnete Element " << mitglied
                                      << (warum == TKostStellen::EnthaeltBereich
                                              ? " nicht zugeordnet, weil es den Bereich selbst enthält."
                                              : " nicht gefunden.")
                                      << " Bitte prüfen und ggf. manuell zuordnen.";
        };
        return TKostStellen(kreis, TKostStellen::AlleArten, PtDate(0)).AddMitglieder(*stelle, nummern, melde);
    });
}

} // namespace zerna
