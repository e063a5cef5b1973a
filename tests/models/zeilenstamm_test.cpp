/*
 * Checks how a set of rows passes between accounting units: written to XML and read back, copied
 * whole, or aligned with a model that may correct differences. Unit 0 is mostly the source or
 * model and unit 1, from Ziel(), the receiver. The fixture's helpers build rows in one unit and
 * read them back from the other, and Alles() lays down a broad sample that IstAllesDa() later
 * looks for in the receiver. Much of the proof lies in the log: tests compare texts and often
 * their order, so rewording a message or moving a check breaks them.
 */
#include "costcentres/stellenverwaltung.h"
#include "planning/planschluessel.h"
#include "rows/wertart.h"
#include "rows/zeilenstamm.h"
#include "stammdatei.h"
#include "values/kostumlage.h"

using models::zeilenstamm;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// The key under which Alles() stores foreign names; 4711 serves there as a second one, so that
// more than one language has to come through.
constexpr std::uint32_t english = 2;

class Zeilen : public Zeilenstamm {
protected:
    TKostKreis& Ziel() { return host.Kreis(1); }

    // EXPECT_EQ does not leave the method, so after a failure the caller goes on with whatever the
    // Ref holds. The number streamed in tells which row was missing. T must fit the kind of row,
    // and the default suits cost type rows only.
    template<class T = TKostArt> Ref<T> Im(TBasisKostKreis& kreis, std::int32_t nummer) {
        Ref<TKostZeile> zeile;
        EXPECT_EQ(kreis.GetZeile(zeile.Out(), nummer), 0) << nummer;
        return zeile.As<T>();
    }
    // The bounds are doubles because account numbers can be longer than 32 bits allow. The largest
    // one used here, 999'999'999'999'999, is below 2^53 and therefore still exact.
    void Konto(std::uint32_t zeile, double von, double bis, const Feinsteuerung& fein = {}, int kreis = 0) {
        Ref<TKontenbereich> neu;
        EXPECT_EQ(TKontenbereiche(host.Kreis(kreis))
                      .CreateKontenbereich(zeile, 0, von, bis, neu.Out(), false, fein),
                  0);
    }
    // A failing ASSERT_EQ leaves only this method, not the test that called it.
    void Stellen() {
        for (const std::int32_t kreis : {0, 1}) {
            // Rows in Alles() name exactly these four as source, recipients or in their
            // distribution rules. Other tests count on the gaps: 4, 5 to 7 and 300 must stay
            // unknown, so adding one of them here changes the messages expected there.
            for (const std::int32_t nummer : {1, 2, 3, 900}) {
                Ref<TKostStelle> stelle;
                ASSERT_EQ(host.Kreis(kreis).GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), nummer),
                          0);
            }
        }
    }
    // Keeps the order in which GetListByNumber delivers, and callers compare with ElementsAre, so
    // that order is part of what is tested.
    static std::vector<PtString> Konten(TBasisKostKreis& kreis, std::uint32_t zeile) {
        std::vector<Ref<TKontenbereich>> bereiche;
        EXPECT_EQ(TKontenbereiche(kreis).GetListByNumber(zeile, bereiche), 0);
        std::vector<PtString> texte;
        for (const auto& bereich : bereiche) texte.push_back(bereich->GetText());
        return texte;
    }
    // From the start on, then the later ones.
    static std::vector<double> Steuer(const TKostArt& art) {
        std::vector<double> saetze;
        PtDate ab(0);
        // The loop runs up to and including CountSteuerBindung(), because index 0 is the rate from
        // the start and is not counted. With the rates 7.7, 16 and 19 the count is 2 and the
        // indexes are 0, 1 and 2. Each emplace_back adds a value and passes it by reference to be
        // filled.
        for (std::int32_t i = 0; i <= art.CountSteuerBindung(); ++i)
            EXPECT_EQ(art.GetSteuerBindung(saetze.emplace_back(), ab, i), 0);
        return saetze;
    }
    // At once and in the third month.
    static std::pair<double, double> Gezahlt(const TKostArt& art) {
        double sofort = 0, monate[12];
        std::int32_t feste = 0;
        EXPECT_EQ(art.GetLiquidKey(sofort, monate, feste, 0, 0), 0);
        // Months count from zero in the array, so what a file calls Monat3 is found at index 2.
        return {sofort, monate[2]};
    }

    // Of any severity.
    std::vector<PtString> Meldungen() const {
        // One text for one entry, in log order. A position in host.log.Entries() therefore fits
        // this list as well, which the alignment test uses to cut off older messages.
        std::vector<PtString> alle;
        for (const LogEntry& entry : host.log.Entries()) alle.push_back(entry.text);
        return alle;
    }

    // Rows with all that a row can say.
    void Alles();
    // They are in both units, except for what is each one's own business.
    void IstAllesDa() {
        // Alles() gave row 100 of the source SEPA, bank 7 and 205 for the season. These belong to
        // the unit itself, so the receiver must have them blank or zero.
        const auto art = Im(Ziel(), 100);
        EXPECT_EQ(art->GetZahlschluessel(), "");
        EXPECT_EQ(art->GetBankId(), 0u);
        EXPECT_EQ(art->GetStatZeileSaison(), 0u);
        Ref<TKostStelle> quelle;
        // Looks at the link from the other end: the cost centre of the receiver must know the
        // manual row 510 that charges it, not just the row its cost centre.
        ASSERT_EQ(Ziel().GetStelle(quelle.Out(), 2), 0);
        EXPECT_EQ(quelle->GetUmlageZeile(), 510);
        // The columns named are the three just checked, which differ between the units on purpose.
        // What is stored in the table besides them has to agree, including fields that have no
        // check of their own.
        const auto [vorher, nachher] =
            Gespeichert(host, "KostZeile", "'m_strZahlschluessel', 'm_ulBankId', 'm_ulStatZeileSaison'");
        EXPECT_EQ(vorher, nachher);
    }
};

