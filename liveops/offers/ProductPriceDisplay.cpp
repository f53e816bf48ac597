/*
 * Turns the store's texts for one product into a price text and one of four display states.
 * Showing the view, setting a product and a change of the store's state while the view is shown
 * all end in Refresh. It builds the texts anew each time, so no price is kept between calls.
 */
#include "liveops/offers/ProductPriceDisplay.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "services/purchasing/display/IAPPurchaseDisplay.h"

namespace Orvo::UniversalOffers {

using Purchasing::IPurchasingManager;
using enum ProductPriceDisplay::ProductPriceState;

void ProductPriceDisplay::OnShow() {
    AViewBehaviour::OnShow();
    if (auto* store = Core::AGame::Service<IPurchasingManager>()) ListenWhileShown(store->OnStateChange(), {this, &ProductPriceDisplay::Refresh});
    Refresh();
}

void ProductPriceDisplay::SetProduct(const Purchasing::ProductID& product) {
    _product = product;
    Refresh();
}

static ProductPriceDisplay::ProductPriceState StateOf(const Purchasing::ProductTexts& texts) {
    switch (texts.State) {
        case Purchasing::ProductTexts::ProductState::Unavailable: return Unavailable;
        case Purchasing::ProductTexts::ProductState::Missing: return NotFound;
        case Purchasing::ProductTexts::ProductState::ForSale: return Initialized;
        // Covers each state not named above, so a product counts as pending until the store
        // reports one of those three.
        default: return Pending;
    }
}

void ProductPriceDisplay::Refresh() {
    // Without a text widget, _state isn't updated either, so CurrentPriceState keeps its last
    // value, at first Unavailable.
    if (!_priceText) return;
    Purchasing::ProductTexts texts(_product.ID());
    _state = StateOf(texts);
    _priceText->SetText(texts.Price);
    if (_priceMultiState) _priceMultiState->ApplyState(_state);
}

void ProductPriceDisplay::Describe(Engine::TypeBuilder<ProductPriceDisplay>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&ProductPriceDisplay::_product, &ProductPriceDisplay::_priceText>();
    type.Field<&ProductPriceDisplay::_priceMultiState>().Shows<ProductPriceState>();
}

}  // namespace Orvo::UniversalOffers
