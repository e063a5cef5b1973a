// Colleagues at other workstations: each does what he is told in a process of his own, which opens the files
// anew, and tells what came of it.
#pragma once

#include "process.h"

#include <cstdio>
#include <cstdlib>
#include <functional>
#include <string>
#include <sys/prctl.h>

// Texts from one process to another.
class Leitung {
public:
    Leitung() {
        int enden[2] = {-1, -1};
        if (pipe(enden) != 0) return;
        m_ausgang = fdopen(enden[0], "r");
        m_eingang = fdopen(enden[1], "w");
    }
    ~Leitung() {
        (void)std::fclose(m_ausgang);
        (void)std::fclose(m_eingang);
    }
    Leitung(const Leitung&) = delete;
    Leitung& operator=(const Leitung&) = delete;

    void Schreibe(const std::string& text) const {
        (void)std::fwrite(text.c_str(), 1, text.size() + 1, m_eingang);
        (void)std::fflush(m_eingang);
    }
    std::string Lies() const {
        char* text = nullptr;
        std::size_t platz = 0;
        std::string gelesen;
        if (getdelim(&text, &platz, '\0', m_ausgang) > 0) gelesen = text;
        std::free(text);
        return gelesen;
    }

private:
    FILE* m_ausgang = nullptr;
    FILE* m_eingang = nullptr;
};

class Kollegen {
public:
    // Begins while no database is open here: a process keeps the files that are open when it starts.
    explicit Kollegen(const std::function<std::string(const std::string& auftrag)>& tue)
        : m_buero([&] {
            prctl(PR_SET_PDEATHSIG, SIGKILL); // nobody would tell them to go
            for (;;) {
                const std::string auftrag = m_auftraege.Lies();
                Process einer([&] { m_antworten.Schreibe(tue(auftrag)); });
                if (einer.Wait() != 0) m_antworten.Schreibe("He died of it.");
            }
        }) {}

    std::string Bitte(const std::string& auftrag) const {
        m_auftraege.Schreibe(auftrag);
        return m_antworten.Lies();
    }

private:
    const Leitung m_auftraege, m_antworten;
    const Process m_buero;
};
