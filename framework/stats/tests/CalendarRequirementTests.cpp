/*
 * Checks requirements that depend on the date by moving the clock of TimerFixture from day to day.
 * Watch loads a requirement from JSON and starts its listeners, NextDay passes midnight, and the
 * tests compare Evaluate with the number of signals counted in changes. The last test puts an
 * unlocker on top of such a requirement.
 */
#include "engine/content/Preferences.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/scheduling/tests/TimerFixture.h"
#include "framework/scheduling/timers/UniqueLoginDaysHandler.h"
#include "framework/stats/unlockables/BaseUnlocker.h"
#include "framework/stats/unlockables/SharedRequirement.h"

namespace Orvo::Timer {
namespace {

using namespace std::chrono_literals;

class CalendarRequirementTest : public TimerFixture {
protected:
    CalendarRequirementTest() {
        // This has to come before the login check, so that the check starts from empty preferences
        // and not from those of an earlier test.
        Engine::Preferences::DeleteAll();
        Core::AGame::SetIsLoaded(true);
        UniqueLoginDaysHandler::CheckForLogin();
    }
    Unlockables::IRequirement& Watch(const std::string& requirement) {
        // The file name is fixed, so a second call within one test would overwrite the first
        // requirement.
        Engine::WriteFile(folder / "content/requirement.json", R"({"$type": "SharedRequirementDefinition", "requirement": )" + requirement + "}");
        Unlockables::IRequirement& read = *Engine::Assets::Load<Unlockables::SharedRequirementDefinition>("requirement")->Requirement();
        read.StateChangedSignal().AddListener([this] { ++changes; });
        read.RegisterListeners();
        return read;
    }
    void NextDay() {
        Pass(24h);
        Frames(20);
    }
    int changes = 0;
};

TEST_F(CalendarRequirementTest, WeekdaysChangeAtMidnight) {
    auto& weekend = Watch(R"({"$type": "DayOfWeekRequirement", "allowedWeekdays": "Saturday, Sunday"})");
    std::string met;
    for (int day = 0; day < 7; ++day) {  // the test starts on a Wednesday
        // The signal comes at each midnight, even from Wednesday to Thursday, when the result
        // stays the same.
        EXPECT_EQ(changes, day);
        met += weekend.Evaluate() ? '1' : '0';
        NextDay();
    }
    EXPECT_EQ(met, "0001100");
    weekend.UnregisterListeners();
    NextDay();
    EXPECT_EQ(changes, 7);
}

TEST_F(CalendarRequirementTest, LoginDaysCountFromASavedStart) {
    Engine::WriteFile(folder / "content/file.json", R"({"$type": "DataContainerDefinition", "uniqueFilePath": "progress"})");
    Engine::WriteFile(folder / "content/start.json",
                      R"({"$type": "PersistentIntVariable", "saveID": "start", "dataContainerDefinition": "file", "defaultValue": -1})");
    auto& twoDays = Watch(R"({"$type": "UniqueLoginDaysRequirement", "activationVal": 2, "relativeToStartValue": "start"})");
    NextDay();
    // This is the second login day. Counted from -1 it would be 2 + 1 = 3 days, which is enough,
    // so a start of -1 must mean that counting hasn't begun. With the start at 1, it is 2 - 1 = 1
    // day, and the next midnight makes it 2.
    EXPECT_FALSE(twoDays.Evaluate());
    EXPECT_EQ(changes, 1);
    Engine::Assets::Load<Saving::PersistentIntVariable>("start")->SetValue(1);
    EXPECT_EQ(changes, 2);
    EXPECT_FALSE(twoDays.Evaluate());
    NextDay();
    EXPECT_TRUE(twoDays.Evaluate());
}

// When the unlocker opens, it stops listening, which destroys the timer that has just notified it.
TEST_F(CalendarRequirementTest, APersistentUnlockerOpensAtMidnight) {
    struct Unlocker : Unlockables::APersistentUnlocker {
        using APersistentUnlocker::APersistentUnlocker;
        bool GetSavedState() const override { return isOpen; }
        void SetSavedState(bool isUnlocked) override { isOpen = isUnlocked; }
        bool isOpen = false;
    };
    Engine::WriteFile(folder / "content/thursday.json",
                      R"({"$type": "SharedRequirementDefinition", "requirement": {"$type": "DayOfWeekRequirement", "allowedWeekdays": "Thursday"}})");
    auto* requirement = Engine::Assets::Load<Unlockables::SharedRequirementDefinition>("thursday")->Requirement();
    // The empty owner makes a pointer that deletes nothing, because the requirement belongs to the
    // loaded asset.
    Unlocker unlocker({{std::shared_ptr<Unlockables::IRequirement>(std::shared_ptr<void>(), requirement), 1}});
    unlocker.Initialize();
    EXPECT_FALSE(unlocker.IsUnlocked());
    NextDay();
    EXPECT_TRUE(unlocker.isOpen);
}

}  // namespace
}  // namespace Orvo::Timer
