// The comments that users attach to the values of a cost centre, by fiscal year, row, period and plan
// alternative.
#pragma once

#include "fwcore/tobject.h"
#include "ledgerstore/kostwerte.h"
#include "project/export.h"

#include <functional>
#include <vector>

inline namespace zerna {

class TKostKreis;
class TKostWJ;

// Where there is a comment.
struct KommentarKoAPeriode {
    std::uint32_t koa = 0;
    PtDate datum{0};             // month of the period; month 13 is the year
    std::int32_t periode = 0;    // 0 to 11, 12 the year
    std::int32_t simulation = 0; // -1 actual, 0 the plan, n alternative n

    bool operator==(const KommentarKoAPeriode&) const = default;
};

// Periods and simulations as in KommentarKoAPeriode. Without comments for the cost centre in the year,
// reading answers 1.
class ZERNA_API TKostKommentare : public TObject {
public:
    // The unit outlives it.
    explicit TKostKommentare(TKostKreis& kreis, std::uint32_t kst = 0, TKostWJ* wj = nullptr);
    ~TKostKommentare() override;

    Status LockObject() override { return LockOnce(m_record.Get()); }
    Status UnLockObject() override { return UnLockOnce(m_record.Get()); }

    void SetKStNr(std::uint32_t kst);
    void SetWJ(TKostWJ* wj);
    Status Filter();

    Status GetKommentar(PtString& text, std::uint32_t koa, std::int32_t periode, std::int32_t simulation);
    // An empty text removes the comment. 1 when nothing changed.
    Status SetKommentar(const PtString& text, std::uint32_t koa, std::int32_t periode,
                        std::int32_t simulation);
    // Those of a row from its first period on. Where a text is empty, the comment stays.
    Status SetKommentare(const std::vector<PtString>& texte, std::uint32_t koa, std::int32_t simulation);

    // Who changed the plan of a row last.
    Status GetAenderungsdaten(PtDate& datum, PtString& user, std::uint32_t koa, std::int32_t simulation);
    // `modus` 1 now and by this user (with "*" in front when `verteilt`), 2 nobody, others now by nobody.
    Status SetAenderungsdaten(std::uint32_t koa, std::int32_t simulation, std::int32_t modus,
                              TransKontext* = nullptr, bool verteilt = false);

    // Comments on the alternative (-1 the one that is worked with) for who may see plans; also on actual
    // values and on the plan itself, or all.
    Status GetAllKommentare(std::vector<KommentarKoAPeriode>& out, std::int32_t simulation, bool ohneIst,
                            bool mitPlan, bool alle);

    Status DeleteKSt(std::uint32_t kst, std::uint32_t topfWj, TransKontext* = nullptr);
    Status DeleteKoA(std::uint32_t koa, TransKontext* = nullptr);
    // In one year, or in all (0).
    Status DeleteSimulation(std::int32_t simulation, TransKontext* = nullptr, std::uint32_t topfWj = 0);
    // Those of all cost centres in the selected year: from one plan to another, or on all plans into another
    // year. See TKostKreis::CopyComments.
    Status CopySimulation(std::int32_t von, std::int32_t nach, bool mitPlan, bool ersetzen);
    Status CopyNachWJ(TKostWJ& wj, bool ersetzen);

private:
    Status Find();
    using Aenderung = std::function<Status(KostKommentare& record)>;
    // Changes the selected record, which is made where it is missing.
    Status Change(const Aenderung& change);
    // All that match.
    Status Alle(std::uint32_t topfWj, std::uint32_t kst, PtOnDemandSet<KostKommentare>& records) const;
    // The same, in one unit of work.
    Status ChangeAll(std::uint32_t topfWj, std::uint32_t kst, const Aenderung& change);

    TKostKreis& m_kreis;
    std::uint32_t m_kst;
    Ref<TKostWJ> m_wj;
    Ref<KostKommentare> m_record;
};

} // namespace zerna
