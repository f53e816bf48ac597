/*
 * Checks how the screen manager changes, reloads, preloads and releases screens, and what remains
 * when a step fails, memory runs low or the manager is destroyed in the middle. Most of the tests
 * describe a few screens, start the manager and compare the recorded hooks in their exact order,
 * or look at which scenes are open. Windows take part because they can take the focus from a
 * screen or hide it. The last test mixes faults, transitions and interruptions over many changes
 * and compares the number of objects that remain.
 */
#include "framework/ui/tests/ScreenTest.h"

#include <gmock/gmock.h>

#include "engine/content/Preferences.h"
#include "engine/input/Input.h"
#include "engine/ui/CanvasGroup.h"
#include "framework/ui/screen/AdditionalScenes.h"
#include "framework/ui/screen/LoadingOverlay.h"
#include "framework/ui/screen/LowMemoryDetectionForPreload.h"
#include "framework/ui/screen/ScreenUtils.h"
#include "framework/ui/view/ScreenRevealAnimations.h"

namespace Orvo::View {
namespace {

// Closes all windows when one of them hides it.
class JealousScreen : public BaseScreenController {
public:
    static void Describe(Engine::TypeBuilder<JealousScreen>& type) { type.Base<BaseScreenController>(); }

protected:
    // Called while a window is being opened over the screen, so the reason for hiding disappears
    // before the hiding is complete.
    void HideScreen() override { Core::AGame::Service<WindowManager>()->CloseAllWindowsImmediately(); }
};
// The scenes name these components as text in their JSON, so both types have to be described
// before a scene is loaded.
const Engine::Described<TestScreen, JealousScreen> described;

using Screens = ScreenTest;

TEST_F(Screens, NotifyTheirControllersInOrder) {
    for (const char* id : {"a", "b"}) AddScreen(id);
    StartScreens();
    screens->OnOldScreenHiddenSignal.AddListener(
        [](IScreenDetail& screen) { TestScreen::Events += "hidden:" + screen.ScreenDefinition()->ID() + " "; });
    screens->OnNewScreenShownSignal.AddListener(
        [](IScreenDetail& screen) { TestScreen::Events += "shown:" + screen.ScreenDefinition()->ID() + " "; });
    screens->OnScreenStartChangingSignal.AddListener(
        [](const ScreenChangingData& data) { TestScreen::Events += fmt::format("{}>{} ", data.OldScreenID(), data.NewScreenID()); });

    EXPECT_TRUE(Go("a"));
    // The first change has no old screen, which leaves the part before ">" empty, and nothing is
    // reported as hidden.
    EXPECT_EQ(TakeEvents(), "a.Initialize a.Prepare shown:a >a a.Opened a.Focus a.Ready ");
    EXPECT_TRUE(Go("b"));
    // The old screen loses its focus only after the new one is initialized, and is destroyed only
    // after the new one is shown. Until then there is a screen to return to.
    EXPECT_EQ(TakeEvents(), "a.Closing b.Initialize a.NoFocus b.Prepare shown:b a>b hidden:a a.WillDestroy b.Opened b.Focus b.Ready ");
    EXPECT_FALSE(IsOpen("a"));
    EXPECT_EQ(Engine::Scene::Active().Name(), "b");
    EXPECT_EQ(screens->PreviousScreenDefinition(), &Screen("a"));

    EXPECT_TRUE(Go("b"));  // reloads the scene
    // In a reload the old instance is destroyed before the new one is initialized, since both come
    // from the same scene. The change is therefore reported without an old screen, as ">b".
    EXPECT_EQ(TakeEvents(), "b.Closing b.WillDestroy b.Initialize b.Prepare shown:b >b b.Opened b.Focus b.Ready ");
    EXPECT_EQ(screens->ScreenChangeCount(), 3);
}

TEST_F(Screens, RejectRequestsDuringAChange) {
    for (const char* id : {"a", "b"}) AddScreen(id);
    StartScreens();
    EXPECT_TRUE(screens->ChangeScreen(Screen("a")));
    // ChangeScreen returns at once and tells only whether the request was accepted. A request
    // during a change is dropped and not kept for later, as the count of 1 below shows.
    EXPECT_FALSE(screens->ChangeScreen(Screen("b")));
    EXPECT_THAT(log, testing::HasSubstr("Trying to change screen to [b] while the screen is already being changed to [a]"));
    for (int i = 0; i < 10; ++i) application.Frame(0.02);
    EXPECT_EQ(screens->CurrentScreenID(), "a");
    EXPECT_EQ(screens->ScreenChangeCount(), 1);

    FetchableRuntimeScreenDefinition nowhere("nowhere", Engine::AssetReference<Engine::Scene>());
    // A definition without a scene is refused before a change begins, so the manager stays free
    // for the next request.
    EXPECT_FALSE(screens->ChangeScreen(nowhere));
    EXPECT_TRUE(Go("b"));
}

// If a change fails at any point, the player stays on the current screen, which must work as before, and can change to another one.
TEST_F(Screens, KeepTheCurrentScreenIfAChangeFails) {
    for (const char* id : {"a", "b"}) AddScreen(id);
    Name("lost");
    StartScreens();
    screens->OnScreenChangeEndedSignal.AddListener([](bool hasChanged) { TestScreen::Events += hasChanged ? "changed " : "stayed "; });
    Go("a");
    // The three faults come at different stages: "lost" has no scene to load, b.Initialize fails
    // when its scene is loaded, and b.Prepare fails when b is about to be shown.
    for (std::string fault : {"", "b.Initialize", "b.Prepare"}) {
        TestScreen::FailsAt = fault;
        TakeEvents();
        EXPECT_FALSE(Go(fault.empty() ? "lost" : "b")) << fault;
        // The current screen was already told that it is closing, so it must be told again that it
        // is open, focused and ready. It must not be destroyed on the way.
        EXPECT_THAT(TakeEvents(), testing::AllOf(testing::StartsWith("a.Closing "), testing::EndsWith("a.Opened a.Focus a.Ready stayed "),
                                                 testing::Not(testing::HasSubstr("a.WillDestroy"))))
            << fault;
        EXPECT_EQ(screens->CurrentScreenID(), "a") << fault;
        EXPECT_TRUE(screens->ActiveSceneController()->HasFocus()) << fault;
        EXPECT_FALSE(IsOpen("b")) << fault;
        EXPECT_FALSE(screens->IsChanging());
        TestScreen::FailsAt.clear();
        // Shows that the failed change left nothing behind that blocks b, and then returns to a,
        // where the next pass has to begin.
        EXPECT_TRUE(Go("b")) << fault;
        EXPECT_TRUE(Go("a")) << fault;
    }
    // An exception in a hook of the old screen must not prevent the change.
    TestScreen::FailsAt = "a.Closing";
    EXPECT_TRUE(Go("b"));
}

TEST_F(Screens, AreShownAgainIfTheyCloseTheWindowThatHidesThem) {
    // Written by hand because AddScreen always uses TestScreen. The occlusion mode "Hide" is what
    // makes an opened window call HideScreen.
    content.Write("scenes/a.json", R"({"objects": [{"name": "a", "components": [
        "RectTransform", "Canvas", {"$type": "JealousScreen", "occlusionMode": "Hide", "hideScreenOnLoad": false}]}]})");
    Name("a");
    AddWindow("shop", R"("WindowController")");
    StartScreens();
    Go("a");
    windows->OpenWindowOnRoot(&Definition("shop"));
    Run();
    // The screen closed the window from its own HideScreen, so no later closing would bring it
    // back. It has to be visible again by now.
    EXPECT_TRUE(windows->OpenedWindows().empty());
    EXPECT_TRUE(screens->ActiveSceneController()->IsVisible());
}

