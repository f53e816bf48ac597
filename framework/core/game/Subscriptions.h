#pragma once

#include <functional>

#include "engine/callbacks/Subscriptions.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"

namespace Orvo::Core {

// Collects listeners of signals, global events and services, and removes them together. Only needed if an object stops listening before it
// is destroyed: listeners end automatically with their object.
class Subscriptions : public Engine::Subscriptions {
public:
    ~Subscriptions() { End(); }

    template <class TEvent>
    void ListenToEvent(EventHandler<TEvent> handler) {
        AGame::GlobalEventAggregator().Register<TEvent>(handler);
        _ends.push_back([handler] { AGame::GlobalEventAggregator().Unregister<TEvent>(handler); });
    }
    // Calls the callback once: immediately if the service is already registered, otherwise as soon as it is registered.
    template <ServiceKey T>
    void WhenService(Engine::Action<T&> callback) {
        _ends.push_back([callback] { AGame::RemoveOnServiceCallback<T>(callback); });
        AGame::AddOnServiceCallback<T>(std::move(callback));
    }
    // Adds a function that is called when the listeners are removed.
    void EndWith(std::function<void()> end) { _ends.push_back(std::move(end)); }

    void End() {
        Engine::Subscriptions::End();
        for (const auto& end : std::exchange(_ends, {})) end();
    }

private:
    std::vector<std::function<void()>> _ends;
};

}  // namespace Orvo::Core
