#pragma once

#include "framework/core/Fwd.h"
#include "framework/economy/displays/RewardDisplays.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/scrolling/RecyclingList.h"
#include "game/level/fight/towers/ILevelableProfileManager.h"

namespace Entities::Profile {

using Level::ILevelableProfileManager;

// Shows a level and the progress to the next one.
class ProfileLevelView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ProfileLevelView>& type);
    void SetData(int level, int currentExp, int nextLevelExp);

private:
    Engine::Ref<Engine::Slider> _levelProgressBar;
    Orvo::View::TextRef _levelText;
    Orvo::View::TextRef _currentExpText;
    Orvo::View::TextRef _nextLevelExpText;
};

// Shows the local player's level and updates it while visible.
class ProfileLevelDisplayController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ProfileLevelDisplayController>& type);

protected:
    void OnShow() override;

private:
    void Refresh();
    Engine::Ref<ProfileLevelView> _display;
};

// Shows the player's progress in the campaign.
class ProfileRecordsDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ProfileRecordsDisplay>& type);

protected:
    void OnShow() override;

private:
    Orvo::View::TextRef _nightsText;      // stages won in Normal mode
    Orvo::View::TextRef _hardNightsText;  // stages won in Hard mode
    Orvo::View::TextRef _starsText;
};

enum class ProfileLvlUpRewardState { Locked = 0, AvailableToClaim = 1, Claimed = 2 };

// Shows the reward of one level.
class ProfileLvlUpRewardRowDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ProfileLvlUpRewardRowDisplay>& type);
    void SetData(int level, const Orvo::Rewards::Reward& reward, ProfileLvlUpRewardState state);
    int Level() const { return _level; }
    Engine::Signal<ProfileLvlUpRewardRowDisplay&> OnClaimButtonClickedSignal;

protected:
    void OnCreate() override;

private:
    Engine::Ref<Orvo::Rewards::RewardInstanceDisplayController> _rewardDisplay;
    Orvo::View::TextRef _levelText;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _stateBehaviour;
    Engine::Ref<Engine::Button> _claimButton;
    int _level = 0;
};

// Lists the rewards of the levels from 2 to a few above the player's level, and whether they are claimed, available or locked.
class ProfileLvlUpRewardScrollerController : public Orvo::View::AViewBehaviour, public Orvo::CustomUI::IRecyclingListSource {
public:
    static void Describe(Engine::TypeBuilder<ProfileLvlUpRewardScrollerController>& type);
    int RowCount() const override;
    void ShowRow(int index, Engine::StageObject& row) override;

protected:
    void OnShow() override;
    void OnFrame() override;

private:
    void ShowLater() { _isStale = true; }
    void OnClaimButtonClicked(ProfileLvlUpRewardRowDisplay& row);
    void JumpToNext();  // scrolls to the first reward that isn't claimed yet

    Engine::Ref<Orvo::CustomUI::RecyclingList> _scroller;
    int _unlockedLvlUpRewardsDisplayCount = 10;
    bool _isStale = false;
};

}  // namespace Entities::Profile
