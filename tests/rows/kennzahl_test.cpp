/*
 * Tests the settings of key figures and, above all, what the formula of one means for others.
 * Formulas are set in two ways: Kennzahl() stores XML as it is, while SetFormel() works out what
 * was left open and answers with a code if a row is missing, the formula leads back to itself or
 * formulas rest on each other too often. Other tests ask which rows a formula reaches and which
 * cost types it has for vouchers. The order in which a test makes its rows matters, since
 * SetFormel() looks at what exists by then.
 */
#include "formeln.h"

#include "values/formelstufen.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

class Kennzahlen : public MitKennzahlen {
protected:
    static PtString FormelOf(const TKostKennZahl& kennzahl) {
        PtBlob blob;
        EXPECT_EQ(kennzahl.GetXmlFormelBlob(blob), 0);
        return blob.Text();
    }
    // kette has rows of the first unit that may not be reached. The key figure itself needn't be
    // in it, as a way back to itself is found with an empty one too. pfad, if given, gets the rows
    // from the first step to the one that closes the circle, without the start.
    bool LeadsTo(const Ref<TKostKennZahl>& kennzahl, std::vector<std::uint32_t> kette,
                 std::vector<Zeilenbezug>* pfad = nullptr) {
        return !kennzahl->CheckErgZlnForProzPlan(std::move(kette), host.Kreis(), pfad).Ok();
    }
};

} // namespace

TEST_F(Kennzahlen, KeepTheirSettingsAndFormula) {
    const auto neu = Neu(100);
    EXPECT_EQ(FormelOf(*neu).Length(), 625) << "the sum of two rows to be chosen";
    EXPECT_EQ(neu->GetRechenTree().ToString(), "Z[*] .. Z[*]");
    Save(neu, [](TKostKennZahl& kennzahl) {
        // The setter answers with the state before, so the -1 and 1 below are no errors.
        EXPECT_EQ(kennzahl.SetWarnState(-1), 0);
        EXPECT_EQ(kennzahl.SetWarnState(1), -1);
        EXPECT_EQ(kennzahl.SetWarnState(1), 1);
        EXPECT_EQ(kennzahl.SetVorzeichenumkehr(true), 0);
        TKostRechenTree formel = Formel({Term(Node::Division, {Z(4000), Z(4100)})});
        formel.neurechnen = true;
        EXPECT_TRUE(kennzahl.IsOnlySimpleOperation());
        EXPECT_EQ(kennzahl.SetXmlFormelBlob(PtBlob::FromText(Xml(formel))), 0);
        EXPECT_FALSE(kennzahl.IsOnlySimpleOperation()) << "the tree follows the formula";
        // XML that is cut off, plain text and a wrong root are refused. The formula set before
        // stays, as the text after the restart shows.
        for (const char* const kaputt : {"<Formeldefinition>", "Z4000 + Z4100", "<Formel/>"})
            EXPECT_EQ(kennzahl.SetXmlFormelBlob(PtBlob::FromText(kaputt)), Status::Failed) << kaputt;
    });

    host.Restart();
    const auto again = Find(100);
    EXPECT_EQ(again->GetWarnState(), 1);
    EXPECT_TRUE(again->IsVorzeichenumkehr());
    EXPECT_TRUE(again->IsNeuBerechnen());
    // The formula does divide, but it is computed anew, so the answer is no.
    EXPECT_FALSE(again->IsNichtNeuberAndHasPunkRechn());
    EXPECT_EQ(again->GetRechenTree().ToString(), "Z[4000] / Z[4100]");
}

