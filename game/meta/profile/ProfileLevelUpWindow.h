#pragma once

#include "framework/economy/displays/ClaimWindow.h"
#include "framework/ui/window/WindowPopupTasks.h"
#include "game/meta/profile/ProfileLevelViews.h"
#include "game/meta/profile/TowerUnlockReward.h"

namespace Orvo::Tweening {
class TweenAnimationController;
}

namespace Entities::Profile {

struct ProfileLevelUpWindowContext {
    int Level = 0;
};

// Celebrates a level that the player has reached, and gives him what it brings. A new tower has a place of its own.
class ProfileLevelUpWindow : public Orvo::View::WindowController<ProfileLevelUpWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<ProfileLevelUpWindow>& type);
    // What stands in a line of the reel of levels, counted from below. The last of them shows the level before.
    static std::string GetReelText(int level, int line, int lines);

protected:
    void OnShow() override;
    void PrepareToOpenWindow(const ProfileLevelUpWindowContext& context) override;
    void OnWindowOpened() override;
    void OnCreate() override;

private:
    void SetLevelReel(int level);
    void ShowReward(const Orvo::Rewards::Reward& reward);
    void OnClaimClicked();

    Engine::Ref<Orvo::Rewards::ARewardInstanceDisplayController> _rewardDisplayController;
    Engine::Ref<Orvo::Rewards::RewardSummaryRevealController> _rewardSummaryRevealController;
    Engine::Ref<TowerUnlockRewardDisplay> _towerDisplay;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _towerAnimation;
    Engine::Ref<Engine::Button> _claimButton;
    Orvo::View::TextRef _levelText;
    std::vector<Orvo::View::TextRef> _levelReelTexts;  // above the level, from below
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _reelAnimation;
    Orvo::View::TextRef _xpBarFromLevelText, _xpBarToLevelText;
    std::string _xpBarLevelFormat = "LV {0}";
};

// Opens that window for each level whose reward he hasn't taken, when his experience has arrived.
class ProfileLevelUpTask : public Orvo::TaskQueue::AWindowPopupTask {
public:
    static void Describe(Engine::TypeBuilder<ProfileLevelUpTask>& type);
    Engine::Task<> Execute(std::stop_token cancellation) override;

private:
    static constexpr double MAX_WAIT_TIME = 5;  // seconds
    static bool IsLevelOnItsWay();

    Engine::Ref<Orvo::View::WindowDefinition> _windowDefinition;
};

}  // namespace Entities::Profile
