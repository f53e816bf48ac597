/*
 * Checks the life of scene objects: when component hooks run, when destruction takes effect, how
 * poses follow the hierarchy and how references and signals treat destroyed objects. Speaker adds
 * a line to the shared list said for each hook, and a test takes the lines with Said() after each
 * step, so the exact order is compared. Application::Frame drives the hooks, except those that
 * SetActive, SetEnabled or AddComponent call at once.
 */
#include <gtest/gtest.h>

#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/callbacks/Signal.h"
#include "engine/objects/Scene.h"
#include "engine/ui/RectTransform.h"

namespace Engine {
namespace {

std::vector<std::string> said;

class Speaker : public Component {
protected:
    void OnCreate() override { Say("create"); }
    // Would reveal a hook that is called although an ancestor is inactive.
    void OnEnable() override { Say(GetObject().IsActiveInHierarchy() ? "enable" : "enable while inactive"); }
    void OnStart() override { Say("start"); }
    void OnFixedStep() override { Say("step"); }
    void OnFrame() override { Say("frame"); }
    void OnLateFrame() override { Say("late"); }
    void OnDisable() override { Say("disable"); }
    void OnDestroy() override { Say("destroy"); }

private:
    void Say(std::string what) { said.push_back(GetObject().Name() + " " + what); }
};

// Empties the list as well, so each check sees just the lines since the previous call.
std::vector<std::string> Said() { return std::exchange(said, {}); }
using Lines = std::vector<std::string>;

class Objects : public testing::Test {
protected:
    // Drops lines that the end of the previous test may have left behind.
    Objects() { Said(); }
    Application application;
};

TEST_F(Objects, CallHooksOnlyWhileActive) {
    StageObject& parent = StageObject::Create("parent");
    parent.SetActive(false);
    StageObject& child = StageObject::Create("child", &parent);
    child.AddComponent<Speaker>();
    // Even OnCreate waits until the object is active in the hierarchy, and here the parent isn't.
    EXPECT_EQ(Said(), Lines{});
    parent.SetActive(true);
    EXPECT_EQ(Said(), (Lines{"child create", "child enable"}));
    // 0.02 seconds is enough for one fixed step, which comes before the frame hook.
    application.Frame(0.02);
    EXPECT_EQ(Said(), (Lines{"child start", "child step", "child frame", "child late"}));
    child.GetComponent<Speaker>()->SetEnabled(false);
    application.Frame(0.02);
    // OnDisable ran within SetEnabled, and the frame afterwards adds nothing for a disabled
    // component.
    EXPECT_EQ(Said(), (Lines{"child disable"}));
    Destroy(&parent);
    // Destroy is deferred: the child remains in place until the next frame has run. It is already
    // disabled, so "destroy" follows without another "disable".
    EXPECT_EQ(parent.Children().size(), 1u);
    application.Frame(0.02);
    EXPECT_EQ(Said(), (Lines{"child destroy"}));
}

// Creates one object in the frame hook and another in the late hook, and destroys Old in between,
// to show what still happens within the same frame.
class Replacer : public Component {
public:
    Ref<StageObject> Old;

protected:
    void OnFrame() override {
        StageObject::Create("new").AddComponent<Speaker>();
        Destroy(Old.Get());
    }
    void OnLateFrame() override { StageObject::Create("newest").AddComponent<Speaker>(); }
};

TEST_F(Objects, StartAndEndBeforeTheFrameIsDrawn) {
    StageObject& old = StageObject::Create("old");
    old.AddComponent<Speaker>();
    StageObject::Create("replacer").AddComponent<Replacer>().Old = &old;
    Subscriptions drawing;
    drawing.Listen(Application::Drawing(), [] { said.emplace_back("drawing"); });
    // Discards the creation lines of old, which aren't part of the frame.
    Said();
    // Too short for a fixed step, so no "step" appears.
    application.Frame(0.001);
    // new starts in time for the late hooks, while newest, created during them, is merely started.
    // old still gets its late hook after Destroy, and it is gone before drawing begins.
    EXPECT_EQ(Said(), (Lines{"old start", "old frame", "new create", "new enable", "new start", "old late", "newest create", "newest enable",
                             "new late", "newest start", "old disable", "old destroy", "drawing"}));
}

TEST_F(Objects, RefDistinguishesUnsetFromDestroyed) {
    Ref<Speaker> speaker;
    EXPECT_FALSE(speaker);
    EXPECT_FALSE(speaker.WasSet());
    StageObject& object = StageObject::Create("object");
    speaker = &object.AddComponent<Speaker>();
    Ref<Speaker> same = speaker;
    DestroyNow(&object);
    EXPECT_FALSE(speaker);
    // A reference to a destroyed object converts to false like an unset one; WasSet tells them
    // apart.
    EXPECT_TRUE(speaker.WasSet());
    EXPECT_EQ(speaker, same);
    // Access through the reference throws instead of touching the destroyed component.
    EXPECT_THROW(speaker->IsEnabled(), std::runtime_error);
}

// Deactivates its own object from within OnEnable, which leads to OnDisable and its exception
// while activation is still under way.
class Quitter : public Component {
protected:
    void OnEnable() override { GetObject().SetActive(false); }
    void OnDisable() override { throw std::runtime_error("failed"); }
};

TEST_F(Objects, HookMayDeactivateItsObjectAndThrow) {
    int errors = 0;
    int key = Log::AddListener([&](const LogEntry& entry) { errors += entry.level == LogLevel::Exception; });
    StageObject& object = StageObject::Create("object");
    // Inactive while the components are added, so that both are activated together by the one call
    // below.
    object.SetActive(false);
    object.AddComponent<Quitter>();
    object.AddComponent<Speaker>();
    object.SetActive(true);
    Log::RemoveListener(key);
    EXPECT_FALSE(object.IsActive());
    // The exception is logged once and doesn't leave SetActive.
    EXPECT_EQ(errors, 1);
    // The object was inactive again before its turn came, so the Speaker gets no hook at all.
    EXPECT_EQ(Said(), Lines{});
}

TEST_F(Objects, KeepTheirWorldPoseWhenTheParentChanges) {
    StageObject& parent = StageObject::Create("parent");
    parent.GetTransform().SetLocalPosition({1, 2, 3});
    parent.GetTransform().SetLocalScale({2, 2, 2});
    parent.GetTransform().SetLocalRotation(glm::angleAxis(1.0f, Vector3(0, 1, 0)));
    StageObject& child = StageObject::Create("child");
    child.GetTransform().SetLocalPosition({5, 5, 5});
    std::uint64_t before = child.GetTransform().ChangeCount();
    child.SetParent(&parent);
    // The local position must have been recalculated against the moved, rotated and doubled
    // parent. The scale of 1 likewise needs a local scale of 0.5.
    EXPECT_NEAR(glm::distance(child.GetTransform().Position(), Vector3(5, 5, 5)), 0, 1e-5);
    EXPECT_NEAR(child.GetTransform().LossyScale().x, 1, 1e-5);
    EXPECT_NE(child.GetTransform().ChangeCount(), before);
    // Would make a cycle, as child already belongs to parent, so the call has no effect.
    parent.SetParent(&child);
    EXPECT_EQ(parent.Parent(), nullptr);
}

TEST_F(Objects, MoveWithTheirAncestors) {
    StageObject& arm = StageObject::Create("arm");
    StageObject& hand = StageObject::Create("hand", &arm);
    StageObject& ring = StageObject::Create("ring", &hand);
    auto& speaker = hand.AddComponent<Speaker>();
    hand.GetTransform().SetLocalPosition({1, 0, 0});
    // The steps differ in what is cached: up to 7 the ring's pose is computed before the check, at
    // 7 the hand's transform is replaced after that, and at 8 the arm moves without a computation
    // in between.
    for (float x : {5.0f, 6.0f, 7.0f, 8.0f}) {
        arm.GetTransform().SetLocalPosition({x, 0, 0});
        if (x < 8) ring.GetTransform().LocalToWorld();  // caches the pose of the ring, which is invalid after the next change of the arm
        if (x == 7) RectTransform::Of(hand);            // replaces the transform of the hand
        // The hand is 1 from the arm, so 5 gives 6. Whole numbers this small are exact as floats
        // and need no tolerance.
        EXPECT_EQ(ring.GetTransform().Position(), Vector3(x + 1, 0, 0));
        // A component has to see the new transform after the replacement.
        EXPECT_EQ(&speaker.GetTransform(), &hand.GetTransform());
    }
}

class Adder : public Component {
public:
    void Receive(int value) { sum += value; }
    int sum = 0;
};

TEST_F(Objects, SignalSkipsDuplicateAndDestroyedListeners) {
    Signal<int> signal;
    auto& first = StageObject::Create("first").AddComponent<Adder>();
    auto& second = StageObject::Create("second").AddComponent<Adder>();
    signal.AddListener({&first, &Adder::Receive});
    // A second listener with the same object and method is ignored, or first would reach 4 instead
    // of 2.
    signal.AddListener({&first, &Adder::Receive});
    signal.AddListener({&second, &Adder::Receive});
    // Comes after second in the list, so second receives the first dispatch and misses the next
    // one.
    signal.AddListener([&](int) { DestroyNow(&second.GetObject()); });
    signal.Dispatch(1);
    signal.Dispatch(1);
    EXPECT_EQ(first.sum, 2);
    EXPECT_EQ(second.sum, 1);
    signal.RemoveListener({&first, &Adder::Receive});
    // After removal, first stays at 2, so a single removal was enough for the listener added
    // twice.
    signal.Dispatch(1);
    EXPECT_EQ(first.sum, 2);
}

}  // namespace
}  // namespace Engine
