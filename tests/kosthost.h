// A host for tests that has started the cost-accounting module, with the client's project at hand.
#pragma once

#include "project/entry.h"
#include "project/kostkreis.h"
#include "project/tkostprojectimp.h"
#include "testing/testhost.h"

#include <gtest/gtest.h>

class KostHost : public TestHost {
public:
    explicit KostHost(PtDate heute = {2024, 3, 15})
        : TestHost(heute) {
        InitQZExtentDll();
    }
    ~KostHost() {
        m_project.Clear();
        DeInitQZExtentDll();
    }

    // Opened when first asked for.
    TKostProjectImp& Project() {
        if (!m_project) {
            EXPECT_EQ(Mandant().GetProject(18, m_project.Out()), 0);
        }
        return *m_project;
    }
    TKostKreis& Kreis(std::int32_t nr = 0) { return *Project().GetKostKreis(nr); }

    // Another workstation on the client's database, for the locks that it holds.
    std::unique_ptr<LockFile> OtherLogin() {
        std::unique_ptr<LockFile> login;
        EXPECT_EQ(LockFile::Open(Base().File().Native(), login), 0);
        return login;
    }

    // Closes everything and opens it again: what one reads then is what the files hold.
    void Restart() {
        Close();
        Reopen();
    }
    void Close() {
        m_project.Clear();
        TestHost::Close();
    }
    void Reopen() {
        TestHost::Reopen();
        InitQZExtentDll();
    }

private:
    Ref<TKostProjectImp> m_project;
};
