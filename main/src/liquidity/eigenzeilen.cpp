/*
 * Reads the rows of types 16 and 17 from where the unit keeps its rows, sorted by type,
 * m_ulVerglZeile and number, and turns each into an Eigenzeile.
 */
#include "eigenzeilen.h"

#include "ledgerstore/kostzeile.h"
#include "objectdb/ptquery.h"
#include "project/kostkreis.h"

inline namespace zerna {
namespace liquidity {

namespace {

constexpr std::uint32_t bilanzbewegung = 16, sonstige = 17; // types of rows
constexpr std::uint32_t mitBezug = 0x4, mitUmkehr = 0x8;    // flags of the latter

Eigenzeile Of(const KostZeile& zeile) {
    if (zeile.m_ulType == bilanzbewegung) return {Liquiditaetsart::Bilanzbewegung, zeile.m_ulNummer};
    // Among rows of type 17 the number decides the kind: 309,999,999 is still Sonstiges,
    // 310,000,000 starts Finanzposten and 320,000,000 starts Kreditposten.
    Eigenzeile eigene{zeile.m_ulNummer < 310'000'000   ? Liquiditaetsart::Sonstiges
                      : zeile.m_ulNummer < 320'000'000 ? Liquiditaetsart::Finanzposten
                                                       : Liquiditaetsart::Kreditposten,
                      zeile.m_ulNummer, (zeile.m_ulFlags & mitUmkehr) != 0};
    if (zeile.m_ulFlags & mitBezug) {
        // "4711;3" gives row 4711 and quantities. With "4711" alone, front and back are the same
        // part, which isn't "3", so the row shows amounts.
        const std::vector<PtString> bezug = zeile.m_mapPropDataExt.Text(0).Split(';'); // "4711;3"
        eigene.bezug = static_cast<std::uint32_t>(bezug.front().ToInt());
        eigene.mengen = bezug.back() == "3";
    }
    return eigene;
}

} // namespace

Status LiesEigenzeilen(std::vector<Eigenzeile>& out, TKostKreis& kreis) {
    out.clear();
    const Stammort ort = kreis.GetStammort(StammZeilen);
    PtOnDemandSet<KostZeile> zeilen;
    const Status read = PtQuery<KostZeile>()
                            .Set(&KostZeile::m_ulTopfKostKreis, ort.topf)
                            .Set(&KostZeile::m_ulType, bilanzbewegung, Op::GreaterEqual)
                            .Set(&KostZeile::m_ulType, sonstige, Op::LessEqual)
                            .SortBy(&KostZeile::m_ulType)
                            .SortBy(&KostZeile::m_ulVerglZeile)
                            .SortBy(&KostZeile::m_ulNummer)
                            .Run(*ort.base, zeilen);
    for (const Ref<KostZeile>& zeile : zeilen) out.push_back(Of(*zeile));
    // The status comes back with whatever rows were read, so an empty list means "no rows" only if
    // the status is good.
    return read;
}

} // namespace liquidity
} // namespace zerna
