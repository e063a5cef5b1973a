// The settings of a cost-accounting unit, which are bits and fields of its record: a line for each says where
// it lies. What only alters the record waits for the unit's SaveDBObj; it answers Failed without record and
// where nothing changes. Lock the unit before, as the first lock takes back what was set without.
#pragma once

#include "fwcore/tcontent.h"
#include "ledgerstore/kostkreis.h"
#include "project/change.h"

#include <algorithm>

inline namespace zerna {

// What the plan of a new year is projected from: the year's actual values, its plan, or its actual values up
// to the forecast and the plan behind it. The codes are stored.
enum class Planmethode : std::uint32_t { Keine = 0, Ist = 0x80, Plan = 0x100, IstUndPlan = 0x180 };

class ZERNA_API TKreisEinstellungen : public TObjectContainer {
public:
    // Lent; null for a unit whose record is missing.
    KostKreis* GetRecord() const { return m_record.Get(); }

    // Stored at once.
    bool IsKStLangCodeConv() const { return Has(Wort1, 0x10); }
    Status SetKStLangCodeConv() { return SaveFlag(Wort1, 0x10, true); }
    bool IsKontozuordnungFeinsteuerung() const { return Has(Wort1, 0x200); }
    bool IsCareProgramSkr51AlreadyExecuted() const { return Has(Wort1, 0x400); }
    Status SetCareProgramSkr51AlreadyExecuted(bool an) { return Put(Wort1, 0x400, an); }
    bool IsSKR51Kfz() const { return Has(Wort1, 0x800); }

    bool IsKavsLohn() const { return Has(Wort2, 0x4); }
    Status SetRngKavsLohn(bool an) { return Put(Wort2, 0x4, an); }
    bool IsNoemptyLines() const { return Has(Wort2, 0x8); }
    Status SetNoemptyLines(bool an) { return Put(Wort2, 0x8, an); }
    bool IsPersNr() const { return Has(Wort2, 0x20); }
    Status SetPersNr(bool an) { return Put(Wort2, 0x20, an); }
    bool IsPlanIgnore() const { return Has(Wort2, 0x200); }
    bool IsKStGrouping() const { return Has(Wort2, 0x400); }
    Status SetKStGrouping(bool an) { return Put(Wort2, 0x400, an); }
    bool IsPlanVertGlaettung() const { return Has(Wort2, 0x4000); }
    bool IsPlanVertSchluessel() const { return Has(Wort2, 0x8000); }
    bool IsPlanVertAsIs() const { return false; }
    bool IsTraegerRng() const { return Has(Wort2, 0x10000); }
    Status SetTraegerRng(bool an) { return Put(Wort2, 0x10000, an); }
    bool IsChPgBlgLst() const { return Has(Wort2, 0x20000); }
    Status SetChPgBlgLst(bool an) { return Put(Wort2, 0x20000, an); }
    bool IsChPgAusw() const { return Has(Wort2, 0x40000); }
    Status SetChPgAusw(bool an) { return Put(Wort2, 0x40000, an); }
    bool IsKonsolidiert() const { return Has(Wort2, 0x80000); }
    Status SetKonsolidiert(bool an) { return Put(Wort2, 0x80000, an); }
    virtual bool IsUpdateInPlace() { return !Has(Wort2, 0x100000); }
    Status SetUpdateInPlace(bool an) { return Put(Wort2, 0x100000, !an); }
    bool IsPrintKStMemo() const { return Has(Wort2, 0x2000000); }
    Status SetPrintKStMemo(bool an) { return Put(Wort2, 0x2000000, an); }
    bool IsNew() const { return !m_record || Has(Wort2, 0x80000000); }
    void SetUsed() { (void)Put(Wort2, 0x80000000, false); }

    Planmethode GetPlanmethode() const { return static_cast<Planmethode>(Read(Wort2) & planmethode); }
    bool IsPlanNo() const { return GetPlanmethode() == Planmethode::Keine; }
    bool IsPlanIst() const { return GetPlanmethode() == Planmethode::Ist; }
    bool IsPlanPlan() const { return GetPlanmethode() == Planmethode::Plan; }
    bool IsPlanIstPlan() const { return GetPlanmethode() == Planmethode::IstUndPlan; }
    // What projected amounts rise by, in percent.
    double GetPlanZuschlag() const { return Read(&KostKreis::m_dPlanZuschlag); }
    // How projected amounts are rounded, 0 to 7.
    std::int32_t PlanR() const { return static_cast<std::int32_t>(Read(Wort2) >> 11 & 7); }

    // Formats of rows and of result rows.
    std::int32_t GetFmtZeilen() const { return Read(&KostKreis::m_nFmtZeilen); }
    void SetFmtZeilen(std::int32_t format) { (void)Change(&KostKreis::m_nFmtZeilen, format); }
    std::int32_t GetFmtErgZeilen() const { return Read(&KostKreis::m_nFmtErgZeilen); }
    void SetFmtErgZeilen(std::int32_t format) { (void)Change(&KostKreis::m_nFmtErgZeilen, format); }
    Status SetWaehrungsSL(std::int32_t waehrung) { return Change(&KostKreis::m_Waehrung, Key(waehrung)); }
    Status SetKStGesamt(std::uint32_t nummer) { return Change(&KostKreis::m_ulGesamtKSt, nummer); }

    // These two change the record like the others, but always answer Failed.
    Status SetKontozuordnungFeinsteuerung(bool an);
    Status SetPlankostenRng(std::int32_t modus, std::uint32_t zeile);
    // Answers the mode; 2 has no row.
    std::int32_t GetPlankostenRng(std::uint32_t& zeile) const;

    // --- stored at once: Failed without record or where somebody else holds it

    Status SetNewMasterData(bool an, TransKontext* = nullptr);
    // 1 where it is so already.
    Status SetSKR51Kfz(bool an, TransKontext* = nullptr);
    Status SetPlanhochrechnung(Planmethode methode, double zuschlag);

    // What reports and entry begin with.
    void GetDefaultNrListeKSt(std::uint32_t& nr) const { nr = Read(&KostKreis::m_ulDefaultNrListeKSt); }
    Status SetDefaultNrListeKSt(std::uint32_t nr) { return Save(&KostKreis::m_ulDefaultNrListeKSt, nr); }
    void GetDefaultNrListeZeile(std::uint32_t& nr) const { nr = Read(&KostKreis::m_ulDefaultNrListeZeile); }
    Status SetDefaultNrListeZeile(std::uint32_t nr) { return Save(&KostKreis::m_ulDefaultNrListeZeile, nr); }
    void GetDefaultNrAuswKStLi(std::uint32_t& nr) const { nr = Read(&KostKreis::m_ulDefaultNrAuswKStLi); }
    Status SetDefaultNrAuswKStLi(std::uint32_t nr) { return Save(&KostKreis::m_ulDefaultNrAuswKStLi, nr); }
    void GetDefaultNrAuswKStUeb(std::uint32_t& nr) const { nr = Read(&KostKreis::m_ulDefaultNrAuswKStUeb); }
    Status SetDefaultNrAuswKStUeb(std::uint32_t nr) { return Save(&KostKreis::m_ulDefaultNrAuswKStUeb, nr); }
    void GetDefaultNrAuswKStUebKtoLA(std::uint32_t& nr) const {
        nr = Read(&KostKreis::m_ulDefaultNrAuswKStUebKtoLA);
    }
    Status SetDefaultNrAuswKStUebKtoLA(std::uint32_t nr) {
        return Save(&KostKreis::m_ulDefaultNrAuswKStUebKtoLA, nr);
    }
    void GetDefaultNrAuswKoALi(std::uint32_t& nr) const { nr = Read(&KostKreis::m_ulDefaultNrAuswKoALi); }
    Status SetDefaultNrAuswKoALi(std::uint32_t nr) { return Save(&KostKreis::m_ulDefaultNrAuswKoALi, nr); }
    void GetDefaultNrAuswKoAUeb(std::uint32_t& nr) const { nr = Read(&KostKreis::m_ulDefaultNrAuswKoAUeb); }
    Status SetDefaultNrAuswKoAUeb(std::uint32_t nr) { return Save(&KostKreis::m_ulDefaultNrAuswKoAUeb, nr); }
    void GetDefaultNrAuswExcelExport(std::uint32_t& nr) const {
        nr = Read(&KostKreis::m_ulDefaultNrAuswExcelExport);
    }
    Status SetDefaultNrAuswExcelExport(std::uint32_t nr) {
        return Save(&KostKreis::m_ulDefaultNrAuswExcelExport, nr);
    }
    void GetDefaultNrMonate(std::uint32_t& kst, std::uint32_t& zeile) const {
        Read(&KostKreis::m_ulDefaultNrMonate, kst, zeile);
    }
    Status SetDefaultNrMonate(std::uint32_t kst, std::uint32_t zeile) {
        return Save(&KostKreis::m_ulDefaultNrMonate, {kst, zeile});
    }
    void GetDefaultNrPlan(std::uint32_t& a, std::uint32_t& b, std::uint32_t& c) const {
        Read(&KostKreis::m_ulDefaultNrPlan, a, b, c);
    }
    Status SetDefaultNrPlan(std::uint32_t a, std::uint32_t b, std::uint32_t c) {
        return Save(&KostKreis::m_ulDefaultNrPlan, {a, b, c});
    }
    void GetDefaultNrStatistik(std::uint32_t& kst, std::uint32_t& zeile) const {
        Read(&KostKreis::m_ulDefaultNrStatistik, kst, zeile);
    }
    Status SetDefaultNrStatistik(std::uint32_t kst, std::uint32_t zeile) {
        return Save(&KostKreis::m_ulDefaultNrStatistik, {kst, zeile});
    }
    // With the trend switch and the second switch of the forecast report.
    void GetDefaultNrPrognose(std::uint32_t& kst, std::uint32_t& zeile, std::int32_t& trend,
                              std::int32_t& zweiter) const;
    Status SetDefaultNrPrognose(std::uint32_t kst, std::uint32_t zeile, std::int32_t trend,
                                std::int32_t zweiter);

    // Months of the liquidity preview, in whole years.
    void GetDefaultLiqMonate(std::int32_t& monate) const;
    Status SetDefaultLiqMonate(std::int32_t monate);
    // Current-account and overdraft rate, percent a year, and whether interest is settled quarterly.
    Status GetKontokorrentZins(double& zins, double& ueberziehung, std::int32_t& quartal) const;
    Status SetKontokorrentZins(double zins, double ueberziehung, std::int32_t quartal);
    // Of the deviation analysis: first and second warning percentage, smallest amount.
    void GetSchwellenAW(double& warnung1, double& warnung2, double& betrag) const {
        Read(&KostKreis::m_dSchwellenAW, warnung1, warnung2, betrag);
    }
    Status SetSchwellenAW(double warnung1, double warnung2, double betrag) {
        return Save(&KostKreis::m_dSchwellenAW, {warnung1, warnung2, betrag});
    }
    // Configuration of the ad-hoc report. Failed when there is none.
    Status GetAdHocCfg(PtBlob& out) const;
    Status SetAdHocCfg(const PtBlob& text);

    // The boxes of the entry scheme, ten in each group. In memory.
    bool IsErfassungsSchemaChecked(std::int32_t index, std::int32_t gruppe) const;
    void SetErfassungsSchemaChecked(std::int32_t index, std::int32_t gruppe, bool an);

    // Numbered texts of the unit, such as the settings of its reports. A missing one leaves `out` as it was.
    Status GetKostKreisProperty(std::uint32_t id, PtString& out) const;
    Status SetKostKreisProperty(std::uint32_t id, const PtString& text);
    // Finds numbers that occur twice, tells of them unless `leise`, and deletes the later ones.
    Status ReOrgKostKreisProperties(bool loeschen, bool leise);

protected:
    explicit TKreisEinstellungen(KostKreis* record)
        : m_record(Ref<KostKreis>::Hold(record)) {}

    template<class M> M Read(M KostKreis::*field) const { return m_record ? m_record.Get()->*field : M(); }
    template<class M, std::size_t N, class... Out> void Read(M (KostKreis::*field)[N], Out&... out) const {
        static_assert(sizeof...(Out) == N);
        std::size_t i = 0;
        ((out = m_record ? (m_record.Get()->*field)[i++] : M()), ...);
    }
    // In memory.
    template<class M> Status Change(M KostKreis::*field, const M& value) {
        if (!m_record || m_record.Get()->*field == value) return Status::Failed;
        m_record.Get()->*field = value;
        m_modified = true;
        return Status::Done;
    }
    // At once.
    template<class M> Status Save(M KostKreis::*field, const M& value) {
        return ChangeRecord(m_record.Get(), [&] { m_record.Get()->*field = value; });
    }
    template<class M, std::size_t N> Status Save(M (KostKreis::*field)[N], const M (&values)[N]) {
        return ChangeRecord(m_record.Get(), [&] { std::ranges::copy(values, m_record.Get()->*field); });
    }

    // The two words of switches.
    using Wort = std::uint32_t KostKreis::*;
    static constexpr Wort Wort1 = &KostKreis::m_ulFlags;
    static constexpr Wort Wort2 = &KostKreis::m_ulFlags2;

    bool Has(Wort wort, std::uint32_t bit) const { return Read(wort) & bit; }
    std::uint32_t With(Wort wort, std::uint32_t bit, bool an) const {
        return an ? Read(wort) | bit : Read(wort) & ~bit;
    }
    Status Put(Wort wort, std::uint32_t bit, bool an) { return Change(wort, With(wort, bit, an)); }
    Status SaveFlag(Wort wort, std::uint32_t bit, bool an) {
        return ChangeRecord(m_record.Get(), [&] { m_record.Get()->*wort = With(wort, bit, an); });
    }

    Ref<KostKreis> m_record;
    bool m_modified = false; // since it was saved last

private:
    static constexpr std::uint32_t planmethode = 0x180; // of the second word
};

} // namespace zerna
