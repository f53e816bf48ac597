/*
 * Hands the movement of an enemy over to the brain components on its template. Initialize looks up
 * both kinds once, and the calls to enable, disable and predict are then passed on to what was
 * found. If there is neither, an error is logged and the predicted position is the current one.
 */
#include "game/level/fight/units/behaviours/BrainBehaviourModule.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/units/AAnimator.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/behaviours/BrainModules.h"

namespace Entities::Level {

void BrainBehaviourModuleInstance::Initialize(EnemyController& controller, AUnitBehaviourModule& module, AUnitControllerModuleData* data) {
    AMovementBehaviourModuleInstance::Initialize(controller, module, data);
    _moduleBrain = controller.GetComponent<BrainController>();
    _simpleBrain = controller.GetComponent<ABrainController>();
    if (_moduleBrain) _moduleBrain->Initialize(controller);
    if (_simpleBrain && controller.Run()) _simpleBrain->Initialize(*controller.Run());
    if (!_moduleBrain && !_simpleBrain)
        Debug::LogError(fmt::format("[{}] has no brain on its template and won't move.", controller.Definition().Name()));
}

void BrainBehaviourModuleInstance::OnBehaviourEnabled() {
    AMovementBehaviourModuleInstance::OnBehaviourEnabled();
    if (_moduleBrain) {
        // Listens before the brain is enabled, so that an animation requested during its start is
        // played too.
        WhileEnabled().Listen(_moduleBrain->AnimationRequested, {this, &BrainBehaviourModuleInstance::PlayAnimation});
        _moduleBrain->EnableBehaviour();
    }
    if (_simpleBrain) _simpleBrain->EnableBehaviour();
}

// Reverses the order of OnBehaviourEnabled: the brains stop before the base class does.
void BrainBehaviourModuleInstance::OnBehaviourDisabled() {
    if (_moduleBrain) _moduleBrain->DisableBehaviour();
    if (_simpleBrain) _simpleBrain->DisableBehaviour();
    AMovementBehaviourModuleInstance::OnBehaviourDisabled();
}

// Slows down pushes here, because brain modules move the enemy without its velocity.
Engine::Task<> BrainBehaviourModuleInstance::Behaviour() {
    if (_moduleBrain) Controller().SlowDownPush();
    return {};
}

// Takes nothing from the saved values, because the age of the enemy is enough: at an age of 6
// seconds, each brain module continues at 6.
void BrainBehaviourModuleInstance::ContinueFrom(std::span<const float>&) {
    if (!_moduleBrain) return;
    for (const auto& module : _moduleBrain->BrainModules()) module->ContinueAt(Controller().Age());
}

void BrainBehaviourModuleInstance::PlayAnimation(const std::string& key) {
    if (AAnimator* animator = Controller().Animator()) animator->PlayAnimation(key);
}

Engine::Vector3 BrainBehaviourModuleInstance::GetPositionInTime(float seconds) const {
    // If both brains exist, the one with modules decides the prediction.
    if (_moduleBrain) return _moduleBrain->GetPositionInTime(seconds);
    return _simpleBrain ? _simpleBrain->GetPositionInTime(seconds) : Controller().Position();
}

void BrainBehaviourModule::CreateInstances(Instances& into) { Create<BrainBehaviourModuleInstance>(into); }
void BrainBehaviourModule::Describe(Engine::TypeBuilder<BrainBehaviourModule>& type) {
    type.SaveName("BrainBehaviour").Base<AMovementBehaviourModule>();
}

}  // namespace Entities::Level
