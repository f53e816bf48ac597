/*
 * Shows the deals of DailyShopManager in a fixed list of displays, and refreshes them for an ad or
 * for a price. OnShow calls FillUp, subscribes to OffersRefreshed and draws once; after that, each
 * signal runs the same RefreshDisplays. The click handlers pass the work to the manager or to
 * OfferDeal and don't draw anything themselves.
 */
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "liveops/offers/OfferDisplay.h"
#include "liveops/shop/DailyShopManager.h"
#include "services/ads/WatchVideo.h"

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

using Orvo::Core::AGame;

void DailyShopDisplay::OnCreate() {
    AViewBehaviour::OnCreate();
    if (_refreshForAd) _refreshForAd->Clicked.AddListener({this, &DailyShopDisplay::OnAdClicked});
    if (_refreshForPrice) _refreshForPrice->Clicked.AddListener({this, &DailyShopDisplay::OnPriceClicked});
}

void DailyShopDisplay::OnShow() {
    AViewBehaviour::OnShow();
    if (auto* shop = AGame::Service<DailyShopManager>()) {
        shop->FillUp();
        // Subscribes after FillUp, because the draw below already covers whatever FillUp changes.
        ListenWhileShown(shop->OffersRefreshed, {this, &DailyShopDisplay::RefreshDisplays});
    }
    RefreshDisplays();
}

void DailyShopDisplay::RefreshDisplays() {
    auto* shop = AGame::Service<DailyShopManager>();
    if (!shop) return;
    const Deals& deals = shop->CurrentOffers();
    for (std::size_t i = 0; i < _offerDisplays.size(); ++i) {
        // An empty entry still uses up its index, so the deal at that position isn't shown.
        if (!_offerDisplays[i]) continue;
        // With 6 displays and 4 deals, the displays 4 and 5 are hidden and get null. Deals beyond
        // the last display are left out.
        _offerDisplays[i]->GetObject().SetActive(i < deals.size());
        _offerDisplays[i]->SetInstance(i < deals.size() ? deals[i].get() : nullptr);
    }
    const CurrencyAmount* price = shop->TryGetRefreshForVirtualCurrencyPrice();
    if (_refreshForAd) _refreshForAd->GetObject().SetActive(shop->IsRefreshForAdAvailable());
    // The price is a pointer, and null hides the button. The price display then keeps its last
    // amount.
    if (_refreshForPrice) _refreshForPrice->GetObject().SetActive(price);
    if (_priceDisplay && price) _priceDisplay->SetAmount(*price);
    Orvo::View::SetToggle(_refreshAvailable, shop->RefreshRemaining() > 0);
    Orvo::View::SetNumber(_refreshRemainingText, shop->RefreshRemaining());
    Orvo::View::SetNumber(_totalRefreshAvailableText, shop->MaxRefreshAvailable());
    // Part of each draw, so deals that arrive while the view is shown are marked, too.
    shop->MarkOffersSeen();
}

Engine::Task<> DailyShopDisplay::RefreshForAd() {
    auto* shop = AGame::Service<DailyShopManager>();
    // Without a shop, this counts as refreshed, so that no callback is registered below.
    bool isRefreshed = !shop || co_await shop->RefreshForAd(_refreshForAd ? &_refreshForAd->GetTransform() : nullptr);
    // The callback is the click handler, so this method then runs again from its start and looks
    // up the shop anew.
    if (!isRefreshed) Orvo::Adverts::CallWhenRewardArrives(DailyShopManager::RefreshLocation, *this, {this, &DailyShopDisplay::OnAdClicked});
}

void DailyShopDisplay::OnPriceClicked() {
    if (auto* shop = AGame::Service<DailyShopManager>()) OfferDeal(*this, shop->RefreshDeal(), _refreshForPrice);
}

void DailyShopDisplay::Describe(Engine::TypeBuilder<DailyShopDisplay>& type) {
    using Self = DailyShopDisplay;
    type.Base<AViewBehaviour>();
    type.Fields<&Self::_offerDisplays, &Self::_refreshForAd, &Self::_refreshForPrice, &Self::_priceDisplay, &Self::_refreshAvailable,
                &Self::_refreshRemainingText, &Self::_totalRefreshAvailableText>();
}

}  // namespace Entities::DailyShop
