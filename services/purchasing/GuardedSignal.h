#pragma once

#include "services/purchasing/IPurchasingManager.h"

namespace Orvo::Purchasing {

void LogThrowingSubscriber(IPurchasingManager& manager, const char* event, const std::exception_ptr& error);

// Tells one subscriber after another. What one of them throws goes to the log of purchases, and costs no other the news.
template <class... Args>
class GuardedSignal : public Engine::Signal<Args...> {
public:
    GuardedSignal(IPurchasingManager& manager, const char* event) : _manager(manager), _event(event) {}

    void Dispatch(Engine::Passed<Args>... args) override {
        // The manager itself may end meanwhile, but not its memory.
        auto guarded = [&, &manager = _manager, event = _event](const Engine::AnyAction& listener) {
            try {
                listener.Call<Engine::Passed<Args>...>(args...);
            } catch (...) {
                LogThrowingSubscriber(manager, event, std::current_exception());
            }
        };
        this->Tell(guarded, args...);
    }

private:
    IPurchasingManager& _manager;
    const char* _event;
};

}  // namespace Orvo::Purchasing
