#pragma once

#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/window/WindowController.h"
#include "liveops/specialpacks/SpecialPacks.h"
#include "services/Fwd.h"

namespace Orvo::SpecialOffers {

// Returns the price of a pack without its discount, as a whole amount minus one cent.
DataStructures::Decimal OriginalPrice(DataStructures::Decimal price, int percentDiscount);
// Formats an amount like the store's price for this product: "€4.99" becomes "€8.99".
std::string PriceTextLike(const Purchasing::ProductMetadata& product, DataStructures::Decimal amount);

// Shows the current pack in the shop with its price and its original price, or the time until the next pack.
class ShopSpecialOfferDisplay : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ShopSpecialOfferDisplay>& type);

protected:
    void OnShow() override;

private:
    void Refresh();
    void Show(const SpecialOfferRewardPack& pack);

    View::ToggleRef _activeToggle, _cooldownToggle;
    View::TextRef _name, _discount, _originalPrice;
    Localization::EngineLocalizedString _discountText;
    View::TextRef _timesBought;  // the number of purchases of this pack; empty before the first one
    Localization::EngineLocalizedString _timesBoughtText;
    View::ToggleRef _originalPriceToggle;
    Engine::Ref<Rewards::ARewardInstanceDisplayController> _reward;
    Engine::Ref<Purchasing::IAPPurchaseDisplay> _purchase;
    Engine::Ref<Timer::SimpleTimerView> _timer, _cooldownTimer;
};

// Opens the pack's window from the main view. Visible while there is a pack.
class SpecialPackButton : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<SpecialPackButton>& type);

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    void Refresh();
    void OnClicked();

    View::ToggleRef _isVisibleToggle;
    Engine::Ref<Engine::Button> _openWindowButton;
    Engine::Ref<Timer::SimpleTimerView> _timer;
};

// Closes when the shown pack is no longer available.
class SpecialPackWindowController : public View::WindowController<> {
protected:
    void OnWindowOpening() override;

private:
    void OnPacksChanged();
};

}  // namespace Orvo::SpecialOffers
