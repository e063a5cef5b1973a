// Memory for small things that are made by the million one after the other and go together, such as the lines
// of a report with their cells. They are cut from blocks that the system hands out as one large page, where
// it would hand out hundreds of small ones. A block that holds nothing any more serves whoever comes next.
#pragma once

#include "utilbox/export.h"

#include <cstddef>

inline namespace zerna {

class PLATFORM_API BlockMemory {
public:
    // Aligned as by `new`.
    static void* Take(std::size_t bytes);
    // With the size that was taken.
    static void GiveBack(void* piece, std::size_t bytes);
};

// For containers that get their size once.
template<class T> struct BlockAllocator {
    using value_type = T;

    T* allocate(std::size_t count) { return static_cast<T*>(BlockMemory::Take(count * sizeof(T))); }
    void deallocate(T* first, std::size_t count) { BlockMemory::GiveBack(first, count * sizeof(T)); }
    bool operator==(const BlockAllocator&) const = default;
};

} // namespace zerna
