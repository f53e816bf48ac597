#include "liveops/shop/OpenShopButton.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "liveops/shop/ShopManager.h"

namespace Entities::Shop {

using Orvo::Core::AGame;

void OpenShopButton::OnCreate() {
    AViewBehaviour::OnCreate();
    if (_button) _button->Clicked.AddListener({this, &OpenShopButton::OnClicked});
}

void OpenShopButton::OnShow() {
    AViewBehaviour::OnShow();
    if (auto* shop = AGame::Service<ShopManager>()) shop->UnlockedSignal.AddListener({this, &OpenShopButton::Refresh});
    Refresh();
}

void OpenShopButton::OnHide() {
    if (auto* shop = AGame::Service<ShopManager>())
        shop->UnlockedSignal.RemoveListener({this, &OpenShopButton::Refresh});
    AViewBehaviour::OnHide();
}

void OpenShopButton::Refresh() {
    auto* shop = AGame::Service<ShopManager>();
    if (_button) _button->GetObject().SetActive(shop && shop->IsUnlocked());
}

void OpenShopButton::OnClicked() { Orvo::Currencies::IShopping::TryOpenShop(_currency.Get()); }

void OpenShopButton::Describe(Engine::TypeBuilder<OpenShopButton>& type) {
    type.Base<AViewBehaviour>();
    type.Field("button", &OpenShopButton::_button);
    type.Field("currency", &OpenShopButton::_currency);
}
static const Engine::Described<OpenShopButton> described;

}  // namespace Entities::Shop
