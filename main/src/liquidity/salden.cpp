// Sums, the balance of the current account and what follows from it.
#include "rechnung.h"

#include "costcentres/kostenstelle.h"
#include "planning/detailplanmngr.h"
#include "utilbox/messagequeue.h"
#include "utilbox/rounding.h"

#include <algorithm>

inline namespace zerna {

using namespace liquidity;

using Art = Liquiditaetsart;

namespace {

// Each sum after those that it is made of.
struct Formel {
    // RechneSummen sets each line of this kind to the lines in `plus` less those in `minus`.
    Art summe;
    std::vector<Art> plus;
    std::vector<Art> minus = {};
};
// RechneSummen goes through the list once from top to bottom, so a formula may only name sums that
// stand above it; otherwise it would read what an earlier pass left there. With receipts of 100,
// prepayments of 20 and expenses of 70, SummeEinnahmen becomes 120, SummeAusgaben 70 and Ergebnis1
// 50, if the other lines are 0.
const Formel formeln[] = {
    {Art::SummeEinnahmen, {Art::Einnahme, Art::Anzahlungen}},
    {Art::SummeAusgaben, {Art::Ausgabe}},
    {Art::Ergebnis1,
     {Art::SummeEinnahmen, Art::Forderungen, Art::Verbindlichkeiten, Art::AndereBestaende, Art::Umsatzsteuer},
     {Art::SummeAusgaben}},
    {Art::SummeBilanzbewegungen, {Art::Bilanzbewegung}},
    {Art::Ergebnis2, {Art::Ergebnis1, Art::SummeBilanzbewegungen}},
    {Art::SummeFinanzierung,
     {Art::Finanzposten, Art::Darlehensaufnahme, Art::ErhalteneTilgung},
     {Art::Investitionen, Art::Tilgung, Art::GewaehrteDarlehen, Art::Zinsen}},
    {Art::Ergebnis3, {Art::Ergebnis2, Art::SummeFinanzierung}},
    {Art::SummeSonstiges, {Art::Steuern, Art::Sonstiges}},
    {Art::Ergebnis4, {Art::Ergebnis3, Art::SummeSonstiges}},
};

// The alternative takes no values in that year, whatever they are.
bool IsOhnePlan(Status entered) {
    // SpeichereFolgen passes over these three results, so that a year that takes no plan doesn't
    // undo the user's whole change. Other failures still do.
    return entered == TKostInfoPlan::NochNichtGueltig || entered == TKostInfoPlan::Abgeschlossen ||
           entered == TKostInfoPlan::Risikosimulation;
}

// Lines of a kind lie together.
auto Alle(auto& zeilen, Art art) {
    // A binary search, which needs `zeilen` sorted by kind in ascending order. A kind without
    // lines gives an empty range: its sum is 0, and setting it does nothing.
    return std::ranges::equal_range(zeilen, art, {}, &Liquiditaetszeile::art);
}

} // namespace

double Liquiditaet::Rechnung::Summe(Art art, TMonatJahr monat) const {
    double summe = 0;
    // Reversed lines count against the others: 100 and a reversed 30 give 70.
    for (const Liquiditaetszeile& zeile : Alle(zeilen, art))
        summe += (zeile.umkehr ? -1 : 1) * zeile.monate[Platz(monat)];
    return summe;
}

void Liquiditaet::Rechnung::Setze(Art art, TMonatJahr monat, double wert) {
    // Each line of the kind gets the full value. Summe gives the same value back only where the
    // kind has a single line that isn't reversed.
    for (Liquiditaetszeile& zeile : Alle(zeilen, art)) zeile.monate[Platz(monat)] = wert;
}

void Liquiditaet::Rechnung::RechneSummen(TMonatJahr monat, double zinsen) {
    // Interest comes first, because SummeFinanzierung subtracts it and the later results build on
    // that.
    Setze(Art::Zinsen, monat, zinsen);
    for (const Formel& formel : formeln) {
        double summe = 0;
        for (const Art art : formel.plus) summe += Summe(art, monat);
        for (const Art art : formel.minus) summe -= Summe(art, monat);
        Setze(formel.summe, monat, summe);
    }
}

// In months before the first credit limit that one counts.
double Liquiditaet::Rechnung::Kreditrahmen(TMonatJahr monat) const {
    double limit = reihe->Get(Liquiditaetsreihe::Kreditlimit, monat);
    if (monat < monate.von && limit == 0) limit = reihe->Get(Liquiditaetsreihe::Kreditlimit, monate.von);
    // Zusatzkredit has applied the rate already, so it stays outside the product: a limit of 1000
    // with entered credit of 100 gives 2200 at a rate of 2.
    return limit * optionen.kurs + Zusatzkredit(monat);
}

double Liquiditaet::Rechnung::Zusatzkredit(TMonatJahr monat) const {
    double summe = 0;
    // Read from the entered rows by month and not from `zeilen`, whose places begin with the
    // preview, because Kreditrahmen also asks for months before it.
    for (const Eigenzeile& zeile : m_eigene)
        if (zeile.art == Art::Kreditposten) summe += (zeile.umkehr ? -1 : 1) * zeile.werte[monat];
    return summe * optionen.kurs;
}

// Of the quarter that the preview begins in.
double Liquiditaet::Rechnung::ZinsVorBeginn() {
    // How many months of the quarter have passed. Calendar months count from 0, so a preview from
    // March has 2, January and February, and one from April has 0.
    const std::size_t vergangene = m_zinssaetze.quartal ? Kalendermonat(monate.von) % 3 : 0;
    double zins = 0;
    if (vergangene > 1)
        zins += m_zinssaetze.Zins(Kontostand(Verschoben(monate.von, -2)),
                                  Kreditrahmen(Verschoben(monate.von, -2)));
    // The month just before the preview ends with the opening balance; only the one before that
    // has to be asked for.
    if (vergangene > 0) zins += m_zinssaetze.Zins(anfangsbestand, Kreditrahmen(Verschoben(monate.von, -1)));
    return zins;
}

// Interest depends on the balance that it lowers itself. So each month is first summed without
// interest, and the interest is taken from that balance. Where it falls due, the month is summed
// again: from 1000 with an outflow of 3000 the balance is -2000, and interest of 10 makes it
// -2010, with which the next month begins. Needs `reihe` and `m_details` to be filled.
void Liquiditaet::Rechnung::RechneSalden() {
    double saldo = anfangsbestand, aufgelaufen = ZinsVorBeginn();
    monate.JeMonat([&](TMonatJahr monat) {
        const double rahmen = Kreditrahmen(monat), vorher = saldo;
        RechneSummen(monat, 0);
        saldo = vorher + Summe(Art::Ergebnis4, monat);
        aufgelaufen += m_zinssaetze.Zins(saldo, rahmen);
        // With quarterly interest, the first two months of a quarter show none and pass it on in
        // `aufgelaufen`, which the last month empties. What gathers after the last quarter end in
        // the preview appears in no month.
        if (!m_zinssaetze.quartal || Kalendermonat(monat) % 3 == 2) {
            RechneSummen(monat, std::exchange(aufgelaufen, 0));
            saldo = vorher + Summe(Art::Ergebnis4, monat);
        }
        Setze(Art::Saldo, monat, saldo);
        Setze(Art::Kreditlimit, monat, reihe->Get(Liquiditaetsreihe::Kreditlimit, monat) * optionen.kurs);
        // The gap counts the entered credit too, which the limit line above leaves out. With 500
        // of credit, a balance of -800 leaves a gap of 300, and one of -200 none.
        Setze(Art::Finanzierungsluecke, monat, std::max(-(rahmen + saldo), 0.0));
        Setze(Art::Darlehenssaldo, monat, m_details->Restschuld(monat) * optionen.kurs);
    });
}

// --- what users change

Status Liquiditaet::Rechnung::Aendere(const std::function<Status()>& aendere) {
    if (!reihe) return Status::Failed; // nothing was computed yet
    // The unit of work ends with this lambda, and so before Rechne below reads the stored state
    // again.
    const auto speichere = [&] {
        UnitOfWork unit(*kreis.GetMandantBase());
        if (const Status changed = aendere(); !changed.Ok()) return changed;
        RechneSalden();
        const Status stored = SpeichereFolgen();
        return stored.Ok() ? unit.Commit() : stored;
    };
    const Status stored = speichere();
    // The change may have altered lines in memory before something failed. The result of this call
    // is dropped, so that the caller gets the first failure.
    if (!stored.Ok()) (void)Rechne(); // shows what is stored
    return stored;
}

// Balances are kept for the plan itself. Interest goes into the plan that the preview is about, where its
// months are open.
Status Liquiditaet::Rechnung::SpeichereFolgen() {
    // Converted amounts, or those of another kind of values or period, must not replace what is
    // stored for the plan.
    const bool isVorschau =
        optionen.wertart == Wertart::Plan && !optionen.abJahresbeginn && optionen.kurs == 1;
    if (isVorschau && optionen.alternative == 0) {
        double saldo = anfangsbestand;
        monate.JeMonat([&](TMonatJahr monat) {
            (void)reihe->Set(Liquiditaetsreihe::Kontokorrent, monat, Gerundet(saldo));
            // A month is stored with the balance that it begins with. From 1000, with January
            // ending at 1200, January gets 1000 and February 1200.
            saldo = Summe(Art::Saldo, monat);
        });
    }
    Status planned;
    if (isVorschau && m_zinsziel) {
        TKostInfoPlan plan(kreis);
        monate.JeMonat([&](TMonatJahr monat) {
            const Planzelle zelle = ZelleOf(m_zinsziel.zeile, m_zinsziel.kst, monat);
            const TKostWJ& wj = *kreis.AlleWJ()[static_cast<std::size_t>(zelle.jahr)];
            const double zinsen = Gerundet(Summe(Art::Zinsen, monat));
            double bisher = 0;
            (void)plan.GetWert(bisher, Planwert::Betrag, zelle);
            // Periods count from 0, so with 3 closed months the periods 0 to 2 stay as they are.
            // An amount that is there already isn't entered again. The return only leaves this
            // month.
            if (zelle.periode < wj.GeschlosseneMonate() || IsGleich(bisher, zinsen)) return;
            const Status entered = plan.SetPlanErfassWert(zinsen, Planwert::Betrag, zelle);
            if (!IsOhnePlan(entered)) planned |= entered;
        });
    }
    // Until here the balances were only set in the series. They are written once the interest has
    // been entered without failure.
    return planned.Ok() ? reihe->Speichere() : planned;
}

Planzelle Liquiditaet::Rechnung::ZelleOf(std::uint32_t zeile, std::uint32_t kst, TMonatJahr monat) const {
    Ref<TKostWJ> wj;
    (void)kreis.GetKostWJAt(monat.Datum(), wj.Out());
    // The year is an index into AlleWJ, and the period counts months from the start of the fiscal
    // year: September is 2 in a year that begins in July. The month must lie in a fiscal year.
    return {zeile, kst, wj->GetNummer() - 1, monat - TMonatJahr(wj->GetBeginn()), optionen.alternative};
}

// Read anew, because the plan may round what is entered.
Status Liquiditaet::Rechnung::Plane(const Liquiditaetszeile& zeile, const Zeitraum& zeitraum, double wert) {
    const std::uint32_t nummer = zeile.nummer;
    TKostInfoPlan plan(kreis);
    Status planned;
    zeitraum.JeMonat([&](TMonatJahr monat) {
        // After a failure the remaining months are passed over. Those entered before it stay until
        // the caller's unit of work is given up, so this belongs inside Aendere.
        if (planned.Ok()) planned = plan.SetPlanErfassWert(wert, Planwert::Betrag, ZelleOf(nummer, 0, monat));
    });
    if (!planned.Ok()) return planned;
    // The line has to be one of `m_eigene`. Its values are read first, because Fuelle shows them.
    LiesWerte(*std::ranges::find(m_eigene, nummer, &Eigenzeile::nummer));
    for (Liquiditaetszeile& each : zeilen)
        if (each.nummer == nummer) Fuelle(each);
    return planned;
}

Liquiditaet::Rechnung::Zinsziel Liquiditaet::Rechnung::PruefeZinsziel(const Zinsziel& ziel,
                                                                      bool melden) const {
    Ref<TKostStelle> stelle;
    Ref<TKostZeile> zeile;
    Ref<TKostWJ> wj;
    (void)kreis.GetStelle(stelle.Out(), static_cast<std::int32_t>(ziel.kst));
    (void)kreis.GetZeile(zeile.Out(), static_cast<std::int32_t>(ziel.zeile));
    const auto art = zeile && zeile->IsKostenart() ? zeile.As<TKostArt>() : Ref<TKostArt>();
    const bool hatStelle = stelle && !stelle->IsBereich();
    const bool hatZeile = art && !art->IsProzPlanung() && !art->GetPlaneingabeWaehrung();
    if (hatStelle && hatZeile) {
        // What the row says of detail plans may concern other cost centres, or clients who share it.
        const bool hatDetailplan =
            kreis.GetKostWJAktuell(wj.Out()).Ok() &&
            TKostDetailPlanMngr(*wj).GetGeplante(m_alternative).contains({ziel.zeile, ziel.kst});
        // Without a current fiscal year no detail plan is looked for, and the target passes.
        if (!hatDetailplan) return ziel;
        if (melden)
            GetMessageQueue().Error()
                << "Für die Kombination Kostenstelle " << ziel.kst << " Kostenart " << ziel.zeile
                << " existiert eine Detailplanung. Bitte wählen Sie eine andere "
                   "Kombination.";
    } else if (melden) {
        // At least one of the two is wrong here, so the last case means both.
        const char* const was = hatZeile    ? "Kostenstelle"
                                : hatStelle ? "Kostenart"
                                            : "Kostenstelle und Kostenart";
        GetMessageQueue().Error() << "Sie müssen eine gültige " << was
                                  << " für die Zinsspeicherung eingeben.";
    }
    return {};
}

} // namespace zerna
