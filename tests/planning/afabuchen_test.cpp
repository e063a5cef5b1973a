#include "planning/afabuchen.h"

#include "erfassung.h"
#include "planning/investitionsplan.h"
#include "postings/belege.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

constexpr std::uint32_t afaZeile = 40, laufleistung = 80;
constexpr PtDate maerz{2024, 3, 31};

class Abschreibungsbuchung : public Planerfassung {
protected:
    using Anlagen = std::vector<std::tuple<const char*, double, std::int32_t, double>>;

    // Each is written off over ten months, and bought in January.
    Ref<TKostDetailInvestPlng> Plane(std::uint32_t kst, const Anlagen& anlagen) {
        const auto investitionen =
            MakeRef<TKostDetailInvestPlng>(*Wj(), TKostDetailPlan::Ort{afaZeile, kst, 0});
        std::uint32_t nummer = 0;
        for (const auto& [name, anlagennummer, zusatz, betrag] : anlagen) {
            const auto anlage = investitionen->CreateAbstract(++nummer).As<TKostDetailInvest>();
            anlage->SetBezeichnung(name);
            anlage->SetANLNummer(anlagennummer);
            anlage->SetANLZusNummer(zusatz);
            anlage->SetAnlagegut({.anschaffung = {2024, 1}, .betrag = betrag, .nutzdauer = 10});
        }
        EXPECT_EQ(investitionen->DeInit(), 0);
        return investitionen;
    }
    Status Buche(bool jeAnlage = false, const PtDate& monat = maerz) {
        return MakeRef<TKostAfaBuchen>(*Wj())->BucheAfA(monat, jeAnlage);
    }
    // Name of the batch, then its vouchers.
    std::vector<std::string> Gebuchte() {
        std::vector<std::string> texte;
        TKostBuchungsstapelWJ liste(*Wj(), TKostBuchungsstapelWJ::Alle);
        Ref<TKostBuchungsstapel> stapel;
        for (std::int32_t i = 0; liste.GetAt(stapel.OutObject(), i).Ok(); ++i) {
            texte.push_back(stapel->GetRecord().m_ObjektBezeichnung.Utf8());
            for (const Ref<KostBeleg>& beleg : stapel->GetRecord().m_setKostBelege)
                texte.push_back((beleg->m_BelegNr + "|" + beleg->m_BuchungsText).Utf8());
        }
        return texte;
    }
    Monate Ist(std::uint32_t kst = 1) { return Frage(afaZeile, kst).monate; }
};

} // namespace

TEST_F(Abschreibungsbuchung, TakesThePlaceOfAnEarlierOne) {
    const auto werkstatt = Plane(1, {{"Presse", 4711, 2, 1000}, {"Säge", 0, 0, 500}});
    Plane(2, {{"Regal", 1, 0, 100}});
    ASSERT_EQ(Buche(), 0);
    EXPECT_EQ(Ist(), (Monate{0, 0, 150}));
    EXPECT_EQ(Ist(2), (Monate{0, 0, 10}));
    EXPECT_THAT(Gebuchte(), ElementsAre("Abschreibungen Mrz 2024", "|", "|"));

    werkstatt->Get(2)->SetBezeichnung("Bandsäge");
    dynamic_cast<TKostDetailInvest&>(*werkstatt->Get(2))
        .SetAnlagegut({.anschaffung = {2024, 1}, .betrag = 600, .nutzdauer = 10});
    ASSERT_EQ(werkstatt->DeInit(), 0);
    ASSERT_EQ(Buche(true), 0);
    EXPECT_EQ(Ist(), (Monate{0, 0, 160}));
    EXPECT_THAT(Gebuchte(),
                ElementsAre("Abschreibungen Mrz 2024", "1|Presse, ANL-Nr. 4711 - 2", "2|Bandsäge", "|"));
}

TEST_F(Abschreibungsbuchung, LeavesNoBatchWhereNothingIsWrittenOff) {
    const auto investitionen = Plane(1, {{"Presse", 0, 0, 1000}});
    ASSERT_EQ(Buche(false, {2024, 11, 0}), 0); // it has ended
    EXPECT_THAT(Gebuchte(), IsEmpty());
    ASSERT_EQ(Buche(), 0);
    dynamic_cast<TKostDetailInvest&>(*investitionen->Get(1))
        .SetAnlagegut({.anschaffung = {2024, 5}, .betrag = 1000, .nutzdauer = 10});
    ASSERT_EQ(investitionen->DeInit(), 0);
    ASSERT_EQ(Buche(), 0);
    EXPECT_THAT(Gebuchte(), IsEmpty());
    EXPECT_THAT(Ist(), IsEmpty());
}

