#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/ui/widgets/overlay/IActionProgressOverlay.h"
#include "framework/ui/window/DialogWindow.h"
#include "services/cloud/backend/ABackend.h"

namespace Orvo::EngineGameServices {

// A platform that can identify the player, so that the player can reach the same account from any device.
class IAuthAdapter {
public:
    virtual ~IAuthAdapter() = default;
    virtual bool IsSupported() const = 0;
    virtual bool HasIdentity() const = 0;  // whether the signed-in player's account is linked to this platform
    virtual Engine::Task<> Prepare() = 0;
    virtual void Terminate() = 0;
    virtual Engine::Task<EGSResponse<>> UnlinkAccount(std::string password) = 0;  // password: the account's current password
    virtual Engine::Task<EGSResponse<>> SignIn(SignInOptions signInOptions) = 0;
    virtual Engine::Task<EGSResponse<>> LinkAccount(LinkOptions linkOptions) = 0;
};

// The player's answer if the platform account already belongs to another player.
enum class AccountChoice { None, SwitchPlayer, TakeOver };

// The adapter of one platform. Each platform has one data sheet.
class AAuthAdapter : public Core::EnhancedDataSheet, public IAuthAdapter {
public:
    static void Describe(Engine::TypeBuilder<AAuthAdapter>& type);

    bool HasIdentity() const override { return Identity().has_value(); }
    virtual std::optional<std::string> Identity() const = 0;
    virtual bool IsAuthenticated() const = 0;
    virtual std::string AdapterName() const = 0;
    virtual const VisualPresets::VisualPresetBundle& VisualPreset() const = 0;
    virtual Engine::Task<AccountChoice> SelectLinkAccountOption() = 0;
    // Loads private items of the player to whom the platform account belongs, so that the player can compare both. Throws if the backend fails.
    virtual Engine::Task<CloudSave::CloudSaveItems> LoadOwnersItems(CloudSave::CloudSaveKeys) { co_return CloudSave::CloudSaveItems(); }
    Engine::Task<> Prepare() override { co_return; }
    void Terminate() override {}
    // Returns whether the player has to type something to sign in. The first start of the game skips such platforms.
    virtual bool AsksPlayer() const { return false; }
    bool AllowUnlinking() const { return _allowUnlinking; }

    bool IsCurrentlyAuthenticating = false;
    bool IsCurrentlyLinking = false;

private:
    bool _allowUnlinking = false;
};

// The platform's answer to an authentication request. Each adapter adds the proof that the backend needs.
class AAuthData {
public:
    explicit AAuthData(bool isAuthenticated = false) : _isAuthenticated(isAuthenticated) {}
    virtual ~AAuthData() = default;
    bool IsAuthenticated() const { return _isAuthenticated; }

private:
    bool _isAuthenticated;
};

// Signs in, links and unlinks in the same way for all platforms. Errors are returned in the response and never thrown. Only one link
// request runs at a time.
class AAuthAdapterBase : public AAuthAdapter {
public:
    static void Describe(Engine::TypeBuilder<AAuthAdapterBase>& type);

    Engine::Task<EGSResponse<>> SignIn(SignInOptions signInOptions) override;
    Engine::Task<EGSResponse<>> LinkAccount(LinkOptions linkOptions) override;
    Engine::Task<EGSResponse<>> UnlinkAccount(std::string password) override { return ToResponse(UnlinkFromPlatform(std::move(password))); }

    const VisualPresets::VisualPresetBundle& VisualPreset() const override { return _adapterVisualPreset; }
    Engine::Task<AccountChoice> SelectLinkAccountOption() override;
    bool IsAuthenticated() const override { return _authData && _authData->IsAuthenticated(); }

protected:
    using AuthData = std::shared_ptr<AAuthData>;
    // Each platform implements these steps in its own way. ObtainAuthData returns null if the platform doesn't identify the player.
    virtual Engine::Task<AuthData> ObtainAuthData(bool automatic) = 0;
    virtual Engine::Task<> SignInWith(AuthData authData, SignInOptions signInOptions) = 0;
    virtual Engine::Task<> LinkWith(AuthData authData, LinkOptions linkOptions) = 0;
    virtual Engine::Task<> UnlinkFromPlatform(std::string password) = 0;

    // Returns the player's ID on a platform, or null if the account isn't linked to it.
    static std::optional<std::string> LinkedIdentity(std::string_view platform);
    void ForgetAuthData() { _authData = nullptr; }
    static ActionProgressOverlay::AActionProgressOverlayMediator* Overlay();
    std::string LogHeader() const;

private:
    // Asks the platform to identify the player, and stores its answer in _authData. Returns false if the platform doesn't identify the player.
    Engine::Task<bool> RunAuthentication();

    Engine::Ref<View::WindowDefinition> _dialogWindow;
    Engine::Ref<View::DialogSetup> _alreadyLinkedDialogSetup;
    VisualPresets::VisualPresetBundle _adapterVisualPreset;
    AuthData _authData;
};

// Lets a subclass use its own type of AAuthData:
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
    Engine::Task<> SignInWith(AuthData data, SignInOptions options) override {
        return SignInWithPlatform(std::static_pointer_cast<TAuthData>(data), options);
    }
    Engine::Task<> LinkWith(AuthData data, LinkOptions options) override { return LinkAccount(std::static_pointer_cast<TAuthData>(data), options); }
};

// Opens the window and returns its result. Returns an empty result if the window can't be opened. The loading screen is hidden while the
// window is open.
Engine::Task<View::WindowReturnData> DisplayWindow(View::WindowDefinition* windowDefinition, Core::Param context = {});
// Returns the localized text for the progress overlay.
std::string AccountProgressText(std::string_view key);

}  // namespace Orvo::EngineGameServices
