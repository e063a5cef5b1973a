// Many embedded values of one record, unique and ordered by their keys, loaded when first asked. They are
// read like a std::vector and changed through Put and RemoveAt, which note what the owner's next Store
// writes.
#pragma once

#include "objectdb/ptlist.h"
#include "objectdb/sql.h"

#include <algorithm>
#include <functional>
#include <tuple>
#include <vector>

inline namespace zerna {

// The part that knows tables but not the type of the values.
class PLATFORM_API ValueList : public StoredList {
protected:
    friend class RecordCursor;

    using StoredList::StoredList;

    virtual void ForEach(const std::function<void(const void* value)>& each) const = 0;

    // Calls `place` for somewhere to read each stored value into.
    Status ReadRows(const std::function<void*()>& place) const;
    Status WriteRow(const void* value);
    Status DeleteRow(const void* value);
    bool IsOwnerStored() const { return m_owner->IsStored(); }
};

// E names its keys in  static auto Keys(auto& value) { return std::tie(value.m_ulZeile, value.m_wArt); }
template<class E> class PtValues : public ValueList {
public:
    explicit PtValues(PtObject& owner)
        : ValueList(&owner) {}

    using const_iterator = typename std::vector<E>::const_iterator;
    std::size_t size() const { return All().size(); }
    bool empty() const { return All().empty(); }
    const E& operator[](std::size_t position) const { return All()[position]; }
    const_iterator begin() const { return All().begin(); }
    const_iterator end() const { return All().end(); }

    // The first value that does not stand before the keys of this one.
    const_iterator LowerBound(const E& keys) const {
        const std::vector<E>& all = All();
        return std::lower_bound(all.begin(), all.end(), keys, IsBefore);
    }
    // The value with the same keys, null when there is none.
    const E* Find(const E& keys) const {
        const auto found = LowerBound(keys);
        return found != m_values.end() && !IsBefore(keys, *found) ? &*found : nullptr;
    }

    // The value with the same keys, to be changed in place; `keys` itself becomes one where there was none.
    E& Edit(const E& keys) {
        const const_iterator found = LowerBound(keys); // reads the list first
        const auto place = found - m_values.cbegin();
        if (place == std::ssize(m_values) || IsBefore(keys, m_values[static_cast<std::size_t>(place)])) {
            m_values.insert(m_values.begin() + place, keys);
            m_changed.insert(m_changed.begin() + place, true);
        }
        m_changed[static_cast<std::size_t>(place)] = true;
        m_anyChanged = true;
        Touch();
        return m_values[static_cast<std::size_t>(place)];
    }
    // Puts the value in place of the one with the same keys, or in its order.
    void Put(const E& value) { Edit(value) = value; }
    void RemoveAt(std::size_t position) {
        All();
        m_removed.push_back(m_values[position]);
        m_values.erase(m_values.begin() + static_cast<std::ptrdiff_t>(position));
        m_changed.erase(m_changed.begin() + static_cast<std::ptrdiff_t>(position));
        m_anyChanged = true;
        Touch();
    }

    bool IsChanged() const override { return m_anyChanged; }

private:
    void ForEach(const std::function<void(const void* value)>& each) const override {
        for (const E& value : All()) each(&value);
    }

    static bool IsBefore(const E& left, const E& right) { return E::Keys(left) < E::Keys(right); }
    const std::vector<E>& All() const {
        if (!m_read) Read();
        return m_values;
    }
    void Read() const {
        m_read = true;
        if (IsOwnerStored()) m_fault |= ReadRows([this] { return &m_values.emplace_back(); });
        m_changed.assign(m_values.size(), false);
    }

    Status Write() override {
        if (!m_anyChanged) return Status::Done;
        Status written = m_fault;
        for (const E& value : m_removed) {
            if (written.Ok()) written = DeleteRow(&value);
        }
        for (std::size_t i = 0; i < m_values.size(); ++i) {
            if (m_changed[i] && written.Ok()) written = WriteRow(&m_values[i]);
        }
        return written;
    }
    void MarkStored() override {
        m_removed.clear();
        m_changed.assign(m_values.size(), false);
        m_anyChanged = false;
    }
    void Drop() override {
        m_values.clear();
        m_removed.clear();
        m_changed.clear();
        m_anyChanged = m_read = false;
        m_fault = Status::Done;
    }
    void Reread() override {
        const PtValues before = *this;
        Drop();
        for (const E& value : before.m_removed) {
            if (const E* stored = Find(value)) RemoveAt(static_cast<std::size_t>(stored - m_values.data()));
        }
        for (std::size_t i = 0; i < before.m_values.size(); ++i) {
            if (before.m_changed[i]) Put(before.m_values[i]);
        }
    }
    void CopyFrom(const StoredList& other) override {
        while (!empty()) RemoveAt(size() - 1);
        for (const E& value : static_cast<const PtValues&>(other)) Put(value);
    }
    std::unique_ptr<StoredList> Copy() const override {
        return m_anyChanged ? std::make_unique<PtValues>(*this) : nullptr;
    }
    void Restore(const StoredList& copy) override { *this = static_cast<const PtValues&>(copy); }

    mutable std::vector<E> m_values;
    mutable std::vector<bool> m_changed;
    std::vector<E> m_removed;
    bool m_anyChanged = false;
    mutable bool m_read = false;
};

} // namespace zerna
