/*
 * Shows tracks of daily rewards to the player: a button opens a window, its tabs choose a track,
 * and the view of that track shows the offer and its days. Clicks travel up through signals, from
 * day to track view and from tab to window, and the claims end at the TrackOfferManager. The
 * manager's StateChangedSignal brings changes back, and each listener then reads the whole state
 * again instead of tracking differences. No state of a track is kept here, so the views can't
 * disagree with it after a refresh.
 */
#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/ui/widgets/timers/TimerViews.h"
#include "framework/ui/window/WindowDefinition.h"
#include "liveops/trackoffers/TrackOffers.h"

namespace Entities::Economy {

using Orvo::Core::AGame;
using Orvo::Rewards::ClaimState;
using Orvo::View::Listen;
using Orvo::View::SetToggle;

// Opens the starter packs. Visible while one of them can be bought or has unclaimed rewards.
class FirstPurchaseOfferButtonController : public Orvo::View::AViewBehaviour {
public:
    // The names given as strings are the keys used in the data and differ from the members, so a
    // member can be renamed without touching assets, but a key can't.
    static void Describe(Engine::TypeBuilder<FirstPurchaseOfferButtonController>& type) {
        type.Base<AViewBehaviour>();
        type.Field("tracks", &FirstPurchaseOfferButtonController::_definitions);
        type.Field<&FirstPurchaseOfferButtonController::_isVisibleToggle>();
        type.Field<&FirstPurchaseOfferButtonController::_openWindowButton>().Needed();
        type.Field<&FirstPurchaseOfferButtonController::_offerWindow>().Needed();
    }

protected:
    void OnCreate() override {
        AViewBehaviour::OnCreate();
        if (_openWindowButton) _openWindowButton->Clicked.AddListener({this, &FirstPurchaseOfferButtonController::OnClicked});
    }
    void OnShow() override {
        AViewBehaviour::OnShow();
        // Changes made while the button was hidden weren't heard, so the Refresh below is needed
        // each time it is shown.
        if (auto* tracks = AGame::Service<TrackOfferManager>())
            ListenWhileShown(tracks->StateChangedSignal, {this, &FirstPurchaseOfferButtonController::OnTrackChanged});
        Refresh();
    }

private:
    // Goes by the order of the list and skips empty references. With an empty entry, a finished
    // track and one for sale, the third is returned; null means that there is nothing to open.
    Track* FirstTrack() const {
        auto found = std::ranges::find_if(_definitions, [](const auto& track) { return track && track->HasSomethingToGive(); });
        return found == _definitions.end() ? nullptr : found->Get();
    }
    // The pointer serves as the condition: null switches the button off.
    void Refresh() { Orvo::View::SetToggle(_isVisibleToggle, FirstTrack()); }
    void OnTrackChanged(Track&) { Refresh(); }
    void OnClicked() {
        // Looks the track up again, since the first one with something to give may have changed
        // since the last refresh. The true marks the window as opened by the player.
        if (Track* track = FirstTrack(); track && _offerWindow) _offerWindow->OpenWindow(StarterPackWindowContext{track, true});
    }

    std::vector<Engine::Ref<Track>> _definitions;  // the first one with something to offer is opened
    Orvo::View::ToggleRef _isVisibleToggle;
    Engine::Ref<Engine::Button> _openWindowButton;
    Engine::Ref<Orvo::View::WindowDefinition> _offerWindow;
};

// The tab of a track.
class StarterPackTabController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<StarterPackTabController>& type) {
        type.Field("track", &StarterPackTabController::_definition).Needed();
        type.Field<&StarterPackTabController::_button>().Needed();
        type.Fields<&StarterPackTabController::_isAvailableToggle, &StarterPackTabController::_isSelectedToggle>();
    }
    // False without a track, so a tab that passes this check has a definition that isn't null.
    // StarterPackWindowController relies on that.
    bool IsComplete() const { return _definition && _definition->IsComplete(); }
    Track* Definition() const { return _definition.Get(); }
    void Refresh(bool isSelected) {
        SetToggle(_isSelectedToggle, isSelected);
        SetToggle(_isAvailableToggle, _definition && _definition->HasSomethingToGive());
    }
    Engine::Signal<StarterPackTabController&> Clicked;

