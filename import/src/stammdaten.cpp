/*
 * Brings the master data that a record names up to date, the cost type first and then the cost
 * centre. Each is looked up or created, its differences from the record are collected as small
 * functions, and Sichere applies them together under one lock. Switches and columns of the format
 * decide what may be created, filled in or overwritten. Problems are noted on the record or
 * through the run, and `importiert` is set once something was created or saved.
 */
#include "stammdaten.h"

#include "costcentres/kostcategories.h"
#include "costcentres/skr51kfz.h"
#include "costcentres/stellenverwaltung.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/messagequeue.h"

#include <functional>

inline namespace zerna {

using namespace imports;

namespace {

// What a record changes in an object. Most records change nothing: then nothing is locked. What is new is
// saved in any case, because it gets values now.
template<class T> using Aenderungen = std::vector<std::function<void(T&)>>;

// The changes run after the lock is taken, and the unlock follows a failed save too. They hold
// references to the record and to locals of the caller, so they have to be applied before the
// caller returns.
template<class T>
void Sichere(T& objekt, const Aenderungen<T>& aenderungen, Importlauf& lauf, Importsatz& satz) {
    if (aenderungen.empty() && !objekt.IsNew()) return;
    Status saved = objekt.LockObject();
    if (saved.Ok()) {
        for (const auto& change : aenderungen) change(objekt);
        saved = objekt.SaveDBObj();
        (void)objekt.UnLockObject();
    }
    // This flag is only ever raised here: a record whose cost type was saved stays imported when
    // its cost centre cannot be locked afterwards.
    satz.importiert = satz.importiert || saved.Ok();
    if (!saved.Ok())
        lauf.Beanstande(
            saved,
            "Die Stammdaten " + PtString(objekt.GetNummer()) +
                " können nicht geändert werden. Vermutlich werden sie an einem anderen Platz bearbeitet.",
            satz);
}

template<class T> PtString KurzBez(const T& objekt) {
    PtString name;
    objekt.GetKurzBez(name, -1);
    return name;
}

PtString Kommentar(const TKostStelle& stelle) {
    PtString kommentar;
    (void)stelle.GetKommentar(kommentar);
    return kommentar;
}

// These overloads let one rule in UebernimmKostenstelle serve texts, dates and numbers alike; for
// a number, 0 counts as empty.
bool IsLeer(const PtString& text) {
    return text.IsEmpty();
}
bool IsLeer(const PtDate& datum) {
    return datum.IsEmpty();
}
bool IsLeer(std::uint32_t nummer) {
    return nummer == 0;
}

// The record settles the cost centre otherwise, or from another month on.
bool IsAndererStand(const TKostStelle& stelle, const Importsatz& satz, const Buchungsformat& format) {
    PtDate bisher{0};
    const bool anders = stelle.GetAbgerechnet(bisher) != satz.IsAbgerechnet();
    // With a lock date column, either difference is enough. The record's date is reduced by
    // Monat() first, because the day within the month makes no difference to the state.
    if (format.Enthaelt(Importfeld::Sperrdatum)) return anders || bisher != satz.sperrdatum.Monat();
    // Without both columns the file says nothing about the state, and what IsAbgerechnet() returns
    // then must not count as a change.
    return anders && format.Enthaelt(Importfeld::Abgerechnet);
}

// A category that has no values yet is shown from its first one on.
Status NimmInGebrauch(TKostCategoriesMgmt& kategorien, std::int32_t kategorie) {
    // A hidden category that already has values was hidden on purpose. It stays hidden and still
    // gives Done, so callers have to ask IsVisible again if that matters to them.
    if (kategorien.IsVisible(kategorie) || !kategorien.GetKostCategories(kategorie)->Werte().empty())
        return Status::Done;
    kategorien.SetVisible(kategorie, true);
    const Status gezeigt = kategorien.WriteXmlSettings();
    // Takes the switch back when the settings could not be written, so that memory does not show a
    // category that is stored as hidden.
    if (!gezeigt.Ok()) kategorien.SetVisible(kategorie, false);
    return gezeigt;
}

} // namespace

// A number of 0 means that the record has no such object. Either switch is enough for cost
// centres: with `aktualisiereNamen` alone an existing one is updated, while an absent one is
// reported instead of created.
void Stammdatenimport::Uebernimm(Importsatz& satz) {
    if (m_lauf.format.legeKostenartenAn && satz.koa) UebernimmKostenart(satz);
    if ((m_lauf.format.legeKostenstellenAn || m_lauf.format.aktualisiereNamen) && satz.kst)
        UebernimmKostenstelle(satz);
}

// --- cost types: what has a name keeps it

void Stammdatenimport::UebernimmKostenart(Importsatz& satz) {
    const auto nummer = static_cast<std::int32_t>(satz.koa);
    Ref<TKostZeile> zeile;
    if (!m_lauf.kreis.GetZeile(zeile.Out(), nummer).Ok()) {
        if (!m_lauf.kreis.GetZeilenVerwaltung()->CreateZeile(zeile.Out(), nummer, TKostZeile::Kostenart).Ok())
            return satz.Vermisse("Zeile", satz.koa);
        satz.importiert = true;
        GetMessageQueue().Info() << "Kostenart Nummer " << nummer << " wurde automatisch angelegt.";
    }
    // Only empty names are filled, whatever `aktualisiereNamen` says; that switch matters for cost
    // centres alone. A row just created reaches Sichere even with an empty list, since being new
    // is reason enough to save it.
    Aenderungen<TKostZeile> neu;
    if (!satz.koaBez.IsEmpty() && zeile->GetBezeichnung(-1).IsEmpty())
        neu.push_back([&](TKostZeile& each) { each.SetBezeichnung(satz.koaBez); });
    if (!satz.koaKurzBez.IsEmpty() && KurzBez(*zeile).IsEmpty())
        neu.push_back([&](TKostZeile& each) { each.SetKurzBez(satz.koaKurzBez); });
    Sichere(*zeile, neu, m_lauf, satz);
}

// --- cost centres

Ref<TKostStelle> Stammdatenimport::LegeKostenstelleAn(Importsatz& satz) {
    const auto nummer = static_cast<std::int32_t>(satz.kst);
    // "A" sets both flags, "B" only `bereich`, and anything else gives an ordinary cost centre.
    // The automatic kind is therefore an area with two more settings.
    const bool automatisch = satz.kstType == "A", bereich = automatisch || satz.kstType == "B";
    Ref<TKostStelle> stelle;
    // The caller tests the reference, not a status, and reports the cost centre as missing if it
    // is null.
    if (!m_lauf.kreis.GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), nummer).Ok()) return stelle;
    satz.importiert = true;
    Aenderungen<TKostStelle> neu;
    if (m_lauf.kreis.IsTraegerRng()) neu.push_back([](TKostStelle& each) { each.SetVortrag(true); });
    if (bereich) neu.push_back([](TKostStelle& each) { each.SetBereich(true); });
    if (automatisch) {
        neu.push_back([](TKostStelle& each) {
            each.SetTraegerFkt(1);
            each.SetBereichAutoFilterIndex(1);
        });
    }
    // Saved here with its kind alone. Names, dates and categories follow in the second Sichere of
    // UebernimmKostenstelle, which treats the new cost centre like one found.
    Sichere(*stelle, neu, m_lauf, satz);
    GetMessageQueue().Info() << (automatisch ? "Automatikbereich"
                                 : bereich   ? "Bereich"
                                             : "Kostenstelle")
                             << " Nummer " << nummer << " wurde automatisch angelegt.";
    return stelle;
}

