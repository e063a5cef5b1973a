/*
 * Tests the formula of a key figure as a tree, as the XML that stores it and as the text that
 * shows it. Trees are built with the helpers of formeln.h, written as XML and read back by Read(),
 * so that a case sees what survives the round trip. The other tests put formulas in an older
 * notation into the record and have KonvertiereFormel() turn them into a tree, or refuse them with
 * an entry in the log.
 */
#include "formeln.h"

#include "project/modellkostkreis.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// Returns the tree even if a step has failed, since EXPECT_EQ notes the failure and goes on. The
// XML in the message tells which case it was.
TKostRechenTree Read(const PtString& xml) {
    QZXMLTree tree;
    TKostRechenTree formel;
    EXPECT_EQ(tree.ReadText(xml), 0) << xml;
    EXPECT_EQ(formel.FromXml(tree.GetRootItem()), 0) << xml;
    return formel;
}

class Altformeln : public MitKennzahlen {
protected:
    // A key figure as an old database holds it.
    Ref<TKostKennZahl> Alt(std::int32_t nummer, const PtString& text) {
        // Sets the field of the record directly, under the lock that Save() takes.
        return Save(Neu(nummer), [&](TKostKennZahl& kennzahl) {
            static_cast<KostKennziffer*>(kennzahl.GetRecord())->m_strFormel = text;
        });
    }
    // Looks at the stored field instead of the tree, to tell whether a conversion has written
    // anything.
    static const PtString& Gespeichert(const TKostKennZahl& kennzahl) {
        return static_cast<const KostKennziffer*>(kennzahl.GetRecord())->m_strFormelXML;
    }
};

} // namespace

// Files are also written by hand.
TEST(Formel, MayHaveADecimalComma) {
    // Spaces around the number don't matter either.
    for (const char* const halb : {"0,5", "0.5", " 0,50 "})
        EXPECT_EQ(Read(PtString("<Formeldefinition><Formel><Term><Operation>Wert</Operation><Definition>"
                                "<Typ>Konstante</Typ><Konstante>") +
                       halb + "</Konstante></Definition></Term></Formel></Formeldefinition>")
                      .terme.front()
                      .wert.konstante,
                  0.5)
            << halb;
}

TEST(Formel, IsShownAsTextAndReadsBackTheSame) {
    // An operand tied to a unit, a cost centre, a view and a kind of value. The tree counts units
    // from 0 and the text from 1, so unit 1 becomes Kost[2].
    Node voll = ZIn(1, 10);
    voll.wert.kst = 5;
    voll.wert.sicht = PeriodeWert::Jahr;
    voll.wert.wertart = 1;
    voll.wert.zeilen = Betrag;
    // The text has no place for the view of a comparison, hence the separate check at the end.
    Node jahr = Term(Node::GroesserGleich, {Z(1), K(0)});
    jahr.wert.sicht = PeriodeWert::Jahr;
    struct Fall {
        std::vector<Node> terme;
        const char* text;
        bool einfach;
    };
    // Terms at the top are added up. A calculation has brackets where it stands beside or inside
    // another, and none where it is alone.
    for (const Fall& fall :
         {Fall{{Term(Node::Multiplikation, {Z(1), K(2)}), Z(3)}, "( Z[1] x 2,00 ) + Z[3]", true},
          Fall{{Term(Node::Multiplikation, {Z(1), K(2)})}, "Z[1] x 2,00", true},
          Fall{{Term(Node::Division, {Z(1), Monate()})}, "Z[1] / Monate()", false},
          Fall{{Term(Node::Subtraktion, {Term(Node::Summe, {Z(1), Z(9)}), Z(0)})},
               "( Z[1] .. Z[9] ) - Z[*]",
               true},
          Fall{{voll}, "Kost[2].Z[10].KSt[5].Jahreswert.Plan.fv", false},
          Fall{{Term(Node::Wenn, {jahr, Term(Node::Dann, {Z(3)}), Term(Node::Sonst, {Z(4)})})},
               "wenn ( Z[1] >= 0,00 ) dann Z[3] sonst Z[4] ",
               true}}) {
        const TKostRechenTree formel = Formel(fall.terme);
        const TKostRechenTree again = Read(Xml(formel));
        EXPECT_EQ(again.ToString(), fall.text);
        EXPECT_EQ(again.IsOnlySimpleOperation(), fall.einfach) << fall.text;
        EXPECT_EQ(Xml(again), Xml(formel));
    }
    const TKostRechenTree vergleich = Read(Xml(Formel({jahr})));
    EXPECT_EQ(vergleich.terme[0].wert.sicht, PeriodeWert::Jahr) << "it compares totals of the year";
}

