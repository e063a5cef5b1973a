// A unit: its settings, names, locks and numbered texts.
#include "modell.h"

#include "costcentres/stellenverwaltung.h"
#include "rows/kostzeile.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::EndsWith;
using testing::IsEmpty;
using testing::Property;

namespace {

class Kreis : public testing::Test {
protected:
    TKostKreis& Unit() { return m_host.Kreis(); }
    KostKreis& Record() { return *Unit().GetRecord(); }
    std::int32_t RecordId() { return Record().Id().id; }

    KostHost m_host;
};

// A setting that the user switches on and off, and whether a new unit has it.
struct Schalter {
    const char* name;
    bool (*get)(TKostKreis&);
    Status (*set)(TKostKreis&, bool);
    // Only entries that are on in a new unit have to give this; the others leave it out.
    bool neu = false;
};
// Makes the first three members of an entry: the getter's name for the trace, and two lambdas
// without captures, which convert to the plain function pointers above.
#define SCHALTER(getter, setter)                                                                             \
#getter, [](TKostKreis & kreis) { return kreis.getter(); }, [](TKostKreis & kreis,                       \
                                                                   bool an) { return kreis.setter(an); }
const Schalter schalter[] = {
    {SCHALTER(IsCareProgramSkr51AlreadyExecuted, SetCareProgramSkr51AlreadyExecuted)},
    {SCHALTER(IsKavsLohn, SetRngKavsLohn)},
    {SCHALTER(IsNoemptyLines, SetNoemptyLines)},
    {SCHALTER(IsPersNr, SetPersNr)},
    {SCHALTER(IsKStGrouping, SetKStGrouping)},
    {SCHALTER(IsTraegerRng, SetTraegerRng)},
    {SCHALTER(IsChPgBlgLst, SetChPgBlgLst)},
    {SCHALTER(IsChPgAusw, SetChPgAusw)},
    {SCHALTER(IsKonsolidiert, SetKonsolidiert)},
    {SCHALTER(IsUpdateInPlace, SetUpdateInPlace), true},
    {SCHALTER(IsPrintKStMemo, SetPrintKStMemo)},
};
#undef SCHALTER

} // namespace

TEST_F(Kreis, StartsWithTheSettingsOfANewUnit) {
    EXPECT_TRUE(Unit().IsNew());
    EXPECT_TRUE(Unit().IsPlanIst());
    EXPECT_FALSE(Unit().IsPlanNo() || Unit().IsPlanPlan() || Unit().IsPlanIstPlan());
    EXPECT_EQ(Unit().GetFmtErgZeilen(), 3);
    // Starts at 1 so that the 0 expected below must have been written by the call. The return
    // value is the kind of range, 2 here, and not a status.
    std::uint32_t zeile = 1;
    EXPECT_EQ(Unit().GetPlankostenRng(zeile), 2);
    EXPECT_EQ(zeile, 0u);
    std::int32_t monate = 0;
    Unit().GetDefaultLiqMonate(monate);
    EXPECT_EQ(monate, 12);
}

// Each alone, so that one that hits another's bit shows.
TEST_F(Kreis, SwitchesOneSettingAtATime) {
    for (const Schalter& each : schalter) {
        SCOPED_TRACE(each.name);
        EXPECT_EQ(each.get(Unit()), each.neu);
        // Setting what is already set counts as Failed, not as success.
        EXPECT_EQ(each.set(Unit(), each.neu), Status::Failed);
        EXPECT_EQ(each.set(Unit(), !each.neu), 0);
        // The comparison flips the expected value for the tested setting alone. IsUpdateInPlace,
        // on in a new unit, must read false in its own round and true in all others.
        for (const Schalter& other : schalter)
            EXPECT_EQ(other.get(Unit()), other.neu != (&other == &each)) << other.name;
        EXPECT_EQ(each.set(Unit(), each.neu), 0);
    }
    // With everything switched back, both words must hold their starting bits again, including
    // those that no getter in the table shows.
    EXPECT_EQ(Record().m_ulFlags, 0x80000008); // its carry-forwards were computed when it opened
    EXPECT_EQ(Record().m_ulFlags2, 0x80000082);
}