void Stammdatenimport::UebernimmKostenstelle(Importsatz& satz) {
    const Buchungsformat& format = m_lauf.format;
    m_lauf.PruefeSicht(satz); // who is responsible for a cost centre sees it
    // PruefeSicht marks the record instead of returning a result, so the mark has to be read
    // before the cost centre is touched.
    if (satz.verworfen) return;
    Ref<TKostStelle> stelle;
    if (!m_lauf.kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(satz.kst)).Ok() &&
        format.legeKostenstellenAn) {
        if (!m_lauf.SiehtAlle()) // it could be an area of others
            return satz.Verwirf("Kostenstellen legt an, wer alle sehen darf. Die Kostenstelle " +
                                PtString(satz.kst) + " ist nicht vorhanden.");
        stelle = LegeKostenstelleAn(satz);
    }
    if (!stelle) return satz.Vermisse("Kostenstelle", satz.kst);

    Aenderungen<TKostStelle> neu;
    // An empty value in the file never clears anything, and an equal one causes no change and so
    // no lock. With "Lager" in the file, an empty name is always filled, while "Werk" is replaced
    // only under `aktualisiereNamen`.
    const auto gilt = [&](const auto& wert, const auto& bisher) {
        return !IsLeer(wert) && !(wert == bisher) && (IsLeer(bisher) || format.aktualisiereNamen);
    };
    const PtString name = stelle->GetBezeichnung(-1);
    // The placeholder name counts as empty, so a real name replaces it even where the format does
    // not update names.
    if (gilt(satz.kstBez, name == "Automatische Anlage" ? PtString() : name))
        neu.push_back([&](TKostStelle& each) { each.SetBezeichnung(satz.kstBez); });
    if (gilt(satz.verantwortlich, stelle->GetVerantwortlicher()))
        neu.push_back([&](TKostStelle& each) { each.SetVerantwortlicher(satz.verantwortlich); });
    if (gilt(satz.kstKurzBez, KurzBez(*stelle)))
        neu.push_back([&](TKostStelle& each) { each.SetKurzBez(satz.kstKurzBez); });
    if (gilt(satz.leitKst, stelle->GetLeitKst()))
        neu.push_back([&](TKostStelle& each) { each.SetLeitKst(satz.leitKst); });
    if (gilt(satz.startdatum, stelle->GetStartDate()))
        neu.push_back([&](TKostStelle& each) { each.SetStartDate(satz.startdatum); });
    if (gilt(satz.notiz, Kommentar(*stelle)))
        neu.push_back([&](TKostStelle& each) { (void)each.SetKommentar(satz.notiz); });
    if (format.aktualisiereNamen && IsAndererStand(*stelle, satz, format))
        neu.push_back([&](TKostStelle& each) { each.SetAbgerechnet(satz.IsAbgerechnet(), satz.sperrdatum); });
    // A flag has no empty state that `gilt` could test. The column itself must be present, or
    // every file without it would reset the flag.
    if (format.aktualisiereNamen && format.Enthaelt(Importfeld::Vorjahresvortrag) &&
        stelle->IsVortrag() != satz.IsVortrag())
        neu.push_back([&](TKostStelle& each) { each.SetVortrag(satz.IsVortrag()); });
    for (std::size_t art = 0; art < Importsatz::Kategorien; ++art) {
        // This may already create a new value in the category management, before the cost centre
        // is locked, and that value does not depend on the save below.
        const std::optional<std::uint32_t> wert = Kategorie(art, satz);
        const auto kategorie = static_cast<std::int32_t>(art);
        // Captured by value, unlike the changes above: `kategorie` and `wert` end with each pass
        // of the loop, but the function runs in Sichere after it.
        if (wert && *wert != stelle->GetKostCategory(kategorie))
            neu.push_back([=](TKostStelle& each) { (void)each.SetKostCategory(kategorie, *wert); });
    }
    Sichere(*stelle, neu, m_lauf, satz);
}

