// What emptying a unit and exchanging both have in common.
#pragma once

#include "fwcore/tmandant.h"
#include "liststore/vortrag.h"
#include "objectdb/ptquery.h"
#include "project/tkostprojectimp.h"

inline namespace zerna {

namespace project {

constexpr std::int32_t keineSperre = -2; // somebody else has the project open

PtString Kreisname(std::int32_t nr);
// In the installation's protocol.
void Protokolliere(const TMandant& mandant, const PtString& kreis, const PtString& text);

// Posting month, lock and forecast date, which "KOST 1" keeps for both units.
void CopyMonate(const KostKreis& von, KostKreis& nach);

// The carry-forwards of a unit's reports.
template<class R> PtQuery<R> Vortraege(const TMandant& mandant, std::int32_t nr) {
    return PtQuery<R>()
        .Set(&R::m_dwFirmNr, mandant.GetMandantNr())
        .Set(&R::m_wProjNr, TKostProjectImp::ProgrammOf(nr));
}

// Who consolidates a client: a unit of his, which his other one may do, or any (-1), by others. Fails where a
// client can't be read, for he may.
Status FindKonsolidierer(const TMandant& mandant, std::int32_t kreis, std::vector<PtString>& out);

// Forgets what was computed, in both units: they may read each other.
void ClearCaches(TKostProjectImp& project);

// Deletes what was made from the units' figures, where there is any.
Status DeleteAuftraege(TMandant& mandant);
Status DeleteVorhandeneBerichte(TKostProjectImp& project);

// Filed reports about fiscal years that are gone. They are files, and go after the commit: what was noted in
// its unit of work is done in any case, at the latest when the client is opened again.
Status MerkeVerwaisteBerichte(KostProjekt& record, const PtDate& von, const PtDate& bis);
void LoescheVerwaisteBerichte(TKostProjectImp& project);

} // namespace project

} // namespace zerna
