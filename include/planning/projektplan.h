// Plans of customers' projects: when each earns its revenue, and when the customer pays.
#pragma once

#include "planning/detailplan.h"
#include "planning/projektverlauf.h"

inline namespace zerna {

class ZERNA_API TKostDetailProjekt : public TKostDetailItem {
public:
    const std::vector<Zahlungsvorgang>& GetZahlungsvorgaenge() const { return m_vorgaenge; }
    void SetZahlungsvorgaenge(std::vector<Zahlungsvorgang> vorgaenge);
    void AddZahlungsvorgang(const Zahlungsvorgang& vorgang);
    // By month.
    void SortProjektDetail(bool aufsteigend);
    // Its months.
    const Projektverlauf& Rechne() const;

protected:
    void GetValues(const Detailwerte& werte) override;
    void PutValues(Detailwerte& werte) const override;

private:
    std::vector<Zahlungsvorgang> m_vorgaenge;
    mutable std::optional<Projektverlauf> m_verlauf; // since the last change
};

// What has been paid ahead may be the plan of another row.
class ZERNA_API TKostDetailProjektPlng : public TKostDetailPlan {
public:
    enum Wertart : std::int32_t { Umsatz = 0, Zahlung = 1, BV = 2 };

    // For the row of what has been paid ahead it is the plan of the revenues that it follows.
    TKostDetailProjektPlng(TKostWJ& wj, const Ort& ort);

    // The months of all projects.
    Projektverlauf Rechne() const;

    std::uint32_t GetZeileBV() const;
    // Stored at once; 0 for none. Refused for a row that is planned otherwise.
    Status SetZeileBV(std::uint32_t zeile);
    // Its payments are part of the liquidity preview.
    bool IsInLiquiditaet() const { return m_inLiquiditaet; }
    void SetInLiquiditaet(bool an) { m_inLiquiditaet = an; }

    std::vector<Wertreihe> GetPlanwertTypes() const override;
    Monatswerte GetWerte(std::int32_t art, const TKostWJ& wj) override;
    Status GetDetailItems(std::vector<TKostDetailItemInfo>& out, TMonatJahr monat,
                          std::uint32_t zeile) const override;
    void SchreibeTitel(std::vector<Titelangabe>& titel) const override;
    Status LiesTitel(const std::vector<Titelangabe>& titel) override;
    std::vector<std::vector<PtString>> Dateizeilen() override;
    Status LiesZeile(const Planzeile& zeile) override;

protected:
    Ref<TKostDetailItem> Create() override { return MakeRef<TKostDetailProjekt>(); }
    void InitBasics(const Detailwerte& kopf) override;
    void SaveBasics(Detailwerte& kopf) const override;

private:
    bool m_inLiquiditaet = false;
};

} // namespace zerna
