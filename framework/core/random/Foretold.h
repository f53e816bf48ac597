#pragma once

#include <functional>
#include <string_view>

#include "engine/math/Random.h"

namespace Orvo::Utils {

// For what players see before they get it, such as the reward of the next level: whoever draws for the same thing draws the same, and the luck of
// everything else stays as it was.
//
//     return Foretold(fmt::format("level {}", level), [&] { return GenerateRewards(level); });
template <class F>
auto Foretold(std::string_view thing, F draw) {
    struct Luck {
        Engine::Random::State before = Engine::Random::GetState();
        ~Luck() { Engine::Random::SetState(before); }
    } luck;
    Engine::Random::Seed(static_cast<int>(std::hash<std::string_view>()(thing)));
    return draw();
}

}  // namespace Orvo::Utils
