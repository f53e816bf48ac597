/*
 * Drives requirements through registration, state changes and evaluation, then the unlockers built
 * on them. TestRequirement sits at the leaves: setting its state dispatches a signal that
 * compounds, shared requirements and unlockers pass on, and Counter records how often it arrives.
 * It reports changes only while it has followers, so several tests check that their number returns
 * to 0. The rest covers saved JSON names, requirements with a start value and lists of played
 * versions.
 */
#include "engine/Application.h"
#include "engine/json/JsonSerializer.h"
#include "engine/types/Type.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/stats/unlockables/ALegacyRequirement.h"
#include "framework/stats/unlockables/BaseUnlocker.h"
#include "framework/stats/unlockables/PlayedVersionsRequirement.h"
#include "framework/stats/unlockables/Requirements.h"
#include "framework/stats/unlockables/SharedRequirement.h"

namespace Orvo::Unlockables {
namespace {

// A requirement whose state the test sets. `followers` is greater than 0 while the requirement must report changes of its state.
class TestRequirement : public ARequirement {
public:
    explicit TestRequirement(RequirementState state = {}) : _state(state) {}
    void Set(RequirementState state) {
        _state = state;
        if (followers > 0) DispatchStateChanged();
    }
    void RegisterListeners() override { ++followers; }
    void UnregisterListeners() override { --followers; }
    RequirementState EvaluateState() const override { return _state; }

