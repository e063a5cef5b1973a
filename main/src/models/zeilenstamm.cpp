// The rows of a unit in files, their copies and their alignment with a model.
#include "models/abschnitte.h"

#include "objectdb/readfailure.h"
#include "reportdefs/auswertung.h"
#include "rows/zeilenverwaltung.h"
#include "zeilenelemente.h"
#include "zeilenlauf.h"

#include <iterator>

inline namespace zerna {

using namespace models;

namespace {

// By TKostZeile::Type.
constexpr const char* zeilenarten[] = {"Kostenartenzeile", "Ergebniszeile", "Umlagezeile", "Statistikzeile",
                                       "Textzeile"};

// Hands a row to `f` as what it is, with the elements of its kind.
template<class F> auto AlsArt(TKostZeile& zeile, F f) {
    // The two special kinds are told by their class. Whatever is left is taken for a TKostArt
    // without a test, so a new row class needs its own cast ahead of the last return. Three kinds
    // share TKostArt and differ only in their list of elements, with text as the fallback. `f`
    // must return the same type for each class.
    if (auto* const kennzahl = dynamic_cast<TKostKennZahl*>(&zeile)) return f(*kennzahl, Kennzahlelemente());
    if (auto* const umlage = dynamic_cast<TKostUmlage*>(&zeile)) return f(*umlage, Umlageelemente());
    return f(static_cast<TKostArt&>(zeile), zeile.IsKostenart()   ? Kostenartelemente()
                                            : zeile.IsStatistik() ? Statistikelemente()
                                                                  : Textelemente());
}

// In a compact project nothing is allocated.
std::vector<Ref<TKostZeile>> Vorlagen(const Stammlauf& lauf, TBasisKostKreis& modell) {
    // The list is a copy, so erasing from it takes nothing away from the model. It is the
    // receiving unit that decides whether allocation rows are dropped, not the model.
    std::vector<Ref<TKostZeile>> alle = modell.GetZeilenVerwaltung()->Alle();
    if (TKostAuswertung::IsKompakt(lauf.kreis))
        std::erase_if(alle, [](const Ref<TKostZeile>& zeile) { return zeile->IsUmlagezeile(); });
    return alle;
}

// --- files

Status SchreibeZeilen(Stammlauf& lauf, QZXMLItem& item) {
    for (const Ref<TKostZeile>& zeile : lauf.kreis.GetZeilenVerwaltung()->Alle()) {
        // The type is the index into `zeilenarten`, and LiesZeile turns the position of the name
        // back into the type. The order of that array must therefore follow TKostZeile::Type.
        QZXMLItem& ding = item.AddItem(zeilenarten[zeile->GetType()]);
        ding.AddItem("Nr", zeile->GetNummer());
        AlsArt(*zeile, [&](const auto& eigene, const auto& liste) { Schreibe(eigene, liste, ding, lauf); });
    }
    // The loop keeps no status of its own, so this answer is the only result of writing.
    return AnswerFailedReadOf(*lauf.kreis.GetMandantBase());
}

// What the terms of a formula are computed from.
void PruefeBezuege(const std::vector<TKostRechenNode>& terme, Stammlauf& lauf) {
    // Goes down through nested terms until there are no operands left. The results of the checks
    // are dropped, so a reference that isn't there does not end the walk.
    for (const TKostRechenNode& term : terme) {
        // A sum with more than one operand is a range: operand 0 holds its first row and operand 1
        // its last. A sum over the rows 100 to 199 is checked once as 100 and 199, while a single
        // row is passed with 0 as its end.
        const bool isBereich = term.operation == TKostRechenNode::Summe && term.operanden.size() > 1;
        const TKostOperand& erste = isBereich ? term.operanden[0].wert : term.wert;
        if (erste.art != TKostOperand::Zeile) {
            PruefeBezuege(term.operanden, lauf);
        } else if (erste.kreis == -1) { // another unit may get its rows later
            (void)lauf.HatZeilen("Zeile der Formel", erste.zeile,
                                 isBereich ? term.operanden[1].wert.zeile : 0);
            (void)lauf.HatStellen("Kostenstelle der Formel", erste.kst);
        }
    }
}

// The row hands out none that isn't there.
void PruefeBezuege(const TKostUmlage& umlage, Stammlauf& lauf) {
    // The source cost centre is checked for manual rows too, so this has to stay ahead of the
    // return below.
    const auto& record = static_cast<const Kostumlage&>(*umlage.GetRecord());
    (void)lauf.HatStellen("QuelleKostenstelle", record.m_ulQuelleKSt);
    if (umlage.GetUmlVerfahren() == TKostUmlage::Manuell) return; // people say who gets what
    (void)lauf.HatZeilen("QuelleZeile", record.m_ulQuelleZeile);
    // The rules of distribution are kept by date, and each of them may name another reference row,
    // so the older ones are checked as well.
    for (const PtDate& stand : umlage.Regeln().GetStaende()) {
        const Verteilregel regel = umlage.Regeln().Get(stand);
        (void)lauf.HatZeilen("Bezugszeile", regel.bezugszeile);
        // The range of cost centres is looked at only where the rule distributes by it.
        if (regel.nachBereich) (void)lauf.HatStellen("BereichAufteilung", regel.bereich);
    }
}

// Runs from Nachholen, after the rows have been read. Only the lookup of the row decides the
// result; what the reference checks find does not change it.
Status PruefeBezuege(std::uint32_t nummer, Stammlauf& lauf) {
    // Rows read in the meantime have overwritten `wovon`, so it is set again before anything is
    // told.
    lauf.wovon = "Zeile " + PtString(nummer);
    Ref<TKostZeile> zeile;
    // The row is fetched again by its number, because the reference that LiesZeile had was valid
    // for its callback only.
    const Status found = lauf.kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer));
    if (const auto kennzahl = zeile.As<TKostKennZahl>())
        PruefeBezuege(kennzahl->GetLesbareFormel().terme, lauf);
    if (const auto umlage = zeile.As<TKostUmlage>()) PruefeBezuege(*umlage, lauf);
    return found;
}

