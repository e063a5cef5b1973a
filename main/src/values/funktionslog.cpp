#include "funktionslog.h"

#include "cfgsvc/destinations.h"
#include "costcentres/kostenstelle.h"
#include "project/kostwj.h"
#include "utilbox/numbers.h"
#include "utilbox/strmfmt.h"

#include <chrono>
#include <iterator>

using namespace values;

namespace {

constexpr double teuer = 0.5; // microseconds

Path Datei(const PtString& kennung, const PtString& monat) {
    return CDestinationManager::Get(6) / (kennung + " wertec " + monat + ".csv");
}

PtString SichtName(PeriodeWert sicht) {
    static constexpr const char* namen[] = {"Monat", "Jahr", "Gesamt", "Quartal", "Mittel", "Rest"};
    const auto nummer = static_cast<std::size_t>(sicht);
    return nummer < std::size(namen) ? namen[nummer] : "unspez";
}

PtString Wertname(std::int32_t wertart) {
    static constexpr const char* namen[] = {"ist",   "plan",   "soll", "neg",  "pos",  "trend", "fort",
                                            "tfort", "dprogn", "kst0", "kst1", "kst2", "kst3",  "mittel"};
    return wertart >= 0 && wertart < std::ssize(namen) ? namen[wertart] : "unspez";
}

} // namespace

Funktionslog::Funktionslog(const PtString& kennung, const TKostWJ& wj)
    : m_monat(StrmFmt(wj.GetBeginn(), 40).Text().Left(7)) {
    (void)m_datei.Open(Datei(kennung, m_monat));
    m_datei.Line("Ident;Rekursion;Zeile;KSt;Periode;Prognose;Zeit;KoA;Bereich");
}

Funktionslog::~Funktionslog() {
    (void)m_datei.Commit();
    TextWriter statistik;
    (void)statistik.Open(Datei("statistic", m_monat));
    statistik.Line(";Teuer;Billig;Zeit");
    statistik.Line("Ergebnis;" + PtString(m_teure) + ";" + PtString(m_billige) + ";" + Fest(m_zeit, 0));
    (void)statistik.Commit();
}

const Antwort& Funktionslog::Miss(Wertabfrage& abfrage, std::uint32_t zeile, std::uint32_t kst,
                                  const Wertfrage& frage) {
    const auto beginn = std::chrono::steady_clock::now();
    const Antwort& antwort = abfrage.Beantworte(zeile, kst, frage);
    const double zeit =
        std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - beginn).count();
    m_zeit += zeit;
    if (zeit <= teuer) {
        ++m_billige;
        return antwort;
    }
    ++m_teure;
    TKostKreis& kreis = abfrage.Kreis();
    Ref<TKostZeile> kostenart;
    Ref<TKostStelle> bereich;
    const bool isKostenart =
        kreis.GetZeile(kostenart.Out(), static_cast<std::int32_t>(zeile)).Ok() && kostenart->IsKostenart();
    const bool isBereich =
        kreis.GetStelle(bereich.Out(), static_cast<std::int32_t>(kst)).Ok() && bereich->IsBereich();
    m_datei.Line(PtString(m_teure + m_billige) + ";1;" + PtString(zeile) + ";" + PtString(kst) + ";" +
                 SichtName(frage.sicht) + ";" + Wertname(frage.wertart) + ";" + Fest(zeit, 0) + ";" +
                 (isKostenart ? "x" : "") + ";" + (isBereich ? "x" : ""));
    return antwort;
}