TEST_F(Kreis, KeepsWhatWasSavedUnderItsLock) {
    // Saving needs the lock taken by LockObject, and that lock doesn't nest: a second call fails
    // instead of being counted.
    EXPECT_EQ(Unit().SaveDBObj(), Status::Failed);
    ASSERT_EQ(Unit().LockObject(), 0);
    EXPECT_EQ(Unit().LockObject(), Status::Failed);
    EXPECT_EQ(Unit().SaveDBObj(), 0);
    EXPECT_TRUE(Record().m_dateChangeDate.IsEmpty()); // nothing had changed

    Unit().SetUsed();
    EXPECT_EQ(Unit().SetName("Werk Süd"), 0);
    EXPECT_EQ(Unit().SetName("Werk Süd"), Status::Failed);
    // The call reports Failed and takes the values all the same, as the 1 and 4711 read after the
    // restart show. Callers can't go by its result.
    EXPECT_EQ(Unit().SetPlankostenRng(1, 4711), Status::Failed); // as ever
    EXPECT_EQ(Unit().SaveDBObj(), 0);
    EXPECT_EQ(Unit().UnLockObject(), 0);

    m_host.Restart();
    EXPECT_FALSE(Unit().IsNew());
    EXPECT_EQ(Unit().GetBez(), "Werk Süd");
    std::uint32_t zeile = 0;
    EXPECT_EQ(Unit().GetPlankostenRng(zeile), 1);
    EXPECT_EQ(zeile, 4711u);
    // Date and user are stamped only by a save that had something to write; the first save above
    // left the date empty.
    EXPECT_EQ(Record().m_dateChangeDate, PtDate(2024, 3, 15));
    EXPECT_EQ(Record().m_strChangeUser, "Anna");

    (void)Unit().SetPlankostenRng(2, 4711);
    // Only kind 1 keeps a row number; with kind 2 the 4711 is dropped and 0 stored.
    EXPECT_EQ(Record().m_ulPlankostenZeile, 0u);
}

// There is no LockObject or SaveDBObj here: each setter writes by itself, which the restart
// proves.
TEST_F(Kreis, StoresTheDefaultsOfReportsAtOnce) {
    const PtBlob adHoc = PtBlob::FromText("<adhoc/>");
    // The operator | evaluates both sides, so both setters run, and the result is 0 only if both
    // succeeded.
    EXPECT_EQ(Unit().SetDefaultNrListeKSt(1) | Unit().SetDefaultNrListeZeile(2), 0);
    EXPECT_EQ(Unit().SetDefaultNrAuswKStLi(3) | Unit().SetDefaultNrAuswKStUeb(4), 0);
    EXPECT_EQ(Unit().SetDefaultNrAuswKStUebKtoLA(5) | Unit().SetDefaultNrAuswKoALi(6), 0);
    EXPECT_EQ(Unit().SetDefaultNrAuswKoAUeb(7) | Unit().SetDefaultNrAuswExcelExport(8), 0);
    EXPECT_EQ(Unit().SetDefaultNrMonate(9, 10) | Unit().SetDefaultNrPlan(11, 12, 13), 0);
    EXPECT_EQ(Unit().SetDefaultNrStatistik(14, 15) | Unit().SetDefaultNrPrognose(16, 17, 1, 0), 0);
    EXPECT_EQ(Unit().SetKontokorrentZins(4.5, 12.25, 1) | Unit().SetAdHocCfg(adHoc), 0);
    EXPECT_EQ(Unit().SetBezeichnungAW("Soll-Ist"), 0);

    m_host.Restart();
    // All numbers from 1 to 17 differ, so two fields that were swapped or share a place would
    // show.
    std::uint32_t nr[17] = {};
    Unit().GetDefaultNrListeKSt(nr[0]);
    Unit().GetDefaultNrListeZeile(nr[1]);
    Unit().GetDefaultNrAuswKStLi(nr[2]);
    Unit().GetDefaultNrAuswKStUeb(nr[3]);
    Unit().GetDefaultNrAuswKStUebKtoLA(nr[4]);
    Unit().GetDefaultNrAuswKoALi(nr[5]);
    Unit().GetDefaultNrAuswKoAUeb(nr[6]);
    Unit().GetDefaultNrAuswExcelExport(nr[7]);
    Unit().GetDefaultNrMonate(nr[8], nr[9]);
    Unit().GetDefaultNrPlan(nr[10], nr[11], nr[12]);
    Unit().GetDefaultNrStatistik(nr[13], nr[14]);
    // Both start with the opposite of what is expected, so a getter that writes nothing would
    // fail.
    std::int32_t trend = 0, zweiter = 1;
    Unit().GetDefaultNrPrognose(nr[15], nr[16], trend, zweiter);
    EXPECT_THAT(nr, ElementsAre(1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17));
    EXPECT_EQ(trend, 1);
    EXPECT_EQ(zweiter, 0);

    double zins = 0, ueberziehung = 0;
    std::int32_t quartal = 0;
    EXPECT_EQ(Unit().GetKontokorrentZins(zins, ueberziehung, quartal), 0);
    EXPECT_EQ(zins, 4.5);
    EXPECT_EQ(ueberziehung, 12.25);
    EXPECT_EQ(quartal, 1);
    PtBlob gelesen;
    EXPECT_EQ(Unit().GetAdHocCfg(gelesen), 0);
    EXPECT_EQ(gelesen, adHoc);
    PtString name;
    Unit().GetBezeichnungAW(name);
    EXPECT_EQ(name, "Soll-Ist");
}

