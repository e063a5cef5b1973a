// Cost accounting's say in the host's job chains.
#pragma once

#include "fwcore/jobkette.h"
#include "project/export.h"

class ZERNA_API TKostAuswertVerwImpl : public TAuswertVerw {};
