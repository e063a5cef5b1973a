/*
 * Checks the stored classes in three ways: that members survive closing and reopening the
 * database, that records go away with the partition, client or unit they belong to, and that
 * integer columns which look like row or cost centre numbers are declared as such. The first two
 * tests send the type lists through Walk, with Fill to write samples and Compare to read them back
 * in the same order. The third looks at no records, only at the table descriptions in ClassInfo.
 * Expectations are kept by hand, so a new class or column may need an entry here.
 */
#include "database.h"
#include "samples.h"

#include "ledgerstore/auswschema.h"
#include "ledgerstore/kostbalancedscorecard.h"
#include "ledgerstore/kostcash.h"
#include "ledgerstore/kostdetailplanung.h"
#include "ledgerstore/kostenstelle.h"
#include "ledgerstore/kostkreis.h"
#include "ledgerstore/kostprojekt.h"
#include "ledgerstore/kostwerte.h"
#include "ledgerstore/risiko.h"
#include "liststore/vortrag.h"

using StoredClasses = Database;

template<class... T> struct Classes {
    // The fold over the comma operator runs strictly from left to right. Samples and stored ids
    // are matched by position, so both passes depend on this order.
    template<class F> static void ForEach(F each) { (each.template operator()<T>(), ...); }
};

// Classes whose records can stand alone, and those that others own.
using Owners =
    Classes<Mandant, MandantenProjekt, KostProjekt, AuswertProp, FibuBuchung, UniversalNetStore, ChartData,
            KostKreis, KostZeile, Kostenart, KostKennziffer, Kostumlage, KostKontenbereich, KostKStZuschlag,
            Kostenstelle, KostCategory, Kostverteilung, KostKonsMandant, AuswSchema, KostBerichtskategorie,
            AuswSchemaArtStellen, AuswSchemaSpalten, KostDetailplanung, KostBankVerbindung, KostCashKW,
            KostCashExtended, AuswertEinzelVortrag, AuswertSammelVortrag, KostBuchungsStapel,
            KostDauerBuchungsStapel, KostWerteKSt, Kostenwerte, KostKommentare, Risiko, Risikoauswirkung,
            Risikoschadensskala, Risikosimulation, Risikokategorie, KostBalancedScoreCard>;
using Parts = Classes<Topf, MandantenProjektVj, KostGadgetProperty, KostAlternativPlan, KostKreisProperty,
                      KostWj, KostUmlValidity, KostKstBezug, Notiz, KostVerteilValidity, AuswSchemaArtStelle,
                      AuswSchemaSpalte, RisikosimulationElement>;

TEST_F(StoredClasses, ComeBackWithEveryMember) {
    std::vector<PtObjectId> stored;
    // One Fill serves all classes, so its counter runs on from record to record and a single
    // Compare has to follow it through the same sequence.
    Fill fill{*m_base};
    const auto store = [&]<class T>() {
        const auto record = MakeRef<T>(*m_base);
        // Depth 2 also creates the records this one refers to or lists, and those that they in
        // turn refer to or list.
        Walk<2>(*record, fill);
        EXPECT_EQ(record->Store(), 0) << ClassOf<T>().name;
        // Only the id is kept, because the record has to be found again after the database was
        // reopened.
        stored.push_back(PtReference(record.Get()).Id());
    };
    Owners::ForEach(store);
    Parts::ForEach(store);
    Reopen();

    Compare compare;
    std::size_t next = 0;
    const auto check = [&]<class T>() {
        SCOPED_TRACE(ClassOf<T>().name);
        Ref<T> record;
        // The index moves on even if the record is not found, so the next class still gets its own
        // id. Its samples are out of step from then on, though, because the assertion leaves the
        // lambda before the walk.
        ASSERT_EQ(PtObject::Find(stored[next++], record.Out()), 0);
        Walk<2>(*record, compare);
    };
    // Must repeat the order of storing, Owners before Parts, or ids and samples would meet the
    // wrong classes.
    Owners::ForEach(check);
    Parts::ForEach(check);
}