TEST_F(Screens, CanBeLeftAfterAFailedReload) {
    for (const char* id : {"a", "b"}) AddScreen(id);
    StartScreens();
    Go("a");
    TestScreen::FailsAt = "a.Initialize";
    EXPECT_FALSE(Go("a"));
    // A reload unloads the old instance first, so after a failure there is no screen to go back
    // to. The manager must still accept new changes, including one to the same screen.
    EXPECT_EQ(screens->ActiveScreen(), nullptr);
    EXPECT_FALSE(IsOpen("a"));
    TestScreen::FailsAt.clear();
    EXPECT_TRUE(Go("a"));
    EXPECT_TRUE(Go("b"));
}

TEST_F(Screens, KeepTheirServicesWhenReloaded) {
    AddScreen("a", "", R"(, "PlayScreenRevealAnimationController")");
    StartScreens();
    // The second pass is a reload. The controller registers itself as a service, so the old one
    // has to be gone before the new one arrives, or the log would mention a double registration.
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(Go("a"));
    EXPECT_NE(Core::AGame::Service<Entities::Utils::PlayScreenRevealAnimationController>(), nullptr);
    EXPECT_THAT(log, testing::Not(testing::HasSubstr("already registered")));
}

TEST_F(Screens, OpenTheHomeScreenIfAReloadFails) {
    for (const char* id : {"a", "home"}) AddScreen(id);
    StartScreens(R"(, "homeScreen": "data/home")");
    Go("a");
    TestScreen::FailsAt = "a.Initialize";
    // The request itself still counts as failed, although the player ends up on the home screen.
    EXPECT_FALSE(Go("a"));
    EXPECT_EQ(screens->CurrentScreenID(), "home");
}

