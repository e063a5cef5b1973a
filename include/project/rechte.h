// What a user may do: the rights that cost accounting asks for, as the host's user administration and
// "rechte.ini" name them, and what each one allows.
#pragma once

#include "userguard/userguard.h"

inline namespace zerna {

// One of a module's rights.
struct Einzelrecht {
    const char* modul;
    const char* name;
};

namespace recht {

// Modules. Each is a right of its own, too.
inline constexpr const char* Controlling = "Controlling"; // to see a client's cost accounting
inline constexpr const char* Kost = "KOST";               // to work with cost centres at all
inline constexpr const char* Fibu = "FIBU";               // key figures of the financial accounting

// To change anything with the program for the command line. Other hosts ask rights of their own.
inline constexpr Einzelrecht Schreiben{Controlling, "Schreiben"};
// To copy comments, and to see those on the chosen plan.
inline constexpr Einzelrecht Planung{Controlling, "Planung"};
// To see plan alternatives.
inline constexpr Einzelrecht Planalternativen{Controlling, "Planung | Alternativpläne anzeigen"};
// To see what single people earn.
inline constexpr Einzelrecht Lohn{Controlling, "Lohn"};
// To give accounts of the financial accounting another row.
inline constexpr Einzelrecht Zeilenstamm{Kost, "Stammdaten | Zeilenstamm"};
// To see all cost centres, not only those that name the user, and what rests on all of them.
inline constexpr Einzelrecht AlleStellen{Kost, "Berechtigung für alle Kostenstellen"};
// The data cube, and with it scorecards, take both of these and the right to see all cost centres.
inline constexpr Einzelrecht Kuvestra{Controlling, "Kuvestra"};
inline constexpr Einzelrecht AlleStellenImWuerfel{Controlling, AlleStellen.name};

} // namespace recht

// Whether the current user has it, for the client whose database it is.
inline bool HatRecht(const PtBase& base, const Einzelrecht& recht) {
    return QrvGetAttributRight(base, recht.name, recht.modul);
}

} // namespace zerna
