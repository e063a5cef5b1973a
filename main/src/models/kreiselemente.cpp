/*
 * Holds the table of a unit's settings and the functions that read, copy and reset by it. Each
 * entry of the table bundles how one setting is written to an XML item, read from it, compared
 * between two units and taken over from one into the other, with the group it belongs to.
 * LiesEinstellungen and KopiereEinstellungen walk the table in its order and touch only the groups
 * they are given. That lets a caller bring in first what stands alone, and settings that name a
 * row or a cost centre once those are there.
 */
#include "kreiselemente.h"

#include "costcentres/kostenstelle.h"
#include "models/modellsuche.h"
#include "rows/kostzeile.h"

#include <array>

inline namespace zerna {

using namespace models;

namespace {

using T = TBasisKostKreis;

using Setzer = Status (T::*)(bool);

Element<T> Schalterelement(const char* name, bool (T::*hat)() const, Setzer setze,
                           Wertform<bool> form = EinsNull()) {
    // The lambda drops the Status of the setter, so a unit that refuses a switch does not make the
    // reading fail.
    return Wert<T>(
        name, hat, [setze](T& kreis, bool an) { (void)(kreis.*setze)(an); }, std::move(form), Zusatz);
}
// Older files don't have it for all units that do.
Element<T> NurAn(const char* name, bool (T::*hat)() const, Setzer setze, const Wertform<bool>& form) {
    // Only `lies` is replaced, so copying from a model can still switch off. The lambda captures
    // by value because the element outlives the reference `form`.
    Element<T> element = Schalterelement(name, hat, setze, form);
    element.lies = [=](T& kreis, const QZXMLItem& item, Stammlauf& lauf) {
        std::optional<bool> an;
        const Status read = LiesWert(an, name, form, item, lauf);
        // A missing value and an explicit off both leave the unit as it is: one that has
        // IsTraegerRng set keeps it when the file says "KSt/KTr".
        if (an.value_or(false)) (void)(kreis.*setze)(true);
        return read;
    };
    return element;
}

Element<T> Zeilenformat(const char* name, std::int32_t (T::*hole)() const, void (T::*setze)(std::int32_t)) {
    return Wert<T>(name, hole, setze,
                   Wort<std::int32_t>({{"normal", 0}, {"kursiv", 1}, {"fett", 2}, {"Abstand", 3}}),
                   Einstellung);
}

// The variable plan of a unit may follow the activity that a row shows.
Element<T> Plankosten() {
    // Static, so that the writing lambda can use the names without capturing them.
    static constexpr const char *modusItem = "PlnKostRgType", *zeilenItem = "BeschGrdKoA";
    const auto setze = [](T& kreis, std::int32_t modus, std::uint32_t zeile) {
        Ref<TKostZeile> bezug;
        // Row 0 stands for no row and needs no lookup. For another number the unit must have the
        // row, or else neither mode nor row changes.
        if (zeile == 0 || kreis.GetZeile(bezug.Out(), static_cast<std::int32_t>(zeile)).Ok())
            (void)kreis.SetPlankostenRng(modus, zeile);
    };
    // The comparison further down never answers equal, so SetzeZurueck takes this setting over
    // each time. KopiereEinstellungen asks for equality only in the group Zusatz and is not
    // affected.
    return {[](const T& kreis, QZXMLItem& item, Stammlauf&) {
                std::uint32_t zeile = 0;
                // This call also fills `zeile`, so it has to come before the line that writes the
                // row.
                item.AddItem(modusItem, kreis.GetPlankostenRng(zeile));
                item.AddItem(zeilenItem, zeile);
            },
            [=](T& kreis, const QZXMLItem& item, Stammlauf& lauf) {
                std::optional<std::uint32_t> modus, zeile;
                Status read = LiesWert(modus, modusItem, Nummer(), item, lauf);
                read |= LiesWert(zeile, zeilenItem, Nummer(), item, lauf);
                // Without a mode nothing is set, even if a row is given. A mode without a row
                // counts as row 0.
                if (read.Ok() && modus) setze(kreis, static_cast<std::int32_t>(*modus), zeile.value_or(0));
                return read;
            },
            [](const T&, const T&) { return false; },
            [=](T& kreis, const T& modell) {
                // `setze` looks for the row in the unit that receives it, not in the model, so the
                // rows have to be copied before this runs.
                std::uint32_t zeile = 0;
                const std::int32_t modus = modell.GetPlankostenRng(zeile);
                setze(kreis, modus, zeile);
            },
            Zeilenbezug};
}

Element<T> Gesamtbereich() {
    const auto hole = [](const T& kreis) { return kreis.GetRecord()->m_ulGesamtKSt; };
    const auto setze = [](T& kreis, std::uint32_t nummer) {
        Ref<TKostStelle> gesamt;
        // The number must belong to a cost centre of this very unit, and that one must be an area.
        // Otherwise the unit keeps the number it had.
        if (kreis.GetStelle(gesamt.Out(), static_cast<std::int32_t>(nummer)).Ok() && gesamt->IsBereich())
            (void)kreis.SetKStGesamt(nummer);
    };
    return Wert<T>("Gesamtbereich", hole, setze, ImmerNummer(), Stellenbezug);
}

// The limits from which on the deviation analysis marks a row.
Element<T> Schwelle(const char* name, std::size_t welche) {
    const auto alle = [](const T& kreis) {
        std::array<double, 3> schwellen{};
        kreis.GetSchwellenAW(schwellen[0], schwellen[1], schwellen[2]);
        return schwellen;
    };
    return Wert<T>(
        name, [=](const T& kreis) { return alle(kreis)[welche]; },
        [=](T& kreis, double neue) {
            // The setter takes all three limits at once, so the other two are read first and
            // handed back unchanged. With 5, 10 and 100, `welche` 1 and a new value of 20, it gets
            // 5, 20 and 100. `welche` must be 0 to 2, as the index isn't checked.
            std::array<double, 3> schwellen = alle(kreis);
            schwellen[welche] = neue;
            return kreis.SetSchwellenAW(schwellen[0], schwellen[1], schwellen[2]);
        },
        models::Betrag(), Zusatz);
}

PtString AdHocForm(const T& kreis) {
    PtBlob form;
    return kreis.GetAdHocCfg(form).Ok() ? form.Text() : PtString();
}

PtString Kontenrahmen(const T& kreis) {
    return kreis.GetRecord()->m_strKontenrahmen;
}

// Only a model gets its number and name from a file, and TKostschemaImport checks the number.
Elemente<T> Kopf() {
    const auto name = [](T& kreis, const PtString& neuer) {
        if (kreis.IsModell()) (void)kreis.SetName(neuer);
    };
    return {Wert<T>(
                "Nr", &T::GetModellNr, [](T&, std::uint32_t) {}, ImmerNummer()),
            Wert<T>("Name", &T::GetModellBez, name, ImmerText())};
}

// Of the same database, and not stored.
Ref<TModellKostKreis> NeuesModell(const T& kreis) {
    // Serves as the yardstick by which the functions below tell a setting somebody made from one
    // left at its default.
    return MakeRef<TModellKostKreis>(TModellSuche::Anfang(kreis.GetRecord()->Base()).Get());
}

} // namespace

const Elemente<T>& models::Kreiselemente() {
    Wertform<bool> kommune = EinsNull();
    // Off yields no value at all instead of a text for it.
    kommune.schreibe = [](const bool& an) { return an ? std::optional(PtString("1")) : std::nullopt; };
    const auto setzeRahmen = [](T& kreis, const PtString& rahmen) {
        kreis.GetRecord()->m_strKontenrahmen = rahmen;
    };
    const auto setzeAdHoc = [](T& kreis, const PtString& form) {
        return kreis.SetAdHocCfg(PtBlob::FromText(form));
    };
    // Built at the first call and kept from then on, so callers may hold the reference. Its order
    // is the order of reading and copying.
    static const Elemente<T> alle = Zusammen<T>({
        Kopf(),
        {
            NurAn("Kommune", &T::IsKommune, &T::SetKommune, kommune),
            Wert<T>("Kontenrahmen", Kontenrahmen, setzeRahmen, Text(), Zusatz),
            NurAn("Typ", &T::IsTraegerRng, &T::SetTraegerRng,
                  Wort<bool>({{"KSt/KTr", false}, {"Kostenträger", true}})),
            Gesamtbereich(),
            Plankosten(),
            Schalterelement("PersNrLohn", &T::IsPersNr, &T::SetPersNr),
            Schalterelement("KoAVsLohn", &T::IsKavsLohn, &T::SetRngKavsLohn),
            Schalterelement("KeineNullWerte", &T::IsNoemptyLines, &T::SetNoemptyLines),
            Schalterelement("ChPgBlgLst", &T::IsChPgBlgLst, &T::SetChPgBlgLst),
            Schalterelement("ChPgAusw", &T::IsChPgAusw, &T::SetChPgAusw),
            Schalterelement("KstUebMehrWertarten", &T::IsKStGrouping, &T::SetKStGrouping),
            Zeilenformat("StdFmtErgZln", &T::GetFmtErgZeilen, &T::SetFmtErgZeilen),
            Zeilenformat("StdFmtZln", &T::GetFmtZeilen, &T::SetFmtZeilen),
            Wert<T>(
                AnzahlElemente, [](const T&) { return 0u; }, [](T&, std::uint32_t) {}, ImmerNummer()),
            Schalterelement("KontozuordnungFeinsteuerung", &T::IsKontozuordnungFeinsteuerung,
                            &T::SetKontozuordnungFeinsteuerung),
            Schwelle("WarnungAW1", 0),
            Schwelle("WarnungAW2", 1),
            Schwelle("BetragAW", 2),
            Wert<T>("AdHocAuswertung", AdHocForm, setzeAdHoc, Text(), Zusatz),
        },
    });
    return alle;
}

Status models::LiesEinstellungen(Stammlauf& lauf, std::initializer_list<std::int32_t> gruppen,
                                 const QZXMLItem& item) {
    Status result;
    for (const Element<T>& element : Kreiselemente())
        if (std::ranges::count(gruppen, element.gruppe)) result |= element.lies(lauf.kreis, item, lauf);
    return result;
}

void models::KopiereEinstellungen(TBasisKostKreis& kreis, std::initializer_list<std::int32_t> gruppen,
                                  const TBasisKostKreis& modell) {
    const Ref<TModellKostKreis> neues = NeuesModell(kreis);
    // Settings of the other groups go over whatever their value is. One of Zusatz goes over only
    // if the model differs from a new one: where both have WarnungAW1 at 0 the unit keeps its 5,
    // and where the model has 3 it gets 3.
    for (const Element<T>& element : Kreiselemente())
        if (std::ranges::count(gruppen, element.gruppe) &&
            (element.gruppe != Zusatz || !element.gleich(modell, *neues)))
            element.uebernimm(kreis, modell);
}

void models::SetzeZurueck(TModellKostKreis& modell) {
    const Ref<TModellKostKreis> neues = NeuesModell(modell);
    // The setter of Gesamtbereich ignores numbers that are no area of the model, so the 0 is set
    // directly after the loop.
    for (const Element<T>& element : Kreiselemente())
        if (element.gruppe != NurInDateien && !element.gleich(modell, *neues))
            element.uebernimm(modell, *neues);
    (void)modell.SetKStGesamt(0);
}

} // namespace zerna
