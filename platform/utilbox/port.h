// Where something from outside enters: clock, log, settings, users. Each port is a small abstract class, and
// the implementation in force is the one that was made last and still lives.
#pragma once

#include <utility>

inline namespace zerna {

template<class T> class Port {
public:
    Port(const Port&) = delete;
    Port& operator=(const Port&) = delete;
    virtual ~Port() {
        Port** link = &s_newest;
        while (*link != this) link = &(*link)->m_before;
        *link = m_before;
    }

    // Null while there is none.
    static T* Current() { return static_cast<T*>(s_newest); }
    // The newest one for which `fits(port)` is true; null without.
    template<class F> static T* Find(const F& fits) {
        for (Port* each = s_newest; each; each = each->m_before)
            if (fits(static_cast<const T&>(*each))) return static_cast<T*>(each);
        return nullptr;
    }

protected:
    Port()
        : m_before(std::exchange(s_newest, this)) {}

    // For ports that always answer: makes what serves while nobody made anything.
    template<class Default> static T& CurrentOr() {
        if (T* current = Current()) return *current;
        static Default standard;
        return standard;
    }

private:
    // Defined by each port's source file, so that a process has one.
    static Port* s_newest;

    Port* m_before;
};

} // namespace zerna
