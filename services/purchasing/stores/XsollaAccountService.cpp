/*
 * Holds the session of the player's Xsolla account and the button that controls it. Tokens come
 * from the SDK through AskForToken, and UseToken decides whether one replaces the current session.
 * SignIn, SignOut and EnsureSignedInForPurchase run as numbered operations, one at a time, between
 * StartOperation and EndOperation, while Refresh takes no number and can run beside them. A flag
 * in the preferences remembers between sessions that there was an account, but the token itself is
 * kept in memory. Listeners such as the button learn of changes through OnChanged.
 */
#include "services/purchasing/stores/XsollaAccountService.h"

#include "engine/Time.h"
#include "engine/content/Preferences.h"
#include "engine/json/Json.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/text/Debug.h"
#include "framework/saving/Crypt.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/window/AskPlayer.h"
#include "framework/ui/window/WindowDefinition.h"

namespace Orvo::Purchasing {

using Core::AGame;

// With another key, devices would forget that there was an account login, and Refresh would no
// longer ask the SDK for a token.
static constexpr const char* AccountLoginPrefsKey = "XsollaV5_AccountLoggedIn";

// Decodes the part between the first two dots. For "aa.bb.cc", begin is 2 and the next dot is at
// 5, so 2 characters are taken. Without a second dot, the length becomes huge and substr stops at
// the end of the token.
static std::optional<std::string> Payload(std::string_view token) {
    std::size_t begin = token.find('.');
    if (begin == std::string_view::npos) return std::nullopt;
    std::string text(token.substr(begin + 1, token.find('.', begin + 1) - begin - 1));
    // Tokens use the URL variant of Base64 without padding. The standard alphabet is restored
    // here, and the length is filled up to a multiple of 4, so 6 characters get two '='.
    std::ranges::replace(text, '-', '+');
    std::ranges::replace(text, '_', '/');
    while (text.size() % 4 != 0) text += '=';
    return Saving::FromBase64(text);
}

XsollaAccountInfo XsollaAccountInfo::FromAccessToken(std::string_view token) {
    XsollaAccountInfo info;
    std::optional<std::string> payload = Payload(token);
    Engine::Json claims = payload ? Engine::Json::parse(*payload, nullptr, false) : Engine::Json();
    // Reached by a token without a payload, by text that isn't JSON and by JSON that isn't an
    // object.
    if (!claims.is_object()) return info;
    auto text = [&](const char* name) {
        auto claim = claims.find(name);
        return claim != claims.end() && claim->is_string() ? claim->get<std::string>() : "";
    };
    std::string type = text("type");
    std::ranges::transform(type, type.begin(), [](unsigned char letter) { return std::tolower(letter); });
    // A token counts as an account's unless its type is "device" in upper or lower case, so a
    // missing type counts as an account too.
    info.IsSignedIn = type != "device";
    info.UserId = text("sub");
    // The first of these claims that isn't empty wins. A device's token gets no name.
    for (const char* name : {"username", "email", "name"}) {
        if (info.IsSignedIn && info.DisplayName.empty()) info.DisplayName = text(name);
    }
    auto end = claims.find("exp");
    constexpr std::int64_t lastMoment = 253'402'300'799;  // end of the year 9999
    // If exp is missing, not an integer or below 1, ExpiresAtUtc stays empty and IsExpired returns
    // false. Later moments than lastMoment are cut to it, so that the sum stays a date that can be
    // represented.
    if (end != claims.end() && end->is_number_integer() && end->get<std::int64_t>() >= 1) {
        info.ExpiresAtUtc =
            DateTime(std::chrono::January / 1 / 1970, {}, DateTimeKind::Utc) + std::chrono::seconds(std::min(end->get<std::int64_t>(), lastMoment));
    }
    return info;
}

bool XsollaAccountService::HasAccountLogin() { return Engine::Preferences::GetInt(AccountLoginPrefsKey) == 1; }
void XsollaAccountService::SetHasAccountLogin(bool hasLogin) {
    Engine::Preferences::SetInt(AccountLoginPrefsKey, hasLogin);
    Engine::Preferences::Save();
}

void XsollaAccountService::Activate() {
    // Only the first call notifies the listeners; that is when the button appears.
    if (!std::exchange(_isActive, true)) OnChanged.Dispatch();
}

// Operations

int XsollaAccountService::StartOperation() {
    if (std::exchange(_isBusy, true)) return 0;
    // Numbers start at 1, so 0 is free to mean that nothing was started. The timeout isn't awaited
    // and runs beside the operation.
    int operation = ++_operation;
    EndAfterTimeout(operation);
    OnChanged.Dispatch();
    return operation;
}

void XsollaAccountService::EndOperation(int operation) {
    if (!_isBusy || operation != _operation) return;  // the operation was given up, and another one is running
    _isBusy = false;
    // Counting up here too makes the number of the ended operation stale, which ends the wait in
    // EndAfterTimeout. Operation 1 leaves 2 behind, the next one gets 3, and a late
    // EndOperation(1) does nothing.
    ++_operation;
    OnChanged.Dispatch();
}

Engine::Task<> XsollaAccountService::EndAfterTimeout(int operation) {
    double giveUpAt = Engine::Time::RealSinceStart() + LongestOperation;
    // Waits until the operation has ended or its time is up. Only the busy state is cleared then;
    // the SDK call that hangs isn't cancelled.
    co_await Engine::Until([=, this] { return _operation != operation || Engine::Time::RealSinceStart() >= giveUpAt; });
    if (_operation != operation) co_return;
    DebugLite::LogWarning("[XsollaAccount] An account operation never reported back - clearing the busy state so the UI stays usable.");
    EndOperation(operation);
}

// Tokens

Engine::Task<std::string> XsollaAccountService::AskForToken(bool isSilent) {
    // No SDK, a failed login and a player who isn't signed in all give an empty token, so callers
    // need to handle just that case.
    IXsollaSdk* sdk = Sdk();
    if (!sdk) co_return "";
    try {
        co_return co_await (isSilent ? sdk->SilentLogin() : sdk->ShowLogin());
    } catch (const std::exception& error) {
        DebugLite::LogWarning(fmt::format("[XsollaAccount] Signing in failed: {}", error.what()));
    }
    co_return "";
}

bool XsollaAccountService::UseToken(const std::string& token) {
    XsollaAccountInfo info = XsollaAccountInfo::FromAccessToken(token);
    // The result tells the kind of the token, not whether it is still valid; IsSignedIn also
    // checks the expiry.
    if (info.IsSignedIn) {
        _current = info;
        _accessToken = token;
        SetHasAccountLogin(true);
    } else if (!IsSignedIn()) {  // a token of the device doesn't replace that of an account
        _current = info;
        _accessToken.clear();
    }
    OnChanged.Dispatch();
    return info.IsSignedIn;
}

Engine::Task<> XsollaAccountService::Refresh() {
    std::string token;
    if (HasAccountLogin()) token = co_await AskForToken(true);
    // Read after the wait, because the session may have expired meanwhile. UseToken keeps the old
    // session only if it is still valid at this point.
    bool wasSignedIn = IsSignedIn();
    if (!UseToken(token) && wasSignedIn) {
        DebugLite::LogWarning("[XsollaAccount] Silent login did not return an account token; keeping the last known-good account session rather than "
                              "falling back to device-id.");
    }
}

Engine::Task<> XsollaAccountService::AskPlayer(bool explain) {
    if (explain && _whySignInWindow) co_await View::AnswerOf(_whySignInWindow->OpenWindow());
    // The answer to the explaining window doesn't matter; the login follows in either case. If it
    // brings no account, Refresh tries once more without a window, provided that there was an
    // account login.
    if (!UseToken(co_await AskForToken(false))) co_await Refresh();
}

Engine::Task<> XsollaAccountService::SignIn() {
    int operation = StartOperation();
    if (operation == 0) co_return;
    if (IXsollaSdk* sdk = Sdk()) sdk->ClearToken();
    co_await AskPlayer(false);
    EndOperation(operation);
}

Engine::Task<> XsollaAccountService::SignOut() {
    int operation = StartOperation();
    if (operation == 0) co_return;
    if (IXsollaSdk* sdk = Sdk()) sdk->ClearToken();
    // The flag and the session are cleared before the signals, so listeners of OnSignedOut already
    // see no account, though IsBusy is still true. OnChanged follows from EndOperation.
    SetHasAccountLogin(false);
    _current = {};
    _accessToken.clear();
    OnSignedOut.Dispatch();
    EndOperation(operation);
}

Engine::Task<XsollaPurchaseLogin> XsollaAccountService::EnsureSignedInForPurchase() {
    // Must be read first, because a successful login sets the flag. It later separates a guest
    // from a player whose account can't be reached.
    bool hadAccount = HasAccountLogin();
    // 0 means that the player is signed in already or that another operation is running. Nothing
    // is awaited then, and the result follows from the present state.
    int operation = IsSignedIn() ? 0 : StartOperation();
    if (operation != 0) {
        bool isSignedIn = hadAccount && UseToken(co_await AskForToken(true));
        if (!hadAccount && Sdk()) Sdk()->ClearToken();
        if (!isSignedIn) co_await AskPlayer(true);
        EndOperation(operation);
    }
    if (IsSignedIn()) co_return XsollaPurchaseLogin::Account;
    co_return hadAccount ? XsollaPurchaseLogin::AccountUnavailable : XsollaPurchaseLogin::Guest;
}

// The button

// Signs the player in or out. Hidden unless the store sells.
class XsollaAccountButton : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<XsollaAccountButton>& type) {
        using Self = XsollaAccountButton;
        type.Base<AViewBehaviour>();
        type.Fields<&Self::_button, &Self::_root, &Self::_label, &Self::_guestTerm, &Self::_busyTerm>();
        type.Field<&Self::_signedInTerm>().Placeholders({"ACCNAME"});
    }

