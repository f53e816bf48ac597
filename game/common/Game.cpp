/*
 * Gives the rest of the game access to its saved variables: the vibration setting, the open count
 * and the played versions. The vibration functions are static and cope with a missing instance,
 * whereas the others need a Game object.
 */
#include "game/common/Game.h"

#include "engine/types/Type.h"
#include "framework/core/platform/PlatformUtils.h"
#include "framework/core/versions/GameVersion.h"

namespace Entities::Global {

void Game::Describe(Engine::TypeBuilder<Game>& type) {
    type.Base<AGame>();
    type.Fields<&Game::_appOpenCountVariable, &Game::_playedVersionsVariable, &Game::_toggleVibrationsVariable>();
}

bool Game::VibrationsEnabled() {
    Game* game = HasInstance() ? Instance() : nullptr;  // null while the game reboots
    return game && game->_toggleVibrationsVariable->GetValue();
}

// Without an instance, the new value is dropped rather than kept for later.
void Game::SetVibrationsEnabled(bool enabled) {
    if (HasInstance()) Instance()->_toggleVibrationsVariable->SetValue(enabled);
}

int Game::AppOpenCount() const { return _appOpenCountVariable->GetValue(); }
void Game::SetAppOpenCount(int count) { _appOpenCountVariable->SetValue(count, Orvo::Saving::DirtyFlag::OnEndOfFrame); }

bool Game::HasPlayedVersion(const Version& version, Version::Category precision) {
    return _playedVersionsVariable->HasPlayedVersion(version, precision);
}

// Also true on the first open after an update, because HasPlayedVersion compares down to the build
// by default.
bool Game::IsFirstOpenInCurrentVersion() { return IsFirstOpen() || !HasPlayedVersion(GetGameVersion()->GetVersion()); }

std::string Game::InitializePlatformInfo() { return AGame::InitializePlatformInfo() + (Orvo::Utils::GooglePlayGamesOnPC::IsOnPC() ? "|GPGPC" : ""); }

}  // namespace Entities::Global
