#pragma once

#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "services/purchasing/ProductID.h"

namespace Orvo::StateControls {
class AMultiStateBehaviour;
}

namespace Orvo::UniversalOffers {

// What a product costs in real money, as the store writes it for this player, or why there is no price.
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
    Engine::Ref<StateControls::AMultiStateBehaviour> _priceMultiState;  // named after the states
    ProductPriceState _state = ProductPriceState::Unavailable;
};

}  // namespace Orvo::UniversalOffers
