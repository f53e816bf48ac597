/*
 * Supplies the level from the profile manager as the compared value and listens to that manager's
 * level changes.
 */
#include "game/meta/profile/ProfileLevelRequirement.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "game/level/fight/towers/ILevelableProfileManager.h"

namespace Entities::Profile {

using Level::ILevelableProfileManager;
using Orvo::Core::AGame;

void ProfileLevelRequirement::RegisterListeners() {
    WhenService<ILevelableProfileManager>([this](ILevelableProfileManager& profile) { ListenTo(profile.OnLevelChanged()); });
}
std::optional<int> ProfileLevelRequirement::TryGetValue() const {
    auto* profile = AGame::Service<ILevelableProfileManager>();
    // Without a manager the result is empty rather than 0, so an unknown level can be told from a
    // real one.
    return profile ? std::optional(profile->Level()) : std::nullopt;
}

void ProfileLevelRequirement::Describe(Engine::TypeBuilder<ProfileLevelRequirement>& type) {
    type.SaveName("ProfileLvlReq").Base<AProfileLevelRequirement>();
}

}  // namespace Entities::Profile
