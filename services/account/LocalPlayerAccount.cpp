/*
 * Keeps the player's name in the device's Preferences, for a game without an account server. The
 * name key is missing until ChangePlayerName writes it; until then PlayerName returns the
 * fallback.
 */
#include "services/account/LocalPlayerAccount.h"

#include "engine/content/Preferences.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/game/IOrvoUserIDProvider.h"

namespace Orvo::Accounts {

using Engine::Preferences;

static constexpr const char* NameKey = "LocalAccountName";

std::string LocalPlayerAccount::LocalId() {
    auto* user = Core::AGame::Service<UserIdentification::IOrvoUserIDProvider>();
    return user ? user->GetOrvoUserID() : "local";
}

// Tests for the key, not its value, so a player who chooses the fallback name still counts as
// having changed it.
bool LocalPlayerAccount::HasChangedName() const { return Preferences::Has(NameKey); }
std::string LocalPlayerAccount::PlayerName() const { return Preferences::GetString(NameKey, FallBackUserName()); }

Engine::Task<bool> LocalPlayerAccount::ChangePlayerName(std::string name) {
    Preferences::SetString(NameKey, name);
    Preferences::Save();
    // Dispatched after the write, so that listeners who call PlayerName already get the new name.
    _nameChanged.Dispatch(name);
    co_return true;
}

void LocalPlayerAccount::Describe(Engine::TypeBuilder<LocalPlayerAccount>& type) { type.Base<Core::ABaseServiceManager>(); }
static const Engine::Described<LocalPlayerAccount> described;

}  // namespace Orvo::Accounts