// Reads one row and leaves two things for later: its references, through Danach, and its season
// curve, through `mitSaisonkurve`.
Status LiesZeile(Stammlauf& lauf, const QZXMLItem& item, std::vector<Ref<Kostenart>>& mitSaisonkurve) {
    // The number is not known yet, so messages up to the range check name the row by its element
    // and its name.
    lauf.wovon = item.Name() + " \"" + item.Get("Name") + "\"";
    // The position found here becomes the type of the new row, for instance 2 for "Umlagezeile".
    const auto* const art = std::ranges::find(zeilenarten, item.Name());
    if (art == std::end(zeilenarten)) return lauf.Unlesbar("Zeile", item.Name());
    std::optional<std::uint32_t> nummer;
    if (const Status read = LiesWert(nummer, "Nr", Noetig(ImmerNummer()), item, lauf); !read.Ok())
        return read;
    // Checked before the row is made: 0 and numbers above LetzteNummer are refused, which also
    // keeps the cast to a signed number further down within range.
    if (*nummer < 1 || *nummer > std::uint32_t{TKostZeilenVerwaltung::LetzteNummer})
        return lauf.Unlesbar("Nr", *nummer);

    lauf.wovon = "Zeile " + PtString(*nummer);
    bool isFrei = false;
    const Status created = lauf.kreis.GetZeilenVerwaltung()->CreateZeile(
        *nummer, static_cast<std::int32_t>(art - zeilenarten), [&](TKostZeile& neue) {
            // That the callback runs at all is the sign that the number was free. Where it does
            // not run, the row is reported as a duplicate and `created` is not returned.
            isFrei = true;
            const Status read = AlsArt(
                neue, [&](auto& eigene, const auto& liste) { return Lies(eigene, liste, item, lauf); });
            auto* const record = RecordAs<Kostenart>(neue.GetRecord());
            // Planning keys can be converted only when the rows are there, so the record is held
            // in a Ref until LiesZeilen gets to it.
            if (record && record->m_ulStatZeileSaison) mitSaisonkurve.push_back(Ref<Kostenart>::Hold(record));
            return read;
        });
    if (!isFrei) return lauf.Mehrfach("Zeile");
    // A formula may name a row that comes later in the file, so its references wait. The number is
    // captured by value since the local one is gone by then; `lauf` has to outlive the task.
    lauf.Danach(*nummer, [&lauf, nummer = *nummer] { return PruefeBezuege(nummer, lauf); });
    return created;
}

