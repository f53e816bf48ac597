#pragma once

#include <unordered_map>

#include "engine/callbacks/Held.h"
#include "framework/core/events/IEventAggregator.h"
#include "framework/core/game/IService.h"

namespace Orvo::Core {

// Implements IEventAggregator without copying the handler lists. A delivery first calls the handlers with high priority, then the others. If a
// handler changes the list of its own priority, this takes effect with the next event. If it changes the list of the lower priority, this delivery
// already uses the new list. A handler may destroy the aggregator.
class EventAggregator : public virtual IEventAggregator, public Engine::Tracked {
public:
    int GetNumberOfHandlers() const override { return _book->numberOfHandlers; }
    void Dispose() override;

    // If true, an exception doesn't stop the delivery: all handlers are called, each exception is logged, and the first one is rethrown at the end.
    bool DelayExceptionsOnTrigger = false;

protected:
    void Add(const std::type_info& type, HandlersCall call, Registration registration, HandlerPriority priority) override;
    void Remove(const std::type_info& type, const Engine::AnyAction& handler) override;
    void Deliver(const std::type_info& type, const std::type_info& asType, const void* event) override;
    const void* Default(const std::type_info& type, EventFactory make) override;
    void Stop(const std::type_info& type, bool immediately) override;
    bool IsStopped(const std::type_info& type) const override;

private:
    // All handlers of one event type and priority, oldest first. During a delivery, handlers are only appended.
    struct Handlers {
        std::vector<Registration> registrations;
        int runningDeliveries = 0;
        bool hasRemoved = false;

        void Sweep() {
            if (hasRemoved && runningDeliveries == 0) DeleteRemoved();
        }
        void DeleteRemoved();
    };
    struct Topic {
        Handlers byPriority[2];
        HandlersCall call = nullptr;
        std::shared_ptr<const void> defaultEvent;
        bool stopped = false;
        bool stoppedImmediately = false;
    };

    struct Book {
        std::unordered_map<const std::type_info*, Topic> topics;
        int numberOfHandlers = 0;
        bool disposed = false;

        // Calls the handlers. If firstError is null, the first exception is thrown at once and the remaining handlers aren't called. Otherwise all
        // handlers are called, and the first exception is stored in firstError.
        void CallHandlersOf(Handlers& handlers, const Topic& topic, const bool& stopped, const void* event, std::exception_ptr* firstError);
        void OnHandlerCalled(Handlers& handlers, Registration& registration);
        void Unregister(Handlers& handlers, Registration& registration);
        void RequireLive() const;
    };

    Engine::Held<Book> _book = Engine::Held<Book>::Make();  // shared, so that a delivery can finish if a handler destroys the aggregator
};

// The aggregator for events between features. It continues after exceptions, so that an error in one feature doesn't make another one lose an event,
// such as the end of a level.
class IGlobalEventAggregator : public virtual IEventAggregator, public IService {};

class GlobalEventAggregator : public EventAggregator, public IGlobalEventAggregator {
public:
    GlobalEventAggregator() { DelayExceptionsOnTrigger = true; }
};

}  // namespace Orvo::Core