TEST_F(Kreis, PreviewsLiquidityInWholeYears) {
    // Months are rounded up to full years with one year as the least: 13 becomes 24, while 5 and 0
    // become 12.
    const std::pair<std::int32_t, std::int32_t> faelle[] = {{5, 12}, {12, 12}, {13, 24}, {18, 24}, {0, 12}};
    for (const auto& [gesetzt, gelesen] : faelle) {
        std::int32_t monate = 0;
        EXPECT_EQ(Unit().SetDefaultLiqMonate(gesetzt), 0);
        Unit().GetDefaultLiqMonate(monate);
        EXPECT_EQ(monate, gelesen) << gesetzt;
    }
}

TEST_F(Kreis, SwitchesToTheCarTradeChartOnce) {
    // 1 means that there was nothing to do, here because the unit doesn't use that chart yet. 0
    // means it was switched, and a repeated call gives 1 again.
    EXPECT_EQ(Unit().SetSKR51Kfz(false), 1);
    EXPECT_EQ(Unit().SetSKR51Kfz(true), 0);
    EXPECT_EQ(Unit().SetSKR51Kfz(true), 1);
    m_host.Restart();
    EXPECT_TRUE(Unit().IsSKR51Kfz());
}

TEST_F(Kreis, IsLeftAloneWhileAnotherWorkstationEditsIt) {
    const auto other = m_host.OtherLogin();
    ASSERT_EQ(other->Lock(RecordId(), LockMode::Write), 0);
    EXPECT_EQ(Unit().SetBezeichnungAW("Soll-Ist"), Status::Locked);
    EXPECT_EQ(Unit().SetSKR51Kfz(true), Status::Locked);
    EXPECT_EQ(Unit().SetKostKreisProperty(34, "<a/>"), Status::Locked);
    // The failed attempt must not leave the setting changed in memory either.
    EXPECT_FALSE(Unit().IsSKR51Kfz());
    ASSERT_EQ(other->UnLock(RecordId(), LockMode::Write), 0);
    EXPECT_EQ(Unit().SetSKR51Kfz(true), 0);
}

TEST_F(Kreis, IsWrittenAsAWholeWhileNobodyElseReadsIt) {
    const auto other = m_host.OtherLogin();
    // Tries a read lock and gives it back at once. If it were kept, the next request for level 2
    // would be refused, as the end of this test shows.
    const auto otherReads = [&] {
        const Status locked = other->Lock(RecordId(), LockMode::ReadNoDelete);
        if (locked.Ok()) (void)other->UnLock(RecordId(), LockMode::ReadNoDelete);
        return locked.Ok();
    };
    // The level asked for, and whether others may read then.
    const std::pair<std::int32_t, bool> stufen[] = {{2, false}, {2, false}, {1, true}, {1, true},
                                                    {2, false}, {0, true},  {0, true}};
    // The order matters, since each level starts from the one before. Level 2 is asked for twice
    // and a single step to 1 lets others read again, so repeated requests don't add up.
    for (const auto& [stufe, lesbar] : stufen) {
        EXPECT_EQ(Unit().LockKostKreis(stufe), 0);
        EXPECT_EQ(otherReads(), lesbar) << stufe;
    }
    EXPECT_THAT(m_host.log.Entries(), IsEmpty());

    ASSERT_EQ(other->Lock(RecordId(), LockMode::ReadNoDelete), 0);
    EXPECT_EQ(Unit().LockKostKreis(2), Status::Locked);
    // An unknown level fails with the same sentence as a real conflict. Only the status at its end
    // tells them apart: -2101 for Locked, -1 for Failed.
    EXPECT_EQ(Unit().LockKostKreis(5), Status::Failed);
    EXPECT_THAT(m_host.log.Texts(),
                ElementsAre("KOST konnte nicht gesperrt werden, da ein anderer Benutzer zugreift.-2101",
                            "KOST konnte nicht gesperrt werden, da ein anderer Benutzer zugreift.-1"));
}

