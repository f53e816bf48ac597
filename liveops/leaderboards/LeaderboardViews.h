#pragma once

#include "framework/ui/Fwd.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/widgets/scrolling/RecyclingList.h"
#include "framework/ui/window/WindowController.h"
#include "liveops/leaderboards/LeaderboardParticipantView.h"
#include "liveops/leaderboards/LeaderboardRewardTable.h"
#include "liveops/leaderboards/SeasonLeaderboard.h"
#include "liveops/seasons/SeasonComponents.h"

namespace Entities::Leaderboards {

// Base class for views of a leaderboard. Refreshes when the leaderboard changes, while the view is visible.
class ALeaderboardView : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ALeaderboardView>& type);
    void SetDefinition(LeaderboardDefinition* leaderboard);

protected:
    void OnShow() override;
    // Called when the view becomes visible.
    virtual void Begin(LeaderboardInstance&) {}
    virtual void Refresh(LeaderboardInstance& leaderboard) = 0;
    LeaderboardInstance* Board() const { return _definition ? &_definition->Board() : nullptr; }

private:
    void OnChanged();
    void OnEndOfFrame();
    Engine::Ref<LeaderboardDefinition> _definition;
};

// Shows the rows, and the player's own row below them. Loads them each time it becomes visible. Without a scroller, shows only the player's row.
class LeaderboardDisplay : public ALeaderboardView, public Orvo::CustomUI::IRecyclingListSource {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardDisplay>& type);
    int RowCount() const override;
    void ShowRow(int index, Engine::StageObject& row) override;

    void ScrollToPlayer();

protected:
    void OnCreate() override;
    void Begin(LeaderboardInstance& leaderboard) override;
    void Refresh(LeaderboardInstance& leaderboard) override;
    void OnFrame() override;

private:
    void ShowRows();
    int FindPlayerRow() const;
    void ScrollTo(int row);
    void ShowScrollButtons() const;
    static const RankRewards* RewardsOf(const LeaderboardInstance& leaderboard, const LeaderboardEntry& entry);

    Engine::Ref<Orvo::CustomUI::RecyclingList> _scroller;
    // Scroll to the first row, to the last row and to the player's row. Each button is only visible if it would move the list.
    Engine::Ref<Engine::Button> _upButton, _downButton, _playerButton;
    Engine::Ref<LeaderboardParticipantView> _playerView;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _loadingMultiState;
    Engine::Ref<Orvo::Timer::SimpleTimerView> _timerView;
    Orvo::View::ToggleRef _isLocalToggle;  // on if the other entries are generated
    Orvo::View::ToggleRef _isOverToggle;   // on if the cycle has ended and scores no longer count; only for generated entries
    Orvo::VisualPresets::VisualSwitcherBundle _scoreVisualDisplay;
    float _scrolledRowPosition = 0.5f;  // where a row is in the view after the list has scrolled to it: 0 at the start, 1 at the end
    std::string _cycle;
    int _playerRow = -1;  // -1 if the player isn't in the list
};

class LeaderboardRewardEntryView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardRewardEntryView>& type);
    void SetData(const std::string& label, const RankRewards& rewards, bool isPlayerInRange);

private:
    Orvo::View::TextRef _rangeText;
    RankRewardsDisplay _rewardDisplay;
    Orvo::View::ToggleRef _isPlayerInRange;
};

// Shows the reward for each rank, and marks the player's rank.
class LeaderboardRewardTableDisplay : public ALeaderboardView {
public:
    struct RowData {
        const RankRewards* Entry;
        std::string Label;
    };
    static void Describe(Engine::TypeBuilder<LeaderboardRewardTableDisplay>& type);
    // Returns one row for each reward. The label of the first percent range begins after the last exact rank, for example "11-25%".
    static std::vector<RowData> BuildRows(const LeaderboardRewardTable& table);

protected:
    void Refresh(LeaderboardInstance& leaderboard) override;

private:
    Orvo::CustomUI::DynamicStageObjectList<LeaderboardRewardEntryView> _rows;
    Orvo::View::ToggleRef _playerOutsideRowsToggle;
};

class LeaderboardWindowController : public Orvo::View::WindowController<LeaderboardDefinition> {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardWindowController>& type);

