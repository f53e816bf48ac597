#include "framework/economy/rewards/RewardFilters.h"

#include "engine/types/Type.h"

namespace Orvo::Rewards {

bool MultiRewardFilter::Evaluate(const IRewardInstance& reward) const {
    auto passes = [&](const RewardFilter& filter) { return filter && filter->Evaluate(reward); };
    return _operation == Operation::And ? std::ranges::all_of(_filters, passes) : std::ranges::any_of(_filters, passes);
}
void MultiRewardFilter::Describe(Engine::TypeBuilder<MultiRewardFilter>& type) {
    type.Fields<&MultiRewardFilter::_operation, &MultiRewardFilter::_filters>();
}

bool CurrencyRewardFilter::Evaluate(const IRewardInstance& reward) const {
    auto* currency = Engine::As<const ACurrencyRewardInstance>(&reward);
    if (!currency) return false;
    bool isListed = std::ranges::find(_currencyDefinitions, currency->CurrencyDefinition()) != _currencyDefinitions.end();
    return isListed == (_filterType == ListFilterType::Whitelist);
}
void CurrencyRewardFilter::Describe(Engine::TypeBuilder<CurrencyRewardFilter>& type) {
    type.Fields<&CurrencyRewardFilter::_filterType, &CurrencyRewardFilter::_currencyDefinitions>();
}

void RewardFilterDefinition::Describe(Engine::TypeBuilder<RewardFilterDefinition>& type) {
    type.Fields<&RewardFilterDefinition::_filter, &RewardFilterDefinition::_defaultValue>();
}

void RewardFilterDefinitionHolder::Describe(Engine::TypeBuilder<RewardFilterDefinitionHolder>& type) {
    type.Field<&RewardFilterDefinitionHolder::_definition>().Needed();
}

}  // namespace Orvo::Rewards
