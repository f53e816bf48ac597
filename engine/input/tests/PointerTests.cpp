/*
 * Tests the path from the functions of Input through EventSystem to buttons, sliders, toggles and
 * world objects. Handlers and listeners append lines to the global list received, and Received()
 * returns and empties it, so an expectation covers only what happened since the previous call.
 * Time passes only when a test calls application.Frame, which makes the pauses between taps exact.
 * Many tests depend on rectangles that overlap, where the element added later to the same parent
 * lies on top.
 */
#include <gtest/gtest.h>

#include "engine/Application.h"
#include "engine/Screen.h"
#include "engine/draw/Camera.h"
#include "engine/input/EventSystem.h"
#include "engine/input/Input.h"
#include "engine/input/InputGate.h"
#include "engine/input/RepeatedTaps.h"
#include "engine/input/WorldRaycaster.h"
#include "engine/physics/Collider.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/GraphicRaycaster.h"
#include "engine/ui/Image.h"
#include "engine/ui/LiftedCovers.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"

namespace Engine {
namespace {

std::vector<std::string> received;
std::vector<std::string> Received() { return std::exchange(received, {}); }
using Lines = std::vector<std::string>;

// Implementing IDragHandler makes the object draggable. Only the horizontal movement is recorded,
// so the tests drag sideways.
class Dragged : public Component, public IBeginDragHandler, public IDragHandler, public IEndDragHandler {
public:
    void OnBeginDrag(PointerEvent&) override { received.push_back("begin"); }
    void OnDrag(PointerEvent& event) override { received.push_back(fmt::format("drag {}", event.delta.x)); }
    void OnEndDrag(PointerEvent&) override { received.push_back("end"); }
};

class Pointers : public testing::Test {
protected:
    Pointers() {
        // Drops lines that an earlier test left behind, because the list is global.
        Received();
        canvas.AddComponent<Canvas>();
    }

    StageObject& AddImage(std::string name, StageObject& parent, const Vector2& position, const Vector2& size) {
        StageObject& object = StageObject::Create(std::move(name), &parent);
        object.AddComponent<Image>();
        auto& rect = RectTransform::Of(object);
        // With anchors and pivot at the lower left corner, position and size are plain pixels
        // within the parent. Position {100, 100} and size {40, 40} cover 100 to 140 in both
        // directions.
        rect.SetAnchors({0, 0}, {0, 0});
        rect.SetPivot({0, 0});
        rect.SetAnchoredPosition(position);
        rect.SetSizeDelta(size);
        return object;
    }
    Button& AddButton(std::string name, const Vector2& position, const Vector2& size = {100, 100}) {
        auto& button = AddImage(name, canvas, position, size).AddComponent<Button>();
        // Captures the name by value, because the listener is called long after this function has
        // returned.
        button.Clicked.AddListener([name] { received.push_back(name); });
        return button;
    }

