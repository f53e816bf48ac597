#pragma once

#include <functional>
#include <vector>

#include "engine/tasks/Task.h"

namespace Orvo::Core {

// The order of the framework's own steps in a soft reboot.
struct RebootPhase {
    enum : int { ScreensUnload = -1000, GameInstanceDestroy = -200, ManagersUnload = -100, SaveDataClear = -50 };
};

struct RebootStep {
    int order;
    std::function<Engine::Task<>()> run;  // resets the state; may return an empty task if it has already finished
};

// Registers a function that resets static state in a soft reboot. Place it next to that state. Lower orders are called first:
//
//     static const ExecuteOnReboot stopTweens(-1200, StopTweens);
class ExecuteOnReboot {
public:
    template <class Function>
    explicit ExecuteOnReboot(int order, Function function) {
        if constexpr (std::is_same_v<std::invoke_result_t<Function>, Engine::Task<>>) {
            Add({order, std::move(function)});
        } else {
            Add({order, [function = std::move(function)] { return function(), Engine::Task<>(); }});
        }
    }

    // Returns all steps in the order in which a reboot executes them.
    static std::vector<RebootStep> Steps();

private:
    static void Add(RebootStep step);
};

// Resets a variable to its default value in a soft reboot:
//
//     static std::unique_ptr<Cache> cache;
//     static const ClearOnReboot forgetCache(cache);
class ClearOnReboot {
public:
    template <class T>
    explicit ClearOnReboot(T& variable, int order = 0) : _step(order, [&variable] { variable = T(); }) {}

private:
    ExecuteOnReboot _step;
};

}  // namespace Orvo::Core
