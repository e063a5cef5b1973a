// The unit "KOST 1" or "KOST 2" of a client, with its fiscal years. Ask it what may concern more than one
// year: the calendar, vouchers, carry-forwards.
#pragma once

#include "project/basiskostkreis.h"

#include <functional>
#include <optional>

inline namespace zerna {

class TKontenbereiche;
class Path;
class TKostBelegContainer;
class TKostBelegInfo;
class TKostPlanschluessel;
class TKostProjectImp;
class TKostUmlage;
class TKostWerteKSt;
class TKostWJ;
struct Belegfrage;
struct KostBeleg;
struct Nennung;
struct PlanKopie;

enum class Planumstellung : std::int32_t {
    InProzent,  // of the base row
    InBetraege, // again
    Leeren,     // instead of either
};

class ZERNA_API TKostKreis : public TBasisKostKreis {
public:
    // The project owns its units.
    TKostKreis(TKostProjectImp* project, KostKreis* record);
    ~TKostKreis() override;

    Status Deinit() override;

    TKostProjectImp* GetProject() const { return m_project; }
    PtBase* GetMandantBase() const override;

    PtBase* GetStammBase(std::uint32_t stammdaten) const override;
    std::uint32_t GetStammTopfId(std::uint32_t stammdaten) const override;
    std::int32_t GetKostKreisNr() override;
    bool IsKommune() const override;
    // Both units of the client are, or none.
    Status SetKommune(bool an) override;
    bool HasDetailplanung(const TKostZeile& zeile) override;
    bool IsLiquidVorschau() override;
    Status Get_SKR51Kfz(TKostSKR51Kfz*& out) override;
    // In a compact project always.
    bool IsUpdateInPlace() override;

    bool HasBuchung(const TKostStelle& stelle) override;
    bool HasBuchung(const TKostZeile& zeile) override;

    // Names for reports; empty where there is no such row or cost centre.
    PtString GetZeilenBezeichnung(std::uint32_t nummer, bool kurz, std::int32_t sprache);
    PtString GetStellenBezeichnung(std::uint32_t nummer, bool kurz, std::int32_t sprache);
    // How many columns of values a report of this type may have.
    static std::int32_t GetMaxColsAW(std::uint32_t berichtsart);

    // Which cost type an account belongs to in the fiscal year with this date. Lent: the next call may
    // choose another year.
    TKontenbereiche* GetKontenbereiche(const PtDate& datum);

    // --- fiscal years, oldest first

    // Copy the list if you make or delete years while you walk.
    const std::vector<Ref<TKostWJ>>& AlleWJ();
    // By position. These accessors answer Failed where there is no such year.
    Status GetKostWJ(std::int32_t position, TKostWJ*& out);
    Status GetKostWJAt(const PtDate& datum, TKostWJ*& out);
    // That of the project's posting month, else the project's first.
    Status GetKostWJAktuell(TKostWJ*& out);
    // The latest one that is open for postings.
    Status GetJuengstesBuchenWJ(TKostWJ*& out);
    Status GetFirstWJ(TKostWJ*& out) { return GetKostWJ(0, out); }
    Status GetNextWJ(const TKostWJ* wj, TKostWJ*& out);
    Status GetPrevWJ(const TKostWJ* wj, TKostWJ*& out);
    // By the year's number, which is its position + 1.
    Status GetWJviaID(std::int32_t nummer, TKostWJ*& out) { return GetKostWJ(nummer - 1, out); }
    Status GetviaDB(const KostWj* record, TKostWJ*& out);
    Status CreateWJID(const PtDate& datum, std::int32_t& nummer);
    // Begin, end and ClosedState, by position or date; with `naechstes` those of the year behind.
    Status GetWJ(std::int32_t position, PtDate& beginn, PtDate& ende, std::int32_t& zustand);
    Status GetWJAt(const PtDate& datum, PtDate& beginn, PtDate& ende, std::int32_t& zustand, bool naechstes);
    // A year of up to twelve months behind all others, or before them with `vorn`. An open one behind them
    // takes the posting month along.
    Status CreateWJ(const PtDate& beginn, const PtDate& ende, bool geschlossen, bool vorn);
    // Closes a year that has no postings, or opens it for them. The posting month goes along.
    Status OpenPlanWJ(std::int32_t position, bool schliessen);
    // After a change of years: the posting month never stays outside of them. Without any there is none, and
    // no month is closed.
    Status HalteBuchungsmonat();

    // Computes the plan of the year at a position from the one before it, as the unit and the rows say, all
    // or nothing, and brings the carry-forwards up to date: what they need may fail by itself. It writes the
    // last months only, 0 stands for all, and never closed ones. `anteile` are twelve shares for the default
    // planning key. `alternative` is the plan (0), an alternative or all of them (-1); each gets its own
    // values, or those of `vorlage`. Actual values count up to `prognose`, or the forecast date (empty).
    Status BerechnePlanzahlen(std::int32_t position, std::int32_t letzteMonate = 0,
                              const double* anteile = nullptr, std::int32_t alternative = -1,
                              std::int32_t vorlage = -1, const PtDate& prognose = PtDate(0));

    // Gives the year at a position the recurring postings of the one before it, in place of its own.
    Status CopyDauerbuchungsstapel(std::int32_t position);
    // ... beside what people entered there. Only until it posts any itself, and not for the first year.
    Status UebernimmDauerbuchungen(std::int32_t position);

    // The posting month, and the last month that is closed, which must lie before it.
    Status SetBuMonate(const PtDate& buchungsmonat, const PtDate& geschlossenBis);
    // The last day before the forecast, and its mode.
    std::int32_t GetPrognoseDatum(PtDate& out) override;
    Status SetPrognoseDatum(std::int32_t modus, PtDate datum) override;
    // What reports begin with.
    Status GetAuswertungsdatum(PtDate& out);
    // The last month that has actual amounts. Quantities are often entered ahead, so they count where there
    // is nothing else. Failed without any.
    Status GetLetztenIstmonat(PtDate& out);

    // The unit has one cost centre, number 1, and no postings. The log tells what is against it.
    bool IsCompactAllowed();
    bool LiegenGesperrteDatenVor(std::uint32_t zeile) override;
    bool CheckForKontozuordnungFeinsteuerung(bool leise) override;
    Status SetBereicheChanged() override;
    // The next row that a cost centre has values of; in a compact project the next one that there is.
    Status GetNextKoA(const TKostWerteKSt* werte, std::uint32_t nach, std::uint32_t& zeile);

    // --- what is kept in memory

    // Forgets what was computed and takes over what other workstations wrote. Answers the number of the first
    // year whose carry-forward is not up to date, 0 for none.
    std::int32_t ClearCacheMap();
    // Only where the project wants it. Else it just answers, and the last year doesn't count.
    std::int32_t EmptyCacheIfNeeded();

    // --- planning keys, lent: the default key first, and up to nine others

    // Reads them anew, without what was set here and not saved.
    void InitPlanschluesselList();
    std::int32_t GetPlanschluesselCount();
    // Null where there is none.
    TKostPlanschluessel* GetPlanschluessel(std::int32_t position);
    // The default key for a code that none has.
    TKostPlanschluessel* GetPlanschluesselPerDBIndex(std::int32_t code);
    // The key that a cost type chose; for other rows and without row the default key.
    TKostPlanschluessel* GetPlanschluessel(const TKostZeile* zeile);
    // Null when no number is free, or when it could not be saved.
    TKostPlanschluessel* AddPlanschluessel(bool speichern);
    // With its shares in all years. The default key stays.
    Status RemovePlanschluessel(std::int32_t position);
    Status SavePlanschluessel();
    // The rows that the stored ones follow.
    std::vector<Nennung> GetNennungen() const;
    Status KonvertierePlanschluessel(const PtOnDemandSet<Kostenart>& arten, bool ausDatei = false) override;

    // --- plan alternatives, for the project: each inside its unit of work

    std::int32_t GetSimulation() override;
    std::int32_t GetSimulation(PtString& name) override;
    void SetSimulation(std::int32_t id) override;
    bool IsSimulationAutonom(std::int32_t id, PtDate& von, PtDate& bis) const;
    // Everybody sees the plan, alternatives need a right.
    bool IsSimulationSichtbar(std::int32_t id) const;
    // The same; the log tells where not.
    Status PruefeSimulation(std::int32_t id) const;
    // In one year, or in all (-1).
    Status CopySimulation(const PlanKopie& kopie, bool abPrognose, std::int32_t jahr = -1);
    Status DeleteSimulation(std::int32_t id, std::int32_t jahr = -1);
    // With the comment reports.
    Status DeletePlankommentare(std::int32_t id, std::int32_t jahr);

    // For a row that begins or ends to be planned in percent of another one: what is planned in all years
    // becomes the other kind of value, all of it or nothing. The figures stay the same. Only a month in which
    // the base row has no plan loses its amount, which the log names; a closed one must not lose any.
    Status KonvertiereProzentplandaten(std::uint32_t zeile, std::uint32_t basis, Planumstellung art);

    // --- comments on plan values, of all cost centres. Without year (null) in all years

    // There are some on an alternative, -1 the one that is worked with, or with `mitPlan` on the plan.
    bool AreCommentsAvailable(TKostWJ* wj, bool mitPlan, std::int32_t simulation);
    // From one alternative to another; with `mitPlan` those on the plan, too, where the first has none. From
    // -1 to -1 all of them go into the year behind. What is there stays, unless they are to replace it.
    Status CopyComments(TKostWJ* wj, std::int32_t von, std::int32_t nach, bool mitPlan, bool ersetzen);

    // --- vouchers behind figures, added to a list. Failed where the end lies in no fiscal year

    // Numbers for a question from ranges like "100-102;200", by number; the empty text stands for all. Areas
    // are left out. `abgerechnet` chooses by the month of settlement: 0 all, 1 not settled up to the month, 2
    // up to it, 3 in it.
    std::vector<std::uint32_t> Belegstellen(const PtString& bereiche, std::int32_t abgerechnet = 0,
                                            const PtDate& monat = PtDate(0));
    // Only rows that people post on: cost types and manual allocation rows.
    std::vector<std::uint32_t> Belegzeilen(const PtString& bereiche);
    // Those behind a row, 0 for all: a key figure has the rows of its formula. Where vouchers can't follow it
    // the answer is that of KostenartenlisteFuerBelege.
    Status GetBelegzeilen(std::uint32_t nummer, std::vector<std::uint32_t>& zeilen);

    Status GetBelege(const Belegfrage& frage, PtOnDemandSet<KostBeleg>& belege);
    // The question itself, in the same order, for who reads more vouchers than he keeps: of the fiscal year
    // in which it ends.
    Status GetBelegabfrage(const Belegfrage& frage, PtQuery<KostBeleg>& abfrage);
    // By cost centre and cost type. In compact mode the postings of the financial accounting.
    Status GetBelege(const Belegfrage& frage, TKostBelegContainer& liste);
    // Those of a report's cell, in place of the numbers that the question names: an area stands for its cost
    // centres, a row for those of GetBelegzeilen. An allocation row answers GetUmlagenWerte.
    Status GetAllBelege(std::uint32_t kst, std::uint32_t zeile, Belegfrage frage, TKostBelegContainer& liste);
    // What an allocation row took and gave in each month. `abgerechnet` see Belegstellen.
    Status GetUmlagenWerte(const TKostUmlage& umlage, const PtDate& von, const PtDate& bis,
                           TKostBelegContainer& liste, std::int32_t abgerechnet = 0);
    // Spreads the amount that the list distributes over the cost types of a cost centre. -2 where the parts
    // don't make up the whole: the sum line then stays as it is.
    Status FillListSubUmlagen(std::uint32_t kst, std::uint32_t umlage, const PtDate& von, const PtDate& bis,
                              TKostBelegContainer& liste);

    // --- where a voucher of a list leads to. Failed where there is nothing

    // Behind a voucher of the consolidation stand those of the subsidiary, for who may see that client.
    Status FillListSubBelege(TKostBelegInfo& beleg, TKostBelegContainer& liste, bool sortieren);
    // Adds them for all of the list, each once.
    Status ExtendListBelege(const TKostBelegContainer& liste, TKostBelegContainer& ziel);
    // Notes with each voucher where another program posted it in the other unit.
    Status LoadBelegNeighbourKSt(TKostBelegContainer& liste);
    // Opens the posting in the host, as long as it can be changed.
    Status GetBelegBuchungLink(PtString& link, const TKostBelegInfo& beleg);
    // Writes the scanned original, also of a subsidiary. With an empty path it only answers whether there is
    // one.
    Status GetBelegDokument(const TKostBelegInfo& beleg, const Path& ziel);

    // --- emptying, for the project: inside its unit of work

    // There are rows, cost centres or values that belong to the unit.
    bool HasDaten();
    // As a new unit begins.
    static Ref<KostKreis> NeuerSatz(PtBase& base, std::int32_t nr);
    // Makes it as a new one, which shares no model. Its years and currency stay, and with `fuerAnderen` the
    // months that "KOST 1" keeps for both units.
    Status Leere(bool fuerAnderen);

    // --- carry-forwards: how each year begins

    // Brings them up to date from the first year on that needs it, or from `vonJahr`. `alle` also takes them
    // away from cost centres that carry nothing forward. Failed while a key figure leads back to itself.
    Status UpdateVortrag2(std::int32_t vonJahr, bool alle, bool erzwingen);
    // Lets all cost centres carry their values forward.
    Status SetAllKTrVortrag();
    // The next update begins with the first year. It does so by itself where something else holds than when
    // they were made, such as a formula.
    Status SetVortraegeVeraltet();

    // --- deleting, see TBasisKostKreis

    Status DelKlaWerteForAllWJ(TKostZeile* zeile) override;
    Status DelKstWerteForAllWJ(TKostStelle* stelle, TransKontext* = nullptr) override;
    Status DelDetailPlanungenPerKSt(TKostStelle* stelle, TransKontext* = nullptr) override;
    Status DeleteDBObj(std::int32_t = 0) override;
    // All that are settled, and all plain ones without postings or values. Those that can't go stay, and are
    // named. With a unit of work around it, the caller tells what is gone.
    Status DeleteAllAbgerKSt();
    Status DeleteAllKStOhneBuchungen();

private:
    void InitWJs();
    Status LoescheStellen(const std::function<bool(const TKostStelle&)>& welche, const char* wer);
    Status NeuesWJ(const PtDate& beginn, const PtDate& ende, bool geschlossen, bool vorn);

    // As others left them, with what was set here since.
    std::vector<Ref<TKostPlanschluessel>>& Planschluessel();
    std::vector<Ref<TKostPlanschluessel>> GespeichertePlanschluessel() const;
    void GleichePlanschluesselAb();
    Status SavePlanschluesselOhne(const TKostPlanschluessel* entfernter);
    TKostPlanschluessel* PlanschluesselFuer(std::uint32_t statistikzeile);

    Status UpdateVortrag(TKostWJ& von, TKostWJ& nach, bool alle);
    std::vector<std::uint32_t> Vortragszeilen();
    KostKreis* FindModell() const override;

    TKostProjectImp* m_project;
    mutable Ref<KostKreis> m_modell; // found last
    Ref<TKontenbereiche> m_konten;
    Ref<TKostSKR51Kfz> m_skr51;
    std::vector<Ref<TKostWJ>> m_jahre;
    std::optional<std::uint64_t> m_standJahre; // when they were read
    std::vector<Ref<TKostPlanschluessel>> m_planschluessel;
    Stammstand m_planschluesselStand; // when they were read
};

} // namespace zerna
