/*
 * Checks the schemes that choose and order the rows, cost centres and columns of reports, and the
 * definitions that join one scheme of each kind. A scheme is created under a number, changed
 * inside Aendere and expanded by Initialize, after which GetListIncl holds the lines a report
 * would show. Expected lists rest on the unit set up by the base fixture: cost centres 10 and 20,
 * area 90 that adds them up, and rows 100, 200, 300 and 900. Several tests drop their references
 * and restart the host before they look again, so that stored data is compared and not objects
 * left in memory. Later tests build definitions from such schemes, copy them between units and
 * configure them from XML requests.
 */
#include "betrieb.h"
#include "bwa.h"
#include "fwcore/xmltree.h"
#include "reports/kostenartenuebersicht.h"

using testing::ElementsAre;
using testing::IsEmpty;

// Adds two shortcuts to the base fixture: Neu creates a stored scheme and Liste expands one to
// plain numbers, so that a test can compare a whole list in one line.
class Schemen : public Betrieb {
protected:
    using Nummern = std::vector<std::uint32_t>;

    // Expands the scheme and returns the numbers of its lines in order, duplicates included. Flags
    // and areas are lost on the way, so tests that care about them read GetListIncl themselves
    // afterwards.
    static Nummern Liste(TKostLayoutSchema& schema, std::int32_t berichtsart = Kostenartenuebersicht,
                         const PtDate& von = {2024, 1, 0}, const PtDate& bis = {2024, 12, 0}) {
        // Initialize has to run before GetListIncl, which is read below. A failure is reported
        // without leaving the function, since the ASSERT macros cannot be used where a value is
        // returned.
        EXPECT_EQ(schema.Initialize(berichtsart, von, bis), 0);
        Nummern nummern;
        for (const auto& zeile : schema.GetListIncl()) nummern.push_back(zeile.nummer);
        return nummern;
    }
    // The number must still be free among the schemes of this typ, otherwise creation answers -2
    // and the check here fails. The collection is a temporary; the returned reference keeps the
    // scheme.
    Ref<TKostLayoutSchema> Neu(std::uint32_t nummer, std::int32_t typ) {
        Ref<TKostLayoutSchema> schema;
        EXPECT_EQ(TKostLayoutSchemen(host.Kreis(), typ).CreateLayoutSchema(nummer, schema.Out()), 0);
        return schema;
    }
};

// Expanding a scheme must not change what is stored: two entries come to four lines, yet two
// entries are found again after a restart.
TEST_F(Schemen, KeepTheirLinesWhateverAReportMakesOfThem) {
    Ref<TKostLayoutSchema> schema = Neu(3, TKostLayoutSchema::Stellen);
    Aendere(schema, [](TKostLayoutSchema& neu) {
        neu.SetBezeichnung("Werk");
        neu.AddTail(
            {90, TKostLayoutSchema::Fett, TKostLayoutSchema::Detailed | TKostLayoutSchema::AddParentBefore});
        // Cost centre 20 also belongs to area 90, so it is listed twice: 90 gives 90, 10, 20 with
        // the area in front, and this entry adds another 20.
        neu.AddTail({20});
    });
    EXPECT_EQ(Liste(*schema), Nummern({90, 10, 20, 20}));
    Aendere(schema, [](TKostLayoutSchema& neu) { neu.SetBezeichnung("Werk 1"); }); // after it was expanded
    // The reference is dropped before the restart, so that the checks below work on a scheme
    // fetched anew.
    schema.Clear();
    host.Restart();
    Ref<TKostLayoutSchema> wieder;
    TKostLayoutSchemen alle(host.Kreis(), TKostLayoutSchema::Stellen);
    ASSERT_EQ(alle.Get(3, wieder.Out()), 0);
    EXPECT_EQ(wieder->GetBezeichnung(), "Werk 1");
    EXPECT_EQ(wieder->Eintraege().size(), 2u);
    Aendere(wieder, [](TKostLayoutSchema& neu) { neu.SetBezeichnung("Werk 2"); }); // whose lines nobody read
    // Storing a new name alone has to leave both entries in place, so the expansion is the same as
    // at the start.
    EXPECT_EQ(Liste(*wieder), Nummern({90, 10, 20, 20}));

    EXPECT_EQ(alle.GetNum(), 4); // with the three standard schemes
    Ref<TKostLayoutSchema> standard;
    ASSERT_EQ(alle.GetAt(standard.OutObject(), 2), 0);
    EXPECT_EQ(standard->GetBezeichnung(), "alle nicht abgerechneten KSt/KTr");
    // Number 3 is taken and 1 is still offered: the search begins at the bottom and does not count
    // on from the highest number.
    EXPECT_EQ(alle.GetFirstFreeNr(), 1u);
}

// A report is open, and so are two editors.
TEST_F(Schemen, ShowWhatOthersStored) {
    // The row scheme 3 is held twice in this test, by erster, which the report uses, and by
    // zweiter, which is fetched later and stores a change of its own.
    const auto erster = Neu(3, TKostLayoutSchema::Zeilen);
    Aendere(erster, [](TKostLayoutSchema& neu) { neu.AddTail({100}); });
    Ref<TKostSpaltenSchema> spalten, andereSpalten;
    TKostSpaltenSchemen spaltenschemen(host.Kreis());
    ASSERT_EQ(spaltenschemen.CreateSpaltenSchema(3, spalten.Out()), 0);
    const auto auswertung = Auswertung("", "10", spalten);
    // Null leaves the cost centres and columns as they are; the columns stored later in column
    // scheme 3 still count for this report.
    auswertung->SetSchemen(erster.Get(), nullptr, nullptr);
    TKoAUebersichtReportDescr bericht(host.Kreis(), auswertung.Get(), {2024, 3, 31}, 0);
    ASSERT_EQ(bericht.Init(), 0);
    // The column scheme has no columns yet and the row scheme has one row, which comes to a single
    // value column.
    EXPECT_EQ(bericht.AnzahlWertspalten(), 1);

    Ref<TKostLayoutSchema> zweiter;
    ASSERT_EQ(TKostLayoutSchemen(host.Kreis(), TKostLayoutSchema::Zeilen).Get(3, zweiter.Out()), 0);
    Aendere(zweiter, [](TKostLayoutSchema& neu) { neu.AddTail({200}); });
    ASSERT_EQ(spaltenschemen.Get(3, andereSpalten.Out()), 0);
    Aendere(andereSpalten, [](TKostSpaltenSchema& neu) {
        for (const std::int32_t wertart : {Wertart::Ist, Wertart::Plan})
            neu.AddSpalte() = Spalte(ArtWert, wertart);
    });
    // Init is called again on the same report object and has to take up both changes, although
    // they were stored through other references than the ones it was given.
    ASSERT_EQ(bericht.Init(), 0);
    EXPECT_EQ(bericht.AnzahlWertspalten(), 4); // two values of two rows
    // This reference was fetched before zweiter added row 200. Storing a name through it must not
    // bring back the older list with one entry.
    Aendere(erster, [](TKostLayoutSchema& neu) { neu.SetBezeichnung("Umsatz und Material"); });
    EXPECT_EQ(zweiter->Eintraege().size(), 2u);
}

