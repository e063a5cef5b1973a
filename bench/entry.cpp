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

constexpr std::uint32_t Kostenstelle = 7;
constexpr std::int32_t Monate = 12;
constexpr std::uint32_t Jahresplan = 1104; // months and total

// Of one cost centre, to the last cell of 450 cost types.
template<class Bericht> Side Oeffne(std::function<Ref<Bericht>(Mandantenjahr&)> neu) {
    Mandantenjahr& jahr = Jahr(100);
    Ref<TKostStelle> stelle;
    (void)jahr.Kreis().GetStelle(stelle.Out(), Kostenstelle);
    return {[=, &jahr] {
        const Ref<Bericht> bericht = neu(jahr);
        bericht->SetKostenstelle(stelle.Get());
        Check(bericht->Init().Ok() && ReadSummen(*bericht, Monate)[0] != 0, "its values");
    }};
}

Side Planerfassung() {
    return Oeffne<TKostReportSchnellerfassungPlan>([](Mandantenjahr& jahr) {
        auto raster = MakeRef<TKostReportSchnellerfassungPlan>(jahr.Kreis(), nullptr, jahr.Wj().GetBeginn(),
                                                               0, SchnellerfassungKStPlan);
        raster->SetShowNumbers(true);
        return raster;
    });
}

Side Liste() {
    return Oeffne<TKoLiReportDescr>([](Mandantenjahr& jahr) {
        const auto zeilen = MakeRef<TKostLayoutSchema>(TKostLayoutSchema::NurKostenarten,
                                                       TKostLayoutSchema::Zeilen, jahr.Kreis());
        const auto auswertung = MakeRef<TKostAuswertung>(
            zeilen.Get(), nullptr, MakeRef<TKostSpaltenSchema>(Jahresplan, Monate).Get(), jahr.Kreis());
        return MakeRef<TKoLiReportDescr>(jahr.Kreis(), auswertung.Get(), jahr.Wj().GetBeginn(), 0);
    });
}

// A batch for each month, with a voucher of each cost type.
class MitBelegen : public Mandantenjahr {
public:
    MitBelegen()
        : Mandantenjahr(10) {
        for (std::int32_t monat = 0; monat < Monate; ++monat) {
            const TPeriode periode(monat + 1, Wj().GetBeginn(), Wj().GetEnde());
            Check(
                TKostBuchungsstapelWJ(Wj())
                    .AddBuchungsstapel(stapel.emplace_back().Out(), PtString(monat), periode, Kostenrechnung)
                    .Ok(),
                "a batch");
            Buchungslauf lauf(Wj());
            const auto belege = MakeRef<TKostBuchBelege>(*stapel.back());
            for (std::uint32_t zeile = 1; zeile <= Zeilen; ++zeile)
                if (zeile % 10 != 0) Buche(lauf, *belege, periode, zeile);
            Check(lauf.Commit().Ok(), "its vouchers");
        }
    }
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
        eingabe.SetBetrag(zeile);
        Ref<TKostBelegI> beleg;
        Check(belege.GetNew(beleg.Out()).Ok() && beleg->UpdateEingabe(eingabe).Ok() &&
                  beleg->BucheUndAktualisiere(lauf).Ok(),
              "a voucher");
    }
};

Ref<TKostReportSchnellerfassungIst> Isterfassung(MitBelegen& jahr) {
    auto raster = MakeRef<TKostReportSchnellerfassungIst>(jahr.Kreis(), nullptr, jahr.Wj().GetBeginn(),
                                                          jahr.stapel, SchnellerfassungKStIst);
    Ref<TKostStelle> stelle;
    (void)jahr.Kreis().GetStelle(stelle.Out(), Kostenstelle);
    raster->SetKostenstelle(stelle.Get());
    raster->SetShowNumbers(true);
    Check(raster->Init().Ok(), "the grid");
    return raster;
}

Side Istwerte() {
    MitBelegen& jahr = MitBelegen::Get();
    const auto raster = Isterfassung(jahr);
    for (const double wert : {5.0, 0.0, 6.0}) { // changed, deleted, and new
        const int vorher = CountCommits(jahr);
        Check(raster->SetRowColWert(0, 0, wert).Ok() && CountCommits(jahr) - vorher == 1,
              "a value in one commit");
    }
    return {[&jahr] { Check(ReadSummen(*Isterfassung(jahr), Monate)[0] != 0, "its values"); }};
}

Side BelegeVonHand() {
    MitBelegen& jahr = MitBelegen::Get();
    const auto hand = std::make_shared<Hand>(jahr.File());
    std::vector<sqlite3_stmt*> monate;
    for (const auto& stapel : jahr.stapel)
        monate.push_back(hand->Prepare(
            ("SELECT m_KostenArt, sum(m_Betrag) FROM KostBeleg WHERE m_TopfIDWJ = " +
             std::to_string(jahr.Wj().TopfId()) + " AND m_KostenStelle = " + std::to_string(Kostenstelle) +
             " AND m_WerteArt = 1 AND id IN (SELECT member FROM "
             "KostBuchungsStapel_m_setKostBelege WHERE owner = " +
             std::to_string(stapel->GetRecord().Id().id) + ") GROUP BY m_KostenArt")
                .c_str()));
    return {[hand, monate] {
        double summe = 0;
        for (sqlite3_stmt* const monat : monate) {
            while (sqlite3_step(monat) == SQLITE_ROW) summe += sqlite3_column_double(monat, 1);
            sqlite3_reset(monat);
        }
        Check(summe != 0, "the same values by hand");
    }};
}

const Comparison plan("the quick entry of a plan, against the list of its cells", 2, Planerfassung, Liste);
const Comparison ist("the quick entry of actual values, against their vouchers with SQL", 3, Istwerte,
                     BelegeVonHand);

} // namespace
