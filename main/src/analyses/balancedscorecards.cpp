/*
 * Lists, finds and creates the scorecards of a mandant, and turns settings in the older form into
 * a card. Filter sets up the list that Step walks, while Find asks the database anew each time.
 * New cards pass through CreateBalancedScoreCard, which fills them from another card, a template
 * file or built-in defaults before their record is stored. Number 0 is the standard card and has
 * rules of its own. Cards handed out through a pointer belong to the caller, who has to release
 * them.
 */
#include "analyses/balancedscorecards.h"

#include "cfgsvc/destinations.h"
#include "fwcore/auswertprop.h"
#include "fwcore/tmandant.h"
#include "kartenxml.h"
#include "objectdb/readfailure.h"
#include "project/tkostprojectimp.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/messagequeue.h"

inline namespace zerna {

namespace {

constexpr std::int32_t installation = 21; // key of the destination
constexpr const char* vorlagen = "import\\kost\\bsc-vorlagen\\";
constexpr const char* risikoname = "Risikoüberwachung";

// Empty, and the user is told, for one that is missing. Compact projects have key figures of their own.
Path FindVorlage(const PtString& name, TKostProjectImp& project) {
    // The name may contain a folder, as for the risk card. "Standard-BSC" becomes
    // Standard-BSC_compact.xml in a compact project and Standard-BSC.xml in others.
    const Path datei = CDestinationManager::Get(installation) / vorlagen /
                       (name + (project.IsCompact() ? "_compact.xml" : ".xml"));
    if (TFileSystemTool::ExistFile(datei)) return datei;
    GetMessageQueue().Error() << "BSC-Vorlage " << datei.Text() << " nicht gefunden!";
    return {};
}

// The status is dropped, so the list may end up without a project. The methods that need one check
// m_project for that.
Ref<TKostProjectImp> ProjektOf(TMandant& mandant) {
    Ref<TKostProjectImp> project;
    (void)mandant.GetProject(18, project.Out());
    return project;
}

} // namespace

TKostBalancedScoreCards::TKostBalancedScoreCards(TKostProjectImp* project)
    : m_project(Ref<TKostProjectImp>::Hold(project)) {}
TKostBalancedScoreCards::TKostBalancedScoreCards(TMandant& mandant)
    : m_project(ProjektOf(mandant)) {}
TKostBalancedScoreCards::~TKostBalancedScoreCards() = default;

// Needs m_project, which the callers check first. FindOrCreateRiskBSC relies on the order of the
// index: the last card has to be the one with the highest number.
PtAllSet<KostBalancedScoreCard> TKostBalancedScoreCards::Karten() const {
    const TMandant& mandant = *m_project->GetMandant();
    PtAllSet<KostBalancedScoreCard> karten(mandant.GetBase());
    (void)karten.SortByIndex("KostBSCMandantIndex");
    (void)karten.SetFilter(PtQuery<KostBalancedScoreCard>().Set(&KostBalancedScoreCard::m_ulTopfMandant,
                                                                mandant.GetMandantID()));
    return karten;
}

// To be called before Step, which otherwise finds no list and reports the end. Without a project
// it succeeds too, and the list is then empty.
Status TKostBalancedScoreCards::Filter() {
    m_liste.reset();
    if (m_project) m_liste = Karten();
    m_place = -1;
    return Status::Done;
}

Status TKostBalancedScoreCards::Step(std::int32_t& position, TObject*& out) {
    out = nullptr;
    if (!m_liste) return Status::EndOfSet;
    Ref<KostBalancedScoreCard> record;
    const Status found = m_liste->Get(record.Out(), position, Seek::Start);
    if (!found.Ok()) return found;
    // Moves on only after a successful read, so after a failure the same position can be asked for
    // again.
    ++position;
    out = MakeRef<TKostBalancedScoreCard>(record.Get(), m_project.Get()).Release();
    return Status::Done;
}

// The status tells a card that does not exist (IsEnd) from a failed read. Callers that create a
// card go on only after the first.
Status TKostBalancedScoreCards::Find(std::uint32_t nummer, TKostBalancedScoreCard*& out) const {
    out = nullptr;
    if (!m_project) return Status::NotFound;
    Ref<KostBalancedScoreCard> record;
    const Status found = Karten().Search(record.Out(), m_project->GetMandant()->GetMandantID(), nummer);
    if (found.Ok()) out = MakeRef<TKostBalancedScoreCard>(record.Get(), m_project.Get()).Release();
    return found;
}

// The record exists in memory until the caller calls Store. The standard card gets no name, since
// BezeichnungOf supplies it.
Ref<KostBalancedScoreCard> TKostBalancedScoreCards::NeuerSatz(std::uint32_t nummer,
                                                              const PtString& name) const {
    const TMandant& mandant = *m_project->GetMandant();
    auto record = MakeRef<KostBalancedScoreCard>(mandant.GetBase());
    record->m_ulTopfMandant = mandant.GetMandantID();
    record->m_ulNummer = nummer;
    if (nummer) record->m_strBezeichnung = name;
    return record;
}

Status TKostBalancedScoreCards::Kopiere(std::int32_t von, const Path& vorlage,
                                        TKostBalancedScoreCard& karte) const {
    QZXMLTree xml;
    Status read;
    // A card number wins over the template file; only a negative one leads to the file.
    if (von >= 0) {
        Ref<TKostBalancedScoreCard> quelle;
        PtString text;
        read = Find(static_cast<std::uint32_t>(von), quelle.Out());
        if (read.Ok()) read = quelle->GetXMLContent(text);
        if (read.Ok()) read = xml.ReadText(text);
    } else {
        read = xml.ReadFile(vorlage);
    }
    if (read.Ok()) read = karte.Uebernimm(xml);
    // Measures belong to the card they were entered for and are not copied. Uebernimm has already
    // written them into the text of the new record, so the caller must call SaveXMLContent again,
    // as CreateBalancedScoreCard does.
    for (auto& gruppe : karte.m_gruppen) gruppe.massnahmen.clear();
    if (!read.Ok())
        GetMessageQueue().Error() << (von >= 0 ? "Die Scorecard " + PtString(von) : vorlage.Text())
                                  << " kann nicht als Vorlage dienen.";
    return read;
}

Status TKostBalancedScoreCards::CreateBalancedScoreCard(std::uint32_t nummer, const PtString& name,
                                                        std::int32_t kopieVon, const Path& vorlage,
                                                        TKostBalancedScoreCard*& out) {
    out = nullptr;
    if (!m_project) return -2;
    // If the number is taken, the existing card is handed out together with Failed. A caller can
    // thus tell this from other failures, where `out` stays null.
    if (const Status found = Find(nummer, out); !found.IsEnd()) return found.Ok() ? Status::Failed : found;

    const Ref<KostBalancedScoreCard> record = NeuerSatz(nummer, name);
    auto karte = MakeRef<TKostBalancedScoreCard>(record.Get(), m_project.Get());
    const bool isStandard = nummer == 0;
    // For the standard card only a template file counts as a source: number 0 with kopieVon 5 and
    // no file gets the built-in groups, while number 7 with kopieVon 5 becomes a copy.
    const bool mitQuelle = !vorlage.IsEmpty() || (kopieVon >= 0 && !isStandard);
    const Status kopiert = mitQuelle ? Kopiere(kopieVon, vorlage, *karte) : Status();
    // An ordinary card is not created without the source that was asked for. The standard card
    // falls back to the built-in groups in the loop below.
    if (!kopiert.Ok() && !isStandard) return kopiert;
    for (std::int32_t gruppe = 0; gruppe < TKostBalancedScoreCard::Gruppen; ++gruppe) {
        // An ordinary card gets an empty line in each group that has none. A standard card that
        // was read from its template stays as it came.
        if (!isStandard)
            (void)karte->CreateEmptyCodeLine(gruppe);
        else if (!mitQuelle || !kopiert.Ok())
            (void)karte->SetGroupStandard(gruppe);
    }
    Status stored = karte->SaveXMLContent();
    // Stored directly as a new record; SaveDBObj would refuse it, because nothing has locked it.
    if (stored.Ok()) stored = record->Store();
    if (stored.Ok()) out = karte.Release();
    // The number was free at the check above but taken by the time of Store. The answer is the
    // same as there: the existing card and Failed.
    if (stored != Status::Duplicate) return stored;
    (void)Find(nummer, out); // another workstation was faster
    return Status::Failed;
}

Status TKostBalancedScoreCards::CreateStandardBalancedScoreCard(TKostBalancedScoreCard*& out) {
    out = nullptr;
    if (!m_project) return -2;
    // If the template is missing, FindVorlage tells the user and gives an empty path, and the card
    // is still created with the built-in groups.
    return CreateBalancedScoreCard(0, {}, KeineKopie, FindVorlage("Standard-BSC", *m_project), out);
}

// The card is known by its name alone, so one that was renamed is not found and a new one is
// created. `nummer` stays 0 on failure.
Status TKostBalancedScoreCards::FindOrCreateRiskBSC(std::uint32_t& nummer) {
    nummer = 0;
    if (!m_project) return Status::Failed;
    std::uint32_t hoechste = 0;
    for (const Ref<KostBalancedScoreCard>& record : Karten()) {
        // Set before the comparison, so that after the loop it holds the last number: with cards
        // 0, 1 and 4 the new one gets 5, and with no card at all 1. The standard card is passed
        // over.
        hoechste = record->m_ulNummer;
        if (hoechste == 0 || !(record->m_strBezeichnung == risikoname)) continue;
        nummer = hoechste;
        return Status::Done;
    }
    // The loop ends in the same way after a failed read as after the last card. Going on would
    // risk a second risk card or a number already in use.
    if (const Status read = FailedReadOf(m_project->GetMandant()->GetBase()); !read.Ok())
        return read; // the list may go on
    const Path vorlage = FindVorlage("Risikomanagement\\Risikoueberwachung", *m_project);
    if (vorlage.IsEmpty()) return Status::Failed;
    Ref<TKostBalancedScoreCard> karte;
    const Status created =
        CreateBalancedScoreCard(hoechste + 1, risikoname, KeineKopie, vorlage, karte.Out());
    // A card handed out in spite of a failure means that the number was taken meanwhile. The
    // search then starts again and either finds the risk card or arrives at a higher number.
    if (created.Ok()) nummer = karte->GetNummer();
    // Another workstation took the number, perhaps for the same card.
    return created.Ok() || !karte ? created : FindOrCreateRiskBSC(nummer);
}

Status TKostBalancedScoreCards::ConvertToThis() {
    if (!m_project) return Status::Failed;
    Ref<TKostBalancedScoreCard> vorhandene;
    // Once a standard card exists there is nothing to do and its Done is returned; a failed read
    // is passed on. Only a missing card leads to the conversion.
    if (const Status found = Find(0, vorhandene.Out()); !found.IsEnd()) return found;
    Ref<TAuswertProp> einstellungen;
    constexpr std::int32_t auswertung = 10;
    TMandant& mandant = *m_project->GetMandant();
    const Status read = TAuswertProp::CreateProperty(mandant, 18, auswertung, einstellungen.Out());
    if (!read.Ok()) return read;

    const Ref<KostBalancedScoreCard> record = NeuerSatz(0, {});
    const auto karte = MakeRef<TKostBalancedScoreCard>(record.Get());
    // Without complete older settings nothing is stored, and that is no failure. The standard card
    // is then left for CreateStandardBalancedScoreCard.
    if (!karte->LoadAuswertProp(*einstellungen).Ok()) return Status::Done;
    // Storing the card and dropping the old settings belong together. If either fails, Commit is
    // not reached, so the settings are not lost without a card to replace them.
    UnitOfWork unit(mandant.GetBase());
    Status converted = karte->SaveXMLContent();
    if (converted.Ok()) converted = record->Store();
    if (converted.Ok()) converted = einstellungen->Drop();
    return converted.Ok() ? unit.Commit() : converted;
}

// --- what older programs stored

Status TKostBalancedScoreCard::LoadAuswertProp(const TAuswertProp& einstellungen) {
    // Read into a local array first and moved into the card when complete, so leaving early keeps
    // m_gruppen as it was.
    std::array<sBSCGroup, Gruppen> gelesene;
    for (std::size_t g = 0; g < gelesene.size(); ++g) {
        sBSCGroup& gruppe = gelesene[g];
        gruppe.name = einstellungen.GetProperty("Gruppe" + PtString(g));
        // A group without a name means that there are no usable settings of this form;
        // ConvertToThis then stops.
        if (gruppe.name.IsEmpty()) return 1;
        gruppe.bild = einstellungen.GetProperty("BMP" + PtString(g));
        gruppe.zeilen.resize(Standardzeilen);
        for (std::size_t i = 0; i < gruppe.zeilen.size(); ++i) {
            const auto wert = [&](const char* name) {
                return einstellungen.GetProperty(name + PtString(g) + PtString(i));
            };
            sBSCLine& zeile = gruppe.zeilen[i];
            zeile.definition = wert("varDef");
            zeile.grenze1 = wert("min").ToDouble();
            zeile.grenze2 = wert("max").ToDouble();
            zeile.geringfuegig = wert("minabs").ToDouble();
            zeile.kleinerIstBesser = wert("minmaxtief").ToInt() != 0;
            zeile.mitVorjahr = wert("vorjahr").ToInt() != 0;
            // Has to follow the limits, since it is derived from the line as read. The older
            // settings have no such switch of their own.
            zeile.eigeneGrenzen = zeile.HasGrenzen();
        }
    }
    m_gruppen = std::move(gelesene);
    m_version = 0;
    return Status::Done;
}

// Switches on eigeneGrenzen for lines that have limits and never switches it off. A card that is
// already at Version is neither changed nor stored.
Status TKostBalancedScoreCard::Convert() {
    if (m_version >= Version) return Status::Done;
    for (sBSCGroup& gruppe : m_gruppen)
        for (sBSCLine& zeile : gruppe.zeilen) zeile.eigeneGrenzen |= zeile.HasGrenzen();
    return Sichere();
}

} // namespace zerna
