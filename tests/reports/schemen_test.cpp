#include "betrieb.h"
#include "fwcore/xmltree.h"

using testing::ElementsAre;
using testing::IsEmpty;

class Schemen : public Betrieb {
protected:
    using Nummern = std::vector<std::uint32_t>;

    static Nummern Liste(TKostLayoutSchema& schema, std::int32_t berichtsart = Kostenartenuebersicht,
                         const PtDate& von = {2024, 1, 0}, const PtDate& bis = {2024, 12, 0}) {
        EXPECT_EQ(schema.Initialize(berichtsart, von, bis), 0);
        Nummern nummern;
        for (const auto& zeile : schema.GetListIncl()) nummern.push_back(zeile.nummer);
        return nummern;
    }
    Ref<TKostLayoutSchema> Neu(std::uint32_t nummer, std::int32_t typ) {
        Ref<TKostLayoutSchema> schema;
        EXPECT_EQ(TKostLayoutSchemen(host.Kreis(), typ).CreateLayoutSchema(nummer, schema.Out()), 0);
        return schema;
    }
};

TEST_F(Schemen, KeepTheirLinesWhateverAReportMakesOfThem) {
    Ref<TKostLayoutSchema> schema = Neu(3, TKostLayoutSchema::Stellen);
    Aendere(schema, [](TKostLayoutSchema& neu) {
        neu.SetBezeichnung("Werk");
        neu.AddTail(
            {90, TKostLayoutSchema::Fett, TKostLayoutSchema::Detailed | TKostLayoutSchema::AddParentBefore});
        neu.AddTail({20});
    });
    EXPECT_EQ(Liste(*schema), Nummern({90, 10, 20, 20}));
    Aendere(schema, [](TKostLayoutSchema& neu) { neu.SetBezeichnung("Werk 1"); }); // after it was expanded
    schema.Clear();
    host.Restart();
    Ref<TKostLayoutSchema> wieder;
    TKostLayoutSchemen alle(host.Kreis(), TKostLayoutSchema::Stellen);
    ASSERT_EQ(alle.Get(3, wieder.Out()), 0);
    EXPECT_EQ(wieder->GetBezeichnung(), "Werk 1");
    EXPECT_EQ(wieder->Eintraege().size(), 2u);
    Aendere(wieder, [](TKostLayoutSchema& neu) { neu.SetBezeichnung("Werk 2"); }); // whose lines nobody read
    EXPECT_EQ(Liste(*wieder), Nummern({90, 10, 20, 20}));

    EXPECT_EQ(alle.GetNum(), 4); // with the three standard schemes
    Ref<TKostLayoutSchema> standard;
    ASSERT_EQ(alle.GetAt(standard.OutObject(), 2), 0);
    EXPECT_EQ(standard->GetBezeichnung(), "alle nicht abgerechneten KSt/KTr");
    EXPECT_EQ(alle.GetFirstFreeNr(), 1u);
}

TEST_F(Schemen, SelectCostCentres) {
    const auto abgerechnet = Stelle(30);
    Aendere(abgerechnet, [](TKostStelle& stelle) {
        stelle.SetAbgerechnet(true, {2024, 6, 30});
        stelle.SetVerantwortlicher("Frau Osterloh");
    });
    const auto schema = [&](std::uint32_t nummer) {
        return MakeRef<TKostLayoutSchema>(nummer, TKostLayoutSchema::Stellen, host.Kreis());
    };
    EXPECT_EQ(Liste(*schema(1000)), Nummern({10, 20, 30}));
    EXPECT_EQ(Liste(*schema(1001)), Nummern({10, 20}));
    EXPECT_EQ(Liste(*schema(1002)), Nummern({30}));
    EXPECT_EQ(Liste(*schema(1100)), Nummern({TKostStelleExt::Gesamt, 10, 20, 30}));

    const auto intervalle = schema(0);
    const std::pair<const char*, Nummern> texte[] = {
        {"10", {10}}, {"0-19;30", {10, 30}}, {"20 - 30, 10", {20, 30, 10}}, {"", {}},
        {"-", {}},    {"30-10", {}}};
    for (const auto& [text, erwartet] : texte) {
        intervalle->FillIntervalleByString(text);
        EXPECT_EQ(Liste(*intervalle), erwartet) << text;
    }
    intervalle->FillIntervalleByString("1-99");
    intervalle->SetKStSearchString("ost");
    EXPECT_EQ(Liste(*intervalle), Nummern({30}));
    intervalle->SetKStSearchString({});
    intervalle->SetGrenzwert({.zeile = 100, .vergleich = 1, .datum = {2024, 3, 31}, .grenze = 70});
    EXPECT_EQ(Liste(*intervalle), Nummern({10, 90}));
}

