// The seasonal curve of a row: which part of a year's amount each month has. Up to three series of twelve
// months, the newest first, make it together by their weights; or somebody sets it by hand. It is kept with
// the fiscal year that is planned, one for each planning key. What is set changes at once what follows from
// it.
//
//     TKostSaisonkurve kurve(*wj);
//     (void)kurve.SetulKoA(4400);
//     if (kurve.GetBasicValues().Ok()) (void)kurve.SaveData();
#pragma once

#include "analyses/saisonrechnung.h"
#include "fwcore/monatjahr.h"
#include "fwcore/tobject.h"
#include "project/export.h"
#include "project/verwendungen.h"

#include <optional>

inline namespace zerna {

class TKostStelle;
class TKostWJ;
class TKostZeile;

class ZERNA_API TKostSaisonkurve : public TObject {
public:
    static constexpr std::int32_t Reihen = 3; // 1 the newest
    // Parts of the year, where 1 to 12 are its months.
    enum Teil : std::int32_t {
        Quartal1 = 13,
        Quartal2 = 14,
        Halbjahr1 = 15,
        Quartal3 = 16,
        Quartal4 = 17,
        Halbjahr2 = 18,
    };

    // Cost centre 0 is the total. A curve `ausDiesemJahr` rests on the year itself and is for the one behind
    // it, which there may not be yet. `schluessel` is the code of a planning key.
    explicit TKostSaisonkurve(TKostWJ& wj, std::uint32_t kst = 0, bool ausDiesemJahr = false,
                              std::int32_t schluessel = 0);
    ~TKostSaisonkurve() override;

    // What the year keeps; for a cost centre that is not the total, with its values of today. NotFound where
    // there is none.
    Status ReadData();
    // All of it or nothing, perhaps in another year of the same months; 1 for one `ausDiesemJahr` without
    // that. Refused while a curve by hand doesn't make 100.
    Status SaveData(TKostWJ* wj = nullptr);
    // The rows that the curves of a year name.
    static std::vector<Nennung> GetNennungen(const TKostWJ& wj);

    // Another row begins without values and without curve by hand; 0 leaves both as they are, and they are
    // no row's any more. Refused for one of a kind that has no values.
    Status SetulKoA(std::uint32_t nummer);
    // 0 and the empty text without row.
    std::uint32_t GetulKoA() const;
    PtString GetstrKoABez(std::int32_t sprache = -1) const;

    // --- the series. All answer Failed for one that there is not, and for months behind a short year

    // Takes the actual values up to the month before the year, or the last one that is over. Series that
    // would begin before the first fiscal year have none. Where something can't be computed, or the user may
    // not see it, all stays as it was. FremdeVorzeichen: there were months with the opposite sign of their
    // series, which are 0 now.
    static constexpr std::int32_t FremdeVorzeichen = -2;
    Status GetBasicValues();
    Status GetdMonValue(double& wert, std::int32_t reihe, std::int32_t monat) const;
    Status GetdSum(double& summe, std::int32_t reihe) const;
    // In percent of the series.
    Status GetdMonProz(double& prozent, std::int32_t reihe, std::int32_t teil) const;
    Status GetdGewichtung(double& gewicht, std::int32_t reihe) const;
    // Here months count from 0. Refused for a value of another sign than the others of the series.
    Status SetdMonValue(double wert, std::int32_t reihe, std::int32_t monat);
    // 0 leaves the series out.
    Status SetdGewichtung(double gewicht, std::int32_t reihe);

    // --- the curve

    // "Januar"
    Status GetstrMonBez(PtString& name, std::int32_t monat, std::int32_t sprache = -1) const;
    // As the series make it.
    Status GetdKurve(double& prozent, std::int32_t teil) const;
    // The one that counts: by hand, and as computed while nobody set it.
    Status GetdMonSKProz(double& prozent, std::int32_t teil) const;
    bool HasHandkurve() const { return m_handkurve.has_value(); }
    // Sets a part of it, see Handkurve. `rest` is what is still to be distributed, also where it was refused.
    Status CalculateManualSeasonCurve(double& rest, std::int32_t teil, double prozent);
    // Begins with the computed one or, `vomSchluessel`, with the shares that the year keeps for the planning
    // key. 1 where there is one already, NotFound without shares.
    Status FillManualSeasonCurve(bool vomSchluessel);
    // Begins with nothing in any month, or leaves it to the computed one again.
    void ClearManualSeasonCurve(bool wieBerechnet);
    // Values and the curve by hand; with `alle` the row and the weights, too.
    void ClearAllValues(bool alle);

private:
    Ref<TKostStelle> SichtbareStelle() const;
    std::size_t Platz(TMonatJahr monat) const;
    // The last month of the newest series.
    TMonatJahr Reihenende() const;
    Status LeseReihen(const TKostStelle& stelle, std::array<Saisonreihe, Reihen>& reihen) const;
    const Saisonreihe* FindReihe(std::int32_t reihe) const;
    std::optional<Jahresteil> FindTeil(std::int32_t teil) const;

    const Ref<TKostWJ> m_wj;
    const std::uint32_t m_kst;
    const bool m_ausDiesemJahr;
    const std::int32_t m_schluessel;
    const TMonatJahr m_beginn; // of the year that is planned
    const std::size_t m_monate;
    Ref<TKostZeile> m_zeile;
    std::array<Saisonreihe, Reihen> m_reihen;
    std::optional<Handkurve> m_handkurve;
};

} // namespace zerna
