#include "liveops/seasons/modules/SeasonalQuestModule.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "liveops/quests/QuestManager.h"
#include "liveops/seasons/SeasonInstance.h"

namespace Orvo::Seasonality {

using Core::AGame;
using QuestSystem::QuestManager;
namespace TimerUtils = Timer::TimerUtils;

bool SeasonalQuestModule::Contains(const QuestSystem::AQuestCategoryDefinition* category) const {
    return category && std::ranges::count(_questCategories, category, &Engine::Ref<Category>::Get) > 0;
}

// Ends the quests of an earlier run. They may still exist if that run is in overtime, or if its modules weren't notified of its end.
void SeasonalQuestModule::OnSeasonStarting() {
    auto* quests = AGame::Service<QuestManager>();
    for (const auto& category : _questCategories) {
        if (quests && category) quests->EndQuestCategory(*category, ExpiringMoney());
    }
}

SeasonMoney SeasonalQuestModule::ExpiringMoney() const {
    SeasonMoney allMoney;
    for (auto* module : ParentSeason()->GetModulesImplementing<IModuleWithMoney>()) {
        auto money = module->MoneyOfTheSeason();
        allMoney.insert(allMoney.end(), money.begin(), money.end());
    }
    return allMoney;
}

void SeasonalQuestModule::Initialize() { OnSeasonStateChanged(ParentSeason()->CurrentState()); }

void SeasonalQuestModule::OnSeasonStateChanged(SeasonState newState) {
    auto* quests = AGame::Service<QuestManager>();
    // A run that is just starting adds its quests in Initialize, after it has ended those of earlier runs.
    bool isStarting = newState == SeasonState::InProgress && !ParentSeason()->HasStarted();
    if (!quests || isStarting) return;
    bool isOver = newState == SeasonState::Overtime || newState == SeasonState::Ended;
    for (const auto& category : _questCategories) {
        if (!category) continue;
        if (IsOn(newState)) quests->AddQuestCategory(*category);
        else if (isOver && !IsUsedByOthers(*category)) quests->EndQuestCategory(*category, ExpiringMoney());
    }
}

// Returns true if another run uses the category. That is possible, because the next run may start before this one ends. Searches the templates,
// because the modules of later runs don't exist yet while the game starts.
bool SeasonalQuestModule::IsUsedByOthers(const Category& category) const {
    return std::ranges::any_of(ParentSeason()->AllSeasons(), [&, now = TimerUtils::UtcNow()](const auto& season) {
        if (!season || season.get() == ParentSeason() || !season->IsValid() || !season->Definition()->Enabled()) return false;
        SeasonState state = season->CurrentState();
        // If the clock was in the past at the last start, the save contains this state, although the run has started.
        if (state < SeasonState::InProgress && season->HasStarted() && season->StartDate() <= now) state = SeasonState::InProgress;
        return std::ranges::any_of(season->Definition()->template GetModuleTemplates<SeasonalQuestModule>(),
                                   [&](const auto* other) { return other->IsOn(state) && other->Contains(&category); });
    });
}

void SeasonalQuestModule::PopulateDependencies(Loader::ServiceTypes& dependencies) const { dependencies.insert(typeid(QuestManager)); }

void SeasonalQuestModule::Describe(Engine::TypeBuilder<SeasonalQuestModule>& type) {
    type.SaveName("SeasonalQuestModule").Base<UniqueSeasonModule>();
    type.Both<&SeasonalQuestModule::_questCategories>().field.Needed();
    type.Both<&SeasonalQuestModule::_endOnOvertime>();
}

}  // namespace Orvo::Seasonality
