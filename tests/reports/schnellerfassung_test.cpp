/*
 * Enters values into the quick-entry grids for actual values and plans, then compares what the
 * cells show with what was stored. Tests build a grid with Istwerte or Planwerte, find a line with
 * Linie and write through SetRowColWert or DeleteAllWerteWJ. The result is read back from three
 * sides: the cells by Gezeigt, the vouchers by Belege and the stored values by Frage. Actual
 * values need LegeStapelAn first, because they end up as vouchers in the batches it creates; plans
 * do without. Tests run once by cost centre and once by cost type, so many expectations hang on
 * GetParam().
 */
#include "reports/schnellerfassung.h"

#include "betrieb.h"
#include "kompakt.h"
#include "planning/artikelplan.h"
#include "postings/belege.h"
#include "utilbox/rounding.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

constexpr std::uint32_t Werkstatt = 10, Laden = 20, Bereich = 90;
constexpr std::uint32_t Material = 400, Erloese = 800, Stunden = 300;
// Column of the total in a year of twelve months, behind columns 0 to 11. Statistics have an
// opening column in front, which moves the total to 13, and KurzesJahr has it at 4.
constexpr std::int32_t Summe = 12;

// One workshop and a shop, by cost centre or by cost type. The parameter is whether it is by cost type. The
// fiscal year 2024 runs from July to June; May and June have no batches yet.
class Schnellerfassung : public Berichtstest, public testing::WithParamInterface<bool> {
protected:
    // Both default years begin on 1 July, so column 0 is July and column 9 is April. KurzesJahr
    // passes its own pair.
    explicit Schnellerfassung(const Wirtschaftsjahre& jahre = {GanzesJahr({2023, 7, 1}),
                                                               GanzesJahr({2024, 7, 1})})
        : Berichtstest(jahre) {
        Benenne(Zeile(Material, TKostZeile::Kostenart), "Material");
        const auto erloese = Zeile(Erloese, TKostZeile::Kostenart);
        Aendere(erloese, [](TKostArt& art) {
            art.SetBezeichnung("Erlöse");
            art.SetVorzUmkehr(true); // posted with a minus
        });
        Benenne(Zeile(Stunden, TKostZeile::Statistik), "Stunden");
        Benenne(Stelle(Werkstatt), "Werkstatt");
        Benenne(Stelle(Laden), "Laden");
        // The area takes in both cost centres, so a question about 90 gives the sum of workshop
        // and shop.
        Benenne(Stelle(Bereich, {Werkstatt, Laden}), "Betrieb");
    }

    // Makes ten batches, July to April, in the order of the grid's columns. A failed ASSERT leaves
    // only this helper, and the test that called it goes on.
    void LegeStapelAn() {
        for (std::int32_t monat = 0; monat < 10; ++monat) {
            // Periods count from 1 within the fiscal year while columns count from 0, hence the
            // added one: monat 0 is period 1, July.
            const TPeriode periode(monat + 1, Wj()->GetBeginn(), Wj()->GetEnde());
            ASSERT_EQ(TKostBuchungsstapelWJ(*Wj()).AddBuchungsstapel(
                          stapel.emplace_back().Out(), PtString(monat), periode, Kostenrechnung),
                      0);
        }
    }

    // Material of the workshop in July, perhaps moved to another cost centre.
    void Buche(std::int32_t wertart, double betrag, std::uint32_t nach = 0) {
        // The flag goes with pErweiterung, which is touched below only if there is a second cost
        // centre. Without one the voucher belongs to the workshop alone.
        KostEingabePuffer eingabe(nach != 0);
        eingabe.BelegDatum.Aendere({2024, 7, 5});
        eingabe.KostenArt.Aendere(Material);
        eingabe.KostenStelle.Aendere(Werkstatt);
        eingabe.Wertart.Aendere(wertart);
        if (nach) {
            eingabe.pErweiterung->GegenKostenStelle.Aendere(nach);
            eingabe.pErweiterung->GegenWertart.Aendere(Belegwert::Gesamt);
        }
        eingabe.SetBetrag(betrag);
        Ref<TKostBelegI> beleg;
        // Vouchers made here lie in the first batch, which fits their date of 5 July, so they show
        // up in column 0.
        ASSERT_EQ(MakeRef<TKostBuchBelege>(*stapel[0])->GetNew(beleg.Out()), 0);
        ASSERT_EQ(beleg->UpdateEingabe(eingabe), 0);
        ASSERT_EQ(beleg->BucheUndAktualisiere(), 0);
    }

