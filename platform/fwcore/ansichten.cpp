/*
 * Fetches one stored view of a source by its position; with no Ansichtenablage in force the list
 * is empty, so each position fails.
 */
#include "fwcore/ansichten.h"

inline namespace zerna {

template<> Port<Ansichtenablage>* Port<Ansichtenablage>::s_newest = nullptr;

Status TAnsichten::GetAt(const PtString& quelle, std::int32_t position, PtString& name,
                         std::int32_t& merkmal) {
    Ansichtenablage* const ablage = Ansichtenablage::Current();
    const auto gespeicherte = ablage ? ablage->Ansichten(quelle) : std::vector<Ansichtenablage::Eintrag>();
    // Position 2 of two views already fails, leaving name and merkmal unchanged.
    if (position < 0 || position >= std::ssize(gespeicherte)) return Status::Failed;
    const Ansichtenablage::Eintrag& eintrag = gespeicherte[static_cast<std::size_t>(position)];
    name = eintrag.name;
    merkmal = eintrag.merkmal;
    return Status::Done;
}

} // namespace zerna
