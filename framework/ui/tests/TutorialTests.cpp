/*
 * Drives tutorials through a simulated application: a test writes step lists as JSON assets, has
 * the manager start one, advances the clock in small frames and sends touches, then compares a
 * shared text record. Two small JSON-configurable types serve as probes: one appends words to that
 * record as an action, the other searches it as a condition, so what one step does can decide
 * whether a later one is skipped. The fixture starts the window system, writes the templates, and
 * creates the manager and the button that steps aim at. A few tests near the end check window
 * paging and spotlight geometry without the manager.
 */
#include "engine/Log.h"
#include "engine/Screen.h"
#include "engine/Time.h"
#include "engine/draw/Camera.h"
#include "engine/input/Input.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/Image.h"
#include "framework/ui/tests/WindowTest.h"
#include "framework/ui/tutorials/TutorialBubble.h"
#include "framework/ui/tutorials/TutorialConditions.h"
#include "framework/ui/tutorials/TutorialController.h"
#include "framework/ui/tutorials/TutorialSpotlight.h"
#include "framework/ui/tutorials/TutorialUtils.h"
#include "framework/ui/tutorials/TutorialsManager.h"
#include "framework/ui/view/ViewIdentifier.h"
#include "framework/ui/widgets/tabs/TabGroup.h"

namespace Orvo::Tutorials {
namespace {

// Each entry ends with a space, so a single comparison checks order, repetition and absence.
// Actions, conditions, click listeners and event handlers share it, and it outlives a test, which
// is why the fixture's constructor clears it.
std::string did;  // records the executed actions

class Note : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<Note>& type) { type.Field<&Note::text>(); }
    void Execute() override {
        // The word is recorded before the special cases below, so an action that throws or skips
        // still leaves a trace.
        did += text + " ";
        if (text == "fail") throw std::runtime_error("on purpose");
        // The skip comes from inside an action, while the step that runs it is still being
        // processed, so the manager has to cope with losing its current tutorial halfway through.
        if (text == "skip") Core::AGame::Service<TutorialsManager>()->SkipCurrentTutorial();
    }
    std::string text;
};
// JSON in the tests names this type in "$type". As an object at namespace scope, this is
// constructed before the first test runs.
const Engine::Described<Note> describedNote;

// The fixture's constructor doesn't reset this, so a test that reads it has to set it to 0 first.
int checks;  // the number of evaluated conditions

class Is : public Conditions::ICondition {
public:
    static void Describe(Engine::TypeBuilder<Is>& type) { type.Field<&Is::word>(); }
    // True once the word occurs anywhere in `did`, even inside a longer word: "a" matches "a b "
    // but would also match "bag ". The counter rises before the throw, so failed evaluations count
    // too.
    bool Evaluate() const override {
        ++checks;
        if (word == "broken") throw std::runtime_error("on purpose");
        return did.find(word) != std::string::npos;
    }
    std::string word;
};
const Engine::Described<Is> describedIs;