TEST_F(Schemen, SelectCostCentres) {
    // Cost centre 30 stands beside 10 and 20 but outside area 90. It has no values in row 100,
    // which the limits below make use of.
    const auto abgerechnet = Stelle(30);
    Aendere(abgerechnet, [](TKostStelle& stelle) {
        stelle.SetAbgerechnet(true, {2024, 6, 30});
        stelle.SetVerantwortlicher("Frau Osterloh");
    });
    // Built-in schemes are made directly from their number, without a collection. Number 0 gives a
    // scheme that is not stored and takes its lines from intervals.
    const auto schema = [&](std::uint32_t nummer) {
        return MakeRef<TKostLayoutSchema>(nummer, TKostLayoutSchema::Stellen, host.Kreis());
    };
    EXPECT_EQ(Liste(*schema(1000)), Nummern({10, 20, 30}));
    EXPECT_EQ(Liste(*schema(1001)), Nummern({10, 20}));
    EXPECT_EQ(Liste(*schema(1002)), Nummern({30}));
    // The total has a number of its own and comes first, before the cost centres it adds up.
    EXPECT_EQ(Liste(*schema(1100)), Nummern({TKostStelleExt::Gesamt, 10, 20, 30}));

    const auto intervalle = schema(0);
    // Intervals keep the order in which they are written, so "20 - 30, 10" ends with 10. Other
    // text is skipped, and a range that runs backwards is empty. In "1-15-25" the last two numbers
    // count: 15 to 25 holds 20, whereas 1 to 15 would have given 10.
    const std::pair<const char*, Nummern> texte[] = {
        {"10", {10}}, {"0-19;30", {10, 30}}, {"20 - 30, 10", {20, 30, 10}},  {"", {}},
        {"-", {}},    {"30-10", {}},         {"KSt 10\r\nund 30", {10, 30}}, {"1-15-25", {20}}};
    for (const auto& [text, erwartet] : texte) {
        // Filling replaces the intervals of the previous text, otherwise the empty strings would
        // still list cost centres.
        intervalle->FillIntervalleByString(text);
        EXPECT_EQ(Liste(*intervalle), erwartet) << text;
    }
    intervalle->FillIntervalleByString("1-99");
    // The search narrows the intervals. It finds 30 by the person responsible for it, regardless
    // of upper and lower case.
    intervalle->SetKStSearchString("ost");
    EXPECT_EQ(Liste(*intervalle), Nummern({30}));
    // The search stays in the scheme until it is taken back, and would hide 10, 20 and 90 from the
    // limits below.
    intervalle->SetKStSearchString({});
    const PtDate maerz(2024, 3, 31);
    // In March row 100 holds 1200 for 10, 70 for 20 and nothing for 30, so 90 has 1270. vergleich
    // 1 keeps what is above grenze, -1 what is below and 0 what differs: above 70 leaves 10 and
    // 90, below 70 leaves 30. With wertart 2, cost centre 10 is exactly 20 percent above its plan
    // of 1000 and drops out, while 90 with 27 percent stays. With gesamt, 20 passes 179 although
    // its value for March is 70.
    const std::pair<TKostLayoutSchema::Grenzwert, Nummern> grenzen[] = {
        {{.zeile = 100, .vergleich = 1, .datum = maerz, .grenze = 70}, {10, 90}},
        {{.zeile = 100, .vergleich = -1, .datum = maerz, .grenze = 70}, {30}},
        {{.zeile = 100, .vergleich = 0, .datum = maerz, .grenze = 0}, {10, 20, 90}},
        {{.zeile = 100, .gesamt = true, .vergleich = 1, .datum = maerz, .grenze = 179}, {10, 20, 90}},
        {{.zeile = 100, .wertart = 1, .vergleich = 0, .datum = maerz, .grenze = 1000}, {20, 30}},
        {{.zeile = 100, .wertart = 2, .vergleich = 1, .datum = maerz, .grenze = 20}, {90}}, // percent
        {{.zeile = 300, .vergleich = 0, .datum = maerz, .grenze = 8}, {20, 30}},            // employees
        {{}, {10, 20, 30, 90}},
    };
    for (const auto& [grenze, erwartet] : grenzen) {
        // A new limit replaces the one before. The empty one at the end lifts it, and all four
        // cost centres in the interval return.
        intervalle->SetGrenzwert(grenze);
        EXPECT_EQ(Liste(*intervalle), erwartet) << grenze.zeile << " " << grenze.vergleich;
    }
}

