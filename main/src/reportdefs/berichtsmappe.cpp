// A report as an Excel workbook: the name of its file, and the conversation with Excel that fills it.
#include "cfgsvc/destinations.h"
#include "cfgsvc/settings.h"
#include "fwcore/exceltransaction.h"
#include "fwcore/tmandant.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "reportdefs/flexreport.h"
#include "utilbox/characters.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/messagequeue.h"

#include <algorithm>

inline namespace zerna {

namespace {

using Zeile = TKostFlexReportLine;
using Textspalte = TKostFlexReportDescr::Textspalte;

constexpr const char* einstellungen = "excel.ini";
// Tells a file that could not be made or filled from one that exists already (1) and from a
// missing folder (Failed).
constexpr std::int32_t unmoeglich = -2;
constexpr std::int32_t laengsterName = 80; // systems take 255 bytes for all of it

// Of the only cost centre or row of a report; 0 for reports of several.
std::uint32_t StelleOf(const TKostFlexReportDescr& bericht) {
    Ref<TKostStelle> stelle;
    return bericht.GetKostenstelle(stelle.Out()).Ok() ? stelle->GetNummer() : 0;
}
std::uint32_t ZeileOf(const TKostFlexReportDescr& bericht) {
    Ref<TKostZeile> zeile;
    return bericht.GetZeile(zeile.Out()).Ok() ? zeile->GetNummer() : 0;
}

// Commands to Excel. After the first that fails no other is sent.
class Uebertragung {
public:
    using Texte = std::vector<std::string>;

    // `was` tells the user what could not be sent.
    void Sende(const char* befehl, Texte texte, const char* was = "", std::int32_t index = -1) {
        // Callers need not test each command: once one has failed the rest return here, and the
        // first message is kept.
        if (!m_gelungen) return;
        std::int32_t code = 0;
        std::string antwort;
        const Status gesendet = m_excel.DdeTransaction(befehl, texte, code, antwort);
        // Both must hold: the command was delivered, and the answer came with code 0.
        m_gelungen = gesendet.Ok() && code == 0;
        if (m_gelungen) return;
        m_fehler = antwort;
        if (!antwort.empty()) return;
        PtString grund = "Interner Kommunikationsfehler.";
        // With code 5, "der Spalte" and index 3 the reason reads "Verbindungsfehler 5 beim
        // Übertragen der Spalte mit dem Index 3."; without a code or a description it stays
        // general.
        if (code != 0 && *was) {
            grund = "Verbindungsfehler " + PtString(code) + " beim Übertragen " + was;
            grund += index < 0 ? "." : " mit dem Index " + PtString(index) + ".";
        }
        m_fehler = "Fehler beim Excel-Export:\n" + grund + "\nDie Übertragung wurde abgebrochen.";
    }
    std::string Text(PtString text) const {
        m_excel.Substitute(text);
        return text.Utf8();
    }
    bool IsGelungen() const { return m_gelungen; }
    const PtString& Fehler() const { return m_fehler; }

private:
    TExcelTransaction m_excel{"Controlling"};
    bool m_gelungen = true;
    PtString m_fehler;
};

std::string Schalter(bool an) {
    return an ? "true" : "false";
}

// The lines of a report as its workbook shows them; null for the gap before another group.
class Mappenzeilen {
public:
    explicit Mappenzeilen(const TKostFlexReportDescr::Zeilenliste& alle) {
        for (const Ref<Zeile>& zeile : alle) {
            if (!zeile->IsGruppenkopf() && !zeile->IsExportiert()) continue;
            // exchange answers whether a group came before, so the first gets no gap. Heads A and
            // B with lines a1, a2 and b1 give A, a1, a2, null, B, b1; the gap counts as a line of
            // the workbook.
            if (zeile->IsGruppenkopf() && std::exchange(m_gruppiert, true)) m_zeilen.push_back(nullptr);
            m_zeilen.push_back(zeile.Get());
        }
    }

    bool IsGruppiert() const { return m_gruppiert; }
    std::int32_t Anzahl() const { return static_cast<std::int32_t>(m_zeilen.size()); }
    Zeile* operator[](std::int32_t index) const { return m_zeilen[static_cast<std::size_t>(index)]; }
    // The first with values, which tells the decimals of all.
    const Zeile* Muster() const {
        const auto muster = std::ranges::find_if(
            m_zeilen, [](const Zeile* zeile) { return zeile && !zeile->IsGruppenkopf(); });
        return muster == m_zeilen.end() ? nullptr : *muster;
    }
    // As the first value of the column is.
    bool IsProzent(std::int32_t col) const {
        // Gaps, text columns and cells without a value are passed over; a column with no value at
        // all counts as no percentage.
        for (const Zeile* const zeile : m_zeilen) {
            const Zeile::Zelle* const zelle = zeile ? zeile->Wertzelle(col) : nullptr;
            if (zelle && zelle->HasWert()) return zelle->status & Zeile::Zelle::Prozent;
        }
        return false;
    }

private:
    // Not owned: the report must keep its lines while this list is in use.
    std::vector<Zeile*> m_zeilen;
    bool m_gruppiert = false;
};

// Sends the table of a report.
class Tabelle {
public:
    Tabelle(TKostFlexReportDescr& bericht, Uebertragung& excel, bool schlicht)
        : m_bericht(bericht)
        , m_excel(excel)
        , m_zeilen(bericht.Zeilen())
        , m_vorspalten(!schlicht && m_zeilen.IsGruppiert() ? 2 : 0)
        , m_koepfe(bericht.GetHeadLineCount())
        , m_form(bericht.GetExportform()) {}

    void Sende() {
        const std::int32_t spalten = m_bericht.GetAnzahlSpalten(), zeilen = m_zeilen.Anzahl();
        const std::int64_t zellen = std::int64_t{spalten - m_vorspalten} * zeilen;
        m_excel.Sende("SetAuswertungRange",
                      {std::to_string(zeilen), std::to_string(spalten), std::to_string(m_koepfe),
                       std::to_string(m_vorspalten), std::to_string(m_vorspalten ? zellen : 0)},
                      "der Schema-Größen");
        SendeSpalten();
        for (std::int32_t i = 0; i < zeilen; ++i) SendeFormat(i);
        for (std::int32_t kopf = 0; kopf < m_koepfe; ++kopf) SendeKopf(kopf);
        // Tested here because building the texts of many lines is wasted after a failure. A gap
        // has a format but no values, yet keeps its place in the count.
        for (std::int32_t i = 0; i < zeilen && m_excel.IsGelungen(); ++i)
            if (m_zeilen[i]) SendeWerte(*m_zeilen[i], std::to_string(m_koepfe + i));
    }

private:
    void SendeSpalte(std::int32_t spalte, const char* ausrichtung, bool zahlen, bool prozent,
                     std::int32_t breite, std::int32_t dezimalen) {
        m_excel.Sende("AddSpalte",
                      {std::to_string(spalte), ausrichtung, Schalter(zahlen), Schalter(prozent),
                       std::to_string(breite), std::to_string(dezimalen)},
                      "der Spalte", spalte);
    }
    void SendeSpalten() {
        if (m_vorspalten) {
            SendeSpalte(0, "right", false, false, 8, 0);
            SendeSpalte(1, "left", false, false, 20, 0);
        }
        // spalte counts in the workbook and col in the report; they differ by the leading columns.
        std::int32_t spalte = m_vorspalten, col = 0;
        for (const Textspalte& text : m_bericht.Textspalten()) {
            const bool nummer = text.inhalt == Textspalte::Nummer;
            SendeSpalte(spalte++, nummer ? "right" : "left", nummer, false, nummer ? 8 : 20, 0);
            ++col;
        }
        // col goes on behind the text columns. Without a line with values the format comes from
        // the column alone.
        for (const Zeile* const muster = m_zeilen.Muster(); col < m_bericht.GetAnzahlSpalten(); ++col) {
            std::int32_t breite = 0, dezimalen = 0, stil = 0;
            if (muster)
                m_bericht.GetSpaltenFormatEx(*muster, col, breite, dezimalen, stil);
            else
                m_bericht.GetSpaltenFormat(col, breite, dezimalen, stil);
            SendeSpalte(spalte++,
                        stil == 0   ? "left"
                        : stil == 1 ? "center"
                                    : "right",
                        true, m_zeilen.IsProzent(col), breite, dezimalen);
        }
    }
    void SendeFormat(std::int32_t index) {
        // A gap is null and gets three times false; a head is bold, italic and gray whatever its
        // own format says.
        Zeile* const zeile = m_zeilen[index];
        const bool kopf = zeile && zeile->IsGruppenkopf();
        m_excel.Sende("AddZeile",
                      {std::to_string(index), Schalter(kopf || (zeile && zeile->IsBold())),
                       Schalter(kopf || (zeile && zeile->IsItalic())),
                       Schalter(kopf || (zeile && zeile->IsGray()))},
                      "der Zeile", index);
    }
    // The head lines sent are the last of those numbered up to 3: with two of them 4 - 2 + kopf
    // reads 2 and 3, with four it reads 0 to 3. The leading columns get no heading.
    void SendeKopf(std::int32_t kopf) {
        PtString text;
        for (std::int32_t col = 0; col < m_bericht.GetAnzahlSpalten(); ++col) {
            (void)m_bericht.GetHeadLine(4 - m_koepfe + kopf, col, text);
            SendeWert(std::to_string(kopf), m_vorspalten + col, m_excel.Text(text));
        }
    }
    void SendeWert(const std::string& zeile, std::int32_t spalte, std::string text) {
        m_excel.Sende("SetWert", {zeile, std::to_string(spalte), std::move(text)});
    }
    void SendeWerte(Zeile& zeile, const std::string& platz) {
        if (zeile.IsGruppenkopf()) {
            // In a plain table the line of the head stays without values but still counts.
            if (m_vorspalten == 0) return;
            const std::uint32_t nummer = zeile.GetNummer();
            SendeWert(platz, 0, nummer ? std::to_string(nummer) : "");
            SendeWert(platz, 1, m_excel.Text(zeile.GetBezeichnung()));
            return;
        }
        PtString text;
        std::int32_t col = 0;
        for (const Textspalte& spalte : m_bericht.Textspalten()) {
            // A text of the whole line stands once, where there is room for it.
            const bool doppelt = zeile.IsNoSplit() && spalte.inhalt != Textspalte::Bezeichnung;
            (void)zeile.GetWert(col, text);
            SendeWert(platz, m_vorspalten + col++, doppelt ? "" : m_excel.Text(text));
        }
        for (; col < m_bericht.GetAnzahlSpalten(); ++col)
            SendeWert(platz, m_vorspalten + col, m_bericht.GetExportwert(zeile, col, m_form).Utf8());
    }

    TKostFlexReportDescr& m_bericht;
    Uebertragung& m_excel;
    // Declared before m_vorspalten, whose initial value asks it for groups.
    Mappenzeilen m_zeilen;
    std::int32_t m_vorspalten; // number and name of the group
    std::int32_t m_koepfe;
    NumberForm m_form;
};

} // namespace

// --- the file

// What users see as its date: the year alone where a whole one is entered.
PtDate TKostFlexReportDescr::Berichtsdatum() const {
    PtDate datum = m_calc.GetDatum();
    if (MerkmaleOf(m_nTyp).zurPrognose) (void)m_kreis.GetProject()->GetPrognoseDatum(datum);
    if (!MerkmaleOf(m_nTyp).zumJahr) return datum;
    Ref<TKostWJ> jahr;
    // The end of the cost year decides: one from July to June is named after the year of its June.
    // Where no cost year is found, the year of the date itself stays.
    if (m_kreis.GetKostWJAt(datum, jahr.Out()).Ok()) datum = jahr->GetEnde();
    datum.m_bMonat = datum.m_bTag = 0;
    return datum;
}

// Of a workbook, safe on any system.
PtString TKostFlexReportDescr::Dateiname(const PtString& name) const {
    // Callers add the extension afterwards, so cleaning and trimming cannot touch it.
    PtString datei = Printable((name + " " + StrmFmt(Berichtsdatum(), 7).Text()).Utf8());
    datei.Replace("\n", " ");
    return Path::Clean(datei).Trim();
}

PtString TKostFlexReportDescr::Vorlagenname(bool mitAuswahl) {
    const Berichtsmerkmale& merkmale = MerkmaleOf(m_nTyp);
    PtString name = GetNrAW() || !m_auswertung ? GetBezeichnung() : m_auswertung->GetBezeichnung();
    if (GetNrAW()) {
        // "Kosten: Ist" becomes "Kosten  Ist" and then "Kosten Ist". The prefix is compared after
        // this, so it has to be listed without a colon.
        name.Replace(":", " ");
        name.Replace("  ", " ");
        const PtString vorsilbe = merkmale.vorsilbe;
        if (!vorsilbe.IsEmpty() && name.StartsWith(vorsilbe)) name = name.Mid(vorsilbe.Length()).Trim();
    }
    const std::uint32_t kst = mitAuswahl && merkmale.stelleImNamen ? StelleOf(*this) : 0,
                        zeile = mitAuswahl && merkmale.zeileImNamen ? ZeileOf(*this) : 0;
    // Cut before the numbers are added, so they survive behind a long name.
    name = name.Left(laengsterName);
    // Cost centre 12 and row 400 give " (12)(400)", the row alone " (400)".
    if (kst) name += " (" + PtString(kst) + ")";
    if (zeile) name += (kst ? "(" : " (") + PtString(zeile) + ")";
    return name;
}

PtString TKostFlexReportDescr::Mappenname(const PtString& zusatz) {
    PtString name = m_auswertung ? m_auswertung->GetBezeichnung(m_sprache) : GetBezeichnung();
    // An addition that only repeats the name is left out; the comparison is made before it is
    // translated.
    if (!zusatz.IsEmpty() && zusatz != name)
        name += (name.IsEmpty() ? "" : " ") + m_kreis.GetProject()->GetTranslation(zusatz, m_sprache);
    // For an evaluation without a name in this language and without an addition.
    if (name.IsEmpty()) name = GetBezeichnung();
    name = name.Left(laengsterName);
    const std::uint32_t kst = StelleOf(*this), zeile = ZeileOf(*this);
    // Cost centre 12 and row 400 read " (12, KoA 400)" here, and the row alone " (KoA 400)".
    if (!kst && !zeile) return name;
    name += " (" + (kst ? PtString(kst) : PtString());
    return name + (kst && zeile ? ", " : "") + (zeile ? "KoA " + PtString(zeile) : PtString()) + ")";
}

Status TKostFlexReportDescr::BenenneMappe(PtString& datei, const PtString& name, bool ersetzen,
                                          bool imMandantenordner) const {
    // datei brings the folder and takes the path of the file. It is emptied at once, so a caller
    // gets no path unless the answer is Done.
    Path ordner = std::exchange(datei, {});
    if (imMandantenordner) ordner = m_kreis.GetProject()->GetExportordner();
    const std::optional<Path> ziel = Path::Within(ordner, name);
    if (ordner.IsEmpty() || !ziel || !TFileSystemTool::MakePath(ordner).Ok()) return Status::Failed;
    // 1 means that the file is there and may not be replaced.
    if (!ersetzen && TFileSystemTool::ExistFile(*ziel)) return 1;
    datei = ziel->Text();
    return Status::Done;
}

Status TKostFlexReportDescr::GetExcelExportFile(PtString& datei, std::int32_t mitAuswahl,
                                                std::int32_t ersetzen, bool imMandantenordner) {
    constexpr std::int32_t excelVorlagen = 14;
    const Path vorlagen = CDestinationManager::Get(excelVorlagen);
    const Path vorlage = vorlagen / "Kost/VX_KAuswertung.xlsm";
    const PtString name = Dateiname(Vorlagenname(mitAuswahl != 0)) + ".xlsm";
    const Status benannt = BenenneMappe(datei, name, ersetzen != 0, imMandantenordner);
    if (!benannt.Ok()) return benannt;
    m_ersetzteMappe.reset();
    // The old workbook is kept in memory before the template overwrites it, for DoExcelExport to
    // put back. If it exists but cannot be read, nothing is copied and it stays as it was.
    const bool merkbar = !TFileSystemTool::ExistFile(datei) ||
                         TFileSystemTool::ReadBytes(datei, m_ersetzteMappe.emplace()).Ok();
    if (merkbar && !vorlagen.IsEmpty() && TFileSystemTool::CopyFile(vorlage, datei).Ok()) {
        // Marks the file as made here; DoExcelExport undoes no other.
        m_exportdatei = datei;
        return Status::Done;
    }
    datei = {};
    return vorlagen.IsEmpty() ? Status(Status::Failed) : Status(unmoeglich);
}

Status TKostFlexReportDescr::GetExcelExportFile(PtString& datei, const PtString& zusatz,
                                                std::int32_t mitAuswahl, std::int32_t ersetzen,
                                                bool imMandantenordner) {
    // With a delay set, the template with macros is used and zusatz plays no part in the name.
    if (GetIniWert("DDE", "Delay", 0, einstellungen) != 0)
        return GetExcelExportFile(datei, mitAuswahl, ersetzen, imMandantenordner);
    const PtString name = Dateiname(Mappenname(zusatz)) + ".xlsx";
    const Status benannt = BenenneMappe(datei, name, ersetzen != 0, imMandantenordner);
    // A file that may be replaced is left untouched here and not noted in m_exportdatei.
    if (!benannt.Ok() || TFileSystemTool::ExistFile(datei)) return benannt;
    // The empty file shows, before the lines are sent, whether the place can be written.
    if (TFileSystemTool::WriteBytes(datei, {}).Ok()) {
        m_exportdatei = datei;
        // Nothing was replaced, so a failed export has to delete the file.
        m_ersetzteMappe.reset();
        return Status::Done;
    }
    datei = {};
    return unmoeglich;
}

// --- the conversation

Status TKostFlexReportDescr::Uebertrage(bool schlicht, const PtString& datei) {
    Uebertragung excel;
    const auto schalter = [](const char* key) {
        return std::to_string(GetIniWert("NET", key, 0, einstellungen));
    };
    // The culture has to agree with the number form in which Tabelle writes its values; both come
    // from GetExportform.
    excel.Sende("Initialize",
                {datei.Utf8(), schalter("LegacyFont"), schalter("LegacyHead"), schalter("AutoFitColumns"),
                 GetExportform() == NumberForm::English ? "en-US" : "de-DE"});
    if (!excel.IsGelungen()) return unmoeglich; // nobody there who could say why

    PtString zweiter, alternative;
    (void)InSimulation(alternative);
    // Groups are named in the lines; the second title would be that of the first.
    if (schlicht || !MerkmaleOf(m_nTyp).gruppentitel) (void)GetUeberschrift1(zweiter);
    excel.Sende("SetTitles", {excel.Text(GetDateititel()), excel.Text(zweiter), excel.Text(alternative)},
                "des Titels");
    Ref<TMandant> mandant;
    (void)GetMandant(mandant.Out());
    excel.Sende("SetHead",
                {StrmFmt(Berichtsdatum(), 11).Text().Utf8(), std::to_string(m_kreis.GetKostKreisNr() + 1),
                 std::to_string(mandant ? mandant->GetMandantNr() : 0),
                 mandant ? excel.Text(mandant->GetMandantKurzName()) : ""},
                "der Kopfinformationen");
    Tabelle(*this, excel, schlicht).Sende();
    excel.Sende("LoadAuswertung", {});
    // One test is enough for all commands since Initialize, as the first failure stops the rest
    // and keeps its message.
    if (excel.IsGelungen()) return Status::Done;
    GetMessageQueue().Error() << excel.Fehler();
    return unmoeglich;
}

Status TKostFlexReportDescr::DoExcelExport(std::int32_t schlicht, const PtString& datei) {
    const LogGroup gemeinsam;
    const bool exported = BaueAlle().Ok() && Uebertrage(schlicht != 0, datei).Ok();
    // Undoes only a file made by GetExcelExportFile: the old contents are written back, or the
    // file is deleted if there were none. Another path is left alone.
    if (!exported && datei == m_exportdatei)
        (void)(m_ersetzteMappe ? TFileSystemTool::WriteBytes(datei, *m_ersetzteMappe)
                               : TFileSystemTool::DeleteFile(datei));
    // Cleared after success as well, so that a later failure cannot undo a finished workbook.
    m_exportdatei = {};
    m_ersetzteMappe.reset();
    return exported ? Status(Status::Done) : Status(unmoeglich);
}

} // namespace zerna
