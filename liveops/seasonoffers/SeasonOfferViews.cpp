/*
 * Shows a season's offers either as a flat list or as a chain of pages to scroll through. For the
 * chain, the module component hands its module to OfferChainController, which makes one
 * OfferChainPage per page and gives them to the carousel. A page cell then reads its offers,
 * states and hero from the module in SetData. Pages are filled only while a module is set and the
 * view is visible; either can come first, so both SetModule and OnShow lead to Open.
 */
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/widgets/scrolling/PagedCarousel.h"
#include "framework/ui/widgets/scrolling/ScrollPaging.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/common/ViewExtensions.h"
#include "game/meta/skins/SkinViews.h"
#include "game/meta/skins/heroes/HeroViews.h"
#include "liveops/offers/OfferScroller.h"
#include "liveops/seasonoffers/SeasonOffers.h"
#include "liveops/seasons/SeasonComponents.h"

namespace Entities::Seasonality {

using Orvo::Core::AGame;
using Orvo::UniversalOffers::ResoldOfferController;
using Orvo::View::SetToggle;

// Lists the season's offers. Shows the currencies of their prices above the window.
class OffersModuleComponent : public Orvo::Seasonality::ASeasonModuleComponent<OffersModule> {
public:
    static void Describe(Engine::TypeBuilder<OffersModuleComponent>& type) {
        type.Base<ASeasonModuleComponent<OffersModule>>();
        type.Field("offers", &OffersModuleComponent::_offerList);
        type.Field<&OffersModuleComponent::_requiredCurrencies>();
    }
    void Refresh() override {
        ASeasonModuleComponent::Refresh();
        // Without a module the count is 0, so the loop below never reads from it.
        int count = Module() ? static_cast<int>(Module()->GetOffers().size()) : 0;
        _offerList.UpdateActiveStates(count);
        for (int i = 0; i < count; ++i) _offerList[i].SetOffer(Module()->GetOffers()[i].get());
    }

protected:
    void InitializeModule() override {
        // The currencies are set when the module is initialized; Refresh updates only the list.
        if (_requiredCurrencies) _requiredCurrencies->SetCurrencies(Module()->GetPurchaseCurrenciesFromOffers());
    }

private:
    Orvo::CustomUI::DynamicStageObjectList<ResoldOfferController> _offerList;
    Engine::Ref<Global::RequiredCurrenciesViewBehaviour> _requiredCurrencies;
};

// Shows the hero that a page of an offer chain contains. A click opens the hero's details.
class OfferChainFeaturedHeroDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<OfferChainFeaturedHeroDisplay>& type) {
        type.Fields<&OfferChainFeaturedHeroDisplay::_heroDisplay, &OfferChainFeaturedHeroDisplay::_freeTag,
                    &OfferChainFeaturedHeroDisplay::_detailButton, &OfferChainFeaturedHeroDisplay::_heroDetailWindow>();
    }
    // Shows the hero, and a tag if the hero is free. If hero is null, hides this object.
    void SetHero(Skins::HeroDefinition* hero, bool isFree) {
        // Kept for OnDetailClicked, so that a click opens the hero that was set last.
        _hero = hero;
        if (_freeTag) _freeTag->SetActive(isFree);
        GetObject().SetActive(hero);
        // For null the display is left as it was, since this object has just been deactivated.
        if (hero && _heroDisplay) _heroDisplay->DisplaySkin(hero);
    }

protected:
    void OnCreate() override {
        if (_detailButton) _detailButton->Clicked.AddListener({this, &OfferChainFeaturedHeroDisplay::OnDetailClicked});
    }

private:
    void OnDetailClicked() {
        if (_hero && _heroDetailWindow) _heroDetailWindow->OpenWindow(Skins::HeroDetailWindowContext{_hero});
    }

    Engine::Ref<Skins::SkinDisplayController> _heroDisplay;
    Engine::Ref<Engine::StageObject> _freeTag;
    Engine::Ref<Engine::Button> _detailButton;
    Engine::Ref<Orvo::View::WindowDefinition> _heroDetailWindow;
    Engine::Ref<Skins::HeroDefinition> _hero;
};

// One slot of a page. The state comes from the module through the page cell; the slot doesn't work
// it out from the offer.
class OfferChainEntryDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<OfferChainEntryDisplay>& type) {
        type.Field<&OfferChainEntryDisplay::_offerController>();
        type.Field("state", &OfferChainEntryDisplay::_multiState).Shows<OfferChainEntryState>();
    }
    void SetOffer(Orvo::UniversalOffers::AResoldOffer* offer, OfferChainEntryState state) {
        if (_offerController) _offerController->SetOffer(offer);
        if (_multiState) _multiState->ApplyState(state);
    }

private:
    Engine::Ref<ResoldOfferController> _offerController;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _multiState;
};

// The item that the carousel holds for a page. It says only where to find the content, so a cell
// reads the module's values at the time of SetData.
struct OfferChainPage {
    Engine::Ref<OfferChainModule> Module;
    int Index = 0;
};

