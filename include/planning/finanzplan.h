// Plans of loans: those that a company takes up, and those that it grants. A plan runs on over all fiscal
// years; its interest becomes the plan of its row.
#pragma once

#include "planning/darlehen.h"
#include "planning/detailplan.h"

inline namespace zerna {

class ZERNA_API TKostDetailFinanz : public TKostDetailItem {
public:
    const Darlehen& GetDarlehen() const { return m_darlehen; }
    // No debt is left for an end that is not behind its beginning.
    void SetDarlehen(const Darlehen& darlehen);
    // Valid until its terms change.
    const Tilgungsplan& GetTilgungsplan() const;
    // The month that was agreed, or the one that repays the last of it.
    TMonatJahr GetLaufzeit() const;

    // The liquidity preview knows when it is taken up.
    bool IsLiquid() const { return m_liquid; }
    void SetLiquid(bool an) { m_liquid = an; }
    // Kept for the host.
    double GetKonto() const { return m_konto; }
    void SetKonto(double konto) { m_konto = konto; }

    static const char* NameOf(Darlehen::Art art);

protected:
    void GetValues(const Detailwerte& werte) override;
    void PutValues(Detailwerte& werte) const override;
    // One that is never repaid would bear interest for ever.
    Status Pruefe() const override;

private:
    Darlehen m_darlehen;
    mutable std::optional<Tilgungsplan> m_plan;
    bool m_liquid = true;
    double m_konto = 0;
};

class ZERNA_API TKostDetailFinanzPlng : public TKostDetailPlan {
public:
    enum Wertart : std::int32_t {
        Zins = 0, // with the disagio
        Aufnahme = 1,
        Tilgung = 2,
        Restschuld = 3,
    };
    // How far lists of months reach.
    enum class Horizont { Planung, Liquiditaet };

    // Of kind Finanzierung, or Darlehen for those that are granted.
    TKostDetailFinanzPlng(Detailplanart art, TKostWJ& wj, const Ort& ort)
        : TKostDetailPlan(art, wj, ort) {}

    // What the liquidity preview shows: below 0 for loans that are granted.
    double GetWert(std::int32_t art, TMonatJahr monat) const;
    std::vector<Wertreihe> GetPlanwertTypes() const override { return {{Zins, GetOrt().zeile}}; }
    Monatswerte GetWerte(std::int32_t art, const TKostWJ& wj) override;

    // All loans together, from the first month in which something is owed to the last one.
    std::vector<DarlehenRate> Monate(Horizont horizont) const;
    // What is taken up after a year's first month counts as if it had been owed then.
    std::vector<DarlehenRate> Jahre(Horizont horizont) const;
    Status GetDetailItems(std::vector<TKostDetailItemInfo>& out, TMonatJahr monat,
                          std::uint32_t zeile) const override;

    std::vector<std::vector<PtString>> Dateizeilen() override;
    Status LiesZeile(const Planzeile& zeile) override;

protected:
    Ref<TKostDetailItem> Create() override { return MakeRef<TKostDetailFinanz>(); }

private:
    DarlehenRate SummeIm(TMonatJahr monat) const;
    double AufgenommenIm(TMonatJahr monat, bool nurLiquide) const;
    double Betrag(std::int32_t art, TMonatJahr monat) const;
    Status LiesDatenzeile(const Planzeile& zeile, KostDetailwert wert);
};

} // namespace zerna
