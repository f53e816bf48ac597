/*
 * Declares a movement behaviour that leaves the steering to a brain component: the module holds no
 * settings of its own, and its instance forwards the calls it gets.
 */
#pragma once

#include "game/level/fight/units/behaviours/MovementModules.h"

namespace Entities::Level {

class ABrainController;
class BrainController;

// Lets the brain component on the enemy's template move the enemy.
class BrainBehaviourModule : public AMovementBehaviourModule {
public:
    static void Describe(Engine::TypeBuilder<BrainBehaviourModule>& type);
    std::string_view Id() const override { return "Brain"; }
    void CreateInstances(Instances& into) override;
};

class BrainBehaviourModuleInstance final : public AMovementBehaviourModuleInstance {
public:
    void Initialize(EnemyController& controller, AUnitBehaviourModule& module, AUnitControllerModuleData* data) override;
    Engine::Task<> Behaviour() override;
    void ContinueFrom(std::span<const float>& values) override;
    // Ending the behaviour takes the same path as disabling it, so the brains are stopped in both
    // cases.
    void Terminate() override { OnBehaviourDisabled(); }
    Engine::Vector3 GetPositionInTime(float seconds) const override;

protected:
    void OnBehaviourEnabled() override;
    void OnBehaviourDisabled() override;
    // Returns the velocity unchanged, because the brain does the moving.
    Engine::Vector3 GetVelocity(const Engine::Vector3& current) override { return current; }

private:
    void PlayAnimation(const std::string& key);

    // Both are set in Initialize and either may be null, so test them before use.
    Engine::Ref<BrainController> _moduleBrain;
    Engine::Ref<ABrainController> _simpleBrain;
};

}  // namespace Entities::Level
