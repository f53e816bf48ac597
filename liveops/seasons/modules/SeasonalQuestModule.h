#pragma once

#include "liveops/Fwd.h"
#include "liveops/seasons/ASeasonModule.h"
#include "liveops/seasons/modules/IModuleWithMoney.h"

namespace Orvo::Seasonality {

// Quests that exist only during the season. Each run starts them from the beginning. At the end of a run, unclaimed rewards are sent by letter.
class SeasonalQuestModule : public UniqueSeasonModule {
public:
    static void Describe(Engine::TypeBuilder<SeasonalQuestModule>& type);

    bool Contains(const QuestSystem::AQuestCategoryDefinition* category) const;

    int InitPriority() const override { return -60; }  // before the season's currencies are compensated and reset
    void OnSeasonStarting() override;
    void Initialize() override;
    void OnSeasonStateChanged(SeasonState newState) override;
    void OnOfflineSeasonEnd() override { OnSeasonStateChanged(SeasonState::Ended); }
    void SendLeftovers() override { OnSeasonStateChanged(SeasonState::Ended); }
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;

private:
    using Category = QuestSystem::AQuestCategoryDefinition;
    bool IsOn(SeasonState state) const { return state == SeasonState::InProgress || (state == SeasonState::Overtime && !_endOnOvertime); }
    SeasonMoney ExpiringMoney() const;
    bool IsUsedByOthers(const Category& category) const;

    std::vector<Engine::Ref<Category>> _questCategories;  // the quests of the season
    bool _endOnOvertime = false;                          // if false, the quests continue during the overtime
};

}  // namespace Orvo::Seasonality
