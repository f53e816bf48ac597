#pragma once

#include "framework/core/game/Subscriptions.h"
#include "framework/core/time/UDateTime.h"
#include "framework/scheduling/timers/Period.h"
#include "liveops/quests/QuestInstance.h"

namespace Orvo::QuestSystem {

class ACountingQuest;
class QuestCategoryData;

// Counts something for a quest. Designers define the counter in the quest's definition. Each quest has its own copy, which listens until the quest is
// completed. A new counter is usually an EventCounter, see QuestCounters.h.
class AQuestCounter : public Engine::Tracked {
public:
    void Start(ACountingQuest& quest) {
        _quest = &quest;
        Listen();
    }
    virtual void Stop() { _subscriptions.End(); }
    virtual void PopulateDependencies(Loader::ServiceTypes& dependencies) const {}
    // Returns true if the surplus over the goal counts for the next quest of a chain, provided that it has the same kind of counter.
    virtual bool CarriesOverSurplus() const { return false; }
    // Returns the only possible goal, such as the number of certain stages. Returns nullopt if designers set the goal.
    virtual std::optional<int> Goal() const { return std::nullopt; }
    // Sets the parameters of the title, except {VALUE} for the goal.
    virtual void FillTitle(Localization::EngineLocalizedString& title) const {}
    // Returns the categories whose claimed quests are counted by CountClaims.
    virtual std::vector<Engine::Ref<AQuestCategoryDefinition>> CountsClaimsIn() const { return {}; }

protected:
    virtual void Listen() = 0;
    // Returns the quest for which this counter counts. Functions that change the quest may destroy the counter, so call them last.
    ACountingQuest& Quest() const { return *_quest; }

    Core::Subscriptions _subscriptions;

private:
    ACountingQuest* _quest = nullptr;  // the owner
};

// A quest that counts up to a goal.
class ACountingQuest : public AQuestInstance {
public:
    static void Describe(Engine::TypeBuilder<ACountingQuest>& type);
    using AQuestInstance::AQuestInstance;

    int Count() const { return _count; }
    virtual int NextGoal() const = 0;
    bool IsCompleted() const override { return _count >= LastGoal(); }
    float Progress() const override;
    std::string ProgressText() const override;
    Localization::EngineLocalizedString Title() const override;
    std::vector<Engine::Ref<AQuestCategoryDefinition>> CountsClaimsIn() const override;
    void CountLastClaims(const QuestCategoryInstance& category) override;

    // The following functions are for the counter. Add and AddOnce ignore what happens while the quest can't progress.
    void Add(int amount);
    // Adds 1, unless the same thing was counted before. id identifies what is counted, such as the number of a stage. Counted IDs are saved.
    void AddOnce(int id);
    // Adds 1, unless the same thing was counted before. Also counts if the quest can't progress, because the player did the thing before getting the
    // quest.
    void AddEarlier(int id);
    void RaiseTo(int count) { AddUnconditionally(count - _count); }
    // Adds 1 to the count if nothing was counted yet in this period, such as a day. The count rises even while the quest's conditions for progress
    // aren't met.
    void AddOnceIn(const Timer::Period& period);
    // Adds the quests that were claimed in other categories since the last call and since the player got this quest. If counts is false, ignores
    // them.
    void CountClaims(bool counts);

protected:
    virtual int LastGoal() const = 0;
    const AQuestCounter* CounterOfDefinition() const { return Definition() ? Definition()->Counter() : nullptr; }
    void StartListening() override;
    void StopListening() override;
    void AddUnconditionally(int amount);
    virtual std::int64_t ClaimsOf(const QuestCategoryData& category) const;
    virtual bool CountsMissedClaims() const { return true; }  // whether to count claims that were made while the quest was inactive

private:
    int CountNewClaims(const QuestCategoryInstance& category);
    int _count = 0;
    std::vector<int> _thingsCounted;
    std::optional<DataStructures::UDateTime> _lastTime;  // the last time that AddOnceIn counted
    std::map<std::string, std::int64_t> _claimsSeen;     // by category: the total number of claims at the last call
    std::shared_ptr<AQuestCounter> _counter;
};

// The instance of a QuestDefinition. Keeps the goal and the reward with which it was created.
class CountQuest : public ACountingQuest {
public:
    static void Describe(Engine::TypeBuilder<CountQuest>& type);
    CountQuest() = default;
    CountQuest(QuestDefinition& definition, Rewards::Reward reward);

    bool IsClaimed() const override { return _reward && _reward->IsClaimed(); }
    Rewards::Reward Reward() const override { return _reward; }
    bool TryClaim(const Rewards::VisualSourcePosition& source, const Rewards::ClaimMetaData& metaData) override;

protected:
    int NextGoal() const override { return _goal; }
    int LastGoal() const override { return _goal; }

private:
    void ReplaceUnknownReward();
    bool _wasClaimed = false;  // saved separately, because the reward may not be readable
    int _goal = 1;
    Rewards::Reward _reward;
    Rewards::Reward _unknownReward;  // the saved reward that this version of the game can't grant; saved again until the quest is claimed
};

// A quest with several goals, each with its own reward.
class ALadderQuest : public ACountingQuest {
public:
    static void Describe(Engine::TypeBuilder<ALadderQuest>& type);
    using ACountingQuest::ACountingQuest;

    const Rewards::RewardLadder::Steps& Steps() const;
    // Returns the reward for a step. A random reward is the same in each call, so that the player gets what was shown.
    Rewards::Reward RewardOfStep(int step) const;
    Rewards::ClaimState StateOfStep(int step) const;
    bool TryClaimStep(int step, const Rewards::VisualSourcePosition& source = {}, const Rewards::ClaimMetaData& metaData = nullptr);

    bool IsClaimed() const override { return _ladder.IsAllClaimed(Steps()); }
    bool IsClaimable() const override { return !_ladder.Claimable(Steps(), Count()).empty(); }
    Rewards::Reward Reward() const override;
    Rewards::Reward RewardsDue() const override;
    // Claims the lowest goal that can be claimed.
    bool TryClaim(const Rewards::VisualSourcePosition& source, const Rewards::ClaimMetaData& metaData) override;

protected:
    ALadderQuest() = default;
    int NextGoal() const override;
    int LastGoal() const override { return Steps().empty() ? 0 : Steps().back().Goal; }

private:
    Rewards::Reward RewardFor(int goal) const;
    void ReadStepsClaimed(int count);
    bool TryClaimGoal(int goal, const Rewards::VisualSourcePosition& source, const Rewards::ClaimMetaData& metaData = nullptr);
    Rewards::RewardLadder _ladder;
};

// The instance of an AchievementDefinition.
class Achievement : public ALadderQuest {
public:
    static void Describe(Engine::TypeBuilder<Achievement>& type);
    using ALadderQuest::ALadderQuest;
};

}  // namespace Orvo::QuestSystem
