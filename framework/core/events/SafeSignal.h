#pragma once

#include "engine/callbacks/Signal.h"

namespace Orvo::Utils {

// What doesn't depend on the values of a safe signal.
class BaseSafeSignal {
public:
    // Told of every error in a listener of a signal without values.
    static Engine::Signal<std::exception_ptr>& OnExceptionEvent();

protected:
    static void LogException(const std::exception_ptr& error, bool announce);
};

// A signal that logs what goes wrong in a listener and goes on to the next one.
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
        this->Tell(guarded, args...);
    }
};

}  // namespace Orvo::Utils
