#pragma once

#include <functional>
#include <vector>

#include "engine/tasks/Task.h"

namespace Orvo::Core {

// When the framework's own steps have their turn in a soft reboot.
struct RebootPhase {
    enum : int { ScreensUnload = -1000, GameInstanceDestroy = -200, ManagersUnload = -100, SaveDataClear = -50 };
};

struct RebootStep {
    int order;
    std::function<Engine::Task<>()> run;  // may give no task when it is done at once
};

// A soft reboot starts the game anew inside the running program, so static state that lasts for a run says beside itself
// how it is reset. Lower orders come first:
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

    // Every step of the program, in the order in which a reboot takes them.
    static std::vector<RebootStep> Steps();

private:
    static void Add(RebootStep step);
};

// The same for a variable that only needs its first value again:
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
