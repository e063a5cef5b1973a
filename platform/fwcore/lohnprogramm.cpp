#include "fwcore/lohnprogramm.h"

template<> Port<Lohnprogramm>* Port<Lohnprogramm>::s_newest = nullptr;
