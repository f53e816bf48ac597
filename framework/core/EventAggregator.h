#pragma once

#include <unordered_map>

#include "framework/core/IEventAggregator.h"
#include "framework/core/IService.h"

namespace Orvo::Core {

// A delivery copies nothing: it walks the registrations as they lie. What is unregistered meanwhile is only marked, and
// this delivery still calls it; what is registered meanwhile waits for the next.
class EventAggregator : public virtual IEventAggregator, public Engine::Tracked {
public:
    EventAggregator();
    ~EventAggregator() override;

    int GetNumberOfHandlers() const override { return _numberOfHandlers; }
    void Dispose() override;

    // Lets an error end only the priority in which it happened. It is logged, and the first reaches the publisher in
    // the end.
    bool DelayExceptionsOnTrigger = false;

protected:
    void Add(const std::type_info& type, HandlerCall call, Engine::AnyAction handler, HandlerPriority priority, bool once) override;
    void Remove(const std::type_info& type, const Engine::AnyAction& handler) override;
    void Deliver(const std::type_info& type, const std::type_info& asType, const void* event) override;
    const void* Default(const std::type_info& type, EventFactory make) override;
    void Stop(const std::type_info& type, bool immediately) override;
    bool IsStopped(const std::type_info& type) const override;

private:
    struct Registration;
    struct Handlers;
    struct Topic;
    class Walk;

    Topic* Find(const std::type_info& type) const;
    Topic& FindOrAdd(const std::type_info& type);
    void Leave(Handlers& handlers, Registration& registration);
    void RequireLive() const;

    std::unordered_map<const std::type_info*, std::unique_ptr<Topic>> _topics;
    int _numberOfHandlers = 0;
    bool _disposed = false;
};

// The one through which the features of the game hear of each other.
class IGlobalEventAggregator : public virtual IEventAggregator, public IService {};

class GlobalEventAggregator : public EventAggregator, public IGlobalEventAggregator {};

}  // namespace Orvo::Core
