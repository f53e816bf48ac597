/*
 * Looks for objects and coroutines that run after their end, by letting components wreck each
 * other at random. Hooks, wait conditions and the ends of coroutines lead to Act, which checks
 * that its component still exists and then may call DoMischief, which triggers further hooks, so
 * the calls nest deeply. The lists of components, tasks and promises are static and shared, and
 * can change during almost every call. Each round has its own seed and application, so a failing
 * seed can be repeated.
 */
#include <gtest/gtest.h>

#include <random>

#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/objects/Scene.h"
#include "engine/tasks/FrameWaits.h"

namespace Engine {
namespace {

// Calls random functions of itself and of others whenever one of its hooks runs. The test fails if a hook runs after the object was destroyed.
class Rascal : public Component {
public:
    static inline std::minstd_rand random;
    static inline std::vector<Ref<Rascal>> all;
    static inline std::vector<Task<>> tasks;
    static inline std::vector<Completion<>> promises;
    static inline int livesNow = 0;

    // The end must be above zero, since it divides. Callers check that a list isn't empty before
    // they pick from it.
    static int Random(int end) { return static_cast<int>(random() % end); }
    static void DoMischief();

    // Takes up to seven random steps. The depth shrinks with each nested call, which keeps the
    // recursion finite.
    Task<> Live(int depth) {
        struct Life {
            explicit Life(Rascal& rascal) : rascal(rascal) { ++livesNow; }
            ~Life() {
                --livesNow;
                // Runs while the coroutine is being torn down, so the component must still be
                // whole then, and mischief can start in the middle of a cancellation.
                rascal.Act(10);
            }
            Rascal& rascal;
        } life(*this);
        for (int left = Random(8); left > 0; --left) {
            Act(5);
            switch (Random(8)) {
                case 0: co_await Seconds(0.1 * Random(3)); break;
                case 1:
                    // The condition uses the component too, so a check after its destruction would
                    // be noticed. With turns = 2 it is false twice and then true.
                    co_await Until([this, turns = Random(4)]() mutable { return Act(5), turns-- <= 0; }, FramePhase(Random(FramePhaseCount)));
                    break;
                case 2: co_await promises[Random(5)].GetTask(); break;
                case 3:
                    if (depth > 0) co_await Live(depth - 1);
                    break;
                case 4:
                    if (depth > 0) co_await WhenAll(std::vector{Live(depth - 1), Live(depth - 1)});
                    break;
                case 5:
                    // Keeps a handle of its own, because the list may change while this coroutine
                    // waits.
                    if (Task<> other = tasks.empty() ? Task<>() : tasks[Random(std::ssize(tasks))]) co_await other;
                    break;
                case 6: StartRoutine(Live(0)); break;
                default: co_await Next(FramePhase(Random(FramePhaseCount)));
            }
        }
    }

protected:
    void OnEnable() override { Act(5); }
    void OnFrame() override { Act(20); }
    void OnDisable() override { Act(5); }
    void OnDestroy() override { Act(5); }

private:
    void Act(int calm) {
        // Writes to heap memory that the component owns, so that a memory checker can notice a
        // call on a destroyed one.
        for (int& thought : _thoughts) ++thought;
        if (!Is<Rascal>(static_cast<Object*>(this))) ADD_FAILURE() << "acts after its end";
        // Must come last: the mischief may destroy this very component, so nothing here touches it
        // afterwards.
        if (Random(calm) == 0) DoMischief();
    }

    std::vector<int> _thoughts = std::vector<int>(4);
};

void Rascal::DoMischief() {
    Rascal* victim = all.empty() ? nullptr : all[Random(std::ssize(all))].Get();
    if (!victim || victim->IsDestroyed()) {
        // Creates nothing once the application has stopped playing, or hooks that run during the
        // shutdown would keep adding objects.
        if (Application::IsPlaying() && all.size() < 40) all.emplace_back(&StageObject::Create("rascal").AddComponent<Rascal>());
        return;
    }
    StageObject& object = victim->GetObject();
    switch (Random(11)) {
        case 0: return DestroyNow(&object);
        case 1: return Destroy(&object);
        case 2: return DestroyNow(victim);
        case 3: return object.SetActive(!object.IsActive());
        case 4: return victim->SetEnabled(!victim->IsEnabled());
        case 5: return object.SetParent(nullptr);
        case 6: all.emplace_back(&StageObject::Create("accomplice", &object).AddComponent<Rascal>()); return;
        case 7: promises[Random(5)].Set(); return;
        // The new promise is in the list before the old one is destroyed, so whatever that sets
        // off finds a valid entry.
        case 8: std::exchange(promises[Random(5)], Completion<>()); return;
        case 9:
            // Cancels through a copy, because the cancelled coroutine can add to the list and move
            // its items in memory.
            if (!tasks.empty()) Task<>(tasks[Random(std::ssize(tasks))]).Cancel();
            return;
        default:
            // Live runs up to its first wait before the push, so nested mischief can take the list
            // past 60.
            if (tasks.size() < 60) tasks.push_back(victim->Live(2));
    }
}

TEST(Torture, DestroyedObjectsAndTasksNeverRunAgain) {
    Log::PrintFrom(LogLevel::Exception);
    for (int seed = 1; seed <= 1000 && !testing::Test::HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        Rascal::random.seed(seed);
        Rascal::promises = std::vector<Completion<>>(5);
        {
            // Ends before the lists are cleared, because hooks that run during the shutdown still
            // pick from the five promises.
            Application application;
            for (int frame = 0; frame < 50; ++frame) {
                for (int i = 0; i < 4; ++i) Rascal::DoMischief();
                application.Frame(0.05);
                // Makes room below the limits, so that new tasks and components keep coming.
                std::erase_if(Rascal::tasks, [](const Task<>& task) { return task.IsDone(); });
                std::erase(Rascal::all, nullptr);
            }
        }
        Rascal::promises.clear();
        Rascal::tasks.clear();
        Rascal::all.clear();
        // Each coroutine that started must also have been destroyed, whether it finished or was
        // cancelled.
        EXPECT_EQ(Rascal::livesNow, 0);
    }
    Log::PrintFrom(LogLevel::Info);
}

}  // namespace
}  // namespace Engine