protected:
    void OnCreate() override {
        if (_button) _button->Clicked.AddListener({this, &StarterPackTabController::OnClicked});
    }

private:
    // Passes the tab itself, so one handler in the window can serve all tabs.
    void OnClicked() { Clicked.Dispatch(*this); }

    Engine::Ref<Track> _definition;
    Engine::Ref<Engine::Button> _button;
    Orvo::View::ToggleRef _isAvailableToggle;
    Orvo::View::ToggleRef _isSelectedToggle;
};

// Holds the tabs and a slot for the view of the selected one. After OnCreate, `_tabs` contains
// only complete tabs, which is why the other methods use a tab and its Definition without checking
// for null.
class StarterPackWindowController : public Orvo::View::WindowController<StarterPackWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<StarterPackWindowController>& type);

protected:
    void OnCreate() override;
    void PrepareToOpenWindow(const StarterPackWindowContext& context) override;
    void OnWindowClosed(bool onPreload) override;

private:
    void SelectTab(StarterPackTabController& tab, bool openedByPlayer);
    // A click on a tab counts as opened by the player, even if the window itself opened
    // automatically.
    void OnTabClicked(StarterPackTabController& tab) { SelectTab(tab, true); }
    void OnTrackChanged(Track&) { RefreshTabs(); }
    void RefreshTabs();

    std::vector<Engine::Ref<StarterPackTabController>> _tabs;
    std::vector<Engine::LoadHandle> _views;  // keeps the views of all tabs loaded while the window is open, so that they appear immediately
    Engine::Ref<Orvo::UniversalOffers::OfferViewSlot> _offerContainer;
    Orvo::View::ToggleRef _onlyOneOfferAvailableToggle;
    Engine::Ref<StarterPackTabController> _selected;
};

// How a day can look. TrackOfferController::Refresh maps Claimed and Claimable to their namesakes
// and every other ClaimState to Normal.
enum class FirstPurchaseRewardState { Normal = 0, Claimable = 1, Claimed = 2 };

// A day of a track.
class FirstPurchaseRewardController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<FirstPurchaseRewardController>& type) {
        type.Field("state", &FirstPurchaseRewardController::_firstPurchaseOfferState).Shows<FirstPurchaseRewardState>();
        type.Fields<&FirstPurchaseRewardController::_rewardDisplay, &FirstPurchaseRewardController::_dayText,
                    &FirstPurchaseRewardController::_claimButton>();
    }
    // Days count from 0 in code and from 1 on screen: day 0 is shown as 1. The day is kept because
    // OnClicked sends it.
    void SetReward(const Orvo::Rewards::Reward& reward, int day) {
        _day = day;
        Orvo::View::SetNumber(_dayText, day + 1);
        ShowReward(_rewardDisplay, reward);
    }
    void SetState(FirstPurchaseRewardState state) {
        if (_firstPurchaseOfferState) _firstPurchaseOfferState->ApplyState(state);
    }
    // Sent on a click, before anything is granted. The listener asks the manager, which may refuse
    // the day.
    Engine::Signal<int> OnClaimed;

protected:
    void OnCreate() override {
        if (_claimButton) _claimButton->Clicked.AddListener({this, &FirstPurchaseRewardController::OnClicked});
    }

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
    // The base class gets at the offer through this; null if the view has no display.
    Orvo::UniversalOffers::OfferDisplay* MainOfferDisplay() const override { return _offerDisplay.Get(); }
    void Initialize(Orvo::UniversalOffers::IOfferControllerData& data) override;
    // Reports the track only while it is for sale, not after the purchase.
    void ReportDisplayed(bool openedByPlayer) override;