// Works in three steps that build on each other: the rows, then the postponed checks, then the
// planning keys. A failure in one step keeps the next from starting.
Status LiesZeilen(Stammlauf& lauf, const QZXMLItem& item) {
    Status result;
    std::vector<Ref<Kostenart>> mitSaisonkurve;
    const bool ohneUmlagen = TKostAuswertung::IsKompakt(lauf.kreis);
    // The results are gathered instead of returned at once, so that one run tells of the errors in
    // all rows. Allocation rows are passed over in a compact project without a message.
    for (const auto& zeile : item.Items())
        if (!ohneUmlagen || zeile->Name() != zeilenarten[TKostZeile::Umlage])
            result |= LiesZeile(lauf, *zeile, mitSaisonkurve);
    if (result.Ok()) result = lauf.Nachholen();
    if (!result.Ok() || mitSaisonkurve.empty()) return result;
    // The records are handed over as one set, so the conversion is called once and not for each
    // row.
    PtOnDemandSet<Kostenart> arten;
    for (const Ref<Kostenart>& record : mitSaisonkurve) arten.Append(*record);
    return lauf.kreis.KonvertierePlanschluessel(arten, true);
}

// --- copies

// Whose plan a cost type follows. What else its plan info says follows from detail plans.
void UebernimmPlanbasis(Stammlauf& lauf, const TKostArt& vorlage, TKostArt& neue) {
    // Stays 0 where the model's row follows no other, which ends the method after the plan info
    // has been cleared. That clearing is needed because Kopiere has copied the model's fields
    // before.
    std::uint32_t basis = 0;
    std::int32_t planart = 0;
    (void)vorlage.GetBaseLineDep(basis, planart);
    (void)neue.SetPlanInfo(TKostArt::OhneBasis, 0, 0, 0);
    if (!basis || !vorlage.IsKostenart()) return;
    // The detail plan itself is not copied, so the new row follows the same basis as a
    // Wareneinsatz instead.
    if (planart == TKostArt::Detailplan) planart = TKostArt::Wareneinsatz;
    // The basis may have a higher number than this row and not exist yet. SetzePlanbasis therefore
    // runs from Nachholen, with the values captured by copy.
    lauf.Danach(vorlage.GetNummer(), [&lauf, zeile = vorlage.GetNummer(), planart, basis] {
        return SetzePlanbasis(lauf, zeile, planart, basis);
    });
}

// With all that is not the unit's own business, such as bank accounts and planning keys.
Status Kopiere(Stammlauf& lauf, const TKostZeile& vorlage) {
    return lauf.kreis.GetZeilenVerwaltung()->CreateZeile(
        vorlage.GetNummer(), vorlage.GetType(), [&](TKostZeile& neue) {
            // This must come first, since it would overwrite whatever is reset below. A new field
            // that belongs to the unit alone has to be cleared after it.
            CopyFields(*vorlage.GetRecord(), *neue.GetRecord());
            (void)neue.SetZahlschluessel({});
            (void)neue.SetBankId(0);
            if (auto* const art = dynamic_cast<TKostArt*>(&neue)) {
                art->SetStatZeileSaison(0);
                // The cast of the model's row holds because the new row was created with the type
                // of that row.
                UebernimmPlanbasis(lauf, static_cast<const TKostArt&>(vorlage), *art);
            }
            auto* const umlage = dynamic_cast<TKostUmlage*>(&neue);
            if (!umlage) return Status();
            // Takes the source out of the copied record before it is set again, so that a refused
            // source leaves 0 behind. With 4711 in the model, the record holds 0 when SetzeQuelle
            // is called with 4711.
            return SetzeQuelle(*umlage,
                               std::exchange(static_cast<Kostumlage&>(*neue.GetRecord()).m_ulQuelleKSt, 0));
        });
}

