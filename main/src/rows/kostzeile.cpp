#include "rows/kostzeile.h"

#include "fwcore/xmltree.h"
#include "project/change.h"
#include "project/namen.h"
#include "project/stammprotokoll.h"
#include "project/verwendungen.h"
#include "utilbox/messagequeue.h"

inline namespace zerna {

std::vector<Nennung> TKostZeile::GetNennungen() const {
    return {};
}

Status TKostZeile::Save() {
    const Status saved = SaveRecord(m_record.Get(), m_changed ? m_record.Get() : nullptr);
    if (saved.Ok()) m_changed = false;
    return saved;
}

Status TKostZeile::SaveAlsGespeichert() {
    if (!IsLocked(m_record.Get())) return Status::Failed;
    m_record->m_ulFlags |= Gespeichert;
    return Save();
}

void TKostZeile::SetProperty(std::uint32_t id, const PtString& text) {
    if (!m_record) return;
    m_changed |=
        text.IsEmpty() ? m_record->m_mapPropDataExt.Remove(id) : m_record->m_mapPropDataExt.Set(id, text);
}

// --- names

PtString TKostZeile::GetBezeichnung(std::int32_t sprache) const {
    return m_record ? BezeichnungIn(sprache, m_record->m_strBezeichnung, m_record->m_mapPropFremdspracheBez)
                    : PtString();
}

void TKostZeile::GetKurzBez(PtString& out, std::int32_t sprache) const {
    out = m_record ? KurzBezIn(sprache, m_record->m_strKurzBez, m_record->m_mapPropFremdspracheKurzBez)
                   : PtString();
}

PtString TKostZeile::GetFremdspracheBez(std::uint32_t sprache) const {
    return m_record ? m_record->m_mapPropFremdspracheBez.Text(sprache) : PtString();
}
PtString TKostZeile::GetFremdspracheKurzBez(std::uint32_t sprache) const {
    return m_record ? m_record->m_mapPropFremdspracheKurzBez.Text(sprache) : PtString();
}
void TKostZeile::SetFremdspracheBez(std::uint32_t sprache, const PtString& name) {
    if (m_record) m_record->m_mapPropFremdspracheBez.Set(sprache, name);
}
void TKostZeile::SetFremdspracheKurzBez(std::uint32_t sprache, const PtString& name) {
    if (m_record) m_record->m_mapPropFremdspracheKurzBez.Set(sprache, name);
}

// --- cash management

Status TKostZeile::SetZahlschluessel(const PtString& schluessel) {
    if (!m_record) return Status::Failed;
    m_record->m_strZahlschluessel = schluessel;
    return Status::Done;
}

Status TKostZeile::SetBankId(std::uint32_t bank) {
    if (!m_record) return Status::Failed;
    m_record->m_ulBankId = bank;
    return Status::Done;
}

// --- stamps

void TKostZeile::GetCreateDate(PtDate& datum) const {
    datum = m_record ? m_record->m_dateCreateDate : PtDate(0);
}

void TKostZeile::GetCreateDate(PtString& text) const {
    PtDate datum(0);
    GetCreateDate(datum);
    text = StempelText(datum);
}

void TKostZeile::GetChangeDate(PtDate& datum) const {
    GetCreateDate(datum);
    if (m_record && !m_record->m_dateChangeDate.IsEmpty()) datum = m_record->m_dateChangeDate;
}

void TKostZeile::GetChangeDate(PtString& text, std::int32_t& nurAngelegt) const {
    const PtDate geaendert = m_record ? m_record->m_dateChangeDate : PtDate(0);
    text = StempelText(geaendert);
    nurAngelegt = !geaendert.IsEmpty() && m_record->m_dateCreateDate == geaendert;
}

// --- models

Status TKostZeile::UpdateCopy(TKostZeile* modell, std::uint32_t flags, bool nurPruefen, TBasisKostKreis*,
                              TBasisKostKreis*) {
    if (!modell) return Status::Failed;
    const PtString nummer = GetNummer();
    if (GetType() != modell->GetType()) {
        GetMessageQueue().Error() << "Die Zeile " << nummer << " " << GetBezeichnung(-1)
                                  << " des Kostkreises hat einen anderen Typ.";
        return Status::Failed;
    }
    const auto correct = [&](Abgleich flag, const auto& change) {
        if (nurPruefen || !(flags & flag)) return;
        change();
        GetMessageQueue().Warn() << "Das wurde korrigiert.";
    };
    const PtString name = modell->GetBezeichnung(-1);
    if (GetBezeichnung(-1) != name) {
        GetMessageQueue().Error() << "Die Bezeichnung von Zeile " << nummer << " " << GetBezeichnung(-1)
                                  << " unterscheidet sich von der des Modells: " << name << ".";
        correct(Namen, [&] { SetBezeichnung(name, 1); });
    }
    PtString eigene, kurz;
    GetKurzBez(eigene, -1);
    modell->GetKurzBez(kurz, -1);
    if (eigene != kurz) {
        GetMessageQueue().Error() << "Die Kurzbezeichnung von Zeile " << nummer << " " << eigene
                                  << " unterscheidet sich von der des Modells: " << kurz << ".";
        correct(Namen, [&] { SetKurzBez(kurz); });
    }
    if (!IsText() && GetVerglZeileNr() != modell->GetVerglZeileNr()) {
        GetMessageQueue().Error() << "Die Vergleichszeile " << GetVerglZeileNr() << " von Zeile " << nummer
                                  << " unterscheidet sich von der des Modells: " << modell->GetVerglZeileNr()
                                  << ".";
        correct(Vergleichszeile, [&] { SetVerglZeile(modell->GetVerglZeileNr()); });
    }
    return Status::Done;
}

// "Nr", "Name", "Kurzbezeichnung", "VerglZeileNr", then what the kind adds.
Status TKostZeile::XMLExportZeile(QZXMLItem*& item, TBasisKostKreis* kreis) {
    if (!item) return Status::Failed;
    item->AddItem("Nr", GetNummer());
    item->AddItem("Name", GetBezeichnung(-1));
    PtString kurz;
    GetKurzBez(kurz, -1);
    if (!kurz.IsEmpty()) item->AddItem("Kurzbezeichnung", kurz);
    if (GetVerglZeileNr()) item->AddItem("VerglZeileNr", GetVerglZeileNr());
    return XMLExportSpeziell(item, kreis);
}

Status TKostZeile::XMLImportZeile(QZXMLItem*& item, TBasisKostKreis* kreis) {
    const QZXMLItem* const name = item ? item->SearchSubItem("Name") : nullptr;
    if (!name) return Status::Failed;
    if (!name->Text().IsEmpty()) SetBezeichnung(name->Text(), 1);
    if (const PtString kurz = item->Get("Kurzbezeichnung"); !kurz.IsEmpty()) SetKurzBez(kurz);
    if (const QZXMLItem* vergleich = item->SearchSubItem("VerglZeileNr")) {
        if (vergleich->Text().IsEmpty()) return Status::Failed;
        SetVerglZeile(static_cast<std::uint32_t>(vergleich->ToInt()));
    }
    return XMLImportSpeziell(item, kreis);
}

} // namespace zerna
