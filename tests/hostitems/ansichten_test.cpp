#include "fwcore/ansichten.h"
#include "fwcore/wuerfel.h"
#include "fwcore/wuerfelansicht.h"
#include "reports/berichte.h"
#include "reports/betrieb.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

// The accounting reports 2024, in its currency; revenues are kept as negative amounts and shown without sign.
class Ansichten : public Berichtstest {
protected:
    explicit Ansichten(const Wirtschaftsjahre& jahre = {GanzesJahr({2023, 1, 1}), GanzesJahr({2024, 1, 1}),
                                                        GanzesJahr({2025, 1, 1})})
        : Berichtstest(jahre) {
        Zeile(400, TKostZeile::Kostenart);
        Ref<TKostZeile> umsatz = Zeile<TKostZeile>(100, TKostZeile::Kostenart);
        Aendere(umsatz.As<TKostArt>(), [](TKostArt& neu) { neu.SetVorzUmkehr(true); });
        Aendere(Zeile(200, TKostZeile::Kostenart), [](TKostArt& neu) { neu.SetVerglZeile(100); });
        Zeile(300, TKostZeile::Statistik);
        Kennzahl(900, "Addition(Z100,Z200)");
        for (const std::int32_t kst : {10, 20}) Benenne(Stelle(kst), "Werk");
        EXPECT_EQ(host.Kreis().SetPrognoseDatum(2, {2024, 6, 30}), 0);
    }

    // A stored report definition of these rows, cost centres and columns, as settings of a view.
    PtString Definition(std::initializer_list<std::uint32_t> zeilen,
                        std::initializer_list<std::uint32_t> stellen, const std::vector<sSpalte>& spalten) {
        const std::uint32_t nummer = ++m_definitionen;
        TKostKreis& kreis = host.Kreis();
        const auto schema = [&](std::int32_t typ, std::initializer_list<std::uint32_t> nummern) {
            Ref<TKostLayoutSchema> neu;
            EXPECT_EQ(TKostLayoutSchemen(kreis, typ).CreateLayoutSchema(nummer, neu.Out()), 0);
            Aendere(neu, [&](TKostLayoutSchema& leer) {
                for (const std::uint32_t eine : nummern) leer.AddTail({eine, 0, 0});
            });
            return neu;
        };
        Ref<TKostSpaltenSchema> neue;
        EXPECT_EQ(TKostSpaltenSchemen(kreis).CreateSpaltenSchema(nummer, neue.Out()), 0);
        Aendere(neue, [&](TKostSpaltenSchema& leer) {
            for (const sSpalte& spalte : spalten) leer.AddSpalte() = spalte;
        });
        Ref<TKostAuswertung> auswertung;
        EXPECT_EQ(TKostAuswertungen(kreis).CreateAuswertung(nummer, auswertung.Out()), 0);
        Aendere(auswertung, [&](TKostAuswertung& neu) {
            neu.SetSchemen(schema(TKostLayoutSchema::Zeilen, zeilen).Get(),
                           schema(TKostLayoutSchema::Stellen, stellen).Get(), neue.Get());
        });
        return PtString("<auswahl>0</auswahl><auswertungsnummer>") + nummer + "</auswertungsnummer>";
    }

    void Stehe(const PtDate& datum) { bereich = wuerfel->LoadBereich(10010, datum, 1); }
    Ref<TWuerfelAnsicht> Lade(const PtString& name, const PtString& einstellungen = {}) {
        if (!bereich) Stehe({2024, 6, 30});
        auto ansicht = MakeRef<TWuerfelAnsicht>(*wuerfel, bereich);
        EXPECT_EQ(ansicht->Einstellungen().ReadText("<ansicht>" + einstellungen + "</ansicht>"), 0);
        EXPECT_EQ(ansicht->LoadAnsicht("Kost 1", name), 0) << name;
        return ansicht;
    }
    // Its values, "-" for what can't be told and nothing for 0. Headings and ends of pages are left out.
    static std::vector<std::string> Werte(const TWuerfelAnsicht& ansicht) {
        std::vector<std::string> zeilen;
        for (std::int32_t zeile = 0; zeile < ansicht.GetRowCount(); ++zeile) {
            if (ansicht.GetRowFormat(zeile).zelle.zeile.IsNone()) continue;
            std::string& text = zeilen.emplace_back();
            for (std::int32_t spalte = 1; spalte < ansicht.GetColCount(); ++spalte)
                text += (spalte > 1 ? "|" : "") + Wert(ansicht, zeile, spalte);
        }
        return zeilen;
    }
    static std::string Wert(const TWuerfelAnsicht& ansicht, std::int32_t zeile, std::int32_t spalte) {
        double wert = 0;
        const Status gefragt = ansicht.GetWert(zeile, spalte, wert);
        if (gefragt == TDataInterface::NichtsDa) return "";
        return gefragt.Ok() ? std::string(PtString(Gerundet(wert)).Utf8()) : "-";
    }