Status KopiereZeilen(Stammlauf& lauf, TBasisKostKreis& modell) {
    Status copied = BereitFuerKopie(lauf);
    if (!copied.Ok()) return copied;
    // After the first failure the remaining rows are passed over, unlike in LiesZeilen.
    for (const Ref<TKostZeile>& vorlage : Vorlagen(lauf, modell))
        if (copied.Ok()) copied = Kopiere(lauf, *vorlage);
    // Sets the plan bases that Kopiere has postponed, now that each row they may point to has been
    // copied.
    if (copied.Ok()) copied = lauf.Nachholen();
    if (!copied.Ok()) return copied;
    (void)lauf.kreis.SetKontozuordnungFeinsteuerung(modell.IsKontozuordnungFeinsteuerung());
    // The accounts come last, when their rows exist and the unit has taken over the model's fine
    // control.
    TKontenbereiche konten(modell);
    return lauf.konten.CreateCopy(&konten);
}

// --- alignment

// "100 Löhne"
PtString NameOf(const TKostZeile& zeile) {
    return PtString(zeile.GetNummer()) + " " + zeile.GetBezeichnung(-1);
}

// Each entry joins a group of fields, the flag under which it is corrected and the text that tells
// of it. The lambdas copy the pointer `anders`, which stays valid because it points to a literal.
template<class T> std::vector<Unterschied<T>> Namensunterschiede() {
    constexpr const char* const anders = " unterscheidet sich von der des Modells: ";
    return {{Bezeichnung, Abgleich::Zeilennamen,
             [=](const T& zeile, const T& modell) {
                 return "Die Bezeichnung von Zeile " + NameOf(zeile) + anders + modell.GetBezeichnung(-1) +
                        ".";
             }},
            {Kurzbezeichnung, Abgleich::Zeilennamen, [=](const T& zeile, const T& modell) {
                 return "Die Kurzbezeichnung von Zeile " + PtString(zeile.GetNummer()) + " " +
                        KurzBezOf(zeile) + anders + KurzBezOf(modell) + ".";
             }}};
}

// Adds to the names what rows with values have in common.
template<class T> std::vector<Unterschied<T>> Zeilenunterschiede() {
    std::vector<Unterschied<T>> alle = Namensunterschiede<T>();
    alle.push_back({Vergleichszeile, Abgleich::Zeilenwerte, [](const T& zeile, const T& modell) {
                        return "Die Vergleichszeile " + PtString(zeile.GetVerglZeileNr()) + " von Zeile " +
                               zeile.GetNummer() +
                               " unterscheidet sich von der des Modells: " + modell.GetVerglZeileNr() + ".";
                    }});
    return alle;
}

// Of a kind of settings.
PtString Einstellungen(const TKostZeile& zeile, const PtString& welche) {
    return "In Zeile " + NameOf(zeile) + " wurden unterschiedliche " + welche + " festgestellt.";
}

