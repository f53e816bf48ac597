/*
 * Gives adapters of unsupported platforms their behaviour: asking for authentication data logs the
 * reason and yields none, while unlinking still goes to the backend under the provider's name. The
 * Crazy Games adapter refuses to sign in, link or unlink, and only keeps a user ID in the
 * preferences.
 */
#include "services/account/adapters/UnsupportedAuthAdapters.h"

#include "engine/content/Preferences.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"

namespace Orvo::EngineGameServices {

namespace Preferences = Engine::Preferences;
using Engine::Task;

Task<AAuthAdapterBase::AuthData> AUnsupportedAuthAdapter::ObtainAuthData(bool) {
    Debug::LogError(LogHeader() + " " + Reason(), this);
    co_return nullptr;
}

Task<> AUnsupportedAuthAdapter::UnlinkFromPlatform(std::string password) {
    return Core::AGame::The<ABackend>().UnlinkPlatform(Provider(), std::move(password));
}

std::string CrazyGamesAuthAdapter::UserID() { return Preferences::GetString(USER_ID_KEY); }
void CrazyGamesAuthAdapter::SetUserID(const std::string& userID) {
    Preferences::SetString(USER_ID_KEY, userID);
    Preferences::Save();
}

Task<EGSResponse<>> CrazyGamesAuthAdapter::Refuse() const {
    static constexpr const char* reason = "Not supported !(ENGINE_WEBGL && CRAZY_GAMES)";
    Debug::LogError(LogHeader() + " " + reason, this);
    // The response carries the same text as the log, so the caller learns the reason too.
    co_return EGSResponse<>::GetInvalidResponse(reason);
}

void EOSOpenIDAuthAdapter::Describe(Engine::TypeBuilder<EOSOpenIDAuthAdapter>& type) {
    type.Base<AAuthAdapterBase>();
    type.Field<&EOSOpenIDAuthAdapter::_identityProviderName>();
}
static const Engine::Described<AppleGameCenterAuthAdapter, CrazyGamesAuthAdapter> described;

}  // namespace Orvo::EngineGameServices