    // About a cost centre or about a row, whichever the direction asks for.
    template<class G> Ref<G> Ueber(Ref<G> raster, std::uint32_t kst, std::uint32_t zeile) {
        // Finishes a grid that was only constructed: it gets its subject first and is then loaded
        // by Init. Both numbers must exist, though only one becomes the subject; the other is
        // found among the lines.
        Ref<TKostStelle> stelle;
        Ref<TKostZeile> reihe;
        EXPECT_EQ(host.Kreis().GetStelle(stelle.Out(), static_cast<std::int32_t>(kst)), 0);
        EXPECT_EQ(host.Kreis().GetZeile(reihe.Out(), static_cast<std::int32_t>(zeile)), 0);
        GetParam() ? raster->SetZeile(reihe.Get()) : raster->SetKostenstelle(stelle.Get());
        EXPECT_EQ(raster->Init(), 0);
        return raster;
    }
    Ref<TKostReportSchnellerfassungIst> Istwerte(std::uint32_t kst, std::uint32_t zeile,
                                                 bool mengen = false) {
        const std::int32_t art = GetParam() ? SchnellerfassungKoAIst : SchnellerfassungKStIst;
        // The batches are handed over here, so LegeStapelAn has to run before this.
        auto raster =
            MakeRef<TKostReportSchnellerfassungIst>(host.Kreis(), nullptr, Wj()->GetEnde(), stapel, art);
        // Has to come before Ueber, whose Init loads the grid as amounts or as quantities. Who
        // changes such a switch later must call Init again.
        raster->SetBetragMenge(mengen);
        return Ueber(raster, kst, zeile);
    }
    Ref<TKostReportSchnellerfassungPlan> Planwerte(std::uint32_t kst, std::uint32_t zeile,
                                                   std::int32_t jahr = 2024) {
        // Row 300 is a statistical one and has grid types of its own, so the type follows from the
        // row as well as from the test's parameter.
        const bool statistik = zeile == Stunden;
        const std::int32_t art = GetParam()
                                     ? (statistik ? SchnellerfassungKoAStatistik : SchnellerfassungKoAPlan)
                                     : (statistik ? SchnellerfassungKStStatistik : SchnellerfassungKStPlan);
        return Ueber(
            MakeRef<TKostReportSchnellerfassungPlan>(host.Kreis(), nullptr, Wj(jahr)->GetBeginn(), 0, art),
            kst, zeile);
    }

    // The line of a cost centre and a row, as SetRowColWert counts it.
    static std::int32_t Linie(TKostReportSchnellerfassung& raster, std::uint32_t kst, std::uint32_t zeile) {
        const auto& zeilen = raster.Zeilen();
        const auto linie = std::ranges::find_if(
            zeilen, [&](const auto& each) { return each->kst == kst && each->zeile == zeile; });
        EXPECT_NE(linie, zeilen.end());
        return static_cast<std::int32_t>(linie - zeilen.begin()) - 1;
    }
    // What its cells show, without those behind the last that is not empty.
    static Monate Gezeigt(TKostReportSchnellerfassung& raster, std::uint32_t kst, std::uint32_t zeile) {
        Monate monate;
        // Takes back the minus one of Linie, since Zeilen() is indexed with the heading.
        const auto linie = static_cast<std::size_t>(Linie(raster, kst, zeile) + 1);
        // The total is a cell like the months. One value of 100 in August therefore gives thirteen
        // numbers, with 100 at index 1 and again at index 12, while a line without values gives an
        // empty list.
        for (const auto& zelle : raster.Zeilen()[linie]->Zellen()) {
            monate.push_back(zelle.wert);
            EXPECT_EQ(zelle.HasWert(), !IsGleich(zelle.wert, 0));
        }
        while (!monate.empty() && monate.back() == 0) monate.pop_back();
        return monate;
    }

    // The vouchers of a month: "800 -250 Ist-Schnellerfassung Erlöse".
    std::vector<PtString> Belege(std::size_t monat) {
        // The text tells cost type, amount and posting text. The amount has the sign of the
        // posting, so revenue entered as 250 reads -250.
        std::vector<PtString> texte;
        for (const Ref<KostBeleg>& beleg : stapel[monat]->GetRecord().m_setKostBelege)
            texte.push_back(PtString(beleg->m_KostenArt) + " " + beleg->m_Betrag + " " +
                            beleg->m_BuchungsText);
        return texte;
    }

    // The index is the grid's month column: stapel[0] is July and stapel[9] is April. There is
    // none for columns 10 and 11.
    std::vector<Ref<TKostBuchungsstapel>> stapel;
};

class KurzesJahr : public Schnellerfassung {
protected:
    // The year 2024 has four months here, January to April, after a full calendar year 2023.
    KurzesJahr()
        : Schnellerfassung({GanzesJahr({2023, 1, 1}), {{2024, 1, 1}, {2024, 4, 30}}}) {}
};

} // namespace

