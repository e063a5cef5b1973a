// Cost accounting's say in the host's job chains. It leaves everything to the host.
#pragma once

#include "fwcore/jobkette.h"
#include "project/export.h"

class ZERNA_API TKostAuswertVerwImpl : public TAuswertVerw {};
