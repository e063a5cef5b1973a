// A page of a closed database is overwritten, as a failing disk does it, and is whole again at the end of the
// scope.
#pragma once

#include "objectdb/sql.h"

#include <gtest/gtest.h>

#include <array>
#include <fstream>

class DamagedPage {
public:
    // One in the middle of a table or index.
    DamagedPage(const std::string& file, const std::string& table)
        : m_file(file, std::ios::in | std::ios::out | std::ios::binary) {
        SqlConnection connection;
        EXPECT_EQ(connection.Open(file, {}), 0);
        const std::string leaves = "FROM dbstat WHERE name = ?1 AND pagetype = 'leaf'";
        SqlStatement pages =
            connection.Prepare("SELECT pageno " + leaves + " ORDER BY pageno LIMIT 1 OFFSET" +
                               "(SELECT count(*) / 2 " + leaves + ")");
        pages.Bind(1, std::string_view(table));
        EXPECT_TRUE(pages.Step());
        m_place = (pages.Int(0) - 1) * std::ssize(m_content);
        EXPECT_GT(m_place, 0) << table;
        m_file.seekg(m_place).read(m_content.data(), std::ssize(m_content));
        std::array<char, std::tuple_size_v<decltype(m_content)>> rubbish{};
        rubbish.fill('x');
        Write(rubbish);
    }
    ~DamagedPage() { Write(m_content); }
    DamagedPage(const DamagedPage&) = delete;
    DamagedPage& operator=(const DamagedPage&) = delete;

private:
    void Write(const std::array<char, 4096>& content) {
        EXPECT_TRUE(m_file.seekp(m_place).write(content.data(), std::ssize(content)).flush());
    }

    std::fstream m_file;
    std::array<char, 4096> m_content{};
    std::streamoff m_place = 0;
};