// Runs one entry for area 90 through combinations of flags, selection and search, and checks both
// the lines and whether they are marked as unfolded.
TEST_F(Schemen, ExpandTheirAreas) {
    Aendere(Stelle(30), [](TKostStelle& stelle) { stelle.SetAbgerechnet(true, {2024, 6, 30}); });
    // An unscoped enumeration with a fixed type, so that the short names can be joined with | and
    // used as std::uint32_t without a cast.
    enum : std::uint32_t {
        Teile = TKostLayoutSchema::Detailed,
        Offen = TKostLayoutSchema::Expanded,
        OhneBereich = TKostLayoutSchema::WithoutRange,
        BereichZuerst = TKostLayoutSchema::AddParentBefore
    };
    // Without flags the area stands alone. Teile puts its cost centres before it, BereichZuerst
    // turns that round and OhneBereich leaves the area out. modus 2 keeps settled ones: neither 10
    // nor 20 is settled, and 30 is not in the area, so 90 alone remains, or nothing. A search
    // leaves the matching cost centre without its area and marks it as unfolded, even though the
    // entry does not ask for it.
    const struct {
        std::uint32_t flags;
        std::int32_t modus;
        const char* suche;
        Nummern erwartet;
        // Holds the Offen bit itself or 0 and not a truth value, because it is compared with the
        // masked flags of a line.
        std::uint32_t offen; // whether the cost centres of the area are unfolded
    } faelle[] = {
        {0, 0, "", {90}, 0},
        {Teile, 0, "", {10, 20, 90}, 0},
        {Teile | Offen | BereichZuerst, 0, "", {90, 10, 20}, Offen},
        {Teile | OhneBereich, 0, "", {10, 20}, 0},
        {Teile, 2, "", {90}, 0}, // an area is never settled, and stays closed
        {Teile | OhneBereich, 2, "", {}, 0},
        {Teile, 0, "Vertrieb", {20}, Offen}, // nobody could unfold them
    };
    Ref<TKostLayoutSchema> schema = Neu(3, TKostLayoutSchema::Stellen);
    for (const auto& fall : faelle) {
        Aendere(schema, [&](TKostLayoutSchema& neu) {
            // The same stored scheme serves all cases, so the entry of the previous one has to go
            // first; AddTail would put the new one behind it.
            neu.RemoveAll();
            neu.AddTail({90, 0, fall.flags});
            neu.SetKStSelection(fall.modus);
        });
        // Set in every pass, also to an empty text, so that no search is carried over to the next
        // case.
        schema->SetKStSearchString(fall.suche, true);
        EXPECT_EQ(Liste(*schema), fall.erwartet) << fall.flags << " " << fall.modus;
        for (const auto& zeile : schema->GetListIncl()) {
            // Lines that come from unfolding an area have a bereich. The line of the area itself
            // is passed over here, as the mark is about the cost centres below it.
            if (zeile.bereich) {
                EXPECT_EQ(zeile.flags & Offen, fall.offen);
            }
        }
    }

    // The total of the unit, with all that it adds up.
    ASSERT_EQ(host.Kreis().SetKStGesamt(90), 0);
    const auto gesamt = MakeRef<TKostLayoutSchema>(1004u, TKostLayoutSchema::Stellen, host.Kreis());
    // Once 90 is the total of the unit, built-in scheme 1004 lists it first and then what it adds
    // up. Cost centre 30 is not part of 90 and stays out.
    EXPECT_EQ(Liste(*gesamt), Nummern({90, 10, 20}));
    // The cost centres below the total count as ordinary lines here and not as parts of an
    // unfolded area.
    EXPECT_EQ(gesamt->GetListIncl().back().bereich, 0u);
}

// Each report has a total of its own.
TEST_F(Schemen, AddUpWhatTheyList) {
    // Makes a built-in scheme with a search and expands it, which also gives it a total over just
    // the cost centres found. Scheme 1100 has this total at the front, 1101 at the back.
    const auto schema = [&](std::uint32_t nummer, const char* suche) {
        auto neu = MakeRef<TKostLayoutSchema>(nummer, TKostLayoutSchema::Stellen, host.Kreis());
        neu->SetKStSearchString(suche, true);
        EXPECT_EQ(neu->Initialize(Kostenartenuebersicht, PtDate(0), PtDate(0)), 0);
        return neu;
    };
    const TKostSpaltenCalc calc(host.Kreis(), {2024, 3, 31});
    // The number of the total is passed to CalcSpalte like that of a cost centre, so the sum comes
    // from the same calculation that a report column uses.
    const auto summe = [&](const TKostLayoutSchema::sListInfo& gesamt) {
        EXPECT_EQ(gesamt.bezeichnung, "GESAMT");
        EXPECT_TRUE(gesamt.IsBereich());
        return calc.CalcSpalte(Spalte(ArtWert, Wertart::Ist), 0, 100, gesamt.nummer).wert;
    };
    // The four schemes exist side by side, and their totals must not mix: 1200 for 10 and 70 for
    // 20 make 1270 together. The last search finds nothing and still has a total, which is 0.
    const auto alle = schema(1100, ""), vertrieb = schema(1101, "Vertrieb"), fertigung = schema(1100, "Fert"),
               keine = schema(1100, "Einkauf");
    EXPECT_EQ(summe(alle->GetListIncl().front()), 1270);
    EXPECT_EQ(summe(vertrieb->GetListIncl().back()), 70);
    EXPECT_EQ(summe(fertigung->GetListIncl().front()), 1200);
    EXPECT_EQ(summe(keine->GetListIncl().front()), 0);
    // The value for March rises from 70 to 80. The total shows it without another Initialize, so
    // it is added up when asked and not when the scheme is expanded.
    Setze(20, 100, {0, 0, 80});
    EXPECT_EQ(summe(vertrieb->GetListIncl().back()), 80);
    Ref<TKostStelle> stelle;
    ASSERT_EQ(host.Kreis().GetStelle(stelle.Out(), 20), 0);
    ASSERT_EQ(stelle->LockObject(), 0);
    ASSERT_EQ(stelle->DeleteDBObj(), 0);
    // The expanded scheme still refers to the deleted cost centre, which then counts as 0 and is
    // no error.
    EXPECT_EQ(summe(vertrieb->GetListIncl().back()), 0);
}

// An interval over rows is resolved when it is stored: 200-900 becomes the entries 200, 300 and
// 900. The second half moves entries and intervals, whose methods answer differently.
TEST_F(Schemen, OfRowsHoldThemOneByOne) {
    const auto intervalle = MakeRef<TKostLayoutSchema>(0u, TKostLayoutSchema::Zeilen, host.Kreis());
    intervalle->FillIntervalleByString("200-900");
    Ref<TKostLayoutSchema> schema;
    TKostLayoutSchemen alle(host.Kreis(), TKostLayoutSchema::Zeilen);
    ASSERT_EQ(alle.CreateLayoutSchemaForDB(*intervalle, 7, schema.Out()), 0);
    schema.Clear();
    host.Restart();
    TKostLayoutSchemen wieder(host.Kreis(), TKostLayoutSchema::Zeilen);
    ASSERT_EQ(wieder.Get(7, schema.Out()), 0);
    EXPECT_FALSE(schema->IsIntervall());
    EXPECT_EQ(Liste(*schema), Nummern({200, 300, 900}));
    // The counterpart of the list: the rows of the unit that the scheme does not show.
    EXPECT_EQ(schema->GetListExcl(), Nummern({100}));
    Aendere(schema, [](TKostLayoutSchema& neu) { neu.SetIntervall(true); }); // there are none
    // Switched to intervals without having one, the scheme goes on listing its single rows.
    EXPECT_EQ(Liste(*schema), Nummern({200, 300, 900}));

    host.Kreis().SetFmtErgZeilen(2); // key figures come in bold
    // Remove takes a position and not a number: at position 2 stands row 900, which is then put
    // back at the front.
    EXPECT_EQ(schema->Remove(2), 0);
    EXPECT_EQ(schema->Add(900, 0), 0);
    // Add refuses a row that is already listed.
    EXPECT_EQ(schema->Add(900), -1);
    // Bold comes from the setting of the unit made above, as Add was given no flags.
    EXPECT_EQ(schema->Eintraege()[0], (TKostLayoutSchema::Eintrag{900, TKostLayoutSchema::Fett, 0}));
    // The order is 900, 200, 300 at this point. Moving the last entry up by 10 stops at the top
    // and gives 300, 900, 200; Down(0) then swaps the first two, hence 900, 300, 200 below. There
    // is no position 3, and the last entry cannot go down, so both of these answer -1.
    EXPECT_EQ(schema->Up(2, 10), 2);
    EXPECT_EQ(schema->Up(3, 1), -1);
    EXPECT_EQ(schema->Down(2), -1);
    EXPECT_EQ(schema->Down(0), 0);
    EXPECT_EQ(Liste(*schema), Nummern({900, 300, 200}));

    intervalle->FillIntervalleByString("1;2;3");
    // Unlike Up and Down, these methods answer with the new position. From 1, 2, 3 the last goes
    // to the front (3, 1, 2), then the first goes down by one (1, 3, 2). The last one cannot move
    // further and keeps position 2, where Down would have answered -1.
    EXPECT_EQ(intervalle->UpIntervall(2, 5), 0);
    EXPECT_EQ(intervalle->UpIntervall(3, 1), -1);
    EXPECT_EQ(intervalle->DownIntervall(0), 1);
    EXPECT_EQ(intervalle->DownIntervall(2), 2);
    EXPECT_EQ(intervalle->GetListIntervalle().front().von, 1u);
}

