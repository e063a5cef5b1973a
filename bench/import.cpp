// A file of a million postings, imported, booked and posted, against the same vouchers, batch members and
// values written by hand; the way from that file to a report, against the same in SQL; and whether the last
// postings cost more than the first.

#include "belegschrift.h"
#include "bericht.h"
#include "comparison.h"
#include "importmandant.h"

#include "postings/belege.h"
#include "postings/verteilung.h"
#include "postings/verteilungslauf.h"
#include "reports/kostenstellenliste.h"
#include "values/belegliste.h"

#include <algorithm>
#include <array>
#include <memory>
#include <semaphore>
#include <thread>

namespace {

// Needs an open transaction from its caller, as it neither begins nor commits one. Number and text
// must match what Importmandant::Datei writes: i = 5 gives "R1000005" and "Rechnung Nr. 1000005".
void SchreibeBelege(Hand& hand, std::int64_t jahr) {
    const Belegschrift schrift(hand, jahr);
    // With each.monat from 1 to 12, the batch numbers are 200,001 to 200,012, one for each month.
    constexpr std::int64_t ersterStapel = 200'000;
    for (std::int32_t i = 0; i < Buchungen; ++i) {
        const Buchung each = Nummer(i);
        const std::string nummer = std::to_string(Buchungen + i);
        schrift.Schreibe({i, ersterStapel + each.monat, each.koa, each.kst, each.monat, each.betrag,
                          "R" + nummer, "Rechnung Nr. " + nummer});
    }
}

// Added up in memory, as ours are.
void SchreibeWerte(Hand& hand, std::int64_t jahr) {
    Handwerte werte(Stellen);
    for (std::int32_t i = 0; i < Buchungen; ++i) {
        const Buchung each = Nummer(i);
        // All three indices count from zero: cost centre 351 and cost type 389 in January land in
        // werte[251][289][0].
        werte[static_cast<std::size_t>(each.kst - ErsteNummer)]
             [static_cast<std::size_t>(each.koa - ErsteNummer)][static_cast<std::size_t>(each.monat - 1)] +=
            each.betrag;
    }
    Schreibe(werte, hand, jahr);
}

// One transaction spans both steps, because SQLite would otherwise commit every statement by
// itself and, with synchronous = FULL, wait for the disk each time. Hand is opened and closed in
// here, so both belong to the run.
void VonHand(Importmandant& mandant) {
    Hand hand(mandant.File());
    hand.Run("BEGIN IMMEDIATE");
    SchreibeBelege(hand, mandant.Wj().TopfId());
    SchreibeWerte(hand, mandant.Wj().TopfId());
    hand.Run("COMMIT");
}

// Each time with a new client.
Side MitNeuemMandanten(void (*run)(Importmandant&)) {
    // Both closures copy the shared pointer and so see the same slot, which the second one fills
    // and the first one reads. The slot starts out empty, so the second must run before the first.
    const auto mandant = std::make_shared<std::unique_ptr<Importmandant>>();
    return {[=] { run(**mandant); }, Buchungen,
            [=] {
                // Drops the old client before the new one is built; the assignment alone would
                // keep two of them alive for a while.
                mandant->reset();
                *mandant = std::make_unique<Importmandant>();
            }};
}

const Comparison vonHand(
    "importing a million postings, against writing them by hand", 3,
    [] { return MitNeuemMandanten([](Importmandant& mandant) { mandant.Importiere(); }); },
    [] { return MitNeuemMandanten(VonHand); });

// ... that has the postings already.
Side MitGebuchtemMandanten(void (*run)(Importmandant&)) {
    const auto mandant = std::make_shared<std::unique_ptr<Importmandant>>();
    return {[=] { run(**mandant); }, Buchungen,
            [=] {
                // The import happens here and not in the first closure, so that a run finds a
                // million postings and does only its own work on them.
                mandant->reset();
                *mandant = std::make_unique<Importmandant>();
                (*mandant)->Importiere();
            }};
}

const Comparison zurueck(
    "taking a million postings back, against importing them", 1.5,
    [] { return MitGebuchtemMandanten([](Importmandant& mandant) { mandant.NimmZurueck(); }); },
    [] { return MitNeuemMandanten([](Importmandant& mandant) { mandant.Importiere(); }); });

const Comparison geloescht(
    "deleting a year with a million vouchers, against SQL", 2,
    [] {
        return MitGebuchtemMandanten([](Importmandant& mandant) {
            Check(mandant.Kreis().GetProject()->DeleteWJ(0).Ok(), "deleting the year");
        });
    },
    [] {
        return MitGebuchtemMandanten([](Importmandant& mandant) {
            Hand hand(mandant.File());
            const std::string jahr = std::to_string(mandant.Wj().TopfId());
            hand.Run("BEGIN IMMEDIATE");
            // The joined string is a temporary that lives until Run returns. That is long enough,
            // as Run keeps no pointer to it.
            hand.Run(("DELETE FROM KostBeleg WHERE m_TopfIDWJ = " + jahr).c_str());
            hand.Run(("DELETE FROM KostBuchungsStapel WHERE m_TopfIDWJ = " + jahr).c_str());
            hand.Run(("DELETE FROM KostWerteKSt WHERE m_ulTopfWj = " + jahr).c_str());
            hand.Run(("DELETE FROM KostWj WHERE m_odTopf = " + jahr).c_str());
            hand.Run("COMMIT");
        });
    });

// A thousand postings without cost centre, each of which a key distributes to a hundred.
class Verteilmandant : public Importmandant {
public:
    // One distribution therefore makes 100,000 vouchers, the count that Verteile checks.
    static constexpr std::int32_t Konten = 1000, Empfaengerzahl = 100;

