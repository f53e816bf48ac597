#pragma once

#include "game/meta/skins/GachaSkins.h"

namespace Entities::Buildings {
class TalentModule;
}

namespace Entities::Skins {

// What stands between the watch and the night.
class WallSkinDefinition : public AGachaSkinDefinition {
public:
    static void Describe(Engine::TypeBuilder<WallSkinDefinition>& type);
    std::string ModifierIdPrefix() const override { return "wall"; }
    const Skins::ActiveAbilities& ActiveAbilities() const override { return _activeAbilities; }

private:
    Skins::ActiveAbilities _activeAbilities;
};

class WallSkinModuleSaveData : public AGachaSkinModuleSaveData {
public:
    static void Describe(Engine::TypeBuilder<WallSkinModuleSaveData>& type);
};

// The walls go with a building of the base. Whoever shows them also shows what that has reached.
class WallSkinModule : public ASkinModule<WallSkinDefinition, WallSkinModuleSaveData, AGachaSkinModule>, public IBuildingAssociatedSkinModule {
public:
    static void Describe(Engine::TypeBuilder<WallSkinModule>& type);
    Buildings::BuildingDefinition* AssociatedBuilding() const override { return _associatedBuilding.Get(); }
    int BuildingLevel() const;  // 0 where it has none
    Buildings::TalentModule* TalentModule() const;

    void Load(SkinSystemSaveData& data) override;

protected:
    void PlayModeEnded() override;

private:
    void FollowBuilding(bool follow);
    void OnBuildingLevelChanged() { OnSkinsChanged(); }
    void OnTalentsChanged() { SkinChangedSignal.Dispatch(); }

    Engine::Ref<Buildings::BuildingDefinition> _associatedBuilding;
};

}  // namespace Entities::Skins
