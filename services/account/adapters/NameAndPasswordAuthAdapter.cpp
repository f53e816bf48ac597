/*
 * Gets a name and a password from the player through a window and hands them to the backend as a
 * proof. The protected LinkAccount sorts the backend's refusals into two fields: _enteredLogin,
 * which the next Authenticate returns without a window, and _refused, which the next window gets
 * as its context. The public LinkAccount repeats the attempt while the password is refused as too
 * common. UndoChange has its own window and loop, and uses neither field.
 */
#include "services/account/adapters/NameAndPasswordAuthAdapter.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"

namespace Orvo::EngineGameServices {

using Engine::Task;

static ABackend& Client() { return Core::AGame::The<ABackend>(); }
static PlatformProof Proof(const NameAndPasswordAuthData& data) { return {PlatformProof::NameAndPassword, data.Username, data.Password}; }

Task<NameAndPasswordAuthAdapter::AuthData> NameAndPasswordAuthAdapter::Authenticate(bool) {
    // A login kept after AccountAlreadyLinked is reused here, until Terminate() or a password
    // refused as too common clears it.
    if (_enteredLogin) co_return _enteredLogin;
    // A player who already has a login gets the window for changing it. The exchange empties
    // _refused, so that a refused login is passed to one window only.
    View::WindowReturnData answer = co_await DisplayWindow((HasIdentity() ? _changeWindow : _loginInfoWindow).Get(), std::exchange(_refused, {}));
    const auto* typed = answer.TryCastResult<NameAndPassword>();
    if (!typed) co_return nullptr;  // the player cancelled
    co_return std::make_shared<NameAndPasswordAuthData>(true, typed->Name, typed->Password, typed->CurrentPassword);
}

Task<EGSResponse<>> NameAndPasswordAuthAdapter::UndoChange() {
    // The first window opens without a context, because refused is filled only after a
    // PasswordTooCommon response. Any other response ends the loop, success included.
    for (Core::Param refused;;) {
        View::WindowReturnData answer = co_await DisplayWindow(_undoWindow.Get(), refused);
        const auto* typed = answer.TryCastResult<NameAndPassword>();
        if (!typed) co_return EGSResponse<>::GetInvalidResponse("Player Auth Failed");
        ActionProgressOverlay::ActionProgress progress(Overlay(), "SignIn_" + AdapterName(), AccountProgressText("SigningIn"));
        PlatformProof proof{PlatformProof::NameAndPassword, typed->Name, typed->Password, typed->CurrentPassword};
        // The change concerns an existing account, so a name that the backend doesn't know must
        // not create a new one.
        EGSResponse<> response = co_await ToResponse(Client().SignInWithPlatform(std::move(proof), {.CreateAccount = false}));
        if (response.ErrorCode != BackendError::PasswordTooCommon) co_return response;
        refused = *typed;
    }
}

Task<> NameAndPasswordAuthAdapter::SignInWithPlatform(AuthData authData, SignInOptions signInOptions) {
    return Client().SignInWithPlatform(Proof(*authData), signInOptions);
}

// Asks for another password as long as the backend refuses it as too common.
Task<EGSResponse<>> NameAndPasswordAuthAdapter::LinkAccount(LinkOptions linkOptions) {
    for (;;) {
        EGSResponse<> response = co_await AAuthAdapterBaseOf::LinkAccount(linkOptions);
        if (response.ErrorCode != BackendError::PasswordTooCommon) co_return response;
        linkOptions.ForceLink = false;  // the player may enter the name of an account that hasn't been compared yet
    }
}

Task<> NameAndPasswordAuthAdapter::LinkAccount(AuthData authData, LinkOptions linkOptions) {
    try {
        // The proof carries the new password, so the current one has to travel separately in the
        // options.
        linkOptions.Password = authData->CurrentPassword;
        co_await Client().LinkWithPlatform(Proof(*authData), std::move(linkOptions));
    } catch (const RequestFailedError& error) {
        if (error.ErrorCode == BackendError::AccountAlreadyLinked) _enteredLogin = authData;
        if (error.ErrorCode == BackendError::PasswordTooCommon) {
            // Without this, the retry in the public LinkAccount would get the same refused login
            // from Authenticate again, and no window would open to ask for another.
            _enteredLogin = nullptr;
            _refused = NameAndPassword{authData->Username, authData->Password, authData->CurrentPassword};
        }
        // The fields only prepare the next attempt; the caller still has to learn the error code.
        throw;
    }
}

Task<> NameAndPasswordAuthAdapter::UnlinkFromPlatform(std::string password) {
    return Client().UnlinkPlatform(PlatformProof::NameAndPassword, std::move(password));
}

Task<CloudSave::CloudSaveItems> NameAndPasswordAuthAdapter::LoadOwnersItems(CloudSave::CloudSaveKeys keys) {
    // Only a login kept from an earlier link attempt can prove access to the other account.
    // Without one, the result is empty.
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
