// What measurements need to do the same work by hand, with the SQLite C interface.
#pragma once

#include <sqlite3.h>

#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>

inline void Check(bool holds, const char* what) {
    if (holds) return;
    std::fprintf(stderr, "%s failed\n", what);
    std::exit(2);
}

// Opens the file that our side opened, so that both read and write the same tables.
class Hand {
public:
    explicit Hand(const std::string& file) {
        Check(sqlite3_open_v2(file.c_str(), &m_database, SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX,
                              nullptr) == SQLITE_OK,
              "opening by hand");
        Run("PRAGMA cache_size = -65536");
        Run("PRAGMA synchronous = FULL");
    }
    ~Hand() {
        for (sqlite3_stmt* statement : m_statements) sqlite3_finalize(statement);
        sqlite3_close(m_database);
    }
    Hand(const Hand&) = delete;
    Hand& operator=(const Hand&) = delete;

    void Run(const char* sql) {
        Check(sqlite3_exec(m_database, sql, nullptr, nullptr, nullptr) == SQLITE_OK, sql);
    }
    sqlite3_stmt* Prepare(const char* sql) {
        sqlite3_stmt* statement = nullptr;
        Check(sqlite3_prepare_v2(m_database, sql, -1, &statement, nullptr) == SQLITE_OK, sql);
        m_statements.push_back(statement);
        return statement;
    }

private:
    sqlite3* m_database = nullptr;
    std::vector<sqlite3_stmt*> m_statements;
};
