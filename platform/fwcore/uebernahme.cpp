/*
 * Describes where a client is taken over from: the steps for each module, the connection to the
 * source, the folders and the user's choices. TUebCFGReader loads its file once, on construction;
 * Read answers from that tree, and Write changes it and stores it whole.
 */
#include "fwcore/uebernahme.h"

#include "fwcore/sqlsource.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/numbers.h"

inline namespace zerna {

TUebSourceType::TUebSourceType(const PtString& bezeichnung, Schritte schritte)
    : m_bezeichnung(bezeichnung)
    , m_schritte(std::move(schritte)) {
    // Applies only to an empty map: steps given for other modules alone get no "Controlling"
    // added.
    if (m_schritte.empty())
        m_schritte["Controlling"] = {"ConvertStammData", "Firmenimport", "BewegungsdatenConvert",
                                     "BewegungsdatenImport"};
}

std::vector<PtString> TUebSourceType::GetSteps(const PtString& modul) const {
    const auto found = m_schritte.find(modul);
    return found == m_schritte.end() ? std::vector<PtString>() : found->second;
}

Status TUebSourceType::ConnectODBC() const {
    SqlSource* const quelle = SqlSource::Current();
    return quelle ? quelle->Connect() : Status(Status::Failed);
}

Status TUebSourceMandant::GetSourceProject(std::int32_t art, TUebSourceProject*& out) const {
    out = nullptr;
    const Path ordner = m_ordner / ("projekt" + PtString(art));
    const Status made = TFileSystemTool::MakePath(ordner);
    // The caller takes over the reference; without the folder he gets null and the failure.
    if (made.Ok()) out = MakeRef<TUebSourceProject>(ordner).Release();
    return made;
}

TUebCFGReader::TUebCFGReader(const Path& ordner, std::uint32_t mandant)
    : m_datei(ordner / ("uebernahme" + PtString(mandant) + ".xml"))
    , m_gelesen(m_inhalt.ReadFile(m_datei)) {
    // A missing file means that nothing was chosen yet, so an empty tree stands in. Any other
    // failure stays and blocks Read and Write, which keeps an unreadable file from being
    // overwritten.
    if (m_gelesen != Status::NotFound) return;
    m_inhalt = QZXMLTree("Uebernahme");
    m_gelesen = Status::Done;
}

Status TUebCFGReader::Read(const PtString& section, const PtString& key,
                           std::optional<std::int32_t>& wert) const {
    wert.reset();
    if (!m_gelesen.Ok()) return m_gelesen;
    const QZXMLItem* const gruppe = m_inhalt.GetRootItem()->SearchSubItem(section);
    const QZXMLItem* const item = gruppe ? gruppe->SearchSubItem(key) : nullptr;
    // A missing section, a missing key and an empty text all leave no value, which callers can
    // tell from a stored 0.
    if (item && !item->Text().IsEmpty()) wert = item->ToInt();
    return Status::Done;
}

Status TUebCFGReader::Write(const PtString& section, const Werte& werte) {
    if (!m_gelesen.Ok()) return m_gelesen;
    QZXMLItem& gruppe = m_inhalt.GetRootItem()->NeedSubItem(section);
    for (const auto& [key, wert] : werte) gruppe.NeedSubItem(key).SetText(wert);
    return m_inhalt.WriteFile(m_datei);
}

} // namespace zerna
