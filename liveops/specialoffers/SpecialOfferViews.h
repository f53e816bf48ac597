#pragma once

#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "liveops/offers/OfferScroller.h"
#include "liveops/specialoffers/SpecialOfferManager.h"

namespace Orvo::VisualPresets {
class VisualPresetDisplay;
}

namespace Entities::Economy {

// Opens the window of a special offer.
class SpecialOfferButton : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<SpecialOfferButton>& type);
    void SetOffer(std::shared_ptr<SpecialOfferInstance> offer);

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    void Refresh();
    void OnClicked();

    Orvo::View::ToggleRef _isVisibleToggle;
    Engine::Ref<Orvo::VisualPresets::VisualPresetDisplay> _visual;
    Engine::Ref<Engine::Button> _openWindowButton;
    Engine::Ref<Orvo::View::WindowDefinition> _offerWindow;
    Engine::Ref<Orvo::Timer::SimpleTimerView> _timerView;
    std::shared_ptr<SpecialOfferInstance> _offer;
};

// Shows a button for each special offer whose time is running.
class SpecialOfferButtonsController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<SpecialOfferButtonsController>& type);

protected:
    void OnShow() override;
    void OnHide() override;

private:
    void UpdateButtons();

    SpecialOfferManager::Bundles _bundlesToDisplay;
    Orvo::CustomUI::DynamicStageObjectList<SpecialOfferButton> _buttons;
};

using SpecialOfferScrollData = std::shared_ptr<SpecialOfferInstance>;

// A card in the shop. If the offer has its own view for the shop, shows that instead.
class SpecialOfferScrollCellView : public Orvo::UniversalOffers::AOfferScrollCellView,
                                   public Orvo::CustomUI::IDataCell<SpecialOfferScrollData> {
public:
    static void Describe(Engine::TypeBuilder<SpecialOfferScrollCellView>& type);
    void SetData(const SpecialOfferScrollData& offer) override;

private:
    Engine::Ref<Orvo::UniversalOffers::OfferController> _offerController;
    Engine::Ref<Orvo::UniversalOffers::OfferViewSlot> _ownView;
    Orvo::View::ToggleRef _hasOwnViewToggle;
    Engine::Ref<Orvo::Timer::SimpleTimerView> _timerView;
};
class SpecialOffersScrollerController : public Orvo::CustomUI::PagedDataCarousel<SpecialOfferScrollData> {};

// Shows the offers of some bundles side by side in the shop.
class SpecialOffersTabViewController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<SpecialOffersTabViewController>& type);

protected:
    void OnShow() override;
    void OnHide() override;

private:
    void UpdateOffers();

    SpecialOfferManager::Bundles _bundles;
    Engine::Ref<SpecialOffersScrollerController> _scrollerController;
    Orvo::View::ToggleRef _anyAvailableToggle;
};

// Shows one offer with its price and the remaining time. Closes after the purchase.
class SimpleSpecialOfferController : public Orvo::UniversalOffers::ASpecialOfferController {
public:
    static void Describe(Engine::TypeBuilder<SimpleSpecialOfferController>& type);
    Orvo::UniversalOffers::OfferDisplay* MainOfferDisplay() const override { return _offerDisplay.Get(); }
    void Initialize(Orvo::UniversalOffers::IOfferControllerData& data) override;

private:
    void OnPurchased(Orvo::UniversalOffers::IBaseOffer&) { SignalCloseWindow.Dispatch(); }

    Engine::Ref<Orvo::UniversalOffers::OfferDisplay> _offerDisplay;
    Engine::Ref<Orvo::Timer::SimpleTimerView> _simpleTimerView;
};

}  // namespace Entities::Economy