    // The base class has already committed its rows, cost centres and plan. This adds 1,000 keys
    // and a January batch with as many postings, in one unit of work that is committed only once
    // the batch is journalised.
    Verteilmandant() {
        UnitOfWork unit(m_host.Base());
        const TPeriode januar = Wj().PeriodeOf({2024, 1, 1});
        Ref<TKostBuchungsstapel> stapel;
        Check(TKostBuchungsstapelWJ(Wj()).AddBuchungsstapel(stapel.Out(), "Fibu", januar, Fibu).Ok(),
              "a batch");
        const auto belege = MakeRef<TKostBuchBelege>(*stapel);
        for (std::int32_t i = 0; i < Konten; ++i) {
            LegeSchluessel(i);
            KostEingabePuffer eingabe;
            eingabe.Herkunft = Fibu;
            eingabe.BelegDatum.Aendere({2024, 1, 15});
            // Cost types repeat after 300 postings: i = 299 gets 399, i = 300 gets 100 again. The
            // account below, 10,000 + i, differs for each posting and is the one that
            // LegeSchluessel gave to key i, so each posting has a key of its own.
            eingabe.KostenArt.Aendere(ErsteNummer + i % Kostenarten);
            eingabe.Konto.Aendere(ErstesKonto + i);
            eingabe.Wertart.Aendere(Belegwert::Gesamt);
            eingabe.SetBetrag(1000.25 + i);
            Ref<TKostBelegI> beleg;
            // GetNew must come first, as it fills the reference that the next two calls go
            // through; && stops at the first failure.
            Check(belege->GetNew(beleg.Out()).Ok() && beleg->UpdateEingabe(eingabe).Ok() &&
                      beleg->BucheUndAktualisiere().Ok(),
                  "a posting");
        }
        Check(stapel->Journalisiere().Ok() && unit.Commit().Ok(), "the journal");
    }

    // Leaves the new batch in m_verteilung, where NimmZurueck finds it. There is room for one
    // batch only, so the two methods have to alternate.
    void Verteile() {
        std::vector<sProtoVerteilEntry> protokoll;
        std::vector<Ref<TKostBuchungsstapel>> journalisierte;
        Check(TKostBuchungsstapelWJ(Wj())
                      .MakeVerteilung(protokoll, {2024, 1, 31}, m_verteilung.Out(), journalisierte)
                      .Ok() &&
                  m_verteilung->GetCountBelege() == Konten * Empfaengerzahl,
              "the distribution");
    }
    void NimmZurueck() {
        // Before the first distribution there is no batch, and nothing is deleted.
        if (m_verteilung)
            Check(TKostBuchungsstapelWJ(Wj()).DeleteBuchungsstapel(*m_verteilung).Ok(), "taking it back");
        m_verteilung.Clear();
    }

private:
    static constexpr std::int32_t ErstesKonto = 10'000;

