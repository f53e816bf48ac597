#pragma once

#include "game/level/fight/towers/ATowerDefinition.h"

namespace Entities::Level {

// A group of towers that are equipped in the same slots.
class TowerCategoryDefinition : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<TowerCategoryDefinition>& type);
    int MaxEquipSlotCount() const { return _maxEquipSlotCount; }
    const Orvo::VisualPresets::VisualPresetBundle& Visual() const { return _visual; }

    // Returns the towers of this category. They are added whenever the loadout is loaded, so the list is empty before.
    const std::vector<ATowerDefinition*>& Towers() const { return _towers; }
    void ClearTowers() { _towers.clear(); }
    void AddTower(ATowerDefinition& tower);

private:
    int _maxEquipSlotCount = 0;                       // number of towers of this category that can be equipped
    Orvo::VisualPresets::VisualPresetBundle _visual;  // name and icon
    std::vector<ATowerDefinition*> _towers;
};

class TowerCategoryDefinitionTranslator : public Orvo::Saving::DefinitionsTranslator<TowerCategoryDefinition, TowerCategoryDefinitionTranslator> {
public:
    static void Describe(Engine::TypeBuilder<TowerCategoryDefinitionTranslator>& type);
    // Returns the category of the hero's own weapons.
    TowerCategoryDefinition* HeroTower() const { return _heroTowers.Get(); }
    TowerCategoryDefinition* AdditionalTurrets() const { return _additionalTurrets.Get(); }

private:
    Engine::Ref<TowerCategoryDefinition> _heroTowers;         // the hero's own weapons
    Engine::Ref<TowerCategoryDefinition> _additionalTurrets;  // towers that are built during a night
};

// Lists the towers of the game and the profile level that unlocks them. Towers without a level are announced, but can't be unlocked yet.
struct TowerUnlockingConfig {
    struct Entry {
        static void Describe(Engine::TypeBuilder<Entry>& type);
        std::optional<int> ProfileLevel;  // profile level that unlocks the towers; if missing, they are only announced
        std::vector<Engine::Ref<ATowerDefinition>> Towers;
    };
    static void Describe(Engine::TypeBuilder<TowerUnlockingConfig>& type);
    std::optional<int> LevelFor(const ATowerDefinition& tower) const;
    std::vector<ATowerDefinition*> DisplayedTowers() const;
    std::vector<ATowerDefinition*> GetTowersUnlockedAtLevel(int level) const;
    std::vector<Entry> Entries;
};

class TowerDefinitionsTranslator;  // defined in TowerKinds.h

}  // namespace Entities::Level
