// Holds a counted object: a business object (TObject) or a stored record (PtObject).
// Nobody else calls Remember and Forget.
#pragma once

#include <cstddef>
#include <type_traits>
#include <utility>

inline namespace zerna {

class TObject;
template<class T, class Root = TObject> class ObjectSlot;

template<class T> class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(const Ref& other)
        : Ref(Hold(other.m_object)) {}
    Ref(Ref&& other) noexcept
        : m_object(std::exchange(other.m_object, nullptr)) {}
    template<class U>
    requires std::is_convertible_v<U*, T*> Ref(const Ref<U>& other)
        : Ref(Hold(other.Get())) {}
    ~Ref() { Clear(); }

    Ref& operator=(Ref other) noexcept {
        std::swap(m_object, other.m_object);
        return *this;
    }

    // Takes a count on an object that somebody lends; null stays null.
    static Ref Hold(T* lent) {
        if (lent) lent->Remember();
        return Take(lent);
    }
    // Takes over a count that the caller holds.
    static Ref Take(T* counted) {
        Ref ref;
        ref.m_object = counted;
        return ref;
    }

    // Gives back what is held and lends the slot to an accessor that hands an object out.
    T*& Out() {
        Clear();
        return m_object;
    }
    // The same for accessors with TObject*&: an object that is no T is given back at the end of the
    // statement.
    ObjectSlot<T> OutObject() {
        Clear();
        return ObjectSlot<T>(*this);
    }

    void Clear() {
        if (T* held = std::exchange(m_object, nullptr)) held->Forget();
    }
    // Hands the count over to the caller, for accessors that fill a pointer.
    T* Release() { return std::exchange(m_object, nullptr); }

    T* Get() const { return m_object; }
    T* operator->() const { return m_object; }
    T& operator*() const { return *m_object; }
    explicit operator bool() const { return m_object != nullptr; }
    bool operator==(const Ref& other) const = default;

    // The same object as U, null when it is none.
    template<class U> Ref<U> As() const { return Ref<U>::Hold(dynamic_cast<U*>(m_object)); }

private:
    T* m_object = nullptr;
};

// A new object with count 1.
template<class T, class... Args> Ref<T> MakeRef(Args&&... args) {
    return Ref<T>::Take(new T(std::forward<Args>(args)...));
}

// Stands for a `TObject*&` while one call runs.
template<class T, class Root> class ObjectSlot {
public:
    explicit ObjectSlot(Ref<T>& target)
        : m_target(target) {}
    ObjectSlot(const ObjectSlot&) = delete;
    ObjectSlot& operator=(const ObjectSlot&) = delete;
    ~ObjectSlot() {
        if (T* wanted = dynamic_cast<T*>(m_object))
            m_target = Ref<T>::Take(wanted);
        else if (m_object)
            m_object->Forget();
    }
    operator Root*&() { return m_object; }

private:
    Ref<T>& m_target;
    Root* m_object = nullptr;
};

} // namespace zerna
