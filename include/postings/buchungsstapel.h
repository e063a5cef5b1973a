// The posting batches of a fiscal year: how they are found, made, posted, journalised and deleted. A batch
// collects the vouchers of one month.
#pragma once

#include "fwcore/periode.h"
#include "fwcore/tcontent.h"
#include "ledgerstore/kostbuchungsstapel.h"
#include "objectdb/ptquery.h"
#include "project/export.h"

#include <functional>
#include <map>
#include <span>
#include <vector>

inline namespace zerna {

class Buchungslauf;
class TKostBelegI;
struct sProtoVerteilEntry;
class TKostWJ;

class ZERNA_API TKostBuchungsstapel : public TObjectContainer {
public:
    // How it came about, as its record holds it.
    enum Art : std::int16_t {
        Erfasst = 0,
        Umgekehrt = 1, // its amounts count in the control sum with the opposite sign
        Umlagen = 2,   // manual allocation lines
        Verteilung = 3,
        Konsolidierung = 4,
        Uebergabe = 5, // of a program that may replace it as a whole, so it is never journalised here
        Abschreibung = 6,
        Schalter7 = 7,
    };
    // What a new one is to be.
    struct Vorgabe {
        PtString name;
        TPeriode periode; // of a recurring batch none
        std::int16_t art = Erfasst;
        std::int32_t herkunft = 0; // 0 none
        VxGUID guid = {};          // by which the program that posts finds it again
        bool dauerstapel = false;  // its vouchers are templates
    };

    // The fiscal year outlives its batches.
    TKostBuchungsstapel(KostBuchungsStapel& record, TKostWJ& wj);

    // Tells the user when somebody else is editing the batch.
    Status LockObject() override;
    Status UnLockObject() override { return UnLockOnce(m_record.Get()); }

    KostBuchungsStapel& GetRecord() const { return *m_record; }
    TKostWJ& GetWJ() const { return m_wj; }
    const TPeriode& GetPeriode() const { return m_periode; }
    bool IsDauerstapel() const;
    // All its vouchers are in the values.
    bool IsAktuell() const;
    // Closed for good, so its vouchers stay as they are.
    bool IsJournalisiert() const;
    // Its vouchers were made from a recurring batch.
    bool IsAusDauerstapel() const;
    // A distribution of its month rests on this posting, or on one of them: who changes it takes that back
    // first, see OpenJournalisierteBuchStapel.
    bool IsVerteilt(const KostBeleg& beleg) const;
    bool IsVerteilt() const;

    // Posts what is not in the values yet. A voucher that can't be posted ends the run; those before it stay
    // posted, and the next run goes on with it.
    Status AktualisiereStapel();
    // Closes the batch for good and lists its vouchers by cost type, account and cost centre. Batches of
    // other programs stay open. Failed where vouchers are not posted, 100 where some are missing.
    Status Journalisiere();
    // All vouchers with their values; the batch stays.
    Status DeleteStapel();
    // Those of a cost centre (0) or a cost type (1), all or only some of them.
    using Belegwahl = std::function<bool(const KostBeleg& beleg)>;
    Status DeleteBuchungenPerNumber(std::uint32_t nummer, std::int32_t modus, const Belegwahl& welche = {});

    std::int32_t GetCountBelege() const { return m_record->m_setKostBelege.Count(); }
    std::int32_t GetCountBelege(std::uint32_t nummer, std::int32_t modus) const;
    // The only one with this key of the sending program.
    Status GetBelegWithID(TKostBelegI*& out, const PtString& id);
    // Another program's batch got vouchers that are not its own.
    bool IsChanged() const;
    bool IsGUID(const VxGUID& guid) const { return m_record->m_GUID == guid; }

private:
    friend class TKostBuchungsstapelWJ;

    Status NimmAusWerten(Buchungslauf& lauf);
    Status NimmAusWerten(Buchungslauf& lauf, const KostBeleg& beleg);
    Status SchreibeJournal(PtOnDemandSet<KostBeleg>& belege);
    Status Oeffne(const PtString& name);
    static PtQuery<KostBeleg> MitNummer(std::uint32_t nummer, std::int32_t modus);
    Status DeleteBelege(PtQuery<KostBeleg> welche, const Belegwahl& wahl = {});

    Ref<KostBuchungsStapel> m_record;
    TKostWJ& m_wj;
    TPeriode m_periode;
};

// A list that is walked by place: the last element is as near as the first, and each end answers Failed.
class ZERNA_API TBuchungsliste : public TContent {
public:
    Status GetPrev(TObject*& out) override;
    Status GetLast(TObject*& out) override;
    Status GetAt(TObject*& out, std::int32_t position) override { return Step(position, out); }
};

class ZERNA_API TKostBuchungsstapelWJ : public TBuchungsliste {
public:
    enum StapelStatus : std::int32_t {
        Keine = 0,
        Buchbare = 1,   // entered, and behind the posting lock
        Umgekehrte = 2, // the same with reversed control sum
        Umlagen = 3,    // the same with manual allocation lines
        Dauer = 4,      // recurring ones
        ZuJournalisieren = 5,
        Journal = 6, // with what the system made itself
        MitHerkunft = 7,
        Alle = 8,
        Erzeugte = 9, // by runs and other programs
        MitBelegen = 10,
    };
    enum Sortierung : std::int32_t {
        NachName = 1,
        NachStatus = 2,
        NachDatum = 3,
        NachAenderung = 4,  // recurring ones only
        NachUebernahme = 5, // recurring ones only
    };
    // The answer for a name that another open batch has.
    static constexpr std::int32_t NameVergeben = -214;
    // That of a distribution that was made, but left out postings without a cost centre.
    static constexpr std::int32_t NichtAllesVerteilt = -21;

    // Those of a posting month, or all with the empty date. The fiscal year outlives its list.
    explicit TKostBuchungsstapelWJ(TKostWJ& wj, std::int32_t status = Buchbare,
                                   const PtDate& datum = PtDate(0));

    TKostWJ& GetWJ() const { return m_wj; }
    // An empty date keeps the month; `bis` takes those before it, too, until the list is sorted.
    void SetStatus(std::int32_t status, const PtDate& datum, bool bis);
    void SortiereStapel(std::int32_t sortierung, bool absteigend);
    void Refresh();

    Status Step(std::int32_t& position, TObject*& out) override;
    std::int32_t GetNum() override { return m_stapel.Count(); }

    // A batch of any kind, which the list shows until it is read again. Tells the user why not: its month
    // must be open for postings, and its name free, unless it is a distribution: these all have the same.
    Status LegeStapelAn(TKostBuchungsstapel*& out, const TKostBuchungsstapel::Vorgabe& vorgabe);
    // One of those that the list shows, which must be such as people enter.
    Status AddBuchungsstapel(TKostBuchungsstapel*& out, const PtString& name, const TPeriode& periode,
                             std::int32_t herkunft, bool art7 = false);
    // With a number behind it where another batch that people work on has it.
    PtString FreierName(const PtString& name) const;
    Status RenameBuchungsstapel(const PtString& name, TKostBuchungsstapel& stapel);
    // With its vouchers and their values.
    Status DeleteBuchungsstapel(TKostBuchungsstapel& stapel);
    // Several of the year, or none where one has to stay. Their values are read and stored once for all.
    Status DeleteBuchungsstapel(std::span<const Ref<TKostBuchungsstapel>> alle);
    // By place in the list; Failed where there is none.
    Status DeleteBuchungsstapel(std::int32_t position);
    // Posts what is not in the values yet.
    Status AktualisiereBuchungsstapel(std::int32_t position);
    // Those of a posting month, an origin and a kind whose name begins like this. Answers how many are gone,
    // the failure (below 0) where one can't be deleted.
    std::int32_t DeleteStapelPerDate(const PtDate& datum, std::int32_t herkunft, std::int16_t art,
                                     const PtString& name);

    // Makes the postings of a month from a recurring batch, at the rates that foreign amounts were entered
    // with. The month must not have them yet. Answers how many are left out because they can't be posted
    // then, after it has named them; what only somebody else keeps from the values waits in the new batch.
    Status DoDauerbuchungsstapel(const TPeriode& periode, TKostBuchungsstapel*& out,
                                 TKostBuchungsstapel& dauerstapel);
    // By place in the list.
    Status DoDauerbuchungsstapel(const TPeriode& periode, TKostBuchungsstapel*& out, std::int32_t position);
    // The month has some of them, journalised or not.
    bool HasDauerbuchungen(const TPeriode& periode, const TKostBuchungsstapel& dauerstapel) const;
    // Gives another fiscal year the recurring batches of the list in place of its own. Failed for other
    // lists.
    Status CopyDauerbuchungsstapel(TKostWJ& ziel);

    // Opens what was journalised in a month, so that it can be changed and distributed again. An empty batch
    // keeps the place of each in the journal. A distribution that was not journalised goes with its values.
    // What was opened before a failure stays open.
    Status OpenJournalisierteBuchStapel(const PtDate& datum);
    // A distribution of the month is in the values.
    bool HasVerteilung(const PtDate& monat) const;
    // Distributes the amounts of a month that the financial accounting and the payroll posted without a cost
    // centre, in place of an earlier distribution, and journalises their batches. Those with other postings
    // without one, or with some that nobody receives, stay open and are named; the answer is then
    // NichtAllesVerteilt. Answers how many postings have no key, which the user is told, -20 where the month
    // can't be distributed. `verteilung` is null where there was nothing.
    Status MakeVerteilung(std::vector<sProtoVerteilEntry>& protokoll, const PtDate& datum,
                          TKostBuchungsstapel*& verteilung,
                          std::vector<Ref<TKostBuchungsstapel>>& journalisierte);

    // The first one in the list: a transfer has a batch for each month.
    Status FindStapelWithGUID(TKostBuchungsstapel*& out, const VxGUID& guid) const;
    // In the whole year, whatever the list shows. Failed where there is none, or more than one.
    Status FindStapelWithName(TKostBuchungsstapel*& out, const PtString& name);
    // Its position in the batch is found by looking through it.
    Status FindStapelWithBeleg(TKostBuchungsstapel*& out, PtObjectId beleg, std::int32_t* position = nullptr);
    // Adds those that hold postings of a cost centre. Failed without any.
    Status FindeBuchungenMitKSt(std::uint32_t kst, std::vector<Ref<TKostBuchungsstapel>>& out) const;
    // Moves all postings of a cost centre to another one, or none where one has to stay.
    Status ReplaceKSt(std::uint32_t alte, std::uint32_t neue);

    // The amounts by cost type that were posted without cost centre up to a month of the year, less what was
    // distributed of them. They are in no figure.
    Status GetUnverteilte(const PtDate& bis, std::map<std::uint32_t, double>& betraege) const;
    // Vouchers in the batches of the list.
    std::int32_t CountBelege() const;
    // Vouchers of the year that were entered or handed over.
    std::int32_t GetAnzahlBuchungen() const;
    std::int32_t GetNumOfJournalisiert() const;
    // Among those of the list.
    std::int32_t GetNumOfNichtAktualisiert() const;

private:
    Status ReadDauerstapel();
    PtQuery<KostBuchungsStapel> DesJahres() const;
    Status Find(const PtQuery<KostBuchungsStapel>& query, PtOnDemandSet<KostBuchungsStapel>& out) const;
    Status FindEinen(const PtQuery<KostBuchungsStapel>& query, TKostBuchungsstapel*& out) const;
    Status FindName(const PtString& name, std::initializer_list<std::int32_t> status,
                    PtOnDemandSet<KostBuchungsStapel>& out) const;
    Status PruefeName(const PtString& name, std::initializer_list<std::int32_t> status) const;
    Status PruefeName(const PtString& name, bool dauerstapel) const;
    Status Oeffne(TKostBuchungsstapel& stapel);
    Status PruefeLoeschbar(const TKostBuchungsstapel& stapel) const;
    Status DeleteLeere(const PtString& name);
    Status FindVerteilungen(const PtDate& monat, PtOnDemandSet<KostBuchungsStapel>& out) const;
    Status DeleteVerteilungen(const PtDate& monat);
    Ref<TKostBuchungsstapel> Stapel(KostBuchungsStapel& record) const;

    TKostWJ& m_wj;
    std::int32_t m_status;
    PtDate m_datum;
    bool m_bis = false;
    std::int32_t m_sortierung = NachDatum;
    Order m_richtung = Order::Ascending;
    PtOnDemandSet<KostBuchungsStapel> m_stapel;
};

} // namespace zerna
