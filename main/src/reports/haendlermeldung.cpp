/*
 * Writes the yearly amounts per cost type and cost centre to a text file for a manufacturer, who
 * has numbers of his own for the cost centres. WriteFile builds the report, reads the rules for
 * these numbers, writes the lines and only then commits the file. Umschluesselung makes the
 * numbers while the lines are written and remembers cost centres without a rule, so it can be
 * asked about them only afterwards. Amounts that belong to no cost centre can't be reported; the
 * user is told of them at the end.
 */
#include "reports/haendlermeldung.h"

#include "cfgsvc/destinations.h"
#include "cfgsvc/settings.h"
#include "fwcore/tmandant.h"
#include "postings/buchungsstapel.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "utilbox/csvfield.h"
#include "utilbox/failedread.h"
#include "utilbox/messagequeue.h"
#include "utilbox/strmfmt.h"
#include "utilbox/textfile.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <optional>
#include <set>

inline namespace zerna {

namespace {

using Zeile = TKostFlexReportLine;

constexpr std::uint32_t alleMitJahreswerten = 1'003'099'103, jahreswerte = 1103; // both built in
constexpr char trenner = ';';

// Makes one number of another: "#" in the pattern is any digit, and the target's take them over in turn.
class Regel {
public:
    // From a line "target;pattern". Empty fields don't count; none for a line with fewer than two.
    static std::optional<Regel> In(const PtString& zeile) {
        // The target comes first in the line but second in the constructor. Fields after the
        // second are ignored.
        std::vector<PtString> felder;
        for (const PtString& feld : zeile.Split(trenner))
            if (!feld.Trim().IsEmpty()) felder.push_back(feld.Trim());
        return felder.size() < 2 ? std::nullopt : std::optional(Regel(felder[1], felder[0]));
    }

    // Its target has no digits that the pattern doesn't find.
    bool IsAnwendbar() const {
        // Ersetze relies on this: with more "#" in the target it would read past the digits that
        // it has found.
        return std::ranges::count(m_ziel, platzhalter) <= std::ranges::count(m_muster, platzhalter);
    }
    // False where it is about other numbers.
    bool Ersetze(std::string& nummer) const {
        // A pattern fits only numbers of its own length.
        if (nummer.size() != m_muster.size()) return false;
        std::string ziffern;
        for (std::size_t i = 0; i < nummer.size(); ++i) {
            if (nummer[i] == m_muster[i]) continue;
            // Up to here the number is unchanged, so a rule that doesn't fit leaves it for the
            // next one.
            if (m_muster[i] != platzhalter) return false;
            ziffern += nummer[i];
        }
        // Pattern "1##" and target "9##0" make 9230 of 123: the digits found are 2 and 3. If the
        // target has fewer "#", the last digits are dropped.
        nummer = m_ziel;
        auto ziffer = ziffern.begin();
        for (char& zeichen : nummer)
            if (zeichen == platzhalter) zeichen = *ziffer++;
        return true;
    }

private:
    static constexpr char platzhalter = '#';

    Regel(const PtString& muster, const PtString& ziel)
        : m_muster(muster.Utf8())
        , m_ziel(ziel.Utf8()) {}

    std::string m_muster, m_ziel;
};

// The manufacturer's numbers of cost centres.
class Umschluesselung {
public:
    // Failed without a file, and for a rule that can't be applied.
    Status Lies(const Path& datei);
    // Each rule works on what those before it made.
    const PtString& Of(std::uint32_t kst);
    // Failed where cost centres had no rule, which the user is told.
    Status Pruefe(TKostKreis& kreis) const;

private:
    PtString Ersetze(std::uint32_t kst);

    std::vector<Regel> m_regeln;
    std::map<std::uint32_t, PtString> m_nummern;
    // Filled by Ersetze, and read by Pruefe once all lines are written.
    std::vector<std::uint32_t> m_ohneRegel;
};

Status Umschluesselung::Lies(const Path& datei) {
    if (datei.IsEmpty()) {
        GetMessageQueue().Error() << "Es fehlt die Datei mit den Kostenstellennummern des Herstellers. Bitte "
                                     "nennen Sie sie in self.cfg als \"KostMap\" unter [Fibu].";
        return Status::Failed;
    }
    Status anwendbar;
    TextReader text;
    Status gelesen = text.Open(datei);
    for (PtString zeile; gelesen.Ok() && text.ReadLine(zeile);) {
        const std::optional<Regel> regel = Regel::In(zeile);
        if (!regel) continue;
        // Kept even if it can't be applied, so that reading goes on and each such rule is
        // reported. The caller must not use the rules after a failure.
        m_regeln.push_back(*regel);
        if (regel->IsAnwendbar()) continue;
        GetMessageQueue().Error() << "Die Regel \"" << zeile << "\" in " << datei.Text()
                                  << " hat im Ziel mehr \"#\" als im Muster und ist nicht anwendbar.";
        anwendbar = Status::Failed;
    }
    gelesen |= FailedRead::Answer();
    if (gelesen.Ok()) return anwendbar;
    GetMessageQueue().Error() << "Die Datei \"" << datei.Text() << "\" konnte nicht geöffnet werden.";
    return gelesen;
}

const PtString& Umschluesselung::Of(std::uint32_t kst) {
    // Each cost centre is converted once and then looked up, which also puts it into m_ohneRegel
    // no more than once. References stay valid, as a map doesn't move its entries.
    const auto [nummer, neu] = m_nummern.try_emplace(kst);
    if (neu) nummer->second = Ersetze(kst);
    return nummer->second;
}

PtString Umschluesselung::Ersetze(std::uint32_t kst) {
    // The total needs no rule and gets a blank instead of a number.
    if (kst == 0) return " "; // the total
    std::string nummer = std::to_string(kst);
    bool ersetzt = false;
    // All rules are run, even after one has fitted: "1##" to "2##" followed by "2##" to "3##"
    // makes 350 of 150.
    for (const Regel& regel : m_regeln) ersetzt |= regel.Ersetze(nummer);
    // The number is returned unchanged, but Pruefe will then fail and the file isn't committed.
    if (!ersetzt) m_ohneRegel.push_back(kst);
    return nummer;
}

Status Umschluesselung::Pruefe(TKostKreis& kreis) const {
    if (m_ohneRegel.empty()) return Status::Done;
    GetMessageQueue().Error() << "Für eine oder mehrere Kostenstellen existiert keine Regel: ";
    for (const std::uint32_t kst : m_ohneRegel)
        GetMessageQueue().Error() << kst << " " << kreis.GetStellenBezeichnung(kst, false, -1);
    return Status::Failed;
}

// "+00001234.50"
PtString Betragsfeld(double wert) {
    constexpr std::size_t laenge = 11;
    const std::string betrag = StrmFmt(std::abs(wert), NumberForm::Plain, 2).Text().Utf8();
    // The sign goes before the zeros, so the amount is formatted without it. Longer amounts get no
    // zeros and make the field longer; without min the unsigned difference would wrap around.
    return (wert < 0 ? "-" : "+") + std::string(laenge - std::min(laenge, betrag.size()), '0') + betrag;
}

bool IsKostenart(const Zeile& kopf) {
    // Four bits of the format hold the kind of row plus one, so that 0 can mean none.
    return (kopf.format & 0xF * Zeile::Zeilenart) == Zeile::Zeilenart * (TKostZeile::Kostenart + 1);
}
bool IsEinzelstelle(const Zeile& zeile) {
    return (zeile.format & 0xF * Zeile::Stellenart) == Zeile::Stellenart;
}

void Schreibe(const TKostFlexReportDescr::Zeilenliste& zeilen, const PtString& absender,
              Umschluesselung& stellen, TextWriter& ausgabe) {
    std::set<std::pair<std::uint32_t, std::uint32_t>> gemeldet; // a scheme may name them twice
    // 0 while the lines belong to no cost type; they are skipped then.
    std::uint32_t kostenart = 0;
    for (const Ref<Zeile>& zeile : zeilen) {
        // A group head decides for all lines up to the next one.
        if (zeile->IsGruppenkopf()) kostenart = IsKostenart(*zeile) ? zeile->GetNummer() : 0;
        if (!kostenart || !IsEinzelstelle(*zeile)) continue;
        // The first column holds the yearly value, because the constructor sets that column
        // scheme.
        const Zeile::Zelle& jahr = zeile->Zellen()[0];
        // The pair is entered last, so a line without an amount doesn't block a later one that has
        // it.
        if (!jahr.HasWert() || IsGleich(jahr.wert, 0) || !gemeldet.emplace(kostenart, zeile->nummer).second)
            continue;
        ausgabe.Line(absender + kostenart + ";" + stellen.Of(zeile->GetNummer()) + ";" +
                     Betragsfeld(jahr.wert));
    }
}

} // namespace

TVWReportDescr::TVWReportDescr(TKostKreis& kreis, TKostAuswertung* auswertung, const PtDate& datum,
                               std::int32_t simulation)
    : TKoAReportDescr(kreis,
                      auswertung ? auswertung : MakeRef<TKostAuswertung>(alleMitJahreswerten, kreis).Get(),
                      datum, simulation) {
    // Also replaces the columns of an evaluation that was passed in, since Schreibe reads the
    // yearly value from the first one.
    SetSpaltenSchema(MakeRef<TKostSpaltenSchema>(jahreswerte).Get());
}

// What each line begins with: who reports, and of when.
PtString TVWReportDescr::Absender(const Path& einstellungen) const {
    const auto feld = [&](const char* key) {
        // The separator follows each field, so Schreibe can append the cost type directly.
        return CsvField(GetIniEinstellung("Kost", key, "", einstellungen), trenner) + ";";
    };
    const PtDate& datum = m_calc.GetDatum();
    return feld("VWKERPartnernummer") + feld("VWVerantwortungsbereich") + StrmFmt(datum, 5).Text().Left(2) +
           ";" + datum.m_sJahr % 1000 + ";" + feld("VWWaehrungskennzeichen");
}

// Each once, as the lines of its cost type show amounts.
void TVWReportDescr::MeldeUnverteilte(std::map<std::uint32_t, double> betraege) const {
    for (const TKostLayoutSchema::sListInfo& reihe : Reihen()) {
        // Taking the entry out of the map keeps a row that the scheme names twice from being
        // reported twice. Amounts for rows outside the scheme aren't mentioned.
        const auto betrag = betraege.extract(reihe.nummer);
        Ref<TKostZeile> zeile;
        if (!betrag || IsGleich(betrag.mapped(), 0) ||
            !m_kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(reihe.nummer)).Ok())
            continue;
        const double gezeigt = zeile->GetVorzUmkehr() ? -betrag.mapped() : betrag.mapped();
        GetMessageQueue().Error() << "Ohne Kostenstelle und deshalb nicht gemeldet: " << reihe.nummer << " "
                                  << zeile->GetBezeichnung(-1) << " mit "
                                  << StrmFmt(gezeigt, NumberForm::Screen, 2).Text();
    }
}

