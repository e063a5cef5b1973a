// Key figures with formulas that are written as an accountant reads them: Term(Node::Division, {Z(4000),
// K(2)}).
#pragma once

#include "fwcore/xmltree.h"
#include "kosthost.h"
#include "rows/kostkennzahl.h"
#include "rows/zeilenverwaltung.h"

#include <gmock/gmock.h>

using Node = TKostRechenNode;

// Sets the fields whatever the kind, so a row has 0 as its constant and a constant has row 0.
inline Node Wert(TKostOperand::Art art, std::uint32_t zeile, double konstante) {
    Node node;
    node.wert.art = art;
    node.wert.zeile = zeile;
    node.wert.konstante = konstante;
    return node;
}
// Row 0 is one that is still to be chosen and reads as Z[*].
inline Node Z(std::uint32_t zeile) {
    return Wert(TKostOperand::Zeile, zeile, 0);
}
inline Node K(double konstante) {
    return Wert(TKostOperand::Konstante, 0, konstante);
}
inline Node Monate() {
    return Wert(TKostOperand::AnzahlMonate, 0, 1);
}
// A row of a unit, 0 or 1.
inline Node ZIn(std::int32_t kreis, std::uint32_t zeile) {
    Node node = Z(zeile);
    node.wert.kreis = kreis;
    return node;
}
// The order of the operands counts, as in Division or Wenn. For Summe the two are the ends of a
// range.
inline Node Term(Node::Operation operation, std::vector<Node> operanden) {
    Node node;
    node.wert.art = TKostOperand::Term;
    node.operation = operation;
    node.operanden = std::move(operanden);
    return node;
}

// The terms are added up: Formel({Z(10), K(1)}) is row 10 plus 1.
inline TKostRechenTree Formel(std::vector<Node> terme) {
    TKostRechenTree formel;
    formel.terme = std::move(terme);
    return formel;
}
inline PtString Xml(const TKostRechenTree& formel) {
    QZXMLTree xml("Formeldefinition");
    PtString text;
    EXPECT_EQ(formel.ToXml(*xml.GetRootItem()), 0);
    EXPECT_EQ(xml.WriteText(text), 0);
    return text;
}

// Each test has a host of its own, so tests can use the same row numbers.
class MitKennzahlen : public testing::Test {
protected:
    // T has to fit art, since the row is created by art and only then taken as a T.
    template<class T = TKostKennZahl>
    Ref<T> Neu(std::int32_t nummer, std::int32_t art = TKostZeile::Ergebnis, std::int32_t kreis = 0) {
        Ref<TKostZeile> zeile;
        EXPECT_EQ(host.Kreis(kreis).GetZeilenVerwaltung()->CreateZeile(zeile.Out(), nummer, art), 0);
        return zeile.As<T>();
    }
    // Stores the formula as XML, which lets a test set up circles and long chains that SetFormel()
    // refuses.
    Ref<TKostKennZahl> Kennzahl(std::int32_t nummer, std::vector<Node> terme, std::int32_t kreis = 0) {
        return Save(Neu(nummer, TKostZeile::Ergebnis, kreis), [&](TKostKennZahl& neu) {
            EXPECT_EQ(neu.SetXmlFormelBlob(PtBlob::FromText(Xml(Formel(std::move(terme))))), 0);
        });
    }
    // The change is made and saved while the lock is held. A failed step is reported and the later
    // ones still run, so the lock is given back.
    template<class F> Ref<TKostKennZahl> Save(Ref<TKostKennZahl> kennzahl, F change) {
        EXPECT_EQ(kennzahl->LockObject(), 0);
        change(*kennzahl);
        EXPECT_EQ(kennzahl->SaveDBObj(), 0);
        EXPECT_EQ(kennzahl->UnLockObject(), 0);
        return kennzahl;
    }
    // Looks in the first unit only.
    Ref<TKostKennZahl> Find(std::int32_t nummer) {
        Ref<TKostZeile> zeile;
        EXPECT_EQ(host.Kreis().GetZeile(zeile.Out(), nummer), 0);
        return zeile.As<TKostKennZahl>();
    }

    KostHost host;
};