private:
    void Refresh();
    void OnTrackChanged(Track&) { Refresh(); }
    void OnDayClaimed(int day);
    void OnClaimClicked();

    std::vector<Engine::Ref<FirstPurchaseRewardController>> _rewardControllers;
    Engine::Ref<Orvo::Timer::SimpleTimerView> _nextRewardTimer;
    Orvo::View::ToggleRef _isWaitingToggle;
    Engine::Ref<Engine::Button> _claimButton;
    Orvo::View::ToggleRef _isPurchasedToggle;
    Engine::Ref<Orvo::UniversalOffers::OfferDisplay> _offerDisplay;
    // Null until Initialize, so methods that can run earlier check it.
    Engine::Ref<Track> _track;
};

void StarterPackWindowController::OnCreate() {
    WindowController::OnCreate();
    for (const auto& tab : _tabs) {
        // Hiding must come before the erase below, which drops the only reference to the tab held
        // here.
        if (tab && !tab->IsComplete()) tab->GetObject().SetActive(false);
    }
    std::erase_if(_tabs, [](const auto& tab) { return !tab || !tab->IsComplete(); });
    for (const auto& tab : _tabs) tab->Clicked.AddListener({this, &StarterPackWindowController::OnTabClicked});
}

void StarterPackWindowController::PrepareToOpenWindow(const StarterPackWindowContext& context) {
    if (auto* tracks = AGame::Service<TrackOfferManager>())
        ListenWhileOpen(tracks->StateChangedSignal, {this, &StarterPackWindowController::OnTrackChanged});
    // Drops the handles from an earlier opening, so they don't pile up if the window is opened
    // again.
    _views.clear();
    for (const auto& tab : _tabs) {
        const auto& view = tab->Definition()->ViewReference();
        if (view.HasValidKey()) _views.push_back(view.LoadAsync());
    }
    // Definitions of the remaining tabs are never null, so a context without a track matches none
    // and the first tab is chosen. With no tabs at all, nothing is selected and the container
    // stays as it is.
    auto found = std::ranges::find_if(_tabs, [&](const auto& tab) { return tab->Definition() == context.Definition.Get(); });
    if (!_tabs.empty()) SelectTab(found == _tabs.end() ? *_tabs.front() : **found, context.OpenedByPlayer);
}

void StarterPackWindowController::OnWindowClosed(bool onPreload) {
    // The shown view is cleared before the handles that keep its asset loaded are released.
    if (_offerContainer) _offerContainer->Clear();
    _views.clear();
    WindowController::OnWindowClosed(onPreload);
}

void StarterPackWindowController::SelectTab(StarterPackTabController& tab, bool openedByPlayer) {
    // Must be set before RefreshTabs, which compares each tab with it.
    _selected = &tab;
    RefreshTabs();
    if (auto* tracks = AGame::Service<TrackOfferManager>()) tracks->OfferDisplayed(*tab.Definition());
    if (_offerContainer) _offerContainer->Show(tab.Definition()->ViewReference(), tab.Definition(), openedByPlayer);
}

void StarterPackWindowController::RefreshTabs() {
    for (const auto& tab : _tabs) tab->Refresh(tab == _selected);
    auto hasSomething = [](const auto& tab) { return tab->Definition()->HasSomethingToGive(); };
    // On for none or one, off from two tabs with something to give.
    SetToggle(_onlyOneOfferAvailableToggle, std::ranges::count_if(_tabs, hasSomething) < 2);
}

// Binds the view to its track; anything but a Track is refused with an exception. Call it once per
// view, because it adds listeners each time. Refresh comes last, since it needs the track and the
// prepared days.
void TrackOfferController::Initialize(Orvo::UniversalOffers::IOfferControllerData& data) {
    _track = Engine::As<Track>(&data);
    if (!_track) throw std::invalid_argument("This view shows tracks of daily rewards alone.");
    if (_offerDisplay) _offerDisplay->SetInstance(_track->PurchaseOffer()->GetCurrentBaseOffer());
    if (_nextRewardTimer) _nextRewardTimer->SetTimerID(TrackOfferManager::NEXT_REWARD_TIMER_ID);
    if (_claimButton) _claimButton->Clicked.AddListener({this, &TrackOfferController::OnClaimClicked});
    for (int day = 0; day < std::ssize(_rewardControllers); ++day) {
        auto& view = *_rewardControllers[day];
        // Spare days are hidden and left unfilled: with five views and three rewards, views 3 and
        // 4 disappear. A track with more rewards than views has days that can be claimed only with
        // the common claim button.
        view.GetObject().SetActive(day < _track->TotalRewards());
        if (day >= _track->TotalRewards()) continue;
        view.SetReward(Engine::Random::Separately([&] { return _track->GenerateReward(day); }), day);
        view.OnClaimed.AddListener({this, &TrackOfferController::OnDayClaimed});
    }
    if (auto* tracks = AGame::Service<TrackOfferManager>()) Listen(tracks->StateChangedSignal, true, this, &TrackOfferController::OnTrackChanged);
    Refresh();
}

