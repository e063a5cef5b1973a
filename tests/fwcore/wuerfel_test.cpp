/*
 * Checks the cube, which answers questions about a client's figures by area, a fiscal year with
 * its booking circles. A test fills the accounting of the host, loads an area and asks the cube
 * for a named TDataInterface, which then gives values, accounts, names and postings. The area also
 * holds the current month, on which offsets and unset periods rest. Views and the client's cost
 * accounting are tested on top of this, as is the life of an interface beyond its cube.
 */
#include "fwcore/abstractbeleg.h"
#include "fwcore/ansichten.h"
#include "fwcore/wuerfel.h"
#include "fwcore/wuerfelansicht.h"
#include "testing/testhost.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

// The accounting and the areas are both addressed by this client number, so data filed under
// another one would not be found.
constexpr std::uint32_t mandant = 10010;
constexpr std::uint32_t ersterKreis = 1;

TIdentifikation Kennzahl(std::int32_t schema, std::int32_t nummer) {
    TIdentifikation zelle;
    zelle.SetKennzahl(schema, nummer);
    return zelle;
}

// A client whose fiscal years begin in July, looked at in June 2025, the last month.
class Wuerfel : public testing::Test {
protected:
    // A posting begins with period, account and amount; period 1 is July, and 13 and above are
    // closing entries. The last one, 1e6, belongs to booking circle 2 and must not turn up in any
    // sum for circle 1. The series hold the figure as it stood at each period, so they are read
    // and not added up.
    Wuerfel() {
        buchhaltung.stamm[mandant].jahre = {{{2023, 7, 1}, {2024, 6, 30}}, {{2024, 7, 1}, {2025, 6, 30}}};
        buchhaltung.stamm[mandant].namen = {
            {{2, 4100}, "Löhne"},     {{2, 4200}, "Miete"},        {{2, 8400}, "Erlöse"},
            {{1, 20}, "Forderungen"}, {Kennzahl(3, 0), "Analyse"}, {Kennzahl(3, 3001), "Forderungen L.u.L."},
        };
        vorjahr.buchungen = {{12, 4200, 700}};
        jahr.buchungen = {
            {1, 4200, 800},  {12, 4200, 810.5}, {12, 4200, 9.5},
            {13, 4200, 100}, {14, 4200, -30},   {12, 8400, -5000},
            {1, 4711, 55},   {0, 1400, 20000},  {12, 4200, 1e6, {}, PtDate(0), {}, {}, 2},
        };
        jahr.reihen = {
            {Kennzahl(3, 3001), AddWertart::Ist, {{1, 100}, {2, 200}, {12, 1200}}},
            {Kennzahl(3, 3001), AddWertart::Plan, {{12, 1300}}},
            {{1, 20}, AddWertart::Ist, {{12, 500}, {13, 450}}},
        };
    }

    // Loads the area of June 2025 and remembers it in bereich, which tests use afterwards. Loading
    // the same year again moves its month back to June.
    Ref<TDataInterface> Open(const char* name) {
        Ref<TDataInterface> source;
        bereich = wuerfel->LoadBereich(mandant, {2025, 6, 30}, ersterKreis);
        EXPECT_NE(bereich, 0u);
        EXPECT_TRUE(wuerfel->GetDataInterface(bereich, name, source.Out()).Ok());
        return source;
    }

    // Members are made in this order: vorjahr and jahr refer into the accounting of the host, so
    // host has to come first. The cube is made after it and released before it.
    TestHost host;
    Musterbuchhaltung& buchhaltung = host.fibu;
    Rechnungswesen::Jahresdaten& vorjahr = buchhaltung.jahre[{mandant, {2023, 7, 1}}];
    Rechnungswesen::Jahresdaten& jahr = buchhaltung.jahre[{mandant, {2024, 7, 1}}];
    Ref<TWuerfel> wuerfel = MakeRef<TWuerfel>();
    std::uint32_t bereich = 0;
};

