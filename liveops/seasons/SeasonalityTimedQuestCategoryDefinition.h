#pragma once

#include "liveops/quests/QuestCategory.h"
#include "liveops/seasons/SeasonDefinition.h"

namespace Orvo::Seasonality {

class SeasonalityManager;

// Has others when a run of its season begins, and when that is over. Unlike those of a SeasonalQuestModule, its quests are there all the time.
class SeasonalityTimedQuestCategoryDefinition : public QuestSystem::ATimedQuestCategoryDefinition {
public:
    static void Describe(Engine::TypeBuilder<SeasonalityTimedQuestCategoryDefinition>& type);

protected:
    std::optional<DateTime> NextResetAfter(DateTime last) const override;
    void OnInitializing() override;
    void OnTerminating() override;

private:
    void OnSeasonalityManager(SeasonalityManager& seasons);

    Engine::Ref<SeasonDefinition> _season;
};

}  // namespace Orvo::Seasonality
