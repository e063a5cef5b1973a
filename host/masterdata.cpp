/*
 * Turns the lines of a data file into rows or cost centres of a unit. For each line the object
 * with its number is looked up or created, the line is checked against what that object is, and
 * the values are then set within Edit. What hangs on the object's number follows after that:
 * accounts and percentage planning for rows, members for areas. Row lines share one RowImport,
 * which carries state from line to line, while cost centre lines are taken independently. A column
 * that the file lacks leaves the old value alone, whereas one that is there but empty mostly
 * clears it or is refused.
 */
#include "masterdata.h"

#include "categorynotation.h"
#include "paymentnotation.h"
#include "rownotation.h"

#include "costcentres/kostenstellen.h"
#include "costcentres/skr51kfz.h"
#include "costcentres/stellenverwaltung.h"
#include "fwcore/xmltree.h"
#include "project/tkostprojectimp.h"
#include "rows/kontenbereiche.h"
#include "rows/kostart.h"
#include "rows/kostkennzahl.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/numbers.h"
#include "values/formelstufen.h"

#include <algorithm>
#include <set>

namespace {

// For messages: 5 and 5 give "5", 5 and 9 give "5 to 9".
PtString Named(std::uint32_t from, std::uint32_t to) {
    return from == to ? PtString(from) : PtString(from) + " to " + PtString(to);
}

// The position of the word in RowKinds is used as the row type itself, so that table must keep the
// order of the TKostZeile constants. Umlage has a place there too, but is refused, since a file
// can't make such rows.
std::int32_t ReadKind(const PtString& word) {
    const auto found = std::ranges::find_if(RowKinds, [&](const char* kind) { return word == kind; });
    const auto kind = static_cast<std::int32_t>(found - RowKinds.begin());
    if (found == RowKinds.end() || kind == TKostZeile::Umlage)
        throw Refused{"\"" + word + "\" is none of Kostenart, Kennzahl, Statistik and Text"};
    return kind;
}

// Art may be left empty: a new row then becomes a Kostenart, and an existing one keeps its type. A
// type that differs from the existing one is refused, never converted.
Ref<TKostZeile> FindOrCreateRow(TKostKreis& unit, const DataLine& line) {
    const std::int32_t number = ReadNumber(line, TKostZeilenVerwaltung::LetzteNummer);
    const PtString word = line["Art"];
    Ref<TKostZeile> row;
    if (!unit.GetZeile(row.Out(), number).Ok()) {
        const std::int32_t kind = word.IsEmpty() ? TKostZeile::Kostenart : ReadKind(word);
        Accept(unit.GetZeilenVerwaltung()->CreateZeile(row.Out(), number, kind));
    } else if (!word.IsEmpty() && row->GetType() != ReadKind(word)) {
        throw Refused{"row " + PtString(number) + " is there already, as " +
                      RowKinds[static_cast<std::size_t>(row->GetType())] + "; choose another number"};
    }
    return row;
}

// Formulas and percentage bases count in the same Formelstufen, so both end here when the chain
// gets longer than MaxStufen.
[[noreturn]] void RefuseLevels() {
    throw Refused{"more than " + PtString(TKostRechenTree::MaxStufen) +
                  " formulas would build on each other"};
}

// The statuses with a meaning for the user are turned into messages first, and Accept gets the
// rest. A number without a decimal part is read as a row: if the formula has 100 and there is no
// such row, the message suggests "100,0". For a missing range there is no such hint, as a range
// can't be meant as a constant.
void SetFormula(TKostKennZahl& figure, const PtString& text, TKostKreis& unit, Formelstufen& levels) {
    Zeilenbereich missing;
    const Status set = figure.SetFormel(ReadFormula(text), unit, missing, &levels);
    if (set == TKostKennZahl::ZeileFehlt)
        throw Refused{"there is no row " + Named(missing.von, missing.bis) +
                      (missing.von == missing.bis ? "; as a constant write " + PtString(missing.von) + ",0"
                                                  : PtString())};
    if (set == TKostKennZahl::FuehrtZurueck) throw Refused{"the formula leads back to its own row"};
    if (set == TKostKennZahl::ZuTief) RefuseLevels();
    Accept(set);
}

// The row whose plan this one's is a percentage of; 0 for a row that is planned in amounts.
std::uint32_t PercentBase(const TKostArt& row) {
    std::uint32_t base = 0;
    std::int32_t kind = 0;
    if (row.IsProzPlanung()) (void)row.GetBaseLineDep(base, kind);
    return base;
}

// A base of 0 takes the percentage away again. Depth is told apart from the other failures, which
// are all reported as an unsuitable base.
void SetPercentBase(TKostKreis& unit, TKostArt& row, std::uint32_t base, Formelstufen& levels) {
    const Status set =
        row.SetBaseLineDep(base ? TKostArt::Prozentual : TKostArt::OhneBasis, base, &unit, &levels);
    if (set == TKostArt::ZuTief) RefuseLevels();
    if (!set.Ok())
        throw Refused{"row " + PtString(base) + " is itself planned in percent, or made of this one"};
}

// What was planned before stays worth the same.
void PlanInPercentOf(TKostKreis& unit, TKostArt& row, std::uint32_t base, Formelstufen& levels) {
    // The old base is kept here because the row no longer knows it after SetPercentBase, and
    // converting back to amounts needs it. Going from base 100 to 200 takes two passes: the inner
    // call with 0 turns percentages of 100 into amounts, then the outer one turns those into
    // percentages of 200. The inner call can't recurse again, as its base is 0.
    const std::uint32_t before = PercentBase(row);
    // An unchanged base ends here, before the check of rights, so taking the same file again asks
    // for no more than the first columns do.
    if (base == before) return;
    CheckSeesAll(unit, "planning a row in percent changes the plan of all cost centres");
    // Asked before the old base is given up, so a row that can't take percentages is refused with
    // its plan untouched.
    if (base) Accept(row.NimmtProzente(&unit));
    if (base && before) PlanInPercentOf(unit, row, 0, levels);
    Edit(row, [&] { SetPercentBase(unit, row, base, levels); });
    Accept(unit.KonvertiereProzentplandaten(row.GetNummer(), base ? base : before,
                                            base ? Planumstellung::InProzent : Planumstellung::InBetraege));
}

// What a column says counts for some kinds of rows, and for the others there is nothing to say.
std::int32_t ReadSetting(const PtString& word, const std::vector<PtString>& words, bool hasIt,
                         const char* whoHasIt) {
    if (word.IsEmpty()) return 0;
    if (!hasIt) throw Refused{PtString("only ") + whoHasIt};
    return ReadWord(word, words);
}

// An empty word gives 0 and so resets the sign. For other kinds of rows it passes without effect,
// and only a word that says something is refused.
void SetSign(TKostZeile& row, const PtString& word) {
    const auto figure = Ref<TKostZeile>::Hold(&row).As<TKostKennZahl>();
    const bool isReversed =
        ReadSetting(word, RowSigns, figure || row.IsKostenart(), "a Kostenart or Kennzahl has a sign");
    if (figure)
        (void)figure->SetVorzeichenumkehr(isReversed);
    else if (row.IsKostenart())
        dynamic_cast<TKostArt&>(row).SetVorzUmkehr(isReversed);
}

// Positions 0, 1 and 2 in RowWarnings become the states 0, 1 and -1.
void SetWarning(TKostZeile& row, const PtString& word) {
    const auto figure = Ref<TKostZeile>::Hold(&row).As<TKostKennZahl>();
    const std::int32_t side =
        ReadSetting(word, RowWarnings, !!figure, "a Kennzahl says which side is a warning");
    if (figure) (void)figure->SetWarnState(side == 2 ? -1 : side);
}

// Here the position in RowsSummedOver is stored unchanged, so the order of those words fixes what
// SetKumType gets.
void SetSummedOver(TKostZeile& row, const PtString& word) {
    const std::int32_t over =
        ReadSetting(word, RowsSummedOver, row.IsStatistik(), "a Statistik says what it is summed over");
    if (row.IsStatistik()) dynamic_cast<TKostArt&>(row).SetKumType(over);
}

// Takes the rows of a file. One object for all of them knows the accounts, which are many, and how many
// formulas build on each other.
class RowImport {
public:
    RowImport(TKostKreis& unit, const Lines& lines)
        : m_unit(unit)
        , m_accounts(unit)
        , m_levels(unit) {
        // All numbers are gathered before the first line is taken, so that ReadCompared also knows
        // rows that are created later.
        for (const DataLine& line : lines) m_coming.insert(line["Nummer"]);
    }

