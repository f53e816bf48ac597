/*
 * Tests delayed calls, object searches, hierarchy changes, debug lines and change listeners by
 * stepping an Application frame by frame. Delayed actions append their text to a shared list,
 * which the tests read and empty between frames to see what ran and in which order. The fixture
 * supplies an object with a Host component, which owns the delayed calls and can run code from
 * within a frame. Frame lengths are passed in by hand, so no test waits for real time.
 */
#include <gmock/gmock.h>

#include "engine/Application.h"
#include "engine/Time.h"
#include "engine/content/Assets.h"
#include "engine/draw/world/Lines.h"
#include "engine/objects/Instantiate.h"
#include "engine/tests/ContentFolder.h"
#include "engine/types/Type.h"
#include "framework/core/presentation/DebugLines.h"
#include "framework/core/scene/SceneComponentExtensions.h"
#include "framework/core/scene/StageObjectExtensions.h"
#include "framework/core/scene/TransformExtensions.h"

namespace Orvo::Core {
namespace {

using Engine::Component;
using Engine::StageObject;
namespace Later = SceneComponentExtensions;
using Objects = StageObjectExtensions;
namespace Transforms = TransformExtensions;
using testing::ElementsAre;

std::vector<std::string> said;
// Reading also empties the list, so each expectation sees only what was said since the one before.
std::vector<std::string> Said() { return std::exchange(said, {}); }
Engine::Action<> Say(std::string text) {
    return [text] { said.push_back(text); };
}

class Host : public Component {
public:
    std::function<void()> inFrame;

protected:
    void OnFrame() override {
        // The function is taken out before it runs, so it runs in one frame only, and it could set
        // a new one for the next frame.
        if (auto run = std::exchange(inFrame, nullptr)) run();
    }
};
class Lamp : public Component {};
class LampPost : public Component {};
// Lets templates refer to LampPost by name. Lamp is only added from code and needs no
// registration.
const Engine::Described<LampPost> described;

class Scenes : public testing::Test {
protected:
    // The list outlives a test, so leftovers of an earlier one are dropped here.
    Scenes() { Said(); }
    // The time scale is global too. A test that fails early could otherwise leave time frozen for
    // the next.
    ~Scenes() override { Engine::Time::SetScale(1); }

