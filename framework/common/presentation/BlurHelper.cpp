/*
 * Blurs a copy of a surface by averaging neighbours along every row, then along every column, as
 * often as asked. The sliding sum keeps the cost per pixel independent of the radius.
 */
#include "framework/common/presentation/BlurHelper.h"

namespace Orvo::Utils {

using Engine::Color;
using Engine::Surface;

// Moves a window along one row or column, adding what comes in and taking off what leaves.
template <class At>
static void BlurLine(int count, int radius, At at, std::vector<Color>& blurred) {
    // Beyond the ends the outermost pixel repeats, so the window always holds 2 * radius + 1
    // colors.
    auto color = [&](int i) { return Engine::ToColor(at(std::clamp(i, 0, count - 1))); };
    Color sum = Color::Clear;
    for (int i = -radius; i <= radius; ++i) sum = sum + color(i);
    for (int i = 0; i < count; ++i) {
        // With radius 1, the step to i = 3 takes off pixel 1 and adds pixel 4.
        if (i > 0) sum = sum - color(i - radius - 1) + color(i + radius);
        blurred[i] = (sum * (1 / static_cast<float>(2 * radius + 1))).WithAlpha(1);
    }
    // Written back only now, because the window still needs the old colors of pixels it has
    // passed.
    for (int i = 0; i < count; ++i) at(i) = Engine::ToPixel(blurred[i]);
}

Surface BlurHelper::Blur(const Surface& source, int radius, int iterations) {
    Surface result = source;
    std::vector<Color> line(std::max(source.Width(), source.Height()));
    for (int i = 0; i < iterations; ++i) {
        for (int y = 0; y < result.Height(); ++y) {
            BlurLine(result.Width(), radius, [&](int x) -> Engine::Pixel& { return result.Row(y)[x]; }, line);
        }
        for (int x = 0; x < result.Width(); ++x) {
            BlurLine(result.Height(), radius, [&](int y) -> Engine::Pixel& { return result.Row(y)[x]; }, line);
        }
    }
    return result;
}

}  // namespace Orvo::Utils
