#include "liveops/seasons/SeasonFilters.h"

#include "engine/types/Type.h"
#include "liveops/seasons/SeasonalityManager.h"

namespace Orvo::Seasonality {

bool CompoundSeasonFilter::Filter(const SeasonInstance& season) const {
    bool passes = std::ranges::all_of(_filters, [&](const auto& filter) { return !filter || filter->Filter(season); });
    return passes == (_activationRule == Conditions::BoolActivationRule::IsTrue);
}

bool UniqueModuleSeasonFilter::Filter(const SeasonInstance& season) const {
    return (season.TryGetModule<UniqueSeasonModule>(_moduleID.Get()) != nullptr) == (_activationRule == FilterRule::Contains);
}

bool IsUniqueSeasonModuleActiveCondition::GetValue() const { return SeasonalityManager::FindActive<UniqueSeasonModule>(_moduleID.Get()); }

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

}  // namespace Orvo::Seasonality
