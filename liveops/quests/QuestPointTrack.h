#pragma once

#include "framework/core/text/FormatHelper.h"
#include "liveops/quests/CountingQuests.h"

namespace Orvo::QuestSystem {

// Claimed quests of some categories are worth points, and those lead from step to step.
class QuestPointTrackDefinition : public ALadderQuestDefinition {
public:
    static void Describe(Engine::TypeBuilder<QuestPointTrackDefinition>& type);
    std::shared_ptr<AQuestInstance> CreateInstance() override;

    const std::vector<Engine::Ref<AQuestCategoryDefinition>>& Categories() const { return _categories; }
    bool CountsMissedQuests() const { return _countsMissedQuests; }

private:
    std::vector<Engine::Ref<AQuestCategoryDefinition>> _categories;
    bool _countsMissedQuests = true;  // also those claimed while the player has the ladder and it rests
};

class QuestPointTrack : public ALadderQuest {
public:
    static void Describe(Engine::TypeBuilder<QuestPointTrack>& type);
    QuestPointTrack() = default;
    explicit QuestPointTrack(QuestPointTrackDefinition& definition) : ALadderQuest(definition) {}

    // Nothing is left of it.
    bool IsCompleted() const override { return IsClaimed(); }
    // Each step takes the same part of the way.
    float Progress() const override { return Rewards::RewardLadder::Progress(Steps(), Count()); }
    std::string ProgressText() const override { return Utils::FormatHelper::FormatLargeNumber(Count()); }

protected:
    const AQuestCounter* CounterOfDefinition() const override { return nullptr; }
    void StartListening() override;
    void StopListening() override;

private:
    void OnQuestRewardClaimed(const EventQuestRewardClaimed&) { TakePoints(true); }
    void TakePoints(bool counts);
    std::map<std::string, std::int64_t> _pointsSeen;  // of each category, ever
};

}  // namespace Orvo::QuestSystem
