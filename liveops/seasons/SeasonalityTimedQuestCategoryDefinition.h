#pragma once

#include "liveops/quests/QuestCategoryDefinition.h"
#include "liveops/seasons/SeasonDefinition.h"

namespace Orvo::Seasonality {

// Replaces its quests when a run of the season begins and when it ends. The quests exist all the time, unlike those of a SeasonalQuestModule.
class SeasonalityTimedQuestCategoryDefinition : public QuestSystem::ATimedQuestCategoryDefinition {
public:
    static void Describe(Engine::TypeBuilder<SeasonalityTimedQuestCategoryDefinition>& type);
    std::optional<DateTime> NextResetAfter(DateTime last) const override;

private:
    Engine::Ref<SeasonDefinition> _season;  // the season whose runs reset the quests
};

}  // namespace Orvo::Seasonality