TEST_F(Kennzahlen, AreFoundToLeadBackToARow) {
    for (const std::int32_t nummer : {10, 20}) Neu<TKostZeile>(nummer, TKostZeile::Kostenart);
    Neu<TKostZeile>(10, TKostZeile::Kostenart, 1);
    // 100 uses row 10, 110 uses 100, and the range of 120, from 90 to 115, has both in it. 130
    // names itself, 140 lies within its own range, and 160 goes to 170 in the other unit, which
    // leads back.
    const auto einfach = Kennzahl(100, {Z(10), K(1)});
    const auto ueber = Kennzahl(110, {Term(Node::Division, {K(5), Z(100)})});
    const auto bereich = Kennzahl(120, {Term(Node::Summe, {Z(90), Z(115)})});
    const auto selbst = Kennzahl(130, {Z(10), Z(130)});
    const auto imBereich = Kennzahl(140, {Term(Node::Summe, {Z(135), Z(145)})});
    const auto fremd = Kennzahl(150, {ZIn(1, 10), Term(Node::Summe, {ZIn(1, 5), ZIn(1, 15)})});
    const auto hin = Kennzahl(160, {ZIn(1, 170)});
    Kennzahl(170, {ZIn(0, 160)}, 1);
    const auto eigener = Kennzahl(180, {ZIn(0, 180)});

    for (const auto& kennzahl : {einfach, ueber, bereich}) {
        EXPECT_FALSE(LeadsTo(kennzahl, {})) << kennzahl->GetNummer();
        EXPECT_FALSE(LeadsTo(kennzahl, {20})) << kennzahl->GetNummer();
        EXPECT_TRUE(LeadsTo(kennzahl, {10})) << kennzahl->GetNummer();
    }
    EXPECT_TRUE(LeadsTo(bereich, {95})) << "a row of the range that nobody has made yet";
    EXPECT_FALSE(LeadsTo(fremd, {10})) << "row 10 of the other unit is another one";
    for (const auto& kennzahl : {selbst, imBereich, hin, eigener})
        EXPECT_TRUE(LeadsTo(kennzahl, {})) << kennzahl->GetNummer();

    std::vector<Zeilenbezug> pfad;
    // The way from 120 goes to 100, which lies in its range, and from there to 10.
    EXPECT_TRUE(LeadsTo(bereich, {10}, &pfad));
    EXPECT_THAT(pfad, ElementsAre(Zeilenbezug{100}, Zeilenbezug{10}));
    pfad.clear();
    EXPECT_TRUE(LeadsTo(hin, {}, &pfad));
    // The second number is the unit; left out, as above, it is the first one.
    EXPECT_THAT(pfad, ElementsAre(Zeilenbezug{170, 1}, Zeilenbezug{160, 0}));
}

