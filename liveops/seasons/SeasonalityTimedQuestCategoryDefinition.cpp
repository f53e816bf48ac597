#include "liveops/seasons/SeasonalityTimedQuestCategoryDefinition.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "liveops/seasons/SeasonalityManager.h"

namespace Orvo::Seasonality {

using Core::AGame;

// Returns the next start or end of a run, or nullopt if no such run has been generated.
std::optional<DateTime> SeasonalityTimedQuestCategoryDefinition::NextResetAfter(DateTime last) const {
    std::optional<DateTime> next;
    auto* seasons = AGame::Service<SeasonalityManager>();
    if (!seasons) return next;
    for (const auto& run : seasons->Seasons()) {
        if (!run || run->Definition() != _season.Get()) continue;
        for (const DateTime& turn : {run->StartDate(), run->EndDate()}) {
            if (turn > last && (!next || turn < *next)) next = turn;
        }
    }
    return next;
}

void SeasonalityTimedQuestCategoryDefinition::Describe(Engine::TypeBuilder<SeasonalityTimedQuestCategoryDefinition>& type) {
    type.Base<ATimedQuestCategoryDefinition>();
    type.Field<&SeasonalityTimedQuestCategoryDefinition::_season>();
}

}  // namespace Orvo::Seasonality
