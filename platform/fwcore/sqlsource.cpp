/*
 * Runs queries against an SQLite file and hands each row as texts to a callback. Read connects by
 * itself, so nobody has to call Connect first, and the connection then serves later calls.
 */
#include "fwcore/sqlsource.h"

#include "utilbox/failedread.h"
#include "utilbox/filesystemtool.h"

inline namespace zerna {

template<> Port<SqlSource>* Port<SqlSource>::s_newest = nullptr;

// Opening a missing file would make an empty one.
Status SqliteSource::Connect() {
    if (m_offen) return Status::Done;
    if (!TFileSystemTool::ExistFile(m_datei)) return Status::NotFound;
    const Status opened = m_verbindung.Open(m_datei.Native(), std::chrono::seconds(5));
    // A failed open leaves this false, so the next call tries again.
    m_offen = opened.Ok();
    return opened;
}

Status SqliteSource::Read(const PtString& sql, const std::vector<std::int64_t>& werte, const Leser& leser) {
    if (const Status connected = Connect(); !connected.Ok()) return connected;
    SqlStatement statement = m_verbindung.Prepare(sql.Utf8());
    if (!statement.Result().Ok()) return statement.Result();
    // Parameters count from 1, hence the increment before use.
    int parameter = 0;
    for (const std::int64_t wert : werte) statement.Bind(++parameter, wert);
    // One row serves the whole loop: a reader that keeps texts beyond its call has to copy them.
    Zeile zeile(static_cast<std::size_t>(statement.Columns()));
    while (statement.Step()) {
        for (std::size_t i = 0; i < zeile.size(); ++i) zeile[i] = statement.Text(static_cast<int>(i));
        if (const Status read = leser(zeile); !read.Ok()) return read;
    }
    (void)FailedRead::Answer(m_datei.Native()); // says nothing about data of ours
    return statement.Result();
}

} // namespace zerna
