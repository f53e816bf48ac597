#pragma once

#include "framework/core/Fwd.h"
#include "framework/economy/displays/ClaimWindow.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/window/WindowController.h"
#include "game/meta/profile/TowerUnlockReward.h"

namespace Entities::Profile {

struct ProfileLevelUpWindowContext {
    int Level = 0;
};

// Shows a new level of the player and claims its reward. A new tower has a separate display.
class ProfileLevelUpWindow : public Orvo::View::WindowController<ProfileLevelUpWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<ProfileLevelUpWindow>& type);
    // Returns the text of one line in the animated reel of levels. Line 0 is at the bottom, and the last line shows the previous level.
    static std::string GetReelText(int level, int line, int lines);
    // Also claims the reward. Otherwise, the window would open again at Home.
    void HandleBackKeyPress() override;

protected:
    void OnShow() override;
    void PrepareToOpenWindow(const ProfileLevelUpWindowContext& context) override;
    void OnWindowOpened() override;
    void OnCreate() override;

private:
    void SetLevelReel(int level);
    void ShowReward(const Orvo::Rewards::Reward& reward);
    bool TryClaim();
    void OnClaimClicked();

    Engine::Ref<Orvo::Rewards::ARewardInstanceDisplayController> _rewardDisplayController;
    Engine::Ref<Orvo::Rewards::RewardSummaryRevealController> _rewardSummaryRevealController;
    Engine::Ref<TowerUnlockRewardDisplay> _towerDisplay;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _towerAnimation;
    Engine::Ref<Engine::Button> _claimButton;
    Orvo::View::TextRef _levelText;
    std::vector<Orvo::View::TextRef> _levelReelTexts;  // the lines of the animated reel above the level, from bottom to top
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _reelAnimation;
    Orvo::View::TextRef _xpBarFromLevelText, _xpBarToLevelText;
    std::string _xpBarLevelFormat = "LV {0}";
};

}  // namespace Entities::Profile