TEST_F(StoredClasses, AreDeletedWithWhatTheyBelongTo) {
    // Names the step that removes a class: deleting the partition, deleting it together with its
    // client, or deleting the unit. Classes marked File outlast the first two steps and are not
    // looked at after the third.
    enum class With { Partition, Client, Unit, File };
    const std::map<std::string, With> registry = {
        {"Mandant", With::File},
        {"Topf", With::Unit},
        {"MandantenProjekt", With::File},
        {"MandantenProjektVj", With::File},
        {"KostProjekt", With::File},
        {"KostGadgetProperty", With::File},
        {"KostAlternativPlan", With::File},
        {"AuswertProp", With::File},
        {"FibuBuchung", With::File},
        {"KostKreis", With::Unit},
        {"KostKreisProperty", With::Unit},
        {"KostWj", With::Unit},
        {"KostZeile", With::Partition},
        {"Kostenart", With::Partition},
        {"KostKennziffer", With::Partition},
        {"Kostumlage", With::Partition},
        {"KostUmlValidity", With::Partition},
        {"KostKstBezug", With::Partition},
        {"KostKontenbereich", With::Partition},
        {"KostKStZuschlag", With::Partition},
        {"Kostenstelle", With::Partition},
        {"Notiz", With::Partition},
        {"KostCategory", With::Partition},
        {"Kostverteilung", With::Partition},
        {"KostVerteilValidity", With::Partition},
        {"KostKonsMandant", With::Partition},
        {"AuswSchema", With::Partition},
        {"KostBerichtskategorie", With::Partition},
        {"AuswSchemaArtStellen", With::Partition},
        {"AuswSchemaArtStelle", With::Partition},
        {"AuswSchemaSpalten", With::Partition},
        {"AuswSchemaSpalte", With::Partition},
        {"KostDetailplanung", With::Partition},
        {"KostBankVerbindung", With::Partition},
        {"KostCashKW", With::Partition},
        {"KostCashExtended", With::Partition},
        {"UniversalNetStore", With::Partition},
        {"ChartData", With::Partition},
        {"AuswertEinzelVortrag", With::File},
        {"AuswertSammelVortrag", With::File},
        {"KostBuchungsStapel", With::Partition},
        {"KostDauerBuchungsStapel", With::Partition},
        {"KostBeleg", With::Partition},
        {"KostWerteKSt", With::Partition},
        {"Kostenwerte", With::Partition},
        {"KostKommentare", With::Partition},
        {"Risiko", With::Partition},
        {"Risikoauswirkung", With::Partition},
        {"Risikoschadensskala", With::Partition},
        {"RisikosimulationElement", With::Partition},
        {"Risikosimulation", With::Client},
        {"Risikokategorie", With::Client},
        {"KostBalancedScoreCard", With::Client},
    };
    // The host's own records go with their file.
    const std::set<std::string> host = {"ChangeLog", "DatenbankUpdateInfo", "DatenbankVersion", "Jobkette",
                                        "JobkettenAuftrag"};
    for (const auto& table : ClassInfo::Tables()) {
        // Two bools that must differ: a registered class has to be in exactly one of the two
        // lists. One that is missing from both fails here, and so does one that is in both.
        for (const ClassInfo* info : table->classes)
            EXPECT_NE(registry.contains(info->name), host.contains(info->name)) << info->name;
    }

    const auto count = [&](const std::string& name) {
        return PtAllSet<PtObject>::Make(*m_base, name)->GetNum();
    };
    // The neighbour's records are there to show that deleting one partition leaves the other
    // alone.
    constexpr std::uint32_t partition = 100000, neighbour = 200000;
    Fill fill{*m_base};
    const auto store = [&]<class T>() {
        const auto record = MakeRef<T>(*m_base);
        Walk<2>(*record, fill);
        EXPECT_EQ(record->Store(), 0) << ClassOf<T>().name;
    };
    fill.partition = neighbour;
    Owners::ForEach(store);
    std::map<std::string, std::int32_t> kept;
    // The count after the first pass is the neighbour's share. It must be above zero, or the later
    // comparisons would hold for a class without any records. Parts are not stored on their own
    // here, so they have to come from the walk through their owners.
    for (const auto& [name, with] : registry) EXPECT_GT(kept[name] = count(name), 0) << name;
    fill.partition = partition;
    // The same walk runs a second time, so the number of records of a class is expected to double.
    Owners::ForEach(store);

    const auto expectLeft = [&](std::set<With> deleted) {
        // A class with 3 records after the first pass has 6 after the second. Once its kind is
        // deleted the neighbour's 3 must be left, and until then all 6.
        for (const auto& [name, with] : registry)
            EXPECT_EQ(count(name), deleted.contains(with) ? kept[name] : 2 * kept[name]) << name;
    };
    ASSERT_EQ(m_base->DeletePartition(partition), 0);
    expectLeft({With::Partition});
    // The partition's own records are already gone, so this call has only the client's left to
    // take. The set passed below is cumulative and therefore names both kinds.
    ASSERT_EQ(m_base->DeletePartition(partition, Deleted::WithClient), 0);
    expectLeft({With::Partition, With::Client});
    // Goes through the units of both partitions, so nothing that belongs to a unit may remain, not
    // even the neighbour's share.
    for (const Ref<KostKreis>& kreis : PtAllSet<KostKreis>(*m_base)) EXPECT_EQ(kreis->Delete(), 0);
    for (const auto& [name, with] : registry) EXPECT_TRUE(with != With::Unit || count(name) == 0) << name;
}

