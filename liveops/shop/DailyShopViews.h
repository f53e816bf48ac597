#pragma once

#include "framework/ui/view/OptionalWidgets.h"
#include "liveops/offers/OfferDisplay.h"

namespace Entities::DailyShop {

// The deals of today, and the way to others.
class DailyShopDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<DailyShopDisplay>& type);

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    void RefreshDisplays();
    void OnAdClicked() { RefreshForAd(); }
    Engine::Task<> RefreshForAd();
    void OnPriceClicked();

    std::vector<Engine::Ref<Orvo::UniversalOffers::OfferDisplay>> _offerDisplays;  // what has no deal is hidden
    Engine::Ref<Engine::Button> _refreshForAd;
    Engine::Ref<Engine::Button> _refreshForPrice;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _priceDisplay;
    Orvo::View::ToggleRef _refreshAvailable;
    Orvo::View::TextRef _refreshRemainingText, _totalRefreshAvailableText;
};

}  // namespace Entities::DailyShop
