/*
 * Handles result rows whose value comes from a formula kept as XML text in the record. The text is
 * parsed on demand into a cached tree, which serves the checks, the list of named rows and the
 * edits; an edit changes a copy of the tree and writes it back through Speichere. When a save
 * switches the formula's neurechnen setting, the result rows that use this one are switched too,
 * within the same unit of work. Formulas in the older notation are converted once into the XML
 * form.
 */
#include "rows/kostkennzahl.h"

#include "altformel.h"
#include "formelregeln.h"
#include "fwcore/xmltree.h"
#include "project/basiskostkreis.h"
#include "project/change.h"
#include "project/verwendungen.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/failedread.h"
#include "utilbox/messagequeue.h"

inline namespace zerna {

using namespace rows;

namespace {

// The sum of two rows that are still to be chosen: what a key figure has before somebody gives it a formula.
const PtString leereFormel =
    "<Formeldefinition>  <Formel>    <Term>      <Operation>Summe</Operation>    "
    "  <Operanden>        <Term>          <Operation>Wert</Operation>        "
    "  <Definition>            <Typ>Zeile</Typ>            <Zeile>0</Zeile>          "
    "  <FixVarMenge>FVM</FixVarMenge>          </Definition>        </Term>        <Term>"
    "          <Operation>Wert</Operation>          <Definition>          "
    "  <Typ>Zeile</Typ>            <Zeile>0</Zeile>          "
    "  <FixVarMenge>FVM</FixVarMenge>          </Definition>        </Term>    "
    "  </Operanden>    </Term>  </Formel>  <Ergebnis>    <FixVarMenge>FVM</FixVarMenge>"
    "  </Ergebnis></Formeldefinition>";

} // namespace

Status TKostKennZahl::SaveDBObj(TransKontext*) {
    // The longer way below is needed when a locked record differs from its stored state in
    // neurechnen; anything else is a plain save.
    if (!IsLocked(m_record.Get()) || IsNeuBerechnen() == WarNeuBerechnen()) return Save();
    UnitOfWork unit(m_record->Base());
    Status saved = Save();
    // The row itself goes first, then its dependants. If either fails, the function returns
    // without Commit, so no partial switch is committed.
    if (saved.Ok()) saved = StelleAbhaengigeUm();
    return saved.Ok() ? unit.Commit() : saved;
}

// As the file has it; a damaged formula may be replaced.
bool TKostKennZahl::WarNeuBerechnen() const {
    // A row not yet stored counts as not recalculating, so a new one with the setting on also
    // looks for dependants.
    if (!m_record->IsStored()) return false;
    // The stored fields go into a scratch record that is read through a temporary object, which
    // leaves this row's edited record and its cached tree untouched.
    const auto gespeichert = MakeRef<KostKennziffer>(m_record->Base());
    m_record->CopyStoredFields(*gespeichert);
    return TKostKennZahl(gespeichert.Get(), m_kreis).GetLesbareFormel().neurechnen;
}

// Those that follow others which are changed here do so when these are stored.
Status TKostKennZahl::StelleAbhaengigeUm() const {
    const bool neurechnen = IsNeuBerechnen();
    Status result;
    // The loop runs over a copy of the list, since rows are stored inside it.
    for (const Ref<TKostZeile>& zeile : std::vector(m_kreis.GetZeilenVerwaltung()->Alle())) {
        if (!zeile->IsErgebniszeile() || zeile.Get() == this) continue;
        const auto kennzahl = zeile.As<TKostKennZahl>();
        const TKostRechenTree& bisher = kennzahl->GetLesbareFormel();
        // Skipped are rows that already have the setting, rows that cannot go back to being added
        // up when it is switched off, and rows whose formula does not lead to this one.
        if (bisher.neurechnen == neurechnen || (!neurechnen && !IsWiederAddierbar(bisher, m_kreis)) ||
            !bisher.CheckForZeile({GetNummer()}, m_kreis, nullptr))
            continue;
        // The tree behind the reference is the row's cache, so the setting is changed in a copy.
        TKostRechenTree formel = bisher;
        formel.neurechnen = neurechnen;
        // The first failure ends the loop and reaches SaveDBObj, which then does not commit.
        result = kennzahl->Speichere(formel);
        if (!result.Ok()) break;
    }
    return result;
}

Status TKostKennZahl::Speichere(const TKostRechenTree& formel) {
    PtString text;
    // The text is complete before the record is opened for editing, so a formula that cannot be
    // written leaves the record alone.
    const Status written = SchreibeFormel(formel, text);
    return written.Ok() ? EditObject(*this, [&] { Change(&KostKennziffer::m_strFormelXML, text); }) : written;
}

Status TKostKennZahl::TauscheKreise() {
    TKostRechenTree formel = GetRechenTree();
    // A formula that names no Kreise needs no save; an unreadable one is reported as failed here
    // instead of passing as done.
    if (!formel.NenntKreise()) return formel.unlesbar ? Status::Failed : Status::Done;
    formel.TauscheKreise();
    return Speichere(formel);
}

Status TKostKennZahl::DeleteDBObj(TransKontext*) {
    return DeleteRecord(m_record.Get());
}

std::int32_t TKostKennZahl::SetWarnState(std::int32_t state) {
    const std::int32_t before = GetWarnState();
    // Values other than -1 and 1 clear both flags. The former state is returned so that a caller
    // can restore it.
    if (state != before)
        SetFlags(WarnungMinus | WarnungPlus, state == -1 ? WarnungMinus : state == 1 ? WarnungPlus : 0);
    return before;
}

Status TKostKennZahl::SetVorzeichenumkehr(bool an) {
    SetFlag(VorzeichenUmkehr, an);
    return Status::Done;
}

// --- the formula

const PtString& TKostKennZahl::Formel() const {
    const auto* const record = static_cast<const KostKennziffer*>(m_record.Get());
    // Returns a reference, either into the record or to the shared default, so it must not be kept
    // beyond the record or a change of its text.
    return record && !record->m_strFormelXML.IsEmpty() ? record->m_strFormelXML : leereFormel;
}

Status TKostKennZahl::GetXmlFormelBlob(PtBlob& out) const {
    out = PtBlob::FromText(Formel());
    return Status::Done;
}

Status TKostKennZahl::SetXmlFormelBlob(const PtBlob& formel) {
    QZXMLTree tree;
    // Text longer than one byte must be readable both as XML and as a formula before it replaces
    // the old one.
    if (formel.Size() > 1 &&
        (!tree.ReadBlob(formel).Ok() || !TKostRechenTree().FromXml(tree.GetRootItem()).Ok()))
        return Status::Failed;
    Change(&KostKennziffer::m_strFormelXML, formel.Text());
    return Status::Done;
}

Status TKostKennZahl::SetXmlFormel(const QZXMLTree& formel) {
    PtString text;
    const Status written = formel.WriteText(text);
    // Written straight into the field without Change; KonvertiereFormel wraps the call in
    // ChangeRecord for that reason.
    if (written.Ok() && m_record) static_cast<KostKennziffer&>(*m_record).m_strFormelXML = text;
    return written;
}

const TKostRechenTree& TKostKennZahl::GetRechenTree() const {
    const TKostRechenTree& formel = GetLesbareFormel();
    // The tree is returned even then. Code that must cope with damaged formulas quietly uses
    // GetLesbareFormel instead.
    if (formel.unlesbar)
        (void)FailedRead::Refuse("Die Formel der Ergebniszeile " + PtString(GetNummer()) +
                                     " ist nicht lesbar.",
                                 m_record->Base().File().Native());
    return formel;
}

const TKostRechenTree& TKostKennZahl::GetLesbareFormel() const {
    const PtString& formel = Formel();
    // The cache is compared by text, so a change by any route is noticed without being announced.
    // A damaged text is remembered too and not parsed again each time; its failure shows in
    // unlesbar.
    if (formel != m_gelesen) {
        QZXMLTree xml;
        (void)xml.ReadText(formel);
        (void)m_tree.FromXml(xml.GetRootItem());
        m_gelesen = formel;
    }
    return m_tree;
}

Status TKostKennZahl::KonvertiereFormel(TBasisKostKreis& kreis) {
    const PtString alt = Read(&KostKennziffer::m_strFormel);
    // An existing XML formula wins over the old one, which makes repeated calls harmless.
    if (alt.IsEmpty() || !Read(&KostKennziffer::m_strFormelXML).IsEmpty()) return Status::Done;
    const bool isErster = !kreis.IsModell() && kreis.GetKostKreisNr() == 0;
    TKostRechenTree formel;
    QZXMLTree xml("Formeldefinition");
    // Each step runs only if the one before succeeded, so on failure the XML field has not been
    // replaced and the old text appears in the message.
    Status result = ReadAltformel(alt, isErster ? 1 : 0, formel);
    if (result.Ok()) result = formel.ToXml(*xml.GetRootItem());
    if (result.Ok()) result = ChangeRecord(m_record.Get(), [&] { return SetXmlFormel(xml); });
    if (!result.Ok())
        GetMessageQueue().Error() << "Die Formel der Ergebniszeile " << GetNummer()
                                  << " konnte nicht umgewandelt werden: " << alt;
    return result;
}

std::vector<Nennung> TKostKennZahl::GetNennungen() const {
    return GetRechenTree().GetNennungen();
}

Status TKostKennZahl::CheckErgZlnForProzPlan(std::vector<std::uint32_t> kette, TBasisKostKreis& kreis,
                                             std::vector<Zeilenbezug>* gefunden) const {
    // The chain is passed by value, so each branch of the search extends its own copy. A hit in
    // CheckForZeile means that the formula leads back to a row of the chain, hence Failed.
    kette.push_back(GetNummer());
    return GetRechenTree().CheckForZeile(kette, kreis, gefunden) ? Status::Failed : Status::Done;
}

} // namespace zerna
