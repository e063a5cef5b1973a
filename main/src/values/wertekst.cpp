#include "values/wertekst.h"

#include "cfgsvc/destinations.h"
#include "costcentres/kostenstelle.h"
#include "objectdb/ptallset.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "userguard/userguard.h"
#include "utilbox/rounding.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textfile.h"

#include <algorithm>

namespace {

constexpr std::int32_t nothingStored = 1;

} // namespace

// --- postings

double BerechneFixWert(double betrag, double variabel, double fix, double grenze) {
    const double beide = betrag + variabel;
    if (betrag < 0) {
        if (variabel < 0) return fix < 0 ? 0 : -betrag > fix ? -fix : betrag;
        if (-betrag <= variabel || fix < 0) return 0;
        return -beide > fix ? -fix : beide;
    }
    if (grenze <= fix) return 0;
    const double rest = grenze - fix;
    if (variabel >= 0) return std::min(betrag, rest);
    if (rest - betrag <= variabel) return fix < 0 || -betrag > variabel ? rest : std::min(rest, beide);
    if (fix >= 0) return -betrag > variabel ? 0 : rest - variabel > betrag ? beide : rest;
    if (beide <= fix) return -betrag > variabel ? betrag : beide;
    return -betrag > fix ? betrag : -betrag - fix > variabel ? -fix : beide;
}

void TKostWerteKSt::Buche(const Buchungswert& wert, bool zurueck) {
    const double betrag = zurueck ? -wert.betrag : wert.betrag;
    const auto monat = static_cast<std::uint16_t>(wert.monat);
    const auto bisher = [&](std::int32_t art) {
        double summe = 0;
        (void)m_record->GetValue(summe, wert.zeile, Wertindex::Art(Wertindex::Ist, art), monat);
        return summe;
    };
    // Decimal fractions don't add up exactly: without rounding a million postings would leave a trace when
    // they are taken back.
    const auto add = [&](std::int32_t art, double neu) {
        if (neu != 0)
            m_record->SetValue(wert.zeile, Wertindex::Art(Wertindex::Ist, art), monat,
                               GerundetAuf(bisher(art) + neu, 6), false, {}, DestBuchung);
    };
    constexpr auto Fix = TKostElementWerte::ZeileFix, Variabel = TKostElementWerte::ZeileVariabel,
                   Menge = TKostElementWerte::ZeileMenge;
    switch (wert.wertart) {
    case 1: {
        const double fix = Gerundet(
            wert.fixProzent >= 0 ? betrag * wert.fixProzent / 100
                                 : BerechneFixWert(betrag, bisher(Variabel), bisher(Fix), wert.fixGrenze));
        add(Fix, fix);
        return add(Variabel, Gerundet(betrag - fix));
    }
    case 2:
        return add(Fix, betrag);
    case 3:
        return add(Variabel, betrag);
    case 4:
        return add(Menge, betrag);
    case 5:
    case 6:
    case 7:
        add(Variabel, betrag);
        return add(Menge, zurueck ? -wert.menge : wert.menge);
    default:
        return;
    }
}

// --- writing

Status TKostWerteKSt::SetVal(std::uint32_t zeile, std::uint16_t art, std::uint16_t periode, double wert,
                             bool addieren, const PtString& user, std::int16_t aenderungsart,
                             const PtDate& datum) {
    if (!m_record) return Status::Failed;
    m_record->SetValue(zeile, art, periode, wert, addieren, user, aenderungsart, datum);
    return Status::Done;
}

