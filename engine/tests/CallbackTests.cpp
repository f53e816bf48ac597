/*
 * Checks which listeners of signals, listener lists and promises are called, how often and in
 * which order, above all when a listener changes or destroys something during the call. Listeners
 * append to a local vector or string or count their calls, and the test compares the result with
 * the expected sequence. Some tests can only fail visibly under a memory checker, because they
 * look for access to destroyed objects.
 */
#include <gmock/gmock.h>

#include <thread>

#include "engine/callbacks/Promise.h"
#include "engine/callbacks/Signal.h"

namespace Engine {
namespace {

using testing::ElementsAre;

// The offset tells receivers apart: with offset 100, the value 1 is recorded as 101. The vector is
// only referenced, so it must outlive the receiver.
struct Receiver : Tracked {
    explicit Receiver(std::vector<int>& received, int offset = 0) : received(received), offset(offset) {}
    void Receive(int value) { received.push_back(value + offset); }
    void ReceiveNothing() { received.push_back(offset); }
    std::vector<int>& received;
    int offset;
};

TEST(Tracked, HasTheSameIdInAllThreads) {
    std::vector<std::vector<int>> received(100'000);
    // Constructs one receiver from each vector. The vectors stay empty and only serve as
    // constructor arguments.
    std::vector<Receiver> receivers(received.begin(), received.end());
    auto ask = [&] {
        std::vector<ObjectId> ids;
        for (const Receiver& receiver : receivers) ids.push_back(receiver.Id());
        return ids;
    };
    std::vector<ObjectId> elsewhere;
    std::thread other([&] { elsewhere = ask(); });
    std::vector<ObjectId> here = ask();
    // The other thread writes to elsewhere, so it must have ended before the comparison.
    other.join();
    EXPECT_TRUE(here == elsewhere);
}

// The first receiver is added twice but called once. The second is removed while the dispatch runs
// and still gets this value, as 101. The late one has to wait for the next dispatch, which records
// 202.
TEST(Signal, ListenersCanBeAddedAndRemovedDuringDispatch) {
    std::vector<int> received;
    Receiver first(received), second(received, 100), late(received, 200);
    Signal<int> signal;
    signal.AddListener([&](int) {
        signal.RemoveListener({&second, &Receiver::Receive});
        signal.AddListener({&late, &Receiver::Receive});
    });
    signal.AddListener({&first, &Receiver::Receive});
    signal.AddListener({&first, &Receiver::Receive});
    signal.AddListener({&second, &Receiver::Receive});
    signal.Dispatch(1);
    EXPECT_THAT(received, ElementsAre(1, 101));
    received.clear();
    signal.Dispatch(2);
    EXPECT_THAT(received, ElementsAre(2, 202));
}

// The value 7 is dropped and the offset 0 recorded. A single 0 also shows that an equal action,
// built anew, removes the listener.
TEST(Signal, CallsAMethodWithoutParameters) {
    std::vector<int> received;
    Receiver receiver(received);
    Signal<int> signal;
    signal.AddListener({&receiver, &Receiver::ReceiveNothing});
    signal.Dispatch(7);
    signal.RemoveListener({&receiver, &Receiver::ReceiveNothing});
    signal.Dispatch(7);
    EXPECT_THAT(received, ElementsAre(0));
}

// Unlike a removed listener, a destroyed one must not be called even in the running dispatch. If
// it were, a 1 would stand before the 101.
TEST(Signal, SkipsAListenerDestroyedDuringDispatch) {
    std::vector<int> received;
    auto doomed = std::make_unique<Receiver>(received);
    Receiver last(received, 100);
    Signal<int> signal;
    signal.AddListener([&](int) { doomed.reset(); });
    signal.AddListener({doomed.get(), &Receiver::Receive});
    signal.AddListener({&last, &Receiver::Receive});
    signal.Dispatch(1);
    EXPECT_THAT(received, ElementsAre(101));
}

TEST(Signal, RemovesDestroyedListeners) {
    std::vector<int> received;
    Receiver lasting(received);
    Listeners<Action<int>> listeners;
    listeners.AddUnique({&lasting, &Receiver::Receive});
    for (int i = 0; i < 10'000; ++i) {
        Receiver passing(received);
        listeners.AddUnique({&passing, &Receiver::Receive});
    }
    // Each passing receiver is destroyed at the end of its iteration. The list is never called in
    // the loop, so adding alone must clear out the dead entries.
    EXPECT_LT(listeners.Count(), 1000);
    listeners.Call(7);
    EXPECT_THAT(received, ElementsAre(7));
}

TEST(Signal, CallOnceCallsListenersOnceIfTheyAddThemselvesAgain) {
    std::vector<int> received;
    std::vector<Receiver> passing(256, Receiver(received));
    Listeners<Action<int>> listeners;
    for (Receiver& receiver : passing) listeners.Add({&receiver, &Receiver::Receive});
    // These listeners fill the memory of the list, so that it must grow when they add more listeners during the call.
    std::vector<Action<int>> asking(255);
    for (Action<int>& again : asking) {
        // Captures the element of asking, not the loop variable, so each listener adds its own
        // action again.
        again = [&](int value) {
            received.push_back(value);
            listeners.Add(again);
            listeners.Add([](int) {});
        };
        listeners.AddFirst(again);
    }
    // Added last and therefore called first: it destroys the 256 receivers before their turn. Only
    // the 255 asking listeners may record a value, once each, although they are in the list again
    // by then.
    listeners.AddFirst([&](int) { passing.clear(); });
    listeners.CallOnce(1);
    EXPECT_EQ(received.size(), asking.size());
}

TEST(Signal, AddOnceListenerIsCalledOncePerDispatchEvenIfItThrows) {
    int asked = 0, others = 0;
    Signal<> signal;
    Action<> again;
    again = [&] {
        ++asked;
        // Adds itself before it may throw, so it is registered for the third dispatch, too.
        signal.AddOnce(again);
        if (asked == 2) throw std::runtime_error("second time");
    };
    signal.AddOnce(again);
    signal.AddOnce([&] { ++others; });
    signal.Dispatch();
    EXPECT_EQ(asked, 1);
    EXPECT_EQ(others, 1);
    signal.AddOnce([&] { ++others; });
    EXPECT_THROW(signal.Dispatch(), std::runtime_error);
    // The exception ended the second dispatch before the other listener's turn. That listener
    // isn't lost: the third dispatch calls it, which makes 2.
    EXPECT_EQ(others, 1);
    signal.Dispatch();
    EXPECT_EQ(asked, 3);
    EXPECT_EQ(others, 2);
}

TEST(Signal, PassesValuesToUntypedListeners) {
    Signal<int, std::string> signal;
    std::string received;
    signal.AddListener([&](BaseSignal& from, BaseSignal::Values values) {
        // The cast to std::string throws unless the literal was converted to the signal's own type
        // before it was stored.
        received = fmt::format("{} {} {}", from.GetTypes().size(), std::any_cast<int>(values[0]), std::any_cast<std::string>(values[1]));
    });
    signal.Dispatch(7, "seven");
    EXPECT_EQ(received, "2 7 seven");
}

TEST(Promise, NotifiesEachListenerOnceEvenIfAddedLate) {
    std::vector<int> received;
    Receiver receiver(received), second(received, 100);
    Promise<int> promise;
    promise.Then({&receiver, &Receiver::Receive}).Then({&second, &Receiver::Receive}).Then({&receiver, &Receiver::Receive});
    promise.Finally({&receiver, &Receiver::ReceiveNothing});
    // Neither the repeated receiver nor the one given to Finally is counted.
    EXPECT_EQ(promise.ListenerCount(), 2);
    promise.Dispatch(1);
    promise.Dispatch(2);
    promise.Then({&receiver, &Receiver::Receive});
    // The first dispatch gives 1 and 101, then 0 from Finally. The second has no effect, and the
    // late Then is called at once with the kept value 1.
    EXPECT_THAT(received, ElementsAre(1, 101, 0, 1));
}

TEST(Promise, CanFailAfterItWasFulfilled) {
    Promise<int> promise;
    std::string error;
    promise.Dispatch(1);
    promise.Fail([&](const std::exception_ptr& failure) {
        try {
            std::rethrow_exception(failure);
        } catch (const std::exception& e) {
            // Appends, so that a second call would show up as "brokenbroken".
            error += e.what();
        }
    });
    EXPECT_EQ(error, "");
    promise.ReportFail(std::make_exception_ptr(std::runtime_error("broken")));
    EXPECT_EQ(error, "broken");
    promise.Then([](int) { ADD_FAILURE() << "a failed promise has no value"; });
    EXPECT_EQ(promise.State(), PromiseState::Failed);
}

// A listener destroys the signal. The address sanitizer detects if the signal is accessed afterwards.
TEST(Signal, CanBeDestroyedByAnyListener) {
    // In each round, another listener destroys the signal.
    for (char last = '0'; last <= '5'; ++last) {
        std::string received;
        auto signal = std::make_unique<Signal<int>>();
        // Takes any arguments, so that the same lambda fits typed and untyped listeners.
        auto listener = [&](char name) { return [&, name](auto&&...) { received += name, name == last ? signal.reset() : void(); }; };
        signal->AddListener(Action<int>(listener('0')));
        signal->AddListener(Action<int>(listener('1')));
        signal->AddOnce(Action<int>(listener('2')));
        signal->AddOnce(Action<int>(listener('3')));
        signal->AddListener(BaseSignal::UntypedListener(listener('4')));
        signal->AddListener(BaseSignal::UntypedListener(listener('5')));
        signal->Dispatch(1);
        // The typed listeners 0 to 3 are all called even if the signal is gone, the untyped ones
        // only while it exists. If 2 destroys it, the result is "0123"; if 4 does, "01234".
        EXPECT_EQ(received, std::string("012345").substr(0, std::max(4, last - '0' + 1))) << last;
    }
}

TEST(Signal, PassesNoDanglingReferenceAfterItsDestruction) {
    struct Unit {
        Signal<Unit&> died;
        std::string name = "a name too long to stand in the string itself";
    };
    std::size_t received = 0;
    auto unit = std::make_unique<Unit>();
    // Reads the name before the reset, because dead refers to the unit that is destroyed.
    unit->died.AddListener([&](Unit& dead) { received += dead.name.size(), unit.reset(); });
    unit->died.AddListener([&](Unit& dead) { received += dead.name.size(); });
    unit->died.Dispatch(*unit);
    // The name has 45 characters, so only the first listener was called. The second would get a
    // reference to the destroyed unit.
    EXPECT_EQ(received, 45);
}

TEST(Action, CanBeClearedWhileItRuns) {
    std::string received;
    Action<> action;
    action = [&action, &received, name = std::string(100, 'a')] {
        action = nullptr;
        // Reads a capture after the action was cleared, so the lambda must live until the call
        // returns.
        received = name;
    };
    action();
    EXPECT_EQ(received.size(), 100);
}

TEST(Promise, CanBeDestroyedByAnyListener) {
    for (bool isLate : {false, true}) {
        std::string received;
        auto promise = std::make_unique<Promise<std::string>>();
        if (isLate) promise->Dispatch("kept ");
        promise->Finally([&] { received += "end "; });
        // Uses the value after destroying the promise that held it, so the value must outlast the
        // promise during the call.
        promise->Then([&](const std::string& value) { promise.reset(), received += value; });
        // In the late round, Then has already called the listener and the promise is gone.
        if (isLate) continue;
        promise->Then([&](const std::string& value) { received += value; });
        promise->Dispatch("kept ");
        // Finally was added first but is called last, even without the promise.
        EXPECT_EQ(received, "kept kept end ");
    }
}

}  // namespace
}  // namespace Engine
