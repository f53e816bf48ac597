/*
 * Checks the rectangle helpers on a canvas of 600 x 1000 pixels, where positions can be worked out
 * by hand. The tests change anchors, pivot, size or scale and then compare corners or screen
 * rectangles, first without a camera and then through one.
 */
#include <gtest/gtest.h>

#include "engine/Application.h"
#include "engine/Screen.h"
#include "engine/draw/Camera.h"
#include "engine/ui/Canvas.h"
#include "framework/core/scene/RectTransformExtensions.h"
#include "framework/core/scene/TransformExtensions.h"

namespace Orvo::Core {
namespace {

using namespace Engine;
namespace Rects = RectTransformExtensions;

// The screen size is global, so the destructor sets it back for other tests. The canvas must be
// declared before the rect, which is created as its child.
class RectExtensions : public testing::Test {
protected:
    RectExtensions() { Screen::SetSize(600, 1000); }
    ~RectExtensions() override { Screen::SetSize(1080, 1920); }

    Application application;
    Canvas& canvas = StageObject::Create("canvas").AddComponent<Canvas>();
    RectTransform& rect = RectTransform::Of(StageObject::Create("rect", &canvas.GetObject()));
};

TEST_F(RectExtensions, PresetsSetAnchorsAndPivots) {
    Rects::SetAnchor(rect, AnchorPresets::StretchAll, 10, 20);
    EXPECT_EQ(rect.AnchorMin(), Vector2(0, 0));
    EXPECT_EQ(rect.AnchorMax(), Vector2(1, 1));
    Rects::SetAnchor(rect, AnchorPresets::HorStretchTop);
    EXPECT_EQ(rect.AnchorMin(), Vector2(0, 1));
    // This preset leaves the anchors as the one before set them and changes only the position.
    Rects::SetAnchor(rect, AnchorPresets::BottomStretch, 3, 4);
    EXPECT_EQ(rect.AnchorMin(), Vector2(0, 1));
    EXPECT_EQ(rect.AnchoredPosition(), Vector2(3, 4));
    Rects::SetPivot(rect, PivotPresets::BottomCenter);
    EXPECT_EQ(rect.Pivot(), Vector2(0.5f, 0));

    // Filling the parent must also undo this scale, or the rectangle would cover 1200 x 2000.
    rect.SetLocalScale({2, 2, 2});
    Rects::SetToFillParent(rect);
    EXPECT_EQ(Rects::GetScreenRect(rect), (Rect{{0, 0}, {600, 1000}}));
}

TEST_F(RectExtensions, MovingThePivotKeepsTheRectangle) {
    rect.SetSizeDelta({100, 50});
    rect.SetPosition({200, 300, 0});
    auto corners = rect.WorldCorners();
    // Corner 0 is the lower left one, so the pivot becomes (0, 0). The position has to move along
    // with it to keep the corners in place.
    Rects::SetPivotInWorldSpace(rect, corners[0]);
    EXPECT_EQ(rect.Pivot(), Vector2(0, 0));
    EXPECT_EQ(rect.WorldCorners(), corners);

    // With no height, the pivot's y can't be worked out from a point and keeps its old value, 0.
    rect.SetSizeDelta({100, 0});
    Rects::SetPivotInWorldSpace(rect, corners[2]);
    EXPECT_EQ(rect.Pivot(), Vector2(1, 0)) << "The pivot can't change along an axis without a size";
}

TEST_F(RectExtensions, ConvertLocalRectsToScreenSpace) {
    rect.SetSizeDelta({100, 50});
    rect.SetPosition({200, 300, 0});
    // The rectangle reaches from (150, 275) to (250, 325). This helper counts y from the top, 1000
    // - 325 = 675, whereas GetScreenRect counts from the bottom.
    EXPECT_EQ(Rects::ToScreenSpaceRect(rect), (Rect{{150, 675}, {100, 50}}));
    EXPECT_EQ(Rects::PointLocalToScreenSpace(rect, {10, 5}), Vector2(160, 680));
    EXPECT_EQ(Rects::PointRelativeLocalToWorldSpace(rect, {1, 1, 0}), Vector3(250, 325, 0));
    EXPECT_EQ(Rects::GetScreenRect(rect), (Rect{{150, 275}, {100, 50}}));
    EXPECT_EQ(TransformExtensions::GetCanvasPosition(rect), Vector3(-100, -200, 0));
    EXPECT_EQ(TransformExtensions::TryGetCanvasCamera(&rect), nullptr);

    Camera& camera = StageObject::Create("camera").AddComponent<Camera>();
    canvas.SetRenderMode(RenderMode::ScreenCamera);
    canvas.SetCamera(&camera);
    EXPECT_EQ(TransformExtensions::TryGetCanvasCamera(&rect), &camera);
    // Seen through a camera, the rectangle must cover the same pixels, up to rounding in the
    // projection.
    Rect seen = Rects::GetScreenRect(rect);
    EXPECT_NEAR(seen.min.x, 150, 0.1f);
    EXPECT_NEAR(seen.min.y, 275, 0.1f);
    EXPECT_NEAR(seen.size.x, 100, 0.1f);
}

}  // namespace
}  // namespace Orvo::Core
