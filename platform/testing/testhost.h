// A host for tests: an installation with one empty client on real files in a folder of its own, a date that
// stands still, and everything that comes from outside played by a double. All of it is gone at the end of
// its scope.
//
//     TestHost host;
//     host.users.LogIn("Petra");
//     host.Manager().GetKostProject(projekt.Out());
//     EXPECT_THAT(host.log.Texts(), IsEmpty());
#pragma once

#include "cfgsvc/destinations.h"
#include "cfgsvc/settings.h"
#include "fwcore/berichtsablage.h"
#include "fwcore/changelog.h"
#include "fwcore/excelchannel.h"
#include "fwcore/kursquelle.h"
#include "fwcore/link.h"
#include "fwcore/progress.h"
#include "fwcore/qzmanager.h"
#include "fwcore/rechnungswesen.h"
#include "userguard/userguard.h"
#include "utilbox/clock.h"
#include "utilbox/logsink.h"

inline namespace zerna {

class TestHost {
public:
    explicit TestHost(PtDate heute = {2024, 3, 15});

    QZManager& Manager() { return *m_manager; }
    // The current client, number 10010.
    TMandant& Mandant() { return *m_mandant; }
    // Its database, and the accounting firm's.
    PtBase& Base() { return m_mandant->GetBase(); }
    PtBase& Kanzlei() { return m_manager->KanzleiBase(); }

    Ref<TMandant> AddMandant(std::uint32_t nummer, const PtString& name);
    // Closes the installation and opens it again: what one reads then is what the files hold. Modules
    // register their makers anew.
    void Restart();
    // The two halves of it. In between no file is open, and another process can begin.
    void Close();
    void Reopen();

    FixedClock clock;
    LogRecorder log;
    TemporaryFolders folders;
    SettingsMap settings;
    UserRecorder users; // "Anna" is logged in and may do everything
    ProgressRecorder progress;
    LinkRecorder links;
    ChangeLogRecorder changes;
    BerichtsListe berichte;
    KursListe kurse; // the Euro and the currencies that it replaced are known without it
    Musterbuchhaltung fibu;
    ExcelRecorder excel;

private:
    void Open();

    std::unique_ptr<QZManager> m_manager;
    Ref<TMandant> m_mandant;
};

} // namespace zerna
