#include "game/meta/profile/ProfileLevelUpWindow.h"

#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/core/game/AGame.h"

namespace Entities::Profile {

using Orvo::Core::AGame;

void ProfileLevelUpWindow::OnCreate() {
    WindowController::OnCreate();
    if (_claimButton) _claimButton->Clicked.AddListener({this, &ProfileLevelUpWindow::OnClaimClicked});
}

void ProfileLevelUpWindow::PrepareToOpenWindow(const ProfileLevelUpWindowContext& context) {
    Level::SetNumber(_levelText, context.Level);
    auto* profile = AGame::Service<ILevelableProfileManager>();
    if (!profile || !_rewardDisplayController) return;
    _rewardDisplayController->CleanDisplay();
    _rewardDisplayController->SetRewardInstance(profile->GetRewardForLevelUp(context.Level));
    if (_rewardSummaryRevealController) _rewardSummaryRevealController->SetInitialState();
}

void ProfileLevelUpWindow::OnWindowOpened() {
    WindowController::OnWindowOpened();
    if (_rewardSummaryRevealController) _rewardSummaryRevealController->PlayRevealEffect(false);
}

void ProfileLevelUpWindow::OnClaimClicked() {
    auto* profile = AGame::Service<ILevelableProfileManager>();
    int level = CurrentContext().Level;
    if (!profile || !profile->IsLvlUpRewardClaimable(level)) return;
    profile->ClaimLvlUpReward(level, std::make_shared<Orvo::Rewards::InstantClaimMetaData>());
    CloseWindow();
}

// A level whose reward can't be taken yet would show a window that gives nothing.
Engine::Task<> ProfileLevelUpTask::Execute(std::stop_token cancellation) {
    auto* profile = AGame::Service<ILevelableProfileManager>();
    for (int level = 2; profile && level <= profile->Level() && !cancellation.stop_requested(); ++level) {
        if (profile->IsLvlUpRewardClaimable(level))
            co_await OpenAndWaitForWindowResult(_windowDefinition.Get(), cancellation, ProfileLevelUpWindowContext{level});
        profile = AGame::Service<ILevelableProfileManager>();
    }
}

void ProfileLevelUpWindow::Describe(Engine::TypeBuilder<ProfileLevelUpWindow>& type) {
    type.Base<BaseWindowController>();
    type.Field("rewardDisplay", &ProfileLevelUpWindow::_rewardDisplayController);
    type.Field("rewardReveal", &ProfileLevelUpWindow::_rewardSummaryRevealController);
    type.Field("claimButton", &ProfileLevelUpWindow::_claimButton);
    type.Field("levelText", &ProfileLevelUpWindow::_levelText);
}
void ProfileLevelUpTask::Describe(Engine::TypeBuilder<ProfileLevelUpTask>& type) {
    type.Base<AWindowPopupTask>();
    type.Field("window", &ProfileLevelUpTask::_windowDefinition);
}
static const Engine::Described<ProfileLevelUpWindow> window;
static const Engine::Described<ProfileLevelUpTask> task;

}  // namespace Entities::Profile
