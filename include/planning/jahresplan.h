// What plans of a single fiscal year have in common, whether of products or of persons: their items have
// values for each of its months.
#pragma once

#include "planning/detailplan.h"
#include "utilbox/rounding.h"

inline namespace zerna {

class ZERNA_API TKostDetailJahresitem : public TKostDetailItem {
public:
    // Months count from 0; in their place stands the whole year.
    static constexpr std::int32_t Jahr = 12;

    explicit TKostDetailJahresitem(std::size_t monate)
        : m_monate(monate) {}

    // One of its values, by the codes of its plan.
    virtual double GetWert(std::int32_t art, std::int32_t monat) const = 0;
    Detailwerte::Reihe GetWerte(std::int32_t art) const;

protected:
    using Reihe = Detailwerte::Reihe;

    std::size_t Monate() const { return m_monate; }
    // That of a month, or the sum of all.
    template<class F> double Summe(std::int32_t monat, F wert) const {
        if (monat >= 0 && monat < Jahr) return wert(static_cast<std::size_t>(monat));
        double summe = 0;
        for (std::size_t each = 0; monat == Jahr && each < m_monate; ++each) summe += wert(each);
        return GerundetAuf(summe, 8);
    }
    double Summe(std::int32_t monat, const Reihe& reihe) const {
        return Summe(monat, [&](std::size_t each) { return reihe[each]; });
    }
    static void Setze(Reihe& reihe, std::int32_t monat, double wert) {
        if (monat >= 0 && monat < Jahr) reihe[static_cast<std::size_t>(monat)] = wert;
    }
    // A year's value is shared as the months are so far, or equally, in whole units. They add up to it.
    void SetzeOderVerteile(Reihe& reihe, std::int32_t monat, double wert) const;
    std::vector<double> Verteile(double wert, const Reihe& bisher, double einheit) const;
    // A short year has nothing behind its last month.
    Reihe ImJahr(Reihe reihe) const;

private:
    std::size_t m_monate; // of its fiscal year
};

// How the values of a year before are carried on.
struct Vorjahresaenderung {
    double prozent = 0;
    std::int32_t rundung = 0; // 1 whole units, 2 tens, 3 hundreds, 4 thousands, else cents

    // Never to nothing.
    double Auf(double wert) const;
};

// How plans of a year go on in the next one.
struct Vorjahresuebernahme {
    Vorjahresaenderung mengen = {}; // or salaries
    Vorjahresaenderung preise = {}; // or special payments
    bool mitKommentaren = false;
    bool abLetztemMonat = false; // salaries are those of the last month
};

class ZERNA_API TKostDetailJahresplan : public TKostDetailPlan {
public:
    Monatswerte GetWerte(std::int32_t art, const TKostWJ& wj) override;
    // Of a plan of the same kind, for its items.
    virtual void CopyFromVorjahr(const TKostDetailJahresplan& vorjahr, const Vorjahresuebernahme& wie) = 0;

protected:
    using TKostDetailPlan::TKostDetailPlan;

    std::size_t Monate() const;
    // Twelve columns of a file. None where one holds a value for a month that the year lacks, or no number;
    // the log tells of it.
    std::optional<Detailwerte::Reihe> LiesMonate(const Planzeile& zeile, const char* spalte) const;
    // The same calendar month in the plan of another year. A short year has nothing in some of them.
    std::int32_t MonatIn(const TKostDetailJahresplan& anderer, std::int32_t monat) const;
    // What an item of the year before goes on as.
    Ref<TKostDetailItem> Nachfolger(const TKostDetailItem& altes, bool mitKommentar);
};

} // namespace zerna