TEST_P(Schnellerfassung, AnActualValueIsTheVoucherBehindIt) {
    LegeStapelAn();
    const auto raster = Istwerte(Werkstatt, Erloese);
    const std::int32_t linie = Linie(*raster, Werkstatt, Erloese);
    // The steps build on each other: every one begins with what the step before left in September.
    // There is at most one voucher throughout, so a new value replaces the old voucher instead of
    // adding a second, and zero removes it. Entering what is already there is answered with
    // Failed.
    const struct {
        double wert;
        Status antwort;
        std::vector<PtString> belege;
    } schritte[] = {
        {0, Status::Failed, {}}, // as it is
        {250, 0, {"800 -250"}},
        {250, Status::Failed, {"800 -250"}},
        {300.555, 0, {"800 -300.56"}},
        {-10, 0, {"800 10"}},
        {0, 0, {}},
    };
    for (const auto& schritt : schritte) {
        SCOPED_TRACE(schritt.wert);
        EXPECT_EQ(raster->SetRowColWert(linie, 2, schritt.wert), schritt.antwort);
        std::vector<PtString> erwartet;
        // The posting text ends with the name of the line, not of the grid's subject: the cost
        // centre in a grid by cost type, the cost type in one by cost centre.
        for (const PtString& beleg : schritt.belege)
            erwartet.push_back(beleg + " Ist-Schnellerfassung " + (GetParam() ? "Werkstatt" : "Erlöse"));
        EXPECT_EQ(Belege(2), erwartet);
        // Values are kept in cents: 300.555 becomes 300.56 in the cell and -300.56 in the voucher
        // and the stored values. Cell and total agree, as no other month has anything.
        const double wert = Gerundet(schritt.wert);
        EXPECT_EQ(Gezeigt(*raster, Werkstatt, Erloese),
                  wert == 0 ? Monate() : (Monate{0, 0, wert, 0, 0, 0, 0, 0, 0, 0, 0, 0, wert}));
        EXPECT_EQ(Frage(Erloese, Werkstatt).monate, wert == 0 ? Monate() : (Monate{0, 0, -wert}));
    }

    // The same cell in a grid of quantities. The 7 reaches the batch's control sum without a
    // change of sign, and a fresh grid of amounts stays empty, so the two are kept apart.
    const auto mengen = Istwerte(Werkstatt, Erloese, true);
    EXPECT_EQ(mengen->SetRowColWert(linie, 2, 7), 0);
    EXPECT_EQ(stapel[2]->GetRecord().m_Kontrollsumme, 7);
    EXPECT_THAT(Gezeigt(*Istwerte(Werkstatt, Erloese), Werkstatt, Erloese), IsEmpty());
    // Holds for the refused steps too: an unchanged value is turned down without a message.
    EXPECT_THAT(host.log.Texts(), IsEmpty());
}

// Values and vouchers agree after whatever kept an entry from being written, and the grid shows them.
TEST_P(Schnellerfassung, AValueThatCantBeWrittenLeavesAllAsItWas) {
    LegeStapelAn();
    const auto raster = Istwerte(Werkstatt, Material);
    const std::int32_t linie = Linie(*raster, Werkstatt, Material);
    // One value in August, none in July. The attempts below thus meet both an empty month and one
    // with a voucher.
    ASSERT_EQ(raster->SetRowColWert(linie, 1, 100), 0);
    Ref<TKostWerteKSt> werte;
    // Fetched for its id, by which the other login locks these values further down.
    ASSERT_EQ(Werte().GetQZWerteKSt(Werkstatt, werte.Out(), false), 0);
    Ref<TKostStelle> werkstatt;
    ASSERT_EQ(host.Kreis().GetStelle(werkstatt.Out(), Werkstatt), 0);

    // Tries a new voucher (July, 200), a change (August, 200) and a removal (August, 0). Zero in
    // July is refused anyway, as nothing changes. Afterwards cells, stored values, the single
    // voucher and the status of the July batch must be as before.
    const auto bleibt = [&](const char* was) {
        SCOPED_TRACE(was);
        for (const std::int32_t monat : {0, 1})
            for (const double wert : {200.0, 0.0})
                EXPECT_NE(raster->SetRowColWert(linie, monat, wert), 0) << monat << ": " << wert;
        EXPECT_EQ(Gezeigt(*raster, Werkstatt, Material), (Monate{0, 100, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 100}));
        EXPECT_EQ(Frage(Material, Werkstatt).monate, (Monate{0, 100}));
        EXPECT_EQ(Belege(0).size() + Belege(1).size(), 1u);
        EXPECT_EQ(stapel[0]->GetRecord().m_Buchungsstatus, 1);
    };
    {
        // The other login lives in this block only, so that its lock does not reach into the
        // following cases.
        const auto anderer = host.OtherLogin();
        ASSERT_EQ(anderer->Lock(werte->GetRecord()->Id().id, LockMode::Write), 0);
        bleibt("somebody else has the values");
    }
    // Settled from the first day of the year, which covers both months that bleibt tries.
    Aendere(werkstatt, [](TKostStelle& stelle) { stelle.SetAbgerechnet(true, {2024, 7, 1}); });
    bleibt("a settled cost centre");
    // Each hindrance is taken away before the next is set up; otherwise a refusal could come from
    // the earlier one.
    Aendere(werkstatt, [](TKostStelle& stelle) { stelle.SetAbgerechnet(false, PtDate(0)); });
    // September becomes the first open month, so July and August are both closed.
    ASSERT_EQ(host.Project().SetBuMonate({2024, 9, 1}, {2024, 8, 31}), 0);
    bleibt("closed months");
    ASSERT_EQ(host.Project().SetBuMonate({2024, 7, 1}, PtDate(0)), 0);

    // The refusals above have left messages of their own. Only those that come after this point
    // are compared.
    const std::size_t bisher = host.log.Texts().size();
    // May has no batch, column 12 is the total and column 13 does not exist. The three refusals
    // leave two messages, since a column that is not there is refused silently.
    EXPECT_EQ(raster->SetRowColWert(linie, 10, 5), Status::Failed);
    EXPECT_EQ(raster->SetRowColWert(linie, Summe, 5), Status::Failed);
    EXPECT_EQ(raster->SetRowColWert(linie, 13, 5), Status::Failed);
    std::vector<PtString> meldungen = host.log.Texts();
    meldungen.erase(meldungen.begin(), meldungen.begin() + static_cast<std::ptrdiff_t>(bisher));
    EXPECT_THAT(meldungen,
                ElementsAre("Der Monat hat keinen Buchungsstapel.", "Die Summe folgt aus den Monaten."));
    // With all hindrances gone the same cell can be written again, and zero takes its voucher
    // away.
    EXPECT_EQ(raster->SetRowColWert(linie, 1, 0), 0);
    EXPECT_THAT(Belege(1), IsEmpty());
}