void Zeilen::Alles() {
    // Has to come first, since rows 500 and 510 refer to cost centres 1, 2, 3 and 900.
    Stellen();
    // Switched on in both units because the first account range of row 100 carries such settings,
    // and they are to arrive in the receiver too.
    for (const std::int32_t kreis : {0, 1}) (void)host.Kreis(kreis).SetKontozuordnungFeinsteuerung(true);
    // The remaining nine months are zero. With 69.5 at once this makes 69.5 + 10 + 20.5 = 100.
    // Further down December gets 5 and the immediate share falls to 64.5, which makes 100 again.
    double monate[12] = {10, 0, 20.5};
    // The name holds quotes, an ampersand, angle brackets, umlauts and a line break: characters
    // that XML has to escape or that are easily changed on the way.
    Aendere(Neu(100, "Löhne & \"Gehälter\"; <brutto>\nmit Zulagen"), [&](TKostArt& art) {
        art.SetKurzBez("Löhne");
        art.SetVerglZeile(110);
        art.SetFremdspracheBez(english, "Wages");
        art.SetFremdspracheKurzBez(4711, "Lønn");
        art.SetFixPercent(false);
        // Three decimal places, so that rounding to two on the way would show.
        art.SetFix(1250.125);
        art.SetUebernahme(4);
        art.SetUeberIst(true);
        art.SetUeberVerteilung(2);
        art.SetUeberZuschlag(-2.5);
        art.SetKumType(3);
        art.SetVorzUmkehr(true);
        art.SetPlaneingabeWaehrung(true);
        art.SetWaehrungISO("USD");
        art.SetDefaultPrognose(Wertart::ProzentTrend | Wertart::EigeneReiheKennzahl);
        EXPECT_EQ(art.SetKontoTaxonomie("is.netIncome"), 0);
        art.SetErloes(true);
        art.SetLiquidKey(69.5, monate, 1, 0);
        monate[11] = 5;
        art.SetLiquidKey(64.5, monate, 1, 3);
        // The last rate equals the first but is no repetition: dropping it as a duplicate would
        // leave 16 in force from 2021 on.
        art.SetSteuersaetze({{PtDate(0), 19}, {{2020, 7, 0}, 16}, {{2021, 1, 0}, 19}});
        EXPECT_EQ(art.SetZahlschluessel("SEPA"), 0);
        EXPECT_EQ(art.SetBankId(7), 0);
        art.SetStatZeileSaison(205);
    });
    Konto(100, 4000, 4099, {Feinsteuerung::Soll, true, "100; 200-210; "});
    Konto(100, 4100, 999'999'999'999'999);
    // Made before row 120, which is planned as a percentage of it and names it at once.
    Aendere(Neu(110, "Sozialabgaben"), [](TKostArt& art) { art.SetLiquid(false); });
    Aendere(Neu(120), [&](TKostArt& art) {
        EXPECT_EQ(art.SetBaseLineDep(TKostArt::Prozentual, 110, &host.Kreis()), 0);
    });
    // Row 400 is only made further down, and yet the call is expected to succeed: the number is
    // accepted here before there is such a row.
    Aendere(Neu(130),
            [&](TKostArt& art) { EXPECT_EQ(art.SetPlanInfo(TKostArt::Wareneinsatz, 400, -1, 0), 0); });
    Aendere(Neu(200, "Köpfe", TKostZeile::Statistik), [](TKostArt& art) {
        art.SetKumType(1);
        art.SetUebernahme(2);
        art.SetUeberVerteilung(1);
        art.SetUeberZuschlag(3);
        art.SetVorzUmkehr(true);
        art.SetDefaultPrognose(Wertart::LinearerTrend);
    });
    // The blanks around the name belong to it; trimming texts while reading would make the
    // comparison fail.
    Aendere(Neu(300, "  Überschrift  ", TKostZeile::Text),
            [](TKostArt& art) { art.SetFremdspracheBez(english, "Heading"); });
    // The division has terms of its own and stands beside another term, so nesting as well as
    // order must come back.
    Save(Kennzahl(400, {Term(Node::Division, {Z(100), Monate()}), ZIn(1, 5)}), [](TKostKennZahl& kennzahl) {
        kennzahl.SetBezeichnung("Schnitt");
        kennzahl.SetWarnState(-1);
        EXPECT_EQ(kennzahl.SetVorzeichenumkehr(true), 0);
    });
    Aendere(Neu<TKostUmlage>(500, "Verwaltung", TKostZeile::Umlage), [](TKostUmlage& umlage) {
        umlage.SetUmlVerfahren(TKostUmlage::Simultan);
        umlage.SetStufe(3);
        umlage.SetQuelleZeileNr(100);
        EXPECT_EQ(umlage.SetQuelleKstNr(1), 0);
        umlage.SetIBL(12.345);
        // PtDate(0) stands for the time from the start. Later dates are first created with
        // CreateNewValidityPerDate and only then filled.
        umlage.SetUmlageProps(PtDate(0), {200, 1, 3, 2, true, false, true, 900});
        umlage.SetKstBezuege({{2, 0, 0.5}, {3, 7, 1}}, PtDate(0));
        // This date changes only the rules and the one in 2025 only the recipients, so both must
        // be kept per date and independently of each other.
        umlage.CreateNewValidityPerDate({2024, 7, 0});
        umlage.SetUmlageProps({2024, 7, 0}, {0, 0, 2, 1, false, true, false, 0});
        umlage.CreateNewValidityPerDate({2025, 1, 0});
        umlage.SetKstBezuege({{2, 0, 100}}, {2025, 1, 0});
    });
    Aendere(Neu<TKostUmlage>(510, "von Hand", TKostZeile::Umlage), [](TKostUmlage& umlage) {
        umlage.SetUmlageProps(PtDate(0), {0, 0, 0, 0, true, true, false, 0}); // from when it was another kind
        umlage.SetUmlVerfahren(TKostUmlage::Manuell);
        EXPECT_EQ(umlage.SetQuelleKstNr(2), 0);
    });
}

} // namespace