// Runs tutorials whose steps are defined by the test. There is a button "Buy" on the screen.
class TutorialTest : public View::WindowTest {
protected:
    // The listener captures `this` and writes to `log`. `_listener` is declared after `log`, so
    // the string already exists when the first entry can arrive. The destructor has to remove the
    // listener, or later entries would be written to a destroyed fixture.
    TutorialTest() : _listener(Engine::Log::AddListener([this](const Engine::LogEntry& entry) { log += entry.text + "\n"; })) {
        did = "";
        // The window is registered before Start; a later test opens it by the name "draft".
        AddWindow("draft", R"("BaseWindowController")");
        Start();
        // The guide that a running tutorial shows. "All" covers the whole screen and is both the
        // tap-to-continue button and the raycast filter, so during a blocking step it takes the
        // taps meant for objects beneath. The hand's group doesn't block raycasts, which keeps the
        // finger from catching the touch that it asks for. The release and disappear times of 0
        // are the edge case that HandPressesEvenIfItReleasesAtOnce relies on.
        content.Write("templates/guide.json",
                      R"({"name": "Guide", "components": [{"$type": "RectTransform", "anchorMin": [0, 0], "anchorMax": [1, 1], "size": [0, 0]},
            {"$type": "TutorialController", "tapToContinueButton": "#Guide/All", "raycastFilter": "#Guide/All", "spotlight": "#Guide/Light", "buttonHelper": "#Guide/Click", "dragHelper": "#Guide/Drag", "bubble": "#Guide/Bubble"}],
            "children": [
              {"name": "Light", "components": [{"$type": "RectTransform", "anchorMin": [0, 0], "anchorMax": [1, 1], "size": [0, 0]}, {"$type": "TutorialSpotlightController", "raycastTarget": false}]},
              {"name": "All", "components": [{"$type": "RectTransform", "anchorMin": [0, 0], "anchorMax": [1, 1], "size": [0, 0]}, "Image", "Button",
                {"$type": "TutorialSpotlightRaycastFilter", "spotlight": "#Guide/Light"}]},
              {"name": "Bubble", "components": ["RectTransform", "TutorialBubbleController"]},
              {"name": "Click", "active": false, "components": ["RectTransform", "Image", "TutorialPointerEventListener"]},
              {"name": "Drag", "active": false, "components": ["RectTransform", "Image", "TutorialDragHelper"]},
              {"name": "Hand", "components": ["RectTransform", {"$type": "CanvasGroup", "blocksRaycasts": false},
                {"$type": "TutorialHand", "tutorialController": "#Guide", "canvasGroup": "#Guide/Hand", "hand": "#Guide/Hand/Finger", "bubble": "#Guide/Bubble",
                  "touchCircle": "#Guide/Hand/Circle", "swipeTimes": {"release": 0, "disappear": 0}}],
                "children": [{"name": "Finger", "components": ["RectTransform"]}, {"name": "Circle", "components": ["RectTransform", "CanvasGroup"]}]}]})");
        content.Write("templates/tutorials.json", R"({"components": [{"$type": "TutorialsManager", "tutorialPrefab": "templates/guide"}]})");
        // Steps refer to the button through this asset, which holds a name and not a pointer. It
        // can therefore be written before the button exists.
        content.Write("data/buy.json", R"({"$type": "TutorialSceneObjectReferenceByName", "stageObjectName": "Buy"})");
        tutorials = Engine::Instantiate(Engine::Assets::GetTemplate("templates/tutorials")).GetComponent<TutorialsManager>();
        tutorials->Load({});
        Engine::StageObject& screen = Engine::StageObject::Create("Screen");
        screen.AddComponent<Engine::Canvas>();
        buy = &Engine::StageObject::Create("Buy", &screen).AddComponent<Engine::Button>();
        buy->GetObject().AddComponent<Engine::Image>();
        // The size matters to the spotlight test: the button reaches 50 units to each side of its
        // middle, so a tap 60 units to the right misses it.
        Engine::RectTransform::Of(buy->GetObject()).SetSizeDelta({100, 60});
        buy->Clicked.AddListener(Engine::Action<>([] { did += "bought "; }));
    }
    // Ends the capture of `this` that the constructor began.
    ~TutorialTest() override { Engine::Log::RemoveListener(_listener); }

    // Creates a tutorial. `steps` and `more` are JSON with single quotes in place of double quotes.
    TutorialStepList& List(const std::string& name, const std::string& steps, const std::string& more = "") {
        // Doubled braces are literal ones for fmt. `more` is placed right behind the closing
        // bracket of the steps, so it must begin with a comma, as in ", 'chainedStepList':
        // 'data/next'". The name serves as both file name and analytics ID, which lets `Current`
        // tell which list is running.
        std::string json = fmt::format("{{'$type': 'TutorialStepList', 'analyticsID': '{}', 'steps': [{}]{}}}", name, steps, more);
        // Replaces every single quote, so no text inside a step may contain an apostrophe.
        std::ranges::replace(json, '\'', '"');
        content.Write("data/" + name + ".json", json);
        return *Engine::Assets::Load<TutorialStepList>("data/" + name);
    }
    // Builds an array with one action, ready to be the value of a field such as 'executeOnEnter'.
    // It keeps the single quotes, because `List` converts them later.
    static std::string Says(const std::string& word) { return "[{'$type': 'Note', 'text': '" + word + "'}]"; }
    // Splits the time into frames of 0.02 seconds, so that timers and animations advance as in a
    // running game. Repeated subtraction rounds, which can add one frame; expectations therefore
    // need some margin around a limit.
    void Play(double seconds) {
        for (; seconds > 0; seconds -= 0.02) application.Frame(0.02);
    }
    // Returns an empty string while no tutorial is running, so tests can compare names without a
    // null check.
    std::string Current() { return tutorials->CurrentTutorialStepList() ? tutorials->CurrentTutorialStepList()->AnalyticsID() : ""; }
    // Drops the depth, because touches take two-dimensional positions. It is computed anew on each
    // call and so follows the button if it moves.
    Engine::Vector2 Middle() { return Engine::Vector2(buy->GetTransform().Position()); }

    TutorialsManager* tutorials = nullptr;
    Engine::Button* buy = nullptr;
    // Collects the text of each log entry, one per line, from construction on. A test that expects
    // a message from one particular phase has to clear it first.
    std::string log;
    // Counter for unique list names, so that several lists in one test don't share a file.
    int lists = 0;

private:
    int _listener;
};

