/*
 * Sells one product through a button and shows its title, description and price. Unlike
 * IAPPurchaseDisplay, it asks the store directly in Refresh and manages its listener by hand.
 * Refresh runs when the view is shown and at each change of the store's state until it is hidden,
 * and it reads everything anew. A tap only starts the purchase; the new look comes with the next
 * state change.
 */
#include "services/purchasing/display/PurchaseButton.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "framework/core/game/AGame.h"
#include "services/purchasing/display/PurchaseFeedbackController.h"

namespace Orvo::Purchasing {

using Core::AGame;

void PurchaseButton::OnCreate() {
    AViewBehaviour::OnCreate();
    if (_button) _button->Clicked.AddListener({this, &PurchaseButton::OnClicked});
}

void PurchaseButton::OnShow() {
    AViewBehaviour::OnShow();
    // OnHide has to remove this same pair of object and method. If one of the two changes alone,
    // the listener outlives the time on screen.
    if (auto* purchasing = AGame::Service<IPurchasingManager>()) purchasing->OnStateChange().AddListener({this, &PurchaseButton::Refresh});
    Refresh();
}

void PurchaseButton::OnHide() {
    if (auto* purchasing = AGame::Service<IPurchasingManager>()) purchasing->OnStateChange().RemoveListener({this, &PurchaseButton::Refresh});
    AViewBehaviour::OnHide();
}

void PurchaseButton::OnClicked() {
    auto* purchasing = AGame::Service<IPurchasingManager>();
    auto* feedback = AGame::Service<PurchaseFeedbackController>();
    // Refresh leaves the button enabled for a deferred product so that a tap can get here and open
    // the explanation.
    if (feedback && feedback->TryShowDeferredInfo(_product.ID())) return;
    if (purchasing && !purchasing->IsPurchaseInProgress(_product.ID())) purchasing->InitiatePurchase(_product.ID());
}

void PurchaseButton::Refresh() {
    auto* purchasing = AGame::Service<IPurchasingManager>();
    StoreProductRef product = purchasing ? purchasing->GetProduct(_product.ID()) : nullptr;
    bool isAwaited = purchasing && purchasing->IsPurchaseInProgress(_product.ID());
    bool isDeferred = purchasing && purchasing->IsProductDeferred(_product.ID());
    // An awaited product disables the button unless it is deferred: with a product, isAwaited and
    // isDeferred both true give true && (false || true), so it is enabled. Without a product it is
    // disabled in any case.
    if (_button) _button->SetInteractable(product && (!isAwaited || isDeferred));
    // Comes after the button is disabled. The texts stay as they are, because their replacements
    // come from the service.
    if (!purchasing) return;

    auto show = [](Engine::Text* text, const std::string& line) {
        if (text) text->SetText(line);
    };
    show(_titleText.Get(), product ? product->Metadata.LocalizedTitle : purchasing->UnavailableTitle());
    show(_descriptionText.Get(), product ? product->Metadata.LocalizedDescription : purchasing->UnavailableDescription());
    std::string price = product ? product->Metadata.LocalizedPriceString : purchasing->UnavailablePrice();
    // Replaces the price even if the product is null. A product that is deferred but not in
    // progress keeps its price, because isDeferred counts only inside this condition.
    if (isAwaited) price = isDeferred ? purchasing->PendingPurchase() : purchasing->PurchaseInProgressText();
    show(_priceText.Get(), price);
}

void PurchaseButton::Describe(Engine::TypeBuilder<PurchaseButton>& type) {
    type.Base<AViewBehaviour>();
    type.Field("product", &PurchaseButton::_product);
    type.Field("button", &PurchaseButton::_button);
    type.Field("titleText", &PurchaseButton::_titleText);
    type.Field("descriptionText", &PurchaseButton::_descriptionText);
    type.Field("priceText", &PurchaseButton::_priceText);
}
static const Engine::Described<PurchaseButton> described;

}  // namespace Orvo::Purchasing
