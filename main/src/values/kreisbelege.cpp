// The vouchers behind the figures of a unit: which fiscal years, cost centres and rows are asked. A fiscal
// year answers for all of its cost centres with one question to the database.
#include "project/kostkreis.h"

#include "costcentres/stellenverwaltung.h"
#include "fwcore/multibereich.h"
#include "fwcore/tmandant.h"
#include "project/kostwj.h"
#include "project/progress.h"
#include "project/tkostprojectimp.h"
#include "rows/kostkennzahl.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/messagequeue.h"
#include "utilbox/numbers.h"
#include "values/belegliste.h"
#include "values/kostumlage.h"
#include "values/wertecontent.h"

#include <algorithm>
#include <cmath>
#include <limits>

// Answers questions about vouchers in three steps: Teile cuts the period into parts of fiscal
// years, NachSicht splits the cost centres into visible and hidden ones, and Abfrage turns the
// remaining conditions into a query. What belongs to hidden centres is looked up only to decide on
// a warning and does not reach the caller's list. A text search runs as one query over the years
// and gives no such warning. A compact project and the allocation values take another path and are
// read from the content of each year.
inline namespace zerna {

namespace {

using Nummern = std::vector<std::uint32_t>;

// The part of a fiscal year that a question covers.
struct Jahresteil {
    Ref<TKostWJ> wj;
    // The months form a half-open range counted within the year: with 2 and 5 the third, fourth
    // and fifth month are covered. Only the allocation values use them; voucher queries take their
    // limits from the dates of the question.
    std::int32_t vonMonat; // from 0
    std::int32_t bisMonat; // left out
    bool nurVortrag;       // asked only for what was carried forward

    bool Covers(const TKostStelle& stelle) const { return !nurVortrag || stelle.IsVortrag(); }
};

// Oldest first; none where the end lies in no fiscal year.
std::vector<Jahresteil> Teile(TKostKreis& kreis, const PtDate& von, const PtDate& bis) {
    std::vector<Jahresteil> teile;
    Ref<TKostWJ> letztes;
    // An end outside every fiscal year leaves the list empty, which most callers report as Failed.
    if (!kreis.GetKostWJAt(bis, letztes.Out()).Ok()) return teile;
    for (const Ref<TKostWJ>& wj : kreis.AlleWJ()) {
        const bool isLetztes = wj == letztes;
        // The year of the end is always taken, an earlier one only if it ends in the month of the
        // start or later. A start outside the year gives month 0, and an earlier year runs to its
        // last period. Without a start, the years before the last are asked only for what they
        // carried forward.
        if (isLetztes || von.Monat() <= wj->GetEnde().Monat())
            teile.push_back({wj, wj->IsInWJ(von) ? wj->MonatOf(von) : 0,
                             isLetztes ? wj->MonatOf(bis) + 1 : wj->GetAnzahlPerioden(),
                             von.IsEmpty() && !isLetztes});
        // AlleWJ has to deliver the years in ascending order, since whatever comes after the year
        // of the end is dropped here.
        if (isLetztes) break;
    }
    return teile;
}

// The numbers in ranges, or all, of what fits.
template<class V, class F> Nummern InBereichen(V& verwaltung, const PtString& bereiche, F fits) {
    Nummern nummern;
    auto grenzen = TMultiBereich::Read(bereiche);
    // An empty text stands for all numbers, so whatever Read made of it is replaced by the full
    // range.
    if (bereiche.IsEmpty()) grenzen = {{0, std::numeric_limits<std::uint32_t>::max()}};
    for (const auto& [von, bis] : grenzen) {
        for (const auto& each : verwaltung.Bereich(von, bis))
            if (fits(*each)) nummern.push_back(each->GetNummer());
    }
    // Ranges may overlap: 1 to 5 and 3 to 8 deliver 3, 4 and 5 twice. Sorting has to come first
    // because unique only removes equal neighbours.
    std::ranges::sort(nummern);
    nummern.erase(std::ranges::unique(nummern).begin(), nummern.end());
    return nummern;
}

// Selector 0 lets every centre pass and an unknown one lets none pass. Selector 1 is the only one
// that also takes centres not settled at all.
bool FitsAbrechnung(const TKostStelle& stelle, std::int32_t abgerechnet, const PtDate& monat) {
    switch (abgerechnet) {
    case 0:
        return true;
    case 1:
        return !stelle.IsAbgerechnet() || stelle.IsAbgerechnetAuswMon(monat, 2);
    case 2:
        return stelle.IsAbgerechnetAuswMon(monat, 1);
    case 3:
        return stelle.IsAbgerechnetAuswMon(monat, 0);
    default:
        return false;
    }
}

// Vouchers tell what their cost centre has, so they are for those who may see it.
struct NachSicht {
    // Without a restricted user every number counts as visible, even one that no centre has. With
    // one, a number that cannot be looked up goes to the hidden ones, as no right can be checked
    // for it. Both lists keep the order of the input.
    NachSicht(TKostKreis& kreis, const Nummern& stellen) {
        const PtBase* const base = kreis.GetMandantBase();
        const auto nutzer = base ? Sichtbeschraenkung(*base) : std::nullopt;
        for (const std::uint32_t nummer : stellen) {
            Ref<TKostStelle> stelle;
            const bool darf =
                !nutzer || (kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(nummer)).Ok() &&
                            stelle->HasUserRight(*nutzer));
            (darf ? sichtbar : verborgen).push_back(nummer);
        }
    }

    Nummern sichtbar, verborgen;
};

void MeldeVerborgene() {
    GetMessageQueue().Warn() << "Es fehlen Belege von Kostenstellen, die Sie nicht sehen dürfen.";
}

// The list is taken by value, so the caller keeps the full one. Numbers without a centre drop out
// as well.
Nummern MitVortrag(TKostKreis& kreis, Nummern stellen) {
    std::erase_if(stellen, [&](std::uint32_t nummer) {
        Ref<TKostStelle> stelle;
        return !kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(nummer)).Ok() || !stelle->IsVortrag();
    });
    return stellen;
}

