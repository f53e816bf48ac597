/*
 * Keeps handlers by event type and priority and delivers events to them, newest handler first
 * within a priority. Handlers may register, unregister, publish, stop the event or dispose of the
 * aggregator while a delivery runs. For that, Leave only marks a registration, and Sweep erases
 * the marked ones once the last Walk over their list has ended. Stops travel as flags on the topic
 * of the event's own type, which Deliver clears at the start and checks between handlers and
 * between priorities.
 */
#include "framework/core/EventAggregator.h"

#include <algorithm>

#include "engine/Log.h"

namespace Orvo::Core {

struct EventAggregator::Registration {
    Engine::AnyAction handler;
    bool once;
    bool called = false;  // once, and that was it
    // Unregistered, but kept in the vector until no walk depends on the positions.
    bool left = false;
};

// Those of one event type and priority, oldest first. While a delivery walks them they only grow at their end.
struct EventAggregator::Handlers {
    std::vector<Registration> registrations;
    int walks = 0;
    bool someLeft = false;

    void Sweep() {
        // Erasing would shift the registrations under the index of a running walk. The walk that
        // ends last sweeps instead.
        if (walks > 0 || !someLeft) return;
        std::erase_if(registrations, [](const Registration& registration) { return registration.left; });
        someLeft = false;
    }
};

struct EventAggregator::Topic {
    Handlers byPriority[2];
    // Null while a topic exists only for its default event or its stop flags; there are no
    // registrations to call then.
    HandlerCall call = nullptr;
    std::shared_ptr<const void> defaultEvent;
    bool stopped = false;
    bool stoppedImmediately = false;
};

class EventAggregator::Walk {
public:
    explicit Walk(Handlers& handlers) : _handlers(handlers) { ++_handlers.walks; }
    Walk(const Walk&) = delete;
    ~Walk() {
        --_handlers.walks;
        _handlers.Sweep();
    }

    void Run(EventAggregator& aggregator, HandlerCall call, const void* event, const bool& stopped) {
        std::vector<Registration>& registrations = _handlers.registrations;
        // The start is fixed at the present size, so what is added later isn't reached. An index
        // also survives when the vector moves its storage, which an iterator would not.
        for (std::size_t i = registrations.size(); i-- > 0 && !stopped;) {
            // Being marked as left doesn't keep a handler from being called, so a nested delivery
            // needs this flag to pass over one that has had its only call.
            if (registrations[i].called) continue;
            bool reached = call(registrations[i].handler, event);
            if (reached && !registrations[i].once) continue;
            // Two kinds get here: those meant for one call, and those the call did not reach. Of
            // the latter, one that was never bound is an error, and any other is dropped.
            if (!registrations[i].handler.IsBound()) throw std::bad_function_call();
            registrations[i].called = reached;
            aggregator.Leave(_handlers, registrations[i]);
        }
    }

private:
    Handlers& _handlers;
};

EventAggregator::EventAggregator() = default;
EventAggregator::~EventAggregator() = default;

void EventAggregator::Add(const std::type_info& type, HandlerCall call, Engine::AnyAction handler, HandlerPriority priority, bool once) {
    RequireLive();
    Topic& topic = FindOrAdd(type);
    topic.call = call;
    topic.byPriority[static_cast<int>(priority)].registrations.push_back({std::move(handler), once});
    ++_numberOfHandlers;
}

// Takes out the oldest equal registration of each priority, so a handler added twice to one
// priority has to be removed twice. After disposal it does nothing, where Add would throw.
void EventAggregator::Remove(const std::type_info& type, const Engine::AnyAction& handler) {
    Topic* topic = Find(type);
    if (!topic || _disposed) return;
    for (Handlers& handlers : topic->byPriority) {
        auto oldest = std::find_if(handlers.registrations.begin(), handlers.registrations.end(), [&](const Registration& registration) {
            return !registration.left && registration.handler == handler;
        });
        if (oldest != handlers.registrations.end()) Leave(handlers, *oldest);
    }
}

void EventAggregator::Leave(Handlers& handlers, Registration& registration) {
    if (registration.left) return;
    registration.left = handlers.someLeft = true;
    --_numberOfHandlers;
    // Has to come last: the sweep may erase the registration that the reference points to.
    handlers.Sweep();
}

void EventAggregator::Deliver(const std::type_info& type, const std::type_info& asType, const void* event) {
    RequireLive();
    Topic* topic = Find(asType);
    if (!topic) return;
    Topic& own = &type == &asType ? *topic : FindOrAdd(type);  // where handlers ask for a stop
    // Clears what an earlier delivery left behind. A stop requested before publishing therefore
    // has no effect.
    own.stopped = own.stoppedImmediately = false;

    std::exception_ptr firstError;
    for (Handlers& handlers : topic->byPriority) {
        try {
            // The temporary Walk ends with this statement, also when a handler throws, so the list
            // is swept in either case. The flag goes in by reference for a handler's stop to be
            // seen before the next one.
            Walk(handlers).Run(*this, topic->call, event, own.stoppedImmediately);
        } catch (...) {
            if (!DelayExceptionsOnTrigger) throw;
            if (!firstError) firstError = std::current_exception();
            Engine::Log::Error("[EventAggregator] Exception caught: " + Engine::Log::Describe(std::current_exception()));
        }
        // An ordinary stop lets the current priority finish and skips the next.
        if (own.stopped) break;
    }
    if (firstError) std::rethrow_exception(firstError);
    // Tells the publisher if a handler disposed of the aggregator on the way.
    RequireLive();
}

const void* EventAggregator::Default(const std::type_info& type, EventFactory make) {
    RequireLive();
    std::shared_ptr<const void>& event = FindOrAdd(type).defaultEvent;
    // Made on first use and then kept, so later calls for the type return the same event.
    if (!event) event = make();
    return event.get();
}

void EventAggregator::Stop(const std::type_info& type, bool immediately) {
    RequireLive();
    Topic& topic = FindOrAdd(type);
    topic.stopped = true;
    // A later ordinary stop must not take back an immediate one.
    topic.stoppedImmediately |= immediately;
}

bool EventAggregator::IsStopped(const std::type_info& type) const {
    RequireLive();
    const Topic* topic = Find(type);
    // Only an immediate stop counts here.
    return topic && topic->stoppedImmediately;
}

void EventAggregator::Dispose() {
    if (std::exchange(_disposed, true)) return;
    for (auto& [type, topic] : _topics) {
        // Ends the deliveries still running before their next handler. The topics themselves stay,
        // since those deliveries hold pointers to them.
        topic->stopped = topic->stoppedImmediately = true;
        for (Handlers& handlers : topic->byPriority) {
            for (Registration& registration : handlers.registrations) registration.left = handlers.someLeft = true;
            handlers.Sweep();
        }
    }
}

EventAggregator::Topic* EventAggregator::Find(const std::type_info& type) const {
    auto found = _topics.find(&type);
    return found == _topics.end() ? nullptr : found->second.get();
}

EventAggregator::Topic& EventAggregator::FindOrAdd(const std::type_info& type) {
    std::unique_ptr<Topic>& topic = _topics[&type];
    if (!topic) topic = std::make_unique<Topic>();
    return *topic;
}

void EventAggregator::RequireLive() const {
    if (_disposed) throw std::logic_error("The event aggregator has been disposed");
}

}  // namespace Orvo::Core