// --- files

TEST_F(Zeilen, SurviveTheWayIntoAFileAndBack) {
    Alles();
    const PtString datei = Geschrieben(zeilenstamm, host.Kreis());
    ASSERT_EQ(Gelesen(zeilenstamm, Ziel(), datei), 0);
    // Writing the receiver again must give the same text, which covers the whole content of the
    // file at once. Something that the writer leaves out both times would not show here; that is
    // why IstAllesDa() also compares what is stored.
    EXPECT_EQ(Geschrieben(zeilenstamm, Ziel()), datei);
    EXPECT_THAT(host.log.Texts(), IsEmpty());
    // The rows must have been saved by the reading itself, not merely created in memory.
    EXPECT_FALSE(Im(Ziel(), 100)->IsNew());
    IstAllesDa();
}

// In all the ways that older programs and people write them.
TEST_F(Zeilen, AreReadFromFilesOfOthers) {
    Stellen();
    // Row 400 gathers the oddities: an unknown element with a Nr of its own, which must not become
    // the number of the row, decimals with comma and with point, dates used as element names and
    // an account range under two different tags.
    ASSERT_EQ(Gelesen(zeilenstamm, Ziel(), R"(<Zeilenstamm>
        <Kostenartenzeile>
            <Nr>400</Nr><Name>Erlöse</Name><Unbekanntes><Nr>7</Nr></Unbekanntes>
            <Fixkostenart>FixBetrag</Fixkostenart><Fixkostenbetrag>12,5</Fixkostenbetrag>
            <Planhochrechnung>Hellsehen</Planhochrechnung>
            <Vorzeichenumkehr>0</Vorzeichenumkehr>
            <Liquiditätswirksam/><Erlößzeile/><Monat3>30</Monat3>
            <Steuer><07.2020>16.00</07.2020><Start>7,7</Start><1.1.2021>19</1.1.2021></Steuer>
            <Konten>
                <Konto><Typ>Fibu</Typ><Von>4000</Von><Bis>4999</Bis><Haben>0</Haben></Konto>
                <Bereich><Typ>Lohn</Typ><Von>1</Von><Bis>99</Bis></Bereich>
                <Konto><Typ>FIBU</Typ><Von>4500</Von><Bis>5500</Bis></Konto>
            </Konten>
        </Kostenartenzeile>
        <Kostenartenzeile><Nr>410</Nr><Name>Provision</Name><Vorzeichenumkehr/></Kostenartenzeile>
        <Statistikzeile><Nr>500</Nr><Name/><Kummulierung>Beider nicht</Kummulierung></Statistikzeile>
        <Umlagezeile>
            <Nr>600</Nr><Name>alt</Name><Umlageverfahren>nach Bezugswerten</Umlageverfahren>
            <Bezugszeile>500</Bezugszeile><BetragMenge>Menge</BetragMenge>
            <Bezugswert><KStNr>2</KStNr><Gewichtung>0,5</Gewichtung></Bezugswert>
            <Bezugswert><KStNr>3</KStNr><Gewichtung/></Bezugswert>
        </Umlagezeile>
        <Ergebniszeile><Nr>700</Nr><Name>uralt</Name><Vorzeichenumkehr/></Ergebniszeile>
        </Zeilenstamm>)"),
              0);
    const auto art = Im(Ziel(), 400);
    // A 0 inside the element means no, whereas the empty element in row 410 means yes. The mere
    // presence of the tag is thus not enough to decide.
    EXPECT_FALSE(art->IsFixPercent() || art->GetVorzUmkehr());
    EXPECT_EQ(art->GetFix(), 12.5);
    EXPECT_TRUE(art->IsLiquid() && art->IsErloes());
    // The file states only 30 for the third month. The immediate share is then 100 and is not
    // reduced to 70.
    EXPECT_EQ(Gezahlt(*art), (std::pair(100.0, 30.0)));
    // In the file July 2020 comes before the start; the rates come back in order of time.
    EXPECT_THAT(Steuer(*art), ElementsAre(7.7, 16, 19));
    const auto provision = Im(Ziel(), 410);
    EXPECT_TRUE(provision->GetVorzUmkehr());
    // Row 410 has no such element, and leaving it out means no.
    EXPECT_FALSE(provision->IsLiquid());
    EXPECT_EQ(Im(Ziel(), 500)->GetKumType(), 3);
    const auto umlage = Im<TKostUmlage>(Ziel(), 600);
    // The old form has no validity range, so reference row and basis count from the start. Menge
    // becomes basis 1, and the other fields keep their defaults.
    EXPECT_EQ(umlage->GetUmlageProps(PtDate(0)), (Verteilregel{.bezugszeile = 500, .basis = 1}));
    // An empty weight is read as 0. If the element is missing altogether, the file is refused, as
    // the last case of the next test shows.
    EXPECT_THAT(umlage->GetKstBezuege(PtDate(0)), ElementsAre(Empfaenger{2, 0, 0.5}, Empfaenger{3, 0, 0}));
    EXPECT_TRUE(Im<TKostKennZahl>(Ziel(), 700)->IsVorzeichenumkehr());
    // 4500 to 5500 overlaps 4000 to 4999 of the same type and is left out, while the range of the
    // other type stays. Fibu and FIBU count as the same type.
    EXPECT_THAT(Konten(Ziel(), 400), ElementsAre("FIBU 4000 - 4999", "LOHN 1 - 99"));
    // The overlap in row 400 is reported after the formula of row 700, so account ranges are
    // created only when the rows have been gone through.
    EXPECT_THAT(
        Meldungen(),
        ElementsAre("Zeile 400: \"Hellsehen\" ist als Planhochrechnung nicht bekannt und bleibt außer Acht.",
                    Mit("Die Formel für Ergebniszeile 700 wurde nicht importiert."),
                    Mit("Überschneidung mit Kostenart 400"),
                    "Ein Kontenbereich der Kostenartenzeile 400 konnte nicht importiert werden."));
}

