#pragma once

#include "engine/objects/Transform.h"

namespace Engine {

// Loads memory into the CPU's cache that will be read soon. Otherwise, most of a frame with many objects would be spent waiting for memory. Invalid
// addresses are ignored.
inline void Prefetch(const void* from, std::size_t bytes = 1) {
    constexpr std::uintptr_t Line = 64;
    auto first = reinterpret_cast<std::uintptr_t>(from);
    for (std::uintptr_t line = first / Line * Line; line < first + bytes; line += Line) __builtin_prefetch(reinterpret_cast<const void*>(line));
}

// Prefetches the part of a transform that is read and written when it moves: everything but the cached matrix.
inline void PrefetchToMove(const void* transform) { Prefetch(transform, sizeof(Transform) - sizeof(Matrix4)); }

}  // namespace Engine