TEST_P(Schnellerfassung, AmountsAreForTheAccountingThatKeepsThem) {
    WirdKompakt(host);
    LegeStapelAn();
    // The amount has to come first: both passes write to August, and a voucher from the quantity
    // would spoil the check that the refused amount left none.
    for (const bool mengen : {false, true}) {
        const auto raster = Istwerte(1, Material, mengen);
        const Status geschrieben = raster->SetRowColWert(Linie(*raster, 1, Material), 1, 100);
        EXPECT_EQ(geschrieben, mengen ? Status::Done : Status::Failed);
        EXPECT_EQ(Belege(1).size(), mengen ? 1u : 0u);
    }
}

TEST_P(Schnellerfassung, SeveralVouchersBehindAValueStayAsTheyAre) {
    LegeStapelAn();
    // The workshop gives 30 away, so its cell shows -30 while the shop has 30.
    Buche(Belegwert::Gesamt, 30, Laden); // moved to the shop
    const auto raster = Istwerte(Werkstatt, Material);
    const std::int32_t linie = Linie(*raster, Werkstatt, Material);
    EXPECT_EQ(Gezeigt(*raster, Werkstatt, Material)[0], -30);
    // A single voucher may still be changed, even a transfer, and its other side follows: -50 in
    // the workshop means 50 in the shop.
    EXPECT_EQ(raster->SetRowColWert(linie, 0, -50), 0);
    EXPECT_EQ(Gezeigt(*raster, Werkstatt, Material)[0], -50);
    EXPECT_EQ(Frage(Material, Werkstatt).monate, Monate{-50});
    EXPECT_EQ(Frage(Material, Laden).monate, Monate{50});

    // A second voucher now stands behind the cell: -50 + 20.1 = -29.9. The fixed 5 does not count
    // in that sum but is the third voucher of the batch.
    Buche(Belegwert::Gesamt, 20.1);
    Buche(Belegwert::Fix, 5); // entered as a fixed amount, it is no value of the grid
    EXPECT_EQ(raster->SetRowColWert(linie, 0, 0), Status::Failed);
    EXPECT_THAT(host.log.Texts(),
                ElementsAre("Der Wert ist die Summe mehrerer Belege. Bitte ändern Sie diese einzeln."));
    EXPECT_EQ(Gezeigt(*raster, Werkstatt, Material)[0], -29.9);
    EXPECT_EQ(stapel[0]->GetCountBelege(), 3);
}