    void LegeSchluessel(std::int32_t i) {
        Ref<TKostVerteilung> schluessel;
        Check(TKostVerteilungen(Kreis())
                  .CreateKostVerteilung(schluessel.Out(), ErstesKonto + i, TKostVerteilung::Fibukonto)
                  .Ok(),
              "a key");
        std::vector<Empfaenger> empfaenger;
        // As j * 5 stays below 500, the 100 cost centres all differ. Key 7 gets 107, 112 and so on
        // up to 597, and then wraps round to 102. The last values, 1 to 100, add up to 5,050.
        for (std::int32_t j = 0; j < Empfaengerzahl; ++j)
            empfaenger.push_back(
                {static_cast<std::uint32_t>(ErsteNummer + (i + j * 5) % Stellen), 0, j + 1.0});
        Check(EditObject(*schluessel, [&] { schluessel->SetKstBezuege(empfaenger, PtDate(0)); }).Ok(),
              "its receivers");
    }

    Ref<TKostBuchungsstapel> m_verteilung;
};

const Comparison verteilung(
    "a distributed voucher, against an imported one", 1.5,
    []() -> Side {
        // Built when this side is first asked for, and kept from then on. Being static, it needs
        // no capture in the closures.
        static Verteilmandant mandant;
        // This side counts 100,000 vouchers and the other a million, so only the cost of one
        // voucher is comparable, not that of a run.
        return {[] { mandant.Verteile(); }, Verteilmandant::Konten * Verteilmandant::Empfaengerzahl,
                [] { mandant.NimmZurueck(); }};
    },
    [] { return MitNeuemMandanten([](Importmandant& mandant) { mandant.Importiere(); }); });

// Both ways come to the same figures, to the cent: all amounts are whole quarters.
void Vergleiche(const std::vector<double>& summen) {
    // Set by the first call in the process, whichever side makes it. That call therefore tests
    // only for zeros, and each later one must repeat its totals exactly. Sums of quarters of this
    // size are exact in a double, so == is enough.
    static const std::vector<double> erste = summen;
    Check(summen == erste && std::ranges::none_of(summen, [](double summe) { return summe == 0; }),
          "the same totals both ways");
}

Ref<TKoLiReportDescr> Liste(Importmandant& mandant, TKostSpaltenSchema& spalten) {
    // Gives a range as text: alle(300) is "100-399", alle(500) is "100-599".
    const auto alle = [](std::int32_t anzahl) {
        return PtString(ErsteNummer) + "-" + PtString(ErsteNummer + anzahl - 1);
    };
    return NeuerBericht<TKoLiReportDescr>(mandant.Kreis(), alle(Kostenarten), alle(Stellen), spalten,
                                          {2024, 12, 31});
}

// December and the year, actual and planned, for every cost type of every cost centre.
void ImportiereUndBerichte(Importmandant& mandant) {
    mandant.Importiere();
    const auto spalten = MakeRef<TKostSpaltenSchema>(TKostSpaltenSchema::ErstesEingebautes, 0);
    // The loops append actual month, planned month, actual year and planned year. The SQL side
    // selects its sums in the same order, and Vergleiche compares by position, so the two must
    // change together.
    for (const std::uint16_t zeitraum : {ZeitMonat, ZeitLaufendesJahr}) {
        for (const std::int32_t wertart : {Wertart::Ist, Wertart::Plan}) {
            TKostSpaltenSchema::sSpalte& spalte = spalten->AddSpalte();
            spalte.op[0].wertart = wertart;
            spalte.op[0].zeitraum = zeitraum;
            spalte.nachkomma = 2;
        }
    }
    const auto liste = Liste(mandant, *spalten);
    Vergleiche(ReadSummen(*liste, spalten->Spalten().size()));
}

// Writes the vouchers but no summed values: the query adds up the actual figures from KostBeleg
// itself and takes the plan that the client's constructor stored.
void ImportiereUndBerichteInSql(Importmandant& mandant) {
    Hand hand(mandant.File());
    hand.Run("BEGIN IMMEDIATE");
    SchreibeBelege(hand, mandant.Wj().TopfId());
    hand.Run("COMMIT");
    // A comparison yields 1 or 0 in SQLite, so an amount counts towards istMonat only in December.
    // Each half puts 0 into the columns of the other. UNION would drop equal rows, such as two
    // vouchers with the same cost centre, cost type, month and amount; UNION ALL keeps them.
    sqlite3_stmt* const zeilen = hand.Prepare(
        "SELECT kst, koa, SUM(istMonat), SUM(planMonat), SUM(istJahr), SUM(planJahr) FROM ("
        "SELECT m_KostenStelle AS kst, m_KostenArt AS koa, "
        "m_Betrag * (m_Buchungsdatum = '2024-12-00') AS istMonat, 0 AS planMonat, "
        "m_Betrag AS istJahr, 0 AS planJahr FROM KostBeleg UNION ALL "
        "SELECT m_ulKSt, m_ulZeile, 0, m_dWerte_11, 0, m_dWerte_0 + m_dWerte_1 + m_dWerte_2 + m_dWerte_3 + "
        "m_dWerte_4 + m_dWerte_5 + m_dWerte_6 + m_dWerte_7 + m_dWerte_8 + m_dWerte_9 + m_dWerte_10 + "
        "m_dWerte_11 FROM KostWerteKSt JOIN KostWerteKSt_m_setZeileWert ON owner = id) "
        "GROUP BY kst, koa");
    std::vector<double> summen(4);
    while (sqlite3_step(zeilen) == SQLITE_ROW) {
        // Columns 0 and 1 are cost centre and cost type; the four sums follow.
        int spalte = 2;
        for (double& summe : summen) summe += sqlite3_column_double(zeilen, spalte++);
    }
    Vergleiche(summen);
}

const Comparison bericht(
    "a million postings imported and a report on them, against SQL", 3,
    [] { return MitNeuemMandanten(ImportiereUndBerichte); },
    [] { return MitNeuemMandanten(ImportiereUndBerichteInSql); });

// The accounts behind every cost type of every cost centre in each month.
Side MitKonten() {
    Importmandant& mandant = Gebucht();
    // Keeps the list beyond the run, so that letting go of it is left to the last closure.
    const auto liste = std::make_shared<Ref<TKoLiReportDescr>>();
    const auto run = [&mandant, liste] {
        const auto spalten = MakeRef<TKostSpaltenSchema>(1001u, 12);
        *liste = Liste(mandant, *spalten);
        (*liste)->SetWithAccounts(true);
        Check((*liste)->Init().Ok() && ReadSummen(**liste, 12)[0] != 0, "its accounts");
        // 2 * 500 * 300 is 300,000: on average there must be more than two lines for each pair of
        // cost centre and cost type.
        Check((*liste)->GetRowCount() > 2 * Stellen * Kostenarten, "a line for each");
    };
    return {run, 1, [liste] { liste->Clear(); }};
}

Side KontenInSql() {
    // The connection lives as long as a copy of the closure. Each run prepares its statement anew,
    // and Hand finalises them all when it goes.
    const auto hand = std::make_shared<Hand>(Gebucht().File());
    return {[hand] {
        sqlite3_stmt* const konten =
            hand->Prepare("SELECT m_KostenStelle, m_KostenArt, m_Herkunft, m_dKonto, m_Buchungsdatum, "
                          "SUM(m_Betrag) FROM KostBeleg GROUP BY 1, 2, 3, 4, 5");
        double summe = 0;
        while (sqlite3_step(konten) == SQLITE_ROW) summe += sqlite3_column_double(konten, 5);
        sqlite3_reset(konten);
        Check(summe != 0, "their sum");
    }};
}

const Comparison konten("the list with the accounts of a million vouchers, against SQL", 3, MitKonten,
                        KontenInSql);

// What somebody remembers of a voucher: a few have it, or all of them. Nobody reads more than the first ones.
constexpr std::int32_t Gelesene = 10'000;

Side Gefundene(const char* text) {
    Importmandant& mandant = Gebucht();
    // Captures the bare pointer, so the text must outlive the closure; the callers below pass
    // string literals.
    return {[&mandant, text] {
        PtOnDemandSet<KostBeleg> belege;
        Check(mandant.Kreis()
                  .GetBelege({.von = {2024, 1, 0},
                              .bis = {2024, 12, 0},
                              .art = Belegfrage::Alle,
                              .suche = text,
                              .hoechstens = Gelesene},
                             belege)
                  .Ok(),
              "the search");
        double summe = 0;
        for (const Ref<KostBeleg>& beleg : belege) summe += beleg->m_Betrag;
        Check(summe != 0, "a hit");
    }};
}

Side GefundeneInSql(const char* text) {
    const auto hand = std::make_shared<Hand>(Gebucht().File());
    return {[hand, text] {
        // ?1 occurs twice but is bound once. LIKE ignores the case of ASCII letters, so "%nr.
        // 10047%" finds "Rechnung Nr. 1004712".
        sqlite3_stmt* const belege =
            hand->Prepare("SELECT id, m_BelegDatum, m_BelegNr, m_BuchungsText, m_KostenStelle, m_KostenArt, "
                          "m_Betrag FROM KostBeleg WHERE m_BuchungsText LIKE ?1 OR m_BelegNr LIKE ?1 "
                          "ORDER BY m_BelegDatum LIMIT ?2");
        const std::string muster = "%" + std::string(text) + "%";
        // With SQLITE_STATIC, SQLite makes no copy of its own, so muster has to live until the
        // last step.
        sqlite3_bind_text(belege, 1, muster.data(), static_cast<int>(muster.size()), SQLITE_STATIC);
        sqlite3_bind_int(belege, 2, Gelesene);
        double summe = 0;
        while (sqlite3_step(belege) == SQLITE_ROW) summe += sqlite3_column_double(belege, 6);
        sqlite3_reset(belege);
        Check(summe != 0, "a hit in SQL");
    }};
}

// The numbers in the texts run from 1000000 to 1999999, so this one fits 1004700 to 1004799, which
// are 100 vouchers.
const Comparison wenige(
    "finding a few of a million vouchers by text, against SQL", 2, [] { return Gefundene("nr. 10047"); },
    [] { return GefundeneInSql("nr. 10047"); });
// Every text matches, so here the limit of 10,000 ends the search on both sides.
const Comparison alle(
    "finding a million vouchers by their text, against SQL", 2, [] { return Gefundene("rechnung"); },
    [] { return GefundeneInSql("rechnung"); });

// Halts an import at two percentages, and stops it behind the second.
class Halt : public ProgressDisplay {
public:
    Halt(std::int32_t von, std::int32_t bis)
        : m_bei{von, bis} {}