class OfferChainPageController : public Orvo::UniversalOffers::AOfferScrollCellView, public Orvo::CustomUI::IDataCell<OfferChainPage> {
public:
    static void Describe(Engine::TypeBuilder<OfferChainPageController>& type) {
        using Self = OfferChainPageController;
        type.Base<AOfferScrollCellView>();
        type.Field("entries", &Self::_offerChainEntries);
        type.Fields<&Self::_fullyClaimedToggle, &Self::_visual, &Self::_defaultCenterpiece, &Self::_featuredHero>();
    }
    void SetData(const OfferChainPage& data) override {
        // A default-constructed item has no module; the cell then keeps what it showed before.
        if (!data.Module) return;
        const OfferChainPageDefinition& page = data.Module->Page(data.Index);
        if (_visual) _visual->ApplyPresets(page.VisualPreset.Get());
        // Pages before the current one count as fully claimed. If the current index is 2, the
        // toggle is on for pages 0 and 1 and off from page 2 on.
        SetToggle(_fullyClaimedToggle, data.Index < data.Module->CurrentPageIndex());
        Skins::HeroDefinition* hero = data.Module->FeaturedHero(data.Index);
        if (_defaultCenterpiece) _defaultCenterpiece->SetActive(!hero);
        if (_featuredHero) _featuredHero->SetHero(hero, data.Module->IsLastOfferFree(data.Index));
        // The loop runs over the slots, not the offers, so that unused slots are switched off.
        // With 5 slots and 3 offers, slots 0 to 2 are filled and 3 and 4 are hidden.
        for (int i = 0; i < std::ssize(_offerChainEntries); ++i) {
            bool isUsed = i < std::ssize(page.Offers);
            _offerChainEntries[i]->GetObject().SetActive(isUsed);
            if (isUsed) _offerChainEntries[i]->SetOffer(data.Module->GetOffer(data.Index, i), data.Module->GetEntryState(data.Index, i));
        }
    }

private:
    std::vector<Engine::Ref<OfferChainEntryDisplay>> _offerChainEntries;
    Orvo::View::ToggleRef _fullyClaimedToggle;
    Engine::Ref<Orvo::VisualPresets::VisualPresetDisplay> _visual;
    Engine::Ref<Engine::StageObject> _defaultCenterpiece;  // shown on a page without a hero
    Engine::Ref<OfferChainFeaturedHeroDisplay> _featuredHero;
};
class OfferChainPages : public Orvo::CustomUI::PagedDataCarousel<OfferChainPage> {};

// Shows the pages of the chain, and a banner with the final reward.
class OfferChainController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<OfferChainController>& type);
    void SetModule(OfferChainModule* module);
    void Refresh();

protected:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;

private:
    void Open();
    void FadeBanner(float position);
    void ShowFinalReward();
    void ShowPages(int index);
    void OnBannerClicked();

    Engine::Ref<OfferChainPages> _pages;
    Engine::Ref<Orvo::CustomUI::ScrollPagingController> _scrollPaging;
    Orvo::View::ToggleRef _hasRemainingOffersToggle;
    Engine::Ref<Engine::Button> _bannerButton;
    Engine::Ref<Engine::CanvasGroup> _bannerGroup;
    Engine::Ref<Orvo::Rewards::RewardInstanceDisplayController> _finalRewardDisplay;
    Engine::Ref<OfferChainFeaturedHeroDisplay> _ultimateHero;  // shown instead of the final reward if the last page has a hero
    Engine::Ref<OfferChainModule> _module;
    std::optional<int> _pageBefore;  // the page to return to; only set while another window, such as the hero's details, covers this one
};

// Ties the controller to the lifetime of the season module and forwards refreshes to it.
class OfferChainModuleComponent : public Orvo::Seasonality::ASeasonModuleComponent<OfferChainModule> {
public:
    static void Describe(Engine::TypeBuilder<OfferChainModuleComponent>& type) {
        type.Base<ABaseSeasonModuleComponent>();
        type.Field<&OfferChainModuleComponent::_controller>();
    }
    void Refresh() override {
        ASeasonModuleComponent::Refresh();
        if (_controller) _controller->Refresh();
    }

protected:
    void InitializeModule() override {
        if (_controller) _controller->SetModule(Module());
    }
    void TerminateModule() override {
        // With null, Open and Refresh return early, so an end-of-frame callback that is still
        // pending does nothing.
        if (_controller) _controller->SetModule(nullptr);
    }

private:
    Engine::Ref<OfferChainController> _controller;
};

void OfferChainController::OnCreate() {
    AViewBehaviour::OnCreate();
    if (_bannerButton) _bannerButton->Clicked.AddListener({this, &OfferChainController::OnBannerClicked});
    // The position counts in pages, with fractions between two pages, so the banner fades along
    // with the scrolling.
    if (_pages) _pages->Scroller().ValueChanged.AddListener({this, &OfferChainController::FadeBanner});
}

// Opens at once only if the view is already visible; otherwise the callback from OnShow does it.
// Null just clears the module and leaves the widgets as they are.
void OfferChainController::SetModule(OfferChainModule* module) {
    _module = module;
    if (module && IsVisible()) Open();
}

