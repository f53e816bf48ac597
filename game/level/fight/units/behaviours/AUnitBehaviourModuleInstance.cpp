/*
 * Switches a module of one enemy on and off, and keeps the wanted state apart from the actual one.
 * Initialize must come first, because it sets the module that the other functions read.
 */
#include "game/level/fight/units/behaviours/AUnitBehaviourModuleInstance.h"

#include "engine/Log.h"

namespace Entities::Level {

void AUnitBehaviourModuleInstance::Initialize(EnemyController& controller, AUnitBehaviourModule& module, AUnitControllerModuleData*) {
    _controller = &controller;
    _module = &module;
    _desiredState = module.StartEnabled() && !_startsDisabled;
}

int AUnitBehaviourModuleInstance::Priority() const { return _module->Priority(); }

std::string AUnitBehaviourModuleInstance::Name() const {
    const std::string& dataId = _module->DataId();
    return dataId.empty() ? std::string(_module->Id()) : fmt::format("{} ({})", _module->Id(), dataId);
}

void AUnitBehaviourModuleInstance::EnableBehaviour(bool setDesiredState) {
    if (setDesiredState) _desiredState = true;
    if (_isActive) return;
    _isActive = true;
    // A source that was asked to stop stays stopped, so each enabling needs a new one.
    _stop = std::stop_source();
    Engine::Guarded("Enabling a module of an enemy", [this] { OnBehaviourEnabled(); });
}

void AUnitBehaviourModuleInstance::DisableBehaviour(bool setDesiredState) {
    if (setDesiredState) _desiredState = false;
    if (!_isActive) return;
    _whileEnabled.End();
    Engine::Guarded("Disabling a module of an enemy", [this] { OnBehaviourDisabled(); });
    _isActive = false;
    // Cancelled tasks may destroy this module.
    auto self = shared_from_this();
    // The source is replaced before the request, so a task that enables the module again while it
    // is cancelled keeps its new source.
    std::exchange(_stop, std::stop_source(std::nostopstate)).request_stop();
}

}  // namespace Entities::Level
