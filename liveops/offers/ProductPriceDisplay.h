#pragma once

#include "framework/core/Fwd.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "services/purchasing/ProductID.h"

namespace Orvo::UniversalOffers {

// Shows the price of a product in real money, in the store's format, or why there is no price.
class ProductPriceDisplay : public View::AViewBehaviour {
public:
    enum class ProductPriceState { Unavailable = 0, NotFound = 1, Pending = 2, Initialized = 3 };
    static void Describe(Engine::TypeBuilder<ProductPriceDisplay>& type);

    const Purchasing::ProductID& Product() const { return _product; }
    void SetProduct(const Purchasing::ProductID& product);
    ProductPriceState CurrentPriceState() const { return _state; }

protected:
    void OnShow() override;

private:
    void Refresh();

    Purchasing::ProductID _product;
    View::TextRef _priceText;
    Engine::Ref<StateControls::AMultiStateBehaviour> _priceMultiState;  // the states have the names of ProductPriceState
    ProductPriceState _state = ProductPriceState::Unavailable;
};

}  // namespace Orvo::UniversalOffers
