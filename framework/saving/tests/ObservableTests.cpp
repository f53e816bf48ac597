/*
 * Checks when observers are told of a change and how an observable is written as JSON. Recorder
 * collects each notification as a pair of new and old value, and the tests compare that list with
 * what was done to the observable.
 */
#include "engine/json/JsonSerializer.h"
#include "framework/saving/variables/Observable.h"

namespace Orvo::DataStructures {
namespace {

class Recorder : public Observer<int> {
public:
    void OnValueChanged(int newValue, int oldValue) override { received.emplace_back(newValue, oldValue); }
    std::vector<std::pair<int, int>> received;
};
using Changes = std::vector<std::pair<int, int>>;

TEST(Observables, NotifyOnlyWhenTheValueChanges) {
    OInt coins(5);
    Recorder display;
    display.Observe(&coins);
    // Observing the same value again must not register the display twice, or each change would be
    // recorded twice.
    display.Observe(&coins);
    coins.SetValue(5);
    coins.SetValue(6);
    coins.ForceNotify();
    // A division by zero sets the value to 0, which is recorded as {0, 6}.
    coins /= 0;
    EXPECT_EQ(display.received, (Changes{{6, 5}, {6, 6}, {0, 6}}));
    EXPECT_TRUE(display.TrySetObservedValue(8));
    EXPECT_EQ(coins, 8);
    OInt gems(1);
    // Observing another value ends the observation of coins, so the += 3 adds nothing to the four
    // changes to 6, 6, 0 and 8.
    display.Observe(&gems);
    coins += 3;
    EXPECT_EQ(display.received.size(), 4u);
}

TEST(Observables, APropertyReadsAndWritesItsBackingValue) {
    int lives = 5;
    OPInt property([&] { return lives; }, [&](int value) { lives = value; });
    Recorder display;
    display.Observe(&property);
    // A property notifies even if the value stays 5, unlike OInt above.
    property.SetValue(5);
    ++property;
    EXPECT_EQ(lives, 6);
    EXPECT_EQ(display.received, (Changes{{5, 5}, {6, 5}}));
    property.Dispose();
    EXPECT_EQ(lives, 0);
    EXPECT_FALSE(property.TryGetValue());
}

TEST(Observables, StopNotifyingAfterTheyAreDisposed) {
    Recorder display;
    {
        OInt coins(5);
        display.Observe(&coins);
        coins.Dispose();
        EXPECT_EQ(coins, 0);
        EXPECT_FALSE(display.TryGetObservedValue());
        display.Observe(&coins);
    }
    EXPECT_FALSE(display.TrySetObservedValue(1));
    EXPECT_TRUE(display.received.empty());
}

TEST(Observables, AreSavedAsTheirValue) {
    EXPECT_EQ(Engine::JsonSerializer().Write(OFloat(2.5f)), R"({"V":2.5})");
    EXPECT_EQ(Engine::JsonSerializer().Read<OFloat>(R"({"V":3})").Value(), 3);
}

}  // namespace
}  // namespace Orvo::DataStructures