TEST_F(Kreis, KeepsNumberedTexts) {
    // The text is filled beforehand because asking for a number that isn't there succeeds and
    // leaves the caller's text alone.
    PtString text = "wie zuvor";
    EXPECT_EQ(Unit().GetKostKreisProperty(34, text), 0);
    EXPECT_EQ(text, "wie zuvor");
    EXPECT_EQ(Unit().SetKostKreisProperty(34, "<a/>"), 0);
    EXPECT_EQ(Unit().SetKostKreisProperty(28, "<b/>"), 0);
    // A second text under the same number replaces the first, so two records remain for 34 and 28.
    // Setting the same text again is a success, unlike SetName with an unchanged name.
    EXPECT_EQ(Unit().SetKostKreisProperty(34, "<c/>"), 0);
    EXPECT_EQ(Unit().SetKostKreisProperty(34, "<c/>"), 0);
    m_host.Restart();
    EXPECT_EQ(Unit().GetKostKreisProperty(34, text), 0);
    EXPECT_EQ(text, "<c/>");
    EXPECT_EQ(Record().m_setProperties.Count(), 2);
}

TEST_F(Kreis, LosesNumberedTextsThatOccurTwice) {
    // The entries are appended directly, as SetKostKreisProperty would replace the earlier one.
    // Each gets the count so far as its text, so number 28 ends up with "0", "2" and "3", and 34
    // with "1".
    for (const std::uint32_t id : {28, 34, 28, 28}) {
        const auto property = MakeRef<KostKreisProperty>(m_host.Base());
        property->m_ulID = id;
        property->m_strWert = PtString(Record().m_setProperties.Count());
        Record().m_setProperties.Append(*property);
    }
    ASSERT_EQ(Record().Store(), 0);
    const PtString gefunden = "Doppelter Eintrag KostKreisProperty ID 28 gefunden!";
    const PtString geloescht = "Doppelter Eintrag KostKreisProperty ID 28 wurde erfolgreich gelöscht.";

    // With false as the first argument duplicates are only reported. Three entries for 28 give two
    // messages, as the first one counts as the original.
    EXPECT_EQ(Unit().ReOrgKostKreisProperties(false, false), 0);
    EXPECT_EQ(Record().m_setProperties.Count(), 4);
    EXPECT_THAT(m_host.log.Texts(), ElementsAre(gefunden, gefunden));
    EXPECT_EQ(Unit().ReOrgKostKreisProperties(true, false), 0);
    // The log still begins with the two messages of the first run. After them each duplicate is
    // reported and then its deletion.
    EXPECT_THAT(m_host.log.Texts(),
                ElementsAre(gefunden, gefunden, gefunden, geloescht, gefunden, geloescht));

    m_host.Restart();
    PtString text;
    EXPECT_EQ(Unit().GetKostKreisProperty(28, text), 0);
    // The first entry is the one that stays, so its text "0" is read and not the later "2" or "3".
    EXPECT_EQ(text, "0");
    EXPECT_EQ(Record().m_setProperties.Count(), 2);
}

TEST_F(Kreis, HasNamesInOtherLanguages) {
    // Without a name in the language asked for, the unit's own name is given. That holds for each
    // language by itself, so a name for 1 changes nothing for 2.
    EXPECT_EQ(Unit().GetBez(1), "KOST 1");
    Unit().SetFremdspracheBez(1, "Plant South");
    EXPECT_EQ(Unit().GetBez(1), "Plant South");
    EXPECT_EQ(Unit().GetBez(2), "KOST 1");
    EXPECT_EQ(Unit().GetBez(-1), "KOST 1");
}