// One hit is enough: in the booking text, in the voucher number or in the amount.
void Suche(PtQuery<KostBeleg>& abfrage, const PtString& text) {
    abfrage.AnyOf([&](PtQuery<KostBeleg>& eines) {
        eines.Match(&KostBeleg::m_BuchungsText, "*" + text + "*");
        eines.Match(&KostBeleg::m_BelegNr, "*" + text + "*");
        // The amount is sought with both signs: a text read as 12.5 finds 12.5 and -12.5. Text
        // that is no number becomes 0 and adds no amount condition, otherwise every search for a
        // word would also find the vouchers with amount zero.
        const double betrag = std::abs(ParseAmount(text.Utf8(), ',', '.').value_or(0));
        for (const double each : {betrag, -betrag})
            if (betrag != 0) eines.Set(&KostBeleg::m_Betrag, Gerundet(each));
    });
}

PtQuery<KostBeleg> Abfrage(PtQuery<KostBeleg> abfrage, const Belegfrage& frage) {
    // Whole months are asked: 15 March to 10 April covers all of March and April. Day 31 closes
    // shorter months too, so their length need not be known. Without an end there is no date
    // condition, even if a start is given.
    if (!frage.bis.IsEmpty())
        abfrage.Set(&KostBeleg::m_Buchungsdatum, frage.von.Monat(), Op::GreaterEqual)
            .Set(&KostBeleg::m_Buchungsdatum, PtDate(frage.bis.m_sJahr, frage.bis.m_bMonat, 31),
                 Op::LessEqual);
    // A missing list means no limit on the rows, while an empty one is still passed on as a
    // condition. Likewise an account of 0 is a condition and only negative numbers mean none.
    if (frage.zeilen) abfrage.Among(&KostBeleg::m_KostenArt, *frage.zeilen);
    if (frage.konto > -1) abfrage.Set(&KostBeleg::m_dKonto, frage.konto);
    if (frage.art != Belegfrage::Alle)
        abfrage.Set(&KostBeleg::m_WerteArt, TKostBelegInfo::Mengenbeleg,
                    frage.art == Belegfrage::NurMengen ? Op::Equal : Op::NotEqual);
    return abfrage;
}

PtQuery<KostBeleg> ImJahr(TKostWJ& wj, const Nummern& stellen, const Belegfrage& frage) {
    return Abfrage(wj.GetWerteContent()->GebuchteBelege(0, 0), frage)
        .Among(&KostBeleg::m_KostenStelle, stellen);
}

// The keys are added behind those already set, so the order of calls decides their rank.
// SortByStelle relies on this to put the cost centre in front and the kind of value at the end.
PtQuery<KostBeleg>& SortByBeleg(PtQuery<KostBeleg>& abfrage) {
    return abfrage.SortBy(&KostBeleg::m_KostenArt)
        .SortBy(&KostBeleg::m_Buchungsdatum)
        .SortBy(&KostBeleg::m_BelegDatum)
        .SortBy(&KostBeleg::m_BelegNr);
}

PtQuery<KostBeleg>& SortByStelle(PtQuery<KostBeleg>& abfrage) {
    return SortByBeleg(abfrage.SortBy(&KostBeleg::m_KostenStelle)).SortBy(&KostBeleg::m_WerteArt);
}

