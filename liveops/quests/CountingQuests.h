#pragma once

#include "framework/core/time/UDateTime.h"
#include "framework/scheduling/timers/Period.h"
#include "liveops/quests/QuestInstance.h"

namespace Orvo::QuestSystem {

class ACountingQuest;
class QuestCategoryData;

// What a quest counts. Designers name it in the quest's definition, and each quest has a copy of its own that listens as long as
// there is something left to do. A new one is mostly an EventCounter, see QuestCounters.h.
class AQuestCounter : public Engine::Tracked {
public:
    void Start(ACountingQuest& quest) {
        _quest = &quest;
        Listen();
    }
    virtual void Stop() = 0;
    virtual void PopulateDependencies(Loader::ServiceTypes& dependencies) const {}
    // Whether what is left over counts for the next quest of a chain, if that counts the same.
    virtual bool HandsOnTheRest() const { return false; }
    // Whatever a title may say besides the {VALUE} of the goal.
    virtual void FillTitle(Localization::EngineLocalizedString& title) const {}
    // Categories whose claimed quests it counts, by CountClaims.
    virtual std::vector<Engine::Ref<AQuestCategoryDefinition>> CountsClaimsIn() const { return {}; }

protected:
    virtual void Listen() = 0;
    // To be told last, for the quest may end with it.
    ACountingQuest& Quest() const { return *_quest; }

private:
    ACountingQuest* _quest = nullptr;  // which owns it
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

    // These are its counter's. What comes while the quest may not progress is lost to it...
    void Add(int amount);
    // Each thing counts once, however often it comes, also after a restart.
    void AddOnce(int thing);
    // ... but not what was done before the quest came,
    void AddEarlier(int thing);
    void RaiseTo(int count) { AddInAnyCase(count - _count); }
    // nor what comes once in each period, such as a day.
    void AddOnceIn(const Timer::Period& period);
    // What was claimed in other categories since it last looked, and after it came. Otherwise that is lost to it.
    void CountClaims(bool counts);

protected:
    virtual int LastGoal() const = 0;
    virtual const AQuestCounter* CounterOfDefinition() const = 0;
    void StartListening() override;
    void StopListening() override;
    void AddInAnyCase(int amount);
    virtual std::int64_t ClaimsOf(const QuestCategoryData& category) const;
    virtual bool CountsMissedClaims() const { return true; }  // those made while it rested

private:
    int TakeClaims(const QuestCategoryInstance& category);
    int _count = 0;
    std::vector<int> _thingsCounted;
    std::optional<DataStructures::UDateTime> _lastTime;  // for what comes once in a period
    std::map<std::string, std::int64_t> _claimsSeen;  // in each category, ever
    std::shared_ptr<AQuestCounter> _counter;
};

// The instance of a QuestDefinition. It keeps the goal and the reward with which it came.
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
    const AQuestCounter* CounterOfDefinition() const override;

private:
    void ReplaceLostReward();
    bool _wasClaimed = false;  // in the save, also where its reward can't be read
    int _goal = 1;
    Rewards::Reward _reward;
};

// One that pays step by step.
class ALadderQuest : public ACountingQuest {
public:
    static void Describe(Engine::TypeBuilder<ALadderQuest>& type);
    using ACountingQuest::ACountingQuest;

    const Rewards::RewardLadder::Steps& Steps() const;
    Rewards::ClaimState StateOfStep(int step) const;
    bool TryClaimStep(int step, const Rewards::VisualSourcePosition& source = {}, const Rewards::ClaimMetaData& metaData = nullptr);

    bool IsClaimed() const override { return _ladder.IsAllClaimed(Steps()); }
    bool IsClaimable() const override { return !_ladder.Claimable(Steps(), Count()).empty(); }
    Rewards::Reward Reward() const override;
    Rewards::Reward RewardsDue() const override { return Rewards::RewardLadder::RewardFor(Steps(), _ladder.Claimable(Steps(), Count())); }
    // The lowest that can be claimed.
    bool TryClaim(const Rewards::VisualSourcePosition& source, const Rewards::ClaimMetaData& metaData) override;

protected:
    int NextGoal() const override;
    int LastGoal() const override { return Steps().empty() ? 0 : Steps().back().Goal; }

private:
    void ReadStepsClaimed(int count);
    bool TryClaimGoal(int goal, const Rewards::VisualSourcePosition& source, const Rewards::ClaimMetaData& metaData = nullptr);
    Rewards::RewardLadder _ladder;
};

// The instance of an AchievementDefinition.
class Achievement : public ALadderQuest {
public:
    static void Describe(Engine::TypeBuilder<Achievement>& type);
    Achievement() = default;
    explicit Achievement(AchievementDefinition& definition);

protected:
    const AQuestCounter* CounterOfDefinition() const override;
};

}  // namespace Orvo::QuestSystem