// A copy of a built-in one shows the same, also when another cost centre is settled later.
TEST_F(Schemen, AreCopiedWithTheLinesThatTheyComeTo) {
    Aendere(Stelle(30), [](TKostStelle& stelle) { stelle.SetAbgerechnet(true, {2024, 6, 30}); });
    // zeilen is what the copy lists at first, with 30 settled; danach is what it lists once 20 is
    // settled as well. A copy of the unsettled ones shrinks from 10, 20 to 10, so it keeps the
    // rule and not a fixed list. The copy of GesamtZuerst is expected without the line of the
    // total.
    const struct {
        std::int32_t typ;
        std::uint32_t eingebautes;
        Nummern zeilen, danach;
    } faelle[] = {
        {TKostLayoutSchema::Stellen, TKostLayoutSchema::AlleStellen, {10, 20, 30}, {10, 20, 30}},
        {TKostLayoutSchema::Stellen, TKostLayoutSchema::NichtAbgerechnete, {10, 20}, {10}},
        {TKostLayoutSchema::Stellen, TKostLayoutSchema::Abgerechnete, {30}, {20, 30}},
        {TKostLayoutSchema::Stellen, TKostLayoutSchema::GesamtZuerst, {10, 20, 30}, {10, 20, 30}},
        {TKostLayoutSchema::Zeilen, TKostLayoutSchema::KostenartenUndUmlagen, {100, 200}, {100, 200}},
        {TKostLayoutSchema::Zeilen, TKostLayoutSchema::Statistikzeilen, {300}, {300}},
    };
    // Keeps the copies in the order of faelle, because they are expanded a second time at the end
    // and matched by index.
    std::vector<Ref<TKostLayoutSchema>> kopien;
    for (const auto& fall : faelle) {
        const auto eingebautes = MakeRef<TKostLayoutSchema>(fall.eingebautes, fall.typ, host.Kreis());
        TKostLayoutSchemen alle(host.Kreis(), fall.typ);
        // The first free number is asked for again for each copy, so that several copies of the
        // same typ can be stored next to each other.
        ASSERT_EQ(
            alle.CreateLayoutSchemaForDB(*eingebautes, alle.GetFirstFreeNr(), kopien.emplace_back().Out()),
            0);
        EXPECT_EQ(Liste(*kopien.back()), fall.zeilen) << fall.eingebautes;
    }
    Ref<TKostStelle> stelle;
    ASSERT_EQ(host.Kreis().GetStelle(stelle.Out(), 20), 0);
    Aendere(stelle, [](TKostStelle& neue) { neue.SetAbgerechnet(true, {2024, 7, 31}); });
    for (std::size_t i = 0; i < kopien.size(); ++i)
        EXPECT_EQ(Liste(*kopien[i]), faelle[i].danach) << faelle[i].eingebautes;
}

// Schemes answer -2 when a number is in use and -1 when it belongs to the built-in ones from 1000.
// Definitions may use 1000, and answer -1 both for a number in use and for one that is too large.
TEST_F(Schemen, RefuseNumbersInUseOrBuiltIn) {
    Neu(3, TKostLayoutSchema::Stellen);
    TKostLayoutSchemen stellen(host.Kreis(), TKostLayoutSchema::Stellen);
    TKostSpaltenSchemen spalten(host.Kreis());
    TKostAuswertungen auswertungen(host.Kreis());
    Ref<TKostLayoutSchema> schema;
    Ref<TKostSpaltenSchema> spaltenschema;
    Ref<TKostAuswertung> auswertung;
    EXPECT_EQ(stellen.CreateLayoutSchema(3, schema.Out()), -2);
    EXPECT_EQ(stellen.CreateLayoutSchema(1000, schema.Out()), -1);
    EXPECT_EQ(spalten.CreateSpaltenSchema(3, spaltenschema.Out()), 0);
    EXPECT_EQ(spalten.CreateSpaltenSchema(3, spaltenschema.Out()), -2);
    EXPECT_EQ(spalten.CreateSpaltenSchema(1000, spaltenschema.Out()), -1);
    EXPECT_EQ(auswertungen.CreateAuswertung(1000, auswertung.Out()), 0);
    EXPECT_EQ(auswertungen.CreateAuswertung(1000, auswertung.Out()), -1);
    // Numbers of this size are kept for definitions put together from built-in schemes, such as
    // 101'002'003 further down.
    EXPECT_EQ(auswertungen.CreateAuswertung(100'000'000, auswertung.Out()), -1);
    // The reference was filled by the first creation; a refused one leaves it empty.
    EXPECT_FALSE(auswertung);
}

// Without an alternative plan there is nothing to choose. As soon as one exists, the list also
// offers -1 with a blank name and 0 for the original plan.
TEST_F(Schemen, OfColumnsOfferThePlanAlternatives) {
    const TKostSpaltenSchemen schemen(host.Kreis());
    EXPECT_THAT(schemen.GetAlternativPlaene(), IsEmpty());
    Alternativplan ausbau;
    ausbau.name = "Ausbau";
    ASSERT_EQ(host.Project().CreateSimulation(ausbau, 3), 0);
    std::vector<std::pair<std::int32_t, PtString>> plaene;
    for (const auto& plan : schemen.GetAlternativPlaene()) plaene.emplace_back(plan.id, plan.kurzBez);
    EXPECT_THAT(plaene, ElementsAre(std::pair(-1, " "), std::pair(0, "Orig."), std::pair(3, "Ausbau")));
}

