/*
 * Reads quantity, revenue, variable and fixed costs of cost centres into columns and hands each
 * column's figures to a BreakEvenRechnung, which does the calculating for Get, Set and
 * GetNachgebende. The constructor takes rows and columns from the stored settings; DataExchange
 * reads the columns with a cost centre anew through a Leser, while columns without one keep what
 * was entered. A column's berechenbar decides whether Get answers at all. GetTexte turns the state
 * into texts, and SaveSettings writes the groups that differ from m_gespeichert.
 */
#include "analyses/breakeven.h"

#include "costcentres/kostenstelle.h"
#include "fwcore/monatjahr.h"
#include "fwcore/tmandant.h"
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "project/verwendungen.h"
#include "reportdefs/spaltencalc.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/numbers.h"
#include "values/rechentree.h"

#include <algorithm>

inline namespace zerna {

namespace {

struct Wertwahl {
    std::int32_t wertart;
    std::uint16_t zeitraum;
};
// A column's choice is an index into this table, and SaveSettings stores that index as PlanIst.
// Changing the order would give stored choices another meaning.
constexpr Wertwahl wertwahlen[] = {
    {Wertart::Ist, ZeitGesamt},
    {Wertart::Plan, ZeitGesamt},
    {Wertart::Plan, ZeitJahr},
    {Wertart::NegativePrognose, ZeitJahr},
    {Wertart::PositivePrognose, ZeitJahr},
    {Wertart::LinearerTrend, ZeitJahr},
    {Wertart::Fortschreibung, ZeitJahr},
};

constexpr const char* zeilennamen[] = {"ZeileMenge", "ZeileUmsatz", "ZeileVarKosten", "ZeileFixKosten"};
constexpr const char* stellennamen[] = {"KSt", "KStVgl"};
// In the order in which LiesSpalte passes the values on to BreakEvenRechnung. The names, with the
// column's index behind them, are the keys in the settings.
constexpr std::pair<const char*, BreakEvenRechnung::Groesse> figuren[] = {
    {"Menge", BreakEvenRechnung::Menge},
    {"Umsatz", BreakEvenRechnung::Umsatz},
    {"VarKosten", BreakEvenRechnung::VarKosten},
    {"FixKosten", BreakEvenRechnung::FixKosten},
};

std::uint32_t NummerIn(const TAuswertProp& einstellungen, const char* name) {
    return ParseNumber32(einstellungen.GetProperty(name)).value_or(0);
}

// Of what is sold less is worse. A forecast of a statistic takes more for worse unless its row says
// otherwise, and would divide low revenue by many pieces.
std::int32_t Mengenprognose(TKostKreis& kreis, std::uint32_t nummer, std::int32_t wertart) {
    constexpr std::int32_t wenigerIstSchlechter = -1;
    Ref<TKostZeile> zeile;
    const bool hat = kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(nummer)).Ok();
    const auto* const statistik = hat ? dynamic_cast<const TKostArt*>(zeile.Get()) : nullptr;
    // Rows that can't be found, that are no statistic or that already take less for worse keep the
    // forecast asked for. For other statistics the two forecasts change places, so the negative
    // one of revenue is read together with the positive one of pieces.
    if (!statistik || !statistik->IsStatistik() || zeile->GetWarnState() == wenigerIstSchlechter)
        return wertart;
    return wertart == Wertart::NegativePrognose   ? Wertart::PositivePrognose
           : wertart == Wertart::PositivePrognose ? Wertart::NegativePrognose
                                                  : wertart;
}

// The rows of a cost centre's values, as a report with this choice shows them.
class Leser {
public:
    Leser(TKostKreis& kreis, const PtDate& datum, std::int32_t alternative, std::int32_t wahl)
        : m_kreis(kreis)
        , m_calc(kreis, datum)
        , m_alternative(alternative) {
        m_spalte.op[0].wertart = wertwahlen[wahl].wertart;
        m_spalte.op[0].zeitraum = wertwahlen[wahl].zeitraum;
        PtDate von(0), bis(0);
        (void)m_calc.CalcDateMinMaxAw({m_spalte}, von, bis);
    }

    // 0 without row.
    double Lies(std::uint32_t zeile, std::uint32_t kst, std::uint16_t betrag) {
        // The status is collected in m_gelesen instead of returned, so a caller can read several
        // figures and ask Gelesen once at the end.
        double wert = 0;
        m_gelesen |= Frage(wert, zeile, kst, betrag, m_spalte.op[0].wertart);
        return wert;
    }
    // Forecasts go on with the plan. Without one the quantity would end at the forecast date, and revenue
    // wouldn't.
    double Stueckzahl(std::uint32_t zeile, std::uint32_t kst) {
        const std::int32_t wertart = m_spalte.op[0].wertart;
        const bool mitPlan = wertart == Wertart::NegativePrognose || wertart == Wertart::PositivePrognose ||
                             wertart == Wertart::Fortschreibung;
        if (mitPlan && IsNull(LiesMenge(zeile, kst, Wertart::Plan))) return 0;
        return LiesMenge(zeile, kst, Mengenprognose(m_kreis, zeile, wertart));
    }
    double Umsatz(std::uint32_t zeile, std::uint32_t kst) {
        const double wert = Lies(zeile, kst, BetragGesamt);
        // Where a row's sign is reversed, revenue is turned back, since BreakEvenRechnung needs it
        // above 0 for a break-even point.
        return m_calc.BereiteZeile(zeile).umkehr ? -wert : wert;
    }
    Status Gelesen() const { return m_gelesen; }

private:
    // What can't be added up, such as square metres over months, is none.
    double LiesMenge(std::uint32_t zeile, std::uint32_t kst, std::int32_t wertart) {
        double menge = 0;
        const Status computed =
            Frage(menge, zeile, kst, IsAusMengen(zeile) ? BetragGesamt : BetragMenge, wertart);
        // Leaves before the status is collected, so a quantity that doesn't add up counts as 0 and
        // doesn't make the whole column fail.
        if (computed == TKostSpaltenCalc::NichtSummierbar) return 0;
        m_gelesen |= computed;
        return menge;
    }
    Status Frage(double& wert, std::uint32_t zeile, std::uint32_t kst, std::uint16_t betrag,
                 std::int32_t wertart) const {
        // A row that wasn't chosen or isn't there is no failure: wert keeps the 0 its callers
        // start with.
        if (!zeile || !m_calc.BereiteZeile(zeile).vorhanden) return Status::Done;
        TKostSpaltenSchema::sSpalte spalte = m_spalte;
        spalte.op[0].betrag = betrag;
        spalte.op[0].wertart = wertart;
        const TKostSpaltenCalc::Frage frage = m_calc.Bereite(spalte, m_alternative).frage[0];
        return frage.werte ? m_calc.CalcBasicVal(wert, zeile, kst, frage) : Status(Status::Failed);
    }
    // A key figure may have as its amount how many pieces all products together are.
    bool IsAusMengen(std::uint32_t nummer) const {
        const auto find = [&](std::uint32_t eine) {
            Ref<TKostZeile> zeile;
            (void)m_kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(eine));
            return zeile;
        };
        const Ref<TKostZeile> zeile = find(nummer);
        // A result row with quantities of its own is asked for those. Only one without them, whose
        // basic rows can all be found and are all statistics, has its pieces in the amount, and
        // LiesMenge then asks for BetragGesamt.
        if (!zeile || !zeile->IsErgebniszeile() ||
            m_kreis.GetZeilenVerwaltung()->GetWertzeilen(nummer, nummer) & Menge)
            return false;
        return std::ranges::all_of(Grundzeilen(*zeile, m_kreis), [&](std::uint32_t eine) {
            const Ref<TKostZeile> grundzeile = find(eine);
            return grundzeile && grundzeile->IsStatistik();
        });
    }

    TKostKreis& m_kreis;
    TKostSpaltenCalc m_calc;
    TKostSpaltenSchema::sSpalte m_spalte;
    std::int32_t m_alternative;
    Status m_gelesen;
};

} // namespace

