/*
 * Files registrations by event type and priority, and delivers events directly from these lists. A
 * delivery walks a list by index from its end, while handlers may append entries or mark them as
 * removed. Marked entries are erased only when no delivery is running on their list, so the
 * indexes stay valid. Deliver holds the shared book, whose data therefore outlives an aggregator
 * that a handler destroys. Stop and Dispose reach a running delivery through the flags of its
 * topic.
 */
#include "framework/core/events/EventAggregator.h"

#include <algorithm>

#include "engine/Log.h"

namespace Orvo::Core {

void EventAggregator::Handlers::DeleteRemoved() {
    std::erase_if(registrations, [](const Registration& registration) { return registration.isRemoved; });
    hasRemoved = false;
}

void EventAggregator::Add(const std::type_info& type, HandlersCall call, Registration registration, HandlerPriority priority) {
    _book->RequireLive();
    Topic& topic = _book->topics[&type];
    topic.call = call;
    topic.byPriority[static_cast<int>(priority)].registrations.push_back(std::move(registration));
    ++_book->numberOfHandlers;
}

void EventAggregator::Remove(const std::type_info& type, const Engine::AnyAction& handler) {
    auto topic = _book->topics.find(&type);
    // After Dispose this returns silently, whereas Add throws.
    if (topic == _book->topics.end() || _book->disposed) return;
    for (Handlers& handlers : topic->second.byPriority) {
        auto oldest = std::find_if(handlers.registrations.begin(), handlers.registrations.end(),
                                   [&](const Registration& registration) { return !registration.isRemoved && registration.handler == handler; });
        if (oldest != handlers.registrations.end()) _book->Unregister(handlers, *oldest);
    }
}

void EventAggregator::Book::Unregister(Handlers& handlers, Registration& registration) {
    // A handler for one call may unregister itself while it runs, and OnHandlerCalled then gets
    // here again. Without this check it would be counted down twice.
    if (registration.isRemoved) return;
    registration.isRemoved = handlers.hasRemoved = true;
    --numberOfHandlers;
    handlers.Sweep();
}

void EventAggregator::Deliver(const std::type_info& type, const std::type_info& asType, const void* event) {
    Engine::Held<Book> book = _book;
    book->RequireLive();
    auto found = book->topics.find(&asType);
    if (found == book->topics.end()) return;
    // References to values of an unordered_map survive insertions, so topic stays valid when the
    // next statement or a handler adds another topic.
    Topic& topic = found->second;
    Topic& eventTopic =
        &type == &asType ? topic : book->topics[&type];  // StopPropagation sets the flags of the event's own type, not those of asType
    eventTopic.stopped = eventTopic.stoppedImmediately = false;

    std::exception_ptr firstError;
    // Copied before the first handler runs, since a handler may destroy the aggregator and this
    // member with it.
    bool delaysErrors = DelayExceptionsOnTrigger;
    for (Handlers& handlers : topic.byPriority) {
        book->CallHandlersOf(handlers, topic, eventTopic.stoppedImmediately, event, delaysErrors ? &firstError : nullptr);
        if (eventTopic.stopped) break;
    }
    if (firstError) std::rethrow_exception(firstError);
    // Tells the publisher with an exception if a handler disposed of the aggregator during the
    // delivery.
    book->RequireLive();
}

void EventAggregator::Book::CallHandlersOf(Handlers& handlers, const Topic& topic, const bool& stopped, const void* event,
                                           std::exception_ptr* firstError) {
    // Also covers topics that were created by Stop or Default and have no call function yet.
    if (handlers.registrations.empty()) return;
    // Ends the count even if a handler throws. Otherwise removed entries of this list would never
    // be erased.
    struct RunningDelivery {
        explicit RunningDelivery(Handlers& handlers) : handlers(handlers) { ++handlers.runningDeliveries; }
        ~RunningDelivery() {
            --handlers.runningDeliveries;
            handlers.Sweep();
        }
        Handlers& handlers;
    } running(handlers);

    std::vector<Registration>& registrations = handlers.registrations;
    // With three registrations, index starts at 3 and the handlers 2, 1 and 0 are called. One that
    // is added meanwhile gets index 3 and isn't reached.
    std::size_t index = registrations.size();
    for (bool hasNext = true; hasNext;) {
        try {
            hasNext = topic.call(registrations, index, stopped, event);
            if (hasNext) OnHandlerCalled(handlers, registrations[index]);
        } catch (...) {
            // If the error is only stored, hasNext is still true and index is that of the failed
            // handler, so the loop continues with the next older one.
            if (!firstError) throw;
            if (!*firstError) *firstError = std::current_exception();
            Engine::Log::Error("[EventAggregator] Exception caught: " + Engine::Log::Describe(std::current_exception()));
        }
    }
}

void EventAggregator::Book::OnHandlerCalled(Handlers& handlers, Registration& registration) {
    if (!registration.handler.IsBound()) throw std::bad_function_call();
    // The entry may stay in the list while deliveries are running. This flag makes an outer
    // delivery skip it.
    registration.called = true;
    Unregister(handlers, registration);
}

const void* EventAggregator::Default(const std::type_info& type, EventFactory make) {
    _book->RequireLive();
    std::shared_ptr<const void>& event = _book->topics[&type].defaultEvent;
    if (!event) event = make();
    return event.get();
}

void EventAggregator::Stop(const std::type_info& type, bool immediately) {
    _book->RequireLive();
    Topic& topic = _book->topics[&type];
    topic.stopped = true;
    // Uses |= so that a later StopPropagation doesn't revoke an immediate stop.
    topic.stoppedImmediately |= immediately;
}

bool EventAggregator::IsStopped(const std::type_info& type) const {
    _book->RequireLive();
    auto topic = _book->topics.find(&type);
    return topic != _book->topics.end() && topic->second.stoppedImmediately;
}

void EventAggregator::Dispose() {
    if (std::exchange(_book->disposed, true)) return;
    for (auto& [type, topic] : _book->topics) {
        // A running delivery checks its flag before each handler, so it calls no further ones.
        topic.stopped = topic.stoppedImmediately = true;
        for (Handlers& handlers : topic.byPriority) {
            for (Registration& registration : handlers.registrations) registration.isRemoved = handlers.hasRemoved = true;
            handlers.Sweep();
        }
    }
}

void EventAggregator::Book::RequireLive() const {
    if (disposed) throw std::logic_error("The event aggregator has been disposed");
}

}  // namespace Orvo::Core
