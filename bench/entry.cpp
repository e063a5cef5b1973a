// Quick entry: how long a grid takes until its user can type, and what one value costs him.

#include "bericht.h"
#include "commits.h"
#include "comparison.h"

#include "postings/belege.h"
#include "postings/buchungslauf.h"
#include "reports/kostenstellenliste.h"
#include "reports/schnellerfassung.h"

#include <memory>

namespace {

// Times how long two quick entry grids for cost centre 7 take to open and be read: the plan
// against a list report of the same months, the actual values against an SQL query on their
// vouchers. Geoeffnet sets a report to the cost centre and initialises it, then Lies reads its
// twelve months. The plan sides share a client from Jahr, the others the single MitBelegen with
// its posted vouchers. While Istwerte is being made, it also checks that one entered value costs
// exactly one commit.
constexpr std::uint32_t Kostenstelle = 7;
constexpr std::int32_t Monate = 12;
constexpr std::uint32_t Jahresplan = 1104; // months and total

// About the cost centre, with the numbers of its 450 cost types.
template<class Bericht> Ref<Bericht> Geoeffnet(Ref<Bericht> bericht, TKostKreis& kreis) {
    Ref<TKostStelle> stelle;
    (void)kreis.GetStelle(stelle.Out(), Kostenstelle);
    // Cost centre and numbers are set before Init, so that the report is built with them.
    bericht->SetKostenstelle(stelle.Get());
    bericht->SetShowNumbers(true);
    Check(bericht->Init().Ok(), "the report");
    return bericht;
}

void Lies(TKostFlexReportDescr& bericht) {
    // Reads all twelve columns but tests only the sum of the first month.
    Check(ReadSummen(bericht, Monate)[0] != 0, "its values");
}

Ref<TKostReportSchnellerfassungPlan> Planerfassung(Mandantenjahr& jahr) {
    return Geoeffnet(MakeRef<TKostReportSchnellerfassungPlan>(jahr.Kreis(), nullptr, jahr.Wj().GetBeginn(), 0,
                                                              SchnellerfassungKStPlan),
                     jahr.Kreis());
}

Side Planwerte() {
    Mandantenjahr& jahr = Jahr(100);
    // The grid is made inside the lambda, so each iteration pays for opening it as well as for
    // reading it.
    return {[&jahr] { Lies(*Planerfassung(jahr)); }};
}

Side Liste() {
    Mandantenjahr& jahr = Jahr(100);
    return {[&jahr] {
        const auto zeilen = MakeRef<TKostLayoutSchema>(TKostLayoutSchema::NurKostenarten,
                                                       TKostLayoutSchema::Zeilen, jahr.Kreis());
        const auto spalten = MakeRef<TKostSpaltenSchema>(Jahresplan, Monate);
        const auto auswertung = MakeRef<TKostAuswertung>(zeilen.Get(), nullptr, spalten.Get(), jahr.Kreis());
        Lies(*Geoeffnet(MakeRef<TKoLiReportDescr>(jahr.Kreis(), auswertung.Get(), jahr.Wj().GetBeginn(), 0),
                        jahr.Kreis()));
    }};
}

// A batch for each month, with a voucher of each cost type.
class MitBelegen : public Mandantenjahr {
public:
    MitBelegen()
        : Mandantenjahr(10) {
        for (std::int32_t monat = 0; monat < Monate; ++monat) {
            // Periods count from 1, so monat 0 is period 1 of the fiscal year.
            const TPeriode periode(monat + 1, Wj().GetBeginn(), Wj().GetEnde());
            // emplace_back adds an empty reference for the call to fill. The list thus keeps the
            // order of the months, and back() below is the batch just made.
            Check(
                TKostBuchungsstapelWJ(Wj())
                    .AddBuchungsstapel(stapel.emplace_back().Out(), PtString(monat), periode, Kostenrechnung)
                    .Ok(),
                "a batch");
            // Each month is posted in a run of its own, and its vouchers count only once Commit
            // has succeeded.
            Buchungslauf lauf(Wj());
            const auto belege = MakeRef<TKostBuchBelege>(*stapel.back());
            // Rows divisible by ten get no voucher: of the rows 1 to 20, eighteen are posted.
            for (std::uint32_t zeile = 1; zeile <= Zeilen; ++zeile)
                if (zeile % 10 != 0) Buche(lauf, *belege, periode, zeile);
            Check(lauf.Commit().Ok(), "its vouchers");
        }
    }
    // Built on the first call and shared by both sides, so the query sees the vouchers that the
    // grid shows.
    static MitBelegen& Get() {
        static MitBelegen jahr;
        return jahr;
    }

