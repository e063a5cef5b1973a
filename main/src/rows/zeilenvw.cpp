#include "rows/zeilenverwaltung.h"

#include "rows/kostart.h"
#include "rows/kostkennzahl.h"
#include "userguard/userguard.h"
#include "values/kostumlage.h"

namespace {

Ref<KostZeile> NewRecord(PtBase& base, std::int32_t art) {
    if (art == TKostZeile::Ergebnis) return MakeRef<KostKennziffer>(base);
    if (art == TKostZeile::Umlage) return MakeRef<Kostumlage>(base);
    const auto record = MakeRef<Kostenart>(base);
    record->m_ulFlags = 0x8; // the fixed share is a percentage
    return record;
}

} // namespace

Ref<TKostZeile> TKostZeilenVerwaltung::Make(KostZeile& record) {
    if (auto* const art = dynamic_cast<Kostenart*>(&record)) return MakeRef<TKostArt>(art);
    if (auto* const kennzahl = dynamic_cast<KostKennziffer*>(&record))
        return MakeRef<TKostKennZahl>(kennzahl);
    return MakeRef<TKostUmlage>(dynamic_cast<Kostumlage*>(&record));
}

Status TKostZeilenVerwaltung::CreateZeile(TKostZeile*& out, std::int32_t nummer, std::int32_t art) {
    out = nullptr;
    PtBase* const base = Base();
    if (!base || nummer < 1 || nummer > LetzteNummer || !IsFreeNr(nummer)) return Status::Failed;
    const Ref<KostZeile> record = NewRecord(*base, art);
    record->m_ulType =
        art > TKostZeile::Kostenart && art <= TKostZeile::Text ? static_cast<std::uint32_t>(art) : 0;
    record->m_strChangeUser = QrvAskUserName(*base);
    return Add(*record, static_cast<std::uint32_t>(nummer), out);
}
