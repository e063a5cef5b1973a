// Containers that the host walks, and the walk that our own code takes. A container tells only how to find
// the next element; everything else follows from it.
#pragma once

#include "fwcore/tobject.h"

inline namespace zerna {

// Holds containers: a unit, a fiscal year.
class PLATFORM_API TObjectContainer : public TObject {};

class PLATFORM_API TContent : public TObject {
public:
    // The host stops at the first answer that is not 0, or at null. A container with ends of its own says so.
    // The end of what could not all be read is that failure.
    virtual Status GetFirst(TObject*& out);
    virtual Status GetNext(TObject*& out);
    virtual Status GetPrev(TObject*& out);
    virtual Status GetLast(TObject*& out);
    virtual Status GetAt(TObject*& out, std::int32_t position);
    virtual std::int32_t GetNum();

    // The next element that exists, from the position on, which moves behind it. Leaves the host's place
    // alone.
    virtual Status Step(std::int32_t& position, TObject*& out) = 0;

protected:
    std::int32_t m_place = -1; // where the host stands
};

// `for (const Ref<TKostArt>& art : Walk<TKostArt>(arten))` meets each element once. Elements of another class
// are passed over.
template<class T> class Walk {
public:
    explicit Walk(TContent& content)
        : m_content(content) {}

    class Iterator {
    public:
        explicit Iterator(TContent& content)
            : m_content(content) {
            ++*this;
        }
        const Ref<T>& operator*() const { return m_element; }
        Iterator& operator++() {
            Status found;
            do found = m_content.Step(m_position, m_element.OutObject());
            while (found.Ok() && !m_element);
            return *this;
        }
        bool operator!=(std::nullptr_t) const { return static_cast<bool>(m_element); }

    private:
        TContent& m_content;
        std::int32_t m_position = 0;
        Ref<T> m_element;
    };
    Iterator begin() const { return Iterator(m_content); }
    std::nullptr_t end() const { return nullptr; }

private:
    TContent& m_content;
};

} // namespace zerna
