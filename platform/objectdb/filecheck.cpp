// Whether the file of a database is whole, and how damaged indexes are made anew. Reading tells only of pages
// that can't be read. After a disk has failed, or a backup was copied over newer files, an index may lack
// records of its table, and whoever asks by it gets a part of them.

#include "objectdb/ptbase.h"
#include "utilbox/failedread.h"
#include "utilbox/logsink.h"
#include "utilbox/messagequeue.h"

#include <algorithm>

inline namespace zerna {

Status PtBase::CheckFile() {
    SqlStatement faults = m_sql.Prepare("PRAGMA integrity_check(1)");
    if (!faults.Step()) return faults.Result();
    if (faults.Text(0) == "ok") return Status::Done;
    faults.Refuse("Die Datei ist beschädigt. Bitte holen Sie sie aus einer Sicherung.");
    return Status::Storage;
}

Status PtBase::MendFile() {
    bool lacksRecords = false;
    {
        const LogRecorder unheard; // as long as it may be mended
        if (CheckFile().Ok()) return Status::Done;
        lacksRecords = LacksRecords();
    }
    (void)FailedRead::Answer(m_file.Native());
    Status mended = lacksRecords ? Status() : MakeIndexesAnew();
    if (mended.Ok()) mended = CheckFile();
    if (mended.Ok())
        GetMessageQueue().Warn() << "Die Datei " << m_file.Text()
                                 << " war beschädigt. Ihre Indizes wurden neu angelegt.";
    return mended;
}

// An index that knows more of them than the table has: they are lost, and only a backup has them. One that
// can't be read, or is for some records only, tells nothing about it.
bool PtBase::LacksRecords() {
    SqlStatement questions =
        m_sql.Prepare("SELECT format('SELECT (SELECT count(*) FROM \"%w\" INDEXED BY \"%w\") >"
                      " (SELECT count(*) FROM \"%w\" NOT INDEXED)', tbl_name, name, tbl_name)"
                      " FROM sqlite_master WHERE type = 'index' AND sql NOT LIKE '% WHERE %'");
    while (questions.Step()) {
        SqlStatement counts = m_sql.Prepare(std::string(questions.Text(0)));
        if (counts.Step() && counts.Int(0)) return true;
    }
    return false;
}

// REINDEX reads an index before it drops it, and stops at a damaged page. So they are forgotten, and their
// pages go with all others that nobody uses. Other processes read again what they had by the old ones.
Status PtBase::MakeIndexesAnew() {
    Status made = BeginTransaction();
    if (!made.Ok()) return made;
    std::fill(m_tablesWritten.begin(), m_tablesWritten.end(), true);
    std::string script = "PRAGMA writable_schema = ON;"
                         "DELETE FROM sqlite_master WHERE type = 'index' AND sql IS NOT NULL;"
                         "PRAGMA writable_schema = RESET;";
    {
        SqlStatement indexes =
            m_sql.Prepare("SELECT sql FROM sqlite_master WHERE type = 'index' AND sql IS NOT NULL");
        while (indexes.Step()) script += std::string(indexes.Text(0)) + ";";
        made = indexes.Result();
    }
    if (made.Ok()) made = m_sql.Script(script);
    if (made.Ok()) made = EndTransaction();
    if (!made.Ok()) Rollback();
    return made.Ok() ? m_sql.Run("VACUUM") : made;
}

} // namespace zerna
