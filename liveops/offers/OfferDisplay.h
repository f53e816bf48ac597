#pragma once

#include "framework/economy/displays/CurrencyDisplays.h"
#include "liveops/offers/IBaseOffer.h"

namespace Orvo::UniversalOffers {

// The price of an offer, on the button that buys it.
class OfferDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<OfferDisplay>& type);
    // It may be none.
    void SetInstance(IBaseOffer* offer);

protected:
    void OnCreate() override;

private:
    void OnClicked();

    Engine::Ref<Engine::Button> _purchaseButton;
    std::vector<Engine::Ref<Currencies::CurrencyDisplay>> _currencyPriceDisplays;
    Engine::Ref<IBaseOffer> _offer;
};

}  // namespace Orvo::UniversalOffers
