// The cost accounting of a client: its two units, and everything that holds for both. It reads its record
// when it is made and its units when they are first needed. From then on the units stand where its record
// names them: when they change places, what the host holds of one goes along with it.
#pragma once

#include "objectdb/jointunit.h"
#include "project/projekteinstellungen.h"
#include "project/stufensperre.h"

#include <vector>

inline namespace zerna {

class Path;
class TKontenbereiche;
class TKostKreis;
class TKostRisikoSimulationen;
struct Bericht;
struct KostKreis;

// What a plan alternative is. Alternative 0 is the plan itself.
struct Alternativplan {
    PtString name;
    PtString kurz;
    bool abhaengig = true; // keeps only what differs from the plan
    PtDate von{0};         // empty: without limit
    PtDate bis{0};
    std::int32_t kursart = 0; // which plan exchange rates count, 0 to 2
};

// A change that the copy of an alternative makes on the way.
struct PlanAenderung {
    PtString kreis; // "KOST 1" or "KOST 2"
    std::uint32_t zeile = 0;
    double prozent = 0;
    bool mengen = false; // of quantities, too
};

// How a new alternative begins.
struct Planvorlage {
    static constexpr std::int32_t Keine = -100;

    std::int32_t von = Keine;     // the alternative that it copies
    bool abPrognose = false;      // months before the forecast come from the actual values
    bool ersatzweisePlan = false; // rows that the copied one lacks come from the plan
    const std::vector<PlanAenderung>* aenderungen = nullptr;
    bool mitDetailplaenen = true;
};

// How an alternative is copied into another one.
struct PlanKopie {
    std::int32_t von = 0;
    std::int32_t nach = 0;
    // The target keeps only what differs from the plan.
    bool abhaengig = false;
    // A row that the source lacks is taken from the plan.
    bool ersatzweisePlan = false;
    // So many months come from the actual values; -1 none, and rows planned in percent are copied as they
    // are.
    std::int32_t istMonate = -1;
    const std::vector<PlanAenderung>* aenderungen = nullptr;
    bool mitDetailplaenen = true;
    // The target is there already: closed months keep what it has.
    bool nurOffene = false;
};

class ZERNA_API TKostProjectImp : public TProjektEinstellungen {
public:
    // Loads the stored project. Where that fails the object has no record, and the log tells why.
    TKostProjectImp(TMandant* mandant, const MandantenProjektIndex* index);
    // On a record that is loaded, or null. Without client it reads the units that there are, and neither
    // makes nor updates any.
    TKostProjectImp(TMandant* mandant, KostProjekt* record);
    ~TKostProjectImp() override;

    Status Deinit() override;

    // A new one each time: 18 the interface for transfer programs, 41 the data item of report files
    // (KDDEItem). For 18 a compact project answers 0 and leaves `out` as it was.
    Status GetInterface(const TInterface& key, TObject*& out) override;
    // The figures of "KOST 1" (39) and "KOST 2" (40) for the data cube, a new TControlInterface each time.
    // For users who may see all cost centres.
    Status GetDataInterface(PtDate& datum, const TInterface& key, TObject*& out) override;
    // Whether the user may use the cost accounting of a client and has a right in it: 1 or 0.
    std::int32_t HasQRVRight(std::uint32_t mandant, const char* attribut) override;
    // Opens the current client in the host, at a work item unless that is 0. Without simulation it is -1.
    static void HandleControllingLink(std::int32_t kreis, std::int32_t simulation, std::int32_t workItem,
                                      const PtString& zusatz);
    // For the financial accounting, with a batch in each unit that is used.
    Status GetKostDirektstapel(const VxGUID& guid, std::int32_t art, const PtDate& datum,
                               const PtString& name, TKostDirektStapel*& out) override;

    // Takes a client of another accounting program over into this one, see TControlUebernahme.
    Status DoUebernahme(TUebSourceMandant* quelle, TUebParam& param, std::int32_t option) override;
    // Where files for the client's users go; empty where nobody has said it.
    Path GetExportordner() const;

    // One unit of work on the client's data and on the master data that a model owns.
    JointUnitOfWork MitModellen(First zuerst) const;

    // --- units: 0 "KOST 1", 1 "KOST 2"

    // Lent; null for others.
    TKostKreis* GetKostKreis(std::int32_t nr);
    // The host's number of the program that a unit is to its users.
    static constexpr std::uint16_t ProgrammOf(std::int32_t nr) { return nr == 0 ? 18 : 118; }
    std::int32_t GetKostKreisNr(TObject* kreis) override;
    // How many have been used yet.
    std::int32_t GetActiveKostKreisCount() { return IsUsable(0) + IsUsable(1); }
    std::int32_t IsUsable(std::int32_t nr) override;
    // Of "KOST 2" for 1, of "KOST 1" for all others.
    std::int32_t IsTraegerRng(std::int32_t nr) override;
    // False as long as no unit was needed.
    std::int32_t IsSKR51Kfz(std::int32_t nr) override;
    // Whether the liquidity preview works on this unit.
    bool IsLiquidVorschau(TKostKreis* kreis);
    // 1 where it is so already. Both units must be fit for the compact mode; the log tells why one isn't.
    Status SetCompactModus(bool an);

    // Reading (0) keeps others from writing the project as a whole; writing (1) is granted while nobody else
    // has it open, and shows what others wrote before. The log tells who is in the way.
    Status LockProject(std::int32_t schreiben) override;
    Status UnLockProject(std::int32_t) override;

    // --- emptying and exchanging units, for who may see all cost centres. Nobody else may have the project
    // open; its writing lock is kept. All of it is done or nothing: -2 without lock

    // Makes a unit as a new one, with its years. What both units share goes with the last of them, the
    // client's job chains go in any case, and with `berichte` the user's controlling reports, too.
    Status DeleteKostKreis(std::int32_t nr, std::int32_t berichte);
    // The same with both units, and with the client's scorecards.
    Status DeleteProjectData(std::int32_t berichte);
    // Names who reads figures of a unit from outside: key figures of the other one, scorecards, and clients
    // that consolidate this one. -1 stands for both units, which only other clients read.
    Status GetLeser(std::int32_t nr, std::vector<PtString>& out);

    // "KOST 1" becomes "KOST 2" and the reverse, with all that names them. Posting months, forecast date and
    // standard names stay where they are. The client's job chains and the user's controlling reports go.
    // Refused, and the user is told, while another client consolidates this one or a model's formula names a
    // unit; -3 where the project can't be stored.
    Status ExchangeKostKreis();
    // They can change places; the log tells why not.
    Status PruefeTausch();
    // What "KOST 1" keeps for both units, risks and comment reports, goes to "KOST 2": before they change
    // places.
    Status ExchangeRisikoData();

    // The controlling reports that the user filed about the client; Failed where he never filed any.
    Status GetBerichte(std::vector<Bericht>& out) const;
    // The log names those that can't be deleted.
    Status DeleteBerichte();

    // --- fiscal years, the same in both units, oldest first. What is asked is answered by "KOST 1"

    // Position of the current one; -1 without record.
    std::int32_t GetAktWJ() const { return m_aktWJ; }
    // Not stored.
    void SetAktWJ(std::int32_t position) { m_aktWJ = position; }
    std::int32_t GetWJAnzahl();
    // That of the posting month. The number stays as it is.
    Status GetCurrentWJ(std::int32_t& id, PtDate& beginn, PtDate& ende, std::int32_t& zustand) override;
    Status GetWJ(std::int32_t position, PtDate& beginn, PtDate& ende, std::int32_t& zustand) override;
    Status GetWJAt(PtDate datum, PtDate& beginn, PtDate& ende, std::int32_t& zustand,
                   std::int32_t naechstes) override;
    Status CreateWJID(PtDate datum, std::int32_t& id) override;
    Status GetBeginDateFirstWJ(PtDate& out);
    Status GetEndDateLastWJ(PtDate& out);

    // A new year behind all others, or before them with `vorn`. A closed one has plan values only. Nobody
    // else may have the project open. Risks that reach a year behind others act there, too. With `planen` it
    // gets its plan from the one before, see TKostKreis::BerechnePlanzahlen. All of this is there, or no
    // year.
    Status CreateWj(PtDate beginn, PtDate ende, const double* monatsanteile, std::int32_t planen,
                    std::int32_t geschlossen, bool vorn);
    // Moves the end of a year; its begin stays. The years behind it go, and so do plan values behind the new
    // end. Actual values don't: they keep all years as they are, and so do closed months.
    Status ChangeWJ(std::int32_t position, PtDate beginn, PtDate ende);
    // Makes a year the current one, and brings the carry-forwards into it up to date. Not stored.
    Status ChangeWj(std::int32_t position);
    // Closes a year that has no postings, or opens it for them.
    Status OpenPlanWJ(std::int32_t position, std::int32_t schliessen);
    // The first year while an open one follows, and the last one while it is closed.
    bool IsWjErasable(std::int32_t position);
    // Deletes a year in both units, with all that is stored for it and the filed reports about it. See
    // DeleteWJs.
    Status DeleteWJ(std::int32_t position, std::int32_t = 0) { return DeleteWJs(position, position + 1); }
    // From one position on and before another one: the first years or the last ones, all of them or none.
    // For who may see all cost centres, while nobody else has the project open.
    Status DeleteWJs(std::int32_t von, std::int32_t bis);
    // They can go; the log tells why not.
    Status PruefeLoeschung(std::int32_t von, std::int32_t bis);
    // A new TKostWJDeletionManager each time.
    Status GetProjectWJDeletionManager(TProjectWJDeletionManagerAbstract*& out) override;

    // Brings the carry-forwards of both units up to date, see TKostKreis::UpdateVortrag2.
    Status UpdateVortrag(std::int32_t vonJahr, std::int32_t alle);
    // Computes them all, once in the life of a project or with `erzwingen`.
    void UpdateVortragIfNeed(bool erzwingen);

    // --- what "KOST 1" keeps for both units; without it Failed

    // Null for a currency that nobody knows.
    Status GetWaehrung(TWaehrung*& out) override;
    Status GetBuchungsmonat(PtDate& out);
    // The last month that is closed: up to it nothing may be posted or planned.
    Status GetDateGesperrt(PtDate& out);
    Status SetBuMonate(const PtDate& buchungsmonat, const PtDate& geschlossenBis);
    // The mode (Prognosemodus), -1 without date.
    std::int32_t GetPrognoseDatum(PtDate& out);
    std::int32_t GetDatumPrognose(PtDate& out, std::int32_t) override { return GetPrognoseDatum(out); }
    Status SetPrognoseDatum(std::int32_t modus, const PtDate& datum);

    // --- master data, for the host's other programs. Unit 0 is "KOST 1", others are "KOST 2"

    // -2 for a unit that is not in use and where the row can't be saved, else Failed for a number that is
    // taken or none.
    Status AddKostArt(std::int32_t kreis, std::int32_t& nummer, PtString& name, std::int32_t fixProzent,
                      double fix) override;
    // Failed without number, -2 for a row that there is not; without a name -4 for a key figure, -5 for an
    // allocation, -6 for a statistics and -7 for a text row.
    Status GetKostArt(std::int32_t kreis, std::int32_t& nummer, PtString& name) override;
    // As AddKostArt. Projects may be set to refuse it.
    Status AddKostenStelle(std::int32_t kreis, KontoNummer& nummer, PtString& name, PtString& verantwortlich,
                           std::int16_t vortrag) override;
    // Failed without number, -2 for a cost centre that there is not, -3 for an area with `ohneBereiche`.
    Status GetKostenStelle(std::int32_t kreis, KontoNummer& nummer, PtString& name, std::int32_t& abgerechnet,
                           std::int32_t ohneBereiche, const PtDate& datum) override;
    // Of "Kostenstellen", whether there are any in a unit, or in one of both (-1).
    bool AreRequiredDataAvailable(const PtString& was, std::int32_t kreis, const PtDate& datum) override;
    // As the unit answers, -1 without it, and 0x100 for categories. Where only the other one has these,
    // `auchAnderer` finds them and names it.
    std::int32_t IsMasterDataPresent(std::int32_t& kreis, std::int32_t was, std::int32_t zeilen,
                                     std::int32_t stellen, bool auchAnderer);

    // Lent: the account ranges of a unit (1 "KOST 2", others "KOST 1") that hold at a date. Null without
    // unit.
    TKontenbereiche* GetKontenbereiche(std::int32_t kreis, const PtDate& datum);
    // The row that an account of the financial accounting belongs to. `konten` gets all accounts of that row,
    // as TIdentifikation that belong to the caller.
    Status GetKontoZuordnung(const TIdentifikation& konto, TIdentifikation& zeile, TPtrList* konten,
                             const PtDate& datum, std::int32_t kreis) override;
    // Gives an account to a cost type, or to none (0). Whenever it fails, `zeile` says whose it is.
    Status SetKontoZuordnung(const TIdentifikation& konto, TIdentifikation& zeile, const PtDate& datum,
                             std::int32_t kreis) override;
    // 0 when a booking circle of the client has no cost connection.
    std::int32_t CheckFibuBuKreisKost() const;
    // Those that have one, circle n as bit n - 1. Failed without client, -2 without financial accounting.
    Status GetFibuBuKreisKost(std::uint32_t& kreise) const;

    // Where areas have changed, lets their users see the cost centres in them and no others. Failed where the
    // project doesn't want that, -2 where nothing changed, -3 where everybody sees all cost centres anyway,
    // -4 while the project is locked for writing, -5 where somebody was editing one; the last two are noted
    // in the installation's protocol.
    Status SetAllowedUsersFromRangeToKSt();

    // Of both units, see TKostZeilenVerwaltung.
    Status KonvertiereKennzahlen();

    // --- plan alternatives

    // The one that is worked with. It is not stored.
    std::int32_t GetSimulation() const { return m_simulation; }
    std::int32_t GetSimulation(PtString& name) const;
    void SetSimulation(std::int32_t id) { m_simulation = id; }

    // By position, the plan itself first.
    std::int32_t GetPlanAlternativeCount() const;
    Status GetPlanAlternativeAtPos(std::int32_t position, std::int32_t& id, bool& abhaengig) const;
    // The numbers of those that have values of their own: a risk simulation shows those of another plan.
    std::vector<std::int32_t> GetPlanAlternativen() const;
    Status GetPlanAlternativeBezAtPos(std::int32_t position, std::int32_t& id, PtString& name,
                                      PtString& kurz) const;
    // Answers the number, -1 for an alternative that there is not. Language -1 is the main one.
    std::int32_t GetSimulationBez(std::int32_t id, PtString& name, PtString& kurz,
                                  std::int32_t sprache) const;
    std::int32_t GetSimulationProp(Alternativplan& out, std::int32_t id) const;
    // When it begins or ends to depend on the plan, its values are stored accordingly and show the same.
    Status SetSimulationProp(const Alternativplan& plan, std::int32_t id);
    Status SetSimulationFremdsprache(std::int32_t sprache, const PtString& name, const PtString& kurz,
                                     std::int32_t id);

    // In both units, or in none. Numbers from 1 to 30; Duplicate for one that is taken. A copied risk
    // simulation is the plan that it builds on, without its risks, and the user is told.
    Status CreateSimulation(const Alternativplan& plan, std::int32_t id, const Planvorlage& vorlage = {});
    Status DeleteSimulation(std::int32_t id);
    // Takes the values of an alternative over into another one, as a rule the plan: in all years (-1) or one,
    // and in open months. Rows that it lacks go, or stay with `ergaenzen`.
    Status Simulation2Original(std::int32_t von, std::int32_t jahr, bool ergaenzen, std::int32_t nach = 0);

    // Whether it counts risks in, and the alternative that it builds on then (-1 without alternative).
    bool IsSimulationRisikosimulation(std::int32_t id) const;
    bool IsSimulationRisikosimulation(std::int32_t id, std::int32_t& basis) const;
    // The alternative that a risk simulation builds on; another one is its own.
    std::int32_t OhneRisiken(std::int32_t id) const;
    // Failed for one that builds on another risk simulation.
    Status SetSimulationRisikosimulation(std::int32_t id, bool risiko, std::uint32_t basis);
    // The plan (0) or one of its alternatives; the user is told of a number that none has.
    bool HasAlternative(std::int32_t id) const;
    // Plan values can be written into it: a risk simulation shows those of another one, and the user is told.
    bool NimmtPlanwerte(std::int32_t id) const;
    // A new list each time; none without "KOST 1".
    void GetRisikoSimulationen(TKostRisikoSimulationen*& out);

private:
    // Reads both units once; makes those that are missing.
    Status Init();
    bool ReadKreise(Ref<KostKreis> (&records)[2]) const;
    void StelleKreise();
    Status CreateKreise();
    Status CreateKreis(PtOnDemand<KostKreis>& place, std::int32_t nr);
    // Does something while nobody else has the project open, and leaves its lock as it was.
    Status Allein(const std::function<Status()>& work);

    Status LeereKreise(const std::vector<std::int32_t>& kreise, bool mitBerichten);
    Status Leere(std::int32_t nr);

    Status CreateWjInBeiden(const PtDate& beginn, const PtDate& ende, bool geschlossen, bool vorn,
                            const std::function<Status(TKostKreis& kreis)>& plane);
    // One unit of work on the calendar, with the position of the current year.
    Status AendereJahre(const std::function<Status()>& change);
    // With a change of years that stay.
    Status LoescheJahre(std::int32_t von, std::int32_t bis, const std::function<Status()>& dabei);
    Status PruefeGeschlossene(const PtDate& bleibtBis, const PtDate& neuesEnde);

    Ref<KostAlternativPlan> FindAlternative(std::int32_t id) const;
    Status ChangeAlternative(std::int32_t id, const std::function<void(KostAlternativPlan&)>& change);
    Status CopyIstVerteilungen(std::int32_t von, std::int32_t nach);
    std::int32_t KopierteOf(std::int32_t alternative) const;
    Status DeleteRisikosimulation(std::int32_t id);

    Status CopyUserRights();

    Ref<TKostKreis> m_kreise[2];
    std::vector<Ref<TKostKreis>> m_alleKreise; // also those that it names no more
    std::uint32_t m_standKreise = 0;           // the version of its record
    StufenSperre m_sperre{LockMode::ProjectWrite};
    std::int32_t m_aktWJ = -1;
    std::int32_t m_simulation = 0;
    bool m_initialised = false;
};

} // namespace zerna