TEST_F(TutorialTest, RunsItsStepsInOrderAndSkipsCompletedSteps) {
    // Five steps: 0 records "a" and "b" and ends by itself; 1 is skipped because "a" has been
    // recorded; 2 is skipped because its condition holds and step 1 was skipped as well; 3 waits
    // half a second; 4 has default settings and waits for a tap.
    auto& list = List("all", "{'stepType': 'None', 'executeOnEnter': " + Says("a") + ", 'executeOnExit': " + Says("b") +
                                 "}, {'skipStepIfAnyTrue': [{'$type': 'Is', 'word': 'a'}]},"
                                 "{'skipStepIfAnyTrue': [{'$type': 'Is', 'word': 'a'}], 'skipOnlyIfPreviousSkipped': true},"
                                 "{'stepType': 'WaitForSeconds', 'secondsToWait': 0.5, 'executeOnExit': " +
                                 Says("c") + "}, {}");
    EXPECT_TRUE(tutorials->TryStartTutorialIfReady(&list, Engine::Action<>([] { did += "end "; })));
    EXPECT_FALSE(tutorials->TryStartTutorial(&list)) << "One at a time";
    Play(0.4);
    // Skipped steps keep their index, so the waiting step is number 3 although it is the second
    // one to run. After 0.4 of its 0.5 seconds it must still be current.
    EXPECT_EQ(tutorials->TutorialInstance()->CurrentStepIndex(), 3);
    EXPECT_EQ(did, "a b ");
    Play(1);
    EXPECT_EQ(tutorials->TutorialInstance()->CurrentStepIndex(), 4);
    // The button lies under this tap, but the guide's full-screen button takes it. Hence the
    // record gains "end " and no "bought ".
    Engine::Input::Tap(Middle());
    Play(0.1);
    EXPECT_EQ(did, "a b c end ");
    EXPECT_FALSE(tutorials->IsTutorialActive());
    Engine::Input::Tap(Middle());
    EXPECT_EQ(did, "a b c end bought ") << "Nothing lies over the screen any more";
}

TEST_F(TutorialTest, ReportsEachStepBeforeItsEnd) {
    // The handlers write into the same record as the actions, which makes the order of events
    // relative to actions visible.
    Core::AGame::GlobalEventAggregator().Register<EventTutorialStepEntered>([](const auto& step) { did += fmt::format("step {} ", step.StepIndex); });
    Core::AGame::GlobalEventAggregator().Register<EventTutorialCompleted>([](const auto&) { did += "completed "; });
    // Steps of type None end without waiting, so there is no pause in which a late event could
    // catch up. The expected text demands that "step 1" comes before the exit action of that step,
    // and "completed" after it.
    tutorials->TryStartTutorial(&List("short", "{'stepType': 'None'}, {'stepType': 'None', 'executeOnExit': " + Says("left") + "}"));
    Play(0.5);
    EXPECT_EQ(did, "step 0 step 1 left completed ");
}

// No mistake in a tutorial may block the player.
TEST_F(TutorialTest, EndsIfAStepFailsOrItsTargetDisappears) {
    // Starts a list under a fresh name and reports whether it has ended within about a second,
    // without any touch.
    auto isOver = [&](const std::string& steps) {
        auto& list = List(fmt::format("list{}", ++lists), steps);
        tutorials->TryStartTutorial(&list);
        Play(1);
        return !tutorials->IsTutorialActive();
    };
    // The enter and exit actions of the first step would both throw. The exception must not escape
    // from the frame or keep the list from getting past that step.
    EXPECT_TRUE(isOver("{'stepType': 'None', 'executeOnEnter': " + Says("fail") + ", 'executeOnExit': " + Says("fail") + "}, {'stepType': 'None'}"));
    EXPECT_TRUE(isOver("{'stepType': 'None'}, {'stepType': 'None', 'skipStepIfAnyTrue': [{'$type': 'Is', 'word': 'broken'}]}"));
    EXPECT_TRUE(isOver("{'stepType': 'WaitUntil'}")) << "There is nothing to wait for";
    EXPECT_NE(log.find("no wait-until condition selected"), std::string::npos);
    // A click step without a target could never be completed by the player, so it has to end with
    // an error in the log instead of waiting.
    EXPECT_TRUE(isOver("{'stepType': 'ClickButton'}"));
    EXPECT_NE(log.find("failed to start"), std::string::npos);
    EXPECT_TRUE(isOver("{'executeOnEnter': " + Says("skip") + "}"));
    // The counterexample: with a valid target the same kind of step keeps waiting, so the results
    // above don't come from tutorials that always end within a second. This tutorial stays active
    // for the next check.
    EXPECT_FALSE(isOver("{'stepType': 'ClickButton', 'clickTarget': 'data/buy'}"));
    buy->GetObject().SetActive(false);
    Play(1.2);
    EXPECT_FALSE(tutorials->IsTutorialActive()) << "The target of the step has disappeared";
}

// Conditions may search all objects, which is too slow for each frame.
TEST_F(TutorialTest, ChecksItsStartConditionsAFewTimesPerSecond) {
    // The record doubles as game state here: "poor" makes the start condition true, and replacing
    // it with "rich" makes it false. With 'endsWithStartConditions' the list must end once the
    // condition no longer holds.
    did = "poor ";
    tutorials->TryStartTutorial(&List("gift", "{}", ", 'startConditions': [{'$type': 'Is', 'word': 'poor'}], 'endsWithStartConditions': true"));
    // Reset after the start, so that the evaluation needed for starting isn't counted. The second
    // that follows has about 50 frames, and at most 6 of them may evaluate the condition.
    checks = 0;
    Play(1);
    EXPECT_TRUE(tutorials->IsTutorialActive());
    EXPECT_LE(checks, 6);
    did = "rich ";
    // Long enough to contain at least one of the spaced checks, so the change must be noticed by
    // now.
    Play(0.3);
    EXPECT_FALSE(tutorials->IsTutorialActive());
}