// Opens the pages at the end of the frame, because views can't be added while others are being shown.
void OfferChainController::OnShow() {
    AViewBehaviour::OnShow();
    // The view may be hidden again or still have no module by then, so Open checks both.
    AGame::AddEOFCallback({this, &OfferChainController::Open});
    auto* skins = AGame::Service<Skins::SkinManager>();
    auto* heroes = skins ? skins->TryGetModule<Skins::HeroSkinModule>() : nullptr;
    // The featured heroes are redrawn when skins change. Without the skin service or its hero
    // module, the pages are still shown but don't react to such changes.
    if (heroes) ListenWhileShown(heroes->SkinsChangedSignal, {this, &OfferChainController::Refresh});
}

void OfferChainController::OnHide() {
    auto* window = GetObject().GetComponentInParent<Orvo::View::BaseWindowController>(true);
    // If the window is merely covered, the page is kept for the next Open. Otherwise the value is
    // cleared, so that the next Open starts at the chain's current page.
    _pageBefore = window && window->IsOccluded() && _pages ? std::optional(_pages->CurrentIndex()) : std::nullopt;
    AViewBehaviour::OnHide();
}

// Fades the banner out on the last page if that page shows the hero itself.
void OfferChainController::FadeBanner(float position) {
    // Without a module or pages this is -1, and the banner stays as it is.
    int last = _module ? _module->PageCount() - 1 : -1;
    if (!_bannerGroup || last < 0) return;
    // With 5 pages, last is 4: alpha is 1 up to position 3, 0.5 at 3.5 and 0 at 4. Without a hero
    // on the last page the banner stays opaque.
    float alpha = _module->FeaturedHero(last) ? std::clamp(static_cast<float>(last) - position, 0.0f, 1.0f) : 1;
    _bannerGroup->SetAlpha(alpha);
    // From half faded on, at an alpha of 0.5 or less, the banner no longer blocks clicks meant for
    // the page.
    _bannerGroup->SetBlocksRaycasts(alpha > 0.5f);
}

void OfferChainController::Open() {
    if (!_module || !IsVisible()) return;
    _module->MarkSeen();
    // The exchange uses up the remembered page, so it counts for one opening only. An index past
    // the end is lowered to the last page: 4 becomes 3 if there are 4 pages. Without pages the
    // result is -1, which ShowPages raises to 0.
    ShowPages(std::min(std::exchange(_pageBefore, std::nullopt).value_or(_module->CurrentPageIndex()), _module->PageCount() - 1));
}

// Rebuilds the pages but stays on the one being viewed, even if the chain's current page has moved
// on.
void OfferChainController::Refresh() {
    if (_module && _pages && IsVisible()) ShowPages(_pages->CurrentIndex());
}

// Needs a module; Open and Refresh check for it before they call this.
void OfferChainController::ShowPages(int index) {
    std::vector<OfferChainPage> pages;
    for (int i = 0; i < _module->PageCount(); ++i) pages.push_back({_module, i});
    if (_pages) _pages->SetItems(std::move(pages), std::max(index, 0));
    // Must follow SetItems, so that the paging is refreshed for the new pages.
    if (_scrollPaging) _scrollPaging->Refresh();
    SetToggle(_hasRemainingOffersToggle, _module->HasRemainingOffers());
    ShowFinalReward();
    // Called directly, because the hero on the last page can change without any scrolling.
    if (_pages) FadeBanner(_pages->Scroller().Position());
}

void OfferChainController::ShowFinalReward() {
    // The check of the count keeps the index from becoming -1 in an empty chain.
    Skins::HeroDefinition* hero = _module->PageCount() > 0 ? _module->FeaturedHero(_module->PageCount() - 1) : nullptr;
    if (_ultimateHero) _ultimateHero->SetHero(hero, hero && _module->IsLastOfferFree(_module->PageCount() - 1));
    // The reward gives way only if there is both a hero and a display for it. If _ultimateHero
    // isn't assigned, the final reward is shown even for a hero.
    ShowReward(_finalRewardDisplay, hero && _ultimateHero ? nullptr : _module->GenerateFinalReward());
}

// Scrolls instead of calling ShowPages, so the items stay the same and the banner fades on the way
// if the last page has a hero.
void OfferChainController::OnBannerClicked() {
    if (_module && _pages) _pages->Scroller().ScrollTo(static_cast<float>(_module->PageCount() - 1), 0.3f, Engine::Ease::OutQuad);
}

void OfferChainController::Describe(Engine::TypeBuilder<OfferChainController>& type) {
    using Self = OfferChainController;
    type.Base<AViewBehaviour>();
    type.Fields<&Self::_pages, &Self::_scrollPaging, &Self::_hasRemainingOffersToggle, &Self::_bannerButton, &Self::_bannerGroup,
                &Self::_finalRewardDisplay, &Self::_ultimateHero>();
}
static const Engine::Described<OfferChainPages> described;

}  // namespace Entities::Seasonality