TEST(Formel, KeepsItsConstantsExactly) {
    struct Fall {
        double konstante;
        const char* text;
    };
    // At least two decimals are written, and more where the number needs them to be read back
    // without loss; a third takes sixteen. The XML has a point where the shown text has a comma.
    for (const Fall& fall :
         {Fall{19, "19.00"}, Fall{0.5, "0.50"}, Fall{1234.5678, "1234.5678"}, Fall{-0.0375, "-0.0375"},
          Fall{1.95583, "1.95583"}, Fall{1.0 / 3, "0.3333333333333333"}}) {
        const PtString xml = Xml(Formel({K(fall.konstante)}));
        EXPECT_THAT(xml.Utf8(), HasSubstr("<Konstante>" + std::string(fall.text) + "</Konstante>"));
        EXPECT_EQ(Read(xml).terme[0].wert.konstante, fall.konstante);
    }
}

TEST_F(Altformeln, AreConverted) {
    struct Fall {
        const char* alt;
        const char* text;
        std::uint16_t ergebnis;
        bool neurechnen;
    };
    std::int32_t nummer = 0;
    // A statement that another one uses is put in its place, and the others become terms that are
    // added up. In the last case E1 goes into E2 and E4 into E3, though E4 comes later, which
    // leaves two terms. E9 doesn't exist and counts as 0, and M1 becomes the number of months.
    for (const Fall& fall :
         {Fall{"E1=K100+K200;K0;K0;00;MM;12;15;15;0;", "Z[100].fv + Z[200].fv", Betrag | 3, true},
          Fall{"E1=K100:K200;K7;K0;10;JG;30;31;29;1;",
               "Kost[2].Z[100].KSt[7].Jahreswert .. Z[200].Gesamtwert.Ist", AlleZeilen | 2, false},
          Fall{"E1=K1ZW-1.5;K0;K0;00;QD;29;19;31;1;", "Z[1].Menge & -1,50", AlleZeilen | 1, false},
          // The second uses the first, the third uses a later one, and one that is gone.
          Fall{"E1=K1-K2;K0;K0;00;MM;31;31;31;1;E2=E1/M1;K0;K0;00;MM;31;31;31;1;"
               "E3=E4*E9;K0;K0;00;MM;31;31;31;1;E4=K3%K4;K0;K0;00;MM;31;31;31;1;",
               "( ( Z[1] - Z[2] ) / Monate() ) + ( ( Z[3] % Z[4] ) x 0,00 )", AlleZeilen | 3, false}}) {
        const auto kennzahl = Alt(++nummer, fall.alt);
        EXPECT_EQ(kennzahl->KonvertiereFormel(host.Kreis()), 0) << fall.alt;
        EXPECT_EQ(kennzahl->GetRechenTree().ToString(), fall.text);
        EXPECT_EQ(kennzahl->GetRechenTree().ergebnis, fall.ergebnis) << fall.alt;
        EXPECT_EQ(kennzahl->IsNeuBerechnen(), fall.neurechnen) << fall.alt;
    }
    EXPECT_THAT(host.log.Texts(), IsEmpty());
    // After the restart the key figure is read again, so the converted formula must have been
    // stored.
    host.Restart();
    EXPECT_EQ(Find(1)->GetRechenTree().ToString(), "Z[100].fv + Z[200].fv");
}