TEST_F(Schemen, OfColumnsTakeTheirTitlesAlong) {
    Ref<TKostSpaltenSchema> schema;
    ASSERT_EQ(TKostSpaltenSchemen(host.Kreis()).CreateStandardSchemen(), 0);
    ASSERT_EQ(TKostSpaltenSchemen(host.Kreis()).Get(1, schema.Out()), 0);
    EXPECT_EQ(schema->Spalten().size(), 11u);
    Aendere(schema, [](TKostSpaltenSchema& neu) {
        // Positions apply to the state after the previous step: column 2 gets its title and moves
        // to the front, so position 1 is then the column that used to be first.
        EXPECT_EQ(neu.ChangeSpalte(2, [](sSpalte& spalte) { spalte.fremdtitel1.Set(0, "Delta"); }), 0);
        EXPECT_EQ(neu.MoveSpalte(2, -2), 0);
        EXPECT_EQ(neu.SetIstPlan(1, "*RF", 0), 0);
    });
    schema.Clear();
    host.Restart();
    ASSERT_EQ(TKostSpaltenSchemen(host.Kreis()).Get(1, schema.Out()), 0);
    EXPECT_EQ(schema->Spalten()[0].Titel(0, 0), "Delta");
    // With -1 the column gives its ordinary title, which the foreign one set above has not
    // replaced.
    EXPECT_EQ(schema->Spalten()[0].Titel(0, -1), "Diff.");
    EXPECT_EQ(schema->Spalten()[1].op[0].wertart, 0x2013);
    EXPECT_EQ(schema->Spalten()[2].op[0].alternative, -1);
    Aendere(schema, [](TKostSpaltenSchema& neu) { neu.SetBezeichnung("Neu"); });
    // Changing the name alone must not lose the columns in storage.
    EXPECT_EQ(schema->Spalten().size(), 11u);

    // A copy compares with the same rows; the area that is 100 % belongs to its unit.
    Aendere(schema, [](TKostSpaltenSchema& neu) {
        neu.SetVergleichsZeile(100);
        neu.SetBasisBereich(90);
    });
    // Unit 0 is the one the scheme comes from, unit 1 is another. The row number is carried over
    // to both, the area 90 just within its own unit; elsewhere it becomes 0.
    for (const std::int32_t kreis : {0, 1}) {
        Ref<TKostSpaltenSchema> kopie;
        ASSERT_EQ(TKostSpaltenSchemen(host.Kreis(kreis)).CreateSpaltenSchema(5, kopie.Out()), 0);
        Aendere(kopie, [&](TKostSpaltenSchema& neu) { EXPECT_EQ(neu.CopyData(*schema, false), 0); });
        EXPECT_EQ(kopie->Spalten().size(), 11u);
        EXPECT_EQ(kopie->GetVergleichsZeile(), 100u);
        EXPECT_EQ(kopie->GetBasisBereich(), kreis == 0 ? 90u : 0u);
        constexpr std::uint32_t eingebautes = 1000;
        EXPECT_EQ(kopie->CopyData(TKostSpaltenSchema(eingebautes), false), -1);
    }
}

// A user builds a column from the lists that the host shows him: what was earned above the plan this year, in
// tens.
TEST_F(Schemen, OfColumnsAreBuiltFromChoiceLists) {
    Ref<TKostSpaltenSchema> schema;
    ASSERT_EQ(TKostSpaltenSchemen(host.Kreis()).CreateSpaltenSchema(5, schema.Out()), 0);
    // One choice list together with the means to test it: text gives the entry at a position and
    // fails past the end, waehle sets an entry in the column, and gewaehlt reads the text back
    // from the column. texte is the expected content, and unsere the entry left set for the
    // calculation at the end.
    struct Auswahl {
        std::int32_t anzahl;
        std::function<Status(std::int32_t position, PtString& text)> text;
        std::function<Status(TKostSpaltenSchema& schema, const PtString& text)> waehle;
        std::function<Status(const sSpalte& spalte, PtString& text)> gewaehlt;
        std::vector<PtString> texte;
        const char* unsere;
    };
    const Auswahl listen[] = {
        {GetSpalteAnzahlWertart(),
         [](std::int32_t i, PtString& text) {
             // This list also delivers a long text, which is dropped here so that the function has
             // the same form as the others.
             PtString lang;
             return GetSpalteIdxWertart(i, text, lang);
         },
         [](auto& neu, const PtString& text) { return neu.SetWert(0, text); },
         [](const sSpalte& spalte, PtString& text) { return GetSpalteBezWertart(spalte.art, text); },
         {"Wert", "Ist Ab%", "ZL %", "ZL2 %", "x/Basis", "Ges %", "+", "-", "x", ":", "%", "Abw%", "Leer"},
         "-"},
        {GetSpalteAnzahlIPS(),
         GetSpalteIdxIPS,
         [](auto& neu, const PtString& text) { return neu.SetIstPlan(0, text, 1); },
         [](const sSpalte& spalte, PtString& text) { return GetSpalteBezIPS(spalte.op[1].wertart, text); },
         {"Ist", "Plan", "Soll", "negProg", "posProg", "Trend(lin)", "PlanFort.", "Trend%", "Flex. Progn.",
          "TrendØ", "*negProg", "*posProg", "*Trend(%)", "*RF"},
         "Plan"},
        {4,
         GetSpalteIdxBetrMenge,
         [](auto& neu, const PtString& text) { return neu.SetBetragMenge(0, text, 0); },
         [](const sSpalte& spalte, PtString& text) {
             return GetSpalteBezBetrMenge(spalte.op[0].betrag, text);
         },
         {"Betrag", "fix", "variabel", "Menge"},
         "Betrag"},
        {GetSpalteAnzahlPeriode(),
         GetSpalteIdxPeriode,
         [](auto& neu, const PtString& text) {
             // The period has to be set for both operands, or actual and plan would cover
             // different times. Unlike ||, the operator |= runs both calls.
             return neu.SetPeriode(0, text, 0) |= neu.SetPeriode(0, text, 1);
         },
         [](const sSpalte& spalte, PtString& text) {
             return GetSpalteBezPeriode(spalte.op[1].zeitraum, text);
         },
         {"Monat", "lfd.Jahr", "Jahr", "gesamt", "Mittelw.", "Quartal", "Restjahr"},
         "lfd.Jahr"},
        {GetSpalteAnzahlMonat(),
         GetSpalteIdxMonat,
         [](auto& neu, const PtString& text) { return neu.SetMonat(0, text, 0); },
         [](const sSpalte& spalte, PtString& text) { return GetSpalteBezMonat(spalte.op[0].monat, text); },
         {"lfd.Monat", "1.Monat", "12.Monat"},
         "lfd.Monat"},
        {GetSpalteAnzahlFaktor(),
         GetSpalteIdxFaktor,
         [](auto& neu, const PtString& text) { return neu.SetPotenz(0, text); },
         [](const sSpalte& spalte, PtString& text) { return GetSpalteBezFaktor(spalte.potenz, text); },
         {"/1", "/10", "/100", "/1000"},
         "/10"},
        {GetSpalteAnzahlGraphicMode(),
         GetSpalteIdxGraphicMode,
         [](auto& neu, const PtString& text) { return neu.SetGrafik(0, text); },
         [](const sSpalte& spalte, PtString& text) { return GetSpalteBezGraphicMode(spalte.grafik, text); },
         {"keine", "Grafik"},
         "keine"}};
    Aendere(schema, [&](TKostSpaltenSchema& neu) {
        neu.AddSpalte();
        for (const Auswahl& liste : listen) {
            std::vector<PtString> texte;
            // The position is the number of texts collected so far, so the loop moves on through
            // the push_back at its end and stops at the first position that gives no text.
            for (PtString text; liste.text(static_cast<std::int32_t>(texte.size()), text).Ok();) {
                // Every text offered must be accepted, and must come back unchanged from the
                // column.
                EXPECT_EQ(liste.waehle(neu, text), 0);
                PtString gewaehlt;
                EXPECT_EQ(liste.gewaehlt(neu.Spalten()[0], gewaehlt), 0);
                EXPECT_EQ(gewaehlt, text);
                texte.push_back(text);
            }
            EXPECT_EQ(texte, liste.texte);
            EXPECT_EQ(texte.size(), static_cast<std::size_t>(liste.anzahl));
            // The loop has left the last entry of the list in the column, so our own choice has to
            // be set after it.
            EXPECT_EQ(liste.waehle(neu, liste.unsere), 0);
        }
        EXPECT_EQ(neu.SetWert(1, "Wert"), -1) << "there is one column";
    });
    schema.Clear();
    host.Restart();
    ASSERT_EQ(TKostSpaltenSchemen(host.Kreis()).Get(5, schema.Out()), 0);
    const TKostSpaltenCalc calc(host.Kreis(), {2024, 3, 31});
    // Actual minus plan for the year up to March in row 100 of cost centre 10, divided by ten: 400
    // / 10 = 40.
    EXPECT_EQ(calc.CalcSpalte(schema->Spalten().at(0), 0, 100, 10).wert, (3300 - 2900) / 10);
}

