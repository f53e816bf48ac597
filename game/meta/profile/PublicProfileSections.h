#pragma once

#include "game/meta/Fwd.h"
#include "game/meta/profile/APublicProfileDataProvider.h"

namespace Entities::PublicProfile {

// The section with the player's equipped cosmetics.
struct CosmeticEntryData {
    static void Describe(Engine::TypeBuilder<CosmeticEntryData>& type);
    std::string ModuleId;
    Engine::Ref<Profile::AProfileCosmeticDefinition> Cosmetic;
};
class CosmeticsProfileData : public IPublicProfileProviderData {
public:
    static void Describe(Engine::TypeBuilder<CosmeticsProfileData>& type);
    std::vector<CosmeticEntryData> EquippedCosmetics;
};

// The section with the hero's equipment. Each item contains the gems of the active equipment set.
struct GemProfileData {
    static void Describe(Engine::TypeBuilder<GemProfileData>& type);
    Engine::Ref<Equipment::GemBonusDefinition> BonusDefinition;
    Engine::Ref<Orvo::Rewards::RarityDefinition> Rarity;
};
struct EquipmentItemProfileData {
    static void Describe(Engine::TypeBuilder<EquipmentItemProfileData>& type);
    Engine::Ref<Equipment::EquipmentItemTypeDefinition> Type;
    int Level = 0;
    std::vector<GemProfileData> Gems;
};
class EquipmentProfileData : public IPublicProfileProviderData {
public:
    static void Describe(Engine::TypeBuilder<EquipmentProfileData>& type);
    int HeroPower = 0;
    std::vector<EquipmentItemProfileData> Items;
};
class EquipmentProfileProvider : public APublicProfileDataProviderOf<EquipmentProfileData> {
public:
    std::string Key() const override { return "equipment"; }
    Section BuildData() const override;
    void Register() override;
};

// The section with the player's skins: the equipped hero, wall and relics, and all unlocked heroes and walls with their stars.
struct GachaSkinEntryData {
    static void Describe(Engine::TypeBuilder<GachaSkinEntryData>& type);
    Engine::Ref<Skins::ABaseSkinDefinition> Definition;
    int StarLevel = 0;
    int Slot = 0;  // the slot in which a relic is equipped; not used for heroes and walls
};
class GachaSkinsProfileData : public IPublicProfileProviderData {
public:
    static void Describe(Engine::TypeBuilder<GachaSkinsProfileData>& type);
    Engine::Ref<Skins::ABaseSkinDefinition> EquippedHero, EquippedWall;
    std::vector<GachaSkinEntryData> Heroes, Walls, Artifacts;
};

// The section with the player's level and progress in the campaign.
class StageProgressProfileData : public IPublicProfileProviderData {
public:
    static void Describe(Engine::TypeBuilder<StageProgressProfileData>& type);
    int HighestStageNormal = 0;  // index; -1 if no stage is completed
    int HighestStageHard = 0;
    int PlayerLevel = 0;
    int CurrentExperience = 0;
    int NextLevelExperience = 0;
};

}  // namespace Entities::PublicProfile