TEST_F(Screens, LoseTheirFocusToWindows) {
    for (const char* id : {"a", "b"}) AddScreen(id);
    AddWindow("shop", R"({"$type": "WindowController", "closeWindowOnBackPress": true})");
    StartScreens();
    // Runs frames after the key so that a window has time to close before the next check.
    auto pressBack = [&] {
        Engine::Input::KeyDown(Engine::Key::Escape);
        Engine::Input::KeyUp(Engine::Key::Escape);
        Run();
    };
    windows->OpenWindowOnRoot(&Definition("shop"));
    Run();
    pressBack();
    EXPECT_TRUE(windows->OpenedWindows().empty()) << "The first start asks questions before there is a screen";
    Go("a");
    TakeEvents();
    pressBack();
    windows->OpenWindowOnRoot(&Definition("shop"));
    Run();
    // The first press reaches the screen, as no window is open. After that the window takes the
    // focus.
    EXPECT_EQ(TakeEvents(), "a.Back a.NoFocus ");
    pressBack();
    EXPECT_TRUE(windows->OpenedWindows().empty());
    // The press went to the window alone: there is no a.Back, only the focus that returns when the
    // window closes.
    EXPECT_EQ(TakeEvents(), "a.Focus ");

    auto& cover = Engine::StageObject::Create("Cover").AddComponent<LoadingOverlay>();
    for (bool isCovered : {true, false}) {
        cover.SetState(isCovered);
        pressBack();
        // While the overlay covers the game, the key reaches nobody. The second pass shows that
        // this ends together with the overlay.
        EXPECT_EQ(TakeEvents(), isCovered ? "" : "a.Back ");
    }

    // A window that is open during a change keeps the focus.
    windows->OpenWindowOnRoot(&Definition("shop"));
    Run();
    Go("b");
    // A new screen normally gets the focus when it opens, but here it has to wait until the window
    // is closed.
    EXPECT_FALSE(screens->ActiveSceneController()->HasFocus());
    windows->CloseAllWindows();
    Run();
    EXPECT_TRUE(screens->ActiveSceneController()->HasFocus());
}

TEST_F(Screens, BackKeyDoesNotAnswerAWindowThatIsStillOpening) {
    AddScreen("a");
    // The delay of 10 frames keeps the window in its opening state long enough to press the key
    // during it.
    AddWindow("question", R"({"$type": "ConfirmationWindowController", "left": {"button": "#question/No"}, "right": {"button": "#question/Yes"}},
        {"$type": "WindowTweenAnimationController", "openFramesDelay": 10})",
              R"({"name": "No", "components": ["Button"]}, {"name": "Yes", "components": ["Button"]})");
    StartScreens();
    Go("a");
    // Stays empty unless the window returns a bool, so an answer of false can be told apart from
    // no answer at all.
    std::optional<bool> answer;
    WindowDetail& question = *windows->OpenWindowOnRoot(&Definition("question"), {}, [&](const WindowReturnData& data) {
        if (const bool* given = data.TryCastResult<bool>()) answer = *given;
    });
    Run();
    // Stops the test if the window is already open, because the key press would then check
    // something else.
    ASSERT_EQ(question.State(), WindowDetail::WindowState::Opening);
    Engine::Input::KeyDown(Engine::Key::Escape);
    Engine::Input::KeyUp(Engine::Key::Escape);
    for (int i = 0; i < 5; ++i) Run();
    windows->CloseAllWindows();
    Run();
    EXPECT_TRUE(windows->OpenedWindows().empty());
    // Neither the early key press nor the closing of all windows may count as a choice between the
    // two buttons.
    EXPECT_FALSE(answer.has_value());
}

