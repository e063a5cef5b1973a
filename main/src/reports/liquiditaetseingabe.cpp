// What hosts do with the liquidity preview beside showing it: settings, entries, lists and the user's lines.
#include "liquidity/kennzahlen.h"
#include "liquidity/zahlungsstatistik.h"
#include "project/tkostprojectimp.h"
#include "reports/liquiditaetsvorschau.h"
#include "utilbox/messagequeue.h"

#include <algorithm>

inline namespace zerna {

namespace {

using Art = Liquiditaetsart;

// Receivables, payables and others.
constexpr std::int32_t ErsterAndererBestand = 2, LetzterBestand = 6;

// Turns the number of a holding, as hosts count them, into the kind under which the project keeps
// its distribution.
constexpr auto& Verteilungsart = Liquiditaetskennzahlen::Verteilungsart;

// Takes null as well, so the result of LinieAt can be passed in unchecked. Lines that are not the
// user's own entries have no list and give no value.
std::optional<TKostLiqSonst::PosTyp> PostenOf(const Liquiditaetszeile* linie) {
    if (linie && linie->art == Art::Finanzposten) return TKostLiqSonst::Finanzposten;
    if (linie && linie->art == Art::Sonstiges) return TKostLiqSonst::Zahlung;
    if (linie && linie->art == Art::Kreditposten) return TKostLiqSonst::Kreditposten;
    return std::nullopt;
}

// From a list, which hands out any object.
template<class T, class F> Status Hole(T*& out, F frage) {
    // Holds the object until Release passes the reference on to the caller, who then has to give
    // it back. The pointer is handed out even if the query fails, and is null if the query
    // supplied nothing.
    Ref<T> zeile;
    const Status found = frage(zeile);
    out = zeile.Release();
    return found;
}

} // namespace

// --- settings

Status TKostLiquidReportDescr::SetUStRechnung(bool dauerfrist, bool quartal, double vorauszahlung) {
    // The prepayment belongs to a month. GetUStRechnung has to ask with the same date, or it would
    // not find what is stored here.
    return m_kreis.GetProject()->SetUStRechnung(dauerfrist, quartal, vorauszahlung,
                                                Liquiditaet::Vorauszahlungsmonat(m_kreis).Datum());
}

void TKostLiquidReportDescr::GetUStRechnung(bool& dauerfrist, bool& quartal, double& vorauszahlung) const {
    // The project uses integers for these switches. Starting from 0, a query that sets nothing
    // reads as both being off.
    std::int32_t spaeter = 0, jeQuartal = 0;
    (void)m_kreis.GetProject()->GetUStRechnung(spaeter, jeQuartal, vorauszahlung,
                                               Liquiditaet::Vorauszahlungsmonat(m_kreis).Datum());
    dauerfrist = spaeter != 0;
    quartal = jeQuartal != 0;
}

Status TKostLiquidReportDescr::SetZeileSteuer(std::uint32_t zeile, std::int32_t art) {
    Ref<TKostZeile> gefunden;
    // An unknown row is stored as 0, and its kind with it. If row 70 does not exist, a call with
    // 70 and kind 2 stores 0 and 0.
    if (!m_kreis.GetZeile(gefunden.Out(), static_cast<std::int32_t>(zeile)).Ok()) zeile = 0;
    return m_kreis.GetProject()->SetZeileSteuer(zeile, zeile ? art : 0);
}

void TKostLiquidReportDescr::GetZeileSteuer(TKostZeile*& zeile, std::int32_t& art) const {
    // Stays 0 when the project names no row, and the look-up below then asks for row 0.
    std::uint32_t nummer = 0;
    (void)m_kreis.GetProject()->GetZeileSteuer(nummer, art);
    (void)m_kreis.GetZeile(zeile, static_cast<std::int32_t>(nummer));
}

Status TKostLiquidReportDescr::SetUseSaisonKurve(bool an) {
    return m_kreis.GetProject()->SetUseSaisonKurve(an);
}

bool TKostLiquidReportDescr::IsPaperFmtA3() const {
    return m_kreis.GetProject()->IsLiquidPaperFmtA3();
}

Status TKostLiquidReportDescr::SetPaperFmtA3(bool an) {
    const Status set = m_kreis.GetProject()->SetLiquidPaperFmtA3(an);
    // Only negative codes count as errors here; other codes go back to the caller without a
    // message.
    if (set < 0) GetMessageQueue().Error() << "Das Papierformat konnte nicht gespeichert werden.";
    return set;
}

// --- what is open

Status TKostLiquidReportDescr::GetIstVerteilung(std::int32_t bestand, Anteile& anteile,
                                                std::int32_t alternative) const {
    double wert = 0;
    // Receivables and payables are taken to exist. Holdings 2 to 6 have to be confirmed by
    // GetFordVerb, which needs a calculated preview; without one, holding 4 counts as missing.
    bool vorhanden = bestand < ErsterAndererBestand;
    PtString name;
    if (!vorhanden) (void)GetFordVerb(bestand, wert, vorhanden, name);
    // The shares are left untouched in this case, so the caller has to look at the status before
    // using them.
    if (!vorhanden) return 1;
    return m_kreis.GetProject()->GetIstVerteilung(Verteilungsart(bestand), anteile.data(), alternative);
}

Status TKostLiquidReportDescr::StoreIstVerteilung(std::int32_t bestand, const Anteile& anteile,
                                                  bool forderung, bool ueberlagerung,
                                                  std::int32_t alternative) {
    // Shares and both switches are stored together. Whoever wants to change one of them has to
    // pass the others along unchanged.
    return m_kreis.GetProject()->StoreIstVerteilung(Verteilungsart(bestand), anteile.data(), forderung,
                                                    ueberlagerung, alternative);
}

Status TKostLiquidReportDescr::SetForderung(std::int32_t bestand, bool an) {
    if (bestand < ErsterAndererBestand) return Status::Failed; // they are what they are
    Anteile anteile{};
    const Status found = GetIstVerteilung(bestand, anteile, 0);
    // Writes back the shares just read and the present overlay, so that only the one switch
    // changes. If the shares cannot be read, nothing is stored.
    return found.Ok() ? StoreIstVerteilung(bestand, anteile, an, IsUeberlagerung(bestand), 0) : found;
}

Status TKostLiquidReportDescr::SetUeberlagerung(std::int32_t bestand, bool an) {
    Anteile anteile{};
    // In contrast to SetForderung, this is open to receivables and payables too. The shares are
    // read first because they are stored along with the switch.
    const Status found = GetIstVerteilung(bestand, anteile, 0);
    return found.Ok() ? StoreIstVerteilung(bestand, anteile, IsForderung(bestand), an, 0) : found;
}

bool TKostLiquidReportDescr::IsForderung(std::int32_t bestand) const {
    return m_kreis.GetProject()->IsForderung(Verteilungsart(bestand));
}

bool TKostLiquidReportDescr::IsUeberlagerung(std::int32_t bestand) const {
    return m_kreis.GetProject()->IsUeberlagerung(Verteilungsart(bestand));
}

Status TKostLiquidReportDescr::BerechneZahlungsStatistik(std::int32_t bestand, std::int32_t weitereJahre,
                                                         Anteile& anteile) const {
    // A fresh set of figures, used just for the number of the holding. No calculated preview is
    // needed for that.
    const auto bestaende = Liquiditaetskennzahlen().bestaende;
    // Cleared before the check, so a holding out of range leaves zeros and no old shares.
    anteile = {};
    if (bestand < 0 || bestand > LetzterBestand) return Status::Failed;
    Zahlungsauswahl auswahl{.kennzahl = bestaende[static_cast<std::size_t>(bestand)].nummer,
                            .forderungen = IsForderung(bestand),
                            .weitereJahre = weitereJahre};
    (void)m_kreis.GetProject()->GetPrognoseDatum(auswahl.bis);
    // The leading colons pick the free function; without them the name would mean this method,
    // which hides it.
    return ::BerechneZahlungsStatistik(anteile, m_kreis, auswahl);
}

Status TKostLiquidReportDescr::GetFordVerb(std::int32_t bestand, double& wert, bool& vorhanden,
                                           PtString& name) const {
    // The results are set before the check, so callers have defined values even after a failure.
    wert = 0;
    vorhanden = false;
    name = {};
    // The failure behind the last holding is also what ends the loop in Bestaende.
    if (!m_vorschau.Monate() || bestand < 0 || bestand > LetzterBestand) return Status::Failed;
    const Liquiditaetskennzahl& kennzahl =
        m_vorschau.Kennzahlen().bestaende[static_cast<std::size_t>(bestand)];
    // Amounts go out converted at the rate of the report. At a rate of 2, a holding of 500 is
    // handed out as 1000.
    wert = kennzahl.wert * m_calc.GetKurs();
    // The first two count as present even without postings, in line with GetIstVerteilung.
    vorhanden = kennzahl.vorhanden || bestand < ErsterAndererBestand;
    name = bestand == 0 ? "Forderungen L.u.L." : bestand == 1 ? "Verbindlichk. L.u.L." : kennzahl.name;
    return Status::Done;
}

bool TKostLiquidReportDescr::IsKontoKorrentGebucht() const {
    return m_vorschau.Monate() && m_vorschau.Kennzahlen().kontostand.vorhanden;
}

double TKostLiquidReportDescr::Bestaende(bool forderungen) const {
    double summe = 0, wert = 0;
    bool vorhanden = false;
    PtString name;
    // Runs until GetFordVerb refuses, which is at 7, behind the last holding, or at once if there
    // is no preview. The sum is 0 in that case.
    for (std::int32_t i = 0; GetFordVerb(i, wert, vorhanden, name).Ok(); ++i)
        if (IsForderung(i) == forderungen) summe += wert;
    return summe;
}

// --- entries and single figures

TMonatJahr TKostLiquidReportDescr::MonatAt(std::int32_t spalte) const {
    // Works on a copy, so the start of the preview does not move. Columns count from 0: in a
    // preview that starts in November, column 2 is January.
    TMonatJahr monat = m_vorschau.Beginn();
    return monat += spalte;
}

const Liquiditaetszeile* TKostLiquidReportDescr::LinieAt(std::int32_t zeile) const {
    // Checked while still signed, since a negative row would become a huge index after the cast.
    if (zeile < 0 || zeile >= std::ssize(m_zeilen)) return nullptr;
    const Zeile& gezeigte = *m_zeilen[static_cast<std::size_t>(zeile)];
    // A shown line carries the kind of its source in merkmal and its number in nummer, and the two
    // together find it again. The result belongs to the preview and is null for lines that have no
    // source there.
    return m_vorschau.Find(static_cast<Art>(gezeigte.merkmal), gezeigte.nummer);
}

bool TKostLiquidReportDescr::IstArt(std::int32_t zeile, Art art) const {
    const Liquiditaetszeile* const linie = LinieAt(zeile);
    return linie && linie->art == art;
}

Status TKostLiquidReportDescr::SetBilanzBew(std::int32_t zeile, std::int32_t monat, double wert,
                                            bool bisEnde) {
    const Liquiditaetszeile* const linie = LinieAt(zeile);
    // The month counts from 0 here, whereas the figures for single months below count from 1. The
    // line pointer leads into the preview and should not be used once that has been renewed.
    return linie ? Erneuere(m_vorschau.SetWert(*linie, MonatAt(monat), wert, bisEnde))
                 : Status(Status::Failed);
}

Status TKostLiquidReportDescr::GetKontoKorrentZins(double& zins, double& ueberziehung, bool& quartal) const {
    std::int32_t jeQuartal = 0;
    const Status read = m_kreis.GetKontokorrentZins(zins, ueberziehung, jeQuartal);
    // The overdraft rate is at least the normal one: with 8 and 5 stored, both come out as 8.
    ueberziehung = std::max(zins, ueberziehung);
    quartal = jeQuartal != 0;
    return read;
}

void TKostLiquidReportDescr::GetUebernahmeZins(bool& an, std::uint32_t& kst, std::uint32_t& zeile) const {
    std::int32_t uebernimmt = 0;
    (void)m_kreis.GetProject()->GetUebernahmeZins(uebernimmt, kst, zeile);
    an = uebernimmt != 0;
}

double TKostLiquidReportDescr::Kreditposten(std::int32_t monat, bool erhoehend) const {
    double summe = 0;
    for (const Liquiditaetszeile& linie : m_vorschau.Zeilen()) {
        if (linie.art != Art::Kreditposten) continue;
        // Some lines are kept with the sign reversed, so a stored -500 counts as 500 there. The
        // month counts from 1 and is not checked here; callers have to do so first.
        const double wert = (linie.umkehr ? -1 : 1) * linie.monate[static_cast<std::size_t>(monat - 1)];
        // An item goes into just one of the two sums, by its sign. Zero falls among the reductions
        // and adds nothing.
        if ((wert > 0) == erhoehend) summe += wert;
    }
    return summe;
}

double TKostLiquidReportDescr::GetKreditLimit(std::int32_t monat) const {
    if (monat < 1 || monat > m_vorschau.Monate()) return 0;
    // Items that raise credit widen the limit, and those that lower it reduce the balance in
    // GetLiqSaldo. With items of 1000 and -300, the limit grows by 1000 and the balance falls by
    // 300.
    return m_vorschau.Wert(Art::Kreditlimit, MonatAt(monat - 1)) + Kreditposten(monat, true);
}

double TKostLiquidReportDescr::GetLiqSaldo(std::int32_t monat) const {
    // A month outside the preview gives 0, as for the limit, and also keeps Kreditposten within
    // its array.
    if (monat < 1 || monat > m_vorschau.Monate()) return 0;
    return m_vorschau.Wert(Art::Saldo, MonatAt(monat - 1)) + Kreditposten(monat, false);
}

double TKostLiquidReportDescr::GetFinanzLuecke(std::int32_t monat) const {
    // The sign is turned round, so a gap kept as -200 is handed out as 200.
    return -m_vorschau.Wert(Art::Finanzierungsluecke, MonatAt(monat - 1));
}

// --- what amounts are made of

Status TKostLiquidReportDescr::GetPlanAnteilItems(std::vector<TKostLiquiPlanAnteil>& out, const PtDate& monat,
                                                  std::uint32_t zeile) const {
    // Income is looked at first. A row found there is not looked for among the expenses.
    const Liquiditaetszeile* linie = m_vorschau.Find(Art::Einnahme, zeile);
    if (!linie) linie = m_vorschau.Find(Art::Ausgabe, zeile);
    if (!linie) return Status::Failed;
    const PtString name = m_kreis.GetZeilenBezeichnung(zeile, false, m_sprache);
    for (const Liquiditaetsquelle& quelle : m_vorschau.Quellen(*linie, TMonatJahr(monat))) {
        // Entries are appended, so what the caller already has in the list stays.
        TKostLiquiPlanAnteil& anteil = out.emplace_back();
        anteil.datum = quelle.monat.Datum();
        anteil.stellenname = quelle.name;
        anteil.zeilenname = name;
        anteil.kst = quelle.kst;
        anteil.zeile = zeile;
        anteil.betrag = quelle.betrag;
        // The share that falls into this month: 2000 at 30 percent gives 600. The full amount and
        // the percentage are handed out beside it.
        anteil.anteil = quelle.betrag * quelle.prozent / 100;
        anteil.prozent = quelle.prozent;
        anteil.brutto = quelle.zahlung;
    }
    // Also reached when the line has no sources in this month; failure means that there is no such
    // line.
    return Status::Done;
}

Status TKostLiquidReportDescr::GetEinzelDetailItems(std::vector<TKostDetailItemInfo>& out,
                                                    const PtDate& monat, std::uint32_t zeile) const {
    // The order counts, because the search stops at the first kind that has this row.
    constexpr Art arten[] = {Art::Anzahlungen, Art::Investitionen,     Art::Darlehensaufnahme,
                             Art::Tilgung,     Art::GewaehrteDarlehen, Art::ErhalteneTilgung};
    for (const Art art : arten) {
        // Row 0 stands for no row and is refused before the search.
        if (!zeile || !m_vorschau.Find(art, zeile)) continue;
        const std::vector<TKostDetailItemInfo>& posten = m_vorschau.Einzelposten(art, TMonatJahr(monat));
        out.insert(out.end(), posten.begin(), posten.end());
        // Finding the line is enough, even if it has no single items in this month.
        return Status::Done;
    }
    return Status::Failed;
}

Status TKostLiquidReportDescr::GetUStAnteile(std::vector<Liquiditaetsquelle>& out,
                                             const PtDate& monat) const {
    const Liquiditaetszeile* const steuer = m_vorschau.Find(Art::Umsatzsteuer);
    // A preview without a tax line is treated like one without sources, so both end in a failure
    // below.
    const std::vector<Liquiditaetsquelle> quellen =
        steuer ? m_vorschau.Quellen(*steuer, TMonatJahr(monat)) : std::vector<Liquiditaetsquelle>();
    out.insert(out.end(), quellen.begin(), quellen.end());
    return quellen.empty() ? Status::Failed : Status::Done;
}

// --- lines of the user's own

Status TKostLiquidReportDescr::CreateBilBew(std::uint32_t position, TKostLiqBilBew*& out) {
    return Hole(out, [&](auto& zeile) { return Bewegungen()->CreateBilBew(zeile.OutObject(), position); });
}

Status TKostLiquidReportDescr::GetBilBew(std::uint32_t nummer, TKostLiqBilBew*& out) const {
    return Hole(out, [&](auto& zeile) { return Bewegungen()->Get(zeile.OutObject(), nummer); });
}

Status TKostLiquidReportDescr::GetBilBewAt(std::int32_t zeile, TKostLiqBilBew*& out) const {
    // Cleared first, so that the caller has null if the row is of another kind.
    out = nullptr;
    // LinieAt can return null and is used unchecked here, which relies on IsRowBilanzBew having
    // confirmed the line.
    return IsRowBilanzBew(zeile) ? GetBilBew(LinieAt(zeile)->nummer, out) : Status(Status::Failed);
}

std::int32_t TKostLiquidReportDescr::GetRowStartBilBew() const {
    // Searches upwards from the last line, so the lowest such result is found. Without one, or
    // without any lines, the answer is -1.
    std::int32_t zeile = static_cast<std::int32_t>(m_zeilen.size()) - 1;
    while (zeile >= 0 && !IstArt(zeile, Art::Ergebnis1)) --zeile;
    return zeile;
}

Status TKostLiquidReportDescr::GetFirstBilBew(TFlexReportLine*& out) {
    Ref<TFlexReportLine> zeile;
    Status found = GetFirst(zeile.Out());
    for (std::int32_t davor = GetRowStartBilBew(); found.Ok() && davor >= 0; --davor)
        found = GetNext(zeile.Out());
    out = zeile.Release();
    return found;
}

Status TKostLiquidReportDescr::CreateLiqZeile(const PtString& name, TKostLiqSonst*& out,
                                              TKostLiqSonst::PosTyp art) {
    TKostLiqZeilen liste(m_kreis, art);
    // The list exists only for this call; the new line leaves it through the reference that Hole
    // passes on.
    return Hole(out, [&](auto& zeile) { return liste.CreateLiqZeile(zeile.OutObject(), name); });
}

Status TKostLiquidReportDescr::GetLiqZeile(std::uint32_t nummer, TKostLiqSonst*& out,
                                           TKostLiqSonst::PosTyp art) const {
    TKostLiqZeilen liste(m_kreis, art);
    return Hole(out, [&](auto& zeile) { return liste.Get(zeile.OutObject(), nummer); });
}

Status TKostLiquidReportDescr::GetLiqZeileAt(std::int32_t zeile, TKostLiqSonst*& out) const {
    out = nullptr;
    const Liquiditaetszeile* const linie = LinieAt(zeile);
    const std::optional<TKostLiqSonst::PosTyp> art = PostenOf(linie);
    // A kind is known only where there is a line, so linie is not null when it is used here.
    return art ? GetLiqZeile(linie->nummer, out, *art) : Status(Status::Failed);
}

Status TKostLiquidReportDescr::MoveSonstige(std::int32_t zeile, bool hoch) {
    // Takes over the reference that GetLiqZeileAt hands out and gives it back at the end.
    Ref<TKostLiqSonst> posten;
    const Status found = GetLiqZeileAt(zeile, posten.Out());
    // The kind comes from the item itself, so it is moved within the list that it belongs to.
    return found.Ok() ? TKostLiqZeilen(m_kreis, posten->GetPosTyp()).Move(*posten, hoch) : found;
}

} // namespace zerna
