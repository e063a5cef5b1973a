#include "project/kostwj.h"

#include "values/wertecontent.h"

TKostWJ::TKostWJ(TKostKreis* kreis, KostWj* record, std::int32_t nummer)
    : m_kreis(kreis)
    , m_record(Ref<KostWj>::Hold(record))
    , m_nummer(nummer) {}
TKostWJ::~TKostWJ() = default;

TKostWerteContent* TKostWJ::GetWerteContent() {
    if (!m_werte) m_werte = MakeRef<TKostWerteContent>(*this);
    return m_werte.Get();
}