TEST_F(Screens, CanHaveTheirOwnLoadingPriority) {
    AddScreen("a");
    AddScreen("b", R"("loadPriority": "Low",)");
    StartScreens();
    for (auto [screen, priority] : {std::pair("a", Engine::LoadPriority::High), {"b", Engine::LoadPriority::Low}}) {
        screens->ChangeScreen(Screen(screen));
        // The priority is already set when ChangeScreen returns. Screen a has no setting of its
        // own and loads with High. After the change the value must be back at Normal, or it would
        // also slow down or favour other loading.
        EXPECT_EQ(Engine::LoadingTime::Priority, priority) << screen;
        for (int i = 0; i < 5; ++i) Run();
        EXPECT_EQ(Engine::LoadingTime::Priority, Engine::LoadPriority::Normal);
    }
}

TEST_F(Screens, StayLoadedByTheirPreloadType) {
    AddScreen("a", R"("preloadType": "StoreOnFirstLoad",)");
    AddScreen("b", R"("preloadType": "Preload",)");
    AddScreen("c", R"("suspendPreloadedViews": true,)");
    Name("lost", R"("preloadType": "Preload",)");  // a screen that can't be loaded doesn't delay the others
    StartScreens();
    Go("a");
    EXPECT_TRUE(IsOpen("b"));
    // A preloaded screen is an open scene that is kept invisible by the alpha of its canvas group.
    EXPECT_EQ(Engine::Scene::Find("b")->Roots().front()->GetComponent<Engine::CanvasGroup>()->Alpha(), 0);
    TakeEvents();
    Go("b");
    // There is no b.Initialize here, because b was initialized when it was preloaded, before the
    // events were cleared. The change starts directly with the preparation.
    EXPECT_THAT(TakeEvents(), testing::StartsWith("a.Closing a.NoFocus b.Prepare "));
    EXPECT_TRUE(IsOpen("a"));

    Go("c");  // suspends preloading
    // Screen c has suspendPreloadedViews, which closes the stored screen a as well as the
    // preloaded b. Leaving c loads b again without being asked.
    EXPECT_FALSE(IsOpen("a") || IsOpen("b"));
    Go("a");
    EXPECT_TRUE(IsOpen("a") && IsOpen("b"));

    // Releases only preloaded screens, and none during a change.
    EXPECT_EQ(screens->ReleasePreloadedInactiveScreens(), 1);
    Run();
    EXPECT_FALSE(IsOpen("b"));
    screens->ChangeScreen(Screen("b"));
    // During a change b is the target and must not be taken away.
    EXPECT_EQ(screens->ReleasePreloadedInactiveScreens(), 0);
}

TEST_F(Screens, PreloadResumesAfterTheLastSuspensionEnds) {
    AddScreen("a");
    AddScreen("b", R"("preloadType": "Preload",)");
    StartScreens();
    Go("a");
    // The suspension lasts as long as the task that holds its result, so the variable has to be
    // kept.
    Engine::Task<PreloadSuspension> first = screens->SuspendPreload();
    {
        // Ends with this block. The first suspension is still held then, so preloading must remain
        // off.
        Engine::Task<PreloadSuspension> second = screens->SuspendPreload();
        Run();
        EXPECT_FALSE(IsOpen("b"));
    }
    EXPECT_TRUE(screens->IsPreloadSuspended());
    // Assigning an empty task drops the last suspension and with it the block on preloading.
    first = {};
    EXPECT_FALSE(screens->IsPreloadSuspended());

    // The screen is opened again before the suspension could unload it.
    first = screens->SuspendPreload();
    // No frame runs between the suspension and this change, so b is still loaded but due to be
    // unloaded. Becoming the current screen has to save it.
    EXPECT_TRUE(Go("b"));
    first = {};
    Run();
    EXPECT_EQ(screens->CurrentScreenID(), "b");
    EXPECT_TRUE(IsOpen("b"));
}

