#pragma once

#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/widgets/scrolling/RecyclingList.h"
#include "framework/ui/window/WindowController.h"
#include "liveops/leaderboards/LeaderboardParticipantView.h"
#include "liveops/leaderboards/LeaderboardRewardTable.h"
#include "liveops/leaderboards/SeasonLeaderboard.h"
#include "liveops/seasons/SeasonComponents.h"

namespace Orvo::InfoBubbles {
class UniversalInfoBubbleButton;
}
namespace Orvo::Timer {
class SimpleTimerView;
}

namespace Entities::Leaderboards {

// Follows a leaderboard while it can be seen.
class ALeaderboardView : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ALeaderboardView>& type);
    void SetDefinition(LeaderboardDefinition* leaderboard);

protected:
    void OnShow() override;
    void OnHide() override;
    // It has come into view.
    virtual void Begin(LeaderboardInstance&) {}
    virtual void Refresh(LeaderboardInstance& leaderboard) = 0;
    LeaderboardInstance* Board() const { return _definition ? &_definition->Board() : nullptr; }

private:
    void Follow();
    void StopFollowing();
    void OnChanged();
    Engine::Ref<LeaderboardDefinition> _definition;
};

// Its rows, and that of the player below them. Loads them whenever it comes into view. With the player's alone it has no list.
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
    int FindPlayerRow() const;
    void ScrollTo(int row);
    void ShowJumps() const;
    Orvo::Rewards::Reward RewardOf(const LeaderboardInstance& leaderboard, const LeaderboardEntry& entry) const;

    Engine::Ref<Orvo::CustomUI::RecyclingList> _scroller;
    Engine::Ref<Engine::Button> _upButton, _downButton, _playerButton;  // to either end, and to the player; each while there is a way
    Engine::Ref<LeaderboardParticipantView> _playerView;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _loadingMultiState;
    Engine::Ref<Orvo::Timer::SimpleTimerView> _timerView;
    Orvo::View::ToggleRef _isLocalToggle;  // the others are made up
    Orvo::VisualPresets::VisualSwitcherBundle _scoreVisualDisplay;
    std::string _cycle;
    bool _hasChanged = false;
    int _playerRow = -1;  // when he isn't among them
};

class LeaderboardRewardEntryView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardRewardEntryView>& type);
    void SetData(const std::string& label, const LeaderboardRewardTable::ARewardTableEntry& entry, bool isPlayerInRange);

private:
    Orvo::View::TextRef _rangeText;
    Engine::Ref<Orvo::Rewards::RewardInstanceDisplayController> _rewardDisplay;
    Orvo::View::ToggleRef _isPlayerInRange;
};

// What each rank brings, and where the player stands.
class LeaderboardRewardTableDisplay : public ALeaderboardView {
public:
    struct RowData {
        const LeaderboardRewardTable::ARewardTableEntry* Entry;
        std::string Label;
    };
    static void Describe(Engine::TypeBuilder<LeaderboardRewardTableDisplay>& type);
    // Parts of all go on where the exact ranks end.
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
    Engine::Ref<LeaderboardDefinition> _defaultDefinition;  // for a link that names none
};

// Where the player stands now, and the reward of the last cycle.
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

// Opens the claim window by itself when there is something to claim.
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

// The player's rank at the end of a cycle, what it brings, and who was better.
class LeaderboardRewardClaimWindowController : public Orvo::View::WindowController<LeaderboardDefinition> {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardRewardClaimWindowController>& type);

protected:
    void OnCreate() override;
    void PrepareToOpenWindow(LeaderboardDefinition& leaderboard) override;

private:
    Engine::Task<> LoadRows(Engine::Ref<LeaderboardInstance> leaderboard);
    void OnClaimClicked();

    Orvo::VisualPresets::VisualSwitcherBundle _visual;  // names the contest
    Orvo::View::TextRef _rankText;
    Engine::Ref<Orvo::Rewards::RewardInstanceDisplayController> _rewardDisplay;
    Engine::Ref<LeaderboardParticipantView> _playerEntry;
    std::vector<Engine::Ref<LeaderboardParticipantView>> _topEntries;
    Engine::Ref<Engine::Button> _claimButton;
    Orvo::Rewards::Reward _rewardInstance;
};

// Gives a season's leaderboard to the views that show it.
class LeaderboardSeasonComponent : public Orvo::Seasonality::ASeasonModuleComponent<Seasonality::LeaderboardSeasonModule> {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardSeasonComponent>& type);

protected:
    void InitializeModule() override;
    void TerminateModule() override;

private:
    std::vector<Engine::Ref<ALeaderboardView>> _views;
};

// Leads to a season's leaderboard, or says how much it takes to be on it. Who still has a reward there gets in.
class LeaderboardButtonComponent : public Orvo::Seasonality::ASeasonModuleComponent<Seasonality::LeaderboardSeasonModule> {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardButtonComponent>& type);
    void Refresh() override;

protected:
    bool ModuleFilter(const Seasonality::LeaderboardSeasonModule& module) const override { return !_leaderboard || _leaderboard == module.Leaderboard(); }
    void InitializeModule() override;
    void TerminateModule() override;

private:
    void Listen(bool listen);
    void OnClicked();

    Engine::Ref<LeaderboardDefinition> _leaderboard;  // where a season has several
    Engine::Ref<Engine::Button> _button;
    Orvo::View::ToggleRef _isRankedToggle;
    Engine::Ref<Orvo::InfoBubbles::UniversalInfoBubbleButton> _minEnlistInfoBubble;
    std::string _minScoreParameterKey = "minScore";
};

}  // namespace Entities::Leaderboards
