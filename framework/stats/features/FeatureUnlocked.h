#pragma once

#include "framework/stats/conditions/ABoolCondition.h"
#include "framework/stats/features/FeatureDefinition.h"
#include "framework/stats/unlockables/ARequirement.h"

namespace Entities::Features {

// Met while the feature is open. Asking for it evaluates the feature, unless it goes by the current state, as what waits for the feature
// to be presented does.
class FeatureUnlockedRequirement : public Orvo::Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<FeatureUnlockedRequirement>& type);
    explicit FeatureUnlockedRequirement(FeatureDefinition* feature = nullptr) : _featureDefinition(feature) {}
    void RegisterListeners() override;

protected:
    bool GetValue() const override;

private:
    Engine::Ref<FeatureDefinition> _featureDefinition;
    bool _checkCurrentState = false;
};

// The player has had the feature open. So what he has stays his, whatever an update makes of its condition.
class FeatureMetRequirement : public Orvo::Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<FeatureMetRequirement>& type);
    void RegisterListeners() override;

protected:
    bool GetValue() const override;

private:
    Engine::Ref<FeatureDefinition> _feature;
};

// Holds while the feature is open as of its last evaluation; or, without a look at that, while its own condition holds.
class FeatureUnlockedCondition : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<FeatureUnlockedCondition>& type);
    explicit FeatureUnlockedCondition(FeatureDefinition* feature = nullptr, bool checkCurrentState = true)
        : _featureDefinition(feature), _checkCurrentState(checkCurrentState) {}

protected:
    bool GetValue() const override;

private:
    Engine::Ref<FeatureDefinition> _featureDefinition;
    bool _checkCurrentState;
};

}  // namespace Entities::Features