// All texts have to be read, in one pass. Few pass the first condition.
Status SucheNachText(TKostKreis& kreis, const std::vector<Jahresteil>& teile, const Nummern& stellen,
                     const Belegfrage& frage, PtOnDemandSet<KostBeleg>& belege) {
    if (stellen.empty()) return Status::Done;
    PtQuery<KostBeleg> abfrage = TKostWerteContent::GebuchteBelege();
    Suche(abfrage, frage.suche);
    // The years are alternatives to each other, but together they are one more condition beside
    // the text.
    abfrage.AnyOf([&](PtQuery<KostBeleg>& jahr) {
        for (const Jahresteil& teil : teile) jahr.Set(&KostBeleg::m_TopfIDWJ, teil.wj->TopfId());
    });
    // A damaged one may say a year that nobody has.
    TKostKreis& anderer = *kreis.GetProject()->GetKostKreis(1 - kreis.GetKostKreisNr());
    if (teile.empty() && !anderer.IsNew())
        for (const Ref<TKostWJ>& wj : anderer.AlleWJ())
            abfrage.Set(&KostBeleg::m_TopfIDWJ, wj->TopfId(), Op::NotEqual);
    // The centres become a condition only if the question names them or the user is restricted.
    // Otherwise vouchers whose centre number is unknown are found too.
    if (frage.stellen || Sichtbeschraenkung(*kreis.GetMandantBase()))
        abfrage.Among(&KostBeleg::m_KostenStelle, stellen);
    abfrage = Abfrage(abfrage, frage).WithoutIndex().SortBy(&KostBeleg::m_BelegDatum).First(frage.hoechstens);
    return abfrage.Run(*kreis.GetMandantBase(), belege);
}

Status SucheBelege(TKostKreis& kreis, const std::vector<Jahresteil>& teile, const Nummern& stellen,
                   const Belegfrage& frage, PtOnDemandSet<KostBeleg>& belege) {
    if (stellen.empty()) return Status::Done;
    const Nummern mitVortrag = MitVortrag(kreis, stellen);
    PtOnDemandSet<KostBeleg> gefunden;
    for (const Jahresteil& teil : teile) {
        // Years before the start of the question normally concern only centres that carry forward.
        // Sorted by origin, they are asked for all centres.
        const bool nurVortrag = teil.nurVortrag && frage.folge != Belegfrage::NachHerkunft;
        PtQuery<KostBeleg> abfrage = ImJahr(*teil.wj, nurVortrag ? mitVortrag : stellen, frage);
        if (frage.folge == Belegfrage::NachHerkunft) {
            abfrage.SortBy(&KostBeleg::m_Herkunft).SortBy(&KostBeleg::m_dKonto);
            SortByBeleg(abfrage).SortBy(&KostBeleg::m_KostenStelle).SortBy(&KostBeleg::m_WerteArt);
        }
        PtOnDemandSet<KostBeleg> imJahr;
        if (const Status asked = abfrage.Run(*kreis.GetMandantBase(), imJahr); !asked.Ok()) return asked;
        gefunden.Append(imJahr);
    }
    // Each year was asked separately, so a centre with vouchers in two years would appear in two
    // places. Sorting by centre therefore has to wait until all years are together; the other
    // orders stay grouped by year.
    if (frage.folge == Belegfrage::NachStelle) {
        PtQuery<KostBeleg> sortiert;
        if (const Status sorted = gefunden.Query(SortByStelle(sortiert), gefunden); !sorted.Ok())
            return sorted;
    }
    // The caller's set is filled only now, so a query that fails halfway leaves it as it was.
    belege.Append(gefunden);
    return Status::Done;
}

} // namespace

Nummern TKostKreis::Belegstellen(const PtString& bereiche, std::int32_t abgerechnet, const PtDate& monat) {
    // Centres that are ranges are left out here; GetAllBelege resolves such a range into the
    // centres below it.
    return InBereichen(*GetStellenVerwaltung(), bereiche, [&](const TKostStelle& stelle) {
        return !stelle.IsBereich() && FitsAbrechnung(stelle, abgerechnet, monat);
    });
}

Nummern TKostKreis::Belegzeilen(const PtString& bereiche) {
    return InBereichen(*GetZeilenVerwaltung(), bereiche, IsBebuchbar);
}

