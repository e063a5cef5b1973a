// Detail plans: the plan of a row at a cost centre in its own terms, such as products, employees or loans.
// Its items are edited in memory and stored together; its plan values follow from them, once they are taken
// over.
//
// Seven kinds share all of this. A kind says what an item keeps and which plan values follow. What a plan
// finds out about its months it computes when it is first asked after a change.
#pragma once

#include "fwcore/monatjahr.h"
#include "fwcore/tobject.h"
#include "ledgerstore/kostdetailplanung.h"
#include "planning/liquiplananteil.h"
#include "project/export.h"
#include "utilbox/path.h"

#include <array>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <vector>

inline namespace zerna {

class TKostArt;
class TKostKreis;
class TKostWJ;
class TKostWerteKSt;

// The codes are stored.
enum class Detailplanart : std::int32_t {
    Umsatz = 0,
    Personal = 1,
    Investition = 2,
    Finanzierung = 3,
    Kosten = 4,
    Darlehen = 5, // granted to others
    Kundenprojekt = 6,
};

// What is known of a kind without a plan.
struct Detailplanmerkmale {
    const char* name;     // "Umsatzplanung"
    const char* kurzname; // in the names of its files
    const char* titel;    // of its files
    const char* zeile;    // what they call its row
    PtString spalten;     // of their items
    bool jeJahr;          // each fiscal year has a plan of its own; others run on over all years
};
constexpr std::int32_t AnzahlDetailplanarten = 7;
ZERNA_API const Detailplanmerkmale& MerkmaleOf(Detailplanart art);

// What the record of an item or of a plan holds, beside its place.
struct ZERNA_API Detailwerte {
    using Reihe = std::array<double, 12>;

    std::uint32_t flags = 0;
    PtString name;
    PtString kommentar;
    std::vector<PtString> einstellungen; // "key:value"
    std::array<Reihe, 5> reihen{};       // by month
    std::vector<KostDetailwert> daten;
    std::vector<KostDetailwertX> vorgaenge;
    double konto = 0;

    bool operator==(const Detailwerte&) const = default;

    static Detailwerte Of(const KostDetailplanung& record);
    void Schreibe(KostDetailplanung& record) const;
    // What is still as it was read follows what is stored by now.
    void Behalte(const Detailwerte& gelesene, const Detailwerte& jetzige);

    bool Hat(std::uint32_t flag) const { return flags & flag; }
    void Setze(std::uint32_t flag, bool an) { flags = an ? flags | flag : flags & ~flag; }
    // The text behind "key:"; empty without.
    PtString Lies(const char* key) const;
    void Setze(const char* key, const PtString& wert);
};

// A line of a plan's file, by the names of its columns; and what stands in its title as "name: text".
class Planzeile;
struct Titelangabe {
    PtString name;
    PtString text;
};
// Empty where it is missing.
ZERNA_API PtString TextOf(const std::vector<Titelangabe>& titel, const char* name);

class ZERNA_API TKostDetailItem : public TObject {
public:
    std::uint32_t GetNummer() const { return m_nummer; }
    const PtString& GetBezeichnung() const { return m_name; }
    void SetBezeichnung(const PtString& name) { m_name = name; }
    const PtString& GetKommentar() const { return m_kommentar; }
    void SetKommentar(const PtString& text) { m_kommentar = text; }

protected:
    // Its values, without name and comment.
    virtual void GetValues(const Detailwerte& werte) = 0;
    virtual void PutValues(Detailwerte& werte) const = 0;
    // Whether it can be stored; the log tells why not.
    virtual Status Pruefe() const { return Status::Done; }

private:
    friend class TKostDetailPlan;

    std::uint32_t m_nummer = 0;
    PtString m_name;
    PtString m_kommentar;
    std::optional<Detailwerte> m_gespeichert; // its record when it was read or stored last
};

class ZERNA_API TKostDetailPlan : public TObject {
public:
    // Whose plan it is.
    struct Ort {
        std::uint32_t zeile = 0;
        std::uint32_t kst = 0;
        std::int32_t alternative = 0; // 0 is the plan itself

        bool operator==(const Ort&) const = default;
    };
    // Why a plan can't be had, stored or taken over: there is one, or its row or cost centre is gone. A row
    // that can't take its amounts counts as gone, and the log tells why.
    enum Grund : std::int32_t { SchonDa = -2, OhneZeile = -3, OhneStelle = -4 };
    // Who asks for it: a user, who needs the right to see it, or a run that is for all cost centres.
    enum class Leser { Nutzer, Lauf };

    Detailplanart GetArt() const { return m_art; }
    const Ort& GetOrt() const { return m_ort; }
    TKostWJ& GetWJ() const { return m_wj; }
    TKostKreis& GetKreis() const;

    // --- items, by number

    const std::vector<Ref<TKostDetailItem>>& Items() const { return m_items; }
    template<class T> std::vector<Ref<T>> Alle() const {
        std::vector<Ref<T>> items;
        for (const Ref<TKostDetailItem>& item : m_items) items.push_back(item.As<T>());
        return items;
    }
    // Null for a number that there is not.
    TKostDetailItem* Get(std::uint32_t nummer) const;
    // A new one; null for a number that is taken or can't be one.
    Ref<TKostDetailItem> CreateAbstract(std::uint32_t nummer);
    Status Remove(std::uint32_t nummer);
    void Clear() { m_items.clear(); }

    // --- storing

    // Reads it, unless it is a new one. An alternative without items shows those of the plan, which it stores
    // as its own, unless only its `eigene` are wanted. Failed where there is a plan of another kind.
    Status Init(bool nurEigene = false, Leser leser = Leser::Nutzer);
    // Stores what changed since it was read, all or nothing; what others changed meanwhile stays, and new
    // items get another number where theirs is taken by now. Without items the plan is deleted with what it
    // has planned in open months, and its row is free for another kind once no plan is left.
    Status DeInit();
    // The same items at another place; SchonDa where there are some.
    Status CopyTo(const Ort& ziel);
    // Changes have not been taken over yet.
    bool IsOffen() const { return m_offen; }
    bool HatEigene() const { return m_eigene; }
    // Of kinds that run on: the first month that it has planned. Empty where it never was taken over.
    PtDate GetGeplantAb() const;

    // --- what follows from it

    // A series of plan values, and the row that it is for.
    struct Wertreihe {
        std::int32_t art = 0;
        std::uint32_t zeile = 0;
    };
    virtual std::vector<Wertreihe> GetPlanwertTypes() const = 0;
    using Monatswerte = std::array<double, 12>;
    // Of the months of a fiscal year, as people see them: revenues and costs are positive.
    virtual Monatswerte GetWerte(std::int32_t art, const TKostWJ& wj) = 0;
    // Adds the items that a row of the liquidity preview lists in a month. Failed for rows that don't ask for
    // this kind.
    virtual Status GetDetailItems(std::vector<TKostDetailItemInfo>& out, TMonatJahr monat,
                                  std::uint32_t zeile) const;
    // Stores it, and writes its series as the plan of its fiscal year; of kinds that run on, also of those
    // that follow, or only of those that it has planned before. Months that are closed stay as they were
    // planned. A row that is planned in foreign currency gets the amounts in its own.
    enum class Jahre { Folgende, Bisherige };
    Status Uebernimm(Jahre jahre = Jahre::Folgende);
    // Only those of one fiscal year, from a month on, 0 the first. Changes that wait to be taken over into
    // the others go on waiting.
    Status Plane(TKostWJ& wj, std::int32_t abMonat = 0);
    // Its fiscal year has got months, from this one on: what goes on there is stored.
    virtual Status SetzeFort(std::int32_t) { return Status::Done; }
    // A row in foreign currency still has what it got at a planned rate that was corrected since.
    bool HatAltenKurs();

    // --- files, see detailplandatei.h

    // What a file says of the plan itself, beside its place.
    virtual void SchreibeTitel(std::vector<Titelangabe>&) const {}
    virtual Status LiesTitel(const std::vector<Titelangabe>&) { return Status::Done; }
    // The items as lines of fields, which may hold any text.
    virtual std::vector<std::vector<PtString>> Dateizeilen() = 0;
    // Another line of the file. Failed for one that can't be taken; the log tells why.
    virtual Status LiesZeile(const Planzeile& zeile) = 0;

protected:
    TKostDetailPlan(Detailplanart art, TKostWJ& wj, const Ort& ort);

    static Monatswerte ImJahr(const TKostWJ& wj, const std::function<double(TMonatJahr)>& wert);
    TKostDetailItemInfo InfoOf(const TKostDetailItem& item) const;
    // Lets another row follow that of the plan, 0 for none. Stored at once: what was planned for the former
    // one goes in open months, and the values of this plan are to be taken over again. Refused for a row that
    // is planned otherwise.
    Status SetzeFolgezeile(std::uint32_t bisherige, std::uint32_t nummer);

    // An empty item of its kind.
    virtual Ref<TKostDetailItem> Create() = 0;
    // The one that a line of a file begins, with its name and comment. Null where its number can't be had;
    // the log tells why.
    Ref<TKostDetailItem> CreateItem(const Planzeile& zeile);
    // Settings of the plan itself.
    virtual void InitBasics(const Detailwerte&) {}
    virtual void SaveBasics(Detailwerte&) const {}
    // With `uebernommen` its values are about to be written.
    Status Speichere(bool uebernommen, Jahre jahre = Jahre::Folgende);

private:
    // Whether whoever asks may see it; the log tells him where not.
    Status PruefeRecht() const;

    // By number; 0 is the plan itself.
    using Gespeicherte = std::map<std::uint32_t, Ref<KostDetailplanung>>;

    std::uint32_t Topf() const;
    // What is written into the plans of rows, or taken back from them.
    struct Planung {
        std::vector<Wertreihe> reihen;
        bool zurueck = false;
        std::int32_t abMonat = 0;
    };
    // Years that it has planned before, or is about to.
    Status PlaneJahre(const Planung& planung);
    std::vector<KostDetailwert> GeplanteJahre(const std::vector<KostDetailwert>& bisherige) const;
    bool HatGeplantIn(const TKostWJ& wj) const;
    bool HatWerteIn(TKostWJ& wj);
    void ErkenneJahre();
    Status MerkeGeplantes(const TKostWJ& wj);
    // The alternatives with a plan of their own.
    Status GetEigenstaendige(std::vector<std::int32_t>& alternativen) const;
    // They don't follow this one, though they may have been the same so far.
    Status PlaneNeben(const std::vector<std::int32_t>& eigenstaendige, TKostWJ& wj, const Planung& planung);
    Status Plane(TKostWJ& wj, const Planung& planung);
    bool HatAltenKurs(const TKostWerteKSt& werte, const Wertreihe& reihe, const TKostWJ& wj);
    bool InPlanwaehrung(Monatswerte& betraege, const TKostArt& zeile, const TKostWJ& wj) const;
    Status Schreibe(TKostWerteKSt& werte, const TKostArt& zeile, const Monatswerte& betraege,
                    const Planung& planung, const TKostWJ& wj) const;
    Status WechsleFolgezeile(std::uint32_t bisherige, const std::function<Status()>& wechsle);

    void LiesItem(std::uint32_t nummer, const Detailwerte& werte);
    Status SpeichereItem(Gespeicherte& gespeicherte, TKostDetailItem& item, Detailwerte werte);
    Status Schreibe(Gespeicherte& gespeicherte, std::uint32_t nummer, const Detailwerte& werte);
    static Status Loesche(Gespeicherte& gespeicherte, std::uint32_t nummer);
    Status SpeichereKopf(Gespeicherte& gespeicherte, bool geaendert, bool uebernommen, Jahre jahre);
    void GibFreieNummern(const Gespeicherte& gespeicherte);
    void NimmAlsGespeichert(const Gespeicherte& gespeicherte);
    Status BelegeZeile();
    bool IsAndersGeplant() const; // by another kind, at any cost centre
    Status GibZeileFrei();

    const Detailplanart m_art;
    TKostWJ& m_wj;
    Ort m_ort;
    Leser m_leser = Leser::Nutzer;
    std::vector<Ref<TKostDetailItem>> m_items;
    std::set<std::uint32_t> m_bekannte; // items that were there when it was read or stored last
    std::optional<Detailwerte> m_kopf;  // the plan's own record then
    bool m_eigene = true;
    bool m_offen = false;
};

} // namespace zerna