TEST_F(Zeilen, AreAllRefusedWhereSomethingCannotBeRead) {
    // Supplies a valid number and name, so that only the elements passed in can be the reason for
    // a refusal.
    const auto zeile = [](const char* art, const char* elemente) {
        return PtString("<") + art + "><Nr>20</Nr><Name>a</Name>" + elemente + "</" + art + ">";
    };
    const auto umlage = [&](const char* elemente) {
        // The method must be given, or its absence would be reported instead of the fault under
        // test. The pointer from c_str() lives until the end of the full expression, by which time
        // zeile has built its own string from it.
        return zeile(
            "Umlagezeile",
            (PtString("<Umlageverfahren>manuelle Umlage</Umlageverfahren>") + elemente).Utf8().c_str());
    };
    const auto formel = [&](const char* definition) {
        const PtString term =
            PtString("<Term><Operation>Wert</Operation><Definition>") + definition + "</Definition></Term>";
        return zeile("Ergebniszeile",
                     ("<Formeldefinition><Formel>" + term + "</Formel></Formeldefinition>").Utf8().c_str());
    };
    // Each text is paired with a part of the message it must cause. In 41O0 the third character is
    // the letter O, so it looks like a number without being one. For the row number, both 0 and
    // 100000000 lie outside the range.
    const std::pair<PtString, const char*> faelle[] = {
        {"<Kostenartenzeile><Nr>41O0</Nr><Name>a</Name></Kostenartenzeile>", "\"41O0\" ist als Nr"},
        {"<Kostenartenzeile><Nr>0</Nr><Name>a</Name></Kostenartenzeile>", "\"0\" ist als Nr"},
        {"<Kostenartenzeile><Nr>100000000</Nr><Name>a</Name></Kostenartenzeile>", "\"100000000\" ist als Nr"},
        {"<Kostenartenzeile><Nr>20</Nr></Kostenartenzeile>", "Name fehlt"},
        {"<Kostenartenzeile><Name>a</Name></Kostenartenzeile>", "Nr fehlt"},
        {zeile("Wunderzeile", ""), "\"Wunderzeile\""},
        {zeile("Kostenartenzeile", "<VerglZeileNr/>"), "VerglZeileNr"},
        {zeile("Kostenartenzeile", "<Fixkostenbetrag>zwölf</Fixkostenbetrag>"), "zwölf"},
        {zeile("Kostenartenzeile", "<Konten><Konto><Typ>FIBU</Typ><Von>1</Von></Konto></Konten>"),
         "Bis fehlt"},
        {zeile("Ergebniszeile", "<Formeldefinition><Formel><Term/></Formel></Formeldefinition>"),
         "Formeldefinition"},
        {formel("<Typ>Zeile</Typ><Zeile>41O0</Zeile>"), "\"Zeile 41O0\" ist als Formeldefinition"},
        {formel("<Typ>Zeile</Typ><Zeile>4100</Zeile><Periode>Woche</Periode>"), "Formeldefinition"},
        {formel("<Typ>Reihe</Typ><Zeile>4100</Zeile>"), "Reihe 4100"},
        {formel("<Typ>Konstante</Typ><Konstante>halb</Konstante>"), "Formeldefinition"},
        {zeile("Umlagezeile", ""), "Umlageverfahren fehlt"},
        {umlage("<Gültigkeitsbereich><Datum>Juli</Datum></Gültigkeitsbereich>"), "Juli"},
        {umlage("<Gültigkeitsbereich><Datum>31.2.2024</Datum></Gültigkeitsbereich>"), "31.2.2024"},
        {umlage("<Gültigkeitsbereich><Bezugszeile>7</Bezugszeile></Gültigkeitsbereich>"), "Datum fehlt"},
        {umlage("<Bezugswert><KStNr>1</KStNr></Bezugswert>"), "Gewichtung fehlt"},
    };
    for (const auto& [text, grund] : faelle) {
        // A valid text row comes first, so a reader that saved rows as it went along would leave
        // row 10 behind.
        EXPECT_NE(Gelesen(zeilenstamm, Ziel(),
                          "<Zeilenstamm><Textzeile><Nr>10</Nr><Name>b</Name></Textzeile>" + text +
                              "</Zeilenstamm>"),
                  0)
            << text;
        // Only the last message is examined, because the log keeps growing from case to case.
        EXPECT_THAT(host.log.Texts().back(), Mit(grund));
        // The cases share one receiver, so it must be empty after each of them for the next to
        // start from the same state.
        EXPECT_THAT(Ziel().GetZeilenVerwaltung()->Alle(), IsEmpty()) << text;
    }
}