TEST_F(Screens, AreUnloadedWhenTheirManagerIsDestroyed) {
    for (const char* id : {"a", "b"}) AddScreen(id);
    StartScreens();
    Go("a");
    Engine::Task<bool> change = screens->ChangeScreenAsync(Screen("b"));
    // One frame lets the change begin, so that both a and the arriving b have to be cleaned up.
    application.Frame(0.02);
    Engine::Task<> end = screens->DestroyManager();
    // From the start of the destruction no new change is accepted, even though the manager still
    // needs frames to unload its scenes.
    EXPECT_FALSE(screens->ChangeScreen(Screen("a")));
    for (int i = 0; i < 20; ++i) application.Frame(0.02);
    EXPECT_TRUE(end.IsDone());
    EXPECT_EQ(change.Status(), Engine::TaskStatus::Cancelled);
    EXPECT_FALSE(IsOpen("a") || IsOpen("b"));
}

// The listener with the lower priority is called first, regardless of the order of the roots.
class Listener : public Engine::Component, public IOnScreenPrepareListener {
public:
    // Makes the priority a field that the JSON of a scene can set.
    static void Describe(Engine::TypeBuilder<Listener>& type) { type.Field<&Listener::priority>(); }
    int GetScreenPreparePriority() const override { return priority; }
    void OnScreenAwake(BaseScreenController&) override { TestScreen::Events += fmt::format("awake{} ", priority); }
    void OnScreenStart(BaseScreenController&) override { TestScreen::Events += fmt::format("start{} ", priority); }
    int priority = 0;
};
const Engine::Described<Listener> describedListener;

TEST_F(Screens, CanConsistOfSeveralScenes) {
    // The scenes are chained: a asks for extra, and extra asks for nested. Loading has to follow
    // the second step too before the screen is prepared.
    content.Write("scenes/extra.json",
                  R"({"objects": [{"name": "Extra", "components": [{"$type": "AdditionalScenesLoader", "additionalScenes": ["nested"]}]}]})");
    content.Write("scenes/nested.json", R"({"objects": [{"name": "Nested", "components": [{"$type": "Listener", "priority": -1}]}]})");
    AddScreen("a", "", R"(, {"$type": "Listener", "priority": 5}, {"$type": "AdditionalScenesLoader", "additionalScenes": ["extra"]})");
    StartScreens();
    EXPECT_TRUE(Go("a"));
    // Listeners from all the scenes are sorted together, so -1 from the innermost scene comes
    // before 5 from a. Every listener is awake before the first one starts, and all of this
    // happens between Initialize and Prepare.
    EXPECT_EQ(TakeEvents(), "a.Initialize awake-1 awake5 start-1 start5 a.Prepare a.Opened a.Focus a.Ready ");
    EXPECT_FALSE(IsOpen("extra") || IsOpen("nested"));
    // The roots of the additional scenes move into the screen's own scene: a, Extra and Nested.
    // Unloading a is then enough to remove them.
    EXPECT_EQ(Engine::Scene::Find("a")->Roots().size(), 3);
}

TEST_F(Screens, UnloadAdditionalScenesIfLoadingFails) {
    content.Write("scenes/extra.json",
                  R"({"objects": [{"name": "Extra", "components": [{"$type": "AdditionalScenesLoader", "additionalScenes": ["lost"]}]}]})");
    content.Write("scenes/other.json", R"({"objects": []})");
    AddScreen("a");
    // The failure comes from two places, directly and through extra, and "other" is requested
    // twice. Whatever was loaded by then has to be unloaded with b.
    AddScreen("b", "", R"(, {"$type": "AdditionalScenesLoader", "additionalScenes": ["other", "extra", "lost", "other"]})");
    StartScreens();
    Go("a");
    EXPECT_FALSE(Go("b"));
    Run();
    EXPECT_FALSE(IsOpen("extra") || IsOpen("other") || IsOpen("b"));
    EXPECT_EQ(screens->CurrentScreenID(), "a");
}

TEST_F(Screens, ManagerCanBeDestroyedDuringAChange) {
    for (const char* id : {"a", "b"}) AddScreen(id);
    StartScreens();
    Go("a");
    // Added after a is open, so it fires only for b. At that moment both screens are loaded, and
    // the manager is destroyed from inside its own change, which has to stop without touching what
    // is gone.
    screens->OnNewScreenShownSignal.AddListener([this](IScreenDetail&) { screens->DestroyManager(); });
    screens->ChangeScreen(Screen("b"));
    for (int i = 0; i < 3; ++i) Run();
    EXPECT_EQ(screens->ActiveScreen(), nullptr);
    EXPECT_FALSE(IsOpen("a") || IsOpen("b"));
}

