#pragma once

#include <unordered_map>

#include "engine/callbacks/Held.h"
#include "framework/core/events/IEventAggregator.h"
#include "framework/core/game/IService.h"

namespace Orvo::Core {

// A delivery copies nothing: it walks the registrations as they lie. What is unregistered meanwhile is only marked, and
// this delivery still calls it; what is registered meanwhile waits for the next. A handler may end the aggregator.
class EventAggregator : public virtual IEventAggregator, public Engine::Tracked {
public:
    int GetNumberOfHandlers() const override { return _book->numberOfHandlers; }
    void Dispose() override;

    // Lets an error cost nobody else the event. It is logged, and the first reaches the publisher in the end.
    bool DelayExceptionsOnTrigger = false;

protected:
    void Add(const std::type_info& type, HandlersCall call, Registration registration, HandlerPriority priority) override;
    void Remove(const std::type_info& type, const Engine::AnyAction& handler) override;
    void Deliver(const std::type_info& type, const std::type_info& asType, const void* event) override;
    const void* Default(const std::type_info& type, EventFactory make) override;
    void Stop(const std::type_info& type, bool immediately) override;
    bool IsStopped(const std::type_info& type) const override;

private:
    // Those of one event type and priority, oldest first. While a delivery walks them they only grow at their end.
    struct Handlers {
        std::vector<Registration> registrations;
        int walks = 0;
        bool someLeft = false;

        void Sweep() {
            if (someLeft && walks == 0) RemoveLeavers();
        }
        void RemoveLeavers();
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

        // Ends with the first error, unless there is a place to keep it.
        void Walk(Handlers& handlers, const Topic& topic, const bool& stopped, const void* event, std::exception_ptr* firstError);
        void EndTurn(Handlers& handlers, Registration& registration);
        void Leave(Handlers& handlers, Registration& registration);
        void RequireLive() const;
    };

    Engine::Held<Book> _book = Engine::Held<Book>::Make();  // held by each delivery
};

// The one through which the features of the game hear of each other. What one of them makes of a night mustn't cost the others what was
// earned in it.
class IGlobalEventAggregator : public virtual IEventAggregator, public IService {};

class GlobalEventAggregator : public EventAggregator, public IGlobalEventAggregator {
public:
    GlobalEventAggregator() { DelayExceptionsOnTrigger = true; }
};

}  // namespace Orvo::Core
