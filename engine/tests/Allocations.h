#pragma once

#include <cstddef>

namespace Engine {

// How often this thread has asked for memory, for tests of what must not.
extern thread_local std::size_t Allocations;

}  // namespace Engine
