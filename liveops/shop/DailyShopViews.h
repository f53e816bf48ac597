/*
 * Declares a view with a list of deals, a refresh button for an ad and one for a price, and texts
 * for the refreshes that remain.
 */
#pragma once

#include "framework/ui/view/OptionalWidgets.h"
#include "liveops/offers/OfferDisplay.h"

namespace Entities::DailyShop {

// Shows today's deals, and the buttons to refresh them.
class DailyShopDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<DailyShopDisplay>& type);

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    void RefreshDisplays();
    // Drops the returned task, so the click doesn't wait for the refresh. RefreshForAd must handle
    // its own outcome.
    void OnAdClicked() { RefreshForAd(); }
    Engine::Task<> RefreshForAd();
    void OnPriceClicked();

    std::vector<Engine::Ref<Orvo::UniversalOffers::OfferDisplay>> _offerDisplays;  // displays without a deal are hidden
    Engine::Ref<Engine::Button> _refreshForAd;
    Engine::Ref<Engine::Button> _refreshForPrice;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _priceDisplay;
    Orvo::View::ToggleRef _refreshAvailable;
    Orvo::View::TextRef _refreshRemainingText, _totalRefreshAvailableText;
};

}  // namespace Entities::DailyShop
