/*
 * Finds the texts around a report: its name, that of its plan alternative, and the comment on a
 * planning year. The two names start from the item id in the request and the settings stored for
 * it in the document. The comment depends on the project's forecast date instead. An unset answer
 * differs from an empty one, which is a valid text.
 */
#include "berichtstexte.h"

#include "dokumentbericht.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "utilbox/filesystemtool.h"

inline namespace zerna {

using namespace hostitems;

namespace {

// Without a definition of its own it bears the name of its kind, which a unit may change for one of them.
PtString Standardname(TKostKreis* kreis, const PtString& item) {
    if (item.IsEmpty()) return {};
    const std::int32_t art = ControlReportConst(item);
    PtString name;
    // Just the deviation analysis asks the unit. An empty name there falls back to the common name
    // of the kind.
    if (art == Abweichungsanalyse && kreis) kreis->GetBezeichnungAW(name);
    return name.IsEmpty() ? ControlReportName(art) : name;
}

Ref<TKostWJ> Kommentarjahr(TKostProjectImp& project) {
    PtDate prognose(0);
    (void)project.GetPrognoseDatum(prognose);
    Ref<TKostWJ> wj;
    // The year is looked up in unit 0. Without that unit or a matching year the reference stays
    // null, which Plankommentar reports as Failed.
    if (TKostKreis* const kreis = project.GetKostKreis(0)) (void)kreis->GetKostWJAt(prognose, wj.Out());
    return wj;
}

PtString Kommentardatei(const TKostWJ& wj) {
    const Path datei = TFileSystemTool::GetTempFileName("*.RTF");
    // On success the file stays, and nothing here deletes it later. If writing fails it is
    // removed, and the empty name tells the caller.
    if (!datei.IsEmpty() && wj.WriteKommentarBericht(datei).Ok()) return datei.Text();
    (void)TFileSystemTool::DeleteFile(datei);
    return {};
}

} // namespace

StrmFmt hostitems::Berichtsname(TKostProjectImp& project, const Berichtsdokument& dokument,
                                const PtString& text, std::int32_t sprache) {
    const Berichtsanfrage anfrage = Berichtsanfrage::Read(text);
    const QZXMLItem* const wunsch = dokument.Eigenschaften(anfrage.propID);
    const PtString eigener = wunsch ? wunsch->Get("auswertungsbez") : PtString();
    if (text.Contains("Bezeichnung") && !eigener.IsEmpty()) return eigener;

    TKostKreis* const kreis = Dokumentkreis(project, anfrage, wunsch);
    const std::int32_t nummer = wunsch ? wunsch->GetInt("auswertungsnummer", -1) : -1;
    // Missing settings and a missing number both end up as -1 and get the name of the kind. 0 is a
    // valid number and is looked up like the others.
    if (nummer < 0)
        return project.GetTranslation(Standardname(kreis, dokument.Name(anfrage.propID)), sprache);
    Ref<TKostAuswertung> auswertung;
    if (kreis) (void)TKostAuswertungen(*kreis).Get(static_cast<std::uint32_t>(nummer), auswertung.Out());
    // A number without an evaluation gives an empty text and does not fall back to the name of the
    // kind.
    return auswertung ? auswertung->GetBezeichnung(sprache) : PtString();
}

StrmFmt hostitems::Alternativenname(TKostProjectImp& project, const Berichtsdokument& dokument,
                                    const PtString& text, std::int32_t sprache) {
    const QZXMLItem* const wunsch = dokument.Eigenschaften(Berichtsanfrage::Read(text).propID);
    const std::int32_t nummer = wunsch ? wunsch->GetInt("simulation", 0) : 0;
    PtString name, kurz;
    const bool gefragt = nummer >= 1 && text.Contains("Bezeichnung");
    // The call returns the number it found a name for. If that is not the one asked for, the name
    // belongs to something else and is not shown.
    if (!gefragt || project.GetSimulationBez(nummer, name, kurz, sprache) != nummer) return {};
    return "(" + name + ")";
}

Status hostitems::Plankommentar(TKostProjectImp& project, const PtString& anfrage, StrmFmt& antwort) {
    antwort = "";
    // Has to come first: the path in such a request may itself contain "Text" or another of the
    // words below. It also needs no year.
    if (anfrage.Contains("Init")) return anfrage.Contains("-Path=") ? Status::Done : Status::Failed;
    const Ref<TKostWJ> wj = Kommentarjahr(project);
    if (!wj) return Status::Failed;
    if (anfrage.Contains("WJStart"))
        antwort = StrmFmt(wj->GetBeginn(), 2);
    else if (anfrage.Contains("WJEnde"))
        antwort = StrmFmt(wj->GetEnde(), 2);
    else if (anfrage.Contains("Text"))
        antwort = Kommentardatei(*wj);
    // Unknown requests and a comment file that could not be written both arrive here with the
    // empty text from the start.
    return antwort.Text().IsEmpty() ? Status::Failed : Status::Done;
}

} // namespace zerna
