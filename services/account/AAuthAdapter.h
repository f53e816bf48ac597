#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/ui/widgets/overlay/IActionProgressOverlay.h"
#include "framework/ui/window/DialogWindow.h"
#include "services/cloud/backend/ABackend.h"

namespace Orvo::EngineGameServices {

// A platform by which a player can be known: what proves who he is there leads to his account from any device.
class IAuthAdapter {
public:
    virtual ~IAuthAdapter() = default;
    virtual bool IsSupported() const = 0;
    virtual bool HasIdentity() const = 0;  // whether the signed-in player's account is linked to it
    virtual Engine::Task<> Prepare() = 0;
    virtual void Terminate() = 0;
    virtual Engine::Task<EGSResponse<>> UnlinkAccount(std::string password) = 0;  // the account's current one
    virtual Engine::Task<EGSResponse<>> SignIn(SignInOptions signInOptions) = 0;
    virtual Engine::Task<EGSResponse<>> LinkAccount(LinkOptions linkOptions) = 0;
};

// What a player chose whose platform account belongs to another player already.
enum class AccountChoice { None, SwitchPlayer, TakeOver };

// One sheet for each platform.
class AAuthAdapter : public Core::EnhancedDataSheet, public IAuthAdapter {
public:
    static void Describe(Engine::TypeBuilder<AAuthAdapter>& type);

    bool HasIdentity() const override { return false; }
    virtual std::optional<std::string> Identity() const = 0;
    virtual bool IsAuthenticated() const = 0;
    virtual std::string AdapterName() const = 0;
    virtual const VisualPresets::VisualPresetBundle& VisualPreset() const = 0;
    virtual Engine::Task<AccountChoice> SelectLinkAccountOption() = 0;
    Engine::Task<> Prepare() override { co_return; }
    void Terminate() override {}
    // Whether he has to type something first, and so isn't asked when the game starts for the first time.
    virtual bool AsksPlayer() const { return false; }
    bool AllowUnlinking() const { return _allowUnlinking; }

    bool IsCurrentlyAuthenticating = false;
    bool IsCurrentlyLinking = false;

private:
    bool _allowUnlinking = false;
};

// How the platform answered. Each adapter adds its proof.
class AAuthData {
public:
    explicit AAuthData(bool isAuthenticated = false) : _isAuthenticated(isAuthenticated) {}
    virtual ~AAuthData() = default;
    bool IsAuthenticated() const { return _isAuthenticated; }

private:
    bool _isAuthenticated;
};

// Signs in, links and unlinks in the same way for all platforms. Nothing throws, and one link runs at a time.
class AAuthAdapterBase : public AAuthAdapter {
public:
    static void Describe(Engine::TypeBuilder<AAuthAdapterBase>& type);

    Engine::Task<EGSResponse<>> SignIn(SignInOptions signInOptions) override;
    Engine::Task<EGSResponse<>> LinkAccount(LinkOptions linkOptions) override;
    Engine::Task<EGSResponse<>> UnlinkAccount(std::string password) override { return Answer(UnlinkFromPlatform(std::move(password))); }

    const VisualPresets::VisualPresetBundle& VisualPreset() const override { return _adapterVisualPreset; }
    Engine::Task<AccountChoice> SelectLinkAccountOption() override;
    bool IsAuthenticated() const override { return _authData && _authData->IsAuthenticated(); }

protected:
    using AuthData = std::shared_ptr<AAuthData>;
    // What each platform does in its own way. The first may give none.
    virtual Engine::Task<AuthData> ObtainAuthData(bool automatic) = 0;
    virtual Engine::Task<> SignInWith(AuthData authData, SignInOptions signInOptions) = 0;
    virtual Engine::Task<> LinkWith(AuthData authData, LinkOptions linkOptions) = 0;
    virtual Engine::Task<> UnlinkFromPlatform(std::string password) = 0;

    void ForgetAuthData() { _authData = nullptr; }
    static ActionProgressOverlay::AActionProgressOverlayMediator* Overlay();
    std::string LogHeader() const;

private:
    // False when the platform doesn't know him.
    Engine::Task<bool> RunAuthentication();

    Engine::Ref<View::WindowDefinition> _dialogWindow;
    Engine::Ref<View::DialogSetup> _alreadyLinkedDialogSetup;
    VisualPresets::VisualPresetBundle _adapterVisualPreset;
    AuthData _authData;
};

// With its proof as what it is:
//
//     class MockAuthAdapter : public AAuthAdapterBaseOf<MockAuthData> { ... };
template <class TAuthData>
class AAuthAdapterBaseOf : public AAuthAdapterBase {
public:
    using AAuthAdapterBase::LinkAccount;

protected:
    virtual Engine::Task<std::shared_ptr<TAuthData>> Authenticate(bool automatic) = 0;
    virtual Engine::Task<> SignInWithPlatform(std::shared_ptr<TAuthData> authData, SignInOptions signInOptions) = 0;
    virtual Engine::Task<> LinkAccount(std::shared_ptr<TAuthData> authData, LinkOptions linkOptions) = 0;

private:
    Engine::Task<AuthData> ObtainAuthData(bool automatic) override { co_return co_await Authenticate(automatic); }
    Engine::Task<> SignInWith(AuthData data, SignInOptions options) override { return SignInWithPlatform(std::static_pointer_cast<TAuthData>(data), options); }
    Engine::Task<> LinkWith(AuthData data, LinkOptions options) override { return LinkAccount(std::static_pointer_cast<TAuthData>(data), options); }
};

// What the window closed with; nothing where it can't be opened. The loading display makes room meanwhile.
Engine::Task<View::WindowReturnData> DisplayWindow(View::WindowDefinition* windowDefinition, Core::Param context = {});
// What the player reads while it goes on.
std::string AccountProgressText(std::string_view key);

}  // namespace Orvo::EngineGameServices
