/*
 * Shows the player's level, campaign records and level-up rewards. The displays read the managers
 * when they are shown, and the level display and the reward list also follow changes of
 * experience. In the reward list, each row passes its button click up with itself as the argument,
 * and the list claims the reward, refreshes the rows and scrolls on. Reloading the list is only
 * requested through _isStale and happens in OnFrame.
 */
#include "game/meta/profile/ProfileLevelViews.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Slider.h"
#include "framework/core/localization/Locale.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/economy/displays/RewardDisplays.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/widgets/scrolling/RecyclingList.h"
#include "game/meta/world/WorldManager.h"

namespace Entities::Profile {

using Orvo::Core::AGame;

void ProfileLevelView::SetData(int level, int currentExp, int nextLevelExp) {
    if (_levelProgressBar) {
        // A requirement below 1 means that there is no next level, so the bar is full. Otherwise,
        // 30 of 120 fills a quarter.
        bool isEndless = nextLevelExp < 1;
        _levelProgressBar->SetNormalizedValue(isEndless ? 1
                                                        : Orvo::View::SafeRatio(static_cast<float>(currentExp), static_cast<float>(nextLevelExp)));
    }
    Orvo::View::SetNumber(_levelText, level);
    Orvo::View::SetNumber(_currentExpText, currentExp);
    Orvo::View::SetNumber(_nextLevelExpText, nextLevelExp);
}

// Shows the local player's level and updates it while visible.
class ProfileLevelDisplayController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ProfileLevelDisplayController>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&ProfileLevelDisplayController::_display>().Needed();
    }

protected:
    void OnShow() override {
        auto* profile = AGame::Service<ILevelableProfileManager>();
        if (!profile) return;
        ListenWhileShown(profile->OnExperienceChanged(), {this, &ProfileLevelDisplayController::Refresh});
        // Refreshes when the player changes the language, because the format of numbers depends on it.
        ListenWhileShown(Orvo::Localization::Locale::Changed(), {this, &ProfileLevelDisplayController::Refresh});
        // The listeners report later changes only, so the current values are shown once here.
        Refresh();
    }

private:
    void Refresh() {
        auto* profile = AGame::Service<ILevelableProfileManager>();
        // The manager is looked up on each call instead of being kept, and a refresh without one
        // leaves the old values.
        if (profile && _display) _display->SetData(profile->Level(), profile->CurrentExperience(), profile->NextLevelRequiredExperience());
    }
    Engine::Ref<ProfileLevelView> _display;
};

// Shows the player's progress in the campaign.
class ProfileRecordsDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ProfileRecordsDisplay>& type) {
        type.Base<AViewBehaviour>();
        type.Fields<&ProfileRecordsDisplay::_nightsText, &ProfileRecordsDisplay::_hardNightsText, &ProfileRecordsDisplay::_starsText>();
    }

protected:
    void OnShow() override {
        auto* world = AGame::Service<WorldProgress::WorldManager>();
        // Without a world the texts keep what they showed before.
        if (!world) return;
        int nights = 0, hardNights = 0, stars = 0;
        for (const auto& stage : world->UnlockedStageInstances()) {
            for (Level::StageDiffMode mode : Engine::EnumValues<Level::StageDiffMode>()) {
                // Each mode of a stage counts separately. A stage won in Normal and Hard adds 1 to
                // both counts, and its stars from both modes go into one sum.
                Level::StageModeWrapper& played = stage->GetModeInstance(mode);
                (mode == Level::StageDiffMode::Hard ? hardNights : nights) += played.IsCompleted();
                for (int star = 0; star < played.GetTotalStarCount(); ++star) stars += played.IsStarRewardUnlocked(star);
            }
        }
        Orvo::View::SetNumber(_nightsText, nights);
        Orvo::View::SetNumber(_hardNightsText, hardNights);
        Orvo::View::SetNumber(_starsText, stars);
    }

private:
    Orvo::View::TextRef _nightsText;      // stages won in Normal mode
    Orvo::View::TextRef _hardNightsText;  // stages won in Hard mode
    Orvo::View::TextRef _starsText;
};

// Shows the reward of one level.
class ProfileLvlUpRewardRowDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ProfileLvlUpRewardRowDisplay>& type) {
        type.Fields<&ProfileLvlUpRewardRowDisplay::_rewardDisplay, &ProfileLvlUpRewardRowDisplay::_levelText,
                    &ProfileLvlUpRewardRowDisplay::_claimButton>();
        type.Field<&ProfileLvlUpRewardRowDisplay::_stateBehaviour>().Shows<ProfileLvlUpRewardState>();
    }
    // A recycled row is filled again for other levels, so this must set everything that depends on
    // the level, and the old reward is cleaned away before the new one is set.
    void SetData(int level, const Orvo::Rewards::Reward& reward, ProfileLvlUpRewardState state) {
        _level = level;
        Orvo::View::SetNumber(_levelText, level);
        if (_rewardDisplay) {
            _rewardDisplay->CleanDisplay();
            _rewardDisplay->SetRewardInstance(reward);
        }
        if (_stateBehaviour) _stateBehaviour->ApplyState(state);
    }
    int Level() const { return _level; }
    Engine::Signal<ProfileLvlUpRewardRowDisplay&> OnClaimButtonClickedSignal;

