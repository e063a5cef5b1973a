/*
 * Keeps the seasonal curve of a business year: a row, its monthly values from preceding years as
 * weighted series, and an optional curve by hand. ReadData loads what the year has stored,
 * GetBasicValues calculates the series anew, and SaveData writes all of it back. The mixed curve
 * is not kept but worked out from the series on each request, and a curve by hand takes precedence
 * over it in GetdMonSKProz. Months are held by their position in the year, counted from m_beginn,
 * and FindReihe and FindTeil check the numbers that callers pass.
 */
#include "analyses/saisonkurve.h"

#include "costcentres/kostenstelle.h"
#include "fwcore/tmandant.h"
#include "planning/planschluessel.h"
#include "project/change.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "reportdefs/spaltencalc.h"
#include "rows/kostzeile.h"
#include "utilbox/messagequeue.h"
#include "utilbox/strmfmt.h"

#include <algorithm>

inline namespace zerna {

namespace {

constexpr std::int32_t jeJahr = std::tuple_size_v<Saisonmonate>;

// The year keeps four texts for a curve: its row with the curve by hand, and the series with their weights.
constexpr std::int32_t kopfsatz = 0;
// Texts lie downwards from the key: key 5 has its row at 4 and the series at 3, 2 and 1. Without a
// key the row is at 104. The numbers are those of stored data and can't change.
std::int32_t DBIndex(std::int32_t schluessel, std::int32_t satz) {
    constexpr std::int32_t ohneSchluessel = 105;
    return (schluessel ? schluessel : ohneSchluessel) - 1 - satz;
}

TMonatJahr Nach(TMonatJahr monat, std::int32_t monate) {
    return monat += monate;
}

// Relies on the list having at least one year, with the earliest in front.
TMonatJahr ErsterMonat(TKostKreis& kreis) {
    return TMonatJahr(kreis.AlleWJ().front()->GetBeginn());
}

// Null also for a row of a kind that has no values. The kind may be asked only after GetZeile has
// succeeded, as there is no row before that.
Ref<TKostZeile> FindZeile(TKostKreis& kreis, std::uint32_t nummer) {
    Ref<TKostZeile> zeile;
    const bool hatWerte = kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer)).Ok() &&
                          (zeile->IsKostenart() || zeile->IsErgebniszeile() || zeile->IsStatistik());
    return hatWerte ? zeile : Ref<TKostZeile>();
}

} // namespace

// With `ausDiesemJahr` the curve is meant for the following year: if `wj` ends in December 2024,
// it starts in January 2025 and has twelve months. Otherwise it has the start and the number of
// periods of `wj` itself, which may be a short year.
TKostSaisonkurve::TKostSaisonkurve(TKostWJ& wj, std::uint32_t kst, bool ausDiesemJahr,
                                   std::int32_t schluessel)
    : m_wj(Ref<TKostWJ>::Hold(&wj))
    , m_kst(kst)
    , m_ausDiesemJahr(ausDiesemJahr)
    , m_schluessel(schluessel)
    , m_beginn(ausDiesemJahr ? Nach(TMonatJahr(wj.GetEnde()), 1) : TMonatJahr(wj.GetBeginn()))
    , m_monate(static_cast<std::size_t>(ausDiesemJahr ? jeJahr : wj.GetAnzahlPerioden())) {}

TKostSaisonkurve::~TKostSaisonkurve() = default;

// --- stored with the year

