/*
 * Box blur that filters each row and then each column, since two one-dimensional passes give the
 * same mean as a full square window at far less cost. Blur works on its own copy and shares one
 * line buffer between the passes, sized for the longer side.
 */
#include "framework/core/presentation/BlurHelper.h"

namespace Orvo::Utils {

using Engine::Pixel;
using Engine::Surface;

// Blue, green and red of a pixel as a SIMD vector.
using Parts = float __attribute__((vector_size(16)));

static Parts PartsOf(Pixel pixel) {
    // Pixels that aren't opaque get alpha 1 first, so that only three channels need averaging.
    if (pixel >> 24 != 255) pixel = Engine::ToPixel(Engine::ToColor(pixel).WithAlpha(1));
    auto part = [&](int shift) { return static_cast<float>(pixel >> shift & 255); };
    return {part(0), part(8), part(16), 0};
}

static Pixel OpaquePixel(Parts parts) {
    // The cast cuts off fractions, so adding 0.5 rounds to the nearest value.
    auto part = [&](int index) { return static_cast<Pixel>(parts[index] + 0.5f); };
    return 0xff000000 | part(2) << 16 | part(1) << 8 | part(0);
}

// Blurs one row or column with a sliding window: each step adds the entering pixel and subtracts the leaving one.
template <class At>
static void BlurLine(int count, int radius, At at, std::vector<Parts>& line) {
    // The window still needs old values of pixels that at(i) has already overwritten, hence the
    // copy.
    for (int i = 0; i < count; ++i) line[i] = PartsOf(at(i));
    // Repeats the edge pixel outside the line, so the window always holds 2 * radius + 1 values.
    auto near = [&](int i) { return line[std::clamp(i, 0, count - 1)]; };
    Parts sum{};
    for (int i = -radius; i <= radius; ++i) sum += near(i);
    float share = 1 / static_cast<float>(2 * radius + 1);
    for (int i = 0; i < count; ++i) {
        // With radius 2, step 5 adds pixel 7 and subtracts pixel 2.
        if (i > 0) sum += near(i + radius) - near(i - radius - 1);
        at(i) = OpaquePixel(sum * share);
    }
}

Surface BlurHelper::Blur(const Surface& source, int radius, int iterations) {
    Surface result = source;
    std::vector<Parts> line(std::max(source.Width(), source.Height()));
    for (int i = 0; i < iterations; ++i) {
        for (int y = 0; y < result.Height(); ++y) {
            BlurLine(result.Width(), radius, [&](int x) -> Pixel& { return result.Row(y)[x]; }, line);
        }
        for (int x = 0; x < result.Width(); ++x) {
            BlurLine(result.Height(), radius, [&](int y) -> Pixel& { return result.Row(y)[x]; }, line);
        }
    }
    return result;
}

}  // namespace Orvo::Utils
