/*
 * Times questions to the value engine and writes the slow ones to a CSV file as they end. Beginne
 * gives a question its number and depth, and Beende sorts the measured time into the slow or the
 * fast ones and takes the depth back, so questions have to end in the reverse order of their
 * start. Numbering and depth are shared by all logs. The totals are kept in memory and go to a
 * second file when the log is destroyed.
 */
#include "funktionslog.h"

#include "cfgsvc/destinations.h"
#include "costcentres/kostenstelle.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "rows/kostzeile.h"
#include "utilbox/numbers.h"
#include "utilbox/strmfmt.h"

#include <iterator>

inline namespace zerna {

using namespace values;

namespace {

constexpr double teuer = 0.5; // microseconds

Path Datei(const PtString& kennung, const PtString& monat) {
    return CDestinationManager::Get(6) / (kennung + " wertec " + monat + ".csv");
}

PtString SichtName(PeriodeWert sicht) {
    static constexpr const char* namen[] = {"Monat", "Jahr", "Gesamt", "Quartal", "Mittel", "Rest"};
    // A negative value turns into a very large one here, so the one comparison below covers both
    // ends.
    const auto nummer = static_cast<std::size_t>(sicht);
    return nummer < std::size(namen) ? namen[nummer] : "unspez";
}

PtString Wertname(std::int32_t wertart) {
    static constexpr const char* namen[] = {"ist",   "plan",   "soll", "neg",  "pos",  "trend", "fort",
                                            "tfort", "dprogn", "kst0", "kst1", "kst2", "kst3",  "mittel"};
    return wertart >= 0 && wertart < std::ssize(namen) ? namen[wertart] : "unspez";
}

// Of all units and years, as they ask one another.
std::int64_t fragen = 0;
std::int32_t tiefe = 0;

} // namespace

Funktionslog::Funktionslog(const PtString& kennung, const TKostWJ& wj)
    : m_kreis(*wj.GetKreis())
    , m_monat(StrmFmt(wj.GetBeginn(), 40).Text().Left(7)) {
    (void)m_datei.Open(Datei(kennung, m_monat));
    // The columns must keep the order in which Schreibe joins its fields.
    m_datei.Line("Ident;Rekursion;Zeile;KSt;Periode;Prognose;Zeit;KoA;Bereich");
}

Funktionslog::~Funktionslog() {
    (void)m_datei.Commit();
    // The name carries a fixed word instead of the mark, so logs of the same month share this file
    // name.
    TextWriter datei;
    (void)datei.Open(Datei("statistic", m_monat));
    datei.Line(";Teuer;Billig;Zeit");
    const auto schreibe = [&](const char* name, const Statistik& statistik) {
        datei.Line(PtString(name) + ";" + statistik.teure + ";" + statistik.billige + ";" +
                   Fest(statistik.zeit, 0));
    };
    schreibe("Ergebnis", m_fragen);
    schreibe("Simple", m_einfache);
    (void)datei.Commit();
}

Funktionslog::Gefragt Funktionslog::Beginne(std::uint32_t zeile, std::uint32_t kst, const Wertfrage& frage) {
    // The number counts from 0, while the depth is raised first and so is 1 for the outermost
    // question.
    return {zeile, kst, frage, fragen++, ++tiefe};
}

void Funktionslog::Beende(const Gefragt& gefragt, std::chrono::duration<double, std::micro> dauer) {
    const double zeit = dauer.count();
    // A plain computation never went through Beginne, so its depth is still 0. Exactly 0.5
    // microseconds still counts as cheap.
    const bool isFrage = gefragt.tiefe > 0, isTeuer = zeit > teuer;
    if (isFrage) --tiefe;
    Statistik& statistik = isFrage ? m_fragen : m_einfache;
    ++(isTeuer ? statistik.teure : statistik.billige);
    // A question adds its time in any case, a plain computation only if it was slow: 0.3
    // microseconds count for the first and are left out for the second. A question's time includes
    // those it asked itself, so nested time is in the sum more than once.
    if (isFrage || isTeuer) statistik.zeit += zeit;
    if (isFrage && isTeuer) Schreibe(gefragt, zeit);
}

void Funktionslog::Schreibe(const Gefragt& gefragt, double zeit) {
    Ref<TKostZeile> zeile;
    Ref<TKostStelle> stelle;
    (void)m_kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(gefragt.zeile));
    (void)m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(gefragt.kst));
    // Row and cost centre may not have been found, hence the tests before the marks in the last
    // two columns.
    m_datei.Line(PtString(gefragt.nummer) + ";" + gefragt.tiefe + ";" + PtString(gefragt.zeile) + ";" +
                 PtString(gefragt.kst) + ";" + SichtName(gefragt.frage.sicht) + ";" +
                 Wertname(gefragt.frage.wertart) + ";" + Fest(zeit, 0) + ";" +
                 (zeile && zeile->IsKostenart() ? "x" : "") + ";" +
                 (stelle && stelle->IsBereich() ? "x" : ""));
}

} // namespace zerna
