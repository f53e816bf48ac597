/*
 * Collects the local player's cosmetics, equipment, skins and campaign progress into separate
 * sections, and defines how that data is saved and limited. BuildData reads the current state from
 * the game services into a new object, while Register connects the signals of those services to
 * ListenTo. The text returned by Key is the same text with which the section views look up their
 * data, so both must change together. The Describe methods apply to reading as well as saving,
 * which is why numbers get ranges there.
 */
#include "game/meta/profile/PublicProfileSections.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "game/meta/equipment/EquipmentPower.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"
#include "game/meta/profile/LocalProfileManager.h"
#include "game/meta/skins/artifacts/ArtifactSkinModule.h"
#include "game/meta/skins/heroes/HeroSkins.h"
#include "game/meta/skins/walls/WallSkins.h"
#include "game/meta/world/WorldManager.h"

namespace Entities::PublicProfile {

using Equipment::SocketedEquipmentManager;
using Level::ILevelableProfileManager;
using Orvo::Core::AGame;
using Profile::LocalProfileManager;
using Skins::SkinManager;
using WorldProgress::WorldManager;

// Stores one entry per cosmetic module that has something equipped. Entries carry the SaveID of
// their module, so the view finds them by id and their order doesn't matter.
class CosmeticsProfileProvider : public APublicProfileDataProviderOf<CosmeticsProfileData> {
public:
    std::string Key() const override { return "cosmetics"; }
    Section BuildData() const override {
        auto data = std::make_shared<CosmeticsProfileData>();
        auto* profile = AGame::Service<LocalProfileManager>();
        // Without the service the result is a section with no entries, not a null pointer.
        if (!profile) return data;
        for (const auto& module : profile->CosmeticModules()) {
            // A module with nothing equipped leaves no entry. The view then shows the default
            // cosmetic of that module.
            if (module && module->EquippedCosmetic()) data->EquippedCosmetics.push_back({module->SaveID(), module->EquippedCosmetic()});
        }
        return data;
    }
    void Register() override {
        WhenService<LocalProfileManager>([this](LocalProfileManager& profile) {
            for (const auto& module : profile.CosmeticModules()) {
                if (module) ListenTo(module->CosmeticChangedSignal);
            }
        });
    }
};

// Marks the section as changed when the equipment or the skins change. Skins count because heroes and walls change the hero's power.
void EquipmentProfileProvider::Register() {
    WhenService<SocketedEquipmentManager>([this](SocketedEquipmentManager& equipment) { ListenTo(equipment.EquipmentChangedSignal); });
    WhenService<SkinManager>([this](SkinManager& skins) {
        for (const auto& module : skins.SkinModules()) {
            if (module) ListenTo(module->SkinChangedSignal);
        }
    });
}
Section EquipmentProfileProvider::BuildData() const {
    auto data = std::make_shared<EquipmentProfileData>();
    auto* equipment = AGame::Service<SocketedEquipmentManager>();
    if (!equipment) return data;
    // The cast cuts off any fraction, so a power of 1520.9 is stored as 1520. If the power service
    // is missing, HeroPower stays 0 and the items are still added.
    if (auto* power = AGame::Service<Equipment::EquipmentPower>()) data->HeroPower = static_cast<int>(power->HeroPower().CurrentValue());
    // Adds one item per type, in the order of the type definitions. The view assigns items to its
    // displays by position, so skipping a type here would move the items after it to the wrong
    // display.
    for (auto* type : SocketedEquipmentManager::AllEquipmentTypeDefinitions()) {
        EquipmentItemProfileData item{type, equipment->GetEquipmentByType(*type).Level()};
        // The bonus and the rarity are enough, because the view rebuilds a gem from these two and
        // the type of the item that holds it.
        for (const auto* gem : equipment->GetEquippedGems(*type)) item.Gems.push_back({gem->BonusDefinition(), gem->Rarity()});
        data->Items.push_back(std::move(item));
    }
    return data;
}

// Lists the unlocked skins of a module with their stars. Slot isn't set here and keeps its default
// of 0.
static std::vector<GachaSkinEntryData> UnlockedSkinsOf(const Skins::AGachaSkinModule& module) {
    std::vector<GachaSkinEntryData> entries;
    for (auto* skin : module.GetAllGachaSkins()) {
        if (skin->IsUnlocked()) entries.push_back({skin, skin->StarLevel()});
    }
    return entries;
}

class GachaSkinsProfileProvider : public APublicProfileDataProviderOf<GachaSkinsProfileData> {
public:
    std::string Key() const override { return "gachaSkins"; }
    Section BuildData() const override {
        auto data = std::make_shared<GachaSkinsProfileData>();
        auto* skins = AGame::Service<SkinManager>();
        if (!skins) return data;
        if (auto* heroes = skins->TryGetModule<Skins::HeroSkinModule>()) {
            data->EquippedHero = heroes->EquippedSkin();
            data->Heroes = UnlockedSkinsOf(*heroes);
        }
        if (auto* walls = skins->TryGetModule<Skins::WallSkinModule>()) {
            data->EquippedWall = walls->EquippedSkin();
            data->Walls = UnlockedSkinsOf(*walls);
        }
        // The loop condition also tests the module, so nothing is added if it is missing. Empty
        // slots are skipped, and therefore each entry stores its slot number: with slots 0 and 2
        // filled, the list has two entries with Slot 0 and 2, and the view can still leave slot 1
        // empty.
        auto* artifacts = skins->TryGetModule<Skins::ArtifactSkinModule>();
        for (int slot = 0; artifacts && slot < artifacts->SlotCount(); ++slot) {
            if (auto* artifact = artifacts->GetEquippedInSlot(slot)) data->Artifacts.push_back({artifact, artifact->StarLevel(), slot});
        }
        return data;
    }
    void Register() override {
        WhenService<SkinManager>([this](SkinManager& skins) {
            for (const auto& module : skins.SkinModules()) {
                if (module) ListenTo(module->SkinChangedSignal);
            }
        });
    }
};

class StageProgressProfileProvider : public APublicProfileDataProviderOf<StageProgressProfileData> {
public:
    std::string Key() const override { return "stageProgress"; }
    Section BuildData() const override {
        auto data = std::make_shared<StageProgressProfileData>();
        auto* world = AGame::Service<WorldManager>();
        if (!world) return data;
        data->HighestStageNormal = world->GetHighestCompletedStageIndex(Level::StageDiffMode::Normal);
        data->HighestStageHard = world->GetHighestCompletedStageIndex(Level::StageDiffMode::Hard);
        // The level comes from a different service than the stages. If that service is missing,
        // the three level fields stay 0 and the stage indices are still sent.
        if (auto* profile = AGame::Service<ILevelableProfileManager>()) {
            data->PlayerLevel = profile->Level();
            data->CurrentExperience = profile->CurrentExperience();
            data->NextLevelExperience = profile->NextLevelRequiredExperience();
        }
        return data;
    }
    void Register() override {
        WhenService<WorldManager>([this](WorldManager& world) { ListenTo(world.WorldProgressChangedSignal); });
        WhenService<ILevelableProfileManager>([this](ILevelableProfileManager& profile) { ListenTo(profile.OnLevelChanged()); });
    }
};

// Limits numbers in the profiles of other players, because they can't be trusted.
static constexpr int Most = 1'000'000'000;

void CosmeticEntryData::Describe(Engine::TypeBuilder<CosmeticEntryData>& type) {
    // The saved name is written out and differs from the member's name. Changing this text would
    // change the saved format, while renaming the member doesn't.
    type.Saved("module", &CosmeticEntryData::ModuleId);
    type.Saved<&CosmeticEntryData::Cosmetic>();
}
void CosmeticsProfileData::Describe(Engine::TypeBuilder<CosmeticsProfileData>& type) {
    type.Saved("equipped", &CosmeticsProfileData::EquippedCosmetics);
}
void GemProfileData::Describe(Engine::TypeBuilder<GemProfileData>& type) {
    type.Saved("bonus", &GemProfileData::BonusDefinition);
    type.Saved<&GemProfileData::Rarity>();
}
void EquipmentItemProfileData::Describe(Engine::TypeBuilder<EquipmentItemProfileData>& type) {
    type.Saved<&EquipmentItemProfileData::Type>();
    type.Saved<&EquipmentItemProfileData::Level>().Between(0, 100'000);
    type.Saved<&EquipmentItemProfileData::Gems>();
}
void EquipmentProfileData::Describe(Engine::TypeBuilder<EquipmentProfileData>& type) {
    type.Saved<&EquipmentProfileData::HeroPower>().Between(0, Most);
    type.Saved<&EquipmentProfileData::Items>();
}
void GachaSkinEntryData::Describe(Engine::TypeBuilder<GachaSkinEntryData>& type) {
    type.Saved("def", &GachaSkinEntryData::Definition);
    type.Saved("stars", &GachaSkinEntryData::StarLevel).Between(0, 100);
    // There is no upper limit, because the view searches for the slot numbers it has. An entry
    // with a larger number is simply not found.
    type.Saved<&GachaSkinEntryData::Slot>().AtLeast(0);
}
void GachaSkinsProfileData::Describe(Engine::TypeBuilder<GachaSkinsProfileData>& type) {
    using Self = GachaSkinsProfileData;
    type.Saved<&Self::EquippedHero, &Self::EquippedWall, &Self::Heroes, &Self::Walls, &Self::Artifacts>();
}
void StageProgressProfileData::Describe(Engine::TypeBuilder<StageProgressProfileData>& type) {
    using Self = StageProgressProfileData;
    // The range starts at -1 because that means no completed stage. The view adds 1 to the index,
    // so -1 is shown as 0, and the largest value becomes 1,000,000,001, which still fits into a
    // 32-bit int.
    type.Saved("normal", &Self::HighestStageNormal).Between(-1, Most);
    type.Saved("hard", &Self::HighestStageHard).Between(-1, Most);
    type.Saved("level", &Self::PlayerLevel).Between(0, Most);
    type.Saved("exp", &Self::CurrentExperience).Between(0, Most);
    type.Saved("nextExp", &Self::NextLevelExperience).Between(0, Most);
}
// Three of these providers are defined in this source file and can't be named elsewhere, so this
// list is where they are passed to the type system. A new provider defined here has to be added as
// well.
static const Engine::Described<CosmeticsProfileProvider, EquipmentProfileProvider, GachaSkinsProfileProvider, StageProgressProfileProvider> described;

}  // namespace Entities::PublicProfile
