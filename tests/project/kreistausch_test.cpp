// Units that change places while the host holds parts of them.
#include "postings/buchungen.h"
#include "rows/kontenbereiche.h"

namespace {

// Swaps the units by their references in the project record and checks that objects fetched
// earlier follow their data to the new place. Tausche exchanges the two references and stores the
// record; Name and Betrag then read by place, so a name or an amount given to unit 0 has to turn
// up under unit 1. Postings after a swap go through the batch that the fixture already held, and
// formulas have to see the change as well.
class Kreistausch : public Buchungen {
protected:
    // Gives the second unit its own row 410 and cost centre 10, so that after a swap both places
    // can be asked for the same numbers.
    Kreistausch() {
        Zeile(400, TKostZeile::Kostenart, 1);
        Zeile(410, TKostZeile::Kostenart, 1);
        Ref<TKostStelle> stelle;
        EXPECT_EQ(host.Kreis(1).GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), 10), 0);
    }

    Status Tausche() {
        KostProjekt& record = *host.Project().GetRecord();
        std::swap(record.m_odKostKreis1, record.m_odKostKreis2);
        return record.Store();
    }
    PtString Name(std::int32_t kreis) { return host.Kreis(kreis).GetZeilenBezeichnung(410, false, -1); }
    Monate Betrag(std::int32_t kreis, std::uint32_t zeile = 410) {
        Ref<TKostErgebnis> ergebnis;
        (void)Werte(2024, kreis).GetErgebnisWerte(ergebnis.Out(), zeile, 10, {});
        return Betraege(ergebnis, {TKostElementWerte::ZeileFix, TKostElementWerte::ZeileVariabel});
    }
};

} // namespace

TEST_F(Kreistausch, ShowsTheOtherOnesDataAtOnce) {
    Aendere(Art(410), [](TKostArt& art) { art.SetBezeichnung("Miete"); });
    Buche({410, 10, 100});
    TKostKreis* const erster = &host.Kreis();
    {
        // Ends without a commit, so the swap is undone: inside the block unit 1 shows the name,
        // after it unit 0 does again.
        const UnitOfWork aufgegeben(host.Base());
        ASSERT_EQ(Tausche(), 0);
        EXPECT_EQ(Name(1), "Miete");
    }
    EXPECT_EQ(Name(0), "Miete");

    ASSERT_EQ(Tausche(), 0);
    EXPECT_EQ(Name(0), "");
    EXPECT_EQ(Name(1), "Miete");
    EXPECT_EQ(Betrag(0), Monate());
    EXPECT_EQ(Betrag(1), Monate({0, 0, 100}));
    // The object goes with its data, not with its place: fetched as unit 0, it now answers 1.
    EXPECT_EQ(erster->GetKostKreisNr(), 1);
    host.Restart();
    EXPECT_EQ(Name(1), "Miete");
}

// A formula that looks into the other unit goes on doing so.
TEST_F(Kreistausch, IsSeenByFormulasOfBothUnits) {
    Buche({410, 10, 100});
    const auto kennzahl = Zeile<TKostKennZahl>(900, TKostZeile::Ergebnis, 1);
    Aendere(kennzahl, [](TKostKennZahl& neu) {
        EXPECT_EQ(
            neu.SetXmlFormelBlob(PtBlob::FromText(
                "<Formeldefinition><Formel><Term><Operation>Wert</Operation><Definition><Typ>Zeile</Typ>"
                "<Zeile>410</Zeile><Herkunft>Kost 1</Herkunft></Definition></Term></Formel>"
                "</Formeldefinition>")),
            0);
    });
    EXPECT_EQ(Betrag(1, 900), Monate({0, 0, 100}));
    // The formula row moves to place 0, where "Kost 1" leads to its own unit, whose row 410 has no
    // posting; March falls from 100 to nothing.
    ASSERT_EQ(Tausche(), 0);
    EXPECT_EQ(Betrag(0, 900), Monate()) << "\"Kost 1\" is now the unit itself";
}

TEST_F(Kreistausch, LeavesWhatTheHostHoldsWithItsData) {
    const Ref<TKostArt> art = Art(410);
    const Ref<TKostWJ> jahr = Wj();
    Ref<TKostStelle> stelle;
    ASSERT_EQ(host.Kreis().GetStelle(stelle.Out(), 10), 0);
    TKontenbereiche& konten = *host.Project().GetKontenbereiche(0, {2024, 3, 1});
    Ref<TKostBuchung> lauf;
    ASSERT_EQ(host.Project().GetInterface({18, 0, 18}, lauf.OutObject()), 0);
    ASSERT_EQ(lauf->Open(Fibu, "Übernahme", {2024, 3, 31}, 1), 0);

    ASSERT_EQ(Tausche(), 0);
    Aendere(art, [](TKostArt& neu) { neu.SetBezeichnung("Miete"); });
    Aendere(stelle, [](TKostStelle& neu) { neu.SetBezeichnung("Lager"); });
    Buche({410, 10, 100}); // into the batch that the fixture holds
    Ref<TKontenbereich> bereich;
    ASSERT_EQ(konten.CreateKontenbereich(410, 0, 4000, 4099, bereich.Out()), 0);
    TKostEingabe eingabe;
    // Unit 1 by the new numbering, which is where the held objects now are. Account 4000 lies in
    // the range 4000 to 4099 created above for row 410, so the 11 joins the 100 booked before: 111
    // in March.
    eingabe.m_Kost = 1;
    eingabe.m_Belegdatum = {2024, 3, 5};
    eingabe.m_dKonto = 4000;
    eingabe.m_KostenStelle[0] = 10;
    eingabe.m_Betrag = 11;
    eingabe.m_Buchungsarten = 1;
    EXPECT_EQ(lauf->Insert(eingabe), 0);
    EXPECT_EQ(lauf->Close(), 0);

    EXPECT_EQ(Name(0), "");
    EXPECT_EQ(Name(1), "Miete");
    EXPECT_EQ(host.Kreis(1).GetStellenBezeichnung(10, false, -1), "Lager");
    EXPECT_EQ(Betrag(0), Monate());
    EXPECT_EQ(Betrag(1), Monate({0, 0, 111}));
    EXPECT_EQ(jahr, Wj(2024, 1));
    EXPECT_EQ(jahr->GetOtherWJ(), Wj(2024, 0).Get());
}

// A unit that the project names no more, as after it was given another one.
TEST_F(Kreistausch, KeepsAUnitForWhoHoldsAPartOfIt) {
    const Ref<TKostWJ> jahr = Wj();
    const auto neu = MakeRef<KostKreis>(host.Base());
    Ref<Topf> topf;
    ASSERT_EQ(TopfManager(host.Base()).CreateTopf(host.Mandant().GetRecord(), topf), 0);
    neu->m_odTopf.SetReference(topf.Get());
    ASSERT_EQ(neu->Store(), 0);
    KostProjekt& record = *host.Project().GetRecord();
    // From here the project finds the new unit, which has no years. The old one is still reached
    // through jahr: it reports -1 as its number, yet takes a posting that jahr can see.
    record.m_odKostKreis1.SetReference(neu.Get());
    ASSERT_EQ(record.Store(), 0);
    EXPECT_TRUE(host.Kreis().AlleWJ().empty());
    EXPECT_EQ(jahr->GetKreis()->GetKostKreisNr(), -1);
    Buche({410, 10, 100});
    EXPECT_EQ(jahr->GetWerteContent()->HasBuchung(10, 410), true);
}