TEST_F(TutorialTest, ForwardsTheRequestedTouchToItsTarget) {
    // The gesture serves as list name and as 'clickTargetEvent', so each round writes a file of
    // its own.
    for (std::string gesture : {"Click", "Up", "Down"}) {
        did = "";
        tutorials->TryStartTutorial(&List(gesture, "{'stepType': 'ClickButton', 'clickTarget': 'data/buy', 'clickTargetEvent': '" + gesture + "'}"));
        Play(0.1);
        // This point is away from the button, so the tap must neither end the step nor reach the
        // target.
        Engine::Input::Tap({5, 5});
        EXPECT_TRUE(tutorials->IsTutorialActive()) << "That is elsewhere";
        Engine::Input::Tap(Middle());
        Play(0.1);
        EXPECT_FALSE(tutorials->IsTutorialActive()) << gesture;
        // A click listener hears complete clicks only. When the step asks for "Up" or "Down", the
        // target gets just that part of the touch, which ends the step without a purchase.
        EXPECT_EQ(did, gesture == "Click" ? "bought " : "");
    }
}

// The press ends the step. The target must receive the release all the same, so that it doesn't stay pressed.
TEST_F(TutorialTest, ForwardsTheReleaseAfterTheEndOfTheStep) {
    // Sits beside the button on the same object and records both halves of a touch separately,
    // which the `Clicked` listener can't show.
    struct Pressed : Engine::Component, Engine::IPointerDownHandler, Engine::IPointerUpHandler {
        void OnPointerDown(Engine::PointerEvent&) override { did += "down "; }
        void OnPointerUp(Engine::PointerEvent&) override { did += "up "; }
    };
    buy->GetObject().AddComponent<Pressed>();
    tutorials->TryStartTutorial(&List("hold", "{'stepType': 'ClickButton', 'clickTarget': 'data/buy', 'clickTargetEvent': 'Down'}"));
    Play(0.1);
    // The finger stays down while the step ends, so the release arrives when no tutorial is active
    // any more. It must still find its way to the object that got the press.
    Engine::Input::TouchDown(1, Middle());
    Play(0.5);
    EXPECT_FALSE(tutorials->IsTutorialActive());
    EXPECT_EQ(did, "down ");
    Engine::Input::TouchUp(1);
    Play(0.1);
    EXPECT_EQ(did, "down up ");
}

TEST_F(TutorialTest, HandShowsWhereToDrag) {
    content.Write("data/bag.json", R"({"$type": "TutorialSceneObjectReferenceByName", "stageObjectName": "Bag"})");
    auto& bag = Engine::RectTransform::Of(Engine::StageObject::Create("Bag", buy->GetObject().Parent()).AddComponent<Engine::Image>().GetObject());
    bag.SetSizeDelta({60, 60});
    // The bag lies 200 units above the button, which sets the length of the drag below.
    bag.SetLocalPosition({0, 200, 0});
    tutorials->TryStartTutorial(&List("drag", "{'stepType': 'Drag', 'dragFrom': 'data/buy', 'dragTo': 'data/bag'}"));
    // The hand moves back and forth between the objects, so one sample could catch it anywhere.
    // The loop looks at 100 moments over about 2 seconds and keeps the smallest distance; 1000 is
    // just a start value larger than any expected distance.
    float nearest = 1000;
    for (int i = 0; i < 100; ++i) {
        Play(0.02);
        auto finger = Engine::Vector2(tutorials->TutorialInstance()->GetObject().FindChild("Hand")->FindChild("Finger")->GetTransform().Position());
        nearest = std::min(nearest, glm::distance(finger, Engine::Vector2(bag.Position())));
    }
    EXPECT_LT(nearest, 5);
    Engine::Input::TouchDown(1, Middle());
    // Ten moves of 20 units add up to 200, so the last one ends on the middle of the bag. A frame
    // after each move lets the drag be followed step by step.
    for (int i = 1; i <= 10; ++i) {
        Engine::Input::TouchMove(1, Middle() + Engine::Vector2(0, 20 * i));
        Play(0.02);
    }
    Engine::Input::TouchUp(1);
    Play(0.1);
    EXPECT_FALSE(tutorials->IsTutorialActive());
}

TEST_F(TutorialTest, HandPressesEvenIfItReleasesAtOnce) {
    // The wait of 9 seconds keeps the step alive while the hand plays its gesture. The guide sets
    // the release time to 0, and a fade of zero length must not swallow the press: the circle has
    // to be fully visible at 1.5 seconds and gone at about 2.7.
    tutorials->TryStartTutorial(&List(
        "swipe", "{'stepType': 'WaitForSeconds', 'secondsToWait': 9, 'blockRaycasts': false, 'handTarget': 'data/buy', 'handGesture': 'Swipe'}"));
    Play(1.5);
    auto& circle = *tutorials->TutorialInstance()->GetObject().FindChild("Hand")->FindChild("Circle")->GetComponent<Engine::CanvasGroup>();
    EXPECT_EQ(circle.Alpha(), 1);
    Play(1.2);
    EXPECT_EQ(circle.Alpha(), 0) << "It has released the screen";
}

