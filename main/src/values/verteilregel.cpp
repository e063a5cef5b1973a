/*
 * Packs the settings of a distribution rule into the flags of a record and back, and turns the
 * values of a reference row into weights for cost centres. Bezugswerte fetches one value per cost
 * centre, Gewicht multiplies it by the receiver's own weight, and NurUeberwiegende works on a
 * whole set of weights whose signs nearly cancel out. The free functions below sort out which
 * named receivers can really receive something.
 */
#include "values/verteilregel.h"

#include "costcentres/kostenstelle.h"
#include "ledgerstore/kostzeile.h"
#include "project/basiskostkreis.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/rounding.h"
#include "values/wertecontent.h"

inline namespace zerna {

namespace {

// Places of the settings in the flags of a record.
constexpr int basisShift = 12, periodeShift = 14, bereichShift = 18;
// The fields adjoin without overlapping: basis has bits 12 and 13, periode 14 to 17, wertebereich
// 18 and 19.
constexpr std::uint32_t inaktivBit = 1u << 20, automatischBit = 1u << 21;

} // namespace

Empfaenger Empfaenger::Of(const KostKstBezug& bezug) {
    return {bezug.m_ulNummer, bezug.m_ulNummerBis, bezug.m_dGewicht};
}

void Empfaenger::Write(KostKstBezug& bezug) const {
    bezug.m_ulNummer = kst;
    bezug.m_ulNummerBis = bis;
    bezug.m_dGewicht = gewicht;
}

// Basis 1 and periode 2 give 4096 + 32768 = 36864. A negative setting is written as 0 and comes
// back as 0; one too large loses its upper bits. Bits outside these fields are 0 in the result.
std::uint32_t Verteilregel::GetFlags() const {
    const auto code = [](std::int32_t wert, std::uint32_t hoechster, int shift) {
        return wert < 0 ? 0 : (static_cast<std::uint32_t>(wert) & hoechster) << shift;
    };
    return code(basis, 3, basisShift) | code(periode, 15, periodeShift) |
           code(wertebereich, 3, bereichShift) | (inaktiv ? inaktivBit : 0) |
           (automatisch ? automatischBit : 0);
}

void Verteilregel::SetFlags(std::uint32_t flags) {
    const auto code = [&](std::uint32_t hoechster, int shift) {
        return static_cast<std::int32_t>(flags >> shift & hoechster);
    };
    basis = code(3, basisShift);
    periode = code(15, periodeShift);
    wertebereich = code(3, bereichShift);
    inaktiv = flags & inaktivBit;
    automatisch = flags & automatischBit;
}

// Works on a copy, so the rule's own setting stays as it was when a reference row with quantities
// alone forces the basis.
Verteilregel Verteilregel::ImLauf(TBasisKostKreis& kreis) const {
    Verteilregel regel = *this;
    if (kreis.GetZeilenVerwaltung()->GetWertzeilen(bezugszeile, bezugszeile) == Menge) regel.basis = Mengen;
    return regel;
}

std::vector<double> Verteilregel::Bezugswerte(TKostWerteContent& werte,
                                              std::span<const std::uint32_t> stellen, std::int32_t monat,
                                              Wertfrage frage) const {
    const auto at = static_cast<std::size_t>(monat);
    // The question was passed by value, so changing its view doesn't reach the caller. For other
    // periods the caller's view stands.
    if (periode == Jahr) frage.sicht = PeriodeWert::Jahr;
    if (periode == AlleJahre) frage.sicht = PeriodeWert::Gesamt;
    std::vector<const TKostElementWerte::Block*> antworten(stellen.size());
    werte.GetErgebnisWerte(bezugszeile, stellen, frage, antworten);
    std::vector<double> bezugswerte(stellen.size());
    for (std::size_t i = 0; i < stellen.size(); ++i) {
        // Without an answer the value stays 0, and the places still match those of stellen.
        if (!antworten[i]) continue;
        const TKostElementWerte::Block& block = *antworten[i];
        bezugswerte[i] = basis == Mengen ? block[TKostElementWerte::ZeileMenge][at]
                                         : block[TKostElementWerte::ZeileFix][at] +
                                               block[TKostElementWerte::ZeileVariabel][at];
    }
    return bezugswerte;
}

// Weight 2 and value -50 give -100, but 0 under NurPositive.
double Verteilregel::Gewicht(double gewicht, double bezugswert) const {
    const bool zaehlt = wertebereich == NurPositive   ? bezugswert > 0
                        : wertebereich == NurNegative ? bezugswert < 0
                                                      : true;
    return zaehlt ? gewicht * bezugswert : 0;
}

std::vector<Empfaenger> AndereEmpfaenger(TBasisKostKreis& kreis, std::vector<Empfaenger> genannte,
                                         std::uint32_t kst) {
    // Only the first number of a receiver is looked at, not bis. The lookup must succeed before
    // stelle is asked whether it is an area.
    std::erase_if(genannte, [&](const Empfaenger& einer) {
        Ref<TKostStelle> stelle;
        return einer.kst == kst ||
               !kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(einer.kst)).Ok() ||
               stelle->IsBereich();
    });
    return genannte;
}

// False for a cost centre that isn't named, even if nobody else remains.
bool IsLetzterEmpfaenger(TBasisKostKreis& kreis, const std::vector<Empfaenger>& genannte, std::uint32_t kst) {
    return std::ranges::find(genannte, kst, &Empfaenger::kst) != genannte.end() &&
           AndereEmpfaenger(kreis, genannte, kst).empty();
}

void NurUeberwiegende(std::span<double> gewichte) {
    constexpr double hoechstensDasDoppelte = 2;
    double positive = 0, negative = 0, groesstes = 0;
    for (const double gewicht : gewichte) {
        (gewicht < 0 ? negative : positive) += gewicht;
        groesstes = std::max(groesstes, std::abs(gewicht));
    }
    const double summe = positive + negative;
    // 100 and -40 stay: 100 / 60 is below 2. With 60 and -50 the largest is six times the sum, so
    // shares would swing widely, and -50 becomes 0. The null test comes first to avoid dividing by
    // zero.
    if (!IsNull(summe) && groesstes / std::abs(summe) <= hoechstensDasDoppelte) return;
    // At a tie, such as 50 and -50, the positive ones stay.
    const bool nurPositive = positive >= -negative;
    for (double& gewicht : gewichte)
        if (gewicht < 0 ? nurPositive : !nurPositive) gewicht = 0;
}

} // namespace zerna
