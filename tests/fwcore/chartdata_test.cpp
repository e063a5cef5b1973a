/*
 * Stores the series of a chart in the XML of a ChartData record, found by identification and
 * selection, and checks that other settings there survive. Saving needs the object to be locked
 * first.
 */
#include "fwcore/chartdata.h"
#include "fwcore/xmltree.h"
#include "objectdb/ptallset.h"
#include "utilbox/temporaryfolder.h"

#include <gtest/gtest.h>

namespace {

class Diagramm : public testing::Test {
protected:
    Diagramm() { EXPECT_TRUE(PtBase::Open(folder.Folder() / "kost.db", base).Ok()); }

    // Declared before base, so that the reference to the database is released first and the folder
    // goes after it.
    TemporaryFolder folder;
    Ref<PtBase> base;
};

TEST_F(Diagramm, KeepsTheSeriesOfAReportBesideTheUsersSettings) {
    TChartDataContent content(*base);
    Ref<TChartData> chart;
    EXPECT_EQ(content.Get(chart.Out(), 5, 7012), Status::NotFound);
    ASSERT_TRUE(content.CreateDataObj(chart.Out(), 5, 7012).Ok());
    EXPECT_EQ(chart->GetIdentifikation(), 5u);
    EXPECT_EQ(chart->GetSelection1(), 7012u);

    Ref<ChartData> record;
    ASSERT_TRUE(PtAllSet<ChartData>(*base).Get(record.Out(), 0, Seek::Start).Ok());
    // Plays the part of settings already in the record. The save must keep the title and replace
    // the one old series by the two new ones.
    record->m_strXML = "<diagramm><titel>Umsatz</titel><serie farbe=\"1\" art=\"1\"/></diagramm>";
    ASSERT_TRUE(record->Store().Ok());

    chart->SetSeries({{0x00874D, 1}, {0x3DAEDC, 11}});
    EXPECT_EQ(chart->SaveDBObj(nullptr), Status::Failed) << "not locked";
    ASSERT_TRUE(chart->LockObject().Ok());
    EXPECT_TRUE(chart->SaveDBObj(nullptr).Ok());
    EXPECT_TRUE(chart->UnLockObject().Ok());

    QZXMLTree settings;
    ASSERT_TRUE(settings.ReadText(record->m_strXML).Ok());
    EXPECT_EQ(settings.Get("titel"), "Umsatz");
    const auto series = settings.GetRootItem()->QuerySubItem("serie");
    ASSERT_EQ(series.size(), 2u);
    EXPECT_EQ(series[0]->GetParam("farbe"), PtString(0x00874D));
    EXPECT_EQ(series[1]->GetParam("art"), "11");
}

TEST_F(Diagramm, IsMadeOnce) {
    TChartDataContent content(*base);
    Ref<TChartData> chart;
    ASSERT_TRUE(content.CreateDataObj(chart.Out(), 5, 8).Ok());
    // The second call with the same keys succeeds too but leaves a single record.
    ASSERT_TRUE(content.CreateDataObj(chart.Out(), 5, 8).Ok());
    EXPECT_EQ(PtAllSet<ChartData>(*base).GetNum(), 1);
    EXPECT_TRUE(content.Get(chart.Out(), 5, 8).Ok());
    EXPECT_FALSE(content.Get(chart.Out(), 6, 8).Ok());
}

} // namespace
