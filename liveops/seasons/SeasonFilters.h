#pragma once

#include "framework/stats/conditions/ABoolCondition.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "liveops/seasons/SeasonInstance.h"

// Filters with which designers select seasons, and conditions about them.
namespace Orvo::Seasonality {

class ISeasonFilter {
public:
    virtual ~ISeasonFilter() = default;
    virtual bool Filter(const SeasonInstance& season) const = 0;
};

// Combines several filters. With the rule IsTrue, a season passes if it passes all filters. With IsFalse, it passes if at least one filter rejects
// it.
class CompoundSeasonFilter : public ISeasonFilter {
public:
    static void Describe(Engine::TypeBuilder<CompoundSeasonFilter>& type);
    bool Filter(const SeasonInstance& season) const override;

private:
    Conditions::BoolActivationRule _activationRule = Conditions::BoolActivationRule::IsTrue;
    std::vector<std::unique_ptr<ISeasonFilter>> _filters;
};

class UniqueModuleSeasonFilter : public ISeasonFilter {
public:
    enum class FilterRule { Contains = 0, NotContains = 1 };
    static void Describe(Engine::TypeBuilder<UniqueModuleSeasonFilter>& type);
    UniqueModuleSeasonFilter() = default;
    UniqueModuleSeasonFilter(FilterRule rule, SeasonModuleID* moduleID) : _activationRule(rule), _moduleID(moduleID) {}
    bool Filter(const SeasonInstance& season) const override;

private:
    FilterRule _activationRule = FilterRule::Contains;
    Engine::Ref<SeasonModuleID> _moduleID;
};

// True if an active season has this module and the module is active.
class IsUniqueSeasonModuleActiveCondition : public Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<IsUniqueSeasonModuleActiveCondition>& type);
    explicit IsUniqueSeasonModuleActiveCondition(SeasonModuleID* moduleID = nullptr) : _moduleID(moduleID) {}

protected:
    bool GetValue() const override;

private:
    Engine::Ref<SeasonModuleID> _moduleID;
};

// True if a season with this module is in progress or in overtime.
class SeasonModuleActiveRequirement : public Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<SeasonModuleActiveRequirement>& type);
    explicit SeasonModuleActiveRequirement(SeasonModuleID* moduleID = nullptr) : _seasonModuleID(moduleID) {}
    void RegisterListeners() override;

protected:
    bool GetValue() const override;
    // Returns whether the module counts while its season is running.
    virtual bool Counts(const UniqueSeasonModule&) const { return true; }

    Engine::Ref<SeasonModuleID> _seasonModuleID;  // the module that a running season must have

private:
    void OnSeasonStateChanged(SeasonInstance& season, SeasonState);
};

}  // namespace Orvo::Seasonality
