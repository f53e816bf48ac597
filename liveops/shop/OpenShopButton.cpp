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
    if (auto* shop = AGame::Service<ShopManager>()) HearWhileShown(shop->UnlockedSignal, {this, &OpenShopButton::Refresh});
    Refresh();
}

void OpenShopButton::Refresh() {
    auto* shop = AGame::Service<ShopManager>();
    if (_button) _button->GetObject().SetActive(shop && shop->IsUnlocked());
}

void OpenShopButton::OnClicked() {
    auto* shop = AGame::Service<ShopManager>();
    if (shop && !(_asScreen && shop->OpenShopScreen())) shop->ShowCurrency(_currency.Get());
}

void GemCoreShopButtonController::OnShow() {
    AViewBehaviour::OnShow();
    for (const auto& behaviour : _offerSwitchBehaviours) {
        if (behaviour) behaviour->Enable();
    }
}

void GemCoreShopButtonController::OnHide() {
    for (const auto& behaviour : _offerSwitchBehaviours) {
        if (behaviour) behaviour->Disable();
    }
    AViewBehaviour::OnHide();
}

void OpenShopButton::Describe(Engine::TypeBuilder<OpenShopButton>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&OpenShopButton::_button, &OpenShopButton::_currency, &OpenShopButton::_asScreen>();
}
void GemCoreShopButtonController::Describe(Engine::TypeBuilder<GemCoreShopButtonController>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&GemCoreShopButtonController::_offerSwitchBehaviours>();
}

}  // namespace Entities::Shop