TEST_F(Schemen, OfColumnsTakeTheirTitlesAlong) {
    Ref<TKostSpaltenSchema> schema;
    ASSERT_EQ(TKostSpaltenSchemen(host.Kreis()).CreateStandardSchemen(), 0);
    ASSERT_EQ(TKostSpaltenSchemen(host.Kreis()).Get(1, schema.Out()), 0);
    EXPECT_EQ(schema->Spalten().size(), 11u);
    Aendere(schema, [](TKostSpaltenSchema& neu) {
        EXPECT_EQ(neu.ChangeSpalte(2, [](sSpalte& spalte) { spalte.fremdtitel[0].Set(0, "Delta"); }), 0);
        EXPECT_EQ(neu.MoveSpalte(2, -2), 0);
        EXPECT_EQ(neu.SetIstPlan(1, "*RF", 0), 0);
    });
    schema.Clear();
    host.Restart();
    ASSERT_EQ(TKostSpaltenSchemen(host.Kreis()).Get(1, schema.Out()), 0);
    EXPECT_EQ(schema->Spalten()[0].Titel(0, 0), "Delta");
    EXPECT_EQ(schema->Spalten()[0].Titel(0, -1), "Diff.");
    EXPECT_EQ(schema->Spalten()[1].op[0].wertart, 0x2013);
    EXPECT_EQ(schema->Spalten()[2].op[0].alternative, -1);
    Aendere(schema, [](TKostSpaltenSchema& neu) { neu.SetBezeichnung("Neu"); });
    EXPECT_EQ(schema->Spalten().size(), 11u);
}

TEST_F(Schemen, AndDefinitionsAreCopiedToAnotherUnit) {
    const auto zeilen = Neu(5, TKostLayoutSchema::Zeilen);
    Aendere(zeilen, [](TKostLayoutSchema& neu) { neu.AddTail({100}); });
    TKostAuswertungen eins(host.Kreis(0)), zwei(host.Kreis(1));
    ASSERT_EQ(TKostSpaltenSchemen(host.Kreis()).CreateStandardSchemen(), 0);
    Ref<TKostSpaltenSchema> spalten;
    ASSERT_EQ(TKostSpaltenSchemen(host.Kreis()).Get(2, spalten.Out()), 0);
    const auto stellen = MakeRef<TKostLayoutSchema>(1000u, TKostLayoutSchema::Stellen, host.Kreis());
    TKostBerichtsKategorien kategorien(host.Kreis());
    Ref<TKostKategorie> kategorie;
    ASSERT_EQ(kategorien.CreateBerichtsKategorie(kategorie.Out(), "Monat"), 0);
    for (const std::uint32_t nummer : {1u, 2u}) {
        Ref<TKostAuswertung> auswertung;
        ASSERT_EQ(eins.CreateAuswertung(nummer, auswertung.Out()), 0);
        Aendere(auswertung, [&](TKostAuswertung& neu) {
            neu.SetBezeichnung("Monate");
            neu.SetSchemen(zeilen.Get(), stellen.Get(), spalten.Get());
            neu.SetKategorie(kategorie->GetNummer());
        });
    }
    // A number that definitions still carry is not given again.
    ASSERT_EQ(kategorie->DeleteDBObj(), 0);
    ASSERT_EQ(kategorien.CreateBerichtsKategorie(kategorie.Out(), "Jahr"), 0);
    EXPECT_EQ(kategorie->GetNummer(), 2u);

    ASSERT_EQ(zwei.CreateCopy(eins), 0);
    Ref<TKostAuswertung> kopie;
    ASSERT_EQ(zwei.Get(1, kopie.Out()), 0);
    EXPECT_EQ(kopie->Zeilen()->Eintraege().size(), 1u);
    EXPECT_EQ(kopie->Spalten()->Spalten().size(), 13u);
    EXPECT_TRUE(kopie->IsKStListeRelevant());
    ASSERT_EQ(zwei.Get(2, kopie.Out()), 0);
    EXPECT_FALSE(kopie->IsKStListeRelevant()); // the first one is offered
    EXPECT_NE(zwei.CreateCopy(eins), 0);
    EXPECT_EQ(zwei.GetNum(), 2);

    ASSERT_EQ(eins.Get(101'002'003, kopie.Out()), 0);
    EXPECT_EQ(kopie->Zeilen()->GetNummer(), 1101u);
    EXPECT_EQ(kopie->Stellen()->GetNummer(), 1002u);
    EXPECT_EQ(kopie->Spalten()->GetNummer(), 1003u);
}