TEST_F(Kennzahlen, NameTheCostTypesOfTheirVouchers) {
    for (const std::int32_t nummer : {10, 20, 30}) Neu<TKostZeile>(nummer, TKostZeile::Kostenart);
    Neu<TKostZeile>(25, TKostZeile::Statistik);
    // 100 adds up 20 and 30, 110 and 111 use each other, and 120 is row 10 with its sign reversed.
    Kennzahl(100, {Z(20), Z(30)});
    Kennzahl(110, {Z(111)});
    Kennzahl(111, {Z(110), Z(10)});
    Save(Kennzahl(120, {Z(10)}), [](TKostKennZahl& neu) { (void)neu.SetVorzeichenumkehr(true); });
    // An operand tied to a cost centre gives -4, and one tied to a kind of value gives -5, also as
    // the end of a range.
    Node kst = Z(10), plan = Z(10);
    kst.wert.kst = 5;
    plan.wert.wertart = 1;
    const Node minus = Term(Node::Multiplikation, {Z(10), K(-1)});
    const Node wenn = Term(Node::Wenn, {Term(Node::Kleiner, {Z(10), Z(20)}), Z(10), Z(20)});
    struct Fall {
        Node term;
        std::int32_t code;
        std::vector<std::uint32_t> arten;
    };
    using List = std::vector<std::uint32_t>;
    // There is a list only if no cost type counts twice and all have the same sign. So 10 + 100
    // gives 10, 20 and 30, while 30 + 100 would have 30 twice. The range from 15 to 30 passes over
    // the statistics row 25. A factor of -1 is accepted for the whole formula but not beside a row
    // without it, and a row that doesn't exist adds nothing.
    for (const Fall& fall :
         {Fall{Term(Node::Addition, {Z(10), Z(100)}), 0, List{10, 20, 30}},
          Fall{Term(Node::Addition, {Z(30), Z(100)}), -2, List{}}, // twice
          Fall{Term(Node::Summe, {Z(15), Z(30)}), 0, List{20, 30}},
          Fall{Term(Node::Summe, {Z(15), Z(100)}), -2, List{}}, Fall{minus, 0, List{10}},
          Fall{Term(Node::Addition, {minus, Z(20)}), -2, List{}},
          Fall{Term(Node::Addition, {Z(120), Z(20)}), -2, List{}},
          Fall{Term(Node::Addition, {Z(10), K(100)}), -2, List{}}, Fall{wenn, -2, List{}},
          Fall{Term(Node::Multiplikation, {Z(10), Z(20)}), -2, List{}}, Fall{ZIn(0, 10), 0, List{10}},
          Fall{Z(99), 0, List{}}, Fall{Term(Node::Multiplikation, {Z(10), K(2)}), -2, List{}},
          Fall{Term(Node::Subtraktion, {Z(10), Z(20)}), -2, List{}}, Fall{ZIn(1, 10), -2, List{}},
          Fall{Z(110), -2, List{}}, Fall{kst, -4, List{}}, Fall{plan, -5, List{}},
          Fall{Term(Node::Summe, {plan, Z(20)}), -5, List{}}}) {
        const TKostRechenTree formel = Formel({fall.term});
        List arten;
        EXPECT_EQ(formel.KostenartenlisteFuerBelege(host.Kreis(), arten), fall.code) << formel.ToString();
        // With a code other than 0 the list stays empty.
        EXPECT_EQ(arten, fall.arten) << formel.ToString();
    }
}

// Each adds up the one below twice, so the ways through them double with every level.
TEST_F(Kennzahlen, MayShareOperandsOnManyLevels) {
    Neu<TKostZeile>(1, TKostZeile::Kostenart);
    Ref<TKostKennZahl> oben;
    // Row 60 stands on 59 levels, which makes 2 to the power of 59 ways down to row 1. Both
    // questions below can only come to an end if they don't follow each of them.
    for (std::uint32_t nummer = 2; nummer <= 60; ++nummer)
        oben = Kennzahl(static_cast<std::int32_t>(nummer), {Z(nummer - 1), Z(nummer - 1)});
    EXPECT_FALSE(LeadsTo(oben, {}));
    EXPECT_TRUE(LeadsTo(oben, {1}));
    std::vector<std::uint32_t> arten;
    // Row 1 would count more than once, hence -2.
    EXPECT_EQ(oben->GetRechenTree().KostenartenlisteFuerBelege(host.Kreis(), arten), -2);
}

