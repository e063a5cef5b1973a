/*
 * Combines three schemes, for rows, cost centres and columns, into a report definition, and
 * manages the definitions of a unit. A definition either wraps a stored record or exists in memory
 * only, with its name in a member and no categories. The collection finds definitions by number,
 * by their schemes or by report type, copies them from another unit and makes the ones a new unit
 * starts with. Methods that write several records open a unit of work first and commit it last, so
 * a return on failure skips the commit.
 */
#include "reportdefs/auswertung.h"

#include "fwcore/abstractbwa.h"
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "reportdefs/berichtsarten.h"
#include "rows/kostzeile.h"
#include "utilbox/messagequeue.h"

#include <algorithm>

inline namespace zerna {

namespace {

// No scheme gives 0, so GetAuswertung finds definitions that lack a scheme when it is asked for 0
// in that place.
template<class S> std::uint32_t NummerVon(const S* schema) {
    return schema ? schema->GetNummer() : 0;
}

} // namespace

// Only a TKostKreis that has a project can be compact; for other kinds of unit the cast gives null
// and the answer is no.
bool TKostAuswertung::IsKompakt(TBasisKostKreis& kreis) {
    auto* const eigener = dynamic_cast<TKostKreis*>(&kreis);
    return eigener && eigener->GetProject() && eigener->GetProject()->IsCompact();
}

// --- one definition

TKostAuswertung::TKostAuswertung(AuswSchema& record, TBasisKostKreis& kreis)
    : TSchema(&record)
    , m_kreis(kreis) {
    // A compact unit doesn't get the cost centre scheme named here but the built-in one, see
    // LadeSchemen.
    LadeSchemen(record.m_ulAuswSchemaKostArtenID, record.m_ulAuswSchemaKostStellenID,
                record.m_ulAuswSchemaSpaltenID, 12);
}

TKostAuswertung::TKostAuswertung(std::uint32_t nummer, TBasisKostKreis& kreis, std::int32_t monate)
    : TSchema(nullptr)
    , m_kreis(kreis) {
    // A built-in number packs three scheme numbers of three digits each, in the order rows, cost
    // centres, columns. 1'002'003 gives 1 001 for the rows, 1 002 for the cost centres and 1 003
    // for the columns.
    const auto schema = [&](std::uint32_t stelle) { return 1000 + nummer / stelle % 1000; };
    LadeSchemen(schema(1'000'000), schema(1'000), schema(1), monate);
}

// Null is allowed for each of them and leaves that scheme open until SetSchemen supplies it.
TKostAuswertung::TKostAuswertung(TKostLayoutSchema* zeilen, TKostLayoutSchema* stellen,
                                 TKostSpaltenSchema* spalten, TBasisKostKreis& kreis)
    : TSchema(nullptr)
    , m_kreis(kreis)
    , m_zeilen(Ref<TKostLayoutSchema>::Hold(zeilen))
    , m_stellen(Ref<TKostLayoutSchema>::Hold(stellen))
    , m_spalten(Ref<TKostSpaltenSchema>::Hold(spalten)) {}

// A scheme that can't be found is no error here: the results are dropped, and whoever needs all
// three has to look at the pointers afterwards, as CopyData does. In a compact unit the number
// asked for the cost centres is ignored in favour of AlleStellen.
void TKostAuswertung::LadeSchemen(std::uint32_t zeilen, std::uint32_t stellen, std::uint32_t spalten,
                                  std::int32_t monate) {
    (void)TKostLayoutSchemen(m_kreis, TKostLayoutSchema::Zeilen).Get(zeilen, m_zeilen.Out());
    (void)TKostLayoutSchemen(m_kreis, TKostLayoutSchema::Stellen)
        .Get(IsKompakt(m_kreis) ? std::uint32_t{TKostLayoutSchema::AlleStellen} : stellen, m_stellen.Out());
    (void)TKostSpaltenSchemen(m_kreis).Get(spalten, m_spalten.Out(), monate);
}

// A negative language asks for the main name. A language without a text of its own falls back to
// it, so the answer is empty only if the main name is. Without a record there is one name for all
// languages.
PtString TKostAuswertung::GetBezeichnung(std::int32_t sprache) const {
    if (!m_record) return m_name;
    const PtString fremd = sprache < 0
                               ? PtString()
                               : m_record->m_mapPropFremdspracheBez.Text(static_cast<std::uint32_t>(sprache));
    return fremd.IsEmpty() ? m_record->m_strBezeichnung : fremd;
}

void TKostAuswertung::SetBezeichnung(const PtString& name, std::int32_t sprache) {
    if (!m_record) {
        m_name = name;
    } else if (sprache < 0) {
        Change(&AuswSchema::m_strBezeichnung, name);
    } else if (GetBezeichnung(sprache) != name) {
        // The comparison above is with the text shown at present, so a text equal to the main name
        // isn't stored while the language has none. The map is written directly, which is why
        // m_changed has to be set by hand here.
        m_record->m_mapPropFremdspracheBez.Set(static_cast<std::uint32_t>(sprache), name);
        m_changed = true;
    }
}

bool TKostAuswertung::IsKategorie(std::uint32_t kategorie) const {
    return m_record &&
           std::ranges::find(m_record->m_setKategorien, kategorie) != m_record->m_setKategorien.end();
}

void TKostAuswertung::SetKategorie(std::uint32_t kategorie) {
    // Keeps a category from being entered twice, and leaves m_changed alone if it is there
    // already.
    if (!m_record || IsKategorie(kategorie)) return;
    m_record->m_setKategorien.push_back(kategorie);
    m_changed = true;
}

Status TKostAuswertung::RemoveKategorie(std::uint32_t kategorie) {
    // IsKategorie is also false without a record, so the lines below can rely on having one.
    if (!IsKategorie(kategorie)) return Status::Failed;
    std::erase(m_record->m_setKategorien, kategorie);
    m_changed = true;
    return Status::Done;
}

// Null means "leave as it is" and not "remove". Callers can thus exchange a single scheme and pass
// on a lookup that found nothing.
void TKostAuswertung::SetSchemen(TKostLayoutSchema* zeilen, TKostLayoutSchema* stellen,
                                 TKostSpaltenSchema* spalten) {
    if (zeilen) m_zeilen = Ref<TKostLayoutSchema>::Hold(zeilen);
    if (stellen) m_stellen = Ref<TKostLayoutSchema>::Hold(stellen);
    if (spalten) m_spalten = Ref<TKostSpaltenSchema>::Hold(spalten);
}

// Makes a second definition with a built-in cost centre scheme in place of the present one. Row
// and column schemes are shared with this one, not copied, and replace what the constructor may
// have loaded from the record. What was selected in the old cost centre scheme is carried over to
// the new one.
Ref<TKostAuswertung> TKostAuswertung::MitStellen(TKostLayoutSchema::Eingebaut schema) const {
    const auto neue = m_record ? MakeRef<TKostAuswertung>(*m_record, m_kreis)
                               : MakeRef<TKostAuswertung>(nullptr, nullptr, nullptr, m_kreis);
    neue->m_name = m_name;
    neue->m_zeilen = m_zeilen;
    neue->m_spalten = m_spalten;
    neue->m_stellen = MakeRef<TKostLayoutSchema>(schema, TKostLayoutSchema::Stellen, m_kreis);
    if (m_stellen) neue->m_stellen->UebernimmAuswahl(*m_stellen);
    // Remembered so that SaveDBObj can tell this substitute from a scheme that was chosen later:
    // the substitute is never written to the record.
    neue->m_stellenDesBerichts = neue->m_stellen;
    return neue;
}

// The caller must hold the lock on the record, otherwise nothing is written. Schemes that are not
// set leave their stored numbers untouched.
Status TKostAuswertung::SaveDBObj(TransKontext*) {
    if (!IsLocked(m_record.Get())) return Status::Failed;
    if (m_zeilen) Change(&AuswSchema::m_ulAuswSchemaKostArtenID, m_zeilen->GetNummer());
    // The stored number survives in two cases: when the scheme is the substitute from MitStellen,
    // and in a compact unit, where LadeSchemen put AlleStellen in place of the stored one.
    if (m_stellen && m_stellen != m_stellenDesBerichts && !IsKompakt(m_kreis))
        Change(&AuswSchema::m_ulAuswSchemaKostStellenID, m_stellen->GetNummer());
    if (m_spalten) Change(&AuswSchema::m_ulAuswSchemaSpaltenID, m_spalten->GetNummer());
    return Save();
}

// The source may belong to another unit, so its scheme numbers are looked up again in this one.
// That happens in a temporary definition: if a number is unknown here, this definition keeps all
// it had. Each missing scheme gets its own message before the method gives up.
Status TKostAuswertung::CopyData(const TKostAuswertung& quelle) {
    TKostAuswertung hier(nullptr, nullptr, nullptr, m_kreis);
    hier.LadeSchemen(NummerVon(quelle.Zeilen()), NummerVon(quelle.Stellen()), NummerVon(quelle.Spalten()),
                     12);
    if (!hier.Zeilen()) GetMessageQueue().Error() << "Zeilenschema existiert nicht.";
    if (!hier.Stellen()) GetMessageQueue().Error() << "Kostenstellenschema existiert nicht.";
    if (!hier.Spalten()) GetMessageQueue().Error() << "Spaltenschema existiert nicht.";
    if (!hier.Zeilen() || !hier.Stellen() || !hier.Spalten()) return Status::Failed;
    // Only changes the object; the caller still has to save it.
    SetSchemen(hier.Zeilen(), hier.Stellen(), hier.Spalten());
    SetBezeichnung(quelle.GetBezeichnung());
    SetDruckVariante(quelle.GetDruckVariante());
    return Status::Done;
}

// --- those of a unit

Status TKostAuswertungen::Step(std::int32_t& position, TObject*& out) {
    // Moves the position past definitions that lack the wanted category before the base class
    // takes its step; category 0 filters nothing. If only indexes 0 and 4 have the category, a
    // call with position 1 goes on at 4. Where no further one has it, the position reaches the end
    // of the list and the base class has to deal with that.
    const std::vector<Ref<AuswSchema>>& alle = Alle();
    while (m_kategorie && position >= 0 && position < std::ssize(alle) &&
           !std::ranges::count(alle[static_cast<std::size_t>(position)]->m_setKategorien, m_kategorie))
        ++position;
    return TSchemen::Step(position, out);
}

// Has to apply the same filter as Step, or the count wouldn't fit what a walk delivers.
std::int32_t TKostAuswertungen::GetNum() {
    return static_cast<std::int32_t>(std::ranges::count_if(Alle(), [&](const Ref<AuswSchema>& record) {
        return !m_kategorie || std::ranges::count(record->m_setKategorien, m_kategorie);
    }));
}

// Numbers from ErstesEingebautes on are never looked up among the records but composed from their
// digits, so they exist without being stored. The months matter only for those. On success the
// caller takes over the reference in out; otherwise out is null.
Status TKostAuswertungen::Get(std::uint32_t nummer, TKostAuswertung*& out, std::int32_t monate) const {
    out = nullptr;
    const bool eingebaut = nummer >= TKostAuswertung::ErstesEingebautes;
    AuswSchema* const record = eingebaut ? nullptr : FindNr(nummer);
    if (!record && !eingebaut) return Status::NotFound;
    out = (record ? Make(*record) : MakeRef<TKostAuswertung>(nummer, m_kreis, monate)).Release();
    return Status::Done;
}

// The order of the arguments is columns, cost centres, rows, the reverse of SetSchemen. The first
// definition that has all three numbers wins.
Status TKostAuswertungen::GetAuswertung(TKostAuswertung*& out, std::uint32_t spalten, std::uint32_t stellen,
                                        std::uint32_t zeilen) {
    out = nullptr;
    for (const Ref<TKostAuswertung>& auswertung : Walk<TKostAuswertung>(*this)) {
        if (NummerVon(auswertung->Spalten()) != spalten || NummerVon(auswertung->Stellen()) != stellen ||
            NummerVon(auswertung->Zeilen()) != zeilen)
            continue;
        // The loop only lends its reference, so a second one is made and handed over to the
        // caller.
        out = Ref(auswertung).Release();
        return Status::Done;
    }
    return Status::Failed;
}

// Prefers the first definition that is offered for this kind of report and otherwise takes the
// first of all. With definitions 1, 2 and 3, of which only 3 is offered, 1 is kept as a reserve
// until 3 replaces it. Reports that work without a definition fail at once, and so does a unit
// that has none.
Status TKostAuswertungen::GetDefault(TKostAuswertung*& out, std::int32_t berichtsart) {
    Ref<TKostAuswertung> gefunden;
    const Berichtsmerkmale::Vorlage vorlage = MerkmaleOf(berichtsart).vorlage;
    out = nullptr;
    if (vorlage == Berichtsmerkmale::OhneDefinition) return Status::Failed;
    for (const Ref<TKostAuswertung>& auswertung : Walk<TKostAuswertung>(*this)) {
        const bool angeboten =
            (vorlage == Berichtsmerkmale::FuerListe && auswertung->IsKStListeRelevant()) ||
            (vorlage == Berichtsmerkmale::FuerUebersicht && auswertung->IsBABListeRelevant());
        if (!gefunden || angeboten) gefunden = auswertung;
        if (angeboten) break;
    }
    out = gefunden.Release();
    return out ? Status::Done : Status::Failed;
}

// The flags are negative: setting one withdraws a definition from that kind of report. The
// definition with the number `ausser` keeps its flags, so it can remain the one that is offered.
Status TKostAuswertungen::ResetAllRelevantFlags(bool liste, bool uebersicht, std::uint32_t ausser) {
    PtBase* const base = m_kreis.GetStammBase(m_art);
    if (!base) return Status::Failed;
    UnitOfWork unit(*base);
    const std::uint32_t bits =
        (liste ? TKostAuswertung::NichtListe : 0) | (uebersicht ? TKostAuswertung::NichtUebersicht : 0);
    // The loop runs over a copy of the list, so it doesn't depend on the list staying unchanged
    // while records are written.
    for (const Ref<AuswSchema>& record : std::vector(Alle())) {
        // Records that have all the wanted bits are not written again. With neither report chosen
        // bits is 0, and this holds for all of them.
        if (NummerOf(*record) == ausser || (record->m_ulFlags & bits) == bits) continue;
        const Status changed = ChangeRecord(record.Get(), [&] { record->m_ulFlags |= bits; });
        if (!changed.Ok()) return changed;
    }
    return unit.Commit();
}

Status TKostAuswertungen::CreateCopy(const TKostAuswertungen& quelle) {
    PtBase* const base =
        m_kreis.GetStammBase(m_art | StammZeilenSchemata | StammStellenSchemata | StammSpaltenSchemata);
    if (!base) return Status::Failed;
    // The schemes first: nothing shows one that no definition names.
    const First zuerst = m_kreis.IsGlobalStamm(m_art) ? First::Own : First::Shared;
    JointUnitOfWork unit(m_kreis.GetRecord()->Base(), *base, zuerst);
    // The definitions refer to schemes by number, so they are copied after all three kinds of
    // scheme. Once a copy fails, the later ones are skipped and nothing is committed.
    Status copied = TKostSpaltenSchemen(m_kreis).CreateCopy(TKostSpaltenSchemen(quelle.m_kreis));
    for (const std::int32_t typ : {TKostLayoutSchema::Stellen, TKostLayoutSchema::Zeilen})
        if (copied.Ok())
            copied = TKostLayoutSchemen(m_kreis, typ).CreateCopy(TKostLayoutSchemen(quelle.m_kreis, typ));
    // Lets at most the first copied definition be offered for each report. If the first one is
    // offered for lists, NichtListe enters `vergeben`, and all later copies get that flag.
    std::uint32_t vergeben = 0; // as flags: the reports for which one is offered
    if (copied.Ok())
        copied = Kopiere(quelle, [&](AuswSchema& neu) {
            neu.m_setKategorien.clear();
            // This must come before the next line, or a definition would be barred by its own
            // offer.
            neu.m_ulFlags |= vergeben;
            vergeben |= ~neu.m_ulFlags & (TKostAuswertung::NichtListe | TKostAuswertung::NichtUebersicht);
        });
    return copied.Ok() ? unit.Commit() : copied;
}

// --- what a new unit begins with

Status TKostAuswertungen::CreateCopy(TAbstractBWA& vorlage) {
    // Turns a template into a row scheme that bears the number of the template, and then adds the
    // standard definitions that use it.
    PtBase* const base = m_kreis.GetStammBase(m_art);
    if (!base) return Status::Failed;
    UnitOfWork unit(*base);
    const std::uint32_t nummer = vorlage.GetNummer().ToUInt32();
    TKostLayoutSchemen schemen(m_kreis, TKostLayoutSchema::Zeilen);
    // A scheme that has this number already is used as it is, without a look at its rows.
    if (schemen.IsFreeNr(nummer)) {
        Ref<TKostLayoutSchema> schema;
        const Status created = schemen.CreateLayoutSchema(nummer, schema.Out());
        if (!created.Ok()) return created;
        const RecordLock lock(schema->GetRecord());
        schema->SetBezeichnung(vorlage.GetBezeichnung());
        for (const Ref<TAbstractBWAZeile>& zeile : Walk<TAbstractBWAZeile>(vorlage)) {
            Ref<TKostZeile> eigene;
            const std::uint32_t gesucht = zeile->GetNummer().ToUInt32();
            // Besides hidden lines, those are left out whose number the unit has no row for, so
            // the scheme may be shorter than the template.
            if (zeile->IsHidden() || !m_kreis.GetZeile(eigene.Out(), static_cast<std::int32_t>(gesucht)).Ok())
                continue;
            std::uint32_t format = 0;
            if (zeile->IsBold()) format |= TKostLayoutSchema::Fett;
            if (zeile->IsGrey()) format |= TKostLayoutSchema::Hintergrund;
            // However many lines follow in the template, the scheme knows just one gap.
            if (zeile->GetLinesAfter()) format |= TKostLayoutSchema::Abstand;
            if (zeile->IsChangePage()) format |= TKostLayoutSchema::Seitenvorschub;
            if (zeile->IsGrafik()) format |= TKostLayoutSchema::Grafikgruppe1;
            schema->AddTail({gesucht, format, 0});
        }
        if (const Status saved = schema->SaveDBObj(); !saved.Ok()) return saved;
    }
    const Status created = CreateStandard(nummer);
    // If the standard definitions can't be made, the row scheme isn't committed here either.
    return created.Ok() ? unit.Commit() : created;
}

// All of it or nothing: what is there already stays as it is, even if it were half made.
Status TKostAuswertungen::CreateStandard(std::uint32_t zeilen) {
    PtBase* const base = m_kreis.GetStammBase(m_art);
    if (!base) return Status::Failed;
    UnitOfWork unit(*base);
    if (const Status created = TKostSpaltenSchemen(m_kreis).CreateStandardSchemen(); !created.Ok())
        return created;
    constexpr std::uint32_t eigenesSchema = 1, letzteStelle = 999'999'999;
    // Models and compact units get no cost centre scheme of their own; their definitions use the
    // built-in AlleStellen instead.
    const bool ohneEigenes = m_kreis.IsModell() || TKostAuswertung::IsKompakt(m_kreis);
    TKostLayoutSchemen stellenschemen(m_kreis, TKostLayoutSchema::Stellen);
    if (!ohneEigenes && stellenschemen.IsFreeNr(eigenesSchema)) {
        Ref<TKostLayoutSchema> stellen;
        const Status created = stellenschemen.CreateLayoutSchema(eigenesSchema, stellen.Out());
        if (!created.Ok()) return created;
        const RecordLock lock(stellen->GetRecord());
        stellen->SetBezeichnung("Standard");
        // One range that takes in all numbers from 1 to 999'999'999, so cost centres created later
        // are covered as well.
        stellen->SetIntervallAt(0, {1, letzteStelle});
        if (const Status saved = stellen->SaveDBObj(); !saved.Ok()) return saved;
    }
    std::uint32_t nummer = 0;
    for (const char* const name : {"Plan/Ist-Vergleich", "Ist-Monatsvergleich", "Plan-Monatsvergleich"}) {
        // The number is raised even if the definition is skipped, so each name keeps its number:
        // with 1 taken, "Ist-Monatsvergleich" still becomes 2. The same number picks the column
        // scheme below, which is why CreateStandardSchemen has to run first.
        if (!IsFreeNr(++nummer)) continue;
        Ref<TKostAuswertung> auswertung;
        if (const Status created = CreateAuswertung(nummer, auswertung.Out()); !created.Ok()) return created;
        const RecordLock lock(auswertung->GetRecord());
        auswertung->SetBezeichnung(name);
        Ref<TKostLayoutSchema> zeilenschema, stellenschema;
        Ref<TKostSpaltenSchema> spaltenschema;
        Status found = TKostLayoutSchemen(m_kreis, TKostLayoutSchema::Zeilen).Get(zeilen, zeilenschema.Out());
        found |= stellenschemen.Get(
            ohneEigenes ? std::uint32_t{TKostLayoutSchema::AlleStellen} : eigenesSchema, stellenschema.Out());
        found |= TKostSpaltenSchemen(m_kreis).Get(nummer, spaltenschema.Out());
        // All three lookups are collected before this test; a definition is not saved with a
        // scheme missing.
        if (!found.Ok()) return found;
        auswertung->SetSchemen(zeilenschema.Get(), stellenschema.Get(), spaltenschema.Get());
        if (const Status saved = auswertung->SaveDBObj(); !saved.Ok()) return saved;
    }
    return unit.Commit();
}

} // namespace zerna