Status TKostWerteKSt::SetValRange(std::uint32_t zeile, std::uint16_t betragsart, std::int32_t index,
                                  bool abhaengig, const double* werte, std::int32_t anzahl,
                                  eKostDestVal aenderungsart) {
    if (!m_record) return Status::Failed;
    double neu[TKostElementWerte::Perioden];
    std::copy_n(werte, anzahl, neu);
    if (abhaengig && index > Wertindex::Plan) {
        KostZeileWert::Werte plan;
        (void)m_record->GetValueRange(plan, zeile, Wertindex::Art(Wertindex::Plan, betragsart));
        const std::int32_t monate = std::min(anzahl, TKostElementWerte::Monate);
        const auto isGleich = [](double a, double b) { return IsNull(a - b); };
        const bool wiePlan = std::equal(neu, neu + monate, plan, isGleich) &&
                             std::all_of(plan + monate, plan + TKostElementWerte::Monate, IsNull);
        if (wiePlan) {
            std::fill_n(neu, monate, 0.0);
            // What lies behind the given months must not keep the alternative from following the plan.
            for (std::int32_t monat = anzahl; monat < TKostElementWerte::Monate; ++monat) neu[monat] = 0;
            anzahl = std::max(anzahl, TKostElementWerte::Monate);
        } else if (std::all_of(neu, neu + monate, IsNull)) {
            neu[0] = EingegebeneNull;
        }
    }
    const std::uint16_t art = Wertindex::Art(index, betragsart);
    const bool isNichts = std::all_of(neu, neu + anzahl, [](double wert) { return wert == 0; });
    if (isNichts && !m_record->HasData(zeile, art)) return Status::Done;
    if (abhaengig && anzahl <= TKostElementWerte::Monate) ErbeVortrag(zeile, index);
    m_record->SetValueRange(zeile, art, neu, anzahl, QrvAskUserName(m_record->Base()), aenderungsart);
    return Status::Done;
}

// With values of its own an alternative also has its own carry-forward: it begins with that of the plan.
void TKostWerteKSt::ErbeVortrag(std::uint32_t zeile, std::int32_t index) {
    constexpr std::int32_t arten[] = {TKostElementWerte::ZeileFix, TKostElementWerte::ZeileVariabel,
                                      TKostElementWerte::ZeileMenge};
    const auto hasEigene = [&](std::int32_t art) {
        return m_record->HasData(zeile, Wertindex::Art(index, art));
    };
    if (index <= Wertindex::Plan || std::ranges::any_of(arten, hasEigene)) return;
    for (const std::int32_t art : arten) {
        double vortrag = 0;
        (void)m_record->GetValue(vortrag, zeile, Wertindex::Art(Wertindex::Plan, art),
                                 TKostElementWerte::Vortrag);
        if (vortrag != 0) (void)SetVortrag(zeile, Wertindex::Art(index, art), vortrag);
    }
}

Status TKostWerteKSt::SetVortrag(std::uint32_t zeile, std::uint16_t art, double wert) {
    return SetVal(zeile, art, TKostElementWerte::Vortrag, wert, false, {}, DestBuchung);
}

Status TKostWerteKSt::ResetVortrag() {
    if (!m_record) return Status::Failed;
    m_record->SetPeriodeEntries(TKostElementWerte::Vortrag, 0, 0, {}, DestBuchung);
    return Status::Done;
}

bool TKostWerteKSt::HasWert(std::uint32_t zeile) const {
    std::uint32_t next = 0;
    return zeile && GetNextKoA(zeile - 1, next).Ok() && next == zeile;
}

Status TKostWerteKSt::GetFirstKoA(std::uint32_t& zeile) const {
    return m_record ? m_record->GetFirstKoA(zeile) : Status(Status::Failed);
}

Status TKostWerteKSt::GetNextKoA(std::uint32_t nach, std::uint32_t& zeile) const {
    return m_record ? m_record->GetNextKoA(nach, zeile) : Status(Status::Failed);
}

Status TKostWerteKSt::DeleteSimulation(std::int32_t alternative, TransKontext*) {
    if (!m_record) return Status::Failed;
    const RecordLock lock(m_record.Get());
    if (!lock.Result().Ok()) return lock.Result();
    for (const std::int32_t zeile : {0, 1, 2})
        m_record->DeleteArtEntries(Wertindex::Art(Wertindex::OfAlternative(alternative), zeile));
    return m_record->Store();
}

// --- records of the year

PtBase* TKostWerteKStContent::Base() const {
    return m_wj.GetKreis() ? m_wj.GetKreis()->GetMandantBase() : nullptr;
}

