/*
 * Checks the geometry of layout widgets and the pixels of drawn ones. The layout tests pass JSON
 * settings to a shared fixture, which builds an object of 300x200 with plain children, rebuilds it
 * at once and leaves the resulting positions to be compared. The wheel test also runs frames, as
 * its rotation takes time. The image tests make their own objects and compare either sizes and
 * scales or colours painted onto a small surface.
 */
#include "engine/draw/Painter.h"
#include "engine/draw/Texture.h"
#include "engine/tests/Painted.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Layout.h"
#include "framework/ui/tests/TemplateTest.h"
#include "framework/ui/widgets/images/AdjustedImages.h"
#include "framework/ui/widgets/images/ExactImageTilesController.h"
#include "framework/ui/widgets/layouts/EnhancedRadialLayout.h"

namespace Orvo::CustomUI {
namespace {

using Engine::RectTransform;
using Engine::ToColor;
using Engine::ToPixel;
using Engine::Vector2;

struct LayoutTest : TemplateTest {
    // The layout argument is spliced between the braces of a component, so it must be bare JSON
    // members without braces of their own. The rebuild is forced here, so callers can read
    // positions without running a frame.
    Engine::StageObject& MakeLayout(std::string_view layout, int children) {
        std::string items;
        // The comma goes before each item but the first, so zero children give an empty, still
        // valid JSON array.
        for (int i = 0; i < children; ++i) items += fmt::format(R"({}{{"name": "{}", "components": ["RectTransform"]}})", i ? ", " : "", i);
        Engine::StageObject& object =
            Make(fmt::format(R"({{"name": "Layout", "components": [{{"$type": "RectTransform", "size": [300, 200]}}, {{{}}}],
            "children": [{}]}})",
                             layout, items));
        Engine::Layout::RebuildNow(object);
        return object;
    }
    // Returns the position and the size of an element, relative to the upper left corner of the layout.
    static std::string AreaOf(const Engine::StageObject& child) {
        auto& rect = Get<RectTransform>(child);
        Vector2 corner = rect.OffsetMin();
        // The y axis points up while the result counts down from the top, hence the negation. A
        // cell of height 67 in the top row has its lower corner at y = -67, which gives 67 - 67 =
        // 0. Rounding to whole units turns 66.67 into 67.
        return fmt::format("{:.0f},{:.0f} {:.0f}x{:.0f}", corner.x, -corner.y - rect.Size().y, rect.Size().x, rect.Size().y);
    }
};

TEST_F(LayoutTest, FlexibleGridFillsItsArea) {
    // Five children in a Uniform fit take a 3x3 grid: 300/3 by 200/3 is 100x67, and the fifth
    // lands in column 1, row 1. Spacing and padding are taken off first: (300 - 30 - 2*15)/3 = 80.
    // An incomplete last row is aligned by itself. With ten children in four centred columns, it
    // holds two cells, 110 wide with their gap, so it starts at (300 - 110)/2 = 95 and the last
    // cell is at 155, not at 95 under the second column.
    struct {
        std::string_view layout;
        int children;
        std::string_view first, last;
    } cases[] = {
        {R"("fitType": "Uniform")", 5, "0,0 100x67", "100,67 100x67"},
        {R"("fitType": "Uniform", "spacing": [15, 10], "padding": {"left": 30, "top": 20})", 5, "30,20 80x53", "125,83 80x53"},
        {R"("fitType": "Uniform", "spacing": [20, 20])", 16, "0,0 60x35", "240,165 60x35"},
        {R"("fitType": "Width")", 5, "0,0 100x100", "100,100 100x100"},
        {R"("fitType": "Height")", 5, "0,0 150x67", "0,133 150x67"},
        {R"("fitType": "FixedColumns", "columns": 4, "cellWidth": 50, "cellHeight": 20, "spacing": [10, 10], "alignment": "UpperCenter")", 10,
         "35,0 50x20", "155,60 50x20"},
        {R"("fitType": "FixedRows", "rows": 2, "cellWidth": 50, "cellHeight": 20, "alignment": "LowerRight")", 5, "150,160 50x20", "250,180 50x20"},
        {R"("fitType": "FixedColumns", "columns": 3, "expandToFitX": true, "useAspectRatio": true, "aspectRatio": 2)", 2, "0,0 100x50",
         "100,0 100x50"},
        {R"("fitType": "FixedColumns", "cellWidth": 50, "cellHeight": 20)", 2, "0,0 50x20", "0,20 50x20"},
    };
    for (const auto& [settings, count, first, last] : cases) {
        const auto& children = MakeLayout(fmt::format(R"("$type": "FlexibleGridLayout", {})", settings), count).Children();
        EXPECT_EQ(AreaOf(*children.front()), first) << settings;
        EXPECT_EQ(AreaOf(*children.back()), last) << settings;
    }
    // Without children there is nothing to derive the numbers of rows and columns from, so these
    // fits are rebuilt empty as well.
    for (std::string_view fit : {"Uniform", "Width", "Height", "FixedRows"})
        MakeLayout(fmt::format(R"("$type": "FlexibleGridLayout", "fitType": "{}")", fit), 0);
    EXPECT_EQ(log, "") << "Nor does an empty one fail";
}

