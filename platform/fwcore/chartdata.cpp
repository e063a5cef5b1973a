/*
 * Finds or creates the stored chart settings for a partition and report key, and writes changed
 * series into their XML text. New series wait in m_series, so the order is SetSeries and
 * LockObject, either first, then SaveDBObj.
 */
#include "fwcore/chartdata.h"

#include "fwcore/xmltree.h"

inline namespace zerna {

namespace {

Status HandOutObject(Status found, const Ref<ChartData>& record, TChartData*& out) {
    out = found.Ok() ? MakeRef<TChartData>(record).Release() : nullptr;
    return found;
}

} // namespace

Status TChartData::SaveDBObj(TransKontext*) {
    if (!IsLocked(m_record.Get())) return Status::Failed;
    if (m_series) {
        QZXMLTree settings;
        // Without stored text a new tree is begun. Text that can't be read ends the save instead,
        // so that it is not overwritten.
        if (m_record->m_strXML.IsEmpty())
            settings = QZXMLTree("diagramm");
        else if (const Status read = settings.ReadStored(m_record->m_strXML, "Die Gestaltung des Diagramms");
                 !read.Ok())
            return read;
        // The old series go first, or each save would add to them; other items below the root
        // stay. An empty list of series thus removes all of them.
        QZXMLItem& root = *settings.GetRootItem();
        while (const QZXMLItem* old = root.SearchSubItem("serie")) (void)root.Remove(old);
        for (const ChartSerie& serie : *m_series) {
            QZXMLItem& item = root.AddItem("serie");
            item.SetParam("farbe", serie.farbe);
            item.SetParam("art", serie.art);
        }
        if (const Status written = settings.WriteText(m_record->m_strXML); !written.Ok()) return written;
    }
    return m_record->Store();
}

TChartDataContent::TChartDataContent(PtBase& base)
    : m_base(Ref<PtBase>::Hold(&base))
    , m_all(base) {
    (void)m_all.SortByIndex("ChartDataIndex");
}

Status TChartDataContent::Get(TChartData*& out, std::uint32_t topf, std::uint32_t key) {
    Ref<ChartData> record;
    // The third key is 0 here as in CreateDataObj, so each finds what the other does.
    const Status found = m_all.Search(record.Out(), topf, key, 0u);
    return HandOutObject(found, record, out);
}

Status TChartDataContent::CreateDataObj(TChartData*& out, std::uint32_t topf, std::uint32_t key) {
    Ref<ChartData> record;
    const Status made = m_all.SearchOrCreate(record.Out(), topf, key, 0u);
    return HandOutObject(made, record, out);
}

} // namespace zerna
