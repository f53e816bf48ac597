/*
 * Computes three-dimensional simplex noise. Evaluate skews the position onto a grid of cubes,
 * finds the four corners of the tetrahedron around it and adds a contribution from each that fades
 * with distance. RandomAt turns the coordinates of a corner into the index of a gradient, using a
 * fixed permutation that the seed alters. The seed byte, set once by the constructor, is the only
 * state.
 */
#include "framework/core/numbers/Noise.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>

namespace Orvo::NoiseGen {

namespace {

using Place = glm::dvec3;
using Cell = glm::ivec3;

// The usual permutation of the numbers from 0 to 255 for this kind of noise.
constexpr std::array<std::uint8_t, 256> Source = {
    151, 160, 137, 91,  90,  15,  131, 13,  201, 95,  96,  53,  194, 233, 7,   225, 140, 36,  103, 30,  69,  142, 8,   99,  37,  240, 21,  10,  23,
    190, 6,   148, 247, 120, 234, 75,  0,   26,  197, 62,  94,  252, 219, 203, 117, 35,  11,  32,  57,  177, 33,  88,  237, 149, 56,  87,  174, 20,
    125, 136, 171, 168, 68,  175, 74,  165, 71,  134, 139, 48,  27,  166, 77,  146, 158, 231, 83,  111, 229, 122, 60,  211, 133, 230, 220, 105, 92,
    41,  55,  46,  245, 40,  244, 102, 143, 54,  65,  25,  63,  161, 1,   216, 80,  73,  209, 76,  132, 187, 208, 89,  18,  169, 200, 196, 135, 130,
    116, 188, 159, 86,  164, 100, 109, 198, 173, 186, 3,   64,  52,  217, 226, 250, 124, 123, 5,   202, 38,  147, 118, 126, 255, 82,  85,  212, 207,
    206, 59,  227, 47,  16,  58,  17,  182, 189, 28,  42,  223, 183, 170, 213, 119, 248, 152, 2,   44,  154, 163, 70,  221, 153, 101, 155, 167, 43,
    172, 9,   129, 22,  39,  253, 19,  98,  108, 110, 79,  113, 224, 232, 178, 185, 112, 104, 218, 246, 97,  228, 251, 34,  242, 193, 238, 210, 144,
    12,  191, 179, 162, 241, 81,  51,  145, 235, 249, 14,  239, 107, 49,  192, 214, 31,  181, 199, 106, 157, 184, 84,  204, 176, 115, 121, 50,  45,
    127, 4,   150, 254, 138, 236, 205, 93,  222, 114, 67,  29,  24,  72,  243, 141, 128, 195, 78,  66,  215, 61,  156, 180};

// The directions from the centre of a cube to its twelve edges. Evaluate picks one with % 12, so
// the divisor must match the size.
constexpr std::array<Place, 12> Gradients = {
    {{1, 1, 0}, {-1, 1, 0}, {1, -1, 0}, {-1, -1, 0}, {1, 0, 1}, {-1, 0, 1}, {1, 0, -1}, {-1, 0, -1}, {0, 1, 1}, {0, -1, 1}, {0, 1, -1}, {0, -1, -1}}};

// The two factors undo each other: (1, 1, 1) is skewed to 1 + 3 / 3 = 2 per component, and 2 - 6 /
// 6 leads back to 1.
constexpr double Skew = 1.0 / 3, Unskew = 1.0 / 6;

// Rounds down. Negative whole numbers return the number below, which existing seeds depend on.
int FloorOf(double value) { return value >= 0 ? static_cast<int>(value) : static_cast<int>(value) - 1; }

// Returns the second and third corner of the tetrahedron that contains the place: one step along the longest side, then along the next.
std::pair<Cell, Cell> InnerCorners(const Place& place) {
    // Sorts the components by size; on a tie, x goes before y and y before z. (0.5, 0.1, 0.3)
    // steps along x, then z, which gives (1, 0, 0) and (1, 0, 1).
    if (place.x >= place.y) {
        if (place.y >= place.z) return {{1, 0, 0}, {1, 1, 0}};
        if (place.x >= place.z) return {{1, 0, 0}, {1, 0, 1}};
        return {{0, 0, 1}, {1, 0, 1}};
    }
    if (place.y < place.z) return {{0, 0, 1}, {0, 1, 1}};
    if (place.x < place.z) return {{0, 1, 0}, {0, 1, 1}};
    return {{0, 1, 0}, {1, 1, 0}};
}

}  // namespace

Noise::Noise(int seed) {
    // Unsigned, so that shifting a negative seed brings in zeros. The four bytes are then folded
    // into one: 1234 is 4 * 256 + 210 and becomes 210 ^ 4 = 214. Seeds with the same folded byte
    // give the same noise.
    auto bits = static_cast<std::uint32_t>(seed);
    _seed = static_cast<int>((bits ^ bits >> 8 ^ bits >> 16 ^ bits >> 24) & 255);
}

// The mask lets callers pass sums above 255, as the nested calls in Evaluate do. The result stays
// within 0 to 255, because both operands do.
int Noise::RandomAt(int index) const { return Source[static_cast<std::size_t>(index & 255)] ^ _seed; }

float Noise::Evaluate(const Engine::Vector3& point) const {
    constexpr double farthest = 1e8;  // keeps the cells within the range of int
    Place place = glm::clamp(Place(point), -farthest, farthest);
    // NaN survives the clamp, and converting it to int in FloorOf would be undefined. One NaN or
    // infinite component is enough to make the sum non-finite.
    if (!std::isfinite(point.x + point.y + point.z)) return 0;
    Place skewed = place + (place.x + place.y + place.z) * Skew;
    Cell cell(FloorOf(skewed.x), FloorOf(skewed.y), FloorOf(skewed.z));
    Place first = place - (Place(cell) - (double(cell.x) + cell.y + cell.z) * Unskew);
    auto [second, third] = InnerCorners(first);

    double sum = 0;
    for (int number = 0; const Cell& corner : {Cell(0), second, third, Cell(1)}) {
        // number equals the count of steps from the first corner, 0 to 3, and each step moves the
        // corner back by Unskew on all axes.
        Place offset = first - Place(corner) + number++ * Unskew;
        double reach = 0.6 - glm::dot(offset, offset);
        // Needed for more than speed: the fourth power below would turn a negative reach into a
        // positive contribution.
        if (reach <= 0) continue;
        // Wraps negative cells to 0 to 255 too, so the pattern repeats after 256 cells.
        Cell at = (cell & 255) + corner;
        int gradient = RandomAt(at.x + RandomAt(at.y + RandomAt(at.z))) % 12;
        sum += reach * reach * reach * reach * glm::dot(Gradients[static_cast<std::size_t>(gradient)], offset);
    }
    return static_cast<float>(32 * sum);
}

}  // namespace Orvo::NoiseGen
