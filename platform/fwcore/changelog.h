// The installation's protocol of what was changed for good: units deleted or exchanged, repairs, conversions.
#pragma once

#include "objectdb/ptallset.h"
#include "utilbox/port.h"

#include <vector>

inline namespace zerna {

struct ChangeLogEntry {
    std::int32_t projekt = 18;
    std::uint32_t mandant = 0;
    std::int32_t code = 2; // 2 information, 3 user rights could not be copied
    PtString objektart;    // "Kostkreis"
    PtString objekt;       // "KOST 2"
    PtString text;
    PtTexte details; // 2 the computer's name

    bool operator==(const ChangeLogEntry&) const = default;
};

class PLATFORM_API ChangeLog {
public:
    // Kept whatever becomes of the change: a deletion writes its entry before the steps that can fail.
    static void Write(const ChangeLogEntry& entry);
};

class ChangeLogSink;
template<> PLATFORM_API Port<ChangeLogSink>* Port<ChangeLogSink>::s_newest;

class PLATFORM_API ChangeLogSink : public Port<ChangeLogSink> {
public:
    // The sink in force; the manager's database when nobody made one.
    static ChangeLogSink& Current();

    virtual Status Add(const ChangeLogEntry& entry) = 0;
};

// An entry as the manager's database keeps it.
struct PLATFORM_API ChangeLogRecord : PtObject, ChangeLogEntry {
    using PtObject::PtObject;

    PtDate datum{0};
    PtTime zeit{0, 0, 0};
    PtString benutzer;

    template<class V> static void Fields(V& v) {
        v.Field("projekt", &ChangeLogRecord::projekt);
        v.Field("mandant", &ChangeLogRecord::mandant);
        v.Field("code", &ChangeLogRecord::code);
        v.Field("objektart", &ChangeLogRecord::objektart);
        v.Field("objekt", &ChangeLogRecord::objekt);
        v.Field("text", &ChangeLogRecord::text);
        v.Texts("details", &ChangeLogRecord::details);
        v.Field("datum", &ChangeLogRecord::datum);
        v.Field("zeit", &ChangeLogRecord::zeit);
        v.Field("benutzer", &ChangeLogRecord::benutzer);
    }
};

class PLATFORM_API ChangeLogTable : public ChangeLogSink {
public:
    Status Add(const ChangeLogEntry& entry) override;
};

class PLATFORM_API ChangeLogRecorder : public ChangeLogSink {
public:
    const std::vector<ChangeLogEntry>& Entries() const { return m_entries; }

    Status Add(const ChangeLogEntry& entry) override {
        m_entries.push_back(entry);
        return Status::Done;
    }

private:
    std::vector<ChangeLogEntry> m_entries;
};

} // namespace zerna