// Without them the result would equal the revenue, and all cost centres would pay the same.
TEST_F(Zeilen, NameWhatTheyRestOnAndThereIsNot) {
    Stellen();
    const auto wert = [](const char* definition) {
        return PtString("<Term><Operation>Wert</Operation><Definition><Typ>Zeile</Typ>") + definition +
               "</Definition></Term>";
    };
    // References to unknown things are only reported and the file is still accepted. Row 4000
    // comes last but is used by the formula of row 10 without complaint, so rows are looked up
    // after reading. Recipients 2 to 7 pass because 2 and 3 exist; 5 to 7 contains no cost centre
    // and is named.
    ASSERT_EQ(Gelesen(zeilenstamm, Ziel(),
                      "<Zeilenstamm><Ergebniszeile><Nr>10</Nr><Name/><Formeldefinition><Formel>" +
                          wert("<Zeile>4000</Zeile><KSt>1</KSt>") +
                          wert("<Zeile>5100</Zeile><KSt>300</KSt>") +
                          "</Formel></Formeldefinition></Ergebniszeile>" + R"(
        <Umlagezeile><Nr>20</Nr><Name/><Umlageverfahren>nach Bezugswerten</Umlageverfahren>
            <QuelleKostenstelle>4</QuelleKostenstelle><QuelleZeile>5200</QuelleZeile>
            <Gültigkeitsbereich><Datum>Start</Datum><Bezugszeile>7100</Bezugszeile><empfKostenstellen>
                <Kostenstelle><Nr>2</Nr><NrBis>7</NrBis><Gewichtung>1</Gewichtung></Kostenstelle>
                <Kostenstelle><Nr>5</Nr><NrBis>7</NrBis><Gewichtung>1</Gewichtung></Kostenstelle>
            </empfKostenstellen></Gültigkeitsbereich></Umlagezeile>
        <Kostenartenzeile><Nr>4000</Nr><Name/></Kostenartenzeile></Zeilenstamm>)"),
              0);
    const auto nicht = [](const char* was) { return Mit((std::string(was) + " nicht bekannt").c_str()); };
    // The recipients of row 20 are reported before anything about row 10, since they are checked
    // during reading; the other references follow afterwards, row by row.
    EXPECT_THAT(Meldungen(), ElementsAre(nicht("Zeile 20: \"5-7\" ist als Empfänger"),
                                         nicht("Zeile 10: \"5100\" ist als Zeile der Formel"),
                                         nicht("Zeile 10: \"300\" ist als Kostenstelle der Formel"),
                                         nicht("Zeile 20: \"4\" ist als QuelleKostenstelle"),
                                         nicht("Zeile 20: \"5200\" ist als QuelleZeile"),
                                         nicht("Zeile 20: \"7100\" ist als Bezugszeile")));
}

TEST_F(Zeilen, ThatAreThereStayAsTheyAre) {
    // The final 1 puts the row into the receiver, so that the file meets a number already taken.
    Neu(100, "Löhne", TKostZeile::Kostenart, 1);
    ASSERT_EQ(Gelesen(zeilenstamm, Ziel(), R"(<Zeilenstamm>
        <Kostenartenzeile><Nr>100</Nr><Name>Gehälter</Name><Prozentplanung>110</Prozentplanung>
            <Konten><Konto><Typ>FIBU</Typ><Von>1</Von><Bis>9</Bis></Konto></Konten></Kostenartenzeile>
        <Kostenartenzeile><Nr>110</Nr><Name>eins</Name></Kostenartenzeile>
        <Kostenartenzeile><Nr>110</Nr><Name>zwei</Name></Kostenartenzeile>
        </Zeilenstamm>)"),
              0);
    EXPECT_EQ(Im(Ziel(), 100)->GetBezeichnung(-1), "Löhne");
    // Row 110 does get created, so the percentage planning is absent because row 100 was left
    // alone, not because its reference was unknown. The account range must not slip in either.
    EXPECT_FALSE(Im(Ziel(), 100)->IsProzPlanung());
    EXPECT_THAT(Konten(Ziel(), 100), IsEmpty());
    // Of two rows with the same number in one file the first one wins.
    EXPECT_EQ(Im(Ziel(), 110)->GetBezeichnung(-1), "eins");
    EXPECT_THAT(host.log.Texts(), ElementsAre(Mit("Zeile 100: Eine Zeile konnte nicht importiert werden."),
                                              Mit("Zeile 110: Eine Zeile konnte nicht importiert werden.")));
}