    void Take(const DataLine& line);

private:
    void SetAccounts(const TKostZeile& row, const PtString& text);
    std::uint32_t ReadCompared(const PtString& text) const;

    TKostKreis& m_unit;
    TKontenbereiche m_accounts;
    Formelstufen m_levels;
    // Numbers as the file writes them. They are compared as text, so "0100" is not found when the
    // file announces "100".
    std::set<PtString> m_coming;
};

// Those of the financial accounting that feed a cost type.
void RowImport::SetAccounts(const TKostZeile& row, const PtString& text) {
    if (!row.IsKostenart() && !text.IsEmpty()) throw Refused{"only a Kostenart has accounts"};
    constexpr std::int32_t fromAccounting = 0;
    // The ranges of the line replace the former ones. Deleting comes first, and an empty column
    // therefore leaves the row without accounts.
    Accept(m_accounts.DeleteBereichePerNummer(row.GetNummer()));
    if (text.IsEmpty()) return;
    for (const TKostStelle::Intervall& range : ReadRanges(text)) {
        Ref<TKontenbereich> made;
        Accept(m_accounts.CreateKontenbereich(row.GetNummer(), fromAccounting, range.von, range.bis,
                                              made.Out()));
    }
}

// The total that rows are compared with is often made of them, so either may come first.
std::uint32_t RowImport::ReadCompared(const PtString& text) const {
    // If row 100 names 900 and the line for 900 is further down, 900 is returned without asking
    // the unit. A number that the file doesn't announce goes through ReadRow.
    const std::optional<std::uint32_t> number = ParseNumber32(text);
    return number && m_coming.contains(text) ? *number : ReadRow(text, m_unit);
}

// Formula and base are checked against the type of the row before Edit begins. The type is settled
// by then, because FindOrCreateRow has either created the row or compared its Art.
void RowImport::Take(const DataLine& line) {
    const Ref<TKostZeile> row = FindOrCreateRow(m_unit, line);
    const PtString formula = line["Formel"];
    if (row->IsErgebniszeile() && line.Has("Formel") && formula.IsEmpty())
        throw Refused{"a Kennzahl needs a formula"};
    if (!row->IsErgebniszeile() && !formula.IsEmpty()) throw Refused{"only a Kennzahl has a formula"};
    const std::uint32_t base = ReadRow(line["Prozent von"], m_unit);
    if (base && !row->IsKostenart()) throw Refused{"only a Kostenart is planned in percent"};
    Edit(*row, [&] {
        if (line.Has("Bezeichnung")) row->SetBezeichnung(line["Bezeichnung"]);
        if (!formula.IsEmpty()) SetFormula(*row.As<TKostKennZahl>(), formula, m_unit, m_levels);
        if (line.Has("Vorzeichen")) SetSign(*row, line["Vorzeichen"]);
        if (line.Has("Warnung")) SetWarning(*row, line["Warnung"]);
        if (line.Has("Summe über")) SetSummedOver(*row, line["Summe über"]);
        if (line.Has("Vergleichszeile")) row->SetVerglZeile(ReadCompared(line["Vergleichszeile"]));
        SetPayment(line, *row);
        // A new row gets its base right here. PlanInPercentOf below then finds the base unchanged
        // and returns, with no conversion and no demand to see all cost centres.
        if (base && row->IsNew())
            SetPercentBase(m_unit, *row.As<TKostArt>(), base, m_levels); // nothing is planned yet
    });
    if (line.Has("Konten")) SetAccounts(*row, line["Konten"]);
    // Without the column, base is 0 as well, just as for an empty field. Has keeps a file that
    // lacks it from turning percentage rows back into amounts.
    if (row->IsKostenart() && line.Has("Prozent von"))
        PlanInPercentOf(m_unit, *row.As<TKostArt>(), base, m_levels);
}

void SetMembers(TKostKreis& unit, TKostStelle& area, const PtString& text) {
    // SetMitglieder leaves here what stood in the way: a range of missing cost centres, or in von
    // the number that would make the area contain itself.
    TKostStelle::Intervall obstacle;
    const Status set = TKostStellen(unit, TKostStellen::AlleArten, PtDate(0))
                           .SetMitglieder(area, ReadRanges(text), obstacle);
    if (set == TKostStellen::StelleFehlt)
        throw Refused{"there is no cost centre " + Named(obstacle.von, obstacle.bis)};
    if (set == TKostStellen::EnthaeltBereich)
        throw Refused{PtString(obstacle.von) + " can't be a member: it is the area itself, or contains it"};
    Accept(set);
}

// Whether the line means an area follows from Mitglieder alone, and only a new cost centre is made
// one or the other. An existing area may come without the column, but not with an empty field, and
// an ordinary cost centre can't be given members later.
Ref<TKostStelle> FindOrCreateCostCentre(TKostKreis& unit, const DataLine& line) {
    const std::int32_t number = ReadNumber(line, TKostStellenVerwaltung::LetzteNummer);
    const bool isArea = !line["Mitglieder"].IsEmpty();
    Ref<TKostStelle> stelle;
    if (!unit.GetStelle(stelle.Out(), number).Ok()) {
        const Status created = unit.GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), number);
        if (created == TKostSKR51Kfz::NichtDefiniert) throw Refused{"the number has an unknown brand"};
        Accept(created);
        Edit(*stelle, [&] { stelle->SetBereich(isArea); });
    }
    if (isArea && !stelle->IsBereich())
        throw Refused{PtString(number) + " is no area; choose another number for this one"};
    // An automatic area that has an interval does take members from the file; without one it is
    // refused.
    if (isArea && stelle->IsAutomatisch() && !stelle->GetIntervall())
        throw Refused{PtString(number) + " is an area that finds its members itself"};
    if (!isArea && stelle->IsBereich() && line.Has("Mitglieder"))
        throw Refused{PtString(number) + " is an area and needs members"};
    return stelle;
}

