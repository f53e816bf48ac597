#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "liveops/quests/QuestCategoryDefinition.h"
#include "liveops/seasons/SeasonDefinition.h"
#include "liveops/seasons/SeasonalityManager.h"

namespace Orvo::Seasonality {

using Core::AGame;

// Replaces its quests when a run of the season begins and when it ends. The quests exist all the time, unlike those of a SeasonalQuestModule.
class SeasonalityTimedQuestCategoryDefinition : public QuestSystem::ATimedQuestCategoryDefinition {
public:
    static void Describe(Engine::TypeBuilder<SeasonalityTimedQuestCategoryDefinition>& type) {
        type.Base<ATimedQuestCategoryDefinition>();
        type.Field<&SeasonalityTimedQuestCategoryDefinition::_season>().Needed();
    }
    // Returns the next start or end of a run, or nullopt if no such run has been generated.
    std::optional<DateTime> NextResetAfter(DateTime last) const override {
        std::optional<DateTime> next;
        auto* seasons = AGame::Service<SeasonalityManager>();
        if (!seasons) return next;
        for (const auto& run : seasons->Seasons()) {
            if (!run || run->Definition() != _season.Get()) continue;
            for (const DateTime& boundary : {run->StartDate(), run->EndDate()}) {
                if (boundary > last && (!next || boundary < *next)) next = boundary;
            }
        }
        return next;
    }

private:
    Engine::Ref<SeasonDefinition> _season;  // the season whose runs reset the quests
};

}  // namespace Orvo::Seasonality