// Postings find the row of who gives by his cost centre.
TEST_F(Zeilen, OfOneCostCentreAreManualOnce) {
    Stellen();
    const auto umlage = [](const char* nummer) {
        return PtString("<Umlagezeile><Nr>") + nummer +
               "</Nr><Name/><Umlageverfahren>manuelle Umlage</Umlageverfahren><QuelleKostenstelle>2"
               "</QuelleKostenstelle></Umlagezeile>";
    };
    ASSERT_EQ(
        Gelesen(zeilenstamm, Ziel(), "<Zeilenstamm>" + umlage("500") + umlage("510") + "</Zeilenstamm>"), 0);
    EXPECT_EQ(Im<TKostUmlage>(Ziel(), 500)->GetQuelleKstNr(), 2u);
    // The second row is still created but loses its source; 0 means that it has none.
    EXPECT_EQ(Im<TKostUmlage>(Ziel(), 510)->GetQuelleKstNr(), 0u);
    EXPECT_THAT(host.log.Texts(),
                ElementsAre("Die Kostenstelle Nummer 2 wird in der Umlagezeile 500 verwendet."));
}

// Nobody takes a file for complete that lacks a formula.
TEST_F(Zeilen, WithADamagedFormulaAreNotWritten) {
    const auto kennzahl = Doppeltes(400, 100);
    // The broken XML is put straight into the record, as if it had been stored that way.
    static_cast<KostKennziffer&>(*kennzahl->GetRecord()).m_strFormelXML = "<Formeldef";
    models::Stammlauf lauf(host.Kreis());
    QZXMLItem item;
    // Calls schreibe directly because its return value is what matters; the caller must learn of
    // the failure and not get a file without the formula.
    EXPECT_NE(zeilenstamm.schreibe(lauf, item), 0);
    EXPECT_THAT(host.log.Texts(), ElementsAre("Die Formel der Ergebniszeile 400 ist nicht lesbar."));
}

// Else both would fail in every report.
TEST_F(Zeilen, AreNotPlannedByEachOther) {
    ASSERT_EQ(Gelesen(zeilenstamm, Ziel(), R"(<Zeilenstamm>
        <Kostenartenzeile><Nr>200</Nr><Name/><Prozentplanung>100</Prozentplanung></Kostenartenzeile>
        <Kostenartenzeile><Nr>100</Nr><Name/><Prozentplanung>200</Prozentplanung></Kostenartenzeile>
        <Kostenartenzeile><Nr>300</Nr><Name/><Prozentplanung>4711</Prozentplanung></Kostenartenzeile>
        </Zeilenstamm>)"),
              0);
    // Although row 200 comes first in the file, row 100 gets its reference and 200 is refused, as
    // its own would close the circle. The links are thus made in order of row number, not of the
    // file.
    EXPECT_TRUE(Im(Ziel(), 100)->IsProzPlanung());
    EXPECT_FALSE(Im(Ziel(), 200)->IsProzPlanung() || Im(Ziel(), 300)->IsProzPlanung());
    EXPECT_THAT(Meldungen(), ElementsAre(Mit("Die Kostenart 200 kann nicht nach Zeile 100 geplant werden."),
                                         Mit("Zeile 300: \"4711\" ist als Prozentplanung nicht bekannt")));
}

// A statistics row in an older file becomes a planning key.
TEST_F(Zeilen, KeepTheSeasonalCurveOfOlderFiles) {
    const PtString datei = R"(<Zeilenstamm>
        <Kostenartenzeile><Nr>100</Nr><Name/><StatZeileSaisonkurve>500</StatZeileSaisonkurve></Kostenartenzeile>
        <Statistikzeile><Nr>500</Nr><Name/></Statistikzeile></Zeilenstamm>)";
    ASSERT_EQ(Gelesen(zeilenstamm, Ziel(), datei), 0);
    EXPECT_EQ(Ziel().GetPlanschluessel(Im(Ziel(), 100).Get())->GetVertSchluessel(), 500u);
    // The new key has the code 205, which is also the number of a row.
    ASSERT_EQ(Gelesen(zeilenstamm, Ziel(), R"(<Zeilenstamm>
        <Kostenartenzeile><Nr>101</Nr><Name/><StatZeileSaisonkurve>205</StatZeileSaisonkurve></Kostenartenzeile>
        <Statistikzeile><Nr>205</Nr><Name/></Statistikzeile></Zeilenstamm>)"),
              0);
    EXPECT_EQ(Ziel().GetPlanschluessel(Im(Ziel(), 101).Get())->GetVertSchluessel(), 205u);
    const auto modell = NeuesModell(host);
    ASSERT_EQ(Gelesen(zeilenstamm, *modell, datei), 0);
    // The same file read into a model leaves the field at 0, whereas a unit gets a planning key.
    EXPECT_EQ(Im(*modell, 100)->GetStatZeileSaison(), 0u);
}

// --- copies

