/*
 * Presents the active special offers as buttons, as cards in the shop and in a window. The two
 * list views fetch the offers of their bundles when they are shown and again on each
 * OffersChanged, then pass them on to buttons or cards. A click on a button stores the popup time
 * in SpecialOfferManager and opens the window. SimpleSpecialOfferController fills such a window
 * and asks for it to be closed after a purchase or a change of the offer. Buttons and cards can
 * get a different offer later, so their setters must replace the old content.
 */
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/widgets/timers/TimerViews.h"
#include "framework/ui/window/WindowDefinition.h"
#include "liveops/offers/OfferScroller.h"
#include "liveops/specialoffers/SpecialOfferManager.h"

namespace Entities::Economy {

using SpecialOfferScrollData = std::shared_ptr<SpecialOfferInstance>;
using Orvo::Core::AGame;
using Orvo::View::SetToggle;

// Opens the window of a special offer.
class SpecialOfferButton : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<SpecialOfferButton>& type) {
        using Self = SpecialOfferButton;
        type.Base<AViewBehaviour>();
        type.Fields<&Self::_isVisibleToggle, &Self::_visual, &Self::_openWindowButton, &Self::_offerWindow, &Self::_timerView>();
    }
    // Accepts null, which hides the button. The visuals and the timer then keep the values of the
    // previous offer, as only the toggle changes.
    void SetOffer(std::shared_ptr<SpecialOfferInstance> offer) {
        _offer = std::move(offer);
        if (_offer && _visual) _visual->ApplyPresets(_offer->Face().VisualPreset.Get());
        if (_offer && _timerView) _timerView->SetTimerID(_offer->TimerId());
        Refresh();
    }

protected:
    void OnCreate() override {
        AViewBehaviour::OnCreate();
        // Subscribes here and not in OnShow, which can run repeatedly and would add the listener
        // again each time.
        if (_openWindowButton) _openWindowButton->Clicked.AddListener({this, &SpecialOfferButton::OnClicked});
    }
    void OnShow() override {
        AViewBehaviour::OnShow();
        Refresh();
    }

private:
    void Refresh() { SetToggle(_isVisibleToggle, _offer && _offer->IsAvailable()); }
    void OnClicked() {
        auto* offers = AGame::Service<SpecialOfferManager>();
        // The offer may have ended since the last refresh. The click then only updates the
        // visibility; no popup time is stored and no window opens.
        if (!_offer || !_offer->IsAvailable() || !offers || !_offerWindow) return Refresh();
        // The stored time also holds back the automatic popup of this offer:
        // TryOpenSpecialOfferTask skips it until its cooldown has passed since this click.
        offers->OfferPopupOpened(*_offer);
        _offerWindow->OpenWindow(_offer->GetOfferWindowContext(true));
    }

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
    static void Describe(Engine::TypeBuilder<SpecialOfferButtonsController>& type) {
        type.Base<AViewBehaviour>();
        type.Fields<&SpecialOfferButtonsController::_bundlesToDisplay, &SpecialOfferButtonsController::_buttons>();
    }

protected:
    void OnShow() override {
        AViewBehaviour::OnShow();
        if (auto* offers = AGame::Service<SpecialOfferManager>())
            ListenWhileShown(offers->OffersChanged, {this, &SpecialOfferButtonsController::UpdateButtons});
        AGame::AddEOFCallback({this, &SpecialOfferButtonsController::UpdateButtons});  // views can't be added while others are being shown
    }

private:
    void UpdateButtons() {
        auto offers = SpecialOfferManager::GetActiveOffers(_bundlesToDisplay);
        // GetActiveOffers returns a new vector, so the filter doesn't touch the bundles. A paused
        // offer gets its button once TryOpenSpecialOfferTask has started its time and dispatched
        // OffersChanged.
        std::erase_if(offers, [](const auto& offer) { return offer->IsPaused(); });
        _buttons.ShowAll(offers, &SpecialOfferButton::SetOffer);
    }

    SpecialOfferManager::Bundles _bundlesToDisplay;
    Orvo::CustomUI::DynamicStageObjectList<SpecialOfferButton> _buttons;
};

