// The plan of a new fiscal year from the one before it ("Planzahlenhochrechnung"): row by row for all cost
// centres at once, so that the old year is asked in bulk and each cost centre is written once.
#include "project/kostkreis.h"

#include "costcentres/stellenverwaltung.h"
#include "hochrechnung.h"
#include "planning/detailplanmngr.h"
#include "planning/planschluessel.h"
#include "project/change.h"
#include "project/kostwj.h"
#include "project/progress.h"
#include "project/tkostprojectimp.h"
#include "rows/kostart.h"
#include "rows/kostkstzuschlaege.h"
#include "rows/wertart.h"
#include "rows/zeilenverwaltung.h"
#include "utilbox/messagequeue.h"
#include "utilbox/textlist.h"
#include "values/istmengen.h"
#include "values/wertecontent.h"
#include "values/wertelauf.h"

#include <algorithm>
#include <map>
#include <unordered_map>
#include <utility>

inline namespace zerna {

using namespace planning;

namespace {

using Block = TKostElementWerte::Block;
using Verteilung = Hochrechnung::Verteilung;

constexpr std::size_t menge = TKostElementWerte::ZeileMenge;

// What the unit and the row say about the row's plan.
struct Vorgabe {
    // The defaults together mean that nothing is planned: with no method and no month of actual
    // quantities, Rechne leaves the row alone.
    Planmethode methode = Planmethode::Keine;
    Verteilung verteilung = Verteilung::Monatlich;
    bool eigene = false;        // the surcharge is that of the row
    std::int32_t istmonat = -1; // whose actual quantities go on, -1 none
};

struct Auftrag {
    std::int32_t letzteMonate = 0;   // 0 all
    // Only the pointer is kept, so the array must outlive the run and have a value for each month
    // of the new year.
    const double* anteile = nullptr; // of the default planning key
    std::int32_t alternative = -1;   // -1 all
    std::int32_t vorlage = -1;       // whose values they get, -1 their own
    PtDate prognose{0};              // in place of today's
};

// One run for a pair of years. Rechne comes first, as it collects the cost centres and commits the
// rows; UebernimmDetailplaene relies on that list and writes after it. The years and the unit are
// held by reference and must outlive the object.
class Planlauf {
public:
    Planlauf(TKostKreis& kreis, TKostWJ& von, TKostWJ& nach, const Auftrag& auftrag);

    Status Rechne();
    // Loans, assets and projects know their next year. They are planned when all else is written.
    Status UebernimmDetailplaene();

private:
    struct Stelle {
        std::uint32_t nummer;
        Ref<TKostWerteKSt> vorjahr; // as it is stored; null without values
    };
    using Stellen = std::vector<const Stelle*>;

    void FindStellen();
    void FindDetaillierte();
    bool HatDetailplan(std::uint32_t zeile, std::uint32_t kst, std::int32_t alternative) const;
    std::vector<std::uint32_t> FindSchluesselzeilen() const;
    bool IsSchluesselzeile(const TKostZeile& zeile) const;
    Vorgabe VorgabeOf(const TKostZeile& zeile);
    Verteilung VerteilungOf(std::int32_t code) const;
    double Zuschlag(const TKostZeile& zeile, const Vorgabe& vorgabe, std::uint32_t kst);

    // Planning keys
    bool HatVorgegebeneAnteile() const {
        // Shares that come with the order count only if the unit spreads by planning key.
        // Otherwise UebernimmSchluessel leaves the default key of the new year untouched, and its
        // row, if it has one, is copied like the others.
        return m_auftrag.anteile && m_kreis.IsPlanVertSchluessel() && !m_kreis.IsPlanNo();
    }
    Status UebernimmSchluessel();
    Status SetzeStandardanteile(const TKostPlanschluessel& schluessel);
    std::vector<Monatswerte> Anteile(TKostWJ& wj, const TKostZeile& zeile, const Stellen& stellen,
                                     std::int32_t alternative);

    // Values
    Status RechneWerte();
    Status Rechne(const TKostZeile& zeile);
    Status Plane(const TKostZeile& zeile, const Vorgabe& vorgabe, std::int32_t alternative);
    Status Kopiere(const TKostZeile& zeile);
    std::int32_t LetzteIstmenge(const TKostZeile& zeile) const;
    Status UebernimmIstmengen(const TKostZeile& zeile, std::size_t istmonat);
    Stellen Betroffene(std::uint32_t zeile, std::int32_t alternative) const;
    static std::vector<Block> Frage(TKostWJ& wj, std::uint32_t zeile, const Stellen& stellen,
                                    std::int32_t wertart, std::int32_t alternative = 0);
    static std::vector<Block> WieEingegeben(std::uint32_t zeile, const Stellen& stellen,
                                            std::int32_t alternative);
    std::vector<Block> Vorjahr(const TKostZeile& zeile, Planmethode methode, const Stellen& stellen,
                               std::int32_t alternative);
    // The template only changes where old values are read. What is written still goes to the
    // alternative itself.
    std::int32_t VorlageOf(std::int32_t alternative) const {
        return m_auftrag.vorlage == -1 ? alternative : m_auftrag.vorlage;
    }
    template<class F> Status Aendere(std::uint32_t zeile, std::uint32_t kst, std::int32_t index, F change);
    // The months that may be changed.
    void Setze(TKostElementWerte::Reihe& werte, const TKostElementWerte::Reihe& neue) const {
        // Months before m_ab keep what they have, and so do those after the end of a short year.
        // If m_ab equals the number of months, nothing is copied.
        std::copy(neue.begin() + m_ab, neue.begin() + m_rechnung.monate, werte.begin() + m_ab);
    }

    Status Uebernimm(const KostDPlanInfo& info);
    Status UebernimmKreditlinie();

    TKostKreis& m_kreis;
    TKostWJ& m_von;
    TKostWJ& m_nach;
    const Auftrag m_auftrag;
    Wertelauf m_lauf;
    TKostKStZuschlaege m_zuschlaege;
    Hochrechnung m_rechnung;
    std::size_t m_ab = 0;        // first month that is written
    std::size_t m_istmonate = 0; // of the year before
    std::vector<std::int32_t> m_alternativen;
    std::vector<Stelle> m_stellen;
    // The pointers lead into m_stellen, which must not grow or be reordered once this is filled.
    std::unordered_map<std::uint32_t, Stellen> m_stellenMit; // by row: those that had values of it
    // Rows at cost centres that a detail plan of the new year has planned, with a bit for each alternative.
    std::map<std::pair<std::uint32_t, std::uint32_t>, std::uint32_t> m_detaillierte;
    std::vector<std::uint32_t> m_schluesselzeilen;
    PtString m_ohneIst; // rows in foreign currency that actual values say nothing about
};

Planlauf::Planlauf(TKostKreis& kreis, TKostWJ& von, TKostWJ& nach, const Auftrag& auftrag)
    : m_kreis(kreis)
    , m_von(von)
    , m_nach(nach)
    , m_auftrag(auftrag)
    , m_lauf(nach)
    , m_zuschlaege(kreis, &nach) {
    const std::int32_t monate = nach.GetAnzahlPerioden();
    m_rechnung.monate = static_cast<std::size_t>(monate);
    m_rechnung.vormonate = static_cast<std::size_t>(von.GetAnzahlPerioden());
    // The last 3 of 12 months start at index 9, and 15 of 12 are held at 0. Closed months then
    // push the start further: with 10 of them closed it is 10, whatever the order asked for.
    if (auftrag.letzteMonate)
        m_ab = static_cast<std::size_t>(std::clamp(monate - auftrag.letzteMonate, 0, monate));
    m_ab = std::max(m_ab, static_cast<std::size_t>(nach.GeschlosseneMonate()));

    // An alternative that the project does not have leaves the list empty. The plan of the rows is
    // then not written, while actual quantities, shares and the credit limit still are.
    for (const std::int32_t alternative : kreis.GetProject()->GetPlanAlternativen())
        if (auftrag.alternative == -1 || auftrag.alternative == alternative)
            m_alternativen.push_back(alternative);
}

// Keys come before values because amounts may be spread by them. The cost centres must be known
// even earlier, since default shares are written to each of them. If a step fails, the commit at
// the end is not reached.
Status Planlauf::Rechne() {
    FindStellen();
    FindDetaillierte();
    const bool isLetztes = m_nach.GetNummer() == std::ssize(m_kreis.AlleWJ());
    // Rows are left out only if both settings of the unit are on and a later year exists. Shares
    // and the credit limit are carried over in either case.
    const bool mitWerten = !m_kreis.IsPlanIgnore() || !m_kreis.IsPlanNo() || isLetztes;
    if (mitWerten && m_rechnung.vormonate < TKostElementWerte::Monate && !m_kreis.IsPlanVertGlaettung())
        GetMessageQueue().Warn() << "Die Planzahlenhochrechnung von einem Rumpfwirtschaftsjahr in das neue "
                                    "Wirtschaftsjahr wurde mit Glättung der Werte durchgeführt.";
    Status done = UebernimmSchluessel();
    if (done.Ok() && mitWerten) done = RechneWerte();
    if (done.Ok()) done = UebernimmKreditlinie();
    return done.Ok() ? m_lauf.Commit() : done;
}

void Planlauf::FindStellen() {
    bool abgerechnete = false;
    // The loop runs over a list of its own, so loading values in its body cannot disturb the
    // iteration.
    for (const Ref<TKostStelle>& stelle : std::vector(m_kreis.GetStellenVerwaltung()->Alle())) {
        if (stelle->IsBereich()) continue;
        if (stelle->IsAbgerechnetPer(m_nach.GetBeginn())) {
            abgerechnete = true;
            continue;
        }
        // The reference holds only until the next emplace_back, which may move the elements. That
        // is why pointers to them are first taken in the second loop, when the list is complete.
        Stelle& neue = m_stellen.emplace_back(stelle->GetNummer());
        (void)m_von.GetWerteContent()->GetQZWerteKSt(neue.nummer, neue.vorjahr.Out(), false);
    }
    if (abgerechnete)
        GetMessageQueue().Warn()
            << "Es liegen abgerechnete Kostenstellen vor, die nicht hochgerechnet wurden. Bitte prüfen Sie "
               "den Kostenstellenstamm und überarbeiten Sie ggf. die Planwerte.";
    for (const Stelle& stelle : m_stellen) {
        if (!stelle.vorjahr) continue;
        // A row can have several entries at one cost centre, such as plan, actual values and
        // alternatives. All entries of one cost centre are handled before the next, so a look at
        // the last pointer is enough to list it once per row.
        for (const KostZeileWert& wert : stelle.vorjahr->GetRecord()->m_setZeileWert) {
            Stellen& stellen = m_stellenMit[wert.m_ulZeile];
            if (stellen.empty() || stellen.back() != &stelle) stellen.push_back(&stelle);
        }
    }
}

// Those of sales, costs and salaries, which a year has of its own: planned again, it keeps them.
void Planlauf::FindDetaillierte() {
    // A plan is noted under both of its rows, and the bits of several plans for the same row and
    // cost centre are joined. Otherwise the last one read would hide the alternatives of the
    // others.
    for (const KostDPlanInfo& info : TKostDetailPlanMngr(m_nach).GetPlaene({.nurDiesesJahr = true}))
        for (const std::uint32_t zeile : {info.zeile, info.zeileWE})
            if (MerkmaleOf(info.art).jeJahr) m_detaillierte[{zeile, info.kst}] |= info.geplante;
}

// An alternative without one of its own has that of the plan.
bool Planlauf::HatDetailplan(std::uint32_t zeile, std::uint32_t kst, std::int32_t alternative) const {
    const auto found = m_detaillierte.find({zeile, kst});
    // Bit 0 is the plan itself. For alternative 2 the mask is 1 | 4 = 5, so a detail plan of the
    // plan (1) counts, but one of alternative 1 (2) does not.
    return found != m_detaillierte.end() && found->second & (1u | 1u << alternative);
}

// --- planning keys

// Shares that the new year has stay. Those of a short year belong to other months.
Status Planlauf::UebernimmSchluessel() {
    Status written;
    for (std::int32_t position = 0; position < m_kreis.GetPlanschluesselCount(); ++position) {
        const TKostPlanschluessel& schluessel = *m_kreis.GetPlanschluessel(position);
        // Given shares concern the default key alone, which is at position 0. It is passed over
        // here even if they do not apply, so that the old year's shares do not take their place.
        if (m_auftrag.anteile && position == 0) {
            if (HatVorgegebeneAnteile()) written |= SetzeStandardanteile(schluessel);
            continue;
        }
        // Keys that are rows have their shares as quantities of the cost centres. RechneWerte
        // carries those over with Kopiere.
        if (schluessel.IsVerteilSchlZeile() || m_rechnung.vormonate < TKostElementWerte::Monate) continue;
        const auto isLeer = [](double anteil) { return IsGleich(anteil, 0); };
        // Shares are written only if the new year has nothing but zeros and the old year has
        // something to give. A single month that is set in the new year keeps the whole key as it
        // is.
        const Monatswerte anteile = GespeicherteAnteile(m_von, schluessel);
        if (std::ranges::all_of(GespeicherteAnteile(m_nach, schluessel), isLeer) &&
            !std::ranges::all_of(anteile, isLeer))
            written |= m_nach.SetVerteilungsSchluessel(anteile.data(), schluessel.GetDBIndex());
    }
    return written;
}

Status Planlauf::SetzeStandardanteile(const TKostPlanschluessel& schluessel) {
    // A key that is no row has one set of shares for the unit. It gets the array as a whole,
    // without regard to m_ab.
    if (!schluessel.IsVerteilSchlZeile()) return m_nach.SetVerteilungsSchluessel(m_auftrag.anteile, 0);
    TKostElementWerte::Reihe anteile{};
    std::copy_n(m_auftrag.anteile, m_rechnung.monate, anteile.begin());
    Status written;
    // Each cost centre gets the shares, even one that had no values of this row. They go to the
    // plan, whichever alternative was ordered, and through Setze only into the months that may be
    // changed.
    for (const Stelle& stelle : m_stellen)
        written |= Aendere(schluessel.GetVertSchluessel(), stelle.nummer, Wertindex::Plan,
                           [&](Block& werte) { Setze(werte[menge], anteile); });
    return written;
}

std::vector<std::uint32_t> Planlauf::FindSchluesselzeilen() const {
    std::vector<std::uint32_t> zeilen;
    for (std::int32_t position = 0; position < m_kreis.GetPlanschluesselCount(); ++position) {
        const TKostPlanschluessel& schluessel = *m_kreis.GetPlanschluessel(position);
        if (schluessel.IsVerteilSchlZeile()) zeilen.push_back(schluessel.GetVertSchluessel());
    }
    return zeilen;
}

bool Planlauf::IsSchluesselzeile(const TKostZeile& zeile) const {
    // This answers no for every row until RechneWerte has filled m_schluesselzeilen.
    return zeile.IsStatistik() && std::ranges::count(m_schluesselzeilen, zeile.GetNummer());
}

// By cost centre. Without shares an amount is spread evenly.
std::vector<Monatswerte> Planlauf::Anteile(TKostWJ& wj, const TKostZeile& zeile, const Stellen& stellen,
                                           std::int32_t alternative) {
    // The year passed in decides whose shares these are. For the new year they are the key rows
    // that RechneWerte has already copied and stored, so this must not be called for it any
    // earlier.
    const TKostPlanschluessel& schluessel = *m_kreis.GetPlanschluessel(&zeile);
    if (!schluessel.IsVerteilSchlZeile())
        return std::vector(stellen.size(), GespeicherteAnteile(wj, schluessel));
    std::vector<Monatswerte> anteile(stellen.size());
    // The blocks come back in the order of the cost centres, so index i means the same one in both
    // lists. A cost centre without an answer has zeros and thus no shares.
    const std::vector<Block> mengen =
        Frage(wj, schluessel.GetVertSchluessel(), stellen, Wertart::Plan, alternative);
    for (std::size_t i = 0; i < anteile.size(); ++i)
        std::copy_n(mengen[i][menge].begin(), anteile[i].size(), anteile[i].begin());
    return anteile;
}

// --- what the unit and the rows want

Verteilung Planlauf::VerteilungOf(std::int32_t code) const {
    constexpr std::int32_t geglaettet = 1, nachSchluessel = 2;
    // A short year before overrides the code, even that of a row with its own setting: its months
    // have no counterparts for the rest of a full year, so month by month would leave those empty.
    const bool isKurz = m_rechnung.vormonate < TKostElementWerte::Monate;
    return code == geglaettet || isKurz ? Verteilung::Geglaettet
           : code == nachSchluessel     ? Verteilung::NachSchluessel
                                        : Verteilung::Monatlich;
}

Vorgabe Planlauf::VorgabeOf(const TKostZeile& zeile) {
    // Smoothing wins if the unit has both settings on. The numbers are the codes that VerteilungOf
    // takes, the same as rows use.
    Vorgabe vorgabe{m_kreis.GetPlanmethode(), VerteilungOf(m_kreis.IsPlanVertGlaettung()    ? 1
                                                           : m_kreis.IsPlanVertSchluessel() ? 2
                                                                                            : 0)};
    const auto* const art = dynamic_cast<const TKostArt*>(&zeile);
    if (!art) return vorgabe;
    // This is looked up even if the unit ignores the settings of its rows. Actual quantities can
    // therefore go on independently of the method for the amounts.
    if (art->GetUeberIst()) vorgabe.istmonat = LetzteIstmenge(zeile);
    if (!m_kreis.IsPlanIgnore()) {
        enum : std::int32_t { WieKreis = 0, AusIst = 1, AusPlan = 2, Nicht = 3 };
        const std::int32_t uebernahme = art->GetUebernahme();
        // Returning the defaults also drops the month found above, so neither amounts nor
        // quantities of this row are written.
        if (uebernahme == Nicht) return {};
        if (uebernahme == AusIst) vorgabe.methode = Planmethode::Ist;
        if (uebernahme == AusPlan) vorgabe.methode = Planmethode::Plan;
        vorgabe.eigene = uebernahme != WieKreis;
        if (vorgabe.eigene) vorgabe.verteilung = VerteilungOf(art->GetUeberVerteilung());
    }
    const bool ausIst = vorgabe.methode == Planmethode::Ist || vorgabe.methode == Planmethode::IstUndPlan;
    // Such a row is entered in foreign currency, which actual values cannot supply. Its amounts
    // are left alone and it is named in the warning, but istmonat stays, so its quantities may
    // still go on. The number is added on each call, so one call per row keeps the list free of
    // duplicates.
    if (ausIst && art->IsKostenart() && art->GetPlaneingabeWaehrung()) {
        vorgabe.methode = Planmethode::Keine;
        AddPart(m_ohneIst, art->GetNummer(), ", ");
    }
    return vorgabe;
}

double Planlauf::Zuschlag(const TKostZeile& zeile, const Vorgabe& vorgabe, std::uint32_t kst) {
    if (zeile.IsStatistik() && !m_kreis.IsPlanIgnore()) return 0;
    // The cast needs no check, because eigene is set only after VorgabeOf found the row to be a
    // TKostArt. The Vorgabe must therefore belong to this very row.
    return vorgabe.eigene ? static_cast<const TKostArt&>(zeile).GetUeberZuschlag(kst, &m_zuschlaege)
                          : m_kreis.GetPlanZuschlag();
}

// --- values

Status Planlauf::RechneWerte() {
    m_von.ClearCacheMap();
    const std::int32_t prognose = m_auftrag.prognose.IsEmpty() ? m_von.GetWerteContent()->GetPrognoseMonat()
                                                               : m_von.MonateBis(m_auftrag.prognose);
    // The last month is an index, hence the 1 to make it a count: index 6 means 7 months. A
    // forecast from 5 cuts that to 5, one from 9 leaves it at 7, and -1 sets no limit.
    const std::int32_t gebucht = m_von.GetWerteContent()->GetLetzterIstmonat(false) + 1;
    m_istmonate = static_cast<std::size_t>(prognose == -1 ? gebucht : std::min(prognose, gebucht));

    const std::vector<Ref<TKostZeile>> zeilen = m_kreis.GetZeilenVerwaltung()->Alle();
    m_schluesselzeilen = FindSchluesselzeilen();
    // The row that got the given shares must be skipped below, or Kopiere would replace them with
    // those of the old year.
    const std::uint32_t vorgegebene =
        HatVorgegebeneAnteile() ? m_kreis.GetPlanschluessel(0)->GetVertSchluessel() : 0;
    Status done;
    for (const Ref<TKostZeile>& zeile : zeilen)
        if (IsSchluesselzeile(*zeile) && zeile->GetNummer() != vorgegebene) done |= Kopiere(*zeile);
    // Amounts are spread by what these rows have in the new year.
    if (done.Ok() && !m_schluesselzeilen.empty()) done = m_lauf.Speichere();

    TProgress progress("Planzahlenhochrechnung", static_cast<std::int32_t>(zeilen.size()), 100);
    // After a failure or a stop the remaining rows are passed without any work, and the status
    // found first is kept. Rechne then does not commit.
    for (const Ref<TKostZeile>& zeile : zeilen) {
        if (done.Ok() && !progress.Step()) done = Status::Stopped;
        if (done.Ok()) done = Rechne(*zeile);
    }
    if (!m_ohneIst.IsEmpty())
        GetMessageQueue().Warn() << "Nicht aus den Istwerten hochgerechnet wurden Zeilen, die in "
                                    "Fremdwährung geplant werden: "
                                 << m_ohneIst;
    return done;
}

// Key figures compute themselves.
Status Planlauf::Rechne(const TKostZeile& zeile) {
    if (zeile.IsErgebniszeile() || zeile.IsText() || IsSchluesselzeile(zeile)) return Status::Done;
    const auto* const art = zeile.IsKostenart() ? dynamic_cast<const TKostArt*>(&zeile) : nullptr;
    // Percentages are no amounts: they are neither raised nor spread, and go on as they were
    // entered.
    if (art && art->IsProzPlanung()) return Kopiere(zeile);
    const Vorgabe vorgabe = VorgabeOf(zeile);
    const bool hatIstmenge = vorgabe.istmonat >= 0;
    Status planned;
    // Quantities go first into the actual values of the new year, once for all alternatives. Plane
    // then puts them into each plan as well, and runs for this even if the row has no method.
    if (hatIstmenge) planned = UebernimmIstmengen(zeile, static_cast<std::size_t>(vorgabe.istmonat));
    if (hatIstmenge || vorgabe.methode != Planmethode::Keine)
        for (const std::int32_t alternative : m_alternativen) planned |= Plane(zeile, vorgabe, alternative);
    return planned;
}

Status Planlauf::Plane(const TKostZeile& zeile, const Vorgabe& vorgabe, std::int32_t alternative) {
    const std::uint32_t nummer = zeile.GetNummer();
    Stellen stellen = Betroffene(nummer, alternative);
    // Cost centres with a detail plan for this alternative are taken out before anything is read,
    // so that their planned values are not overwritten.
    std::erase_if(stellen,
                  [&](const Stelle* stelle) { return HatDetailplan(nummer, stelle->nummer, alternative); });
    if (stellen.empty()) return Status::Done;
    // A copy, because distribution, fixed share and rounding unit differ from row to row while
    // m_rechnung serves them all.
    Hochrechnung rechnung = m_rechnung;
    rechnung.verteilung = vorgabe.verteilung;
    rechnung.fixanteil = Fixanteil::Of(zeile);
    // Allocations take from one cost centre what they give to others.
    rechnung.einheit = zeile.IsUmlagezeile() ? 0.01 : Rundungseinheit(m_kreis.PlanR());

    const std::vector<Block> vorjahr = Vorjahr(zeile, vorgabe.methode, stellen, VorlageOf(alternative));
    std::vector<Block> istwerte;
    if (vorgabe.istmonat >= 0) istwerte = Frage(m_von, nummer, stellen, Wertart::Ist);
    // Shares stay zero unless amounts are spread by key. Zeros make Hochrechnung fall back to even
    // spreading and to the ratio of the month counts.
    std::vector<Monatswerte> anteile(stellen.size()), vorjahresanteile(stellen.size());
    if (vorgabe.verteilung == Verteilung::NachSchluessel) {
        // The shares of the new year spread the amount; those of the old one only tell how much
        // longer the new year is. The latter come from the template, like the amounts they belong
        // to.
        anteile = Anteile(m_nach, zeile, stellen, alternative);
        vorjahresanteile = Anteile(m_von, zeile, stellen, VorlageOf(alternative));
    }
    Status planned;
    for (std::size_t i = 0; i < stellen.size(); ++i) {
        const std::uint32_t kst = stellen[i]->nummer;
        Block plan =
            rechnung.Plane(vorjahr[i], Zuschlag(zeile, vorgabe, kst), anteile[i], vorjahresanteile[i]);
        if (vorgabe.istmonat >= 0)
            plan[menge].fill(istwerte[i][menge][static_cast<std::size_t>(vorgabe.istmonat)]);
        planned |= Aendere(nummer, kst, Wertindex::OfAlternative(alternative), [&](Block& werte) {
            // Without a method the computed amounts are zeros. Starting at the quantities keeps
            // them from wiping out amounts that the new year already has.
            const std::size_t erste = vorgabe.methode == Planmethode::Keine ? menge : 0;
            for (std::size_t art = erste; art < werte.size(); ++art) Setze(werte[art], plan[art]);
        });
    }
    return planned;
}

Status Planlauf::Kopiere(const TKostZeile& zeile) {
    Status copied;
    for (const std::int32_t alternative : m_alternativen) {
        const Stellen stellen = Betroffene(zeile.GetNummer(), alternative);
        // The values are read as stored, not as results, since what was entered is to go on.
        const std::vector<Block> vorjahr = WieEingegeben(zeile.GetNummer(), stellen, VorlageOf(alternative));
        for (std::size_t i = 0; i < stellen.size(); ++i) {
            const Block plan = m_rechnung.Kopiere(vorjahr[i]);
            copied |= Aendere(zeile.GetNummer(), stellen[i]->nummer, Wertindex::OfAlternative(alternative),
                              [&](Block& werte) {
                                  for (std::size_t art = 0; art < werte.size(); ++art)
                                      Setze(werte[art], plan[art]);
                              });
        }
    }
    return copied;
}

// The last month that the row has any in: others may be known for the whole year.
std::int32_t Planlauf::LetzteIstmenge(const TKostZeile& zeile) const {
    // A count that only grows across the cost centres: if the first has quantities up to index 2,
    // the next is searched from 3 on, and one found at 4 makes it 5. The result is index 4, or -1
    // if there are none.
    std::size_t monate = 0;
    for (const Block& werte : Frage(m_von, zeile.GetNummer(), Betroffene(zeile.GetNummer(), 0), Wertart::Ist))
        for (std::size_t monat = monate; monat < m_rechnung.vormonate; ++monat)
            if (!IsNull(werte[menge][monat])) monate = monat + 1;
    return static_cast<std::int32_t>(monate) - 1;
}

// Into the months that have none yet. What was posted stays.
Status Planlauf::UebernimmIstmengen(const TKostZeile& zeile, std::size_t istmonat) {
    const std::uint32_t nummer = zeile.GetNummer();
    const Stellen stellen = Betroffene(nummer, 0);
    const std::vector<Block> vorjahr = Frage(m_von, nummer, stellen, Wertart::Ist);
    Status written;
    for (std::size_t i = 0; i < stellen.size(); ++i) {
        // The month is that of the whole row. A cost centre that has nothing in it goes on with 0,
        // even if it had quantities earlier.
        const double letzte = vorjahr[i][menge][istmonat];
        TKostWerteKSt* const neue = m_lauf.Werte(stellen[i]->nummer);
        if (!neue) return Status::Locked;
        // Entered quantities decide how the months are filled. With any of them only months at
        // zero get the value; without, each month from m_ab on is replaced, so a repeated run
        // renews what an earlier one projected.
        const bool hatEigene =
            std::ranges::any_of(neue->GetRecord()->Entries(nummer, istmengen::Art, istmengen::Art),
                                [](const KostZeileWert& wert) { return istmengen::IsEingegeben(wert); });
        written |= neue->Aendere(nummer, Wertindex::Ist, hatEigene ? DestBuchung : DestProjektion,
                                 [&](Block& werte) {
                                     for (std::size_t monat = m_ab; monat < m_rechnung.monate; ++monat)
                                         if (!hatEigene || IsNull(werte[menge][monat]))
                                             werte[menge][monat] = letzte;
                                 });
    }
    return written;
}

// --- reading and writing

// Those that have the row. An alternative without months of its own goes on following the plan.
Planlauf::Stellen Planlauf::Betroffene(std::uint32_t zeile, std::int32_t alternative) const {
    PtDate von{0}, bis{0};
    // The plan itself is alternative 0 and follows nothing. With a template an alternative gets
    // values of its own, so it is no longer treated as following.
    const bool folgtPlan =
        alternative != 0 && m_auftrag.vorlage == -1 && !m_kreis.IsSimulationAutonom(alternative, von, bis);
    Stellen stellen;
    // The list by row was built from stored entries, which would miss cost centres that have only
    // actual values here. So each one is asked, including those whose vorjahr is null.
    if (!folgtPlan && m_kreis.GetProject()->IsCompact()) { // actual values lie elsewhere
        for (const Stelle& stelle : m_stellen) stellen.push_back(&stelle);
        return stellen;
    }
    if (const auto found = m_stellenMit.find(zeile); found != m_stellenMit.end()) stellen = found->second;
    if (folgtPlan)
        std::erase_if(stellen, [&](const Stelle* stelle) {
            // The pointer is not null: these cost centres come from m_stellenMit, which lists only
            // those with stored values. The branch for compact projects, which could bring others,
            // is not taken if folgtPlan holds.
            return !stelle->vorjahr->HasMonate(zeile, Wertindex::OfAlternative(alternative));
        });
    return stellen;
}

std::vector<Block> Planlauf::Frage(TKostWJ& wj, std::uint32_t zeile, const Stellen& stellen,
                                   std::int32_t wertart, std::int32_t alternative) {
    std::vector<std::uint32_t> nummern;
    for (const Stelle* const stelle : stellen) nummern.push_back(stelle->nummer);
    Wertfrage frage;
    frage.wertart = wertart;
    frage.alternative = alternative;
    // The answers are pointers to blocks that belong elsewhere. They are copied below, so the
    // result does not depend on them, and a null answer becomes a block of zeros.
    std::vector<const Block*> antworten(nummern.size());
    wj.GetWerteContent()->GetErgebnisWerte(zeile, nummern, frage, antworten);
    std::vector<Block> werte(nummern.size());
    for (std::size_t i = 0; i < werte.size(); ++i)
        if (antworten[i]) werte[i] = *antworten[i];
    return werte;
}

std::vector<Block> Planlauf::WieEingegeben(std::uint32_t zeile, const Stellen& stellen,
                                           std::int32_t alternative) {
    // Cost centres without stored values or without this row keep a block of zeros, so the result
    // still matches stellen index by index.
    std::vector<Block> werte(stellen.size());
    for (std::size_t i = 0; i < werte.size(); ++i)
        if (stellen[i]->vorjahr)
            werte[i] =
                stellen[i]->vorjahr->GetWerte(zeile, Wertindex::OfAlternative(alternative)).value_or(Block{});
    return werte;
}

// What the new plan is computed from.
std::vector<Block> Planlauf::Vorjahr(const TKostZeile& zeile, Planmethode methode, const Stellen& stellen,
                                     std::int32_t alternative) {
    const std::uint32_t nummer = zeile.GetNummer();
    // Plane still needs a block for each cost centre, if only to put the actual quantities into
    // it.
    if (methode == Planmethode::Keine) return std::vector<Block>(stellen.size());
    if (methode == Planmethode::Ist) return Frage(m_von, nummer, stellen, Wertart::Ist);
    const auto* const art = zeile.IsKostenart() ? dynamic_cast<const TKostArt*>(&zeile) : nullptr;
    // Only the plan method gets here with such a row, as VorgabeOf has taken the methods with
    // actual values from it. Actual values are thus never mixed into amounts in foreign currency.
    if (art && art->GetPlaneingabeWaehrung()) return WieEingegeben(nummer, stellen, alternative);
    std::vector<Block> werte = Frage(m_von, nummer, stellen, Wertart::Plan, alternative);
    if (methode == Planmethode::Plan) return werte;
    // Actual values replace the plan in the first m_istmonate months of every series. With 7 of
    // them, indexes 0 to 6 are actual and 7 to 11 remain planned; with 0 the plan stays whole.
    const std::vector<Block> ist = Frage(m_von, nummer, stellen, Wertart::Ist);
    for (std::size_t i = 0; i < werte.size(); ++i)
        for (std::size_t reihe = 0; reihe < werte[i].size(); ++reihe)
            std::copy_n(ist[i][reihe].begin(), m_istmonate, werte[i][reihe].begin());
    return werte;
}

template<class F>
Status Planlauf::Aendere(std::uint32_t zeile, std::uint32_t kst, std::int32_t index, F change) {
    TKostWerteKSt* const werte = m_lauf.Werte(kst);
    // No values to write to is reported as locked, and change is then not called.
    return werte ? werte->Aendere(zeile, index, DestProjektion, change) : Status(Status::Locked);
}

Status Planlauf::UebernimmDetailplaene() {
    std::vector<KostDPlanInfo> plaene = TKostDetailPlanMngr(m_nach).GetPlaene({.mitVertraegen = true});
    // Plans that a year has of its own are not planned again here. FindDetaillierte has already
    // kept their rows out of the projection.
    std::erase_if(plaene, [](const KostDPlanInfo& info) { return MerkmaleOf(info.art).jeJahr; });
    return TKostDetailPlanMngr::PlaneAlle(plaene, [&](const KostDPlanInfo& info) { return Uebernimm(info); });
}

// An alternative without a plan of its own has that of the plan.
Status Planlauf::Uebernimm(const KostDPlanInfo& info) {
    // Areas and cost centres settled by the start of the new year are not in m_stellen, so their
    // plans end here without being created.
    if (!std::ranges::count(m_stellen, info.kst, &Stelle::nummer)) return TKostDetailPlan::OhneStelle;
    Status planned;
    // After the first failure no further alternative is created or planned. A plan without items
    // is passed over, which leaves the values that Rechne wrote for the row.
    for (const std::int32_t alternative : m_alternativen) {
        Ref<TKostDetailPlan> plan;
        if (planned.Ok())
            planned = TKostDetailPlanMngr::CreateDetailPlan(plan.Out(), info.art, m_nach,
                                                            {info.zeile, info.kst, alternative}, false,
                                                            TKostDetailPlan::Leser::Lauf);
        if (planned.Ok() && !plan->Items().empty())
            planned = plan->Plane(m_nach, static_cast<std::int32_t>(m_ab));
    }
    return planned;
}

// --- the credit limit that the year before ended with

Status Planlauf::UebernimmKreditlinie() {
    // The last month of a short year counts: with 6 months that is index 5. A limit of zero leaves
    // the new year's own in place.
    const double letzte = m_von.GetLiquiditaet().kreditlimit[m_rechnung.vormonate - 1];
    if (IsGleich(letzte, 0)) return Status::Done;
    Liquiditaetswerte neue = m_nach.GetLiquiditaet();
    // The limit goes into all months, also those before m_ab that Setze would spare.
    neue.kreditlimit.fill(letzte);
    return m_nach.SetLiquiditaet(neue);
}

} // namespace

Status TKostKreis::BerechnePlanzahlen(std::int32_t position, std::int32_t letzteMonate, const double* anteile,
                                      std::int32_t alternative, std::int32_t vorlage,
                                      const PtDate& prognose) {
    Ref<TKostWJ> von, nach;
    // The position is that of the new year, so the one before it must exist as well.
    if (!GetKostWJ(position - 1, von.Out()).Ok() || !GetKostWJ(position, nach.Out()).Ok()) {
        GetMessageQueue().Error() << "Konnte die Werteverwaltung nicht finden!";
        return Status::Failed;
    }
    // An order for all alternatives is -1 and is checked as the plan, 0.
    if (!m_project->NimmtPlanwerte(std::max(alternative, 0))) return Status::Failed;
    // This unit spans the rows and the detail plans. Rechne commits its own part, but the whole is
    // committed only when the detail plans have succeeded too.
    UnitOfWork unit(*GetMandantBase());
    Planlauf lauf(*this, *von, *nach, {letzteMonate, anteile, alternative, vorlage, prognose});
    Status planned = lauf.Rechne();
    if (planned.Ok()) planned = lauf.UebernimmDetailplaene();
    if (planned.Ok()) planned = unit.Commit();
    // This runs after the commit, so if it fails, its status is returned although the new plan is
    // already stored.
    return planned.Ok() ? UpdateVortrag2(0, false, false) : planned;
}

} // namespace zerna
