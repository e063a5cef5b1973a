/*
 * Defines the StoredClass objects of four record types and creates partitions.
 */
#include "corestore/mandant.h"

inline namespace zerna {

const StoredClass<Mandant> mandant("Mandant");
const StoredClass<Topf> topf("Topf");
const StoredClass<MandantenProjektVj> mandantenProjektVj("MandantenProjektVj");
const StoredClass<MandantenProjekt> mandantenProjekt("MandantenProjekt");

Status TopfManager::Create(std::uint32_t topfMandant, Ref<Topf>& out) {
    // Emptied first and set only after a successful Store, so a failed call leaves no Topf in out.
    out.Clear();
    const auto made = MakeRef<Topf>(m_base);
    made->m_ulTopfMandant = topfMandant;
    const Status stored = made->Store();
    if (stored.Ok()) out = made;
    return stored;
}

} // namespace zerna
