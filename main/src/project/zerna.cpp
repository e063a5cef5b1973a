#include "project/tkostprojectimp.h"

#include "utilbox/messagequeue.h"

TKostProjectImp::TKostProjectImp(TMandant* mandant, const MandantenProjektIndex* index)
    : TKostProject(mandant, index) {
    const Status loaded = PtObject::Find(index->m_odProjektVj.Id(), m_record.Out());
    if (loaded.Ok())
        m_aktWJ = m_record->m_lAktWJ;
    else
        GetMessageQueue().Error("zerna") << "Fehler beim Laden des Kostprojekts" << std::int32_t{loaded};
}
