#pragma once

#include <memory>
#include <vector>

#include "engine/callbacks/Action.h"
#include "framework/core/events/IEvent.h"

namespace Orvo::Core {

enum class HandlerPriority { High = 0, Normal = 1 };

template <class T>
using EventHandler = Engine::Action<const T&>;

// Delivers game events to the handlers that are registered for exactly their type. High priority is called before Normal, and the newest
// handler first. Handlers may register, unregister and publish during a delivery. Exceptions of handlers reach the publisher, either
// immediately or after all handlers were called (see EventAggregator::DelayExceptionsOnTrigger).
//
//     aggregator.Register<WaveCompletedEvent>({this, &Quest::OnWaveCompleted});
//     aggregator.Unregister<WaveCompletedEvent>({this, &Quest::OnWaveCompleted});
class IEventAggregator {
public:
    virtual ~IEventAggregator() = default;

    template <class T>
    void Register(EventHandler<T> handler, HandlerPriority priority = HandlerPriority::Normal, bool registerOnce = false) {
        Add(typeid(T), CallHandlers<T>, {std::move(handler), registerOnce}, priority);
    }
    template <class T>
    void RegisterOnce(EventHandler<T> handler, HandlerPriority priority = HandlerPriority::Normal) {
        Register<T>(std::move(handler), priority, true);
    }
    // Removes the oldest registration of this handler from each priority.
    template <class T>
    void Unregister(const EventHandler<T>& handler) {
        Remove(typeid(T), handler);
    }
    virtual int GetNumberOfHandlers() const = 0;

    // Publishes an event to the handlers of its actual class, even if T is one of its base classes.
    template <class T>
    void Trigger(const T& event) {
        Deliver(typeid(event), typeid(event), Whole(event));
    }
    // Publishes an event to the handlers of T, a base class or interface of the event.
    template <class T>
    void TriggerAs(const T& event) {
        Deliver(typeid(event), typeid(T), &event);
    }
    // Publishes a default-constructed event, which is created once and reused.
    template <class T>
    void Trigger() {
        Trigger(*static_cast<const T*>(Default(typeid(T), [] { return std::shared_ptr<const void>(std::make_shared<T>()); })));
    }

    // Stops the event after all handlers of the current priority were called. Handlers of a lower priority aren't called. Call it in a handler.
    template <class T>
    void StopPropagation(const T& event) {
        Stop(typeid(event), false);
    }
    // Stops the event immediately, so that no further handler is called. Call it in a handler.
    template <class T>
    void StopPropagationImmediately(const T& event) {
        Stop(typeid(event), true);
    }
    template <class T>
    bool IsStoppedImmediately(const T& event) const {
        return IsStopped(typeid(event));
    }

    // Removes all handlers. Afterwards most other calls throw, but GetNumberOfHandlers still returns the last number.
    virtual void Dispose() = 0;

protected:
    struct Registration {
        Engine::AnyAction handler;
        bool once;
        bool called = false;     // true as soon as a handler that was registered for one call has been called
        bool isRemoved = false;  // kept in the list until no event is being delivered
    };
    // Calls the handlers from index place - 1 down to 0. Stops and returns true after a handler that must be removed, because its object
    // was destroyed or it was registered for one call. Returns false if no handler is left or the event was stopped. place is always
    // updated to the index of the last called handler, also if it throws.
    using HandlersCall = bool (*)(const std::vector<Registration>& handlers, std::size_t& place, const bool& stopped, const void* event);
    using EventFactory = std::shared_ptr<const void> (*)();

    virtual void Add(const std::type_info& type, HandlersCall call, Registration registration, HandlerPriority priority) = 0;
    virtual void Remove(const std::type_info& type, const Engine::AnyAction& handler) = 0;
    virtual void Deliver(const std::type_info& type, const std::type_info& asType, const void* event) = 0;
    virtual const void* Default(const std::type_info& type, EventFactory make) = 0;
    virtual void Stop(const std::type_info& type, bool immediately) = 0;
    virtual bool IsStopped(const std::type_info& type) const = 0;

private:
    template <class T>
    static bool CallHandlers(const std::vector<Registration>& handlers, std::size_t& place, const bool& stopped, const void* event) {
        while (place > 0 && !stopped) {
            if (handlers[--place].called) continue;
            bool exists = handlers[place].handler.Call<const T&>(*static_cast<const T*>(event));
            if (!exists || handlers[place].once) return true;
        }
        return false;
    }
    template <class T>
    static const void* Whole(const T& event) {
        if constexpr (std::is_polymorphic_v<T>) return dynamic_cast<const void*>(&event);
        else return &event;
    }
};

}  // namespace Orvo::Core
