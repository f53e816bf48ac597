#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/widgets/atomic/AtomicDisplays.h"
#include "game/level/fight/units/EnemyDefinition.h"

// Information about enemies: before a stage, when a new enemy appears, and in the list of all enemies.
namespace Entities::Level {

// An enemy and the biome where it appears. Its resistances depend on the biome.
struct EnemyDetailContext {
    static EnemyDetailContext InBiome(EnemyDefinition* enemy, BiomeDefinition* biome) { return {enemy, biome, true}; }
    static EnemyDetailContext WithoutBiome(EnemyDefinition* enemy) { return {enemy, nullptr, false}; }
    static EnemyDetailContext InCurrentRunBiome(EnemyDefinition* enemy);

    Engine::Ref<EnemyDefinition> Enemy;
    Engine::Ref<BiomeDefinition> Biome;
    bool ShowAffinities = false;
};

// Shows an enemy with child displays. Each child shows either data of the enemy's definition or data of the EnemyDetailContext.
class EnemyDisplay : public Orvo::CustomUI::ParentAtomicDisplay {
public:
    void DisplayEnemy(const EnemyDetailContext& context);
    bool CanDisplay(const Orvo::Core::Param& target) const override;
};

// Base of displays that show one property of an enemy, such as its rank. Applies the texts, icons and colours of this property to the components in
// _visuals.
class AEnemyVisualsDisplay : public Orvo::CustomUI::AChildAtomicDisplay<EnemyDefinition> {
protected:
    Orvo::VisualPresets::VisualSwitcherBundle _visuals;
};

}  // namespace Entities::Level