TEST_F(Altformeln, MeanTheOtherUnit) {
    const auto record = MakeRef<KostKreis>(host.Kanzlei());
    record->m_ulIsModell = 1;
    // Gets a bare pointer, so record is declared before it and outlives it.
    TModellKostKreis modell(record.Get());
    std::int32_t nummer = 0;
    // The old text is the same each time and doesn't say which unit the other one is, so the unit
    // given to the conversion decides. For the first it is Kost[2], for the second and for a model
    // Kost[1]. The second operand stays without a unit.
    for (const auto& [kreis, text] :
         {std::pair<TBasisKostKreis*, const char*>{&host.Kreis(0), "Kost[2].Z[1]"},
          {&host.Kreis(1), "Kost[1].Z[1]"},
          {&modell, "Kost[1].Z[1]"}}) {
        const auto kennzahl = Alt(++nummer, "E1=K1+K2;K0;K0;10;MM;31;31;31;0;");
        EXPECT_EQ(kennzahl->KonvertiereFormel(*kreis), 0);
        EXPECT_EQ(kennzahl->GetRechenTree().ToString(), PtString(text) + " + Z[2]");
    }
}

TEST_F(Altformeln, AreLeftAloneWhereTheyCantBeRead) {
    std::string endlos; // written out, each term is twice as long as the one before
    // Written out, the last statement would have 2 to the power of 60 terms, so the conversion has
    // to give up long before the end.
    for (int i = 1; i <= 60; ++i) {
        const std::string vorher = "E" + std::to_string(i - 1);
        endlos += "E" + std::to_string(i) + "=" + vorher + "+" + vorher + ";K0;K0;00;MM;31;31;31;0;";
    }
    const std::string gut = "E1=K1+K2;K0;K0;00;MM;31;31;31;0;";
    std::int32_t nummer = 0;
    // Among them are missing parts, an operand of an unknown kind, a single operand, an end that
    // is cut off or has something after it, and two statements that use each other.
    for (const std::string& alt :
         {std::string("K1+K2"), std::string("E=K1+K2;K0;K0;00;MM;31;31;31;0;"),
          std::string("E1=X1+K2;K0;K0;00;MM;31;31;31;0;"), std::string("E1=K1;K0;K0;00;MM;31;31;31;0;"),
          std::string("E1=K1+K2;0;K0;00;MM;31;31;31;0;"), gut.substr(0, gut.size() - 1), gut.substr(0, 3),
          gut + "?", std::string("E1=E2+K2;K0;K0;00;MM;31;31;31;0;E2=E1+K2;K0;K0;00;MM;31;31;31;0;"),
          endlos}) {
        const auto kennzahl = Alt(++nummer, alt);
        EXPECT_EQ(kennzahl->KonvertiereFormel(host.Kreis()), Status::Failed) << alt;
        EXPECT_EQ(Gespeichert(*kennzahl), "") << alt;
        EXPECT_THAT(host.log.Texts().back(), "Die Formel der Ergebniszeile " + PtString(nummer) +
                                                 " konnte nicht umgewandelt werden: " + alt);
    }
}

TEST_F(Altformeln, GiveWayToWhatCameAfterThem) {
    const auto kennzahl = Alt(1, "E1=K1+K2;K0;K0;00;MM;31;31;31;0;");
    ASSERT_EQ(kennzahl->KonvertiereFormel(host.Kreis()), 0);
    // Once there is a formula in XML, converting again succeeds and leaves it as it is. Going by
    // the old text would bring back Z[1] + Z[2].
    Save(kennzahl, [](TKostKennZahl& neu) {
        EXPECT_EQ(neu.SetXmlFormelBlob(PtBlob::FromText(Xml(Formel({Z(7)})))), 0);
    });
    EXPECT_EQ(kennzahl->KonvertiereFormel(host.Kreis()), 0);
    EXPECT_EQ(kennzahl->GetRechenTree().ToString(), "Z[7]");
    // To have no old text at all is no error.
    const auto ohne = Kennzahl(2, {Z(8)});
    EXPECT_EQ(ohne->KonvertiereFormel(host.Kreis()), 0);
    EXPECT_EQ(ohne->GetRechenTree().ToString(), "Z[8]");

    // Nothing is stored while somebody else works on the key figure.
    const auto gesperrt = Alt(3, "E1=K1+K2;K0;K0;00;MM;31;31;31;0;");
    const auto other = host.OtherLogin();
    // ASSERT_EQ, because without this lock the refusal below would prove nothing.
    ASSERT_EQ(other->Lock(gesperrt->GetRecord()->Id().id, LockMode::Write), 0);
    EXPECT_NE(gesperrt->KonvertiereFormel(host.Kreis()), 0);
    EXPECT_EQ(Gespeichert(*gesperrt), "");
}
