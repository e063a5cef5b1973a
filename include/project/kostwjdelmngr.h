// Deletes the oldest fiscal years for the host, in the steps of its protocol: open with a date, ask, start,
// close. The project is locked for writing in between.
#pragma once

#include "fwcore/tproject.h"
#include "project/export.h"

inline namespace zerna {

class TKostProjectImp;

class ZERNA_API TKostWJDeletionManager : public TProjectWJDeletionManagerAbstract {
public:
    // For others than that of a cost accounting, and for null, all of it fails.
    explicit TKostWJDeletionManager(TProject* project);
    ~TKostWJDeletionManager() override;

    Status OpenDeletionProcess(const PtDate& bis) override;
    // Chooses the year of the date and all before it. False where they can't go; the log tells why.
    bool AreWJsDeletable() override;
    bool ExistWjDeletionWarnings() override { return m_warnungen; }
    // All that were chosen or none, and the log tells which. What spoke against it still does.
    Status StartDeletion(bool) override;
    Status CloseDeletionProcess() override;

private:
    TKostProjectImp* Project() const;

    bool m_offen = false;
    bool m_warnungen = false;
    std::int32_t m_anzahl = 0; // of years to delete
};

} // namespace zerna
