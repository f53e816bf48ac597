#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/tasks/Task.h"

namespace Orvo::Utils {

// Lets a task wait for a signal or a callback. One argument is returned as it is, several as a tuple. If the signal or the callback is
// destroyed before it is called, the waiting task is cancelled.
//
//     int wave = co_await AwaitkitUtils::Await(spawner.WaveEnded);
//     auto [error, receipt] = co_await AwaitkitUtils::WaitForCallback<Error, Receipt>(
//         [&](auto done) { store.Buy(offer, done); });
class AwaitkitUtils {
public:
    // Waits until the signal is dispatched the next time.
    template <class... Args>
    static auto Await(Engine::Signal<Args...>& signal) {
        return WaitForCallback<Args...>([&](Engine::Action<Args...> done) { signal.AddOnce(std::move(done)); });
    }

    // Calls operation with a callback and waits until the callback is called. Later calls are ignored.
    template <class... Args, class Operation>
    static auto WaitForCallback(Operation&& operation) {
        using Result = typename ResultOf<std::decay_t<Args>...>::type;
        auto completion = std::make_shared<Engine::Completion<Result>>();
        Engine::Task<Result> task = completion->GetTask();
        operation(Engine::Action<Args...>([completion = std::move(completion)](Engine::Passed<Args>... args) {
            if constexpr (std::is_void_v<Result>) completion->Set();
            else completion->Set(Result(args...));
        }));
        return task;
    }

private:
    template <class... T>
    struct ResultOf {
        using type = std::tuple<T...>;
    };
    template <class T>
    struct ResultOf<T> {
        using type = T;
    };
};

template <>
struct AwaitkitUtils::ResultOf<> {
    using type = void;
};

}  // namespace Orvo::Utils
