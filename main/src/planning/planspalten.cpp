// What a mask for plan values shows in its columns.
#include "planning/infoplan.h"

#include "fwcore/monatjahr.h"
#include "fwcore/waehrung.h"
#include "planeingabe.h"
#include "planfigur.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "rows/kostart.h"
#include "values/wertecontent.h"

#include <numeric>

// Computes the number that a column of the mask shows for a planned cell. A column holds a
// Planwert; GetWert checks year, cost centre and period for it and then chooses the way. Plain
// kinds become a Figur and end in GetFigur, where a draft goes before stored values; entered
// values, key shares, comparisons and rates have methods of their own. Deviations also read the
// first two entries of m_spalten, so they depend on what SetSpalteWertart has put there. GetWert
// sets wert to 0 beforehand, and some of these methods rely on it when there is nothing to show.
inline namespace zerna {

using namespace planning;

namespace {

// No figure means a kind that GetWert computes in another way or does not know. The amount and the
// amount in house currency share one, but GetWert sends the former through GetEingegebenen, which
// gives back percentages and foreign currency.
std::optional<Figur> FigurOf(Planwert art) {
    switch (art) {
    case Planwert::Betrag:
    case Planwert::BetragInHauswaehrung:
        return Figur{};
    case Planwert::Fixanteil:
        return Figur{Wertart::Plan, BetragFix};
    case Planwert::Ist:
        return Figur{Wertart::Ist};
    case Planwert::Originalplan:
        return Figur{Wertart::Plan, BetragGesamt, true};
    case Planwert::PositivePrognose:
        return Figur{Wertart::PositivePrognose};
    case Planwert::NegativePrognose:
        return Figur{Wertart::NegativePrognose};
    case Planwert::Trend:
        return Figur{Wertart::LinearerTrend};
    case Planwert::Menge:
        return Figur{Wertart::Plan, BetragMenge};
    case Planwert::Istmenge:
        return Figur{Wertart::Ist, BetragMenge};
    case Planwert::Originalmenge:
        return Figur{Wertart::Plan, BetragMenge, true};
    case Planwert::IstVorjahr:
        return Figur{Wertart::Ist, BetragGesamt, false, true};
    case Planwert::PlanVorjahr:
        return Figur{Wertart::Plan, BetragGesamt, false, true};
    default:
        return {};
    }
}

// Of a month or the year.
template<class F> double Periodenwert(std::int32_t periode, F monatswert) {
    // The period serves as an index, so a caller may pass a month or the year but no other period.
    // The year adds up the whole array, whatever the length of the fiscal year.
    if (periode != Planzelle::Jahr) return monatswert(static_cast<std::size_t>(periode));
    double summe = 0;
    for (std::size_t monat = 0; monat < TKostElementWerte::Monate; ++monat) summe += monatswert(monat);
    return OhneRest(summe);
}

} // namespace

// --- columns of a mask

Status TKostInfoPlan::SetSpalteWertart(std::int32_t spalte, Planwert art) {
    if (spalte < 0 || spalte >= std::ssize(m_spalten)) return Status::Failed;
    m_spalten[static_cast<std::size_t>(spalte)] = art;
    return Status::Done;
}
Status TKostInfoPlan::GetSpalteWertart(std::int32_t spalte, Planwert& art) const {
    const bool known = spalte >= 0 && spalte < std::ssize(m_spalten);
    // An unknown column still gives art a defined value; the status alone tells that it means
    // nothing.
    art = known ? m_spalten[static_cast<std::size_t>(spalte)] : Planwert::Betrag;
    return known ? Status::Done : Status::Failed;
}

Status TKostInfoPlan::GetPlanErfassSpalteWert(double& wert, std::int32_t spalte, const Planzelle& zelle) {
    wert = 0;
    Planwert art;
    const Status known = GetSpalteWertart(spalte, art);
    return known.Ok() ? GetWert(wert, art, zelle) : known;
}

// --- values

Status TKostInfoPlan::GetWert(double& wert, Planwert art, const Planzelle& zelle) {
    wert = 0;
    const Ref<TKostWJ> wj = FindWJ(zelle.jahr);
    if (!wj) return OhneWJ;
    if (const Status sichtbar = PruefeStelle(zelle.kst); !sichtbar.Ok()) return sichtbar;
    // Behind a short year begins the next one.
    if (zelle.IsMonat() && zelle.periode >= wj->GetAnzahlPerioden()) return Status::Failed;
    // Beyond months and the year there are the carry-forward and the total, and both are for
    // quantities alone. The total goes on to the switch below, while the carry-forward has its own
    // method.
    if (!zelle.IsMonat() && zelle.periode != Planzelle::Jahr) {
        if (zelle.periode == Planzelle::Vortrag && IsMenge(art)) return GetVortrag(wert, art, zelle, *wj);
        if (zelle.periode != Planzelle::Gesamt || !IsMenge(art)) return Status::Failed;
    }
    switch (art) {
    case Planwert::Betrag:
    case Planwert::Fixanteil:
        return GetEingegebenen(wert, art, zelle, *wj);
    case Planwert::Planschluessel:
        return GetSchluesselanteil(wert, zelle, *wj);
    case Planwert::ZumVorjahr:
        return GetAenderungZumVorjahr(wert, zelle);
    case Planwert::Abweichung:
    case Planwert::AbweichungProzent:
        return GetAbweichung(wert, art, zelle, *wj);
    case Planwert::Kurs:
        return GetPlankurs(wert, zelle, *wj);
    default:
        const std::optional<Figur> figur = FigurOf(art);
        // Figures of the year before need a fiscal year of full length with a number above 1;
        // otherwise they fail instead of showing 0.
        const bool hatVorjahr = wj->GetNummer() > 1 && wj->GetAnzahlPerioden() == TKostElementWerte::Monate;
        if (!figur || (figur->vorjahr && !hatVorjahr)) return Status::Failed;
        // Key figures of an alternative stand by themselves.
        const Planreihe reihe(m_kreis, zelle);
        if (art == Planwert::Originalplan && zelle.alternative != 0 && reihe.zeile &&
            reihe.zeile->IsErgebniszeile())
            return Status::Failed;
        return GetFigur(wert, *figur, zelle, *wj, Zeitpunkt::Of(*wj, zelle.periode));
    }
}

Status TKostInfoPlan::GetFigur(double& wert, const Figur& figur, const Planzelle& zelle, TKostWJ& wj,
                               const Zeitpunkt& zeit) {
    const std::optional<Block> entwurf = figur.IsPlanbetrag() ? GetEntwurf(zelle) : std::nullopt;
    if (!entwurf) return Figurwert(wert, m_kreis, wj, figur, zelle, zeit);
    // The number of months up to the end of the period. For a fourth month ende is 4 and the loop
    // takes index 3 alone; for a longer period that ends there it takes 0 to 3.
    const std::int32_t ende = wj.MonateBis(zeit.bis);
    wert = 0;
    for (std::int32_t monat = zeit.zeitraum == ZeitMonat ? ende - 1 : 0; monat < ende; ++monat)
        wert += Monatsbetrag(*entwurf, static_cast<std::size_t>(monat));
    // The draft is added up as it is, and the sign is turned once at the end for rows that are
    // shown reversed.
    wert = OhneRest(Planreihe(m_kreis, zelle).umkehr ? -wert : wert);
    return Status::Done;
}

Status TKostInfoPlan::GetVortrag(double& wert, Planwert art, const Planzelle& zelle, TKostWJ& wj) {
    Wertfrage frage;
    frage.alternative = zelle.alternative;
    frage.wertart = art == Planwert::Menge ? Wertart::Plan : Wertart::Ist;
    Ref<TKostErgebnis> werte;
    // Where no values are handed out wert stays 0, and a status that is not below zero counts as
    // done.
    const Status asked = wj.GetWerteContent()->GetErgebnisWerte(werte.Out(), zelle.zeile, zelle.kst, frage);
    if (werte) (void)werte->GetElementWert(wert, TKostElementWerte::ZeileMenge, TKostElementWerte::Vortrag);
    return asked < 0 ? asked : Status(Status::Done);
}

// What somebody planned in percent or in foreign currency comes back like that. An area has amounts only, and
// the percentage that they make.
Status TKostInfoPlan::GetEingegebenen(double& wert, Planwert art, const Planzelle& zelle, TKostWJ& wj) {
    const Planreihe reihe(m_kreis, zelle);
    const bool bereich = IsBereich(zelle.kst);
    const bool isBetrag = art == Planwert::Betrag;
    const double vorzeichen = reihe.umkehr ? -1 : 1;
    // The amount is the fixed and the variable part together, Fixanteil the fixed part alone, each
    // with the sign in which the row is shown.
    const auto summe = [&](const Block& werte) {
        return vorzeichen * Periodenwert(zelle.periode, [&](std::size_t monat) {
                   const double fix = werte[TKostElementWerte::ZeileFix][monat];
                   return isBetrag ? fix + werte[TKostElementWerte::ZeileVariabel][monat] : fix;
               });
    };
    const Zeitpunkt zeit = Zeitpunkt::Of(wj, zelle.periode);
    const bool alsProzent = reihe.prozentual && isBetrag;
    // Areas go straight to the computed amount. So does the fixed share of a row in percent,
    // unless the row is in foreign currency.
    if (!bereich && (alsProzent || reihe.inWaehrung)) {
        Ref<TKostErgebnis> eingegeben;
        const Status read = wj.GetWerteContent()->GetProzentPlanErgebnis(eingegeben.Out(), zelle.zeile,
                                                                         zelle.kst, zelle.alternative);
        if (read < 0) return read;
        // That nobody entered anything is no error, and wert stays 0.
        if (!eingegeben || !eingegeben->HasWerte()) return Status::Done;
        const Block& werte = *eingegeben->Werte();
        const auto& prozente = werte[TKostElementWerte::ZeileVariabel];
        const auto jahresende = prozente.begin() + wj.GetAnzahlPerioden();
        // Looks at the months that the fiscal year has; what the array holds behind a short year
        // must not decide.
        const bool jahrWieMonate = std::all_of(prozente.begin(), jahresende,
                                               [&](double prozent) { return IsNull(prozent - prozente[0]); });
        // Amounts in foreign currency can be added up, and a single month is its own percentage.
        // Percentages of several months cannot: 5 in each month is 5 for the year too, which the
        // next case returns.
        if (reihe.inWaehrung || zelle.IsMonat()) {
            wert = summe(werte);
            return Status::Done;
        }
        if (jahrWieMonate) {
            wert = vorzeichen * prozente[0];
            return Status::Done;
        }
    }
    const Status computed = GetFigur(wert, *FigurOf(art), zelle, wj, zeit);
    wert = OhneRest(wert);
    if (!alsProzent || !computed.Ok()) return computed;
    // Where the months differ, or for an area, the percentage comes from the amounts of the row
    // and of the row it depends on: 30 on a basis of 600 gives 30 / 600 * 100 = 5.
    Planzelle basis = zelle;
    std::int32_t planart = 0;
    (void)reihe.kostenart->GetBaseLineDep(basis.zeile, planart);
    double basiswert = 0;
    const Status basisComputed = Figurwert(basiswert, m_kreis, wj, Figur{}, basis, zeit);
    if (basisComputed.Ok() && !IsNull(wert) && !IsNull(basiswert)) wert = wert / basiswert * 100;
    return basisComputed;
}

Status TKostInfoPlan::GetSchluesselanteil(double& wert, const Planzelle& zelle, TKostWJ& wj) {
    const Planreihe reihe(m_kreis, zelle);
    // A row without a cost type or without shares is a failure and not a share of 0.
    const auto anteile = reihe.kostenart ? Schluesselanteile(wj, *reihe.kostenart, zelle) : std::nullopt;
    if (!anteile) return Status::Failed;
    wert = Periodenwert(zelle.periode, [&](std::size_t monat) { return (*anteile)[monat]; });
    return Status::Done;
}

// --- comparisons

// Once a year is over it is its actual value, and before that its plan.
Figur TKostInfoPlan::FigurDesJahres(const TKostWJ& wj) const {
    // The year is over when the months up to the forecast are as many as it has.
    const bool vorbei = MonateBisPrognose(wj) == wj.GetAnzahlPerioden();
    return {vorbei ? Wertart::Ist : Wertart::Plan};
}

// Of the same months, which may lie in several fiscal years. Where there are not all of them, it is as many
// months of the fiscal year before as this one has.
Status TKostInfoPlan::GetVorjahreswert(double& wert, const Planzelle& zelle) const {
    const Ref<TKostWJ> wj = FindWJ(zelle.jahr), vorjahr = FindWJ(zelle.jahr - 1);
    if (!wj || !vorjahr) return OhneWJ;
    Figur figur = FigurDesJahres(*vorjahr);
    // True if this year begins at least a full year after year 0 does. Then this year is asked
    // with the figure shifted to the year before; if not, the fiscal year before is asked for
    // itself.
    figur.vorjahr =
        TMonatJahr(wj->GetBeginn()) - TMonatJahr(FindWJ(0)->GetBeginn()) >= TKostElementWerte::Monate;
    const TKostWJ& gefragtes = figur.vorjahr ? *wj : *vorjahr;
    const Status computed =
        Figurwert(wert, m_kreis, gefragtes, figur, zelle, Zeitpunkt::Of(gefragtes, Planzelle::Jahr));
    // The factor is 1 where this year was asked. Otherwise it evens out the lengths: 600 from a
    // year of 6 months before one of 12 becomes 600 * 12 / 6 = 1200.
    wert *= static_cast<double>(wj->GetAnzahlPerioden()) / gefragtes.GetAnzahlPerioden();
    return computed;
}

Status TKostInfoPlan::GetAenderungZumVorjahr(double& wert, const Planzelle& zelle) {
    double jahr = 0, vorjahr = 0;
    const Ref<TKostWJ> wj = FindWJ(zelle.jahr);
    // The order matters: GetVorjahreswert fails if the year is not found, so wj is not null where
    // it is dereferenced behind it. IsNull keeps a zero from becoming the divisor below.
    if (zelle.periode != Planzelle::Jahr || !GetVorjahreswert(vorjahr, zelle).Ok() || IsNull(vorjahr) ||
        !GetFigur(jahr, FigurDesJahres(*wj), zelle, *wj, Zeitpunkt::Of(*wj, Planzelle::Jahr)).Ok())
        return Status::Failed;
    // From 200 to 230 this is 100 * 30 / 200 = 15.
    wert = 100 * (jahr - vorjahr) / vorjahr;
    return Status::Done;
}

// Actual values count up to the forecast date, and are compared with the plan up to there.
Status TKostInfoPlan::GetAbweichung(double& wert, Planwert art, const Planzelle& zelle, TKostWJ& wj) {
    Zeitpunkt zeit = Zeitpunkt::Of(wj, zelle.periode);
    if (m_spalten[1] == Planwert::Ist) {
        PtDate prognose(0);
        (void)m_kreis.GetProject()->GetPrognoseDatum(prognose);
        // With a forecast date in April the year is cut to the months up to April, while the month
        // of May fails. A fiscal year that ended before that date stays whole.
        const bool imJahr = !zelle.IsMonat() && wj.IsInWJ(prognose);
        if (imJahr)
            zeit.bis = prognose.Monat();
        else if (prognose.Monat() < zeit.bis)
            return Status::Failed;
    }
    double von = 0, mit = 0;
    Status computed;
    // Both columns are asked for the same zeit, which is why it is cut before. A column whose kind
    // has no figure counts as 0.
    for (const auto& [spalte, out] : {std::pair(m_spalten[0], &von), std::pair(m_spalten[1], &mit)}) {
        if (const std::optional<Figur> figur = FigurOf(spalte))
            computed |= GetFigur(*out, *figur, zelle, wj, zeit);
    }
    // The percentage refers to the size of the first column, so its sign follows the difference:
    // from -100 to -80 it is 100 * 20 / 100 = 20. With nothing in the first column it stays 0.
    if (art == Planwert::Abweichung)
        wert = mit - von;
    else if (!IsNull(von))
        wert = 100 * (mit - von) / std::abs(von);
    return computed;
}

Status planning::Plankurs(double& kurs, TKostKreis& kreis, const TKostArt& zeile, std::int32_t alternative,
                          TMonatJahr monat) {
    TKostProjectImp& projekt = *kreis.GetProject();
    Ref<TWaehrung> waehrung;
    Key schluessel;
    Alternativplan plan;
    (void)projekt.GetWaehrung(waehrung.Out());
    if (!waehrung || // our own is unknown
        !waehrung->GetWaehrungsIDFromISOCode(zeile.GetWaehrungISO(), schluessel).Ok())
        return Status::Failed;
    (void)projekt.GetSimulationProp(plan, projekt.OhneRisiken(alternative));
    // The property is an offset from KursArt::Plan, so the kinds of plan rates have to follow one
    // another in that enumeration.
    const auto art = static_cast<KursArt>(static_cast<std::int32_t>(KursArt::Plan) + plan.kursart);
    return waehrung->GetKurs(schluessel, art, monat.Datum(1), kurs);
}

Status TKostInfoPlan::GetPlankurs(double& wert, const Planzelle& zelle, const TKostWJ& wj) const {
    const Planreihe reihe(m_kreis, zelle);
    if (!reihe.inWaehrung) return Status::Failed;
    // A longer period takes the rate of the month in which it ends; Plankurs asks for the first
    // day of that month.
    const TMonatJahr monat(Zeitpunkt::Of(wj, zelle.periode).bis);
    return Plankurs(wert, m_kreis, *reihe.kostenart, zelle.alternative, monat);
}

bool TKostInfoPlan::HasSimulationWerte(const Planzelle& zelle) {
    if (!PruefeStelle(zelle.kst).Ok()) return false;
    Planzelle original = zelle;
    original.alternative = 0;
    // Compared in house currency, because equal percentages may stand for different amounts. The
    // statuses can be ignored as GetWert sets 0 before it fails: a month that neither side has is
    // no difference.
    for (std::int32_t monat = 0; monat < Planzelle::Jahr; ++monat) {
        double plan = 0, alternative = 0;
        (void)GetWert(plan, Planwert::BetragInHauswaehrung, original.In(monat));
        (void)GetWert(alternative, Planwert::BetragInHauswaehrung, zelle.In(monat));
        if (!IsNull(alternative - plan)) return true;
    }
    return false;
}

} // namespace zerna
