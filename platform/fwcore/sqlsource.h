// The database of another program, from which a client is taken over. It is only read.
#pragma once

#include "objectdb/sql.h"
#include "utilbox/path.h"
#include "utilbox/port.h"

#include <cstdint>
#include <functional>
#include <vector>

inline namespace zerna {

class SqlSource;
template<> PLATFORM_API Port<SqlSource>* Port<SqlSource>::s_newest;

class PLATFORM_API SqlSource : public Port<SqlSource> {
public:
    // The columns of a row as texts: numbers with a decimal point, dates as "2024-03-05", which a time may
    // follow, and nothing for null.
    using Zeile = std::vector<PtString>;
    using Leser = std::function<Status(const Zeile& zeile)>;

    virtual Status Connect() = 0;
    // Hands out one row after the other, up to the first failure, which is the answer. The values stand for
    // the "?" of the statement, in their order.
    virtual Status Read(const PtString& sql, const std::vector<std::int64_t>& werte, const Leser& leser) = 0;
};

// An SQLite file that has the tables of the other program.
class PLATFORM_API SqliteSource : public SqlSource {
public:
    explicit SqliteSource(const Path& datei)
        : m_datei(datei) {}

    Status Connect() override;
    Status Read(const PtString& sql, const std::vector<std::int64_t>& werte, const Leser& leser) override;

private:
    Path m_datei;
    SqlConnection m_verbindung;
    bool m_offen = false;
};

} // namespace zerna
