/*
 * Checks that report definitions, with the column, row and cost centre schemes they refer to, get
 * from one unit to another unharmed, through an XML file or by direct copying. In most tests the
 * first unit is the source and the second, which the fixture gives the standard definitions, is
 * the target. Alles() fills the source; Geschrieben, Gelesen and Kopiert do the transfer;
 * SindAlleGleich() then compares the stored tables of both units. The other tests feed in
 * hand-written XML, lenient or faulty, and compare the log and the names that remain. What the
 * target already holds decides whether schemes are replaced, reported or refused.
 */
#include "reportdefs/auswertung.h"
#include "reports/betrieb.h"
#include "stammdatei.h"

using models::auswertungsstamm;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Layout = TKostLayoutSchema;
using sSpalte = TKostSpaltenSchema::sSpalte;

constexpr std::uint32_t english = 2;

// The second unit has what every new client begins with.
class Auswertungen : public Berichtstest {
protected:
    // Only the target gets the standard set. The tests that count or name what is left there start
    // from these three definitions and three column schemes.
    Auswertungen() { EXPECT_EQ(TKostAuswertungen(Ziel()).CreateStandard(), 0); }

    TKostKreis& Ziel() { return host.Kreis(1); }
    // The status is dropped on purpose: a number that is not there leaves the reference empty, and
    // tests use that to show that a scheme is absent.
    Ref<TKostSpaltenSchema> Spaltenschema(std::uint32_t nummer) {
        Ref<TKostSpaltenSchema> schema;
        (void)TKostSpaltenSchemen(Ziel()).Get(nummer, schema.Out());
        return schema;
    }
    // Row and cost centre schemes share one type and are told apart by typ, so the same number can
    // exist once for each: 5 is used for both below.
    Ref<Layout> Schema(std::int32_t typ, std::uint32_t nummer) {
        Ref<Layout> schema;
        (void)TKostLayoutSchemen(Ziel(), typ).Get(nummer, schema.Out());
        return schema;
    }
    Ref<TKostAuswertung> Auswertung(std::uint32_t nummer) {
        Ref<TKostAuswertung> auswertung;
        (void)TKostAuswertungen(Ziel()).Get(nummer, auswertung.Out());
        return auswertung;
    }
    // Names of the definitions and of the column schemes.
    static std::vector<PtString> Namen(TBasisKostKreis& kreis) {
        std::vector<PtString> namen;
        // Definitions come first and column schemes after them, each in the order of Alle(). With
        // the standard set that makes six names, and the expectations below rely on this order.
        const TKostAuswertungen auswertungen(kreis);
        const TKostSpaltenSchemen schemen(kreis);
        for (const auto& record : auswertungen.Alle()) namen.push_back(record->m_strBezeichnung);
        for (const auto& record : schemen.Alle()) namen.push_back(record->m_strBezeichnung);
        return namen;
    }
    // Both units have the same schemes and definitions, except for what is each one's own business.
    void SindAlleGleich() {
        // A table of entries is named along with the table that holds the schemes they belong to.
        // The categories are left out of the comparison because each unit keeps its own.
        const std::pair<const char*, const char*> tabellen[] = {
            {"AuswSchema", ""},
            {"AuswSchemaSpalten", ""},
            {"AuswSchemaSpalte", "AuswSchemaSpalten"},
            {"AuswSchemaArtStellen", ""},
            {"AuswSchemaArtStelle", "AuswSchemaArtStellen"}};
        for (const auto& [tabelle, besitzer] : tabellen) {
            const auto [erster, zweiter] = Gespeichert(host, tabelle, "'m_setKategorien'", besitzer);
            // Two empty tables would be equal as well, so the source must have something in each
            // of them. Alles() therefore has to fill all five.
            EXPECT_FALSE(erster.IsEmpty()) << tabelle;
            EXPECT_EQ(zweiter, erster) << tabelle;
        }
    }
    // Makes a scheme in the first unit, the source. It uses EXPECT because ASSERT_* only compiles
    // in functions that return void; that is also why Alles() returns nothing.
    Ref<Layout> Neu(std::int32_t typ, std::uint32_t nummer) {
        Ref<Layout> neu;
        EXPECT_EQ(TKostLayoutSchemen(host.Kreis(), typ).CreateLayoutSchema(nummer, neu.Out()), 0);
        return neu;
    }
    void Alles();
};

