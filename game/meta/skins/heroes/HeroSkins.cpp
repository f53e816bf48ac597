/*
 * Keeps one chosen hero per equipment set and makes the rest of the skin system see the hero of
 * the active set as the equipped skin. Choices are stored in the save data under the save ID of
 * the set, and a set without a usable choice falls back to the default skin. A change of the
 * active set and a change of a hero both end in OnSkinsChanged.
 */
#include "game/meta/skins/heroes/HeroSkins.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "game/level/draft/abilities/ActiveAbilities.h"
#include "game/meta/equipment/EquipmentSetsManager.h"

namespace Entities::Skins {

using Equipment::EquipmentSetsManager;
using Orvo::Core::AGame;

HeroDefinition* HeroSkinModuleSaveData::TryGetEquippedHero(const EquipmentSetDefinition& set) const {
    auto found = _equippedHeroes.find(set.SaveID());
    return found == _equippedHeroes.end() ? nullptr : Engine::As<HeroDefinition>(found->second.Get());
}

// Replaces an earlier choice for the same set. Nothing stops a hero from being chosen for several
// sets.
void HeroSkinModuleSaveData::SetEquippedHero(const EquipmentSetDefinition& set, HeroDefinition& hero) {
    _equippedHeroes[set.SaveID()] = &hero;
    SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
}

void HeroSkinModule::PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const {
    ASkinModule::PopulateDependencies(dependencies);
    dependencies.insert(typeid(EquipmentSetsManager));
}

void HeroSkinModule::Load(SkinSystemSaveData& data) {
    // Fetched before the base class loads, because EquippedSkin returns the default skin as long
    // as this is null.
    _equipmentSets = AGame::Service<EquipmentSetsManager>();
    ASkinModule::Load(data);
    if (_equipmentSets) _subscriptions.Listen(_equipmentSets->ActiveEquipmentSetChangedSignal, {this, &HeroSkinModule::OnSkinsChanged});
}

HeroDefinition* HeroSkinModule::GetHeroForSet(const EquipmentSetDefinition& set) const {
    HeroDefinition* chosen = TypedData() ? TypedData()->TryGetEquippedHero(set) : nullptr;
    return chosen ? chosen : Engine::As<HeroDefinition>(DefaultSkin());
}

ABaseSkinDefinition* HeroSkinModule::EquippedSkin() const {
    return _equipmentSets ? GetHeroForSet(_equipmentSets->ActiveEquipmentSet()) : DefaultSkin();
}

void HeroSkinModule::SetEquippedSkin(ABaseSkinDefinition* skin) {
    // A null skin, or one that isn't a hero, ends in the error of SetHeroForSet.
    if (_equipmentSets) SetHeroForSet(_equipmentSets->ActiveEquipmentSet(), Engine::As<HeroDefinition>(skin));
}

void HeroSkinModule::SetHeroForSet(const EquipmentSetDefinition& set, HeroDefinition* hero) {
    if (!hero) return Debug::LogError(fmt::format("[HeroSkinModule] Cannot equip null hero for set '{}'.", set.UniqueID()), this);
    // The check of TypedData also protects the call below, which uses it without another test.
    if (!hero->IsUnlocked() || !TypedData()) {
        return Debug::LogError(
            fmt::format("[HeroSkinModule] Cannot equip hero '{}' for set '{}' because it is not unlocked.", hero->UniqueID(), set.UniqueID()), this);
    }
    TypedData()->SetEquippedHero(set, *hero);
    hero->SkinData()->SetSelected();
    hero->SetNew(false);
    // Comes last, so that listeners who ask for the equipped skin already get the new hero.
    OnSkinsChanged();
}

std::vector<HeroDefinition*> HeroSkinModule::GetUnlockedSkins() const {
    // This is a copy, so removing locked heroes doesn't change the list of the module.
    auto heroes = AvailableTypedSkins();
    std::erase_if(heroes, [](const HeroDefinition* hero) { return !hero->IsUnlocked(); });
    return heroes;
}

void HeroDefinition::Describe(Engine::TypeBuilder<HeroDefinition>& type) {
    type.Base<AGachaSkinDefinition>();
    type.Field<&HeroDefinition::_attributeSet>();
    type.Saved("Attrs", &HeroDefinition::_attributeSet);
    type.Field<&HeroDefinition::_activeAbilities>();
}
void HeroSkinModuleSaveData::Describe(Engine::TypeBuilder<HeroSkinModuleSaveData>& type) {
    // The name is fixed text that differs from the C++ namespace, so moving or renaming the class
    // doesn't change it.
    type.SaveName("Entities.Skins.Modules.HeroModule.Data.HeroSkinModuleSaveData").Base<AGachaSkinModuleSaveData>();
    type.Saved<&HeroSkinModuleSaveData::_equippedHeroes>();
}
static const Engine::Described<HeroSkinModule> described;

}  // namespace Entities::Skins
