/*
 * Plays the intro on a test screen and checks which screen follows and what IntroWatchedEvent
 * reports. Begin sets the finalizer's answer and waits until the intro's scene exists, Play runs
 * frames of 0.02 seconds, and Hold presses the skip button for a time. The fixture listens to the
 * event and keeps its values for the tests.
 */
#include "engine/math/Truncate.h"
#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"
#include "framework/ui/tests/ScreenTest.h"
#include "framework/ui/widgets/buttons/HoldButton.h"
#include "game/intro/IntroAnimationController.h"

namespace Entities::IntroAnimation {
namespace {

using Orvo::Core::AGame;

// Opens a level after loading, refuses to, or throws, depending on `Answer`.
struct NightFinalizer : Orvo::Loader::ILoadFinalizer {
    static void Describe(Engine::TypeBuilder<NightFinalizer>&) {}
    // Static, because the finalizer is created from the JSON setup and the tests don't hold that
    // object.
    static inline std::string Answer;
    Engine::Task<bool> TryFinalizeLoad() override {
        if (Answer == "fails") throw std::runtime_error("broken");
        if (Answer != "opens") co_return false;
        co_return co_await AGame::Service<Orvo::View::ScreenManager>()->ChangeScreenAsync(
            *Engine::Assets::Load<Orvo::View::ScreenDefinition>("data/night"));
    }
};
const Engine::Described<NightFinalizer> finalizer;
const Engine::Described<Orvo::View::TestScreen> screen;

// An intro that lasts two seconds and starts after five frames.
class Intro : public Orvo::View::ScreenTest {
protected:
    Intro() {
        for (const char* screen : {"home", "night"}) AddScreen(screen);
        content.Write("data/setup.json", R"({"$type": "LoadSetupDefinition", "uniqueID": "Boot", "finalizer": {"$type": "NightFinalizer"}})");
        // The clip loops by itself; the intro can end only because the controller sets the wrap
        // mode to Once.
        content.Write(
            "data/story.json",
            R"({"$type": "AnimationClip", "length": 2, "loops": true, "tracks": [{"property": "position.x", "keys": [[0, 0], [2, 100, "Linear"]]}]})");
        AddScreen("intro", "", R"(, "Animation", {"$type": "IntroAnimationController", "introAnimationDirector": "#intro", "timeline": "data/story",
                                   "skipButton": "#Skip", "loadSetup": "data/setup", "playScreen": "data/home", "startPauseFrames": 5})",
                  R"(, {"name": "Skip", "components": ["RectTransform", {"$type": "HoldButton", "requiredHoldTime": 0.5, "retainHoldTime": true}]})");
        StartScreens();
        AGame::GlobalEventAggregator().Register<IntroWatchedEvent>([this](const IntroWatchedEvent& event) {
            received += event.Result ? "watched " : "skipped ";
            part = event.PctWatched;
        });
    }
    void Begin(std::string answer) {
        NightFinalizer::Answer = std::move(answer);
        screens->ChangeScreen(Screen("intro"));
        while (!Engine::Scene::Find("intro")) application.Frame(0.02);
    }
    void Play(double seconds) {
        // Adding 0.5 rounds to the nearest frame, so that a quotient just below a whole number
        // doesn't lose one: 0.62 seconds are 31 frames.
        for (int frames = Engine::Truncate<int>(seconds / 0.02 + 0.5); frames > 0; --frames) application.Frame(0.02);
    }
    void Hold(double seconds) {
        // A skip can destroy the intro's screen, and the button with it, during the hold. The Ref
        // shows this, and the release is then left out.
        Engine::Ref button = Engine::Scene::Find("intro")->Roots().back()->GetComponent<Orvo::CustomUI::HoldButton>();
        Engine::PointerEvent finger;
        button->OnPointerDown(finger);
        Play(seconds);
        if (button) button->OnPointerUp(finger);
    }
    std::string received;
    float part = 0;
};

TEST_F(Intro, OpensTheFirstLevelWhenItEnds) {
    Begin("opens");
    // The pause of 5 frames takes 0.1 seconds and the clip 2, so the intro still runs after 1
    // second and is over after 3.
    Play(1);
    EXPECT_EQ(received, "");
    Play(2);
    EXPECT_EQ(received, "watched ");
    EXPECT_EQ(part, 1);
    EXPECT_TRUE(IsOpen("night"));
}

TEST_F(Intro, IsSkippedByHoldingItsButton) {
    Begin("opens");
    Play(0.1);
    Hold(0.3);
    EXPECT_EQ(received, "") << "That was too short";
    Play(0.2);
    Hold(0.62);
    EXPECT_EQ(received, "skipped ");
    // The click comes after about 0.1 + 0.3 + 0.2 + 0.5 = 1.1 seconds. Less the pause of 0.1, that
    // is 1 of the clip's 2 seconds.
    EXPECT_NEAR(part, 0.5, 0.1);
    Play(1);
    EXPECT_TRUE(IsOpen("night"));
}

TEST_F(Intro, OpensTheHomeScreenIfTheLevelCannotOpen) {
    // A listener that throws must not keep the next screen from opening.
    AGame::GlobalEventAggregator().Register<IntroWatchedEvent>([](const IntroWatchedEvent&) { throw std::runtime_error("who hears of it"); });
    // The finalizer throws for the first answer and returns false for the second; both must lead
    // to playScreen.
    for (const char* answer : {"fails", "declines"}) {
        Begin(answer);
        Play(4);
        EXPECT_TRUE(IsOpen("home")) << answer;
    }
}

// The player may skip the intro while its screen is still opening. The intro must wait until this has ended, because the next screen can't be opened
// before.
TEST_F(Intro, WaitsForItsOwnScreenToOpenIfSkippedEarly) {
    Begin("opens");
    Hold(0.5);
    Play(1);
    EXPECT_TRUE(IsOpen("night"));
}

}  // namespace
}  // namespace Entities::IntroAnimation