TEST_P(Schnellerfassung, AYearIsClearedAsAWhole) {
    LegeStapelAn();
    const std::uint32_t nummer = GetParam() ? Material : Werkstatt;
    // Three lines with 100 each in July, November and April. Clearing by cost type must reach the
    // workshop and the shop but not the revenues; clearing by cost centre must reach both rows of
    // the workshop but not the shop.
    for (const auto& [kst, zeile] :
         {std::pair(Werkstatt, Material), {Werkstatt, Erloese}, {Laden, Material}}) {
        const auto raster = Istwerte(kst, zeile);
        for (const std::int32_t monat : {0, 4, 9})
            ASSERT_EQ(raster->SetRowColWert(Linie(*raster, kst, zeile), monat, 100), 0);
    }
    const auto raster = Istwerte(Werkstatt, Material);
    EXPECT_TRUE(raster->BuchungenAvailable());
    {
        const auto anderer = host.OtherLogin();
        // Only November's batch is locked, yet July and April keep their values too: either the
        // whole year can be cleared or nothing is touched.
        ASSERT_EQ(anderer->Lock(stapel[4]->GetRecord().Id().id, LockMode::Write), 0);
        EXPECT_EQ(raster->DeleteAllWerteWJ(nummer), Status::Locked);
    }
    EXPECT_EQ(Gezeigt(*raster, Werkstatt, Material), (Monate{100, 0, 0, 0, 100, 0, 0, 0, 0, 100, 0, 0, 300}));
    // The area still has 100 from the workshop and 100 from the shop in each of the three months.
    EXPECT_EQ(Frage(Material, Bereich).monate, (Monate{200, 0, 0, 0, 200, 0, 0, 0, 0, 200}));

    // The first month is closed, and the shop was settled in April.
    ASSERT_EQ(host.Project().SetBuMonate({2024, 8, 1}, {2024, 7, 31}), 0);
    Ref<TKostStelle> laden;
    ASSERT_EQ(host.Kreis().GetStelle(laden.Out(), Laden), 0);
    // Settled from 1 April 2025, which is column 9; July and November lie before it.
    Aendere(laden, [](TKostStelle& stelle) { stelle.SetAbgerechnet(true, {2025, 4, 1}); });
    // Closed months and settled cost centres are passed over and the answer is still 0, unlike a
    // locked batch, which stops everything.
    EXPECT_EQ(raster->DeleteAllWerteWJ(nummer), 0);
    EXPECT_EQ(Gezeigt(*raster, Werkstatt, Material), (Monate{100, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 100}));
    // Clearing by cost type takes only index 4 from the shop: July is closed and April settled. By
    // cost centre the shop is not concerned and keeps all three.
    const Monate alle{100, 0, 0, 0, 100, 0, 0, 0, 0, 100}, ohneDezember{100, 0, 0, 0, 0, 0, 0, 0, 0, 100};
    EXPECT_EQ(Frage(Material, Laden).monate, GetParam() ? ohneDezember : alle);
    // The revenues are untouched by cost type, so their list reaches to April with ten months. By
    // cost centre only the closed July is left.
    EXPECT_EQ(Frage(Erloese, Werkstatt).monate.size(), GetParam() ? 10u : 1u);
}

TEST_P(Schnellerfassung, IsForCostCentresThatTheUserMaySee) {
    LegeStapelAn();
    for (const std::uint32_t kst : {Werkstatt, Laden}) {
        const auto raster = Istwerte(kst, Material);
        ASSERT_EQ(raster->SetRowColWert(Linie(*raster, kst, Material), 0, 100), 0);
        const auto plan = Planwerte(kst, Material);
        ASSERT_EQ(plan->SetRowColWert(Linie(*plan, kst, Material), 0, 100), 0);
    }
    // Values for the shop are entered before this login, since Berta may see the workshop only.
    // The grids below are made anew under her name.
    LogInBerta({Werkstatt});
    const auto ist = Istwerte(Werkstatt, Material);
    const auto plan = Planwerte(Werkstatt, Material);
    for (TKostReportSchnellerfassung* const raster :
         std::initializer_list<TKostReportSchnellerfassung*>{ist.Get(), plan.Get()}) {
        for (const auto& zeile : raster->Zeilen()) EXPECT_NE(zeile->kst, Laden);
        // By cost type the clearing succeeds but takes only what she may see. By cost centre she
        // names the shop, which is refused with -1, so the workshop keeps its 100 as well.
        EXPECT_EQ(raster->DeleteAllWerteWJ(GetParam() ? Material : Laden), GetParam() ? 0 : -1);
    }
    const Monate geloescht = GetParam() ? Monate() : Monate{100};
    for (const std::int32_t wertart : {Wertart::Ist, Wertart::Plan}) {
        EXPECT_EQ(Frage(Material, Werkstatt, wertart).monate, geloescht);
        EXPECT_EQ(Frage(Material, Laden, wertart).monate, Monate{100});
    }
}

TEST_P(Schnellerfassung, ATransferIsForWhoMaySeeBothSides) {
    LegeStapelAn();
    // Posted before the login, as the voucher touches the shop, which Berta may not see.
    Buche(Belegwert::Gesamt, 30, Laden);
    LogInBerta({Werkstatt});
    const auto raster = Istwerte(Werkstatt, Material);
    for (const double wert : {50, 0})
        EXPECT_EQ(raster->SetRowColWert(Linie(*raster, Werkstatt, Material), 0, wert), Status::Failed);
    // Clearing answers 0 although the voucher stays: a transfer with a hidden side is passed over,
    // while a single entry on it is refused.
    EXPECT_EQ(raster->DeleteAllWerteWJ(GetParam() ? Material : Werkstatt), 0);
    EXPECT_EQ(Gezeigt(*raster, Werkstatt, Material)[0], -30);
    EXPECT_EQ(Frage(Material, Laden).monate, Monate{30});
    EXPECT_EQ(host.log.Texts().size(), 2u);
}

