#include "framework/core/versions/GameVersionDisplay.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"

namespace Orvo::Core {

void GameVersionDisplay::OnCreate() {
    Component::OnCreate();
    if (!_versionText) _versionText = GetComponent<Engine::Text>();
}

void GameVersionDisplay::OnStart() {
    Component::OnStart();
    AGame* game = _useCurrentVersion && AGame::HasInstance() ? AGame::Instance() : nullptr;
    const GameVersion* version = game ? game->GetGameVersion() : _version.Get();
    SetVersion(version ? version->GetVersion() : Version());
}

void GameVersionDisplay::SetVersion(const Version& version) { _versionText->SetText(version.GetString(_versionFormat)); }

void GameVersionDisplay::Describe(Engine::TypeBuilder<GameVersionDisplay>& type) {
    type.Fields<&GameVersionDisplay::_versionText, &GameVersionDisplay::_versionFormat, &GameVersionDisplay::_useCurrentVersion,
                &GameVersionDisplay::_version>();
}

}  // namespace Orvo::Core