TEST_F(Wuerfel, AnswersEachCellAsTheAccountingKnowsIt) {
    constexpr std::int32_t leer = TDataInterface::NichtsDa;
    constexpr std::int32_t unmoeglich = TDataInterface::Unmoeglich;
    // Day 0 marks the period as absolute. Modus 0 asks for the amount of a single month, 2 for the
    // figure reached up to it.
    const auto ask = [](std::int32_t periode, AddWertart art = AddWertart::Ist, std::int32_t versatz = 0,
                        std::int32_t modus = 0, std::int32_t betrag = 1) {
        WerteDefinition frage;
        frage.periodenModus = modus;
        frage.betragsArt = betrag;
        frage.jahrVersatz = versatz;
        frage.wertArt = static_cast<std::int32_t>(art);
        frage.periode = {2025, periode, 0};
        return frage;
    };
    const TIdentifikation miete{2, 4200};
    const TIdentifikation forderungen = Kennzahl(3, 3001);
    const TIdentifikation bilanz{1, 20};

    // June is 810.5 + 9.5 = 820, without the 1e6 of the other circle. Period 15 adds the closing
    // entries: 820 + 100 - 30 = 890. For the key figure, 14 falls back on the last value there is,
    // 1200 of period 12, while the position has a value for 13 and so gives 450 at 15. An account
    // with postings but no name is known; 9999 has neither and fails.
    const struct {
        const char* what;
        TIdentifikation zelle;
        WerteDefinition frage;
        std::int32_t answer;
        double wert;
    } cases[] = {
        {"the cube's month when nothing is said", miete, {}, 0, 820},
        {"July", miete, ask(1), 0, 800},
        {"no posting in August", miete, ask(2), leer, 0},
        {"closing entries", miete, ask(13), 0, 100},
        {"further closing entries", miete, ask(14), 0, -30},
        {"last month with all closing entries", miete, ask(15), 0, 890},
        {"June of the year before", miete, ask(12, AddWertart::Ist, -1), 0, 700},
        {"a year that does not exist", miete, ask(12, AddWertart::Ist, 1), leer, 0},
        {"accounts have no plan", miete, ask(12, AddWertart::Plan), leer, 0},
        {"nor fixed costs", miete, ask(12, AddWertart::Ist, 0, 0, 3), unmoeglich, 0},
        {"nor quarters", miete, ask(12, AddWertart::Ist, 0, 1), unmoeglich, 0},
        {"posted without a name", {3, 4711}, ask(1), 0, 55},
        {"unknown account", {2, 9999}, ask(1), Status::Failed, 0},
        {"key figure up to August", forderungen, ask(2, AddWertart::Ist, 0, 2), 0, 200},
        {"missing month", forderungen, ask(3, AddWertart::Ist, 0, 2), leer, 0},
        {"year end before closing entries", forderungen, ask(14, AddWertart::Ist, 0, 2), 0, 1200},
        {"plan", forderungen, ask(12, AddWertart::Plan, 0, 2), 0, 1300},
        {"position before closing entries", bilanz, ask(12), 0, 500},
        {"position with closing entries", bilanz, ask(15), 0, 450},
    };
    const auto source = Open("Finanzbuchhaltung");
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        // The -1 must be overwritten even when there is no value, so a caller that overlooks the
        // answer reads 0. NichtsDa says that a valid question has no amount, Unmoeglich that this
        // kind of cell cannot be asked so.
        double wert = -1;
        EXPECT_EQ(source->GetWert(c.zelle, c.frage, wert), c.answer);
        EXPECT_DOUBLE_EQ(wert, c.wert);
    }
}

// 4711 has no name but was posted to, so it belongs to the range. An empty end means the begin
// alone. A reversed range succeeds with an empty list.
TEST_F(Wuerfel, ListsTheAccountsOfARangeAndNamesThem) {
    const auto source = Open("Finanzbuchhaltung");
    const auto list = [&](TIdentifikation von, TIdentifikation bis) {
        std::vector<TIdentifikation> zellen;
        EXPECT_TRUE(source->GetIdentListFromTo(von, bis, zellen).Ok());
        std::vector<double> nummern;
        for (const TIdentifikation& zelle : zellen) nummern.push_back(zelle.Hauptnummer().ToDouble());
        return nummern;
    };
    EXPECT_THAT(list({2, 4100}, {2, 4999}), ElementsAre(4100, 4200, 4711));
    EXPECT_THAT(list({2, 4200}, {2, 4200}), ElementsAre(4200));
    EXPECT_THAT(list({2, 4200}, {}), ElementsAre(4200));
    EXPECT_THAT(list({2, 4200}, {2, 4100}), ElementsAre());

    using Spalte = TDataInterface::TextSpaltenDefinition;
    PtString text;
    EXPECT_TRUE(source->GetTextValue({2, 4200}, text, Spalte::Bezeichnung).Ok());
    EXPECT_EQ(text, "Miete");
    EXPECT_TRUE(source->GetTextValue({2, 4200}, text, Spalte::Nummer).Ok());
    EXPECT_EQ(text, "4200");
    EXPECT_TRUE(source->GetTextValue(Kennzahl(3, 0), text, Spalte::Bezeichnung).Ok());
    EXPECT_EQ(text, "Analyse") << "number 0 names the scheme";
    // A name that isn't found clears the text, so the one read before doesn't linger.
    EXPECT_EQ(source->GetTextValue(Kennzahl(3, 9999), text, Spalte::Bezeichnung), Status::NotFound);
    EXPECT_EQ(text, "");
}

