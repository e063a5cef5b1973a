/*
 * Defines the static pointer that Port keeps for Lohnprogramm.
 */
#include "fwcore/lohnprogramm.h"

inline namespace zerna {

template<> Port<Lohnprogramm>* Port<Lohnprogramm>::s_newest = nullptr;

} // namespace zerna
