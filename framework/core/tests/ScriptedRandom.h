/*
 * Serves as a predictable random source for tests: values come from a planned list, in order. The
 * boolean, integer and range methods end up in Next, so each call uses one entry, and drawing past
 * the end throws.
 */
#pragma once

#include <stdexcept>
#include <vector>

#include "framework/core/random/IRandom.h"

namespace Orvo::Utils {

// Returns the given floats, scaled to the requested range, and records the upper bounds of integers.
class ScriptedRandom : public IRandom {
public:
    explicit ScriptedRandom(std::vector<float> draws = {}) : draws(std::move(draws)) {}

    float Next() override {
        if (IsUsedUp()) throw std::logic_error("More was drawn than planned");
        return draws[_next++];
    }
    // A draw from 0.5 up to just below 1 gives true. It also records a bound of 2.
    bool NextBool() override { return NextInt(2) == 1; }
    int NextInt() override { return NextInt(1000); }
    int NextInt(int max) override { return NextInt(0, max); }
    int NextInt(int min, int max) override {
        bounds.push_back(max);
        // Rounds down: a draw of 0.5 between 2 and 6 gives 2 + 2 = 4. Draws must stay below 1, or
        // max itself comes out.
        return min + static_cast<int>(Next() * static_cast<float>(max - min));
    }
    using IRandom::NextFloat;
    float NextFloat(float max) override { return Next() * max; }
    float NextFloat(float min, float max) override { return min + Next() * (max - min); }

    bool IsUsedUp() const { return _next == draws.size(); }

    std::vector<float> draws;
    std::vector<int> bounds;

private:
    std::size_t _next = 0;
};

}  // namespace Orvo::Utils