std::vector<Unterschied<TKostArt>> Artunterschiede() {
    std::vector<Unterschied<TKostArt>> alle = Zeilenunterschiede<TKostArt>();
    // These groups differ only in their flag and a part of the text. For Fixkosten, row 100 gives
    // "In Zeile 100 Löhne wurden unterschiedliche Fixkosteneinstellungen festgestellt."
    constexpr struct {
        std::int32_t gruppe;
        std::uint32_t flag;
        const char* welche;
    } weitere[] = {
        {Fixkosten, Abgleich::Zeilenwerte, "Fixkosteneinstellungen"},
        {Kumulierung, Abgleich::Zeilenwerte, "Kumulierungseinstellungen"},
        {Jahreswechsel, Abgleich::Jahreswechsel, "Einstellungen für den Jahreswechsel"},
        {Vorzeichen, Abgleich::Zeilenwerte, "Einstellungen für die Vorzeichenumkehr"},
        {Liquiditaet, Abgleich::Liquiditaet, "Einstellungen für die Liquiditätswirksamkeit"},
        {Erloes, Abgleich::Liquiditaet, "Einstellungen für das Erlöskennzeichen"},
        {Kalendermonat, Abgleich::Liquiditaet, "Einstellungen für den fixen Kalendermonat"},
        {Zahlweise, Abgleich::Liquiditaet, "Einstellungen für die Zahlweise"},
        {Steuer, Abgleich::Liquiditaet, "Einstellungen für die USt./VSt."},
        {Taxonomie, Abgleich::Taxonomie, "Einstellungen für die typische Kontotaxonomie"},
    };
    // The text is copied into the lambda, which lives on in the list after this loop. The model's
    // row is ignored since the message names no values.
    for (const auto& [gruppe, flag, welche] : weitere)
        alle.push_back({gruppe, flag, [text = PtString(welche)](const TKostArt& art, const TKostArt&) {
                            return Einstellungen(art, text);
                        }});
    return alle;
}

// What a row of this kind is compared in. A text has no values to compare.
template<class T> const std::vector<Unterschied<T>>& Unterschiede(const T&) {
    // There is one list for each class, built on the first call and shared by all rows of that
    // class.
    static const std::vector<Unterschied<T>> alle = Zeilenunterschiede<T>();
    return alle;
}
// Preferred to the template for a TKostArt. That class also stands for texts, so the list is
// chosen for each row at run time.
const std::vector<Unterschied<TKostArt>>& Unterschiede(const TKostArt& art) {
    static const std::vector<Unterschied<TKostArt>> alle = Artunterschiede(),
                                                    texte = Namensunterschiede<TKostArt>();
    return art.IsText() ? texte : alle;
}

// "FIBU 4000 - 4999", and under fine control which postings on them count.
PtString KontenText(const TKontenbereich& bereich, bool feinsteuerung) {
    // The text is shown to people and is also what VergleicheKonten compares. A restriction left
    // out here would go unnoticed there.
    PtString text = bereich.GetText();
    if (!feinsteuerung || bereich.IsUneingeschraenkt()) return text;
    text += ", nur";
    if (bereich.GetSoll()) text += " Soll";
    if (bereich.GetHaben()) text += " Haben";
    if (bereich.GetAnfangsBestand()) text += " Anfangsbestand";
    if (bereich.GetMitUnterKonten()) text += " Unterkonten " + bereich.GetUnterKonten();
    return text;
}

// Each side is described under its own fine control, so units that differ in it can differ in
// these texts as well.
std::vector<PtString> KontenTexte(Stammlauf& lauf, std::uint32_t zeile) {
    std::vector<PtString> alle;
    for (const Ref<TKontenbereich>& bereich : lauf.KontenOf(zeile))
        alle.push_back(KontenText(*bereich, lauf.konten.IsFeinSteuerung()));
    return alle;
}

void VergleicheKonten(const TKostZeile& art, Stammlauf& lauf, Stammlauf& modell, std::uint32_t flags) {
    const std::vector<PtString> eigene = KontenTexte(lauf, art.GetNummer()),
                                vorlagen = KontenTexte(modell, art.GetNummer());
    // The order counts too: the same ranges in another order are told as a difference.
    if (eigene == vorlagen) return;
    GetMessageQueue().Error() << Einstellungen(art, "Einstellungen für die Kontenzuordnungen");
    GetMessageQueue().Error() << "Modelldaten:";
    for (const PtString& text : vorlagen) GetMessageQueue().Error() << text;
    GetMessageQueue().Error() << "Stammdaten:";
    for (const PtString& text : eigene) GetMessageQueue().Error() << text;
    // Without the flag it stays with the two lists. With it, the ranges are not changed here but
    // by GleicheZeilenAb, for all rows together.
    if (!(flags & Abgleich::Konten)) return;
    // One range of the model for which HatAndere holds is enough for the weaker message.
    const bool sindFrei =
        std::ranges::none_of(modell.KontenOf(art.GetNummer()), [&](const Ref<TKontenbereich>& vorlage) {
            return lauf.konten.HatAndere(*vorlage, modell.konten);
        });
    GetMessageQueue().Warn() << (sindFrei ? "Das wurde korrigiert."
                                          : "Das wurde korrigiert, soweit die Konten frei sind.");
}