TEST_F(Abschreibungsbuchung, FollowsTheActualQuantities) {
    Setze(1, laufleistung, {0, 0, 20}, Wertindex::Ist, 2024, 2);
    Setze(1, laufleistung, {10, 10, 10}, Wertindex::Plan, 2024, 2);
    const auto investitionen = Plane(1, {{"Lkw", 0, 0, 1000}});
    auto& lkw = dynamic_cast<TKostDetailInvest&>(*investitionen->Get(1));
    lkw.SetAnlagegut({.anschaffung = {2024, 1}, .betrag = 1000, .art = AfaArt::Verbrauch, .nutzdauer = 100});
    lkw.SetBezugsZeile(laufleistung);
    ASSERT_EQ(investitionen->DeInit(), 0);
    ASSERT_EQ(Buche(), 0);
    EXPECT_EQ(Ist(), (Monate{0, 0, 200}));
}

TEST_F(Abschreibungsbuchung, PassesOverWhatIsGoneOrSettled) {
    Aendere(Stelle(3), [](TKostStelle& stelle) { stelle.SetAbgerechnet(true, {2024, 2, 0}); });
    Aendere(Stelle(4), [](TKostStelle& stelle) { stelle.SetAbgerechnet(true, {2024, 4, 0}); });
    for (const std::uint32_t kst : {1, 3, 4, 7})
        Plane(kst, {{"Presse", 0, 0, 1000}, {"Regal", 0, 0, 100}}); // there is no 7
    const auto ohneZeile = MakeRef<TKostDetailInvestPlng>(*Wj(), TKostDetailPlan::Ort{10, 2, 0});
    const auto anlage = ohneZeile->CreateAbstract(1).As<TKostDetailInvest>();
    anlage->SetAnlagegut({.anschaffung = {2024, 1}, .betrag = 100, .nutzdauer = 10});
    ASSERT_EQ(ohneZeile->DeInit(), 0);
    Ref<TKostZeile> zeile;
    ASSERT_EQ(host.Kreis().GetZeile(zeile.Out(), 10), 0);
    ASSERT_EQ(zeile->LockObject(), 0);
    ASSERT_EQ(zeile->DeleteDBObj(), 0);
    for (const bool jeAnlage : {false, true}) {
        ASSERT_EQ(Buche(jeAnlage), 0);
        EXPECT_EQ(Ist(), (Monate{0, 0, 110}));
        EXPECT_EQ(Ist(4), (Monate{0, 0, 110}));
        EXPECT_EQ(host.log.Texts(Severity::Warning).back(),
                  "Nicht gebucht wurden Abschreibungen, deren Zeile oder Kostenstelle fehlt oder "
                  "abgerechnet ist: Zeile 40 KSt 3, Zeile 40 KSt 7, Zeile 10 KSt 2");
    }
}

TEST_F(Abschreibungsbuchung, LeavesTheEarlierOneWhereAnythingIsRefused) {
    Plane(1, {{"Presse", 0, 0, 1000}});
    ASSERT_EQ(Buche(), 0);
    Plane(2, {{"Regal", 0, 0, 100}});
    Ref<TKostWerteKSt> werte;
    ASSERT_EQ(Werte().LockQZWerteKSt(2, werte.Out(), false), 0);
    ASSERT_EQ(Werte().UnLockQZWerteKSt(werte.Get()), 0);
    for (const PtObjectId& gesperrtes : {werte->GetRecord()->Id(), Wj()->GetRecord()->Id()}) {
        const auto other = host.OtherLogin();
        ASSERT_EQ(other->Lock(gesperrtes.id, LockMode::Write), 0);
        EXPECT_EQ(Buche(), Status::Locked);
    }
    EXPECT_EQ(Ist(), (Monate{0, 0, 100}));
    EXPECT_THAT(Ist(2), IsEmpty());
    EXPECT_THAT(Gebuchte(), ElementsAre("Abschreibungen Mrz 2024", "|"));

    EXPECT_NE(Buche(false, {2025, 1, 0}), 0); // of another year
    Schliesse(maerz);
    EXPECT_NE(Buche(), 0);
    EXPECT_EQ(Ist(), (Monate{0, 0, 100}));
}