TEST_F(TutorialTest, HandAlsoPointsWithoutATutorialWhileItsObjectIsActive) {
    // This hand has no controller, bubble or touch circle. It gets its two ends directly from
    // "target" and "dragTarget", so it must work without those optional parts.
    content.Write("templates/hint.json", R"({"name": "Hint", "components": ["RectTransform"], "children": [
        {"name": "Stone", "components": [{"$type": "RectTransform", "size": [60, 60]}, "Image"]},
        {"name": "Bag", "position": [0, 200, 0], "components": [{"$type": "RectTransform", "size": [60, 60]}, "Image"]},
        {"name": "Hand", "components": ["RectTransform", "CanvasGroup", {"$type": "TutorialHand", "canvasGroup": "#Hint/Hand",
            "hand": "#Hint/Hand/Finger", "target": "#Hint/Stone", "dragTarget": "#Hint/Bag"}], "children": [{"name": "Finger", "components": ["RectTransform"]}]}]})");
    auto& hint = Engine::Instantiate(Engine::Assets::GetTemplate("templates/hint"), buy->GetObject().Parent());
    auto& hand = *hint.FindChild("Hand");
    // On, off and on again: the third round must look like the first, so deactivating the hand may
    // not leave it stuck or transparent.
    for (bool isActive : {true, false, true}) {
        hand.SetActive(isActive);
        Play(1.5);
        auto finger = Engine::Vector2(hand.FindChild("Finger")->GetTransform().Position()),
             bag = Engine::Vector2(hint.FindChild("Bag")->GetTransform().Position());
        EXPECT_EQ(hand.IsActive() && hand.GetComponent<Engine::CanvasGroup>()->Alpha() == 1, isActive);
        // At 1.5 seconds after activation the finger should have arrived at the bag. An inactive
        // hand has no position worth checking.
        if (isActive) EXPECT_LT(glm::distance(finger, bag), 5);
    }
}

TEST_F(TutorialTest, DelayOfABubbleCanWaitWhileTheGameIsPaused) {
    for (bool ignoresTimeScale : {true, false}) {
        // fmt writes a bool as "true" or "false", which is valid JSON below and also gives each
        // round its own template, such as "templates/bubbletrue".
        std::string id = fmt::format("templates/bubble{}", ignoresTimeScale);
        content.Write(
            id + ".json",
            fmt::format(R"({{"components": ["RectTransform", {{"$type": "TutorialBubbleController", "ignoreTimeScale": {}}}]}})", ignoresTimeScale));
        auto& bubble = *Engine::Instantiate(Engine::Assets::GetTemplate(id)).GetComponent<TutorialBubbleController>();
        bubble.ShowBubble({.BubbleShowDelay = 0.5f, .StepType = TutorialStepType::WaitUntil, .BlockRaycasts = false});
        // Game time stands still while frames go on. In the next second the delay of 0.5 seconds
        // runs out only if the bubble ignores the time scale; otherwise it waits until the scale
        // is 1 again. The result of `IsRaycastValid` shows whether the delay is over.
        Engine::Time::SetScale(0);
        Play(1);
        EXPECT_EQ(bubble.IsRaycastValid({}, nullptr), ignoresTimeScale);
        // The scale is global, so it has to be restored for the next round as well as for the
        // second half of this one.
        Engine::Time::SetScale(1);
        Play(1);
        EXPECT_TRUE(bubble.IsRaycastValid({}, nullptr));
    }
}

TEST_F(TutorialTest, OpensTheTabThatTheTutorialNeeds) {
    // The returned reference isn't needed, but the file has to exist: "first" and tab B both refer
    // to it by path.
    List("second", "{}");
    auto& first = List("first", "{}", ", 'chainedStepList': 'data/second'");
    // Tab B asks for "second", while the test starts "first". The tab can therefore open only if
    // the search follows the chain from one list to the next.
    content.Write("templates/tabs.json", R"({"name": "Tabs", "components": ["ParentViewBehaviourEnable",
        {"$type": "TabGroupController", "tabs": ["#Tabs/A", "#Tabs/B"], "defaultTab": "#Tabs/A"}], "children": [
        {"name": "A", "components": ["TabController"]}, {"name": "B", "components": [{"$type": "TabController", "tutorials": ["data/second"]}]}]})");
    // Covers both orders: tabs that appear during a tutorial, and a tutorial that starts while
    // tabs are on the screen. Each round ends by skipping until nothing is active, because
    // skipping "first" starts the chained "second".
    for (bool isActiveBefore : {true, false}) {
        if (isActiveBefore) tutorials->TryStartTutorial(&first);
        auto& tabs = Engine::Instantiate(Engine::Assets::GetTemplate("templates/tabs"));
        Play(0.1);
        if (!isActiveBefore) EXPECT_EQ(tabs.GetComponent<CustomUI::TabGroupController>()->CurrentTab()->GetObject().Name(), "A");
        // No frame is played between this call and the check below, so the tab has to change
        // during the call itself.
        if (!isActiveBefore) tutorials->TryStartTutorial(&first);
        EXPECT_EQ(tabs.GetComponent<CustomUI::TabGroupController>()->CurrentTab()->GetObject().Name(), "B");
        while (tutorials->IsTutorialActive()) tutorials->SkipCurrentTutorial();
    }
}

