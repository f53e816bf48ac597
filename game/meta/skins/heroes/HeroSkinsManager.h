#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "game/meta/skins/heroes/HeroSkins.h"

// The former save data of heroes, from before they became skins.
namespace Entities::Skins {

struct HeroSaveData {
    static void Describe(Engine::TypeBuilder<HeroSaveData>& type);
    bool IsUnlocked = false;
};

class HeroSkinsSaveData : public Orvo::Saving::APersistentVariableSaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<HeroSkinsSaveData>& type);
    void WriteDefaults() override {
        Heroes.clear();
        EquippedHeroes.clear();
    }
    bool IsEmpty() const { return Heroes.empty() && EquippedHeroes.empty(); }

    std::map<std::string, HeroSaveData> Heroes;                              // the key is the SaveID of the hero
    std::map<std::string, Engine::Ref<ABaseSkinDefinition>> EquippedHeroes;  // the key is the SaveID of the equipment set
};
class HeroSkinsSaveVariable : public Orvo::Saving::APersistentVariableDirty<HeroSkinsSaveData> {};

// Moves the unlocked and equipped heroes once from HeroSkinsSaveData to the save data of skins.
class HeroSkinsManager : public Orvo::Loader::ALoadableServiceManager<HeroSkinsManager, SkinManager, Equipment::EquipmentSetsManager> {
public:
    static void Describe(Engine::TypeBuilder<HeroSkinsManager>& type);

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback progressCallback) override;

private:
    void Migrate(HeroSkinsSaveData& old, HeroSkinModule& heroes) const;
    Engine::Ref<HeroSkinsSaveVariable> _saveVariable;
};

}  // namespace Entities::Skins
