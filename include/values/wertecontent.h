// The values of a fiscal year: what any row has for a cost centre, an area or the total, actual, planned and
// forecast; and the stored values, lent for writing.
#pragma once

#include "corestore/key.h"
#include "ledgerstore/kostbuchungsstapel.h"
#include "objectdb/ptquery.h"
#include "values/wertekst.h"
#include "values/wertfrage.h"

#include <array>
#include <bitset>
#include <map>
#include <optional>
#include <span>

inline namespace zerna {

class TDataInterface;
class TKostBelegContainer;
class TKostStelle;
class TKostUmlage;
class TWaehrung;
struct Belegfrage;
struct Kontowert;
struct PlanKopie;
enum class Planumstellung : std::int32_t;
namespace values {
class Funktionslog;
class Kompaktwerte;
class Wertabfrage;
class Wertespeicher;
} // namespace values

class ZERNA_API TKostWerteContent : public TObject {
public:
    // The year outlives its values.
    explicit TKostWerteContent(TKostWJ& wj);
    ~TKostWerteContent() override;

    Status LockObject() override;
    Status UnLockObject() override { return LockObject(); }

    // --- reading

    // 1 where nothing is there, -2 with values of a statistics row that must not be added up like this.
    Status GetErgebnisWerte(TKostErgebnis*& out, std::uint32_t zeile, std::uint32_t kst,
                            const Wertfrage& frage);
    // One row for many cost centres, for reports and exports: null where there are no values. What is lent is
    // valid until the next question.
    void GetErgebnisWerte(std::uint32_t zeile, std::span<const std::uint32_t> stellen, const Wertfrage& frage,
                          std::span<const TKostElementWerte::Block*> werte);
    // The rows that have values at a cost centre, ascending. Others answer nothing there, save for key
    // figures and for what looks at other years. Of a large chart they are few.
    std::vector<std::uint32_t> GetZeilenMitWerten(std::uint32_t kst);
    // The plan as it was entered: percentages of the base row, amounts in foreign currency.
    Status GetProzentPlanErgebnis(TKostErgebnis*& out, std::uint32_t zeile, std::uint32_t kst,
                                  std::int32_t alternative);

    // The first month that is forecast, as the number of months before it; -1 when the forecast begins after
    // the year.
    std::int32_t GetPrognoseMonat();
    // The months with actual amounts, or with quantities.
    std::bitset<TKostElementWerte::Monate> GetIstmonate(bool mengen);
    // The last of them, from 0; -1 without any.
    std::int32_t GetLetzterIstmonat(bool mengen);
    Status SetWaehrung(TWaehrung* waehrung);
    // Forgets what was computed. Only changed exchange rates need it, and in compact projects new postings of
    // the financial accounting: all other changes are noticed.
    void ClearCacheMap();

    // --- writing

    TKostWerteKStContent& Werte() { return m_werte; }
    // `refresh` reads what others wrote. Reading makes no record: 1 where there is none.
    Status GetQZWerteKSt(std::uint32_t kst, TKostWerteKSt*& out, bool refresh);
    // Locked, with its record.
    Status LockQZWerteKSt(std::uint32_t kst, TKostWerteKSt*& out, bool refresh);
    Status UnLockQZWerteKSt(TKostWerteKSt* werte);
    // Until the end nothing that was locked is given back.
    void StartMultiLock() { m_multiLock = true; }
    Status EndMultiLock();
    bool IsMultiLock() const { return m_multiLock; }
    Status SaveQZWerteKSt(std::uint32_t kst, TransKontext* = nullptr);
    Status DeleteQZWerteKSt(std::uint32_t kst, TransKontext* = nullptr);
    // Some cost centre has values of the row in the first months of the year, or opens them with some.
    bool HasWerteBis(std::int32_t monate, std::uint32_t zeile);
    // All values of a row.
    Status DeleteAllKoAWerte(std::uint32_t zeile, TransKontext* = nullptr);
    Status CopySimulation(const PlanKopie& kopie);
    Status DeleteSimulation(std::int32_t alternative);
    // See TKostKreis::KonvertiereProzentplandaten. Adds the amounts that months without base lose.
    Status ConvertPlanwertePerNummer(std::uint32_t zeile, std::uint32_t basis, Planumstellung art,
                                     std::vector<PtString>& verluste);
    // The vouchers behind the values of a cost centre and row; 0 stands for any.
    PtQuery<KostBeleg> GebuchteBelege(std::uint32_t kst, std::uint32_t zeile) const;
    // Those of all fiscal years.
    static PtQuery<KostBeleg> GebuchteBelege();
    bool HasBuchung(std::uint32_t kst, std::uint32_t zeile) const;
    // What the actual values of a cost centre came from, of a row or all (0): by row, origin, account and
    // month.
    std::vector<Kontowert> GetKontowerte(std::uint32_t kst, std::uint32_t zeile = 0) const;
    // The client's financial accounting, with this year as its own; null without one. It is read once, until
    // ClearCacheMap.
    TDataInterface* Fibu() const;
    // Actual values come from there.
    bool IsCompact() const { return m_kompakt && Fibu(); }
    // The row has plan values at any cost centre.
    bool IsPersEntry(std::uint32_t zeile);

    // --- lists of what stands behind the values. Months count from 0, the last one is left out

    // In compact mode: the postings of the financial accounting on the accounts of the rows, or on one
    // account. A list that goes up to the end of the year has the closing entries, too.
    void AppendBelege(const Belegfrage& frage, TKostBelegContainer& liste) const;
    // What an allocation row took from its source, or gave to a receiver. The list remembers how much it took
    // in each month.
    void AppendUmlagenWerte(const TKostStelle& stelle, const TKostUmlage& umlage, std::int32_t vonMonat,
                            std::int32_t bisMonat, TKostBelegContainer& liste);
    // The cost types of a cost centre with their share of the amount that the list distributes. The
    // allocation row itself becomes the sum line.
    void AppendSubUmlagenWerte(std::uint32_t kst, std::uint32_t umlage, std::int32_t vonMonat,
                               std::int32_t bisMonat, TKostBelegContainer& liste);

    // --- log of questions that take long, when "todebug.ini" wants it

    void BeginFunctionLog(const PtString& kennung);
    void EndFunctionLog();

    // For the engines of other years.
    values::Wertabfrage& Abfrage() { return *m_abfrage; }

private:
    void BeginneKompakt();
    Status Beantworte(TKostErgebnis*& out, std::uint32_t zeile, std::uint32_t kst, const Wertfrage& frage);
    std::int32_t Alternative(std::int32_t alternative) const;
    Wertfrage MitAlternative(Wertfrage frage) const;
    // The actual amounts of the months as they are stored.
    std::array<double, TKostElementWerte::Monate> Istbetraege(std::uint32_t kst, std::uint32_t zeile) const;
    Status ChangeQZWerteKSt(std::uint32_t kst, Status (TKostWerteKSt::*change)());
    std::optional<TKostElementWerte::Block> Kopie(const PlanKopie& kopie, const TKostWerteKSt& werte,
                                                  std::uint32_t zeile);

    TKostWJ& m_wj;
    TKostWerteKStContent m_werte;
    std::unique_ptr<values::Wertespeicher> m_speicher;
    std::unique_ptr<values::Wertabfrage> m_abfrage;
    std::unique_ptr<values::Kompaktwerte> m_kompakt; // null in other projects
    std::unique_ptr<values::Funktionslog> m_log;
    mutable Ref<TDataInterface> m_fibu;
    bool m_multiLock = false;
    std::map<std::uint32_t, Ref<TKostWerteKSt>> m_gesperrte;
};

} // namespace zerna
