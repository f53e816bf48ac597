#pragma once

#include "services/account/AAuthAdapter.h"

namespace Orvo::EngineGameServices {

class MockAuthData : public AAuthData {
public:
    MockAuthData(bool isAuthenticated, std::string token) : AAuthData(isAuthenticated), Token(std::move(token)) {}
    std::string Token;
};

// Simulates a platform to test how the game handles one. Only development builds support it, and it never signs in to an account.
class MockAuthAdapter : public AAuthAdapterBaseOf<MockAuthData> {
public:
    static void Describe(Engine::TypeBuilder<MockAuthAdapter>& type);

    bool IsSupported() const override;
    static void SetIsSupported(bool isSupported);
    std::optional<std::string> Identity() const override;
    std::string AdapterName() const override { return "Mock Adapter"; }

    bool SimulateAuthFailure = false;
    bool SimulateAccountAlreadyLinked = false;  // ignored if LinkOptions::ForceLink is set
    bool SimulateAlreadySignedIn = false;
    float SimulateDelaySeconds = 1;

protected:
    using AuthData = std::shared_ptr<MockAuthData>;
    Engine::Task<AuthData> Authenticate(bool automatic) override;
    Engine::Task<> SignInWithPlatform(AuthData authData, SignInOptions signInOptions) override;
    using AAuthAdapterBaseOf::LinkAccount;
    Engine::Task<> LinkAccount(AuthData authData, LinkOptions linkOptions) override;
    Engine::Task<> UnlinkFromPlatform(std::string password) override;

private:
    std::string GenerateMockToken() const;
    std::string _mockUserId = "mock_user_12345";
};

}  // namespace Orvo::EngineGameServices
