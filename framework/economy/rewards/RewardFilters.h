#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/economy/rewards/CurrencyRewards.h"

namespace Orvo::Rewards {

// Selects rewards by conditions that designers define.
class IRewardFilter {
public:
    virtual ~IRewardFilter() = default;
    virtual bool Evaluate(const IRewardInstance& reward) const = 0;
};
using RewardFilter = std::shared_ptr<IRewardFilter>;

// Combines several filters. With an empty list, And accepts every reward and Or accepts no reward.
class MultiRewardFilter : public IRewardFilter {
public:
    enum class Operation { And = 0, Or = 1 };
    static void Describe(Engine::TypeBuilder<MultiRewardFilter>& type);
    bool Evaluate(const IRewardInstance& reward) const override;

private:
    Operation _operation = Operation::And;
    std::vector<RewardFilter> _filters;
};

enum class ListFilterType { Blacklist = 0, Whitelist = 1 };

// Accepts only currencies: either the listed ones, or all others.
class CurrencyRewardFilter : public IRewardFilter {
public:
    static void Describe(Engine::TypeBuilder<CurrencyRewardFilter>& type);
    bool Evaluate(const IRewardInstance& reward) const override;

private:
    ListFilterType _filterType = ListFilterType::Blacklist;
    std::vector<Engine::Ref<ABaseCurrencyDefinition>> _currencyDefinitions;
};

// A filter in a data asset, so that several objects can share it.
class RewardFilterDefinition : public Core::EnhancedDataSheet, public IRewardFilter {
public:
    static void Describe(Engine::TypeBuilder<RewardFilterDefinition>& type);
    bool Evaluate(const IRewardInstance& reward) const override { return _filter ? _filter->Evaluate(reward) : _defaultValue; }

private:
    RewardFilter _filter;
    bool _defaultValue = false;
};
class RewardFilterDefinitionHolder : public IRewardFilter {
public:
    static void Describe(Engine::TypeBuilder<RewardFilterDefinitionHolder>& type);
    bool Evaluate(const IRewardInstance& reward) const override { return _definition->Evaluate(reward); }

private:
    Engine::Ref<RewardFilterDefinition> _definition;
};

}  // namespace Orvo::Rewards