Status TKostKreis::GetBelegzeilen(std::uint32_t nummer, Nummern& zeilen) {
    // Number 0 stands for all rows that can be booked on. Any other number stands for itself, even
    // if no such row is found.
    zeilen = nummer ? Nummern{nummer} : Belegzeilen({});
    Ref<TKostZeile> zeile;
    (void)GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer));
    const auto kennzahl = zeile.As<TKostKennZahl>();
    if (!kennzahl) return Status::Done;
    // A key figure is replaced by the rows its calculation draws on, so its own number must not
    // stay in the list.
    zeilen.clear();
    return kennzahl->GetRechenTree().KostenartenlisteFuerBelege(*this, zeilen);
}

Status TKostKreis::GetBelege(const Belegfrage& frage, PtOnDemandSet<KostBeleg>& belege) {
    (void)m_project->GetMandant()->RefreshLoaded();
    const std::vector<Jahresteil> teile = Teile(*this, frage.von, frage.bis);
    const bool nachText = !frage.suche.IsEmpty();
    // Only a text search without an end may go on without fiscal years. One whose end lies in no
    // year fails like any other question.
    if (teile.empty() && !(nachText && frage.bis.IsEmpty())) return Status::Failed;
    Nummern alle = frage.stellen ? *frage.stellen : Belegstellen({});
    // Adds vouchers with centre number 0, and keeps the list from being empty in a unit without
    // centres, where SucheNachText would return at once.
    if (nachText && !frage.stellen) alle.push_back(0);
    const NachSicht stellen(*this, alle);
    // That hidden ones have a name or an amount would tell as much as they do.
    if (nachText) return SucheNachText(*this, teile, stellen.sichtbar, frage, belege);
    PtOnDemandSet<KostBeleg> verborgene;
    // The hidden centres are asked first and into a set of their own. If that fails, the visible
    // ones are not asked and the error is returned.
    Status found = SucheBelege(*this, teile, stellen.verborgen, frage, verborgene);
    if (!verborgene.IsEmpty()) MeldeVerborgene();
    if (found.Ok()) found = SucheBelege(*this, teile, stellen.sichtbar, frage, belege);
    return found;
}

// Hands out the query for the visible centres without running it. It covers only the fiscal year
// in which the end lies, even if the start is earlier.
Status TKostKreis::GetBelegabfrage(const Belegfrage& frage, PtQuery<KostBeleg>& abfrage) {
    Ref<TKostWJ> wj;
    if (!GetKostWJAt(frage.bis, wj.Out()).Ok()) return Status::Failed;
    const NachSicht stellen(*this, frage.stellen ? *frage.stellen : Belegstellen({}));
    abfrage = ImJahr(*wj, stellen.sichtbar, frage);
    SortByStelle(abfrage);
    if (stellen.verborgen.empty()) return Status::Done;
    PtOnDemandSet<KostBeleg> verborgener;
    // One voucher is enough to know that something is missing, so no more are fetched.
    const Status asked = ImJahr(*wj, stellen.verborgen, frage).First(1).Run(*GetMandantBase(), verborgener);
    if (!verborgener.IsEmpty()) MeldeVerborgene();
    return asked;
}

Status TKostKreis::GetBelege(const Belegfrage& frage, TKostBelegContainer& liste) {
    if (m_project->IsCompact()) {
        const std::vector<Jahresteil> teile = Teile(*this, frage.von, frage.bis);
        const Nummern alle = frage.stellen ? *frage.stellen : Belegstellen({});
        const NachSicht stellen(*this, alle);
        // AppendBelege receives the question and not the list of visible centres, so it could not
        // leave out the hidden ones. A single hidden centre therefore means a warning and an
        // unchanged list, still reported as Done.
        if (!stellen.verborgen.empty()) {
            MeldeVerborgene();
            return Status::Done;
        }
        const bool mitVortrag = !MitVortrag(*this, alle).empty();
        for (const Jahresteil& teil : teile)
            if (mitVortrag || !teil.nurVortrag) teil.wj->GetWerteContent()->AppendBelege(frage, liste);
        return teile.empty() ? Status::Failed : Status::Done;
    }
    PtOnDemandSet<KostBeleg> belege;
    if (const Status found = GetBelege(frage, belege); !found.Ok()) return found;
    TProgress anzeige("Belege ermitteln", belege.Count(), 100);
    // Collected apart from the list, so that stopping halfway adds nothing to it.
    std::vector<Ref<TAbstractBeleg>> neue;
    for (const Ref<KostBeleg>& beleg : belege) {
        neue.push_back(MakeRef<TKostBelegInfo>(beleg.Get()));
        if (!anzeige.Step()) return Status::Stopped;
    }
    std::ranges::move(neue, std::back_inserter(liste.GetList()));
    return Status::Done;
}

