/*
 * Defines the static pointer that Port keeps for TGUI.
 */
#include "fwcore/gui.h"

inline namespace zerna {

template<> Port<TGUI>* Port<TGUI>::s_newest = nullptr;

} // namespace zerna