    Engine::Application application;
    StageObject& object = StageObject::Create("object");
    Host& host = object.AddComponent<Host>();
};

TEST_F(Scenes, DelayedCallsRunInTheRightFrame) {
    // Scheduling happens inside the first frame, so that "end of frame" and "next frame" are
    // counted from a frame in progress.
    host.inFrame = [&] {
        Later::InvokeNextFrame(host, Say("next frame"));
        Later::InvokeInFrames(host, Say("third frame"), 3);
        Later::InvokeOnEndOfFrame(host, Say("end"));
        Later::InvokeNextEndOfFrame(host, Say("next end"));
        // A time of zero still waits for the next frame, while zero frames, below, means an
        // immediate call.
        Later::InvokeAfterTime(host, Say("no time"), 0);
        // The fourth check succeeds in the fourth frame, so there is one check per frame, starting
        // in the frame that schedules it.
        Later::InvokeWhen(host, [frame = 0]() mutable { return ++frame == 4; }, Say("when"));
        Later::InvokeInFrames(host, Say("no frames"), 0);
    };
    application.Frame(0.1);
    // "no frames" was requested last but runs on the spot, before the end of the frame.
    EXPECT_THAT(Said(), ElementsAre("no frames", "end"));
    application.Frame(0.1);
    EXPECT_THAT(Said(), ElementsAre("next frame", "no time", "next end"));
    application.Frame(0.1);
    EXPECT_THAT(Said(), ElementsAre());
    application.Frame(0.1);
    // Scheduled in frame 1 with a delay of 3, so it runs in frame 4.
    EXPECT_THAT(Said(), ElementsAre("third frame", "when"));
}

TEST_F(Scenes, DelayedCallsUseGameTimeOrRealTime) {
    Later::InvokeAfterTime(host, Say("game"), 0.15);
    Later::InvokeAfterTimeRealtime(host, Say("real"), 0.15);
    // With a scale of 0 game time stands still. Three frames add 0.3 s of real time, which passes
    // 0.15 for the real-time call only.
    Engine::Time::SetScale(0);
    for (int i = 0; i < 3; ++i) application.Frame(0.1);
    EXPECT_THAT(Said(), ElementsAre("real"));
    Engine::Time::SetScale(1);
    // Now game time moves on by 0.2 s, and the waiting call comes due. The real-time call isn't
    // repeated.
    for (int i = 0; i < 2; ++i) application.Frame(0.1);
    EXPECT_THAT(Said(), ElementsAre("game"));
}

TEST_F(Scenes, DelayedCallsAreCancelledWhenTheirHostIsDeactivated) {
    Later::InvokeNextFrame(host, Say("cancelled")).Cancel();
    Later::InvokeAfterTime(host, Say("deactivated"), 0.1);
    // Activating the host again doesn't bring back calls that were lost when it was deactivated.
    object.SetActive(false);
    object.SetActive(true);
    for (int i = 0; i < 3; ++i) application.Frame(0.1);
    EXPECT_THAT(Said(), ElementsAre());
    // An empty action is rejected when it is scheduled, not later when it would run.
    EXPECT_THROW(Later::InvokeNextFrame(host, nullptr), std::invalid_argument);
}

TEST_F(Scenes, FindInactiveObjectsByPath) {
    // The first "Canvas" has no Panel. The search has to go on to the second root of the same
    // name.
    StageObject::Create("Canvas");
    StageObject& canvas = StageObject::Create("Canvas");
    StageObject& panel = StageObject::Create("Panel", &canvas);
    canvas.SetActive(false);
    for (auto path : {"Canvas/Panel", "/Canvas/Panel", "\\Canvas\\Panel"}) {
        EXPECT_EQ(Objects::FindIncludingInactiveInAnyOpenedScene(path), &panel) << path;
    }
    // Paths must start at a root and match case. Empty parts, as from a trailing or doubled slash,
    // find nothing.
    for (auto path : {"", "/", "Panel", "Canvas/Panel/", "Canvas//Panel", "canvas/Panel"}) {
        EXPECT_EQ(Objects::FindIncludingInactiveInAnyOpenedScene(path), nullptr) << path;
    }
}

TEST_F(Scenes, FindAComponentByTheTagOfItsObject) {
    Engine::ContentFolder content;
    // The root has the component but not the tag, and Pole has the tag but not the component.
    // Neither may end the search before Lamp is reached.
    content.Write("templates/street.json", R"({"components": ["LampPost"], "children": [{"name": "Pole", "tag": "lit"}, {"name": "Lamp", "tag": "lit",
        "components": ["LampPost"]}, {"name": "Spare", "tag": "spare", "active": false, "components": ["LampPost"]}]})");
    StageObject& street = Engine::Instantiate(*Engine::Assets::Load<StageObject>("templates/street"));
    auto find = [&](std::string_view tag, bool includeInactive = false) {
        auto* lamp = Objects::GetComponentInChildrenWithTag<LampPost>(street, tag, includeInactive);
        return lamp ? lamp->GetObject().Name() : "";
    };
    EXPECT_EQ(find("lit"), "Lamp");
    EXPECT_EQ(find("spare"), "");
    EXPECT_EQ(find("spare", true), "Spare");
}

#ifndef NDEBUG
TEST_F(Scenes, DebugLinesDisappearAfterTheirTime) {
    auto* scene = &Engine::Scene::Active();
    auto end = [&] {
        auto* line = scene->FindComponent<Engine::LineRenderer>();
        return line ? line->Points.back().x : 0;
    };
    // Drawn without a duration, the ray is already gone once its frame is over.
    host.inFrame = [&] { Debug::DrawRay({1, 0, 0}, {2, 0, 0}); };
    application.Frame(0.1);
    EXPECT_EQ(end(), 0);
    // 0.15 s outlasts the first frame of 0.1 s but not the second, at 0.2 s.
    Debug::DrawLine({1, 0, 0}, {5, 0, 0}, {1, 0, 0, 1}, 0.15f);
    application.Frame(0.1);
    EXPECT_EQ(end(), 5);
    application.Frame(0.1);
    EXPECT_EQ(end(), 0);
}
#endif

