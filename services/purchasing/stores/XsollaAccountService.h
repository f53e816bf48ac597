#pragma once

#include "framework/core/game/AServiceManager.h"
#include "framework/core/time/DateTime.h"
#include "framework/ui/Fwd.h"
#include "services/purchasing/stores/XsollaSdk.h"

namespace Orvo::Purchasing {

// The content of an access token. It is only displayed, because its signature isn't checked.
struct XsollaAccountInfo {
    // Reads the content of an access token. Returns an empty object if the token is invalid.
    static XsollaAccountInfo FromAccessToken(std::string_view token);
    bool IsExpired(TimeSpan skew = {}) const { return ExpiresAtUtc && DateTime::UtcNow() + skew >= *ExpiresAtUtc; }

    bool IsSignedIn = false;  // true for a token of the player's account, false for a token that only identifies the device
    std::string DisplayName;
    std::string UserId;
    std::optional<DateTime> ExpiresAtUtc;
};

// The account that a purchase belongs to. AccountUnavailable: the player has an account, but can't be signed in now.
enum class XsollaPurchaseLogin { Account = 0, Guest = 1, AccountUnavailable = 2 };

// Keeps the player signed in to an Xsolla account, so that purchases are available on all devices. The player can only sign in while this
// store sells. If a request arrives while another one is running, it is ignored.
class XsollaAccountService : public Core::AServiceManager<XsollaAccountService> {
public:
    static constexpr double LongestOperation = 600;  // seconds after which an operation is given up
    static void Describe(Engine::TypeBuilder<XsollaAccountService>& type);

    void Activate();  // called if the store sells
    bool IsActive() const { return _isActive; }
    bool IsBusy() const { return _isBusy; }
    const XsollaAccountInfo& Current() const { return _current; }
    std::string CurrentAccessToken() const { return IsSignedIn() ? _accessToken : ""; }
    // Returns whether the player is signed in to an account with a token that is valid for at least two more minutes.
    bool IsSignedIn() const { return _current.IsSignedIn && !_accessToken.empty() && !_current.IsExpired(std::chrono::minutes(2)); }
    // Returns whether the player was last signed in to an account on this device.
    static bool HasAccountLogin();

    // Renews the token without asking the player.
    Engine::Task<> Refresh();
    Engine::Task<> SignIn();
    Engine::Task<> SignOut();
    // Signs the player in before a purchase. Asks the player if this isn't possible automatically. Returns the account to which the purchase will
    // belong.
    Engine::Task<XsollaPurchaseLogin> EnsureSignedInForPurchase();

    Utils::SafeSignal<> OnChanged;
    Utils::SafeSignal<> OnSignedOut;

private:
    // Starts an operation and returns its number, or 0 if another one is running.
    int StartOperation();
    void EndOperation(int operation);
    Engine::Task<> EndAfterTimeout(int operation);
    Engine::Task<std::string> AskForToken(bool isSilent);
    // Uses the token from now on, if it belongs to an account. Returns false if it only identifies the device.
    bool UseToken(const std::string& token);
    Engine::Task<> AskPlayer(bool explain);
    static void SetHasAccountLogin(bool hasLogin);
    IXsollaSdk* Sdk() const { return GetComponent<IXsollaSdk>(); }

    Engine::Ref<View::WindowDefinition> _whySignInWindow;
    bool _isActive = false;
    bool _isBusy = false;
    int _operation = 0;
    XsollaAccountInfo _current;
    std::string _accessToken;  // secret: never saved or logged
};

}  // namespace Orvo::Purchasing
