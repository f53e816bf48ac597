#pragma once

#include "engine/callbacks/Signal.h"

namespace Engine {

// Signals that somebody hears for a while, and then none of them any more. A signal may end before.
class Subscriptions {
public:
    Subscriptions() = default;
    Subscriptions(const Subscriptions&) = delete;
    ~Subscriptions() { End(); }

    template <class... Args>
    void Hear(Signal<Args...>& signal, std::type_identity_t<Action<Args...>> listener) {
        _heard.emplace_back(&signal, listener);
        signal.AddListener(std::move(listener));
    }
    void End() {
        for (const auto& [signal, listener] : std::exchange(_heard, {})) {
            if (signal) signal->Remove(listener);
        }
    }

private:
    std::vector<std::pair<Ref<BaseSignal>, AnyAction>> _heard;
};

}  // namespace Engine