TEST_P(Schnellerfassung, APlanIsWhatItsCellsTake) {
    const auto raster = Planwerte(Werkstatt, Erloese);
    const std::int32_t linie = Linie(*raster, Werkstatt, Erloese);
    ASSERT_EQ(raster->SetRowColWert(linie, Summe, 1200.6), 0);
    // A total is spread over the months in whole amounts and the last month takes the rest: 11 *
    // 100 + 100.6 = 1200.6.
    Monate erwartet(12, 100);
    erwartet.back() = 100.6;
    erwartet.push_back(1200.6);
    EXPECT_EQ(Gezeigt(*raster, Werkstatt, Erloese), erwartet);
    EXPECT_EQ(Frage(Erloese, Werkstatt, Wertart::Plan).monate[11], -100.6); // a revenue
    // A single month keeps its cents and the total follows: 11 * 100 + 0.05 = 1100.05. Entering
    // that same total again changes nothing and is refused.
    ASSERT_EQ(raster->SetRowColWert(linie, 11, 0.05), 0);
    erwartet[11] = 0.05;
    erwartet[12] = 1100.05;
    EXPECT_EQ(Gezeigt(*raster, Werkstatt, Erloese), erwartet);
    EXPECT_EQ(raster->SetRowColWert(linie, Summe, 1100.05), Status::Failed);

    ASSERT_EQ(host.Project().SetBuMonate({2024, 8, 1}, {2024, 7, 31}), 0);
    EXPECT_EQ(raster->SetRowColWert(linie, 0, 5), Status::Failed);
    // July is closed with 100 in it, so a total of 50 is answered with ZuKlein, and no cell moves.
    EXPECT_EQ(raster->SetRowColWert(linie, Summe, 50), TKostInfoPlan::ZuKlein);
    EXPECT_EQ(Gezeigt(*raster, Werkstatt, Erloese), erwartet);
    EXPECT_EQ(raster->DeleteAllWerteWJ(GetParam() ? Erloese : Werkstatt), 0);
    // Clearing the plan leaves the closed July, which is stored with the sign of a revenue.
    EXPECT_EQ(Frage(Erloese, Werkstatt, Wertart::Plan).monate, Monate{-100});

    raster->SetBetragMenge(true);
    // The switch to quantities takes effect for the cells with a new Init. Quantities keep four
    // decimals where amounts are rounded to cents.
    ASSERT_EQ(raster->Init(), 0);
    EXPECT_EQ(raster->SetRowColWert(linie, 3, 12.3456), 0);
    EXPECT_EQ(Gezeigt(*raster, Werkstatt, Erloese)[3], 12.3456);
}

// In the first year it is entered, later ones have that of the year before.
TEST_P(Schnellerfassung, StatisticsBeginWithWhatTheYearBringsAlong) {
    const auto erstes = Planwerte(Werkstatt, Stunden, 2023);
    const std::int32_t linie = Linie(*erstes, Werkstatt, Stunden);
    PtString kopf;
    // The first column behind the text columns is the opening value. In statistics the months are
    // therefore columns 1 to 12 and the total is column 13.
    EXPECT_EQ(erstes->GetHeadLine(4 - erstes->GetHeadLineCount(), erstes->GetAnzahlTextSpalten(), kopf), 0);
    EXPECT_EQ(kopf, "Vortrag");
    EXPECT_EQ(erstes->SetRowColWert(linie, 0, 40), Status::Failed); // it is not carried forward
    EXPECT_THAT(Gezeigt(*erstes, Werkstatt, Stunden), IsEmpty());
    Ref<TKostStelle> werkstatt;
    ASSERT_EQ(host.Kreis().GetStelle(werkstatt.Out(), Werkstatt), 0);
    // An opening value can be entered only once the cost centre carries its values forward; the
    // same call failed just before.
    Aendere(werkstatt, [](TKostStelle& stelle) { stelle.SetVortrag(true); });
    ASSERT_EQ(erstes->SetRowColWert(linie, 0, 40), 0);
    // Column 12 is the last month here, not the total, which becomes 40 + 2 = 42. For actual
    // quantities the total itself takes no entry.
    ASSERT_EQ(erstes->SetRowColWert(linie, 12, 2), 0);
    EXPECT_EQ(erstes->SetRowColWert(linie, 13, 100), Status::Failed);
    EXPECT_EQ(Gezeigt(*erstes, Werkstatt, Stunden), (Monate{40, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 2, 42}));
    if (!GetParam()) {
        // The area shows the opening value of its workshop.
        EXPECT_EQ(Gezeigt(*Planwerte(Bereich, Stunden, 2023), Bereich, Stunden)[0], 40);
    }

    // Switches the same grid from actual to planned quantities. They are stored apart, so after
    // Init the line is empty again.
    erstes->SetIstPlan(true);
    ASSERT_EQ(erstes->Init(), 0);
    EXPECT_THAT(Gezeigt(*erstes, Werkstatt, Stunden), IsEmpty());
    ASSERT_EQ(erstes->SetRowColWert(linie, 0, 40), 0);
    // Planned quantities do take a total. The opening value counts towards it, so the months share
    // the rest: (100 - 40) / 12 = 5.
    ASSERT_EQ(erstes->SetRowColWert(linie, 13, 100), 0);
    EXPECT_EQ(Gezeigt(*erstes, Werkstatt, Stunden), (Monate{40, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5, 100}));

    EXPECT_EQ(erstes->DeleteAllWerteWJ(GetParam() ? Stunden : Werkstatt), 0);
    // Clearing a year takes its months but leaves the opening value, which is then the whole
    // total.
    EXPECT_EQ(Gezeigt(*erstes, Werkstatt, Stunden), (Monate{40, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 40}));

    const auto zweites = Planwerte(Werkstatt, Stunden);
    EXPECT_EQ(zweites->SetRowColWert(linie, 0, 40), Status::Failed);
}

