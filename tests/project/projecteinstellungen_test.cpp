// What a project keeps for both of its units: switches, numbered texts, options of the dashboard, languages.
#include "kosthost.h"

#include "costcentres/stellenverwaltung.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/process.h"

#include <gmock/gmock.h>

#include <array>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class Projekt : public testing::Test {
protected:
    // Asks the host each time instead of keeping the pointer, so the tests can go on after
    // host.Restart().
    TKostProjectImp& Project() { return host.Project(); }
    KostProjekt& Record() { return *Project().GetRecord(); }

    KostHost host;
};

// One row of the table: the bit in m_ulFlags, the two methods that belong to it, and the answer
// that a new project gives.
struct Schalter {
    std::uint32_t bit;
    bool (*get)(TKostProjectImp&);
    Status (*set)(TKostProjectImp&, bool);
    bool neu = false;
};
// Expands to two initialisers with a comma between them, one for get and one for set. The lambdas
// capture nothing, which is what lets them become plain function pointers.
#define SCHALTER(getter, setter)                                                                             \
    [](TKostProjectImp& project) { return project.getter(); },                                               \
        [](TKostProjectImp& project, bool an) { return project.setter(an); }
// The bit marks the difference from a new project, not "on". The saisonal curve is on by default,
// so a set 0x2 means that it was switched off.
const Schalter schalter[] = {
    {0x1, SCHALTER(IsLiquidVorschauKost2, SetLiquidVorschauKost2)},
    {0x2, SCHALTER(IsUseSaisonKurve, SetUseSaisonKurve), true},
    {0x4, SCHALTER(IsLiquidPaperFmtA3, SetLiquidPaperFmtA3)},
    {0x8, SCHALTER(IsNeedEmptyCache, SetNeedEmptyCache)},
    {0x80, SCHALTER(IsKommune, SetKommune)},
    {0x100, SCHALTER(IsSchemenfilter, SetSchemenfilter)},
    {0x200, SCHALTER(IsKStNichtAnlegen, SetKStNichtAnlegen)},
    {0x800, SCHALTER(IsCopyKStUserRights, SetCopyKStUserRights)},
    {0x2000, SCHALTER(IsKStUserRightsChanged, SetKStUserRightsChanged)},
    {0x4000, SCHALTER(IsKStNichtAnlegenProjekt, SetKStNichtAnlegenProjekt)},
    {0x8000, SCHALTER(IsTresoVia, SetTresoVia)},
    {0x10000, SCHALTER(IsSKR45InfoChecked, SetSKR45InfoChecked)},
};
#undef SCHALTER

} // namespace

TEST_F(Projekt, StoresEachSwitchInItsBit) {
    for (const Schalter& each : schalter) {
        SCOPED_TRACE(each.bit);
        EXPECT_EQ(each.get(Project()), each.neu);
        // Setting what is already set returns 1 and not 0, which lets a caller tell "nothing to
        // do" from "changed".
        EXPECT_EQ(each.set(Project(), each.neu), 1);
        EXPECT_EQ(each.set(Project(), !each.neu), 0);
        EXPECT_EQ(each.get(Project()), !each.neu);
        // The whole field is compared, so a setter that touched a second bit would be noticed as
        // well.
        EXPECT_EQ(Record().m_ulFlags, each.bit);
        host.Restart();
        EXPECT_EQ(Record().m_ulFlags, each.bit);
        // Back to the default, or the bit would still be set when the next switch compares the
        // whole field.
        EXPECT_EQ(each.set(Project(), each.neu), 0);
    }
}

TEST_F(Projekt, ChangesNothingThatAnotherWorkstationHolds) {
    const auto andere = host.OtherLogin();
    const std::int32_t id = Record().Id().id;
    ASSERT_EQ(andere->Lock(id, LockMode::Write), 0);
    // The refusal must also leave the value in memory as it was, which the check of IsKommune
    // below confirms.
    EXPECT_EQ(Project().SetKommune(true), Status::Locked);
    EXPECT_EQ(Project().SetBilSchema(4711), Status::Locked);
    EXPECT_FALSE(Project().IsKommune());
    ASSERT_EQ(andere->UnLock(id, LockMode::Write), 0);

    // The setter locks the record for itself. Inside a lock that the caller holds it may give back
    // only its own share, so the record is still locked afterwards.
    ASSERT_EQ(Project().LockObject(), 0);
    EXPECT_EQ(Project().SetKommune(true), 0);
    EXPECT_EQ(andere->Lock(id, LockMode::Write), Status::Locked) << "the setter gave back more than it took";
    EXPECT_EQ(Project().UnLockObject(), 0);
    // One LockObject allows one UnLockObject; the second has nothing left to release.
    EXPECT_EQ(Project().UnLockObject(), Status::Failed);
}