Status TKostSaisonkurve::ReadData() {
    (void)m_wj->GetKreis()->GetProject()->GetMandant()->RefreshLoaded();
    // Comes before every return, so that a failed read leaves an empty curve with weights of 1 and
    // nothing of the former one.
    ClearAllValues(true);
    if (m_ausDiesemJahr) return Status::NotFound;
    if (!SichtbareStelle()) return Status::Failed;
    double zeile = 0;
    Saisonmonate hand{};
    const Status found = m_wj->LoadSaisonkurveWJ(hand.data(), zeile, DBIndex(m_schluessel, kopfsatz));
    if (!found.Ok()) return found;
    m_zeile = FindZeile(*m_wj->GetKreis(), static_cast<std::uint32_t>(zeile));
    if (IsSaisonkurve(hand)) { // older programs also wrote amounts there
        // Spreads 100 over the months, the total that SaveData insists on.
        std::ranges::copy(Verteilt(100, hand), hand.begin());
        m_handkurve.emplace(hand, m_monate);
    }
    bool hatWerte = false;
    for (std::int32_t nr = 1; nr <= Reihen; ++nr) {
        Saisonreihe& reihe = m_reihen[static_cast<std::size_t>(nr - 1)];
        const Status read =
            m_wj->LoadSaisonkurveWJ(reihe.werte.data(), reihe.gewicht, DBIndex(m_schluessel, nr));
        const bool isLeer = std::ranges::all_of(reihe.werte, IsNull);
        // A weight of 0 beside an empty series means that nothing was stored, so it becomes 1.
        // Beside values, 0 is kept as a weight.
        if (!read.Ok() || (isLeer && IsNull(reihe.gewicht))) reihe.gewicht = 1;
        (void)reihe.NulleFremde();
        // Noted before the values are dropped below, since it decides whether anything was found.
        hatWerte |= !isLeer;
        if (m_kst != 0) reihe.werte = {}; // those of another cost centre
    }
    // The stored series are good enough for the whole; for a single cost centre they are
    // calculated anew, which needs a row.
    if (m_kst == 0 || !m_zeile) return m_zeile || m_handkurve || hatWerte ? Status::Done : Status::NotFound;
    const Status taken = GetBasicValues();
    // The series are filled in this case as well, so loading counts it as a success.
    return taken == FremdeVorzeichen ? Status() : taken;
}

Status TKostSaisonkurve::SaveData(TKostWJ* wj) {
    // A curve for the following year can't go into the year it was made from; the caller has to
    // name the target.
    if (!wj && m_ausDiesemJahr) return 1;
    TKostWJ& ziel = wj ? *wj : *m_wj;
    if (!SichtbareStelle()) return Status::Failed; // who doesn't see the values would store none
    // Only the calendar month of the start has to fit, not the year: a curve that starts in
    // January 2025 can also be stored with 2026.
    if (Platz(TMonatJahr(ziel.GetBeginn())) != 0 || std::cmp_not_equal(ziel.GetAnzahlPerioden(), m_monate)) {
        GetMessageQueue().Error() << "Das Wirtschaftsjahr hat andere Monate als die Saisonkurve.";
        return Status::Failed;
    }
    const Saisonmonate hand = m_handkurve ? m_handkurve->Monate() : Saisonmonate();
    // A total of 0 stands for no curve by hand and is let through, 100 is a complete one, and 95
    // is refused. The check comes before the record is touched.
    if (!IsNull(Summe(hand)) && !IsGleich(Summe(hand), 100)) {
        GetMessageQueue().Error() << "Die Saisonkurve ergibt "
                                  << StrmFmt(Summe(hand), NumberForm::Screen, 2).Text()
                                  << " % und nicht 100 %.";
        return Status::Failed;
    }
    return ChangeRecord(ziel.GetRecord(), [&] {
        // The number of the row takes the place that the weight has in the series; 0 means no row.
        Status saved = ziel.SaveSaisonkurveWJ(hand.data(), GetulKoA(), DBIndex(m_schluessel, kopfsatz));
        for (std::int32_t nr = 1; nr <= Reihen && saved.Ok(); ++nr) {
            const Saisonreihe& reihe = m_reihen[static_cast<std::size_t>(nr - 1)];
            saved = ziel.SaveSaisonkurveWJ(reihe.werte.data(), reihe.gewicht, DBIndex(m_schluessel, nr));
        }
        return saved;
    });
}

// Lists the rows that the stored curves refer to, one entry for each planning key whose text names
// one. A row used by two keys appears twice.
std::vector<Nennung> TKostSaisonkurve::GetNennungen(const TKostWJ& wj) {
    std::vector<Nennung> nennungen;
    TKostKreis& kreis = *wj.GetKreis();
    for (std::int32_t position = 0; position < kreis.GetPlanschluesselCount(); ++position) {
        double zeile = 0;
        Saisonmonate hand{};
        const std::int32_t schluessel = kreis.GetPlanschluessel(position)->GetDBIndex();
        if (wj.LoadSaisonkurveWJ(hand.data(), zeile, DBIndex(schluessel, kopfsatz)).Ok() && zeile > 0)
            nennungen.push_back({Nummernart::Zeile, static_cast<std::uint32_t>(zeile)});
    }
    return nennungen;
}

// --- its row

Status TKostSaisonkurve::SetulKoA(std::uint32_t nummer) {
    // Setting the same row again must not throw away its series.
    if (GetulKoA() == nummer) return Status::Done;
    const Ref<TKostZeile> neue = FindZeile(*m_wj->GetKreis(), nummer);
    if (!neue && nummer != 0) return Status::Failed;
    // A new row drops the series and the curve by hand, which belong to the former one, but keeps
    // the weights. Number 0 only takes the row away and leaves the values.
    if (neue) ClearAllValues(false);
    m_zeile = neue;
    return Status::Done;
}

