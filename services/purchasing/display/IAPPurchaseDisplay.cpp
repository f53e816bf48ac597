/*
 * Shows a store product in optional widgets, sells it at a tap and restores earlier purchases.
 * Showing a view, changing its product or a signal from the store leads to OnStateChange, which
 * takes a fresh ProductTexts and passes it to the virtual Show, where derived classes add their
 * own widgets. A tap goes the other way, to InitiatePurchase, and its outcome comes back through
 * the store's signals and not as a return value. The views keep no purchase state of their own, so
 * each refresh reads it from the service again.
 */
#include "services/purchasing/display/IAPPurchaseDisplay.h"

#include "engine/content/AssetReview.h"
#include "engine/types/Type.h"
#include "framework/core/definitions/TypeExtensions.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/widgets/toasts/AInGameNotification.h"
#include "services/purchasing/ProductCatalog.h"
#include "services/purchasing/display/PurchaseFeedbackController.h"

namespace Orvo::Purchasing {

using Core::AGame;
using enum ProductTexts::ProductState;

// Takes a snapshot of the product at this moment; it doesn't follow later changes. Without a
// purchasing service, State stays Unavailable and the three texts stay empty.
ProductTexts::ProductTexts(const std::string& productID) {
    auto* store = AGame::Service<IPurchasingManager>();
    if (!store) return;
    // An empty ID counts as Unavailable and not as Missing, so a view without a product causes no
    // warning in Show. The same holds before the store is initialised, when a failed lookup would
    // say nothing about the product.
    if (productID.empty() || !store->Initialized()) {
        Title = store->UnavailableTitle();
        Description = store->UnavailableDescription();
        Price = store->UnavailablePrice();
        return;
    }
    StoreProductRef product = store->GetProduct(productID);
    if (!product) {
        State = Missing;
        Title = store->MissingProductTitle();
        Description = store->MissingProductDescription();
        Price = store->MissingProductPrice();
        return;
    }
    // Deferred is tested first, because a deferred purchase can also count as in progress. If both
    // are true, State is Deferred, and the price line shows PendingPurchase() and not
    // PurchaseInProgressText().
    State = store->IsProductDeferred(productID) ? Deferred : store->IsPurchaseInProgress(productID) ? InProgress : ForSale;
    Title = product->Metadata.LocalizedTitle;
    Description = product->Metadata.LocalizedDescription;
    // The state takes the place of the price only; title and description remain those of the
    // store.
    Price = State == Deferred     ? store->PendingPurchase()
            : State == InProgress ? store->PurchaseInProgressText()
                                  : product->Metadata.LocalizedPriceString;
}

void IAPPurchaseDisplay::OnShow() {
    AViewBehaviour::OnShow();
    if (auto* store = AGame::Service<IPurchasingManager>()) {
        ListenWhileShown(store->OnStateChange(), {this, &IAPPurchaseDisplay::OnStateChange});
        ListenWhileShown(store->OnPurchaseResultEvent(), {this, &IAPPurchaseDisplay::OnResult});
    }
    // Runs even without a store, so that the widgets show the unavailable state. With a store, it
    // catches up on changes that happened before the listeners were added.
    OnStateChange();
}

void IAPPurchaseDisplay::SetProductID(ProductID product) {
    _product = std::move(product);
    // A hidden view only keeps the new product. OnShow reads it later.
    if (IsVisible()) OnStateChange();
}

// Returns whether the game has this product. If it does, the product is missing because only another store sells it, which is no error.
static bool IsInCatalog(const std::string& productID) {
    auto* catalog = CustomProductCatalog::Instance();
    // Without a catalog the product counts as unknown, so Show logs its warning.
    return catalog && std::ranges::count(catalog->Products(), productID, &CustomProductCatalogItem::ID) > 0;
}

void IAPPurchaseDisplay::Show(const ProductTexts& texts) {
    if (texts.State == Missing && !IsInCatalog(GetProductID()))
        Debug::LogWarning(fmt::format("[{}] Product ID '{}' not found!", Core::TypeExtensions::GetTypeName(this), GetProductID()), this);
    View::SetText(_titleText, texts.Title);
    View::SetText(_descriptionText, texts.Description);
    View::SetText(_priceText, texts.Price);
    // On for Deferred, InProgress and ForSale, the states in which the store has returned a
    // product.
    View::SetToggle(_isKnownToggle, texts.State != Unavailable && texts.State != Missing);
}

void IAPPurchaseDisplay::OnResult(const StoreProduct& product, bool isPurchased, bool, PurchaseFailureReason reason) {
    // The store reports the results of all products through one signal, so those of other products
    // are dropped here. The flag for granting isn't passed on.
    if (product.Definition.Id == GetProductID()) OnPurchaseResult.Dispatch(product, isPurchased, reason);
}

void IAPPurchaseButton::OnCreate() {
    IAPPurchaseDisplay::OnCreate();
    // Keeps the button found by GetButton, which may come from the same object, so that Show can
    // use _button directly. If there is none, the view still shows its texts.
    _button = GetButton();
    if (_button) _button->Clicked.AddListener({this, &IAPPurchaseButton::OnClicked});
}

void IAPPurchaseButton::Show(const ProductTexts& texts) {
    IAPPurchaseDisplay::Show(texts);
    auto* store = AGame::Service<IPurchasingManager>();
    // A running restoration makes the button busy for each product, even one that is ForSale.
    bool isBusy = texts.State == InProgress || (store && store->RestoringTransactions());
    bool isAvailable = texts.State != Unavailable && texts.State != Missing;  // a tap on a deferred product opens an explanation
    // For InProgress with _uninteractiveWhenPurchasing set, this gives true && !(true && true), so
    // the button is disabled. With the flag off it gives true && !(true && false), so it stays
    // enabled, and OnClicked has to stop a second purchase.
    if (_button) _button->SetInteractable(isAvailable && !(isBusy && _uninteractiveWhenPurchasing));
}

void IAPPurchaseButton::OnClicked() {
    auto* feedback = AGame::Service<PurchaseFeedbackController>();
    // Comes before the purchase, because a deferred product needs an explanation and not another
    // order. If the dialog can't be shown, this returns false and the check for a purchase in
    // progress below decides.
    if (feedback && feedback->TryShowDeferredInfo(GetProductID())) return;
    auto* store = AGame::Service<IPurchasingManager>();
    if (store && !store->IsPurchaseInProgress(GetProductID())) store->InitiatePurchase(GetProductID());
}

void RestorePurchasesButton::OnCreate() {
    AViewBehaviour::OnCreate();
    if (!_button) _button = GetComponent<Engine::Button>();
    if (_button) _button->Clicked.AddListener({this, &RestorePurchasesButton::OnClicked});
}

void RestorePurchasesButton::OnShow() {
    AViewBehaviour::OnShow();
    auto* store = AGame::Service<IPurchasingManager>();
    // Deactivates the whole object, not just the button, and skips the listener.
    if (!store) return GetObject().SetActive(false);
    ListenWhileShown(store->OnStateChange(), {this, &RestorePurchasesButton::Refresh});
    Refresh();
}

// Takes the texts by value, so the coroutine holds its own copies and needs nothing from the view
// after the wait. A call during a running restoration ends without a message.
Engine::Task<> RestorePurchasesButton::Restore(Text restored, Text notRestored, Text stillOpen) {
    auto* store = AGame::Service<IPurchasingManager>();
    if (!store || store->RestoringTransactions()) co_return;
    bool isRestored = co_await store->RestoreTransactions();
    // A failed restoration gives notRestored, even if a purchase is open. After a successful one,
    // an open purchase gives stillOpen, since not everything has been settled yet; otherwise the
    // player sees restored.
    CustomUI::InGameNotifications::ShowToast(!isRestored ? notRestored : store->IsAnyPurchaseOpen() ? stillOpen : restored);
}

void RestorePurchasesButton::Refresh() {
    auto* store = AGame::Service<IPurchasingManager>();
    if (_button) _button->SetInteractable(store && store->Initialized() && !store->RestoringTransactions());
}

void IAPPurchaseDisplay::Describe(Engine::TypeBuilder<IAPPurchaseDisplay>& type) {
    using Self = IAPPurchaseDisplay;
    type.Base<AViewBehaviour>();
    type.Field("productID", &Self::_product);
    type.Fields<&Self::_titleText, &Self::_descriptionText, &Self::_priceText, &Self::_isKnownToggle, &Self::OnPurchaseResult>();
}
void IAPPurchaseButton::Describe(Engine::TypeBuilder<IAPPurchaseButton>& type) {
    type.Base<IAPPurchaseDisplay>();
    type.Fields<&IAPPurchaseButton::_button, &IAPPurchaseButton::_uninteractiveWhenPurchasing>();
}
static const Engine::Reviewed<IAPPurchaseButton> reviewed([](const IAPPurchaseButton& view, Engine::AssetReview& review) {
    // Asks GetButton and not the field, so a button on the same object is enough and nothing is
    // reported.
    if (!view.GetButton()) review.ReportMissing(view, typeid(Engine::Button));
});
void RestorePurchasesButton::Describe(Engine::TypeBuilder<RestorePurchasesButton>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&RestorePurchasesButton::_button>();
    // The three messages are needed because nothing replaces them. The button isn't, because
    // OnCreate looks for one on the same object.
    type.Field<&RestorePurchasesButton::_restored>().Needed();
    type.Field<&RestorePurchasesButton::_notRestored>().Needed();
    type.Field<&RestorePurchasesButton::_stillOpen>().Needed();
}

}  // namespace Orvo::Purchasing
