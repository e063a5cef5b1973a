// The cost accounting of a client.
#pragma once

#include "fwcore/tkostproject.h"
#include "ledgerstore/kostprojekt.h"
#include "project/export.h"

class ZERNA_API TKostProjectImp : public TKostProject {
public:
    // Loads the stored project. Where that fails the object has no record, and the log tells why.
    TKostProjectImp(TMandant* mandant, const MandantenProjektIndex* index);

    // Lent; may be null.
    KostProjekt* GetRecord() const { return m_record.Get(); }
    // Position of the current fiscal year in the lists of both units; -1 without record.
    std::int32_t GetAktWJ() const { return m_aktWJ; }

private:
    Ref<KostProjekt> m_record;
    std::int32_t m_aktWJ = -1;
};