// What somebody leaves open who only writes rows and signs.
TEST_F(Kennzahlen, KnowWhatFollowsFromTheirRows) {
    Neu<TKostArt>(400, TKostZeile::Kostenart);
    Neu<TKostArt>(410, TKostZeile::Kostenart);
    Neu<TKostArt>(700, TKostZeile::Statistik);
    Zeilenbereich fehlende;
    // The formula isn't saved here, yet later ones see it: 906 and 904 depend on 903 being a
    // ratio.
    const auto setze = [&](std::int32_t nummer, Node term) {
        const auto kennzahl = Neu(nummer);
        EXPECT_EQ(kennzahl->SetFormel(std::move(term), host.Kreis(), fehlende), 0) << nummer;
        return kennzahl;
    };
    // What the first operand reads, what the result has, and whether areas compute it anew. The
    // mask takes off the other bits of ergebnis. The first term must have operands, so a formula
    // of a single row can't be passed.
    const auto reihen = [](const Ref<TKostKennZahl>& kennzahl) {
        const TKostRechenTree& formel = kennzahl->GetRechenTree();
        const Node& erste = formel.terme.front().operanden.front();
        return std::tuple(erste.wert.zeilen & AlleZeilen, formel.ergebnis & AlleZeilen, formel.neurechnen);
    };
    // A range needn't be complete: of the hundred rows only 400 and 410 exist. The one from 500 to
    // 599 further down has none and is refused.
    const auto summe = setze(900, Term(Node::Summe, {Z(400), Z(499)}));
    EXPECT_EQ(reihen(summe), std::tuple(AlleZeilen, AlleZeilen, false));
    const auto doppelt = setze(901, Term(Node::Multiplikation, {Z(400), K(2)}));
    EXPECT_EQ(reihen(doppelt), std::tuple(AlleZeilen, AlleZeilen, false));
    // 700 is a statistics row, so its quantity is read although the term doesn't say so.
    const auto menge = setze(902, Term(Node::Multiplikation, {Z(700), K(3)}));
    EXPECT_EQ(reihen(menge), std::tuple(Menge, Variabel, false)) << "an amount made of quantities";
    const auto quote = setze(903, Term(Node::Division, {Z(400), Z(410)}));
    EXPECT_EQ(reihen(quote), std::tuple(Betrag, Variabel, true)) << "areas divide their totals";
    const auto prozent = setze(907, Term(Node::Prozent, {Z(400), Z(410)}));
    EXPECT_EQ(reihen(prozent), reihen(quote));
    const auto steuer = setze(908, Term(Node::Zuschlag, {Z(400), K(19)}));
    EXPECT_EQ(reihen(steuer), reihen(doppelt));
    const auto produkt = setze(905, Term(Node::Multiplikation, {Z(700), Z(400)}));
    EXPECT_FALSE(produkt->IsNeuBerechnen()) << "areas add up what each cost centre has";
    const auto anteilig = setze(906, Term(Node::Multiplikation, {Z(903), Z(400)}));
    EXPECT_TRUE(anteilig->IsNeuBerechnen()) << "a ratio is that of the totals";
    const auto darauf = setze(904, Term(Node::Subtraktion, {Z(903), K(10)}));
    EXPECT_EQ(reihen(darauf), std::tuple(Betrag, Variabel, true)) << "as what it rests on";

    // Row 400 is found, so fehlende gets the bounds of the range that has no row.
    EXPECT_EQ(summe->SetFormel(Term(Node::Addition, {Z(400), Term(Node::Summe, {Z(500), Z(599)})}),
                               host.Kreis(), fehlende),
              TKostKennZahl::ZeileFehlt);
    EXPECT_EQ(fehlende.von, 500u);
    EXPECT_EQ(fehlende.bis, 599u);
    // 900 is the number of summe itself.
    EXPECT_EQ(summe->SetFormel(Term(Node::Addition, {Z(400), Z(900)}), host.Kreis(), fehlende),
              TKostKennZahl::FuehrtZurueck);
    EXPECT_EQ(reihen(summe), std::tuple(AlleZeilen, AlleZeilen, false)) << "the formula before";
}