std::uint32_t TKostSaisonkurve::GetulKoA() const {
    return m_zeile ? m_zeile->GetNummer() : 0;
}

PtString TKostSaisonkurve::GetstrKoABez(std::int32_t sprache) const {
    return m_zeile ? m_zeile->GetBezeichnung(sprache) : PtString();
}

// Without `alle` the weights and the row survive.
void TKostSaisonkurve::ClearAllValues(bool alle) {
    for (Saisonreihe& reihe : m_reihen) reihe = {{}, alle ? 1 : reihe.gewicht};
    m_handkurve.reset();
    if (alle) m_zeile.Clear();
}

// --- its series

// Null where there is none, or none that the user may see. What the year keeps does not say of which cost
// centres it is.
Ref<TKostStelle> TKostSaisonkurve::SichtbareStelle() const {
    TKostKreis& kreis = *m_wj->GetKreis();
    std::uint32_t nummer = m_kst;
    // Cost centre 0 stands for the whole. It needs the right to the overall view and is then
    // replaced by the centre that holds the total, which has to pass the same check as any other.
    if (nummer == 0 && !PruefeGesamtsicht(*kreis.GetMandantBase(), "Die Saisonkurve zeigt").Ok()) return {};
    if (nummer == 0 && !kreis.GetGesamtKSt(nummer).Ok()) nummer = TKostStelleExt::Gesamt;
    Ref<TKostStelle> stelle;
    const bool sichtbar = kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(nummer)).Ok() &&
                          PruefeSicht(*kreis.GetMandantBase(), *stelle).Ok();
    return sichtbar ? stelle : Ref<TKostStelle>();
}

// Where the calendar month of a date stands in the year.
std::size_t TKostSaisonkurve::Platz(TMonatJahr monat) const {
    // The remainder of a negative distance is negative in C++, hence the second one. With a year
    // from April, February lies at -2 and ends up at 10, whatever its year.
    return static_cast<std::size_t>(((monat - m_beginn) % jeJahr + jeJahr) % jeJahr);
}

// Months that are not over yet would bend the curve. The forecast date may lie ahead of what is posted; where
// that leaves no whole year, the row may have had nothing in the last months.
TMonatJahr TKostSaisonkurve::Reihenende() const {
    TKostKreis& kreis = *m_wj->GetKreis();
    TMonatJahr ende = Nach(m_beginn, -1);
    PtDate prognose(0), gebucht(0);
    (void)kreis.GetProject()->GetPrognoseDatum(prognose);
    if (!prognose.IsEmpty()) ende = std::min(ende, TMonatJahr(prognose));
    // Needs twelve months from the first one on: starting in January 2023, postings up to December
    // 2023 limit the series (11 >= 11), postings up to November don't.
    const bool isGanzesJahr =
        kreis.GetLetztenIstmonat(gebucht).Ok() && TMonatJahr(gebucht) - ErsterMonat(kreis) >= jeJahr - 1;
    return isGanzesJahr ? std::min(ende, TMonatJahr(gebucht)) : ende;
}

Status TKostSaisonkurve::GetBasicValues() {
    (void)m_wj->GetKreis()->GetProject()->GetMandant()->RefreshLoaded();
    const Ref<TKostStelle> stelle = SichtbareStelle();
    if (!m_zeile || !stelle) return Status::Failed;
    // Works on a copy, which also brings the weights along, so that a failed calculation leaves
    // the present series alone.
    std::array<Saisonreihe, Reihen> neue = m_reihen;
    if (const Status read = LeseReihen(*stelle, neue); !read.Ok()) {
        GetMessageQueue().Error() << "Die Werte der Zeile " << GetulKoA()
                                  << " können für die Saisonkurve nicht berechnet werden.";
        return Status::Failed; // its own code may be that of FremdeVorzeichen
    }
    m_reihen = neue;
    bool hatFremde = false;
    // The call stands on the right of |= and so runs for every series; || would stop cleaning
    // after the first hit.
    for (Saisonreihe& reihe : m_reihen) hatFremde |= reihe.NulleFremde();
    return hatFremde ? Status(FremdeVorzeichen) : Status();
}

