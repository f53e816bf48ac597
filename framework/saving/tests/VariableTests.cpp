/*
 * Checks how variables start from their initial value, report changes, print themselves and, for
 * the device kind, store their value in the preferences. Load builds a variable from JSON fields,
 * after which a test works through the variable's public methods. Clear matters most here: it
 * drops the listeners and the value in memory but not the stored entry, so the next GetValue has
 * to read the device again.
 */
#include "engine/content/Preferences.h"
#include "engine/json/JsonSerializer.h"
#include "framework/saving/tests/SavingTest.h"
#include "framework/saving/variables/DevicePrefsVariables.h"
#include "framework/saving/variables/Variables.h"

namespace Orvo::DataStructures {
namespace {

class VariableTests : public Saving::SavingTest {
protected:
    // Becomes the first part of the preference keys, as in Game_date.
    VariableTests() { Engine::Paths::ProductName = "Game"; }

    template <class T>
    T& Load(std::string_view fields = "{}") {
        auto sheet = std::make_unique<T>();
        // The fields must be filled before the variable starts, because PlayModeStarted copies the
        // initial value and wouldn't notice a later change to it.
        Engine::JsonSerializer({.form = Engine::DataForm::Fields}).Populate(fields, *sheet);
        return static_cast<T&>(Engine::DataSheet::Adopt(std::move(sheet), "variable"));
    }
};

TEST_F(VariableTests, NotifyListenersOfEachChange) {
    auto& lives = Load<IntVariable>(R"({"initialValue": 3})");
    std::vector<std::string> received;
    lives.OnChangedEvent.Add([&](AVariable<int>& changed) { received.push_back(fmt::format("now {}", changed.GetValue())); });
    lives.OnValueChangedEvent.Add([&](AVariable<int>&, int old) { received.push_back(fmt::format("was {}", old)); });
    // Equal to the current value, so SetValue returns before it notifies anyone.
    lives.SetValue(3);
    EXPECT_TRUE(received.empty());
    lives.SetObjectValue(4);
    EXPECT_EQ(received, (std::vector<std::string>{"now 4", "was 3"}));
    // std::any_cast needs the exact type, so a double isn't converted to int.
    EXPECT_THROW(lives.SetObjectValue(4.0), std::bad_any_cast);
    lives.Clear();
    EXPECT_EQ(lives.GetValue(), 3);
    // Clear has removed both listeners, so the count stays at 2.
    lives.SetValue(5);
    EXPECT_EQ(received.size(), 2u);
}

TEST_F(VariableTests, ACallbackThatIsRegisteredTwiceIsCalledOnceForEachChange) {
    auto& volume = Load<FloatVariable>();
    int calls = 0;
    ASimpleVariable<float>::OnValueChangedDelegate count([&](AVariable<float>&, float) { ++calls; });
    volume.RegisterAutoUpdate(count);
    // Registering calls the callback at once, hence two calls, but it first removes the earlier
    // entry, so a change counts once.
    volume.RegisterAutoUpdate(count);
    EXPECT_EQ(calls, 2);
    volume.SetValue(NAN);
    // NaN differs from itself in a plain comparison, yet here it must pass for unchanged, so only
    // the first NaN adds a call.
    volume.SetValue(NAN);
    EXPECT_EQ(calls, 3);
}

TEST_F(VariableTests, ShowTheirValueAsText) {
    auto& speed = Load<FloatVariable>(R"({"initialValue": 2.5})");
    EXPECT_EQ(speed.ToString(), "2.50");
    EXPECT_EQ(speed.ToString("0"), "2");
    EXPECT_EQ(Load<IntVariable>(R"({"initialValue": 12345})").ToString("#,##0"), "12,345");
    EXPECT_EQ(Load<BoolVariable>().ToString("0"), "False");
    EXPECT_EQ(Load<ListOfStringsVariable>(R"({"initialValue": ["a", "b"]})").ToString(), "a, b");
    EXPECT_EQ(Load<DevicePrefsDictionaryIntByStringVariable>(R"({"initialValue": {"gold": 3, "gems": 5}})").ToString(), "gold=3, gems=5");
    EXPECT_EQ(Load<FloatRangeVariable>().ToString(), "[L: 0 ] [U: 0 ]");
}

TEST_F(VariableTests, RangesUseTheirLimitsAsGiven) {
    FloatRange range{2, 4};
    // 2 + 1.5 * (4 - 2) would be 5, so the result is limited to 4.
    EXPECT_EQ(range.LinearEvaluateFor(1.5f), 4);
    EXPECT_EQ(range.GetRangeRatio(3), 0.5f);
    // The limits aren't swapped when they are reversed: 6 lies above the upper limit 1 and becomes
    // 1.
    EXPECT_EQ((FloatRange{5, 1}.ClampValueToRange(6)), 1);
    // The middle is -1.5, which is rounded towards zero.
    EXPECT_EQ(IntegerRange(-3, 0).GetMidPoint(), -1);
    EXPECT_EQ(IntegerRange(0, 1).RandomValueWithinRange(), 0);
    EXPECT_EQ(IntegerRange(3, 1).GetIntegerVariationRange(1), (std::vector{1, 2, 0, 0, 0}));
}

TEST_F(VariableTests, DevicePreferenceVariablesKeepTheirValue) {
    auto stored = [&](auto& variable, auto value) {
        variable.SetValue(value);
        variable.SaveValue();
        // Makes GetValue load the stored entry. Without this step the comparison would only see
        // the value still in memory.
        variable.Clear();
        return variable.GetValue() == value;
    };
    EXPECT_TRUE(stored(Load<DevicePrefsBoolVariable>(R"({"uniqueSaveID": "bool"})"), true));
    EXPECT_TRUE(stored(Load<DevicePrefsFloatVariable>(R"({"uniqueSaveID": "float"})"), 0.1f));
    EXPECT_TRUE(stored(Load<DevicePrefsStringVariable>(R"({"uniqueSaveID": "text"})"), std::string("a;b")));
    EXPECT_TRUE(stored(Load<DevicePrefsDateTimeVariable>(R"({"uniqueSaveID": "date"})"),
                       DateTime(std::chrono::January / 31 / 2024, std::chrono::hours(13) + std::chrono::minutes(5))));
    EXPECT_TRUE(stored(Load<DevicePrefsIntListVariable>(R"({"uniqueSaveID": "ints"})"), std::vector{-1234567, 2}));
    EXPECT_TRUE(stored(Load<DevicePrefsStringListVariable>(R"({"uniqueSaveID": "texts"})"), std::vector<std::string>{"a", "", "b"}));
    EXPECT_TRUE(stored(Load<DevicePrefsDictionaryIntByStringVariable>(R"({"uniqueSaveID": "map"})"),
                       tsl::ordered_map<std::string, int>{{"a", -1}, {"b", 2}}));
    EXPECT_EQ(Engine::Preferences::GetString("Game_date"), "01/31/2024 13:05:00");
    EXPECT_EQ(Engine::Preferences::GetString("Game_ints"), "-1234567;2");
    EXPECT_EQ(Engine::Preferences::GetString("Game_map"), "a=-1,b=2");
}

TEST_F(VariableTests, SettingTheDefaultValueBeforeTheFirstReadIsSaved) {
    auto& music = Load<DevicePrefsBoolVariable>(R"({"uniqueSaveID": "music"})");
    music.SetValue(true);
    music.Clear();
    // After Clear the memory holds the initial false while the device holds true. SetValue reads
    // the device first; otherwise false would pass for unchanged and true would come back.
    music.SetValue(false);
    music.Clear();
    EXPECT_FALSE(music.GetValue());
}

TEST_F(VariableTests, KeepTheInitialValueIfTheSavedEntryIsUnreadable) {
    // The x makes the whole list unreadable, so not even the 1 is taken over.
    Engine::Preferences::SetString("Game_ints", "1;x");
    auto& numbers = Load<DevicePrefsIntListVariable>(R"({"uniqueSaveID": "ints", "initialValue": [7]})");
    EXPECT_EQ(numbers.GetValue(), std::vector{7});
}

}  // namespace
}  // namespace Orvo::DataStructures
