// Plans of personnel costs by persons: salary and special payments of each month, and the social costs on
// both.
#pragma once

#include "planning/jahresplan.h"

inline namespace zerna {

class ZERNA_API TKostDetailPerson : public TKostDetailJahresitem {
public:
    using TKostDetailJahresitem::TKostDetailJahresitem;

    double GetGehalt(std::int32_t monat) const { return Summe(monat, m_gehaelter); }
    double GetSonderZhlng(std::int32_t monat) const { return Summe(monat, m_sonderzahlungen); }
    // Social costs as a percentage; that of a year is the average on all that is paid.
    double GetZuschlagPercent(std::int32_t monat) const;
    double GetZuschlag(std::int32_t monat) const;
    // All of it together.
    double GetAufwand(std::int32_t monat) const;
    double GetWert(std::int32_t art, std::int32_t monat) const override;
    // A year's amount is shared as the months are so far, or equally, and they add up to it.
    void SetGehalt(std::int32_t monat, double betrag) { SetzeOderVerteile(m_gehaelter, monat, betrag); }
    void SetSonderZhlng(std::int32_t monat, double betrag) {
        SetzeOderVerteile(m_sonderzahlungen, monat, betrag);
    }
    // The months stay where the year shows this already. Who is not paid yet gets it in any case.
    void SetZuschlagPercent(std::int32_t monat, double prozent);

protected:
    void GetValues(const Detailwerte& werte) override;
    void PutValues(Detailwerte& werte) const override;

private:
    Reihe m_gehaelter{}, m_sonderzahlungen{}, m_prozente{};
};

class ZERNA_API TKostDetailPersPlng : public TKostDetailJahresplan {
public:
    enum Wertart : std::int32_t {
        Gehalt = 0,
        SonderZhlng = 1,
        Zuschlag = 2,
        Aufwand = 3,
        ZuschlagPercent = 4
    };

    TKostDetailPersPlng(TKostWJ& wj, const Ort& ort)
        : TKostDetailJahresplan(Detailplanart::Personal, wj, ort) {}

    // A person with a salary for each month.
    Status CreateDummy(std::uint32_t nummer, const PtString& name, const Monatswerte& gehaelter);
    // With `abLetztemMonat` everybody goes on with the salary of the last month, so that who left gets none.
    // Who left takes no special payments and social costs along.
    void CopyFromVorjahr(const TKostDetailJahresplan& vorjahr, const Vorjahresuebernahme& wie) override;

    // Who is paid at the former end of the year is paid on.
    Status SetzeFort(std::int32_t abMonat) override;

    std::vector<Wertreihe> GetPlanwertTypes() const override { return {{Aufwand, GetOrt().zeile}}; }
    std::vector<std::vector<PtString>> Dateizeilen() override;
    Status LiesZeile(const Planzeile& zeile) override;

protected:
    Ref<TKostDetailItem> Create() override { return MakeRef<TKostDetailPerson>(Monate()); }
};

} // namespace zerna
