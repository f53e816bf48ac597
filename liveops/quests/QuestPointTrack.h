#pragma once

#include "framework/core/text/FormatHelper.h"
#include "liveops/quests/CountingQuests.h"

namespace Orvo::QuestSystem {

// A ladder of rewards for points. Claimed quests of some categories give the points.
class QuestPointTrackDefinition : public ALadderQuestDefinition {
public:
    static void Describe(Engine::TypeBuilder<QuestPointTrackDefinition>& type);
    std::shared_ptr<AQuestInstance> CreateInstance() override;

    const std::vector<Engine::Ref<AQuestCategoryDefinition>>& Categories() const { return _categories; }
    bool CountsMissedQuests() const { return _countsMissedQuests; }

private:
    std::vector<Engine::Ref<AQuestCategoryDefinition>> _categories;  // the quests whose points are counted
    bool _countsMissedQuests = true;                                 // also counts quests that were claimed while the ladder was inactive
};

class QuestPointTrack : public ALadderQuest {
public:
    static void Describe(Engine::TypeBuilder<QuestPointTrack>& type);
    using ALadderQuest::ALadderQuest;

    // Returns true if all steps are claimed.
    bool IsCompleted() const override { return IsClaimed(); }
    // Returns the progress from 0 to 1. Each step takes the same part of the progress bar.
    float Progress() const override { return Rewards::RewardLadder::Progress(Steps(), Count()); }
    std::string ProgressText() const override { return Utils::FormatHelper::FormatLargeNumber(Count()); }
    std::vector<Engine::Ref<AQuestCategoryDefinition>> CountsClaimsIn() const override;

protected:
    void StartListening() override;
    void StopListening() override { _subscriptions.End(); }
    std::int64_t ClaimsOf(const QuestCategoryData& category) const override;
    bool CountsMissedClaims() const override;

private:
    // The steps of this ladder don't count for itself.
    void OnQuestRewardClaimed(const EventQuestRewardClaimed& event) { CountClaims(event.Quest.get() != this); }

    Core::Subscriptions _subscriptions;
};

}  // namespace Orvo::QuestSystem
