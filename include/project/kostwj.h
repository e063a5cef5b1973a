// A fiscal year of a client's unit: which months it has and which of them are open, its values, and the small
// settings that belong to one year. What changes the stored year does so at once.
#pragma once

#include "fwcore/tcontent.h"
#include "ledgerstore/kostkreis.h"
#include "project/export.h"
#include "utilbox/path.h"

#include <array>
#include <vector>

inline namespace zerna {

class TKontenbereiche;
class TKostBuchungsstapel;
class TKostKreis;
class TKostRisikoContainer;
class TKostRisikoSchadensSkala;
class TKostStelle;
class TKostWerteContent;
class TKostZeile;
class TPeriode;
class VxGUID;
struct Leitkopie;

// What a fiscal year keeps for the liquidity preview, its first month first.
struct Liquiditaetswerte {
    using Monate = std::array<double, 12>;

    Monate kreditlimit{};
    Monate kontokorrent{}; // the balance that each month begins with

    bool operator==(const Liquiditaetswerte&) const = default;
};

class ZERNA_API TKostWJ : public TObjectContainer {
public:
    // `nummer` counts from 1 in the unit's list, which makes the years. The unit outlives its years.
    TKostWJ(TKostKreis* kreis, KostWj* record, std::int32_t nummer);
    ~TKostWJ() override;

    Status LockObject() override { return LockOnce(m_record.Get()); }
    Status UnLockObject() override { return UnLockOnce(m_record.Get()); }

    KostWj* GetRecord() const { return m_record.Get(); }
    TKostKreis* GetKreis() const { return m_kreis; }
    std::int32_t GetNummer() const { return m_nummer; }
    // The partition that all data of the year lie in.
    std::uint32_t TopfId() const { return static_cast<std::uint32_t>(m_record->m_odTopf.Id().id); }

    // Lent, made when first asked for.
    TKostWerteContent* GetWerteContent();
    // Forgets what was computed from the values.
    void ClearCacheMap();

    // Lent: the year of the project's other unit in which this one begins. Null without.
    TKostWJ* GetOtherWJ() const;
    // Lent: the year of "KOST 1" in which this one begins, which keeps what both units share. Null without.
    const TKostWJ* GetGemeinsamesWJ() const;

    // --- its months

    // Of these and of any date that is asked for only year and month count.
    const PtDate& GetBeginn() const { return m_record->m_dateBeginn; }
    const PtDate& GetEnde() const { return m_record->m_dateEnde; }
    std::int32_t GetAnzahlPerioden() const;
    // A year has one to twelve calendar months.
    static bool SindGrenzen(const PtDate& beginn, const PtDate& ende);
    // Failed, and the user is told, for what can't be one.
    static Status PruefeGrenzen(const PtDate& beginn, const PtDate& ende);
    // A closing period lies in the year that ends in its calendar year.
    bool IsInWJ(const PtDate& datum) const;

    // The plan may be changed in a month of the year that is not closed. With `melden` the user is told
    // why not.
    bool IsErlaubtePlanungsPeriode(const TPeriode& periode, bool melden) const;
    // The same for postings, which a closed year never takes.
    bool IsErlaubteBuchungsPeriode(const TPeriode& periode, bool melden) const;
    // A closed year has plan values only.
    bool IsGeschlossen() const { return Has(Geschlossen); }
    // 0 open, 1 some months closed, 2 all months closed, 3 the year itself.
    std::int32_t ClosedState() const;
    // Outside of the year it has a number below 1, or a higher one than its last month.
    TPeriode PeriodeOf(const PtDate& datum) const;
    // The month, from 0, that has the values of a date: behind the year, as in closing periods, the last one.
    // Below 0 before it.
    std::int32_t MonatOf(const PtDate& datum) const;
    // How many of its months lie before or in that of a date; 0 for an empty one.
    std::int32_t MonateBis(const PtDate& datum) const;
    // Those that keep their postings and their plan.
    std::int32_t GeschlosseneMonate() const { return MonateBis(GeschlossenBis()); }
    // Looks for no postings: whoever closes a year asks IsBebucht first.
    Status OpenPlanWJ(bool schliessen);
    // Takes all plan values from a month on away, 0 the first of the year, also those of alternatives.
    Status ResetPlanwerte(std::int32_t abMonat);
    // Takes the year out of its unit, with all that is stored for it.
    Status DeleteDBObj();
    // Gives cost centres the quantities that their lead cost centres have in a month. One that has a quantity
    // keeps it unless `ersetzen`. A unit of the project may say which cost centres those are, -1 is the
    // year's. Locked where somebody else had values of some, which are left out; the others are written.
    Status CopyLeitKSt(const PtDate& datum, bool ersetzen, std::vector<Leitkopie>& protokoll,
                       std::int32_t kreisNr = -1);

    // --- carry-forward into the next year

    bool IsVortragUpToDate() const { return Has(VortragAktuell); }
    // In memory, for postings, which store the year themselves. Without an open year behind it nothing
    // changes.
    void SetVortragUpToDateForIst(bool aktuell);
    // Only takes the mark away: a year that doesn't have it stays without.
    Status SetAndStoreVortragUpToDate(bool aktuell);
    // It opens with what a year before it closed with, also where that one was deleted since.
    bool HatVorjahreswerte() const { return m_nummer > 1 || Has(VorjahrGeloescht); }
    Status MerkeVorjahr();
    // The cost centre has brought values along from the year before.
    bool IsVortragPerKSt(std::uint32_t kst);

    // --- account assignment

    // The year has account ranges of its own; else those of the unit count.
    bool HasKontoZuordnung() const { return Has(EigeneKonten); }
    // A year that gives its own up loses them.
    Status SetKontoZuordnung(bool eigene);
    // Gives a year with ranges of its own those of a source in their place; without source the unit gets the
    // year's.
    Status CopyKtoZuordnung(TKontenbereiche* quelle);
    // Surcharges of cost centres belong to the unit.
    bool HasKStZuschlaege() const { return false; }

    // --- shares of the months, first month of the year first

    // Of a planning key by its code, 0 the default key. 0 where there is none.
    void GetVerteilungsSchluessel(double& anteil, std::int32_t monat, std::int32_t code) const;
    // Null stands for no shares.
    Status SetVerteilungsSchluessel(const double* anteile, std::int32_t code);
    // Seasonal curves with their rest. NotFound when there is none.
    Status LoadSaisonkurveWJ(double* werte, double& rest, std::int32_t id) const;
    Status SaveSaisonkurveWJ(const double* werte, double rest, std::int32_t id);

    // --- liquidity; Liquiditaetsreihe has it over the ends of years

    Liquiditaetswerte GetLiquiditaet() const;
    // Stored at once.
    Status SetLiquiditaet(const Liquiditaetswerte& werte);

    // --- the comment report: what users write about the plan or an alternative, as a file of any kind. The
    // year of "KOST 1" in which this one begins keeps it for both units; without that all of it fails

    // For the alternative that is worked with. An empty file is no report.
    Status ReadKommentarBericht(const Path& datei);
    // Without report the file is empty. Failed for an alternative that the user may not see.
    Status WriteKommentarBericht(const Path& datei) const;
    // -1 stands for the alternative that is worked with.
    bool HasKommentarBericht(std::int32_t simulation) const;
    // The plan's for the alternative that is worked with. Failed where the plan has none.
    Status CopyKommentarBericht();
    Status DeleteKommentarBericht(std::int32_t simulation);

    // --- risks, those of both units

    // A new list each time; none where "KOST 1" lacks the year.
    void GetRisikoContainer(TKostRisikoContainer*& out) const;
    // Failed while the year has no damage scale.
    Status GetRisikoSchadensSkala(TKostRisikoSchadensSkala*& out) const;
    // A year has one: where it is there already, that is handed out.
    Status CreateRisikoSchadensSkala(TKostRisikoSchadensSkala*& out);

    // Takes all data of the year. Its months stay, and what "KOST 1" keeps for both units.
    Status Leere();

    // --- postings

    // Vouchers are there: in the whole year, or from one month to another, 0 the first and 12 the first
    // closing period. Recurring batches don't count.
    bool IsBebucht(std::int32_t von = -1, std::int32_t bis = -1) const;
    // The batch of a transfer in the month of a date, which is made where there is none.
    Status GetBuchungsStapel(const VxGUID& guid, const PtDate& datum, const PtString& name,
                             std::int32_t herkunft, TKostBuchungsstapel*& out);
    // Entered batches that are not posted yet, from one period to another, 1 the first month.
    std::int32_t CountBuchungsstapel(std::int32_t von, std::int32_t bis);
    // Of the month of a date, see TKostBuchungsstapelWJ.
    Status OpenJournalisierteBuchStapel(const PtDate& datum);
    // A posted voucher of the cost centre or row is there.
    bool HasBuchung(const TKostStelle& stelle);
    bool HasBuchung(const TKostZeile& zeile);
    // Of many vouchers at once: whoever begins it clears what was computed.
    bool IsBatchMode() const { return m_batchMode; }
    Status SetBatchMode(bool an);
    // How many cost centres have values in this year, and how many vouchers there are. The state is that of
    // the unit's year at a position.
    Status GetStatistik(std::int32_t position, std::int32_t& werte, std::int32_t& zustand,
                        std::int32_t& belege);

private:
    friend class TKostKreis; // which numbers its years

    // Bits of the year's flags.
    static constexpr std::uint32_t VortragAktuell = 0x2, Geschlossen = 0x4, EigeneKonten = 0x8,
                                   VorjahrGeloescht = 0x10;

    bool Has(std::uint32_t flag) const { return m_record->m_ulFlags & flag; }
    void Set(std::uint32_t flag, bool an) {
        m_record->m_ulFlags = an ? m_record->m_ulFlags | flag : m_record->m_ulFlags & ~flag;
    }
    Ref<KostWj> Kommentarsatz() const;
    PtDate GeschlossenBis() const;
    const char* Hindernis(const PtDate& datum) const;

    TKostKreis* m_kreis;
    Ref<KostWj> m_record;
    std::int32_t m_nummer;
    Ref<TKostWerteContent> m_werte;
    bool m_batchMode = false;
};

} // namespace zerna
