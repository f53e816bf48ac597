#pragma once

#include "liveops/quests/QuestCategoryDefinition.h"
#include "liveops/seasons/SeasonDefinition.h"

namespace Orvo::Seasonality {

// Has others when a run of its season begins, and when that is over. Unlike those of a SeasonalQuestModule, its quests are there all the time.
class SeasonalityTimedQuestCategoryDefinition : public QuestSystem::ATimedQuestCategoryDefinition {
public:
    static void Describe(Engine::TypeBuilder<SeasonalityTimedQuestCategoryDefinition>& type);
    std::optional<DateTime> NextResetAfter(DateTime last) const override;

private:
    Engine::Ref<SeasonDefinition> _season;
};

}  // namespace Orvo::Seasonality
