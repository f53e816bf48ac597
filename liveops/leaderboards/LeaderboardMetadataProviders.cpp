/*
 * Writes the player's avatar, equipped cosmetics and VIP data into leaderboard metadata. The two
 * cosmetic providers share ForEachCosmetic, which skips modules with nothing equipped. Without a
 * profile service they add no keys.
 */
#include "liveops/leaderboards/LeaderboardMetadataProviders.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "game/meta/profile/LocalProfileManager.h"
#include "liveops/vip/VipProfileSection.h"

namespace Entities::Leaderboards {

using Orvo::Core::AGame;
using Profile::LocalProfileManager;

static void ForEachCosmetic(auto&& call) {
    auto* profile = AGame::Service<LocalProfileManager>();
    if (!profile) return;
    for (const auto& module : profile->CosmeticModules()) {
        if (module && module->EquippedCosmetic()) call(*module, *module->EquippedCosmetic());
    }
}

void AvatarLeaderboardMetadataProvider::PopulateMetadata(LeaderboardMetadata& metadata) const {
    ForEachCosmetic([&](const auto& module, auto& cosmetic) {
        // Stores a serialized reference under one fixed key, while the provider below stores the
        // plain ID under the module's SaveID. CosmeticView looks for the plain ID first and then
        // for this key.
        if (Engine::Is<const Profile::AvatarCosmeticModule>(&module))
            metadata.SetValue(AVATAR_KEY, Engine::Ref<Profile::AProfileCosmeticDefinition>(&cosmetic));
    });
}

void PlayerCosmeticsLeaderboardMetadataProvider::PopulateMetadata(LeaderboardMetadata& metadata) const {
    ForEachCosmetic([&](const auto& module, auto& cosmetic) { metadata.SetText(module.SaveID(), cosmetic.UniqueID()); });
}

void VipLeaderboardMetadataProvider::PopulateMetadata(LeaderboardMetadata& metadata) const {
    PublicProfile::VipProfileData vip = PublicProfile::VipProfileData::OfPlayer();
    // Without VIP the key stays absent, and VipNameMetadataView then shows default VIP data.
    if (vip.Type != Vip::VipType::None) metadata.SetValue(VIP_KEY, vip);
}

static const Engine::Described<AvatarLeaderboardMetadataProvider, PlayerCosmeticsLeaderboardMetadataProvider, VipLeaderboardMetadataProvider>
    described;

}  // namespace Entities::Leaderboards