// Each month as a report shows it, beside its own calendar month.
Status TKostSaisonkurve::LeseReihen(const TKostStelle& stelle,
                                    std::array<Saisonreihe, Reihen>& reihen) const {
    TKostKreis& kreis = *m_wj->GetKreis();
    const TMonatJahr ersterMonat = ErsterMonat(kreis);
    TKostSpaltenCalc calc(kreis, PtDate(0));
    const TKostSpaltenCalc::Reihe zeile = calc.BereiteZeile(GetulKoA());
    TKostSpaltenCalc::Operand op;
    if (zeile.statistik) op.betrag = BetragMenge;
    // Statistical rows show quantities and keep their sign even where the row is reversed.
    const double vorzeichen = zeile.umkehr && !zeile.statistik ? -1 : 1;

    Status read;
    TMonatJahr monat = Nach(Reihenende(), 1);
    for (Saisonreihe& reihe : reihen) {
        reihe.werte = {};
        // Goes back a year for each series: if they end in December 2024, the first covers 2024
        // and the second 2023. A series that would start before the first month is left at zero
        // altogether, not filled in part.
        monat += -jeJahr;
        for (std::int32_t i = 0; i < jeJahr && monat >= ersterMonat; ++i) {
            const TMonatJahr einer = Nach(monat, i);
            // Series needn't start with the year: one from July to June puts July at place 6 of a
            // calendar year. In a short year the months without a place are skipped.
            const std::size_t platz = Platz(einer);
            if (platz >= m_monate) continue;
            const PtDate datum = einer.Datum();
            PtDate von(0), bis(0);
            calc.SetDatum(datum);
            (void)calc.CalcDateMinMaxAw({}, von, bis); // for areas that select by settlement
            double wert = 0;
            read |= calc.CalcBasicVal(wert, zeile.nummer, stelle.GetNummer(),
                                      calc.Bereite(op, datum, TKostSpaltenCalc::Operand::EigeneAlternative));
            reihe.werte[platz] = wert * vorzeichen;
        }
    }
    return read;
}

// Series count from 1; null for any other number.
const Saisonreihe* TKostSaisonkurve::FindReihe(std::int32_t reihe) const {
    return reihe >= 1 && reihe <= Reihen ? &m_reihen[static_cast<std::size_t>(reihe - 1)] : nullptr;
}

// Parts are the months from 1 on, and from Quartal1 on quarters and half-years. The result
// excludes its end: part 4 gives {3, 4}.
std::optional<Jahresteil> TKostSaisonkurve::FindTeil(std::int32_t teil) const {
    // Has to keep the order of the constants: each half-year follows its two quarters.
    constexpr Jahresteil teile[] = {{0, 3}, {3, 6}, {0, 6}, {6, 9}, {9, 12}, {6, 12}}; // from Quartal1 on
    Jahresteil monate;
    if (teil >= Quartal1 && teil <= Halbjahr2)
        monate = teile[teil - Quartal1];
    else if (teil >= 1 && teil < Quartal1)
        monate = {static_cast<std::size_t>(teil - 1), static_cast<std::size_t>(teil)};
    else
        return std::nullopt;
    // Only the start has to lie within the year: with 8 months the third quarter {6, 9} still
    // exists, the fourth {9, 12} doesn't.
    return monate.von < m_monate ? std::optional(monate) : std::nullopt;
}

// On failure the output is set to 0, as in the other getters here.
Status TKostSaisonkurve::GetdMonValue(double& wert, std::int32_t reihe, std::int32_t monat) const {
    const Saisonreihe* const gefunden = FindReihe(reihe);
    const bool hat = gefunden && monat >= 1 && std::cmp_less_equal(monat, m_monate);
    wert = hat ? gefunden->werte[static_cast<std::size_t>(monat - 1)] : 0;
    return hat ? Status::Done : Status::Failed;
}

Status TKostSaisonkurve::GetdSum(double& summe, std::int32_t reihe) const {
    const Saisonreihe* const gefunden = FindReihe(reihe);
    summe = gefunden ? Summe(gefunden->werte) : 0;
    return gefunden ? Status::Done : Status::Failed;
}

Status TKostSaisonkurve::GetdMonProz(double& prozent, std::int32_t reihe, std::int32_t teil) const {
    const Saisonreihe* const gefunden = FindReihe(reihe);
    const std::optional<Jahresteil> monate = FindTeil(teil);
    prozent = gefunden && monate ? gefunden->Anteil(*monate) : 0;
    return gefunden && monate ? Status::Done : Status::Failed;
}

