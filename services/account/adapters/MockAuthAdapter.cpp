/*
 * Imitates a platform login with nothing real behind it: flags and a delay decide how each step
 * turns out. Authenticate produces a token or a failed result, and SignInWithPlatform and
 * LinkAccount then either throw a simulated backend error or finish. Linking saves the mock user
 * ID in the preferences, Identity reads it back and unlinking deletes it, so the simulated link
 * doesn't depend on the life of this object.
 */
#include "services/account/adapters/MockAuthAdapter.h"

#include <nlohmann/json.hpp>

#include "engine/callbacks/Busy.h"
#include "engine/content/Preferences.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/platform/PlatformUtils.h"
#include "framework/core/text/Debug.h"
#include "framework/saving/Crypt.h"

namespace Orvo::EngineGameServices {

namespace Preferences = Engine::Preferences;
using Engine::Task;

static constexpr const char* SupportedKey = "MockAuthIsSupported";
static constexpr const char* IdentityKey = "MockAuthIdentity";

// The default of 1 makes the adapter supported until SetIsSupported(false) has stored a 0. A
// release build answers false before the preference is even read.
bool MockAuthAdapter::IsSupported() const { return !Utils::PlatformUtils::IsReleaseBuild() && Preferences::GetInt(SupportedKey, 1) == 1; }

void MockAuthAdapter::SetIsSupported(bool isSupported) {
    Preferences::SetInt(SupportedKey, isSupported);
    Preferences::Save();
}

std::optional<std::string> MockAuthAdapter::Identity() const {
    std::string saved = Preferences::GetString(IdentityKey);
    // A stored ID alone isn't enough: unless IsAuthenticated() holds, the result is nullopt even
    // if a link was saved.
    return IsAuthenticated() && !saved.empty() ? std::optional(saved) : std::nullopt;
}

// Builds a string in the form of a JSON Web Token. Its signature isn't valid.
std::string MockAuthAdapter::GenerateMockToken() const {
    auto now = std::chrono::duration_cast<std::chrono::seconds>(std::chrono::system_clock::now().time_since_epoch()).count();
    Engine::Json header = {{"alg", "HS256"}, {"typ", "JWT"}}, payload = {{"sub", _mockUserId}, {"iat", now}};
    return Saving::ToBase64(header.dump()) + "." + Saving::ToBase64(payload.dump()) + "." + Saving::ToBase64("mock_signature");
}

Task<MockAuthAdapter::AuthData> MockAuthAdapter::Authenticate(bool) {
    if (IsCurrentlyAuthenticating) {
        Debug::LogWarning("[MockAuthAdapter] Already authenticating, ignoring new request", this);
        co_return std::make_shared<MockAuthData>(false, "");
    }
    // Holds the flag until the coroutine ends, across the wait below, so that a second call in the
    // meantime gets the failed result above.
    Engine::Busy authenticating(IsCurrentlyAuthenticating);
    // The wait comes before the outcome is chosen, so a simulated failure takes as long as a
    // success. A delay of 0 or less skips it.
    if (SimulateDelaySeconds > 0) co_await Engine::Seconds(SimulateDelaySeconds);
    if (SimulateAuthFailure) Debug::LogWarning("[MockAuthAdapter] Simulated authentication failure", this);
    co_return SimulateAuthFailure ? std::make_shared<MockAuthData>(false, "") : std::make_shared<MockAuthData>(true, GenerateMockToken());
}

Task<> MockAuthAdapter::SignInWithPlatform(AuthData authData, SignInOptions) {
    // Needs a non-null authData. This check comes first, so a failed authentication gives
    // InvalidParameters even if SimulateAlreadySignedIn is set too.
    if (!authData->IsAuthenticated()) throw RequestFailedError(BackendError::InvalidParameters, "Mock authentication data is not valid");
    if (SimulateAlreadySignedIn) throw RequestFailedError(BackendError::InvalidUserState, "Simulated already signed in error");
    co_return;
}

Task<> MockAuthAdapter::LinkAccount(AuthData, LinkOptions linkOptions) {
    if (SimulateAccountAlreadyLinked && !linkOptions.ForceLink) {
        throw RequestFailedError(BackendError::AccountAlreadyLinked, "Simulated account already linked error");
    }
    // Reached only if no conflict was thrown, so a refused link stores nothing. The ID is saved
    // before the delay, not after it.
    Preferences::SetString(IdentityKey, _mockUserId);
    Preferences::Save();
    if (SimulateDelaySeconds > 0) co_await Engine::Seconds(SimulateDelaySeconds);
}

Task<> MockAuthAdapter::UnlinkFromPlatform(std::string password) {
    Preferences::Delete(IdentityKey);
    Preferences::Save();
    ForgetAuthData();
    co_return;
}

void MockAuthAdapter::Describe(Engine::TypeBuilder<MockAuthAdapter>& type) {
    using Self = MockAuthAdapter;
    type.Base<AAuthAdapterBase>();
    type.Fields<&Self::SimulateAuthFailure, &Self::SimulateAccountAlreadyLinked, &Self::SimulateAlreadySignedIn, &Self::SimulateDelaySeconds,
                &Self::_mockUserId>();
}

}  // namespace Orvo::EngineGameServices