TEST_F(Screens, ArePreloadedUnlessPreloadIsTurnedOff) {
    AddScreen("a");
    AddScreen("b", R"("preloadType": "Preload",)");
    StartScreens();
    Go("a");
    EXPECT_TRUE(IsOpen("b"));
    // Sets a default only: nobody has chosen yet, so preloading is turned off for both screens and
    // windows.
    LowMemoryDetectionForPreload::TurnOffPreloadSettingIfNotChosen();
    EXPECT_FALSE(ScreenManager::PreloadAllowed() || WindowManager::PreloadAllowed());
    LowMemoryDetectionForPreload::SetPreloadIsEnabled(false);
    Run();
    EXPECT_FALSE(IsOpen("b"));
    LowMemoryDetectionForPreload::SetPreloadIsEnabled(true);
    // Now the player's setting has been chosen, and the same call must leave it on.
    LowMemoryDetectionForPreload::TurnOffPreloadSettingIfNotChosen();
    EXPECT_TRUE(ScreenManager::PreloadAllowed() && WindowManager::PreloadAllowed());
    // The settings are kept in the preferences, so they are removed to keep them from reaching the
    // next test.
    Engine::Preferences::DeleteAll();
}

TEST_F(Screens, AreReleasedAfterAChangeIfMemoryRunsLowMeanwhile) {
    for (const char* id : {"a", "c"}) AddScreen(id);
    AddScreen("b", R"("preloadType": "Preload",)");
    StartScreens();
    Go("a");
    screens->ChangeScreen(Screen("c"));
    // The change to c is still running, and nothing is released during a change. So b is still
    // open on the next line and is released once the change has ended.
    LowMemoryDetectionForPreload::SetPreloadIsEnabled(false);
    EXPECT_TRUE(IsOpen("b"));
    for (int i = 0; i < 3; ++i) Run();
    EXPECT_EQ(screens->CurrentScreenID(), "c");
    EXPECT_FALSE(IsOpen("b"));
    Engine::Preferences::DeleteAll();
}

TEST_F(Screens, CanBeUsedByRequirementsAndButtons) {
    for (const char* id : {"a", "b"}) AddScreen(id);
    AddWindow("shop", R"("WindowController")");
    content.Write("templates/button.json", R"({"components": ["RectTransform", "Button", {"$type": "ChangeScreenButton", "definition": "data/b"}]})");
    // A requirement can't be loaded alone, so this small data sheet owns one and lets the JSON
    // describe it.
    struct Holder : Engine::DataSheet {
        static void Describe(Engine::TypeBuilder<Holder>& type) { type.Field<&Holder::requirement>(); }
        std::unique_ptr<Unlockables::IRequirement> requirement;
    };
    // Has to exist before data/holder is loaded, because the file names the type.
    static const Engine::Described<Holder> describedHolder;
    content.Write("data/holder.json",
                  R"({"$type": "Holder", "requirement": {"$type": "ActiveScreenRequirement", "screenDefinition": "data/b", "requireFocus": true}})");
    StartScreens();
    auto& requirement = *Engine::Assets::Load<Holder>("data/holder")->requirement;
    int changes = 0;
    requirement.StateChangedSignal().AddListener([&] { ++changes; });
    requirement.RegisterListeners();
    Go("a");
    EXPECT_FALSE(requirement.Evaluate());

    // Opening a may have sent signals of its own, so the counting starts again before the click.
    changes = 0;
    Engine::Instantiate(Engine::Assets::GetTemplate("templates/button")).GetComponent<Engine::Button>()->Click();
    for (int i = 0; i < 3; ++i) Run();
    // The screen becomes active and gets its focus in one change, but the requirement switches
    // from false to true just once and must report it once.
    EXPECT_EQ(changes, 1);
    EXPECT_TRUE(requirement.Evaluate());
    windows->OpenWindowOnRoot(&Definition("shop"));
    Run();
    EXPECT_GT(changes, 1);
    // With requireFocus it isn't enough that b is the current screen: the window has taken its
    // focus.
    EXPECT_FALSE(requirement.Evaluate());
    requirement.UnregisterListeners();
}