Status TKostSaisonkurve::GetdGewichtung(double& gewicht, std::int32_t reihe) const {
    const Saisonreihe* const gefunden = FindReihe(reihe);
    gewicht = gefunden ? gefunden->gewicht : 0;
    return gefunden ? Status::Done : Status::Failed;
}

// The month counts from 0 here, but from 1 in GetdMonValue: the first month is set as 0 and read
// as 1.
Status TKostSaisonkurve::SetdMonValue(double wert, std::int32_t reihe, std::int32_t monat) {
    if (!FindReihe(reihe) || monat < 0 || std::cmp_greater_equal(monat, m_monate)) return Status::Failed;
    return m_reihen[static_cast<std::size_t>(reihe - 1)].Setze(static_cast<std::size_t>(monat), wert);
}

Status TKostSaisonkurve::SetdGewichtung(double gewicht, std::int32_t reihe) {
    // Written as a negation so that NaN, which fails every comparison, is refused as well.
    if (!FindReihe(reihe) || !(gewicht >= 0) || IsZuGross(gewicht)) return Status::Failed;
    m_reihen[static_cast<std::size_t>(reihe - 1)].gewicht = Gerundet(gewicht); // as it is stored
    return Status::Done;
}

// --- the curve

Status TKostSaisonkurve::GetstrMonBez(PtString& name, std::int32_t monat, std::int32_t sprache) const {
    const std::int32_t monatUndJahr = sprache == 0 ? 42 : 11;
    const bool hat = monat >= 1 && std::cmp_less_equal(monat, m_monate);
    // Keeps what stands before the first blank, which leaves the month without the year.
    name =
        hat ? StrmFmt(Nach(m_beginn, monat - 1).Datum(), monatUndJahr).Text().Split(' ').front() : PtString();
    return hat ? Status::Done : Status::Failed;
}

Status TKostSaisonkurve::GetdKurve(double& prozent, std::int32_t teil) const {
    const std::optional<Jahresteil> monate = FindTeil(teil);
    // Mixed on the spot, so a changed weight or value shows at once.
    prozent = monate ? Summe(Mischkurve(m_reihen), *monate) : 0;
    return monate ? Status::Done : Status::Failed;
}

Status TKostSaisonkurve::GetdMonSKProz(double& prozent, std::int32_t teil) const {
    const std::optional<Jahresteil> monate = FindTeil(teil);
    // Without a curve by hand the calculated one is shown.
    if (!m_handkurve || !monate) return GetdKurve(prozent, teil);
    prozent = Summe(m_handkurve->Monate(), *monate);
    return Status::Done;
}

// The first change starts from the mixed curve, so the other months begin with their calculated
// shares. It is tried on a copy: a refused value leaves the curve as it was, but `rest` is set in
// either case.
Status TKostSaisonkurve::CalculateManualSeasonCurve(double& rest, std::int32_t teil, double prozent) {
    Handkurve neue = m_handkurve ? *m_handkurve : Handkurve(Mischkurve(m_reihen), m_monate);
    const std::optional<Jahresteil> monate = FindTeil(teil);
    const Status set = monate ? neue.Setze(*monate, prozent) : Status(Status::Failed);
    if (set.Ok()) m_handkurve = neue;
    rest = neue.Rest();
    return set;
}

Status TKostSaisonkurve::FillManualSeasonCurve(bool vomSchluessel) {
    // A curve by hand that holds values is not overwritten. One of zeros, as
    // ClearManualSeasonCurve(false) leaves it, may be filled.
    if (m_handkurve && !IsNull(Summe(m_handkurve->Monate()))) return 1;
    Saisonmonate kurve = Mischkurve(m_reihen);
    if (vomSchluessel) {
        Saisonmonate anteile{};
        // Months beyond a short year stay 0 and so get no share.
        for (std::size_t monat = 0; monat < m_monate; ++monat)
            m_wj->GetVerteilungsSchluessel(anteile[monat], static_cast<std::int32_t>(monat), m_schluessel);
        std::ranges::copy(Verteilt(100, anteile), kurve.begin());
    }
    if (!IsSaisonkurve(kurve)) return Status::NotFound;
    m_handkurve.emplace(kurve, m_monate);
    return Status::Done;
}

// With `wieBerechnet` there is no curve by hand any more and the calculated one shows through;
// otherwise there is one of zeros, which hides it.
void TKostSaisonkurve::ClearManualSeasonCurve(bool wieBerechnet) {
    m_handkurve.reset();
    if (!wieBerechnet) m_handkurve.emplace(Saisonmonate(), m_monate);
}

} // namespace zerna
