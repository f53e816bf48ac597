/*
 * Checks the main loop of the game: updates, calls from other threads, end-of-frame callbacks,
 * pausing, rebooting and quitting. Handlers and callbacks add a text to one global list, and the
 * fixture's Frame() clears it first, so an expectation shows the calls of one frame in order. In a
 * frame, components are updated before the game's handlers; calls from other threads, end-of-frame
 * callbacks and drawing follow. Exceptions thrown by handlers must not keep the others from
 * running.
 */
#include <gmock/gmock.h>

#include <thread>

#include "engine/Application.h"
#include "engine/draw/Camera.h"
#include "engine/objects/StageObject.h"
#include "engine/ui/Canvas.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/events/SignalWithEOF.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/core/game/Reboot.h"

namespace Orvo::Core {
namespace {

using testing::ElementsAre;
using testing::UnorderedElementsAre;

// Global, so that plain functions without captures can record their calls too.
std::vector<std::string> calls;

// Records each call and then runs a function of the test.
class Handler : public IUpdateHandler, public IApplicationPauseHandler, public IApplicationQuitHandler, public AEndOfFrameHandler, public IService {
public:
    explicit Handler(std::string name, std::function<void()> then = nullptr) : _name(std::move(name)), _then(std::move(then)) {}

    void OnUpdate() override { Call(""); }
    void OnApplicationPause(bool paused) override { Call(paused ? " pauses" : " resumes"); }
    void OnApplicationQuit() override { Call(" quits"); }
    void OnEndOfFrame() override { Call(" ends"); }

private:
    void Call(std::string_view what) {
        calls.push_back(_name + std::string(what));
        if (_then) _then();
    }

    std::string _name;
    std::function<void()> _then;
};

class Game : public testing::Test {
protected:
    Game() { calls.clear(); }

    static DefaultGame& Start() { return Engine::StageObject::Create("Game").AddComponent<DefaultGame>(); }
    void Frame() {
        calls.clear();
        application.Frame(0.1);
    }

