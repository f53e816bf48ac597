/*
 * Declares the views through which a player reaches, buys and claims tracks of daily rewards. The
 * button picks a track and opens the window with it, the window shows the view of the selected
 * tab, and that view fills one controller per day. Children know nothing of their parents: they
 * only send signals, which the window and the track view listen to. Everything that depends on a
 * track is redone in a Refresh method when the manager reports a change.
 */
#pragma once

#include "liveops/trackoffers/TrackOffers.h"

namespace Orvo::StateControls {
// Only a Ref to this type is held here, so its name is enough; code that calls it needs the full
// type.
class AMultiStateBehaviour;
}

namespace Entities::Economy {

// Opens the starter packs. Visible while one of them can be bought or has unclaimed rewards.
class FirstPurchaseOfferButtonController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<FirstPurchaseOfferButtonController>& type);

protected:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;

private:
    // Null if no track has anything to give, which also hides the button.
    Track* FirstTrack() const;
    void Refresh() { Orvo::View::SetToggle(_isVisibleToggle, FirstTrack()); }
    void OnTrackChanged(Track&) { Refresh(); }
    void OnClicked();

    std::vector<Engine::Ref<Track>> _definitions;  // the first one with something to offer is opened
    Orvo::View::ToggleRef _isVisibleToggle;
    Engine::Ref<Engine::Button> _openWindowButton;
    Engine::Ref<Orvo::View::WindowDefinition> _offerWindow;
};

// The tab of a track.
class StarterPackTabController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<StarterPackTabController>& type);
    Track* Definition() const { return _definition.Get(); }
    // The window passes the selection in, because a tab doesn't know about the others.
    void Refresh(bool isSelected);
    Engine::Signal<StarterPackTabController&> Clicked;

protected:
    void OnCreate() override;

private:
    void OnClicked() { Clicked.Dispatch(*this); }

    Engine::Ref<Track> _definition;
    Engine::Ref<Engine::Button> _button;
    Orvo::View::ToggleRef _isAvailableToggle;
    Orvo::View::ToggleRef _isSelectedToggle;
};

class StarterPackWindowController : public Orvo::View::WindowController<StarterPackWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<StarterPackWindowController>& type);

protected:
    void OnCreate() override;
    // Runs for each opening, unlike OnCreate, so whatever depends on the context belongs here.
    void PrepareToOpenWindow(const StarterPackWindowContext& context) override;
    void OnWindowClosed(bool onPreload) override;

private:
    // `openedByPlayer` is handed on to the view, whose report of the display receives it.
    void SelectTab(StarterPackTabController& tab, bool openedByPlayer);
    void OnTabClicked(StarterPackTabController& tab) { SelectTab(tab, true); }
    void OnTrackChanged(Track&) { RefreshTabs(); }
    void RefreshTabs();

    std::vector<Engine::Ref<StarterPackTabController>> _tabs;
    Engine::Ref<Orvo::UniversalOffers::OfferViewSlot> _offerContainer;
    Orvo::View::ToggleRef _onlyOneOfferAvailableToggle;
    // The tab whose view is shown; RefreshTabs compares all tabs with it.
    Engine::Ref<StarterPackTabController> _selected;
};

enum class FirstPurchaseRewardState { Normal = 0, Claimable = 1, Claimed = 2 };

// One day of a track.
class FirstPurchaseRewardController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<FirstPurchaseRewardController>& type);
    // Call before the day can be clicked: until then `_day` is 0, and a click would ask for the
    // first day.
    void SetReward(const Orvo::Rewards::Reward& reward, int day);
    void SetState(FirstPurchaseRewardState state);
    Engine::Signal<int> OnClaimed;

protected:
    void OnCreate() override;

private:
    void OnClicked() { OnClaimed.Dispatch(_day); }

    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _firstPurchaseOfferState;
    Engine::Ref<Orvo::Rewards::RewardInstanceDisplayController> _rewardDisplay;
    Orvo::View::TextRef _dayText;
    Engine::Ref<Engine::Button> _claimButton;
    int _day = 0;
};

// Shows the offer of a track and its days.
class TrackOfferController : public Orvo::UniversalOffers::ASpecialOfferController {
public:
    static void Describe(Engine::TypeBuilder<TrackOfferController>& type);
    Orvo::UniversalOffers::OfferDisplay* MainOfferDisplay() const override { return _offerDisplay.Get(); }
    // Expects a Track behind the interface and keeps a reference to it for all later calls.
    void Initialize(Orvo::UniversalOffers::IOfferControllerData& data) override;
    // Reports the track only while it is for sale, not after the purchase.
    void ReportDisplayed(bool openedByPlayer) override;

private:
    void Refresh();
    void OnTrackChanged(Track&) { Refresh(); }
    // Takes a day counted from 0, as sent by OnClaimed, whereas OnClaimClicked leaves the choice
    // of the day to the manager.
    void OnDayClaimed(int day);
    void OnClaimClicked();

    std::vector<Engine::Ref<FirstPurchaseRewardController>> _rewardControllers;
    Engine::Ref<Orvo::Timer::SimpleTimerView> _nextRewardTimer;
    Orvo::View::ToggleRef _isWaitingToggle;
    Engine::Ref<Engine::Button> _claimButton;
    Orvo::View::ToggleRef _isPurchasedToggle;
    Engine::Ref<Orvo::UniversalOffers::OfferDisplay> _offerDisplay;
    Engine::Ref<Track> _track;
};

}  // namespace Entities::Economy
