#pragma once

#include "framework/core/game/AServiceManager.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/time/DateTime.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "services/purchasing/stores/XsollaSdk.h"

namespace Engine {
class Button;
}
namespace Orvo::View {
class WindowDefinition;
}

namespace Orvo::Purchasing {

// What an access token says of its owner. It is shown, never trusted.
struct XsollaAccountInfo {
    // Nobody, for what is no token.
    static XsollaAccountInfo FromAccessToken(std::string_view token);
    bool IsExpired(TimeSpan skew = {}) const;

    bool IsSignedIn = false;  // else it is the device's
    std::string DisplayName;
    std::string UserId;
    std::optional<DateTime> ExpiresAtUtc;
};

// On whom a purchase is booked. AccountUnavailable: the player has an account, but can't be signed in to it now.
enum class XsollaPurchaseLogin { Account = 0, Guest = 1, AccountUnavailable = 2 };

// Keeps the player signed in to his account at Xsolla, so that what he buys is his on all devices. It sleeps until its store is in use. One thing
// is done at a time; what is asked meanwhile is passed over.
class XsollaAccountService : public Core::AServiceManager<XsollaAccountService> {
public:
    static constexpr double LongestOperation = 600;  // seconds
    static void Describe(Engine::TypeBuilder<XsollaAccountService>& type);

    void Activate();
    bool IsActive() const { return _isActive; }
    bool IsBusy() const { return _isBusy; }
    const XsollaAccountInfo& Current() const { return _current; }
    std::string CurrentAccessToken() const { return IsSignedIn() ? _accessToken : ""; }
    // Not with a token that ends any moment.
    bool IsSignedIn() const;
    // Whether the player was signed in to an account last, on this device.
    static bool HasAccountLogin();

    // Without a question.
    Engine::Task<> Refresh();
    Engine::Task<> SignIn();
    Engine::Task<> SignOut();
    // Asks the player where that is needed.
    Engine::Task<XsollaPurchaseLogin> EnsureSignedInForPurchase();

    Utils::SafeSignal<> OnChanged;
    Utils::SafeSignal<> OnSignedOut;

private:
    // The number of what is going on from now on; 0 when something else is.
    int Begin();
    void End(int operation);
    Engine::Task<> Watch(int operation);
    Engine::Task<std::string> AskForToken(bool isSilent);
    // False for one of the device.
    bool TakeToken(const std::string& token);
    Engine::Task<> AskPlayer(bool explain);
    static void SetHasAccountLogin(bool hasLogin);
    IXsollaSdk* Sdk() const { return GetComponent<IXsollaSdk>(); }

    Engine::Ref<View::WindowDefinition> _whySignInWindow;
    bool _isActive = false;
    bool _isBusy = false;
    int _operation = 0;
    XsollaAccountInfo _current;
    std::string _accessToken;  // a secret: it is neither saved nor logged
};

// Signs the player in or out. It is seen while there is such a store.
class XsollaAccountButton : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<XsollaAccountButton>& type);

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    void Apply();
    void OnClicked();

    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Engine::StageObject> _root;
    Engine::Ref<Localization::LocalizeStringEvent> _label;
    Localization::EngineLocalizedString _guestTerm, _signedInTerm, _busyTerm;  // the second may show {ACCNAME}
};

}  // namespace Orvo::Purchasing
