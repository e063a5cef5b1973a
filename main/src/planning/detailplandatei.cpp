/*
 * Writes a detailed plan to a semicolon-separated file and reads such a file back into a plan. The
 * first line carries the plan's place as "name: value" pairs, the second the column names, and the
 * items follow; on the way back the column names decide the kind of plan. Import hands the file to
 * an Einleser, whose steps collect kind, place and year before a unit of work opens and the items
 * are read. The two manager methods at the end repeat this for a list of plans or a folder of
 * files and gather the statuses.
 */
#include "planning/detailplandatei.h"

#include "costcentres/kostenstelle.h"
#include "planinfo.h"
#include "planning/planzeile.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "utilbox/csvfield.h"
#include "utilbox/failedread.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/messagequeue.h"
#include "utilbox/numbers.h"
#include "utilbox/rounding.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textfile.h"
#include "utilbox/textlist.h"

#include <algorithm>

inline namespace zerna {

namespace {

constexpr const char* endung = ".csv";

// What a line has no place for. What looks like these signs is marked.
constexpr std::pair<const char*, const char*> zeichen[] = {
    {"&#", "&#38#"}, {"\r\n", "&#13"}, {"\n", "&#10"}, {"\r", "&#013"}};

// Sets the marks first and leaves the quoting to CsvField. The order of zeichen matters: "&#"
// comes first, so that marks set afterwards are not marked again, and "\r\n" comes before its
// single signs. With no raw line break left in a field, LiesItems can read line by line.
PtString AlsFeld(PtString text, char trenner = ';') {
    for (const auto& [von, nach] : zeichen) text.Replace(von, nach);
    return CsvField(text, trenner);
}
// Undoes the marks in reverse order, so "&#38#" is resolved last. The text "&#10" is written as
// "&#38#10"; no line-break mark matches in that, and the last step restores "&#10" instead of a
// line break.
PtString AusFeld(PtString text) {
    for (auto each = std::rbegin(zeichen); each != std::rend(zeichen); ++each)
        text.Replace(each->second, each->first);
    return text;
}

// "4000/100 Umsatzplanung 2024"
PtString Bezeichnung(Detailplanart art, std::uint32_t zeile, std::uint32_t kst, const PtDate& ende) {
    const PtString text = PtString(zeile) + "/" + PtString(kst) + " " + MerkmaleOf(art).name;
    return MerkmaleOf(art).jeJahr ? text + " " + PtString(ende.m_sJahr) : text;
}

// --- the first line

PtString Titel(const TKostDetailPlan& plan) {
    // Values are quoted against the comma inside the brackets, and the finished line once more
    // against the semicolon. Titelangaben undoes both layers in the opposite order.
    const Detailplanmerkmale& merkmale = MerkmaleOf(plan.GetArt());
    const TKostDetailPlan::Ort& ort = plan.GetOrt();
    std::vector<Titelangabe> angaben{{"WJ-Ende", Planzeile::AlsMonat(plan.GetWJ().GetEnde())},
                                     {"Alternative", ort.alternative},
                                     {"Kostenstelle", ort.kst},
                                     {merkmale.zeile, ort.zeile}};
    plan.SchreibeTitel(angaben);
    PtString text;
    for (const auto& [name, wert] : angaben) AddPart(text, name + ": " + AlsFeld(wert, ','), ", ");
    return CsvField(PtString(merkmale.titel) + " (" + text + ")");
}

// A spreadsheet may have put it in quotes, and empty cells behind it.
std::string OhneZellen(const PtString& zeile) {
    // A quoted line is unwrapped by taking its first cell. Otherwise trailing semicolons are cut:
    // "A;B;;" becomes "A;B", and a line of nothing but semicolons becomes empty, since npos + 1
    // wraps to 0.
    const auto felder = CsvFields(zeile);
    if (zeile.StartsWith("\"") && felder) return felder->front().Utf8();
    const std::string& text = zeile.Utf8();
    return text.substr(0, text.find_last_not_of(';') + 1);
}

// Walks the pairs between the first "(" and the last ")", or through the whole line if there are
// no brackets. In "U (A: 1, B: 2)" ende is 13 and name starts at 3; the value of A is at 6 and its
// comma at 7, so name moves to 9. After B it becomes 15, and the search from there finds nothing.
std::vector<Titelangabe> Titelangaben(const PtString& zeile) {
    const std::string text = OhneZellen(zeile);
    const std::size_t ende = std::min(text.rfind(')'), text.size());
    std::vector<Titelangabe> angaben;
    std::size_t name = text.find('(') + 1;
    for (std::size_t wert; (wert = text.find(": ", name)) < ende;) {
        std::size_t komma = wert += 2;
        // A comma within quotes belongs to the value. A doubled quote flips inZitat twice and so
        // leaves it as it was.
        for (bool inZitat = false; komma < ende && (inZitat || text[komma] != ','); ++komma)
            inZitat ^= text[komma] == '"';
        const auto felder = CsvFields(text.substr(wert, komma - wert), ',');
        angaben.push_back(
            {text.substr(name, wert - 2 - name), felder ? AusFeld(felder->front()) : PtString()});
        name = komma + 2;
    }
    return angaben;
}

// "2025", or "12.2025" behind a fiscal year that ends in 2025, too.
PtString Endjahr(const TKostWJ& wj) {
    // Two fiscal years can end in one calendar year, say in 06.2025 and 12.2025. The earlier keeps
    // "2025" and the later gets its month as well, so that their file names differ.
    const PtDate& ende = wj.GetEnde();
    const bool isZweites = std::ranges::any_of(wj.GetKreis()->AlleWJ(), [&](const Ref<TKostWJ>& anderes) {
        return anderes->GetEnde().m_sJahr == ende.m_sJahr && anderes->GetEnde() < ende;
    });
    return isZweites ? StrmFmt(ende, 5).Text() : PtString(ende.m_sJahr);
}

} // namespace

// Row 4000, cost centre 100, a year ending in 2025 and alternative 2 give "4000", the short name
// of the kind, then "100_2025A2.csv". Alternative 0 adds nothing to the name.
PtString Detailplandatei::NameOf(const TKostDetailPlan& plan) {
    const TKostDetailPlan::Ort& ort = plan.GetOrt();
    const Detailplanmerkmale& merkmale = MerkmaleOf(plan.GetArt());
    PtString name = PtString(ort.zeile) + merkmale.kurzname + PtString(ort.kst);
    if (merkmale.jeJahr) name += "_" + Endjahr(plan.GetWJ());
    if (ort.alternative) name += "A" + PtString(ort.alternative);
    return name + endung;
}

// A target that ends in "/" is a folder: the file is named by NameOf and must not exist yet. A
// target that names a file is checked for its extension, but not for being there already.
Status Detailplandatei::Export(TKostDetailPlan& plan, Path ziel) {
    if (ziel.Text().EndsWith("/")) {
        ziel = ziel / NameOf(plan);
        if (TFileSystemTool::ExistFile(ziel)) {
            GetMessageQueue().Error() << "Datei " << ziel.Text() << " existiert bereits.";
            return SchonDa;
        }
    }
    if (ziel.Extension() != endung) {
        GetMessageQueue().Error() << "Falsche Dateiendung: " << ziel.Text();
        return FalscheEndung;
    }
    TextWriter datei;
    // The status of Open is kept while the lines are written, and Commit is tried only if opening
    // succeeded. A failure of either gives the same answer.
    Status written = datei.Open(ziel);
    datei.Line(Titel(plan));
    datei.Line(MerkmaleOf(plan.GetArt()).spalten);
    for (const std::vector<PtString>& felder : plan.Dateizeilen()) {
        PtString zeile;
        for (const PtString& feld : felder) zeile += (&feld == felder.data() ? "" : ";") + AlsFeld(feld);
        datei.Line(zeile);
    }
    if (written.Ok()) written = datei.Commit();
    if (written.Ok()) return written;
    GetMessageQueue().Error() << "Konnte Datei " << ziel.Text() << " nicht öffnen.";
    return NichtZuOeffnen;
}

// --- reading

namespace {

// Reads one file. The steps pass their results on through the members: LiesKopf sets kind and
// title, the steps after it turn title entries into m_ort and m_jahr, and FindePlan and LiesItems
// use them. It holds references to wj and wie, so both must outlive it.
class Einleser {
public:
    using Jahre = TKostDetailPlan::Jahre;

    Einleser(const Path& datei, TKostWJ& wj, const Detailplanimport& wie)
        : m_name(datei.Text())
        , m_wj(wj)
        , m_wie(wie) {}

    Status Lies(Ref<TKostDetailPlan>& plan);

private:
    Status Melde(const PtString& befund) const {
        GetMessageQueue().Error() << m_name << befund;
        return Status::Failed;
    }
    Status LiesKopf();
    Status FindeStelle();
    Status FindeZeile();
    Status FindeJahr();
    std::int32_t ErsterMonat(const PtDate& ende) const;
    Status FindeAlternative();
    Status FindePlan(Ref<TKostDetailPlan>& plan) const;
    Status NimmGeplanteJahre(Ref<TKostDetailPlan>& plan) const;
    Status LiesItems(TKostDetailPlan& plan);
    Status PruefeFelder(const std::vector<PtString>& felder, const PtString& wo) const;

    TKostKreis& Kreis() const { return *m_wj.GetKreis(); }

    const PtString m_name;
    TKostWJ& m_wj;
    const Detailplanimport& m_wie;
    TextReader m_datei;
    Detailplanart m_art = Detailplanart::Umsatz;
    std::size_t m_zellen = 0; // of the line that names the columns
    std::vector<Titelangabe> m_titel;
    TKostDetailPlan::Ort m_ort;
    // Still null for a plan kept per year when neither the caller nor the title names a year;
    // FindePlan reports that.
    Ref<TKostWJ> m_jahr;
};

Status Einleser::LiesKopf() {
    if (!m_datei.Open(m_name).Ok()) {
        GetMessageQueue().Error() << "Konnte Datei " << m_name << " nicht öffnen.";
        return Status::Failed;
    }
    PtString titel, spalten;
    (void)(m_datei.ReadLine(titel) && m_datei.ReadLine(spalten));
    m_titel = Titelangaben(titel);
    // Counted on the raw line, before OhneZellen cuts the empty cells, because PruefeFelder has to
    // know how far a spreadsheet widened the lines.
    m_zellen = spalten.Split(';').size();
    for (std::int32_t art = 0; art < AnzahlDetailplanarten; ++art) {
        m_art = static_cast<Detailplanart>(art);
        if (MerkmaleOf(m_art).spalten == OhneZellen(spalten)) return Status::Done;
    }
    return Melde(": Detailplan-Typ nicht gefunden / ungültiges Import-Format.");
}

Status Einleser::FindeStelle() {
    const PtString nummer = TextOf(m_titel, "Kostenstelle");
    // A missing entry is no error yet; FindePlan names it after the other steps.
    if (nummer.IsEmpty()) return Status::Done;
    Ref<TKostStelle> stelle;
    if (!Kreis().GetStelle(stelle.Out(), nummer.ToInt()).Ok())
        return Melde(": Kostenstelle " + nummer + " konnte nicht gefunden werden.");
    if (stelle->IsBereich()) return Melde(": Bereiche sind nicht zugelassen. (Nr. " + nummer + ")");
    m_ort.kst = stelle->GetNummer();
    return PruefeSicht(*Kreis().GetMandantBase(), *stelle);
}

Status Einleser::FindeZeile() {
    const PtString nummer = TextOf(m_titel, MerkmaleOf(m_art).zeile);
    if (nummer.IsEmpty()) return Status::Done;
    const Ref<TKostArt> zeile = FindeKostenart(Kreis(), static_cast<std::uint32_t>(nummer.ToInt()));
    if (!zeile) return Melde(": Kostenart " + nummer + " konnte nicht gefunden werden.");
    m_ort.zeile = zeile->GetNummer();
    return Status::Done;
}

Status Einleser::FindeJahr() {
    // The year chosen by the caller comes first and may be null; then the month in the title
    // decides. A plan that is not kept per year takes the year that the import was started with.
    m_jahr = Ref<TKostWJ>::Hold(m_wie.wj);
    if (!MerkmaleOf(m_art).jeJahr) m_jahr = Ref<TKostWJ>::Hold(&m_wj);
    const PtString ende = TextOf(m_titel, "WJ-Ende");
    if (!MerkmaleOf(m_art).jeJahr || ende.IsEmpty()) return Status::Done;
    const std::optional<PtDate> monat = Planzeile::AusMonat(ende);
    if (!monat || (!m_jahr && !Kreis().GetKostWJAt(*monat, m_jahr.Out()).Ok()))
        return Melde(": Wirtschaftsjahr zu Datum " + ende + " konnte nicht gefunden werden.");
    // The month columns count from the start of the fiscal year, so a different first month would
    // shift the values. A file for twelve months up to 12.2024 fits a year that begins in January,
    // but not one that begins in July.
    if (ErsterMonat(*monat) == m_jahr->GetBeginn().m_bMonat) return Status::Done;
    return Melde(": Das Wirtschaftsjahr " + StrmFmt(m_jahr->GetBeginn(), 7).Text() + " - " +
                 StrmFmt(m_jahr->GetEnde(), 7).Text() +
                 " beginnt mit einem anderen Monat als das der Datei, " + "dessen WJ-Ende " + ende + " ist.");
}

// That its columns begin with. What is no year of this unit has twelve months.
std::int32_t Einleser::ErsterMonat(const PtDate& ende) const {
    // A short year of this unit from July to December gives 7. Otherwise the month after the end
    // is taken: 6 gives 7, and 12 gives 12 % 12 + 1 = 1.
    Ref<TKostWJ> wj;
    const bool isEigenes = Kreis().GetKostWJAt(ende, wj.Out()).Ok() && wj->GetEnde().SameMonth(ende);
    return isEigenes ? wj->GetBeginn().m_bMonat : ende.m_bMonat % 12 + 1;
}

Status Einleser::FindeAlternative() {
    TKostProjectImp& project = *Kreis().GetProject();
    // A number given by the caller wins over the title, and an empty text stands for 0, the plan
    // itself. A text of more than two characters is refused before it gets into m_ort.
    const PtString text = m_wie.alternative ? PtString(*m_wie.alternative) : TextOf(m_titel, "Alternative");
    const std::optional<std::uint32_t> nummer = text.IsEmpty() ? 0 : ParseNumber32(text);
    Alternativplan plan;
    if (nummer && text.Length() <= 2) m_ort.alternative = static_cast<std::int32_t>(*nummer);
    if (!nummer || text.Length() > 2 || project.GetSimulationProp(plan, m_ort.alternative) < 0)
        return Melde(": " + text + " ist keine gültige Simulations- / Alternativplan-Nummer.");
    return project.NimmtPlanwerte(m_ort.alternative) ? Status::Done : Status::Failed;
}

// One that runs on goes on planning the years that it was taken over into, unless somebody names another one.
Status Einleser::NimmGeplanteJahre(Ref<TKostDetailPlan>& plan) const {
    const PtDate ab = plan->GetGeplantAb();
    Ref<TKostWJ> wj;
    if (m_wie.wj || ab.IsEmpty() || !Kreis().GetKostWJAt(ab, wj.Out()).Ok()) return Status::Done;
    // Kind and place are copied first, because plan.Out() hands over the reference that holds the
    // old plan.
    const auto [art, ort] = std::pair(plan->GetArt(), plan->GetOrt());
    return TKostDetailPlanMngr::CreateDetailPlan(plan.Out(), art, *wj, ort, true);
}

// An empty one.
Status Einleser::FindePlan(Ref<TKostDetailPlan>& plan) const {
    const auto ohne = [this](const char* was, const PtString& angabe) {
        return Melde(was + (" In der ersten Zeile fehlt \"" + angabe + ": \"."));
    };
    constexpr const char* fehler = ": Beim Importieren der Datei ist ein Fehler aufgetreten.";
    if (!m_jahr) return ohne(": Bitte wählen Sie ein Wirtschaftsjahr aus.", "WJ-Ende");
    if (!m_ort.kst) return ohne(fehler, "Kostenstelle");
    if (!m_ort.zeile) return ohne(fehler, MerkmaleOf(m_art).zeile);
    // This may answer with a plan of another kind, or with that of the revenue row if the given
    // row is its cost of goods. NotFound alone leads to a new plan; the comparison of kind and
    // place below catches the rest.
    Status found = TKostDetailPlanMngr(m_wj).GetDetailPlan(plan.Out(), *m_jahr, m_ort, true);
    if (found == Status::NotFound)
        found = TKostDetailPlanMngr::CreateDetailPlan(plan.Out(), m_art, *m_jahr, m_ort, true);
    if (found.Ok()) found = NimmGeplanteJahre(plan);
    if (!found.Ok()) return Melde(fehler);
    if (plan->GetArt() != m_art || plan->GetOrt() != m_ort)
        return Melde(": Auf der Kostenart " + PtString(m_ort.zeile) + " " +
                     FindeKostenart(Kreis(), m_ort.zeile)->GetBezeichnung(-1) +
                     " existiert bereits eine Detailplanung eines anderen Detailplan-Typs.");
    // Clearing comes before the test for items, so that with ersetzen an existing plan can be
    // filled anew. Without it, items lead to SchonDa, which callers can tell from Failed.
    if (m_wie.ersetzen) plan->Clear();
    if (plan->Items().empty()) return Status::Done;
    const PtString alternative =
        m_ort.alternative ? " für Alternativplan " + PtString(m_ort.alternative) : PtString();
    (void)Melde(": Detailplan " + Bezeichnung(m_art, m_ort.zeile, m_ort.kst, m_jahr->GetEnde()) +
                alternative + " existiert bereits.");
    return Detailplandatei::SchonDa;
}

// One too few or too many would shift all that stand behind it. Spreadsheets give each line as many cells as
// the longest one has.
Status Einleser::PruefeFelder(const std::vector<PtString>& felder, const PtString& wo) const {
    // With 3 columns and a column line widened to 5 cells, a line may have 3 fields, or 5 if the
    // last two are empty; 4 are refused. hatAlle has to be tested first, as it guarantees that
    // begin() + spalten lies within the fields.
    const std::size_t spalten = MerkmaleOf(m_art).spalten.Split(';').size();
    const bool hatAlle = felder.size() == spalten || (felder.size() == m_zellen && m_zellen > spalten);
    if (hatAlle && std::all_of(felder.begin() + static_cast<std::ptrdiff_t>(spalten), felder.end(),
                               [](const PtString& feld) { return feld.IsEmpty(); }))
        return Status::Done;
    return Planzeile(m_art, {}, wo)
        .Beanstande("Die Zeile hat " + PtString(felder.size()) + " statt " + PtString(spalten) + " Felder.");
}

Status Einleser::LiesItems(TKostDetailPlan& plan) {
    Status read = plan.LiesTitel(m_titel);
    if (!read.Ok()) (void)Melde(": Die Angaben der ersten Zeile können nicht übernommen werden.");
    PtString text;
    // LiesKopf has taken two lines, so the number for messages starts at 3. Blank lines are
    // skipped but counted.
    for (std::int32_t zeile = 3; read.Ok() && m_datei.ReadLine(text); ++zeile) {
        const PtString wo = m_name + ", Zeile " + PtString(zeile);
        auto felder = CsvFields(text);
        if (!felder)
            return Planzeile(m_art, {}, wo).Beanstande("Ein Anführungszeichen ist nicht geschlossen.");
        if (std::ranges::all_of(*felder, [](const PtString& feld) { return feld.Trim().IsEmpty(); }))
            continue;
        if (const Status complete = PruefeFelder(*felder, wo); !complete.Ok()) return complete;
        for (PtString& feld : *felder) feld = AusFeld(feld);
        read = plan.LiesZeile(Planzeile(m_art, std::move(*felder), wo));
    }
    return read |= FailedRead::Answer();
}

Status Einleser::Lies(Ref<TKostDetailPlan>& plan) {
    // The order is binding: the kind found by LiesKopf selects the title entry for the row and
    // decides whether a year is looked for.
    for (const auto schritt : {&Einleser::LiesKopf, &Einleser::FindeStelle, &Einleser::FindeZeile,
                               &Einleser::FindeJahr, &Einleser::FindeAlternative})
        if (const Status found = (this->*schritt)(); !found.Ok()) return found;
    // From here on, a return without Commit gives up the changes of the unit. The caller's plan is
    // set after the commit and stays as it was on failure.
    JointUnitOfWork unit = Kreis().GetProject()->MitModellen(First::Shared);
    if (!unit.Begun().Ok()) return unit.Begun();
    Ref<TKostDetailPlan> neuer;
    if (const Status found = FindePlan(neuer); !found.Ok()) return found;
    Status read = LiesItems(*neuer);
    if (read.Ok()) read = neuer->DeInit();
    if (read.Ok() && m_wie.uebernehmen)
        read = neuer->Uebernimm(m_wie.wj ? Jahre::Folgende : Jahre::Bisherige);
    if (read.Ok()) read = unit.Commit();
    if (!read.Ok()) {
        (void)Melde(": Import fehlgeschlagen.");
        return read;
    }
    plan = neuer;
    return read;
}

} // namespace

Status Detailplandatei::Import(Ref<TKostDetailPlan>& plan, const Path& datei, TKostWJ& wj,
                               const Detailplanimport& wie) {
    return Einleser(datei, wj, wie).Lies(plan);
}

// --- many

Status TKostDetailPlanMngr::Export(const Path& ordner, const std::vector<KostDPlanInfo>& plaene,
                                   std::int32_t alternative) const {
    // The closing "/" is what makes Detailplandatei::Export name the files itself.
    if (!ordner.Text().EndsWith("/")) {
        GetMessageQueue().Error() << "Ungültige Pfadangabe: " << ordner.Text();
        return Status::Failed;
    }
    Status exported;
    for (const KostDPlanInfo& info : plaene) {
        if (!info.Hat(alternative)) continue;
        Ref<TKostDetailPlan> plan;
        const Status found = GetDetailPlanFromInfo(plan.Out(), info, alternative);
        const PtString name = Bezeichnung(info.art, info.zeile, info.kst, info.ende);
        if (found.Ok())
            exported |= Detailplandatei::Export(*plan, ordner);
        else if (found == TKostDetailPlan::OhneStelle)
            GetMessageQueue().Error() << name << ": Konnte Kostenstelle " << info.kst << " nicht finden.";
        else if (found == TKostDetailPlan::OhneZeile)
            GetMessageQueue().Error() << name << ": Konnte Kostenart " << info.zeile << " nicht finden.";
        else
            GetMessageQueue().Error() << "Konnte Detailplanung " << name << " nicht laden.";
        exported |= found;
    }
    return exported;
}

Status TKostDetailPlanMngr::Import(const Path& quelle, const Detailplanimport& wie,
                                   std::vector<Ref<TKostDetailPlan>>& neue) const {
    std::vector<Path> dateien;
    if (quelle.Text().EndsWith("/")) {
        for (const PtString& name : TFileSystemTool::Files(quelle, PtString("*") + endung))
            dateien.push_back(quelle / name);
    } else if (quelle.Extension() == endung) {
        dateien.push_back(quelle);
    } else {
        GetMessageQueue().Error() << "Falsche Dateiendung.";
        return Detailplandatei::FalscheEndung;
    }
    Status imported;
    // Lies commits file by file, so a file that fails does not undo those before it, and the loop
    // goes on with the next.
    for (const Path& datei : dateien) {
        Ref<TKostDetailPlan> plan;
        const Status each = Detailplandatei::Import(plan, datei, m_wj, wie);
        if (each.Ok()) neue.push_back(plan);
        imported |= each;
    }
    return imported;
}

} // namespace zerna
