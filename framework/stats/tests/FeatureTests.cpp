/*
 * Checks when a feature counts as unlocked, how visits and notifications are weighed against each
 * other, and what a locked display shows. Small requirement types with fixed answers are
 * registered so that JSON can name them in "$type". Load writes such JSON to a numbered file and
 * reads it back as an asset. The display tests pass the requirements on to a view built from a
 * template and compare its state and text as one string.
 */
#include "engine/Application.h"
#include "engine/Time.h"
#include "engine/content/Assets.h"
#include "engine/json/JsonSerializer.h"
#include "engine/objects/Instantiate.h"
#include "engine/tests/ContentFolder.h"
#include "engine/types/Type.h"
#include "engine/ui/Text.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/stats/features/ConditionDescriptions.h"
#include "framework/stats/features/FeatureUnlocked.h"
#include "framework/stats/features/FeaturesManager.h"
#include "framework/stats/features/LockedDisplayView.h"
#include "framework/stats/unlockables/ManualToggleRequirement.h"

namespace Entities {
namespace {

class TestFlag : public Engine::DataSheet, public Features::ITutorialFlag {
public:
    static void Describe(Engine::TypeBuilder<TestFlag>&) {}
    bool IsCompleted() const override { return isCompleted; }
    // Nobody is told about the change, so a feature that depends on this flag notices it only when
    // it is evaluated again.
    void SetIsCompleted(bool completed) override { isCompleted = completed; }
    bool isCompleted = false;
};
// Constructed at startup, which makes the type known to the serializer under its name; the
// constant itself needs no further use.
const Engine::Described<TestFlag> flag;

class Level : public Unlockables::AProfileLevelRequirement {
public:
    static void Describe(Engine::TypeBuilder<Level>& type) { type.Base<AProfileLevelRequirement>(); }
    void RegisterListeners() override {}
    void UnregisterListeners() override {}

protected:
    // The fixed level decides which requirements are met: an "activationVal" of 2 is reached,
    // while 7 and 12 are not.
    std::optional<int> TryGetValue() const override { return 3; }
};
const Engine::Described<Level> level;

class Stage : public Unlockables::AStageIndexRequirement {
public:
    static void Describe(Engine::TypeBuilder<Stage>& type) { type.Base<AStageIndexRequirement>(); }
    void RegisterListeners() override {}
    void UnregisterListeners() override {}

protected:
    // With a stage index of 3, the "activationVal" of 4 used below is always still ahead.
    std::optional<int> TryGetValue() const override { return 3; }
};
const Engine::Described<Stage> stage;

class Building : public Unlockables::ABuildingRequirement {
public:
    // Describing the field lets JSON fill in "construction". If the key is absent, the pointer
    // stays null and ConstructionRequirement returns null.
    static void Describe(Engine::TypeBuilder<Building>& type) { type.Field<&Building::construction>(); }
    void RegisterListeners() override {}
    void UnregisterListeners() override {}
    const Orvo::Conditions::ICondition* ConstructionRequirement() const override { return construction.get(); }
    std::unique_ptr<Orvo::Unlockables::IRequirement> construction;

protected:
    // Never met, so the display always has something to describe.
    bool GetValue() const override { return false; }
};
const Engine::Described<Building> building;

struct Counter : Engine::Tracked {
    void Count() { ++calls; }
    int calls = 0;
};

class FeatureTest : public testing::Test {
protected:
    template <class T>
    T& Load(std::string_view json) {
        // Counting starts at 1 for each test, so the first asset loaded is "data/1".
        // StaysLockedIfItRequiresItself relies on this id.
        std::string id = fmt::format("data/{}", ++files);
        content.Write(id + ".json", json);
        return *Engine::Assets::Load<T>(id);
    }
    Engine::ContentFolder content;
    Engine::Application application;
    int files = 0;
};

TEST_F(FeatureTest, UnlocksWhenItsConditionIsMetAndItsTutorialIsCompleted) {
    // Written by hand instead of through Load, because the feature refers to the flag by this
    // fixed id.
    content.Write("data/flag.json", R"({"$type": "TestFlag"})");
    auto& feature = Load<Features::FeatureDefinition>(
        R"({"$type": "FeatureDefinition", "unlockTutorialFlag": "data/flag", "unlockCondition": {"$type": "ManualToggleRequirement"}})");
    // The feature exposes its condition as const, but the test has to flip the toggle that the
    // feature really uses.
    auto& condition = const_cast<Utils::ManualToggleRequirement&>(*Engine::As<const Utils::ManualToggleRequirement>(feature.UnlockCondition()));
    Features::FeatureUnlockedRequirement requirement(&feature);
    // The condition reads the stored state of the feature, while the requirement works it out
    // anew. With false as second argument, the unfinished tutorial no longer holds the feature
    // back.
    Features::FeatureUnlockedCondition current(&feature), ignoringParents(&feature, false);
    Counter changes;
    requirement.RegisterListeners();
    requirement.StateChangedSignal().AddListener({&changes, &Counter::Count});

    // Setting the toggle raises its own signal, but the feature stays locked without its tutorial,
    // so no change is counted.
    condition.SetEnabledValue(true);
    EXPECT_FALSE(requirement.Evaluate());
    EXPECT_TRUE(ignoringParents.Evaluate());
    feature.UnlockTutorialFlag()->SetIsCompleted(true);
    // The flag is complete, yet the stored state is still the old one because nothing has
    // evaluated the feature since.
    EXPECT_FALSE(current.Evaluate());
    EXPECT_EQ(changes.calls, 0);
    // This evaluation stores the unlocked state and raises the signal. The second one finds
    // nothing new, so the count stays at 1.
    EXPECT_TRUE(requirement.Evaluate());
    EXPECT_TRUE(requirement.Evaluate());
    EXPECT_TRUE(current.Evaluate());
    EXPECT_EQ(changes.calls, 1);
    condition.SetEnabledValue(false);
    EXPECT_FALSE(requirement.Evaluate());
    EXPECT_EQ(changes.calls, 2);
}

TEST_F(FeatureTest, StaysLockedIfItRequiresItself) {
    // As the first asset of this test it becomes "data/1", the very feature that its condition
    // asks for. Evaluation has to end instead of recursing without limit.
    auto& feature = Load<Features::FeatureDefinition>(
        R"({"$type": "FeatureDefinition", "unlockCondition": {"$type": "FeatureUnlockedRequirement", "feature": "data/1"}})");
    feature.EvaluateUnlocked();
    EXPECT_FALSE(feature.IsUnlocked());
}

TEST_F(FeatureTest, RemembersVisitsAndNotifications) {
    Features::FeaturesSO features;
    Engine::Time::WallTime now;
    // The clock reads a local variable, so the system clocks must be restored before this test
    // returns.
    Engine::Time::SetWallClock([&] { return now; });
    auto seen = [&] { return features.HasBeenVisitedSinceLastNotification("shop"); };
    // Clearing a notification does not count as a visit: with no visit on record the answer stays
    // false.
    features.ClearFeatureNotification("shop");
    EXPECT_FALSE(seen());
    features.RecordFeatureNotification("shop");
    EXPECT_FALSE(seen());
    // Moving the clock puts the events in a strict order: notified at minute 0, visited at 1,
    // notified again at 2.
    now += std::chrono::minutes(1);
    features.RecordFeatureVisit("shop");
    EXPECT_TRUE(seen());
    now += std::chrono::minutes(1);
    features.RecordFeatureNotification("shop");
    EXPECT_FALSE(seen());
    std::string saved = Engine::JsonSerializer().Write(features);
    EXPECT_FALSE(Engine::JsonSerializer().Read<Features::FeaturesSO>(saved).HasBeenVisitedSinceLastNotification("shop")) << saved;
    // Without a notification to compare with, the visit from minute 1 is enough again.
    features.ClearFeatureNotification("shop");
    EXPECT_TRUE(seen());
    Engine::Time::UseSystemClocks();
}

class LockedDisplays : public FeatureTest {
protected:
    // The base fixture is already built here, so the content folder and the application exist. All
    // files come before the template is loaded, since it names the config, which in turn names a
    // text.
    LockedDisplays() {
        content.Write("data/config.json",
                      R"({"$type": "LockedDisplayConfig", "lockedText": {"fallback": "Locked"}, "comingSoonText": {"fallback": "Soon"},
            "conditionDescriptions": [
                {"$type": "ProfileLevelConditionDescription", "label": {"fallback": "Level"}, "format": ""},
                {"$type": "StageIndexUnlockedConditionDescription", "mode": "LocalizedParameter", "label": "Locks/Stage"},
                {"$type": "BuildingUnlockedConditionDescription"},
                {"$type": "SharedRequirementConditionDescription"}, {"$type": "CompoundRequirementConditionDescription"}]})");
        content.Write("texts/en.json", R"({"Locks": {"Stage": "Opens after stage {VALUE}"}})");
        // "#Display" is the name of this same object, so the view finds its text and its toggle
        // beside itself.
        content.Write("templates/display.json", R"({"name": "Display", "components": ["Text", "ToggleStageObject",
            {"$type": "LockedDisplayView", "config": "data/config", "text": "#Display", "unlockedToggle": "#Display"}]})");
        object = &Engine::Instantiate(Engine::Assets::GetTemplate("templates/display"));
        view = object->GetComponent<Unlockables::LockedDisplayView>();
    }
    std::string Shown() const {
        // Checked on each call: the unlocked toggle is on exactly when the view is hidden.
        EXPECT_EQ(object->GetComponent<Orvo::StateControls::AToggleableBehaviour>()->State(),
                  view->CurrentState() == Unlockables::LockedDisplayState::Hidden);
        return fmt::format("{} {}", Engine::EnumText(view->CurrentState()), object->GetComponent<Engine::Text>()->GetText());
    }
    std::string Shown(std::string_view requirement) {
        // Every call writes a new file, so no earlier requirement is reused. The doubled braces
        // come out of fmt as single ones.
        auto& shared = Load<Orvo::Unlockables::SharedRequirementDefinition>(
            fmt::format(R"({{"$type": "SharedRequirementDefinition", "requirement": {}}})", requirement));
        view->SetLockedWithCondition(shared.Requirement());
        return Shown();
    }
    Engine::StageObject* object;
    Unlockables::LockedDisplayView* view;
};