Status TKostKreis::GetAllBelege(std::uint32_t kst, std::uint32_t nummer, Belegfrage frage,
                                TKostBelegContainer& liste) {
    (void)m_project->GetMandant()->RefreshLoaded();
    Ref<TKostStelle> stelle;
    Ref<TKostZeile> zeile;
    (void)GetStelle(stelle.Out(), static_cast<std::int32_t>(kst));
    (void)GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer));
    // Unless it is manual, an allocation has its values worked out by the content of the years, so
    // they are not sought as vouchers.
    const auto umlage = zeile.As<TKostUmlage>();
    if (umlage && umlage->GetUmlVerfahren() != TKostUmlage::Manuell)
        return GetUmlagenWerte(*umlage, frage.von, frage.bis, liste);

    // The question is a copy, so its centres and rows can be replaced freely. Centre 0 leaves the
    // centres unset, which later means all; a range becomes its members in the report period, and
    // any other number stands for itself.
    frage.stellen.reset();
    if (kst)
        frage.stellen = stelle && stelle->IsBereich()
                            ? stelle->GetUnterKStListNr(*this, frage.berichtVon, frage.berichtBis)
                            : Nummern{kst};
    const Status followed = GetBelegzeilen(nummer, frage.zeilen.emplace());
    return followed.Ok() ? GetBelege(frage, liste) : followed;
}

Status TKostKreis::GetUmlagenWerte(const TKostUmlage& umlage, const PtDate& von, const PtDate& bis,
                                   TKostBelegContainer& liste, std::int32_t abgerechnet) {
    const std::vector<Jahresteil> teile = Teile(*this, von, bis);
    const auto add = [&](const Nummern& stellen, TKostBelegContainer& ziel) {
        for (const std::uint32_t nummer : stellen) {
            Ref<TKostStelle> stelle;
            if (!GetStelle(stelle.Out(), static_cast<std::int32_t>(nummer)).Ok()) continue;
            for (const Jahresteil& teil : teile)
                if (teil.Covers(*stelle))
                    teil.wj->GetWerteContent()->AppendUmlagenWerte(*stelle, umlage, teil.vonMonat,
                                                                   teil.bisMonat, ziel);
        }
    };
    // The end of the period also serves as the month for which the settlement state is judged.
    const NachSicht stellen(*this, Belegstellen({}, abgerechnet, bis));
    TKostBelegContainer verborgene;
    // The values of hidden centres are worked out into a list that is thrown away; only its count
    // matters, for the warning.
    add(stellen.verborgen, verborgene);
    if (verborgene.GetCount() > 0) MeldeVerborgene();
    add(stellen.sichtbar, liste);
    return teile.empty() ? Status::Failed : Status::Done;
}

Status TKostKreis::FillListSubUmlagen(std::uint32_t kst, std::uint32_t umlage, const PtDate& von,
                                      const PtDate& bis, TKostBelegContainer& liste) {
    const std::vector<Jahresteil> teile = Teile(*this, von, bis);
    Ref<TKostStelle> stelle;
    if (teile.empty()) return Status::Failed;
    liste.von = von;
    liste.bis = bis;
    if (!GetStelle(stelle.Out(), static_cast<std::int32_t>(kst)).Ok()) return Status::Failed;
    // Only one centre is asked for here, so a missing right ends the call with its status instead
    // of a warning about gaps.
    if (const Status darf = PruefeSicht(*GetMandantBase(), *stelle); !darf.Ok()) return darf;
    for (const Jahresteil& teil : teile)
        if (teil.Covers(*stelle))
            teil.wj->GetWerteContent()->AppendSubUmlagenWerte(kst, umlage, teil.vonMonat, teil.bisMonat,
                                                              liste);

    liste.RechneSaldo2();
    // The totals must be worked out before this comparison. Signs are ignored, so -100 distributed
    // agrees with a sum of 100. On a difference -2 is returned, with the entries still in the list
    // but no totals in the summary row.
    if (!IsGleich(std::abs(Gerundet(liste.summeBetrag2)), std::abs(Gerundet(liste.verteilt)))) return -2;
    for (const Ref<TAbstractBeleg>& beleg : liste.GetList()) {
        const auto summe = beleg.As<TKostBelegInfoExt>();
        // Only the first summary row receives the totals; a list without one stays as it is and
        // still counts as Done.
        if (!summe || !summe->IsSummenzeile()) continue;
        summe->werte.betrag = liste.saldo;
        summe->werte.betrag2 = liste.summeBetrag2;
        summe->werte.prozent2 = liste.summeProzent2;
        break;
    }
    return Status::Done;
}

} // namespace zerna
