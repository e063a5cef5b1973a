/*
 * Finds out whether carry-forwards still rest on the same basis as when they were last accepted.
 * Grundlage writes everything that counts into one text, such as formulas, area members, planned
 * rates and the cost centres that carry forward, and reduces it to a fingerprint kept in the
 * unit's record. GiltVortragsgrundlage merely compares it with the present one.
 * UebernimmVortragsgrundlage also acts on a difference: it takes back carry-forwards of cost
 * centres that no longer have any, stores the new basis and marks the years as outdated, all in
 * one unit of work.
 */
#include "values/vortragsgrundlage.h"

#include "costcentres/stellenverwaltung.h"
#include "fwcore/kursquelle.h"
#include "kompaktwerte.h"
#include "objectdb/readcopy.h"
#include "objectdb/readfailure.h"
#include "project/change.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "project/verwendungen.h"
#include "rows/kostart.h"
#include "rows/kostkennzahl.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/fingerprint.h"
#include "utilbox/numbers.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textlist.h"
#include "values/wertecontent.h"
#include "values/wertelauf.h"

inline namespace zerna {

using namespace values;

namespace {

// Set together with the first stored basis; until then UebernimmVortragsgrundlage doesn't rely on
// the stored text.
constexpr std::uint32_t einmalBerechnet = 0x80000000;   // of the unit's flags
constexpr std::uint32_t grundlage = 3, vortragende = 4; // among its numbered texts

// Empty for a cost type that has nothing but its amounts.
PtString Rechenweg(const TKostZeile& zeile) {
    if (const auto* const kennzahl = dynamic_cast<const TKostKennZahl*>(&zeile)) {
        PtBlob formel;
        (void)kennzahl->GetXmlFormelBlob(formel);
        // The sign is always appended, so a key figure never gives an empty answer, even with an
        // empty formula.
        return formel.Text() + (kennzahl->IsVorzeichenumkehr() ? "-" : "+");
    }
    const auto* const art = dynamic_cast<const TKostArt*>(&zeile);
    if (!art || art->IsText()) return {};
    if (art->IsStatistik()) return "Menge";
    PtString weg;
    if (art->IsProzPlanung()) {
        std::uint32_t basis = 0;
        std::int32_t planart = 0;
        (void)art->GetBaseLineDep(basis, planart);
        // A cost type planned as a percentage of row 40, in USD and with reversed sign, ends up as
        // "%40USD-".
        weg = "%" + PtString(basis);
    }
    if (art->GetPlaneingabeWaehrung()) weg += art->GetWaehrungISO();
    if (art->GetVorzUmkehr()) weg += "-";
    return weg;
}

// The cost centres of areas that a formula names.
PtString Mitglieder(const TKostKennZahl& kennzahl, TKostKreis& kreis) {
    PtString mitglieder;
    for (const Nennung& nennung : kennzahl.GetLesbareFormel().GetNennungen()) {
        // A negative number stands for the unit the key figure belongs to. Another unit may not be
        // found, hence the test for null below.
        TKostKreis* const genannter =
            nennung.kreis < 0 ? &kreis : kreis.GetProject()->GetKostKreis(nennung.kreis);
        Ref<TKostStelle> stelle;
        if (nennung.art == Nummernart::Stelle && genannter &&
            genannter->GetStelle(stelle.Out(), static_cast<std::int32_t>(nennung.nummer)).Ok())
            for (const std::uint32_t kst : stelle->GetUnterKStListNr(*genannter))
                mitglieder += PtString(kst) + ",";
    }
    return mitglieder;
}

// The planned rates, and which of them each alternative takes.
PtString Plankurse(const KostProjekt& projekt) {
    PtString kurse;
    // Current rates are left out, so a change in them doesn't make carry-forwards outdated.
    for (const Kurs& kurs : Kursquelle::Lesen().kurse)
        if (kurs.art != KursArt::Aktuell)
            kurse += PtString(kurs.waehrung.Value()) + "/" + static_cast<std::int32_t>(kurs.art) + "/" +
                     StrmFmt(kurs.ab, 2).Text() + "/" + ConvertFTOA(kurs.proEuro) + ",";
    for (const Ref<KostAlternativPlan>& plan : projekt.m_setAlternativPlaene)
        kurse += PtString(plan->m_nID) + "/" + plan->m_wFlags + ",";
    return kurse;
}

// What the financial accounting has in all years but the last, where it keeps the amounts. One that it can't
// tell any more has closed as it did.
PtString Fibustand(TKostKreis& kreis) {
    Ref<TKostStelle> einzige;
    (void)kreis.GetStelle(einzige.Out(), static_cast<std::int32_t>(Kompaktwerte::Stelle));
    // In all other cases the basis consists of the first fingerprint alone.
    if (!kreis.GetProject()->IsCompact() || !einzige || !einzige->IsVortrag()) return {};
    const PtString gemerkt = kreis.GetRecord()->m_mapPropDataExt.Text(grundlage);
    std::string text;
    const std::vector<Ref<TKostWJ>> jahre = kreis.AlleWJ();
    // The last year is left out because it has no following year to carry into.
    for (std::size_t jahr = 0; jahr + 1 < jahre.size(); ++jahr) {
        const TKostWerteContent& werte = *jahre[jahr]->GetWerteContent();
        // Takes over the remembered part from its space onwards, so this half of the comparison
        // can't differ: from "4711 815" it returns " 815".
        if (!werte.IsCompact()) return gemerkt.Contains(" ") ? gemerkt.Mid(gemerkt.Find(" ")) : PtString();
        for (const Kontowert& wert : werte.GetKontowerte(Kompaktwerte::Stelle)) {
            text += (PtString(wert.zeile) + " " + wert.monat).Utf8();
            for (const double betrag : wert.werte) text += (" " + ConvertFTOA(betrag)).Utf8();
            text += "\n";
        }
    }
    // The leading space separates the two fingerprints, and the search for it above depends on
    // that.
    return " " + PtString(std::to_string(Fingerprint(text)));
}

// Shared by the list that is stored and by the check of the former ones, so that both judge alike.
bool TraegtVor(const TKostStelle& stelle) {
    return !stelle.IsBereich() && stelle.IsVortrag();
}

// The cost centres that carry forward.
PtString Vortragende(TKostKreis& kreis) {
    std::vector<std::uint32_t> nummern;
    for (const Ref<TKostStelle>& stelle : kreis.GetStellenVerwaltung()->Alle())
        if (TraegtVor(*stelle)) nummern.push_back(stelle->GetNummer());
    return Joined(nummern);
}

// Of those that did so before and don't any more. What the first year opens with stays.
Status NimmVortraegeZurueck(TKostKreis& kreis, const PtString& bisherige) {
    if (bisherige.IsEmpty()) return Status::Done;
    std::vector<std::uint32_t> ehemalige;
    for (const PtString& nummer : bisherige.Split(';')) {
        Ref<TKostStelle> stelle;
        if (!kreis.GetStelle(stelle.Out(), nummer.ToInt()).Ok() || !TraegtVor(*stelle))
            ehemalige.push_back(static_cast<std::uint32_t>(nummer.ToInt()));
    }
    for (const Ref<TKostWJ>& wj : std::vector(kreis.AlleWJ())) {
        if (ehemalige.empty() || wj->GetNummer() == 1) continue;
        Wertelauf lauf(*wj);
        for (const std::uint32_t kst : ehemalige) {
            // Cost centres without a carry-forward in this year are passed over before their
            // values are requested, so they can't cause a Locked.
            if (!wj->IsVortragPerKSt(kst)) continue;
            TKostWerteKSt* const werte = lauf.Werte(kst, false);
            // Leaves without committing this year's run; the caller then doesn't commit its unit
            // of work either.
            if (!werte) return Status::Locked;
            werte->ResetVortrag();
        }
        if (const Status taken = lauf.Commit(); !taken.Ok()) return taken;
    }
    return Status::Done;
}

PtString Grundlage(TKostKreis& kreis) {
    std::string text;
    bool inWaehrung = false;
    for (const Ref<TKostZeile>& zeile : kreis.GetZeilenVerwaltung()->Alle()) {
        const PtString weg = Rechenweg(*zeile);
        // A plain cost type adds nothing, so creating or deleting one leaves the basis as it is.
        if (weg.IsEmpty()) continue;
        text += (PtString(zeile->GetNummer()) + " " + weg + "\n").Utf8();
        if (const auto* const kennzahl = dynamic_cast<const TKostKennZahl*>(zeile.Get()))
            text += Mitglieder(*kennzahl, kreis).Utf8();
        if (const auto* const art = dynamic_cast<const TKostArt*>(zeile.Get()))
            inWaehrung |= art->GetPlaneingabeWaehrung();
    }
    // Rates matter only if at least one cost type is planned in a currency; otherwise a new rate
    // changes nothing here.
    if (inWaehrung) text += Plankurse(*kreis.GetProject()->GetRecord()).Utf8();
    text += Vortragende(kreis).Utf8();
    // The second part is empty or begins with its own space.
    return PtString(std::to_string(Fingerprint(text))) + Fibustand(kreis);
}

} // namespace

// Changes nothing and, unlike the function below, doesn't look at einmalBerechnet.
bool GiltVortragsgrundlage(TKostKreis& kreis) {
    return kreis.GetRecord()->m_mapPropDataExt.Text(grundlage) == Grundlage(kreis);
}

Status UebernimmVortragsgrundlage(TKostKreis& kreis) {
    KostKreis& record = *kreis.GetRecord();
    // Rows and cost centres must be loaded first, since the basis is built from both.
    if (!kreis.GetStammort(StammZeilen) || !kreis.GetStammort(StammKostenstellen)) return Status::Failed;
    const auto vergissWerte = [&] {
        for (const Ref<TKostWJ>& wj : kreis.AlleWJ()) wj->ClearCacheMap();
    };
    if (kreis.GetProject()->IsCompact()) vergissWerte(); // the accounting is read once
    // Has to come after the caches are cleared, because Fibustand reads the amounts of the years.
    const PtString jetzt = Grundlage(kreis);
    // Who opens the client tells of it. Later the next run reads anew.
    if (const Status read = FailedReadOf(record.Base()); !read.Ok())
        return Upkeep::IsUnderWay() ? read : AnswerFailedReadOf(record.Base());
    if (record.m_ulFlags & einmalBerechnet && record.m_mapPropDataExt.Text(grundlage) == jetzt)
        return Status::Done;
    vergissWerte(); // exchange rates are kept there
    // Taking back, storing and marking belong together. If the new basis were stored without the
    // mark, the next run would find it equal and leave old carry-forwards standing.
    UnitOfWork unit(record.Base());
    // Needs the former list, so it runs before the record is overwritten below.
    Status marked = NimmVortraegeZurueck(kreis, record.m_mapPropDataExt.Text(vortragende));
    if (marked.Ok())
        marked = ChangeRecord(&record, [&] {
            record.m_ulFlags |= einmalBerechnet;
            record.m_mapPropDataExt.Set(grundlage, jetzt);
            record.m_mapPropDataExt.Set(vortragende, Vortragende(kreis));
        });
    // Marks the first year, where UpdateVortrag2 begins when it looks for the first outdated one
    // after this call.
    if (marked.Ok()) marked = kreis.SetVortraegeVeraltet();
    return marked.Ok() ? unit.Commit() : marked;
}

} // namespace zerna
