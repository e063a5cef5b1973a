// What reports are made of, their definitions and schemes, in files and copied from a model. An alignment
// leaves them to the unit.
#include "models/abschnitte.h"

#include "objectdb/readfailure.h"
#include "project/change.h"
#include "schemenelemente.h"

#include <map>
#include <set>

inline namespace zerna {

using namespace models;

namespace {

struct Art {
    Stammdaten stamm;
    const char* gruppe; // the item of all
    const char* item;
    const char* name;
    const char* eines; // for messages
};

constexpr Art auswertungen{StammAuswertungen, "Auswertungen", "Auswertung", "Auswertung", "Eine Auswertung"};

// Hands those of a unit to `f`, each kind with its elements and the schemes before the definitions that name
// them. Answers all that fails.
template<class F> Status JedeArt(TBasisKostKreis& kreis, F f) {
    // Both layout schemes share this wording, since they are objects of the same class and differ
    // only in the kind given to the collection.
    static constexpr const char* layout = "Ein Kostenstellen- oder Zeilenschema";
    static constexpr Art stellenschemen{StammStellenSchemata, "Kostenstellenschemen", "Schema",
                                        "Kostenstellenschema", layout},
        zeilenschemen{StammZeilenSchemata, "Zeilenschemen", "Schema", "Zeilenschema", layout},
        spaltenschemen{StammSpaltenSchemata, "Spaltenschemen", "Schema", "Spaltenschema",
                       "Ein Spaltenschema"};
    TKostLayoutSchemen stellen(kreis, TKostLayoutSchema::Stellen), zeilen(kreis, TKostLayoutSchema::Zeilen);
    TKostSpaltenSchemen spalten(kreis);
    TKostAuswertungen definitionen(kreis);
    Status result = f(stellenschemen, stellen, Stellenschemaelemente());
    result |= f(zeilenschemen, zeilen, Zeilenschemaelemente());
    result |= f(spaltenschemen, spalten, Spaltenschemaelemente());
    return result |= f(auswertungen, definitionen, Auswertungselemente());
}

// Those that the unit doesn't take from its model.
template<class F> Status JedeEigeneArt(TBasisKostKreis& kreis, F f) {
    // A kind that comes from the model counts as done, so the callers neither delete, read nor
    // check anything of it in the unit.
    return JedeArt(kreis, [&](const Art& art, auto& alle, const auto& liste) {
        return kreis.IsGlobalStamm(art.stamm) ? Status() : f(art, alle, liste);
    });
}

// --- what a new unit begins with

// Of each kind, by the name of its group.
using Nummern = std::map<PtString, std::set<std::uint32_t>>;

// The group's name in the file is the key, the same text as Art::gruppe, so both overloads can be
// looked up alike. Items whose number can't be read are left out here; LiesEines deals with them
// later.
Nummern NummernOf(const QZXMLItem& item) {
    Nummern nummern;
    for (const auto& gruppe : item.Items())
        for (const auto& ding : gruppe->Items())
            if (const auto nummer = ImmerNummer().lies(ding->Get("Nr")))
                nummern[gruppe->Name()].insert(*nummer);
    return nummern;
}

Nummern NummernOf(TBasisKostKreis& modell) {
    Nummern nummern;
    (void)JedeArt(modell, [&](const Art& art, const auto& alle, const auto&) {
        for (const auto& record : alle.Alle()) nummern[art.gruppe].insert(NummerOf(*record));
        return Status();
    });
    return nummern;
}

// It gives way to others: all of it where these have definitions, else what has the same number.
Status MachePlatz(Stammlauf& lauf, Nummern neue) {
    if (!lauf.istNeu) return Status::Done;
    // The map is a parameter by value because looking up a missing group with [] inserts an empty
    // one. The caller's own map stays as it was.
    const bool alles = !neue[auswertungen.gruppe].empty();
    return JedeEigeneArt(lauf.kreis, [&](const Art& art, const auto& alle, const auto&) {
        Status deleted;
        // Only the numbers 1 to 3 ever give way. If a file has just row scheme 2, only row scheme
        // 2 is deleted; if it has any definition, 1 to 3 of each of the unit's own kinds go.
        for (const std::uint32_t nummer : {1u, 2u, 3u}) {
            auto* const record = alle.FindNr(nummer);
            if (!record || !(alles || neue[art.gruppe].contains(nummer))) continue;
            const RecordLock lock(record);
            deleted |= DeleteRecord(record);
        }
        return deleted;
    });
}

// --- files

Status SchreibeAuswertungen(Stammlauf& lauf, QZXMLItem& item) {
    // The element type S comes from the list of elements and decides what Walk hands out, so one
    // body serves all four kinds.
    return JedeArt(lauf.kreis, [&]<class C, class S>(const Art& art, C& alle, const Elemente<S>& liste) {
        auto gruppe = std::make_unique<QZXMLItem>(art.gruppe);
        for (const Ref<S>& each : Walk<S>(alle)) {
            QZXMLItem& ding = gruppe->AddItem(art.item);
            // The number is written apart from the other elements because LiesEines needs it
            // first, to create the object that the others are read into.
            ding.AddItem("Nr", each->GetNummer());
            Schreibe(*each, liste, ding, lauf);
        }
        // An empty group isn't written, but failed reads are still asked for: a collection may
        // look empty because of one.
        if (gruppe->Count() == 0) return AnswerFailedReadOf(*lauf.kreis.GetMandantBase());
        // Definitions are visited last but stand first in the file. Reading doesn't depend on
        // that, as it looks up each group by name in the order of JedeArt.
        art.stamm == StammAuswertungen ? item.InsertFront(std::move(gruppe))
                                       : item.AddItem(std::move(gruppe));
        return AnswerFailedReadOf(*lauf.kreis.GetMandantBase());
    });
}

template<class C, class S>
Status LiesEines(Stammlauf& lauf, const Art& art, C& alle, const Elemente<S>& liste, const QZXMLItem& item) {
    // Kept in the run for the messages of what is read from here on; the number joins it once it
    // is known.
    lauf.wovon = art.name;
    std::optional<std::uint32_t> nummer;
    if (const Status read = LiesWert(nummer, "Nr", Noetig(ImmerNummer()), item, lauf); !read.Ok())
        return read;
    lauf.wovon += " " + PtString(*nummer);
    // Layout schemes in this range of numbers are passed over without a message, unlike the
    // numbers refused below.
    const bool hatJeder = std::is_same_v<S, TKostLayoutSchema> && *nummer >= TKostLayoutSchema::AlleStellen &&
                          *nummer <= TKostLayoutSchema::Abgerechnete;
    if (hatJeder) return Status::Done;
    // Refused are 0, the range that starts with ErstesEingebautes, and numbers in use. The answer
    // is still Done, so that one such item doesn't make the whole run fail.
    if (*nummer == 0 || *nummer >= S::ErstesEingebautes || !alle.IsFreeNr(*nummer)) {
        GetMessageQueue().Error() << art.eines << " mit der Nummer " << *nummer
                                  << " konnte nicht angelegt werden.";
        return Status::Done;
    }
    Ref<S> neues;
    Status read = alle.Create(*nummer, neues.Out());
    if (!read.Ok()) return read;
    // The callback keeps its own result in read, which wins over that of saving: it names the
    // cause.
    const Status saved = EditObject(*neues, [&] { read = Lies(*neues, liste, item, lauf); });
    return read.Ok() ? saved : read;
}

// A scheme whose number is left empty is none.
bool IsSchemaOhneNummer(const Art& art, const QZXMLItem& item) {
    // Only a number that is there but empty counts. A scheme without the item goes on to
    // LiesEines, where the number is required.
    return art.stamm != StammAuswertungen && item.SearchSubItem("Nr") && item.Get("Nr").IsEmpty();
}

Status LiesAuswertungen(Stammlauf& lauf, const QZXMLItem& item) {
    // Room is made before anything is read; otherwise the unit's first schemes would hold their
    // numbers and those of the file would be refused.
    if (const Status free = MachePlatz(lauf, NummernOf(item)); !free.Ok()) return free;
    return JedeEigeneArt(lauf.kreis, [&](const Art& art, auto& alle, const auto& liste) {
        Status result;
        const QZXMLItem* const gruppe = item.SearchSubItem(art.gruppe);
        if (!gruppe) return result;
        // Failures are collected, so one bad item doesn't keep the following ones from being read.
        for (const auto& ding : gruppe->Items())
            if (!IsSchemaOhneNummer(art, *ding)) result |= LiesEines(lauf, art, alle, liste, *ding);
        return result;
    });
}

// --- models

Status KopiereAuswertungen(Stammlauf& lauf, TBasisKostKreis& modell) {
    Nummern neue = NummernOf(modell);
    Status copied = MachePlatz(lauf, neue);
    // MachePlatz removes at most 1 to 3, and only from a new unit. If the model has a number 5 and
    // the unit has one too, it is still taken here and BereitFuerKopie gets false.
    bool sindFrei = true;
    (void)JedeEigeneArt(lauf.kreis, [&](const Art& art, const auto& alle, const auto&) {
        for (const std::uint32_t nummer : neue[art.gruppe]) sindFrei &= alle.IsFreeNr(nummer);
        return Status();
    });
    if (copied.Ok()) copied = lauf.BereitFuerKopie("der Auswertungen", sindFrei);
    // This single call on the definitions is the whole copy; the schemes are not copied one by one
    // here.
    return copied.Ok() ? TKostAuswertungen(lauf.kreis).CreateCopy(TKostAuswertungen(modell)) : copied;
}

Status LasseAuswertungen(Stammlauf&, TBasisKostKreis&, std::uint32_t, bool) {
    return Status::Done;
}

} // namespace

// One section stands for four kinds, so their bits are joined; JedeArt tells them apart again by
// Art::stamm.
const Abschnitt models::auswertungsstamm{"Auswertungsstamm",
                                         "Auswertungen",
                                         StammAuswertungen | StammStellenSchemata | StammZeilenSchemata |
                                             StammSpaltenSchemata,
                                         SchreibeAuswertungen,
                                         LiesAuswertungen,
                                         KopiereAuswertungen,
                                         LasseAuswertungen};

} // namespace zerna