TEST_F(TutorialTest, SkippedStepDoesNotAffectLaterSteps) {
    List("next", "{'stepType': 'WaitForSeconds', 'secondsToWait': 1}, {}");
    // The skip must run the skip action of the current step ("a"), then that of the step not yet
    // reached ("b"), then those of the list ("c"), and finally start the chained list.
    auto& first = List("first",
                       "{'stepType': 'WaitForSeconds', 'secondsToWait': 0.3, 'executeOnManualSkip': " + Says("a") +
                           "}, {'executeOnManualSkip': " + Says("b") + "}",
                       ", 'skipActions': " + Says("c") + ", 'chainedStepList': 'data/next'");
    tutorials->TryStartTutorial(&first);
    tutorials->SkipCurrentTutorial();
    EXPECT_EQ(did, "a b c ");
    EXPECT_EQ(Current(), "next");
    // A leftover timer from the skipped step would fire after 0.3 seconds and end the first step
    // of "next" too early. At 0.7 seconds that step must still be current; at about 1.4 its own
    // wait of 1 second is over.
    Play(0.7);
    EXPECT_EQ(tutorials->TutorialInstance()->CurrentStepIndex(), 0);
    Play(0.7);
    EXPECT_EQ(tutorials->TutorialInstance()->CurrentStepIndex(), 1);
}

TEST_F(TutorialTest, ListChainedToItselfEnds) {
    did = "done ";
    // Two ways to finish a list without waiting: its step is skipped, or it ends at once. Chained
    // to itself, either list would restart without end and hang the game inside one call.
    for (std::string step : {"{'skipStepIfAnyTrue': [{'$type': 'Is', 'word': 'done'}]}", "{'stepType': 'None'}"}) {
        // Cleared so that the second round must report the problem itself and can't pass on the
        // message of the first.
        log = "";
        std::string name = fmt::format("round{}", ++lists);
        tutorials->TryStartTutorial(&List(name, step, ", 'chainedStepList': 'data/" + name + "'"));
        EXPECT_FALSE(tutorials->IsTutorialActive());
        EXPECT_NE(log.find("nothing left to do"), std::string::npos) << step;
    }
}

TEST_F(TutorialTest, CanBeCancelledByAListenerWhenAStepEnds) {
    auto& list = List("list", "{'stepType': 'WaitForSeconds', 'secondsToWait': 9, 'executeOnExit': " + Says("left") + "}, {}");
    tutorials->TryStartTutorial(&list);
    // The listener cancels the tutorial while the controller is still in the middle of leaving a
    // step. After the signal the controller must notice this and neither run the exit action nor
    // enter the next step.
    tutorials->TutorialInstance()->SignalOnWillExitStep.AddListener([&](TutorialStep&, int) { tutorials->CancelCurrentTutorial(); });
    // Finishes the step by hand instead of waiting 9 seconds.
    tutorials->TutorialInstance()->InvokeStepFinish();
    EXPECT_EQ(did, "");
    EXPECT_FALSE(tutorials->IsTutorialActive());
}

TEST_F(TutorialTest, StartsAfterStartBlockersAreRemoved) {
    auto &a = List("a", "{}"), &b = List("b", "{}"), &c = List("c", "{}", ", 'startConditions': [{'$type': 'Is', 'word': 'never'}]");
    tutorials->PushStartBlocker();
    // The requests arrive as a, c, b, a. The repeated "a" gives up its first place, which leaves
    // c, b, a. Then "c" is dropped because its condition is false, so "b" starts first and "a"
    // follows when "b" has gone.
    for (auto* list : {&a, &c, &b, &a}) EXPECT_FALSE(tutorials->TryStartTutorial(list));
    tutorials->PopStartBlocker();
    // Removing the blocker doesn't start anything by itself; the waiting requests are handled in a
    // later frame.
    EXPECT_EQ(Current(), "");
    Play(0.05);
    EXPECT_EQ(Current(), "b") << "A repeated request moves to the end, and a tutorial that isn't ready is dropped";
    tutorials->CancelCurrentTutorial();
    Play(0.05);
    EXPECT_EQ(Current(), "a");
}

