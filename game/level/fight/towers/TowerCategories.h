#pragma once

#include "game/level/fight/towers/ATowerDefinition.h"

namespace Entities::Level {

// Towers that share the places in which they are equipped.
class TowerCategoryDefinition : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<TowerCategoryDefinition>& type);
    int MaxEquipSlotCount() const { return _maxEquipSlotCount; }
    const Orvo::VisualPresets::VisualPresetBundle& Visual() const { return _visual; }

    // They join with each load of the loadout.
    const std::vector<ATowerDefinition*>& Towers() const { return _towers; }
    void ClearTowers() { _towers.clear(); }
    void AddTower(ATowerDefinition& tower);

private:
    int _maxEquipSlotCount = 0;
    Orvo::VisualPresets::VisualPresetBundle _visual;
    std::vector<ATowerDefinition*> _towers;
};

class TowerCategoryDefinitionTranslator : public Orvo::Saving::DefinitionsTranslator<TowerCategoryDefinition, TowerCategoryDefinitionTranslator> {
public:
    static void Describe(Engine::TypeBuilder<TowerCategoryDefinitionTranslator>& type);
    // Of the hero's own weapons.
    TowerCategoryDefinition* HeroTower() const { return _heroTowers.Get(); }
    TowerCategoryDefinition* AdditionalTurrets() const { return _additionalTurrets.Get(); }

private:
    Engine::Ref<TowerCategoryDefinition> _heroTowers;
    Engine::Ref<TowerCategoryDefinition> _additionalTurrets;
};

// Which towers there are for the player, and at which level of his profile he gets them. Those without a level are still to come.
struct TowerUnlockingConfig {
    struct Entry {
        static void Describe(Engine::TypeBuilder<Entry>& type);
        std::optional<int> ProfileLevel;
        std::vector<Engine::Ref<ATowerDefinition>> Towers;
    };
    static void Describe(Engine::TypeBuilder<TowerUnlockingConfig>& type);
    std::optional<int> LevelFor(const ATowerDefinition& tower) const;
    std::vector<ATowerDefinition*> DisplayedTowers() const;
    std::vector<ATowerDefinition*> GetTowersUnlockedAtLevel(int level) const;
    std::vector<Entry> Entries;
};

class TowerDefinitionsTranslator;  // TowerKinds.h

}  // namespace Entities::Level