TEST_F(Projekt, BecomesCompactWhenBothUnitsAreFit) {
    // Marks the unit as used and adds a cost centre. The setup needs both, as the project turns
    // compact only with suitable cost centres in its units.
    const auto stelle = [&](std::int32_t kreis, std::int32_t nummer) {
        host.Kreis(kreis).SetUsed();
        Ref<TKostStelle> neu;
        EXPECT_EQ(host.Kreis(kreis).GetStellenVerwaltung()->CreateKostStelle(neu.Out(), nummer), 0);
        return neu;
    };
    stelle(0, 1);
    const auto zweite = stelle(1, 2);
    // Unit 1, which the message calls Kostkreis 2, has a single cost centre with the wrong number.
    EXPECT_EQ(Project().SetCompactModus(true), Status::Failed);
    EXPECT_THAT(host.log.Texts(), ElementsAre("In Kostkreis 2 hat die Kostenstelle nicht die Nummer 1."));
    stelle(1, 1);
    // Now number 1 exists, but beside number 2. Either condition alone is enough for a refusal.
    EXPECT_EQ(Project().SetCompactModus(true), Status::Failed);
    EXPECT_EQ(host.log.Texts().back(), "In Kostkreis 2 wurden mehr als eine Kostenstelle gefunden.");
    ASSERT_EQ(zweite->GetKostenstelle()->Delete(), 0);

    EXPECT_EQ(Project().SetCompactModus(true), 0);
    EXPECT_EQ(Project().SetCompactModus(true), 1);
    // Compact mode brings the switch for the empty cache with it, so setting that one next returns
    // 1. Leaving compact mode takes it away again.
    EXPECT_TRUE(Project().IsCompact() && Project().IsNeedEmptyCache());
    EXPECT_EQ(Project().SetNeedEmptyCache(true), 1);
    EXPECT_EQ(Project().SetCompactModus(false), 0);
    EXPECT_FALSE(Project().IsNeedEmptyCache());
}

TEST_F(Projekt, LogsThatTheNoticeWasDealtWith) {
    EXPECT_EQ(Project().SetSKR45InfoChecked(true), 0);
    EXPECT_EQ(Project().SetSKR45InfoChecked(true), 1);
    EXPECT_EQ(Project().SetSKR45InfoChecked(false), 0);
    // Three calls, one entry: the second changed nothing, and switching off isn't logged.
    ASSERT_EQ(host.changes.Entries().size(), 1u);
    const ChangeLogEntry& eintrag = host.changes.Entries().front();
    EXPECT_EQ(eintrag.mandant, 10010u);
    EXPECT_EQ(eintrag.text, "Die Anpassung an den SKR45 für 2017 ist erfolgt.");
    EXPECT_EQ(eintrag.details.Text(2), ComputerName());
    EXPECT_EQ(eintrag.details.Text(5), "1");
}