// Whoever deletes, exchanges or copies rows and cost centres relies on it.
TEST_F(StoredClasses, SayWhichFieldsHoldNumbersOfRowsAndCostCentres) {
    const auto isVerdaechtig = [](const std::string& name) {
        constexpr const char* woerter[] = {"Zeile",     "KSt",     "KoA",       "Stelle",
                                           "KostenArt", "Bereich", "DefaultNr", "m_ulNummer"};
        // Matches parts of names and minds upper and lower case: m_nFmtZeilen is caught by
        // "Zeile", m_wKStPrognose_0 by "KSt".
        return std::ranges::any_of(woerter, [&](const char* wort) { return name.find(wort) != name.npos; });
    };
    // Columns that look like such numbers but are not. An entry is the table, the column and, for
    // a nested field, the field, joined by dots.
    const std::set<std::string> andere = {
        // a record's own number, or that of a week, key figure or client
        "KostZeile.m_ulNummer",
        "Kostenstelle.m_ulNummer",
        "KostBalancedScoreCard.m_ulNummer",
        "KostBankVerbindung.m_ulNummer",
        "KostBerichtskategorie.m_ulNummer",
        "KostCashKW.m_ulNummer",
        "KostCashKW.m_setDetails.m_ulNummer",
        "KostCashKW.m_setTransaktionen.m_ulNummer",
        "KostCategory.m_ulNummer",
        "KostDetailplanung.m_ulNummer",
        "KostKonsMandant.m_ulNummer",
        "Kostverteilung.m_ulNummer",
        "Mandant.m_ulNummer",
        "Risiko.m_ulNummer",
        "Risikoauswirkung.m_ulNummer",
        "Risikokategorie.m_ulNummer",
        "Risikosimulation.m_ulNummer",
        // schemes and report definitions
        "AuswSchema.m_ulAuswSchemaKostStellenID",
        "KostKreis.m_ulDefaultNrAuswExcelExport",
        "KostKreis.m_ulDefaultNrAuswKStLi",
        "KostKreis.m_ulDefaultNrAuswKStUeb",
        "KostKreis.m_ulDefaultNrAuswKStUebKtoLA",
        "KostKreis.m_ulDefaultNrAuswKoALi",
        "KostKreis.m_ulDefaultNrAuswKoAUeb",
        // cost centres of another client
        "KostKonsMandant.m_setEntries.VonKSt",
        "KostKonsMandant.m_setEntries.BisKSt",
        // a planning key
        "KostZeile.m_ulStatZeileSaison",
        // kept for the host, which alone knows what they are
        "KostKreis.m_ulDefaultNrPlan_0",
        "KostKreis.m_ulDefaultNrPlan_1",
        "KostKreis.m_ulDefaultNrPlan_2",
        // formats, switches and kinds of values
        "KostKreis.m_nFmtErgZeilen",
        "KostKreis.m_nFmtZeilen",
        "KostUmlValidity.m_nNachBereich",
        "KostZeile.m_nNachBereich",
        "Kostenstelle.BereichAutoFilterIndex",
        "Kostenstelle.m_wKStPrognose_0",
        "Kostenstelle.m_wKStPrognose_1",
        "Kostenstelle.m_wKStPrognose_2",
        "Kostenstelle.m_wKStPrognose_3",
    };
    std::set<std::string> unerklaert;
    const auto pruefe = [&](const std::string& klasse, const std::vector<Column>& columns) {
        // The last column of a range is named only by the column that starts it and may have no
        // names of its own. All ends are collected first, so the order of the columns does not
        // matter.
        std::set<std::string> enden; // of ranges
        for (const Column& column : columns)
            for (const NamedRecord& named : column.names)
                if (named.last) enden.insert(named.last);
        for (const Column& column : columns)
            if (column.names.empty() && !enden.contains(column.name) &&
                column.ops->sql == std::string_view("INTEGER") && isVerdaechtig(column.name))
                unerklaert.insert(klasse + "." + column.name);
    };
    // Covers the columns of a table, the fields nested in a column and the columns of the tables
    // that hold lists.
    for (const auto& table : ClassInfo::Tables()) {
        pruefe(table->name, table->columns);
        for (const Column& column : table->columns) pruefe(table->name + "." + column.name, column.fields);
        for (const ClassInfo* const info : table->classes)
            for (const ListInfo& list : info->lists) pruefe(list.table, list.columns);
    }
    // Equality works both ways: a new unexplained column fails, and so does an exception whose
    // column was renamed, removed or declared in the meantime.
    EXPECT_EQ(unerklaert, andere);
}