// Into a model of the firm, and from there to another client. The model has no cost centres.
TEST_F(Zeilen, AreCopiedAsAWhole) {
    Alles();
    const auto modell = NeuesModell(host);
    ASSERT_EQ(Kopiert(zeilenstamm, *modell, host.Kreis()), 0);
    ASSERT_EQ(Kopiert(zeilenstamm, Ziel(), *modell), 0);
    // The model has no cost centres, yet the detour through it must neither cause a message nor
    // lose the references, which IstAllesDa() then checks in the receiver.
    EXPECT_THAT(host.log.Texts(), IsEmpty());
    // The rows from the copy before are in the way now. The refusal must leave them as they were,
    // hence the full check after it.
    EXPECT_EQ(Kopiert(zeilenstamm, Ziel(), *modell), Status::Failed);
    EXPECT_THAT(host.log.Texts(), ElementsAre("Kopieren des Zeilenstammes nicht möglich, es wurden schon "
                                              "welche angelegt!"));
    IstAllesDa();
}

TEST_F(Zeilen, AreCopiedOnlyIntoALockedUnit) {
    Neu(100);
    // A run started by hand like this holds no lock on the unit, which is the point of the test.
    models::Stammlauf lauf(Ziel());
    EXPECT_EQ(zeilenstamm.kopiere(lauf, host.Kreis()), Status::Failed);
    EXPECT_EQ(zeilenstamm.gleicheAb(lauf, host.Kreis(), 1, false), Status::Failed);
    // With true as the last argument the alignment only compares. It needs no lock then, reports
    // the missing row and does not create it.
    EXPECT_EQ(zeilenstamm.gleicheAb(lauf, host.Kreis(), 1, true), 0);
    EXPECT_THAT(
        host.log.Texts(),
        ElementsAre("Kopieren des Zeilenstammes nicht möglich, da der Kostkreis nicht gesperrt ist.",
                    "Ein Abgleich des Zeilenstammes ist nicht möglich, da der Kostkreis nicht gesperrt "
                    "ist.",
                    "Die Zeile 100,  existiert nicht im Kostkreis."));
    EXPECT_THAT(Ziel().GetZeilenVerwaltung()->Alle(), IsEmpty());
}

// --- alignment

TEST_F(Zeilen, TellWhereTheyDifferFromTheirModel) {
    using A = models::Abgleich;
    const double monate[12] = {30};
    Aendere(Neu(100, "Gehälter"), [&](TKostArt& modell) {
        modell.SetKurzBez("Geh");
        modell.SetVerglZeile(200);
        modell.SetFix(50);
        modell.SetKumType(1);
        modell.SetUeberZuschlag(2);
        modell.SetVorzUmkehr(true);
        modell.SetErloes(true);
        modell.SetLiquidKey(70, monate, 1, 0);
        modell.SetSteuersatz(19);
        (void)modell.SetKontoTaxonomie("is");
    });
    Konto(100, 4000, 4999);
    Konto(100, 5000, 5099);
    const auto art = Aendere(Neu(100, "Löhne", TKostZeile::Kostenart, 1),
                             [&](TKostArt& eigene) { eigene.SetLiquid(false); });
    Konto(100, 4000, 4999, {}, 1);
    // For each flag, the messages whose differences it corrects. The order matters: the names come
    // first, so row 100 is called Löhne only in that group and Gehälter in both units afterwards.
    // The two blanks in the second text surround an empty short name.
    const std::vector<std::pair<std::uint32_t, std::vector<PtString>>> gruppen{
        {A::Zeilennamen,
         {"Die Bezeichnung von Zeile 100 Löhne unterscheidet sich von der des Modells: Gehälter.",
          "Die Kurzbezeichnung von Zeile 100  unterscheidet sich von der des Modells: Geh."}},
        {A::Zeilenwerte,
         {"Die Vergleichszeile 0 von Zeile 100 unterscheidet sich von der des Modells: 200.",
          "In Zeile 100 Gehälter wurden unterschiedliche Fixkosteneinstellungen festgestellt.",
          "In Zeile 100 Gehälter wurden unterschiedliche Kumulierungseinstellungen festgestellt.",
          "In Zeile 100 Gehälter wurden unterschiedliche Einstellungen für die Vorzeichenumkehr "
          "festgestellt."}},
        {A::Jahreswechsel,
         {"In Zeile 100 Gehälter wurden unterschiedliche Einstellungen für den Jahreswechsel festgestellt."}},
        {A::Liquiditaet,
         {"In Zeile 100 Gehälter wurden unterschiedliche Einstellungen für die Liquiditätswirksamkeit "
          "festgestellt.",
          "In Zeile 100 Gehälter wurden unterschiedliche Einstellungen für das Erlöskennzeichen "
          "festgestellt.",
          "In Zeile 100 Gehälter wurden unterschiedliche Einstellungen für den fixen Kalendermonat "
          "festgestellt.",
          "In Zeile 100 Gehälter wurden unterschiedliche Einstellungen für die Zahlweise festgestellt.",
          "In Zeile 100 Gehälter wurden unterschiedliche Einstellungen für die USt./VSt. festgestellt."}},
        {A::Taxonomie,
         {"In Zeile 100 Gehälter wurden unterschiedliche Einstellungen für die typische Kontotaxonomie "
          "festgestellt."}},
    };
    // Account ranges are compared but not corrected by the flags tried here, so these six lines
    // return in every run.
    const std::vector<PtString> konten{
        "In Zeile 100 Gehälter wurden unterschiedliche Einstellungen für die Kontenzuordnungen festgestellt.",
        "Modelldaten:",
        "FIBU 4000 - 4999",
        "FIBU 5000 - 5099",
        "Stammdaten:",
        "FIBU 4000 - 4999"};
    // Returns only what this one run has logged. Differences are no failure, so 0 is expected even
    // when there are many.
    const auto meldungen = [&](std::uint32_t flags) {
        const std::ptrdiff_t vorher = std::ssize(host.log.Entries());
        EXPECT_EQ(Abgeglichen(zeilenstamm, Ziel(), host.Kreis(), flags), 0);
        const std::vector<PtString> alle = Meldungen();
        return std::vector(alle.begin() + vorher, alle.end());
    };

    // 2 + 4 + 1 + 5 + 1 = 13 messages from the groups and the 6 lines on accounts make 19. Without
    // a flag no line about a correction is added.
    EXPECT_EQ(meldungen(0).size(), 19u);
    EXPECT_EQ(art->GetBezeichnung(-1), "Löhne") << "only checked";
    for (const auto& [flag, texte] : gruppen) {
        const std::vector<PtString> korrigiert = meldungen(flag);
        for (const PtString& text : texte) {
            const auto found = std::ranges::find(korrigiert, text);
            ASSERT_NE(found, korrigiert.end()) << text;
            // The confirmation must directly follow the difference it belongs to.
            EXPECT_EQ(*(found + 1), "Das wurde korrigiert.");
        }
        // The count shows that a flag corrects its own group and leaves the others alone.
        EXPECT_EQ(std::ranges::count(korrigiert, "Das wurde korrigiert."), std::ssize(texte));
    }
    EXPECT_EQ(meldungen(0), konten);
    host.Restart();
    // After a restart the result is the same, so the corrections were stored and not just made in
    // memory.
    EXPECT_EQ(meldungen(0), konten);
}

