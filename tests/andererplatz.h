// Another workstation: a process of its own that changes the client's first unit when the test wants it to.
#pragma once

#include "objectdb/ptallset.h"
#include "process.h"
#include "project/modellkostkreis.h"

#include <array>
#include <cstring>

class AndererPlatz {
public:
    // `arbeite` gets the unit, and answers whether it could do its work. Made before any database is open:
    // the process keeps the files that are open when it starts.
    template<class F>
    explicit AndererPlatz(F arbeite)
        : m_process([this, arbeite] {
            raise(SIGSTOP);
            Ref<PtBase> base;
            Ref<KostKreis> record;
            const bool found = PtBase::Open(Path(m_datei->data()), base).Ok() &&
                               PtAllSet<KostKreis>(*base).Get(record.Out(), 0, Seek::Start).Ok();
            _exit(found && arbeite(*MakeRef<TModellKostKreis>(record.Get())).Ok() ? 0 : 1);
        }) {}

    bool Arbeitet(const PtBase& base) {
        std::strncpy(m_datei->data(), base.File().Native(), m_datei->size() - 1);
        if (!m_process.HasStopped()) return false;
        m_process.Continue();
        return m_process.Wait() == 0;
    }

private:
    Shared<std::array<char, 4096>> m_datei;
    Process m_process;
};
