#include "services/account/adapters/NameAndPasswordAuthAdapter.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"

namespace Orvo::EngineGameServices {

using Engine::Task;

static ABackend& Client() { return Core::AGame::The<ABackend>(); }
static PlatformProof Proof(const NameAndPasswordAuthData& data) { return {PlatformProof::NameAndPassword, data.Username, data.Password}; }

Task<NameAndPasswordAuthAdapter::AuthData> NameAndPasswordAuthAdapter::Authenticate(bool) {
    if (_enteredLogin) co_return _enteredLogin;
    View::WindowReturnData answer = co_await DisplayWindow((HasIdentity() ? _changeWindow : _loginInfoWindow).Get());
    const auto* typed = answer.TryCastResult<NameAndPassword>();
    if (!typed) co_return nullptr;  // the player cancelled
    co_return std::make_shared<NameAndPasswordAuthData>(true, typed->Name, typed->Password, typed->CurrentPassword);
}

Task<EGSResponse<>> NameAndPasswordAuthAdapter::UndoChange() {
    View::WindowReturnData answer = co_await DisplayWindow(_undoWindow.Get());
    const auto* typed = answer.TryCastResult<NameAndPassword>();
    if (!typed) co_return EGSResponse<>::GetInvalidResponse("Player Auth Failed");
    ActionProgressOverlay::ActionProgress progress(Overlay(), "SignIn_" + AdapterName(), AccountProgressText("SigningIn"));
    PlatformProof proof{PlatformProof::NameAndPassword, typed->Name, typed->Password, typed->CurrentPassword};
    co_return co_await ToResponse(Client().SignInWithPlatform(std::move(proof), {.CreateAccount = false}));
}

Task<> NameAndPasswordAuthAdapter::SignInWithPlatform(AuthData authData, SignInOptions signInOptions) {
    return Client().SignInWithPlatform(Proof(*authData), signInOptions);
}

Task<> NameAndPasswordAuthAdapter::LinkAccount(AuthData authData, LinkOptions linkOptions) {
    try {
        linkOptions.Password = authData->CurrentPassword;
        co_await Client().LinkWithPlatform(Proof(*authData), std::move(linkOptions));
    } catch (const RequestFailedError& error) {
        if (error.ErrorCode == BackendError::AccountAlreadyLinked) _enteredLogin = authData;
        throw;
    }
}

Task<> NameAndPasswordAuthAdapter::UnlinkFromPlatform(std::string password) {
    return Client().UnlinkPlatform(PlatformProof::NameAndPassword, std::move(password));
}

Task<CloudSave::CloudSaveItems> NameAndPasswordAuthAdapter::LoadOwnersItems(CloudSave::CloudSaveKeys keys) {
    if (!_enteredLogin) co_return CloudSave::CloudSaveItems();
    co_return co_await Client().LoadItemsOf(Proof(*_enteredLogin), std::move(keys));
}

void NameAndPasswordAuthAdapter::Describe(Engine::TypeBuilder<NameAndPasswordAuthAdapter>& type) {
    type.Base<AAuthAdapterBase>();
    using Self = NameAndPasswordAuthAdapter;
    type.Field<&Self::_loginInfoWindow>().Needed("Login Info Window is not assigned.");
    type.Field<&Self::_changeWindow>().Needed();
    type.Field<&Self::_undoWindow>().Needed();
}

}  // namespace Orvo::EngineGameServices
