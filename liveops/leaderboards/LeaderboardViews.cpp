#include "liveops/leaderboards/LeaderboardViews.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/economy/displays/RewardDisplays.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/meta/profile/ProfileCosmeticViews.h"

namespace Entities::Leaderboards {

using Level::SetText;
using Level::SetToggle;
using Orvo::Rewards::Reward;

static void ShowReward(const Engine::Ref<Orvo::Rewards::RewardInstanceDisplayController>& display, const Reward& reward) {
    if (!display) return;
    display->CleanDisplay();
    if (reward) display->SetRewardInstance(reward);
}

void LeaderboardParticipantView::Show(const LeaderboardEntry& entry, const Reward& reward) {
    SetText(_positionText, entry.Rank > 0 ? std::to_string(entry.Rank) : "–");
    SetText(_nameText, entry.PlayerName);
    SetText(_scoreText, Orvo::Utils::FormatHelper::FormatLargeNumber(std::llround(entry.Score)));
    SetToggle(_isPlayerToggle, entry.IsPlayer);
    if (_rankState) _rankState->ApplyState(entry.Rank <= 3 ? static_cast<RankState>(entry.Rank) : RankState::Default);
    auto avatar = entry.Metadata.GetValue<Engine::Ref<Profile::AProfileCosmeticDefinition>>(LeaderboardMetadata::AVATAR);
    if (_avatarDisplay) _avatarDisplay->SetCosmetic(avatar && avatar->IsValid() ? avatar.Get() : _fallbackAvatar.Get());
    ShowReward(_rewardDisplay, reward);
}

void ALeaderboardView::SetLeaderboard(LeaderboardDefinition* leaderboard) {
    if (_leaderboard == leaderboard) return;
    StopFollowing();
    _leaderboard = leaderboard;
    if (IsVisible()) Follow();
}

void ALeaderboardView::OnShow() {
    AViewBehaviour::OnShow();
    Follow();
}
void ALeaderboardView::OnHide() {
    StopFollowing();
    AViewBehaviour::OnHide();
}

void ALeaderboardView::Follow() {
    if (!_leaderboard) return;
    _leaderboard->Changed.AddEOFListener({this, &ALeaderboardView::Refresh});
    Orvo::Core::CallOnEndOfFrame({this, &ALeaderboardView::Refresh});  // nothing new can join views that are just being shown
}
void ALeaderboardView::StopFollowing() {
    if (_leaderboard) _leaderboard->Changed.RemoveEOFListener({this, &ALeaderboardView::Refresh});
}
void ALeaderboardView::Refresh() {
    if (_leaderboard && IsVisible()) Show(*_leaderboard);
}

void LeaderboardDisplay::Show(LeaderboardDefinition& leaderboard) {
    LeaderboardEntries entries = leaderboard.Entries();
    _rows.UpdateActiveStates(static_cast<int>(entries.size()));
    for (int i = 0; i < std::ssize(entries); ++i) _rows[i].Show(entries[i], leaderboard.GenerateReward(entries[i].Rank));
}

// The claim

void LeaderboardRewardClaimController::Show(LeaderboardDefinition& leaderboard) {
    if (_isOpen || !_claimWindow || !leaderboard.IsRewardClaimable()) return;
    _isOpen = _claimWindow->OpenWindow(&leaderboard, {this, &LeaderboardRewardClaimController::OnWindowClosed});
}

void LeaderboardRewardClaimWindow::OnCreate() {
    WindowController::OnCreate();
    if (_claimButton) _claimButton->Clicked.AddListener({this, &LeaderboardRewardClaimWindow::OnClaimClicked});
}

void LeaderboardRewardClaimWindow::PrepareToOpenWindow(LeaderboardDefinition& leaderboard) {
    _reward = leaderboard.GenerateReward(leaderboard.LastRank());
    SetText(_rankText, std::to_string(leaderboard.LastRank()));
    ShowReward(_rewardDisplay, _reward);
}

void LeaderboardRewardClaimWindow::OnClaimClicked() {
    Engine::Transform* source = _rewardDisplay ? &_rewardDisplay->GetObject().GetTransform() : nullptr;
    if (CurrentContext().TryClaimReward(_reward, std::make_shared<Orvo::Rewards::FlyInClaimMetaData>(source))) CloseWindow();
}

void LeaderboardSeasonComponent::InitializeModule() {
    for (const auto& view : _views) {
        if (view) view->SetLeaderboard(Module()->Leaderboard());
    }
}

void LeaderboardParticipantView::Describe(Engine::TypeBuilder<LeaderboardParticipantView>& type) {
    type.Field("positionText", &LeaderboardParticipantView::_positionText);
    type.Field("nameText", &LeaderboardParticipantView::_nameText);
    type.Field("scoreText", &LeaderboardParticipantView::_scoreText);
    type.Field("isPlayerToggle", &LeaderboardParticipantView::_isPlayerToggle);
    type.Field("rankState", &LeaderboardParticipantView::_rankState);
    type.Field("avatarDisplay", &LeaderboardParticipantView::_avatarDisplay);
    type.Field("fallbackAvatar", &LeaderboardParticipantView::_fallbackAvatar);
    type.Field("rewardDisplay", &LeaderboardParticipantView::_rewardDisplay);
}
void ALeaderboardView::Describe(Engine::TypeBuilder<ALeaderboardView>& type) { type.Base<AViewBehaviour>(); }
void LeaderboardDisplay::Describe(Engine::TypeBuilder<LeaderboardDisplay>& type) {
    type.Base<ALeaderboardView>().Field("rows", &LeaderboardDisplay::_rows);
}
void LeaderboardRewardClaimController::Describe(Engine::TypeBuilder<LeaderboardRewardClaimController>& type) {
    type.Base<ALeaderboardView>().Field("claimWindow", &LeaderboardRewardClaimController::_claimWindow);
}
void LeaderboardRewardClaimWindow::Describe(Engine::TypeBuilder<LeaderboardRewardClaimWindow>& type) {
    type.Base<BaseWindowController>();
    type.Field("rankText", &LeaderboardRewardClaimWindow::_rankText);
    type.Field("rewardDisplay", &LeaderboardRewardClaimWindow::_rewardDisplay);
    type.Field("claimButton", &LeaderboardRewardClaimWindow::_claimButton);
}
void LeaderboardSeasonComponent::Describe(Engine::TypeBuilder<LeaderboardSeasonComponent>& type) {
    type.Base<ASeasonModuleComponent>().Field("views", &LeaderboardSeasonComponent::_views);
}
static const Engine::Described<LeaderboardParticipantView> row;
static const Engine::Described<LeaderboardDisplay> display;
static const Engine::Described<LeaderboardRewardClaimController> controller;
static const Engine::Described<LeaderboardRewardClaimWindow> window;
static const Engine::Described<LeaderboardSeasonComponent> component;

}  // namespace Entities::Leaderboards
