/*
 * Produces the game's random numbers from one shared state of four words. Every draw goes through
 * Next, which returns a word and advances that state. The two Range functions scale the word, and
 * the circle and sphere functions build points from float ranges by trial and error. Seed sets
 * both the main state and the one that Separately swaps in.
 */
#include "engine/math/Random.h"

#include <bit>
#include <cmath>
#include <random>

namespace Engine {

namespace {

// Spreads a seed over the state, so that neighbouring seeds start far apart and the state is never all zero.
Random::State Spread(std::uint64_t seed) {
    Random::State state;
    for (std::uint32_t& word : state) {
        seed += 0x9E3779B97F4A7C15;
        std::uint64_t mixed = (seed ^ seed >> 30) * 0xBF58476D1CE4E5B9;
        mixed = (mixed ^ mixed >> 27) * 0x94D049BB133111EB;
        word = static_cast<std::uint32_t>(mixed >> 32);
    }
    return state;
}

template <class Vector>
Vector Inside() {
    // Rejects points in the corners of the square or cube, so that the rest are evenly spread. The
    // number of draws therefore varies: about 79% of tries succeed in 2D and 52% in 3D.
    for (;;) {
        Vector point;
        for (int axis = 0; axis < Vector::length(); ++axis) point[axis] = Random::Range(-1.0f, 1.0f);
        if (glm::dot(point, point) <= 1) return point;
    }
}

template <class Vector>
Vector On() {
    for (;;) {
        Vector point = Inside<Vector>();
        float length = std::sqrt(glm::dot(point, point));
        // Near the centre, the division would magnify rounding errors or divide by zero.
        if (length > 0.01f) return point / length;
    }
}

}  // namespace

Random::State Random::_state = Spread(std::random_device()());
Random::State Random::_separateState = Spread(std::random_device()());

void Random::Seed(int seed) {
    _state = StateOf(seed);
    // ~seed always differs from seed, so the two sequences don't start from the same value.
    _separateState = StateOf(~seed);
}

Random::State Random::StateOf(int seed) { return Spread(static_cast<std::uint32_t>(seed)); }

// Calculates the next number with the algorithm xoshiro128++.
std::uint32_t Random::Next() {
    auto& [a, b, c, d] = _state;
    std::uint32_t result = std::rotl(a + d, 7) + a;
    std::uint32_t shifted = b << 9;
    c ^= a;
    d ^= b;
    b ^= c;
    a ^= d;
    c ^= shifted;
    d = std::rotl(d, 11);
    return result;
}

float Random::Range(float from, float to) {
    constexpr std::uint32_t steps = (1 << 24) - 1;
    // 24 bits fit into a float exactly. Dividing by the highest value, not by 2^24, makes `to`
    // reachable.
    return std::lerp(from, to, static_cast<float>(Next() >> 8) / static_cast<float>(steps));
}

int Random::Range(int from, int to) {
    // Scales a 32-bit number to 0 up to limit - 1: with limit 6, 0x80000000 becomes 3. A limit of
    // 0 gives 0, so Range(5, 5) returns 5.
    auto below = [](std::uint32_t limit) { return static_cast<std::uint32_t>(std::uint64_t{Next()} * limit >> 32); };
    auto first = static_cast<std::uint32_t>(from), last = static_cast<std::uint32_t>(to);
    // Unsigned differences can't overflow, even from the lowest to the highest int. If from is
    // greater, it counts down: Range(5, 2) returns 5, 4 or 3.
    return static_cast<int>(from <= to ? first + below(last - first) : first - below(first - last));
}

Vector2 Random::InsideUnitCircle() { return Inside<Vector2>(); }
Vector2 Random::OnUnitCircle() { return On<Vector2>(); }
Vector3 Random::InsideUnitSphere() { return Inside<Vector3>(); }
Vector3 Random::OnUnitSphere() { return On<Vector3>(); }

}  // namespace Engine
