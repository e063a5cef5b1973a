// The vouchers of a batch, and the one object through which a voucher is entered, checked, booked into its
// batch, posted into the values of its cost centre, changed and deleted.
//
//     TKostBuchBelege belege(*stapel);
//     KostEingabePuffer eingabe;
//     ...
//     belege.GetNew(beleg.Out());
//     if (beleg->UpdateEingabe(eingabe).Ok()) beleg->BucheUndAktualisiere();
#pragma once

#include "fwcore/kostbuchung.h"
#include "postings/buchungsstapel.h"
#include "postings/eingabepuffer.h"
#include "values/wertekst.h"

inline namespace zerna {

class Buchungslauf;
class TKontenbereiche;
class TKostBelegI;

class ZERNA_API TKostBuchBelege : public TBuchungsliste {
public:
    explicit TKostBuchBelege(TKostBuchungsstapel& stapel);
    ~TKostBuchBelege() override;

    TKostBuchungsstapel& GetBuchungsstapel() const { return *m_stapel; }
    // In posting order; once journalised by cost type, account and cost centre.
    Status Step(std::int32_t& position, TObject*& out) override;
    std::int32_t GetNum() override { return m_stapel->GetCountBelege(); }

    // A voucher with the next number. It joins the batch when it is booked. `fibuBeleg` is its key in the
    // sending program.
    Status GetNew(TKostBelegI*& out, bool datumWarnung = false, const PtString& fibuBeleg = {});
    // Adds those whose key begins with a posting number and "#".
    Status FindBelege(std::uint32_t buchung, std::vector<Ref<TKostBelegI>>& out);
    // Those of a cost type, a cost centre and a value type.
    Status GetBuchungsliste(std::uint32_t koa, std::uint32_t kst, std::int32_t wertart,
                            PtOnDemandSet<KostBeleg>& out) const;
    // All in the order of the list, without reading them.
    void LoadInOndemandSet(PtOnDemandSet<KostBeleg>& out) const;
    // Its place in the list, -1 where it is not there.
    std::int32_t GetBuchungsPos(const KostBeleg& beleg) const;
    // The only one of a cost centre, cost type and value type. Answers how many there are.
    std::int32_t GetTKostBelegI(std::uint32_t kst, std::uint32_t koa, std::int32_t wertart,
                                TKostBelegI*& out);

    // The batch's side of a voucher that comes, in memory: its list and its control sum.
    void AddBuchung(const KostBeleg& beleg);
    // The control sum of the vouchers in the stored list, where others have got lost.
    Status ErneuereKontrollSumme();
    // Takes out references to vouchers that are gone, also of a journalised batch, and tells the user if
    // there were any.
    Status Reo2017();
    // Moves the postings of a cost centre to another one, also those that are journalised: all of them, or
    // none where one has to stay.
    Status ReplaceKSt(std::uint32_t alte, std::uint32_t neue);
    // The same for several batches of a year.
    static Status ReplaceKSt(TKostWJ& wj, const std::vector<Ref<TKostBuchungsstapel>>& alle,
                             std::uint32_t alte, std::uint32_t neue);
    // Shows a voucher in the record.
    Status FilterEingabeBeleg(KostEingabePuffer& eingabe, TKostBelegI& beleg, std::int16_t schutz);

    // The accounts of the year, for who looks up one after the other.
    TKontenbereiche& Konten();

private:
    friend class TKostBelegI;
    friend class TKostBuchungsstapel;

    // Null unless it is the only one. Answers how many there are.
    std::int32_t FindEinen(const PtQuery<KostBeleg>& query, TKostBelegI*& out);
    std::int32_t Einziger(PtOnDemandSet<KostBeleg>& gefundene, TKostBelegI*& out);

    // The batch's side of a voucher that goes or changes, as in AddBuchung.
    void RemoveBuchung(const KostBeleg& beleg, double betrag);
    void RecalcKontrollSumme(const KostBeleg& beleg, double differenz);

    Ref<TKostBelegI> Beleg(KostBeleg& record, bool datumWarnung = true);

    Ref<TKostBuchungsstapel> m_stapel;
    std::unique_ptr<TKontenbereiche> m_konten;
};

// Which messages a check writes: none, those of the fields that are filled, or all.
enum class Melden { Nichts, Gesetzte, Alles };

class ZERNA_API TKostBelegI : public BelegImplementation {
public:
    // Booked into the batch, but not posted: the batch has to be posted later.
    static constexpr std::int32_t NurGebucht = 1000;
    // A closed month takes no posting into its values and gives none back, whoever asks.
    static constexpr std::int32_t MonatGeschlossen = -3;

    // With `datumWarnung` the check warns of a voucher date behind the posting month.
    TKostBelegI(TKostBuchBelege& belege, KostBeleg& record, bool datumWarnung);

    KostBeleg& GetRecord() const { return *m_record; }
    // Null without.
    KostBeleg* GetGegenbeleg() const { return m_gegen.Get(); }
    TKostBuchBelege& GetBelege() const { return *m_belege; }
    TKostBuchungsstapel& GetBuchungsstapel() const { return m_belege->GetBuchungsstapel(); }
    TKostWJ& GetWJ() const { return GetBuchungsstapel().GetWJ(); }

    // --- entry

    // Fills the record from the voucher, and with `pruefen` completes names and balance.
    Status GetEingabe(KostEingabePuffer& eingabe, bool pruefen);
    // 0 valid, 1 a field is wrong, -1 a cost type or cost centre is missing or can't be posted on, -10 the
    // number of a cost type or -20 that of a cost centre does not exist. Fills what follows from other
    // fields.
    Status ValidateEingabe(KostEingabePuffer& eingabe, Melden melden);
    // The amount in home currency from that in the voucher's currency.
    Status ValWaehrung(KostEingabePuffer& eingabe, Melden melden);
    // Writes a valid record into the voucher, in memory; else Failed, and the user is told why.
    Status UpdateEingabe(KostEingabePuffer& eingabe);
    // One line for messages: of the cost centre that gives (0), of the counter-posting (1), of the voucher
    // (2).
    static PtString GetBuchungsInfoText(const KostEingabePuffer& eingabe, std::int32_t welche);

    // --- booking. Each is one unit of work, or part of a run

    // Begins a change, without which a voucher that is in its batch can't be booked again. Nothing happens to
    // it until then, and nobody else can change it for as long as this object lives.
    Status Aendere();
    bool IsAendern() const { return m_sperren.has_value(); }
    // Into the batch only.
    Status Buche();
    Status Buche(Buchungslauf& lauf);
    // Into the values, with its counter voucher; a change is booked with it.
    Status Aktualisiere();
    Status Aktualisiere(Buchungslauf& lauf);
    // Out of the values.
    Status DeAktualisiere();
    Status DeAktualisiere(Buchungslauf& lauf);
    // Both. NurGebucht where the values can't be had; a change of what is in them fails then.
    Status BucheUndAktualisiere();
    Status BucheUndAktualisiere(Buchungslauf& lauf);
    // ... for who keeps nothing that isn't in the values: Locked then.
    Status BucheGanz();
    Status BucheGanz(Buchungslauf& lauf);
    Status Loesche();
    Status Loesche(Buchungslauf& lauf);

private:
    friend class TKostBuchBelege;

    // Of both vouchers of a pair. What was not stored goes with them. Refused, too, while somebody else in
    // this process is entering a change.
    struct Sperren {
        explicit Sperren(const TKostBelegI& paar);

        RecordLock beleg, gegenbeleg;
        Status result;
    };

    void GetGegenseite(KostEingabePuffer& eingabe) const;
    KostBeleg& Gegenbeleg();
    void SetGegenbeleg(const KostEingabePuffer& eingabe);

    template<class F> Status Allein(F step);
    // Both vouchers of a pair.
    template<class F> void Paar(F each) const;
    std::vector<Buchungswert> InWerten() const;
    Status BeginneBuchung(Buchungslauf& lauf);
    Status AendereWerte(Buchungslauf& lauf, const std::vector<Buchungswert>& werte, bool zurueck) const;
    Status InWerte(Buchungslauf& lauf);
    Status AusWerten(Buchungslauf& lauf);
    Status SpeicherePaar(Buchungslauf& lauf) const;
    Status InStapel(Buchungslauf& lauf);
    Status LegeAnteilFest(KostBeleg& beleg) const;
    Buchungswert Wert(const KostBeleg& beleg) const;
    void SetStapelOffen();
    void SetStapelAktuell(Buchungslauf& lauf) const;
    Status SetKostenStelle(Buchungslauf& lauf, std::uint32_t kst);

    Ref<TKostBuchBelege> m_belege;
    Ref<KostBeleg> m_record;
    Ref<KostBeleg> m_gegen;
    bool m_datumWarnung;
    std::optional<Sperren> m_sperren;
    bool m_stapelWarAktuell = false; // when the change began
};

} // namespace zerna