    TKostReportSchnellerfassungIst::Stapelliste stapel;

private:
    static void Buche(Buchungslauf& lauf, TKostBuchBelege& belege, const TPeriode& periode,
                      std::uint32_t zeile) {
        KostEingabePuffer eingabe;
        eingabe.BelegDatum.Aendere(periode.Datum());
        eingabe.KostenArt.Aendere(zeile);
        eingabe.KostenStelle.Aendere(Kostenstelle);
        eingabe.Wertart.Aendere(Belegwert::Gesamt);
        // The amount is the row's number, so row 7 gets 7 in every month and no voucher is zero.
        eingabe.SetBetrag(zeile);
        Ref<TKostBelegI> beleg;
        // The order matters: a voucher is created, then filled, then posted, and a failure skips
        // the steps behind it.
        Check(belege.GetNew(beleg.Out()).Ok() && beleg->UpdateEingabe(eingabe).Ok() &&
                  beleg->BucheUndAktualisiere(lauf).Ok(),
              "a voucher");
    }
};

Ref<TKostReportSchnellerfassungIst> Isterfassung(MitBelegen& jahr) {
    return Geoeffnet(MakeRef<TKostReportSchnellerfassungIst>(jahr.Kreis(), nullptr, jahr.Wj().GetBeginn(),
                                                             jahr.stapel, SchnellerfassungKStIst),
                     jahr.Kreis());
}

Side Istwerte() {
    MitBelegen& jahr = MitBelegen::Get();
    const auto erfasse = [&](TKostReportSchnellerfassung& raster, std::initializer_list<double> werte) {
        for (const double wert : werte) {
            const int vorher = CountCommits(jahr);
            // && evaluates from left to right, so the commits are counted again only after the
            // value has been entered.
            Check(raster.SetRowColWert(0, 0, wert).Ok() && CountCommits(jahr) - vorher == 1,
                  "a value in one commit");
        }
    };
    // Entered while the side is being made, so none of this is measured.
    erfasse(*Isterfassung(jahr), {5, 0, 6}); // changed, deleted, and new
    erfasse(*Planerfassung(jahr), {5, 0});
    return {[&jahr] { Lies(*Isterfassung(jahr)); }};
}

Side BelegeVonHand() {
    MitBelegen& jahr = MitBelegen::Get();
    // The lambda shares the connection, because the prepared statement needs it for as long as the
    // side runs.
    const auto hand = std::make_shared<Hand>(jahr.File());
    std::string stapel;
    // Makes a list such as "4, 5, 6", with no comma before the first id.
    for (const auto& each : jahr.stapel)
        stapel += (stapel.empty() ? "" : ", ") + std::to_string(each->GetRecord().Id().id);
    // One group for each cost type and posting date, which is a row and a month of the grid. The
    // conditions narrow it to the same year, cost centre and batches.
    sqlite3_stmt* const belege = hand->Prepare(
        ("SELECT m_KostenArt, m_Buchungsdatum, sum(m_Betrag) FROM KostBeleg JOIN "
         "KostBuchungsStapel_m_setKostBelege ON member = id WHERE m_TopfIDWJ = " +
         std::to_string(jahr.Wj().TopfId()) + " AND m_KostenStelle = " + std::to_string(Kostenstelle) +
         " AND m_WerteArt = 1 AND owner IN (" + stapel + ") GROUP BY m_KostenArt, m_Buchungsdatum")
            .c_str());
    return {[hand, belege] {
        double summe = 0;
        while (sqlite3_step(belege) == SQLITE_ROW) summe += sqlite3_column_double(belege, 2);
        // Lets the next iteration run the same statement from its first row.
        sqlite3_reset(belege);
        Check(summe != 0, "the same values by hand");
    }};
}

const Comparison plan("the quick entry of a plan, against the list of its cells", 2, Planwerte, Liste);
const Comparison ist("the quick entry of actual values, against their vouchers, SQL", 3, Istwerte,
                     BelegeVonHand);

} // namespace
