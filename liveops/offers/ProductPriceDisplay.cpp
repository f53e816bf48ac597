#include "liveops/offers/ProductPriceDisplay.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "services/purchasing/IPurchasingManager.h"

namespace Orvo::UniversalOffers {

using Purchasing::IPurchasingManager;
using enum ProductPriceDisplay::ProductPriceState;

void ProductPriceDisplay::OnShow() {
    AViewBehaviour::OnShow();
    if (auto* store = Core::AGame::Service<IPurchasingManager>())
        store->OnStateChange().AddListener({this, &ProductPriceDisplay::Refresh});
    Refresh();
}

void ProductPriceDisplay::OnHide() {
    if (auto* store = Core::AGame::Service<IPurchasingManager>())
        store->OnStateChange().RemoveListener({this, &ProductPriceDisplay::Refresh});
    AViewBehaviour::OnHide();
}

void ProductPriceDisplay::SetProduct(const Purchasing::ProductID& product) {
    _product = product;
    Refresh();
}

static std::pair<ProductPriceDisplay::ProductPriceState, std::string> PriceOf(const std::string& productID) {
    auto* store = Core::AGame::Service<IPurchasingManager>();
    if (!store) return {Unavailable, ""};
    if (productID.empty() || !store->Initialized()) return {Unavailable, store->UnavailablePrice()};
    Purchasing::StoreProductRef product = store->GetProduct(productID);
    if (!product) return {NotFound, store->MissingProductPrice()};
    if (store->IsProductDeferred(productID)) return {Pending, store->PendingPurchase()};
    if (store->IsPurchaseInProgress(productID)) return {Pending, store->PurchaseInProgressText()};
    return {Initialized, product->Metadata.LocalizedPriceString};
}

void ProductPriceDisplay::Refresh() {
    if (!_priceText) return;
    auto [state, text] = PriceOf(_product.ID());
    _state = state;
    _priceText->SetText(text);
    if (_priceMultiState) _priceMultiState->ApplyState(state);
}

void ProductPriceDisplay::Describe(Engine::TypeBuilder<ProductPriceDisplay>& type) {
    type.Base<AViewBehaviour>();
    type.Field("product", &ProductPriceDisplay::_product);
    type.Field("priceText", &ProductPriceDisplay::_priceText);
    type.Field("priceMultiState", &ProductPriceDisplay::_priceMultiState);
}
static const Engine::Described<ProductPriceDisplay> described;

}  // namespace Orvo::UniversalOffers