TEST_F(Kennzahlen, BuildOnEachOtherOnlySoOften) {
    Neu<TKostArt>(1, TKostZeile::Kostenart);
    Zeilenbereich fehlende;
    // Row stufe + 1 rests on row stufe, so row 2 has one level and row MaxStufen + 1 has MaxStufen
    // of them. The last pass asks for one more and is turned down.
    for (std::uint32_t stufe = 1; stufe <= TKostRechenTree::MaxStufen + 1; ++stufe)
        Save(Neu(static_cast<std::int32_t>(stufe) + 1), [&](TKostKennZahl& neu) {
            EXPECT_EQ(neu.SetFormel(Term(Node::Addition, {Z(1), Z(stufe)}), host.Kreis(), fehlende),
                      stufe > TKostRechenTree::MaxStufen ? TKostKennZahl::ZuTief : 0)
                << stufe;
        });

    // Also where one gets more of them far below.
    const auto unterste = Neu<TKostArt>(500, TKostZeile::Kostenart);
    const auto formel = [&](const Ref<TKostKennZahl>& kennzahl, std::uint32_t zeile) {
        // Save() returns the key figure, so the answer of SetFormel() is brought out by way of
        // this variable.
        Status set;
        Save(kennzahl, [&](TKostKennZahl& neu) {
            set = neu.SetFormel(Term(Node::Addition, {Z(1), Z(zeile)}), host.Kreis(), fehlende);
        });
        return set;
    };
    EXPECT_EQ(formel(Neu(501), 500), 0);
    // 501 has a level of its own. Row 2 would have just two with it, but the chain above row 2
    // already comes to MaxStufen and would grow by one.
    EXPECT_EQ(formel(Find(2), 501), TKostKennZahl::ZuTief);
    EXPECT_EQ(formel(Find(2), 500), 0);
    EXPECT_EQ(EditObject(*unterste,
                         [&] {
                             // To be planned as a percentage of row 1 counts as a level too. Row 2
                             // rests on 500 by now, so the chain above it would again be too long.
                             EXPECT_EQ(unterste->SetBaseLineDep(TKostArt::Prozentual, 1, &host.Kreis()),
                                       TKostArt::ZuTief);
                             EXPECT_FALSE(unterste->IsProzPlanung());
                         }),
              0);
}

// Older data may have chains that are too long already, and the other unit's formulas may use these rows.
TEST_F(Kennzahlen, BuildOnEachOtherOnlySoOftenWhateverElseThereIs) {
    // Row lang has lang - 1 levels, which is 49 too many.
    constexpr std::uint32_t lang = TKostRechenTree::MaxStufen + 50;
    const UnitOfWork unit(host.Base());
    Neu<TKostArt>(1, TKostZeile::Kostenart);
    Kennzahl(2, {Z(1)});
    for (std::uint32_t zeile = 3; zeile <= lang; ++zeile)
        Kennzahl(static_cast<std::int32_t>(zeile), {Z(zeile - 1)});
    // 1001 has one level, row 1 of the other unit has two, and so the last row there, MaxStufen -
    // 1, has exactly MaxStufen.
    Kennzahl(1001, {Z(1)});
    Kennzahl(1, {ZIn(0, 1001)}, 1);
    for (std::uint32_t zeile = 2; zeile < TKostRechenTree::MaxStufen; ++zeile)
        Kennzahl(static_cast<std::int32_t>(zeile), {Z(zeile - 1)}, 1);

    // Made once the rows are there and then used for change after change, so it has to keep up
    // with the formulas.
    Formelstufen gemeinsame(host.Kreis());
    const auto setze = [&](std::int32_t nummer, std::uint32_t zeile) {
        std::vector<std::int32_t> antworten;
        // Each change is made twice, without and with the shared levels, and both must get the
        // same answer.
        for (Formelstufen* const stufen : {static_cast<Formelstufen*>(nullptr), &gemeinsame})
            Save(Find(nummer), [&](TKostKennZahl& kennzahl) {
                Zeilenbereich fehlende;
                const PtString vorher = FormelOf(kennzahl);
                antworten.push_back(kennzahl.SetFormel(Term(Node::Addition, {Z(1), Z(zeile)}), host.Kreis(),
                                                       fehlende, stufen));
                // A refusal has to leave the formula as it was.
                if (antworten.back()) {
                    EXPECT_EQ(FormelOf(kennzahl), vorher);
                }
            });
        EXPECT_EQ(antworten[0], antworten[1]) << nummer;
        return antworten[0];
    };
    EXPECT_EQ(setze(1001, 2), TKostKennZahl::ZuTief) << "the other unit has as many as there may be";
    EXPECT_EQ(setze(1001, 1), 0);
    // Row 40 goes from 39 levels down to 20, which shortens the chain above it by 19. That is
    // still too long but better than before, and so it is accepted. With row 30 it would have 30
    // levels and the chain would grow again.
    EXPECT_EQ(setze(40, 20), 0) << "the way out, though there are still too many";
    EXPECT_EQ(setze(40, 30), TKostKennZahl::ZuTief);
    EXPECT_EQ(setze(lang, 100), 0);
}