    // Must be declared before canvas, because members are initialized in this order and the object
    // is created while the application exists.
    Application application;
    StageObject& canvas = StageObject::Create("canvas");
};

TEST_F(Pointers, TapReachesTheTopmostElementOrItsParentHandler) {
    AddButton("below", {0, 0}, {200, 200});
    Button& above = AddButton("above", {0, 0});
    AddImage("label", above.GetObject(), {0, 0}, {100, 100});
    // The first tap hits the label, which has no handler, so its parent "above" is clicked. The
    // second hits only "below", and the third hits nothing.
    Input::Tap({50, 50});
    Input::Tap({150, 150});
    Input::Tap({500, 500});
    EXPECT_EQ(Received(), (Lines{"above", "below"}));

    auto& group = above.GetObject().AddComponent<CanvasGroup>();
    group.SetInteractable(false);
    // The disabled button still covers "below", so neither of them is clicked.
    Input::Tap({50, 50});
    EXPECT_EQ(Received(), Lines{});
    EXPECT_EQ(above.State(), SelectionState::Disabled);
    group.SetShowsLock(false);
    EXPECT_EQ(above.State(), SelectionState::Normal);
    group.SetBlocksRaycasts(false);
    // "below" has just been uncovered, and taps on it are ignored for a short time. Half a second
    // is enough to end that.
    application.Frame(0.5);
    Input::Tap({50, 50});
    EXPECT_EQ(Received(), Lines{"below"});

    // Without an enabled raycaster, the whole canvas gets no touches, although "below" is still at
    // this point.
    canvas.AddComponent<GraphicRaycaster>().SetEnabled(false);
    Input::Tap({150, 150});
    EXPECT_EQ(Received(), Lines{});
}

TEST_F(Pointers, PressThatLeavesTheButtonIsNoClick) {
    Button& button = AddButton("button", {0, 0});
    Input::TouchDown(0, {50, 50});
    EXPECT_EQ(button.State(), SelectionState::Pressed);
    Input::TouchMove(0, {300, 300});
    Input::TouchUp(0);
    EXPECT_EQ(Received(), Lines{});
    // The press has selected the button, although it didn't become a click. Only the tap on an
    // empty place deselects it.
    EXPECT_EQ(EventSystem::Selected(), &button.GetObject());
    Input::Tap({300, 300});
    EXPECT_EQ(EventSystem::Selected(), nullptr);
}

TEST_F(Pointers, CancelledPressOfTheMouseIsNoClick) {
    Button& button = AddButton("button", {0, 0});
    // Must come before MouseDown, which has no position of its own and uses the last one of the
    // mouse.
    Input::MouseMove({50, 50});
    Input::MouseDown();
    Input::MouseCancel();
    EXPECT_FALSE(Input::IsMouseHeld());
    EXPECT_NE(button.State(), SelectionState::Pressed);
    // The release is still reported after the cancellation, and it mustn't complete the click.
    Input::MouseUp();
    EXPECT_EQ(Received(), Lines{});
}

TEST_F(Pointers, PausingTheGameCancelsAllTouches) {
    Button& touched = AddButton("touched", {0, 0});
    Button& clicked = AddButton("clicked", {0, 200});
    AddImage("list", canvas, {200, 0}, {400, 400}).AddComponent<Dragged>();
    // Three pointers are active at once: the mouse presses "clicked", finger 0 presses "touched",
    // and finger 1 drags the list from 250 to 350, which gives "drag 100".
    Input::MouseMove({50, 250});
    Input::MouseDown();
    Input::TouchDown(0, {50, 50});
    Input::TouchDown(1, {250, 50});
    Input::TouchMove(1, {350, 50});
    EXPECT_EQ(Received(), (Lines{"begin", "drag 100"}));
    Application::Pause(true);
    EXPECT_EQ(Received(), Lines{"end"});
    // A press also selects a button, so the selection is cleared before the states are compared
    // with Normal.
    EventSystem::Select(nullptr);
    for (const Button* button : {&touched, &clicked}) EXPECT_EQ(button->State(), SelectionState::Normal);

    Application::Pause(false);
    // Finger 1 is still on the screen, but its touch was canceled. Input no longer finds it and
    // ignores the movement and the release.
    Input::TouchMove(1, {450, 50});
    Input::TouchUp(1);
    Input::Tap({700, 700});  // with the finger that was on the button
    EXPECT_EQ(Received(), Lines{});
    Input::Tap({50, 50});
    EXPECT_EQ(Received(), Lines{"touched"});
}

// A restart of the game pauses it, and forgets all delayed events.
TEST_F(Pointers, SwipeIsNoClickIfTheEndOfThePreviousOneWasForgotten) {
    StageObject& list = AddImage("list", canvas, {0, 0}, {400, 400});
    list.AddComponent<Dragged>();
    AddImage("item", list, {0, 0}, {300, 100}).AddComponent<Button>().Clicked.AddListener([] { received.push_back("click"); });
    Input::TouchDown(0, {50, 50});
    Input::TouchMove(0, {150, 50});
    {
        // The gate holds back the end of the drag that the pause causes, and Forget then deletes
        // it. The next swipe therefore starts without the end of the previous one.
        InputGate closed;
        Application::Pause(true);
        Application::Pause(false);
        InputGate::Forget();
    }
    // Discards the lines of the first drag, because only the second swipe matters here.
    Received();
    // Begins and ends on the item, which is 300 pixels wide. Only the drag keeps this from being a
    // click.
    Input::Swipe({50, 50}, {250, 50}, 1);
    EXPECT_EQ(Received(), (Lines{"begin", "drag 200", "end"}));
}

TEST_F(Pointers, DragCancelsThePressOfAButtonInside) {
    StageObject& list = AddImage("list", canvas, {0, 0}, {400, 400});
    list.AddComponent<Dragged>();
    StageObject& item = AddImage("item", list, {0, 0}, {100, 100});
    item.AddComponent<Button>().Clicked.AddListener([] { received.push_back("click"); });
    Input::TouchDown(0, {50, 50});
    Input::TouchMove(0, {52, 50});  // a movement of two pixels still counts as a tap, because a finger is never quite still
    Input::TouchUp(0);
    EXPECT_EQ(Received(), Lines{"click"});
    // Two steps move the finger from 50 to 150 and 250, so each one reports 100. The item has no
    // drag handler, so the list above it in the hierarchy is dragged.
    Input::Swipe({50, 50}, {250, 50}, 2);
    EXPECT_EQ(Received(), (Lines{"begin", "drag 100", "drag 100", "end"}));
}

TEST_F(Pointers, SeveralFingersCanPressAtOnce) {
    Button& left = AddButton("left", {0, 0});
    Button& right = AddButton("right", {200, 0});
    Input::TouchDown(0, {50, 50});
    Input::TouchDown(1, {250, 50});
    EXPECT_EQ(left.State(), SelectionState::Pressed);
    EXPECT_EQ(right.State(), SelectionState::Pressed);
    // Destroys the button while finger 0 still presses it. The release of that finger must then do
    // nothing and leave the other press intact.
    DestroyNow(&left.GetObject());
    Input::TouchUp(0);
    Input::TouchUp(1);
    EXPECT_EQ(Received(), Lines{"right"});
}

TEST_F(Pointers, ShortTapReportsBeganAndEndedInSeparateFrames) {
    Input::Tap({5, 5});
    ASSERT_EQ(Input::Touches().size(), 1u);
    EXPECT_EQ(Input::Touches()[0].phase, TouchPhase::Began);
    // The first frame changes Began to Ended, because the finger was already lifted. The second
    // one removes the touch.
    application.Frame(0.02);
    ASSERT_EQ(Input::Touches().size(), 1u);
    EXPECT_EQ(Input::Touches()[0].phase, TouchPhase::Ended);
    application.Frame(0.02);
    EXPECT_TRUE(Input::Touches().empty());

    Input::KeyDown(Key::Escape);
    Input::KeyDown(Key::Escape);  // the system repeats this event while the key is held
    EXPECT_TRUE(Input::WasPressed(Key::Escape));
    // The key is still held after this frame, but no longer counts as pressed. Without held, the
    // following KeyUp wouldn't count as a release.
    application.Frame(0.02);
    EXPECT_FALSE(Input::WasPressed(Key::Escape));
    Input::KeyUp(Key::Escape);
    EXPECT_TRUE(Input::WasReleased(Key::Escape));
}

class Pressed : public Component, public IPointerDownHandler {
public:
    // Name() returns the name of the object here, so the test can tell which of several objects
    // was hit.
    void OnPointerDown(PointerEvent&) override { received.push_back(Name()); }
};

// Both taps use finger 0. The first touch is lifted but stays in the list, so the second one gets
// its own entry. This also works without multi-touch, because a lifted finger doesn't block a new
// one.
TEST_F(Pointers, TwoTapsInOneFrameLeaveNoTouchActive) {
    for (bool severalFingers : {true, false}) {
        Input::MultiTouchEnabled = severalFingers;
        Input::Tap({5, 5});
        Input::Tap({5, 5});
        EXPECT_EQ(Input::Touches().size(), 2);
        for (int i = 0; i < 2; ++i) application.Frame(0.1);
        EXPECT_TRUE(Input::Touches().empty());
    }
    // The setting is static and Input::Reset doesn't restore it, so later tests would keep the
    // last value.
    Input::MultiTouchEnabled = true;
}

TEST_F(Pointers, ReachWorldObjectsIfNoElementCoversThem) {
    auto& eye = StageObject::Create("eye");
    eye.AddComponent<Camera>().SetOrthographic(true);
    eye.AddComponent<WorldRaycaster>().EventMask = 1 << 3;
    int layer = 2;  // the nearest object is on layer 2, which EventMask excludes
    for (const char* name : {"ghost", "near", "far"}) {
        auto& object = StageObject::Create(name);
        // Gives "ghost" z = 8 on layer 2, "near" z = 12 on layer 3, and "far" z = 16, also on
        // layer 3 because of the limit.
        object.GetTransform().SetPosition({0, 0, static_cast<float>(layer * 4)});
        object.SetLayer(std::min(layer++, 3));
        object.AddComponent<SphereCollider>();
        object.AddComponent<Pressed>();
    }
    Vector2 middle = Screen::Size() * 0.5f;
    Input::TouchDown(0, middle);
    EXPECT_EQ(Received(), Lines{"near"});
    EXPECT_FALSE(EventSystem::IsPointerOverUi(0));
    Input::TouchUp(0);
    // This corner is away from all three spheres, so the ray hits nothing.
    Input::Tap({5, 5});
    EXPECT_EQ(Received(), Lines{});
    // Centers a button of 20 pixels on the point where "near" was hit. The button must now get the
    // tap instead.
    AddButton("button", middle - Vector2(10), {20, 20});
    Input::Tap(middle);
    EXPECT_EQ(Received(), Lines{"button"});
}

TEST_F(Pointers, MoveSlidersAndSwitchToggles) {
    StageObject& track = AddImage("track", canvas, {0, 0}, {200, 20});
    auto& slider = track.AddComponent<Slider>();
    slider.SetRange(0, 10);
    slider.SetWholeNumbers(true);
    slider.ValueChanged.AddListener([](float value) { received.push_back(fmt::format("{}", value)); });
    StageObject& fill = AddImage("fill", track, {0, 0}, {0, 0});
    slider.SetFill(&RectTransform::Of(fill));
    // The track is 200 pixels wide and stands for 0 to 10. Pixel 157 gives 7.85, which is rounded
    // to 8, so the fill ends at 0.8.
    Input::Swipe({50, 10}, {157, 10}, 1);
    EXPECT_EQ(Received(), (Lines{"3", "8"}));  // 2.5 is rounded up to 3
    EXPECT_FLOAT_EQ(RectTransform::Of(fill).AnchorMax().x, 0.8f);

    auto& toggle = AddImage("toggle", canvas, {0, 100}, {50, 50}).AddComponent<Toggle>();
    toggle.ValueChanged.AddListener([](bool on) { received.push_back(on ? "on" : "off"); });
    Input::Tap({20, 120});
    // Switches off without a line in the list, so that SetOn changes the value again and causes
    // the second "on".
    toggle.SetOnWithoutNotify(false);
    toggle.SetOn(true);
    EXPECT_EQ(Received(), (Lines{"on", "on"}));

    AddButton("row", {0, 200}, {400, 50});
    // The position is relative to the row, so the slider covers 100 to 300 on the screen. The last
    // tap at 50 is beside it.
    StageObject& volume = AddImage("volume", *canvas.FindChild("row"), {100, 0}, {200, 50});
    volume.AddComponent<Slider>();
    Input::Tap({200, 225});
    EXPECT_EQ(Received(), Lines{}) << "A tap on the slider must not click the row";
    Input::Tap({50, 225});
    EXPECT_EQ(Received(), Lines{"row"});
}

TEST_F(Pointers, TapNextToASmallButtonPressesIt) {
    AddButton("row", {0, 0}, {400, 200});
    Button& row = *canvas.FindChild("row")->GetComponent<Button>();
    StageObject& close = AddImage("close", row.GetObject(), {100, 100}, {40, 40});
    close.AddComponent<Button>().Clicked.AddListener([] { received.push_back("close"); });
    AddButton("next", {440, 100}, {40, 40});
    AddButton("last", {480, 100}, {40, 40});
    // A tap near a small button counts for it. {90, 150} is 10 pixels off "close" in both
    // directions and presses it, but {50, 120} is 50 pixels away and presses the row. {420, 120}
    // is 20 pixels from "next". 477 and 483 lie on either side of the border between "next" and
    // "last". {600, 120} is 80 pixels from "last" and presses nothing.
    for (Vector2 position : {Vector2(120, 120), Vector2(90, 150), Vector2(50, 120), Vector2(420, 120), Vector2(477, 120), Vector2(483, 120),
                             Vector2(530, 120), Vector2(600, 120)})
        Input::Tap(position);
    EXPECT_EQ(Received(), (Lines{"close", "close", "row", "next", "next", "last", "last"}));
}

TEST_F(Pointers, IgnoreTapsOnElementsThatWereJustUncovered) {
    AddButton("beneath", {0, 0}, {200, 200});
    AddButton("beside", {300, 0});
    StageObject& window = AddImage("window", canvas, {0, 0}, {200, 200});
    auto& group = window.AddComponent<CanvasGroup>();
    // Is added after the window, so it lies above it and is never covered by it.
    AddButton("above", {0, 100});
    window.SetActive(false);  // covers nothing, because nobody has seen it yet
    EXPECT_EQ((Input::Tap({150, 50}), Received()), Lines{"beneath"});
    window.SetActive(true);
    application.Frame(0.1);
    auto tap = [](const Vector2& position) {
        Input::Tap(position);
        return Received();
    };
    auto wait = [this](double seconds) {
        for (; seconds > 0; seconds -= 0.1) application.Frame(0.1);
    };
    // Checks one way to remove the window. Right afterwards, a tap on "beneath" is ignored, but
    // "above" and "beside" were never covered and react at once. After 0.4 seconds, "beneath"
    // reacts, too.
    auto closes = [&](FunctionRef<void()> close, const Lines& received = {}) {
        EXPECT_EQ(tap({150, 50}), Lines{});
        close();
        EXPECT_EQ(tap({150, 50}), received);
        EXPECT_EQ(tap({50, 150}), Lines{"above"});
        EXPECT_EQ(tap({350, 50}), Lines{"beside"});
        wait(0.4);
        EXPECT_EQ(tap({150, 50}), Lines{"beneath"});
    };
    closes([&] { group.SetBlocksRaycasts(false); });
    group.SetBlocksRaycasts(true);
    closes([&] { window.SetActive(false); });
    window.SetActive(true);
    StageObject& other = StageObject::Create("canvas of a window");
    // The higher sorting order puts this canvas above the first one, so its cover also hides
    // "above", which the window didn't.
    other.AddComponent<Canvas>().SetSortingOrder(1);
    StageObject& cover = AddImage("cover", other, {0, 0}, {200, 200});
    cover.AddComponent<CanvasGroup>();
    window.SetActive(false);
    wait(0.4);
    Destroy(&cover);
    // Lets only 0.01 seconds pass, so that the tap still comes too early.
    application.Frame(0.01);
    EXPECT_EQ(tap({50, 150}), Lines{}) << "The other canvas covered the button";
    wait(0.4);
    EXPECT_EQ(tap({50, 150}), Lines{"above"});
}

TEST_F(Pointers, IgnoreTapsThatBeganBeforeAnElementArrived) {
    Button& arrival = AddButton("arrival", {0, 0});
    AddButton("beside", {300, 0});
    Input::TouchDown(0, {50, 50});
    Input::TouchDown(1, {350, 50});
    // Both fingers are already down when the object is registered as an arrival. Only the touch on
    // that object is affected.
    LiftedCovers::AddArrival(arrival.GetObject());
    // Lasts as long as the wait after which uncovered elements react, so the release is ignored
    // because of when the touch began.
    application.Frame(0.4);
    Input::TouchUp(0);
    Input::TouchUp(1);
    EXPECT_EQ(Received(), Lines{"beside"});
    Input::Tap({50, 50});
    EXPECT_EQ(Received(), Lines{"arrival"});
}

class Price : public Component, public IRepeatedTapFilter {
public:
    TapPause PauseAfterTap() const override { return Pause; }
    TapPause Pause = TapPause::Long;
};

TEST_F(Pointers, IgnoreTapsOnAPriceThatFollowTooQuickly) {
    Button& buy = AddButton("buy", {0, 0});
    // The filter is on a child of the button, so the test also shows that it protects the button
    // above it.
    StageObject::Create("price", &buy.GetObject()).AddComponent<Price>();
    AddButton("beside", {300, 0});
    auto tap = [this](float x, double pause) {
        Input::Tap({x, 50});
        // Divides the pause into several frames, because time that passes in a single long frame
        // doesn't end the protection, as the last tap of this test shows.
        for (int i = 0; i < 7; ++i) application.Frame(pause / 7);
        return Received();
    };
    EXPECT_EQ(tap(50, 0.7), Lines{"buy"});
    // The taps come at 0, 0.7 and 1.4 seconds. The third is 1.4 seconds after the purchase, but
    // only 0.7 after the ignored tap, so it is ignored, too. The fourth follows after 0.9 seconds
    // and counts.
    EXPECT_EQ(tap(50, 0.7), Lines{});
    EXPECT_EQ(tap(50, 0.9), Lines{}) << "A tap that was ignored also delays the next one";
    EXPECT_EQ(tap(50, 0.1), Lines{"buy"});
    EXPECT_EQ(tap(350, 0.1), Lines{"beside"});
    EXPECT_EQ(tap(350, 0.1), Lines{"beside"});
    EXPECT_EQ(tap(50, 0), Lines{"buy"}) << "The previous tap was at another place";
    application.Frame(0.9);
    Input::Tap({50, 50});
    application.Frame(2);
    Input::Tap({50, 50});
    EXPECT_EQ(Received(), Lines{"buy"}) << "The second tap came during a long frame, whose result the player hasn't seen";
}

TEST_F(Pointers, LetThePlayerTapSteadilyOnAPriceThatIsPaidAgainAndAgain) {
    Button& improve = AddButton("improve", {0, 0});
    StageObject::Create("price", &improve.GetObject()).AddComponent<Price>().Pause = TapPause::Short;
    // Lies above "improve" and has no filter, so ten quick taps all count.
    Button& before = AddButton("take", {0, 0});
    auto wait = [this](double seconds) {
        for (int i = 0; i < 10; ++i) application.Frame(seconds / 10);
    };
    auto tapsThatCount = [&](double pause) {
        for (int i = 0; i < 10; ++i) {
            Input::Tap({50, 50});
            wait(pause);
        }
        return Received().size();
    };
    EXPECT_EQ(tapsThatCount(0.1), 10);
    before.GetObject().SetActive(false);
    // The last tap was 0.1 seconds ago and hit another button, so the shorter pause of 0.3 seconds
    // doesn't apply yet.
    Input::Tap({50, 50});
    EXPECT_EQ(Received(), Lines{}) << "The player meant the element that was there before";
    wait(0.9);
    // 0.35 seconds is longer than the short pause, so all taps count.
    EXPECT_EQ(tapsThatCount(0.35), 10);
    // The tap after 0.2 seconds is ignored, but the one after 0.4 seconds counts. Unlike with the
    // long pause, an ignored tap doesn't delay the next one here.
    EXPECT_EQ(tapsThatCount(0.2), 5) << "Every second tap counts";

    wait(0.9);
    Input::TouchDown(0, {20, 50});
    Input::TouchDown(1, {80, 50});
    Input::TouchUp(0);
    // One second is longer than both pauses, so the second release is ignored only because its
    // touch began too early.
    wait(1);
    Input::TouchUp(1);
    EXPECT_EQ(Received(), Lines{"improve"}) << "The second touch began before the first one changed the price";
}

TEST_F(Pointers, GiveThePlayerTimeToSeeThatAButtonIsNoLongerFree) {
    Button& deal = AddButton("deal", {0, 0});
    auto& free = StageObject::Create("free", &deal.GetObject()).AddComponent<Price>();
    auto& price = StageObject::Create("price", &deal.GetObject()).AddComponent<Price>();
    free.Pause = price.Pause = TapPause::Short;
    // The first click exchanges the component that protects the button. The next tap therefore
    // meets another filter than the one before, and the long pause applies once.
    deal.Clicked.AddListener([&] {
        free.GetObject().SetActive(false);
        price.GetObject().SetActive(true);
    });
    // Returns the indices of the taps that count, of ten taps with the same pause.
    auto tapsThatCount = [&](double pause) {
        free.GetObject().SetActive(true);
        price.GetObject().SetActive(false);
        std::vector<int> taps;
        for (int tap = 0; tap < 10; ++tap) {
            Input::Tap({50, 50});
            if (!Received().empty()) taps.push_back(tap);
            for (int i = 0; i < 6; ++i) application.Frame(pause / 6);
        }
        // Separates the series, so that the first tap of the next one always counts.
        application.Frame(1);
        return taps;
    };
    // After the first tap, the others follow at 0.35, 0.7 and 1.05 seconds. Only the last of these
    // is beyond 0.8 seconds, so index 3 is the next to count. From then on the same component
    // protects the button, and 0.35 seconds is enough.
    EXPECT_EQ(tapsThatCount(0.35), (std::vector{0, 3, 4, 5, 6, 7, 8, 9}));
    // The taps come at 0.5 and 1 seconds, so only index 1 is ignored.
    EXPECT_EQ(tapsThatCount(0.5), (std::vector{0, 2, 3, 4, 5, 6, 7, 8, 9}));
    EXPECT_EQ(tapsThatCount(0.85).size(), 10);
}

TEST_F(Pointers, TapsAreDelayedWhileAnInputGateIsClosed) {
    AddButton("button", {0, 0});
    {
        InputGate closed;
        Input::Tap({50, 50});
        EXPECT_EQ(Received(), Lines());
        // Both taps wait in the queue and are delivered in order when the block ends and destroys
        // the gate.
        Input::Tap({50, 50});
    }
    EXPECT_EQ(Received(), (Lines{"button", "button"}));
    {
        InputGate closed;
        Input::Tap({50, 50});
        // Must be called before the block ends, because the destructor of the gate would deliver
        // the tap.
        InputGate::Forget();
    }
    EXPECT_EQ(Received(), Lines());
    std::optional<InputGate> gate;
    // Touched is dispatched before the press is sent, so the gate created here delays both the
    // press and the release of the same tap.
    InputGate::Touched().AddOnce([&] { gate.emplace(); });
    Input::Tap({50, 50});
    EXPECT_EQ(Received(), Lines()) << "A listener may close the gate before the touch is delivered";
    // Destroys the only gate, which delivers the complete tap at once.
    gate.reset();
    EXPECT_EQ(Received(), Lines{"button"});
}

}  // namespace
}  // namespace Engine
