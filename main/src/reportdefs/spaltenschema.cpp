/*
 * Holds the columns of a report scheme, edits them and moves them between memory and the database
 * record. Columns are read on first use through Spalten or Eigene, changed in m_spalten and
 * written back by SaveDBObj, which needs a lock on the record. Built-in schemes have no record and
 * take their columns from the constructor. TKostSpaltenSchemen finds schemes by number and creates
 * the standard ones along the same path: add columns, then save under a lock.
 */
#include "reportdefs/spaltenschema.h"

#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"

#include <algorithm>

inline namespace zerna {

using sSpalte = TKostSpaltenSchema::sSpalte;

namespace {

// Counterpart of Schreibe: a field added to one has to be added to the other, or it is lost on
// saving. The plan index is stored one higher than it is used, so a stored 0 reads as -1 and is
// written as 0 again.
sSpalte Gelesen(const AuswSchemaSpalte& record) {
    sSpalte spalte;
    spalte.art = record.m_wWertart;
    for (std::size_t i = 0; i < 2; ++i)
        spalte.op[i] = {record.m_wIstPlan[i], record.m_wPlanIdx[i] - 1, record.m_wBetragMenge[i],
                        record.m_wPeriode[i], record.m_wMonat[i],       record.m_sMonatOffset[i]};
    spalte.vorkomma = record.m_wVorkomma;
    spalte.nachkomma = record.m_wNachkomma;
    spalte.potenz = record.m_wPotenz;
    spalte.grafik = record.m_wGrafik;
    spalte.titel[0] = record.m_strTitel1;
    spalte.titel[1] = record.m_strTitel2;
    spalte.fremdtitel1 = record.m_mapPropFremdspracheTitel1;
    spalte.fremdtitel2 = record.m_mapPropFremdspracheTitel2;
    spalte.stdTitel[0] = record.m_strStdTitel1;
    spalte.stdTitel[1] = record.m_strStdTitel2;
    spalte.text[0] = record.m_strText1;
    spalte.text[1] = record.m_strText2;
    return spalte;
}

void Schreibe(AuswSchemaSpalte& record, const sSpalte& spalte) {
    record.m_wWertart = spalte.art;
    for (std::size_t i = 0; i < 2; ++i) {
        const TKostSpaltenSchema::Operand& op = spalte.op[i];
        record.m_wIstPlan[i] = static_cast<std::uint16_t>(op.wertart);
        record.m_wPlanIdx[i] = static_cast<std::uint16_t>(op.alternative + 1);
        record.m_wBetragMenge[i] = op.betrag;
        record.m_wPeriode[i] = op.zeitraum;
        record.m_wMonat[i] = op.monat;
        record.m_sMonatOffset[i] = op.offset;
    }
    record.m_wVorkomma = spalte.vorkomma;
    record.m_wNachkomma = spalte.nachkomma;
    record.m_wPotenz = spalte.potenz;
    record.m_wGrafik = spalte.grafik;
    record.m_strTitel1 = spalte.titel[0];
    record.m_strTitel2 = spalte.titel[1];
    record.m_mapPropFremdspracheTitel1 = spalte.fremdtitel1;
    record.m_mapPropFremdspracheTitel2 = spalte.fremdtitel2;
    record.m_strStdTitel1 = spalte.stdTitel[0];
    record.m_strStdTitel2 = spalte.stdTitel[1];
    record.m_strText1 = spalte.text[0];
    record.m_strText2 = spalte.text[1];
}

// A text that is not recognised comes back negative and becomes code 0, so it cannot wrap round to
// a large unsigned number.
std::uint16_t Code(std::int32_t gefunden) {
    return static_cast<std::uint16_t>(std::max(gefunden, 0));
}

} // namespace

PtString sSpalte::Titel(std::int32_t zeile, std::int32_t sprache) const {
    const PtTexte& texte = zeile ? fremdtitel2 : fremdtitel1;
    // A negative language asks for the title itself. An empty translation falls back to it as
    // well, so a missing text never blanks the heading.
    const PtString fremd = sprache < 0 ? PtString() : texte.Text(static_cast<std::uint32_t>(sprache));
    return fremd.IsEmpty() ? titel[zeile] : fremd;
}

TKostSpaltenSchema::TKostSpaltenSchema(std::uint32_t nummer, std::int32_t monate)
    : TSchema(nullptr, nummer)
    , m_spalten(EingebauteSpalten(nummer, monate)) {}

Ref<TKostSpaltenSchema> TKostSpaltenSchema::Kopie() const {
    // The copy refers to the same record, if there is one, but gets its own columns, including
    // changes not saved yet. Marking them as its own records that they no longer come from the
    // record.
    Ref<TKostSpaltenSchema> kopie =
        m_record ? MakeRef<TKostSpaltenSchema>(*m_record) : MakeRef<TKostSpaltenSchema>(m_nummer, 0);
    kopie->m_spalten = Spalten();
    kopie->m_eigeneZeilen = true;
    return kopie;
}

// --- columns

void TKostSpaltenSchema::ReadRecord() const {
    m_spalten.clear();
    for (const Ref<AuswSchemaSpalte>& record : m_record->m_setSpalten) m_spalten.push_back(Gelesen(*record));
    if (m_spalten.empty()) m_spalten.emplace_back().grafik = 1;
    if (!Has(MitGrafik)) m_spalten.front().grafik = 1; // from before columns kept it
    SetGelesen();
}

const std::vector<sSpalte>& TKostSpaltenSchema::Spalten() const {
    if (MussLesen()) ReadRecord();
    if (!m_record) return m_spalten;
    // Both values belong to the scheme and are only lent to the columns, so they are refreshed on
    // each call; a changed comparison row or base area would otherwise not reach TKostSpaltenCalc.
    // Kinds that do not use them get 0.
    for (sSpalte& spalte : m_spalten) {
        spalte.basisBereich = spalte.art == ArtGesamtProzent ? GetBasisBereich() : 0;
        spalte.bezugsZeile = spalte.art == ArtZweiteZeile    ? GetVergleichsZeile()
                             : spalte.art == ArtDurchschnitt ? GetDurchschnittZeile()
                                                             : 0;
    }
    return m_spalten;
}

std::vector<sSpalte>& TKostSpaltenSchema::Eigene() {
    // Reading comes before marking as changed, so that an edit starts from the stored columns. The
    // reference leads into m_spalten, and adding or removing columns can invalidate references to
    // single ones.
    if (MussLesen()) ReadRecord();
    SetZeilenGeaendert();
    return m_spalten;
}

// The first one takes the place of that which stands for none.
sSpalte& TKostSpaltenSchema::AddSpalte() {
    // Has to be determined before Eigene, which reads the record and thereby puts in the column
    // that stands for none.
    const bool isErste = m_record && !m_eigeneZeilen && m_record->m_setSpalten.Count() == 0;
    std::vector<sSpalte>& spalten = Eigene();
    if (isErste) spalten.clear();
    // The first two columns go into the chart by default. The caller may overwrite this through
    // the reference, which is good until the next column is added.
    const bool fuerGrafik = spalten.size() < 2;
    spalten.emplace_back().grafik = fuerGrafik;
    return spalten.back();
}

Status TKostSpaltenSchema::RemoveSpalte(std::int32_t position) {
    // Checked before Eigene, so a wrong position does not mark the columns as changed.
    if (position < 0 || position >= std::ssize(Spalten())) return Status::Failed;
    std::vector<sSpalte>& spalten = Eigene();
    spalten.erase(spalten.begin() + position);
    return Status::Done;
}

Status TKostSpaltenSchema::MoveSpalte(std::int32_t position, std::int32_t delta) {
    const auto anzahl = static_cast<std::int32_t>(Spalten().size());
    if (position < 0 || position >= anzahl) return Status::Failed;
    std::vector<sSpalte>& spalten = Eigene();
    // A target beyond either end stops at the end. Rotating shifts the columns in between and
    // keeps their order: in A B C D E, moving position 1 by 2 gives A C D B E.
    const std::int32_t ziel = std::clamp(position + delta, 0, anzahl - 1);
    const auto von = spalten.begin() + position, nach = spalten.begin() + ziel;
    ziel > position ? std::rotate(von, von + 1, nach + 1) : std::rotate(nach, von, von + 1);
    return Status::Done;
}

// --- by text

Status TKostSpaltenSchema::SetWert(std::int32_t col, const PtString& text) {
    return ChangeSpalte(col, [&](sSpalte& spalte) { spalte.art = Code(GetSpalteConstWertart(text)); });
}
// The operand is 0 or 1 and is not checked here. Here the kind keeps its full width instead of
// passing through Code, which would cut it to 16 bits.
Status TKostSpaltenSchema::SetIstPlan(std::int32_t col, const PtString& text, std::int32_t operand) {
    return ChangeSpalte(col,
                        [&](sSpalte& spalte) { spalte.op[operand].wertart = std::max(WertartOf(text), 0); });
}
Status TKostSpaltenSchema::SetBetragMenge(std::int32_t col, const PtString& text, std::int32_t operand) {
    return ChangeSpalte(
        col, [&](sSpalte& spalte) { spalte.op[operand].betrag = Code(GetSpalteConstBetrMenge(text)); });
}
Status TKostSpaltenSchema::SetPeriode(std::int32_t col, const PtString& text, std::int32_t operand) {
    return ChangeSpalte(
        col, [&](sSpalte& spalte) { spalte.op[operand].zeitraum = Code(GetSpalteConstPeriode(text)); });
}
Status TKostSpaltenSchema::SetMonat(std::int32_t col, const PtString& text, std::int32_t operand) {
    return ChangeSpalte(col,
                        [&](sSpalte& spalte) { spalte.op[operand].monat = Code(GetSpalteConstMonat(text)); });
}
Status TKostSpaltenSchema::SetPotenz(std::int32_t col, const PtString& text) {
    return ChangeSpalte(col, [&](sSpalte& spalte) { spalte.potenz = Code(GetSpalteConstFaktor(text)); });
}
Status TKostSpaltenSchema::SetGrafik(std::int32_t col, const PtString& text) {
    return ChangeSpalte(col, [&](sSpalte& spalte) { spalte.grafik = Code(GetSpalteConstGraphicMode(text)); });
}

void TKostSpaltenSchema::SetIstPlan(std::int32_t prognose) {
    if (MussLesen()) ReadRecord();
    m_eigeneZeilen = true;
    for (sSpalte& spalte : m_spalten) {
        // Grundart decides whether the column shows a forecast, but the whole kind is replaced.
        // Second operands and other kinds stay as they are.
        const std::int32_t art = spalte.op[0].Grundart();
        const bool istPrognose = (art >= Wertart::NegativePrognose && art <= Wertart::ProzentTrend) ||
                                 Wertart::IsStandardprognose(art);
        if (istPrognose) spalte.op[0].wertart = prognose;
    }
}

// Looks after start for the next plain column of actual values by year; year to date and full year
// count as the same. Returns 1 with its position, 0 if there is none, and 2 if the period asked
// for is not by year. In the last two cases position stays at start, and a start of -1 searches
// from the first column.
std::int32_t TKostSpaltenSchema::GetColIdxPerProp(std::uint16_t zeitraum, std::int32_t start,
                                                  std::int32_t& position) const {
    const auto vomJahr = [](std::uint16_t wert) { return wert == ZeitLaufendesJahr || wert == ZeitJahr; };
    position = start;
    if (!vomJahr(zeitraum)) return 2;
    for (std::int32_t i = std::max(start + 1, 0); i < std::ssize(Spalten()); ++i) {
        const sSpalte& spalte = Spalten()[static_cast<std::size_t>(i)];
        if (spalte.art != ArtWert || spalte.op[0].wertart != Wertart::Ist || !vomJahr(spalte.op[0].zeitraum))
            continue;
        position = i;
        return 1;
    }
    return 0;
}

bool TKostSpaltenSchema::CheckWidth() const {
    constexpr std::int32_t platz[] = {570, 343, 925, 577}; // by paper
    // Starts at -1 because each column adds 1 for a gap, one more than there are gaps. A column
    // with 10 digits and 2 decimals takes 1 + 12 * 5 + 9 + 3 = 73.
    std::int32_t breite = -1;                              // one between two columns
    for (const sSpalte& spalte : Spalten())
        breite += 1 + (spalte.vorkomma + spalte.nachkomma) * 5 + spalte.vorkomma / 3 * 3 +
                  (spalte.nachkomma ? 3 : 0);
    const std::int32_t format = GetFormat();
    // True means too wide. A format outside the table is measured like the first.
    return breite > platz[format >= 0 && format < 4 ? format : 0];
}

// --- storing

Status TKostSpaltenSchema::SaveDBObj(TransKontext*) {
    if (!IsLocked(m_record.Get())) return Status::Failed;
    // Spalten reads the record first if need be, so saving an untouched scheme does not empty it.
    SetzeElemente(*m_record, m_record->m_setSpalten, Spalten(), Schreibe);
    // Tells ReadRecord that the chart setting is now stored per column; without it the first
    // column would be put into the chart again at the next reading.
    m_record->m_ulFlags |= MitGrafik;
    return Save();
}

// Adds the columns of the source behind those already there, while title, format and the other
// settings are replaced. Both schemes need a record, so a built-in one cannot take part.
Status TKostSpaltenSchema::CopyData(const TKostSpaltenSchema& quelle, bool ganz) {
    if (!m_record || !quelle.m_record) return Status::Failed;
    // As in AddSpalte, this has to be asked before Eigene reads the record.
    const bool neu = !m_eigeneZeilen && m_record->m_setSpalten.IsEmpty();
    std::vector<sSpalte>& spalten = Eigene();
    if (neu) spalten.clear(); // the one that stands for none
    spalten.insert(spalten.end(), quelle.Spalten().begin(), quelle.Spalten().end());
    SetBezeichnung(quelle.GetBezeichnung());
    SetFormat(quelle.GetFormat());
    SetWaechter(quelle.IsWaechter());
    SetNrSpalte(quelle.IsNrSpalte());
    SetVergleichsZeile(quelle.GetVergleichsZeile());
    SetDurchschnittZeile(quelle.GetDurchschnittZeile());
    // The base area is taken over only within the same m_ulTopfKostKreis, unless ganz asks for
    // everything.
    if (ganz || m_record->m_ulTopfKostKreis == quelle.Read(&AuswSchemaSpalten::m_ulTopfKostKreis))
        SetBasisBereich(quelle.GetBasisBereich());
    return Status::Done;
}

// --- those of a unit

Status TKostSpaltenSchemen::Get(std::uint32_t nummer, TKostSpaltenSchema*& out, std::int32_t monate) const {
    out = nullptr;
    // Numbers from ErstesEingebautes up are built in and never looked up, so monate matters only
    // for them. A lower number without a record is NotFound.
    AuswSchemaSpalten* const record =
        nummer < TKostSpaltenSchema::ErstesEingebautes ? FindNr(nummer) : nullptr;
    if (!record && nummer < TKostSpaltenSchema::ErstesEingebautes) return Status::NotFound;
    // Release hands the reference over to the caller, who has to give it back.
    out = (record ? Make(*record) : MakeRef<TKostSpaltenSchema>(nummer, monate)).Release();
    return Status::Done;
}

// --- the standard schemes

namespace {

sSpalte Spalte(std::uint16_t art, std::int32_t wertart, std::uint16_t zeitraum, std::uint16_t vorkomma,
               std::uint16_t nachkomma = 0) {
    sSpalte spalte;
    spalte.art = art;
    spalte.op[0].wertart = wertart;
    spalte.op[0].zeitraum = zeitraum;
    spalte.vorkomma = vorkomma;
    spalte.nachkomma = nachkomma;
    return spalte;
}

std::vector<sSpalte> PlanIstVergleich() {
    std::vector<sSpalte> spalten;
    for (const std::uint16_t zeitraum : {ZeitMonat, ZeitLaufendesJahr}) {
        // An empty column separates the month from the year to date, which makes 5 + 6 = 11
        // columns.
        if (!spalten.empty()) spalten.push_back(Spalte(ArtLeer, Wertart::Ist, ZeitMonat, 5));
        spalten.push_back(Spalte(ArtWert, Wertart::Ist, zeitraum, 10));
        spalten.push_back(Spalte(ArtWert, Wertart::Plan, zeitraum, 10));
        sSpalte differenz = Spalte(ArtSubtraktion, Wertart::Ist, zeitraum, 10);
        // Spalte fills only the first operand, so the second needs its kind and period set here,
        // or the difference would compare different periods.
        differenz.op[1].wertart = Wertart::Plan;
        differenz.op[1].zeitraum = zeitraum;
        differenz.titel[0] = "Diff.";
        spalten.push_back(differenz);
        spalten.push_back(Spalte(ArtIstAbweichung, Wertart::Ist, zeitraum, 4, 1));
        spalten.push_back(Spalte(ArtZeilenProzent, Wertart::Ist, zeitraum, 4, 1));
    }
    spalten[0].grafik = spalten[1].grafik = 1;
    return spalten;
}

std::vector<sSpalte> Monatsvergleich(std::int32_t wertart) {
    std::vector<sSpalte> spalten;
    // Twelve months at offsets 0 to 11 from the first month of the fiscal year, then the year as
    // thirteenth column, the only one marked for the chart.
    for (std::int16_t monat = 0; monat <= 12; ++monat) {
        const bool jahr = monat == 12;
        sSpalte& spalte =
            spalten.emplace_back(Spalte(ArtWert, wertart, jahr ? ZeitJahr : ZeitMonat, jahr ? 8 : 7));
        spalte.op[0].monat = MonatErster;
        if (!jahr) spalte.op[0].offset = monat;
        spalte.grafik = jahr;
    }
    return spalten;
}

} // namespace

Status TKostSpaltenSchemen::CreateStandardSchemen() {
    PtBase* const base = m_kreis.GetStammBase(m_art);
    if (!base) return Status::Failed;
    UnitOfWork unit(*base);
    const struct {
        const char* name;
        std::vector<sSpalte> spalten;
    } schemen[] = {
        {"Plan/Ist-Vergleich", PlanIstVergleich()},
        {"Ist-Monatsvergleich", Monatsvergleich(Wertart::Ist)},
        {"Plan-Monatsvergleich", Monatsvergleich(Wertart::Plan)},
    };
    std::uint32_t nummer = 0;
    for (const auto& [name, spalten] : schemen) {
        // The number moves on even when it is taken, so each scheme keeps its own from 1 to 3 and
        // a second run adds just those that are absent.
        if (!IsFreeNr(++nummer)) continue;
        Ref<TKostSpaltenSchema> schema;
        if (const Status created = CreateSpaltenSchema(nummer, schema.Out()); !created.Ok()) return created;
        // SaveDBObj refuses a record that is not locked, so the lock has to last until the end of
        // this pass.
        const RecordLock lock(schema->GetRecord());
        schema->SetBezeichnung(name);
        // The assignment replaces the whole column, including the chart setting that AddSpalte
        // chose.
        for (const sSpalte& spalte : spalten) schema->AddSpalte() = spalte;
        if (const Status saved = schema->SaveDBObj(); !saved.Ok()) return saved;
    }
    // Reached only when no step failed; an earlier return leaves the unit without a commit.
    return unit.Commit();
}

std::vector<TKostSpaltenSchemen::AlternativPlan> TKostSpaltenSchemen::GetAlternativPlaene() const {
    const auto* const kreis = dynamic_cast<const TKostKreis*>(&m_kreis);
    const TKostProjectImp* const projekt = kreis ? kreis->GetProject() : nullptr;
    // With fewer than two alternatives there is nothing to choose, and the list stays empty.
    if (!projekt || projekt->GetPlanAlternativeCount() < 2) return {};
    // Begins with one default entry ahead of the real ones, so three readable alternatives give
    // four entries. A position that cannot be read is left out, so an index in the list need not
    // match the position in the project.
    std::vector<AlternativPlan> plaene(1);
    for (std::int32_t i = 0; i < projekt->GetPlanAlternativeCount(); ++i) {
        AlternativPlan plan;
        PtString name;
        if (projekt->GetPlanAlternativeBezAtPos(i, plan.id, name, plan.kurzBez).Ok()) plaene.push_back(plan);
    }
    return plaene;
}

} // namespace zerna
