// A host for tests that has started the cost-accounting module, with the client's project at hand.
#pragma once

#include "objectdb/sql.h"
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
    // Runs one statement on the closed database, as people do it with other tools, and answers the first
    // column of its first row.
    PtString Sql(const std::string& sql) {
        const std::string file = Base().File().Native();
        Close();
        PtString text;
        {
            SqlConnection people;
            EXPECT_EQ(people.Open(file, {}), 0);
            SqlStatement statement = people.Prepare(sql);
            if (statement.Step()) text = statement.Text(0);
            EXPECT_EQ(statement.Result(), 0) << sql;
        }
        Reopen();
        return text;
    }

private:
    Ref<TKostProjectImp> m_project;
};