TEST_F(Wuerfel, ShowsThePostingsBehindAnAmount) {
    // The fields behind the amount are the counter account, the date, the number and the text of
    // the posting.
    jahr.buchungen.push_back({12, 4100, 1, 1200, {2025, 6, 5}, "L-7", "Lohn Juni"});
    const auto source = Open("Finanzbuchhaltung");
    const auto amounts = [&](TIdentifikation von, TIdentifikation bis, PtDate monat) {
        TPtrList belege;
        EXPECT_TRUE(source->GetBelegDaten(von, bis, {}, monat, &belege).Ok());
        std::vector<double> found;
        for (TAbstractBeleg* lent : belege.As<TAbstractBeleg>()) {
            // The list holds bare pointers, so each posting is taken over by a Ref, which releases
            // it at the end of the round.
            const auto beleg = Ref<TAbstractBeleg>::Take(lent);
            EXPECT_TRUE(beleg->GetBetrag(found.emplace_back()).Ok());
        }
        return found;
    };
    // The month is a calendar month here, not a period: June 2025 finds period 12, and month 13
    // the first closing entries. June 2024 reaches into the year before, although the area stands
    // in 2025. Across a range the order goes by account, so the 1 of account 4100 comes first
    // though it was added last.
    EXPECT_THAT(amounts({2, 4200}, {2, 4200}, {2025, 6, 0}), ElementsAre(810.5, 9.5));
    EXPECT_THAT(amounts({2, 4200}, {2, 4200}, {2025, 13, 0}), ElementsAre(100));
    EXPECT_THAT(amounts({2, 4000}, {2, 8999}, {2025, 6, 0}), ElementsAre(1, 810.5, 9.5, -5000));
    EXPECT_THAT(amounts({2, 4200}, {2, 4200}, {2024, 6, 0}), ElementsAre(700));

    TPtrList belege;
    ASSERT_TRUE(source->GetBelegDaten({2, 4100}, {2, 4100}, {}, {2025, 6, 0}, &belege).Ok());
    ASSERT_EQ(belege.GetCount(), 1);
    const auto lohn = Ref<TAbstractBeleg>::Take(*belege.As<TAbstractBeleg>().begin());
    PtDate datum{0};
    PtString nummer;
    KontoNummer gegenkonto;
    EXPECT_TRUE(lohn->GetBelegDatum(datum).Ok());
    EXPECT_EQ(datum, PtDate(2025, 6, 5));
    EXPECT_TRUE(lohn->GetNummer(nummer).Ok());
    EXPECT_EQ(nummer, "L-7");
    EXPECT_TRUE(lohn->GetGegenKonto(gegenkonto).Ok());
    EXPECT_EQ(gegenkonto, KontoNummer(1200));
}