// Who plans employees for a year has so many in each month, whatever there was before.
TEST_P(Schnellerfassung, AYearOfEmployeesIsThatOfItsMonths) {
    Ref<TKostStelle> werkstatt;
    ASSERT_EQ(host.Kreis().GetStelle(werkstatt.Out(), Werkstatt), 0);
    Aendere(werkstatt, [](TKostStelle& stelle) { stelle.SetVortrag(true); });
    Ref<TKostZeile> mitarbeiter;
    ASSERT_EQ(host.Kreis().GetZeile(mitarbeiter.Out(), Stunden), 0);
    // With this set, a total is no sum to be spread: the figure entered for the year goes into
    // each month as it is.
    Aendere(mitarbeiter.As<TKostArt>(), [](TKostArt& art) { art.SetKumulierungsverbotJahr(true); });
    Setze(Werkstatt, Stunden, Monate(12, 1), Wertindex::Plan, 2023, 2);
    ASSERT_EQ(host.Kreis().UpdateVortrag2(0, false, false), 0);
    const auto raster = Planwerte(Werkstatt, Stunden);
    raster->SetIstPlan(true);
    ASSERT_EQ(raster->Init(), 0);
    const std::int32_t linie = Linie(*raster, Werkstatt, Stunden);
    // After the first pass the months hold 1 each, and twelve come along from 2023, which makes
    // 24. The second total equals that sum and must still be written, so that each month has 24.
    for (const double menge : {1, 24}) { // all that there is adds up to 24
        EXPECT_EQ(raster->SetRowColWert(linie, 13, menge), 0);
        double monat = 0;
        EXPECT_EQ(raster->GetRowColWert(linie, 6, monat), 0);
        EXPECT_EQ(monat, menge);
    }
}

TEST_P(Schnellerfassung, ASettledCostCentreKeepsItsActualQuantities) {
    const std::uint32_t nummer = GetParam() ? Stunden : Werkstatt;
    const auto raster = Planwerte(Werkstatt, Stunden);
    const std::int32_t linie = Linie(*raster, Werkstatt, Stunden);
    for (const bool plan : {false, true}) {
        raster->SetIstPlan(plan);
        ASSERT_EQ(raster->Init(), 0);
        // Columns 2 and 9 are August and March, because column 0 is the opening value. The
        // settlement in January falls between them.
        for (const std::int32_t monat : {2, 9}) ASSERT_EQ(raster->SetRowColWert(linie, monat, 5), 0);
    }
    Ref<TKostStelle> werkstatt;
    ASSERT_EQ(host.Kreis().GetStelle(werkstatt.Out(), Werkstatt), 0);
    Aendere(werkstatt, [](TKostStelle& stelle) { stelle.SetAbgerechnet(true, {2025, 1, 1}); });
    for (const bool plan : {false, true}) {
        raster->SetIstPlan(plan);
        ASSERT_EQ(raster->Init(), 0);
        EXPECT_EQ(raster->DeleteAllWerteWJ(nummer), 0);
        double wert = 0;
        EXPECT_EQ(raster->GetRowColWert(linie, 2, wert), 0);
        EXPECT_EQ(wert, 0);
        EXPECT_EQ(raster->GetRowColWert(linie, 9, wert), 0);
        // March lies behind the settlement, so its actual quantity stays at 5 while the planned
        // one is cleared. August is cleared in both.
        EXPECT_EQ(wert, plan ? 0 : 5);
    }
    double wert = 0;
    EXPECT_EQ(raster->GetRowColWert(99, 0, wert), Status::Failed);
}

