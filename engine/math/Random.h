#pragma once

#include <array>
#include <cstdint>

#include "engine/objects/Transform.h"

namespace Engine {

// The one generator that the whole game draws from. Its state is a small value, so a caller may put it aside, draw a
// sequence of their own and put it back.
class Random {
public:
    using State = std::array<std::uint32_t, 4>;

    // Until it is seeded by hand, every run of the program draws differently.
    static void Seed(int seed);
    static State GetState() { return _state; }
    static void SetState(const State& state) { _state = state; }

    static float Value() { return Range(0.0f, 1.0f); }
    static float Range(float from, float to);  // both ends included
    static int Range(int from, int to);        // without `to`, whichever of the two is larger

    // For what is only seen or heard: the chance of the game doesn't change with it.
    template <class F>
    static auto Aside(F draw) {
        std::swap(_state, _aside);
        auto drawn = draw();
        std::swap(_state, _aside);
        return drawn;
    }

    static Vector2 InsideUnitCircle();
    static Vector2 OnUnitCircle();
    static Vector3 InsideUnitSphere();
    static Vector3 OnUnitSphere();

private:
    static std::uint32_t Next();

    static State _state;
    static State _aside;
};

}  // namespace Engine
