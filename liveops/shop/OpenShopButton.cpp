#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "framework/stats/unlockables/InlineBehaviour.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "liveops/shop/ShopManager.h"

namespace Entities::Shop {

using Orvo::Core::AGame;

// Opens the shop at the section of a currency or at its start. Hidden until the shop is unlocked, and while it doesn't sell the currency. Does nothing
// in a version of the game without a shop.
class OpenShopButton : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<OpenShopButton>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&OpenShopButton::_button>().Needed();
        type.Fields<&OpenShopButton::_currency, &OpenShopButton::_asScreen>();
    }

protected:
    void OnCreate() override {
        AViewBehaviour::OnCreate();
        if (_button) _button->Clicked.AddListener({this, &OpenShopButton::OnClicked});
    }
    void OnShow() override {
        AViewBehaviour::OnShow();
        if (auto* shop = AGame::Service<ShopManager>()) ListenWhileShown(shop->UnlockedSignal, {this, &OpenShopButton::Refresh});
        Refresh();
    }

private:
    void Refresh() {
        auto* shop = AGame::Service<ShopManager>();
        if (_button) _button->GetObject().SetActive(shop && (_currency ? shop->Sells(_currency.Get()) : shop->IsUnlocked()));
    }
    void OnClicked() {
        auto* shop = AGame::Service<ShopManager>();
        if (shop && !(_asScreen && shop->OpenShopScreen())) shop->ShowCurrency(_currency.Get());
    }

    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Orvo::Currencies::ABaseCurrencyDefinition> _currency;
    bool _asScreen = false;  // if true, opens the shop as a screen
};

// Runs behaviours while the button of the shop is visible. With them, designers mark the button while the shop has a special offer.
class GemCoreShopButtonController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<GemCoreShopButtonController>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&GemCoreShopButtonController::_offerSwitchBehaviours>();
    }

protected:
    void OnShow() override {
        AViewBehaviour::OnShow();
        for (const auto& behaviour : _offerSwitchBehaviours) {
            if (behaviour) behaviour->Enable();
        }
    }
    void OnHide() override {
        for (const auto& behaviour : _offerSwitchBehaviours) {
            if (behaviour) behaviour->Disable();
        }
        AViewBehaviour::OnHide();
    }

private:
    std::vector<std::unique_ptr<Entities::InspectorScripting::InlineBehaviour>> _offerSwitchBehaviours;
};

}  // namespace Entities::Shop
