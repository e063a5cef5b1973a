/*
 * Turns the lines of a text file into allocation rows, creating those that are missing and
 * changing those that are there. ImportAllocations names the columns and hands each line to Take,
 * which finds or creates the row and then edits it: master data first, then the rule and the
 * receivers that hold from the date in "Ab". Cells of the master data that are empty leave the row
 * as it is. Input that makes no sense ends in Refused, with a reason meant for the person who
 * wrote the file.
 */
#include "allocations.h"

#include "spreading.h"

#include "project/kostwj.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/numbers.h"
#include "values/belegliste.h"
#include "values/kostumlagen.h"

namespace {

// By TKostUmlage::Verfahren.
const std::vector<PtString> methods{"nach Bezugswerten", "nach Prozent", "simultane Leistungsverrechnung",
                                    "manuelle Umlage", "Verrechnungspreisverfahren"};

// Text that is no number and numbers above the limit get the same answer: "1000" passes, "1001"
// and "abc" don't.
std::uint32_t ReadLevel(const PtString& text) {
    const std::optional<std::uint32_t> level = ParseNumber32(text);
    if (!level || *level > 1000) throw Refused{"levels are 0 to 1000"};
    return *level;
}

std::uint32_t ReadSource(const PtString& text, TKostKreis& unit) {
    const Ref<TKostStelle> source = ReadCostCentre(text, unit);
    if (source->IsBereich()) throw Refused{text + " is an area; only a cost centre can give"};
    return source->GetNummer();
}

// An existing allocation row is returned at once. Otherwise the number must be free, because a row
// of another kind may hold it, and only then is a row created.
Ref<TKostUmlage> FindOrCreate(TKostKreis& unit, const DataLine& line) {
    const std::int32_t number = ReadNumber(line, TKostZeilenVerwaltung::LetzteNummer);
    TKostUmlagen rows(unit);
    Ref<TKostUmlage> row;
    if (rows.Get(number, row.Out()).Ok()) return row;
    if (!unit.GetZeilenVerwaltung()->IsFreeNr(number))
        throw Refused{"row " + PtString(number) + " is there already, but spreads nothing"};
    // Only new rows need both; an existing one already has its source and may leave these cells
    // empty.
    for (const char* const needed : {"Kostenstelle", "Zeile"})
        if (line[needed].IsEmpty()) throw Refused{PtString("a new row needs a \"") + needed + "\""};
    Accept(rows.CreateKostUmlage(row.Out(), number));
    return row;
}

// A run would take the place of what people posted on the row.
void SetMethod(TKostKreis& unit, TKostUmlage& row, const PtString& text) {
    // The position of the word in methods becomes the value of the method, so the order of that
    // list has to match TKostUmlage::Verfahren.
    const std::int32_t method = ReadWord(text, methods);
    const auto& years = unit.AlleWJ();
    // Only leaving the manual method can collide with postings. The test for years also guards
    // front() and back() below, which need at least one.
    if (row.GetUmlVerfahren() == TKostUmlage::Manuell && method != TKostUmlage::Manuell && !years.empty()) {
        PtOnDemandSet<KostBeleg> postings;
        Require(unit.GetBelege({.zeilen = {{row.GetNummer()}},
                                .von = years.front()->GetBeginn(),
                                .bis = years.back()->GetEnde()},
                               postings),
                nothingImported);
        // Covers all fiscal years of the unit, from the first day of the first to the end of the
        // last, so a posting in an old year is enough to refuse.
        if (!postings.IsEmpty())
            throw Refused{"people posted on row " + PtString(row.GetNummer()) +
                          "; delete that first, or make another row"};
    }
    row.SetUmlVerfahren(method);
}

void Take(TKostKreis& unit, const DataLine& line) {
    const PtDate begin = ReadBegin(line);
    const Ref<TKostUmlage> row = FindOrCreate(unit, line);
    Edit(*row, [&] {
        if (!line["Bezeichnung"].IsEmpty()) row->SetBezeichnung(line["Bezeichnung"]);
        // Comes before the source is set further down, so that the source is set with the new
        // method already in place.
        if (!line["Verfahren"].IsEmpty()) SetMethod(unit, *row, line["Verfahren"]);
        if (!line["Stufe"].IsEmpty()) row->SetStufe(ReadLevel(line["Stufe"]));
        if (!line["Zeile"].IsEmpty()) row->SetQuelleZeileNr(ReadRow(line["Zeile"], unit));
        if (!line["Kostenstelle"].IsEmpty())
            Accept(row->SetQuelleKstNr(ReadSource(line["Kostenstelle"], unit)));
        else if (!line["Verfahren"].IsEmpty()) // a cost centre knows of which manual row it is the source
            Accept(row->SetQuelleKstNr(row->GetQuelleKstNr()));
        // Starts from what holds at that date, so that ReadSpreading works on the present rule and
        // receivers instead of on empty ones.
        Spreading spreading{row->GetUmlageProps(begin), row->GetKstBezuege(begin)};
        ReadSpreading(line, unit, spreading);
        // Without a date no new validity begins. With one, it has to exist before rule and
        // receivers are set for that date.
        if (!begin.IsEmpty()) row->CreateNewValidityPerDate(begin);
        row->SetUmlageProps(begin, spreading.rule);
        row->SetKstBezuege(spreading.receivers, begin);
        const PtString receivers = line["Empfänger"];
        // Catches receivers that are named without any percentage: "100;410" is bare,
        // "100=60;410=40" is not. A reference row or an inactive rule lifts this check, but not
        // the one by IsOhneProzente, which looks at the row as it now stands.
        const bool isBare = row->GetUmlVerfahren() == TKostUmlage::NachProzent && !receivers.IsEmpty() &&
                            !receivers.Contains("=") && !spreading.rule.bezugszeile &&
                            !spreading.rule.inaktiv;
        if (isBare || row->IsOhneProzente(begin))
            throw Refused{"a row \"nach Prozent\" needs percentages, like \"100=60;410=40\""};
    });
}

} // namespace

ImportResult ImportAllocations(TKostKreis& unit, const PtString& file) {
    std::vector<PtString> columns{"Nummer", "Bezeichnung", "Verfahren", "Stufe", "Kostenstelle", "Zeile"};
    // The columns of the spreading are defined elsewhere and appended here, so a column added
    // there is accepted here too.
    columns.insert(columns.end(), SpreadingColumns().begin(), SpreadingColumns().end());
    return TakeLines(ReadDataFile(file, columns, {"Ab"}), unit, StammZeilen, "Ab",
                     [&](const DataLine& line) { Take(unit, line); });
}
