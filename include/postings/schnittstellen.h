// The objects through which other programs post into the cost accounting of a client (fwcore/kostbuchung.h
// tells what they do). The project hands them out.
#pragma once

#include "fwcore/kostbuchung.h"
#include "postings/buchungsstapel.h"

#include <array>

inline namespace zerna {

class TKostProjectImp;

// The project outlives what its programs hold of it.
Ref<TKostBuchung> NeueKostBuchung(TKostProjectImp& project);
// With the batch of each unit, or null.
Ref<TKostDirektStapel> NeuerKostDirektStapel(TKostProjectImp& project,
                                             const std::array<Ref<TKostBuchungsstapel>, 2>& stapel);

} // namespace zerna
