/*
 * Hands change entries to the sink in force, by default a table in the manager's database that
 * adds date, time and user to each.
 */
#include "fwcore/changelog.h"

#include "fwcore/qzmanager.h"
#include "userguard/userguard.h"
#include "utilbox/clock.h"
#include "utilbox/messagequeue.h"

inline namespace zerna {

const StoredClass<ChangeLogRecord> changeLogRecord("ChangeLog");

template<> Port<ChangeLogSink>* Port<ChangeLogSink>::s_newest = nullptr;

ChangeLogSink& ChangeLogSink::Current() {
    return CurrentOr<ChangeLogTable>();
}

void ChangeLog::Write(const ChangeLogEntry& entry) {
    // Write returns nothing, so a failed entry shows up only in the message queue and the caller
    // carries on.
    if (const Status added = ChangeLogSink::Current().Add(entry); !added.Ok())
        GetMessageQueue().Error() << "Das Änderungsprotokoll kann nicht geschrieben werden ("
                                  << std::int32_t{added} << ").";
}

Status ChangeLogTable::Add(const ChangeLogEntry& entry) {
    const QZManager* manager = GetCurrentQZManager();
    if (!manager) return Status::Failed;
    const auto record = MakeRef<ChangeLogRecord>(manager->Base());
    // Assigns just the entry's part of the record; the stamps follow separately.
    static_cast<ChangeLogEntry&>(*record) = entry;
    const Moment now = Clock::Now();
    record->datum = now.datum;
    record->zeit = now.zeit;
    record->benutzer = QrvAskUserName(record->Base());
    return record->Store();
}

} // namespace zerna