// Schemes and definitions of each kind with all that they can say.
void Auswertungen::Alles() {
    Ref<TKostSpaltenSchema> spalten;
    ASSERT_EQ(TKostSpaltenSchemen(host.Kreis()).CreateSpaltenSchema(2, spalten.Out()), 0);
    Aendere(spalten, [](TKostSpaltenSchema& schema) {
        schema.SetBezeichnung("Plan & \"Ist\"");
        schema.SetFormat(3);
        schema.SetBasisBereich(900);
        schema.SetVergleichsZeile(100);
        schema.SetDurchschnittZeile(200);
        schema.SetWaechter(true);
        schema.SetNrSpalte(false);
        // One column for each kind, with the other settings spread by remainders so that
        // neighbours differ. Kind 5, say, would get grafik 2, potenz 1 and its title in titel[1].
        for (std::uint16_t art = ArtWert; art <= ArtDurchschnitt; ++art) {
            sSpalte& spalte = schema.AddSpalte();
            spalte.art = art;
            spalte.grafik = art % 3;
            spalte.potenz = art % 4;
            // The semicolon, the umlaut and the line break are there to show that neither
            // separators nor white space in a title get lost in the file.
            spalte.titel[art % 2] = "Über;schrift\n2";
        }
        // Each value type that has a word is used twice, plain and with the flag for the unit's
        // own series, so both spellings have to be written and recognised again.
        for (const Wertartworte& wort : AlleWertartworte()) {
            sSpalte& spalte = schema.AddSpalte();
            spalte.art = ArtSubtraktion;
            spalte.op[0].wertart = wort.code;
            spalte.op[1].wertart = wort.code | Wertart::EigeneReiheKennzahl;
        }
        // Runs through all period codes. Code 0 gives {Plan, -1, 0, 0, 0, 3} and code 5 would give
        // {Plan, 4, 1, 5, 2, -2}, so the last member takes both signs. The casts are needed
        // because braces do not allow an int to be narrowed.
        for (std::uint16_t code = 0; code <= ZeitRestjahr; ++code) {
            sSpalte& spalte = schema.AddSpalte();
            spalte.art = ArtProzent;
            spalte.op[0] = {Wertart::Plan,
                            code - 1,
                            static_cast<std::uint16_t>(code % 4),
                            code,
                            static_cast<std::uint16_t>(code % 3),
                            static_cast<std::int16_t>(3 - code)};
            spalte.vorkomma = code;
            spalte.nachkomma = 2;
        }
        // A last column with standard titles, texts, and foreign titles under two different
        // language numbers, one for each of the two title lines.
        sSpalte& texte = schema.AddSpalte();
        texte.stdTitel[0] = "Abweichung";
        texte.stdTitel[1] = "%";
        texte.text[0] = texte.text[1] = "unbenutzt";
        texte.fremdtitel1.Set(english, "Deviation");
        texte.fremdtitel2.Set(4711, "Afvigelse");
    });
    const auto zeilen = Neu(Layout::Zeilen, 999);
    // The second entry is wholly default and has to survive as an entry of its own. The last one
    // multiplies a flag by 5, so a number and not just a single bit has to come back.
    Aendere(zeilen, [](Layout& schema) {
        schema.SetBezeichnung("Zeilen");
        schema.AddTail({100, 0xF8F00000, 0});
        schema.AddTail({});
        schema.AddTail({200, Layout::Kursiv | Layout::Grafikgruppe1, Layout::Warnung});
        schema.AddTail({4711, Layout::Hintergrund | 5 * Layout::Grafikgruppe1, 0});
    });
    // Makes cost centre schemes 10 to 14, one for each selection mode. Only mode 4 gets intervals
    // and only mode 1 gets entries.
    for (const std::int32_t modus : {0, 1, 2, 3, 4})
        Aendere(Neu(Layout::Stellen, 10u + static_cast<std::uint32_t>(modus)), [&](Layout& schema) {
            schema.SetBezeichnung("Stellen " + PtString(modus));
            schema.SetKStSelection(modus);
            if (modus == 4) schema.SetIntervallAt(0, {0, 99});
            if (modus == 4) schema.SetIntervallAt(1, {1000, 999'999'999});
            // For modes other than 1 the condition fails at once. For mode 1 it adds cost centres
            // 10 to 25 with each combination of the four lowest flags, and cost centre 13 is also
            // bold.
            for (std::uint32_t flags = 0; modus == 1 && flags < 16; ++flags)
                schema.AddTail({10 + flags, flags == 3 ? std::uint32_t{Layout::Fett} : 0, flags});
        });
    // Schemes 10 and 14 were made above. The third is not made here: Get() has to find it by
    // itself, so a definition also refers to a scheme that was never created.
    const std::uint32_t stellen[] = {10, 14, Layout::Abgerechnete};
    // Makes definitions 2, 3 and 4. Definition 3 has the first relevant list, definition 2 the
    // second and definition 4 neither, so swapped flags would show.
    for (std::uint32_t nummer = 0; nummer < 3; ++nummer) {
        Ref<TKostAuswertung> auswertung;
        ASSERT_EQ(TKostAuswertungen(host.Kreis()).CreateAuswertung(nummer + 2, auswertung.Out()), 0);
        Ref<Layout> stellenschema;
        ASSERT_EQ(TKostLayoutSchemen(host.Kreis(), Layout::Stellen).Get(stellen[nummer], stellenschema.Out()),
                  0);
        Aendere(auswertung, [&](TKostAuswertung& neu) {
            neu.SetBezeichnung("Monat");
            neu.SetBezeichnung("Month", english);
            neu.SetDruckVariante(7);
            neu.SetSchemen(zeilen.Get(), stellenschema.Get(), spalten.Get());
            neu.SetRelevantListen(nummer == 1, nummer == 0);
            neu.SetKategorie(1);
        });
    }
}

} // namespace