// The later rates count, too, though the model has none.
TEST_F(Zeilen, AreComparedInTheirWholeVat) {
    Aendere(Neu(100), [](TKostArt& art) { art.SetSteuersatz(19); });
    // Both begin with 19, so comparing only the first rate would find no difference. The
    // correction removes the later 16.
    const auto art = Aendere(Neu(100, "", TKostZeile::Kostenart, 1), [](TKostArt& eigene) {
        eigene.SetSteuersaetze({{PtDate(0), 19}, {{2020, 7, 0}, 16}});
    });
    EXPECT_EQ(Abgeglichen(zeilenstamm, Ziel(), host.Kreis(), models::Abgleich::Liquiditaet), 0);
    EXPECT_THAT(Meldungen(), ElementsAre(Mit("USt./VSt."), "Das wurde korrigiert."));
    EXPECT_THAT(Steuer(*art), ElementsAre(19));
}

TEST_F(Zeilen, OfTheModelAreMadeWhereTheyAreMissing) {
    Alles();
    // Has the number of a cost type row of the model but is of another kind. It is reported in
    // both runs and never replaced.
    Neu(100, "Text", TKostZeile::Text, 1);
    Neu(4711, "eigene", TKostZeile::Kostenart, 1);
    ASSERT_EQ(Abgeglichen(zeilenstamm, Ziel(), host.Kreis(), 0), 0);
    EXPECT_EQ(Ziel().GetZeilenVerwaltung()->GetNum(), 2);
    ASSERT_EQ(Abgeglichen(zeilenstamm, Ziel(), host.Kreis(), models::Abgleich::FehlendeZeilen), 0);
    EXPECT_THAT(host.log.Texts(),
                Contains("Die Zeile 100 Text des Kostkreises hat einen anderen Typ.").Times(2));
    EXPECT_THAT(host.log.Texts(),
                Contains("Die Zeile 110, Sozialabgaben existiert nicht im Kostkreis.").Times(2));
    EXPECT_THAT(host.log.Texts(), Contains("Die Zeile 110, Sozialabgaben wurde angelegt.").Times(1));
    // The model has nine rows. The receiver keeps its own row 100 and gets the other eight, and
    // its row 4711 makes ten.
    EXPECT_EQ(Ziel().GetZeilenVerwaltung()->GetNum(), host.Kreis().GetZeilenVerwaltung()->GetNum() + 1);
    // Row 120 refers to row 110, which was missing as well; the link must hold although both were
    // created in the same run.
    EXPECT_TRUE(Im(Ziel(), 120)->IsProzPlanung());
}

TEST_F(Zeilen, ThatSomebodyEditsAreComparedOnly) {
    Neu(100, "Löhne");
    const auto art = Neu(100, "Gehälter", TKostZeile::Kostenart, 1);
    const auto anderer = host.OtherLogin();
    // Another login holds the record, so the alignment cannot write it. It still returns 0 and
    // notes in the log why the name was left.
    ASSERT_EQ(anderer->Lock(art->GetRecord()->Id().id, LockMode::Write), 0);
    EXPECT_EQ(Abgeglichen(zeilenstamm, Ziel(), host.Kreis(), models::Abgleich::Zeilennamen), 0);
    EXPECT_EQ(art->GetBezeichnung(-1), "Gehälter");
    EXPECT_THAT(host.log.Texts(), ElementsAre(Mit("Die Bezeichnung von Zeile 100"),
                                              "Das wurde nicht korrigiert, weil es gerade bearbeitet wird."));
}
