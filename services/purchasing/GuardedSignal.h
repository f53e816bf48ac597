#pragma once

#include "engine/callbacks/Signal.h"
#include "services/purchasing/IAPLogger.h"
#include "services/purchasing/StoreOrder.h"

namespace Orvo::Purchasing {

// Return the part of a message in the log that names the product or the order which a signal is about.
inline std::string SubjectOf(const StoreProduct& product) { return fmt::format(" for '{}'", product.Definition.Id); }
inline std::string SubjectOf(const StoreOrder& order) { return fmt::format(" in order '{}'", order.TransactionID); }
template <class T>
std::string SubjectOf(const T&) {
    return "";
}
void LogThrowingSubscriber(PurchaseLog& log, const char* event, const Engine::AnyAction& subscriber, const std::string& subject);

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
                LogThrowingSubscriber(log, event, listener, (std::string() + ... + SubjectOf(args)));
            }
        };
        this->CallListeners(guarded, args...);
    }

private:
    PurchaseLog& _log;
    const char* _event;
};

}  // namespace Orvo::Purchasing
