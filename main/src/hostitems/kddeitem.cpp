#include "hostitems/kddeitem.h"

#include "berichtsraster.h"
#include "dokumentbericht.h"
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"

using namespace hostitems;

namespace {

using Rasterfrage = StrmFmt (Berichtsraster::*)(const PtString&) const;

constexpr std::pair<const char*, Rasterfrage> rasterfragen[] = {
    {"ControlViewFixeSpalten", &Berichtsraster::FixeSpalten},
    {"ControlViewColBreite", &Berichtsraster::Breite},
    {"ControlViewColTitle", &Berichtsraster::Kopfzeile<0>},
    {"ControlViewColTitle2", &Berichtsraster::Kopfzeile<1>},
    {"ControlViewColTitle3", &Berichtsraster::Kopfzeile<2>},
    {"ControlViewColTitle4", &Berichtsraster::Kopfzeile<3>},
    {"ControlViewColAlign", &Berichtsraster::Ausrichtung},
    {"ControlViewTitleCount", &Berichtsraster::Kopfzeilenzahl},
    {"ControlViewUeberschrift1", &Berichtsraster::Ueberschrift},
    {"ControlViewRowCol", &Berichtsraster::Zelltext},
    {"ControlGrafRowCol", &Berichtsraster::Zelltext},
    {"ControlViewRowColFormat", &Berichtsraster::Zellmarke},
    {"ControlViewColFormat", &Berichtsraster::Zeilenformat},
};

} // namespace

KDDEItem::KDDEItem(TKostProjectImp& project)
    : m_project(Ref<TKostProjectImp>::Hold(&project)) {
    for (const char* const name : {"ControlViewInit", "CoAnalyseInit"}) {
        AddFrage(name, [this](const PtString& anfrage) {
            CreateReport(Berichtsanfrage::Read(anfrage));
            return StrmFmt();
        });
    }
    AddFrage("ControlViewDirectInit", [this](const PtString& anfrage) { return CreateDirekt(anfrage); });
    AddFrage("ControlViewColCount", [this](const PtString& anfrage) { return Spaltenzahl(anfrage); });
    for (const char* const name : {"ControlViewRowCount", "ControlGrafRowCount"})
        AddFrage(name, [this](const PtString&) { return Zeilenzahl(); });
    for (const auto& [name, frage] : rasterfragen) {
        AddFrage(name, [this, frage = frage](const PtString& anfrage) {
            if (!m_bericht) return StrmFmt();
            bool englischeZahlen = false;
            if (m_bericht->GetSprache() == 0) m_project->GetSprachProps(0, englischeZahlen);
            return (Berichtsraster(*m_bericht, englischeZahlen).*frage)(anfrage);
        });
    }

    Add("DtPrognose", [this](const PtString&, const PtString&, StrmFmt& answer) {
        answer = Prognosemonat();
        return Status::Done;
    });
    Add("ClearCache", [this](const PtString&, const PtString&, StrmFmt& answer) {
        for (const std::int32_t nr : {0, 1})
            if (TKostKreis* const kreis = m_project->GetKostKreis(nr)) (void)kreis->ClearCacheMap();
        answer = "ok";
        return Status::Done;
    });
    AddFrage("Kontokorrent", [](const PtString&) { return StrmFmt(); }); // known, without answer
}

KDDEItem::~KDDEItem() = default;

void KDDEItem::AddFrage(const char* name, Antwort antwort) {
    Add(name, [antwort = std::move(antwort)](const PtString&, const PtString& request, StrmFmt& answer) {
        if (const StrmFmt text = antwort(request); text.IsSet()) answer = text;
        return Status::Failed;
    });
}

std::int32_t KDDEItem::Sprache() {
    if (!m_sprache) m_sprache = Berichtsdokument(GetTree()).GetSprache();
    return *m_sprache;
}

void KDDEItem::CreateReport(const Berichtsanfrage& anfrage) {
    m_propID = anfrage.propID;
    m_bericht.Clear(); // before the next one needs memory
    m_bericht = MakeDokumentbericht(*m_project, Berichtsdokument(GetTree()), anfrage, Sprache());
}

StrmFmt KDDEItem::CreateDirekt(const PtString& text) {
    const Berichtsdokument dokument(GetTree());
    do m_propID = ++m_direktberichte;
    while (dokument.Eigenschaften(m_propID));
    m_bericht.Clear();
    m_bericht = MakeDirektbericht(*m_project, dokument, Berichtsanfrage::ReadDirekt(text));
    return m_propID;
}

StrmFmt KDDEItem::Spaltenzahl(const PtString& text) {
    const Berichtsanfrage anfrage = Berichtsanfrage::Read(text);
    if (anfrage.propID != m_propID) CreateReport(anfrage);
    return PtString(m_bericht ? Berichtsraster(*m_bericht, false).Spaltenzahl() : 0);
}

StrmFmt KDDEItem::Zeilenzahl() const {
    return PtString(m_bericht ? m_bericht->GetRowCount() : 0);
}

StrmFmt KDDEItem::Prognosemonat() {
    PtDate datum(0);
    (void)m_project->GetPrognoseDatum(datum);
    return StrmFmt(datum, Sprache() == 0 ? 42 : 11);
}
