// The plan of a depreciation row at a cost centre, by fixed assets. It runs on over all fiscal years, and
// also tells what the assets cost when they are bought.
#pragma once

#include "planning/abschreibung.h"
#include "planning/detailplan.h"

inline namespace zerna {

class TKostDetailInvestPlng;

class ZERNA_API TKostDetailInvest : public TKostDetailItem {
public:
    // The plan outlives its assets.
    explicit TKostDetailInvest(const TKostDetailInvestPlng& plan)
        : m_plan(plan) {}

    // What it costs, and how it is written off.
    const Anlagegut& GetAnlagegut() const { return m_gut; }
    void SetAnlagegut(const Anlagegut& gut) { Setze(m_gut, gut); }
    // By consumption: the row whose quantities count.
    std::uint32_t GetBezugsZeile() const { return m_bezugszeile; }
    void SetBezugsZeile(std::uint32_t zeile) { Setze(m_bezugszeile, zeile); }
    // Input tax in percent, on top of its price.
    double GetVorsteuer() const { return m_vorsteuer; }
    void SetVorsteuer(double prozent) { m_vorsteuer = prozent; }
    // It is paid by the company, so the liquidity preview shows it.
    bool IsAusgabe() const { return m_ausgabe; }
    void SetAusgabe(bool an) { m_ausgabe = an; }

    // In the register of assets; 0 for none.
    double GetANLNummer() const { return m_anlage; }
    void SetANLNummer(double nummer) { m_anlage = nummer; }
    std::int32_t GetANLZusNummer() const { return m_zusatz; }
    void SetANLZusNummer(std::int32_t nummer) { m_zusatz = nummer; }
    // Both numbers, or that of the item.
    PtString GetAuswertungsNummer() const;
    // Kept for the host.
    double GetKonto() const { return m_konto; }
    void SetKonto(double konto) { m_konto = konto; }

    // Its months, which are valid until something changes.
    const Abschreibungsplan& Rechne() const;
    // See TKostDetailInvestPlng.
    double GetWert(std::int32_t art, TMonatJahr monat) const;

    static const char* NameOf(AfaArt art);

protected:
    void GetValues(const Detailwerte& werte) override;
    void PutValues(Detailwerte& werte) const override;

private:
    template<class T> void Setze(T& feld, const T& wert) {
        feld = wert;
        m_abschreibung.reset();
    }

    const TKostDetailInvestPlng& m_plan;
    Anlagegut m_gut;
    double m_anlage = 0;
    std::int32_t m_zusatz = 0;
    double m_konto = 0;
    double m_vorsteuer = 0;
    bool m_ausgabe = false;
    std::uint32_t m_bezugszeile = 0;
    mutable std::optional<Abschreibungsplan> m_abschreibung; // since the last change
    mutable std::uint64_t m_mengenstand = 0;                 // ... and of quantities
};

class ZERNA_API TKostDetailInvestPlng : public TKostDetailPlan {
public:
    // Of a month. What is spent counts for assets that the company pays.
    enum Wertart : std::int32_t {
        Ausgabe = 0,
        Afa = 1, // without extra depreciation
        Restwert = 2,
        AusgabeBrutto = 3,
        Vorsteuer = 4,
    };
    // What depreciation by consumption follows.
    enum class Mengen { Plan, Ist };

    TKostDetailInvestPlng(TKostWJ& wj, const Ort& ort, Mengen mengen = Mengen::Plan)
        : TKostDetailPlan(Detailplanart::Investition, wj, ort)
        , m_mengen(mengen) {}

    double GetWert(std::int32_t art, TMonatJahr monat) const;
    std::vector<Wertreihe> GetPlanwertTypes() const override { return {{Afa, GetOrt().zeile}}; }
    Monatswerte GetWerte(std::int32_t art, const TKostWJ& wj) override;

    // All assets together, from the unit's first calendar year to some years behind its last one.
    std::vector<AbschreibRate> Monate() const;
    // What is bought after a year's first month counts as if it had been there.
    std::vector<AbschreibRate> Jahre() const;
    Status GetDetailItems(std::vector<TKostDetailItemInfo>& out, TMonatJahr monat,
                          std::uint32_t zeile) const override;

    std::vector<std::vector<PtString>> Dateizeilen() override;
    Status LiesZeile(const Planzeile& zeile) override;

protected:
    Ref<TKostDetailItem> Create() override { return MakeRef<TKostDetailInvest>(*this); }

private:
    friend class TKostDetailInvest;

    // Counts up with all that quantities rest on.
    std::uint64_t Mengenstand() const;
    Abschreibungsplan::Verbrauch Verbrauch(std::uint32_t zeile) const;
    Status LiesSonderabschreibung(const Planzeile& zeile, TMonatJahr monat, double betrag);

    Mengen m_mengen;
};

// The assets that are written off by the quantities of a row.
ZERNA_API Status GetAnlagenNach(TKostKreis& kreis, std::uint32_t bezugszeile,
                                PtOnDemandSet<KostDetailplanung>& out);

} // namespace zerna