// A sum of ratios over cost centres is no ratio.
TEST_F(Kennzahlen, ThatAddUpAQuotientAreComputedAnewAsWell) {
    for (const std::int32_t nummer : {400, 410}) Neu<TKostArt>(nummer, TKostZeile::Kostenart);
    Zeilenbereich fehlende;
    const auto setze = [&](const Ref<TKostKennZahl>& kennzahl, Node term) {
        Save(kennzahl, [&](TKostKennZahl& neu) {
            EXPECT_EQ(neu.SetFormel(std::move(term), host.Kreis(), fehlende), 0);
        });
        return kennzahl;
    };
    // 910 uses 900 directly, and 920 does so by way of 910, which lies in its range from 905 to
    // 915. 930 has nothing to do with 900.
    const auto basis = setze(Neu(900), Term(Node::Addition, {Z(400), Z(410)}));
    const auto doppelt = setze(Neu(910), Term(Node::Multiplikation, {Z(900), K(2)}));
    const auto bereich = setze(Neu(920), Term(Node::Summe, {Z(905), Z(915)}));
    const auto andere = setze(Neu(930), Term(Node::Addition, {Z(400), Z(400)}));
    EXPECT_FALSE(doppelt->IsNeuBerechnen() || bereich->IsNeuBerechnen());

    // Only 900 is changed. The others get the flag without being touched here, also across the
    // step from 910 to 920.
    setze(basis, Term(Node::Division, {Z(400), Z(410)}));
    EXPECT_TRUE(doppelt->IsNeuBerechnen() && bereich->IsNeuBerechnen());
    EXPECT_FALSE(andere->IsNeuBerechnen());
    // What spread to the other rows must have been stored as well.
    host.Restart();
    EXPECT_TRUE(Find(920)->IsNeuBerechnen());

    // And back, also by way of others, save where a quotient is left or somebody chose it.
    const auto darueber = setze(Neu(940), Term(Node::Multiplikation, {Z(920), Z(400)}));
    const auto anteil = setze(Neu(950), Term(Node::Division, {Z(900), Z(410)}));
    // Has the flag in its own XML, as somebody's choice, where SetFormel() would work it out from
    // the rows.
    const auto gewaehlt = Neu(960);
    Save(gewaehlt, [&](TKostKennZahl& neu) {
        EXPECT_EQ(neu.SetXmlFormelBlob(PtBlob::FromText(
                      "<Formeldefinition><Ergebnis><neurechnen>true</neurechnen></Ergebnis><Formel><Term>"
                      "<Operation>Wert</Operation><Definition><Typ>Zeile</Typ><Zeile>900</Zeile>"
                      "<FixVarMenge>fix</FixVarMenge></Definition></Term></Formel></Formeldefinition>")),
                  0);
    });
    // Fetched again, as basis comes from before the restart.
    setze(Find(900), Term(Node::Addition, {Z(400), Z(410)}));
    // 910, 920 and 940 had the flag only because of 900 and lose it. 950 is a quotient itself, and
    // 960 keeps what was chosen.
    EXPECT_FALSE(Find(910)->IsNeuBerechnen() || Find(920)->IsNeuBerechnen() || darueber->IsNeuBerechnen());
    EXPECT_TRUE(anteil->IsNeuBerechnen() && gewaehlt->IsNeuBerechnen());
}