// A colleague takes it as a basis for his own.
TEST_F(Schemen, AndOneDefinitionIsCopiedAndChanged) {
    const auto original = Speichere(1, {100, 900}, {10, 20}, {Spalte(ArtWert, Wertart::Ist)});
    Aendere(original, [](TKostAuswertung& neu) {
        neu.SetBezeichnung("Monatsbericht");
        neu.SetDruckVariante(2);
    });
    TKostAuswertungen alle(host.Kreis());
    Ref<TKostAuswertung> kopie;
    ASSERT_EQ(alle.CreateAuswertung(2, kopie.Out()), 0);
    const auto andere = Neu(7, TKostLayoutSchema::Zeilen);
    Aendere(andere, [](TKostLayoutSchema& neu) { neu.AddTail({200}); });
    Aendere(kopie, [&](TKostAuswertung& neu) { EXPECT_EQ(neu.CopyData(*original), 0); });
    // Fetches the definition by its number and runs a report on it, so that what is compared is
    // the printed text and not the fields of the objects at hand.
    const auto gezeigt = [&](std::uint32_t nummer) {
        Ref<TKostAuswertung> auswertung;
        EXPECT_EQ(alle.Get(nummer, auswertung.Out()), 0);
        TKoAUebersichtReportDescr bericht(host.Kreis(), auswertung.Get(), {2024, 3, 31}, 0);
        EXPECT_EQ(bericht.Init(), 0);
        return Text(bericht);
    };
    EXPECT_EQ(kopie->GetBezeichnung(), "Monatsbericht");
    EXPECT_EQ(kopie->GetDruckVariante(), 2);
    // Taken before the copy is changed. It serves first to show that the copy prints the same, and
    // later that the original still does.
    const std::vector<PtString> bisher = gezeigt(1);
    EXPECT_EQ(gezeigt(2), bisher);
    Aendere(kopie, [&](TKostAuswertung& neu) {
        neu.SetBezeichnung("Materialbericht");
        // Replaces just the row scheme; cost centres and columns stay as copied. The original
        // keeps its own rows, because the copy now refers to another scheme and nothing in the
        // shared one was edited.
        neu.SetSchemen(andere.Get(), nullptr, nullptr);
    });
    EXPECT_THAT(gezeigt(2), testing::Contains("10;Fertigung;600"));
    EXPECT_EQ(gezeigt(1), bisher);
    EXPECT_EQ(original->GetBezeichnung(), "Monatsbericht");
}

