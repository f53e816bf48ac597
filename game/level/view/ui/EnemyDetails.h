#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/widgets/atomic/AtomicDisplays.h"
#include "framework/ui/window/WindowController.h"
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
class EnemyDefinitionVisualsDisplay : public AEnemyVisualsDisplay {
public:
    static void Describe(Engine::TypeBuilder<EnemyDefinitionVisualsDisplay>& type);

protected:
    void DisplayTargetType(EnemyDefinition& enemy) override;
};
class EnemyClassDisplay : public AEnemyVisualsDisplay {
public:
    static void Describe(Engine::TypeBuilder<EnemyClassDisplay>& type);

protected:
    void DisplayTargetType(EnemyDefinition& enemy) override;
};
class EnemyLayerDisplay : public AEnemyVisualsDisplay {
public:
    static void Describe(Engine::TypeBuilder<EnemyLayerDisplay>& type);

protected:
    void DisplayTargetType(EnemyDefinition& enemy) override;
};

// Opens the window with the details of the enemy.
class EnemyDetailButtonDisplay : public Orvo::CustomUI::AChildAtomicDisplay<EnemyDetailContext> {
public:
    static void Describe(Engine::TypeBuilder<EnemyDetailButtonDisplay>& type);

protected:
    void OnCreate() override;
    void DisplayTargetType(Target& context) override { _context = context; }

private:
    void OnClicked();

    Engine::Ref<Orvo::View::WindowDefinition> _enemyDetailWindow;
    Engine::Ref<Engine::Button> _button;
    EnemyDetailContext _context;
};

class EnemyDetailWindowController : public Orvo::View::WindowController<EnemyDetailContext> {
public:
    static void Describe(Engine::TypeBuilder<EnemyDetailWindowController>& type);

protected:
    void PrepareToOpenWindow(Context& context) override;

private:
    Engine::Ref<Orvo::CustomUI::ParentAtomicDisplay> _parentDisplay;
};

}  // namespace Entities::Level