TKostBreakEvenInfo::TKostBreakEvenInfo(TKostKreis& kreis, std::int32_t alternative,
                                       Einstellungen einstellungen)
    : m_project(Ref<TKostProjectImp>::Hold(kreis.GetProject()))
    , m_kreis(kreis)
    , m_einstellungen(GetSettings(kreis))
    , m_behalten(einstellungen == Behalten)
    , m_alternative(alternative) {
    (void)m_project->GetPrognoseDatum(m_datum);
    for (std::size_t i = 0; m_einstellungen && i < m_zeilen.size(); ++i)
        m_zeilen[i] = NummerIn(*m_einstellungen, zeilennamen[i]);
    for (std::size_t i = 0; m_einstellungen && einstellungen != NurZeilen && i < m_spalten.size(); ++i)
        LiesSpalte(i);
    // What was just read is the baseline, so SaveSettings writes only later changes. A column that
    // LiesSpalte refused to show therefore keeps its stored figures as long as nothing in that
    // column changes.
    m_gespeichert = GetTexte();
}

TKostBreakEvenInfo::~TKostBreakEvenInfo() {
    if (m_behalten) (void)SaveSettings();
}

// --- settings

Ref<TAuswertProp> TKostBreakEvenInfo::GetSettings(TKostKreis& kreis) {
    constexpr std::int32_t breakEven = 9;
    Ref<TAuswertProp> einstellungen;
    (void)TAuswertProp::CreateProperty(*kreis.GetProject()->GetMandant(),
                                       TKostProjectImp::ProgrammOf(kreis.GetKostKreisNr()), breakEven,
                                       einstellungen.Out());
    return einstellungen;
}

