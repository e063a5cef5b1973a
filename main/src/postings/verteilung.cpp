#include "postings/verteilung.h"

#include "project/basiskostkreis.h"
#include "rows/kostzeile.h"
#include "utilbox/numbers.h"
#include "utilbox/rounding.h"

#include <algorithm>
#include <array>

inline namespace zerna {

namespace {

constexpr double gleichesKonto = 0.01;

bool IsSame(double konto, double anderes) {
    return std::abs(konto - anderes) <= gleichesKonto;
}

double LetztesKonto(const Kostverteilung& record) {
    return IsNull(record.m_dKontoBis) ? record.m_dKonto : record.m_dKontoBis;
}

} // namespace

// --- a key

Status TKostVerteilung::SaveDBObj(TransKontext*) {
    if (!IsLocked(m_record.Get())) return Status::Failed;
    const Status saved = SaveRecord(m_record.Get(), m_changed ? m_record.Get() : nullptr);
    if (saved.Ok()) m_changed = false;
    return saved;
}

void TKostVerteilung::CopyData(const TKostVerteilung& quelle) {
    SetStufe(quelle.GetStufe());
    Regeln().Uebernimm(quelle.Regeln());
    m_changed = true;
}

double TKostVerteilung::GetBisKonto() const {
    return LetztesKonto(*m_record);
}

double TKostVerteilung::GetUnterKonto() const {
    return IsNull(m_record->m_dUnterkonto) ? 0 : m_record->m_dUnterkonto;
}

void TKostVerteilung::SetStufe(std::uint32_t stufe) {
    m_changed |= m_record->m_ulStufe != stufe;
    m_record->m_ulStufe = stufe;
}

Verteilregel TKostVerteilung::GetVerteilProps(const PtDate& datum) const {
    Verteilregel regel = Regeln().Get(datum);
    Ref<TKostZeile> bezug;
    if (!m_kreis.GetZeile(bezug.Out(), static_cast<std::int32_t>(regel.bezugszeile)).Ok())
        regel.bezugszeile = 0;
    return regel;
}

void TKostVerteilung::SetVerteilProps(const PtDate& datum, const Verteilregel& regel) {
    m_changed |= Regeln().Set(datum, regel);
}

void TKostVerteilung::SetKstBezuege(const std::vector<Empfaenger>& empfaenger, const PtDate& datum) {
    m_changed |= Regeln().SetEmpfaenger(datum, empfaenger);
}

bool TKostVerteilung::BrauchtEmpfaenger(std::uint32_t kst) const {
    return std::ranges::any_of(Regeln().GetStaende(), [&](const PtDate& stand) {
        return !GetVerteilProps(stand).automatisch && IsLetzterEmpfaenger(m_kreis, GetKstBezuege(stand), kst);
    });
}

void TKostVerteilung::CreateNewValidityPerDate(const PtDate& ab, const PtDate* von) {
    Regeln().Beginne(ab, von);
    m_changed = true;
}

Status TKostVerteilung::DeleteValidityPerDate(const PtDate& ab) {
    if (!Regeln().Beende(ab)) return Status::Failed;
    m_changed = true;
    return Status::Done;
}

// --- the keys of a unit

const std::vector<Ref<Kostverteilung>>& TKostVerteilungen::Alle() const {
    const Stammort ort = m_kreis.GetStammort(StammVerteilungen);
    return m_alle.Alle(ort, [&] {
        return PtQuery<Kostverteilung>()
            .Set(&Kostverteilung::m_ulTopfKostKreis, ort.topf)
            .SortBy(&Kostverteilung::m_nIntegrationsKz)
            .SortBy(&Kostverteilung::m_dKonto)
            .SortBy(&Kostverteilung::m_dUnterkonto);
    });
}

std::vector<Ref<Kostverteilung>> TKostVerteilungen::Gezeigte() const {
    std::vector<Ref<Kostverteilung>> gezeigte;
    for (const Ref<Kostverteilung>& record : Alle())
        if (record->m_nIntegrationsKz == m_quelle) gezeigte.push_back(record);
    return gezeigte;
}

Status TKostVerteilungen::Step(std::int32_t& position, TObject*& out) {
    out = nullptr;
    const std::vector<Ref<Kostverteilung>> gezeigte = Gezeigte();
    if (position < 0 || position >= std::ssize(gezeigte)) return Status::EndOfSet;
    out = MakeRef<TKostVerteilung>(*gezeigte[static_cast<std::size_t>(position++)], m_kreis).Release();
    return Status::Done;
}

Status TKostVerteilungen::Find(Ref<Kostverteilung>& out, std::int32_t quelle, double konto,
                               double unterkonto) const {
    const std::vector<Ref<Kostverteilung>>& alle = Alle();
    const auto found = [&](const auto& passt) -> Status {
        out.Clear();
        for (auto each = std::ranges::lower_bound(
                 alle, quelle, {}, [](const auto& record) { return record->m_nIntegrationsKz; });
             each != alle.end() && (*each)->m_nIntegrationsKz == quelle &&
             (*each)->m_dKonto <= konto + gleichesKonto;
             ++each) {
            if (!passt(**each)) continue;
            if (out) return Mehrdeutig;
            out = *each;
        }
        return out ? Status::Done : Status::Failed;
    };
    const bool mitUnterkonto = !IsGleich(unterkonto, 0);
    const Status genau = found([&](const Kostverteilung& record) {
        return IsSame(record.m_dKonto, konto) && (!mitUnterkonto || record.m_dUnterkonto == unterkonto);
    });
    if (genau != Status::Failed || quelle == TKostVerteilung::MitUnterkonto) return genau;
    return found([&](const Kostverteilung& record) { return LetztesKonto(record) >= konto - gleichesKonto; });
}

Status TKostVerteilungen::DefinitionGet(TKostVerteilung*& out, std::int32_t quelle, double konto,
                                        double unterkonto) const {
    Ref<Kostverteilung> record;
    const Status found = Find(record, quelle, konto, unterkonto);
    out = found.Ok() ? MakeRef<TKostVerteilung>(*record, m_kreis).Release() : nullptr;
    return found;
}

Status TKostVerteilungen::ExternalGet(TKostVerteilung*& out, std::int32_t quelle, double konto,
                                      double unterkonto) const {
    if (quelle == TKostVerteilung::Fibukonto && !IsGleich(unterkonto, 0) &&
        DefinitionGet(out, TKostVerteilung::MitUnterkonto, konto, unterkonto).Ok())
        return Status::Done;
    return DefinitionGet(out, quelle, konto, unterkonto);
}

// --- changing them

Status TKostVerteilungen::CreateKostVerteilung(TKostVerteilung*& out, double konto, std::int32_t quelle,
                                               std::uint32_t empfaengerzeile, double unterkonto) {
    out = nullptr;
    const Stammort ort = m_kreis.GetStammort(StammVerteilungen);
    const bool ohneUnterkonto = quelle == TKostVerteilung::MitUnterkonto && IsGleich(unterkonto, 0);
    if (!ort || IsGleich(konto, 0) || ohneUnterkonto) return Status::Failed;
    Ref<Kostverteilung> vorhandene;
    const Status found = Find(vorhandene, quelle, konto, unterkonto);
    if (found != Status::Failed) return found.Ok() ? Status(Status::Failed) : found;
    const auto record = MakeRef<Kostverteilung>(*ort.base);
    record->m_ulTopfKostKreis = ort.topf;
    record->m_dKonto = record->m_dKontoBis = konto;
    record->m_dUnterkonto = unterkonto;
    record->m_nIntegrationsKz = quelle;
    record->m_ulZeile = empfaengerzeile;
    Stamp(*record, *ort.base);
    const Status stored = record->Store();
    if (stored.Ok()) out = MakeRef<TKostVerteilung>(*record, m_kreis).Release();
    return stored;
}

Status TKostVerteilungen::Expand(TKostVerteilung& verteilung, double bisKonto) const {
    const auto reicht = [&](const Ref<Kostverteilung>& record) {
        return record != verteilung.m_record && record->m_nIntegrationsKz == verteilung.GetIKz() &&
               record->m_dKonto >= verteilung.GetKonto() - gleichesKonto &&
               record->m_dKonto <= bisKonto + gleichesKonto;
    };
    if (bisKonto > verteilung.GetBisKonto() && std::ranges::any_of(Alle(), reicht)) return Besetzt;
    if (!verteilung.IsLocked(verteilung.m_record.Get())) return Status::Failed;
    verteilung.m_changed |= verteilung.m_record->m_dKontoBis != bisKonto;
    verteilung.m_record->m_dKontoBis = bisKonto;
    return Status::Done;
}

Status TKostVerteilungen::DeleteAll() {
    const std::vector<Ref<Kostverteilung>> alle = Alle();
    if (alle.empty()) return Status::Done;
    UnitOfWork unit(alle.front()->Base());
    Status deleted = unit.Begun();
    for (const Ref<Kostverteilung>& record : alle) {
        const RecordLock lock(record.Get());
        if (deleted.Ok()) deleted = lock.Result();
        if (deleted.Ok()) deleted = record->Delete();
    }
    return deleted.Ok() ? unit.Commit() : deleted;
}

Status TKostVerteilungen::CreateCopy(const TKostVerteilungen& quelle) {
    const Stammort ort = m_kreis.GetStammort(StammVerteilungen);
    if (!ort) return Status::Failed;
    UnitOfWork unit(*ort.base);
    if (!unit.Begun().Ok()) return unit.Begun();
    for (const Ref<Kostverteilung>& record : std::vector(quelle.Alle())) {
        const TKostVerteilung andere(*record, quelle.m_kreis);
        Ref<TKostVerteilung> neue;
        const Status created = CreateKostVerteilung(neue.Out(), andere.GetKonto(), andere.GetIKz(),
                                                    record->m_ulZeile, andere.GetUnterKonto());
        if (created == Status::Failed || created == Mehrdeutig) continue; // has one already
        if (!created.Ok()) return created;
        const Status copied = EditObject(*neue, [&] {
            neue->CopyData(andere);
            neue->m_record->m_dKontoBis = andere.GetBisKonto();
        });
        if (!copied.Ok()) return copied;
    }
    return unit.Commit();
}

std::vector<Ref<TKostVerteilung>> TKostVerteilungen::GetAngewiesene(std::uint32_t kst) const {
    std::vector<Ref<TKostVerteilung>> angewiesene;
    for (const Ref<Kostverteilung>& record : Alle())
        if (const auto verteilung = MakeRef<TKostVerteilung>(*record, m_kreis);
            verteilung->BrauchtEmpfaenger(kst))
            angewiesene.push_back(verteilung);
    return angewiesene;
}

Status TKostVerteilungen::RemoveKStFromKoeffs(std::uint32_t kst) {
    if (!GetAngewiesene(kst).empty()) return Status::Failed;
    const std::vector<Ref<Kostverteilung>> alle = Alle();
    if (alle.empty()) return Status::Done;
    UnitOfWork unit(alle.front()->Base());
    if (!unit.Begun().Ok()) return unit.Begun();
    for (const Ref<Kostverteilung>& record : alle) {
        TKostVerteilung verteilung(*record, m_kreis);
        if (!verteilung.Regeln().NenntEmpfaenger(kst)) continue;
        const Status changed = EditObject(
            verteilung, [&] { verteilung.m_changed |= verteilung.Regeln().EntferneEmpfaenger(kst); });
        if (!changed.Ok()) return changed;
    }
    return unit.Commit();
}

// --- what there is

void TKostVerteilungen::GetStatistik(std::int32_t& fibu, std::int32_t& lohn) const {
    for (const Ref<Kostverteilung>& record : Alle())
        ++(record->m_nIntegrationsKz == TKostVerteilung::Lohnart ? lohn : fibu);
}

std::vector<StammAenderung> TKostVerteilungen::GetDataChanges(const PtDate& seit,
                                                              std::int32_t sortierung) const {
    constexpr std::int32_t art = 4;
    constexpr std::array<const char*, 3> quellen{"FIBU", "LOHN", "Unterkonto"};
    std::vector<const Kostverteilung*> records;
    for (const Ref<Kostverteilung>& record : Alle()) records.push_back(record.Get());
    std::vector<StammAenderung> aenderungen;
    for (const Kostverteilung* record : GeaenderteSeit(std::move(records), seit, sortierung)) {
        const auto quelle = static_cast<std::size_t>(record->m_nIntegrationsKz);
        StammAenderung& each = aenderungen.emplace_back(
            AenderungOf(*record, art, quelle < quellen.size() ? quellen[quelle] : "", 0,
                        IsNull(record->m_dKontoBis) ? PtString() : "-  " + ConvertFTOA(record->m_dKontoBis)));
        each.nummer = ConvertFTOA(record->m_dKonto);
    }
    return aenderungen;
}

} // namespace zerna
