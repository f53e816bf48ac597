#pragma once

#include <functional>
#include <string_view>

#include "engine/math/Random.h"

namespace Orvo::Utils {

// Draws random values that players see in advance, such as the reward of the next level. The same name always draws the same values, and
// the state of the game's random generator doesn't change.
//
//     return DrawInAdvance(fmt::format("level {}", level), [&] { return GenerateRewards(level); });
template <class F>
auto DrawInAdvance(std::string_view name, F draw) {
    struct Luck {
        Engine::Random::State before = Engine::Random::GetState();
        ~Luck() { Engine::Random::SetState(before); }
    } luck;
    Engine::Random::SetState(Engine::Random::StateOf(static_cast<int>(std::hash<std::string_view>()(name))));
    return draw();
}

}  // namespace Orvo::Utils
