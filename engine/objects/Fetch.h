#pragma once

#include <cstddef>
#include <cstdint>

namespace Engine {

// Has memory brought near that will soon be read: with a crowd, most of a frame would be waiting for it. An address that is no longer
// right does no harm.
inline void Fetch(const void* from, std::size_t bytes = 1) {
    constexpr std::uintptr_t Line = 64;
    auto first = reinterpret_cast<std::uintptr_t>(from);
    for (std::uintptr_t line = first / Line * Line; line < first + bytes; line += Line) __builtin_prefetch(reinterpret_cast<const void*>(line));
}

}  // namespace Engine