PtAllSet<KostWerteKSt> TKostWerteKStContent::Records(PtBase& base) const {
    PtAllSet<KostWerteKSt> records(base);
    (void)records.SortByIndex("KostWerteKStIndex");
    (void)records.SetFilter(PtQuery<KostWerteKSt>().Set(&KostWerteKSt::m_ulTopfWj, m_wj.TopfId()));
    return records;
}

Status TKostWerteKStContent::GetWerteKSt(std::uint32_t kst, TKostWerteKSt*& out, bool refresh, bool anlegen) {
    out = nullptr;
    PtBase* const base = Base();
    if (!base) return Status::Failed;
    if (kst) {
        Ref<TKostStelle> stelle;
        const Status found = m_wj.GetKreis()->GetStelle(stelle.Out(), static_cast<std::int32_t>(kst));
        if (!found.Ok() || stelle->IsBereich()) return Status::Failed;
    }
    Ref<KostWerteKSt> record;
    PtAllSet<KostWerteKSt> records = Records(*base);
    const Status found = anlegen ? records.SearchOrCreate(record.Out(), m_wj.TopfId(), kst)
                                 : records.Search(record.Out(), m_wj.TopfId(), kst);
    if (!found.Ok()) return found == Status::NotFound ? Status(nothingStored) : found;
    if (refresh) {
        if (const Status read = record->Refresh(); !read.Ok()) return read;
    }
    out = MakeRef<TKostWerteKSt>(record.Get()).Release();
    return Status::Done;
}

Status TKostWerteKStContent::Step(std::int32_t& position, TObject*& out) {
    out = nullptr;
    PtBase* const base = Base();
    if (!base) return Status::EndOfSet;
    Ref<KostWerteKSt> record;
    const Status found = Records(*base).Get(record.Out(), position, Seek::Start);
    if (!found.Ok()) return found;
    ++position;
    out = MakeRef<TKostWerteKSt>(record.Get()).Release();
    return Status::Done;
}

std::int32_t TKostWerteKStContent::GetNum() {
    PtBase* const base = Base();
    return base ? Records(*base).GetNum() : 0;
}

Status TKostWerteKStContent::ChangeAll(const std::function<Status(TKostWerteKSt&)>& change) {
    PtBase* const base = Base();
    if (!base) return Status::Failed;
    UnitOfWork unit(*base);
    if (!unit.Begun().Ok()) return unit.Begun();
    for (const Ref<KostWerteKSt>& record : Records(*base)) {
        const RecordLock lock(record.Get());
        if (!lock.Result().Ok()) return lock.Result();
        TKostWerteKSt werte(record.Get());
        if (const Status changed = change(werte); !changed.Ok()) return changed;
        if (const Status stored = record->Store(); !stored.Ok()) return stored;
    }
    return unit.Commit();
}

Status TKostWerteKStContent::DeleteSimulation(std::int32_t alternative) {
    return ChangeAll([&](TKostWerteKSt& werte) { return werte.DeleteSimulation(alternative); });
}

Status TKostWerteKStContent::Statistic() {
    PtBase* const base = Base();
    if (!base) return Status::Failed;
    const PtString monat = StrmFmt(m_wj.GetBeginn(), 40).Text().Left(7);
    TextWriter datei;
    const Status opened = datei.Open(CDestinationManager::Get(6) / ("statistic KStWerte " + monat + ".csv"));
    if (!opened.Ok()) return opened;
    datei.Line("Kostenstelle;Werte;Nuller");
    for (const Ref<KostWerteKSt>& record : Records(*base)) {
        const auto nuller = std::ranges::count_if(record->m_setZeileWert, [](const KostZeileWert& wert) {
            return std::ranges::all_of(wert.m_dWerte, [](double each) { return IsGleich(each, 0); });
        });
        datei.Line(PtString(record->m_ulKSt) + ";" + PtString(record->m_setZeileWert.size()) + ";" +
                   PtString(nuller));
    }
    return datei.Commit();
}
