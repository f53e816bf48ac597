/*
 * Checks the helpers for vectors, colours and approximate comparison with small inputs whose
 * results can be worked out by hand. The cases concentrate on edges: a component that the vector
 * lacks, a reversed range, an axis of length zero, points on a triangle's border and channels
 * outside 0 to 1.
 */
#include <gtest/gtest.h>

#include "framework/core/numbers/MathExtensions.h"
#include "framework/core/numbers/VectorExtensionMethods.h"
#include "framework/core/presentation/ColorExtensionMethods.h"

namespace Orvo::Core {
namespace {

using Engine::Vector2;
using Engine::Vector3;
using Vectors = VectorExtensionMethods;

TEST(VectorExtensionMethods, Vector2IgnoresTheZComponent) {
    Vector2 flat(1, 2);
    Vectors::Set(flat, Dimension::z, 5);
    Vectors::Multiply(flat, Dimension::y, 3);
    EXPECT_EQ(flat, Vector2(1, 6));
    EXPECT_EQ(Vectors::Get(flat, Dimension::z), 0);
    EXPECT_EQ(Vectors::WithZ(flat, 7), Vector3(1, 6, 7));
}

TEST(VectorExtensionMethods, ClampsEachComponentToItsRange) {
    EXPECT_EQ(Vectors::ClampX({5, 0, 0}, {0, 3}), Vector3(3, 0, 0));
    // The z range is reversed, and 9 becomes its first bound, 10.
    EXPECT_EQ(Vectors::ClampAll({5, -5, 9}, {0, 1}, {-2, 2}, {10, 8}), Vector3(1, -2, 10));
}

TEST(VectorExtensionMethods, FindsNearestPointsOnAxesAndLines) {
    EXPECT_EQ(Vectors::NearestPointOnAxis({0, 0, 0}, {3, 4, 5}), Vector3(0));
    EXPECT_EQ(Vectors::NearestPointOnAxis({2, 0, 0}, {3, 4, 5}), Vector3(3, 0, 0));
    // With true the axis counts as normalized and isn't divided by its squared length: the dot
    // product 6 times (2, 0, 0) gives 12.
    EXPECT_EQ(Vectors::NearestPointOnAxis({2, 0, 0}, {3, 4, 5}, true), Vector3(12, 0, 0));
    EXPECT_EQ(Vectors::NearestPointOnLine({2, 0, 0}, {3, 4, 5}, {0, 1, 1}), Vector3(3, 1, 1));
}

TEST(VectorExtensionMethods, TriangleIncludesItsEdges) {
    Vector2 a(0, 0), b(4, 0), c(0, 4);
    struct {
        Vector2 point;
        bool isInside;
    } cases[] = {{a, true}, {b, true}, {{2, 2}, true}, {{1, 1}, true}, {{2.01f, 2}, false}, {{-0.01f, 1}, false}, {{5, 0}, false}};
    for (auto& [point, isInside] : cases) {
        EXPECT_EQ(Vectors::PointInTriangle2D(point, a, b, c), isInside) << point.x << ", " << point.y;
        // The corners in the opposite winding must give the same answer.
        EXPECT_EQ(Vectors::PointInTriangle2D(point, a, c, b), isInside) << point.x << ", " << point.y;
    }
}

TEST(ColorExtensionMethods, ToHexStringTruncatesAndClampsChannels) {
    // 0.5 * 255 = 127.5 is cut to 127, which is 7F; rounding would give 80. Alpha isn't written.
    EXPECT_EQ(ColorExtensionMethods::ToHexString({1, 0.5f, 0, 0.2f}), "#FF7F00");
    EXPECT_EQ(ColorExtensionMethods::ToHexString({2, -1, 0, 1}), "#FF0000");
}

TEST(MathExtensions, ApproximatelyAllowsSmallDifferences) {
    EXPECT_TRUE(MathExtensions::Approximately(1, 1.0000005f));
    // The tolerance shrinks with the numbers, so this difference is too large next to zero, though
    // a larger one passes next to 1.
    EXPECT_FALSE(MathExtensions::Approximately(0, 0.0000001f));
    EXPECT_TRUE(MathExtensions::Approximately(0, 0));
}

}  // namespace
}  // namespace Orvo::Core