TEST_F(LockedDisplays, DescribeTheUnlockCondition) {
    // The text names the lowest level that is enough: 12 by default, but 13 for "GreaterThan".
    // "EqualsTo" has no such description, so the view falls back to plain Locked, though it keeps
    // the condition.
    EXPECT_EQ(Shown(R"({"$type": "Level", "activationVal": 12})"), "LockedWithCondition Level: 12");
    EXPECT_EQ(Shown(R"({"$type": "Level", "activationVal": 12, "activationRule": "GreaterThan"})"), "LockedWithCondition Level: 13");
    EXPECT_EQ(Shown(R"({"$type": "Level", "activationVal": 12, "activationRule": "EqualsTo"})"), "Locked Locked");
    EXPECT_NE(view->Condition(), nullptr);
    // Stages count from index 0 but are shown from 1, so index 4 reads as 5, and "GreaterThan"
    // adds one more.
    EXPECT_EQ(Shown(R"({"$type": "Stage", "activationVal": 4})"), "LockedWithCondition Opens after stage 5");
    EXPECT_EQ(Shown(R"({"$type": "Stage", "activationVal": 4, "activationRule": "GreaterThan"})"), "LockedWithCondition Opens after stage 6");
    content.Write("data/level.json", R"({"$type": "SharedRequirementDefinition", "requirement": {"$type": "Level", "activationVal": 7}})");
    // The description is followed from the building through the shared definition to the level
    // requirement inside.
    EXPECT_EQ(Shown(R"({"$type": "Building", "construction": {"$type": "SharedRequirement", "definition": "data/level"}})"),
              "LockedWithCondition Level: 7");
    // With nothing to describe, the general locked text is used, but the state still says that
    // there is a condition.
    EXPECT_EQ(Shown(R"({"$type": "Building"})"), "LockedWithCondition Locked");
    // Level 2 is already met and the manual toggle has no description, so the stage is the first
    // part worth showing.
    EXPECT_EQ(
        Shown(
            R"({"$type": "CompoundRequirement", "requirements": [{"$type": "Level", "activationVal": 2}, {"$type": "ManualToggleRequirement"}, {"$type": "Stage", "activationVal": 4}]})"),
        "LockedWithCondition Opens after stage 5");
    EXPECT_EQ(Shown(R"({"$type": "CompoundRequirement", "requirements": [{"$type": "ManualToggleRequirement"}]})"), "LockedWithCondition Locked");
}

