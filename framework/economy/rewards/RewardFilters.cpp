/*
 * Decides whether a reward matches conditions that can be nested. Each filter answers for one
 * reward instance: CurrencyRewardFilter tests the currency itself, while MultiRewardFilter and
 * RewardFilterDefinitionHolder pass the question on to other filters. The filters keep no state
 * between calls, so the order of evaluation affects only the effort, not the result.
 */
#include "framework/economy/rewards/RewardFilters.h"

#include "engine/types/Type.h"
#include "framework/economy/rewards/CurrencyRewards.h"

namespace Orvo::Rewards {

// Combines several filters. With an empty list, And accepts every reward and Or accepts no reward.
class MultiRewardFilter : public IRewardFilter {
public:
    enum class Operation { And = 0, Or = 1 };
    static void Describe(Engine::TypeBuilder<MultiRewardFilter>& type) {
        type.Fields<&MultiRewardFilter::_operation, &MultiRewardFilter::_filters>();
    }
    bool Evaluate(const IRewardInstance& reward) const override {
        // A null entry counts as a filter that rejects. It makes And reject every reward, while Or
        // simply passes over it.
        auto passes = [&](const RewardFilter& filter) { return filter && filter->Evaluate(reward); };
        return _operation == Operation::And ? std::ranges::all_of(_filters, passes) : std::ranges::any_of(_filters, passes);
    }

private:
    Operation _operation = Operation::And;
    std::vector<RewardFilter> _filters;
};

// There is no value for "no filter", because an empty Blacklist already accepts every currency.
enum class ListFilterType { Blacklist = 0, Whitelist = 1 };

// Accepts only currencies: either the listed ones, or all others.
class CurrencyRewardFilter : public IRewardFilter {
public:
    static void Describe(Engine::TypeBuilder<CurrencyRewardFilter>& type) {
        type.Fields<&CurrencyRewardFilter::_filterType, &CurrencyRewardFilter::_currencyDefinitions>();
    }
    bool Evaluate(const IRewardInstance& reward) const override {
        auto* currency = Engine::As<const ACurrencyRewardInstance>(&reward);
        // Rewards that aren't currencies are rejected even with Blacklist. To let them through as
        // well, combine this filter with others by Or.
        if (!currency) return false;
        bool isListed = std::ranges::find(_currencyDefinitions, currency->CurrencyDefinition()) != _currencyDefinitions.end();
        return isListed == (_filterType == ListFilterType::Whitelist);
    }

private:
    ListFilterType _filterType = ListFilterType::Blacklist;
    std::vector<Engine::Ref<ABaseCurrencyDefinition>> _currencyDefinitions;
};

void RewardFilterDefinition::Describe(Engine::TypeBuilder<RewardFilterDefinition>& type) {
    // The default value is the answer only while no filter is set. It is false unless changed, so
    // an unfinished definition rejects everything.
    type.Fields<&RewardFilterDefinition::_filter, &RewardFilterDefinition::_defaultValue>();
}

// Makes a shared RewardFilterDefinition usable wherever a RewardFilter is expected, such as in the
// list of a MultiRewardFilter.
class RewardFilterDefinitionHolder : public IRewardFilter {
public:
    static void Describe(Engine::TypeBuilder<RewardFilterDefinitionHolder>& type) {
        // Evaluate uses the reference without a check, so the field must be set.
        type.Field<&RewardFilterDefinitionHolder::_definition>().Needed();
    }
    bool Evaluate(const IRewardInstance& reward) const override { return _definition->Evaluate(reward); }

private:
    Engine::Ref<RewardFilterDefinition> _definition;
};

}  // namespace Orvo::Rewards
