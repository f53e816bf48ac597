#pragma once

#include "framework/core/events/WeakDelegate.h"

namespace Orvo::Core {

// Base of all weak events, so that they can be stored in one container.
class ABaseWeakEvent {
public:
    virtual ~ABaseWeakEvent() = default;

    void UnregisterAll() { _listeners.Clear(); }
    int ListenerCount() const { return static_cast<int>(_listeners.Count()); }
    int LiveListenerCount() {
        _listeners.RemoveGone();
        return ListenerCount();
    }

protected:
    Engine::ListenerList _listeners;
};

// Calls its listeners, newest first, without keeping their objects alive. Listeners of destroyed objects are removed automatically.
// Exceptions of listeners reach the caller of Dispatch.
template <class... Args>
class WeakEvent : public ABaseWeakEvent {
public:
    using Listener = Engine::Action<Args...>;

    // Adds a listener. A listener that is registered twice is called twice.
    void Register(Listener listener) { AWeakDelegate::Add(_listeners, std::move(listener)); }
    // Adds the listener unless it is already registered. Returns whether it was added.
    bool RegisterUnique(Listener listener) { return AWeakDelegate::AddUnique(_listeners, std::move(listener)); }
    void Unregister(const Listener& listener) { _listeners.RemoveEvery(listener); }

    void Dispatch(Engine::Passed<Args>... args) {
        _listeners.RemoveGone();
        _listeners.ForEach([&](const Engine::AnyAction& listener) { listener.Call<Engine::Passed<Args>...>(args...); });
    }
};

}  // namespace Orvo::Core
