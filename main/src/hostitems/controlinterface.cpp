/*
 * Answers a data cube's questions about the cells of two cost units: which rows and cost centres
 * there are, and what a cell is worth under a definition. A definition is completed with the
 * cube's defaults, turned into an operand and a month, checked against the forecast date and kept
 * as a Frage, which Einheit::Lies computes for a row and a cost centre. Each unit has its own
 * Einheit with the calculator and the prepared questions. GetWert prepares its question at each
 * call, while GetWerte keeps them until the definitions or the Stand change. Liquidity definitions
 * leave this path before anything is prepared.
 */
#include "hostitems/controlinterface.h"

#include "costcentres/stellenverwaltung.h"
#include "fwcore/monatjahr.h"
#include "fwcore/periode.h"
#include "fwcore/qzmanager.h"
#include "fwcore/tmandant.h"
#include "fwcore/waehrung.h"
#include "fwcore/wuerfel.h"
#include "project/kostkreis.h"
#include "project/kostwj.h"
#include "project/tkostprojectimp.h"
#include "reportdefs/spaltencalc.h"
#include "reports/liquiditaetsvorschau.h"
#include "rows/zeilenverwaltung.h"
#include "wuerfelcodes.h"

#include <algorithm>
#include <tuple>

inline namespace zerna {

using namespace hostitems;

namespace {

using Operand = TKostSpaltenSchema::Operand;

constexpr std::int32_t zeileKost1 = 4; // the kind of cells of "KOST 1"; "KOST 2" has the next one

// None for periods that there are not.
std::optional<std::uint16_t> ZeitraumOf(const WerteDefinition& frage) {
    // Mode 1 is a quarter, and modes other than 0, 1 and 2 are a month, whatever the sub-mode
    // says. Only modes 0 and 2 need a matching pair in wuerfelperioden; a pair that is missing
    // there ends as Unmoeglich in Bereite.
    if (frage.periodenModus == 1) return ZeitQuartal;
    if (frage.periodenModus != 0 && frage.periodenModus != 2) return ZeitMonat;
    const auto* const periode = std::ranges::find_if(wuerfelperioden, [&](const Wuerfelperiode& each) {
        return each.modus == frage.periodenModus && each.unterModus == frage.unterModus;
    });
    return periode == std::end(wuerfelperioden) ? std::nullopt : std::optional(periode->zeitraum);
}

std::optional<Operand> OperandOf(const WerteDefinition& frage) {
    const auto zeitraum = ZeitraumOf(frage);
    if (!zeitraum) return std::nullopt;
    Operand op;
    op.wertart = SpaltencodeOf(wuerfelwertarten, frage.wertArt);
    op.zeitraum = *zeitraum;
    op.offset = static_cast<std::int16_t>(frage.Versatz());
    op.betrag = static_cast<std::uint16_t>(SpaltencodeOf(wuerfelbetraege, frage.betragsArt));
    return op;
}

bool IsLiquid(const WerteDefinition& frage) {
    return frage.periodenModus == liquidmodus && frage.unterModus == liquidUnterModus;
}

// Whatever is neither a month nor a quarter counts as a total. MonatOf cuts a total off at the end
// of a short fiscal year where it would refuse a single month.
bool IsSumme(std::uint16_t zeitraum) {
    return zeitraum != ZeitMonat && zeitraum != ZeitQuartal;
}

// Who names none asks for all together.
std::uint32_t StelleOf(TKostKreis& kreis, const KontoNummer& genannte) {
    // A number that is given wins. Otherwise the unit names its own total, and the fixed number is
    // used only when that call fails.
    if (!genannte.IsNone()) return genannte.ToUInt32();
    std::uint32_t gesamt = 0;
    return kreis.GetGesamtKSt(gesamt).Ok() ? gesamt : std::uint32_t{TKostStelleExt::Gesamt};
}

// Serves rows and cost centres alike: nummer points to the member that gets the number, and the
// rest of zelle is copied into each entry. Without bis the range is von alone, so 400 and none ask
// for 400 to 400. Entries are appended, so the callers empty out first.
template<class V>
void Liste(V& verwaltung, const KontoNummer& von, const KontoNummer& bis, TIdentifikation zelle,
           KontoNummer TIdentifikation::*nummer, std::vector<TIdentifikation>& out) {
    const std::uint32_t erste = von.ToUInt32(), letzte = bis.IsNone() ? erste : bis.ToUInt32();
    for (const auto& element : verwaltung.Bereich(erste, letzte)) {
        zelle.*nummer = element->GetNummer();
        out.push_back(zelle);
    }
}

} // namespace

// geld and menge are filled only if geprueft is Ok. Both are prepared because only the row tells
// which one applies, and one Frage serves many rows.
struct TControlInterface::Frage {
    Status geprueft; // whether there is something to ask for
    KontoNummer kst;
    TKostSpaltenCalc::Frage geld, menge;
};

// Bound to one unit object for life, since kreis is a reference. EinheitOf makes a new one when
// the project hands out another object.
struct TControlInterface::Einheit {
    explicit Einheit(TKostKreis& seiner, const PtDate& datum)
        : kreis(seiner)
        , calc(seiner, datum) {}

    // The last day of the month that is asked for; the empty date where there is none.
    PtDate MonatOf(const WerteDefinition& frage, const Operand& op) const;
    // What a cell shows of a month, or NichtsDa.
    Status Pruefe(const Operand& op, const PtDate& datum) const;
    Status Lies(const Frage& frage, const TKostSpaltenCalc::Reihe& zeile, const KontoNummer& kst,
                double& wert) const;

    TKostKreis& kreis;
    TKostSpaltenCalc calc;
    // Those of the definitions, and the order in which they ask for the same answers of the value engine.
    std::vector<Frage> fragen;
    // Indexes into fragen, which keeps the order of the definitions and so that of the answers in
    // GetWerte.
    std::vector<std::size_t> reihenfolge;
    Stand stand;
};

// A year is counted from the cube's. What covers more than a month ends with the year.
PtDate TControlInterface::Einheit::MonatOf(const WerteDefinition& frage, const Operand& op) const {
    // With an offset the calculator moves the cube's date first, and a month named in the
    // definition is ignored. The fiscal year is found from that date and then shifted by
    // jahrVersatz, while the month keeps its number within the year.
    PtDate datum = calc.GetDatum();
    if (frage.IsVersatz() && !calc.GetDateAW(datum, op).Ok()) return PtDate(0);
    Ref<TKostWJ> wj;
    if (!kreis.GetKostWJAt(datum, wj.Out()).Ok()) return PtDate(0);
    const bool istGenannt = !frage.IsVersatz() && frage.periode.m_bMonat != 0;
    std::int32_t monat = istGenannt ? frage.periode.m_bMonat : wj->PeriodeOf(datum).Nummer();
    const std::int32_t jahr = wj->GetNummer() + frage.jahrVersatz;
    if (!kreis.GetWJviaID(jahr, wj.Out()).Ok()) return PtDate(0);
    const std::int32_t letzter = wj->GetAnzahlPerioden();
    constexpr std::int32_t jeQuartal = 3;
    // Numbers above Monate are let through in any year and end up at its last period.
    const bool mitAbschluss = monat > TKostElementWerte::Monate;
    // In a year of 8 periods, period 9 falls into the same quarter as the last one, since (9 - 1)
    // / 3 and (8 - 1) / 3 are both 2, and the quarter is shown as of period 8. Period 10 gives 3
    // and is refused as a quarter.
    const bool imLetztenQuartal =
        op.zeitraum == ZeitQuartal && (monat - 1) / jeQuartal == (letzter - 1) / jeQuartal;
    if (monat > letzter && !mitAbschluss && !imLetztenQuartal && !IsSumme(op.zeitraum)) return PtDate(0);
    monat = std::min(monat, letzter);
    // Periods count from the month in which the year begins: with a start in April, period 3 is 2
    // months further on and gives 30 June.
    return TMonatJahr::LetzterTag(TMonatJahr::Verschoben(wj->GetBeginn().Monat(), monat - 1));
}

// Forecasts begin behind the forecast date, where actual values end. Only a total that is complete shows what
// was reached.
Status TControlInterface::Einheit::Pruefe(const Operand& op, const PtDate& datum) const {
    PtDate prognose(0);
    (void)kreis.GetProject()->GetPrognoseDatum(prognose);
    // Months are compared, not days, so the month of the forecast date still belongs to the actual
    // values. With a date in June, July is the first month to come. Without a forecast date
    // nothing is still to come.
    const bool kommtNoch = !prognose.IsEmpty() && prognose.Monat() < datum.Monat();
    const std::int32_t art = op.Grundart();
    const bool istMonat = op.zeitraum == ZeitMonat;
    // Only a single month of actual values is refused here. Quarters and totals pass, as they can
    // include months that were already reached.
    if (art == Wertart::Ist) return kommtNoch && istMonat ? Status::Failed : Status::Done;
    // Relies on the forecast kinds having consecutive numbers from NegativePrognose to
    // Fortschreibung.
    const bool istPrognose = art >= Wertart::NegativePrognose && art <= Wertart::Fortschreibung;
    if (!istPrognose || kommtNoch) return Status::Done;
    if (istMonat) return art == Wertart::Fortschreibung ? Status(Status::Done) : Status(NichtsDa);
    Ref<TKostWJ> wj;
    // Up to the forecast date, a forecast of the running year is shown only in the last month of
    // its fiscal year; in earlier months it gives NichtsDa.
    const bool istJahr = kreis.GetKostWJAt(datum, wj.Out()).Ok() && datum.SameMonth(wj->GetEnde());
    return op.zeitraum == ZeitLaufendesJahr && !istJahr ? Status(NichtsDa) : Status(Status::Done);
}

// The given unit decides the name, but cells choose their unit through their art.
TControlInterface::TControlInterface(TKostKreis& kreis, const PtDate& datum)
    : TDataInterface(kreis.GetKostKreisNr() == 1 ? "Kost 2" : "Kost 1")
    , m_project(Ref<TKostProjectImp>::Hold(kreis.GetProject()))
    , m_kreis(kreis)
    , m_datum(datum) {
    waehrung = m_project->GetKostKreis(0)->GetRecord()->m_Waehrung; // for both units
}

// Defined here because destroying the unique_ptrs in m_einheiten needs the complete Einheit, which
// the header only declares.
TControlInterface::~TControlInterface() = default;

// An art of 4 gives unit 0 and 5 gives unit 1. Callers take null as a cell without a unit.
TKostKreis* TControlInterface::KreisOf(const TIdentifikation& zelle) const {
    return m_project->GetKostKreis(zelle.art - zeileKost1);
}

TControlInterface::Einheit* TControlInterface::EinheitOf(const TIdentifikation& zelle) {
    TKostKreis* const kreis = KreisOf(zelle);
    if (!kreis) return nullptr;
    std::unique_ptr<Einheit>& einheit = m_einheiten[static_cast<std::size_t>(zelle.art - zeileKost1)];
    if (!einheit || &einheit->kreis != kreis) einheit = std::make_unique<Einheit>(*kreis, m_datum);
    // Set at every call, since the cube can have moved to another date in the meantime and MonatOf
    // counts from this one.
    einheit->calc.SetDatum(wuerfel ? wuerfel->GetBereichsDatum(bereich) : m_datum);
    return einheit.get();
}

// --- cells

// Without any row or cost centre the number stays open.
Status TControlInterface::GetFirst(TIdentifikation& zelle) {
    // Fills in the number that the cell lacks, the row before the cost centre. A cell that has
    // both is refused, because nothing is left open.
    TKostKreis* const kreis = KreisOf(zelle);
    if (!kreis || (!zelle.zeile.IsNone() && !zelle.kst.IsNone())) return Status::Failed;
    if (zelle.zeile.IsNone()) {
        const auto& zeilen = kreis->GetZeilenVerwaltung()->Alle();
        if (!zeilen.empty()) zelle.zeile = zeilen.front()->GetNummer();
    } else {
        const auto& stellen = kreis->GetStellenVerwaltung()->Alle();
        if (!stellen.empty()) zelle.kst = stellen.front()->GetNummer();
    }
    return Status::Done;
}

Status TControlInterface::GetNext(TIdentifikation& zelle) {
    return Schritt(zelle, 1);
}
Status TControlInterface::GetPrev(TIdentifikation& zelle) {
    return Schritt(zelle, -1);
}

Status TControlInterface::Schritt(TIdentifikation& zelle, std::int32_t schritt) const {
    TKostKreis* const kreis = KreisOf(zelle);
    if (!kreis) return Status::Failed;
    // Cost centres are walked only if the cell has no row. A cell with both numbers steps through
    // the rows and keeps its cost centre.
    const bool stellen = zelle.zeile.IsNone() && !zelle.kst.IsNone();
    KontoNummer& nummer = stellen ? zelle.kst : zelle.zeile;
    const Status found = stellen ? kreis->GetStellenVerwaltung()->GetPrevNextNr(nummer.ToUInt32(), schritt)
                                 : kreis->GetZeilenVerwaltung()->GetPrevNextNr(nummer.ToUInt32(), schritt);
    // GetPrevNextNr takes the direction in schritt and leaves the number it found there, so after
    // the call schritt is no longer a step. On failure the cell stays as it was.
    if (found.Ok()) nummer = schritt;
    return found;
}

Status TControlInterface::GetIdentList(const TIdentifikation& muster, std::vector<TIdentifikation>& out) {
    out.clear();
    TKostKreis* const kreis = KreisOf(muster);
    if (!kreis || (!muster.zeile.IsNone() && !muster.kst.IsNone())) return Status::Failed;
    if (muster.zeile.IsNone())
        Liste(*kreis->GetZeilenVerwaltung(), 0, TKostZeilenVerwaltung::LetzteNummer, muster,
              &TIdentifikation::zeile, out);
    else
        Liste(*kreis->GetStellenVerwaltung(), 0, TKostStellenVerwaltung::LetzteNummer, muster,
              &TIdentifikation::kst, out);
    return Status::Done;
}

Status TControlInterface::GetIdentListFromTo(const TIdentifikation& von, const TIdentifikation& bis,
                                             std::vector<TIdentifikation>& out) {
    out.clear();
    TKostKreis* const kreis = KreisOf(von);
    if (!kreis) return Status::Failed;
    // Rows are listed unless the two cost centres differ. From cost centre 100 to 300 the list
    // runs over the cost centres, each entry keeps the row of von, and the row of bis is ignored.
    if (von.kst.IsNone() || von.kst == bis.kst)
        Liste(*kreis->GetZeilenVerwaltung(), von.zeile, bis.zeile, von, &TIdentifikation::zeile, out);
    else
        Liste(*kreis->GetStellenVerwaltung(), von.kst, bis.kst, von, &TIdentifikation::kst, out);
    return Status::Done;
}

// --- values

TControlInterface::Frage TControlInterface::Bereite(Einheit& einheit, const WerteDefinition& frage) const {
    Frage bereit;
    bereit.kst = frage.kst;
    const auto op = OperandOf(frage);
    if (!op) {
        bereit.geprueft = Unmoeglich;
        return bereit;
    }
    const PtDate datum = einheit.MonatOf(frage, *op);
    bereit.geprueft = datum.IsEmpty() ? Status(NichtsDa) : einheit.Pruefe(*op, datum);
    if (!bereit.geprueft.Ok()) return bereit;

    const double kurs = GetKurs();
    // The calculator prepares at rate 1 and the real rate goes into geld alone, so that quantities
    // are not converted.
    einheit.calc.SetKurs(1);
    bereit.menge = einheit.calc.Bereite(*op, datum, frage.planIndex);
    // Areas that select by settlement have the same cost centres in all columns of a view.
    bereit.menge.von = bereit.menge.bis = (inAnsicht ? einheit.calc.GetDatum() : datum).Monat();
    // Copied before menge gets its own betrag; the other way round, geld would ask for quantities
    // too.
    bereit.geld = bereit.menge;
    bereit.geld.faktor = kurs;
    bereit.menge.betrag = BetragMenge;
    return bereit;
}

// wert is 0 whenever the result is not Done, so a caller that ignores the status shows no leftover
// figure.
Status TControlInterface::Einheit::Lies(const Frage& frage, const TKostSpaltenCalc::Reihe& zeile,
                                        const KontoNummer& kst, double& wert) const {
    wert = 0;
    if (!frage.geprueft.Ok()) return frage.geprueft;
    // Statistical rows are quantities whatever the definition asks for. They need no exchange rate
    // and keep their sign even in a row with umkehr.
    const bool istMenge = zeile.statistik || frage.geld.betrag == BetragMenge;
    if (!istMenge && frage.geld.faktor == 0) return Unmoeglich; // no rate
    // The cell's cost centre goes before that of the definition, and without either the unit's
    // total is taken.
    const std::uint32_t stelle = StelleOf(kreis, kst.IsNone() ? frage.kst : kst);
    if (!calc.CalcBasicVal(wert, zeile.nummer, stelle, istMenge ? frage.menge : frage.geld).Ok()) {
        wert = 0;
        return Unmoeglich;
    }
    if (zeile.umkehr && !istMenge) wert = -wert;
    // A result that counts as zero is reported as NichtsDa, with wert set to a plain 0.
    if (!IsNull(wert)) return Status::Done;
    wert = 0;
    return NichtsDa;
}

// The month of the cube counts by its date: the area's fiscal year may begin in another month than the
// unit's.
WerteDefinition TControlInterface::Ergaenzt(const WerteDefinition& definition) const {
    WerteDefinition frage = wuerfel ? wuerfel->GetDefaultDefinition(bereich) : WerteDefinition();
    // Has to come before Overload, or it would wipe out a month that the definition names itself.
    // If none is named, MonatOf takes the period from the calculator's date.
    frage.periode = PtDate(0);
    frage.Overload(definition);
    return frage;
}

Status TControlInterface::GetWert(const TIdentifikation& zelle, const WerteDefinition& definition,
                                  double& wert) {
    wert = 0;
    Einheit* const einheit = EinheitOf(zelle);
    if (!einheit) return Status::Failed;
    const WerteDefinition frage = Ergaenzt(definition);
    if (IsLiquid(frage)) return GetLiquidwert(zelle, frage, wert);
    einheit->calc.BeginneZeile();
    const auto zeile = einheit->calc.BereiteZeile(zelle.zeile.ToUInt32());
    return einheit->Lies(Bereite(*einheit, frage), zeile, zelle.kst, wert);
}

TPeriode TControlInterface::GetPeriode(const TIdentifikation& zelle, const WerteDefinition& definition) {
    const WerteDefinition frage = Ergaenzt(definition);
    Einheit* const einheit = EinheitOf(zelle);
    if (!einheit) return {};
    PtDate datum(0);
    if (IsLiquid(frage))
        datum = GetLiquidmonat(frage);
    else if (const auto op = OperandOf(frage))
        datum = einheit->MonatOf(frage, *op);
    Ref<TKostWJ> wj;
    return einheit->kreis.GetKostWJAt(datum, wj.Out()).Ok() ? wj->PeriodeOf(datum) : TPeriode();
}

// --- several values of a cell

void TControlInterface::SetDefinitionen(std::vector<WerteDefinition> definitionen) {
    // Emptying the Stand makes the next GetWerte prepare anew. Otherwise the old reihenfolge would
    // go on, and after a change to fewer definitions its indexes would run past the end of werte.
    TDataInterface::SetDefinitionen(std::move(definitionen));
    for (auto& einheit : m_einheiten)
        if (einheit) einheit->stand = {};
}

TControlInterface::Stand TControlInterface::StandOf(const Einheit& einheit) const {
    const TMandant& mandant = *m_project->GetMandant();
    // Asking for the right takes as long as the cells of a row.
    const bool mitAlternativen =
        std::ranges::any_of(m_definitionen, [](const auto& each) { return each.planIndex > 0; }) &&
        einheit.kreis.IsSimulationSichtbar(1);
    // The + 1 keeps the count above 0 even before the first change, so that it differs from a
    // Stand emptied to zero.
    return {mandant.GetBase().Changes() + mandant.GetKanzleiBase().Changes() + 1,
            wuerfel ? wuerfel->GetBereichsDatum(bereich) : m_datum, GetKurs(), mitAlternativen};
}

void TControlInterface::BereiteAlle(Einheit& einheit) {
    einheit.fragen.clear();
    einheit.reihenfolge.clear();
    for (const WerteDefinition& definition : m_definitionen) {
        einheit.reihenfolge.push_back(einheit.fragen.size());
        einheit.fragen.push_back(Bereite(einheit, Ergaenzt(definition)));
    }
    const auto gleiches = [&](std::size_t i) {
        const TKostSpaltenCalc::Frage& frage = einheit.fragen[i].geld;
        // Only geld is compared, since menge differs from it just in amount kind and rate, which
        // are not part of the key.
        return std::tuple(frage.werte, frage.alternative, frage.wertart, frage.sicht);
    };
    // Sorts the indexes and leaves fragen alone, so each answer still finds its place. If
    // definitions 0 and 2 share a key that is smaller than that of 1, the order becomes 0, 2, 1.
    std::ranges::stable_sort(einheit.reihenfolge, {}, gleiches);
}

void TControlInterface::GetWerte(const TIdentifikation& zelle, std::span<Antwort> werte) {
    // Tests the definitions as given, before Ergaenzt adds the cube's defaults, and by the
    // sub-mode alone, which is wider than IsLiquid.
    const bool mitLiquid = std::ranges::any_of(
        m_definitionen, [](const WerteDefinition& each) { return each.unterModus == liquidUnterModus; });
    // The prepared questions don't cover the liquidity preview, and their indexes fit only a span
    // as long as the definitions, so the base class answers everything else.
    Einheit* const einheit = EinheitOf(zelle);
    if (!einheit || mitLiquid || werte.size() != m_definitionen.size())
        return TDataInterface::GetWerte(zelle, werte);
    if (const Stand stand = StandOf(*einheit); einheit->stand != stand) {
        BereiteAlle(*einheit);
        einheit->stand = stand;
    }
    const auto zeile = einheit->calc.BereiteZeile(zelle.zeile.ToUInt32());
    einheit->calc.BeginneZeile();
    for (const std::size_t i : einheit->reihenfolge)
        werte[i].status = einheit->Lies(einheit->fragen[i], zeile, zelle.kst, werte[i].wert);
}

// Returns 1 where nothing is to be converted and 0 where no rate was found. Lies turns the 0 into
// Unmoeglich for money, and GetLiquidRep into a failed report.
double TControlInterface::GetKurs() const {
    const Key gezeigte = wuerfel ? wuerfel->GetBereichsWaehrung(bereich) : Key();
    if (!waehrung.IsSet() || !gezeigte.IsSet() || waehrung == gezeigte) return 1;
    QZManager* const manager = GetCurrentQZManager();
    Ref<TWaehrung> kurse;
    double kurs = 0;
    // Converting an amount of 1 yields the rate itself: if 1 becomes 1.25, kurs is 1.25.
    if (manager && manager->GetWaehrung(gezeigte, kurse.Out()).Ok())
        (void)kurse->CalcFromTo(waehrung, gezeigte, 1, kurs);
    return kurs;
}

} // namespace zerna