Status TKostBreakEvenInfo::TauscheSettings(TKostProjectImp& project) {
    const Ref<TAuswertProp> erste = GetSettings(*project.GetKostKreis(0)),
                            zweite = GetSettings(*project.GetKostKreis(1));
    if (!erste || !zweite) return Status::Failed;
    // A copy, since the next line replaces the very values that the second settings are to
    // receive. The second ones are touched only after the first were replaced.
    const auto werte = erste->GetRecord()->m_mapWerte;
    const Status moved = erste->Ersetze(zweite->GetRecord()->m_mapWerte);
    return moved.Ok() ? zweite->Ersetze(werte) : moved;
}

std::vector<Nennung> TKostBreakEvenInfo::GetNennungen(const TAuswertProp& einstellungen) {
    std::vector<Nennung> nennungen;
    const auto nenne = [&](Nummernart art, const char* name) {
        nennungen.push_back({art, NummerIn(einstellungen, name)});
    };
    for (const char* const name : zeilennamen) nenne(Nummernart::Zeile, name);
    for (const char* const name : stellennamen) nenne(Nummernart::Stelle, name);
    return nennungen;
}

// The figures of a cost centre or an alternative are for those who may see it. Which kind of values was
// chosen is for everybody.
void TKostBreakEvenInfo::LiesSpalte(std::size_t index) {
    // The index goes behind the name: PlanIst and 1 give PlanIst1.
    const auto lies = [&](const PtString& name) { return m_einstellungen->GetProperty(name + index); };
    (void)SetnPlanIst(lies("PlanIst").ToInt(), static_cast<std::int32_t>(index));
    const std::uint32_t kst = NummerIn(*m_einstellungen, stellennamen[index]);
    if ((kst && !StelleOf(kst)) || !m_kreis.IsSimulationSichtbar(lies("Simulation").ToInt())) return;
    Spalte& spalte = m_spalten[index];
    spalte.kst = kst;
    spalte.name = NameOf(kst);
    double werte[std::size(figuren)];
    for (std::size_t i = 0; i < std::size(figuren); ++i) werte[i] = AtofC(lies(figuren[i].first).Utf8());
    spalte.rechnung = {werte[0], werte[1], werte[2], werte[3]};
    // GetTexte stores empty texts for a column that couldn't be calculated, so an empty Umsatz
    // brings that state back. Without a cost centre the figures were entered, and the column can
    // be calculated in any case.
    spalte.berechenbar = kst == 0 || !lies("Umsatz").IsEmpty();
}

std::vector<TKostBreakEvenInfo::Texte> TKostBreakEvenInfo::GetTexte() const {
    std::vector<Texte> alle;
    for (std::size_t i = 0; i < m_zeilen.size(); ++i) alle.push_back({{zeilennamen[i], m_zeilen[i]}});
    // Rows come first, one group each, then one group per column. SaveSettings compares by
    // position, so order and number of the groups must be the same at every call.
    for (std::size_t i = 0; m_behalten && i < m_spalten.size(); ++i) {
        const Spalte& spalte = m_spalten[i];
        Texte& texte = alle.emplace_back();
        texte[stellennamen[i]] = spalte.kst;
        texte["PlanIst" + PtString(i)] = spalte.wahl;
        texte["Simulation" + PtString(i)] = m_alternative == -1 ? m_kreis.GetSimulation() : m_alternative;
        for (const auto& [name, groesse] : figuren)
            texte[name + PtString(i)] =
                spalte.berechenbar ? ConvertFTOA(*spalte.rechnung.Get(groesse)) : PtString();
    }
    return alle;
}

