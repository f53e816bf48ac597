/*
 * Replaces the global operator new and delete by malloc and free, and counts allocations for each
 * thread.
 */
#include "engine/tests/Allocations.h"

#include <cstdlib>
#include <new>

thread_local std::size_t Engine::Allocations = 0;

void* operator new(std::size_t size) {
    ++Engine::Allocations;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
// Not counted, unlike the throwing form above.
void* operator new(std::size_t size, const std::nothrow_t&) noexcept { return std::malloc(size); }
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }
