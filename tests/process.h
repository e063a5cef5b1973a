// Another process beside the test, and memory that both see.
#pragma once

#include <csignal>
#include <linux/capability.h>
#include <sys/mman.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

// Runs in a process of its own, killed at the end of its scope. It keeps the files that are open when it
// starts, so databases are opened behind it.
class Process {
public:
    template<class F>
    explicit Process(F run)
        : m_pid(fork()) {
        if (m_pid != 0) return;
        run();
        _exit(0);
    }
    ~Process() {
        if (m_pid > 0) Kill();
    }
    Process(const Process&) = delete;
    Process& operator=(const Process&) = delete;

    // Waits until it has stopped itself.
    bool HasStopped() const {
        int state = 0;
        return waitpid(m_pid, &state, WUNTRACED) == m_pid && WIFSTOPPED(state);
    }
    bool HasEnded() const {
        siginfo_t state{};
        return waitid(P_PID, static_cast<id_t>(m_pid), &state, WEXITED | WNOHANG | WNOWAIT) != 0 ||
               state.si_pid;
    }
    // Returns when it stands still.
    void Stop() const {
        kill(m_pid, SIGSTOP);
        (void)HasStopped();
    }
    void Continue() const { kill(m_pid, SIGCONT); }
    pid_t Id() const { return m_pid; }
    void Kill() {
        kill(m_pid, SIGKILL);
        waitpid(m_pid, nullptr, 0);
        m_pid = 0;
    }
    // Waits for its end and answers what it returned.
    int Wait() {
        int state = 0;
        waitpid(m_pid, &state, 0);
        m_pid = 0;
        return WIFEXITED(state) ? WEXITSTATUS(state) : -1;
    }

private:
    pid_t m_pid;
};

// Root may write everywhere, and gives that up in this process. Another user might not even get to the files.
inline bool WriteOnlyWhereAllowed() {
    if (geteuid() != 0) return true;
    __user_cap_header_struct self{_LINUX_CAPABILITY_VERSION_3, 0};
    __user_cap_data_struct rights[_LINUX_CAPABILITY_U32S_3]{};
    rights[0].effective = rights[0].permitted = 1U << CAP_DAC_READ_SEARCH;
    return syscall(SYS_capset, &self, rights) == 0;
}

// Zeros that all processes see.
template<class T> class Shared {
public:
    Shared()
        : m_value(static_cast<T*>(
              mmap(nullptr, sizeof(T), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0))) {}
    ~Shared() { munmap(m_value, sizeof(T)); }
    Shared(const Shared&) = delete;
    Shared& operator=(const Shared&) = delete;
    T& operator*() const { return *m_value; }
    T* operator->() const { return m_value; }

private:
    T* m_value;
};
