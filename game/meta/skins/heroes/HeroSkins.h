#pragma once

#include "framework/stats/attributes/AttributeSet.h"
#include "game/meta/Fwd.h"
#include "game/meta/skins/GachaSkins.h"

namespace Entities::Skins {

using Equipment::EquipmentSetDefinition;

// A hero. Its attributes count towards the hero's power together with those of the equipment.
class HeroDefinition : public AGachaSkinDefinition, public Orvo::Attributes::IAttributeSetHolder {
public:
    static void Describe(Engine::TypeBuilder<HeroDefinition>& type);
    std::string ModifierIdPrefix() const override { return "hero"; }
    const Skins::ActiveAbilities& ActiveAbilities() const override { return _activeAbilities; }
    const Orvo::Attributes::IAttributeSet& GetAttributeSet() const override { return _attributeSet; }
    std::optional<Orvo::Attributes::AttributeValue> TryGetAttributeValue(const Orvo::Attributes::AttributeDefinition& attribute,
                                                                         std::optional<int> level = {}) const override {
        return _attributeSet.TryGetAttributeValue(attribute, level.value_or(1));
    }
    using IAttributeSetHolder::TryGetAttributeValue;

private:
    Orvo::Attributes::AttributeSet _attributeSet;
    Skins::ActiveAbilities _activeAbilities;
};

class HeroSkinModuleSaveData : public AGachaSkinModuleSaveData {
public:
    static void Describe(Engine::TypeBuilder<HeroSkinModuleSaveData>& type);
    // Returns the hero that the player has chosen for the equipment set. Returns null if none was chosen, or if the chosen one was removed from the
    // game. In this case, the choice stays in the save.
    HeroDefinition* TryGetEquippedHero(const EquipmentSetDefinition& set) const;
    void SetEquippedHero(const EquipmentSetDefinition& set, HeroDefinition& hero);

private:
    std::map<std::string, Engine::Ref<ABaseSkinDefinition>> _equippedHeroes;
};

// Each equipment set has a separate hero. EquippedSkin returns the hero of the active set.
class HeroSkinModule : public ASkinModule<HeroDefinition, HeroSkinModuleSaveData, AGachaSkinModule> {
public:
    ABaseSkinDefinition* EquippedSkin() const override;
    void SetEquippedSkin(ABaseSkinDefinition* skin) override;
    // Returns the default hero if none is chosen.
    HeroDefinition* GetHeroForSet(const EquipmentSetDefinition& set) const;
    // Equips the hero in the equipment set. If hero is null or the player doesn't own it, logs an error and does nothing.
    void SetHeroForSet(const EquipmentSetDefinition& set, HeroDefinition* hero);
    std::vector<HeroDefinition*> GetUnlockedSkins() const;

    void Load(SkinSystemSaveData& data) override;
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;

private:
    Engine::Ref<Equipment::EquipmentSetsManager> _equipmentSets;
};

}  // namespace Entities::Skins
