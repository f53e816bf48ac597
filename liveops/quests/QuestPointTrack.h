#pragma once

#include "liveops/quests/QuestInstance.h"

namespace Orvo::QuestSystem {

// A ladder of rewards. Claimed quests of some categories are worth points, and those lead from step to step.
class QuestPointTrackDefinition : public AQuestDefinition {
public:
    static void Describe(Engine::TypeBuilder<QuestPointTrackDefinition>& type);
    std::shared_ptr<AQuestInstance> CreateInstance() override;

    const std::vector<QuestStep>& Steps() const { return _steps; }  // in points, and they rise
    bool CountsQuestsOf(const AQuestCategoryDefinition* category) const {
        return std::ranges::count(_categories, category, &Engine::Ref<AQuestCategoryDefinition>::Get);
    }

private:
    std::vector<QuestStep> _steps;
    std::vector<Engine::Ref<AQuestCategoryDefinition>> _categories;
};

enum class ClaimState { Claimed = 0, Claimable = 1, NotClaimable = 2 };

class QuestPointTrack : public AQuestInstance {
public:
    static void Describe(Engine::TypeBuilder<QuestPointTrack>& type);
    QuestPointTrack() = default;
    explicit QuestPointTrack(QuestPointTrackDefinition& definition) : AQuestInstance(definition) {}

    int Points() const { return _points; }
    const std::vector<QuestStep>& Steps() const;
    ClaimState StateOfStep(int step) const;
    bool TryClaimStep(int step, const Rewards::VisualSourcePosition& source = {});

    // Nothing is left of it.
    bool IsCompleted() const override { return IsClaimed(); }
    bool IsClaimed() const override { return FirstStep(ClaimState::Claimed, false) < 0; }
    bool IsClaimable() const override { return FirstStep(ClaimState::Claimable, true) >= 0; }
    // Each step takes the same part of the way.
    float Progress() const override;
    std::string ProgressText() const override { return std::to_string(_points); }
    Rewards::Reward Reward() const override;
    Rewards::Reward RewardsDue() const override;
    // The lowest that can be claimed.
    bool TryClaim(const Rewards::VisualSourcePosition& source) override;

protected:
    void StartListening() override;
    void StopListening() override;

private:
    int FirstStep(ClaimState state, bool is) const;
    void OnQuestRewardClaimed(const EventQuestRewardClaimed& event);

    int _points = 0;
    std::vector<int> _claimedSteps;  // by their points, which stay when designers add steps
};

}  // namespace Orvo::QuestSystem
