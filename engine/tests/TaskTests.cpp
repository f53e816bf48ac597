/*
 * Checks how coroutines, background jobs and the task lock behave while an application is stepped
 * by hand. A task runs at once up to its first wait, and then goes on inside Application::Frame,
 * so the tests count what happened before and after each frame. Most of the tests are about
 * endings: a destroyed component, an unloaded scene, a cancelled handle or a stop request must end
 * the waiting coroutine and destroy its locals. The Application is created first in the tests that
 * need frames, because objects and waits depend on it.
 */
#include <gtest/gtest.h>

#include <random>

#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/callbacks/Signal.h"
#include "engine/objects/Scene.h"
#include "engine/tasks/Background.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/tasks/TaskLock.h"
#include "engine/tests/Allocations.h"
#include "engine/tween/Animate.h"

namespace Engine {
namespace {

// Counts the coroutines that are still alive: as a local of a coroutine, it is destroyed when the
// coroutine ends or is cancelled.
struct Counted {
    explicit Counted(int& count) : count(count) { ++count; }
    ~Counted() { --count; }
    int& count;
};

class Walker : public Component {
public:
    Task<> Loop(int& alive, int& steps) {
        Counted counted(alive);
        for (;;) {
            ++steps;
            co_await NextFrame();
        }
    }
    Task<> DestroySelfAfterAFrame(int& alive) {
        Counted counted(alive);
        co_await NextFrame();
        // The component goes away while its own coroutine is running. The coroutine keeps running
        // until its next wait, so the checks below still execute.
        DestroyNow(&GetObject());
        EXPECT_TRUE(IsDestroyed());
        int steps = 0;
        EXPECT_EQ(Loop(alive, steps).Status(), TaskStatus::Cancelled) << "a task went on though its component was gone when it started";
        // This wait doesn't return. It ends the coroutine and destroys its locals, which brings
        // the count down.
        co_await NextFrame();
        ADD_FAILURE() << "went on after its component was destroyed";
    }
    int& Value() { return _value; }

private:
    int _value = 0;
};

TEST(Task, EndsWhenItsComponentIsDestroyed) {
    Application application;
    int alive = 0, steps = 0;
    auto& walker = StageObject::Create("Walker").AddComponent<Walker>();
    for (int i = 0; i < 9; ++i) walker.Loop(alive, steps);
    walker.DestroySelfAfterAFrame(alive);
    EXPECT_EQ(alive, 10);
    application.Frame(0.1);
    EXPECT_EQ(alive, 0);
    // Each of the 9 loops steps once when it starts and once in the frame. They started before the
    // destroying task, so they get their second step before the component goes: 9 * 2 = 18.
    EXPECT_EQ(steps, 18);
}

// Creates another object when it is destroyed with its scene.
class Heir : public Component {
public:
    // Static, because it is read after the component that set it is gone.
    static inline bool wasWhole = false;
    Task<> Reign() {
        struct Testament {
            const Object& heir;
            // Once the destructor of Heir has run, the object no longer counts as an Heir. True
            // therefore means that the locals of the coroutine were destroyed first.
            ~Testament() { wasWhole = Is<Heir>(&heir); }
        } testament{*this};
        co_await NextFrame();
    }

protected:
    // Starts a task in the middle of the unloading, so a single pass over the tasks that existed
    // before it would miss this one.
    void OnDestroy() override { StageObject::Create("Heir").AddComponent<Heir>().Reign(); }
};

TEST(Task, EndsBeforeItsComponentWhenTheSceneUnloads) {
    Application application;
    Scene& scene = Scene::Create("Palace");
    Scene::SetActive(scene);
    StageObject::Create("Heir").AddComponent<Heir>();
    Scene::Unload(&scene);
    application.Frame(0.1);
    EXPECT_TRUE(Heir::wasWhole);
}

// Ends, cancels, replaces or delays tasks at random, to disturb the lists in which other
// coroutines wait. The values 5 to 7 do nothing but wait for the next frame.
Task<> Restless(std::vector<int>& steps, int self, std::minstd_rand& random, std::vector<Task<>>& all) {
    for (;;) {
        ++steps[self];
        switch (random() % 8) {
            case 0: co_return;
            case 1: all[random() % all.size()].Cancel(); break;
            // The replacement runs up to its first wait before the assignment. The assignment then
            // drops the handle of the coroutine that is still executing this line.
            case 2: all[self] = Restless(steps, self, random, all); co_return;
            // The condition is false on its first check and true on the next, so the task really
            // has to wait.
            case 3: co_await Until([first = true]() mutable { return !std::exchange(first, false); }); break;
            case 4: co_await Next(FramePhase::LateUpdate); break;
            default: break;
        }
        co_await NextFrame();
    }
}

// A coroutine that waits for the next frame is resumed exactly once per frame, whatever other coroutines do.
TEST(Task, LoopsKeepTheirOrderWhileOtherTasksStartAndEnd) {
    Application application;
    constexpr int Steady = 50, Others = 200;
    std::vector<int> order, steps(Others);
    std::minstd_rand random(7);
    std::vector<Task<>> all(Others);
    // The list is a parameter and not a capture, because a coroutine keeps its parameters but not
    // the closure it was started from.
    auto steady = [](std::vector<int>& order, int self) -> Task<> {
        for (;;) {
            order.push_back(self);
            co_await NextFrame();
        }
    };
    std::vector<int> expected;
    for (int i = 0; i < Others; ++i) {
        // The steady loops start between the restless ones, so their waits are mixed with waits
        // that come and go.
        if (i < Steady) steady(order, i), expected.push_back(i);
        all[i] = Restless(steps, i, random, all);
    }
    for (int frame = 0; frame < 100; ++frame) {
        // Drops the previous frame's entries, and in the first frame those that the loops added
        // when they started.
        order.clear();
        application.Frame(0.01);
        ASSERT_EQ(order, expected);
        for (int i = 0; i < Others; ++i) {
            // Replaces the tasks that ended, so that the disturbance doesn't die down over the 100
            // frames.
            if (all[i].IsDone()) all[i] = Restless(steps, i, random, all);
        }
    }
    EXPECT_GT(*std::min_element(steps.begin(), steps.end()), 50);
}

// With zero frames it finishes without waiting, so its result is ready as soon as it is called.
Task<int> Later(int value, int frames) {
    for (int i = 0; i < frames; ++i) co_await NextFrame();
    if (value < 0) throw std::runtime_error("negative");
    co_return value;
}

TEST(Task, AwaitsResultsAndExceptions) {
    Application application;
    auto sum = [](Task<int> a) -> Task<int> {
        // The first frame completes a, which gives 1 + 2 = 3. The failing task starts in that same
        // frame and throws in the second one, so the result comes after two frames.
        int both = co_await a + co_await Later(2, 0);
        try {
            co_await Later(-1, 1);
        } catch (const std::runtime_error&) {
            co_return both;
        }
        co_return 0;
    };
    Task<int> result = sum(Later(1, 1));
    application.Frame(0.1);
    EXPECT_FALSE(result.IsDone());
    application.Frame(0.1);
    ASSERT_TRUE(result.IsDone());
    EXPECT_EQ(result.Result(), 3);
}

TEST(Task, WaitsForSecondsAndCanBeCancelledByAToken) {
    Application application;
    std::stop_source stop;
    bool ended = false;
    // The body never reads the token. Being a parameter is enough for the stop request to reach
    // the wait.
    auto wait = [](std::stop_token, bool& ended) -> Task<> {
        try {
            co_await Seconds(100);
        } catch (const Cancelled&) {
            ended = true;
            // Passed on, so that the task ends as cancelled and not as completed.
            throw;
        }
    };
    Task<> stopped = wait(stop.get_token(), ended);
    Task<> second = []() -> Task<> { co_await Seconds(1); }();
    application.Frame(0.5);
    EXPECT_FALSE(second.IsDone());
    application.Frame(0.5);
    EXPECT_TRUE(second.IsDone());
    stop.request_stop();
    // No frame has run since the request, so the coroutine was ended inside request_stop.
    EXPECT_TRUE(ended);
    EXPECT_EQ(stopped.Status(), TaskStatus::Cancelled);
}

TEST(Background, RunsEachJobExactlyOnce) {
    std::atomic<int> made = 0;
    std::vector<Background<int>> works;
    for (int i = 0; i < 200; ++i) works.emplace_back("A number", [&made, i] { return ++made, i; });
    // Takes the last job first, so that results are also asked for while earlier jobs may still be
    // waiting.
    for (int i = 199; i >= 0; --i) EXPECT_EQ(works[i].Take(), i);
    EXPECT_EQ(made, 200);
    // Taking the result empties the handle.
    EXPECT_FALSE(works[0]);

    Background<int> broken("A broken one", []() -> int { throw std::runtime_error("On purpose"); });
    // An exception in the job doesn't reach the caller, who gets a default value instead.
    EXPECT_EQ(broken.Take(), 0);
}

// Simulates what many enemies do in each frame: send events, resume coroutines and move with tweens.
TEST(Frame, SignalsTasksAndTweensAllocateNoMemoryAfterWarmUp) {
    struct Enemy : Component {
        Task<> Live() {
            for (;;) {
                moved.Dispatch(++steps);
                co_await NextFrame();
            }
        }
        void Receive(int) { ++received; }
        // Adds itself again while the signal is being sent, so each dispatch removes a listener
        // and adds one.
        void ReceiveOnce(int) { moved.AddOnce({this, &Enemy::ReceiveOnce}); }
        Signal<int> moved;
        int steps = 0, received = 0;
    };
    Application application;
    for (int i = 0; i < 100; ++i) {
        auto& enemy = StageObject::Create("enemy").AddComponent<Enemy>();
        enemy.moved.AddListener({&enemy, &Enemy::Receive});
        enemy.moved.AddOnce({&enemy, &Enemy::ReceiveOnce});
        enemy.Live();
        // The tween lasts one second and the test two, so without loops it would end before the
        // measurement.
        Move(enemy.GetTransform(), {1, 2, 3}, 1).SetLoops(-1, Loop::Yoyo);
    }
    std::size_t before = 0;
    for (int frame = 0; frame < 20; ++frame) {
        // The first ten frames let the containers grow to their full size. Only the last ten are
        // measured.
        if (frame == 10) before = Allocations;
        application.Frame(0.1);
    }
    EXPECT_EQ(Allocations - before, 0u);
}

TEST(TaskLock, PassesTheLockToTheNextTaskIfATaskIsCancelled) {
    struct Guest {
        static Task<> Stay(TaskLock& door, std::string& said, char name) {
            // Holds the lock until the coroutine ends, also if it is cancelled.
            auto turn = co_await door.Take();
            said += name;
            co_await Frames(2);
            said += name;
        }
    };
    Application application;
    TaskLock door;
    std::string said;
    Task<> first = Guest::Stay(door, said, 'a'), impatient = Guest::Stay(door, said, 'b'), ended = Guest::Stay(door, said, 'c');
    Task<> last = Guest::Stay(door, said, 'd');
    EXPECT_EQ(said, "a");
    impatient.Cancel();
    // Stops in the frame in which c has got the lock and spoken once. The waiting b was cancelled
    // and is passed over. The limit of 9 frames keeps a failure from looping forever.
    for (int frame = 0; said != "aac" && frame < 9; ++frame) application.Frame(0.1);
    ended.Cancel();
    // Although d is waiting, the lock is free for now: d takes it in a later frame.
    EXPECT_FALSE(door.IsTaken());
    for (int frame = 0; frame < 9; ++frame) application.Frame(0.1);
    EXPECT_EQ(said, "aacdd");
    EXPECT_FALSE(door.IsTaken());
}

}  // namespace
}  // namespace Engine