protected:
    void OnCreate() override {
        AViewBehaviour::OnCreate();
        if (!_button) _button = GetComponent<Engine::Button>();
        if (_button) _button->Clicked.AddListener({this, &XsollaAccountButton::OnClicked});
    }
    void OnShow() override {
        AViewBehaviour::OnShow();
        if (auto* account = AGame::Service<XsollaAccountService>()) ListenWhileShown(account->OnChanged, {this, &XsollaAccountButton::Apply});
        // OnChanged only reports later changes, so the present state is applied once here.
        Apply();
    }

private:
    void Apply() {
        auto* account = AGame::Service<XsollaAccountService>();
        bool isActive = account && account->IsActive();
        if (_root) _root->SetActive(isActive);
        if (!isActive) return;
        if (_button) _button->SetInteractable(!account->IsBusy());
        if (!_label) return;
        // Ignores the expiry, unlike IsSignedIn of the service: an account whose token has run out
        // is still shown by name. OnClicked tests the same value, so a click does what the label
        // offers.
        bool isSignedIn = account->Current().IsSignedIn;
        _label->SetTerm(account->IsBusy() ? _busyTerm : isSignedIn ? _signedInTerm : _guestTerm);
        const std::string& name = account->Current().DisplayName;
        if (isSignedIn && !account->IsBusy()) _label->SetParameterValue("ACCNAME", name.empty() ? "Account" : name);
    }

    void OnClicked() {
        auto* account = AGame::Service<XsollaAccountService>();
        if (!account || account->IsBusy()) return;
        if (account->Current().IsSignedIn) account->SignOut();
        else account->SignIn();
    }

    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Engine::StageObject> _root;
    Engine::Ref<Localization::LocalizeStringEvent> _label;
    Localization::EngineLocalizedString _guestTerm, _signedInTerm, _busyTerm;  // parameter of _signedInTerm: ACCNAME
};

void XsollaAccountService::Describe(Engine::TypeBuilder<XsollaAccountService>& type) {
    type.Base<ABaseServiceManager>();
    type.Field<&XsollaAccountService::_whySignInWindow>();
}

}  // namespace Orvo::Purchasing
