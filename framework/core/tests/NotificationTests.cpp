/*
 * Checks in which order listeners are called, how often, and what happens when one throws or its
 * object is destroyed. Receivers write into one shared list, and a test reads and empties it after
 * each group of calls, so an expected list shows both the order and the calls that must not
 * happen. Tests with frames add an application and, where calls are to wait for the end of the
 * frame, a game.
 */
#include <gmock/gmock.h>

#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/objects/StageObject.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/events/SignalWithEOF.h"
#include "framework/core/events/WaitForEvent.h"
#include "framework/core/events/WaitForPromise.h"
#include "framework/core/events/WeakEvent.h"
#include "framework/core/events/WeakPromise.h"
#include "framework/core/game/DefaultGame.h"

namespace Orvo::Core {
namespace {

using testing::ElementsAre;

// Shared by receivers and lambdas. The fixture clears it, so that nothing is left over from an
// earlier test.
std::vector<int> received;

// Records all values that it receives, with its own number in front.
class Receiver : public Engine::Tracked {
public:
    // The hundreds tell who was called and the rest with what: receiver 2 records the value 3 as
    // 203.
    explicit Receiver(int number) : _number(number * 100) {}
    void Receive(int value) { received.push_back(_number + value); }
    int Answer(int value) { return _number + value; }

private:
    int _number;
};

class Notifications : public testing::Test {
protected:
    Notifications() { received.clear(); }
    // Empties the list as well, so the next check sees just the calls made after this one.
    std::vector<int> Received() { return std::exchange(received, {}); }

    Receiver first{1}, second{2};
    // On the heap, so that a test can destroy it while it is still registered.
    std::unique_ptr<Receiver> third = std::make_unique<Receiver>(3);
};

TEST_F(Notifications, WeakEventCallsNewestFirstAndDropsDestroyedListeners) {
    WeakEvent<int> event;
    event.Dispatch(0);
    event.Register({&first, &Receiver::Receive});
    EXPECT_FALSE(event.RegisterUnique({&first, &Receiver::Receive}));
    event.Register({&second, &Receiver::Receive});
    // Register accepts the same listener twice, unlike RegisterUnique, so 201 appears twice below.
    event.Register({&second, &Receiver::Receive});
    EXPECT_TRUE(event.RegisterUnique({third.get(), &Receiver::Receive}));
    event.Dispatch(1);
    EXPECT_THAT(Received(), ElementsAre(301, 201, 201, 101));

    third = nullptr;
    // The destroyed listener is still counted here, but not as a live one.
    EXPECT_EQ(event.ListenerCount(), 4);
    EXPECT_EQ(event.LiveListenerCount(), 3);
    // One call removes both registrations of the second receiver; just 102 arrives afterwards.
    event.Unregister({&second, &Receiver::Receive});
    event.Dispatch(2);
    EXPECT_THAT(Received(), ElementsAre(102));
}

TEST_F(Notifications, WeakEventSkipsAListenerDestroyedDuringDispatch) {
    WeakEvent<int> event;
    event.Register({&first, &Receiver::Receive});
    event.Register({third.get(), &Receiver::Receive});
    // Registered last and therefore called first, so the third receiver is gone before its turn
    // comes.
    event.Register({&second, [&](int) { third = nullptr; }});
    event.Dispatch(1);
    EXPECT_THAT(Received(), ElementsAre(101));
}

TEST_F(Notifications, WeakEventPassesExceptionsOnAndRejectsUnboundLambdas) {
    WeakEvent<int> event;
    event.Register({&first, &Receiver::Receive});
    event.Register({&second, [](int) { throw std::runtime_error("On purpose"); }});
    EXPECT_THROW(event.Dispatch(1), std::runtime_error);
    // The throwing listener is the newest and runs first. Its exception ends the dispatch before
    // the first receiver is reached.
    EXPECT_THAT(Received(), ElementsAre());
    // A lambda without an object gives the event nothing whose lifetime it could watch. The failed
    // call leaves the count at 2.
    EXPECT_THROW(event.Register([](int) {}), std::logic_error);
    EXPECT_EQ(event.ListenerCount(), 2);
}

TEST_F(Notifications, WeakDelegateReturnsADefaultAfterItsObjectIsDestroyed) {
    bool disposed = false;
    auto answer = AWeakDelegate::Wrap(third.get(), &Receiver::Answer, [&] { disposed = true; });
    EXPECT_EQ(answer(5), 305);
    third = nullptr;
    // Zero is the default of the return type int; the method itself can no longer be called.
    EXPECT_EQ(answer(5), 0);
    EXPECT_TRUE(disposed);
}

TEST_F(Notifications, WeakPromiseCallsNewestFirstAndDropsDestroyedListeners) {
    WeakPromise<int> promise;
    promise.Then({&first, &Receiver::Receive})
        .Then({&second, &Receiver::Receive})
        .Then({&second, &Receiver::Receive})
        .Then({third.get(), &Receiver::Receive});
    // Four calls make three listeners, since the promise takes the same listener once.
    EXPECT_EQ(promise.ListenerCount(), 3);
    third = nullptr;
    // Unlike ListenerCount of WeakEvent, this one drops a destroyed listener at once.
    EXPECT_EQ(promise.ListenerCount(), 2);
    EXPECT_THROW(promise.Then([](int) {}), std::logic_error);
    promise.Dispatch(1);
    // A promise is fulfilled once, so this second value is ignored.
    promise.Dispatch(2);
    // Called immediately with the first value, since the promise is already fulfilled.
    promise.Then({&first, &Receiver::Receive});
    // A lambda without an object is accepted now, because it is called at once and not stored.
    promise.Then([](int value) { received.push_back(value); });
    EXPECT_THAT(Received(), ElementsAre(201, 101, 101, 1));
    EXPECT_EQ(promise.ListenerCount(), 0);
}

TEST_F(Notifications, SafeSignalLogsExceptionsAndContinues) {
    int logged = 0, announced = 0;
    int key = Engine::Log::AddListener([&](const Engine::LogEntry& entry) { logged += entry.level == Engine::LogLevel::Error; });
    // Kept in a variable because the same action is needed to remove it. The event outlives this
    // test, while the action refers to local counters.
    Engine::Action<std::exception_ptr> announce = [&](const std::exception_ptr&) { ++announced; };
    Utils::BaseSafeSignal::OnExceptionEvent().AddListener(announce);

    Utils::SafeSignal<int> signal;
    signal.AddOnce({&second, &Receiver::Receive});
    signal.AddListener([](int) { throw std::runtime_error("On purpose"); });
    signal.AddListener({&first, &Receiver::Receive});
    signal.Dispatch(1);
    signal.Dispatch(2);
    // The listener that throws was added between the other two, and both are still called. 202 is
    // missing because AddOnce lasts for one dispatch.
    EXPECT_THAT(Received(), ElementsAre(101, 201, 102));
    EXPECT_EQ(logged, 2);
    EXPECT_EQ(announced, 0);

    Utils::SafeSignal<> bare;
    bare.AddListener([] { throw std::runtime_error("On purpose"); });
    bare.Dispatch();
    // The signal without arguments announces its exception, whereas the one with an int above just
    // logged it.
    EXPECT_EQ(announced, 1);
    Utils::BaseSafeSignal::OnExceptionEvent().RemoveListener(announce);
    Engine::Log::RemoveListener(key);
}

class NotificationsOfAFrame : public Notifications {
protected:
    void StartGame() { Engine::StageObject::Create("Game").AddComponent<DefaultGame>(); }
    std::vector<int> Frame() {
        application.Frame(0.1);
        return Received();
    }

