#pragma once

#include "framework/stats/conditions/ABoolCondition.h"
#include "framework/stats/features/FeatureDefinition.h"
#include "framework/stats/unlockables/ARequirement.h"

namespace Entities::Features {

// Met while the feature is unlocked. By default, GetValue evaluates the feature first. With _checkCurrentState, it uses the current state instead,
// for example to wait until the feature was presented to the player.
class FeatureUnlockedRequirement : public Orvo::Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<FeatureUnlockedRequirement>& type);
    explicit FeatureUnlockedRequirement(FeatureDefinition* feature = nullptr) : _featureDefinition(feature) {}
    void RegisterListeners() override;

protected:
    bool GetValue() const override;

private:
    Engine::Ref<FeatureDefinition> _featureDefinition;  // the feature that must be unlocked
    bool _checkCurrentState = false;                    // if true, only reads whether the feature is unlocked; otherwise, also unlocks it if possible
};

// Met if the player has ever seen the feature unlocked. So an update can't take the feature away from the player by changing its condition.
class FeatureMetRequirement : public Orvo::Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<FeatureMetRequirement>& type);
    void RegisterListeners() override;

protected:
    bool GetValue() const override;

private:
    Engine::Ref<FeatureDefinition> _feature;
};

// With checkCurrentState, holds while the feature is unlocked, as of its last evaluation. Without it, evaluates only the feature's condition and
// ignores its tutorial flag.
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
