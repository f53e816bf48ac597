#pragma once

#include "services/account/AAuthAdapter.h"

namespace Orvo::EngineGameServices {

class NameAndPasswordAuthData : public AAuthData {
public:
    NameAndPasswordAuthData(bool isAuthenticated, std::string username, std::string password, std::string current = "")
        : AAuthData(isAuthenticated), Username(std::move(username)), Password(std::move(password)), CurrentPassword(std::move(current)) {}
    std::string Username, Password;
    std::string CurrentPassword;  // the current password of the account whose name or password changes
};

// The result of a LoginInfoWindow. Fields that the window doesn't show are empty. If the backend refuses the password as too common, the window opens again
// with this result as its context, and asks for another password.
struct NameAndPassword {
    std::string Name, Password;
    std::string CurrentPassword;  // the current password, or the previous one if a change is undone
};

// Identifies the player by a name and a password that the backend stores. It works on any device.
class NameAndPasswordAuthAdapter : public AAuthAdapterBaseOf<NameAndPasswordAuthData> {
public:
    static void Describe(Engine::TypeBuilder<NameAndPasswordAuthAdapter>& type);

    bool IsSupported() const override { return true; }
    std::optional<std::string> Identity() const override { return LinkedIdentity(PlatformProof::NameAndPassword); }
    std::string AdapterName() const override { return "NameAndPassword"; }
    bool AsksPlayer() const override { return true; }
    // Forgets what the player has typed.
    void Terminate() override { _enteredLogin = nullptr; }
    // Signs in to an account whose name or password somebody else has changed, and sets new ones.
    Engine::Task<EGSResponse<>> UndoChange();
    Engine::Task<CloudSave::CloudSaveItems> LoadOwnersItems(CloudSave::CloudSaveKeys keys) override;
    Engine::Task<EGSResponse<>> LinkAccount(LinkOptions linkOptions) override;

protected:
    using AuthData = std::shared_ptr<NameAndPasswordAuthData>;
    Engine::Task<AuthData> Authenticate(bool automatic) override;
    Engine::Task<> SignInWithPlatform(AuthData authData, SignInOptions signInOptions) override;
    Engine::Task<> LinkAccount(AuthData authData, LinkOptions linkOptions) override;
    Engine::Task<> UnlinkFromPlatform(std::string password) override;

private:
    Engine::Ref<View::WindowDefinition> _loginInfoWindow, _changeWindow, _undoWindow;
    AuthData _enteredLogin;  // kept while the player chooses between two accounts, so that it needn't be typed twice
    Core::Param _refused;    // the login whose password was refused, until the window opens again
};

}  // namespace Orvo::EngineGameServices
