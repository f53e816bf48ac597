#pragma once

#include "framework/core/events/WeakDelegate.h"

namespace Orvo::Core {

// What every weak event is, whatever it tells, so that one table can hold them all.
class ABaseWeakEvent {
public:
    virtual ~ABaseWeakEvent() = default;

    void UnregisterAll() { _listeners.Clear(); }
    int ListenerCount() const { return static_cast<int>(_listeners.Count()); }
    int LiveListenerCount();

protected:
    Engine::ListenerList _listeners;
};

// Tells its listeners, the newest first, without keeping any of them alive: one whose object is gone drops out by
// itself. An exception leaves the dispatch.
template <class... Args>
class WeakEvent : public ABaseWeakEvent {
public:
    using Listener = Engine::Action<Args...>;

    // Registered twice, it is called twice.
    void Register(Listener listener) { AWeakDelegate::Add(_listeners, std::move(listener)); }
    // False when it was there already.
    bool RegisterUnique(Listener listener) { return AWeakDelegate::AddUnique(_listeners, std::move(listener)); }
    void Unregister(const Listener& listener) { _listeners.RemoveEvery(listener); }

    void Dispatch(Engine::Passed<Args>... args) {
        _listeners.RemoveGone();
        _listeners.ForEach([&](const Engine::AnyAction& listener) { listener.Call<Engine::Passed<Args>...>(args...); });
    }
};

}  // namespace Orvo::Core