TEST_F(Scenes, GetTopComponentsSkipsComponentsBelowAMatch) {
    StageObject& first = StageObject::Create("first", &object);
    StageObject& second = StageObject::Create("second", &object);
    Lamp& below = StageObject::Create("below", &first).AddComponent<Lamp>();
    Lamp& top = second.AddComponent<Lamp>();
    StageObject::Create("hidden", &second).AddComponent<Lamp>();
    // A match ends the search in its own branch only: "hidden" lies under the match "second" and
    // is skipped, while "below" is found because "first" has no Lamp.
    EXPECT_THAT(Objects::GetTopComponentsInChildren<Lamp>(object), ElementsAre(&below, &top));
    // This variant goes no deeper than the direct children, so "below" is missing.
    EXPECT_THAT(Objects::GetComponentsUpToFirstChildren<Lamp>(object), ElementsAre(&top));
    // The Lamp on the object itself doesn't count, and its parent has none.
    EXPECT_EQ(Objects::GetComponentInParentExclusive<Lamp>(second), nullptr);
    EXPECT_EQ(Transforms::GetFullPath(top), "/object/second C:Lamp");
}

TEST_F(Scenes, ChildrenCanBeSortedMovedAndDestroyed) {
    StageObject& b = StageObject::Create("b", &object);
    StageObject& a = StageObject::Create("a", &object);
    Later::SortChildren(object, [](auto& first, auto& second) { return first.Name() < second.Name(); });
    EXPECT_EQ(a.SiblingIndex(), 0);

    // Moving children to their own parent, or to one of themselves, is refused. The latter would
    // make an object its own ancestor.
    EXPECT_THROW(Transforms::ReParentChildren(object, object, true), std::invalid_argument);
    EXPECT_THROW(Transforms::ReParentChildren(object, a, true), std::invalid_argument);
    StageObject& other = StageObject::Create("other");
    Transforms::ReParentChildren(object, other, true);
    // Children keep their sorted order when moved: a at 0, b at 1.
    EXPECT_EQ(other.Children()[1].get(), &b);

    Transforms::DestroyChildren(other, std::array{&b});
    // Destruction is deferred, so the child still counts until the next frame has run.
    EXPECT_EQ(other.Children().size(), 2u);
    application.Frame(0.1);
    EXPECT_EQ(other.Children().size(), 1u);
    Transforms::DestroyChildrenImmediate(other);
    EXPECT_TRUE(other.Children().empty());
}

TEST_F(Scenes, TransformChangesAreReportedOncePerFrame) {
    StageObject& child = StageObject::Create("child", &object);
    int moves = 0;
    Transforms::ChangeListener count = [&](Engine::Transform&) { ++moves; };
    // Registered first on purpose: its exception must not keep the counter from being called.
    Transforms::RegisterChangeSignalListener(child, [](Engine::Transform&) { throw std::runtime_error("On purpose"); });
    Transforms::RegisterChangeSignalListener(child, count);
    application.Frame(0.1);
    // Drops any report caused by registration itself, so that only later moves are counted.
    moves = 0;
    application.Frame(0.1);
    EXPECT_EQ(moves, 0);
    // The listeners are on the child, but a move of its parent reaches them as well. Both moves
    // fall in one frame and count once.
    object.GetTransform().SetLocalPosition({1, 0, 0});
    object.GetTransform().SetLocalPosition({2, 0, 0});
    application.Frame(0.1);
    application.Frame(0.1);
    EXPECT_EQ(moves, 1);
    Transforms::UnregisterChangeSignalListener(child, count);
    object.GetTransform().SetLocalPosition({3, 0, 0});
    application.Frame(0.1);
    EXPECT_EQ(moves, 1);
}

}  // namespace
}  // namespace Orvo::Core