Status TKostBreakEvenInfo::SaveSettings() {
    if (!m_einstellungen) return Status::Failed;
    const std::vector<Texte> neue = GetTexte();
    if (neue == m_gespeichert) return Status::Done;
    // A group is written whole as soon as one of its texts differs.
    for (std::size_t i = 0; i < neue.size(); ++i)
        if (neue[i] != m_gespeichert[i])
            for (const auto& [name, text] : neue[i]) m_einstellungen->SetProperty(name, text);
    const Status saved = m_einstellungen->Save();
    // After a failed save the old baseline stays, so the next call tries the same changes again.
    if (saved.Ok()) m_gespeichert = neue;
    return saved;
}

// --- columns

const TKostBreakEvenInfo::Spalte* TKostBreakEvenInfo::Find(std::int32_t spalte) const {
    return spalte < 0 || spalte >= std::ssize(m_spalten) ? nullptr
                                                         : &m_spalten[static_cast<std::size_t>(spalte)];
}

// Not found and not allowed to be seen give the same null, so callers treat a hidden cost centre
// like one that doesn't exist.
Ref<TKostStelle> TKostBreakEvenInfo::StelleOf(std::uint32_t kst) const {
    Ref<TKostStelle> stelle;
    const Status found = m_kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(kst));
    return found.Ok() && DarfSehen(*m_kreis.GetMandantBase(), *stelle) ? stelle : nullptr;
}

PtString TKostBreakEvenInfo::NameOf(std::uint32_t kst) const {
    const Ref<TKostStelle> stelle = StelleOf(kst);
    return stelle ? stelle->GetBezeichnung(m_sprache) : PtString();
}

// Passing an empty name makes SetstrKSt look it up in the new language. That replaces names that
// were set by hand, and sets a number to 0 whose cost centre StelleOf no longer gives.
void TKostBreakEvenInfo::SetSprache(std::int32_t sprache) {
    m_sprache = sprache;
    for (std::int32_t i = 0; i < std::ssize(m_spalten); ++i) (void)SetstrKSt({}, i);
}

// Figures already read stay as they are until DataExchange runs again.
void TKostBreakEvenInfo::SetdateAW(const PtDate& datum) {
    m_datum = TMonatJahr::LetzterTag(datum);
}

std::uint32_t TKostBreakEvenInfo::GetulKSt(std::int32_t spalte) const {
    const Spalte* const found = Find(spalte);
    return found ? found->kst : 0;
}

Status TKostBreakEvenInfo::SetulKSt(std::uint32_t kst, std::int32_t spalte) {
    Spalte* const found = Find(spalte);
    if (!found) return Status::Failed;
    // Another number empties the figures but keeps the choice; the same one leaves figures that
    // were read or entered. As berechenbar becomes true, Get answers 0 for the emptied amounts
    // instead of failing.
    if (kst != found->kst) *found = {kst, NameOf(kst), found->wahl, {}, true};
    return Status::Done;
}

PtString TKostBreakEvenInfo::GetstrKSt(std::int32_t spalte) const {
    const Spalte* const found = Find(spalte);
    return found ? found->name : PtString();
}

// A name that is given is taken as it is and leaves the number alone. An empty one asks for the
// name of the number again, and drops the number if StelleOf finds nothing.
Status TKostBreakEvenInfo::SetstrKSt(const PtString& name, std::int32_t spalte) {
    Spalte* const found = Find(spalte);
    if (!found) return Status::Failed;
    found->name = name.IsEmpty() ? NameOf(found->kst) : name;
    if (name.IsEmpty() && !StelleOf(found->kst)) found->kst = 0;
    return Status::Done;
}

Status TKostBreakEvenInfo::KillStelle(std::uint32_t kst, std::int32_t spalte) {
    const Spalte* const found = Find(spalte);
    if (!found || found->kst == kst) return Status::Failed;
    if (kst && !StelleOf(kst)) return Status::NotFound;
    // Comes before ClearUserData, which keeps the number and name that it finds. With 0 the choice
    // goes back to the first entry of wertwahlen, too.
    const Status changed = SetulKSt(kst, spalte);
    return kst ? changed : ClearUserData(spalte);
}

