#pragma once

#include <cstddef>

namespace Engine {

// How often this program has asked for memory, for tests of what must not.
extern std::size_t Allocations;

}  // namespace Engine
