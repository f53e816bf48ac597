/*
 * Presents a reached level and hands out its reward. ProfileLevelUpTask walks through the levels
 * and opens the window for one at a time, with the level as its context. PrepareToOpenWindow fills
 * in the texts and the reward, OnShow starts the animations, and OnWindowOpened reveals the
 * reward. The button and the back key both claim through TryClaim, which asks the profile manager
 * again whether the reward is claimable.
 */
#include "game/meta/profile/ProfileLevelUpWindow.h"

#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/ui/window/WindowPopupTasks.h"
#include "game/meta/profile/ProfileLevelViews.h"

namespace Entities::Profile {

using Orvo::Core::AGame;

void ProfileLevelUpWindow::OnCreate() {
    WindowController::OnCreate();
    if (_claimButton) _claimButton->Clicked.AddListener({this, &ProfileLevelUpWindow::OnClaimClicked});
}

void ProfileLevelUpWindow::PrepareToOpenWindow(const ProfileLevelUpWindowContext& context) {
    Orvo::View::SetNumber(_levelText, context.Level);
    SetLevelReel(context.Level);
    auto* profile = AGame::Service<ILevelableProfileManager>();
    if (profile) ShowReward(profile->GetRewardForLevelUp(context.Level));
    if (_rewardSummaryRevealController) _rewardSummaryRevealController->SetInitialState();
}

void ProfileLevelUpWindow::ShowReward(const Orvo::Rewards::Reward& reward) {
    using Orvo::Rewards::RewardUtils;
    Orvo::Rewards::RewardList parts = RewardUtils::FlattenRewardInstanceToList(reward);
    // The predicate also tests _towerDisplay, so without that display nothing is found and the
    // block below can use the pointer unchecked. Only the first match is taken out; a second tower
    // stays in the general list.
    auto tower = std::ranges::find_if(parts, [&](const auto& part) { return _towerDisplay && _towerDisplay->CanDisplay(*part); });
    if (_towerDisplay) _towerDisplay->GetObject().SetActive(tower != parts.end());
    if (tower != parts.end()) {
        _towerDisplay->SetRewardInstance(*tower);
        parts.erase(tower);
    }
    if (!_rewardDisplayController) return;
    _rewardDisplayController->CleanDisplay();
    _rewardDisplayController->SetRewardInstance(RewardUtils::FromList(std::move(parts)));
}

std::string ProfileLevelUpWindow::GetReelText(int level, int line, int lines) {
    if (line == lines - 1) return std::to_string(level - 1);
    int digit = ((level - line + 9) % 10 + 10) % 10;
    return level < 10 ? std::to_string(digit) : fmt::format("{}{}", level / 10, digit);
}

void ProfileLevelUpWindow::SetLevelReel(int level) {
    int lines = static_cast<int>(_levelReelTexts.size());
    for (int i = 0; i < lines; ++i) Orvo::View::SetText(_levelReelTexts[i], GetReelText(level, i, lines));
    auto name = [this](int number) {
        std::string text = _xpBarLevelFormat;
        std::size_t index = text.find("{0}");
        // 3 is the length of {0}. Level 7 with the default format gives LV 6 and LV 7; a format
        // without the placeholder is shown as it is.
        return index == std::string::npos ? text : text.replace(index, 3, std::to_string(number));
    };
    Orvo::View::SetText(_xpBarFromLevelText, name(level - 1));
    Orvo::View::SetText(_xpBarToLevelText, name(level));
}

void ProfileLevelUpWindow::OnShow() {
    if (_reelAnimation) _reelAnimation->Play();
    // ShowReward switches the tower display on or off, so its active state tells whether there is
    // a tower to animate.
    if (_towerAnimation && _towerDisplay && _towerDisplay->GetObject().IsActive()) _towerAnimation->Play();
}

void ProfileLevelUpWindow::OnWindowOpened() {
    if (_rewardSummaryRevealController) _rewardSummaryRevealController->PlayRevealEffect(false);
}

bool ProfileLevelUpWindow::TryClaim() {
    auto* profile = AGame::Service<ILevelableProfileManager>();
    int level = CurrentContext().Level;
    if (!profile || !profile->IsLvlUpRewardClaimable(level)) return false;
    profile->ClaimLvlUpReward(level, std::make_shared<Orvo::Rewards::InstantClaimMetaData>());
    return true;
}

void ProfileLevelUpWindow::OnClaimClicked() {
    if (TryClaim()) CloseWindow();
}

void ProfileLevelUpWindow::HandleBackKeyPress() {
    // The result is ignored, because the back key has to work even when nothing can be claimed.
    TryClaim();
    WindowController::HandleBackKeyPress();
}

// Opens the window for each level with an unclaimed reward. Waits up to MAX_WAIT_TIME until earned experience is displayed.
class ProfileLevelUpTask : public Orvo::TaskQueue::AWindowPopupTask {
public:
    static void Describe(Engine::TypeBuilder<ProfileLevelUpTask>& type) {
        type.Base<AWindowPopupTask>();
        type.Field("window", &ProfileLevelUpTask::_windowDefinition).Needed();
    }
    // Skips levels whose reward can't be claimed, because their window would be empty.
    Engine::Task<> Execute(std::stop_token cancellation) override {
        double start = Engine::Time::Now();
        while (WillReachNextLevel() && Engine::Time::Now() - start <= MAX_WAIT_TIME && !cancellation.stop_requested()) co_await Engine::NextFrame();
        auto* profile = AGame::Service<ILevelableProfileManager>();
        // Levels start at 1, so the first level-up is to 2. The bound is read again on each pass,
        // so a level gained while a window is open is included.
        for (int level = 2; profile && level <= profile->Level() && !cancellation.stop_requested(); ++level) {
            if (profile->IsLvlUpRewardClaimable(level))
                co_await OpenAndWaitForWindowResult(_windowDefinition.Get(), cancellation, ProfileLevelUpWindowContext{level});
            // The manager may be gone after the wait, and a null pointer ends the loop.
            profile = AGame::Service<ILevelableProfileManager>();
        }
    }

private:
    static constexpr double MAX_WAIT_TIME = 5;  // seconds
    // True while the displayed experience lags behind a total that already suffices: with 80
    // shown, 120 owned and 100 needed, the task waits.
    static bool WillReachNextLevel() {
        auto* profile = AGame::Service<ILevelableProfileManager>();
        auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
        auto* pocket = profile && currencies ? currencies->GetCurrencyPocket(profile->ExperienceCurrency()) : nullptr;
        return pocket && pocket->DisplayValue() < pocket->Value() && pocket->Value() >= profile->NextLevelRequiredExperience();
    }

    Engine::Ref<Orvo::View::WindowDefinition> _windowDefinition;
};

void ProfileLevelUpWindow::Describe(Engine::TypeBuilder<ProfileLevelUpWindow>& type) {
    using Self = ProfileLevelUpWindow;
    type.Base<BaseWindowController>();
    type.Field("rewardDisplay", &Self::_rewardDisplayController);
    type.Field("rewardReveal", &Self::_rewardSummaryRevealController);
    type.Fields<&Self::_towerDisplay, &Self::_towerAnimation, &Self::_claimButton, &Self::_levelText, &Self::_levelReelTexts, &Self::_reelAnimation,
                &Self::_xpBarFromLevelText, &Self::_xpBarToLevelText>();
    type.Field<&Self::_xpBarLevelFormat>().Placeholders({"0"});
}

}  // namespace Entities::Profile
