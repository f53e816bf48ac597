#pragma once

#include <memory>
#include <vector>

#include "engine/callbacks/Action.h"
#include "framework/core/events/IEvent.h"

namespace Orvo::Core {

enum class HandlerPriority { High = 0, Normal = 1 };

template <class T>
using EventHandler = Engine::Action<const T&>;

// Carries game events from whoever publishes them to whoever registered for exactly their type: High handlers before
// Normal ones, and the newest first. Handlers may register, unregister and publish meanwhile. An exception of theirs
// reaches the publisher; an aggregator says whether at once, or when the others have heard.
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
    // Takes the oldest registration of this handler out of each priority.
    template <class T>
    void Unregister(const EventHandler<T>& handler) {
        Remove(typeid(T), handler);
    }
    virtual int GetNumberOfHandlers() const = 0;

    // Reaches the handlers of the event's own class, also when it is published through a base of it.
    template <class T>
    void Trigger(const T& event) {
        Deliver(typeid(event), typeid(event), Whole(event));
    }
    // Reaches the handlers of T, a class or interface that the event derives from.
    template <class T>
    void TriggerAs(const T& event) {
        Deliver(typeid(event), typeid(T), &event);
    }
    // Publishes the one default event of its type, which is made only once.
    template <class T>
    void Trigger() {
        Trigger(*static_cast<const T*>(Default(typeid(T), [] { return std::shared_ptr<const void>(std::make_shared<T>()); })));
    }

    // For handlers: the lower priority doesn't get the event any more...
    template <class T>
    void StopPropagation(const T& event) {
        Stop(typeid(event), false);
    }
    // ... and neither does anyone else.
    template <class T>
    void StopPropagationImmediately(const T& event) {
        Stop(typeid(event), true);
    }
    template <class T>
    bool IsStoppedImmediately(const T& event) const {
        return IsStopped(typeid(event));
    }

    // Lets go of all handlers and takes no more.
    virtual void Dispose() = 0;

protected:
    struct Registration {
        Engine::AnyAction handler;
        bool once;
        bool called = false;  // once, and that was it
        bool left = false;
    };
    // Calls handlers from the one before `place` down to the oldest, and leaves there how far it has come, also when one throws. Halts
    // after one that has to leave, because it is gone or wanted no more than this call. False when there is none left to call.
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
            bool reached = handlers[place].handler.Call<const T&>(*static_cast<const T*>(event));
            if (!reached || handlers[place].once) return true;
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
