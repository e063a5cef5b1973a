// What commands on imported files have in common.
#pragma once

#include "postings/buchungsstapel.h"
#include "project/kostkreis.h"
#include "utilbox/path.h"

class Arguments;
class Installation;

// How the postings of a file are known: its name without the extension.
PtString ImportName(const Path& file);
// Those of all fiscal years.
std::vector<Ref<TKostBuchungsstapel>> ImportedBatches(TKostKreis& unit, const PtString& name);

// For the plan of a fiscal year.
void ImportComment(Installation& installation, const Arguments& arguments);