// --- files

TEST_F(Auswertungen, SurviveTheWayIntoAFileAndBack) {
    Alles();
    const PtString datei = Geschrieben(auswertungsstamm, host.Kreis());
    ASSERT_EQ(Gelesen(auswertungsstamm, Ziel(), datei), 0);
    // Writing the target again finds what the reader took in wrongly; the comparison of the tables
    // after it finds what the writer never put into the file.
    EXPECT_EQ(Geschrieben(auswertungsstamm, Ziel()), datei);
    SindAlleGleich();
    EXPECT_THAT(host.log.Texts(), IsEmpty());
    const auto auswertung = Auswertung(2);
    EXPECT_EQ(auswertung->GetBezeichnung(english), "Month");
    EXPECT_FALSE(auswertung->IsKategorie(1)) << "they are each unit's own";
    // The sum of the three loops in Alles() and the single last column. It has to be adapted
    // whenever a kind, a value type word or a period code is added.
    EXPECT_EQ(auswertung->Spalten()->Spalten().size(), 33u);
}

// What a new client begins with, too.
TEST_F(Auswertungen, AndSchemesThatEveryUnitHasComeBack) {
    // The other way round: the source is the unit with the standard set, whose definitions refer
    // to the built-in scheme of all rows. That number must arrive unchanged.
    const PtString datei = Geschrieben(auswertungsstamm, Ziel());
    ASSERT_EQ(Gelesen(auswertungsstamm, host.Kreis(), datei), 0);
    EXPECT_EQ(Geschrieben(auswertungsstamm, host.Kreis()), datei);
    const TKostAuswertungen neue(host.Kreis());
    ASSERT_EQ(neue.Alle().size(), 3u);
    for (const Ref<AuswSchema>& record : neue.Alle())
        EXPECT_EQ(record->m_ulAuswSchemaKostArtenID, std::uint32_t{Layout::AlleZeilen});
}

