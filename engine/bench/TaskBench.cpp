/*
 * Compares the resumption of 10,000 engine tasks through the frame queue with that of bare
 * coroutines through their handles. Both kinds of loop do the same small step between two
 * suspensions.
 */
#include <benchmark/benchmark.h>

#include "engine/Application.h"
#include "engine/objects/StageObject.h"
#include "engine/tasks/FrameWaits.h"

namespace {

constexpr int Loops = 10'000;

struct Bare {
    struct promise_type {
        Bare get_return_object() { return {std::coroutine_handle<promise_type>::from_promise(*this)}; }
        // The body runs at once up to its first suspension, so each walker has made one step
        // before the timing starts.
        std::suspend_never initial_suspend() { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void unhandled_exception() {}
        void return_void() {}
    };
    // Doesn't own the coroutine: dropping a Bare leaves the coroutine's frame allocated until
    // someone calls destroy() on the handle.
    std::coroutine_handle<> handle;
};

// Moves a little in every frame.
class Walker : public Engine::Component {
public:
    Engine::Task<> Walk() {
        for (;;) {
            _position += _velocity * 0.016f;
            co_await Engine::NextFrame();
        }
    }
    Bare WalkBare() {
        for (;;) {
            _position += _velocity * 0.016f;
            co_await std::suspend_always();
        }
    }

private:
    glm::vec3 _position{0};
    glm::vec3 _velocity{1, 2, 3};
};

std::vector<Walker*> CreateWalkers() {
    std::vector<Walker*> walkers;
    for (int i = 0; i < Loops; ++i) walkers.push_back(&Engine::StageObject::Create("Walker").AddComponent<Walker>());
    return walkers;
}

void TaskResume(benchmark::State& state) {
    Engine::Application application;
    for (Walker* walker : CreateWalkers()) walker->Walk();
    // Runs the queue of a single phase instead of a whole application frame, to leave out other
    // work.
    for (auto _ : state) Engine::FrameQueue::Run(Engine::FramePhase::Update);
}
BENCHMARK(TaskResume);

void TaskResume_Floor(benchmark::State& state) {
    Engine::Application application;
    std::vector<std::coroutine_handle<>> loops;
    for (Walker* walker : CreateWalkers()) loops.push_back(walker->WalkBare().handle);
    for (auto _ : state) {
        for (std::coroutine_handle<> loop : loops) loop.resume();
    }
    // The loops never end by themselves, so their frames must be freed here.
    for (std::coroutine_handle<> loop : loops) loop.destroy();
}
BENCHMARK(TaskResume_Floor);

}  // namespace
