#pragma once

#include "framework/core/localization/LocalizedString.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/WindowController.h"
#include "services/purchasing/IPurchasingManager.h"
#include "services/purchasing/StoreController.h"

namespace Engine {
class Button;
class Text;
}  // namespace Engine
namespace Orvo::View {
class WindowDefinition;
class WindowDetail;
}  // namespace Orvo::View

namespace Orvo::Purchasing {

// The answer where the game has no rules of its own for who may buy on the web.
enum class D2CComplianceFallback { Reject = 0, Approve = 1 };

// What the purchasing manager can do besides while its store is that of payment providers on the web: ask whether the player may buy there,
// let him choose who takes his money, and open its pages.
class WebShop : public Engine::Tracked {
public:
    using ComplianceCheck = IPaymentProviderService::ComplianceCheck;
    static constexpr const char* StoreName = "PaymentProvider";
    static constexpr const char* OwnPages = "Webshop";  // what the player chooses in place of a payment provider
    static void Describe(Engine::TypeBuilder<WebShop>& type);

    bool D2CAvailable() const { return _service != nullptr; }
    const std::vector<std::string>& EligiblePaymentProviders() const { return _eligible.Names; }
    bool D2CPaymentOptionPopupEnabled() const { return _eligible.IsChoiceOffered; }
    // How the last question for them has ended, for developers.
    const std::string& D2CEligibilityOutcome() const { return _outcome; }
    Engine::Task<> RefreshEligiblePaymentProviders();

    // The game's rules, such as an age; none brings the fallback back.
    void SetD2CComplianceCheck(ComplianceCheck check);

    // The player's choice of who takes his money; empty when he would rather not buy. None where there is nothing to choose.
    std::optional<Engine::Task<std::string>> AskHowToPay(const StoreProduct& product);
    bool IsAskingPlayer() const { return _isAsking; }
    void PurchaseVia(const StoreProduct& product, const std::string& paymentProvider);
    // Without a product to its first page. False where none has opened.
    Engine::Task<bool> Redirect(StoreProductRef product);

    // For developers who wonder why it sells nothing.
    std::string BuildD2CDiagnostics(const std::string& activeStore) const;

    // These are the manager's: it has connected to a store, and logs for it.
    void SetManager(IPurchasingManager& manager) { _manager = &manager; }
    void OnConnected(IStoreController& store);

private:
    void Log(Engine::LogLevel level, const std::string& message) const { _manager->Log(level, "[D2C] " + message); }
    void SetOutcome(const std::string& outcome);
    void TearDown();
    static Engine::Task<std::string> Answer(Engine::Ref<WebShop> self, View::WindowDetail* window);
    static Engine::Task<bool> IsCompliant(Engine::Ref<WebShop> self, StoreOrder cart);

    CheckoutMode _checkoutMode = CheckoutMode::ExternalBrowser;
    std::string _deepLinkScheme;
    D2CComplianceFallback _complianceFallback = D2CComplianceFallback::Reject;
    Engine::Ref<View::WindowDefinition> _paymentOptionWindow;

    IPurchasingManager* _manager = nullptr;  // its owner
    Engine::Ref<IStoreController> _store;
    IPaymentProviderService* _service = nullptr;  // a part of the store
    ComplianceCheck _check;
    EligibleProviders _eligible;
    std::string _outcome = "(not queried)";
    bool _isAsking = false;
};

struct PaymentOptions {
    std::string Price;
    std::vector<std::string> Providers;
    std::string WebshopPrice;  // where the product has a page of its own
    int Count() const { return static_cast<int>(Providers.size()) + (WebshopPrice.empty() ? 0 : 1); }
};

// One of them.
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

// Lets the player choose who takes his money. It closes with the name.
class PaymentOptionWindowController : public View::WindowController<PaymentOptions> {
public:
    static void Describe(Engine::TypeBuilder<PaymentOptionWindowController>& type);

protected:
    void PrepareToOpenWindow(const PaymentOptions& options) override;

private:
    void OnChosen(const std::string& provider) { CloseWindow(provider); }

    Engine::Ref<Engine::Text> _price;
    Localization::EngineLocalizedString _webshopText;
    CustomUI::DynamicStageObjectList<PaymentOptionButton> _buttons;
};

}  // namespace Orvo::Purchasing