    void Show(const PtString& text, std::int32_t prozent) override {
        // The test for 2 must come before the array access, as m_bei has only two entries. It also
        // lets later calls pass without waiting.
        if (text.IsEmpty() || m_naechster == 2 || prozent < m_bei[m_naechster]) return;
        ++m_naechster;
        // Tells the measuring thread that the mark is reached, then blocks the importing one until
        // it may go on.
        da.release();
        weiter.acquire();
    }
    // True from the second mark on. The import can then end as Status::Stopped, which Importiere
    // accepts.
    bool IsStopWanted() const override { return m_naechster == 2; }

    // Both start at 0, so an acquire waits until the other thread has released.
    std::binary_semaphore da{0}, weiter{0};

private:
    std::int32_t m_bei[2];
    std::int32_t m_naechster = 0;
};

// A part of an import, ready to run.
class Importteil {
public:
    // Returns once the import has reached the first mark and stands still there, so that
    // everything before it stays outside Run.
    Importteil(std::int32_t von, std::int32_t bis)
        : m_halt(von, bis)
        , m_import([this] { m_mandant.Importiere(); }) {
        m_halt.da.acquire();
    }
    // Expects exactly one Run before it: the import then waits at the second mark, and this
    // release lets it stop. The join must come before the members go, as the thread still uses
    // them.
    ~Importteil() {
        m_halt.weiter.release();
        m_import.join();
    }
    Importteil(const Importteil&) = delete;
    Importteil& operator=(const Importteil&) = delete;

    // Covers just the stretch from the first mark to the second.
    void Run() {
        m_halt.weiter.release();
        m_halt.da.acquire();
    }

private:
    // Members are initialised in this order, so the thread has to stay last: it uses the client,
    // and the import reports to the display.
    Importmandant m_mandant;
    Halt m_halt;
    std::thread m_import;
};

Side Zehntel(std::int32_t von) {
    const auto teil = std::make_shared<std::unique_ptr<Importteil>>();
    return {[=] { (*teil)->Run(); }, Buchungen / 10.0,
            [=] {
                // Ends and joins the previous import before the next one starts, so the two never
                // compete.
                teil->reset();
                *teil = std::make_unique<Importteil>(von, von + 10);
            }};
}

const Comparison wachstum(
    "the last 100,000 of a million postings, against the first", 1.3, [] { return Zehntel(88); },
    [] { return Zehntel(0); });

} // namespace
