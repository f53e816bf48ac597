#include "liveops/seasons/SeasonalityTimedQuestCategoryDefinition.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "liveops/seasons/SeasonalityManager.h"

namespace Orvo::Seasonality {

using Core::AGame;

// The next beginning or end of a run. None while no schedule says when that is.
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

// Seasons come up later than quests.
void SeasonalityTimedQuestCategoryDefinition::OnInitializing() {
    ATimedQuestCategoryDefinition::OnInitializing();
    AGame::OnServiceWeak<SeasonalityManager>({this, &SeasonalityTimedQuestCategoryDefinition::OnSeasonalityManager});
}

void SeasonalityTimedQuestCategoryDefinition::OnTerminating() {
    AGame::CancelOnServiceWeak<SeasonalityManager>({this, &SeasonalityTimedQuestCategoryDefinition::OnSeasonalityManager});
    if (auto* seasons = AGame::Service<SeasonalityManager>()) {
        seasons->SeasonsRefreshed.RemoveListener({this, &SeasonalityTimedQuestCategoryDefinition::OnNextResetChanged});
    }
    ATimedQuestCategoryDefinition::OnTerminating();
}

void SeasonalityTimedQuestCategoryDefinition::OnSeasonalityManager(SeasonalityManager& seasons) {
    seasons.SeasonsRefreshed.AddListener({this, &SeasonalityTimedQuestCategoryDefinition::OnNextResetChanged});
    OnNextResetChanged();
}

void SeasonalityTimedQuestCategoryDefinition::Describe(Engine::TypeBuilder<SeasonalityTimedQuestCategoryDefinition>& type) {
    type.Base<ATimedQuestCategoryDefinition>();
    type.Field<&SeasonalityTimedQuestCategoryDefinition::_season>();
}
static const Engine::Described<SeasonalityTimedQuestCategoryDefinition> described;

}  // namespace Orvo::Seasonality