void TrackOfferController::ReportDisplayed(bool openedByPlayer) {
    if (_track && !_track->Data().IsPurchased) ASpecialOfferController::ReportDisplayed(openedByPlayer);
}

void TrackOfferController::Refresh() {
    auto* tracks = AGame::Service<TrackOfferManager>();
    if (!tracks || !_track) return;
    // The smaller count keeps the index inside both the views and the rewards.
    for (int day = 0; day < std::min<int>(std::ssize(_rewardControllers), _track->TotalRewards()); ++day) {
        ClaimState state = _track->StateOf(day);
        _rewardControllers[day]->SetState(state == ClaimState::Claimed     ? FirstPurchaseRewardState::Claimed
                                          : state == ClaimState::Claimable ? FirstPurchaseRewardState::Claimable
                                                                           : FirstPurchaseRewardState::Normal);
    }
    bool isPurchased = _track->Data().IsPurchased, canClaim = tracks->CanClaim(*_track);
    SetToggle(_isPurchasedToggle, isPurchased);
    if (_claimButton) _claimButton->GetObject().SetActive(canClaim);
    // True once no later day can open. With three rewards, 0 + 1 and 1 + 1 are below 3, while 2 +
    // 1 reaches it.
    bool isLastDay = _track->DaysPassed() + 1 >= _track->TotalRewards();
    // On only if the track is bought, nothing can be claimed now and another day will come. A day
    // that can't be granted may leave the track unfinished on its last day, and then there is
    // nothing to wait for.
    SetToggle(_isWaitingToggle, isPurchased && !canClaim && !isLastDay && !_track->HasAllClaimed());
}

void TrackOfferController::OnDayClaimed(int day) {
    auto* tracks = AGame::Service<TrackOfferManager>();
    // The order matters: the claim must succeed before HasAllClaimed is asked, so a refused click
    // never closes the window. Days can be claimed in any order, so the closing claim needn't be
    // the last day.
    if (tracks && _track && tracks->ClaimDay(day, *_track) && _track->HasAllClaimed()) SignalCloseWindow.Dispatch();
}

void TrackOfferController::OnClaimClicked() {
    auto* tracks = AGame::Service<TrackOfferManager>();
    // Claims one day per click. If three days are open, it takes three clicks, and the third
    // closes the window.
    if (tracks && _track && tracks->ClaimFirstAvailable(*_track) && _track->HasAllClaimed()) SignalCloseWindow.Dispatch();
}

void StarterPackWindowController::Describe(Engine::TypeBuilder<StarterPackWindowController>& type) {
    type.Base<BaseWindowController>();
    type.Field<&StarterPackWindowController::_tabs>().Needed();
    type.Field<&StarterPackWindowController::_offerContainer>().Needed();
    type.Field<&StarterPackWindowController::_onlyOneOfferAvailableToggle>();
}
void TrackOfferController::Describe(Engine::TypeBuilder<TrackOfferController>& type) {
    using Self = TrackOfferController;
    type.Base<ASpecialOfferController>();
    // Entries are used without a null check, so every element of "days" must be set.
    type.Field("days", &Self::_rewardControllers);
    type.Fields<&Self::_nextRewardTimer, &Self::_isWaitingToggle, &Self::_claimButton, &Self::_isPurchasedToggle>();
    type.Field<&Self::_offerDisplay>().Needed();
}

}  // namespace Entities::Economy