TEST_F(Schemen, FollowARequest) {
    ASSERT_EQ(TKostSpaltenSchemen(host.Kreis()).CreateStandardSchemen(), 0);
    TKostAuswertungen alle(host.Kreis());
    struct Fall {
        const char* was;
        std::vector<std::pair<const char*, const char*>> wunsch;
        Nummern stellen, zeilen;
    };
    const Fall faelle[] = {
        {"a range",
         {{"auswahl", "2"}, {"kstvon", "10"}, {"kstbis", "20"}, {"koa", "100"}, {"spaltenschema", "1"}},
         {10, 20},
         {100}},
        {"single numbers",
         {{"auswahl", "1"}, {"kst", "20"}, {"koa", "200"}, {"spaltenschema", "1"}},
         {20},
         {200}},
        {"lists",
         {{"auswahl", "1"},
          {"kstmodus", "2"},
          {"kstliste", "10;90"},
          {"koamodus", "2"},
          {"koaliste", "100-200"},
          {"spaltenschema", "1"}},
         {10, 90},
         {100, 200}},
        {"built-in schemes",
         {{"auswahl", "1"}, {"kstschema", "1000"}, {"koaschema", "1001"}, {"spaltenschema", "1"}},
         {10, 20},
         {300}},
        {"a limit",
         {{"auswahl", "1"},
          {"kstmodus", "2"},
          {"kstliste", "1-99"},
          {"koa", "100"},
          {"spaltenschema", "1"},
          {"koagrenzwert", "100"},
          {"grenzwert", "100.5"},
          {"vergleich", "-1"}},
         {20},
         {100}},
    };
    ASSERT_EQ(host.Project().SetBuMonate({2024, 3, 1}, PtDate(0)), 0);
    for (const Fall& fall : faelle) {
        SCOPED_TRACE(fall.was);
        QZXMLItem wunsch("item");
        for (const auto& [name, wert] : fall.wunsch) wunsch.AddItem(name, wert);
        Ref<TKostAuswertung> auswertung;
        ASSERT_EQ(alle.GetAndConfigFromXML(auswertung, &wunsch, Kostenartenuebersicht), 0);
        EXPECT_EQ(Liste(*auswertung->Stellen()), fall.stellen);
        EXPECT_EQ(Liste(*auswertung->Zeilen()), fall.zeilen);
        EXPECT_EQ(auswertung->Spalten()->GetNummer(), 1u);
    }
}

TEST(Berichtsnamen, FindTheKindOfAReport) {
    const std::pair<const char*, std::int32_t> namen[] = {
        {"Kostenträgerinfo", 1},
        {"kstinfo", 0},
        {"x DWKStUebersicht y", 5},
        {"DWPrognosevergleich", 20},
        {"DWPrognose", 7},
        {"KoAPrognose", 18},
        {"ABCPortfolio", 22},
        {"DWABCPortfolio", 0},
        {"", 0},
        {"Kostenstellenliste", 1},
        {"Kostenartenübersicht", 4},
        {"Planung", 12},
    };
    for (const auto& [name, art] : namen) EXPECT_EQ(ControlReportConst(name), art) << name;
    EXPECT_EQ(ControlReportName(28), "Saisonkurve");
    EXPECT_EQ(ControlReportName(-1), "");
    EXPECT_EQ(ControlReportName(37), "");
}
