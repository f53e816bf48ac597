#pragma once

#include "engine/callbacks/Signal.h"

namespace Orvo::Utils {

// The part of SafeSignal that is the same for all template arguments.
class BaseSafeSignal {
public:
    // Dispatched for each exception in a listener of a SafeSignal<> without arguments.
    static Engine::Signal<std::exception_ptr>& OnExceptionEvent();

protected:
    static void LogException(const std::exception_ptr& error, bool announce);
};

// A signal that logs exceptions of listeners and continues with the next listener.
template <class... Args>
class SafeSignal : public Engine::Signal<Args...>, public BaseSafeSignal {
public:
    void Dispatch(Engine::Passed<Args>... args) override {
        auto guarded = [&](const Engine::AnyAction& listener) {
            try {
                listener.Call<Engine::Passed<Args>...>(args...);
            } catch (...) {
                LogException(std::current_exception(), sizeof...(Args) == 0);
            }
        };
        this->CallListeners(guarded, args...);
    }
};

}  // namespace Orvo::Utils