TEST_F(Projekt, WritesItsTextsAsOtherProgramsReadThem) {
    const PtDate maerz{2024, 3, 0};
    // The setters run while the array is filled, strictly from top to bottom. Cases with the same
    // id overwrite each other, and stored keeps the result of each call.
    const struct {
        std::uint32_t id;
        Status stored;
        const char* text;
    } faelle[] = {
        {1, Project().SetBilSchema(4'000'000'000), "4000000000"},
        {2, Project().SetUebernahmeZins(1, 0, 4711), "KoA=4711"},
        {2, Project().SetUebernahmeZins(1, 100, 4711), "KSt=100;KoA=4711"},
        {3, Project().SetZeileSteuer(5000, 0), "5000"},
        {3, Project().SetZeileSteuer(5000, 3), "5000;Verrechnung:3"},
        {4, Project().SetUStRechnung(0, 1, 9, maerz), "Quartal=1"},
        {4, Project().SetUStRechnung(1, 1, 1234.5, maerz), "Dauerfrist=2024/1234.50;Quartal=1"},
    };
    for (const auto& fall : faelle) EXPECT_EQ(fall.stored, 0) << fall.text;
    host.Restart();
    // These are the last cases of each id, the only ones whose text is still in the record. The
    // earlier ones are checked for their status alone.
    for (const std::size_t letzter : {0u, 2u, 4u, 6u})
        EXPECT_EQ(Record().m_mapPropDataExt.Text(faelle[letzter].id), faelle[letzter].text);

    std::uint32_t schema = 0, kst = 0, koa = 0, zeile = 0;
    std::int32_t an = 0, verrechnung = 0, dauerfrist = 0, quartal = 0;
    double betrag = 0;
    EXPECT_EQ(Project().GetBilSchemaNr(schema) | Project().GetUebernahmeZins(an, kst, koa), 0);
    // 4'000'000'000 doesn't fit into a signed 32-bit number, so it shows that the text is written
    // and read without a sign.
    EXPECT_THAT((std::array{schema, kst, koa}), ElementsAre(4'000'000'000, 100, 4711));
    EXPECT_EQ(an, 1);
    EXPECT_EQ(Project().GetZeileSteuer(zeile, verrechnung), 0);
    EXPECT_EQ(zeile, 5000u);
    EXPECT_EQ(verrechnung, 3);
    EXPECT_EQ(Project().GetUStRechnung(dauerfrist, quartal, betrag, maerz), 0);
    EXPECT_EQ(betrag, 1234.5);
    // The amount is stored together with its year, as in "2024/1234.50". Asked for 2023 it is 0,
    // while the two switches apply to any year.
    EXPECT_EQ(Project().GetUStRechnung(dauerfrist, quartal, betrag, {2023, 3, 0}), 0);
    EXPECT_EQ(betrag, 0) << "the deposit of another year";
    EXPECT_TRUE(dauerfrist && quartal);

    EXPECT_EQ(Project().SetZeileSteuer(5000, 2), 0);
    EXPECT_EQ(Project().GetZeileSteuer(zeile, verrechnung), 0);
    // The value 2 is accepted by the setter but reads back as 0, unlike the 3 before it.
    EXPECT_EQ(verrechnung, 0) << "there is no such way to offset";
    // Switching off, or a row number of 0, removes the entry altogether instead of storing an
    // empty one. In the end only the schema under id 1 is left.
    EXPECT_EQ(Project().SetUebernahmeZins(0, 100, 4711) | Project().SetZeileSteuer(0, 1), 0);
    EXPECT_EQ(Project().SetUStRechnung(0, 0, 5, maerz), 0);
    EXPECT_EQ(Record().m_mapPropDataExt.size(), 1u);
}

namespace {

using Anteile = std::array<double, 12>;

// Wraps the calls for the monthly shares so that a test can compare whole arrays, and reaches past
// the project to the stored text, which other programs read too.
class Verteilung : public Projekt {
protected:
    Status Store(std::int32_t art, const Anteile& anteile, bool forderung, bool ueberlagerung,
                 std::int32_t variante = 0) {
        return Project().StoreIstVerteilung(art, anteile.data(), forderung, ueberlagerung, variante);
    }
    Anteile Get(std::int32_t art, std::int32_t variante = 0) {
        Anteile anteile;
        EXPECT_EQ(Project().GetIstVerteilung(art, anteile.data(), variante), 0);
        return anteile;
    }
    PtString Text(std::uint32_t art, std::uint32_t variante = 0) {
        // The key has the kind plus 16 in its top byte and the variant in the lower 24 bits. Kind
        // 1 without a variant is 17 << 24, the form used directly in the tests below.
        return Record().m_mapPropDataExt.Text((art + 16) * 0x1000000 + variante);
    }
};

} // namespace

TEST_F(Verteilung, OfReceivablesBeginsWithWhatIsPaidAtOnce) {
    EXPECT_EQ(Get(1), Anteile{});
    // For kind 1 the first place is M0, what is paid at once, and place 11 is M11. Months with 0
    // are left out of the text, but M0 is written even when it is 0.
    const Anteile anteile{40, 30, 0, 0, 0, 0, 0, 0, 0, 0, 5, 25};
    EXPECT_EQ(Store(1, anteile, true, true), 0);
    EXPECT_EQ(Text(1), "M1=30.00;M10=5.00;M11=25.00;M0=40.00;Ueberlagerung=ja");
    EXPECT_EQ(Get(1), anteile);
    // Here an unchanged distribution is reported as Failed, not with the 1 that the switches
    // return.
    EXPECT_EQ(Store(1, anteile, true, true), Status::Failed) << "nothing had changed";
    EXPECT_FALSE(Project().IsForderung(0));
    EXPECT_TRUE(Project().IsForderung(1));

    // There are twelve places and M0 takes the first, so no place is left for M12. It is added to
    // M11: 10 + 20 = 30.
    Record().m_mapPropDataExt.Set(17 << 24, "M11=10.00;M12=20.00;M0=70.00");
    EXPECT_EQ(Get(1), (Anteile{70, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 30}));
    EXPECT_TRUE(Project().IsUeberlagerung(1));
}

TEST_F(Verteilung, OfOthersSaysWhatItIs) {
    EXPECT_TRUE(Project().IsUeberlagerung(3));
    EXPECT_FALSE(Project().IsForderung(3));
    // For other kinds the first place is M1 and the last is M12, one month later than for kind 1.
    // Being a receivable has to be written down here, as VZ=-1, while for kind 1 it goes without
    // saying.
    const Anteile anteile{100, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 50};
    EXPECT_EQ(Store(3, anteile, true, false), 0);
    EXPECT_EQ(Text(3), "M1=100.00;M12=50.00;M0=0.00;VZ=-1;Ueberlagerung=nein");
    EXPECT_EQ(Get(3), anteile);
    EXPECT_TRUE(Project().IsForderung(3));
    EXPECT_FALSE(Project().IsUeberlagerung(3));
    Record().m_mapPropDataExt.Set(19 << 24, "M1=100.00;M0=0.00");
    // A text that says nothing about Ueberlagerung means no, whereas a missing entry, as at the
    // start of this test, means yes.
    EXPECT_FALSE(Project().IsUeberlagerung(3));
}

TEST_F(Verteilung, OfAVariantFollowsTheFirstOneUntilItDiffers) {
    const Anteile basis{100}, andere{0, 100};
    ASSERT_EQ(Store(2, basis, true, true), 0);
    // Variant 7 has no entry of its own yet and answers with the shares of the first one.
    EXPECT_EQ(Get(2, 7), basis);
    EXPECT_EQ(Store(2, andere, false, false, 7), 0);
    // The variant keeps only its shares. Ueberlagerung is passed on to the entry without a
    // variant, which changes to nein, while its VZ=-1 stays although false was given.
    EXPECT_EQ(Text(2, 7), "M2=100.00;M0=0.00");
    EXPECT_EQ(Text(2), "M1=100.00;M0=0.00;VZ=-1;Ueberlagerung=nein");
    EXPECT_EQ(Get(2, 7), andere);
    EXPECT_EQ(Store(2, basis, false, true, 7), 0);
    // Equal shares need no entry of their own. It is removed, and from then on the variant follows
    // the first one again.
    EXPECT_EQ(Text(2, 7), "");
    EXPECT_TRUE(Project().IsUeberlagerung(2));
    EXPECT_EQ(Record().m_mapPropDataExt.size(), 1u);
}

TEST_F(Projekt, KeepsOptionsOfTheDashboard) {
    EXPECT_EQ(Project().GetOption_Gadget(8), -1);
    EXPECT_EQ(Project().SetOption_Gadget(8, -7) | Project().SetOption_Gadget(10, 3), 0);
    // Appends two more entries for ID 8 directly to the set, past the setter, which would have
    // changed the existing one.
    for (const char* wert : {"1", "2"}) {
        const auto doppelt = MakeRef<KostGadgetProperty>(host.Base());
        doppelt->m_ulID = 8;
        doppelt->m_strWert = wert;
        Record().m_setGadgetProperties.Append(*doppelt);
    }
    ASSERT_EQ(Record().Store(), 0);
    EXPECT_EQ(Project().ReOrgKostGadgetProperties(false, false), 0);
    // One message for each surplus entry: three have ID 8, so two are reported.
    EXPECT_THAT(host.log.Texts(), ElementsAre("Doppelter Eintrag KostGadgetProperty ID 8 gefunden!",
                                              "Doppelter Eintrag KostGadgetProperty ID 8 gefunden!"));
    EXPECT_EQ(Project().ReOrgKostGadgetProperties(true, true), 0);
    host.Restart();
    EXPECT_EQ(Record().m_setGadgetProperties.Count(), 2);
    // The first entry survives the clean-up. Its value -7 differs from the appended 1 and 2, so
    // the result shows which of the three was kept.
    EXPECT_EQ(Project().GetOption_Gadget(8), -7);

    Project().SetForceUpdateGadget(10, true);
    // There is no option with ID 9, so there is nothing to mark, and the call makes no entry for
    // it either.
    Project().SetForceUpdateGadget(9, true);
    EXPECT_TRUE(Project().IsForceUpdateGadget(10));
    EXPECT_FALSE(Project().IsForceUpdateGadget(8) || Project().IsForceUpdateGadget(9));
}

TEST_F(Projekt, TranslatesWhatTheHostsFileKnows) {
    // Starts as true so that the false below can only come from GetSprachProps.
    bool englisch = true;
    Project().GetSprachProps(0, englisch);
    EXPECT_FALSE(englisch);
    EXPECT_EQ(Project().SetSprachProps(0, true), 0);
    EXPECT_EQ(Record().m_mapPropFremdspracheProps.Text(0), "2");
    Project().GetSprachProps(0, englisch);
    EXPECT_TRUE(englisch);

    const Path ordner = host.folders.Folder(33) / "import/kost/modelle";
    ASSERT_EQ(TFileSystemTool::MakePath(ordner), 0);
    // The titles are in lower case, and "kosten" has no text for language 3. The cases below rely
    // on both.
    const std::string xml = "<daten><titel name=\"kosten\"><sprache id=\"0\">costs</sprache></titel>"
                            "<titel name=\"übrige erlöse\"><sprache id=\"0\">other revenue</sprache>"
                            "<sprache id=\"3\">autres produits</sprache></titel></daten>";
    ASSERT_EQ(TFileSystemTool::WriteBytes(ordner / "Language.xml", {xml.data(), xml.size()}), 0);
    // With -1 the text comes back untouched, blanks included. With a language it is trimmed,
    // looked up without regard to case, and given a capital if the original had one: " Kosten "
    // becomes "Costs". If the title or the language is missing, the trimmed original is returned.
    const struct {
        const char* text;
        std::int32_t sprache;
        const char* uebersetzung;
    } faelle[] = {
        {" Kosten ", -1, " Kosten "},
        {" Kosten ", 0, "Costs"},
        {"kosten", 0, "costs"},
        {"Übrige Erlöse", 3, "Autres produits"},
        {" Kosten ", 3, "Kosten"},
        {"Kostenart", 0, "Kostenart"},
        {"", 0, ""},
    };
    for (const auto& fall : faelle)
        EXPECT_EQ(Project().GetTranslation(fall.text, fall.sprache), fall.uebersetzung) << fall.text;
}

TEST(ProjektOhneRecord, AnswersAllTheSame) {
    const KostHost host;
    TKostProjectImp project(nullptr, static_cast<KostProjekt*>(nullptr));
    // Without a record the switches answer as in a new project, so the saisonal curve is on and
    // the others are off.
    EXPECT_TRUE(project.IsUseSaisonKurve());
    EXPECT_FALSE(project.IsCompact() || project.IsKommune() || project.IsTresoVia());
    // Setting a switch to its default changes nothing and needs no record, hence 1. Only a real
    // change fails.
    EXPECT_EQ(project.SetKommune(false), 1);
    EXPECT_EQ(project.SetKommune(true), Status::Failed);
    EXPECT_EQ(project.SetBilSchema(1), Status::Failed);
    EXPECT_EQ(project.SetOption_Gadget(8, 1), Status::Failed);
    EXPECT_EQ(project.GetOption_Gadget(8), -1);
    EXPECT_EQ(project.LockObject(), Status::Failed);
    EXPECT_EQ(project.UnLockObject(), Status::Failed);
    EXPECT_EQ(project.UnLockProject(0), 0);
    EXPECT_EQ(project.CreateWj({2024, 1, 1}, {2024, 12, 31}, nullptr, 0, 0, false), Status::Failed);
    EXPECT_EQ(project.ChangeWJ(0, {2024, 1, 1}, {2024, 6, 30}), Status::Failed);
    EXPECT_EQ(project.GetWJAnzahl(), 0);
    PtDate datum{2024, 1, 1};
    EXPECT_EQ(project.GetBuchungsmonat(datum), Status::Failed);
    // A failed question empties the date it was given, so a caller who ignores the status doesn't
    // go on with the old one.
    EXPECT_TRUE(datum.IsEmpty());
    double anteile[12] = {1};
    EXPECT_EQ(project.GetIstVerteilung(0, anteile, 0), 0);
    // Succeeds and overwrites the 1 that was put in, just as for a project that has no
    // distribution stored.
    EXPECT_EQ(anteile[0], 0);
    // All the calls so far failed or answered in silence. Of those tried here, LockProject with
    // level 1 is the one that leaves a message.
    EXPECT_THAT(host.log.Texts(), IsEmpty());
    EXPECT_EQ(project.LockProject(1), Status::Failed);
    EXPECT_THAT(host.log.Texts(), ElementsAre("Kein Kostprojekt geladen"));
}
