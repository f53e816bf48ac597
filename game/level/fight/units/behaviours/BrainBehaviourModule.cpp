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
    _ofModules = controller.GetComponent<BrainController>();
    _simple = controller.GetComponent<ABrainController>();
    if (_ofModules) _ofModules->Initialize(controller);
    if (_simple && controller.Run()) _simple->Initialize(*controller.Run());
    if (!_ofModules && !_simple) Debug::LogError(fmt::format("[{}] has no brain on its template and won't move.", controller.Definition().Name()));
}

void BrainBehaviourModuleInstance::OnBehaviourEnabled() {
    AMovementBehaviourModuleInstance::OnBehaviourEnabled();
    if (_ofModules) {
        WhileEnabled().Listen(_ofModules->AnimationRequested, {this, &BrainBehaviourModuleInstance::PlayAnimation});
        _ofModules->EnableBehaviour();
    }
    if (_simple) _simple->EnableBehaviour();
}

void BrainBehaviourModuleInstance::OnBehaviourDisabled() {
    if (_ofModules) _ofModules->DisableBehaviour();
    if (_simple) _simple->DisableBehaviour();
    AMovementBehaviourModuleInstance::OnBehaviourDisabled();
}

// Slows down pushes here, because brain modules move the enemy without its velocity.
Engine::Task<> BrainBehaviourModuleInstance::Behaviour() {
    if (_ofModules) Controller().SlowDownPush();
    return {};
}

void BrainBehaviourModuleInstance::ContinueFrom(std::span<const float>&) {
    if (!_ofModules) return;
    for (const auto& module : _ofModules->BrainModules()) module->ContinueAt(Controller().Age());
}

void BrainBehaviourModuleInstance::PlayAnimation(const std::string& key) {
    if (AAnimator* animator = Controller().Animator()) animator->PlayAnimation(key);
}

Engine::Vector3 BrainBehaviourModuleInstance::GetPositionInTime(float seconds) const {
    if (_ofModules) return _ofModules->GetPositionInTime(seconds);
    return _simple ? _simple->GetPositionInTime(seconds) : Controller().Position();
}

void BrainBehaviourModule::CreateInstances(Instances& into) { Create<BrainBehaviourModuleInstance>(into); }
void BrainBehaviourModule::Describe(Engine::TypeBuilder<BrainBehaviourModule>& type) {
    type.SaveName("BrainBehaviour").Base<AMovementBehaviourModule>();
}

}  // namespace Entities::Level