// A file may hold schemes and no definitions at all; the scheme still has to arrive in a unit that
// has definitions of its own.
TEST_F(Auswertungen, NeedNotBeThereForSchemesToTravel) {
    Aendere(Neu(Layout::Zeilen, 5), [](Layout& schema) { schema.SetBezeichnung("allein"); });
    ASSERT_EQ(Gelesen(auswertungsstamm, Ziel(), Geschrieben(auswertungsstamm, host.Kreis())), 0);
    EXPECT_EQ(Schema(Layout::Zeilen, 5)->GetBezeichnung(), "allein");
}

// In all the ways that older programs and people write them.
TEST_F(Auswertungen, AreReadFromFilesOfOthers) {
    // Reading succeeds although much is wrong, because each fault here costs just the entry or the
    // setting it is in. A column scheme with an empty Nr is passed over without a message, whereas
    // one with no Nr element is refused in the next test.
    ASSERT_EQ(Gelesen(auswertungsstamm, Ziel(), R"(<Auswertungsstamm>
        <Spaltenschemen>
            <Schema><Nr/><Name>ohne Nummer</Name></Schema>
            <Schema><Nr>7</Nr><Format>Postkarte</Format>
                <Spalten>
                    <Spalte><Wertart>:</Wertart>
                        <Operand1><IstPlan>Plan</IstPlan><Alternativplan>0</Alternativplan>
                            <Periode>Monat</Periode><Monatoffset>-1</Monatoffset></Operand1>
                        <Operand2><IstPlan>Hellsehen</IstPlan><BetragMenge>fix</BetragMenge></Operand2>
                        <Grafik/></Spalte>
                    <Spalte/>
                    <Spalte><Wertart>Wert</Wertart><AnzVorkomma>5</AnzVorkomma><Grafik>0</Grafik></Spalte>
                </Spalten></Schema>
            <Schema><Nr>1001</Nr></Schema>
        </Spaltenschemen>
        <Kostenstellenschemen>
            <Schema><Nr>5</Nr><Name>alt</Name><Typ>Alle abg. Kostenträger</Typ>
                <Kostenstellen><KSt>10</KSt><KSt/><Bereich><KStNr>90</KStNr><Detailed/></Bereich>
                </Kostenstellen></Schema>
            <Schema><Nr>6</Nr><Name>beides</Name><Typ>Alle Kostenträger</Typ>
                <Intervalle><Intervall><Von>1</Von><Bis>9</Bis></Intervall><Intervall><Von>5</Von></Intervall>
                </Intervalle><Kostenstellen><KSt>10</KSt></Kostenstellen></Schema>
            <Schema><Nr>1001</Nr><Name>hat jeder</Name><Typ>Abgerechnete KSt/KTr</Typ></Schema>
            <Schema><Nr>1005</Nr><Name>hat keiner</Name><Typ>Abgerechnete KSt/KTr</Typ></Schema>
        </Kostenstellenschemen>
        <Zeilenschemen>
            <Schema><Nr>5</Nr><Name>Zeilen</Name>
                <Zeilen><Zeile>10</Zeile><Zeile><ZeilenNr>100</ZeilenNr><Fett/><Kursiv>0</Kursiv><Grafik/></Zeile>
                </Zeilen></Schema>
        </Zeilenschemen>
        <Auswertungen>
            <Auswertung><Nr>8</Nr><Name>eins</Name><KStLayout>1001</KStLayout><ZeilenLayout>5</ZeilenLayout>
                <SpaltenLayout>7</SpaltenLayout><KStListe/></Auswertung>
            <Auswertung><Nr>9</Nr><Name>zwei</Name><SpaltenLayout>70</SpaltenLayout><KStListe/><KStÜbersicht/>
            </Auswertung>
            <Auswertung><Nr>9</Nr><Name>drei</Name></Auswertung>
        </Auswertungen></Auswertungsstamm>)"),
              0);
    // Three columns are in the file. The empty one is reported and left out, so index 1 is the
    // column with the kind "Wert".
    const std::vector<sSpalte> spalten = Spaltenschema(7)->Spalten();
    ASSERT_EQ(spalten.size(), 2u);
    EXPECT_EQ(spalten[0].art, ArtDivision);
    EXPECT_EQ(spalten[0].op[0].wertart, Wertart::Plan);
    EXPECT_EQ(spalten[0].op[0].alternative, 0) << "the plan, whatever the report runs on";
    EXPECT_EQ(spalten[0].op[0].offset, -1);
    // An unknown word is reported and the operand falls back to the actual values; the rest of the
    // column is kept.
    EXPECT_EQ(spalten[0].op[1].wertart, Wertart::Ist);
    EXPECT_EQ(spalten[0].op[1].alternative, TKostSpaltenSchema::Operand::EigeneAlternative);
    EXPECT_EQ(spalten[0].op[1].betrag, BetragFix);
    // An empty element switches a setting on, a 0 switches it off. The same holds for Fett, Grafik
    // and Kursiv in the rows below.
    EXPECT_EQ((std::pair(spalten[0].grafik, spalten[1].grafik)),
              (std::pair<std::uint16_t, std::uint16_t>(1, 0)));
    EXPECT_FALSE(Spaltenschema(7)->IsNrSpalte());
    EXPECT_EQ(Schema(Layout::Stellen, 5)->GetKStSelection(), 2);
    // Both notations count: the bare number in KSt, and Bereich with KStNr and flags. The empty
    // KSt between them is reported and skipped.
    EXPECT_THAT(Schema(Layout::Stellen, 5)->Eintraege(),
                ElementsAre(Layout::Eintrag{10}, Layout::Eintrag{90, 0, Layout::Detailed}));
    // Where a scheme has intervals, its list of cost centres is ignored without a message. The
    // interval without Bis is reported and dropped.
    EXPECT_TRUE(Schema(Layout::Stellen, 6)->Eintraege().empty());
    EXPECT_THAT(Schema(Layout::Stellen, 6)->GetListIntervalle(), ElementsAre(Layout::Intervall{1, 9}));
    EXPECT_THAT(Schema(Layout::Zeilen, 5)->Eintraege(),
                ElementsAre(Layout::Eintrag{100, Layout::Fett | Layout::Grafik, 0}));
    // 1001 is a cost centre scheme that each unit has, so the file may list it and a definition
    // may use it. 1005 and the column scheme 1001 are reported instead.
    EXPECT_EQ(Auswertung(8)->Stellen()->GetNummer(), 1001u);
    EXPECT_TRUE(Auswertung(8)->IsKStListeRelevant() && Auswertung(9)->IsBABListeRelevant());
    EXPECT_FALSE(Auswertung(8)->IsBABListeRelevant() || Auswertung(9)->IsKStListeRelevant());
    // Of two definitions with the same number the first one stays and the second is reported. The
    // unknown column scheme 70 leaves definition 9 without columns.
    EXPECT_EQ(Auswertung(9)->GetBezeichnung(), "zwei");
    EXPECT_FALSE(Auswertung(9)->Spalten());
    // The messages are in the order of work, not of the file: cost centre schemes, rows, columns,
    // then definitions, although the columns come first in the text.
    std::vector<PtString> meldungen;
    for (const LogEntry& entry : host.log.Entries()) meldungen.push_back(entry.text);
    EXPECT_THAT(
        meldungen,
        ElementsAre("Eine Kostenstelle konnte dem Kostenstellenschema 5 nicht hinzugefügt werden.",
                    "Ein Intervall konnte dem Kostenstellenschema 6 nicht hinzugefügt werden.",
                    "Ein Kostenstellen- oder Zeilenschema mit der Nummer 1005 konnte nicht angelegt werden.",
                    "Eine Zeile konnte dem Zeilenschema 5 nicht hinzugefügt werden.",
                    Mit("\"Postkarte\" ist als Format nicht bekannt"),
                    Mit("\"Hellsehen\" ist als IstPlan nicht bekannt"),
                    "Eine Spalte konnte dem Spaltenschema 7 nicht hinzugefügt werden.",
                    "Ein Spaltenschema mit der Nummer 1001 konnte nicht angelegt werden.",
                    Mit("\"70\" ist als SpaltenLayout nicht bekannt"),
                    "Eine Auswertung mit der Nummer 9 konnte nicht angelegt werden."));
}

