// From a voucher to the subsidiary, the other unit, its mask and its paper.
#include "buchungen.h"
#include "corestore/sharedrecords.h"
#include "fwcore/kostbuchung.h"
#include "project/change.h"
#include "values/belegliste.h"

using testing::ElementsAre;
using testing::IsEmpty;

// Posts vouchers with the helpers of Buchungen, wraps their records as TKostBelegInfo and asks a
// TKostKreis what lies behind them, comparing the returned status as well as the result.
// Konsolidiert appends to the shared liste, so a call on the whole list sees everything added
// earlier in the same test. LegeTochterAn has to run before a text that names client 4711 can lead
// to postings; it borrows the inherited stapel for them and puts it back. GoogleTest builds a new
// fixture for each test, so no list or client carries over.
class Belegverweise : public Buchungen {
protected:
    // A voucher that the consolidation could have made.
    TKostBelegInfo& Konsolidiert(const char* text, const Posten& posten = {}) {
        KostEingabePuffer eingabe = Eingabe(posten);
        eingabe.Text.Aendere(text);
        const Ref<TKostBelegI> beleg = Neu(eingabe);
        EXPECT_EQ(beleg->BucheUndAktualisiere(), 0);
        liste.GetList().push_back(MakeRef<TKostBelegInfo>(&beleg->GetRecord()));
        // Refers to the object that the list entry owns, not to the slot in the list, so it stays
        // valid when later calls append more vouchers.
        return static_cast<TKostBelegInfo&>(*liste.GetList().back());
    }
    // Client 4711 with cost type 410, cost centre 300 in both units, and cost centre 10 in the first.
    void LegeTochterAn() {
        tochter = host.AddMandant(4711, "Tochter GmbH");
        Ref<TKostProjectImp> project;
        ASSERT_EQ(tochter->GetProject(18, project.Out()), 0);
        ASSERT_EQ(project->CreateWj({2024, 1, 1}, {2024, 12, 31}, nullptr, 0, 0, false), 0);
        for (const std::int32_t nr : {0, 1}) {
            TKostKreis& kreis = *project->GetKostKreis(nr);
            Ref<TKostZeile> zeile;
            Ref<TKostStelle> stelle;
            Ref<TKostWJ> wj;
            ASSERT_EQ(kreis.GetZeilenVerwaltung()->CreateZeile(zeile.Out(), 410, TKostZeile::Kostenart), 0);
            for (const std::int32_t kst : {10, 300})
                ASSERT_EQ(kreis.GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), kst), 0);
            ASSERT_EQ(kreis.GetKostWJ(0, wj.Out()), 0);
            // Neu takes its batch from the member stapel, so the batch of the other client sits
            // there during the four postings. If it were not put back, vouchers posted afterwards
            // would go to client 4711.
            Ref<TKostBuchungsstapel> eigener = stapel;
            ASSERT_EQ(
                TKostBuchungsstapelWJ(*wj).AddBuchungsstapel(stapel.Out(), "T", Periode({2024, 3, 1}), 0), 0);
            // Adding nr tells the units apart: the first gets 1, 30 and 40, the second 2, 31 and
            // 41. The quantity of 7 shares cost centre 300 with the amounts, so a lookup that
            // mixed the two kinds would show.
            Buche({410, 10, 1.0 + nr});
            Buche({410, 300, 30.0 + nr});
            Buche({410, 300, 40.0 + nr});
            Buche({410, 300, 7, Belegwert::Menge});
            stapel = eigener;
        }
    }
    static std::vector<double> Betraege(TKostBelegContainer& belege) {
        std::vector<double> betraege;
        for (const Ref<TAbstractBeleg>& beleg : belege.GetList()) {
            double betrag = 0;
            // A quantity goes first; the amount is read only where the voucher yields none.
            if (!beleg->GetMenge(betrag).Ok()) (void)beleg->GetBetrag(betrag);
            betraege.push_back(betrag);
        }
        return betraege;
    }

    TKostBelegContainer liste;
    Ref<TMandant> tochter;
};