    // Must come before the game, because Start() creates an object in the running application.
    Engine::Application application;
    DefaultGame& game = Start();
};

[[noreturn]] void Fail() { throw std::runtime_error("On purpose"); }

TEST_F(Game, ContinuesWhenHandlersThrow) {
    Handler broken("broken", Fail), sound("sound");
    // Registering a service is enough to get all four kinds of calls. The sound handler is added
    // to three of them by hand and therefore has no end-of-frame call.
    AGame::RegisterService(&broken);
    AGame::AddUpdateHandler(sound);
    AGame::AddApplicationPauseHandler(sound);
    AGame::AddApplicationQuitHandler(sound);
    // The second frame shows that a handler stays registered after it has thrown. The callbacks
    // run only once and are added again each time.
    for (int frame = 0; frame < 2; ++frame) {
        AGame::AddEOFCallback(Fail);
        AGame::AddEOFCallback([] { calls.push_back("callback"); });
        Frame();
        // The order of callbacks and end-of-frame handlers is left open here.
        EXPECT_THAT(calls, UnorderedElementsAre("broken", "sound", "callback", "broken ends"));
    }
    calls.clear();
    application.Pause(true);
    application.Pause(false);
    // Quitting waits for the next frame, which still runs normally. Then all handlers are paused,
    // and only after that are they told to quit.
    Engine::Application::Quit();
    application.Frame(0.1);
    EXPECT_THAT(calls, ElementsAre("broken pauses", "sound pauses", "broken resumes", "sound resumes", "broken", "sound", "broken ends",
                                   "broken pauses", "sound pauses", "broken quits", "sound quits"));
}

TEST_F(Game, UpdatesAllHandlersWhileHandlersAreAddedAndRemoved) {
    Handler added("added"), next("next");
    auto destroyed = std::make_unique<Handler>("destroyed");
    // Changes the list in three ways while it is being run: it removes itself, adds a handler at
    // the end and destroys one that is still to come. No handler may be skipped because of that,
    // and the added one already runs in the same frame. The lambda may refer to `leaving` here
    // because it runs only later.
    Handler leaving("leaving", [&] {
        AGame::RemoveUpdateHandler(leaving);
        AGame::AddUpdateHandler(added);
        destroyed = nullptr;
    });
    for (Handler* handler : {&leaving, &next, destroyed.get()}) AGame::AddUpdateHandler(*handler);
    Frame();
    EXPECT_THAT(calls, ElementsAre("leaving", "next", "added"));
    Frame();
    EXPECT_THAT(calls, ElementsAre("next", "added"));
}

TEST_F(Game, UpdatesServicesAfterAllComponents) {
    struct Enemy : Engine::Component {
        void OnFrame() override { calls.push_back("enemy"); }
    };
    Handler timers("timers");
    AGame::AddUpdateHandler(timers);
    application.Frame(0.1);
    // Created after the handler was added and still updated first, so the order does not depend on
    // age.
    Engine::StageObject::Create("Enemy").AddComponent<Enemy>();
    Frame();
    EXPECT_THAT(calls, ElementsAre("enemy", "timers"));
}

TEST_F(Game, RunsCallsFromOtherThreadsBeforeTheEndOfFrame) {
    Handler handler("handler");
    AGame::RegisterService(&handler);
    // On the main thread the call is made at once and not queued.
    AGame::CallOnMainThread([] { calls.push_back("at once"); });
    EXPECT_THAT(calls, ElementsAre("at once"));
    std::thread([] {
        // This call throws, and the two calls queued behind it must still run.
        AGame::CallOnMainThread(Fail);
        AGame::CallOnMainThread([] { calls.push_back("first"); });
        AGame::CallOnMainThread([] { calls.push_back("second"); });
    }).join();
    Frame();
    EXPECT_THAT(calls, ElementsAre("handler", "first", "second", "handler ends"));
}

void AddCallbackAgain() {
    calls.push_back("callback");
    // Adds itself while it runs, which must count for the next frame. If it ran again in the same
    // frame, the frame would not end.
    AGame::AddEOFCallback(AddCallbackAgain);
}

TEST_F(Game, RunsAnEndOfFrameCallbackOncePerFrame) {
    Engine::Signal<> signal;
    signal.AddListener([] { calls.push_back("signal"); });
    Engine::Subscriptions drawing;
    drawing.Listen(Engine::Application::Drawing(), [] { calls.push_back("drawing"); });
    DispatchOnEOF(signal);
    // The second request for the same signal is dropped, as is the second AddCallbackAgain below.
    // A plain function can be recognized as the same callback, which is also what lets the test
    // remove it later.
    DispatchOnEOF(signal);
    AGame::AddEOFCallback(AddCallbackAgain);
    AGame::AddEOFCallback(AddCallbackAgain);
    Frame();
    EXPECT_THAT(calls, ElementsAre("signal", "callback", "drawing"));
    Frame();
    // The signal was requested for one frame only, but the callback has added itself again.
    EXPECT_THAT(calls, ElementsAre("callback", "drawing"));
    EXPECT_TRUE(AGame::RemoveEOFCallback(AddCallbackAgain));
    EXPECT_FALSE(AGame::ContainsEOFCallback(AddCallbackAgain));
    Frame();
    Frame();
    EXPECT_THAT(calls, ElementsAre("drawing"));
}

struct Surprise : IEvent {};

TEST_F(Game, CanBeReplacedDuringAnEvent) {
    DefaultGame* second = nullptr;
    AGame* booting = nullptr;
    // Kept in a variable so that the same listener can be removed at the end; it refers to locals
    // of this test.
    Engine::Action<> onBoot = [&] { booting = AGame::Instance(); };
    AGame::GameBootingStarted().AddListener(onBoot);
    AGame::GlobalEventAggregator().Register<Surprise>([](const Surprise&) { calls.push_back("told"); });
    // Registered last and therefore called first. The game is replaced before "told" has its turn,
    // and the event must still reach it.
    AGame::GlobalEventAggregator().Register<Surprise>([&](const Surprise&) { second = &Start(); });
    AGame::GlobalEventAggregator().Trigger(Surprise());
    EXPECT_THAT(calls, ElementsAre("told"));
    application.Frame(0.1);
    EXPECT_EQ(AGame::Instance(), second);
    EXPECT_EQ(booting, second);
    AGame::GameBootingStarted().RemoveListener(onBoot);
}

TEST_F(Game, NotifiesAllListenersWhenLoadedEvenIfOneThrows) {
    // Each function listens to the same promise and not to the one before it, so the exception
    // does not stop the second one.
    AGame::WhenLoadedPromise().Then(Fail).Then([] { calls.push_back("loaded"); }).Finally([] { calls.push_back("finally"); });
    AGame::SetIsLoaded(true);
    EXPECT_THAT(calls, ElementsAre("loaded", "finally"));
}

TEST_F(Game, KeepsEndOfFrameCallbacksAcrossAReboot) {
    AGame::SetIsLoaded(true);
    AGame::AddEOFCallback([] { calls.push_back("callback"); });
    // Runs the steps of a reboot directly. Afterwards there is no game, and the promise is pending
    // again for the next one.
    for (const RebootStep& step : ExecuteOnReboot::Steps()) step.run();
    EXPECT_FALSE(AGame::HasInstance());
    EXPECT_EQ(AGame::WhenLoadedPromise().State(), Engine::PromiseState::Pending);
    // The new game runs the callback that was added while the old one existed.
    Start();
    Frame();
    EXPECT_THAT(calls, ElementsAre("callback"));
}

TEST_F(Game, IsUnavailableWhileQuitting) {
    // The checks run inside the call that announces the quit, when the game must already be out of
    // reach.
    Handler handler("handler", [] {
        EXPECT_FALSE(AGame::HasInstance());
        EXPECT_FALSE(AGame::Service<Handler>());
        EXPECT_EQ(AGame::GetPlatformInfo(), "Application is quitting");
    });
    AGame::RegisterService(&handler);
    // The function above runs on every call to the handler. Updates, pauses and the end of the
    // frame come while the game is still available, so they are switched off and only the quit
    // remains.
    AGame::RemoveUpdateHandler(handler);
    AGame::RemoveApplicationPauseHandler(handler);
    handler.SetEndOfFrameCallbackEnabled(false);
    Engine::Application::Quit();
    Frame();
    EXPECT_THAT(calls, ElementsAre("handler quits"));
}

TEST_F(Game, ConvertsWorldPositionsToCanvasPositions) {
    auto& world = Engine::StageObject::Create("World camera").AddComponent<Engine::Camera>();
    auto& ui = Engine::StageObject::Create("UI camera").AddComponent<Engine::Camera>();
    ui.SetOrthographic(true);
    // Moves the UI camera away from the world camera, so that returning the position unchanged
    // would fail.
    ui.GetTransform().SetPosition({100, 0, 0});
    auto& canvas = Engine::StageObject::Create("Canvas").AddComponent<Engine::Canvas>();
    canvas.SetRenderMode(Engine::RenderMode::ScreenCamera);
    canvas.SetCamera(&ui);

    Engine::Vector3 enemy(1, 2, 10);
    Engine::Vector3 healthBar = AGame::TransformPositionToUISpace(enemy, world, canvas);
    // The two points differ in the world but must meet on the screen, each seen through its own
    // camera.
    EXPECT_LT(glm::distance(Engine::Vector2(ui.WorldToScreen(healthBar)), Engine::Vector2(world.WorldToScreen(enemy))), 0.01f);
}

}  // namespace
}  // namespace Orvo::Core