TEST_F(LockedDisplays, ShowNoTextIfRequirementsReferenceEachOther) {
    // The two definitions point at each other, so the search for a description has to stop by
    // itself and leave the text empty.
    content.Write("data/a.json",
                  R"({"$type": "SharedRequirementDefinition", "requirement": {"$type": "SharedRequirement", "definition": "data/b"}})");
    content.Write("data/b.json",
                  R"({"$type": "SharedRequirementDefinition", "requirement": {"$type": "SharedRequirement", "definition": "data/a"}})");
    EXPECT_EQ(Shown(R"({"$type": "SharedRequirement", "definition": "data/a"})"), "LockedWithCondition ");
    // The same view must describe a normal requirement again after it has met the cycle.
    EXPECT_EQ(Shown(R"({"$type": "Level", "activationVal": 12})"), "LockedWithCondition Level: 12");
}

TEST_F(LockedDisplays, ShowComingSoonLockedAndHiddenStates) {
    view->SetComingSoon();
    EXPECT_EQ(Shown(), "ComingSoon Soon");
    view->SetLocked();
    EXPECT_EQ(Shown(), "Locked Locked");
    // No requirement means that nothing is locked: the view hides and its text is empty.
    view->SetLockedWithCondition(nullptr);
    EXPECT_EQ(Shown(), "Hidden ");
}

}  // namespace
}  // namespace Entities