TEST_F(Belegverweise, LeadToTheSubsidiaryThatAValueCameFrom) {
    LegeTochterAn();
    // Unit and cost centre are optional in the text. "(2)" picks the second unit and gives 41 and
    // 31 instead of 40 and 30; without "KSt." the voucher's own cost centre 10 counts, which gives
    // 1. Words before the prefix, client 0 or no number give -1, while a well-formed number of an
    // unknown client gives NotFound.
    const struct {
        const char* text;
        std::int32_t code;
        std::vector<double> betraege;
        std::int32_t wertart = Belegwert::Gesamt;
    } faelle[] = {
        {"Konsolid.,Mand.4711,KSt.300", 0, {40, 30}},
        {"Konsolid.,Mand.4711(2),KSt.300", 0, {41, 31}},
        {"Konsolid.,Mand.4711", 0, {1}},
        {"Konsolid.,Mand.4711,KSt.300", 0, {7}, Belegwert::Menge},
        {"Konsolid.,Mand.4712", Status::NotFound, {}},
        {"Konsolid.,Mand.0", -1, {}},
        {"Konsolid.,Mand.", -1, {}},
        {"Miete Konsolid.,Mand.4711", -1, {}},
    };
    for (const auto& fall : faelle) {
        SCOPED_TRACE(fall.text);
        TKostBelegContainer dahinter;
        TKostBelegInfo& beleg = Konsolidiert(fall.text, {410, 10, 70, fall.wertart});
        EXPECT_EQ(host.Kreis().FillListSubBelege(beleg, dahinter, true), fall.code);
        EXPECT_EQ(Betraege(dahinter), fall.betraege);
        for (const Ref<TAbstractBeleg>& each : dahinter.GetList())
            EXPECT_EQ(each.As<TKostBelegInfo>()->mandant, 4711);
        // Holds for the failing cases too, where the list stays empty.
        EXPECT_EQ(dahinter.von, dahinter.bis);
        // The reference value is the 70 of the voucher asked about, not the sum of the postings
        // found, which is 70 for the first case but 72 for the second.
        if (fall.code == 0 && fall.wertart == Belegwert::Gesamt) {
            EXPECT_EQ(dahinter.bezugswert, 70);
        }
    }

    // Fixed and variable amounts have the same vouchers behind them, and a missing client is no empty one.
    TKostBelegContainer alle;
    Konsolidiert("Konsolid.,Mand.4711", {410, 10, 5, Belegwert::Fix});
    // Nine vouchers are in liste by now and several lead to the same postings, yet each posting
    // arrives once: the 1 stands behind both the total of 70 and the fixed 5. Client 4712 decides
    // the status without keeping the others from being collected. Here 30 comes before 40, the
    // reverse of the single lookup.
    EXPECT_EQ(host.Kreis().ExtendListBelege(liste, alle), Status::NotFound);
    EXPECT_THAT(Betraege(alle), ElementsAre(30, 40, 31, 41, 1, 7));
}

TEST_F(Belegverweise, LeadToOtherClientsForWhoMaySeeThem) {
    LegeTochterAn();
    TKostBelegInfo& beleg = Konsolidiert("Konsolid.,Mand.4711");
    TKostBelegContainer dahinter;
    // Client and voucher are set up before the login, so only the lookups run with Petra's rights.
    host.users.LogIn("Petra");
    EXPECT_EQ(host.Kreis().FillListSubBelege(beleg, dahinter, true), -1);
    EXPECT_THAT(dahinter.GetList(), IsEmpty());
    EXPECT_THAT(host.log.Texts(Severity::Warning),
                ElementsAre("Es fehlen Belege eines Mandanten, den Sie nicht sehen dürfen."));
    // The info object itself carries the client, so setting it here is enough to ask for a paper
    // of client 4711.
    beleg.mandant = 4711;
    EXPECT_EQ(host.Kreis().GetBelegDokument(beleg, {}), -1);

    host.users.Grant("Petra", "Controlling"); // the client, but none of its cost centres
    // Hidden cost centres still give 0 with an empty list, unlike the hidden client with -1; only
    // the warning tells that something was left out.
    EXPECT_EQ(host.Kreis().FillListSubBelege(beleg, dahinter, true), 0);
    EXPECT_THAT(dahinter.GetList(), IsEmpty());
    // The log keeps the earlier warning, hence the look at the last entry.
    EXPECT_EQ(host.log.Texts(Severity::Warning).back(),
              "Es fehlen Belege von Kostenstellen, die Sie nicht sehen dürfen.");
}