protected:
    void OnCreate() override {
        // Sends the row itself, so that the listener can read its level and use its transform for
        // the claim effect.
        if (_claimButton) _claimButton->Clicked.AddListener({this, [this] { OnClaimButtonClickedSignal.Dispatch(*this); }});
    }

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
    static void Describe(Engine::TypeBuilder<ProfileLvlUpRewardScrollerController>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&ProfileLvlUpRewardScrollerController::_scroller>().Needed();
        // Even with 0, the list includes the next level, since it starts at 2.
        type.Field("levelsAhead", &ProfileLvlUpRewardScrollerController::_unlockedLvlUpRewardsDisplayCount).AtLeast(0);
    }
    // At level 7 with the default of 10 there are 17 rows, for levels 2 to 18, because row 0
    // stands for level 2.
    int RowCount() const override {
        auto* profile = AGame::Service<ILevelableProfileManager>();
        return profile ? profile->Level() + _unlockedLvlUpRewardsDisplayCount : 0;
    }
    void ShowRow(int index, Engine::StageObject& object) override {
        auto* row = object.GetComponent<ProfileLvlUpRewardRowDisplay>();
        auto* profile = AGame::Service<ILevelableProfileManager>();
        if (!row || !profile) return;
        int level = index + 2;
        // Claimed is tested first. What is neither claimed nor claimable counts as locked.
        auto state = profile->IsLvlUpRewardClaimed(level)     ? ProfileLvlUpRewardState::Claimed
                     : profile->IsLvlUpRewardClaimable(level) ? ProfileLvlUpRewardState::AvailableToClaim
                                                              : ProfileLvlUpRewardState::Locked;
        row->SetData(level, profile->GetRewardForLevelUp(level), state);
        row->OnClaimButtonClickedSignal.AddListener({this, &ProfileLvlUpRewardScrollerController::OnClaimButtonClicked});
    }

protected:
    void OnShow() override {
        auto* profile = AGame::Service<ILevelableProfileManager>();
        if (profile) profile->OnExperienceChanged().AddListener({this, &ProfileLvlUpRewardScrollerController::ShowLater});
        ShowLater();
    }
    // Loads the list one frame later, because rows create views, which isn't possible while their parent is being shown.
    void OnFrame() override {
        auto* profile = AGame::Service<ILevelableProfileManager>();
        // The exchange comes first in the condition, so the flag is cleared even when the manager
        // or the scroller is missing. That request is then dropped, not repeated on each frame.
        if (!std::exchange(_isStale, false) || !profile || !_scroller) return;
        _scroller->SetSource(this);
        JumpToNext();
    }

private:
    // Several changes before the next frame lead to one reload, as they only set the flag.
    void ShowLater() { _isStale = true; }
    void OnClaimButtonClicked(ProfileLvlUpRewardRowDisplay& row) {
        auto* profile = AGame::Service<ILevelableProfileManager>();
        // The state shown in a row may be outdated at the time of the click, so the manager
        // decides again.
        if (!profile || !profile->IsLvlUpRewardClaimable(row.Level())) return;
        // The position and the level are taken from the row before RefreshRows, which can fill the
        // row with another level.
        Orvo::Rewards::VisualSourcePosition source(&row.GetTransform());
        profile->ClaimLvlUpReward(row.Level(), std::make_shared<Orvo::Rewards::FlyInClaimMetaData>(source, Engine::Action<>(), true));
        _scroller->RefreshRows();
        JumpToNext();
    }
    // scrolls to the first reward that isn't claimed yet
    void JumpToNext() {
        auto* profile = AGame::Service<ILevelableProfileManager>();
        // The next reward belongs to MaxLvlUpClaimedLevel + 1, and a level sits in row level - 2,
        // which makes - 1 in total. With 5 claimed, row 4 shows level 6. The maximum keeps the row
        // from being negative.
        if (profile) _scroller->JumpTo(std::max(profile->MaxLvlUpClaimedLevel() - 1, 0));
    }

    Engine::Ref<Orvo::CustomUI::RecyclingList> _scroller;
    int _unlockedLvlUpRewardsDisplayCount = 10;
    bool _isStale = false;
};

void ProfileLevelView::Describe(Engine::TypeBuilder<ProfileLevelView>& type) {
    type.Fields<&ProfileLevelView::_levelProgressBar, &ProfileLevelView::_levelText, &ProfileLevelView::_currentExpText,
                &ProfileLevelView::_nextLevelExpText>();
}

}  // namespace Entities::Profile
