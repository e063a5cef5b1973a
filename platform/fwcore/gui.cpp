#include "fwcore/gui.h"

template<> Port<TGUI>* Port<TGUI>::s_newest = nullptr;
