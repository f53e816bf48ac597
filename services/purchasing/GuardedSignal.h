#pragma once

#include "engine/callbacks/Signal.h"
#include "services/purchasing/IAPLogger.h"

namespace Orvo::Purchasing {

void LogThrowingSubscriber(PurchaseLog& log, const char* event, const std::exception_ptr& error);

// Tells one subscriber after another. What one of them throws goes to the log of purchases, and costs no other the news.
template <class... Args>
class GuardedSignal : public Engine::Signal<Args...> {
public:
    GuardedSignal(PurchaseLog& log, const char* event) : _log(log), _event(event) {}

    void Dispatch(Engine::Passed<Args>... args) override {
        // The manager itself may end meanwhile, but not its memory.
        auto guarded = [&, &log = _log, event = _event](const Engine::AnyAction& listener) {
            try {
                listener.Call<Engine::Passed<Args>...>(args...);
            } catch (...) {
                LogThrowingSubscriber(log, event, std::current_exception());
            }
        };
        this->Tell(guarded, args...);
    }

private:
    PurchaseLog& _log;
    const char* _event;
};

}  // namespace Orvo::Purchasing
