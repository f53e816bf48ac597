#pragma once

#include <cstddef>

namespace Engine {

// Counts the memory allocations of this thread, for tests of code that must not allocate.
extern thread_local std::size_t Allocations;

}  // namespace Engine