protected:
    Orvo::Core::Param DefaultContext() const override { return _defaultDefinition; }
    void PrepareToOpenWindow(LeaderboardDefinition& leaderboard) override;

private:
    std::vector<Engine::Ref<ALeaderboardView>> _views;
    Engine::Ref<LeaderboardDefinition> _defaultDefinition;  // shown if a link opens the window without naming a leaderboard
};

// Shows the player's current rank and the reward of the last cycle.
class PeriodicLeaderboardController : public ALeaderboardView {
public:
    static void Describe(Engine::TypeBuilder<PeriodicLeaderboardController>& type);

protected:
    void OnCreate() override;
    void Refresh(LeaderboardInstance& leaderboard) override;

private:
    void OnClaimButtonClicked();

    Engine::Ref<Orvo::Rewards::RewardInstanceDisplayController> _rewardDisplay;
    Orvo::View::TextRef _rankText;
    Orvo::View::ToggleRef _claimable, _notRankedToggle;
    Engine::Ref<Engine::Button> _claimButton;
    Orvo::Rewards::Reward _rewardInstance;
};

// Opens the claim window automatically if there is a reward to claim.
class LeaderboardRewardClaimController : public ALeaderboardView {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardRewardClaimController>& type);

protected:
    void Refresh(LeaderboardInstance& leaderboard) override;

private:
    Engine::Task<> Open(LeaderboardInstance& leaderboard);
    Engine::Ref<Orvo::View::WindowDefinition> _claimWindow;
    bool _isOpen = false;
};

// Shows the player's rank at the end of a cycle, its reward, and the best players.
class LeaderboardRewardClaimWindowController : public Orvo::View::WindowController<LeaderboardDefinition> {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardRewardClaimWindowController>& type);

protected:
    void OnCreate() override;
    void PrepareToOpenWindow(LeaderboardDefinition& leaderboard) override;
    void OnWindowOpening() override;

private:
    bool IsOutdated() const;
    void OnChanged();
    Engine::Task<> LoadRows(Engine::Ref<LeaderboardInstance> leaderboard);
    void OnClaimClicked();

    Orvo::VisualPresets::VisualSwitcherBundle _visual;  // name and look of the leaderboard
    Orvo::View::TextRef _rankText;
    Engine::Ref<Orvo::Rewards::RewardInstanceDisplayController> _rewardDisplay;
    Engine::Ref<LeaderboardParticipantView> _playerEntry;
    std::vector<Engine::Ref<LeaderboardParticipantView>> _topEntries;
    Engine::Ref<Engine::Button> _claimButton;
    Orvo::Rewards::Reward _rewardInstance;
    Orvo::Rewards::ClaimMetaData _claimMetaData;  // how the claimed reward is shown; null: it flies to the player's possessions
    std::string _cycle;                           // the cycle in which the player has earned _rewardInstance
};

// Sets a season's leaderboard in the views that show it.
class LeaderboardSeasonComponent : public Orvo::Seasonality::ASeasonModuleComponent<Seasonality::LeaderboardSeasonModule> {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardSeasonComponent>& type);

protected:
    void InitializeModule() override;
    void TerminateModule() override;

private:
    std::vector<Engine::Ref<ALeaderboardView>> _views;
};

// Opens a season's leaderboard, or shows which score is needed to take part. Also opens it if a reward can still be claimed.
class LeaderboardButtonComponent : public Orvo::Seasonality::ASeasonModuleComponent<Seasonality::LeaderboardSeasonModule> {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardButtonComponent>& type);
    void Refresh() override;

protected:
    bool ModuleFilter(const Seasonality::LeaderboardSeasonModule& module) const override {
        return !_leaderboard || _leaderboard == module.Leaderboard();
    }
    void InitializeModule() override;

private:
    void OnClicked();

    Engine::Ref<LeaderboardDefinition> _leaderboard;  // the leaderboard to open; only needed if the season has several leaderboards
    Engine::Ref<Engine::Button> _button;
    Orvo::View::ToggleRef _isRankedToggle;
    Engine::Ref<Orvo::InfoBubbles::UniversalInfoBubbleButton> _minEnlistInfoBubble;
    std::string _minScoreParameterKey = "minScore";
};

}  // namespace Entities::Leaderboards
