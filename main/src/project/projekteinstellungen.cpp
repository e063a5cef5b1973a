// The numbered texts of a project, as they are stored:
//
//     1  balance scheme               4711
//     2  take-over of interest        KSt=100;KoA=4711
//     3  tax row                      5000;Verrechnung:1
//     4  VAT                          Dauerfrist=2024/1234.50;Quartal=1
//     and above them the payment distributions, by kind and variant:
//                                     M1=40.00;M0=60.00;VZ=-1;Ueberlagerung=ja
#include "project/projekteinstellungen.h"

#include "cfgsvc/destinations.h"
#include "fwcore/changelog.h"
#include "fwcore/tmandant.h"
#include "fwcore/xmltree.h"
#include "project/properties.h"
#include "project/verwendungen.h"
#include "rows/kostart.h"
#include "utilbox/numbers.h"
#include "utilbox/process.h"
#include "utilbox/rounding.h"
#include "utilbox/textlist.h"

#include <algorithm>

inline namespace zerna {

namespace {

constexpr std::uint32_t bilanzschema = 1, zinsuebernahme = 2, steuerzeile = 3, umsatzsteuer = 4;
constexpr std::uint32_t verteilungen = 16; // the kinds count from here

constexpr const char* mitUeberlagerung = ";Ueberlagerung=ja";
constexpr const char* ohneUeberlagerung = ";Ueberlagerung=nein";

// Puts the kind, counted from 16, into the top byte and the variant below it: kind 1 with variant
// 3 gives 0x11000003. Kind 0 starts at 0x10000000, far above the ids 1 to 4. A variant must stay
// below 2^24, or it would change the kind.
constexpr std::uint32_t VerteilungId(std::int32_t art, std::int32_t variante = 0) {
    return ((static_cast<std::uint32_t>(art) + verteilungen) << 24) + static_cast<std::uint32_t>(variante);
}

// Receivables and liabilities are handed out with what is paid at once in front.
bool BeginntMitSofort(std::int32_t art) {
    return art < 2;
}

std::uint32_t Nummer(const PtString& text) {
    return static_cast<std::uint32_t>(text.ToInt64());
}

// The first title of a name wins, and within it the first text of a language id. Without a root
// item the map is empty.
std::unordered_map<PtString, PtTexte> ReadUebersetzungen() {
    std::unordered_map<PtString, PtTexte> uebersetzungen;
    QZXMLTree datei;
    (void)datei.ReadFile(CDestinationManager::Get(33) / "import\\kost\\modelle\\Language.xml");
    if (!datei.GetRootItem()) return uebersetzungen;
    for (const auto& titel : datei.GetRootItem()->Items()) {
        const PtString deutsch = titel->GetParam("name");
        if (!(titel->Name() == "titel") || deutsch.IsEmpty()) continue;
        const auto [eintrag, neu] = uebersetzungen.try_emplace(deutsch);
        for (const auto& sprache : titel->Items()) {
            const std::uint32_t id = Nummer(sprache->GetParam("id"));
            if (neu && sprache->Name() == "sprache" && !eintrag->second.Has(id))
                eintrag->second.Set(id, sprache->Text());
        }
    }
    return uebersetzungen;
}

} // namespace

// The change runs only while the lock on the record is held. If the lock fails, its result is
// returned and nothing is changed.
Status TProjektEinstellungen::Save(const std::function<void()>& change) {
    const RecordLock lock(m_record.Get());
    return lock.Result().Ok() ? ChangeRecord(m_record.Get(), change) : lock.Result();
}

// The flags are read inside the change, under the lock, so that no value taken earlier is written
// back over the other bits.
Status TProjektEinstellungen::SaveFlag(std::uint32_t flag, bool an) {
    return Save([&] { m_record->m_ulFlags = an ? m_record->m_ulFlags | flag : m_record->m_ulFlags & ~flag; });
}

// An absent text removes the entry, while an empty one is stored as it is.
Status TProjektEinstellungen::SaveText(std::uint32_t id, const std::optional<PtString>& text) {
    return Save([&] {
        if (text)
            m_record->m_mapPropDataExt.Set(id, *text);
        else
            m_record->m_mapPropDataExt.Remove(id);
    });
}

Status TProjektEinstellungen::SetSKR45InfoChecked(bool an) {
    const Status stored = Switch(0x10000, IsSKR45InfoChecked(), an);
    // Only a switch-on that was stored is logged.
    if (an && stored.Ok()) Protokolliere(2, "Die Anpassung an den SKR45 für 2017 ist erfolgt.");
    return stored;
}

void TProjektEinstellungen::Protokolliere(std::int32_t code, const PtString& text) const {
    ChangeLogEntry eintrag;
    if (GetMandant()) eintrag.mandant = GetMandant()->GetMandantNr();
    eintrag.code = code;
    eintrag.text = text;
    eintrag.details.Set(2, ComputerName());
    eintrag.details.Set(5, "1");
    ChangeLog::Write(eintrag);
}

// --- gadgets of the dashboard

bool TProjektEinstellungen::IsForceUpdateGadget(std::uint32_t gadget) const {
    // Gadgets other than 8 and 10 have no such flag and give false.
    return gadget == 8 ? m_forceUpdateGadget8 : gadget == 10 && m_forceUpdateGadget10;
}
void TProjektEinstellungen::SetForceUpdateGadget(std::uint32_t gadget, bool an) {
    if (gadget == 8) m_forceUpdateGadget8 = an;
    if (gadget == 10) m_forceUpdateGadget10 = an;
}

// Gives -1 without a record or without the option, which a caller cannot tell from a stored -1.
std::int32_t TProjektEinstellungen::GetOption_Gadget(std::uint32_t id) const {
    const auto option = m_record ? FindProperty(m_record->m_setGadgetProperties, id) : nullptr;
    return option ? option->m_strWert.ToInt() : -1;
}

Status TProjektEinstellungen::SetOption_Gadget(std::uint32_t id, std::int32_t wert) {
    return Save([&] { PutProperty(*m_record, m_record->m_setGadgetProperties, id, wert); });
}

Status TProjektEinstellungen::ReOrgKostGadgetProperties(bool loeschen, bool leise) {
    if (!m_record) return Status::Failed;
    return ReOrgProperties(m_record.Get(), m_record->m_setGadgetProperties, loeschen, leise);
}

// --- numbered texts

Status TProjektEinstellungen::GetBilSchemaNr(std::uint32_t& nummer) const {
    nummer = Nummer(Text(bilanzschema));
    return Status::Done;
}
Status TProjektEinstellungen::SetBilSchema(std::uint32_t nummer) {
    return SaveText(bilanzschema, nummer);
}

Status TProjektEinstellungen::GetUebernahmeZins(std::int32_t& an, std::uint32_t& kst,
                                                std::uint32_t& koa) const {
    const PtString text = Text(zinsuebernahme);
    // There is no separate switch: the take-over is on as long as the text exists, whatever
    // numbers it holds.
    an = HasText(zinsuebernahme);
    kst = Nummer(text.NumberAfter("KSt=").value_or(""));
    koa = Nummer(text.NumberAfter("KoA=").value_or(""));
    return Status::Done;
}

Status TProjektEinstellungen::SetUebernahmeZins(std::int32_t an, std::uint32_t kst, std::uint32_t koa) {
    // Switching off removes the text, and the two numbers are lost with it.
    if (!an) return SaveText(zinsuebernahme, {});
    PtString text;
    if (kst) AddPart(text, "KSt=" + PtString(kst));
    if (koa) AddPart(text, "KoA=" + PtString(koa));
    return SaveText(zinsuebernahme, text);
}

Status TProjektEinstellungen::GetZeileSteuer(std::uint32_t& zeile, std::int32_t& verrechnung) const {
    const PtString text = Text(steuerzeile);
    // The row number stands at the start, so "5000;Verrechnung:1" gives 5000.
    zeile = Nummer(text);
    verrechnung = text.NumberAfter("Verrechnung:").value_or("").ToInt();
    // Any value but 1 and 3 is read as 0.
    if (verrechnung != 1 && verrechnung != 3) verrechnung = 0;
    return Status::Done;
}

Status TProjektEinstellungen::SetZeileSteuer(std::uint32_t zeile, std::int32_t verrechnung) {
    if (!zeile) return SaveText(steuerzeile, {});
    PtString text = zeile;
    if (verrechnung) AddPart(text, "Verrechnung:" + PtString(verrechnung));
    return SaveText(steuerzeile, text);
}

// Both getters end with Done in every case, so their statuses can be dropped. All three entries
// name the same unit, and they are returned even if nothing is set.
std::vector<Nennung> TProjektEinstellungen::GetNennungen() const {
    std::int32_t an = 0, verrechnung = 0;
    std::uint32_t zinsstelle = 0, zinszeile = 0, steuer = 0;
    (void)GetUebernahmeZins(an, zinsstelle, zinszeile);
    (void)GetZeileSteuer(steuer, verrechnung);
    const std::int32_t kreis = IsLiquidVorschauKost2();
    return {{Nummernart::Stelle, zinsstelle, kreis},
            {Nummernart::Zeile, zinszeile, kreis},
            {Nummernart::Zeile, steuer, kreis}};
}

Status TProjektEinstellungen::GetUStRechnung(std::int32_t& dauerfrist, std::int32_t& quartal, double& betrag,
                                             const PtDate& datum) const {
    const PtString text = Text(umsatzsteuer);
    const std::optional<PtString> jahr = text.NumberAfter("Dauerfrist=");
    dauerfrist = jahr.has_value();
    quartal = text.Contains("Quartal=");
    // The amount holds only for the year stored with it: from "Dauerfrist=2024/1234.50" a date in
    // 2024 gets 1234.50 and one in 2025 gets 0, while dauerfrist is on for both.
    betrag = jahr && jahr->ToInt() == datum.m_sJahr ? text.NumberAfter("/").value_or("").ToDouble() : 0;
    return Status::Done;
}

Status TProjektEinstellungen::SetUStRechnung(std::int32_t dauerfrist, std::int32_t quartal, double betrag,
                                             const PtDate& datum) {
    if (!dauerfrist && !quartal) return SaveText(umsatzsteuer, {});
    PtString text;
    // The amount belongs to this entry, so it is not kept when only quartal is set. Of datum only
    // the year is stored.
    if (dauerfrist) AddPart(text, "Dauerfrist=" + PtString(datum.m_sJahr) + "/" + Fest(betrag, 2));
    if (quartal) AddPart(text, "Quartal=1");
    return SaveText(umsatzsteuer, text);
}

// --- payment distributions

Status TProjektEinstellungen::GetIstVerteilung(std::int32_t art, double* anteile,
                                               std::int32_t variante) const {
    // A variant without a text of its own takes the distribution of variant 0.
    const bool eigene = HasText(VerteilungId(art, variante));
    double sofort = 0;
    (void)LiquidKeyFromString(Text(VerteilungId(art, eigene ? variante : 0)), sofort, anteile);
    if (!BeginntMitSofort(art)) return Status::Done;
    // The immediate share in front needs one place more than the twelve there are, so the last two
    // are merged: 5 at index 10 and 3 at index 11 become 8 at index 11. The sum is taken first
    // because the shift overwrites index 10, and the copy runs backward because its ranges
    // overlap.
    const double ende = anteile[10] + anteile[11];
    std::copy_backward(anteile, anteile + 10, anteile + 11);
    anteile[0] = sofort;
    anteile[11] = ende;
    return Status::Done;
}

Status TProjektEinstellungen::StoreIstVerteilung(std::int32_t art, const double* anteile, bool forderung,
                                                 bool ueberlagerung, std::int32_t variante) {
    // The base is read in the layout of anteile, so both can be compared place by place before
    // anteile is turned into the stored form.
    double basis[12];
    (void)GetIstVerteilung(art, basis, 0);
    const bool wieBasis =
        std::equal(anteile, anteile + 12, basis, [](double a, double b) { return IsNull(a - b); });
    const bool andereUeberlagerung = ueberlagerung != IsUeberlagerung(art);
    // Failed also stands for a base distribution with nothing to change; nothing is written then.
    if (variante == 0 && wieBasis && !andereUeberlagerung && forderung == IsForderung(art))
        return Status::Failed;

    double monate[12];
    std::copy_n(anteile, 12, monate);
    double sofort = 0;
    if (BeginntMitSofort(art)) {
        // Undoes the shift of GetIstVerteilung(). The merged share lands at index 10 and index 11
        // becomes 0, so their sum reads back unchanged.
        sofort = anteile[0];
        std::copy(anteile + 1, anteile + 12, monate);
        monate[11] = 0;
    }
    PtString text;
    (void)LiquidKeyToString(text, sofort, monate);
    PtString basistext = variante == 0 ? text : Text(VerteilungId(art));
    // The number of these kinds does not tell whether they are receivables, so the text carries
    // VZ=, which IsForderung() looks for. For other variants forderung has no effect.
    if (variante == 0 && forderung && !BeginntMitSofort(art)) basistext += ";VZ=-1";
    (void)basistext.Remove(mitUeberlagerung);
    (void)basistext.Remove(ohneUeberlagerung);
    // The old marker is removed before the new one is added, so that saving again does not pile
    // them up.
    basistext += ueberlagerung ? mitUeberlagerung : ohneUeberlagerung;
    return Save([&] {
        PtTexte& texte = m_record->m_mapPropDataExt;
        // The overlay is kept in the base text for the whole kind, so a variant that changes it
        // rewrites that text too. A variant equal to the base loses its own text and follows the
        // base from then on.
        if (variante == 0 || andereUeberlagerung) texte.Set(VerteilungId(art), basistext);
        if (variante != 0 && wieBasis) texte.Remove(VerteilungId(art, variante));
        if (variante != 0 && !wieBasis) texte.Set(VerteilungId(art, variante), text);
    });
}

bool TProjektEinstellungen::IsForderung(std::int32_t art) const {
    // Of the kinds below 2 only kind 1 is a receivable, whatever the text says.
    return BeginntMitSofort(art) ? art == 1 : Text(VerteilungId(art)).Contains("VZ=");
}

bool TProjektEinstellungen::IsUeberlagerung(std::int32_t art) const {
    // Without a base text the answer is yes. A text without a marker means yes for kinds below 2
    // and no for the others.
    if (!HasText(VerteilungId(art))) return true;
    const PtString text = Text(VerteilungId(art));
    return text.Contains("Ueberlagerung=") ? text.Contains("Ueberlagerung=ja") : BeginntMitSofort(art);
}

// --- languages

void TProjektEinstellungen::GetSprachProps(std::uint32_t id, bool& an) const {
    const std::int32_t wert = m_record ? m_record->m_mapPropFremdspracheProps.Text(id).ToInt() : 0;
    // 2 and 3 mean on, 0 and 1 off; any other value leaves the caller's setting alone.
    // SetSprachProps() writes only 2 or 0.
    if (wert >= 0 && wert <= 3) an = wert >= 2;
}

Status TProjektEinstellungen::SetSprachProps(std::uint32_t id, bool an) {
    return Save([&] { m_record->m_mapPropFremdspracheProps.Set(id, an ? "2" : "0"); });
}

PtString TProjektEinstellungen::GetTranslation(const PtString& text, std::int32_t sprache) {
    // With -1 the text comes back untouched; on the other paths it is trimmed, even if no
    // translation is found.
    if (sprache == -1) return text;
    // The file is read at the first call that needs it, and an empty result is kept as well, so it
    // is not tried again.
    if (!m_uebersetzungen) m_uebersetzungen = ReadUebersetzungen();
    const PtString deutsch = text.Trim();
    const auto titel = m_uebersetzungen->find(deutsch.ToLower());
    const auto id = static_cast<std::uint32_t>(sprache);
    if (titel == m_uebersetzungen->end() || !titel->second.Has(id)) return deutsch;
    const PtString uebersetzung = titel->second.Text(id);
    // The look-up uses lower case, so a capital at the start of the German text is carried over to
    // the translation here.
    return deutsch == deutsch.UpperFirst() ? uebersetzung.UpperFirst() : uebersetzung;
}

} // namespace zerna