TEST_F(TutorialTest, WaitsForItsCondition) {
    content.Write("data/map.json", R"({"$type": "ViewIdentifier"})");
    content.Write("data/shop.json", R"({"$type": "ViewIdentifier"})");
    auto& map = *Engine::Assets::Load<View::ViewIdentifier>("data/map");
    auto& shop = *Engine::Assets::Load<View::ViewIdentifier>("data/shop");
    // From here on one of the two views counts as shown, so waiting for any of them is fulfilled
    // already, while waiting for both still lacks the map.
    shop.OnShow();
    std::string both =
        "[{'$type': 'TutorialWaitUntilShow', 'viewIdentifier': 'data/map'}, {'$type': 'TutorialWaitUntilShow', 'viewIdentifier': 'data/shop'}]";
    // `wait` is inserted right after '$type', so it must contain the quoted type name and may go
    // on with further fields of the condition.
    auto start = [&](const std::string& wait) {
        tutorials->TryStartTutorial(
            &List(fmt::format("wait{}", ++lists), "{'stepType': 'WaitUntil', 'blockRaycasts': false, 'waitUntil': {'$type': " + wait + "}}"));
    };
    start("'TutorialCompoundWaitUntil', 'operator': 'Any', 'collection': " + both);
    EXPECT_FALSE(tutorials->IsTutorialActive());
    // Without an operator, both parts must be fulfilled. Showing the map then ends the tutorial at
    // once, with no frame in between.
    start("'TutorialCompoundWaitUntil', 'collection': " + both);
    EXPECT_TRUE(tutorials->IsTutorialActive());
    map.OnShow();
    EXPECT_FALSE(tutorials->IsTutorialActive());
    // A compound without parts can't be fulfilled. It is reported in the log but stays active,
    // hence the cancellation below.
    start("'TutorialCompoundWaitUntil'");
    EXPECT_NE(log.find("never ends"), std::string::npos);
    tutorials->CancelCurrentTutorial();

    // This touch goes down before the tutorial starts, so its release may not count as the awaited
    // tap. A tap needs both halves during the step, as the second touch shows: its press alone
    // doesn't end the step either.
    Engine::Input::TouchDown(1, Middle());
    start("'TutorialWaitUntilTapRegistered'");
    Play(0.1);
    Engine::Input::TouchUp(1);
    Play(0.1);
    EXPECT_TRUE(tutorials->IsTutorialActive()) << "That tap began before";
    Engine::Input::TouchDown(1, Middle());
    Play(0.1);
    EXPECT_TRUE(tutorials->IsTutorialActive());
    Engine::Input::TouchUp(1);
    Play(0.1);
    EXPECT_FALSE(tutorials->IsTutorialActive());
}

// A hint that a window covers must not end before the player has read it.
TEST_F(TutorialTest, WaitsOnlyWhileItsHintIsVisible) {
    // This is a format string itself, hence the doubled braces. It is filled in at run time with
    // the type of the condition, which is why fmt::runtime is needed below.
    std::string step = "{{'stepType': 'WaitUntil', 'blockRaycasts': false, 'handTarget': 'data/buy', 'waitUntil': {{'$type': '{}'}}}}";
    auto touch = [&] {
        Engine::Input::TouchDown(1, {});
        Play(0.1);
        Engine::Input::TouchUp(1);
        Play(0.1);
    };
    for (std::string wait : {"WaitUntilSecondsPassed", "TutorialWaitUntilTapRegistered"}) {
        buy->GetObject().SetActive(true);
        tutorials->TryStartTutorial(&List(wait, fmt::format(fmt::runtime(step), wait)));
        Play(1);
        // Unlike a click step, this one must survive the loss of its target: the 10 seconds and
        // the touch that follow count for nothing while the hint is hidden.
        buy->GetObject().SetActive(false);
        Play(10);
        touch();
        EXPECT_TRUE(tutorials->IsTutorialActive()) << wait;
        buy->GetObject().SetActive(true);
        // The hint has now been visible for 1 + 6 = 7 seconds, too short for the timed condition.
        // If the 10 hidden seconds counted, it would have ended long ago. The next 1.5 seconds
        // complete the time, and the touch completes the tap.
        Play(6);
        EXPECT_TRUE(tutorials->IsTutorialActive()) << wait;
        Play(1.5);
        touch();
        EXPECT_FALSE(tutorials->IsTutorialActive()) << wait;
    }
}

TEST_F(TutorialTest, ExplainsTheCurrentWindowEvenIfItsFirstFrameIsLong) {
    windows->OpenWindowOnRoot(&Definition("draft"));
    Play(0.1);
    tutorials->TryStartTutorial(&List("cards", "{'stepType': 'WaitForSeconds', 'secondsToWait': 9, 'blockRaycasts': false}"));
    // One frame of 0.4 seconds, which `Play` can't produce. Time that passes in a single jump must
    // not make the tutorial believe that the window on display is covering it.
    application.Frame(0.4);
    Play(0.5);
    EXPECT_FALSE(tutorials->TutorialInstance()->IsCovered());
}

TEST_F(TutorialTest, EndsWithATapThatHidesItsTarget) {
    // Runs after the fixture's listener, so the purchase is recorded first. The same tap then
    // hides the target, and although taps don't count while a hint is hidden, this one began while
    // it was visible and must end the step.
    buy->Clicked.AddListener(Engine::Action<>([this] { buy->GetObject().SetActive(false); }));
    tutorials->TryStartTutorial(&List(
        "hidden",
        "{'stepType': 'WaitUntil', 'blockRaycasts': false, 'handTarget': 'data/buy', 'waitUntil': {'$type': 'TutorialWaitUntilTapRegistered'}}"));
    Play(1);
    Engine::Input::Tap(Middle());
    Play(0.2);
    EXPECT_EQ(did, "bought ");
    EXPECT_FALSE(tutorials->IsTutorialActive());
}