TEST_F(Wuerfel, LoadsAnAreaOnceAndKnowsItsYears) {
    // 0 means that there is no area, both before the first load and after a load that failed.
    EXPECT_EQ(wuerfel->GetFirstBereich(), 0u);
    EXPECT_EQ(wuerfel->LoadBereich(mandant, {2030, 1, 1}, ersterKreis), 0u) << "no fiscal year";
    EXPECT_EQ(wuerfel->LoadBereich(4711, {2025, 1, 1}, ersterKreis), 0u) << "no such client";

    // September is the third month of a year that begins in July, hence period 3. A second load
    // within the same year returns the same area but moves its month, here to 12.
    const std::uint32_t erster = wuerfel->LoadBereich(mandant, {2024, 9, 0}, ersterKreis);
    EXPECT_EQ(wuerfel->GetDefaultDefinition().periode, PtDate(0, 3, 0));
    EXPECT_EQ(wuerfel->LoadBereich(mandant, {2025, 6, 30}, ersterKreis), erster);
    EXPECT_EQ(wuerfel->GetDefaultDefinition().periode, PtDate(0, 12, 0));
    EXPECT_NE(wuerfel->LoadBereich(mandant, {2025, 6, 30}, 3), erster) << "other booking circles";
    EXPECT_EQ(wuerfel->GetFirstBereich(), erster);

    PtDate von{0}, bis{0};
    EXPECT_TRUE(wuerfel->GetBereichsWj(erster, von, bis).Ok());
    EXPECT_EQ(von, PtDate(2024, 7, 1));
    EXPECT_TRUE(wuerfel->GetNextWj(erster, von, bis, -1).Ok());
    EXPECT_EQ(bis, PtDate(2024, 6, 30));
    // The step counts from the year of the area and not from the dates passed in. Those now hold
    // 2023/24, whose next year exists, yet the answer is the end of the set.
    EXPECT_EQ(wuerfel->GetNextWj(erster, von, bis, 1), Status::EndOfSet);

    Ref<TDataInterface> source;
    EXPECT_EQ(wuerfel->GetDataInterface(erster, "Lohn", source.Out()), Status::NotFound);
    EXPECT_EQ(wuerfel->GetDataInterface(99, "Bilanz", source.Out()), Status::NotFound);
}

// Two views side by side, on June 2024 and on June 2025.
TEST_F(Wuerfel, EachAreaHasItsOwnMonth) {
    const TIdentifikation miete{2, 4200};
    const std::uint32_t voriger = wuerfel->LoadBereich(mandant, {2024, 6, 30}, ersterKreis);
    Ref<TDataInterface> vorher;
    ASSERT_TRUE(wuerfel->GetDataInterface(voriger, "Finanzbuchhaltung", vorher.Out()).Ok());
    const auto nachher = Open("Finanzbuchhaltung");
    // July 2024 lies in the fiscal year of the second area, so this load moves that area from June
    // 2025 to July 2024. The interface opened before it follows.
    EXPECT_NE(wuerfel->LoadBereich(mandant, {2024, 7, 31}, ersterKreis), voriger);

    // Without an offset the period stays unset and the month of the area applies. TagVersatz marks
    // the number as a distance in months. The status is dropped, since a missing value reads as 0
    // anyway.
    const auto lies = [&](const Ref<TDataInterface>& source, std::int32_t versatz) {
        WerteDefinition frage;
        if (versatz) frage.periode = {0, versatz, WerteDefinition::TagVersatz};
        double wert = 0;
        (void)source->GetWert(miete, frage, wert);
        return wert;
    };
    EXPECT_DOUBLE_EQ(lies(vorher, 0), 700);
    EXPECT_DOUBLE_EQ(lies(nachher, 0), 800) << "the same area was moved to July";
    // Offsets run over the end of the fiscal year. From June 2024, 1 leads to July 2024 with 800
    // and not to period 13, and 12 leads to June 2025 with 820. From July 2024, 12 leads to July
    // 2025, for which there is no fiscal year.
    EXPECT_DOUBLE_EQ(lies(vorher, 1), 800) << "the month behind June is July, and no closing entry";
    EXPECT_DOUBLE_EQ(lies(vorher, 12), 820);
    EXPECT_DOUBLE_EQ(lies(nachher, -1), 700);
    EXPECT_DOUBLE_EQ(lies(nachher, 12), 0) << "there is no such year";
}

