// What happens to a group and its members between two runs: units that change places, years that go.
#include "gruppe.h"

#include "values/belegliste.h"

using testing::UnorderedElementsAre;

namespace {

constexpr PtDate Jahr{2024, 1, 1};

// The texts of the vouchers of a unit's cost centre 100 on row 400 in January, with those of the member
// behind each.
std::vector<std::string> BelegeDahinter(TKostKreis& kreis) {
    TKostBelegContainer belege;
    EXPECT_EQ(kreis.GetBelege({.stellen = {{100}}, .zeilen = {{400}}, .von = Jahr, .bis = Jahr}, belege), 0);
    std::vector<std::string> texte;
    for (const Ref<TAbstractBeleg>& each : belege.GetList()) {
        const auto beleg = each.As<TKostBelegInfo>();
        texte.push_back(beleg->GetBeleg()->m_BuchungsText.Utf8() + ":");
        TKostBelegContainer dahinter;
        EXPECT_EQ(kreis.FillListSubBelege(*beleg, dahinter, false), 0);
        for (const Ref<TAbstractBeleg>& seiner : dahinter.GetList()) {
            double betrag = 0;
            EXPECT_EQ(seiner->GetBetrag(betrag), 0);
            texte.back() += " " + PtString(betrag).Utf8();
        }
    }
    return texte;
}

} // namespace

using Zwischenlauf = Gruppe;

// The client's other unit is a member, too.
TEST_F(Zwischenlauf, UnitsChangePlacesAndAllLeadsToTheSameVouchers) {
    BeginneAlle();
    const Firma zweite{host, gruppe.Nummer(), 1};
    zweite.Zeile(400);
    zweite.Stelle(100);
    Nimm(zweite);
    a.Buche(Jahr, 100, 400, 100);
    zweite.Buche(Jahr, 100, 400, 7);
    ASSERT_EQ(Konsolidiere(), 0);
    EXPECT_THAT(BelegeDahinter(gruppe.Kreis()),
                UnorderedElementsAre("Konsolid.,Mand.4711: 100", "Konsolid.,Mand.10010(2): 7"));
    ASSERT_EQ(gruppe.Projekt().ExchangeKostKreis(), 0);
    TKostKreis& jetzt = zweite.Kreis();
    EXPECT_THAT(BelegeDahinter(jetzt),
                UnorderedElementsAre("Konsolid.,Mand.4711: 100", "Konsolid.,Mand.10010: 7"));
    EXPECT_EQ(TKostKonsolidierung(jetzt).Konsolidiere({.von = Jahr, .bis = Jahr, .pruefen = true}), 0);
}
