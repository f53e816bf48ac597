/*
 * Declares the components that present a season's offers, as a list or as a chain of pages. The
 * module components receive the start and refresh of their season module, and the one for the
 * chain also its end; it passes all of them on to OfferChainController. The controller decides
 * which page is shown and when, while page cells, slots and the hero display only show what they
 * are given.
 */
#pragma once

#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/widgets/scrolling/PagedCarousel.h"
#include "liveops/offers/OfferScroller.h"
#include "liveops/seasonoffers/SeasonOffers.h"
#include "liveops/seasons/SeasonComponents.h"

namespace Engine {
// Forward declarations are enough for this and the following classes, because they are used here
// only as arguments of Ref.
class CanvasGroup;
}
namespace Orvo::CustomUI {
class ScrollPagingController;
}
namespace Entities::Global {
class RequiredCurrenciesViewBehaviour;
}
namespace Entities::Skins {
class SkinDisplayController;
}

namespace Entities::Seasonality {

using Orvo::UniversalOffers::ResoldOfferController;

// Lists the season's offers. Shows the currencies of their prices above the window.
class OffersModuleComponent : public Orvo::Seasonality::ASeasonModuleComponent<OffersModule> {
public:
    static void Describe(Engine::TypeBuilder<OffersModuleComponent>& type);
    void Refresh() override;

protected:
    void InitializeModule() override;

private:
    Orvo::CustomUI::DynamicStageObjectList<ResoldOfferController> _offerList;
    Engine::Ref<Global::RequiredCurrenciesViewBehaviour> _requiredCurrencies;
};

// Shows the hero of a page. A click opens the hero's details.
class OfferChainFeaturedHeroDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<OfferChainFeaturedHeroDisplay>& type);
    // Null hides the hero.
    void SetHero(Skins::HeroDefinition* hero, bool isFree);

protected:
    void OnCreate() override;

private:
    void OnDetailClicked();

    Engine::Ref<Skins::SkinDisplayController> _heroDisplay;
    Engine::Ref<Engine::StageObject> _freeTag;
    Engine::Ref<Engine::Button> _detailButton;
    Engine::Ref<Orvo::View::WindowDefinition> _heroDetailWindow;
    // The hero passed to SetHero last; null while this object is hidden, and a click then does
    // nothing.
    Engine::Ref<Skins::HeroDefinition> _hero;
};

// Shows a single offer of a page together with its state in the chain.
class OfferChainEntryDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<OfferChainEntryDisplay>& type);
    void SetOffer(Orvo::UniversalOffers::AResoldOffer* offer, OfferChainEntryState state);

private:
    Engine::Ref<ResoldOfferController> _offerController;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _multiState;
};

// Refers to a page by its position in the module. Holds no offers itself, so it doesn't go stale
// when their states change.
struct OfferChainPage {
    Engine::Ref<OfferChainModule> Module;
    int Index = 0;
};

class OfferChainPageController : public Orvo::UniversalOffers::AOfferScrollCellView, public Orvo::CustomUI::IDataCell<OfferChainPage> {
public:
    static void Describe(Engine::TypeBuilder<OfferChainPageController>& type);
    // Can be called again with another page: parts that the new page doesn't use are switched off.
    void SetData(const OfferChainPage& page) override;

private:
    // Slots in the order of the page's offers: slot i shows offer i.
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
    // Null detaches the module. May be called before or after the view is shown.
    void SetModule(OfferChainModule* module);
    // Keeps the page that is being viewed. Does nothing while the view is hidden or has no module.
    void Refresh();

protected:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;

private:
    // Marks the module as seen and picks the first page to show: the remembered one, or else the
    // chain's current page.
    void Open();
    // The position is in pages and may be fractional, such as 3.5 halfway between pages 3 and 4.
    void FadeBanner(float position);
    void ShowFinalReward();
    // Requires a module. Negative indices are raised to 0, but the upper limit is up to the
    // caller.
    void ShowPages(int index);
    void OnBannerClicked();

    Engine::Ref<OfferChainPages> _pages;
    Engine::Ref<Orvo::CustomUI::ScrollPagingController> _scrollPaging;
    Orvo::View::ToggleRef _hasRemainingOffersToggle;
    Engine::Ref<Engine::Button> _bannerButton;
    Engine::Ref<Engine::CanvasGroup> _bannerGroup;
    Engine::Ref<Orvo::Rewards::RewardInstanceDisplayController> _finalRewardDisplay;
    Engine::Ref<OfferChainFeaturedHeroDisplay> _ultimateHero;  // shown instead of the final reward if the last page has a hero
    // Null before the module is initialized and after it is terminated.
    Engine::Ref<OfferChainModule> _module;
    std::optional<int> _pageBefore;  // set if another window, such as the hero's details, covers this one
};

class OfferChainModuleComponent : public Orvo::Seasonality::AUniqueSeasonModuleComponent<OfferChainModule> {
public:
    static void Describe(Engine::TypeBuilder<OfferChainModuleComponent>& type);
    void Refresh() override;

protected:
    void InitializeModule() override;
    void TerminateModule() override;

private:
    Engine::Ref<OfferChainController> _controller;
};

}  // namespace Entities::Seasonality
