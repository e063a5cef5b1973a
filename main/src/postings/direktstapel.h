// How the financial accounting posts single lines, each known by its posting number, into a batch of its own
// in each unit. The batches are locked for as long as somebody holds this object; one that is left empty goes
// with it.
#pragma once

#include "uebergabe.h"

#include <array>

inline namespace zerna {

namespace postings {

class TKostDirektStapelImp : public TKostDirektStapel {
public:
    // A batch that somebody else edits is left out.
    TKostDirektStapelImp(TKostProjectImp& project, const std::array<Ref<TKostBuchungsstapel>, 2>& stapel);
    ~TKostDirektStapelImp() override;

    // With immediate posting it also locks the values of the cost centre, until EndMultiMode.
    Status ValidateAndPrepare(const PtDate& datum, double konto, double unterkonto, std::uint32_t kst,
                              std::int32_t kreis, std::int32_t buchungsart, std::uint32_t& koa) override;
    Status AktualisiereBuchung(std::uint32_t buchung, const PtDate& beleg, double konto, double unterkonto,
                               const PtString& belegNr, std::uint32_t koa, std::uint32_t kst,
                               const PtString& text, double wert, std::int32_t buchungsart,
                               const PtString& zusatz, TransKontext* kontext, std::int32_t kreis,
                               std::int32_t wertart) override;
    // All vouchers of a posting, or none.
    Status DeleteBuchung(std::uint32_t buchung, TransKontext* kontext, std::int32_t kreis) override;
    Status DeleteBuchungsStapel() override;
    Status StartMultiMode() override;
    Status EndMultiMode() override;

    bool IsSofortAktualisieren() override { return m_sofort; }
    Status SetSofortAktualisieren(bool an) override;

private:
    // A unit with its batch, which is locked. Null without; the year outlives a batch that is deleted.
    struct Kreis {
        std::unique_ptr<Kontierung> kontierung;
        Ref<TKostWJ> wj;
        Ref<TKostBuchungsstapel> stapel;

        Status LoescheStapel();
    };

    static bool IsKreis(std::int32_t kreis) { return kreis == 0 || kreis == 1; }
    // An opening balance without cost type is no failure.
    static Status FindKostenart(Kontierung& kontierung, Uebergabeposten& posten);

    Ref<TKostProjectImp> m_project;
    std::array<Kreis, 2> m_kreise;
    PtDate m_datum{0}; // of the batches
    bool m_sofort = true;
    bool m_mehrere = false; // lines are being posted, whose cost centres stay locked
};

} // namespace postings

} // namespace zerna
