#pragma once

#include "engine/callbacks/Signal.h"

namespace Engine {

// Listens to several signals and stops listening to all of them together. The signals may be destroyed before this object.
class Subscriptions {
public:
    Subscriptions() = default;
    Subscriptions(const Subscriptions&) = delete;
    ~Subscriptions() { End(); }

    template <class... Args>
    void Listen(Signal<Args...>& signal, std::type_identity_t<Action<Args...>> listener) {
        _subscriptions.emplace_back(&signal, listener);
        signal.AddListener(std::move(listener));
    }
    void End() {
        for (const auto& [signal, listener] : std::exchange(_subscriptions, {})) {
            if (signal) signal->Remove(listener);
        }
    }

private:
    std::vector<std::pair<Ref<BaseSignal>, AnyAction>> _subscriptions;
};

}  // namespace Engine
