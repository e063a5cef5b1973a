/*
 * Works out month by month how an asset is written off, either over its time of use or by how much
 * it is used. The constructor of the plan picks one of the two ways, and both send their rates
 * through a Buchwert, which keeps the rest in whole cents and adds one entry for each month. The
 * entries follow each other without gaps from the month of purchase, which is why Find can use the
 * distance in months as an index. Totals and yearly sums are added up from these entries.
 */
#include "planning/abschreibung.h"

#include <algorithm>
#include <cmath>
#include <limits>

inline namespace zerna {

namespace {

// Whole cents, so that nothing gets lost between the months.
using Cent = std::int64_t;

Cent Cents(double cents) {
    // Clamping comes before the cast, as a double beyond the range of Cent must not be converted.
    // The limit also leaves room for multiplying a rate by up to 12.
    constexpr double mehrAlsJederBetrag = 1e15;
    return static_cast<Cent>(Runde0NK(std::clamp(cents, -mehrAlsJederBetrag, mehrAlsJederBetrag)));
}

// What is left of an asset while it is written off. An asset below 0 is computed like one above.
class Buchwert {
public:
    // The sign is set first because the rest is computed with it: -1200.00 becomes -1 and 120000
    // cents. Special write-offs before the purchase are skipped. `gut` and `monate` must outlive
    // this object.
    Buchwert(const Anlagegut& gut, std::vector<AbschreibRate>& monate)
        : m_vorzeichen(gut.betrag < 0 ? -1 : 1)
        , m_rest(Cents(gut.betrag * 100) * m_vorzeichen)
        , m_sonder(gut.sonderabschreibungen.lower_bound(gut.anschaffung))
        , m_ohneSonder(gut.sonderabschreibungen.end())
        , m_monate(monate) {}

    Cent Rest() const { return m_rest; }

    // Month after month. A rest below a limit goes along with this one.
    static constexpr Cent Alles = std::numeric_limits<Cent>::max();
    void SchreibeAb(TMonatJahr monat, Cent regulaer, Cent kleinerRest) {
        regulaer = std::min(regulaer, m_rest);
        // The regular part goes first and the special one gets what is left: with a rest of 1000,
        // 400 and 700 become 400 and 600.
        const Cent sonder = std::min(Sonder(monat), m_rest - regulaer);
        // With a limit of 100, a rest of 10050 and a rate of 10000 give 10050. A limit of 0 never
        // applies, since what is left isn't negative; Alles always does.
        if (m_rest - regulaer - sonder < kleinerRest) regulaer = m_rest - sonder;
        // The entry shows the book value before this month's write-off.
        m_monate.emplace_back(monat, Betrag(m_rest), Betrag(regulaer), Betrag(sonder));
        m_rest -= regulaer + sonder;
    }

private:
    double Betrag(Cent cents) const { return static_cast<double>(cents * m_vorzeichen) / 100; }
    Cent Sonder(TMonatJahr monat) {
        if (m_sonder == m_ohneSonder || m_sonder->first != monat) return 0;
        // The iterator moves on only when its month is reached, so months must be passed in
        // ascending order and without gaps.
        return Cents((m_sonder++)->second * 100) * m_vorzeichen;
    }

    const Cent m_vorzeichen;
    Cent m_rest;
    std::map<TMonatJahr, double>::const_iterator m_sonder, m_ohneSonder;
    std::vector<AbschreibRate>& m_monate;
};

// Leaves something for the last month.
Cent Monatsrate(Cent betrag, double monate) {
    const Cent rate = Cents(static_cast<double>(betrag) / monate);
    // 100 cents over 3 months give 33, 33 and 34. For 3 cents over 5 months, rounding would give 1
    // and use them up early; the cap of 2 / 4 = 0 leaves all 3 to the last month.
    const auto vorherige = static_cast<Cent>(std::ceil(monate)) - 1;
    return vorherige > 0 ? std::min(rate, (betrag - 1) / vorherige) : rate;
}

std::int32_t Kalendermonat(TMonatJahr monat) {
    return monat.Datum().m_bMonat;
}

// The months for which the first one makes up.
std::int32_t Nachgeholte(const Anlagegut& gut) {
    const std::int32_t seitJanuar = Kalendermonat(gut.anschaffung) - 1;
    if (gut.beginn == AfaBeginn::Monat) return 0;
    // A purchase in September makes up for 2 months by half-year, July and August, and for 8 by
    // year.
    return gut.beginn == AfaBeginn::Halbjahr ? seitJanuar % 6 : seitJanuar;
}

void NachZeit(const Anlagegut& gut, Buchwert& wert, std::vector<AbschreibRate>& monate) {
    // Years have four digits.
    const double nutzdauer = std::min(gut.nutzdauer, 12.0 * 7000);
    const std::int32_t nachgeholte = Nachgeholte(gut);
    // With 36 months of use and 2 made up for, 34 entries remain, the first with three rates.
    // There is always at least one.
    const std::int32_t anzahl = std::max(static_cast<std::int32_t>(std::ceil(nutzdauer)) - nachgeholte, 1);
    // A yearly percentage as a monthly rate: 25 % of 1200000 cents give 25000.
    const auto degressiv = [&] { return Cents(static_cast<double>(wert.Rest()) * gut.degressivProz / 1200); };

    monate.reserve(static_cast<std::size_t>(anzahl));
    const Cent linear = Monatsrate(wert.Rest(), nutzdauer);
    bool istLinear = gut.art != AfaArt::Degressiv;
    Cent rate = istLinear ? linear : std::max(linear, degressiv());
    // The index of the next January: 4 for a purchase in September.
    std::int32_t bisJanuar = 13 - Kalendermonat(gut.anschaffung);
    TMonatJahr monat = gut.anschaffung;
    for (std::int32_t i = 0; i < anzahl && wert.Rest() != 0; ++i, monat += 1) {
        // The declining rate stays the same within a calendar year. Once it falls below the linear
        // one, what is left is spread evenly over the remaining months, and there is no way back.
        if (i == bisJanuar && !istLinear) {
            bisJanuar += 12;
            rate = degressiv();
            istLinear = rate < linear;
            if (istLinear) rate = Monatsrate(wert.Rest(), nutzdauer - nachgeholte - i);
        }
        wert.SchreibeAb(monat, i == 0 ? rate * (nachgeholte + 1) : rate,
                        i == anzahl - 1 ? Buchwert::Alles : 0);
    }
}

void NachVerbrauch(const Anlagegut& gut, const Abschreibungsplan::Verbrauch& verbrauch, Buchwert& wert) {
    constexpr std::int32_t hoechstens = 360;
    constexpr Cent kleinerRest = 100; // does not wait for the asset to be used again
    // Shares are taken from the full amount, not from the shrinking rest.
    const auto betrag = static_cast<double>(wert.Rest());
    double verbraucht = 0;
    TMonatJahr monat = gut.anschaffung;
    for (std::int32_t i = 0; i < hoechstens && wert.Rest() != 0; ++i, monat += 1) {
        // Without a function the whole use falls into the first month, which writes off
        // everything.
        const double menge = verbrauch ? verbrauch(monat) : gut.nutzdauer;
        verbraucht += menge;
        wert.SchreibeAb(monat, Cents(betrag * menge / gut.nutzdauer),
                        verbraucht >= gut.nutzdauer ? Buchwert::Alles : kleinerRest);
    }
}

} // namespace

void AbschreibRate::AddAbschreibung(const AbschreibRate& andere) {
    // The book value is left alone, so sums keep that of their first entry.
    regulaer = Gerundet(regulaer + andere.regulaer);
    sonder = Gerundet(sonder + andere.sonder);
}

Abschreibungsplan::Abschreibungsplan(const Anlagegut& gut, const Verbrauch& verbrauch)
    : m_kauf{gut.anschaffung, gut.betrag} {
    // Leaves the plan without months; the purchase is still part of Gesamt. The negated test also
    // catches NaN.
    if (gut.anschaffung.IsEmpty() || !(gut.nutzdauer > 0)) return;
    Buchwert wert(gut, m_monate);
    if (gut.art == AfaArt::Verbrauch)
        NachVerbrauch(gut, verbrauch, wert);
    else
        NachZeit(gut, wert, m_monate);
}

const AbschreibRate* Abschreibungsplan::Find(TMonatJahr monat) const {
    const auto index = static_cast<std::size_t>(monat - m_kauf.monat); // large before the first one
    return index < m_monate.size() ? &m_monate[index] : nullptr;
}

AbschreibRate Abschreibungsplan::Gesamt() const {
    AbschreibRate gesamt = m_kauf;
    for (const AbschreibRate& rate : m_monate) gesamt.AddAbschreibung(rate);
    if (!m_monate.empty()) gesamt.monat = m_monate.back().monat;
    return gesamt;
}

std::vector<AbschreibRate> Jahressummen(const std::vector<AbschreibRate>& monate) {
    std::vector<AbschreibRate> jahre;
    for (const AbschreibRate& rate : monate) {
        // Each sum bears December of its year, so the next January opens a new one. The months
        // must be in ascending order.
        if (jahre.empty() || jahre.back().monat < rate.monat)
            jahre.push_back({{rate.monat.Datum().m_sJahr, 12}, rate.buchwert});
        jahre.back().AddAbschreibung(rate);
    }
    return jahre;
}

} // namespace zerna
