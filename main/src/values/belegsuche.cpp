// What stands behind the values of a fiscal year where it is no stored voucher: postings of the financial
// accounting in compact mode, and the amounts that allocations moved.
#include "costcentres/kostenstelle.h"
#include "fwcore/periode.h"
#include "fwcore/tmandant.h"
#include "fwcore/wuerfel.h"
#include "kompaktwerte.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "rows/kontenbereiche.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/rounding.h"
#include "values/belegliste.h"
#include "values/kostumlage.h"
#include "values/wertecontent.h"
#include "wertabfrage.h"
#include "wertespeicher.h"

#include <bit>
#include <utility>

inline namespace zerna {

using namespace values;

namespace {

constexpr std::uint32_t summenzeile = 1'000'000'000; // is added to the number of an allocation row

// The first and the last account of each range.
std::vector<std::pair<double, double>> Konten(const Belegfrage& frage, TKostWJ& wj) {
    // A given account, 0 included, is asked for alone and overrides the rows. Otherwise the ranges
    // come from the rows in question, or from all voucher rows when none are named.
    if (frage.konto > -1) return {{frage.konto, frage.konto}};
    std::vector<std::pair<double, double>> konten;
    TKontenbereiche bereiche(*wj.GetKreis(), &wj);
    for (const std::uint32_t zeile : frage.zeilen ? *frage.zeilen : wj.GetKreis()->Belegzeilen({}))
        std::ranges::copy(bereiche.GetFibukonten(zeile), std::back_inserter(konten));
    return konten;
}

// `index` counts months from 0 at the beginning of the fiscal year, whereas TPeriode counts from
// 1. In a year that begins in July, index 2 therefore means September.
PtDate Monat(const TKostWJ& wj, std::int32_t index) {
    return TPeriode(index + 1, wj.GetBeginn(), wj.GetEnde()).Datum().Monat();
}

} // namespace

// Only the booking circles with a cost connection count.
TDataInterface* TKostWerteContent::Fibu() const {
    // It may have begun during the year.
    if (m_kompakt && !m_kompakt->Perioden().empty()) return m_kompakt->Perioden().front().jahr.Get();
    const TMandant* const mandant = m_wj.GetKreis()->GetProject()->GetMandant();
    // Kept once loaded. While it is still empty, each call with a client tries again.
    if (m_fibu || !mandant) return m_fibu.Get();
    const auto wuerfel = MakeRef<TWuerfel>();
    const std::uint32_t bereich =
        wuerfel->LoadBereich(mandant->GetMandantNr(), m_wj.GetBeginn(), mandant->KostKreise());
    (void)wuerfel->GetDataInterface(bereich, "Finanzbuchhaltung", m_fibu.Out());
    return m_fibu.Get();
}

void TKostWerteContent::AppendBelege(const Belegfrage& frage, TKostBelegContainer& liste) const {
    // Only compact mode has postings to fetch here; otherwise the list stays unchanged.
    if (!m_kompakt) return;
    TPtrList belege;
    for (const auto& [von, bis] : Konten(frage, m_wj)) {
        for (const Fibuperiode& periode : m_kompakt->Perioden()) {
            const PtDate monat = Monat(m_wj, periode.monat);
            // Compared by month on both sides, so a question that starts within a month still
            // includes that month's period.
            if (frage.von.Monat() <= monat && monat <= frage.bis.Monat())
                (void)periode.jahr->GetBelegDaten({2, von}, {2, bis}, {}, periode.datum, &belege);
        }
    }
    for (TAbstractBeleg* const beleg : belege.As<TAbstractBeleg>())
        liste.GetList().push_back(Ref<TAbstractBeleg>::Take(beleg));
}

std::array<double, TKostElementWerte::Monate> TKostWerteContent::Istbetraege(std::uint32_t kst,
                                                                             std::uint32_t zeile) const {
    std::array<double, TKostElementWerte::Monate> betraege{};
    // Fixed and variable parts are added up for each month. If there are no stored values, all
    // months stay 0, so callers need no separate check. Both callers refresh m_abfrage before they
    // come here.
    const auto werte = m_speicher->LeseWerte(kst, zeile, Wertindex::Ist, false);
    for (std::size_t monat = 0; werte && monat < betraege.size(); ++monat)
        betraege[monat] =
            (*werte)[TKostElementWerte::ZeileFix][monat] + (*werte)[TKostElementWerte::ZeileVariabel][monat];
    return betraege;
}

// Sets a bit for each month in which at least one cost centre and row has an actual value. With
// `mengen` the quantities count, otherwise the fixed or the variable amounts.
std::bitset<TKostElementWerte::Monate> TKostWerteContent::GetIstmonate(bool mengen) {
    m_abfrage->Aktualisiere();
    const Wertquelle& quelle = *m_abfrage->Quelle();
    std::bitset<TKostElementWerte::Monate> monate;
    for (const std::uint32_t kst : m_wj.GetKreis()->Belegstellen({})) {
        for (const std::uint32_t zeile : quelle.Zeilen(kst, 0, summenzeile)) {
            const auto werte = quelle.Read(kst, zeile, Wertindex::Ist);
            const auto hatWert = [&](std::size_t monat) {
                // The names follow the order of the value lines; a change of that order would
                // silently mix amounts with quantities.
                const auto& [fix, variabel, menge] = *werte;
                return mengen ? !IsNull(menge[monat]) : !IsNull(fix[monat]) || !IsNull(variabel[monat]);
            };
            // `werte` is tested here before hatWert reads through it. Months past the last period
            // of a shorter year keep their bit at 0.
            for (std::size_t monat = 0; werte && std::cmp_less(monat, m_wj.GetAnzahlPerioden()); ++monat)
                if (!monate[monat]) monate[monat] = hatWert(monat);
        }
    }
    return monate;
}

std::int32_t TKostWerteContent::GetLetzterIstmonat(bool mengen) {
    // The highest set bit is the last month. Months 0 and 4 give binary 10001, whose width is 5,
    // so the answer is 4; without any month it is -1.
    return static_cast<std::int32_t>(std::bit_width(GetIstmonate(mengen).to_ulong())) - 1;
}

void TKostWerteContent::AppendUmlagenWerte(const TKostStelle& stelle, const TKostUmlage& umlage,
                                           std::int32_t vonMonat, std::int32_t bisMonat,
                                           TKostBelegContainer& liste) {
    m_abfrage->Aktualisiere();
    const std::uint32_t quelle = umlage.GetQuelleKstNr();
    const auto betraege = Istbetraege(stelle.GetNummer(), umlage.GetNummer());
    const auto abgaben = Istbetraege(quelle, umlage.GetNummer());
    // bisMonat itself is no longer included.
    for (std::int32_t monat = vonMonat; monat < bisMonat; ++monat) {
        const auto index = static_cast<std::size_t>(monat);
        if (IsGleich(betraege[index], 0)) continue;
        // The total that the source gave away is kept in the list by year and month.
        // AppendSubUmlagenWerte reads it there, so this method has to run first on the same list.
        double& abgegeben = liste.abgegeben[{m_wj.GetNummer(), monat}];
        // Fetched only while the entry is still 0, and without its sign, since the source gives
        // away and the others receive.
        if (IsGleich(abgegeben, 0)) abgegeben = std::abs(abgaben[index]);

        const auto zeile = MakeRef<TKostBelegInfoExt>();
        zeile->werte.kst = stelle.GetNummer();
        zeile->werte.kstName = stelle.GetBezeichnung(-1);
        zeile->werte.kostenart = umlage.GetNummer();
        zeile->werte.buchungsdatum = Monat(m_wj, monat);
        zeile->werte.betrag = betraege[index];
        // The source shows its own total as 100 percent. A receiver shows its share instead: 250
        // out of 1000 gives 25 in prozent2, and nothing is set when the total is 0.
        if (stelle.GetNummer() == quelle) {
            zeile->werte.prozent = 100;
            zeile->werte.text = "Summe abgegebener Werte";
        } else if (!IsGleich(abgegeben, 0)) {
            zeile->werte.prozent2 = betraege[index] / abgegeben * 100;
        }
        liste.GetList().push_back(zeile);
    }
}

namespace {

// Whole cents, so that the lines add up to what was allocated.
void VerteileAnteile(std::span<const Ref<TKostBelegInfoExt>> zeilen, double verteilt) {
    std::vector<double> betraege;
    double summe = 0;
    for (const Ref<TKostBelegInfoExt>& zeile : zeilen) {
        const Belegwerte& werte = zeile->werte;
        // The sum line takes part with weight 0, so its amount is not distributed a second time.
        // It still needs an entry, because the shares are matched to the lines by index.
        betraege.push_back(zeile->IsSummenzeile() ? 0 : werte.betrag);
        // With 25 percent, amounts of 100 and 300 contribute 25 and 75, so 100 is to be
        // distributed.
        summe += betraege.back() * werte.prozent / 100;
    }
    const std::vector<double> anteile = Verteilt(Gerundet(summe), betraege);
    for (std::size_t i = 0; i < zeilen.size(); ++i) {
        zeilen[i]->werte.betrag2 = anteile[i];
        // Shows the share in relation to the whole amount distributed; a total of 0 gives 0
        // instead of a division by zero.
        zeilen[i]->werte.prozent2 = IsGleich(verteilt, 0) ? 0 : anteile[i] / verteilt * 100;
    }
}

} // namespace

void TKostWerteContent::AppendSubUmlagenWerte(std::uint32_t kst, std::uint32_t umlage, std::int32_t vonMonat,
                                              std::int32_t bisMonat, TKostBelegContainer& liste) {
    m_abfrage->Aktualisiere();
    for (std::int32_t monat = vonMonat; monat < bisMonat; ++monat) {
        const double abgegeben = liste.abgegeben[{m_wj.GetNummer(), monat}];
        // The part of the total that went to the receiver in question: 250 out of 1000 makes 25
        // percent. Each line of the month carries it in `prozent`, from which VerteileAnteile
        // works.
        const double anteil = IsGleich(abgegeben, 0) ? 0 : liste.verteilt / abgegeben * 100;
        std::vector<Ref<TKostBelegInfoExt>> neue;
        for (const Ref<TKostZeile>& zeile : m_wj.GetKreis()->GetZeilenVerwaltung()->Alle()) {
            if (!zeile->IsKostenart() && !zeile->IsUmlagezeile()) continue;
            const std::uint32_t nummer = zeile->GetNummer();
            const double betrag = Istbetraege(kst, nummer)[static_cast<std::size_t>(monat)];
            if (IsGleich(betrag, 0)) continue;

            // Refers to the line itself and not to its place in `neue`, so it stays valid as the
            // vector grows.
            Belegwerte& werte = neue.emplace_back(MakeRef<TKostBelegInfoExt>())->werte;
            werte.kst = kst;
            // The allocation's own row becomes the sum line. Its number is moved out of the
            // ordinary range, so that row 700 appears as 1,000,000,700.
            werte.kostenart = nummer == umlage ? nummer + summenzeile : nummer;
            werte.kostenartName = nummer == umlage ? "   S U M M E" : zeile->GetBezeichnung(-1);
            werte.buchungsdatum = Monat(m_wj, monat);
            werte.betrag = betrag;
            werte.prozent = anteil;
        }
        // Done month by month, once the lines of the month are complete, because the rounded
        // shares depend on all of them together.
        VerteileAnteile(neue, liste.verteilt);
        liste.GetList().insert(liste.GetList().end(), neue.begin(), neue.end());
    }
}

} // namespace zerna
