/*
 * Picks the look of a tower from a list with one entry per level.
 */
#include "game/level/fight/towers/progression/TowerLevelVisualDefinitions.h"

#include "engine/types/Type.h"

namespace Entities::Level {

const Orvo::VisualPresets::VisualPresetBundle* TowerLevelVisualDefinitions::GetForLevel(int level) const {
    const auto& bundles = _visualPresetBundlePerLevel;
    if (bundles.empty()) return nullptr;
    // With 3 entries, level 1 uses index 0 and level 3 index 2. Level 5 gets the last entry, and
    // so does level 0.
    return level >= 1 && level <= std::ssize(bundles) ? &bundles[level - 1] : &bundles.back();
}

void TowerLevelVisualDefinitions::Describe(Engine::TypeBuilder<TowerLevelVisualDefinitions>& type) {
    type.Field("levels", &TowerLevelVisualDefinitions::_visualPresetBundlePerLevel).FormerName("visualPresetBundlePerLevel");
}

}  // namespace Entities::Level
