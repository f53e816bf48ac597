/*
 * Checks how rectangles follow anchors, pivots and offsets, how a canvas scales to the screen, and
 * which components hear of a size change. Each test builds a small tree under one canvas object
 * and compares exact numbers. The screen size outlives a test, so the fixture sets it again before
 * and after each.
 */
#include "engine/ui/RectTransform.h"

#include <gtest/gtest.h>

#include "engine/Application.h"
#include "engine/Screen.h"
#include "engine/objects/StageObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasScaler.h"

namespace Engine {
namespace {

class Rects : public testing::Test {
protected:
    Rects() { Screen::SetSize(1080, 1920); }
    ~Rects() override { Screen::SetSize(1080, 1920); }

    RectTransform& Add(std::string name, StageObject& parent) { return RectTransform::Of(StageObject::Create(std::move(name), &parent)); }

    Application application;
    StageObject& canvas = StageObject::Create("canvas");
};

TEST_F(Rects, ArePositionedByAnchorsPivotAndOffsets) {
    canvas.AddComponent<Canvas>();
    RectTransform& panel = Add("panel", canvas);
    panel.SetAnchors({0, 0}, {1, 0.5f});
    panel.SetOffsets({10, 20}, {-30, -40});
    // The anchors span 1080 by 960 of the canvas. The offsets take 10 + 30 off the width and 20 +
    // 40 off the height.
    EXPECT_EQ(panel.Size(), Vector2(1040, 900));
    EXPECT_EQ(Vector2(panel.WorldCorners()[0]), Vector2(10, 20));
    EXPECT_EQ(Vector2(panel.WorldCorners()[2]), Vector2(1050, 920));

    RectTransform& badge = Add("badge", panel.GetObject());
    badge.SetAnchors({1, 1}, {1, 1});
    badge.SetPivot({1, 1});
    badge.SetAnchoredPosition({-5, -5});
    badge.SetSizeDelta({50, 50});
    EXPECT_EQ(Vector2(badge.Position()), Vector2(1045, 915));

    badge.SetPosition({100, 100, 0});
    EXPECT_EQ(Vector2(badge.Position()), Vector2(100, 100));
    badge.SetSizeAlong(Axis::Vertical, 70);
    // The local rectangle has the pivot as its origin, so with a pivot at the top right it starts
    // at minus the size.
    EXPECT_EQ(badge.GetRect(), (Rect{{-50, -70}, {50, 70}}));
}

TEST_F(Rects, CanvasScalerKeepsTheReferenceResolutionVisible) {
    canvas.AddComponent<Canvas>();
    canvas.AddComponent<CanvasScaler>().SetReferenceResolution({1080, 1920});
    Screen::SetSize(2160, 1920);
    auto& rect = RectTransform::Of(canvas);
    EXPECT_EQ(rect.Size(), Vector2(2160, 1920));
    Screen::SetSize(540, 1920);
    // The width allows a scale of 540 / 1080 = 0.5, the height 1. The smaller one wins, and 1920
    // pixels become 3840 units.
    EXPECT_EQ(rect.Size(), Vector2(1080, 3840));
    EXPECT_EQ(Vector2(rect.WorldCorners()[2]), Vector2(540, 1920));
}

class Watcher : public Component, public IDimensionsListener {
public:
    int changes = 0;
    void OnDimensionsChanged() override { ++changes; }
};

TEST_F(Rects, NotifyStretchedChildrenWhenTheSizeChanges) {
    RectTransform& parent = RectTransform::Of(canvas);
    RectTransform& stretched = Add("stretched", canvas);
    RectTransform& fixed = Add("fixed", canvas);
    stretched.Stretch();
    // The watchers come after Stretch, so that they count only what happens to the parent.
    auto& stretchedWatcher = stretched.GetObject().AddComponent<Watcher>();
    auto& fixedWatcher = fixed.GetObject().AddComponent<Watcher>();
    parent.SetSizeDelta({300, 300});
    parent.SetAnchoredPosition({5, 5});
    // The resize counts once; moving the parent changes no size.
    EXPECT_EQ(stretchedWatcher.changes, 1);
    EXPECT_EQ(fixedWatcher.changes, 0);
}

}  // namespace
}  // namespace Engine
