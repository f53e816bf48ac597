/*
 * Registers the fields that designers set on modules and their template data, and supplies
 * defaults that module types share.
 */
#include "game/level/fight/units/behaviours/AUnitBehaviourModule.h"

#include "engine/types/Type.h"

namespace Entities::Level {

void AUnitControllerModuleData::Describe(Engine::TypeBuilder<AUnitControllerModuleData>& type) { type.Field<&AUnitControllerModuleData::_id>(); }

void AUnitBehaviourModule::Describe(Engine::TypeBuilder<AUnitBehaviourModule>& type) {
    type.BothCapitalized<&AUnitBehaviourModule::_priority, &AUnitBehaviourModule::_startEnabled>();
}

void ForEach(const BehaviourModules& modules, Engine::FunctionRef<void(const AUnitBehaviourModule&)> act) {
    for (const auto& module : modules) {
        if (module) act(*module);
    }
}

// Returns a reference, so the empty string is static and outlives the call.
const std::string& AUnitBehaviourModule::DataId() const {
    static const std::string empty;
    return empty;
}

}  // namespace Entities::Level