// Heads as "10:", with what the host is told of a row.
TEST_P(Schnellerfassung, HasALineForWhatTakesItsValues) {
    Aendere(Zeile(410, TKostZeile::Kostenart), [&](TKostArt& art) {
        art.SetBezeichnung("Skonti");
        // Makes 410 a percentage of Material. It gets a line in the grid by cost centre, but one
        // that takes no entry.
        EXPECT_EQ(art.SetBaseLineDep(TKostArt::Prozentual, Material, &host.Kreis()), 0);
    });
    Zeile(950, TKostZeile::Text);
    Kennzahl(900, "Addition(Z400,Z800)");
    // Gives the revenues of the workshop details of their own, which the grid shows by the star
    // behind "Erlöse".
    TKostDetailUmsatz detail(*Wj(), {Erloese, Werkstatt, 0});
    ASSERT_EQ(detail.CreateDummy(1, "Stuhl", {5}), 0);
    ASSERT_EQ(detail.DeInit(), 0);
    const auto aufbau = [](TKostFlexReportDescr& raster) {
        std::vector<PtString> zeilen;
        for (const auto& zeile : raster.Zeilen())
            zeilen.push_back(zeile->IsGruppenkopf()
                                 ? PtString(zeile->nummer) + ":"
                                 : zeile->GetBezeichnung() +
                                       (zeile->merkmal > 0 ? " " + PtString(zeile->merkmal) : PtString()));
        return zeilen;
    };
    const auto plan = Planwerte(Werkstatt, Material);
    // Text row 950, key figure 900 and statistical row 300 have no line here, nor has the area in
    // the grid by cost type: its values come from its cost centres.
    EXPECT_EQ(aufbau(*plan), GetParam()
                                 ? (std::vector<PtString>{"400:", "Werkstatt", "Laden"})
                                 : (std::vector<PtString>{"10:", "Material", "Skonti 4", "Erlöse* 10"}));
    EXPECT_EQ(plan->GetBezeichnung(), GetParam() ? "Plan-Schnellerfassung für KoA 400 Material"
                                                 : "Plan-Schnellerfassung für KSt 10 Werkstatt");
    EXPECT_EQ(Breiten(*plan)[0], GetParam() ? 9 : 25);
    EXPECT_EQ(Breiten(*plan).back(), 15);
    EXPECT_EQ(plan->ShowInfoCol(), !GetParam());
    if (!GetParam()) {
        EXPECT_EQ(plan->SetRowColWert(1, 0, 5), Status::Failed); // a percentage
    }

    // Users choose the lines, and the unit remembers them with what the grid is about.
    Ref<TKostLayoutSchema> schema, gelesen;
    // The layout picks lines, not the subject: cost centres in a grid by cost type, rows in one by
    // cost centre.
    const std::int32_t typ = GetParam() ? TKostLayoutSchema::Stellen : TKostLayoutSchema::Zeilen;
    ASSERT_EQ(TKostLayoutSchemen(host.Kreis(), typ).CreateLayoutSchema(7, schema.Out()), 0);
    ASSERT_EQ(schema->LockObject(), 0);
    // Each layout names one number that takes values and one that does not, the area or key figure
    // 900. Only the first may turn up as a line.
    for (const std::uint32_t nummer : {GetParam() ? Laden : Erloese, GetParam() ? Bereich : 900})
        ASSERT_EQ(schema->Add(nummer), 0);
    ASSERT_EQ(schema->SaveDBObj(), 0);
    EXPECT_EQ(plan->GetLayout(gelesen.Out()), Status::Failed);
    plan->SetLayout(schema.Get());
    ASSERT_EQ(plan->WriteXMLData(), 0);
    TKostReportSchnellerfassungPlan naechstes(host.Kreis(), nullptr, {2024, 9, 1}, 0, plan->m_nTyp);
    // This grid was told neither subject nor layout; both come from what plan wrote. Reading has
    // to come before Init, which builds the lines from them.
    ASSERT_EQ(naechstes.ReadXMLData(), 0);
    ASSERT_EQ(naechstes.Init(), 0);
    EXPECT_EQ(aufbau(naechstes), GetParam() ? (std::vector<PtString>{"400:", "Laden"})
                                            : (std::vector<PtString>{"10:", "Erlöse* 10"}));

    // Without cost centre or row it is an empty form.
    Setze(Werkstatt, Material, {5}, Wertindex::Plan);
    TKostReportSchnellerfassungPlan formular(host.Kreis(), nullptr, {2024, 9, 1}, 0, plan->m_nTyp);
    ASSERT_EQ(formular.Init(), 0);
    EXPECT_EQ(formular.Zeilen().size(), GetParam() ? 11u : 9u);
    for (const auto& zeile : formular.Zeilen()) EXPECT_FALSE(zeile->HatWerte());
    EXPECT_EQ(formular.SetRowColWert(0, 0, 7), Status::Failed);
}

TEST_P(KurzesJahr, HasItsTotalBehindTheLastMonth) {
    const auto plan = Planwerte(Werkstatt, Material);
    const std::int32_t linie = Linie(*plan, Werkstatt, Material);
    // Columns 0 to 3 are the months and 4 is the total, so 400 gives 100 for each. Column 5 does
    // not exist, except in statistics, where the opening value makes six.
    ASSERT_EQ(plan->SetRowColWert(linie, 4, 400), 0);
    EXPECT_EQ(Gezeigt(*plan, Werkstatt, Material), (Monate{100, 100, 100, 100, 400}));
    EXPECT_EQ(plan->SetRowColWert(linie, 5, 1), Status::Failed);
    EXPECT_EQ(plan->AnzahlWertspalten(), 5);
    EXPECT_EQ(Planwerte(Werkstatt, Stunden)->AnzahlWertspalten(), 6);
    EXPECT_EQ(Istwerte(Werkstatt, Material)->AnzahlWertspalten(), 5);
}

// False is by cost centre and true by cost type; they run as /0 and /1 behind the test's name.
INSTANTIATE_TEST_SUITE_P(, Schnellerfassung, testing::Bool());
INSTANTIATE_TEST_SUITE_P(, KurzesJahr, testing::Bool());
