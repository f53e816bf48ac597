#include "framework/stats/unlockables/PlayerIdRequirement.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"

namespace Entities::Utils {

using Orvo::Core::AGame;

void PlayerIdRequirement::RegisterListeners() {
    if (AGame::IsServiceRegistered<IOrvoUserIDProvider>()) return;
    AGame::AddOnServiceCallback<IOrvoUserIDProvider>({this, &PlayerIdRequirement::OnPlayerKnown});
}

void PlayerIdRequirement::UnregisterListeners() {
    AGame::RemoveOnServiceCallback<IOrvoUserIDProvider>({this, &PlayerIdRequirement::OnPlayerKnown});
}

bool PlayerIdRequirement::GetValue() const {
    auto* provider = AGame::Service<IOrvoUserIDProvider>();
    std::string id = provider ? provider->GetOrvoUserID() : "";
    return !id.empty() && std::ranges::find(_playerIds, id) != _playerIds.end();
}

void PlayerIdRequirement::Describe(Engine::TypeBuilder<PlayerIdRequirement>& type) {
    type.SaveName("PlayerIdRequirement").Base<ABoolRequirement>();
    type.Both<&PlayerIdRequirement::_playerIds>();
}
static const Engine::Described<PlayerIdRequirement> described;

}  // namespace Entities::Utils
