/*
 * Describes how the rows of a unit are written to files, read from them and aligned with a model,
 * one list of elements for each kind of row. Zeilenelemente wraps the elements of a kind in those
 * that all rows share, and the public functions at the end build each list once and hand out the
 * same one. Reading sets most values directly in the new row. Plan bases and account ranges need
 * rows that are already stored, so they are queued with Danach under the number of their row and
 * carried out later.
 */
#include "zeilenelemente.h"

#include "gueltigkeiten.h"
#include "project/change.h"
#include "utilbox/textlist.h"

inline namespace zerna {

using namespace models;

namespace {

template<class T> Elemente<T> Namen() {
    Wertform<std::uint32_t> zeile = Nummer();
    // An empty element isn't passed over here, but handed to the number reader like any other
    // text.
    zeile.leerIstNichts = false;
    return {
        Hauptname<T>(Bezeichnung),
        Kurzname<T>(Kurzbezeichnung),
        Wert<T>("VerglZeileNr", &T::GetVerglZeileNr, &T::SetVerglZeile, zeile, Vergleichszeile),
    };
}

// What all rows have, around the elements of a kind.
template<class T> Elemente<T> Zeilenelemente(std::initializer_list<Elemente<T>> eigene) {
    const Elemente<T> fremdsprachen{
        Fremdsprachen<T, KostZeile>({{"Name", &KostZeile::m_mapPropFremdspracheBez},
                                     {"Kurzbezeichnung", &KostZeile::m_mapPropFremdspracheKurzBez}})};
    // Fixes the order of the elements: names first, then those of the kind, the translated names
    // last.
    return Zusammen<T>({Namen<T>(), Zusammen<T>(eigene), fremdsprachen});
}

// Gives the surcharge as a double, which the form Betrag works on. Cost types and statistics rows
// share it under two spellings, "PlanZuschlag" and "Planzuschlag".
double Zuschlag(const TKostArt& art) {
    return art.GetUeberZuschlag();
}

PtString KontoTaxonomie(const TKostArt& art) {
    // The status of the call is ignored. If the text stays empty, Text() leaves the element out.
    PtString taxonomie;
    (void)art.GetKontoTaxonomie(taxonomie);
    return taxonomie;
}

// Types above 3 have no word; older programs pass over them.
Element<TKostArt> Kumulierungsart() {
    using T = TKostArt;
    // Code 3 is written as "Beide nicht" and read from "Beider nicht" as well. An unknown word is
    // named and leaves the type as it was.
    return Wert<T>("Kummulierung", &T::GetKumType, &T::SetKumType,
                   Wort<std::int32_t>({{"Beide", 0},
                                       {"Bereichswert nicht", 1},
                                       {"Jahreswert nicht", 2},
                                       {"Beide nicht", 3},
                                       {"Beider nicht", 3},
                                       {"4", 4},
                                       {"5", 5},
                                       {"6", 6},
                                       {"7", 7}}),
                   Kumulierung);
}

Element<TKostArt> Wertuebernahme() {
    return Wert<TKostArt>("Wertübernahme", &TKostArt::GetUeberIst, &TKostArt::SetUeberIst, Schalter(),
                          Jahreswechsel);
}

// New rows are made when a file is read, so a missing one changes nothing.
Element<TKostArt> Vorzeichenumkehr() {
    return Wert<TKostArt>("Vorzeichenumkehr", &TKostArt::GetVorzUmkehr, &TKostArt::SetVorzUmkehr, Schalter(),
                          Vorzeichen);
}

Element<TKostArt> Standardprognose() {
    return Wert<TKostArt>(
        "Standardprognose",
        [](const TKostArt& art) {
            // Reads the field from the stored record. The cast isn't checked, so the row must have
            // a record of type Kostenart; statistics rows use this element, too.
            return static_cast<const ::Kostenart&>(*art.GetRecord()).m_nDefaultPrognose;
        },
        [](TKostArt& art, std::int32_t wertart) { art.SetDefaultPrognose(wertart); }, Zahl());
}

// --- whose plan a cost type follows

Element<TKostArt> Planbasis(const char* name, TKostArt::Planart planart) {
    // A cost type has one stored basis and one kind of planning, but two elements in the file, so
    // each of them writes only when the kind is its own. The basis for a Prozentual row goes under
    // "Prozentplanung", and any other kind under the second name. A basis of 0 writes neither.
    return {[=](const TKostArt& art, QZXMLItem& item, Stammlauf&) {
                std::uint32_t basis = 0;
                std::int32_t eigene = 0;
                (void)art.GetBaseLineDep(basis, eigene);
                const bool isProzent = eigene == TKostArt::Prozentual;
                if (basis && isProzent == (planart == TKostArt::Prozentual)) item.AddItem(name, basis);
            },
            [=](TKostArt& art, const QZXMLItem& item, Stammlauf& lauf) {
                std::optional<std::uint32_t> basis;
                const Status read = LiesWert(basis, name, Nummer(), item, lauf);
                // The basis may be a row that comes later in the file, so the link is only queued
                // here. A missing element or a 0 queues nothing.
                if (read.Ok() && basis.value_or(0))
                    lauf.Danach(art.GetNummer(), [=, &lauf, zeile = art.GetNummer()] {
                        // By the time this runs other rows have been read, so the name for
                        // messages has to be set again. A basis that the unit hasn't is skipped
                        // with a good status, and the row stays without one.
                        lauf.wovon = "Zeile " + PtString(zeile);
                        return lauf.HatZeilen(name, *basis) ? SetzePlanbasis(lauf, zeile, planart, *basis)
                                                            : Status();
                    });
                return read;
            }};
}

// --- when it is paid

struct Zahlungsweise {
    // 0 is the plan itself, as ImPlan uses it; other numbers are plan alternatives.
    std::uint32_t alternative = 0;
    // With the twelve months at 0, the default says that everything is paid at once.
    double sofort = 100;
    double monate[12] = {};
    std::int32_t feste = 0;

    // Starts from the defaults and ignores the status, so they remain wherever GetLiquidKey sets
    // nothing.
    static Zahlungsweise Of(const TKostArt& art, std::uint32_t alternative) {
        Zahlungsweise zahlung{.alternative = alternative};
        (void)art.GetLiquidKey(zahlung.sofort, zahlung.monate, zahlung.feste,
                               static_cast<std::int32_t>(alternative), 0);
        return zahlung;
    }
    // Stores all terms of one alternative in a single call. To change one share, first get the
    // others with Of, or they are overwritten with defaults.
    void Setze(TKostArt& art) const {
        art.SetLiquidKey(sofort, monate, feste, static_cast<std::int32_t>(alternative));
    }
};

// Writes only what differs from paying at once, and sets the rest when reading. With 70 at once
// and 30 in the second month the file has Sofortgeldfluss 70 and Monat2 30; reading it gives these
// two and 0 for the other eleven months.
Elemente<Zahlungsweise> Anteile() {
    Wertform<double> sofort = ImmerBetrag(), monat = models::Betrag();
    // 100 is left out, but 0 is written, since a missing element would read as 100.
    sofort.schreibe = [](const double& anteil) {
        return anteil == 100 ? std::nullopt : std::optional(PtString(anteil));
    };
    sofort.fehlend = 100;
    monat.fehlend = 0;
    Elemente<Zahlungsweise> alle{Wert("Sofortgeldfluss", &Zahlungsweise::sofort, sofort, Zahlweise)};
    // The names count from 1 and the array from 0, so Monat1 is monate[0] and Monat12 is
    // monate[11].
    for (std::size_t i = 0; i < 12; ++i)
        alle.push_back(Wert<Zahlungsweise>(("Monat" + PtString(i + 1)).Utf8().c_str(),
                                           [i](const Zahlungsweise& von) { return von.monate[i]; },
                                           [i](Zahlungsweise& von, double anteil) { von.monate[i] = anteil; },
                                           monat, Zahlweise));
    return alle;
}

Elemente<TKostArt> ImPlan() {
    Elemente<Zahlungsweise> liste = Anteile();
    // FestVerteilt goes between Sofortgeldfluss and Monat1. It belongs to the plan itself only;
    // the list for alternatives has no such element.
    liste.insert(liste.begin() + 1,
                 Wert<Zahlungsweise>(
                     "FestVerteilt", [](const Zahlungsweise& von) { return von.feste != 0; },
                     [](Zahlungsweise& von, bool an) { von.feste = an; }, Schalter(), Kalendermonat));
    // The terms are taken out as a whole, changed and stored back as a whole, because the row
    // takes them only together.
    return VomTeil<TKostArt>([](const TKostArt& art) { return Zahlungsweise::Of(art, 0); },
                             [](TKostArt& art, const Zahlungsweise& neue) { neue.Setze(art); }, liste);
}

// Of plan alternatives that have terms of their own.
Element<TKostArt> Alternativen() {
    return Teile<TKostArt>(
        "Planalternative",
        [](const TKostArt& art) {
            std::vector<Zahlungsweise> alle;
            for (const std::int32_t alternative : art.GetLiquidAlternativen())
                alle.push_back(Zahlungsweise::Of(art, static_cast<std::uint32_t>(alternative)));
            return alle;
        },
        [](TKostArt& art, const std::vector<Zahlungsweise>& alle) {
            // Sets each alternative by its own number. That is why Nr is required below: without
            // it the shares couldn't be assigned to any plan.
            for (const Zahlungsweise& zahlung : alle) zahlung.Setze(art);
        },
        Zusammen<Zahlungsweise>({{Wert("Nr", &Zahlungsweise::alternative, Noetig(Nummer()))}, Anteile()}));
}

// --- VAT

using Steuersaetze = std::vector<TKostArt::TaxValidity>;

// The first one is that from before.
Steuersaetze SaetzeOf(const TKostArt& art) {
    // One more than the count, for the rate that holds before the first dated one. With two dated
    // rates there are three entries: index 0 is the early rate, 1 and 2 are the dated ones.
    Steuersaetze saetze(static_cast<std::size_t>(art.CountSteuerBindung()) + 1);
    for (std::size_t i = 0; i < saetze.size(); ++i)
        (void)art.GetSteuerBindung(saetze[i].satz, saetze[i].ab, static_cast<std::int32_t>(i));
    return saetze;
}

// An element for each rate, with its month or "Start" as its name.
Element<TKostArt> Steuertabelle() {
    static constexpr const char* name = "Steuer";
    return {[](const TKostArt& art, QZXMLItem& item, Stammlauf&) {
                const Steuersaetze saetze = SaetzeOf(art);
                // A single rate of 0 needs no table. A single rate other than 0 is written, as
                // "Start".
                if (saetze.size() == 1 && IsNull(saetze.front().satz)) return;
                QZXMLItem& tabelle = item.AddItem(name);
                // Beginn writes a text for every date, the empty one included, so its result can
                // be used without a test.
                for (const auto& [ab, satz] : saetze) tabelle.AddItem(*Beginn().schreibe(ab), satz);
            },
            [](TKostArt& art, const QZXMLItem& item, Stammlauf& lauf) {
                Status result;
                const QZXMLItem* const tabelle = item.SearchSubItem(name);
                // Without a table, or with an empty one, the rates stay as they are, including one
                // just set from Mehrwertsteuersatz.
                if (!tabelle || tabelle->Count() == 0) return result;
                // Starts from the rates of the row, so a table without "Start" keeps the early
                // one. For a new row, "Start" 19 and "01.2030" 21 replace the first entry with 19
                // and append a second.
                Steuersaetze saetze = SaetzeOf(art);
                for (const auto& eintrag : tabelle->Items()) {
                    // The name of the element carries the date and its text the rate. A name that
                    // is no date is reported without touching the result; an unreadable rate goes
                    // into the result. Either way the loop goes on with the next entry.
                    const std::optional<PtDate> ab = Beginn().lies(eintrag->Name());
                    const std::optional<double> satz = ImmerBetrag().lies(eintrag->Text());
                    if (!ab)
                        lauf.Unbekannt(name, eintrag->Name());
                    else if (!satz)
                        result |= lauf.Unlesbar(name, eintrag->Text());
                    else if (ab->IsEmpty())
                        saetze.front().satz = *satz;
                    else
                        saetze.push_back({*ab, *satz});
                }
                // The rates are handed over once, after the whole table was read, as
                // SetSteuersaetze takes the complete list.
                art.SetSteuersaetze(saetze);
                return result;
            },
            [](const TKostArt& art, const TKostArt& modell) { return SaetzeOf(art) == SaetzeOf(modell); },
            [](TKostArt& art, const TKostArt& modell) { art.SetSteuersaetze(SaetzeOf(modell)); }, Steuer};
}

// --- the accounts that feed it

struct Konten {
    std::int32_t quelle = 0;
    double von = 0;
    double bis = 0;
    Feinsteuerung fein;
};

Elemente<Konten> Kontenelemente() {
    // Each switch is one bit of arten. Reading "0" for Haben clears that bit and leaves Soll and
    // Anfangsbestand alone; a missing element leaves its own bit as it is.
    const auto schalter = [](const char* name, Feinsteuerung::Art art) {
        return Wert<Feinsteuerung>(
            name, [art](const Feinsteuerung& fein) { return (fein.arten & art) != 0; },
            [art](Feinsteuerung& fein, bool an) { fein.arten = an ? fein.arten | art : fein.arten & ~art; },
            EinsNull());
    };
    const Elemente<Feinsteuerung> feinsteuerung{
        schalter("Soll", Feinsteuerung::Soll),
        schalter("Haben", Feinsteuerung::Haben),
        schalter("Anfangsbestand", Feinsteuerung::Anfangsbestand),
        Wert("MitUnterkonten", &Feinsteuerung::mitUnterkonten, EinsNull()),
        Wert("Unterkonten", &Feinsteuerung::unterkonten, Text()),
    };
    // The words in capitals are written; the others are only read.
    const auto quelle = Wort<std::int32_t>({{"FIBU", 0},
                                            {"LOHN", 1},
                                            {"EXTERN", 2},
                                            {"KANZLEI", 3},
                                            {"Fibu", 0},
                                            {"Lohn", 1},
                                            {"Extern", 2},
                                            {"Kanzlei", 3}});
    // Noetig also takes back the leniency of Wort, so an unknown source refuses the file instead
    // of leaving 0, which would mean FIBU.
    return {Wert("Typ", &Konten::quelle, Noetig(quelle)),
            Wert("Von", &Konten::von, Noetig(ImmerBetrag())),
            Wert("Bis", &Konten::bis, Noetig(ImmerBetrag())),
            {[=](const Konten& konten, QZXMLItem& item, Stammlauf& lauf) {
                 // The fine control is written only if it differs from the default. Then all its
                 // switches appear, as "1" or "0", since EinsNull writes both.
                 if (konten.fein != Feinsteuerung()) Schreibe(konten.fein, feinsteuerung, item, lauf);
             },
             [=](Konten& konten, const QZXMLItem& item, Stammlauf& lauf) {
                 return Lies(konten.fein, feinsteuerung, item, lauf);
             }}};
}

// A range that touches others is named and left out.
Status LegeAn(Stammlauf& lauf, std::uint32_t zeile, const Konten& konten) {
    Ref<TKontenbereich> neu;
    const Status created = lauf.konten.CreateKontenbereich(zeile, konten.quelle, konten.von, konten.bis,
                                                           neu.Out(), false, konten.fein);
    // Only Failed becomes a message. Any other status goes back unchanged, and the loop in
    // Kontenbereiche ends at the first one that isn't Ok.
    if (created != Status::Failed) return created;
    GetMessageQueue().Error() << "Ein Kontenbereich der Kostenartenzeile " << zeile
                              << " konnte nicht importiert werden.";
    return Status::Done;
}

Element<TKostArt> Kontenbereiche() {
    static constexpr const char* name = "Konten";
    return {
        [liste = Kontenelemente()](const TKostArt& art, QZXMLItem& item, Stammlauf& lauf) {
            std::vector<Konten> alle;
            for (const Ref<TKontenbereich>& bereich : lauf.KontenOf(art.GetNummer()))
                alle.push_back({bereich->GetIKz(), bereich->GetVon(), bereich->GetBis(), bereich->Fein()});
            // A row without ranges gets no "Konten" element at all, rather than an empty one.
            if (!alle.empty()) SchreibeTeile(alle, "Konto", liste, item.AddItem(name), lauf);
        },
        [liste = Kontenelemente()](TKostArt& art, const QZXMLItem& item, Stammlauf& lauf) {
            const QZXMLItem* const konten = item.SearchSubItem(name);
            if (!konten) return Status();
            std::vector<Konten> alle;
            // The ranges are only collected here. The queued step gets its own copy of them,
            // because this list is gone when it runs.
            const Status read = LiesTeile(alle, {}, liste, *konten, lauf);
            // The row is stored when all of it was read.
            lauf.Danach(art.GetNummer(), [&lauf, zeile = art.GetNummer(), alle] {
                Status created;
                // Creates the ranges in the order of the file, each through LegeAn.
                for (const Konten& bereich : alle)
                    if (created.Ok()) created = LegeAn(lauf, zeile, bereich);
                return created;
            });
            return read;
        }};
}

// --- formulas

// The engine would pass over terms that it can't read.
bool IstLesbar(const QZXMLItem& formel) {
    // Tries each term on a throwaway node, and one that fails is enough. A definition without a
    // "Formel" element passes, as there is nothing to misread.
    const QZXMLItem* const terme = formel.SearchSubItem("Formel");
    return !terme || std::ranges::all_of(terme->Items(), [](const auto& term) {
        return TKostRechenNode().FromXml(*term, AlleZeilen).Ok();
    });
}

// "Zeile 41O0"
PtString Unlesbares(const QZXMLItem& item) {
    PtString text;
    // Finds the text to show for a formula that was refused. At an operand that can't be read, the
    // texts of all its children are joined with blanks; above that, the search goes down the tree
    // and keeps the first text it finds. If every operand can be read, the result is empty.
    const bool isOperand = item.Name() == "Definition" && !TKostOperand().FromXml(item).Ok();
    for (const auto& child : item.Items())
        if (isOperand || text.IsEmpty()) AddPart(text, isOperand ? child->Text() : Unlesbares(*child), " ");
    return text;
}

// As it is stored, so that whatever it says goes along.
Element<TKostKennZahl> Formel() {
    static constexpr const char* name = "Formeldefinition";
    return {[](const TKostKennZahl& kennzahl, QZXMLItem& item, Stammlauf&) {
                PtBlob formel;
                QZXMLTree xml;
                (void)kennzahl.GetRechenTree(); // refuses one that is damaged
                // Without a formula, or with one that can't be read as XML, nothing is written.
                // The root is cloned because the tree ends with this function.
                if (kennzahl.GetXmlFormelBlob(formel).Ok() && xml.ReadBlob(formel).Ok())
                    item.AddItem(xml.GetRootItem()->Clone());
            },
            [](TKostKennZahl& kennzahl, const QZXMLItem& item, Stammlauf& lauf) -> Status {
                const QZXMLItem* const formel = item.SearchSubItem(name);
                // The row itself is kept; it just has no formula from the file, and the user is
                // told so.
                if (!formel) {
                    GetMessageQueue().Error()
                        << "Die Formel für Ergebniszeile " << kennzahl.GetNummer()
                        << " wurde nicht importiert. Die XML-Datei hat ein altes Format. "
                           "Bitte besorgen Sie sich eine XML-Datei im aktuellen Format durch erneuten Export "
                           "des Modells.";
                    return Status::Done;
                }
                PtBlob text;
                // The order matters: the terms are tested first, and a formula is stored only
                // after it was found readable and turned into a blob. The first step that fails
                // ends the chain.
                const bool gesetzt = IstLesbar(*formel) &&
                                     QZXMLTree(formel->Clone()).WriteToBlob(text).Ok() &&
                                     kennzahl.SetXmlFormelBlob(text).Ok();
                // If a later step failed although all operands can be read, the name of the
                // element is all that the message can tell.
                return gesetzt ? Status() : lauf.Unlesbar(name, Unlesbares(*formel));
            }};
}

// --- allocation

Elemente<Gueltigkeit> Umlageregel() {
    // Makes an element of a validity from a field of its rule. The member pointer is captured, so
    // reading and writing reach the same field.
    const auto regel = [](const char* name, auto feld, auto form) {
        return Wert<Gueltigkeit>(
            name, [feld](const Gueltigkeit& von) { return von.regel.*feld; },
            [feld](Gueltigkeit& von, const auto& wert) { von.regel.*feld = wert; }, form);
    };
    // The element names resemble those of the distribution keys, but the codes are mapped
    // differently: here "Betrag" is 0, and a 0 is written instead of being left out. The two lists
    // can't be exchanged.
    return {
        regel("Bezugszeile", &Verteilregel::bezugszeile, ImmerNummer()),
        regel("BetragMenge", &Verteilregel::basis, Wort<std::int32_t>({{"Betrag", 0}, {"Menge", 1}})),
        regel("Periode", &Verteilregel::periode,
              Wort<std::int32_t>({{"Monat", 0}, {"Jahr", 1}, {"Alle Jahre", 2}, {"Summe Umlagemonate", 3}})),
        regel("Wertebereich", &Verteilregel::wertebereich,
              Wort<std::int32_t>({{"Alles", 0}, {"Positiv", 1}, {"Negativ", 2}})),
        regel("AutoAufteilung", &Verteilregel::automatisch, EinsNull()),
        regel("Inaktiv", &Verteilregel::inaktiv, EinsNull()),
        regel("NachBereichAufteilen", &Verteilregel::nachBereich, EinsNull()),
        regel("BereichAufteilung", &Verteilregel::bereich, ImmerNummer()),
        Empfaengerliste(ImmerNummer()),
    };
}

} // namespace

Status models::SetzePlanbasis(Stammlauf& lauf, std::uint32_t zeile, std::int32_t planart,
                              std::uint32_t basis) {
    Ref<TKostZeile> abhaengige;
    const Status found = lauf.kreis.GetZeile(abhaengige.Out(), static_cast<std::int32_t>(zeile));
    // A row of another kind gives no cost type. What comes back then is the status of the lookup,
    // so such a row is passed over without a message if it was found.
    const auto art = abhaengige.As<TKostArt>();
    if (!art) return found;
    // Filled inside the change below, so there are two results: whether the basis was accepted,
    // and whether the record was saved. A refused basis is only reported, and the caller gets the
    // status of saving.
    Status set;
    // The row is a new one, so nobody who shares it has planned anything.
    const Status saved = ChangeRecord(
        art->GetRecord(), [&] { set = art->SetBaseLineDep(planart, basis, &lauf.kreis, &lauf.stufen); });
    art->SetUnchanged();
    if (!set.Ok())
        GetMessageQueue().Error() << "Die Kostenart " << zeile << " kann nicht nach Zeile " << basis
                                  << " geplant werden. Das wurde nicht übernommen.";
    return saved;
}

// The setter for QuelleKostenstelle. The answer -2 from SetQuelleKstNr is taken as success, so it
// doesn't refuse the file; all others are passed on.
Status models::SetzeQuelle(TKostUmlage& umlage, std::uint32_t kst) {
    constexpr std::int32_t dientAnderer = -2;
    const Status set = umlage.SetQuelleKstNr(kst);
    return set == dientAnderer ? Status() : set;
}

// --- the kinds

const Elemente<TKostArt>& models::Kostenartelemente() {
    using T = TKostArt;
    // The older, single form of the rate: it shows and sets only the one from before the dated
    // rates. It stands ahead of Steuertabelle, whose "Start" entry is the later word on the same
    // value.
    static const Elemente<T> steuersatz{Wert<T>(
        "Mehrwertsteuersatz", [](const T& art) { return SaetzeOf(art).front().satz; }, &T::SetSteuersatz,
        models::Betrag())};
    // These elements hang on the row being liquid, see Wenn below.
    static const Elemente<T> zahlung = Zusammen<T>({
        {Wert<T>({"Erlöszeile", "Erlößzeile"}, &T::IsErloes, &T::SetErloes, Schalter(), Erloes)},
        steuersatz,
        ImPlan(),
        {Steuertabelle()},
    });
    // Older files name a statistics row. Planning keys, which took their place, don't travel.
    Wertform<std::uint32_t> saisonkurve = Nummer();
    // The element is still read from older files, but never written.
    saisonkurve.schreibe = [](const std::uint32_t&) { return std::nullopt; };
    // Order counts here: Liquiditätswirksam stands before the payment elements, whose condition
    // asks the row for exactly that switch. Moving it behind them would make the condition see the
    // old value.
    static const Elemente<T> alle = Zeilenelemente<T>({
        {
            Wert<T>("Fixkostenart", &T::IsFixPercent, &T::SetFixPercent,
                    Wort<bool>({{"Prozentual", true}, {"FixBetrag", false}}), Fixkosten),
            Wert<T>("Fixkostenbetrag", &T::GetFix, &T::SetFix, models::Betrag(), Fixkosten),
            Wert<T>("Planhochrechnung", &T::GetUebernahme, &T::SetUebernahme,
                    Wort<std::int32_t>({{"Normal", 0}, {"Ist", 1}, {"Plan", 2}, {"Keine", 3}, {"Kurve", 4}}),
                    Jahreswechsel),
            Wert<T>("PlanZuschlag", Zuschlag, &T::SetUeberZuschlag, models::Betrag(), Jahreswechsel),
            Wert<T>("Planverteilung", &T::GetUeberVerteilung, &T::SetUeberVerteilung,
                    Wort<std::int32_t>({{"Normal", 0}, {"Glättung", 1}, {"Schlüssel", 2}}), Jahreswechsel),
            Planbasis("Prozentplanung", T::Prozentual),
            Planbasis("Wareneinsatzprognose", T::Wareneinsatz),
            Vorzeichenumkehr(),
            Wert<T>("StatZeileSaisonkurve", &T::GetStatZeileSaison, &T::SetStatZeileSaison, saisonkurve),
            Wert<T>("Liquiditätswirksam", &T::IsLiquid, &T::SetLiquid, Schalter(), Liquiditaet),
        },
        Wenn<T>(&T::IsLiquid, zahlung),
        {
            Wert<T>("KontoTaxonomie", KontoTaxonomie, &T::SetKontoTaxonomie, Text(), Taxonomie),
            Kontenbereiche(),
            Kumulierungsart(),
            Wertuebernahme(),
            Standardprognose(),
            Wert<T>("PlanInWährung", &T::GetPlaneingabeWaehrung, &T::SetPlaneingabeWaehrung, Schalter()),
            Wert<T>("Planwährung", &T::GetWaehrungISO, &T::SetWaehrungISO, Text()),
            Alternativen(),
        },
    });
    return alle;
}

const Elemente<TKostArt>& models::Statistikelemente() {
    using T = TKostArt;
    // The same fields as for cost types, but partly with other words: code 1 of Planhochrechnung
    // is "Ist" there and "Ist als Plan" here. A word of the other kind is unknown here and leaves
    // the value as it is.
    static const Elemente<T> alle = Zeilenelemente<T>({{
        Kumulierungsart(),
        Wert<T>("Planhochrechnung", &T::GetUebernahme, &T::SetUebernahme,
                Wort<std::int32_t>({{"keine Angabe", 0},
                                    {"Ist als Plan", 1},
                                    {"alte Planwerte", 2},
                                    {"kein Auto", 3},
                                    {"Kurve", 4}}),
                Jahreswechsel),
        Wert<T>("Planzuschlag", Zuschlag, &T::SetUeberZuschlag, models::Betrag(), Jahreswechsel),
        Wert<T>("Planaufteilung", &T::GetUeberVerteilung, &T::SetUeberVerteilung,
                Wort<std::int32_t>({{"ohne", 0}, {"Glättung", 1}, {"Schlüssel", 2}}), Jahreswechsel),
        Wertuebernahme(),
        Vorzeichenumkehr(),
        Standardprognose(),
    }});
    return alle;
}

const Elemente<TKostArt>& models::Textelemente() {
    // Text rows have no elements of their own, only the shared names, the comparison row and the
    // translations.
    static const Elemente<TKostArt> alle = Zeilenelemente<TKostArt>({});
    return alle;
}

const Elemente<TKostKennZahl>& models::Kennzahlelemente() {
    using T = TKostKennZahl;
    Wertform<bool> umkehr = Schalter();
    // Written as "1" instead of an element without text. Reading stays that of Schalter, so a
    // missing element still means off.
    umkehr.schreibe = [](const bool& an) { return an ? std::optional(PtString("1")) : std::nullopt; };
    static const Elemente<T> alle = Zeilenelemente<T>({{
        Wert<T>("Abweichungswarnung", &T::GetWarnState, &T::SetWarnState, Zahl()),
        Wert<T>("Vorzeichenumkehr", &T::IsVorzeichenumkehr, &T::SetVorzeichenumkehr, umkehr),
        Formel(),
    }});
    return alle;
}

const Elemente<TKostUmlage>& models::Umlageelemente() {
    using T = TKostUmlage;
    // An unknown or missing Umlageverfahren refuses the file, since Noetig overrides the leniency
    // of Wort. Umlagestufe is written even when it is 0, while the source cost centre and source
    // row are left out then.
    static const Elemente<T> alle = Zeilenelemente<T>({{
        Wert<T>("Umlageverfahren", &T::GetUmlVerfahren, &T::SetUmlVerfahren,
                Noetig(Wort<std::int32_t>({{"nach Bezugswerten", T::NachBezugswerten},
                                           {"nach Prozent", T::NachProzent},
                                           {"simultane Leistungsverrechnung", T::Simultan},
                                           {"manuelle Umlage", T::Manuell},
                                           {"Verrechnungspreisverfahren", T::Verrechnungspreis}}))),
        Wert<T>(
            "Umlagestufe", [](const T& umlage) { return static_cast<std::uint32_t>(umlage.GetStufe()); },
            &T::SetStufe, ImmerNummer()),
        Wert<T>("QuelleKostenstelle", &T::GetQuelleKstNr, SetzeQuelle, Nummer()),
        Wert<T>("QuelleZeile", &T::GetQuelleZeileNr, &T::SetQuelleZeileNr, Nummer()),
        Wert<T>("IBL", &T::GetIBL, &T::SetIBL, models::Betrag()),
        Gueltigkeiten<T>([](const T& umlage) { return umlage.Regeln(); }, Umlageregel()),
    }});
    return alle;
}

} // namespace zerna
