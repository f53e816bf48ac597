#pragma once

#include "framework/core/definitions/ToggleableField.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/economy/displays/RewardDisplays.h"
#include "framework/ui/Fwd.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/scrolling/RecyclingList.h"
#include "liveops/seasons/battlepass/BattlePassSeasonModule.h"

namespace Orvo::Seasonality {

using Orvo::View::TextRef;
using Orvo::View::ToggleRef;
using MultiStateRef = Engine::Ref<StateControls::AMultiStateBehaviour>;

// Base class for views of the active pass. Refreshes when the pass changes.
class ABattlePassView : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ABattlePassView>& type);
    void SetModule(SeasonModuleID* id);

protected:
    SeasonModuleID* PassID() const { return _moduleID.Get(); }
    BattlePassSeasonModule* Pass() const { return _pass.Get(); }
    // Updates the view. Pass() is null if no pass is active.
    virtual void Refresh() = 0;
    void OnShow() override;

private:
    Engine::Ref<SeasonModuleID> _moduleID;
    ActiveBattlePass _pass;
};

enum class BattlePassDisplayState { InProgress = 0, ClaimReward = 1, NewSeason = 2, Completed = 3, InBonusBank = 4, Locked = 5 };

// Shows the player's progress, with the images and colours of the season.
class BattlePassDisplay : public ABattlePassView {
public:
    static void Describe(Engine::TypeBuilder<BattlePassDisplay>& type);

protected:
    void Refresh() override;

private:
    BattlePassDisplayState StateOf(const BattlePassSeasonModule& pass) const;

    VisualPresets::VisualSwitcherBundle _visual;
    View::ToggleRef _isMultiPassToggle;
    TextRef _currentTierText;
    TextRef _rewardProgressText;
    Engine::Ref<Engine::Slider> _rewardProgressSlider;
    Engine::Ref<Timer::SimpleTimerView> _seasonTimer;
    MultiStateRef _seasonState;
    MultiStateRef _progressState;
    bool _ignoreClaimState = false;
    MultiStateRef _highestPassUnlockedState;  // the names of the states are the indices of the tracks
};

// Shows the reward of one tier on one track.
class BattlePassRewardDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BattlePassRewardDisplay>& type);
    void Show(BattlePassSeasonModule& pass, int tier, BattlePassClaimMode claimMode);

protected:
    void OnCreate() override;

private:
    void OnClicked();

    Engine::Ref<BattlePassTrackDefinition> _track;
    Engine::Ref<Engine::Button> _claimButton;
    MultiStateRef _rewardState;
    Engine::Ref<Rewards::RewardInstanceDisplayController> _rewardDisplay;
    Engine::Ref<BattlePassSeasonModule> _pass;
    int _tier = -1;
    BattlePassClaimMode _claimMode{};
};

// Shows a tier with its rewards and its part of the progress bar that connects all tiers.
class BattlePassTierDisplay : public Engine::Component {
public:
    enum class TierState { Locked = 0, Unlocked = 1, Current = 2, Next = 3 };
    static void Describe(Engine::TypeBuilder<BattlePassTierDisplay>& type);
    void Show(BattlePassSeasonModule& pass, int tier, BattlePassClaimMode claimMode);

private:
    TextRef _tierText;
    TextRef _totalPointsText;
    ToggleRef _isLastToggle;  // on for the last tier
    MultiStateRef _currentTierState;
    Engine::Ref<Engine::Slider> _roadHere;   // the part of the progress bar before the middle of this tier
    Engine::Ref<Engine::Slider> _roadAhead;  // the part of the progress bar after the middle of this tier
    std::vector<Engine::Ref<BattlePassRewardDisplay>> _rewardDisplays;
};

// Shows the bonus bank after the last tier.
class BattlePassBonusBankDisplay : public Engine::Component {
public:
    enum class BonusBankState { Disabled = 0, Empty = 1, ReadyToClaim = 2, Completed = 3 };
    static void Describe(Engine::TypeBuilder<BattlePassBonusBankDisplay>& type);
    void Show(BattlePassSeasonModule& pass);
    // Shows what each further bonus tier pays if the player buys this track. Hides the object if there is none.
    void ShowOffer(const BattlePassSeasonModule& pass, BattlePassTrackDefinition* track);

protected:
    void OnCreate() override;

private:
    void OnClicked();
    void ShowDescription(const BattlePassSeasonModule& pass);

    MultiStateRef _mainState;
    // {MAXTIER} is the number of tiers before the bank, {LASTTIER} the number including it, {APVALUE} the points for a bonus tier.
    Engine::Ref<Localization::LocalizeStringEvent> _description;
    Engine::Ref<Rewards::RewardInstanceDisplayController> _rewardDisplay;
    Engine::Ref<Engine::Button> _claimButton;
    Engine::Ref<BattlePassSeasonModule> _pass;
};

// A row of the list of tiers. The last row is the bonus bank.
class BattlePassRow : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BattlePassRow>& type);
    void Show(BattlePassSeasonModule& pass, int index, BattlePassClaimMode claimMode);

private:
    Engine::Ref<BattlePassTierDisplay> _tier;
    Engine::Ref<BattlePassBonusBankDisplay> _bonusBank;
};

// The scrolling list of all tiers.
class BattlePassPanelController : public ABattlePassView, public CustomUI::IRecyclingListSource {
public:
    static void Describe(Engine::TypeBuilder<BattlePassPanelController>& type);
    int RowCount() const override;
    void ShowRow(int index, Engine::StageObject& row) override;

protected:
    void OnCreate() override;
    void OnShow() override;
    void Refresh() override;
    void OnFrame() override;

private:
    void ScrollToCurrentTier();
    void ShowNextPreviewTier();
    void OnClaimAllClicked();
    void OnPreviewClicked();
    // Returns the pass's own claim mode, unless this view overrides it.
    BattlePassClaimMode ClaimMode() const;

    Utils::ToggleableField<BattlePassClaimMode> _overrideClaimMode;
    Engine::Ref<CustomUI::RecyclingList> _scroller;
    Engine::Ref<Engine::Button> _claimAllButton;
    int _claimAllRewardsShowThreshold = 0;
    ToggleRef _hasRewardsToClaimToggle;
    // Previews the next tier of PreviewTiers().
    Engine::Ref<BattlePassTierDisplay> _rewardPreviewItem;
    ToggleRef _displayNextPreviewTier;
    Engine::Ref<Engine::Button> _scrollToPreviewTierButton;
    float _scrollToTierTime = 0.5f;  // in seconds
    int _previewTier = -1;

    Engine::Ref<BattlePassSeasonModule> _shownPass;
    enum class Rows { UpToDate, Changed, OfOtherPass } _rows = Rows::OfOtherPass;  // how the visible rows differ from the pass
};

}  // namespace Orvo::Seasonality