    Ref<TWuerfel> wuerfel = MakeRef<TWuerfel>();
    std::uint32_t bereich = 0;

private:
    std::uint32_t m_definitionen = 0;
};

TKostSpaltenSchema::sSpalte Mit(TKostSpaltenSchema::sSpalte spalte, std::int32_t alternative) {
    spalte.op[0].alternative = alternative;
    return spalte;
}

} // namespace

TEST_F(Ansichten, AreOfferedForBothUnits) {
    struct Gespeicherte : Ansichtenablage {
        std::vector<Eintrag> Ansichten(const PtString& quelle) override {
            return quelle == "Kost 2" ? std::vector<Eintrag>{{"Meine", 7}} : std::vector<Eintrag>();
        }
        Status Lade(const PtString&, const PtString& name, TWuerfelAnsicht& ansicht) override {
            if (name != "Meine") return Status::NotFound;
            ansicht.SetColCount(3);
            return Status::Done;
        }
    } gespeicherte;
    Ref<TAnsichten> katalog;
    ASSERT_EQ(host.Project().GetInterface({0, 0, 38}, katalog.OutObject()), 0);

    std::vector<PtString> namen;
    for (std::int32_t quelle = 0; quelle < 3; ++quelle) {
        PtString name;
        std::int32_t merkmal = 0;
        if (katalog->GetSubItem(quelle, name).Ok()) namen.push_back(name);
        for (std::int32_t nummer = 0; katalog->GetSubLevel(quelle, nummer, name, merkmal).Ok(); ++nummer)
            namen.push_back(name + " " + merkmal);
    }
    EXPECT_THAT(namen,
                ElementsAre("Kost 1", "Planung 1", "Istwerte 1", "Prognose 0", "Liquiditätsvorschau 0",
                            "Kostenstelleninfo 1", "KSt-Übersicht 0", "Kost 2", "Planung 1", "Istwerte 1",
                            "Prognose 0", "Kostenträgerinfo 1", "KTr-Übersicht 0", "Meine 7"));

    Stehe({2024, 6, 30});
    const auto ansicht = MakeRef<TWuerfelAnsicht>(*wuerfel, bereich);
    EXPECT_EQ(katalog->LoadAnsicht(0, 1, *ansicht), 0);
    EXPECT_EQ(ansicht->GetReportDesc(), "{KSt:Nr} {KSt:Bez}");
    EXPECT_EQ(ansicht->GetColCount(), 14); // a text, twelve months and their sum
    EXPECT_EQ(katalog->LoadAnsicht(1, 5, *ansicht), 0);
    EXPECT_EQ(ansicht->GetReportName(), "Meine");
    EXPECT_EQ(ansicht->GetColCount(), 3);
    for (const auto& [quelle, nummer] : {std::pair(0, 6), {1, 6}, {2, 0}, {0, -1}})
        EXPECT_EQ(katalog->LoadAnsicht(quelle, nummer, *ansicht), -1) << quelle << " " << nummer;
    EXPECT_EQ(ansicht->GetReportName(), "Meine");
}

TEST_F(Ansichten, CompareColumnsOfTheSameCostCentre) {
    ASSERT_EQ(host.Kreis().SetKStGrouping(true), 0);
    Setze(10, 400, {0, 0, 0, 0, 0, 1000}, Wertindex::Plan);
    Setze(10, 400, {0, 0, 0, 0, 0, 1200});
    Setze(20, 400, {0, 0, 0, 0, 0, 1000}, Wertindex::Plan);
    Setze(20, 400, {0, 0, 0, 0, 0, 100});
    const sSpalte plan = Spalte(ArtWert, Wertart::Plan), ist = Spalte(ArtWert, Wertart::Ist),
                  mehr = Spalte(ArtSubtraktion, Wertart::Ist);
    EXPECT_THAT(Werte(*Lade("KStUebersicht", Definition({400}, {10, 20}, {plan, ist, mehr}))),
                ElementsAre("1000|1200|200|1000|100|-900"));
    // The sixth column of a cost centre is not shown, so the first one has nothing to compare with.
    const auto ohnePlan = Lade("KStUebersicht", Definition({400}, {20}, {mehr, ist, ist, ist, ist, plan}));
    EXPECT_THAT(Werte(*ohnePlan), ElementsAre("|100|100|100|100"));
    EXPECT_EQ(ohnePlan->GetColumnFormat(1).art, TWuerfelAnsicht::ColumnDef::Leer);
}

TEST_F(Ansichten, ComparePlanAlternatives) {
    for (const std::int32_t nummer : {1, 2}) {
        Alternativplan plan;
        plan.name = PtString("Plan ") + nummer;
        ASSERT_EQ(host.Project().CreateSimulation(plan, nummer), 0);
    }
    Setze(10, 400, {0, 0, 0, 0, 0, 1300}, Wertindex::OfAlternative(1));
    Setze(10, 400, {0, 0, 0, 0, 0, 1000}, Wertindex::OfAlternative(2));
    sSpalte differenz = Mit(Spalte(ArtSubtraktion, Wertart::Plan), 1);
    differenz.op[1].alternative = 2;
    const sSpalte plan = Spalte(ArtWert, Wertart::Plan);
    EXPECT_THAT(Werte(*Lade("KStInfo", Definition({400}, {10}, {Mit(plan, 1), Mit(plan, 2), differenz}))),
                ElementsAre("1300|1000|300"));
}

