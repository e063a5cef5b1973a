// Plans of sales and costs by products: each has a quantity and a price in every month, or just an amount.
#pragma once

#include "planning/jahresplan.h"

inline namespace zerna {

class ZERNA_API TKostDetailProdukt : public TKostDetailJahresitem {
public:
    using TKostDetailJahresitem::TKostDetailJahresitem;

    // The price of a year is that of an average unit, its cost of goods a percentage of all revenues.
    double GetMenge(std::int32_t monat) const;
    double GetPreis(std::int32_t monat) const;
    double GetUmsatz(std::int32_t monat) const;
    double GetWE(std::int32_t monat) const;
    double GetWEeff(std::int32_t monat) const;
    double GetWert(std::int32_t art, std::int32_t monat) const override;
    // A year's value is shared as the months are so far, or equally, and they add up to it.
    void SetMenge(std::int32_t monat, double menge) { SetzeOderVerteile(m_mengen, monat, menge); }
    void SetPreis(std::int32_t monat, double preis) { Setze(m_preise, monat, preis); }
    void SetWE(std::int32_t monat, double prozent) { Setze(m_wareneinsatz, monat, prozent); }
    // With a price it becomes whole units; a month without price gets the one that it makes.
    void SetUmsatz(std::int32_t monat, double umsatz);
    // It is planned as an amount only.
    bool GetNoQuantity() const { return m_ohneMenge; }
    void SetNoQuantity(bool ohneMenge) { m_ohneMenge = ohneMenge; }

protected:
    void GetValues(const Detailwerte& werte) override;
    void PutValues(Detailwerte& werte) const override;

private:
    void SetzeBetrag(std::size_t monat, double umsatz);

    Reihe m_mengen{}, m_preise{}, m_wareneinsatz{};
    bool m_ohneMenge = false;
};

class ZERNA_API TKostDetailArtikelplan : public TKostDetailJahresplan {
public:
    enum Wertart : std::int32_t { Menge = 0, Preis = 1, WEProzent = 2, Umsatz = 3, Wareneinsatz = 4 };

    // A product with an amount for each month.
    Status CreateDummy(std::uint32_t nummer, const PtString& name, const Monatswerte& werte);
    void CopyFromVorjahr(const TKostDetailJahresplan& vorjahr, const Vorjahresuebernahme& wie) override;

    std::vector<std::vector<PtString>> Dateizeilen() override;
    Status LiesZeile(const Planzeile& zeile) override;

protected:
    using TKostDetailJahresplan::TKostDetailJahresplan;

    Ref<TKostDetailItem> Create() override;
};

// The cost of goods may be the plan of another row.
class ZERNA_API TKostDetailUmsatz : public TKostDetailArtikelplan {
public:
    // For a row of cost of goods it is the plan of the revenues that it follows.
    TKostDetailUmsatz(TKostWJ& wj, const Ort& ort);

    std::uint32_t GetZeileWE() const;
    // Stored at once; 0 for none. Refused for a row that is planned otherwise.
    Status SetZeileWE(std::uint32_t zeile);
    // Kept for the host.
    bool GetApplyQuantity() const { return m_mengenGelten; }
    void SetApplyQuantity(bool an) { m_mengenGelten = an; }

    std::vector<Wertreihe> GetPlanwertTypes() const override;
    void SchreibeTitel(std::vector<Titelangabe>& titel) const override;
    Status LiesTitel(const std::vector<Titelangabe>& titel) override;

protected:
    void InitBasics(const Detailwerte& kopf) override;
    void SaveBasics(Detailwerte& kopf) const override;

private:
    std::uint32_t m_fruehereWE = 0; // what an older plan says, until its row does
    bool m_mengenGelten = false;
};

class ZERNA_API TKostDetailKosten : public TKostDetailArtikelplan {
public:
    // For a row that follows another one it is the plan of that.
    TKostDetailKosten(TKostWJ& wj, const Ort& ort);

    // A name of its own; empty without.
    const PtString& GetPlanBezeichnung() const { return m_name; }
    void SetPlanBezeichnung(const PtString& name) { m_name = name; }

    std::vector<Wertreihe> GetPlanwertTypes() const override { return {{Umsatz, GetOrt().zeile}}; }
    void SchreibeTitel(std::vector<Titelangabe>& titel) const override;
    Status LiesTitel(const std::vector<Titelangabe>& titel) override;

protected:
    void InitBasics(const Detailwerte& kopf) override { m_name = kopf.kommentar; }
    void SaveBasics(Detailwerte& kopf) const override { kopf.kommentar = m_name; }

private:
    PtString m_name;
};

} // namespace zerna