// Unlike the faults above, a missing mandatory element or a number that cannot be read refuses the
// whole file, and nothing of it may stay behind.
TEST_F(Auswertungen, AreAllRefusedWhereSomethingCannotBeRead) {
    const auto schema = [](const char* art, const char* elemente) {
        return PtString("<") + art + "schemen><Schema>" + elemente + "</Schema></" + art + "schemen>";
    };
    // Each fault is paired with a part of the last message expected for it. "9OO" is written with
    // two letters O, so it is no number.
    const std::pair<PtString, const char*> faelle[] = {
        {schema("Spalten", "<Name>a</Name>"), "Spaltenschema: Nr fehlt"},
        {schema("Spalten", "<Nr>5</Nr><Basisbereich>9OO</Basisbereich>"), "9OO"},
        {schema("Spalten", "<Nr>5</Nr><Spalten><Spalte><AnzNachkomma>-1</AnzNachkomma></Spalte></Spalten>"),
         "AnzNachkomma"},
        {schema("Kostenstellen", "<Nr>5</Nr><Name>a</Name>"), "Kostenstellenschema 5: Typ fehlt"},
        {schema("Kostenstellen", "<Nr>5</Nr><Name>a</Name><Typ>Viele</Typ>"), "\"Viele\" ist als Typ"},
        {schema("Zeilen", "<Nr>5</Nr>"), "Zeilenschema 5: Name fehlt"},
        {schema("Zeilen", "<Nr>5</Nr><Name>a</Name><Zeilen><Zeile><Fett/></Zeile></Zeilen>"),
         "ZeilenNr fehlt"},
        {"<Auswertungen><Auswertung><Nr/><Name>a</Name></Auswertung></Auswertungen>", "Auswertung: Nr fehlt"},
    };
    // The file also brings a definition, and definitions make the standard ones give way. If the
    // failed reading were not undone as a whole, the names would differ from these.
    const std::vector<PtString> vorher = Namen(Ziel());
    for (const auto& [text, grund] : faelle) {
        EXPECT_NE(Gelesen(auswertungsstamm, Ziel(),
                          "<Auswertungsstamm>" + text +
                              "<Auswertungen><Auswertung><Nr>1</Nr></Auswertung></Auswertungen>"
                              "</Auswertungsstamm>"),
                  0)
            << text;
        EXPECT_THAT(host.log.Texts().back(), Mit(grund));
        EXPECT_EQ(Namen(Ziel()), vorher) << text;
        EXPECT_FALSE(Schema(Layout::Zeilen, 5) || Schema(Layout::Stellen, 5));
    }
}