Status GleicheZeileAb(TKostZeile& zeile, TKostZeile& vorlage, std::uint32_t flags) {
    // Must come before the cast of the model's row below, which relies on both rows being of the
    // same type.
    if (zeile.GetType() != vorlage.GetType()) {
        GetMessageQueue().Error() << "Die Zeile " << NameOf(zeile)
                                  << " des Kostkreises hat einen anderen Typ.";
        // Not a failure, so that the alignment goes on with the next row.
        return Status::Done;
    }
    return AlsArt(zeile, [&]<class T>(T& eigene, const Elemente<T>& liste) {
        return GleicheAb(eigene, static_cast<const T&>(vorlage), liste, Unterschiede(eigene), flags);
    });
}

Status GleicheZeilenAb(Stammlauf& lauf, TBasisKostKreis& modell, std::uint32_t flags, bool nurPruefen) {
    Status result = BereitFuerAbgleich(lauf, nurPruefen);
    // Corrections depend on their flags, so with none set the same run only tells of the
    // differences.
    if (nurPruefen) flags = 0;
    const LogGroup zusammen;
    // Gives access to the accounts of the model in the same way as to those of the unit.
    Stammlauf vorlagen(modell);
    for (const Ref<TKostZeile>& vorlage : Vorlagen(lauf, modell)) {
        if (!result.Ok()) return result;
        Ref<TKostZeile> zeile;
        if (!lauf.kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(vorlage->GetNummer())).Ok()) {
            result = ErgaenzeZeile(vorlage->GetNummer(), vorlage->GetBezeichnung(-1), flags,
                                   [&] { return Kopiere(lauf, *vorlage); });
            // A row just copied from the model has nothing left to compare, and one that is not
            // wanted has nothing to compare with.
            continue;
        }
        result = GleicheZeileAb(*zeile, *vorlage, flags);
        // Only cost types are compared in their accounts. This happens even if aligning the row
        // has failed, which ends the loop on its next turn.
        if (zeile->IsKostenart() && vorlage->IsKostenart()) VergleicheKonten(*zeile, lauf, vorlagen, flags);
    }
    // Rows added by Kopiere have postponed their plan bases, which can be set only now.
    if (result.Ok()) result = lauf.Nachholen();
    // The accounts wait until missing rows have been added. A mere check never gets here with the
    // flag set, since its flags are 0.
    return result.Ok() && flags & Abgleich::Konten ? lauf.konten.GleicheAb(vorlagen.konten) : result;
}

} // namespace

Status models::BereitFuerKopie(const Stammlauf& lauf) {
    // A copy needs a unit without rows, so whether there are any is passed along.
    return lauf.BereitFuerKopie("des Zeilenstammes", lauf.kreis.GetZeilenVerwaltung()->Alle().empty());
}

Status models::BereitFuerAbgleich(const Stammlauf& lauf, bool nurPruefen) {
    return lauf.BereitFuerAbgleich("des Zeilenstammes", nurPruefen);
}

// Makes these functions available as one section; apart from it, only the two checks above are
// visible outside.
const Abschnitt models::zeilenstamm{"Zeilenstamm", "Zeilen",      StammZeilen,    SchreibeZeilen,
                                    LiesZeilen,    KopiereZeilen, GleicheZeilenAb};

} // namespace zerna