TEST_F(Kreis, TakesMasterDataFromItsModel) {
    const Ref<TModellKostKreis> modell = NeuesModell(m_host);

    Unit().SetGlobalStamm(StammZeilen | StammKategorien);
    // The kind is already marked as global, but there is no model to take it from. The answer is 0
    // and not the unit's own id.
    EXPECT_EQ(Unit().GetStammTopfId(StammZeilen), 0u); // no model yet
    // The unit finds its model by this number, so it has to be the one that NeuesModell gives.
    Record().m_ulModell = 7;
    EXPECT_EQ(Unit().GetStammTopfId(StammZeilen), modell->TopfId());
    // Id and base have to be taken together: rows from the model are stored in the firm's base,
    // while the cost centres, not marked as global, stay in the client's.
    EXPECT_EQ(Unit().GetStammBase(StammZeilen), &m_host.Kanzlei());
    EXPECT_EQ(Unit().GetStammTopfId(StammKostenstellen), Unit().TopfId());
    EXPECT_EQ(Unit().GetStammBase(StammKostenstellen), &m_host.Base());
    // Takes back one kind only; the categories set in the same call above remain global.
    Unit().SetLocalStamm(StammZeilen);
    EXPECT_EQ(Unit().GetStammTopfId(StammZeilen), Unit().TopfId());
    EXPECT_TRUE(Unit().IsGlobalStamm(StammKategorien));

    // Writing the client does not cover the firm's models.
    EXPECT_TRUE(modell->IsModell());
    // A model is its own source and doesn't look for another one.
    EXPECT_EQ(modell->GetStammTopfId(StammZeilen), modell->TopfId());
    EXPECT_EQ(modell->SetKommune(true), 0);
    EXPECT_TRUE(modell->IsKommune());
    EXPECT_EQ(modell->SaveDBObj(), Status::Failed);
    EXPECT_EQ(m_host.Project().LockProject(1), 0);
    EXPECT_EQ(modell->SaveDBObj(), Status::Failed);
    // The project's lock that didn't help the model is enough for the unit, which needs no
    // LockObject of its own here.
    EXPECT_EQ(Unit().SaveDBObj(), 0);
}

TEST_F(Kreis, KnowsTheCostCentreThatStandsForAll) {
    // The number starts at 1 so that a 0 after a failed search must come from the call.
    const auto gesamt = [&] {
        std::uint32_t nummer = 1;
        const Status found = Unit().GetGesamtKSt(nummer);
        return std::pair<std::int32_t, std::uint32_t>(found, nummer);
    };
    const auto create = [&](std::int32_t nummer) {
        Ref<TKostStelle> stelle;
        EXPECT_EQ(Unit().GetStellenVerwaltung()->CreateKostStelle(stelle.Out(), nummer), 0);
        return stelle;
    };
    EXPECT_EQ(gesamt(), std::pair(-1, 0u));
    // As long as no other is set, centre 1 stands for all, but only once it exists; before that
    // the result is -1 and 0.
    create(1);
    EXPECT_EQ(gesamt(), std::pair(0, 1u));
    // A number that has no cost centre yet is accepted, and centre 1 goes on standing for all
    // until there is one.
    EXPECT_EQ(Unit().SetKStGesamt(900), 0); // not there yet
    EXPECT_EQ(gesamt(), std::pair(0, 1u));
    const Ref<TKostStelle> werk = create(900);
    // Once centre 900 exists there is no way back to 1. As long as it isn't an area, the search
    // fails.
    EXPECT_EQ(gesamt(), std::pair(-1, 0u)); // no area
    werk->SetBereich(true);
    EXPECT_EQ(gesamt(), std::pair(0, 900u));

    werk->SetBezeichnung("Werk Süd");
    werk->SetKurzBez("Süd");
    EXPECT_EQ(Unit().GetStellenBezeichnung(900, false, 1), "Werk Süd");
    // The second argument asks for the short name. A number without a cost centre gives an empty
    // text and no error.
    EXPECT_EQ(Unit().GetStellenBezeichnung(900, true, -1), "Süd");
    EXPECT_EQ(Unit().GetStellenBezeichnung(901, false, -1), "");
}

