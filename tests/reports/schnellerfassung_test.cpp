#include "reports/schnellerfassung.h"

#include "betrieb.h"
#include "postings/belege.h"
#include "utilbox/rounding.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

constexpr std::uint32_t Werkstatt = 10, Laden = 20, Bereich = 90;
constexpr std::uint32_t Material = 400, Erloese = 800, Stunden = 300;
constexpr std::int32_t Summe = 12;

// One workshop and a shop, by cost centre or by cost type. The parameter is whether it is by cost type. The
// fiscal year 2024 runs from July to June; May and June have no batches yet.
class Schnellerfassung : public Berichtstest, public testing::WithParamInterface<bool> {
protected:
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
        Benenne(Stelle(Bereich, {Werkstatt, Laden}), "Betrieb");
    }

    void LegeStapelAn() {
        for (std::int32_t monat = 0; monat < 10; ++monat) {
            const TPeriode periode(monat + 1, Wj()->GetBeginn(), Wj()->GetEnde());
            ASSERT_EQ(TKostBuchungsstapelWJ(*Wj()).AddBuchungsstapel(
                          stapel.emplace_back().Out(), PtString(monat), periode, Kostenrechnung),
                      0);
        }
    }

    // About a cost centre or about a row, whichever the direction asks for.
    template<class G> Ref<G> Ueber(Ref<G> raster, std::uint32_t kst, std::uint32_t zeile) {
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
        auto raster =
            MakeRef<TKostReportSchnellerfassungIst>(host.Kreis(), nullptr, Wj()->GetEnde(), stapel, art);
        raster->SetBetragMenge(mengen);
        return Ueber(raster, kst, zeile);
    }
    Ref<TKostReportSchnellerfassungPlan> Planwerte(std::uint32_t kst, std::uint32_t zeile,
                                                   std::int32_t jahr = 2024) {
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
        const auto linie = static_cast<std::size_t>(Linie(raster, kst, zeile) + 1);
        for (const auto& zelle : raster.Zeilen()[linie]->Zellen()) {
            monate.push_back(zelle.wert);
            EXPECT_EQ(zelle.HasWert(), !IsGleich(zelle.wert, 0));
        }
        while (!monate.empty() && monate.back() == 0) monate.pop_back();
        return monate;
    }

    // The vouchers of a month: "800 -250 Ist-Schnellerfassung Erlöse".
    std::vector<PtString> Belege(std::size_t monat) {
        std::vector<PtString> texte;
        for (const Ref<KostBeleg>& beleg : stapel[monat]->GetRecord().m_setKostBelege)
            texte.push_back(PtString(beleg->m_KostenArt) + " " + beleg->m_Betrag + " " +
                            beleg->m_BuchungsText);
        return texte;
    }

    std::vector<Ref<TKostBuchungsstapel>> stapel;
};

class KurzesJahr : public Schnellerfassung {
protected:
    KurzesJahr()
        : Schnellerfassung({GanzesJahr({2023, 1, 1}), {{2024, 1, 1}, {2024, 4, 30}}}) {}
};

} // namespace

TEST_P(Schnellerfassung, AnActualValueIsTheVoucherBehindIt) {
    LegeStapelAn();
    const auto raster = Istwerte(Werkstatt, Erloese);
    const std::int32_t linie = Linie(*raster, Werkstatt, Erloese);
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
        for (const PtString& beleg : schritt.belege)
            erwartet.push_back(beleg + " Ist-Schnellerfassung " + (GetParam() ? "Werkstatt" : "Erlöse"));
        EXPECT_EQ(Belege(2), erwartet);
        const double wert = Gerundet(schritt.wert);
        EXPECT_EQ(Gezeigt(*raster, Werkstatt, Erloese),
                  wert == 0 ? Monate() : (Monate{0, 0, wert, 0, 0, 0, 0, 0, 0, 0, 0, 0, wert}));
        EXPECT_EQ(Frage(Erloese, Werkstatt).monate, wert == 0 ? Monate() : (Monate{0, 0, -wert}));
    }

    const auto mengen = Istwerte(Werkstatt, Erloese, true);
    EXPECT_EQ(mengen->SetRowColWert(linie, 2, 7), 0);
    EXPECT_EQ(stapel[2]->GetRecord().m_Kontrollsumme, 7);
    EXPECT_THAT(Gezeigt(*Istwerte(Werkstatt, Erloese), Werkstatt, Erloese), IsEmpty());
    EXPECT_THAT(host.log.Texts(), IsEmpty());
}

// Values and vouchers agree after whatever kept an entry from being written, and the grid shows them.
TEST_P(Schnellerfassung, AValueThatCantBeWrittenLeavesAllAsItWas) {
    LegeStapelAn();
    const auto raster = Istwerte(Werkstatt, Material);
    const std::int32_t linie = Linie(*raster, Werkstatt, Material);
    ASSERT_EQ(raster->SetRowColWert(linie, 1, 100), 0);
    Ref<TKostWerteKSt> werte;
    ASSERT_EQ(Werte().GetQZWerteKSt(Werkstatt, werte.Out(), false), 0);
    Ref<TKostStelle> werkstatt;
    ASSERT_EQ(host.Kreis().GetStelle(werkstatt.Out(), Werkstatt), 0);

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
        const auto anderer = host.OtherLogin();
        ASSERT_EQ(anderer->Lock(werte->GetRecord()->Id().id, LockMode::Write), 0);
        bleibt("somebody else has the values");
    }
    Aendere(werkstatt, [](TKostStelle& stelle) { stelle.SetAbgerechnet(true, {2024, 7, 1}); });
    bleibt("a settled cost centre");
    Aendere(werkstatt, [](TKostStelle& stelle) { stelle.SetAbgerechnet(false, PtDate(0)); });
    ASSERT_EQ(host.Project().SetBuMonate({2024, 9, 1}, {2024, 8, 31}), 0);
    bleibt("closed months");
    ASSERT_EQ(host.Project().SetBuMonate({2024, 7, 1}, PtDate(0)), 0);

    const std::size_t bisher = host.log.Texts().size();
    EXPECT_EQ(raster->SetRowColWert(linie, 10, 5), Status::Failed);
    EXPECT_EQ(raster->SetRowColWert(linie, Summe, 5), Status::Failed);
    EXPECT_EQ(raster->SetRowColWert(linie, 13, 5), Status::Failed);
    std::vector<PtString> meldungen = host.log.Texts();
    meldungen.erase(meldungen.begin(), meldungen.begin() + static_cast<std::ptrdiff_t>(bisher));
    EXPECT_THAT(meldungen,
                ElementsAre("Der Monat hat keinen Buchungsstapel.", "Die Summe folgt aus den Monaten."));
    EXPECT_EQ(raster->SetRowColWert(linie, 1, 0), 0);
    EXPECT_THAT(Belege(1), IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(, Schnellerfassung, testing::Bool());
INSTANTIATE_TEST_SUITE_P(, KurzesJahr, testing::Bool());
