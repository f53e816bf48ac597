#pragma once

#include "framework/economy/displays/ClaimWindow.h"
#include "framework/ui/window/WindowPopupTasks.h"
#include "game/meta/profile/ProfileLevelViews.h"

namespace Entities::Profile {

struct ProfileLevelUpWindowContext {
    int Level = 0;
};

// Celebrates a level that the player has reached, and gives him what it brings.
class ProfileLevelUpWindow : public Orvo::View::WindowController<ProfileLevelUpWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<ProfileLevelUpWindow>& type);

protected:
    void PrepareToOpenWindow(const ProfileLevelUpWindowContext& context) override;
    void OnWindowOpened() override;
    void OnCreate() override;

private:
    void OnClaimClicked();

    Engine::Ref<Orvo::Rewards::ARewardInstanceDisplayController> _rewardDisplayController;
    Engine::Ref<Orvo::Rewards::RewardSummaryRevealController> _rewardSummaryRevealController;
    Engine::Ref<Engine::Button> _claimButton;
    Level::TextRef _levelText;
};

// Opens that window for each level whose reward he hasn't taken, when he is back in the main view.
class ProfileLevelUpTask : public Orvo::TaskQueue::AWindowPopupTask {
public:
    static void Describe(Engine::TypeBuilder<ProfileLevelUpTask>& type);
    Engine::Task<> Execute(std::stop_token cancellation) override;

private:
    Engine::Ref<Orvo::View::WindowDefinition> _windowDefinition;
};

}  // namespace Entities::Profile
