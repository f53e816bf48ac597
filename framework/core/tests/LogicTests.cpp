/*
 * Checks the order and repetition of promise callbacks, and the results of logic gates over lists
 * of inputs. The promise test is one sequence in which each step relies on the state left by the
 * step before, while the gate test runs a table of independent cases.
 */
#include <gmock/gmock.h>

#include "framework/core/events/CallbackPromise.h"
#include "framework/core/numbers/LogicGates.h"

namespace Orvo::Utils {
namespace {

using testing::ElementsAre;

TEST(CallbackPromise, CallsCallbacksByPriority) {
    std::vector<int> calls;
    auto call = [&](int number) { return [&calls, number] { calls.push_back(number); }; };
    CallbackPromise promise;
    promise.OnFulfilled(call(1));
    promise.OnFulfilled(call(2));
    promise.OnFulfilled(call(3), CallbackPriority::MaxPriority);
    promise.DispatchCallbacks();
    // The promise is already fulfilled, so this callback runs at once. It is not stored, which is
    // why the second dispatch repeats only 3, 1, 2.
    promise.OnFulfilled(call(4));
    EXPECT_THAT(calls, ElementsAre(3, 1, 2, 4));
    promise.DispatchCallbacks();
    EXPECT_THAT(calls, ElementsAre(3, 1, 2, 4, 3, 1, 2));
    // Clear also makes the promise pending again; otherwise the throwing callback would run as
    // soon as it is added.
    promise.Clear();
    promise.OnFulfilled([] { throw std::runtime_error("failed"); });
    EXPECT_THROW(promise.DispatchCallbacks(), std::runtime_error);
    // A callback that throws leaves the promise unfulfilled.
    EXPECT_EQ(promise.State, CallbackPromiseState::Pending);
}

struct Fixed : ILogicState {
    explicit Fixed(bool value) : value(value) {}
    bool GetState(const LogicParams&) const override { return value; }
    bool value;
};

TEST(LogicGates, CombineTheirInputs) {
    Fixed yes(true), no(false);
    struct Case {
        std::vector<const ILogicState*> inputs;
        bool isAnd, isOr, isXor;
    };
    // Without inputs even AND is false, so NAND is true. Three true inputs make XOR false, so it
    // is not a parity check, which would give true.
    for (const Case& testCase : {Case{{}, false, false, false}, Case{{&yes}, true, true, true}, Case{{&yes, &no}, false, true, true},
                                 Case{{&yes, &yes, &yes}, true, true, false}, Case{{&no, &no}, false, false, false}}) {
        EXPECT_EQ(LogicGates::GetState(LogicGate::AND, testCase.inputs), testCase.isAnd);
        EXPECT_EQ(LogicGates::GetState(LogicGate::NAND, testCase.inputs), !testCase.isAnd);
        EXPECT_EQ(LogicGates::GetState(LogicGate::OR, testCase.inputs), testCase.isOr);
        EXPECT_EQ(LogicGates::GetState(LogicGate::NOR, testCase.inputs), !testCase.isOr);
        EXPECT_EQ(LogicGates::GetState(LogicGate::XOR, testCase.inputs), testCase.isXor);
        EXPECT_EQ(LogicGates::GetState(LogicGate::XNOR, testCase.inputs), !testCase.isXor);
    }
    // An unknown gate is rejected even when there are no inputs.
    EXPECT_THROW(LogicGates::GetState(LogicGate(8), {}), std::out_of_range);
}

}  // namespace
}  // namespace Orvo::Utils