// A card in the shop. If the offer has its own view for the shop, shows that instead.
class SpecialOfferScrollCellView : public Orvo::UniversalOffers::AOfferScrollCellView, public Orvo::CustomUI::IDataCell<SpecialOfferScrollData> {
public:
    static void Describe(Engine::TypeBuilder<SpecialOfferScrollCellView>& type) {
        type.Base<AOfferScrollCellView>();
        type.Fields<&SpecialOfferScrollCellView::_offerController, &SpecialOfferScrollCellView::_ownView,
                    &SpecialOfferScrollCellView::_hasOwnViewToggle, &SpecialOfferScrollCellView::_timerView>();
    }
    void SetData(const SpecialOfferScrollData& offer) override {
        if (_offerController) _offerController->SetDefinition(offer->ActiveOfferProvider());
        if (_timerView) _timerView->SetTimerID(offer->TimerId());
        const auto& shopView = offer->ShopView();
        // Both cases are handled on each call, because the cell may have shown another offer
        // before. Without Clear, that offer's own view would stay in the slot.
        SetToggle(_hasOwnViewToggle, shopView.HasValidKey());
        if (!_ownView) return;
        if (shopView.HasValidKey()) _ownView->Show(shopView, offer.get());
        else _ownView->Clear();
    }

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
    static void Describe(Engine::TypeBuilder<SpecialOffersTabViewController>& type) {
        type.Base<AViewBehaviour>();
        type.Fields<&SpecialOffersTabViewController::_bundles, &SpecialOffersTabViewController::_scrollerController,
                    &SpecialOffersTabViewController::_anyAvailableToggle>();
    }

protected:
    void OnShow() override {
        AViewBehaviour::OnShow();
        if (auto* offers = AGame::Service<SpecialOfferManager>())
            ListenWhileShown(offers->OffersChanged, {this, &SpecialOffersTabViewController::UpdateOffers});
        UpdateOffers();
    }

private:
    void UpdateOffers() {
        // Paused offers stay in the list here, unlike in SpecialOfferButtonsController, so they
        // also count for the toggle.
        auto offers = SpecialOfferManager::GetActiveOffers(_bundles);
        SetToggle(_anyAvailableToggle, !offers.empty());
        // Passes the current index on, so that the carousel can keep its place when the offers
        // change. The index is a position and not an offer: with A, B, C and D, index 2 means C;
        // once A has ended, it means D.
        if (_scrollerController) _scrollerController->SetItems(offers, _scrollerController->CurrentIndex());
    }

    SpecialOfferManager::Bundles _bundles;
    Engine::Ref<SpecialOffersScrollerController> _scrollerController;
    Orvo::View::ToggleRef _anyAvailableToggle;
};

// Shows one offer with its price and the remaining time. Closes after the purchase, or when the time is over.
class SimpleSpecialOfferController : public Orvo::UniversalOffers::ASpecialOfferController {
public:
    static void Describe(Engine::TypeBuilder<SimpleSpecialOfferController>& type) {
        type.Base<ASpecialOfferController>();
        type.Field<&SimpleSpecialOfferController::_offerDisplay>();
        type.Field("timerView", &SimpleSpecialOfferController::_simpleTimerView);
    }
    Orvo::UniversalOffers::OfferDisplay* MainOfferDisplay() const override { return _offerDisplay.Get(); }
    void Initialize(Orvo::UniversalOffers::IOfferControllerData& data) override {
        // Data of another type gives null, and the window then stays unfilled and without
        // listeners.
        auto* offer = Engine::As<SpecialOfferInstance>(&data);
        if (!offer || !_offerDisplay) return;
        _offerDisplay->SetInstance(offer->ActiveOfferProvider()->GetCurrentBaseOffer());
        _offerDisplay->PurchasedSignal.AddListener({this, &SimpleSpecialOfferController::OnPurchased});
        offer->OfferChangedSignal.AddListener({this, &SimpleSpecialOfferController::Close});
        if (_simpleTimerView) _simpleTimerView->SetTimerID(offer->TimerId());
    }

private:
    void OnPurchased(Orvo::UniversalOffers::IBaseOffer&) { Close(); }
    void Close() {
        // A purchase can also change the offer, so both listeners may call this for the same
        // window. The exchange lets only the first call through. _hasClosed isn't reset, so an
        // instance asks for closing at most once.
        if (!std::exchange(_hasClosed, true)) SignalCloseWindow.Dispatch();
    }

    Engine::Ref<Orvo::UniversalOffers::OfferDisplay> _offerDisplay;
    Engine::Ref<Orvo::Timer::SimpleTimerView> _simpleTimerView;
    bool _hasClosed = false;
};

static const Engine::Described<SpecialOffersScrollerController> described;

}  // namespace Entities::Economy