Status TVWReportDescr::WriteFile(const Path& datei) {
    constexpr std::int32_t mandantendaten = 19;
    const LogGroup gemeinsam;
    // The report covers all cost centres, so it is refused before anything is built if the user
    // may not see them all.
    if (const Status darf = PruefeGesamtsicht(*m_kreis.GetMandantBase(), "Die Meldung enthält"); !darf.Ok())
        return darf;
    if (const Status built = BaueAlle(); !built.Ok()) return built;
    std::map<std::uint32_t, double> unverteilte;
    Ref<TKostWJ> wj;
    // Without a fiscal year at the date the list stays empty, and the report is written all the
    // same.
    if (m_kreis.GetKostWJAt(m_calc.GetDatum(), wj.Out()).Ok()) {
        const TKostBuchungsstapelWJ stapel(*wj, TKostBuchungsstapelWJ::Keine);
        if (const Status read = stapel.GetUnverteilte(m_calc.GetDatum(), unverteilte); !read.Ok())
            return read;
    }
    const Path einstellungen = CDestinationManager::Get(mandantendaten) /
                               m_kreis.GetProject()->GetMandant()->GetMandantNr() / "self.cfg";
    Umschluesselung stellen;
    Path zuordnung = GetIniEinstellung("Fibu", "KostMap", "", einstellungen);
    // A relative name counts from the folder of self.cfg, not from the current one.
    if (!zuordnung.IsEmpty() && !std::filesystem::path(zuordnung.Native()).is_absolute())
        zuordnung = einstellungen.Folder() / zuordnung;
    const Status gelesen = stellen.Lies(zuordnung);
    if (!gelesen.Ok()) return gelesen;

    TextWriter ausgabe;
    Status written = ausgabe.Open(datei);
    if (written.Ok()) {
        Schreibe(Zeilen(), Absender(einstellungen), stellen, ausgabe);
        // Has to come after the lines, as only writing them shows which cost centres lack a rule,
        // and before Commit, so that a file with unconverted numbers isn't completed.
        if (const Status alle = stellen.Pruefe(m_kreis); !alle.Ok()) return alle;
        written = ausgabe.Commit();
    }
    if (written.Ok())
        MeldeUnverteilte(std::move(unverteilte));
    else
        GetMessageQueue().Error() << "Auf die Datei \"" << datei.Text()
                                  << "\" konnte nicht zugegriffen werden.";
    return written;
}

} // namespace zerna