TEST_F(Belegverweise, LeadToTheMaskWhileTheyCanBeChanged) {
    KostEingabePuffer eingabe = Umbuchung({400, 10, 50}, 20);
    const Ref<TKostBelegI> beleg = Neu(eingabe);
    ASSERT_EQ(beleg->BucheUndAktualisiere(), 0);
    const auto link = [&](KostBeleg* record) {
        // Starts with a text that is not empty, so an empty result proves that the call cleared
        // it. The status has to agree: -1 exactly when there is no link.
        PtString text = "?";
        const Status found = host.Kreis().GetBelegBuchungLink(text, TKostBelegInfo(record));
        EXPECT_EQ(found, text.IsEmpty() ? -1 : 0);
        return text;
    };
    const PtObjectId id = beleg->GetRecord().Id();
    // The month comes from the voucher date, 5 March 2024, and the id is that of the entered
    // record, also when the link is asked for its counterpart.
    const PtString erwartet =
        "velmora://Controlling?mandant=10010?kreis=0?Action=Buchen?Datum=03.2024?BuchungID=" +
        PtString(id.base) + "#" + id.id;
    EXPECT_EQ(link(&beleg->GetRecord()), erwartet);
    EXPECT_EQ(link(beleg->GetGegenbeleg()), erwartet); // is entered with it
    EXPECT_EQ(link(nullptr), "");
    // Has to come last, since the same record has no link once its batch is journalised.
    ASSERT_EQ(stapel->Journalisiere(), 0);
    EXPECT_EQ(link(&beleg->GetRecord()), "");
}

// The financial accounting posts into both units, each month in batches of the same name.
TEST_F(Belegverweise, LeadToTheOtherUnitAndToThePaper) {
    EXPECT_EQ(host.Kreis().LoadBelegNeighbourKSt(liste), -1); // is not in use
    TKostKreis& zweiter = host.Kreis(1);
    Ref<TKostStelle> stelle;
    Zeile(410, TKostZeile::Kostenart, 1);
    for (const std::int32_t kst : {70, 80})
        ASSERT_EQ(zweiter.GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), kst), 0);
    // Both units are marked as used only after the first call, which needs the state before that.
    for (const std::int32_t nr : {0, 1})
        ASSERT_EQ(EditObject(host.Kreis(nr), [&] { host.Kreis(nr).SetUsed(); }), 0);

    const VxGUID guid = VxGUID::New();
    for (const std::int32_t monat : {2, 3}) {
        Ref<TKostDirektStapel> direkt;
        ASSERT_EQ(host.Project().GetKostDirektstapel(guid, Fibu, {2024, monat, 1}, "FIBU", direkt.Out()), 0);
        // Each month gets one posting per unit with the same number: 802 on cost centre 10 and 50
        // + 10 * 2 = 70, then 803 on 10 and 80. The neighbour of each voucher in the first unit is
        // therefore unambiguous, although guid and batch name are the same in both months.
        for (const std::int32_t kreis : {0, 1})
            ASSERT_EQ(direkt->AktualisiereBuchung(static_cast<std::uint32_t>(800 + monat), {2024, monat, 5},
                                                  4000, 0, "R", 410,
                                                  kreis ? 50u + 10 * static_cast<std::uint32_t>(monat) : 10u,
                                                  "", 9, 1, "", nullptr, kreis, 1),
                      0);
    }
    ASSERT_EQ(host.Kreis().GetBelege({.von = {2024, 1, 0}, .bis = {2024, 12, 0}}, liste), 0);
    Konsolidiert("eigener");
    ASSERT_EQ(host.Kreis().LoadBelegNeighbourKSt(liste), 0);
    EXPECT_EQ(liste.HasNeighbourKSt(), 2);
    std::vector<std::uint32_t> nachbarn;
    // emplace_back adds a 0 that the call may overwrite, so the voucher without a counterpart
    // shows as 0 and its status can be ignored.
    for (const Ref<TAbstractBeleg>& beleg : liste.GetList())
        (void)beleg.As<TKostBelegInfo>()->GetNeighbourKSt(nachbarn.emplace_back());
    EXPECT_THAT(nachbarn, ElementsAre(70, 80, 0));

    host.fibu.stamm[10010] = {};
    // Papers are found by batch guid and posting number. Only 802 gets one, so the voucher of
    // March at position 1 ends in NotFound.
    host.fibu.originale[guid.Text() + "-802"] = "Rechnung";
    const Path ziel = host.folders.Folder(19) / "beleg.pdf";
    const auto dokument = [&](std::size_t position) {
        return host.Kreis().GetBelegDokument(*liste.GetList()[position].As<TKostBelegInfo>(), ziel);
    };
    EXPECT_EQ(dokument(0), 0);
    EXPECT_EQ(dokument(1), Status::NotFound);
    const auto buchung = MakeRef<FibuBuchung>(host.Base());
    ASSERT_EQ(buchung->Store(), 0);
    host.fibu.originale[PtString(buchung->Id().base) + "-" + buchung->Id().id] = "Quittung";
    // The third voucher was entered by hand; its paper is found through the posting it refers to,
    // under a key made from that posting's id.
    liste.GetList()[2].As<TKostBelegInfo>()->GetBeleg()->m_Quelle.SetReference(buchung.Get());
    EXPECT_EQ(dokument(2), 0);
}