// The value of a category that the record gives, 0 to take it away; none where it stays as it is.
std::optional<std::uint32_t> Stammdatenimport::Kategorie(std::size_t art, Importsatz& satz) {
    const PtString& text = satz.kategorien[art];
    // Counts on from Kategorie1, so the category fields must stay contiguous and in order in
    // Importfeld: `art` 3 gives the fourth one.
    const auto feld = static_cast<Importfeld>(static_cast<std::size_t>(Importfeld::Kategorie1) + art);
    constexpr std::size_t vomProgramm = TKostSKR51Kfz::Teile; // so many the car trade has in common
    if (text.IsEmpty()) {
        // An empty cell clears the category only if the format updates categories and has this
        // column. The leading categories are also spared where TKostSKR51Kfz provides them for
        // this cost centre.
        const bool leeren = m_lauf.format.aktualisiereKategorien && m_lauf.format.Enthaelt(feld) &&
                            !(art < vomProgramm && TKostSKR51Kfz::SagtKategorien(m_lauf.kreis, satz.kst));
        return leeren ? std::optional(0u) : std::nullopt;
    }
    // Once that program has run, the leading categories accept only values that already exist;
    // `anlegen` then also keeps a hidden category from being shown.
    const bool anlegen = !(m_lauf.kreis.IsCareProgramSkr51AlreadyExecuted() && art < vomProgramm);
    TKostCategoriesMgmt& kategorien = *m_lauf.kreis.GetKostCategoriesMgmt();
    const auto kategorie = static_cast<std::int32_t>(art);
    const Status gezeigt = anlegen ? NimmInGebrauch(kategorien, kategorie) : Status();
    if (!gezeigt.Ok()) {
        m_lauf.Beanstande(gezeigt, "Die Kategorien werden gerade an einem anderen Platz bearbeitet.", satz);
        return std::nullopt;
    }
    std::uint32_t nummer = 0;
    if (kategorien.GetKostCategoryNumber(kategorie, text, nummer, anlegen).Ok()) return nummer;
    if (anlegen && !kategorien.IsVisible(kategorie)) return std::nullopt; // somebody hid it
    satz.Beanstande(
        "Kostenstelle " + PtString(satz.kst) + ", Kategorie " + kategorien.GetTitle(kategorie) +
        ", Ausprägung " + text +
        (anlegen ? ": Die Ausprägung konnte nicht angelegt werden."
                 : ": Die Sonderfunktion für SKR51 Kfz-Branche wurde\u00A0im Firmenstamm aktiviert. Dadurch "
                   "sind die Kategorien 1 - 5\u00A0durch einen\u00A0Import nicht veränderbar. Eine Neuanlage "
                   "einer Ausprägung ist somit nur für die Kategorien 6 - 10 möglich."));
    return std::nullopt;
}

} // namespace zerna