Status TKostBreakEvenInfo::ClearUserData(std::int32_t spalte) {
    Spalte* const found = Find(spalte);
    if (!found) return Status::Failed;
    *found = {found->kst, found->name, 0, {}, true};
    return Status::Done;
}

std::int32_t TKostBreakEvenInfo::GetnPlanIst(std::int32_t spalte) const {
    const Spalte* const found = Find(spalte);
    return found ? found->wahl : 0;
}

Status TKostBreakEvenInfo::SetnPlanIst(std::int32_t wahl, std::int32_t spalte) {
    Spalte* const found = Find(spalte);
    // GetWertart and Leser use the choice as an index without a check, so none beyond the table
    // may get in here. On failure the old one stays.
    if (!found || wahl < 0 || wahl >= std::ssize(wertwahlen)) return Status::Failed;
    found->wahl = wahl;
    return Status::Done;
}

PtString TKostBreakEvenInfo::GetWertart(std::int32_t spalte) const {
    const Wertwahl& wahl = wertwahlen[GetnPlanIst(spalte)];
    // Both Plan entries of wertwahlen have the same wertart; only the period tells the plan of the
    // year apart.
    const bool istJahresplan = wahl.wertart == Wertart::Plan && wahl.zeitraum == ZeitJahr;
    return m_project->GetTranslation(istJahresplan ? "Jahresplan" : WorteOf(wahl.wertart).lang, m_sprache);
}

// --- figures

Status TKostBreakEvenInfo::DataExchange() {
    (void)m_kreis.GetProject()->GetMandant()->RefreshLoaded();
    Status gelesen;
    for (Spalte& spalte : m_spalten)
        if (spalte.kst) gelesen |= Lies(spalte);
    return gelesen;
}

Status TKostBreakEvenInfo::Lies(Spalte& spalte) const {
    // Cleared first, so after a failure below the column shows nothing rather than figures of an
    // earlier reading.
    spalte.rechnung = {};
    spalte.berechenbar = false;
    if (!m_einstellungen || !StelleOf(spalte.kst)) return Status::Failed;
    Leser leser(m_kreis, m_datum, m_alternative, spalte.wahl);
    const auto [zeileMenge, zeileUmsatz, zeileVariabel, zeileFix] = m_zeilen;
    // One row for both kinds of costs is split into its variable and its fixed part, as reading
    // its total twice would count the costs double. Different rows give their totals.
    const bool geteilt = zeileVariabel == zeileFix;
    const double menge = leser.Stueckzahl(zeileMenge, spalte.kst);
    const double umsatz = leser.Umsatz(zeileUmsatz, spalte.kst);
    const double variabel = leser.Lies(zeileVariabel, spalte.kst, geteilt ? BetragVariabel : BetragGesamt);
    const double fix = leser.Lies(zeileFix, spalte.kst, geteilt ? BetragFix : BetragGesamt);
    if (!leser.Gelesen().Ok()) return Status::Failed;
    spalte.rechnung = {menge, umsatz, variabel, fix};
    spalte.berechenbar = true;
    return Status::Done;
}

Status TKostBreakEvenInfo::Get(Groesse groesse, double& wert, std::int32_t spalte) const {
    const Spalte* const found = Find(spalte);
    const std::optional<double> figur =
        found && found->berechenbar ? found->rechnung.Get(groesse) : std::nullopt;
    wert = figur.value_or(0);
    return figur ? Status::Done : Status::Failed;
}

Status TKostBreakEvenInfo::Set(Groesse groesse, double wert, std::int32_t spalte, std::int32_t& geaendert) {
    Spalte* const found = Find(spalte);
    const Status set = found ? found->rechnung.Set(groesse, wert) : Status(Status::Failed);
    if (!set.Ok()) return set;
    // An entered value makes a column usable again whose reading failed; the calculation then
    // starts from the zeros that Lies left.
    found->berechenbar = true;
    geaendert = 1;
    return set;
}

std::optional<BreakEvenRechnung::Groesse> TKostBreakEvenInfo::GetNachgebende(Groesse groesse, double wert,
                                                                             std::int32_t spalte) const {
    const Spalte* const found = Find(spalte);
    return found ? found->rechnung.GetNachgebende(groesse, wert) : std::nullopt;
}

} // namespace zerna