TEST_F(TutorialTest, SpotlightLetsTouchesThrough) {
    tutorials->TryStartTutorial(
        &List("light", "{'stepType': 'WaitForSeconds', 'secondsToWait': 9, 'overlayType': 'Spotlight', 'blockRaycastsOutsideOfSpotlight': true,"
                       "'instantSpotlight': true, 'additionalSpotlightTargets': ['data/buy'], 'spotlightPadding': {'left': 20, 'right': 20}}"));
    Play(0.1);
    Engine::Input::Tap(Middle());
    EXPECT_EQ(did, "bought ");
    // The padding of 20 widens the lit area to 50 + 20 = 70 units from the middle. This tap at 60
    // is inside the light but beside the button, so nothing more is bought.
    Engine::Input::Tap(Middle() + Engine::Vector2(60, 0));
    EXPECT_EQ(did, "bought ");
}

TEST_F(TutorialTest, LightsWorldObjectsWithTheSameSizeOnEachScreen) {
    // The camera looks at the origin, where the tower stands, so the tower appears in the middle
    // of the screen and its rectangle should be centred at about 0.
    Engine::StageObject::Create("Camera").AddComponent<Engine::Camera>().GetTransform().SetPosition({0, 0, -5});
    Engine::StageObject& tower = Engine::StageObject::Create("Tower");
    auto& canvas = Engine::StageObject::Create("Canvas").AddComponent<Engine::Canvas>();
    canvas.GetObject().AddComponent<Engine::CanvasScaler>().SetReferenceResolution({1080, 1920});
    // The heights are 480, 1920 and 2560, so the proportions stay the same and the canvas scale
    // becomes 1/4, 1 and 4/3. The area is measured in canvas units and must not change with it.
    for (int width : {270, 1080, 1440}) {
        Engine::Screen::SetSize(width, width * 16 / 9);
        // Lets the scaler apply the new screen size before the area is measured.
        Play(0.1);
        auto area = TutorialUtils::GetLocalRect(Engine::RectTransform::Of(canvas.GetObject()), tower, {150, 100});
        ASSERT_TRUE(area);
        EXPECT_EQ(area->size, Engine::Vector2(150, 100)) << width;
        EXPECT_LT(glm::length(area->Center()), 1) << "It surrounds the tower";
    }
    // The screen size is global and would otherwise carry over into later tests.
    Engine::Screen::SetSize(1080, 1920);
}

// Needs windows but no tutorials, so it does without the templates, manager and button of the
// larger fixture.
class TutorialWindowTest : public View::WindowTest {};

TEST_F(TutorialWindowTest, ClosesOnItsLastPage) {
    AddWindow("lesson", R"({"$type": "TutorialWindowController", "nextStepButton": "#lesson/Next", "closeWindowButton": "#lesson/Close",
        "conversionTutorialId": "lesson", "stepStateIds": ["one", "two", "three"]})",
              R"({"name": "Next", "components": ["RectTransform", "Button"]}, {"name": "Close", "components": ["RectTransform", "Button"]})");
    Start();
    auto* window = windows->OpenWindowOnRoot(&Definition("lesson"));
    Run();
    const Engine::StageObject& lesson = window->GetWindowController()->GetObject();
    std::string shown;
    // Four rounds for three pages. The third press happens on the last page and is dispatched
    // directly, past the hidden button; the fourth round shows that it changed nothing.
    for (int page = 0; page < 4; ++page) {
        shown += lesson.FindChild("Next")->IsActive() ? "next " : "";
        shown += lesson.FindChild("Close")->IsActive() ? "close " : "";
        lesson.FindChild("Next")->GetComponent<Engine::Button>()->Clicked.Dispatch();
    }
    EXPECT_EQ(shown, "next next close close ");
}

TEST(Spotlight, ShapeFollowsItsRadiusAndEllipseSetting) {
    auto shape = [](bool ellipse, float radius) {
        // The box has half sizes 100 and 50. A radius of 20 leaves 80 and 30 for the straight
        // part. A radius of 80 leaves 20 and -30, which is clamped to 0. Radius 0 stands for a
        // circle around the corners: sqrt(100² + 50²) is about 112. An ellipse uses the half sizes
        // as its radii.
        SpotlightShape around = SpotlightShape::Around({200, 100}, ellipse, radius);
        return fmt::format("{:.0f} {:.0f} / {:.0f} {:.0f}", around.Elongation.x, around.Elongation.y, around.Radius.x, around.Radius.y);
    };
    EXPECT_EQ(shape(false, 20), "80 30 / 20 20");
    EXPECT_EQ(shape(false, 80), "20 0 / 80 80");
    EXPECT_EQ(shape(false, 0), "0 0 / 112 112");
    EXPECT_EQ(shape(true, 0), "0 0 / 100 50");
}

}  // namespace
}  // namespace Orvo::Tutorials
