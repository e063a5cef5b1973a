// A unit that adds up others: which clients take part with which cost centres, how these are mapped, and the
// run that brings their figures.
#pragma once

#include "fwcore/tobject.h"
#include "ledgerstore/kostbuchungsstapel.h"
#include "objectdb/ptbase.h"
#include "project/export.h"
#include "project/stammprotokoll.h"

#include <map>
#include <memory>
#include <vector>

inline namespace zerna {

class TKostKonsMandant;
class TKostKonsolidierung;
class TKostKreis;

// How a cost centre of a member finds its number in the group.
enum class KStZuordnung : std::int32_t {
    Gleich = 0,
    Fest = 1,      // all of a range go to one
    Dynamisch = 2, // its number is added to the destination's
};

// Some cost centres of a member's unit and where they go. A refused change changes nothing, and the user is
// told.
class ZERNA_API KostKonEntry {
public:
    KostKonEntry(TKostKonsMandant& mandant, const KostKonsEntry& werte)
        : m_mandant(mandant)
        , m_werte(werte) {}

    const KostKonsEntry& Werte() const { return m_werte; }
    // These answer how many other entries are in the way, Failed for what can't be. A destination of 0 is
    // none: it is taken, and answers Failed, too.
    Status SetVonKSt(std::uint32_t von);
    Status SetBisKSt(std::uint32_t bis);
    Status SetDestKSt(std::uint32_t ziel);
    Status SetKreis(std::int32_t kreis);
    // How many others of the same unit have some of these cost centres. Names them.
    std::int32_t FindConflicts(std::uint32_t von, std::uint32_t bis) const;

private:
    Status Setze(const KostKonsEntry& neue);

    TKostKonsMandant& m_mandant;
    KostKonsEntry m_werte;
};

// --- what a run is asked for

struct Konsolidierungsauftrag {
    PtDate von{0}, bis{0}; // months, both included
    bool ist = true;
    bool plan = false;
    std::vector<std::int32_t> alternativen = {}; // 0 is the plan
    bool anlageKoA = false;                      // makes missing rows
    bool anlageKSt = false;                      // ... and cost centres
    bool abgleichBez = false;                    // cost centres get the members' names
    bool gesamtkosten = false;                   // in place of fixed and variable ones
    bool pruefen = false;                        // compares with what is there, and writes nothing
};

// --- a member

class ZERNA_API TKostKonsMandant : public TObject {
public:
    // A new one is mapped as the group says.
    TKostKonsMandant(std::uint32_t nummer, const TKostKonsolidierung& konsolidierung);
    TKostKonsMandant(const KostKonsMandant& record, const TKostKonsolidierung& konsolidierung);

    std::uint32_t GetNummer() const { return m_nummer; }
    const Stempel& GetStempel() const { return m_stempel; }
    void GetCreateDate(PtString& out) const;
    // `nurAnlage` where it was not changed since it was made.
    void GetChangeDate(PtString& out, bool& nurAnlage) const;
    void GetChangeUser(PtString& out) const { out = m_stempel.m_strChangeUser; }

    // Lent, valid until entries come or go. Answers how many there are.
    std::int32_t AddEntry(KostKonEntry*& out);
    Status GetAt(KostKonEntry*& out, std::int32_t position);
    Status RemoveEntry(std::int32_t position);
    // Some entry says from and to.
    bool EntriesValid() const;
    // Drops those that say no cost centre; the others come by unit and number.
    void Sort();
    bool IsEmpty();

    // Some entry is for this unit of the member, 0 or 1.
    bool IsKostkreis(std::int32_t kreis) const;
    // In whichever unit.
    bool IsKStValid(std::uint32_t kst) const;
    // Where a cost centre goes. Failed, with 0, where no entry has it or its number would be none.
    Status GetDestKSt(std::uint32_t& out, std::int32_t kreis, std::uint32_t kst) const;
    // That of the group where it is the same for all.
    KStZuordnung GetKStMapping() const;
    void SetKStMapping(KStZuordnung zuordnung);

private:
    friend class KostKonEntry;
    friend class TKostKonsolidierung;

    void ToDb(KostKonsMandant& record);

    const TKostKonsolidierung& m_konsolidierung;
    std::uint32_t m_nummer;
    KStZuordnung m_zuordnung;
    Stempel m_stempel;
    std::vector<std::unique_ptr<KostKonEntry>> m_eintraege;
    bool m_geaendert = false;
};

// --- the group

// Whoever opens it first can save. Others, such as reports, read.
class ZERNA_API TKostKonsolidierung : public TObject {
public:
    // The unit outlives it.
    explicit TKostKonsolidierung(TKostKreis& kreis);
    ~TKostKonsolidierung() override;

    // All of them, by number.
    const std::vector<Ref<TKostKonsMandant>>& Alle() const { return m_mandanten; }
    // A cursor over them. A member without cost centres is dropped when it moves on. GetNext behind the last
    // one and GetPrev before the first answer 1 and -1.
    Status GetFirst(TKostKonsMandant*& out);
    Status GetLast(TKostKonsMandant*& out);
    Status GetNext(TKostKonsMandant*& out);
    Status GetPrev(TKostKonsMandant*& out);
    // 1 where the cursor was there already.
    Status GetMandant(TKostKonsMandant*& out, std::uint32_t nummer);
    Status AddMandant(TKostKonsMandant*& out, std::uint32_t nummer);

    KStZuordnung GetKStMapping() const { return m_zuordnung; }
    bool IsGlobalKStMapping() const { return m_global; }
    // Also of the member under the cursor, unless there is one for all.
    void SetKStMapping(KStZuordnung zuordnung);
    void SetGlobalKStMapping(bool global) { m_global = global; }
    // Gives all members that of the one under the cursor.
    void CopyKStMapping();

    // Settings of the last run.
    const Konsolidierungsauftrag& GetAuftrag() const { return m_auftrag; }

    // Failed for who can only read. With `nurKopf` what holds for all members, else everything.
    Status Save2DB(bool nurKopf);
    // Whether it could; the log names new members that are this unit or contain it.
    Status PruefeVorSave(bool nurKopf) const;
    // Members that were changed since a date, see StammProtokoll.
    void GetDataChanges(std::vector<StammAenderung>& out, const PtDate& seit, std::int32_t sortierung) const;

    // Brings the members' figures into the unit, or compares them. The log tells all that was left out, and
    // the answer is negative where that has values. Each fiscal year is done as a whole or stays as it was.
    Status Konsolidiere(const Konsolidierungsauftrag& auftrag);
    // The last run has done a fiscal year, whatever it left out.
    bool HatGeschrieben() const { return m_geschrieben; }
    // Those whose fiscal years fit; the log names the others.
    Status FillAktKonsolidMandant(const PtDate& von, const PtDate& bis,
                                  std::vector<Ref<TKostKonsMandant>>& out);

private:
    void LiesKopf();
    void VerlasseLeeren();
    Status GeheZu(std::int32_t position, TKostKonsMandant*& out);
    Status SpeichereMandanten();

    TKostKreis& m_kreis;
    std::vector<Ref<TKostKonsMandant>> m_mandanten;
    std::int32_t m_cursor = -1;
    KStZuordnung m_zuordnung = KStZuordnung::Gleich;
    bool m_global = false;
    Konsolidierungsauftrag m_auftrag;
    Ref<KostKonsMandant> m_kopf; // null where it can't be had
    bool m_gesperrt = false;     // by this object, which may save then
    Status m_gelesen;            // of the members
    bool m_geschrieben = false;
};

// The stored members of a unit that is consolidated, by number, with the cost centres that it takes over;
// other units have none. Those of members that are groups themselves are among them. Those that count in
// another currency are never consolidated, and left out here, too. Locks nothing.
ZERNA_API std::map<std::uint32_t, std::vector<KostKonsEntry>> GetTochtermandanten(TKostKreis& kreis);

} // namespace zerna