    // Destroyed before the receivers, which belong to the base class.
    Engine::Application application;
};

TEST_F(NotificationsOfAFrame, EndOfFrameListenersReceiveTheLastValueOnce) {
    StartGame();
    SignalWithEOF<int> signal;
    signal.AddListener({&first, &Receiver::Receive});
    signal.AddEOFListener({&second, &Receiver::Receive});
    signal.AddEOFListener({&second, &Receiver::Receive});
    for (int value : {1, 2, 3}) signal.Dispatch(value);
    EXPECT_THAT(Received(), ElementsAre(101, 102, 103));
    // Added after the dispatches, but before the frame ends, so it still receives the last value,
    // 3.
    signal.AddEOFListener({third.get(), &Receiver::Receive});
    EXPECT_THAT(Frame(), ElementsAre(203, 303));
    EXPECT_THAT(Frame(), ElementsAre());
    signal.Dispatch(4);
    // Also cancels the pending call at the end of the frame; 104 was received directly in
    // Dispatch.
    signal.RemoveAllListeners();
    EXPECT_THAT(Frame(), ElementsAre(104));
}

TEST_F(NotificationsOfAFrame, EndOfFrameListenerCanDispatchForTheNextFrame) {
    StartGame();
    SignalWithEOF<int> signal;
    signal.AddEOFListener([&](int value) {
        received.push_back(value);
        // A dispatch from within the listener waits for the next frame, otherwise one frame would
        // run through 5, 6 and 7. The condition ends the chain.
        if (value < 7) signal.Dispatch(value + 1);
    });
    signal.Dispatch(5);
    EXPECT_THAT(Frame(), ElementsAre(5));
    EXPECT_THAT(Frame(), ElementsAre(6));
    EXPECT_THAT(Frame(), ElementsAre(7));
    EXPECT_THAT(Frame(), ElementsAre());
}

TEST_F(NotificationsOfAFrame, EndOfFrameListenersAreCalledImmediatelyWithoutAGame) {
    SignalWithEOF<int> signal;
    signal.AddEOFListener({&second, &Receiver::Receive});
    signal.AddListener({&first, &Receiver::Receive});
    // With no game to signal the end of a frame, the listener is called within Dispatch, but after
    // the ordinary one although it was added first.
    signal.Dispatch(1);
    EXPECT_THAT(Received(), ElementsAre(101, 201));
}

struct Ring : IEvent {};

TEST_F(NotificationsOfAFrame, TasksCanAwaitEventsAndPromises) {
    StartGame();
    Engine::Promise<int> promise;
    // The promise is a parameter and not a capture: the lambda is destroyed after this statement,
    // while the coroutine keeps its parameters until it ends.
    Engine::Task<> task = [](Engine::Promise<int>& promise) -> Engine::Task<> {
        co_await WaitForEvent<Ring>();
        received.push_back(1);
        co_await WaitForPromise(promise);
        received.push_back(2);
        co_await WaitForPromise(promise);
        received.push_back(3);
    }(promise);
    EXPECT_THAT(Frame(), ElementsAre());
    AGame::GlobalEventAggregator().Trigger(Ring());
    EXPECT_THAT(Frame(), ElementsAre(1));
    EXPECT_EQ(AGame::GlobalEventAggregator().GetNumberOfHandlers(), 0);
    promise.ReportFail(std::make_exception_ptr(std::runtime_error("On purpose")));
    // A failed promise ends the wait without throwing, and a wait that starts after the failure
    // ends as well, so both numbers arrive in one frame.
    EXPECT_THAT(Frame(), ElementsAre(2, 3));
    EXPECT_TRUE(task.IsDone());
}

}  // namespace
}  // namespace Orvo::Core
