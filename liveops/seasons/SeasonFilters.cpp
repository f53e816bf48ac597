/*
 * Decides whether seasons fit what designers ask for. The filters judge the one season they are
 * given, while the condition and the requirement search the seasons of SeasonalityManager for a
 * module. The requirement also listens to state changes, so that features that depend on it learn
 * when its value may have changed.
 */
#include "liveops/seasons/SeasonFilters.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "liveops/seasons/SeasonalityManager.h"

namespace Orvo::Seasonality {

bool CompoundSeasonFilter::Filter(const SeasonInstance& season) const {
    // Null filters count as passed, and so does an empty list. With IsFalse, an empty list
    // therefore rejects every season.
    bool passes = std::ranges::all_of(_filters, [&](const auto& filter) { return !filter || filter->Filter(season); });
    return passes == (_activationRule == Conditions::BoolActivationRule::IsTrue);
}

bool UniqueModuleSeasonFilter::Filter(const SeasonInstance& season) const {
    // Comparing the two booleans inverts the result for NotContains: a season without the module
    // gives false == false, so it passes.
    return (season.TryGetModule<UniqueSeasonModule>(_moduleID.Get()) != nullptr) == (_activationRule == FilterRule::Contains);
}

bool IsUniqueSeasonModuleActiveCondition::GetValue() const { return SeasonalityManager::FindActive<UniqueSeasonModule>(_moduleID.Get()); }

bool SeasonModuleActiveRequirement::GetValue() const {
    auto* seasons = Core::AGame::Service<SeasonalityManager>();
    return seasons && seasons->TryGetSeason([this](const SeasonInstance& season) {
        bool isRunning = season.CurrentState() == SeasonState::InProgress || season.CurrentState() == SeasonState::Overtime;
        // The module is looked up only in a running, valid season, and overtime counts as running.
        // Otherwise the pointer is null and the season doesn't match.
        auto* module = isRunning && season.IsValid() ? season.TryGetModule<UniqueSeasonModule>(_seasonModuleID.Get()) : nullptr;
        return module && Counts(*module);
    });
}

void SeasonModuleActiveRequirement::RegisterListeners() {
    WhenService<SeasonalityManager>([this](SeasonalityManager& seasons) {
        _sources.Listen(seasons.SeasonStateChanged, {this, &SeasonModuleActiveRequirement::OnSeasonStateChanged});
    });
}

// Notifies of each change of the season's state, including its end, so that features that depend on the requirement are locked again.
void SeasonModuleActiveRequirement::OnSeasonStateChanged(SeasonInstance& season, SeasonState) {
    // A season without the module has no influence on the value, so its changes cause no
    // notification.
    if (season.TryGetModule<UniqueSeasonModule>(_seasonModuleID.Get())) DispatchStateChanged();
}

void CompoundSeasonFilter::Describe(Engine::TypeBuilder<CompoundSeasonFilter>& type) {
    type.Field<&CompoundSeasonFilter::_activationRule>();
    type.Field<&CompoundSeasonFilter::_filters>().Needed();
}
void UniqueModuleSeasonFilter::Describe(Engine::TypeBuilder<UniqueModuleSeasonFilter>& type) {
    type.Field<&UniqueModuleSeasonFilter::_activationRule>();
    type.Field<&UniqueModuleSeasonFilter::_moduleID>().Needed();
}
void IsUniqueSeasonModuleActiveCondition::Describe(Engine::TypeBuilder<IsUniqueSeasonModuleActiveCondition>& type) {
    type.SaveName("IsUniqueSeasonActiveCond").Base<ABoolCondition>();
    type.BothCapitalized<&IsUniqueSeasonModuleActiveCondition::_moduleID>().field.Needed();
}
void SeasonModuleActiveRequirement::Describe(Engine::TypeBuilder<SeasonModuleActiveRequirement>& type) {
    type.Base<ABoolRequirement>();
    type.Field("moduleID", &SeasonModuleActiveRequirement::_seasonModuleID).Needed();
    type.Saved("_SeasonModuleID", &SeasonModuleActiveRequirement::_seasonModuleID);
}

}  // namespace Orvo::Seasonality
