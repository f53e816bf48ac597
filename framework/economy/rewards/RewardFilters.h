#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/economy/Fwd.h"

namespace Orvo::Rewards {

// Selects rewards by conditions that designers define.
class IRewardFilter {
public:
    virtual ~IRewardFilter() = default;
    virtual bool Evaluate(const IRewardInstance& reward) const = 0;
};
using RewardFilter = std::shared_ptr<IRewardFilter>;

// A filter in a data asset, so that several objects can share it.
class RewardFilterDefinition : public Core::EnhancedDataSheet, public IRewardFilter {
public:
    static void Describe(Engine::TypeBuilder<RewardFilterDefinition>& type);
    bool Evaluate(const IRewardInstance& reward) const override { return _filter ? _filter->Evaluate(reward) : _defaultValue; }

private:
    RewardFilter _filter;
    bool _defaultValue = false;
};

}  // namespace Orvo::Rewards
