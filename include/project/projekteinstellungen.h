// The settings that a client's cost accounting has for both of its units: bits and numbered texts of the
// project's record. What is set is stored at once. Setters answer Failed without record, and where somebody
// else holds it what the lock answered; switches answer 1 where they stand like that already.
#pragma once

#include "fwcore/tkostproject.h"
#include "ledgerstore/kostprojekt.h"
#include "project/export.h"

#include <functional>
#include <optional>
#include <unordered_map>

inline namespace zerna {

struct Nennung;

class ZERNA_API TProjektEinstellungen : public TKostProject {
public:
    // Lent; null for a project whose record is missing.
    KostProjekt* GetRecord() const { return m_record.Get(); }

    Status LockObject() override { return Lock(m_record.Get()); }
    Status UnLockObject() override { return UnLock(m_record.Get()); }

    // --- switches

    // The liquidity preview works on "KOST 2".
    bool IsLiquidVorschauKost2() const { return Has(0x1); }
    Status SetLiquidVorschauKost2(bool an) { return Switch(0x1, IsLiquidVorschauKost2(), an); }
    bool IsUseSaisonKurve() const { return !Has(0x2); }
    Status SetUseSaisonKurve(bool an) { return Switch(0x2, !IsUseSaisonKurve(), !an); }
    bool IsLiquidPaperFmtA3() const { return Has(0x4); }
    Status SetLiquidPaperFmtA3(bool an) { return Switch(0x4, IsLiquidPaperFmtA3(), an); }
    // Computed values are forgotten wherever they might be.
    bool IsNeedEmptyCache() { return Has(0x8) || IsCompact(); }
    Status SetNeedEmptyCache(bool an) { return Switch(0x8, IsNeedEmptyCache(), an); }
    // One cost centre and no postings.
    bool IsCompact() override { return TKostProject::IsCompact() || Has(Kompakt); }
    bool IsKommune() const { return Has(0x80); }
    Status SetKommune(bool an) { return Switch(0x80, IsKommune(), an); }
    bool IsSchemenfilter() const { return Has(0x100); }
    Status SetSchemenfilter(bool an) { return Switch(0x100, IsSchemenfilter(), an); }
    // Programs that post don't make the cost centres that are missing; the second one for all of them.
    bool IsKStNichtAnlegen() const { return Has(0x200); }
    Status SetKStNichtAnlegen(bool an) { return Switch(0x200, IsKStNichtAnlegen(), an); }
    bool IsKStNichtAnlegenProjekt() const { return Has(0x4000); }
    Status SetKStNichtAnlegenProjekt(bool an) { return Switch(0x4000, IsKStNichtAnlegenProjekt(), an); }
    // Who may see an area may see its cost centres, and whether that has changed since it was last applied.
    bool IsCopyKStUserRights() const { return Has(0x800); }
    Status SetCopyKStUserRights(bool an) { return Switch(0x800, IsCopyKStUserRights(), an); }
    bool IsKStUserRightsChanged() const { return Has(0x2000); }
    Status SetKStUserRightsChanged(bool an) { return Switch(0x2000, IsKStUserRightsChanged(), an); }
    // The client's contracts and loans come from a program of their own.
    bool IsTresoVia() override { return Has(0x8000); }
    Status SetTresoVia(bool an) { return Switch(0x8000, IsTresoVia(), an); }
    // The user has dealt with the notice on the chart of accounts of 2017.
    bool IsSKR45InfoChecked() const { return Has(0x10000); }
    Status SetSKR45InfoChecked(bool an);

    // A gadget of the dashboard is to compute its figures anew. Not stored, and known of gadgets 8 and 10.
    bool IsForceUpdateGadget(std::uint32_t gadget) const;
    void SetForceUpdateGadget(std::uint32_t gadget, bool an);
    // -1 where there is none.
    std::int32_t GetOption_Gadget(std::uint32_t id) const;
    Status SetOption_Gadget(std::uint32_t id, std::int32_t wert);
    // Finds options that occur twice, tells of them unless `leise`, and deletes the later ones.
    Status ReOrgKostGadgetProperties(bool loeschen, bool leise);

    // --- numbered texts; getters give zeros for what is missing

    Status GetBilSchemaNr(std::uint32_t& nummer) const;
    Status SetBilSchema(std::uint32_t nummer);
    // The cost centre and cost type that interest is taken over to.
    Status GetUebernahmeZins(std::int32_t& an, std::uint32_t& kst, std::uint32_t& koa) const;
    Status SetUebernahmeZins(std::int32_t an, std::uint32_t kst, std::uint32_t koa);
    // The row that shows taxes, and how it is offset: 1 or 3.
    Status GetZeileSteuer(std::uint32_t& zeile, std::int32_t& verrechnung) const;
    Status SetZeileSteuer(std::uint32_t zeile, std::int32_t verrechnung);
    // The rows and cost centres that these texts name, in the unit of the liquidity preview.
    std::vector<Nennung> GetNennungen() const;
    // VAT is paid a month later, for a deposit in the year of the date, or by the quarter.
    Status GetUStRechnung(std::int32_t& dauerfrist, std::int32_t& quartal, double& betrag,
                          const PtDate& datum) const;
    Status SetUStRechnung(std::int32_t dauerfrist, std::int32_t quartal, double betrag, const PtDate& datum);

    // When existing liabilities (0), receivables (1) and others are paid: twelve shares. Those of 0 and 1
    // begin with what is paid at once, and the last one stands for all that follow. A variant that has none
    // of its own follows variant 0.
    Status GetIstVerteilung(std::int32_t art, double* anteile, std::int32_t variante) const;
    // Failed where nothing changes. A variant that equals variant 0 follows it from then on.
    Status StoreIstVerteilung(std::int32_t art, const double* anteile, bool forderung, bool ueberlagerung,
                              std::int32_t variante);
    bool IsForderung(std::int32_t art) const;
    bool IsUeberlagerung(std::int32_t art) const;

    // --- languages

    void GetSprachProps(std::uint32_t id, bool& an) const;
    Status SetSprachProps(std::uint32_t id, bool an);
    // From the host's file of translations; what it lacks comes back without blanks around. Language -1 is
    // the main one.
    PtString GetTranslation(const PtString& text, std::int32_t sprache);

protected:
    using TKostProject::TKostProject;

    static constexpr std::uint32_t VortragBerechnet = 0x400, Kompakt = 0x10;

    bool Has(std::uint32_t flag) const { return m_record && m_record->m_ulFlags & flag; }
    Status SaveFlag(std::uint32_t flag, bool an);
    // An entry of the installation's protocol on this project (ChangeLogEntry).
    void Protokolliere(std::int32_t code, const PtString& text) const;
    Status Switch(std::uint32_t flag, bool bisher, bool an) {
        return bisher == an ? Status(1) : SaveFlag(flag, an);
    }

    Ref<KostProjekt> m_record;

private:
    Status Save(const std::function<void()>& change);
    // Without text the number is removed.
    Status SaveText(std::uint32_t id, const std::optional<PtString>& text);
    PtString Text(std::uint32_t id) const {
        return m_record ? m_record->m_mapPropDataExt.Text(id) : PtString();
    }
    bool HasText(std::uint32_t id) const { return m_record && m_record->m_mapPropDataExt.Has(id); }

    bool m_forceUpdateGadget8 = false;
    bool m_forceUpdateGadget10 = false;
    // By German text in lower case, then by language; read when first asked for.
    std::optional<std::unordered_map<PtString, PtTexte>> m_uebersetzungen;
};

} // namespace zerna
