// A database in a folder of its own, which goes with it.
#pragma once

#include "objectdb/ptallset.h"
#include "utilbox/temporaryfolder.h"

#include <gtest/gtest.h>

class Database : public testing::Test {
protected:
    Database() { Open(); }

    void Open() { ASSERT_EQ(PtBase::Open(File(), m_base), 0); }
    // Everything in memory is gone, so the next read shows what the file holds.
    void Reopen() {
        m_base.Clear();
        Open();
    }
    std::string Folder() const { return m_folder.Folder().Native(); }
    std::string File() const { return Folder() + "/client.db"; }

    // The record with these keys, null when there is none.
    template<class T, class... K> Ref<T> Find(const char* index, const K&... keys) {
        PtAllSet<T> records(*m_base);
        EXPECT_EQ(records.SortByIndex(index), 0);
        Ref<T> record;
        (void)records.Search(record.Out(), keys...);
        return record;
    }

    TemporaryFolder m_folder;
    Ref<PtBase> m_base;
};
