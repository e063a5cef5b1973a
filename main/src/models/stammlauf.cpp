#include "models/stammlauf.h"

#include "utilbox/messagequeue.h"

inline namespace zerna {

using namespace models;

bool Stammlauf::IsGesperrt() const {
    const PtBase* const base = kreis.GetMandantBase();
    return TObject::IsLocked(kreis.GetRecord()) || (base && TObject::ProjectLocked(*base).Ok());
}

Status Stammlauf::Unlesbar(const PtString& element, const PtString& text) const {
    GetMessageQueue().Error() << wovon << ": \"" << text << "\" ist als " << element << " nicht lesbar.";
    return Status::Failed;
}

Status Stammlauf::Fehlt(const PtString& element) const {
    GetMessageQueue().Error() << wovon << ": " << element << " fehlt.";
    return Status::Failed;
}

void Stammlauf::Unbekannt(const PtString& element, const PtString& text) const {
    GetMessageQueue().Warn() << wovon << ": \"" << text << "\" ist als " << element
                             << " nicht bekannt und bleibt außer Acht.";
}

void Stammlauf::Danach(std::uint32_t nummer, std::function<Status()> schritt) {
    m_danach.emplace(nummer, std::move(schritt));
}

Status Stammlauf::Nachholen() {
    Status result;
    for (const auto& [nummer, schritt] : std::exchange(m_danach, {}))
        if (result.Ok()) result = schritt();
    return result;
}

const std::vector<Ref<TKontenbereich>>& Stammlauf::KontenOf(std::uint32_t zeile) {
    if (!m_kontenJeZeile) {
        m_kontenJeZeile.emplace();
        for (const Ref<TKontenbereich>& bereich : Walk<TKontenbereich>(konten))
            (*m_kontenJeZeile)[bereich->GetKlaNr()].push_back(bereich);
    }
    return (*m_kontenJeZeile)[zeile];
}

} // namespace zerna