TEST_F(Screens, LeakNoObjectsAfterManyChanges) {
    content.Write("data/picture.json",
                  R"({"$type": "FetchableScreenDefinition", "ID": "picture", "sceneAsset": "scenes/a"})");  // any loaded asset can be used here
    // The kinds belong to s0 to s3 in this order, so the changes mix screens that are unloaded,
    // preloaded and stored. All four hold the same asset, which may go only when the last of them
    // lets go of it.
    const char* kinds[] = {"UnloadOnExit", "Preload", "StoreOnFirstLoad", "UnloadOnExit"};
    for (int i = 0; i < 4; ++i) {
        AddScreen(
            fmt::format("s{}", i),
            fmt::format(R"("preloadType": "{}", "preloadedAssets": {{"assets": ["data/picture"]}}, "suspendPreloadedViews": {},)", kinds[i], i == 3));
    }
    AddScreen("end");
    Name("lost");
    content.Write("data/fade.json", R"({"$type": "FadeOutTransition", "hideDuration": 0.05, "showDuration": 0.05})");
    content.Write("templates/transitions.json", R"({"components": [{"$type": "TransitionManager", "useDefaultTransition": true,
        "defaultTransition": {"transition": "data/fade"}, "transitionPresets": [{"fromScreen": "s0", "toScreen": "s1"},
            {"fromScreen": "s1", "toScreen": "s2", "transition": "data/fade", "waitForUnloadBeforeLoad": true}]}]})");
    StartScreens();
    Engine::Instantiate(Engine::Assets::GetTemplate("templates/transitions"));

    // Counts the loaded data sheets, the root objects of all open scenes and the components below
    // them, including inactive ones. Something left behind by a change raises the number.
    auto count = [] {
        std::size_t objects = Engine::DataSheet::All().size();
        for (const auto& scene : Engine::Scene::All()) {
            for (const auto& root : scene->Roots()) objects += 1 + root->GetComponentsInChildren<Engine::Component>(true).size();
        }
        return objects;
    };
    const char* faults[] = {"", "", "s1.Initialize", "s2.Prepare", "s0.Closing", "s3.WillDestroy", "s0.Prepare"};
    std::size_t before = 0;
    for (int i = 0; i < 50; ++i) {
        // Seven faults against a different rhythm of targets make the same fault meet different
        // changes. An empty entry means a pass without a fault.
        TestScreen::FailsAt = faults[i % 7];
        // i * i % 4 is 0 for even and 1 for odd numbers, and i / 25 adds 1 in the second half. So
        // 3 gives s1, 26 gives s1 and 27 gives s2, while 10, 21, 32 and 43 ask for the screen that
        // can't be loaded.
        std::string next = i % 11 == 10 ? "lost" : fmt::format("s{}", i * i % 4 + i / 25);
        Engine::Task<bool> change = screens->ChangeScreenAsync(Screen(next == "s4" ? "s2" : next));
        // Between 0 and 4 frames pass first, so that the release and the suspension below meet the
        // change at different stages.
        for (int frame = 0; frame < i % 5; ++frame) application.Frame(0.02);
        if (i % 3 == 0) screens->ReleasePreloadedInactiveScreens();
        if (i % 4 == 0) screens->SuspendPreload();  // ends the suspension immediately, because its result isn't stored
        for (int frame = 0; frame < 100 && !change.IsDone(); ++frame) application.Frame(0.02);
        EXPECT_TRUE(change.IsDone()) << i;
        change.Error();  // marks the error as handled
        // The objects are counted twice, after 10 and after 50 changes. The first count serves as
        // the measure, as by then everything that is loaded once and kept is already included.
        if (i != 9 && i != 49) continue;
        TestScreen::FailsAt.clear();
        // Leaves the numbered screens, since the current screen is never released and would change
        // the count.
        Go("end");
        while (screens->ReleasePreloadedInactiveScreens() > 0) Run();
        // This time the result is stored, so nothing is preloaded again while the objects are
        // counted. It ends with this pass of the loop, and the following changes run with
        // preloading again.
        Engine::Task<PreloadSuspension> suspension = screens->SuspendPreload();
        Run();
        EXPECT_FALSE(IsOpen("s0") || IsOpen("s1") || IsOpen("s2") || IsOpen("s3"));
        // With all four screens closed nobody uses the shared asset any more, so it must be
        // unloaded too.
        EXPECT_EQ(Engine::Assets::FindLoaded("data/picture"), nullptr);
        if (i == 9) before = count();
        else EXPECT_EQ(count(), before);
    }
}

}  // namespace
}  // namespace Orvo::View
