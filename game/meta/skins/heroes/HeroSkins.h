#pragma once

#include "framework/stats/attributes/AttributeSet.h"
#include "game/meta/skins/GachaSkins.h"

namespace Entities::Equipment {
class EquipmentSetDefinition;
class EquipmentSetsManager;
}  // namespace Entities::Equipment

namespace Entities::Skins {

using Equipment::EquipmentSetDefinition;

// Who keeps the watch. His power counts together with that of what he wears.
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
    // None where the player hasn't chosen, or has chosen one who left the game. His choice stays in the save.
    HeroDefinition* TryGetEquippedHero(const EquipmentSetDefinition& set) const;
    void SetEquippedHero(const EquipmentSetDefinition& set, HeroDefinition& hero);

private:
    std::map<std::string, Engine::Ref<ABaseSkinDefinition>> _equippedHeroes;
};

// The player keeps a hero for each of his sets of equipment. The one of the set that he plays with is the one he wears.
class HeroSkinModule : public ASkinModule<HeroDefinition, HeroSkinModuleSaveData, AGachaSkinModule> {
public:
    ABaseSkinDefinition* EquippedSkin() const override;
    void SetEquippedSkin(ABaseSkinDefinition* skin) override;
    // The default hero where none is chosen.
    HeroDefinition* GetHeroForSet(const EquipmentSetDefinition& set) const;
    // Only one that the player has. Anything else is a word in the log.
    void SetHeroForSet(const EquipmentSetDefinition& set, HeroDefinition* hero);
    std::vector<HeroDefinition*> GetUnlockedSkins() const;

    void Load(SkinSystemSaveData& data) override;
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;

private:
    void OnEquipmentSetChanged() { OnSkinsChanged(); }
    Engine::Ref<Equipment::EquipmentSetsManager> _equipmentSets;
};

}  // namespace Entities::Skins
