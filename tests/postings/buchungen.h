// Two cost centres, 10 and 20, cost type 400 with 30 % fixed costs and 410 with none, and a batch for March
// 2024.
#pragma once

#include "postings/belege.h"
#include "values/jahr.h"

// Sets up a small stock of master data on top of Jahr and turns short Posten values into posted
// vouchers. Eingabe or Umbuchung fills the input buffer, Neu creates a voucher from it in the
// current stapel, and BucheUndAktualisiere posts it; Buche does all of this in one call. Maerz
// then reads back what arrived in the sums. The helpers check with EXPECT, so a failure is
// reported but the test runs on.
class Buchungen : public Jahr {
protected:
    Buchungen()
        : Buchungen(Wirtschaftsjahre{GanzesJahr({2023, 1, 1}), GanzesJahr({2024, 1, 1})}) {}
    // The second year has March 2024.
    explicit Buchungen(const Wirtschaftsjahre& jahre)
        : Jahr(jahre) {
        Kostenarten({400, 410});
        // The cost type has to exist before its fixed share can be set, so this follows
        // Kostenarten.
        Aendere(Art(400), [](TKostArt& art) { art.SetFix(30); });
        Stelle(10);
        Stelle(20);
        stapel = Stapel("März");
    }

    Ref<TKostArt> Art(std::int32_t nummer) {
        Ref<TKostZeile> zeile;
        EXPECT_EQ(host.Kreis().GetZeile(zeile.Out(), nummer), 0);
        return zeile.As<TKostArt>();
    }
    TPeriode Periode(const PtDate& datum) { return Wj()->PeriodeOf(datum); }
    Ref<TKostBuchungsstapel> Stapel(const char* name, std::int32_t liste = TKostBuchungsstapelWJ::Buchbare,
                                    const PtDate& monat = {2024, 3, 1}) {
        Ref<TKostBuchungsstapel> neu;
        EXPECT_EQ(TKostBuchungsstapelWJ(*Wj(), liste)
                      .AddBuchungsstapel(neu.Out(), name, Periode(monat), Kostenrechnung),
                  0);
        return neu;
    }

    // Trailing members can be left out: {} posts 100 in total on 410 and cost centre 10, and {400,
    // 10, 50} changes only type and amount.
    struct Posten {
        std::uint32_t koa = 410, kst = 10;
        double betrag = 100;
        std::int32_t wertart = Belegwert::Gesamt;
    };
    static KostEingabePuffer Eingabe(const Posten& posten) {
        KostEingabePuffer eingabe;
        eingabe.BelegDatum.Aendere({2024, 3, 5});
        eingabe.BelegNr.Aendere("R1");
        eingabe.KostenArt.Aendere(posten.koa);
        eingabe.KostenStelle.Aendere(posten.kst);
        eingabe.Wertart.Aendere(static_cast<std::int32_t>(posten.wertart));
        eingabe.SetBetrag(posten.betrag);
        return eingabe;
    }
    // Moves the amount from the cost centre to another one.
    static KostEingabePuffer Umbuchung(const Posten& posten, std::uint32_t nach) {
        KostEingabePuffer eingabe = Eingabe(posten);
        // The extension is optional and empty at first, so it must be created before its fields
        // are set.
        eingabe.pErweiterung.emplace();
        eingabe.pErweiterung->GegenKostenStelle.Aendere(nach);
        eingabe.pErweiterung->GegenWertart.Aendere(Belegwert::Gesamt);
        return eingabe;
    }
    // Takes a copy, so the caller's buffer stays as it was. The voucher is not posted yet.
    Ref<TKostBelegI> Neu(KostEingabePuffer eingabe) {
        Ref<TKostBelegI> beleg;
        EXPECT_EQ(MakeRef<TKostBuchBelege>(*stapel)->GetNew(beleg.Out()), 0);
        EXPECT_EQ(beleg->UpdateEingabe(eingabe), 0);
        return beleg;
    }
    Ref<TKostBelegI> Buche(const Posten& posten) {
        Ref<TKostBelegI> beleg = Neu(Eingabe(posten));
        EXPECT_EQ(beleg->BucheUndAktualisiere(), 0);
        return beleg;
    }
    // The new input is handed over even if opening the voucher for change failed; both results are
    // combined, and posting happens only if both are Ok. Declaring this overload would hide the
    // one in Jahr, hence the using below.
    Status Aendere(TKostBelegI& beleg, const Posten& posten) {
        KostEingabePuffer eingabe = Eingabe(posten);
        Status changed = beleg.Aendere();
        changed |= beleg.UpdateEingabe(eingabe);
        return changed.Ok() ? beleg.BucheUndAktualisiere() : changed;
    }
    using Jahr::Aendere;

    // Fixed and variable costs and quantity in March.
    std::vector<double> Maerz(std::uint32_t zeile, std::uint32_t kst) {
        Ref<TKostWerteKSt> werte;
        std::vector<double> summen(3);
        // A cost centre without values counts as three zeros.
        if (!Werte().GetQZWerteKSt(kst, werte.Out(), false).Ok()) return summen;
        for (std::uint16_t art = 0; art < 3; ++art)
            (void)werte->GetRecord()->GetValue(summen[art], zeile, art, 2);
        return summen;
    }

    Ref<TKostBuchungsstapel> stapel;
};