TEST_F(LayoutTest, RadialLayoutDistributesChildrenOnItsArc) {
    // Three children share an arc of 180 degrees, so each gets 60. Center puts the middle child at
    // the top, Left puts the last one there and Right the first. Reversing the order swaps the
    // children but keeps the same set of angles.
    struct {
        std::string_view alignment;
        bool reverse;
        std::vector<int> angles;  // in degrees, counter-clockwise from the top
    } cases[] = {
        {"Center", false, {-60, 0, 60}}, {"Left", false, {-120, -60, 0}}, {"Right", false, {0, 60, 120}},
        {"Center", true, {60, 0, -60}},  {"Left", true, {0, -60, -120}},  {"Right", true, {120, 60, 0}},
    };
    for (const auto& [alignment, reverse, angles] : cases) {
        Engine::StageObject& object =
            MakeLayout(fmt::format(R"("$type": "EnhancedRadialLayout", "radius": 100, "arcLength": 180, "radialAlignment": "{}", "reverseOrder": {})",
                                   alignment, reverse),
                       3);
        std::vector<int> found;
        for (const auto& child : object.Children()) {
            Engine::Vector3 position = Get<RectTransform>(*child).LocalPosition();
            // Swapping the usual arguments and negating x measures the angle counter-clockwise
            // from the top: a child at (-100, 0) gives 90. Rounding allows an exact comparison
            // with the whole degrees above.
            found.push_back(static_cast<int>(std::round(glm::degrees(std::atan2(-position.x, position.y)))));
        }
        EXPECT_EQ(found, angles) << alignment << reverse;
    }
}

TEST_F(LayoutTest, InactiveChildKeepsItsPartOfTheArc) {
    Engine::StageObject& object = MakeLayout(R"("$type": "EnhancedRadialLayout", "radius": 100)", 4);
    auto& layout = Get<EnhancedRadialLayout>(object);
    auto elements = layout.Elements();
    ASSERT_EQ(elements.size(), 4u);
    float before = elements[2]->CurrentAngle();
    // Were the inactive child left out of the distribution, the other three would spread over its
    // part and the angle of element 2 would change. The new radius triggers the new placement,
    // which skips the inactive element.
    object.Children()[1]->SetActive(false);
    layout.SetRadius(50);
    EXPECT_EQ(elements[2]->CurrentAngle(), before);
    EXPECT_NEAR(glm::length(elements[1]->GetTransform().LocalPosition()), 100, 0.01) << "It stays where it was";
    // Steps of a quarter degree go round the full circle, so a gap left by the inactive child
    // would be found. ASSERT ends the test at the first gap instead of reporting up to 1440 of
    // them.
    for (float angle = 0; angle < 360; angle += 0.25f) ASSERT_TRUE(layout.GetElementAtAngle(angle)) << angle;
    // Four children take 90 degrees each, 45 to either side of their angle, so 44 degrees away is
    // still inside. Adding 360 also checks that angles beyond a full turn wrap around.
    EXPECT_EQ(layout.GetElementAtAngle(elements[3]->CurrentAngle() + 360 - 44), elements[3]);
}

