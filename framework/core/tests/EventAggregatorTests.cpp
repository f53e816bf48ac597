/*
 * Checks how events reach their handlers: order, one-time registrations, stopping, exceptions,
 * destroyed listeners and disposal. Most handlers append one letter to a shared string, so the
 * text returned by Knocked() is the exact order of calls. Handlers run by priority and, within a
 * priority, newest first. Handlers made by First() can also run an action, which lets a test
 * change the aggregator in the middle of an event.
 */
#include <gmock/gmock.h>

#include "engine/Log.h"
#include "framework/core/events/EventAggregator.h"

namespace Orvo::Core {
namespace {

struct Knock : IEvent {
    int count = 1;
};

struct Visit : IEvent {
    virtual ~Visit() = default;
};
struct LongVisit : Visit {};

class Listener : public Engine::Tracked {
public:
    Listener(std::string& received, char name) : _subscriptions(received), _name(name) {}
    void OnKnock(const Knock&) { _subscriptions += _name; }

private:
    // The string read by the test, which must outlive the listener.
    std::string& _subscriptions;
    char _name;
};

class EventAggregatorTest : public testing::Test {
protected:
    // Each call builds a new handler from the same object and method. Handlers built this way
    // count as equal, so one can unregister another.
    EventHandler<Knock> A() { return {&_a, &Listener::OnKnock}; }
    EventHandler<Knock> B() { return {&_b, &Listener::OnKnock}; }
    // Records name for each event, and calls `then` once.
    EventHandler<Knock> First(char name, std::function<void()> then) {
        return [this, name, then = std::move(then)](const Knock&) mutable {
            received += name;
            // Empties `then` before the call, so an action that triggers the same event again does
            // not run itself without end.
            if (auto once = std::exchange(then, nullptr)) once();
        };
    }
    // Publishes an event and returns the names of the called handlers in order.
    std::string Knocked() {
        // Cleared before the event and not after it, so that the letters can still be read when
        // Trigger throws.
        received.clear();
        events.Trigger(Knock());
        return received;
    }

