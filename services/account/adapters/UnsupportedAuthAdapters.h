/*
 * Lets the game treat platforms that can't be used here like other adapters. For
 * AUnsupportedAuthAdapter, a subclass supplies a name, a provider and a reason: the provider
 * serves to find and remove a link, and the reason goes to the log. CrazyGamesAuthAdapter stands
 * apart from it, because its public operations, unlinking included, answer with a refusal.
 */
#pragma once

#include "services/account/AAuthAdapter.h"

// Platforms that this build doesn't support. Existing links to Game Center and EOS can still be removed.
namespace Orvo::EngineGameServices {

class AUnsupportedAuthAdapter : public AAuthAdapterBase {
public:
    bool IsSupported() const override { return false; }
    // Looked up although IsSupported() is false, so that an existing link can still be seen and
    // then removed.
    std::optional<std::string> Identity() const override { return LinkedIdentity(Provider()); }

protected:
    virtual std::string Provider() const = 0;
    virtual std::string Reason() const = 0;
    Engine::Task<AuthData> ObtainAuthData(bool automatic) override;
    // Signing in and linking have nothing to pass on, since ObtainAuthData yields no data.
    Engine::Task<> SignInWith(AuthData authData, SignInOptions signInOptions) override { co_return; }
    Engine::Task<> LinkWith(AuthData authData, LinkOptions linkOptions) override { co_return; }
    Engine::Task<> UnlinkFromPlatform(std::string password) override;
};

class AppleGameCenterAuthAdapter : public AUnsupportedAuthAdapter {
public:
    std::string AdapterName() const override { return "Apple Game Center"; }

protected:
    std::string Provider() const override { return "gcenter"; }
    std::string Reason() const override { return "Not supported (!USE_APPLE_GAME_KIT)"; }
};

class EOSOpenIDAuthAdapter : public AUnsupportedAuthAdapter {
public:
    static void Describe(Engine::TypeBuilder<EOSOpenIDAuthAdapter>& type);
    std::string AdapterName() const override { return "EOS OpenID"; }

protected:
    std::string Provider() const override { return _identityProviderName; }
    std::string Reason() const override { return "Not supported (!USE_EPIC_ONLINE_SERVICES)"; }

private:
    // Used both to find a link and to remove it, so it must equal the provider name under which
    // the backend keeps existing links.
    std::string _identityProviderName = "oidc-eos";
};

class CrazyGamesAuthAdapter : public AAuthAdapterBase {
public:
    // UserID and SetUserID share this key; changing it would lose the IDs that are already stored.
    static constexpr const char* USER_ID_KEY = "CrazyGames.CurrentUserID";

    bool IsSupported() const override { return false; }
    // Identity() below returns an optional that holds a value whatever is stored, so whether an
    // identity exists has to be answered here.
    bool HasIdentity() const override { return false; }
    std::optional<std::string> Identity() const override { return UserID(); }
    bool IsAuthenticated() const override { return false; }
    std::string AdapterName() const override { return "Crazy Games"; }
    static std::string UserID();
    static void SetUserID(const std::string& userID);

    Engine::Task<EGSResponse<>> SignIn(SignInOptions signInOptions) override { return Refuse(); }
    Engine::Task<EGSResponse<>> LinkAccount(LinkOptions linkOptions) override { return Refuse(); }
    Engine::Task<EGSResponse<>> UnlinkAccount(std::string password) override { return Refuse(); }

private:
    Engine::Task<EGSResponse<>> Refuse() const;
    // The public operations above already end in Refuse(), so these steps have no work to do.
    Engine::Task<AuthData> ObtainAuthData(bool automatic) override { co_return nullptr; }
    Engine::Task<> SignInWith(AuthData authData, SignInOptions signInOptions) override { co_return; }
    Engine::Task<> LinkWith(AuthData authData, LinkOptions linkOptions) override { co_return; }
    Engine::Task<> UnlinkFromPlatform(std::string password) override { co_return; }
};

}  // namespace Orvo::EngineGameServices