TEST_F(Schemen, AndDefinitionsAreCopiedToAnotherUnit) {
    // Row scheme 5 is used by the definitions below. The interval scheme 8 is used by none of
    // them, and is still expected in the other unit under the same number.
    const auto zeilen = Neu(5, TKostLayoutSchema::Zeilen), intervalle = Neu(8, TKostLayoutSchema::Stellen);
    Aendere(zeilen, [](TKostLayoutSchema& neu) { neu.AddTail({100}); });
    Aendere(intervalle, [](TKostLayoutSchema& neu) {
        neu.SetBezeichnung("Standard");
        neu.SetIntervallAt(0, {1, 99});
    });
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
    // The third definition has neither schemes nor a category, so it is missing from the count
    // while the collection is narrowed to the category.
    Ref<TKostAuswertung> unfertig;
    ASSERT_EQ(eins.CreateAuswertung(3, unfertig.Out()), 0);
    eins.SetKategorie(kategorie->GetNummer());
    EXPECT_EQ(eins.GetNum(), 2);
    Ref<TKostAuswertung> gewaehlt;
    // Positions count within the chosen category and start at 0, so 1 is the second and last one.
    EXPECT_EQ(eins.GetAt(gewaehlt.OutObject(), 1), 0);
    EXPECT_EQ(gewaehlt->GetNummer(), 2u);
    EXPECT_NE(eins.GetAt(gewaehlt.OutObject(), 2), 0);
    // 0 lifts the restriction again; all three definitions are expected in the copy.
    eins.SetKategorie(0);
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
    // A second copy is refused, as the numbers exist there already, and the three definitions
    // remain.
    EXPECT_NE(zwei.CreateCopy(eins), 0);
    EXPECT_EQ(zwei.GetNum(), 3);
    Ref<TKostLayoutSchema> bereich;
    ASSERT_EQ(TKostLayoutSchemen(host.Kreis(1), TKostLayoutSchema::Stellen).Get(8, bereich.Out()), 0);
    EXPECT_EQ(bereich->GetBezeichnung(), "Standard");
    EXPECT_TRUE(bereich->IsIntervall());
    EXPECT_THAT(bereich->GetListIntervalle(), ElementsAre(TKostLayoutSchema::Intervall{1, 99}));

    // All of one, or nothing.
    Ref<TKostLayoutSchema> schema;
    ASSERT_EQ(TKostLayoutSchemen(host.Kreis(1), TKostLayoutSchema::Zeilen).Get(5, schema.Out()), 0);
    // Gives the row scheme of the second unit another number, so that scheme 5, which the original
    // refers to, has no counterpart there.
    Aendere(schema, [](TKostLayoutSchema& neu) { neu.SetNummer(6); });
    Ref<TKostAuswertung> original;
    ASSERT_EQ(eins.Get(1, original.Out()), 0);
    ASSERT_EQ(zwei.Get(3, kopie.Out()), 0);
    EXPECT_EQ(kopie->CopyData(*original), -1);
    EXPECT_THAT(host.log.Texts(), ElementsAre("Zeilenschema existiert nicht."));
    EXPECT_EQ(kopie->GetBezeichnung(), "");
    // The column scheme does exist in that unit and is still not taken over, nor is the name: the
    // copy fails before anything is changed.
    EXPECT_FALSE(kopie->Spalten());

    // The number is read in groups of three digits, each added to 1000: 101 gives row scheme 1101,
    // 002 cost centre scheme 1002 and 003 column scheme 1003. Such a definition is not stored and
    // has number 0.
    ASSERT_EQ(eins.Get(101'002'003, kopie.Out()), 0);
    EXPECT_EQ(kopie->Zeilen()->GetNummer(), 1101u);
    EXPECT_EQ(kopie->Stellen()->GetNummer(), 1002u);
    EXPECT_EQ(kopie->Spalten()->GetNummer(), 1003u);
    EXPECT_EQ(kopie->GetNummer(), 0u);
}

// The lines of the evaluation scheme become a row scheme for the definitions. The hidden row 200
// and the unknown 555 are left out, and bold, spacing and graphic group of 900 turn into flags of
// its entry.
TEST_F(Schemen, OfANewUnitShowAnEvaluationScheme) {
    Bwa bwa;
    BwaZeile& rohertrag = bwa.Add(900);
    rohertrag.fett = true;
    rohertrag.grafik = rohertrag.abstand = 1;
    bwa.Add(100);
    bwa.Add(200).versteckt = true;
    bwa.Add(555); // the unit has no such row
    TKostAuswertungen alle(host.Kreis());
    Ref<TKostAuswertung> auswertung;
    ASSERT_EQ(alle.CreateAuswertung(2, auswertung.Out()), 0); // somebody's own
    for (int i = 0; i < 2; ++i) {                             // the second time finds all there
        ASSERT_EQ(alle.CreateCopy(bwa), 0);
        EXPECT_EQ(alle.GetNum(), 3);
    }
    ASSERT_EQ(alle.Get(3, auswertung.Out()), 0);
    EXPECT_EQ(auswertung->GetBezeichnung(), "Plan-Monatsvergleich");
    EXPECT_EQ(auswertung->Spalten()->GetNummer(), 3u);
    EXPECT_EQ(auswertung->Zeilen()->GetBezeichnung(), "Kurzfristige Erfolgsrechnung");
    using Layout = TKostLayoutSchema;
    EXPECT_THAT(auswertung->Zeilen()->Eintraege(),
                ElementsAre(Layout::Eintrag{900, Layout::Fett | Layout::Abstand | Layout::Grafikgruppe1, 0},
                            Layout::Eintrag{100, 0, 0}));
    EXPECT_EQ(auswertung->Stellen()->GetBezeichnung(), "Standard");
    EXPECT_EQ(Liste(*auswertung->Stellen()), Nummern({10, 20, 90}));
    ASSERT_EQ(alle.Get(2, auswertung.Out()), 0);
    // Number 2 was taken, so the definition there stays untouched and empty, while the new ones
    // stand at 1 and 3.
    EXPECT_FALSE(auswertung->Zeilen());

    // One stays offered for the list.
    EXPECT_EQ(alle.ResetAllRelevantFlags(true, false, 3), 0);
    ASSERT_EQ(alle.GetDefault(auswertung.Out(), Kostenstellenliste), 0);
    EXPECT_EQ(auswertung->GetNummer(), 3u);
    ASSERT_EQ(alle.GetDefault(auswertung.Out(), Kostenstellenuebersicht), 0);
    EXPECT_EQ(auswertung->GetNummer(), 1u);
}

// A disk that fails once, at any of the tables.
TEST_F(Schemen, OfANewUnitAreWholeOrNotThere) {
    const char* const tabellen[] = {"AuswSchemaSpalten", "AuswSchemaSpalte", "AuswSchemaArtStellen",
                                    "AuswSchemaArtStelle", "AuswSchema"};
    // Makes a std::string of each name, so that it can be joined with the text of the statement.
    for (const std::string tabelle : tabellen) {
        SCOPED_TRACE(tabelle);
        // In SQLite, FAIL stops the statement but keeps the changes made before it and leaves the
        // transaction open. Rows already written to earlier tables therefore vanish only if
        // CreateStandard takes them back itself.
        host.Sql("CREATE TRIGGER Defekt BEFORE INSERT ON " + tabelle +
                 " BEGIN SELECT RAISE(FAIL, 'disk I/O error'); END");
        EXPECT_NE(TKostAuswertungen(host.Kreis()).CreateStandard(), 0);
        // Has to go before the next pass, which creates a trigger of the same name, and before the
        // final creation that should succeed.
        host.Sql("DROP TRIGGER Defekt");
        EXPECT_EQ(TKostAuswertungen(host.Kreis()).GetNum(), 0);
        EXPECT_EQ(TKostSpaltenSchemen(host.Kreis()).GetNum(), 0);
    }
    ASSERT_EQ(TKostAuswertungen(host.Kreis()).CreateStandard(), 0);
    TKostAuswertungen alle(host.Kreis());
    EXPECT_EQ(alle.GetNum(), 3);
    for (const Ref<TKostAuswertung>& auswertung : Walk<TKostAuswertung>(alle)) {
        // Stops here if a part is missing, because the lines below use the schemes without asking.
        ASSERT_TRUE(auswertung->Zeilen() && auswertung->Stellen() && auswertung->Spalten());
        EXPECT_EQ(Liste(*auswertung->Stellen()), Nummern({10, 20, 90}));
        EXPECT_FALSE(auswertung->Spalten()->Spalten().empty());
    }
}