    int followers = 0;

private:
    RequirementState _state;
};

struct Counter : Engine::Tracked {
    explicit Counter(Engine::Signal<>& signal) { signal.AddListener({this, &Counter::Count}); }
    void Count() { ++calls; }
    int calls = 0;
};

class Requirements : public testing::Test {
protected:
    // Null is accepted because a requirement that refers to a definition needs its address first:
    // the tests for cycles create a definition empty and fill it in later.
    SharedRequirementDefinition& Define(std::unique_ptr<IRequirement> requirement) {
        auto& definition = Engine::DataSheet::Create<SharedRequirementDefinition>("shared");
        definition.SetRequirement(std::move(requirement));
        return definition;
    }
    Engine::Application application;
};

TEST_F(Requirements, ACompoundNotifiesWhenItsEntriesChange) {
    // The middle entry stays null; the gap must neither crash the compound nor keep it from being
    // met.
    std::vector<std::unique_ptr<IRequirement>> entries(3);
    auto* entry = new TestRequirement;
    entries[0].reset(entry);
    entries[2] = std::make_unique<ConstantBooleanRequirement>();
    CompoundRequirement compound(std::move(entries));
    Counter counter(compound.StateChangedSignal());
    compound.RegisterListeners();
    EXPECT_FALSE(compound.Evaluate());
    entry->Set({true, 1});
    EXPECT_TRUE(compound.Evaluate());
    EXPECT_EQ(counter.calls, 1);
    compound.UnregisterListeners();
    entry->Set({});
    EXPECT_EQ(counter.calls, 1);
    EXPECT_EQ(entry->followers, 0);
}

TEST_F(Requirements, ASharedRequirementListensWhileAnyUserListens) {
    auto* requirement = new TestRequirement({true, 0.5f});
    auto& definition = Define(std::unique_ptr<IRequirement>(requirement));
    SharedRequirement a(&definition), b(&definition);
    EXPECT_EQ(a.EvaluateState().progress, 0.5f);
    a.RegisterListeners();
    b.RegisterListeners();
    // Registration is counted per definition: the first user attaches to the requirement and the
    // last one to leave detaches, so two users make one follower.
    EXPECT_EQ(requirement->followers, 1);
    EXPECT_EQ(&a.StateChangedSignal(), &requirement->StateChangedSignal());
    a.UnregisterListeners();
    EXPECT_EQ(requirement->followers, 1);
    b.UnregisterListeners();
    EXPECT_EQ(requirement->followers, 0);

    SharedRequirement none;
    none.RegisterListeners();
    none.StateChangedSignal().Dispatch();
    EXPECT_FALSE(none.Evaluate());
}

TEST_F(Requirements, AreNotMetIfSharedRequirementsReferenceEachOther) {
    auto& a = Define(nullptr);
    auto& b = Define(std::make_unique<SharedRequirement>(&a));
    std::vector<std::unique_ptr<IRequirement>> entries;
    entries.push_back(std::make_unique<SharedRequirement>(&b));
    auto* inner = new TestRequirement({true, 1});
    entries.emplace_back(inner);
    // Closes the loop from a to b and back to a. The inner requirement is met and Any needs just
    // one, so without the loop the result would be true; running into it makes the whole
    // evaluation false.
    a.SetRequirement(std::make_unique<CompoundRequirement>(std::move(entries), ListConditionMatchType::Any));

    SharedRequirement user(&a);
    EXPECT_FALSE(user.Evaluate());
    // The second round fails if the first leaves a definition marked as visited or registered. The
    // counter may be called more than once per change, because the loop leads back to the same
    // requirement.
    for (int round = 1; round <= 2; ++round) {
        user.RegisterListeners();
        Counter counter(user.StateChangedSignal());
        inner->Set({true, 1});
        EXPECT_GE(counter.calls, 1);
        user.UnregisterListeners();
        EXPECT_EQ(inner->followers, 0);
    }
    SharedRequirement itself;
    auto& c = Define(nullptr);
    c.SetRequirement(std::make_unique<SharedRequirement>(&c));
    SharedRequirement(&c).StateChangedSignal().Dispatch();
}

// A listener that evaluates the requirement again during an evaluation isn't a cycle.
TEST_F(Requirements, CanBeEvaluatedAgainDuringAnEvaluation) {
    class Asking : public TestRequirement {
    public:
        using TestRequirement::TestRequirement;
        RequirementState EvaluateState() const override {
            // The flag is set before the dispatch, so the nested evaluation that the listener
            // starts returns at once instead of dispatching again.
            if (!std::exchange(hasTold, true)) const_cast<Asking*>(this)->DispatchStateChanged();
            return {true, 1};
        }
        mutable bool hasTold = false;
    };
    auto& definition = Define(std::make_unique<Asking>());
    SharedRequirement user(&definition);
    bool seen = false;
    // Runs while the outer Evaluate is still on the stack, so the same definition is entered
    // twice. Taking that for a cycle would leave `seen` false.
    user.StateChangedSignal().AddListener([&] { seen = user.Evaluate(); });
    EXPECT_TRUE(user.Evaluate());
    EXPECT_TRUE(seen);
}

TEST_F(Requirements, AreSavedUnderShortNames) {
    Engine::JsonSerializer serializer;
    // The outer requirement uses the key "operator", which is understood on reading but written
    // back as "Op". Keys missing from the input, such as the inner Conds, are written with their
    // defaults.
    auto requirement = serializer.Read<std::unique_ptr<IRequirement>>(
        R"({"$type":"CompoundRequirement","_ActivationRule":1,"operator":1,"Conds":[{"$type":"CondAsRequirement","cond":{"$type":"ConstantBooleanCondition"}},{"$type":"CondRequirement","Op":1}]})");
    EXPECT_FALSE(requirement->Evaluate());
    EXPECT_EQ(
        serializer.WriteAs<IRequirement>(*requirement),
        R"({"$type":"CompoundRequirement","_ActivationRule":1,"Op":1,"Conds":[{"$type":"CondAsRequirement","cond":{"$type":"ConstantBooleanCondition","AtcRl":0}},{"$type":"CondRequirement","AtcRl":0,"Op":1,"Conds":[]}]})");
}

class Unlockers : public Requirements {
protected:
    std::shared_ptr<TestRequirement> first = std::make_shared<TestRequirement>(RequirementState{true, 1.7f});
    std::shared_ptr<TestRequirement> second = std::make_shared<TestRequirement>(RequirementState{false, 0.5f});
    std::vector<WeightedRequirementEntry> entries{{first, 3}, {}, {second, 1}};
};

TEST_F(Unlockers, CombineTheWeightedProgressOfAllRequirements) {
    BaseUnlocker unlocker(entries);
    Counter progress(unlocker.UnlockProgressChangedSignal()), state(unlocker.UnlockedStateChangedSignal()), unlocked(unlocker.UnlockedSignal());
    unlocker.Initialize();
    // A progress of 1.7 counts as 1 and the entry without a requirement is skipped: (3 * 1 + 1 *
    // 0.5) / 4 = 0.875. Later, -0.2 counts as 0, which leaves 3 / 4.
    EXPECT_EQ(unlocker.UnlockProgress(), 0.875f);
    EXPECT_FALSE(unlocker.IsUnlocked());
    second->Set({true, 1});
    EXPECT_EQ(unlocker.UnlockProgress(), 1);
    EXPECT_TRUE(unlocker.IsUnlocked());
    second->Set({false, -0.2f});
    EXPECT_EQ(unlocker.UnlockProgress(), 0.75f);
    // One signal comes from Initialize and one from each Set. Terminate resets the progress to 0
    // silently, so the count doesn't move afterwards.
    EXPECT_EQ(progress.calls, 3);
    EXPECT_EQ(state.calls, 2);
    EXPECT_EQ(unlocked.calls, 1);
    unlocker.Terminate();
    EXPECT_EQ(first->followers + second->followers, 0);
    EXPECT_EQ(unlocker.UnlockProgress(), 0);
    EXPECT_EQ(progress.calls, 3);
}

TEST_F(Unlockers, WithoutWeightsProgressIsAllOrNothing) {
    // A weight sum of 0 can't be divided by, so progress is 1 when the requirements are all met
    // and 0 otherwise; the second one's 0.5 has no effect.
    for (auto& entry : entries) entry.ProgressWeight = 0;
    BaseUnlocker unlocker(entries), empty;
    unlocker.Initialize();
    EXPECT_EQ(unlocker.UnlockProgress(), 0);
    second->Set({true, 1});
    EXPECT_EQ(unlocker.UnlockProgress(), 1);
    empty.Initialize();
    EXPECT_TRUE(empty.IsUnlocked());
}

TEST_F(Unlockers, APersistentUnlockerStaysUnlocked) {
    class Persistent : public APersistentUnlocker {
    public:
        using APersistentUnlocker::APersistentUnlocker;
        bool isSaved = false;

    protected:
        bool GetSavedState() const override { return isSaved; }
        void SetSavedState(bool isUnlocked) override { isSaved = isUnlocked; }
    };
    Persistent unlocker(entries);
    Counter state(unlocker.UnlockedStateChangedSignal()), unlocked(unlocker.UnlockedSignal());
    unlocker.Initialize();
    second->Set({true, 1});
    EXPECT_TRUE(unlocker.isSaved);
    // Once unlocked it no longer depends on its requirements, so it stops following them without
    // waiting for Terminate.
    EXPECT_EQ(first->followers + second->followers, 0);
    EXPECT_EQ(unlocked.calls, 1);

    Persistent next(entries);
    next.isSaved = true;
    second->Set({});
    Counter nextState(next.UnlockedStateChangedSignal()), nextUnlocked(next.UnlockedSignal());
    next.Initialize();
    EXPECT_TRUE(next.IsUnlocked());
    EXPECT_EQ(next.UnlockProgress(), 1);
    // Restoring a saved unlock reports a changed state but not a new unlock, and the second
    // requirement, unmet again, doesn't matter.
    EXPECT_EQ(nextState.calls, 1);
    EXPECT_EQ(nextUnlocked.calls, 0);
}

template <class Base, class T>
class Source : public Base {
public:
    using Base::Base;
    T source{};

private:
    T SourceValue() const override { return source; }
};

TEST(LegacyRequirements, CountFromTheirStartValueAndStayMet) {
    using Conditions::ComparisonActivationRule;
    Source<Legacy::ALegacyIntRequirement, int> whole(ComparisonActivationRule::GreaterOrEqualsTo, 10, 5);
    // Progress counts from the start value: 10 - 5 = 5 of 10, a ratio of 0.5. A source of 16 gives
    // 11, which is displayed as 10, the target.
    whole.source = 10;
    EXPECT_FALSE(whole.CheckUnlocked());
    EXPECT_EQ(whole.GetUnlockedRatio(), 0.5f);
    whole.source = 16;
    EXPECT_EQ(whole.GetCurrentDisplayValue(), "10");
    EXPECT_TRUE(whole.CheckUnlocked());
    // The requirement remembers that it was met, so a source below the start value neither undoes
    // that nor lowers the ratio.
    whole.source = 0;
    EXPECT_TRUE(whole.CheckUnlocked());
    EXPECT_EQ(whole.GetUnlockedRatio(), 1);

    Source<Legacy::ALegacyDoubleRequirement, double> fraction(ComparisonActivationRule::EqualsTo, 1000, 0);
    fraction.source = 1000.0005;
    EXPECT_EQ(fraction.GetActivationDisplayValue(), "1,000");
    EXPECT_TRUE(fraction.CheckUnlocked());
    Source<Legacy::ALegacyDoubleRequirement, double> difference(ComparisonActivationRule::NotEqualsTo, 1, 0);
    EXPECT_THROW(difference.CheckUnlocked(), std::out_of_range);
}

class VeteranGame : public Core::DefaultGame, public Entities::Global::IPlayedVersions {
public:
    bool HasPlayedVersion(const Core::Version& version, Core::Version::Category precision) override {
        return Core::Version{1, 2, 7, 3}.CompareTo(version, precision) == 0;
    }
};

TEST_F(Requirements, CheckPreviouslyPlayedVersions) {
    Engine::StageObject::Create("Game").AddComponent<VeteranGame>();
    // Match type 0 needs all the listed versions, so an empty list passes; type 1 needs one of
    // them, so an empty list fails.
    for (auto [versions, match, isMet] : {std::tuple{"", 0, true},
                                          {"", 1, false},
                                          {R"({"_Precision":1,"_Major":1,"_Minor":2})", 0, true},
                                          {R"({"_Precision":3,"_Major":1,"_Minor":2})", 0, false},
                                          {R"({"_Major":2},{"_Major":1})", 0, false},
                                          {R"({"_Major":2},{"_Major":1})", 1, true}}) {
        std::string json = fmt::format(R"({{"$type":"PlayedVersCond","_MatchType":{},"_Versions":[{}]}})", match, versions);
        EXPECT_EQ(Engine::JsonSerializer().Read<std::unique_ptr<IRequirement>>(json)->Evaluate(), isMet) << json;
    }
}

}  // namespace
}  // namespace Orvo::Unlockables
