#include <gmock/gmock.h>

#include <thread>

#include "engine/callbacks/Promise.h"
#include "engine/callbacks/Signal.h"

namespace Engine {
namespace {

using testing::ElementsAre;

struct Ear : Tracked {
    explicit Ear(std::vector<int>& heard, int offset = 0) : heard(heard), offset(offset) {}
    void Hear(int value) { heard.push_back(value + offset); }
    void HearNothing() { heard.push_back(offset); }
    std::vector<int>& heard;
    int offset;
};

TEST(Tracked, HasTheSameIdInAllThreads) {
    std::vector<std::vector<int>> heard(100'000);
    std::vector<Ear> ears(heard.begin(), heard.end());
    auto ask = [&] {
        std::vector<ObjectId> ids;
        for (const Ear& ear : ears) ids.push_back(ear.Id());
        return ids;
    };
    std::vector<ObjectId> elsewhere;
    std::thread other([&] { elsewhere = ask(); });
    std::vector<ObjectId> here = ask();
    other.join();
    EXPECT_TRUE(here == elsewhere);
}

TEST(Signal, ListenersCanBeAddedAndRemovedDuringDispatch) {
    std::vector<int> heard;
    Ear first(heard), second(heard, 100), late(heard, 200);
    Signal<int> signal;
    signal.AddListener([&](int) {
        signal.RemoveListener({&second, &Ear::Hear});
        signal.AddListener({&late, &Ear::Hear});
    });
    signal.AddListener({&first, &Ear::Hear});
    signal.AddListener({&first, &Ear::Hear});
    signal.AddListener({&second, &Ear::Hear});
    signal.Dispatch(1);
    EXPECT_THAT(heard, ElementsAre(1, 101));
    heard.clear();
    signal.Dispatch(2);
    EXPECT_THAT(heard, ElementsAre(2, 202));
}

TEST(Signal, CallsAMethodWithoutParameters) {
    std::vector<int> heard;
    Ear ear(heard);
    Signal<int> signal;
    signal.AddListener({&ear, &Ear::HearNothing});
    signal.Dispatch(7);
    signal.RemoveListener({&ear, &Ear::HearNothing});
    signal.Dispatch(7);
    EXPECT_THAT(heard, ElementsAre(0));
}

TEST(Signal, SkipsAListenerDestroyedDuringDispatch) {
    std::vector<int> heard;
    auto doomed = std::make_unique<Ear>(heard);
    Ear last(heard, 100);
    Signal<int> signal;
    signal.AddListener([&](int) { doomed.reset(); });
    signal.AddListener({doomed.get(), &Ear::Hear});
    signal.AddListener({&last, &Ear::Hear});
    signal.Dispatch(1);
    EXPECT_THAT(heard, ElementsAre(101));
}

TEST(Signal, RemovesDestroyedListeners) {
    std::vector<int> heard;
    Ear lasting(heard);
    Listeners<Action<int>> listeners;
    listeners.AddUnique({&lasting, &Ear::Hear});
    for (int i = 0; i < 10'000; ++i) {
        Ear passing(heard);
        listeners.AddUnique({&passing, &Ear::Hear});
    }
    EXPECT_LT(listeners.Count(), 1000);
    listeners.Call(7);
    EXPECT_THAT(heard, ElementsAre(7));
}

TEST(Signal, CallOnceCallsListenersOnceIfTheyAddThemselvesAgain) {
    std::vector<int> heard;
    std::vector<Ear> passing(256, Ear(heard));
    Listeners<Action<int>> listeners;
    for (Ear& ear : passing) listeners.Add({&ear, &Ear::Hear});
    // These listeners fill the memory of the list, so that it must grow when they add more listeners during the call.
    std::vector<Action<int>> asking(255);
    for (Action<int>& again : asking) {
        again = [&](int value) {
            heard.push_back(value);
            listeners.Add(again);
            listeners.Add([](int) {});
        };
        listeners.AddFirst(again);
    }
    listeners.AddFirst([&](int) { passing.clear(); });
    listeners.CallOnce(1);
    EXPECT_EQ(heard.size(), asking.size());
}

TEST(Signal, AddOnceListenerIsCalledOncePerDispatchEvenIfItThrows) {
    int asked = 0, others = 0;
    Signal<> signal;
    Action<> again;
    again = [&] {
        ++asked;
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
    EXPECT_EQ(others, 1);
    signal.Dispatch();
    EXPECT_EQ(asked, 3);
    EXPECT_EQ(others, 2);
}

TEST(Signal, PassesValuesToUntypedListeners) {
    Signal<int, std::string> signal;
    std::string heard;
    signal.AddListener([&](BaseSignal& from, BaseSignal::Values values) {
        heard = fmt::format("{} {} {}", from.GetTypes().size(), std::any_cast<int>(values[0]), std::any_cast<std::string>(values[1]));
    });
    signal.Dispatch(7, "seven");
    EXPECT_EQ(heard, "2 7 seven");
}

TEST(Promise, NotifiesEachListenerOnceEvenIfAddedLate) {
    std::vector<int> heard;
    Ear ear(heard), second(heard, 100);
    Promise<int> promise;
    promise.Then({&ear, &Ear::Hear}).Then({&second, &Ear::Hear}).Then({&ear, &Ear::Hear});
    promise.Finally({&ear, &Ear::HearNothing});
    EXPECT_EQ(promise.ListenerCount(), 2);
    promise.Dispatch(1);
    promise.Dispatch(2);
    promise.Then({&ear, &Ear::Hear});
    EXPECT_THAT(heard, ElementsAre(1, 101, 0, 1));
}

TEST(Promise, CanFailAfterItWasFulfilled) {
    Promise<int> promise;
    std::string error;
    promise.Dispatch(1);
    promise.Fail([&](const std::exception_ptr& failure) {
        try {
            std::rethrow_exception(failure);
        } catch (const std::exception& e) {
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
    for (char last = '0'; last <= '5'; ++last) {
        std::string heard;
        auto signal = std::make_unique<Signal<int>>();
        auto listener = [&](char name) { return [&, name](auto&&...) { heard += name, name == last ? signal.reset() : void(); }; };
        signal->AddListener(Action<int>(listener('0')));
        signal->AddListener(Action<int>(listener('1')));
        signal->AddOnce(Action<int>(listener('2')));
        signal->AddOnce(Action<int>(listener('3')));
        signal->AddListener(BaseSignal::UntypedListener(listener('4')));
        signal->AddListener(BaseSignal::UntypedListener(listener('5')));
        signal->Dispatch(1);
        EXPECT_EQ(heard, std::string("012345").substr(0, std::max(4, last - '0' + 1))) << last;
    }
}

TEST(Signal, PassesNoDanglingReferenceAfterItsDestruction) {
    struct Unit {
        Signal<Unit&> died;
        std::string name = "a name too long to stand in the string itself";
    };
    std::size_t heard = 0;
    auto unit = std::make_unique<Unit>();
    unit->died.AddListener([&](Unit& dead) { heard += dead.name.size(), unit.reset(); });
    unit->died.AddListener([&](Unit& dead) { heard += dead.name.size(); });
    unit->died.Dispatch(*unit);
    EXPECT_EQ(heard, 45);
}

TEST(Action, CanBeClearedWhileItRuns) {
    std::string heard;
    Action<> action;
    action = [&action, &heard, name = std::string(100, 'a')] {
        action = nullptr;
        heard = name;
    };
    action();
    EXPECT_EQ(heard.size(), 100);
}

TEST(Promise, CanBeDestroyedByAnyListener) {
    for (bool isLate : {false, true}) {
        std::string heard;
        auto promise = std::make_unique<Promise<std::string>>();
        if (isLate) promise->Dispatch("kept ");
        promise->Finally([&] { heard += "end "; });
        promise->Then([&](const std::string& value) { promise.reset(), heard += value; });
        if (isLate) continue;
        promise->Then([&](const std::string& value) { heard += value; });
        promise->Dispatch("kept ");
        EXPECT_EQ(heard, "kept kept end ");
    }
}

}  // namespace
}  // namespace Engine