TEST_F(LayoutTest, WheelStopsWithTheChosenSegmentAtTheTop) {
    // The settings close the layout's component and open a second one for the rotator, whose
    // closing brace comes from MakeLayout.
    Engine::StageObject& object =
        MakeLayout(R"("$type": "EnhancedRadialLayout", "radius": 100, "rotateElements": true}, {"$type": "RadialLayoutRotator",
        "rotatingPart": "#Layout", "radialLayout": "#Layout", "angleSafeZone": 5)",
                   6);
    auto& rotator = Get<RadialLayoutRotator>(object);
    auto& wheel = Get<EnhancedRadialLayout>(object);
    // Six segments have the indices 0 to 5, so 6 and -1 lie just outside either end. Both must be
    // logged and must not start a rotation.
    rotator.RotateToSegment(6);
    rotator.RotateToSegment(-1);
    EXPECT_FALSE(Engine::Tweens::IsTweening(&object.GetTransform()));
    EXPECT_NE(log.find("Element index out of range!"), std::string::npos);

    rotator.RotateToSegment(4);
    // These 2.1 seconds let the rotation finish, as the check below is about the angle at rest.
    for (int i = 0; i < 21; ++i) application.Frame(0.1);
    // The wheel itself turns, so the world's up direction is converted to its local space to find
    // which of its angles is now at the top.
    Engine::Vector3 top = object.GetTransform().InverseTransformPoint(object.GetTransform().Position() + Engine::Vector3(0, 1, 0));
    float angle = glm::degrees(std::atan2(-top.x, top.y));
    // The wheel may stop off the centre of the segment, but not within the safe zone of 5 degrees
    // at its edges. Hence 4.95 degrees to either side of the top must still belong to element 4.
    for (float safe : {-5.f, 5.f}) EXPECT_EQ(wheel.GetElementAtAngle(angle + safe * 0.99f), wheel.Elements()[4]);
}

TEST_F(LayoutTest, TiledImageHasWholeTiles) {
    Engine::StageObject& object = Make(R"({"name": "Box", "components": [{"$type": "RectTransform", "size": [320, 64]},
        {"$type": "ExactImageTilesController", "tiledImage": "#Box/Tiles"}], "children": [{"name": "Tiles", "components": ["RectTransform", "Image"]}]})");
    auto& image = Get<Engine::Image>(object, "Tiles");
    auto& tiles = Get<ExactImageTilesController>(object);
    // The image has no sprite yet, so there is no tile size to work with; the call must cope with
    // that.
    tiles.SetTiles({2, 2});
    image.SetSprite(&Engine::Sprite::Create(Engine::Texture::Create(64, 32), {8, 4, 8, 4}));
    tiles.SetTiles({3, 1});
    // Borders count once and the middle repeats. The middle is 64 - 8 - 8 = 48 wide and 32 - 4 - 4
    // = 24 high, so 3x1 tiles give 3*48 + 16 = 160 by 24 + 8 = 32. Scaling by 2 then fills the box
    // of 320x64.
    EXPECT_EQ(image.GetRectTransform().Size(), Vector2(160, 32));
    EXPECT_EQ(image.GetRectTransform().LocalScale(), Engine::Vector3(2, 2, 1));
    tiles.SetFitInThisRectTransform(false);
    // No longer fitted to the box, the image of 160x32 is scaled to cover 100x100 instead.
    EXPECT_EQ(image.GetRectTransform().LocalScale(), Engine::Vector3(100 / 160.f, 100 / 32.f, 1));
}

TEST_F(LayoutTest, DrawsGradientsAndOverriddenUvs) {
    auto& gradient = Get<SmoothGradient>(Make(R"({"name": "Gradient", "components": [{"$type": "RectTransform", "size": [4, 4]},
        {"$type": "SmoothGradient", "topLeftColor": "#ff0000", "topRightColor": "#ff0000"}]})"));
    Engine::Surface drawn = Painted(gradient, 4, 4);
    // Row 0 is the top one. Pixel centres of the outer rows lie an eighth of the height inside the
    // edges, so the limits don't ask for the pure corner colours.
    EXPECT_GT(ToColor(drawn.Row(0)[1]).r, 0.8f);
    EXPECT_LT(ToColor(drawn.Row(3)[1]).r, 0.2f);

    Engine::Texture& halves = Engine::Texture::Create(2, 1);
    halves.EditSurface().Row(0)[0] = ToPixel({1, 0, 0, 1});
    halves.EditSurface().Row(0)[1] = ToPixel({0, 0, 1, 1});
    // The centre of the blue right texel is at u = 0.75, so starting there leaves no red in the
    // picture. Without the override, the pixel checked in column 1 would be sampled at u = 1.5/4 =
    // 0.375, where red prevails.
    auto& part = Get<ImageWithOverriddenUvs>(Make(R"({"name": "Part", "components": [{"$type": "RectTransform", "size": [4, 4]},
        {"$type": "ImageWithOverriddenUvs", "minU": 0.75}]})"));
    part.SetSprite(&halves);
    EXPECT_GT(ToColor(Painted(part, 4, 4).Row(1)[1]).b, 0.9f);
}

}  // namespace
}  // namespace Orvo::CustomUI
