/*
 * Describes the tower kinds from TowerKinds.h to the engine's type system, with a static Described
 * object for each, and finds the former IDs of a tower. The kinds with a config share one macro,
 * and the placeholder is described separately.
 */
#include "game/level/fight/towers/TowerKinds.h"

#include "engine/types/Type.h"

namespace Entities::Level {

// Several presets may name the same tower, so all of them are searched and their order is kept. If
// the presets map a and c to this tower and b to another, the result is a and c. A tower without
// presets gets an empty list.
std::vector<std::string> TowerDefinitionsTranslator::FormerIDs(const ATowerDefinition& tower) const {
    std::vector<std::string> ids;
    for (const auto& preset : _migrationPresets) {
        if (preset.definition == &tower) ids.push_back(preset.originalID);
    }
    return ids;
}

// Describes the config through the base template, then sets the class name as the save name.
// Renaming a class therefore changes the name in saves. For CoinTowerDefinition, the save name is
// "CoinTowerDefinition" and the object is describedCoinTowerDefinition.
#define TOWER_KIND(name)                                                                                                                             \
    void name::Describe(Engine::TypeBuilder<name>& type) {                                                                                           \
        TowerDefinitionOf::Describe(type);                                                                                                           \
        type.SaveName(#name);                                                                                                                        \
    }                                                                                                                                                \
    static const Engine::Described<name> described##name;
TOWER_KIND(RangedWeaponTowerDefinition)
TOWER_KIND(DirectionalLaserWeaponTowerDefinition)
TOWER_KIND(TrackingLaserWeaponTowerDefinition)
TOWER_KIND(SprayWeaponTowerDefinition)
TOWER_KIND(CoinTowerDefinition)
TOWER_KIND(HealTowerDefinition)
TOWER_KIND(ShieldTowerDefinition)
TOWER_KIND(BoostAbilityRefillAttachmentDefinition)
#undef TOWER_KIND

void TowerDefinitionsTranslator::Describe(Engine::TypeBuilder<TowerDefinitionsTranslator>& type) {
    type.Base<DefinitionsTranslator>();
    type.Field<&TowerDefinitionsTranslator::_unlockingConfig>();
}
// The placeholder can't use the macro, because it doesn't derive from TowerDefinitionOf and has no
// config to describe.
static const Engine::Described<PlaceholderTowerDefinition> described;

}  // namespace Entities::Level
