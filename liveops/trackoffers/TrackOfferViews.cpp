#include "liveops/trackoffers/TrackOfferViews.h"

#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/ui/widgets/timers/TimerViews.h"
#include "framework/ui/window/WindowDefinition.h"

namespace Entities::Economy {

using Orvo::View::Listen;
using Orvo::View::SetToggle;
using Orvo::Core::AGame;
using Orvo::Rewards::ClaimState;

// Button

Track* FirstPurchaseOfferButtonController::FirstTrack() const {
    auto found = std::ranges::find_if(_definitions, [](const auto& track) { return track && track->HasSomethingToGive(); });
    return found == _definitions.end() ? nullptr : found->Get();
}

void FirstPurchaseOfferButtonController::OnCreate() {
    AViewBehaviour::OnCreate();
    if (_openWindowButton) _openWindowButton->Clicked.AddListener({this, &FirstPurchaseOfferButtonController::OnClicked});
}

void FirstPurchaseOfferButtonController::OnShow() {
    AViewBehaviour::OnShow();
    if (auto* tracks = AGame::Service<TrackOfferManager>())
        Listen(tracks->StateChangedSignal, true, this, &FirstPurchaseOfferButtonController::OnTrackChanged);
    Refresh();
}

void FirstPurchaseOfferButtonController::OnHide() {
    if (auto* tracks = AGame::Service<TrackOfferManager>())
        Listen(tracks->StateChangedSignal, false, this, &FirstPurchaseOfferButtonController::OnTrackChanged);
    AViewBehaviour::OnHide();
}

void FirstPurchaseOfferButtonController::OnClicked() {
    if (Track* track = FirstTrack(); track && _offerWindow) _offerWindow->OpenWindow(StarterPackWindowContext{track, true});
}

// Window

void StarterPackTabController::OnCreate() {
    if (_button) _button->Clicked.AddListener({this, &StarterPackTabController::OnClicked});
}

void StarterPackTabController::Refresh(bool isSelected) {
    SetToggle(_isSelectedToggle, isSelected);
    SetToggle(_isAvailableToggle, _definition && _definition->HasSomethingToGive());
}

void StarterPackWindowController::OnCreate() {
    WindowController::OnCreate();
    std::erase_if(_tabs, [](const auto& tab) { return !tab || !tab->Definition(); });
    for (const auto& tab : _tabs) tab->Clicked.AddListener({this, &StarterPackWindowController::OnTabClicked});
}

void StarterPackWindowController::PrepareToOpenWindow(const StarterPackWindowContext& context) {
    if (auto* tracks = AGame::Service<TrackOfferManager>())
        Listen(tracks->StateChangedSignal, true, this, &StarterPackWindowController::OnTrackChanged);
    auto found = std::ranges::find_if(_tabs, [&](const auto& tab) { return tab->Definition() == context.Definition.Get(); });
    if (!_tabs.empty()) SelectTab(found == _tabs.end() ? *_tabs.front() : **found, context.OpenedByPlayer);
}

void StarterPackWindowController::OnWindowClosed(bool onPreload) {
    if (auto* tracks = AGame::Service<TrackOfferManager>())
        Listen(tracks->StateChangedSignal, false, this, &StarterPackWindowController::OnTrackChanged);
    if (_offerContainer) _offerContainer->Clear();
    WindowController::OnWindowClosed(onPreload);
}

void StarterPackWindowController::SelectTab(StarterPackTabController& tab, bool openedByPlayer) {
    _selected = &tab;
    RefreshTabs();
    if (auto* tracks = AGame::Service<TrackOfferManager>()) tracks->OfferDisplayed(*tab.Definition());
    if (_offerContainer) _offerContainer->Show(tab.Definition()->ViewReference(), tab.Definition(), openedByPlayer);
}

void StarterPackWindowController::RefreshTabs() {
    for (const auto& tab : _tabs) tab->Refresh(tab == _selected);
    auto hasSomething = [](const auto& tab) { return tab->Definition()->HasSomethingToGive(); };
    SetToggle(_onlyOneOfferAvailableToggle, std::ranges::count_if(_tabs, hasSomething) < 2);
}

// Track

void FirstPurchaseRewardController::OnCreate() {
    if (_claimButton) _claimButton->Clicked.AddListener({this, &FirstPurchaseRewardController::OnClicked});
}

void FirstPurchaseRewardController::SetReward(const Orvo::Rewards::Reward& reward, int day) {
    _day = day;
    Orvo::View::SetNumber(_dayText, day + 1);
    if (!_rewardDisplay) return;
    _rewardDisplay->CleanDisplay();
    _rewardDisplay->SetRewardInstance(reward);
}

void FirstPurchaseRewardController::SetState(FirstPurchaseRewardState state) {
    if (_firstPurchaseOfferState) _firstPurchaseOfferState->ApplyState(state);
}

void TrackOfferController::Initialize(Orvo::UniversalOffers::IOfferControllerData& data) {
    _track = Engine::As<Track>(&data);
    if (!_track) throw std::invalid_argument("This view shows tracks of daily rewards alone.");
    if (_offerDisplay) _offerDisplay->SetInstance(_track->PurchaseOffer()->GetCurrentBaseOffer());
    if (_nextRewardTimer) _nextRewardTimer->SetTimerID(TrackOfferManager::NEXT_REWARD_TIMER_ID);
    if (_claimButton) _claimButton->Clicked.AddListener({this, &TrackOfferController::OnClaimClicked});
    for (int day = 0; day < std::ssize(_rewardControllers); ++day) {
        auto& view = *_rewardControllers[day];
        view.GetObject().SetActive(day < _track->TotalRewards());
        if (day >= _track->TotalRewards()) continue;
        view.SetReward(Engine::Random::Aside([&] { return _track->GenerateReward(day); }), day);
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
    for (int day = 0; day < std::min<int>(std::ssize(_rewardControllers), _track->TotalRewards()); ++day) {
        ClaimState state = _track->StateOf(day);
        _rewardControllers[day]->SetState(state == ClaimState::Claimed     ? FirstPurchaseRewardState::Claimed
                                          : state == ClaimState::Claimable ? FirstPurchaseRewardState::Claimable
                                                                           : FirstPurchaseRewardState::Normal);
    }
    bool isPurchased = _track->Data().IsPurchased, canClaim = tracks->CanClaim(*_track);
    SetToggle(_isPurchasedToggle, isPurchased);
    if (_claimButton) _claimButton->GetObject().SetActive(canClaim);
    SetToggle(_isWaitingToggle, isPurchased && !canClaim && !_track->HasAllClaimed());
}

void TrackOfferController::OnDayClaimed(int day) {
    auto* tracks = AGame::Service<TrackOfferManager>();
    if (tracks && _track && tracks->ClaimDay(day, *_track) && _track->HasAllClaimed()) SignalCloseWindow.Dispatch();
}

void TrackOfferController::OnClaimClicked() {
    auto* tracks = AGame::Service<TrackOfferManager>();
    if (tracks && _track && tracks->ClaimFirstAvailable(*_track) && _track->HasAllClaimed()) SignalCloseWindow.Dispatch();
}

void FirstPurchaseOfferButtonController::Describe(Engine::TypeBuilder<FirstPurchaseOfferButtonController>& type) {
    type.Base<AViewBehaviour>();
    type.Field("tracks", &FirstPurchaseOfferButtonController::_definitions);
    type.Fields<&FirstPurchaseOfferButtonController::_isVisibleToggle, &FirstPurchaseOfferButtonController::_openWindowButton,
                &FirstPurchaseOfferButtonController::_offerWindow>();
}
void StarterPackTabController::Describe(Engine::TypeBuilder<StarterPackTabController>& type) {
    type.Field("track", &StarterPackTabController::_definition);
    type.Fields<&StarterPackTabController::_button, &StarterPackTabController::_isAvailableToggle, &StarterPackTabController::_isSelectedToggle>();
}
void StarterPackWindowController::Describe(Engine::TypeBuilder<StarterPackWindowController>& type) {
    type.Base<BaseWindowController>();
    type.Fields<&StarterPackWindowController::_tabs, &StarterPackWindowController::_offerContainer,
                &StarterPackWindowController::_onlyOneOfferAvailableToggle>();
}
void FirstPurchaseRewardController::Describe(Engine::TypeBuilder<FirstPurchaseRewardController>& type) {
    type.Field("state", &FirstPurchaseRewardController::_firstPurchaseOfferState);
    type.Fields<&FirstPurchaseRewardController::_rewardDisplay, &FirstPurchaseRewardController::_dayText,
                &FirstPurchaseRewardController::_claimButton>();
}
void TrackOfferController::Describe(Engine::TypeBuilder<TrackOfferController>& type) {
    using Self = TrackOfferController;
    type.Base<ASpecialOfferController>();
    type.Field("days", &Self::_rewardControllers);
    type.Fields<&Self::_nextRewardTimer, &Self::_isWaitingToggle, &Self::_claimButton, &Self::_isPurchasedToggle, &Self::_offerDisplay>();
}

}  // namespace Entities::Economy
