#pragma once

#include "engine/callbacks/Signal.h"
#include "services/purchasing/IAPLogger.h"

namespace Orvo::Purchasing {

void LogThrowingSubscriber(PurchaseLog& log, const char* event, const std::exception_ptr& error);

// Calls its listeners one after the other. If one throws, the error is written to the purchase log, and the others are still called.
template <class... Args>
class GuardedSignal : public Engine::Signal<Args...> {
public:
    GuardedSignal(PurchaseLog& log, const char* event) : _log(log), _event(event) {}

    void Dispatch(Engine::Passed<Args>... args) override {
        // A listener may destroy the purchasing manager, which owns this signal, but its memory stays valid until the end of the frame.
        auto guarded = [&, &log = _log, event = _event](const Engine::AnyAction& listener) {
            try {
                listener.Call<Engine::Passed<Args>...>(args...);
            } catch (...) {
                LogThrowingSubscriber(log, event, std::current_exception());
            }
        };
        this->CallListeners(guarded, args...);
    }

private:
    PurchaseLog& _log;
    const char* _event;
};

}  // namespace Orvo::Purchasing