    // Declared before the listeners, which keep a reference to it.
    std::string received;
    EventAggregator events;

private:
    Listener _a{received, 'a'}, _b{received, 'b'};
};

TEST_F(EventAggregatorTest, CallsHandlersByPriorityThenNewestFirst) {
    events.Register<Knock>(A());
    events.RegisterOnce<Knock>(B());
    events.Register<Knock>(First('H', nullptr), HandlerPriority::High);
    EXPECT_EQ(Knocked(), "Hba");
    EXPECT_EQ(Knocked(), "Ha");
    EXPECT_EQ(events.GetNumberOfHandlers(), 2);
}

TEST_F(EventAggregatorTest, UnregistersOneRegistrationPerPriority) {
    for (int i = 0; i < 2; ++i) events.Register<Knock>(A());
    events.Register<Knock>(A(), HandlerPriority::High);
    // B was not registered, so this changes nothing.
    events.Unregister<Knock>(B());
    EXPECT_EQ(Knocked(), "aaa");
    // Removes one registration from each priority: the high one and one of the two others, which
    // leaves a single call.
    events.Unregister<Knock>(A());
    EXPECT_EQ(Knocked(), "a");
    events.Unregister<Knock>(A());
    EXPECT_EQ(Knocked(), "");
    EXPECT_EQ(events.GetNumberOfHandlers(), 0);
}

TEST_F(EventAggregatorTest, HandlersCanBeAddedAndRemovedDuringAnEvent) {
    events.Register<Knock>(A());
    events.Register<Knock>(First('1', [&] {
        events.Unregister<Knock>(A());  // A is still called for the current event
        events.Register<Knock>(B());    // B is only called from the next event on
    }));
    // The handlers of the default priority have not started when H runs, so n still joins this
    // event and is called first as the newest. B is added once they are running and has to wait.
    events.Register<Knock>(First('H', [&] { events.Register<Knock>(First('n', nullptr)); }), HandlerPriority::High);
    EXPECT_EQ(Knocked(), "Hn1a");
    EXPECT_EQ(Knocked(), "Hbn1");
}

TEST_F(EventAggregatorTest, HandlerCanBeReaddedAndRemovedDuringOneEvent) {
    events.Register<Knock>(A());
    events.Register<Knock>(First('1', [&] {
        events.Unregister<Knock>(A());
        events.Register<Knock>(A());
        // Takes back the registration made just before. Neither the old nor the new one may be
        // left after the event.
        events.Unregister<Knock>(A());
    }));
    Knocked();
    EXPECT_EQ(Knocked(), "1");
    EXPECT_EQ(events.GetNumberOfHandlers(), 1);
}

TEST_F(EventAggregatorTest, RegisterOnceKeepsEarlierRegistrationsOfTheSameHandler) {
    events.Register<Knock>(A());
    events.Register<Knock>(A(), HandlerPriority::High);
    // All three handlers are equal, so ending the one-time registration must remove exactly that
    // one and leave two calls.
    events.RegisterOnce<Knock>(A());
    EXPECT_EQ(Knocked(), "aaa");
    EXPECT_EQ(Knocked(), "aa");
}

TEST_F(EventAggregatorTest, HandlersCanTriggerTheSameEvent) {
    events.Register<Knock>(A());
    events.Register<Knock>(First('1', [&] { events.Trigger(Knock()); }));
    events.RegisterOnce<Knock>(B());
    // The inner event runs in the middle of the outer one: b, 1, then 1 and a from inside, then
    // the outer a. B is already used up when the inner event starts.
    EXPECT_EQ(Knocked(), "b11aa");
}

TEST_F(EventAggregatorTest, HandlersCanStopPropagation) {
    events.Register<Knock>(A());
    events.Register<Knock>(B(), HandlerPriority::High);
    // Stopping still lets the rest of the same priority run, so b is called and a is not.
    events.Register<Knock>(First('1', [&] { events.StopPropagation(Knock()); }), HandlerPriority::High);
    EXPECT_EQ(Knocked(), "1b");
    EXPECT_EQ(Knocked(), "1ba");
    // Stopping immediately also skips the rest of the same priority.
    events.Register<Knock>(First('2', [&] { events.StopPropagationImmediately(Knock()); }), HandlerPriority::High);
    EXPECT_EQ(Knocked(), "2");
    EXPECT_EQ(Knocked(), "21ba");
}

TEST_F(EventAggregatorTest, CallsHandlersOfTheExactClassUnlessTriggeredAsItsBase) {
    events.Register<Visit>([&](const Visit&) { received += 'v'; });
    events.Register<Visit>([&](const Visit& visit) {
        received += 'V';
        events.StopPropagationImmediately(visit);
    });
    events.Register<LongVisit>([&](const LongVisit&) { received += 'l'; });
    // Binding the temporary to a const reference keeps it alive until the end of the test.
    const Visit& visit = LongVisit();
    // Trigger goes by the real class of the event and calls l, although the variable is a Visit.
    // TriggerAs calls the Visit handlers instead, where V, as the newest, stops the event before
    // v.
    events.Trigger(visit);
    events.TriggerAs<Visit>(visit);
    events.Trigger<LongVisit>();
    EXPECT_EQ(received, "lVl");
}

TEST_F(EventAggregatorTest, ExceptionReachesTheCallerAndKeepsRegistrations) {
    events.Register<Knock>(A());
    events.RegisterOnce<Knock>(First('1', [&] {
        events.Unregister<Knock>(B());
        throw std::runtime_error("first");
    }));
    events.Register<Knock>(B());
    EXPECT_THROW(Knocked(), std::runtime_error);
    EXPECT_EQ(received, "b1");
    // The one-time handler threw, so it is kept for another event, this time with its action used
    // up. B stays removed, although the removal came just before the exception.
    EXPECT_EQ(Knocked(), "1a");
    EXPECT_EQ(Knocked(), "a");
}

TEST_F(EventAggregatorTest, GlobalAggregatorCallsAllHandlersEvenIfSomeThrow) {
    std::vector<std::string> logged;
    int key = Engine::Log::AddListener([&](const Engine::LogEntry& entry) { logged.push_back(entry.text); });
    // Hides the aggregator of the fixture in this test.
    GlobalEventAggregator events;
    events.Register<Knock>(A());
    events.Register<Knock>(First('2', [] { throw std::logic_error("second"); }));
    events.Register<Knock>(B(), HandlerPriority::High);
    events.Register<Knock>(First('1', [] { throw std::runtime_error("first"); }), HandlerPriority::High);
    // All four handlers run in spite of both exceptions. Each exception is logged, and the first
    // one is thrown at the end.
    EXPECT_THROW(events.Trigger(Knock()), std::runtime_error);
    Engine::Log::RemoveListener(key);
    EXPECT_EQ(received, "1b2a");
    EXPECT_THAT(logged, testing::ElementsAre("[EventAggregator] Exception caught: std::runtime_error: first",
                                             "[EventAggregator] Exception caught: std::logic_error: second"));
}

TEST_F(EventAggregatorTest, SkipsDestroyedListeners) {
    auto gone = std::make_unique<Listener>(received, 'g');
    events.Register<Knock>(A());
    events.Register<Knock>({gone.get(), &Listener::OnKnock});
    // Runs before g and destroys its listener, so g is skipped in the same event and its
    // registration is dropped.
    events.Register<Knock>(First('1', [&] { gone = nullptr; }));
    EXPECT_EQ(Knocked(), "1a");
    EXPECT_EQ(events.GetNumberOfHandlers(), 2);
}

TEST_F(EventAggregatorTest, ThrowsWhenUsedAfterDispose) {
    events.Register<Knock>(A());
    events.Register<Knock>(First('1', [&] { events.Dispose(); }));
    // The event cannot go on once its aggregator is disposed, so Trigger throws before it reaches
    // A.
    EXPECT_THROW(Knocked(), std::logic_error);
    EXPECT_EQ(received, "1");
    EXPECT_THROW(events.Register<Knock>(A()), std::logic_error);
    // Unlike Register, this does not throw after Dispose, and the count stays as it was.
    events.Unregister<Knock>(A());
    EXPECT_EQ(events.GetNumberOfHandlers(), 2);
}

TEST(EventAggregator, CanBeDestroyedByAHandler) {
    std::string received;
    auto aggregator = std::make_unique<EventAggregator>();
    aggregator->Register<Knock>([&](const Knock&) { received += 'b'; });
    // Destroys the aggregator while its own Trigger is running. The event must still reach b, so
    // the running call may not depend on the aggregator any more.
    aggregator->Register<Knock>([&](const Knock&) { received += 'a', aggregator.reset(); }, HandlerPriority::High, true);
    aggregator->Trigger<Knock>();
    EXPECT_EQ(received, "ab");
}

}  // namespace
}  // namespace Orvo::Core
