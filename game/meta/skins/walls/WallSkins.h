#pragma once

#include "framework/core/time/UTimeSpan.h"
#include "game/meta/skins/GachaSkins.h"
#include "services/news/NewsEntry.h"

namespace Entities::Buildings {
class MapBuildingVariable;
class TalentModule;
}  // namespace Entities::Buildings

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
    // From an older game; none afterwards.
    std::optional<std::vector<Engine::Ref<ABaseSkinDefinition>>> TakeOldUnlockedSkins();

private:
    std::optional<std::vector<Engine::Ref<ABaseSkinDefinition>>> _unlockedSkins;
};

// What players get for things of an older game that are gone.
struct WallRefunds {
    struct OfSkin {
        static void Describe(Engine::TypeBuilder<OfSkin>& type);
        Engine::Ref<WallSkinDefinition> Skin;
        CurrencyAmount Refund;
    };
    // By the level that the castle had reached.
    struct CurrencyLevelRefundValues {
        static void Describe(Engine::TypeBuilder<CurrencyLevelRefundValues>& type);
        Engine::Ref<Orvo::Currencies::ABaseCurrencyDefinition> Currency;
        std::vector<int> ValuesPerLevel;
    };
    static void Describe(Engine::TypeBuilder<WallRefunds>& type);

    std::vector<OfSkin> Skins;
    std::vector<CurrencyLevelRefundValues> CastleLevels;
    Engine::Ref<Buildings::BuildingDefinition> Castle;
    Engine::Ref<Buildings::MapBuildingVariable> BuildingData;  // where its level is saved
    Orvo::News::NewsTextConfig NewsText;
    Orvo::DataStructures::UTimeSpan NewsDuration = std::chrono::days(7);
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

    // What an older game has left in the save moves over as soon as its new place is there.
    void WatchForNewPlaces();
    void MoveOldThings();
    void MoveOldTalents();
    std::vector<CurrencyAmount> MoveOldSkins();
    std::vector<CurrencyAmount> RemoveCastle();

    Engine::Ref<Buildings::BuildingDefinition> _associatedBuilding;
    WallRefunds _refunds;
    Engine::Ref<SkinSystemSaveData> _skins;
};

}  // namespace Entities::Skins
