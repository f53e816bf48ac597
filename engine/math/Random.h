#pragma once

#include <array>
#include <cstdint>

#include "engine/objects/Transform.h"

namespace Engine {

// The random number generator of the whole game. Its state can be saved and restored, for example to draw a sequence that doesn't affect others.
class Random {
public:
    using State = std::array<std::uint32_t, 4>;

    // Restarts the sequence: the same seed always leads to the same numbers. If Seed isn't called, each run of the program gets different numbers.
    static void Seed(int seed);
    // Returns the first state of the sequence of a seed. Pass it to SetState to draw that sequence for a while. Seed would also restart the numbers of
    // Separately.
    static State StateOf(int seed);
    static State GetState() { return _state; }
    static void SetState(const State& state) { _state = state; }

    static float Value() { return Range(0.0f, 1.0f); }
    static float Range(float from, float to);  // both ends included
    static int Range(int from, int to);        // `to` is excluded, unless both are equal

    // Draws numbers for effects that are only seen or heard, without changing the sequence that the game's rules use.
    template <class F>
    static auto Separately(F draw) {
        std::swap(_state, _separateState);
        auto drawn = draw();
        std::swap(_state, _separateState);
        return drawn;
    }

    static Vector2 InsideUnitCircle();
    static Vector2 OnUnitCircle();
    static Vector3 InsideUnitSphere();
    static Vector3 OnUnitSphere();

private:
    static std::uint32_t Next();

    static State _state;
    static State _separateState;
};

}  // namespace Engine
