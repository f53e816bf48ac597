#pragma once

#include "services/account/AAuthAdapter.h"

namespace Orvo::EngineGameServices {

class NameAndPasswordAuthData : public AAuthData {
public:
    NameAndPasswordAuthData(bool isAuthenticated, std::string username, std::string password, std::string current = "")
        : AAuthData(isAuthenticated), Username(std::move(username)), Password(std::move(password)), Current(std::move(current)) {}
    std::string Username, Password;
    std::string Current;  // that of the signed-in account, whose name or password is to be replaced
};

// What a LoginInfoWindow closes with; empty is what it doesn't ask for.
struct NameAndPassword {
    std::string Name, Password;
    std::string Current;  // the password that is replaced
};

// Needs no platform: the backend itself keeps a name and a password, by which the player finds his account on any device.
class NameAndPasswordAuthAdapter : public AAuthAdapterBaseOf<NameAndPasswordAuthData> {
public:
    static void Describe(Engine::TypeBuilder<NameAndPasswordAuthAdapter>& type);

    bool IsSupported() const override { return true; }
    bool HasIdentity() const override { return Identity().has_value(); }
    std::optional<std::string> Identity() const override;
    std::string AdapterName() const override { return "NameAndPassword"; }
    bool AsksPlayer() const override { return true; }
    // Forgets what the player has typed.
    void Terminate() override { _typed = nullptr; }
    // Signs in where somebody else has changed the name or the password, and replaces both.
    Engine::Task<EGSResponse<>> UndoChange();

protected:
    using AuthData = std::shared_ptr<NameAndPasswordAuthData>;
    Engine::Task<AuthData> Authenticate(bool automatic) override;
    Engine::Task<> SignInWithPlatform(AuthData authData, SignInOptions signInOptions) override;
    using AAuthAdapterBaseOf::LinkAccount;
    Engine::Task<> LinkAccount(AuthData authData, LinkOptions linkOptions) override;
    Engine::Task<> UnlinkFromPlatform(std::string password) override;

private:
    Engine::Ref<View::WindowDefinition> _loginInfoWindow, _changeWindow, _undoWindow;
    AuthData _typed;  // while he chooses which of two players he wants to be, and needn't type it again
};

}  // namespace Orvo::EngineGameServices