TEST_F(Kreis, FollowsItsProject) {
    // The unit's own setting is off for the whole test, so what IsUpdateInPlace answers below
    // depends on the project alone.
    EXPECT_EQ(Unit().SetUpdateInPlace(false), 0);
    KostProjekt& projekt = *m_host.Project().GetRecord();
    // The record is changed in memory without saving. The unit has to ask its project each time; a
    // copy taken earlier would give stale answers.
    projekt.m_ulFlags = 0x80 | 0x1;
    EXPECT_TRUE(Unit().IsKommune());
    EXPECT_FALSE(Unit().IsUpdateInPlace());
    EXPECT_FALSE(Unit().IsLiquidVorschau());
    // With these flags the preview belongs to the second unit and not to the first.
    EXPECT_TRUE(m_host.Kreis(1).IsLiquidVorschau());
    projekt.m_ulFlags = 0x80 | 0x10; // compact
    EXPECT_FALSE(Unit().IsKommune());
    // The compact project overrides the unit's own setting, which is still off.
    EXPECT_TRUE(Unit().IsUpdateInPlace());
    EXPECT_TRUE(Unit().IsLiquidVorschau());
}

TEST_F(Kreis, NamesTheRowsOfTheLiquidityPreview) {
    PtString name;
    // These names come from a static method and need no unit. A number that isn't among them fails
    // and clears the name left from the call before.
    EXPECT_EQ(TBasisKostKreis::GetSpezialZeileBezeichnung(name, 100'000'110), 0);
    EXPECT_EQ(name, "Erhaltene Anzahlungen");
    EXPECT_EQ(TBasisKostKreis::GetSpezialZeileBezeichnung(name, 100'000'111), Status::Failed);
    EXPECT_EQ(name, "");
    Ref<TKostZeile> zeile;
    // The same number isn't a row of the unit, so it can't be fetched as one.
    EXPECT_EQ(Unit().GetZeile(zeile.Out(), 100'000'110), Status::Failed);
}

// A unit may be built with a null record. Getters then answer with fixed values, and whatever
// would lock or change something fails instead of crashing.
TEST(KreisWithoutRecord, AnswersAllTheSame) {
    KostHost host;
    TKostKreis kreis(&host.Project(), nullptr);
    // These aren't the settings of a new unit, which has IsPlanIst where this one has IsPlanNo.
    EXPECT_TRUE(kreis.IsNew() && kreis.IsPlanNo() && kreis.IsUpdateInPlace());
    EXPECT_FALSE(kreis.IsSKR51Kfz() || kreis.IsModell());
    EXPECT_EQ(kreis.GetBez(), "");
    EXPECT_EQ(kreis.TopfId(), 0u);
    EXPECT_EQ(kreis.GetStammTopfId(StammZeilen), 0u);
    std::uint32_t zeile = 1;
    EXPECT_EQ(kreis.GetPlankostenRng(zeile), 2);
    EXPECT_EQ(zeile, 0u);
    PtString text;
    // A unit without a record answers like one that lacks the text: with success.
    EXPECT_EQ(kreis.GetKostKreisProperty(28, text), 0);

    EXPECT_EQ(kreis.LockObject(), Status::Failed);
    EXPECT_EQ(kreis.LockKostKreis(1), Status::Failed);
    EXPECT_EQ(kreis.SaveDBObj(), Status::Failed);
    EXPECT_EQ(kreis.SetName("KOST 3"), Status::Failed);
    EXPECT_EQ(kreis.SetDefaultNrListeKSt(1), Status::Failed);
    // Switching off what isn't on is nothing to do, so it gives 1 even without a record. Only
    // switching on needs one and fails.
    EXPECT_EQ(kreis.SetSKR51Kfz(false), 1);
    EXPECT_EQ(kreis.SetSKR51Kfz(true), Status::Failed);
    EXPECT_EQ(kreis.SetKostKreisProperty(28, "<a/>"), Status::Failed);
    EXPECT_EQ(kreis.ReOrgKostKreisProperties(true, true), Status::Failed);
    // Eight of the calls above fail, yet the log holds two entries in all, so the status is what
    // callers have to check.
    EXPECT_THAT(
        host.log.Texts(),
        ElementsAre(Property(&PtString::Utf8, EndsWith("ist zur Anlagezeit nicht vorhanden gewesen.")),
                    "Kein Kostkreis"));
}
