#pragma once

#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/window/WindowController.h"
#include "liveops/specialpacks/SpecialPacks.h"

namespace Engine {
class Button;
}
namespace Orvo::Purchasing {
class IAPPurchaseDisplay;
}
namespace Orvo::Rewards {
class ARewardInstanceDisplayController;
}
namespace Orvo::Timer {
class SimpleTimerView;
}

namespace Orvo::SpecialOffers {

// What a pack would cost without its discount: a whole amount less a cent.
DataStructures::Decimal OriginalPrice(DataStructures::Decimal price, int percentDiscount);
// That amount as the store writes this product's price: "€4.99" becomes "€8.99".
std::string PriceTextLike(const Purchasing::ProductMetadata& product, DataStructures::Decimal amount);

// The place of the packs in the shop: the one that is there, with what it costs and would cost, or how long the next takes.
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
    View::TextRef _timesBought;  // of who has had this pack before
    Localization::EngineLocalizedString _timesBoughtText;
    View::ToggleRef _originalPriceToggle;
    Engine::Ref<Rewards::ARewardInstanceDisplayController> _reward;
    Engine::Ref<Purchasing::IAPPurchaseDisplay> _purchase;
    Engine::Ref<Timer::SimpleTimerView> _timer, _cooldownTimer;
};

// Leads from the main view to the pack while there is one.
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

// Closes when the pack that it shows has gone.
class SpecialPackWindowController : public View::WindowController<> {
protected:
    void OnWindowOpening() override { Follow(true); }
    void OnWindowClosing() override { Follow(false); }

private:
    void Follow(bool follow);
    void OnPacksChanged();
};

}  // namespace Orvo::SpecialOffers
