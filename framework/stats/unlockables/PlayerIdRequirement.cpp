/*
 * Makes a condition of a list of player IDs. GetValue reads the ID from the provider service at
 * every evaluation and keeps no copy, so its result follows the service.
 */
#include "framework/stats/unlockables/PlayerIdRequirement.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/game/IOrvoUserIDProvider.h"

namespace Entities::Utils {

using Orvo::Core::AGame;
using Orvo::UserIdentification::IOrvoUserIDProvider;

void PlayerIdRequirement::RegisterListeners() { WhenService<IOrvoUserIDProvider>(); }

bool PlayerIdRequirement::GetValue() const {
    auto* provider = AGame::Service<IOrvoUserIDProvider>();
    std::string id = provider ? provider->GetOrvoUserID() : "";
    // Without the check for an empty ID, an empty entry in _playerIds would match while no
    // provider exists.
    return !id.empty() && std::ranges::find(_playerIds, id) != _playerIds.end();
}

void PlayerIdRequirement::Describe(Engine::TypeBuilder<PlayerIdRequirement>& type) {
    type.SaveName("PlayerIdRequirement").Base<ABoolRequirement>();
    type.Both<&PlayerIdRequirement::_playerIds>();
}

}  // namespace Entities::Utils