// Each case is a set of named values as a request would bring them, and the cost centres and rows
// that must come out of it.
TEST_F(Schemen, FollowARequest) {
    ASSERT_EQ(TKostSpaltenSchemen(host.Kreis()).CreateStandardSchemen(), 0);
    TKostAuswertungen alle(host.Kreis());
    struct Fall {
        const char* was;
        std::vector<std::pair<const char*, const char*>> wunsch;
        Nummern stellen, zeilen;
    };
    // The range 15 to 99 finds 20 and 90 but not 10. Where both a row and a row scheme are given,
    // the scheme wins: koa 100 with koaschema 1001 lists 300. A kst of -1 gives way to the scheme
    // 1000, while koa -1 without a scheme leaves no rows. In the last case 20 has 70 in row 100
    // and is below 100.5; 10 with 1200 and 90 with 1270 are not.
    const Fall faelle[] = {
        {"a range",
         {{"auswahl", "2"}, {"kstvon", "10"}, {"kstbis", "20"}, {"koa", "100"}, {"spaltenschema", "1"}},
         {10, 20},
         {100}},
        {"single numbers",
         {{"auswahl", "1"}, {"kst", "20"}, {"koa", "200"}, {"spaltenschema", "1"}},
         {20},
         {200}},
        {"numbers that are none",
         {{"auswahl", "1"},
          {"kstmodus", "-1"},
          {"kst", "-1"},
          {"kstschema", "1000"},
          {"koamodus", "1"},
          {"koa", "-1"},
          {"spaltenschema", "1"}},
         {10, 20},
         {}},
        {"a range with a scheme of rows",
         {{"auswahl", "2"},
          {"kstvon", "15"},
          {"kstbis", "99"},
          {"koa", "100"},
          {"koaschema", "1001"},
          {"spaltenschema", "1"}},
         {20, 90},
         {300}},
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
    // The requests carry no date for the limit. With March as the booking month, the values of row
    // 100 are the ones used in the tests above.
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

TEST_F(Schemen, FollowARequestOnWhatIsThere) {
    ASSERT_EQ(TKostSpaltenSchemen(host.Kreis()).CreateStandardSchemen(), 0);
    TKostAuswertungen alle(host.Kreis());
    const auto stellen = Neu(3, TKostLayoutSchema::Stellen);
    Aendere(stellen, [](TKostLayoutSchema& neu) { neu.SetIntervallAt(0, {1, 99}); });
    Ref<TKostAuswertung> auswertung;
    ASSERT_EQ(alle.CreateAuswertung(1, auswertung.Out()), 0);
    // Just the cost centres are set, so the definition has neither rows nor columns of its own
    // when the requests arrive.
    Aendere(auswertung, [&](TKostAuswertung& neu) { neu.SetSchemen(nullptr, stellen.Get(), nullptr); });
    ASSERT_EQ(host.Project().SetBuMonate({2024, 3, 1}, PtDate(0)), 0);

    QZXMLItem wunsch("item");
    for (const auto& [name, wert] :
         {std::pair("koagrenzwert", "100"), {"grenzwert", "100"}, {"vergleich", "1"}})
        wunsch.AddItem(name, wert);
    // The reference already holds definition 1, so the limit is applied to its intervals: 10 and
    // 90 are above 100 in row 100, and 20 with 70 is not.
    EXPECT_EQ(alle.GetAndConfigFromXML(auswertung, &wunsch, Kostenstellenliste), 0);
    EXPECT_EQ(Liste(*auswertung->Stellen()), Nummern({10, 90}));
    Ref<TKostAuswertung> erste; // a limit is for the definition that was asked for
    // An empty reference gets a definition from the collection. Its list is complete, so the limit
    // set through auswertung has not reached it either.
    EXPECT_EQ(alle.GetAndConfigFromXML(erste, &wunsch, Kostenstellenliste), 0);
    EXPECT_EQ(Liste(*erste->Stellen()), Nummern({10, 20, 90}));

    // Neither number belongs to a definition. The request still succeeds and comes back to the one
    // that exists, recognised by its cost centre scheme 3.
    for (const char* const nummer : {"-1", "5"}) {
        QZXMLItem andere("item");
        andere.AddItem("auswahl", "1");
        andere.AddItem("auswertungsnummer", nummer);
        EXPECT_EQ(alle.GetAndConfigFromXML(auswertung, &andere, Kostenstellenliste), 0);
        EXPECT_EQ(auswertung->Stellen()->GetNummer(), 3u);
    }
    EXPECT_EQ(alle.GetAndConfigFromXML(auswertung, nullptr, Kostenstellenliste), -1);
}

// Its only cost centre is meant, whether a request says so or not.
TEST(KompaktesProjekt, NeedsNoSchemeOfCostCentres) {
    // Uses a host of its own and not the fixture, because the unit must have exactly one cost
    // centre.
    KostHost host;
    Ref<TKostStelle> stelle;
    ASSERT_EQ(host.Kreis().GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), 1), 0);
    ASSERT_EQ(host.Project().SetCompactModus(true), 0);
    QZXMLItem wunsch("item");
    wunsch.AddItem("auswahl", "1");
    Ref<TKostAuswertung> auswertung;
    ASSERT_EQ(TKostAuswertungen(host.Kreis()).GetAndConfigFromXML(auswertung, &wunsch, Kostenstellenliste),
              0);
    // The request names no cost centres, yet a scheme for them must be there before it is expanded
    // below.
    ASSERT_TRUE(auswertung->Stellen());
    ASSERT_EQ(auswertung->Stellen()->Initialize(Kostenstellenliste, PtDate(0), PtDate(0)), 0);
    ASSERT_EQ(auswertung->Stellen()->GetListIncl().size(), 1u);
}

TEST(Berichtsnamen, FindTheKindOfAReport) {
    // A known name may stand inside a longer text, as with "x DWKStUebersicht y". The longer name
    // must win over a shorter one it contains: DWPrognosevergleich is 20 and not 7. ABCPortfolio
    // is not found behind a prefix, so DWABCPortfolio gives 0, the answer for unknown and empty
    // names.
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
    // Numbers outside the known range give an empty name, below as well as above.
    EXPECT_EQ(ControlReportName(-1), "");
    EXPECT_EQ(ControlReportName(40), "");
}
