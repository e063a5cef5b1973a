// The return on investment in report files:
//
//     Init-Path=FOLDER    where the file's "content.xml" lies, which holds the settings of its items
//     Init-PropID=17      reads those of an item, and answers what the tree is about, such as "lfd. Jahr"
//     Gruppe 01 Ist       a node of the tree (see ROIKnoten), counted from 1: "Ist", "Plan" or "Abw"
//     Gruppe 03 Text      a remark on how the capital counts
//
// Deviations begin with "clr1" where they are good, else with "clr2". The tree stays until the file has asked
// for the last node.
#pragma once

#include "analysegruppe.h"
#include "analyses/roibaum.h"

inline namespace zerna {

namespace hostitems {

class ROIGruppe : public Analysegruppe {
public:
    Status Antworte(const Dokumentfrage& frage, StrmFmt& antwort) override;
    Status Zeichne(TGUI&, const Dokumentfrage&, const Path&) override { return Status::NotFound; }

private:
    Status Init(const Dokumentfrage& frage, StrmFmt& antwort);
    void ReadWertart(const PtString& propID);
    TROIBaum& GetROIBaum(TKostProjectImp& project);
    StrmFmt Wert(const Dokumentfrage& frage, std::int32_t knoten);

    Path m_ordner;
    const ROIWertart* m_wertart = roiWertarten; // null for settings that can't be read
    std::int32_t m_alternative = 0;
    Ref<TROIBaum> m_baum;
};

} // namespace hostitems

} // namespace zerna
