#pragma once

#include "framework/ui/Fwd.h"
#include "services/purchasing/IPurchasingManager.h"
#include "services/purchasing/StoreController.h"

namespace Orvo::Purchasing {

// The result of the compliance check if the game hasn't registered one.
enum class D2CComplianceFallback { Reject = 0, Approve = 1 };

// Additional functions of the purchasing manager while it uses payment providers on the web: checks whether the player may buy, offers a
// choice of providers, and opens web pages.
class WebShop : public Engine::Tracked {
public:
    using ComplianceCheck = IPaymentProviderService::ComplianceCheck;
    static constexpr const char* StoreName = "PaymentProvider";
    static void Describe(Engine::TypeBuilder<WebShop>& type);

    bool D2CAvailable() const { return _service != nullptr; }
    const std::vector<std::string>& EligiblePaymentProviders() const { return _eligible.Names; }
    bool D2CPaymentOptionPopupEnabled() const { return _eligible.IsChoiceOffered; }
    // Describes the result of the last query for payment providers, for developers.
    const std::string& D2CEligibilityOutcome() const { return _outcome; }
    Engine::Task<> RefreshEligiblePaymentProviders();

    // Sets the game's rules, such as a minimum age. Null restores the fallback.
    void SetD2CComplianceCheck(ComplianceCheck check);

    // Opens a window in which the player chooses how to pay. The task returns a PaymentProvider for the PurchaseRequest, or an empty string if the
    // player cancels. Returns null if there is only one way to pay.
    std::optional<Engine::Task<std::string>> AskHowToPay(const StoreProduct& product);
    bool IsAskingPlayer() const { return _isAsking; }
    // Opens the start page of the web shop. Returns false if that isn't possible.
    Engine::Task<bool> OpenStartPage();

    // Explains to developers why nothing is sold.
    std::string BuildD2CDiagnostics(const std::string& activeStore) const;

    // The purchasing manager calls SetManager once, and OnConnected for each store to which it connects.
    void SetManager(IPurchasingManager& manager) { _manager = &manager; }
    void OnConnected(IStoreController& store);

private:
    void Log(Engine::LogLevel level, const std::string& message) const { _manager->Log(level, "[D2C] " + message); }
    void SetOutcome(const std::string& outcome);
    void TearDown();
    static Engine::Task<std::string> ReadChoice(Engine::Ref<WebShop> self, View::WindowDetail* window);
    static Engine::Task<bool> IsCompliant(Engine::Ref<WebShop> self, StoreOrder cart);

    CheckoutMode _checkoutMode = CheckoutMode::ExternalBrowser;
    std::string _deepLinkScheme;
    D2CComplianceFallback _complianceFallback = D2CComplianceFallback::Reject;
    Engine::Ref<View::WindowDefinition> _paymentOptionWindow;

    IPurchasingManager* _manager = nullptr;  // the purchasing manager that owns this object
    Engine::Ref<IStoreController> _store;
    IPaymentProviderService* _service = nullptr;  // belongs to _store
    ComplianceCheck _check;
    EligibleProviders _eligible;
    std::string _outcome = "(not queried)";
    bool _isAsking = false;
};

struct PaymentOptions {
    std::string Price;
    std::vector<std::string> Providers;
    std::string WebshopPrice;  // set if the product is also sold in the web shop
    int Count() const { return static_cast<int>(Providers.size()) + (WebshopPrice.empty() ? 0 : 1); }
};

// The button of one payment option.
class PaymentOptionButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PaymentOptionButton>& type);
    void Show(std::string provider, const std::string& name);
    Engine::Signal<const std::string&> Chosen;

protected:
    void OnCreate() override;

private:
    void OnClicked() { Chosen.Dispatch(std::string(_provider)); }

    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Engine::Text> _name;
    std::string _provider;
};

}  // namespace Orvo::Purchasing