// --- where there are some already

TEST_F(Auswertungen, OfANewUnitGiveWay) {
    // Number 2 is taken by a standard column scheme, which shows whether it gets replaced or
    // reported.
    const char* const schemen =
        "<Spaltenschemen><Schema><Nr>2</Nr><Name>neu</Name></Schema></Spaltenschemen>";
    const auto datei = [&](const char* auswertungen) {
        return PtString("<Auswertungsstamm>") + auswertungen + schemen + "</Auswertungsstamm>";
    };
    const char* const auswertung =
        "<Auswertungen><Auswertung><Nr>1</Nr><Name>neue</Name></Auswertung></Auswertungen>";
    // Schemes alone leave the other ones and the definitions.
    ASSERT_EQ(Gelesen(auswertungsstamm, Ziel(), datei("")), 0);
    // Only column scheme 2 has become "neu". The definition "Ist-Monatsvergleich" keeps its name,
    // since it is a record of its own.
    EXPECT_THAT(Namen(Ziel()),
                ElementsAre("Plan/Ist-Vergleich", "Ist-Monatsvergleich", "Plan-Monatsvergleich",
                            "Plan/Ist-Vergleich", "neu", "Plan-Monatsvergleich"));
    ASSERT_EQ(Gelesen(auswertungsstamm, Ziel(), datei(auswertung)), 0);
    // With definitions in the file the whole standard set goes, schemes included, even those the
    // file says nothing about.
    EXPECT_THAT(Namen(Ziel()), ElementsAre("neue", "neu"));
    EXPECT_FALSE(Schema(Layout::Stellen, 1));
    EXPECT_THAT(host.log.Texts(), IsEmpty());

    // A single row is enough for the unit not to be new any more. The same file now replaces
    // nothing and reports both numbers as taken, but still counts as read.
    Zeile(100, TKostZeile::Kostenart, 1);
    ASSERT_EQ(Gelesen(auswertungsstamm, Ziel(), datei(auswertung)), 0);
    EXPECT_THAT(host.log.Texts(),
                ElementsAre("Ein Spaltenschema mit der Nummer 2 konnte nicht angelegt werden.",
                            "Eine Auswertung mit der Nummer 1 konnte nicht angelegt werden."));
}

