/*
 * Checks helpers for scenes: angles, 3D layouts, a size fitter, an anchor between canvas and
 * world, forwarded drags and a test error raised by a long press. The fixture supplies a running
 * application and one object, which the tests fill with children and components. Many effects show
 * only after application.Frame, so the tests change something, run a frame and then look at
 * positions or sizes.
 */
#include <gmock/gmock.h>

#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/draw/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/LayoutElement.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/core/scene/AngleUtils.h"
#include "framework/core/scene/Layouts3D.h"
#include "framework/core/scene/MaxSizeFitter.h"
#include "framework/core/scene/ParentEventPropagator.h"
#include "framework/core/scene/TestCrashController.h"
#include "framework/core/scene/ViewportAnchorToPlane.h"

namespace Entities::Utils {
namespace {

using namespace Engine;
using testing::ElementsAre;

class GameHelpers : public testing::Test {
protected:
    std::vector<Vector3> Places() const {
        std::vector<Vector3> places;
        for (const auto& child : object.Children()) places.push_back(child->GetTransform().LocalPosition());
        return places;
    }

    // Declared before the object, so that the application exists when the object is created.
    Application application;
    StageObject& object = StageObject::Create("object");
};

TEST(AngleUtils, ComparesAnglesByTheShorterTurn) {
    // The result is the sign of the shorter turn from the second angle to the first: 10 lies 20
    // degrees past 350, so it counts as larger. Full turns are ignored, and exactly opposite
    // angles give 1.
    for (auto [first, second, expected] : {std::tuple{10, 350, 1}, {350, 10, -1}, {370, 10, 0}, {0, 180, 1}, {-90, 0, -1}}) {
        EXPECT_EQ(AngleUtils::Compare(float(first), float(second)), expected) << first << " " << second;
    }
    EXPECT_NEAR(AngleUtils::GetVectorFromAngle3D_XZ(90).z, 1, 1e-6f);
}

TEST_F(GameHelpers, HorizontalLayout3DPlacesItemsByTheirWidth) {
    for (float width : {1.f, 2.f, 1.f}) StageObject::Create("item", &object).GetTransform().SetLocalScale({width, 1, 1});
    auto& row = object.AddComponent<HorizontalLayout3D>();
    // With a gap of 1, the widths 1, 2 and 1 take 6 units from -3 to 3, which puts the centres at
    // -2.5, 0 and 2.5. Adding the component places the items at once, without a frame.
    EXPECT_THAT(Places(), ElementsAre(Vector3(-2.5f, 0, 0), Vector3(0), Vector3(2.5f, 0, 0)));
    // The row now starts at the origin, so the first item has its centre at half its width.
    // Aligned to the right, the row ends there instead.
    row.Alignment = HorizontalAlignment::Left;
    row.Recalculate();
    EXPECT_EQ(Places()[0].x, 0.5f);
    row.Alignment = HorizontalAlignment::Right;
    row.Recalculate();
    EXPECT_EQ(Places()[2].x, -0.5f);
}

TEST_F(GameHelpers, GridLayout3DCentresItsRows) {
    for (int i = 0; i < 5; ++i) StageObject::Create("item", &object);
    auto& grid = object.AddComponent<GridLayout3D>();
    application.Frame(0.1);
    // Without a coordinate space the grid leaves its items where they are.
    EXPECT_EQ(Places()[0], Vector3(0));
    grid.CoordinateSpace = &object.GetTransform();
    application.Frame(0.1);
    // Four items fill a row at distances of 2. The fifth is alone in the second row and is centred
    // there.
    EXPECT_THAT(Places(), ElementsAre(Vector3(-3, 0, 1), Vector3(-1, 0, 1), Vector3(1, 0, 1), Vector3(3, 0, 1), Vector3(0, 0, -1)));
    for (int i = 0; i < 3; ++i) StageObject::Create("item", &object);
    // The grid notices the new children by itself in the next frame. Eight items fill both rows,
    // so the last one moves out to x = 3.
    application.Frame(0.1);
    EXPECT_EQ(Places()[7], Vector3(3, 0, -1));
}

TEST_F(GameHelpers, MaxSizeFitterFollowsItsContentUpToTheLimit) {
    object.AddComponent<Canvas>();
    StageObject& frame = StageObject::Create("frame", &object);
    auto& fitter = frame.AddComponent<MaxSizeFitter>();
    auto& rect = RectTransform::Of(frame);
    Layout::RebuildNow(frame);
    EXPECT_EQ(rect.Size(), Vector2(100, 100)) << "Nothing to measure";
    // -1 means that the fitter asks for no size as long as it has no content.
    EXPECT_EQ(fitter.GetLayoutSizes(Axis::Vertical).preferred, -1);

    auto& content = StageObject::Create("content", &frame).AddComponent<LayoutElement>();
    content.SetPreferredSize(Axis::Vertical, 250);
    application.Frame(0.1);
    EXPECT_EQ(rect.Size(), Vector2(100, 250));
    content.SetPreferredSize(Axis::Vertical, 900);
    application.Frame(0.1);
    // The limit is 600 until SetMaxHeight changes it.
    EXPECT_EQ(rect.Size().y, 600);
    fitter.SetMaxHeight(300);
    application.Frame(0.1);
    EXPECT_EQ(rect.Size().y, 300);
}

class Ground : public Component, public IWorldPlane {
public:
    // Returns the screen position as a place on the ground, which makes the expected result easy
    // to read. Rounding removes small errors of the camera calculation, so the test can compare
    // exactly.
    Vector3 ScreenToWorld(float x, float y) const override { return {std::round(x), 0, std::round(y)}; }
};

TEST_F(GameHelpers, ViewportAnchorPlacesAnObjectBelowItsUiElement) {
    auto& canvas = StageObject::Create("canvas").AddComponent<Canvas>();
    auto& anchor = object.AddComponent<ViewportAnchorToPlane>();
    anchor.Anchor = &RectTransform::Of(StageObject::Create("element", &canvas.GetObject()));
    anchor.WorldPlane = &object.AddComponent<Ground>();
    application.Frame(0.1);
    // Without a camera the element has no screen position to follow, so the object stays put.
    EXPECT_EQ(object.GetTransform().Position(), Vector3(0)) << "The canvas has no camera";
    canvas.SetRenderMode(RenderMode::ScreenCamera);
    canvas.SetCamera(&StageObject::Create("camera").AddComponent<Camera>());
    application.Frame(0.1);
    EXPECT_EQ(object.GetTransform().Position(), Vector3(540, 0, 960));
}

class List : public Component, public IDragHandler {
public:
    void OnDrag(PointerEvent&) override { ++drags; }
    int drags = 0;
};

TEST_F(GameHelpers, ParentEventPropagatorForwardsDragsToTheListOnce) {
    auto& list = object.AddComponent<List>();
    auto& beside = StageObject::Create("item", &object).AddComponent<List>();
    auto& item = beside.GetObject().AddComponent<ParentEventPropagator>();
    PointerEvent event;
    // Called directly, as the event system would do. The propagator looks for handlers above its
    // own object and therefore leaves out the list beside it.
    item.OnDrag(event);
    item.OnPointerClick(event);
    EXPECT_EQ(list.drags, 1);
    EXPECT_EQ(beside.drags, 0) << "The event system calls its own handlers";

    StageObject& inner = StageObject::Create("inner", &beside.GetObject());
    // The drag passes beside, which has a propagator too, and goes on to the outer list. If both
    // propagators forwarded it, the outer list would count 3.
    inner.AddComponent<ParentEventPropagator>().OnDrag(event);
    EXPECT_EQ(beside.drags, 1);
    EXPECT_EQ(list.drags, 2) << "Two propagators must forward a drag only once";
}

TEST_F(GameHelpers, OnlyALongPressRaisesTheTestError) {
    object.AddComponent<Orvo::Core::DefaultGame>();
    int errors = 0;
    int key = Log::AddListener([&](const LogEntry& entry) { errors += entry.text.find("Test Exception") != entry.text.npos; });
    auto& crash = object.AddComponent<TestCrashController>();
    PointerEvent event;
    crash.OnPointerDown(event);
    // Just short of the three seconds needed. The release must cancel the press, so the later
    // frames may not raise the error either.
    application.Frame(2.9);
    crash.OnPointerUp(event);
    application.Frame(1);
    application.Frame(1);
    EXPECT_EQ(errors, 0);
    crash.OnPointerDown(event);
    // Now the pointer stays down long enough. The extra frames give the error time to reach the
    // log and show that holding on does not raise it again.
    application.Frame(3);
    application.Frame(0.1);
    application.Frame(0.1);
    EXPECT_EQ(errors, 1);
    // The listener refers to a local variable, so it must go before the test ends.
    Log::RemoveListener(key);
}

}  // namespace
}  // namespace Entities::Utils
