/*
 * Connects the purchasing manager to the payment providers of the current store. OnConnected hands
 * the compliance check to the store's service and starts a query for eligible providers; the
 * answer feeds the choice window and the diagnostics. SetManager must be called before
 * OnConnected, because logging goes through the manager. Functions that wait hold a reference to
 * the shop and test it before they use the shop again, as it may be destroyed meanwhile.
 */
#include "services/purchasing/stores/WebShop.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "framework/core/game/AGame.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/AskPlayer.h"
#include "framework/ui/window/WindowController.h"
#include "framework/ui/window/WindowDefinition.h"
#include "services/account/IPlayerAccount.h"
#include "services/cloud/EngineGameServicesManager.h"

namespace Orvo::Purchasing {

using enum Engine::LogLevel;

void WebShop::OnConnected(IStoreController& store) {
    IPaymentProviderService* service = store.PaymentProviders();
    // Changing to a store without payment providers undoes the previous connection. If there was
    // none, TearDown returns without logging.
    if (!service) return TearDown();
    _store = &store;
    _service = service;
    _service->SetPresentation(_checkoutMode, _deepLinkScheme);
    // The service gets a function that looks up the current check at each call, so a check that is
    // registered later applies without connecting again. The reference is passed on as a parameter
    // because the coroutine keeps its parameters, while a captured variable would last only as
    // long as the lambda.
    _service->SetComplianceCheck([self = Engine::Ref<WebShop>(this)](const StoreOrder& cart) { return IsCompliant(self, cart); });
    if (!_check) {
        Log(Warning, fmt::format("No compliance check registered - every D2C purchase will be {}. Register the game's real rules with "
                                 "SetD2CComplianceCheck() before shipping D2C.",
                                 _complianceFallback == D2CComplianceFallback::Approve ? "APPROVED WITHOUT ANY age/region/ToS GATING" : "REJECTED"));
    }
    // Not awaited: OnConnected returns while the query may still be running.
    RefreshEligiblePaymentProviders();
    Log(Info, "Payment-provider services initialized.");
}

void WebShop::TearDown() {
    if (!_service) return;
    // The service belongs to the store, so it may only be called while the store still exists.
    if (_store) _service->SetComplianceCheck(nullptr);
    // This also makes a query that is still running discard its answer, because the service is no
    // longer the one it asked.
    _service = nullptr;
    _store = nullptr;
    _eligible = {};
    _outcome = "(not queried)";
    Log(Info, "Torn down (disabled).");
}

void WebShop::SetD2CComplianceCheck(ComplianceCheck check) {
    _check = std::move(check);
    // The game may register its check before SetManager is called, and Log needs the manager.
    if (_manager) {
        Log(Info, _check ? std::string("Compliance check registered.")
                         : fmt::format("Compliance check cleared - falling back to {}.", Engine::EnumText(_complianceFallback)));
    }
}

// Returns whether the compliance check allows the purchase. Returns false if the check throws.
Engine::Task<bool> WebShop::IsCompliant(Engine::Ref<WebShop> self, StoreOrder cart) {
    if (!self) co_return false;
    if (!self->_check) {
        bool isApproved = self->_complianceFallback == D2CComplianceFallback::Approve;
        if (!isApproved) self->Log(Error, "Purchase REJECTED by the default compliance policy - no compliance check is registered.");
        co_return isApproved;
    }
    // Works on a copy, so that SetD2CComplianceCheck can replace the check while this one is still
    // waiting.
    ComplianceCheck check = self->_check;
    try {
        co_return co_await check(cart);
    } catch (const std::exception& error) {
        // The shop may be gone after the wait. That only affects the log; the answer is false
        // either way.
        if (self) self->Log(Error, fmt::format("The compliance check threw - treating the purchase as NOT compliant: {}", error.what()));
    }
    co_return false;
}

void WebShop::SetOutcome(const std::string& outcome) { _outcome = fmt::format("{} @ {}", outcome, DateTime::Now().ToInvariantText()); }

Engine::Task<> WebShop::RefreshEligiblePaymentProviders() {
    if (!_service) {
        Log(Warning, "RefreshEligiblePaymentProviders - D2C is not available (the PaymentProvider store is not active)");
        co_return;
    }
    Engine::Ref<WebShop> self = this;
    // Remembered to recognize a change of store during the wait.
    IPaymentProviderService* asked = _service;
    EligibleProviders answer;
    std::string error;
    try {
        answer = co_await _service->QueryEligibleProviders();
    } catch (const std::exception& problem) {
        error = problem.what();
    }
    if (!self) co_return;
    // The answer describes the service that was asked. After a change of store or a teardown it
    // must not overwrite the current state.
    if (_service != asked) {
        SetOutcome("discarded - the active store changed mid-query");
        Log(Info, "Eligible-provider result discarded - the active store changed while the query was in flight.");
        co_return;
    }
    // After a failed query the previous list of providers stays in use; only the outcome text
    // changes.
    if (!error.empty()) {
        SetOutcome("FAILED - " + error);
        Log(Warning, "Failed to fetch eligible payment providers: " + error);
        co_return;
    }
    _eligible = std::move(answer);
    std::string names = fmt::format("{}", fmt::join(_eligible.Names, ", "));
    const char* popup = _eligible.IsChoiceOffered ? "popup on" : "popup OFF (server killswitch)";
    SetOutcome(names.empty() ? fmt::format("EMPTY - the backend returned no eligible provider ({})", popup)
                             : fmt::format("{} provider(s): {} ({})", _eligible.Names.size(), names, popup));
    Log(Info, "Eligible payment providers: " + (names.empty() ? "none (check the provider is enabled for this EGS environment + region)" : names));
    // Tells listeners such as WebshopButton to update. Failed and discarded queries don't get
    // here.
    _manager->OnStateChange().Dispatch();
}

// Static, with a counted reference, so that the shop can be tested after the window closes. A
// window that closes without a text as its result gives an empty string, which means that the
// player cancelled.
Engine::Task<std::string> WebShop::ReadChoice(Engine::Ref<WebShop> self, View::WindowDetail* window) {
    self->_isAsking = true;
    View::WindowReturnData answer = co_await View::AnswerOf(window);
    if (self) self->_isAsking = false;
    const auto* provider = answer.TryCastResult<std::string>();
    co_return provider ? *provider : "";
}

// Not a coroutine itself, so the caller learns at once whether there is a choice. One provider
// plus a web shop price makes two options and opens the window; one provider alone returns null,
// as do two providers while the service doesn't offer a choice.
std::optional<Engine::Task<std::string>> WebShop::AskHowToPay(const StoreProduct& product) {
    const ProductMetadata& metadata = product.Metadata;
    PaymentOptions options{metadata.LocalizedPriceString, _eligible.Names, metadata.HasWebshop ? metadata.WebshopPriceString : ""};
    if (!_service || !_eligible.IsChoiceOffered || options.Count() < 2 || !_paymentOptionWindow) return std::nullopt;
    auto* window = _paymentOptionWindow->OpenWindow(options);
    return window ? std::optional(ReadChoice(this, window)) : std::nullopt;
}

Engine::Task<bool> WebShop::OpenStartPage() {
    Engine::Ref<WebShop> self = this;
    try {
        co_await _service->OpenStartPage();
        co_return true;
    } catch (const std::exception& error) {
        if (self) self->Log(Error, fmt::format("RedirectToWebshop failed: {}", error.what()));
    }
    co_return false;
}

// Reports the stored result of the last query and doesn't start a new one. A player counts as
// signed in if the account has a player ID.
std::string WebShop::BuildD2CDiagnostics(const std::string& activeStore) const {
    auto* account = Core::AGame::Service<Accounts::IPlayerAccount>();
    std::string player = account ? account->PlayerId() : "";
    auto text = [](bool isTrue) { return isTrue ? "True" : "False"; };
    std::string server = EngineGameServices::EngineGameServicesManager::Server;
    return fmt::format(
        "Server           : {}\nEnvironment name : {}\nPlayer id        : {}\nSigned in        : {}\n\nActive store     : {}   (D2C needs \"{}\")\n"
        "D2C available    : {}\nProviders        : {}\nPopup enabled    : {}\nLast query       : {}\n\nAn empty list means that the backend's "
        "rules matched nobody like this player. The request sends no country, so a rule for a country follows the address that the device "
        "calls from, not its language or its store.\n",
        server.empty() ? "(this device)" : server, EngineGameServices::EngineGameServicesManager::EnvironmentName, player.empty() ? "(none)" : player,
        text(!player.empty()), activeStore.empty() ? "(none)" : activeStore, StoreName, text(D2CAvailable()),
        _eligible.Names.empty() ? "none" : fmt::format("{}", fmt::join(_eligible.Names, ", ")), text(_eligible.IsChoiceOffered), _outcome);
}

void PaymentOptionButton::OnCreate() {
    Component::OnCreate();
    if (_button) _button->Clicked.AddListener({this, &PaymentOptionButton::OnClicked});
}

// The provider is the value that Chosen reports, and the name is only the label. They differ for
// the web shop.
void PaymentOptionButton::Show(std::string provider, const std::string& name) {
    if (_name) _name->SetText(name);
    _provider = std::move(provider);
}

// Lets the player choose a payment option. Returns its name as the result.
class PaymentOptionWindowController : public View::WindowController<PaymentOptions> {
public:
    static void Describe(Engine::TypeBuilder<PaymentOptionWindowController>& type) {
        type.Base<BaseWindowController>();
        type.Fields<&PaymentOptionWindowController::_price, &PaymentOptionWindowController::_webshopText, &PaymentOptionWindowController::_buttons>();
    }

protected:
    void PrepareToOpenWindow(const PaymentOptions& options) override {
        if (_price) _price->SetText(options.Price);
        _buttons.UpdateActiveStates(options.Count());
        for (int i = 0; i < options.Count(); ++i) {
            // Providers come first and the web shop last. With two providers and a web shop price,
            // Count is 3: buttons 0 and 1 show providers, and button 2 reports OwnPages.
            if (i < std::ssize(options.Providers)) _buttons[i].Show(options.Providers[i], options.Providers[i]);
            else _buttons[i].Show(IPaymentProviderService::OwnPages, fmt::format("{}: {}", _webshopText.ToString(), options.WebshopPrice));
            _buttons[i].Chosen.AddListener({this, &PaymentOptionWindowController::OnChosen});
        }
    }

private:
    // The result must stay a std::string, because ReadChoice casts to that type and would take
    // anything else as a cancellation.
    void OnChosen(const std::string& provider) { CloseWindow(provider); }

    Engine::Ref<Engine::Text> _price;
    Localization::EngineLocalizedString _webshopText;
    CustomUI::DynamicStageObjectList<PaymentOptionButton> _buttons;
};

void WebShop::Describe(Engine::TypeBuilder<WebShop>& type) {
    type.Fields<&WebShop::_checkoutMode, &WebShop::_deepLinkScheme, &WebShop::_complianceFallback, &WebShop::_paymentOptionWindow>();
}
void PaymentOptionButton::Describe(Engine::TypeBuilder<PaymentOptionButton>& type) {
    type.Field<&PaymentOptionButton::_button>().Needed();
    type.Field<&PaymentOptionButton::_name>().Needed();
}

}  // namespace Orvo::Purchasing