TEST_F(Ansichten, ShowSharesAsReportsDo) {
    Setze(10, 100, {0, 0, 0, 0, 0, -1000});
    Setze(10, 200, {0, 0, 0, 0, 0, 100});
    Setze(20, 200, {0, 0, 0, 0, 0, 300});
    const std::vector<sSpalte> spalten = {Spalte(ArtWert, Wertart::Ist),
                                          Spalte(ArtZeilenProzent, Wertart::Ist),
                                          Spalte(ArtGesamtProzent, Wertart::Ist)};
    // Of all cost centres, as there is none that is named as their total.
    EXPECT_THAT(Werte(*Lade("KStInfo", Definition({100, 200}, {10}, spalten))),
                ElementsAre("1000|-|100", "100|10|25"));
}

TEST_F(Ansichten, KeepTheirMonthsWhenTheCubeMovesOn) {
    Monate vorjahr, jahr;
    for (std::int32_t monat = 1; monat <= 12; ++monat) {
        vorjahr.push_back(monat);
        jahr.push_back(100 + monat);
    }
    Setze(10, 400, vorjahr, Wertindex::Ist, 2023);
    Setze(10, 400, jahr, Wertindex::Plan);
    Setze(10, 400, jahr);
    Setze(10, 400, {901, 902, 903}, Wertindex::Plan, 2025);
    const std::vector<sSpalte> spalten = {
        Spalte(ArtWert, Wertart::Ist),
        Spalte(ArtWert, Wertart::Ist, ZeitMonat, -12),
        Spalte(ArtWert, Wertart::Plan, ZeitMonat, 3),
        Spalte(ArtWert, Wertart::Ist, ZeitQuartal, -1),
        Spalte(ArtWert, Wertart::Ist, ZeitMittelwert),
    };
    Stehe({2024, 5, 31});
    const auto ansicht = Lade("KStInfo", Definition({400}, {10}, spalten));
    EXPECT_THAT(Werte(*ansicht), ElementsAre("105|5|108|306|103")); // January to March, not April
    Stehe({2024, 6, 30});
    EXPECT_THAT(Werte(*ansicht), ElementsAre("106|6|109|306|103.5"));
    ASSERT_EQ(host.Kreis().SetPrognoseDatum(2, {2024, 12, 31}), 0);
    Stehe({2024, 11, 30});
    EXPECT_THAT(Werte(*ansicht), ElementsAre("111|11|902|324|106"));
}

TEST_F(Ansichten, ForecastDeviationsEndWithTheForecastDate) {
    Setze(10, 400, Monate(12, -200), Wertindex::Plan);
    Setze(10, 400, Monate(6, -100));
    const auto ansicht = Lade("Prognose", Definition({400}, {10}, {}));
    ASSERT_EQ(ansicht->GetRowCount(), 17); // with the cost centre's name, and a gap before the sums
    const auto zeile = [&](std::int32_t nummer) {
        return Wert(*ansicht, nummer, 6) + "|" + Wert(*ansicht, nummer, 7) + "|" + Wert(*ansicht, nummer, 12);
    };
    EXPECT_EQ(zeile(5), "100|-|-"); // half of a planned loss is better than the plan
    EXPECT_EQ(zeile(6), "50|-|-");
    EXPECT_EQ(zeile(8).substr(0, 5), "-600|");
    EXPECT_EQ(zeile(13), "600|-|-");
    EXPECT_EQ(zeile(14), "50|-|-");
}

TEST_F(Ansichten, CountYearsFromThatOfTheCube) {
    Setze(10, 400, {1}, Wertindex::Plan, 2023);
    Setze(10, 400, {2}, Wertindex::Plan, 2024);
    Setze(10, 400, {4}, Wertindex::Plan, 2025);
    const PtString danach = Definition({400}, {10}, {}) + "<anzahlplanjahr>1</anzahlplanjahr>";
    const auto summen = [&](const PtString& einstellungen) {
        std::vector<std::string> jahre;
        const auto ansicht = Lade("Planung", einstellungen);
        for (std::int32_t spalte = 13; spalte < ansicht->GetColCount(); spalte += 13)
            jahre.push_back(Wert(*ansicht, 1, spalte));
        return jahre;
    };
    Stehe({2023, 6, 30});
    EXPECT_THAT(summen(danach), ElementsAre("1", "2"));
    EXPECT_THAT(summen(danach + "<ohneaktjahr>1</ohneaktjahr>"), ElementsAre("2"));
    Stehe({2025, 6, 30});
    EXPECT_THAT(summen(danach + "<anzahlvorjahr>5</anzahlvorjahr>"), ElementsAre("1", "2", "4"));
}
