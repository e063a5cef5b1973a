// What a cost type says about how it is planned. The plan of a row may fill a second one, which follows it:
// the cost of goods of revenues, or what customers have paid ahead.
#pragma once

#include "planning/detailplan.h"
#include "project/change.h"
#include "project/kostkreis.h"
#include "rows/kostart.h"

inline namespace zerna {

// Null for a row that there is not, and for one of another kind.
inline Ref<TKostArt> FindeKostenart(TKostKreis& kreis, std::uint32_t nummer) {
    Ref<TKostZeile> zeile;
    if (nummer) (void)kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer));
    return zeile && zeile->IsKostenart() ? zeile.As<TKostArt>() : Ref<TKostArt>();
}

struct Planinfo {
    static constexpr std::int32_t OhneDetail = -1;

    std::int32_t planart = TKostArt::OhneBasis;
    std::int32_t detail = OhneDetail; // a Detailplanart
    std::uint32_t basis = 0;
    std::uint32_t abhaengige = 0;

    static Planinfo Of(const TKostArt& art) {
        Planinfo info;
        (void)art.GetPlanInfo(info.planart, info.basis, info.detail, info.abhaengige, 1);
        return info;
    }
    bool IsDetail(Detailplanart art) const {
        return planart == TKostArt::Detailplan && detail == static_cast<std::int32_t>(art);
    }
    // Whoever plans it in detail must do so by this kind.
    bool IsAnderesDetail(Detailplanart art) const {
        return planart == TKostArt::Detailplan && detail != OhneDetail && !IsDetail(art);
    }
    // What is left once nothing is planned in detail: cost of goods go on following their revenues.
    Planinfo OhneDetailplan() const {
        if (planart != TKostArt::Detailplan) return {planart, OhneDetail, basis, 0};
        const bool folgt = basis && !IsDetail(Detailplanart::Kundenprojekt);
        return folgt ? Planinfo{TKostArt::Wareneinsatz, OhneDetail, basis, 0} : Planinfo();
    }
    Status Speichere(TKostArt& art) const {
        Status set;
        const Status saved =
            EditObject(art, [&] { set = art.SetPlanInfo(planart, basis, detail, abhaengige); });
        return saved.Ok() && planart != TKostArt::OhneBasis ? set
                                                            : saved; // without, it may have none already
    }
    bool operator==(const Planinfo&) const = default;
};

// Who opens the plan of a row that follows another means that of the other.
TKostDetailPlan::Ort AufHauptzeile(Detailplanart art, TKostWJ& wj, TKostDetailPlan::Ort ort);
// The row that follows another one; 0 for none. Older plans name it themselves, which counts until their row
// is one of this kind.
std::uint32_t FolgezeileOf(TKostKreis& kreis, Detailplanart art, std::uint32_t zeile,
                           std::uint32_t fruehere = 0);

} // namespace zerna
