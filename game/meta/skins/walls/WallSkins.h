#pragma once

#include "framework/core/time/UTimeSpan.h"
#include "game/meta/Fwd.h"
#include "game/meta/skins/GachaSkins.h"
#include "services/news/NewsEntry.h"

namespace Entities::Skins {

// A wall, which protects the hero from enemies.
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
    // Returns the unlocked walls from an older save and removes them, so that later calls return nullopt.
    std::optional<std::vector<Engine::Ref<ABaseSkinDefinition>>> TakeOldUnlockedSkins();

private:
    std::optional<std::vector<Engine::Ref<ABaseSkinDefinition>>> _unlockedSkins;
};

// Refunds for content of older versions that was removed from the game.
struct WallRefunds {
    struct OfSkin {
        static void Describe(Engine::TypeBuilder<OfSkin>& type);
        Engine::Ref<WallSkinDefinition> Skin;
        CurrencyAmount Refund;
    };
    // The total refund for the castle, by the level that it had reached. A castle at level 1 has no refund.
    struct CurrencyLevelRefundValues {
        static void Describe(Engine::TypeBuilder<CurrencyLevelRefundValues>& type);
        Engine::Ref<Orvo::Currencies::ABaseCurrencyDefinition> Currency;
        std::vector<int> ValuesPerLevel;
    };
    static void Describe(Engine::TypeBuilder<WallRefunds>& type);

    std::vector<OfSkin> Skins;
    std::vector<CurrencyLevelRefundValues> CastleLevels;
    Engine::Ref<Buildings::BuildingDefinition> Castle;
    Engine::Ref<Buildings::MapBuildingVariable> BuildingData;  // contains the saved level of the castle
    Orvo::News::NewsTextConfig NewsText;
    Orvo::DataStructures::UTimeSpan NewsDuration = std::chrono::days(7);
};

// The module of walls, which belongs to a building of the base. SkinChangedSignal is also sent when the building or its talents change.
class WallSkinModule : public ASkinModule<WallSkinDefinition, WallSkinModuleSaveData, AGachaSkinModule>, public IBuildingAssociatedSkinModule {
public:
    static void Describe(Engine::TypeBuilder<WallSkinModule>& type);
    Buildings::BuildingDefinition* AssociatedBuilding() const override { return _associatedBuilding.Get(); }
    int BuildingLevel() const;  // 0 if the building is missing, not constructed or has no levels
    Buildings::TalentModule* TalentModule() const;

    void Load(SkinSystemSaveData& data) override;

private:
    // Converts data of older saves as soon as the building and the service that receive them are loaded.
    void ConvertWhenReady();
    void ConvertOldWalls();
    void ConvertOldTalents();
    std::vector<CurrencyAmount> MoveOldSkins();
    std::vector<CurrencyAmount> RemoveCastle();

    Engine::Ref<Buildings::BuildingDefinition> _associatedBuilding;
    WallRefunds _refunds;
    Engine::Ref<SkinSystemSaveData> _skins;
};

}  // namespace Entities::Skins
