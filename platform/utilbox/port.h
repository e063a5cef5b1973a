// Where something from outside enters: clock, log, settings, users. Each port is a small abstract class, and
// the implementation in force is the one that was made last and still lives.
#pragma once

#include <utility>

template<class T> class Port {
public:
    Port(const Port&) = delete;
    Port& operator=(const Port&) = delete;
    virtual ~Port() { Newest() = m_before; }

    // Null while there is none.
    static T* Current() { return static_cast<T*>(Newest()); }

protected:
    Port()
        : m_before(std::exchange(Newest(), this)) {}

    // For ports that always answer: makes what serves while nobody made anything.
    template<class Default> static T& CurrentOr() {
        if (T* current = Current()) return *current;
        static Default standard;
        return standard;
    }

private:
    // Defined by each port's source file, so that a process has one.
    static Port*& Newest();

    Port* m_before;
};
