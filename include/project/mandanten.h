// All clients of the installation, for what concerns each of them: who shares a model, who consolidates whom.
// A client that can't be read is never taken for one that has nothing to do with it.
#pragma once

#include "fwcore/tmandant.h"
#include "project/export.h"

#include <functional>

inline namespace zerna {

class TKostProjectImp;

// A client and his cost accounting, by his number.
ZERNA_API Status OeffneProjekt(std::uint32_t nummer, Ref<TMandant>& mandant, Ref<TKostProjectImp>& projekt);
// Whether the user works with a client. Messages name no others to him.
ZERNA_API bool KenntMandant(std::uint32_t nummer);
// "Der Mandant 4711", and `sonst` for who doesn't work with him: "Ein anderer Mandant".
PtString NenneMandant(const char* als, std::uint32_t nummer, const char* sonst);
// Calls `f` for each client, which answers whether it could read him. Those that can't be opened or read are
// named to the user, each with the `bedenken`, and the first failure is the answer. All others are asked.
ZERNA_API Status FuerAlleMandanten(const char* bedenken, const std::function<Status(TMandant&)>& f);

} // namespace zerna
