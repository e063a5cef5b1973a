#include "utilbox/blockmemory.h"

#include <cstdint>
#include <new>
#include <sanitizer/asan_interface.h>
#include <sys/mman.h>

inline namespace zerna {

namespace {

constexpr std::size_t largePage = std::size_t{2} << 20;
constexpr std::size_t alignment = __STDCPP_DEFAULT_NEW_ALIGNMENT__;
// Blocks that are kept for others when nothing is left in them.
constexpr int mostSpare = 8;

// Stands at the beginning of its memory, which begins with a large page: so each piece finds its block.
struct alignas(alignment) Block {
    std::size_t size = 0;
    std::size_t used = sizeof(Block);
    std::size_t pieces = 0;
    Block* nextSpare = nullptr;
};

Block* current = nullptr; // which pieces are cut from
Block* spare = nullptr;
int spares = 0;

Block* NewBlock(std::size_t size) {
    const std::size_t mapped = size + largePage;
    void* const memory = mmap(nullptr, mapped, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (memory == MAP_FAILED) throw std::bad_alloc();
    const std::size_t before = -reinterpret_cast<std::uintptr_t>(memory) % largePage;
    std::byte* const begin = static_cast<std::byte*>(memory) + before;
    if (before) munmap(memory, before);
    munmap(begin + size, mapped - before - size);
    madvise(begin, size, MADV_HUGEPAGE); // without large pages it is slower, and works
    return new (begin) Block{size};
}

Block* TakeSpare() {
    Block* const block = spare;
    spare = block->nextSpare;
    --spares;
    return block;
}

void Leave(Block* block) {
    block->used = sizeof(Block);
    if (block == current) return;
    if (block->size == largePage && spares < mostSpare) {
        block->nextSpare = spare;
        spare = block;
        ++spares;
        return;
    }
    ASAN_UNPOISON_MEMORY_REGION(block, block->size);
    munmap(block, block->size);
}

Block* BlockFor(std::size_t bytes) {
    const std::size_t alone = sizeof(Block) + bytes;
    if (alone > largePage) return NewBlock((alone + largePage - 1) / largePage * largePage);
    if (!current || current->used + bytes > current->size)
        current = spare ? TakeSpare() : NewBlock(largePage);
    return current;
}

} // namespace

void* BlockMemory::Take(std::size_t bytes) {
    const std::size_t whole = (bytes + alignment - 1) / alignment * alignment;
    Block* const block = BlockFor(whole);
    std::byte* const piece = reinterpret_cast<std::byte*>(block) + block->used;
    block->used += whole;
    ++block->pieces;
    ASAN_UNPOISON_MEMORY_REGION(piece, bytes);
    return piece;
}

void BlockMemory::GiveBack(void* piece, std::size_t bytes) {
    ASAN_POISON_MEMORY_REGION(piece, bytes); // who still uses it is found
    auto* const block =
        reinterpret_cast<Block*>(reinterpret_cast<std::uintptr_t>(piece) / largePage * largePage);
    if (--block->pieces == 0) Leave(block);
}

} // namespace zerna
