/*
 * Reads and writes the settings kept in a unit's record: switches packed into flag words, plain
 * numbers, numbered texts and properties. Several settings share one word, so a setter has to
 * carry over the bits that are not its own. Defaults are put in on reading, not stored beforehand,
 * which is why a getter may return something other than the raw field. Related values are changed
 * inside a single ChangeRecord.
 */
#include "project/kreiseinstellungen.h"

#include "project/properties.h"

inline namespace zerna {

namespace {

constexpr std::uint32_t quartalsweise = 0x40; // of the first flag word
// This and the next bit lie in m_ulPrognose, whose lower 16 bits hold the forecast mode of the
// unit. New switches there must keep clear of those.
constexpr std::uint32_t trendSchalter = 0x80000000;
constexpr std::uint32_t zweiterSchalter = 0x40000000;
constexpr std::uint32_t erfassungsSchema = 1; // numbered texts
constexpr std::uint32_t adHocCfg = 2;
// Thirty places, three groups of ten, addressed as index + 10 * gruppe.
constexpr const char* standardSchema = "100000000011100010000100000000";

} // namespace

Status TKreisEinstellungen::SetKontozuordnungFeinsteuerung(bool an) {
    (void)Put(Wort1, 0x200, an);
    return Status::Failed;
}

Status TKreisEinstellungen::SetPlankostenRng(std::int32_t modus, std::uint32_t zeile) {
    (void)Change(Wort2, (Read(Wort2) & ~3u) | (static_cast<std::uint32_t>(modus) & 3));
    if (m_record) m_record->m_ulPlankostenZeile = modus == 2 ? 0 : zeile;
    return Status::Failed;
}

std::int32_t TKreisEinstellungen::GetPlankostenRng(std::uint32_t& zeile) const {
    // Without a record mode 2 applies, and mode 2 has no row: zeile is then 0, whatever is stored.
    const std::int32_t modus = m_record ? static_cast<std::int32_t>(Read(Wort2) & 3) : 2;
    zeile = modus == 2 ? 0 : Read(&KostKreis::m_ulPlankostenZeile);
    return modus;
}

Status TKreisEinstellungen::SetNewMasterData(bool an, TransKontext*) {
    return SaveFlag(Wort1, 0x80, an);
}

Status TKreisEinstellungen::SetSKR51Kfz(bool an, TransKontext*) {
    // Nothing is saved when the switch already stands as wanted; the caller gets 1 instead of the
    // status of a save.
    if (IsSKR51Kfz() == an) return 1;
    return SaveFlag(Wort1, 0x800, an);
}

Status TKreisEinstellungen::SetPlanhochrechnung(Planmethode methode, double zuschlag) {
    return ChangeRecord(m_record.Get(), [&] {
        // Clears the whole field of the method before setting the new one, or bits of the old
        // method would remain. The enum values go in unshifted, so they must lie within
        // planmethode.
        m_record->m_ulFlags2 = With(Wort2, planmethode, false) | static_cast<std::uint32_t>(methode);
        m_record->m_dPlanZuschlag = zuschlag;
    });
}

void TKreisEinstellungen::GetDefaultNrPrognose(std::uint32_t& kst, std::uint32_t& zeile, std::int32_t& trend,
                                               std::int32_t& zweiter) const {
    Read(&KostKreis::m_ulDefaultNrPrognose, kst, zeile);
    trend = Has(&KostKreis::m_ulPrognose, trendSchalter);
    zweiter = Has(&KostKreis::m_ulPrognose, zweiterSchalter);
}

Status TKreisEinstellungen::SetDefaultNrPrognose(std::uint32_t kst, std::uint32_t zeile, std::int32_t trend,
                                                 std::int32_t zweiter) {
    return ChangeRecord(m_record.Get(), [&] {
        m_record->m_ulDefaultNrPrognose[0] = kst;
        m_record->m_ulDefaultNrPrognose[1] = zeile;
        m_record->m_ulPrognose = With(&KostKreis::m_ulPrognose, trendSchalter, trend != 0);
        // Starts from the word the line above has just changed; taken from the old value, it would
        // undo the first switch.
        m_record->m_ulPrognose = With(&KostKreis::m_ulPrognose, zweiterSchalter, zweiter != 0);
    });
}

void TKreisEinstellungen::GetDefaultLiqMonate(std::int32_t& monate) const {
    monate = Read(&KostKreis::m_nLiqMonate);
    // A stored 0 stands for not set and reads as one year.
    if (monate == 0) monate = 12;
}

Status TKreisEinstellungen::SetDefaultLiqMonate(std::int32_t monate) {
    // Rounded up to full years: 18 months give 1 and are saved as 24, while 24 stays. A 0 is saved
    // as it is and reads back as 12.
    const std::int32_t jahre = monate / 12;
    return Save(&KostKreis::m_nLiqMonate, monate % 12 == 0 ? monate : (jahre + 1) * 12);
}

Status TKreisEinstellungen::GetKontokorrentZins(double& zins, double& ueberziehung,
                                                std::int32_t& quartal) const {
    Read(&KostKreis::m_dKontokorrentZins, zins, ueberziehung);
    quartal = Has(Wort1, quartalsweise);
    return m_record ? Status::Done : Status::Failed;
}

Status TKreisEinstellungen::SetKontokorrentZins(double zins, double ueberziehung, std::int32_t quartal) {
    return ChangeRecord(m_record.Get(), [&] {
        m_record->m_dKontokorrentZins[0] = zins;
        m_record->m_dKontokorrentZins[1] = ueberziehung;
        m_record->m_ulFlags = With(Wort1, quartalsweise, quartal != 0);
    });
}

Status TKreisEinstellungen::GetAdHocCfg(PtBlob& out) const {
    const PtString text = Read(&KostKreis::m_mapPropDataExt).Text(adHocCfg);
    // An empty text counts as no configuration, and out is left alone.
    if (text.IsEmpty()) return Status::Failed;
    out = PtBlob::FromText(text);
    return Status::Done;
}

Status TKreisEinstellungen::SetAdHocCfg(const PtBlob& text) {
    return ChangeRecord(m_record.Get(), [&] { m_record->m_mapPropDataExt.Set(adHocCfg, text.Text()); });
}

static PtString Erfassungsschema(const PtTexte& texte) {
    const PtString schema = texte.Text(erfassungsSchema);
    // A text that is too short is replaced as a whole, not filled up, so readers and writers can
    // count on 30 places.
    return schema.Length() < 30 ? PtString(standardSchema) : schema;
}

bool TKreisEinstellungen::IsErfassungsSchemaChecked(std::int32_t index, std::int32_t gruppe) const {
    return Erfassungsschema(Read(&KostKreis::m_mapPropDataExt)).At(index + 10 * gruppe) == "1";
}

void TKreisEinstellungen::SetErfassungsSchemaChecked(std::int32_t index, std::int32_t gruppe, bool an) {
    // Index 3 in group 2 is place 23. The limit holds for the sum alone: index 12 in group 0 is
    // the same place as index 2 in group 1.
    const std::int32_t platz = index + 10 * gruppe;
    if (!m_record || platz < 0 || platz >= 30) return;
    const PtString schema = Erfassungsschema(m_record->m_mapPropDataExt);
    // Stores the full text with one place exchanged. The first change thus writes the defaults of
    // the other places into the record too.
    m_record->m_mapPropDataExt.Set(erfassungsSchema,
                                   schema.Left(platz) + (an ? "1" : "0") + schema.Mid(platz + 1));
}

Status TKreisEinstellungen::GetKostKreisProperty(std::uint32_t id, PtString& out) const {
    if (!m_record) return Status::Done;
    // An unknown property leaves out untouched and still gives Done, so the caller can put a
    // default in beforehand.
    if (const auto property = FindProperty(m_record->m_setProperties, id)) out = property->m_strWert;
    return Status::Done;
}

Status TKreisEinstellungen::SetKostKreisProperty(std::uint32_t id, const PtString& text) {
    return ChangeRecord(m_record.Get(), [&] { PutProperty(*m_record, m_record->m_setProperties, id, text); });
}

Status TKreisEinstellungen::ReOrgKostKreisProperties(bool loeschen, bool leise) {
    if (!m_record) return Status::Failed;
    return ReOrgProperties(m_record.Get(), m_record->m_setProperties, loeschen, leise);
}

} // namespace zerna