void TakeCostCentre(TKostKreis& unit, const DataLine& line) {
    const Ref<TKostStelle> stelle = FindOrCreateCostCentre(unit, line);
    const PtString lead = line["Leitkostenstelle"];
    // Looked up before Edit, so a wrong number is refused before any field of this cost centre is
    // set. An empty field gives 0, which removes the lead if the column is there.
    const std::uint32_t leadNumber = lead.IsEmpty() ? 0 : ReadCostCentre(lead, unit)->GetNummer();
    Edit(*stelle, [&] {
        // A car dealer's number has given it a name already.
        if (!line["Bezeichnung"].IsEmpty()) stelle->SetBezeichnung(line["Bezeichnung"]);
        if (line.Has("Verantwortlich")) stelle->SetVerantwortlicher(line["Verantwortlich"]);
        if (line.Has("Leitkostenstelle")) stelle->SetLeitKst(leadNumber);
        if (line.Has("Kategorien")) SetCategories(line["Kategorien"], unit, *stelle);
    });
    if (!line["Mitglieder"].IsEmpty()) SetMembers(unit, *stelle, line["Mitglieder"]);
}

} // namespace

// The lines need a name of their own: RowImport goes through them first, and only then are they
// moved into TakeLines. Its set holds copies of the numbers and so outlives the move.
ImportResult ImportRows(TKostKreis& unit, const PtString& file) {
    std::vector<PtString> columns{"Nummer",      "Bezeichnung", "Art",     "Formel",     "Konten",
                                  "Prozent von", "Vorzeichen",  "Warnung", "Summe über", "Vergleichszeile"};
    std::ranges::copy(PaymentColumns(), std::back_inserter(columns));
    Lines lines = ReadDataFile(file, columns);
    RowImport rows(unit, lines);
    return TakeLines(std::move(lines), unit, StammZeilen, "Formel",
                     [&](const DataLine& line) { rows.Take(line); });
}

ImportResult ImportCostCentres(TKostKreis& unit, const PtString& file) {
    return TakeLines(ReadDataFile(file, {"Nummer", "Bezeichnung", "Verantwortlich", "Mitglieder",
                                         "Leitkostenstelle", "Kategorien"}),
                     unit, StammKostenstellen, "Mitglieder",
                     [&](const DataLine& line) { TakeCostCentre(unit, line); });
}