TEST_F(Wuerfel, AViewOfAccountsSaysWhatItShows) {
    // A store that gives the same view for whatever name is asked. It isn't passed to anyone;
    // LoadAnsicht finds it because it exists.
    struct Gespeicherte : Ansichtenablage {
        std::vector<Eintrag> Ansichten(const PtString&) override { return {}; }
        Status Lade(const PtString&, const PtString&, TWuerfelAnsicht& ansicht) override {
            // Writing at the current column count appends a column.
            const auto add = [&](std::int32_t jahr, const PtDate& periode) {
                TWuerfelAnsicht::ColumnDef spalte;
                spalte.definition.jahrVersatz = jahr;
                spalte.definition.periode = periode;
                spalte.titel[0] = "Stand {Per:mm.jjjj}";
                ansicht.SetColumnFormat(ansicht.GetColCount(), spalte);
            };
            // Seen from June 2025, the columns are June 2025 itself, the first period a fiscal
            // year earlier, July 2023, closing month 13, and twelve months back, June 2024. The
            // last asks for a fiscal year that does not exist, so its title shows stars.
            add(0, PtDate(0));
            add(-1, {0, 1, 0});
            add(0, {0, 13, 0});
            add(0, {0, -12, WerteDefinition::TagVersatz});
            add(1, PtDate(0));
            // {orig} is replaced by the name the accounting has for the cell, which makes Miete
            // netto.
            ansicht.SetRowFormat(0, {.zelle = {2, 4200}, .bezeichnung = "{orig} netto"});
            return Status::Done;
        }
    } const gespeicherte;
    (void)Open("Finanzbuchhaltung");
    const auto ansicht = MakeRef<TWuerfelAnsicht>(*wuerfel, bereich);
    ASSERT_TRUE(ansicht->LoadAnsicht("Finanzbuchhaltung", "Meine").Ok());
    EXPECT_EQ(ansicht->GetBezeichnung(0), "Miete netto");
    std::vector<PtString> titel;
    for (std::int32_t spalte = 0; spalte < ansicht->GetColCount(); ++spalte)
        titel.push_back(ansicht->GetTitel(spalte, 0));
    EXPECT_THAT(titel, ElementsAre("Stand 06.2025", "Stand 07.2023", "Stand 13.2025", "Stand 06.2024",
                                   "Stand *****"));
}

// A cost accounting that answers for unit 2 only.
struct Kostenrechnung : TKostProject {
    using TKostProject::TKostProject;
    // The name Kost 2 arrives here as the key {0, 0, 40}, together with the last day of the loaded
    // month. For any other key out is set to null as well, so the caller never holds a stray
    // pointer.
    Status GetDataInterface(PtDate& datum, const TInterface& key, TObject*& out) override {
        EXPECT_EQ(datum, PtDate(2025, 6, 30));
        out = key == TInterface{0, 0, 40} ? new TDataInterface("Kost 2") : nullptr;
        return out ? Status::Done : Status::Failed;
    }
};

TEST_F(Wuerfel, AsksTheClientsCostAccountingForTheUnits) {
    // The cube reaches the cost accounting through the project that the client makes under number
    // 18, so the handler has to be set before the interface is opened.
    host.Manager().SetNewHandler(18, [](TProject*& out, TMandant* client, MandantenProjektIndex*) {
        out = new Kostenrechnung(client);
        return Status(Status::Done);
    });
    const auto kost = Open("Kost 2");
    ASSERT_TRUE(kost);
    // Kostenrechnung sets neither of these; the cube enters itself and the area after it has
    // received the interface.
    EXPECT_EQ(kost->wuerfel, wuerfel.Get());
    EXPECT_EQ(kost->bereich, bereich);
    EXPECT_NE(Open("Kost 2"), kost) << "what one view sets doesn't concern the other";

    Ref<TDataInterface> none;
    EXPECT_EQ(wuerfel->GetDataInterface(bereich, "Kost 1", none.Out()), Status::Failed);
    EXPECT_FALSE(none);
    // The interface doesn't keep the cube alive. Releasing the cube has to clear the pointer back
    // to it, or it would dangle.
    wuerfel.Clear();
    EXPECT_EQ(kost->wuerfel, nullptr) << "it may live longer than the cube";
}

// The interface has to hold what it needs itself, including the fiscal year: the question names
// only period 12 and leaves the year at 0, and still finds the 500 of June 2025.
TEST_F(Wuerfel, AnInterfaceOutlivesItsCube) {
    const auto source = Open("Bilanz");
    wuerfel.Clear();
    WerteDefinition frage;
    frage.periode = {0, 12, 0};
    double wert = 0;
    EXPECT_TRUE(source->GetWert({1, 20}, frage, wert).Ok());
    EXPECT_DOUBLE_EQ(wert, 500);
}

} // namespace