TEST_F(Auswertungen, AreCopiedAsAWhole) {
    Alles();
    ASSERT_EQ(Kopiert(auswertungsstamm, Ziel(), host.Kreis()), 0);
    SindAlleGleich();
    EXPECT_FALSE(Auswertung(2)->IsKategorie(1));

    // Copying is stricter than reading a file: once there is a row it fails as a whole instead of
    // reporting single numbers.
    Zeile(100, TKostZeile::Kostenart, 1);
    EXPECT_EQ(Kopiert(auswertungsstamm, Ziel(), host.Kreis()), Status::Failed);
    EXPECT_THAT(host.log.Texts(),
                ElementsAre("Kopieren der Auswertungen nicht möglich, es wurden schon welche angelegt!"));
}

TEST_F(Auswertungen, OfAModelStayWhereTheyAreShared) {
    const auto modell = NeuesModell(host);
    ASSERT_EQ(TKostAuswertungen(*modell).CreateStandard(), 0);
    const std::vector<PtString> vorher = Namen(*modell);
    // From here on the column schemes of the target are those of the model, which is also the
    // source. Clearing them for the copy, as in a new unit, would delete them for everybody.
    Folge(Ziel(), *modell, StammSpaltenSchemata);
    ASSERT_EQ(Kopiert(auswertungsstamm, Ziel(), *modell), 0);
    EXPECT_EQ(Namen(*modell), vorher);
    EXPECT_EQ(Namen(Ziel()), vorher);
    // Takes the unit off the model's data again, so that its own records can be counted.
    Ziel().SetLocalStamm(AlleStammdaten);
    EXPECT_EQ(TKostSpaltenSchemen(Ziel()).GetNum(), 3) << "the unit's own, which nobody sees meanwhile";
}
