#pragma once

#include "services/account/AAuthAdapter.h"

namespace Orvo::EngineGameServices {

class NameAndPasswordAuthData : public AAuthData {
public:
    NameAndPasswordAuthData(bool isAuthenticated, std::string username, std::string password)
        : AAuthData(isAuthenticated), Username(std::move(username)), Password(std::move(password)) {}
    std::string Username, Password;
};

// What the login window closes with.
struct NameAndPassword {
    std::string Name, Password;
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
    // Forgets what he typed.
    void Terminate() override { _typed = nullptr; }

protected:
    using AuthData = std::shared_ptr<NameAndPasswordAuthData>;
    Engine::Task<AuthData> Authenticate(bool automatic) override;
    Engine::Task<> SignInWithPlatform(AuthData authData, SignInOptions signInOptions) override;
    using AAuthAdapterBaseOf::LinkAccount;
    Engine::Task<> LinkAccount(AuthData authData, LinkOptions linkOptions) override;
    Engine::Task<> UnlinkFromPlatform() override;

private:
    Engine::Ref<View::WindowDefinition> _loginInfoWindow;
    AuthData _typed;  // while he chooses which of two players he wants to be, and needn't type it again
};

}  // namespace Orvo::EngineGameServices
