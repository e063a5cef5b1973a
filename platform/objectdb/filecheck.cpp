// Whether the file of a database is whole, and how indexes that don't fit their tables are made anew. Reading
// tells only of pages that can't be read. After a disk has failed, or a backup was copied over newer files,
// an index may lack records of its table, and whoever asks by it gets a part of them.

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
    bool canMend = false;
    {
        const LogRecorder unheard; // as long as it can be mended
        if (CheckFile().Ok()) return Status::Done;
        canMend = OnlyIndexesDiffer();
    }
    (void)FailedRead::Answer(m_file.Native());
    if (!canMend) return CheckFile(); // which tells what is wrong
    const Status mended = MakeIndexesAnew();
    if (mended.Ok())
        GetMessageQueue().Warn() << "Die Datei " << m_file.Text()
                                 << " war beschädigt. Ihre Indizes wurden neu angelegt.";
    return mended;
}

// Pages that contradict each other may be those of records, and who writes then may write over them. An index
// that names a record which its table lacks, or has otherwise, tells of a lost or wrong one.
bool PtBase::OnlyIndexesDiffer() {
    {
        SqlStatement pages = m_sql.Prepare("PRAGMA quick_check(1)");
        if (!pages.Step() || pages.Text(0) != "ok") return false;
    }
    SqlStatement questions = m_sql.Prepare(
        "SELECT format('SELECT 1 FROM \"%w\" AS entry INDEXED BY \"%w\""
        " WHERE NOT EXISTS (SELECT 1 FROM \"%w\" AS record WHERE %s)', tbl_name, name, tbl_name,"
        " (SELECT group_concat(format('record.\"%w\" = entry.\"%w\"', name, name), ' AND ')"
        " FROM pragma_table_info(tbl_name) WHERE pk) ||"
        " (SELECT group_concat(format(' AND +record.\"%w\" IS entry.\"%w\"', name, name), '')"
        " FROM pragma_index_info(sqlite_master.name)))"
        " FROM sqlite_master WHERE type = 'index' AND sql NOT LIKE '% WHERE %'");
    while (questions.Step()) {
        SqlStatement lost = m_sql.Prepare(std::string(questions.Text(0)));
        if (lost.Step() || !lost.Result().Ok()) return false;
    }
    return questions.Result().Ok();
}

// Kept where the file is whole then. Lists that are stored by their keys stay as they are: one that has an
// entry out of its order has a wrong key.
Status PtBase::MakeIndexesAnew() {
    std::string script;
    {
        SqlStatement indexes = m_sql.Prepare("SELECT group_concat(format('REINDEX \"%w\";', name), '')"
                                             " FROM sqlite_master WHERE type = 'index'");
        if (!indexes.Step()) return indexes.Result();
        script = indexes.Text(0);
    }
    Status made = BeginTransaction();
    if (!made.Ok()) return made;
    // Other processes read again what they had by the old ones.
    std::fill(m_tablesWritten.begin(), m_tablesWritten.end(), true);
    made = m_sql.Script(script);
    if (made.Ok() || made == Status::Duplicate) made = CheckFile();
    if (made.Ok()) made = EndTransaction();
    if (!made.Ok()) Rollback();
    return made;
}

} // namespace zerna
