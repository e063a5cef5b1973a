// Keeps business objects by number for owners who are asked for the same ones again and again. A full cache
// gives up one of those that nobody asked for longest, the least wanted first.
//
//     if (!m_cache.GetObj(nummer, zeile.OutObject())) { ... }
#pragma once

#include "fwcore/tobject.h"
#include "project/export.h"

#include <list>
#include <unordered_map>

inline namespace zerna {

class ZERNA_API TCache {
public:
    // The most objects that it holds; -1 sets no limit.
    explicit TCache(std::int32_t capacity = -1)
        : m_capacity(capacity) {}

    // Under a number that is taken the first object stays, and it counts as asked for.
    void CacheObj(std::int32_t key, TObject* object);
    // True hands the object out, false leaves `out` alone.
    bool GetObj(std::int32_t key, TObject*& out);
    void DelObj(std::int32_t key);
    void Clear();

private:
    struct TCacheObj {
        std::int32_t key;
        Ref<TObject> object;
        std::uint32_t hits = 0;
    };

    // Null for an unknown number.
    TCacheObj* Use(std::int32_t key);
    const TCacheObj& FindObjToRemove() const;

    std::int32_t m_capacity;
    std::list<TCacheObj> m_usage; // the latest used one last
    std::unordered_map<std::int32_t, std::list<TCacheObj>::iterator> m_places;
};

} // namespace zerna
