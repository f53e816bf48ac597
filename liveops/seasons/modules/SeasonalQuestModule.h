#pragma once

#include "liveops/seasons/ASeasonModule.h"
#include "liveops/seasons/modules/IModuleWithMoney.h"

namespace Orvo::QuestSystem {
class AQuestCategoryDefinition;
}

namespace Orvo::Seasonality {

// Quests that come and go with the season. Each run begins them anew; what the player has earned and not claimed by its end comes by letter.
class SeasonalQuestModule : public UniqueSeasonModule {
public:
    static void Describe(Engine::TypeBuilder<SeasonalQuestModule>& type);

    bool Contains(const QuestSystem::AQuestCategoryDefinition* category) const;

    int InitPriority() const override { return -60; }  // before the season's money is paid for and taken away
    void OnSeasonStarting() override;
    void Initialize() override;
    void OnSeasonStateChanged(SeasonState newState) override;
    void OnOfflineSeasonEnd() override { OnSeasonStateChanged(SeasonState::Ended); }
    void SendLeftovers() override { OnSeasonStateChanged(SeasonState::Ended); }
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;

private:
    using Category = QuestSystem::AQuestCategoryDefinition;
    bool IsOn(SeasonState state) const { return state == SeasonState::InProgress || (state == SeasonState::Overtime && !_endOnOvertime); }
    SeasonMoney MoneyThatGoes() const;
    bool IsUsedByOthers(const Category& category) const;

    std::vector<Engine::Ref<Category>> _questCategories;
    bool _endOnOvertime = false;  // otherwise they go on while the season's other things are still open
};

}  // namespace Orvo::Seasonality
