// A row of a unit as all of the system handles it, whatever its kind: a view of the stored record.
#pragma once

#include "fwcore/tobject.h"
#include "ledgerstore/kostzeile.h"
#include "project/export.h"
#include "project/namen.h"

class ZERNA_API TKostZeile : public TObject {
public:
    // The kinds of rows of the row master.
    enum Type : std::uint32_t { Kostenart = 0, Ergebnis = 1, Umlage = 2, Statistik = 3, Text = 4 };

    Status LockObject() override { return LockOnce(m_record.Get()); }
    Status UnLockObject() override { return UnLockOnce(m_record.Get()); }

    KostZeile* GetRecord() const { return m_record.Get(); }
    virtual std::uint32_t GetNummer() const { return m_record ? m_record->m_ulNummer : 0; }
    // Language -1 is the main one, to which the others fall back.
    virtual PtString GetBezeichnung(std::int32_t sprache) const {
        return m_record
                   ? BezeichnungIn(sprache, m_record->m_strBezeichnung, m_record->m_mapPropFremdspracheBez)
                   : PtString();
    }
    // Without falling back.
    void GetKurzBez(PtString& out, std::int32_t sprache) const {
        out = m_record ? KurzBezIn(sprache, m_record->m_strKurzBez, m_record->m_mapPropFremdspracheKurzBez)
                       : PtString();
    }
    virtual std::int32_t GetType() const {
        return m_record ? static_cast<std::int32_t>(m_record->m_ulType) : 0;
    }

protected:
    explicit TKostZeile(KostZeile* record)
        : m_record(Ref<KostZeile>::Hold(record)) {}

    Ref<KostZeile> m_record;
};
