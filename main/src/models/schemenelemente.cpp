/*
 * Describes in tables how column, row and cost-centre schemes and report definitions are written
 * to XML items and read back. An element pairs a writing with a reading function for one name, and
 * a Wertform below it turns a single value into text and back. Lists of columns, lines and
 * intervals go through LiesBrauchbare, which drops empty parts, and are then added to the scheme.
 * Reports refer to schemes by number, so those schemes must be there before the reports are read.
 * The tables for schemes are built once and shared, while the one for reports keeps state and is
 * built for each call.
 */
#include "schemenelemente.h"

#include <utility>

inline namespace zerna {

using namespace models;

namespace {

// --- forms. The words of columns are not those of choice lists

// A number that is stored as a Raum, left out where it is `sonst`.
template<class M, class Raum = M> Wertform<M> Kleine(std::int32_t sonst) {
    // The value is widened before it is compared. With std::uint16_t and a `sonst` of -1 the two
    // are never equal, so each number is written, 0 included.
    return {[sonst](const M& zahl) -> std::optional<PtString> {
                if (zahl == sonst) return std::nullopt;
                return PtString(std::int32_t{zahl});
            },
            [](const PtString& text) -> std::optional<M> {
                const std::optional<std::int32_t> zahl = Zahl().lies(text);
                // The range is that of `Raum`, not of M, because the value is later kept in the
                // smaller type. With std::int16_t as `Raum`, 40000 is refused although a
                // std::int32_t could hold it.
                if (!zahl || !std::in_range<Raum>(*zahl)) return std::nullopt;
                return static_cast<M>(*zahl);
            }};
}

// Left out where it is 0. A code without a word stands as a number, which older programs take for 0.
template<class M> Wertform<M> Code(std::vector<std::pair<const char*, M>> worte) {
    Wertform<M> form = Wort(std::move(worte));
    // The old function is copied into the new one before it is replaced, otherwise the new one
    // would call itself. `Wort` has to answer an unknown code with an empty text and not with
    // nullopt, since the result is used without a test.
    form.schreibe = [schreibe = form.schreibe](const M& code) {
        const std::optional<PtString> wort = schreibe(code);
        return wort->IsEmpty() ? PtString(std::int32_t{code}) : wort;
    };
    form.lies = [lies = form.lies](const PtString& text) {
        const std::optional<M> code = lies(text);
        // Words come first, then plain numbers from 0 to 65535, so a code that was written as a
        // number for want of a word can be read again. The 0 given to Kleine matters only for
        // writing and has no effect here.
        return code ? code : Kleine<M, std::uint16_t>(0).lies(text);
    };
    return Ausser(M(0), form);
}

// Whether something is in charts, for older programs; and in which group, where that is not `ohneText`.
template<class M> Wertform<M> Grafikgruppe(M ohneText) {
    // There are three cases. With an `ohneText` of 1, group 0 writes nothing, group 1 writes an
    // empty text and group 3 writes "3".
    Wertform<M> form = Kleine<M>(0);
    form.schreibe = [=, schreibe = form.schreibe](const M& gruppe) {
        return gruppe == ohneText ? std::optional(PtString()) : schreibe(gruppe);
    };
    // A text that is no number in range also means `ohneText`: the item is there, so the thing is
    // in charts, and just the group is unknown.
    form.lies = [=, lies = form.lies](const PtString& text) { return lies(text).value_or(ohneText); };
    // Without this an empty text would count as no value at all, and `ohneText` could not be read
    // back.
    form.leerIstNichts = false;
    return form;
}

// --- parts

// Those that say nothing are named and left out.
template<class P, class F>
Status LiesBrauchbare(std::vector<P>& teile, const QZXMLItem& liste, const Elemente<P>& elemente,
                      const char* was, F istBrauchbar, Stammlauf& lauf) {
    // One bad part doesn't end the loop. Its status is merged into the result and the next part is
    // read.
    Status result;
    for (const auto& teil : liste.Items()) {
        // The part is appended before it is read, so it stays in `teile` with whatever could be
        // read even if Lies reports a failure. Callers get the status but add the parts all the
        // same.
        if (istBrauchbar(*teil))
            result |= Lies(teile.emplace_back(), elemente, *teil, lauf);
        else
            GetMessageQueue().Error() << was << " konnte dem " << lauf.wovon << " nicht hinzugefügt werden.";
    }
    return result;
}

// Tells an empty item from one with something to read. Text directly in the item doesn't count
// here, which is why cost centres bring a check of their own.
bool HatElemente(const QZXMLItem& teil) {
    return teil.Count() != 0;
}

// --- columns

using sSpalte = TKostSpaltenSchema::sSpalte;
using Operand = TKostSpaltenSchema::Operand;

const Elemente<Operand>& Operandelemente() {
    using W = Wertart;
    // Combined by OR with a kind of value, so "Trend%" and "*Trend(%)" differ in nothing but this.
    // A combination that has no word below is written as a number by Code.
    constexpr std::int32_t eigeneReihe = W::EigeneReiheKennzahl;
    static const Elemente<Operand> alle{
        Wert("IstPlan", &Operand::wertart,
             Code<std::int32_t>({{"Ist", W::Ist},
                                 {"Plan", W::Plan},
                                 {"Soll", W::Soll},
                                 {"negProg", W::NegativePrognose},
                                 {"posProg", W::PositivePrognose},
                                 {"Trend", W::LinearerTrend},
                                 {"PlanFort", W::Fortschreibung},
                                 {"Trend%", W::ProzentTrend},
                                 {"Flex. Progn.", W::FlexiblePrognose},
                                 {"TrendØ", W::Durchschnitt},
                                 {"*negProg", W::NegativePrognose | eigeneReihe},
                                 {"*posProg", W::PositivePrognose | eigeneReihe},
                                 {"*Trend(%)", W::ProzentTrend | eigeneReihe},
                                 {"*RF", W::RollierendNegativ | eigeneReihe}})),
        Wert("Alternativplan", &Operand::alternative,
             Kleine<std::int32_t, std::int16_t>(Operand::EigeneAlternative)),
        Wert("BetragMenge", &Operand::betrag,
             Code<std::uint16_t>({{"Betrag", BetragGesamt},
                                  {"fix", BetragFix},
                                  {"variabel", BetragVariabel},
                                  {"Menge", BetragMenge}})),
        Wert("Periode", &Operand::zeitraum,
             Code<std::uint16_t>({{"Monat", ZeitMonat},
                                  {"LfdJahr", ZeitLaufendesJahr},
                                  {"Jahr", ZeitJahr},
                                  {"Alle", ZeitGesamt},
                                  {"Quartal", ZeitQuartal},
                                  {"Mittel", ZeitMittelwert},
                                  {"Restjahr", ZeitRestjahr}})),
        Wert("Monat", &Operand::monat,
             Code<std::uint16_t>(
                 {{"LfdMonat", MonatAuswertung}, {"1.Monat", MonatErster}, {"12.Monat", MonatLetzter}})),
        Wert("Monatoffset", &Operand::offset, Kleine<std::int16_t>(0)),
    };
    return alle;
}

// `operand` is the index into `op`, so "Operand1" goes with 0 and "Operand2" with 1. The lambdas
// keep just the pointer to the name, which must therefore outlive the element, as a literal does.
Element<sSpalte> Operandelement(const char* name, std::size_t operand) {
    return {[=](const sSpalte& spalte, QZXMLItem& item, Stammlauf& lauf) {
                Schreibe(spalte.op[operand], Operandelemente(), item.AddItem(name), lauf);
            },
            [=](sSpalte& spalte, const QZXMLItem& item, Stammlauf& lauf) {
                const QZXMLItem* const eigenes = item.SearchSubItem(name);
                // A column without this item is no error. The operand then keeps the values it was
                // created with.
                return eigenes ? Lies(spalte.op[operand], Operandelemente(), *eigenes, lauf) : Status();
            }};
}

// Each of these texts is an array of two lines. The member pointer picks the array and `zeile`, 0
// or 1, the line in it, so "Titel2" is `titel[1]`.
Element<sSpalte> Textelement(const char* name, PtString (sSpalte::*texte)[2], std::size_t zeile) {
    return Wert<sSpalte>(
        name, [=](const sSpalte& spalte) { return (spalte.*texte)[zeile]; },
        [=](sSpalte& spalte, const PtString& text) { (spalte.*texte)[zeile] = text; }, Text());
}

Elemente<sSpalte> Spaltenelemente() {
    // Both conditions look at `art`, so "Wertart" has to stay ahead of the operands in the list:
    // on reading, it is what fills `art`.
    const auto mitZweien = [](const sSpalte& spalte) { return HatZweiOperanden(spalte.art); };
    const auto mitEinem = [](const sSpalte& spalte) { return spalte.art != ArtLeer; };
    // "/" and ":" both stand for ArtDivision, so either is understood in a file. "Divisor" holds a
    // power of ten: `potenz` 2 is written as "100", and 0 is left out.
    return Zusammen<sSpalte>({
        {Wert("Wertart", &sSpalte::art,
              Wort<std::uint16_t>({{"Wert", ArtWert},
                                   {"IstAbweichung", ArtIstAbweichung},
                                   {"Zeilenvergleich", ArtZeilenProzent},
                                   {"Gesamtvergleich", ArtGesamtProzent},
                                   {"+", ArtAddition},
                                   {"-", ArtSubtraktion},
                                   {"x", ArtMultiplikation},
                                   {"/", ArtDivision},
                                   {":", ArtDivision},
                                   {"%", ArtProzent},
                                   {"%Abweichung", ArtAbweichung},
                                   {"Leerstellen", ArtLeer},
                                   {"Zeilenvergleich2", ArtZweiteZeile},
                                   {"Durchschnitt", ArtDurchschnitt}}))},
        Wenn<sSpalte>(mitZweien, {Operandelement("Operand2", 1)}),
        Wenn<sSpalte>(mitEinem, {Operandelement("Operand1", 0)}),
        {
            Wert("AnzVorkomma", &sSpalte::vorkomma, Kleine<std::uint16_t>(-1)),
            Wert("AnzNachkomma", &sSpalte::nachkomma, Kleine<std::uint16_t>(0)),
            Wert("Divisor", &sSpalte::potenz,
                 Ausser<std::uint16_t>(0, Wort<std::uint16_t>({{"10", 1}, {"100", 2}, {"1000", 3}}))),
            Textelement("Titel1", &sSpalte::titel, 0),
            Textelement("Titel2", &sSpalte::titel, 1),
            Textelement("StdTitel1", &sSpalte::stdTitel, 0),
            Textelement("StdTitel2", &sSpalte::stdTitel, 1),
            Wert("Grafik", &sSpalte::grafik, Grafikgruppe<std::uint16_t>(1)),
            Textelement("Text1", &sSpalte::text, 0),
            Textelement("Text2", &sSpalte::text, 1),
            Fremdsprachen<sSpalte, sSpalte>(
                {{"Titel1", &sSpalte::fremdtitel1}, {"Titel2", &sSpalte::fremdtitel2}},
                [](auto& spalte) { return &spalte; }),
        },
    });
}

Element<TKostSpaltenSchema> Spaltenliste() {
    static constexpr const char* name = "Spalten";
    // Each lambda has its own copy of the column table, so the element depends on nothing that
    // ends with this function. `name` is static and needs no capture.
    return {[liste = Spaltenelemente()](const TKostSpaltenSchema& schema, QZXMLItem& item, Stammlauf& lauf) {
                SchreibeTeile(schema.Spalten(), "Spalte", liste, item.AddItem(name), lauf);
            },
            [liste = Spaltenelemente()](TKostSpaltenSchema& schema, const QZXMLItem& item, Stammlauf& lauf) {
                const QZXMLItem* const alle = item.SearchSubItem(name);
                std::vector<sSpalte> spalten;
                const Status read =
                    alle ? LiesBrauchbare(spalten, *alle, liste, "Eine Spalte", HatElemente, lauf) : Status();
                // Columns are added in the order of the file, behind any that the scheme already
                // has, as nothing here clears it. This happens whatever `read` says.
                for (const sSpalte& spalte : spalten) schema.AddSpalte() = spalte;
                return read;
            }};
}

// --- lines of row schemes and cost-centre schemes

using Layout = TKostLayoutSchema;
using Eintrag = Layout::Eintrag;
using Intervall = Layout::Intervall;

// Makes one bit of a shared word look like a value of its own. Reading changes that bit alone:
// with a word of 5 and a bit of 4, false leaves 1 and true leaves 5. So the elements on the same
// word don't disturb each other, whatever their order.
Element<Eintrag> Schalterbit(const char* name, std::uint32_t Eintrag::*wort, std::uint32_t bit) {
    return Wert<Eintrag>(
        name, [=](const Eintrag& eintrag) { return (eintrag.*wort & bit) != 0; },
        [=](Eintrag& eintrag, bool an) { eintrag.*wort = an ? eintrag.*wort | bit : eintrag.*wort & ~bit; },
        Schalter());
}

Elemente<Eintrag> Formatelemente() {
    // Dividing by the lowest group bit moves the mask down to bit 0, which gives the value with
    // every group set. If the mask were 0x700 and the lowest bit 0x100, this would be 7, and a
    // line in all groups would be written with an empty text.
    constexpr std::uint8_t alleGruppen = Layout::Grafik / Layout::Grafikgruppe1;
    return {
        Schalterbit("Fett", &Eintrag::format, Layout::Fett),
        Schalterbit("Kursiv", &Eintrag::format, Layout::Kursiv),
        Schalterbit("Abstand", &Eintrag::format, Layout::Abstand),
        Schalterbit("Hintergrund", &Eintrag::format, Layout::Hintergrund),
        Schalterbit("Seitenvorschub", &Eintrag::format, Layout::Seitenvorschub),
        Wert<Eintrag>(
            "Grafik",
            [](const Eintrag& eintrag) {
                // The mask takes away the other format bits before the division. With the same
                // assumed mask, 0x500 would become 5, the first and third group.
                return static_cast<std::uint8_t>((eintrag.format & Layout::Grafik) / Layout::Grafikgruppe1);
            },
            [](Eintrag& eintrag, std::uint8_t gruppen) {
                // The multiplication binds tighter than the `&`, so the groups are moved up first
                // and bits outside the mask are then dropped. Groups are only added, never
                // cleared, which suits the fresh entries that LiesBrauchbare creates.
                eintrag.format |= gruppen * Layout::Grafikgruppe1 & Layout::Grafik;
            },
            Grafikgruppe(alleGruppen)),
    };
}

// A table apart from the format switches, because cost centres list these before them and rows
// after them.
Elemente<Eintrag> Flagelemente() {
    return {
        Schalterbit("Detailed", &Eintrag::flags, Layout::Detailed),
        Schalterbit("Expanded", &Eintrag::flags, Layout::Expanded),
        Schalterbit("WithoutRange", &Eintrag::flags, Layout::WithoutRange),
        Schalterbit("AddParentBefore", &Eintrag::flags, Layout::AddParentBefore),
        Schalterbit("Warnung", &Eintrag::flags, Layout::Warnung),
    };
}

// Older files have nothing but the number.
Element<Eintrag> Stellennummer() {
    // Writing always uses the form with a "KStNr" item. Only reading knows the older form.
    const Element<Eintrag> element = Wert("KStNr", &Eintrag::nummer, Noetig(ImmerNummer()));
    return {element.schreibe, [=](Eintrag& eintrag, const QZXMLItem& item, Stammlauf& lauf) {
                if (item.Count()) return element.lies(eintrag, item, lauf);
                // The bare number is put into a temporary item, so it goes through the same
                // reading and the same checks. A cost centre that has just the text 4711 is read
                // as if it had a "KStNr" of 4711.
                QZXMLItem mitElement;
                mitElement.AddItem("KStNr", item.Text());
                return element.lies(eintrag, mitElement, lauf);
            }};
}

// How the lines of a kind of scheme stand in an item of their own.
struct Zeilenart {
    // The item around all lines, while `zeile` names each line in it. Inhalt copies the pointers
    // along with the struct, so they must be literals or live as long as the table.
    const char* liste;
    const char* zeile;
    const char* was; // for messages
    Elemente<Eintrag> elemente;
    // A plain function pointer, so a lambda given here can't capture anything.
    bool (*istBrauchbar)(const QZXMLItem& zeile);
};

Status LiesIntervalle(Layout& schema, const QZXMLItem& liste, const Elemente<Intervall>& elemente,
                      Stammlauf& lauf) {
    std::vector<Intervall> intervalle;
    // An interval needs both ends. If "Von" or "Bis" is empty, it is reported and left out.
    const Status read = LiesBrauchbare(
        intervalle, liste, elemente, "Ein Intervall",
        [](const QZXMLItem& item) { return !item.Get("Von").IsEmpty() && !item.Get("Bis").IsEmpty(); }, lauf);
    // Set even if no interval was usable, so a scheme with an empty list stays one of intervals
    // and doesn't turn into one of lines.
    schema.SetIntervall(true);
    for (const Intervall& intervall : intervalle) schema.SetIntervallAt(-1, intervall);
    return read;
}

// Intervals or, without them, lines.
Element<Layout> Inhalt(const Zeilenart& art) {
    static constexpr const char* intervalle = "Intervalle";
    // Both ends are plain numbers and take the same form. The table is copied into the two lambdas
    // below, as is `art`, so callers may pass a temporary.
    const Elemente<Intervall> intervall{Wert("Von", &Intervall::von, ImmerNummer()),
                                        Wert("Bis", &Intervall::bis, ImmerNummer())};
    return {[=](const Layout& schema, QZXMLItem& item, Stammlauf& lauf) {
                // An interval scheme writes its item even when it has no intervals, since that
                // item is what tells the kind on reading. A scheme without lines writes nothing.
                if (schema.IsIntervall())
                    SchreibeTeile(schema.GetListIntervalle(), "Intervall", intervall,
                                  item.AddItem(intervalle), lauf);
                else if (!schema.Eintraege().empty())
                    SchreibeTeile(schema.Eintraege(), art.zeile, art.elemente, item.AddItem(art.liste), lauf);
            },
            [=](Layout& schema, const QZXMLItem& item, Stammlauf& lauf) {
                // Intervals win: if a file has both items, its lines are not read.
                if (const QZXMLItem* const alle = item.SearchSubItem(intervalle))
                    return LiesIntervalle(schema, *alle, intervall, lauf);
                const QZXMLItem* const alle = item.SearchSubItem(art.liste);
                std::vector<Eintrag> zeilen;
                const Status read =
                    alle ? LiesBrauchbare(zeilen, *alle, art.elemente, art.was, art.istBrauchbar, lauf)
                         : Status();
                // Lines that were read are added even if one of them failed. The caller learns of
                // that from the status.
                for (const Eintrag& zeile : zeilen) schema.AddTail(zeile);
                return read;
            }};
}

// Marked as `Noetig`, unlike the names of column schemes and reports.
Element<Layout> Schemenname() {
    return Wert<Layout>("Name", &Layout::GetBezeichnung, &Layout::SetBezeichnung, Noetig(ImmerText()));
}

// --- definitions

// The number of a scheme that the unit has, or that is built in.
template<class S, class F>
Element<TKostAuswertung> Schema(const char* name, S* (TKostAuswertung::*schema)() const, F setze) {
    return {[=](const TKostAuswertung& auswertung, QZXMLItem& item, Stammlauf&) {
                const S* const eigenes = (auswertung.*schema)();
                // No scheme and a scheme with the number 0 are treated alike: the item is left
                // out.
                if (eigenes && eigenes->GetNummer()) item.AddItem(name, eigenes->GetNummer());
            },
            [=](TKostAuswertung& auswertung, const QZXMLItem& item, Stammlauf& lauf) {
                std::optional<std::uint32_t> nummer;
                const Status read = LiesWert(nummer, name, Nummer(), item, lauf);
                // A missing number, an unreadable one and 0 all leave the report as it is. A
                // number that can't be resolved is noted with `lauf`, but doesn't turn the result
                // into a failure, so the rest of the report is still kept.
                if (nummer.value_or(0) && !setze(auswertung, lauf.kreis, *nummer).Ok())
                    lauf.Unbekannt(name, *nummer);
                return read;
            }};
}

// The kind is a template parameter, so that both variants have the same signature as SetzeSpalten
// and Schema can call any of them.
template<TKostLayoutSchema::Typ typ>
Status SetzeLayout(TKostAuswertung& auswertung, TBasisKostKreis& kreis, std::uint32_t nummer) {
    Ref<Layout> schema;
    const Status found = TKostLayoutSchemen(kreis, typ).Get(nummer, schema.Out());
    // Only one of the three places is filled. As the elements of a report run one after the other,
    // this counts on SetSchemen leaving the other schemes alone where it gets null.
    typ == Layout::Zeilen ? auswertung.SetSchemen(schema.Get(), nullptr, nullptr)
                          : auswertung.SetSchemen(nullptr, schema.Get(), nullptr);
    return found;
}

// Column schemes have a collection and a type of their own, hence a separate function. They go in
// the third place of SetSchemen.
Status SetzeSpalten(TKostAuswertung& auswertung, TBasisKostKreis& kreis, std::uint32_t nummer) {
    Ref<TKostSpaltenSchema> schema;
    const Status found = TKostSpaltenSchemen(kreis).Get(nummer, schema.Out());
    auswertung.SetSchemen(nullptr, nullptr, schema.Get());
    return found;
}

// Reports begin with the first one that is offered. So only that one says it.
template<class F>
Element<TKostAuswertung> Angebot(const char* name, bool (TKostAuswertung::*angeboten)() const, F setze) {
    // Shared by both lambdas and by all copies of the element, and never reset. A table can
    // therefore serve only one run in one direction; a second run with it would find the first
    // place already taken.
    const auto vergeben = std::make_shared<bool>(false);
    // The exchange runs only if `an` is true, so reports that aren't offered don't use up the
    // first place. A sequence of false, true, true becomes false, true, false.
    const auto istErste = [vergeben](bool an) { return an && !std::exchange(*vergeben, true); };
    // For later reports `setze` is called with false, even if the file says true.
    return Wert<TKostAuswertung>(
        name, [=](const TKostAuswertung& auswertung) { return istErste((auswertung.*angeboten)()); },
        [=](TKostAuswertung& auswertung, bool an) { setze(auswertung, istErste(an)); }, Schalter());
}

} // namespace

const Elemente<TKostSpaltenSchema>& models::Spaltenschemaelemente() {
    using T = TKostSpaltenSchema;
    // Built at the first call and then shared by reference. That works because none of these
    // elements keeps state between runs, and it must stay so.
    static const Elemente<T> alle{
        Wert<T>("Name", &T::GetBezeichnung, &T::SetBezeichnung, ImmerText()),
        Wert<T>("Format", &T::GetFormat, &T::SetFormat,
                Wort<std::int32_t>({{"A4quer", 0}, {"A4hoch", 1}, {"A3quer", 2}, {"A3hoch", 3}})),
        Wert<T>("Basisbereich", &T::GetBasisBereich, &T::SetBasisBereich, Nummer()),
        Wert<T>("mitNrSpalte", &T::IsNrSpalte, &T::SetNrSpalte, Schalter()),
        Wert<T>("Vergleichszeile", &T::GetVergleichsZeile, &T::SetVergleichsZeile, Nummer()),
        Wert<T>("Durchschnittzeile", &T::GetDurchschnittZeile, &T::SetDurchschnittZeile, Nummer()),
        Spaltenliste(),
        Wert<T>("Wächter", &T::IsWaechter, &T::SetWaechter, Schalter()),
    };
    return alle;
}

const Elemente<TKostLayoutSchema>& models::Stellenschemaelemente() {
    // The last three words for "Typ" are further names for 0 to 2: "Alle Kostenträger" is read as
    // 0, just like "Alle zugeordneten KSt/KTr". A cost centre is usable with elements or with mere
    // text; HatElemente would throw out the bare numbers that Stellennummer can read.
    static const Elemente<Layout> alle{
        Schemenname(),
        Wert<Layout>("Typ", &Layout::GetKStSelection, &Layout::SetKStSelection,
                     Noetig(Wort<std::int32_t>({{"Alle zugeordneten KSt/KTr", 0},
                                                {"Nicht abgerechnete KSt/KTr", 1},
                                                {"Abgerechnete KSt/KTr", 2},
                                                {"Nicht abgerechnete KSt/KTr ab Datum", 3},
                                                {"Abgerechnete KSt/KTr ab Datum", 4},
                                                {"Alle Kostenträger", 0},
                                                {"Alle nicht abg. Kostenträger", 1},
                                                {"Alle abg. Kostenträger", 2}}))),
        Inhalt({"Kostenstellen", "KSt", "Eine Kostenstelle",
                Zusammen<Eintrag>({{Stellennummer()}, Flagelemente(), Formatelemente()}),
                [](const QZXMLItem& zeile) { return zeile.Count() || !zeile.Text().IsEmpty(); }}),
    };
    return alle;
}

const Elemente<TKostLayoutSchema>& models::Zeilenschemaelemente() {
    // Rows have no older form with a bare number, so one without elements is reported and left
    // out.
    static const Elemente<Layout> alle{
        Schemenname(),
        Inhalt({"Zeilen", "Zeile", "Eine Zeile",
                Zusammen<Eintrag>({{Wert("ZeilenNr", &Eintrag::nummer, Noetig(ImmerNummer()))},
                                   Formatelemente(),
                                   Flagelemente()}),
                HatElemente}),
    };
    return alle;
}

Elemente<TKostAuswertung> models::Auswertungselemente() {
    using T = TKostAuswertung;
    // The two lists count separately, so one report can be the first in both. SetRelevantListen
    // takes both switches at once, so each setter passes on the current value of the other one to
    // keep it.
    return {
        Wert<T>(
            "Name", [](const T& auswertung) { return auswertung.GetBezeichnung(); },
            [](T& auswertung, const PtString& name) { auswertung.SetBezeichnung(name); }, ImmerText()),
        Schema("KStLayout", &T::Stellen, SetzeLayout<Layout::Stellen>),
        Schema("ZeilenLayout", &T::Zeilen, SetzeLayout<Layout::Zeilen>),
        Schema("SpaltenLayout", &T::Spalten, SetzeSpalten),
        Angebot("KStListe", &T::IsKStListeRelevant,
                [](T& neue, bool an) { neue.SetRelevantListen(an, neue.IsBABListeRelevant()); }),
        Angebot("KStÜbersicht", &T::IsBABListeRelevant,
                [](T& neue, bool an) { neue.SetRelevantListen(neue.IsKStListeRelevant(), an); }),
        Wert<T>("Druckvariante", &T::GetDruckVariante, &T::SetDruckVariante, Zahl()),
        Fremdsprachen<T, AuswSchema>({{"Name", &AuswSchema::m_mapPropFremdspracheBez}}),
    };
}

} // namespace zerna
