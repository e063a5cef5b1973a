// What people know of planned values: comments on them, and who planned them last. Older databases keep that
// beside the comments.
#include "planning/infoplan.h"

#include "objectdb/ptallset.h"
#include "project/change.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/mandanten.h"
#include "project/progress.h"
#include "utilbox/strmfmt.h"
#include "values/kommentare.h"
#include "values/wertecontent.h"

#include <algorithm>

// Reads, writes, copies and deletes the comments on planned cells, and tells who planned a row
// last. A cell first has to pass SichtbaresWJ, which yields its fiscal year or null; comments are
// then reached through KommentareOf, the stamps of planning through the year's values.
// KonvertierePlanobjekte serves older databases: it walks the comment records of the fiscal years
// and lets Uebertrage move their lists of changes into the value records, where GetAenderungsdaten
// looks for them.
inline namespace zerna {

// Null stands for a negative or hidden alternative, for a cost centre that PruefeStelle refuses
// and for a year that FindWJ does not find. The callers turn it into a failure or a plain no,
// without telling which it was.
Ref<TKostWJ> TKostInfoPlan::SichtbaresWJ(const Planzelle& zelle) const {
    const bool sichtbar = zelle.alternative >= 0 && m_kreis.IsSimulationSichtbar(zelle.alternative) &&
                          PruefeStelle(zelle.kst).Ok();
    return sichtbar ? FindWJ(zelle.jahr) : nullptr;
}

// --- comments

Ref<TKostKommentare> TKostInfoPlan::KommentareOf(const Planzelle& zelle) const {
    const Ref<TKostWJ> wj = SichtbaresWJ(zelle);
    return wj ? MakeRef<TKostKommentare>(m_kreis, zelle.kst, wj.Get()) : nullptr;
}

Status TKostInfoPlan::GetKommentar(PtString& text, const Planzelle& zelle) {
    // Emptied first, so that a cell that may not be seen does not leave the caller with the text
    // of another one.
    text = {};
    const Ref<TKostKommentare> alle = KommentareOf(zelle);
    return alle ? alle->GetKommentar(text, zelle.zeile, zelle.periode, zelle.alternative)
                : Status(Status::Failed);
}

Status TKostInfoPlan::SetKommentar(const PtString& text, const Planzelle& zelle) {
    const Ref<TKostKommentare> alle = KommentareOf(zelle);
    return alle ? alle->SetKommentar(text, zelle.zeile, zelle.periode, zelle.alternative)
                : Status(Status::Failed);
}

namespace {

// Those of the months and of the year.
std::vector<PtString> ReadTexte(TKostKommentare& kommentare, const Planzelle& zelle) {
    // The position in the vector is the period, with the year behind the months. A comment that
    // cannot be read does not stop the others.
    std::vector<PtString> texte(Planzelle::Jahr + 1);
    std::int32_t periode = 0;
    for (PtString& text : texte)
        (void)kommentare.GetKommentar(text, zelle.zeile, periode++, zelle.alternative);
    return texte;
}

bool HasText(const PtString& text) {
    return !text.IsEmpty();
}

} // namespace

bool TKostInfoPlan::AreCommentsAvailable(const Planzelle& zelle) {
    const Ref<TKostKommentare> alle = KommentareOf(zelle);
    return alle && std::ranges::any_of(ReadTexte(*alle, zelle), HasText);
}

Status TKostInfoPlan::DeleteKommentare(const Planzelle& zelle) {
    const Ref<TKostKommentare> alle = KommentareOf(zelle);
    if (!alle) return Status::Failed;
    // The months and the year go together: a failure returns before Commit. Just a status below
    // zero counts as one.
    UnitOfWork unit(*m_kreis.GetMandantBase());
    for (std::int32_t periode = 0; periode <= Planzelle::Jahr; ++periode) {
        const Status deleted = alle->SetKommentar({}, zelle.zeile, periode, zelle.alternative);
        if (deleted < 0) return deleted;
    }
    return unit.Commit();
}

Status TKostInfoPlan::CopyKommentare(const Planzelle& zelle, std::int32_t nachAlternative) {
    Planzelle ziel = zelle;
    ziel.alternative = nachAlternative;
    const Ref<TKostKommentare> alle = KommentareOf(zelle);
    // The target is asked for merely to learn whether the other alternative may be seen. The
    // object of the source writes there too, as SetKommentare is told the alternative.
    if (!alle || !KommentareOf(ziel)) return Status::Failed;
    const PtString herkunft = zelle.alternative == 0
                                  ? PtString(" (Originalplan)")
                                  : " (Alternativplan " + PtString(zelle.alternative) + ")";
    std::vector<PtString> texte = ReadTexte(*alle, zelle);
    // Empty texts stay empty, or the target would show comments that consist of their origin
    // alone. A text that went from the plan to alternative 3 and on from there ends in "
    // (Originalplan) (Alternativplan 3)".
    for (PtString& text : texte)
        if (HasText(text)) text += herkunft;
    const Status copied = alle->SetKommentare(texte, zelle.zeile, nachAlternative);
    return copied < 0 ? copied : Status(Status::Done);
}

// --- who planned the row last

// What was only brought forward was planned by nobody.
Status TKostInfoPlan::GetAenderungsdaten(PtString& text, PtString& user, const Planzelle& zelle) {
    text = user = {};
    const Ref<TKostWJ> wj = SichtbaresWJ(zelle);
    if (!wj) return Status::Failed;
    Ref<TKostWerteKSt> werte;
    const Status found = wj->GetWerteContent()->GetQZWerteKSt(zelle.kst, werte.Out(), false);
    if (!found.Ok()) return found;
    const std::int32_t index = Wertindex::OfAlternative(zelle.alternative);
    KostZeileWert::Werte fix, variabel, menge;
    KostZeileWert stempel;
    const Status read = werte->GetRecord()->GetExtValueRange(fix, variabel, menge, zelle.zeile,
                                                             Wertindex::Art(index, 0), &stempel);
    if (!read.Ok()) return read;
    // Values without a date of change are no failure. The text stays empty where there are no
    // monthly values either, and the user stays empty in both cases.
    if (stempel.m_dateChangeDate.IsEmpty()) {
        if (werte->HasMonate(zelle.zeile, index)) text = "vor Stand 3/2005";
        return Status::Done;
    }
    constexpr const char* arten[] = {"", "A", "I", "H", "B", "K"}; // by eKostDestVal
    // The cast turns a negative kind into a huge number, so one comparison with the size keeps out
    // both ends. Kind 4 puts "B" before the date; a star follows where the dates of change and
    // creation are the same.
    const auto art = static_cast<std::size_t>(stempel.m_sAenderungsart);
    text = (art < std::size(arten) ? arten[art] : "") + StrmFmt(stempel.m_dateChangeDate, 3).Text();
    if (stempel.m_dateChangeDate == stempel.m_dateCreateDate) text += "*";
    user = stempel.m_strChangeUser;
    return Status::Done;
}

namespace {

// Unless somebody has planned the row since.
void Unterschreibe(KostWerteKSt& werte, const KostZeileAenderungsdaten& wer) {
    // Writes the row's own values back with another user and date. A later date in the value
    // record wins over the one from the comments, an equal one does not. Rows whose plan cannot be
    // read are left alone.
    const std::uint16_t plan = Wertindex::Art(Wertindex::OfAlternative(wer.m_nSimulation), 0);
    KostZeileWert::Werte fix, variabel, menge;
    KostZeileWert letzte;
    if (wer.m_nSimulation < 0 ||
        !werte.GetExtValueRange(fix, variabel, menge, wer.m_ulZeile, plan, &letzte).Ok() ||
        letzte.m_dateChangeDate > wer.m_dateChangeDate)
        return;
    // A leading star marks distributed values: "*abc" is stored as user "abc" with DestVerteilung,
    // a plain "abc" with DestBuchung.
    const bool verteilt = wer.m_strChangeUser.StartsWith("*");
    werte.SetValueRange(letzte.m_ulZeile, letzte.m_wArt, letzte.m_dWerte, TKostElementWerte::Monate,
                        wer.m_strChangeUser.Mid(verteilt ? 1 : 0), verteilt ? DestVerteilung : DestBuchung,
                        wer.m_dateChangeDate);
}

// The values themselves stay, so the year behind remains brought forward, and no Wertelauf is needed. Where
// there are no values nothing happens.
Status Uebertrage(KostKommentare& von, PtAllSet<KostWerteKSt> alleWerte) {
    Ref<KostWerteKSt> nach;
    const Status found = alleWerte.Search(nach.Out(), von.m_ulTopfWj, von.m_ulKSt);
    if (!found.Ok()) return found == Status::NotFound ? Status(Status::Done) : found;
    // The list is emptied and the values are signed within nested changes of both records. Without
    // a value record this is not reached, and the comment keeps its list.
    return ChangeRecord(&von, [&] {
        return ChangeRecord(nach.Get(), [&] {
            for (const KostZeileAenderungsdaten& wer : std::exchange(von.m_setAenderungsdaten, {}))
                Unterschreibe(*nach, wer);
        });
    });
}

} // namespace

Status TKostInfoPlan::KonvertierePlanobjekte(std::uint32_t mandant) {
    PtBase& base = *m_kreis.GetMandantBase();
    Status result;
    for (const Ref<TKostWJ>& wj : m_kreis.AlleWJ()) {
        PtOnDemandSet<KostKommentare> alle;
        result |= PtQuery<KostKommentare>().Set(&KostKommentare::m_ulTopfWj, wj->TopfId()).Run(base, alle);
        TProgress progress(NenneMandant("Mandant ", mandant, "Anderer Mandant") +
                               " Controlling Änderungsdatum konvertieren... (WJ " +
                               StrmFmt(wj->GetBeginn(), 7).Text() + " - " + StrmFmt(wj->GetEnde(), 7).Text() +
                               ")",
                           alle.Count(), 0);
        // Failures are gathered in result and do not keep the other records from their turn. After
        // a stop the conversion can be started again, since comments whose list is already empty
        // are passed over.
        for (const Ref<KostKommentare>& kommentare : alle) {
            if (!kommentare->m_setAenderungsdaten.empty())
                result |= Uebertrage(*kommentare, wj->GetWerteContent()->Werte().Records(base));
            if (!progress.Step()) return Status::Stopped;
        }
    }
    return result;
}

} // namespace zerna
