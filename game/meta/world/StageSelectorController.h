#pragma once

#include "framework/core/localization/LocalizedString.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/scheduling/taskqueue/AQueueableTask.h"
#include "game/meta/world/StageSelectorScrollView.h"

namespace Engine {
class CanvasGroup;
}

namespace Entities::WorldProgress {

class WorldManager;

// The answer of a screen to a player who picks a mode. Hard is closed until he has won the third stage; then he is told so.
bool MayPickMode(const WorldManager& world, StageDiffMode mode, Orvo::Localization::EngineLocalizedString lockedMessage,
                 const Engine::StageObject& place);
// Whether he has just come back from a level that he won.
bool HasReturnedFromVictory();

// Lets the player choose a stage in the main menu. What the carousel has in its middle is the world's current stage, whoever of them
// changes it. Only while it goes back to show new chests, the current stage stays the one that he plays next.
class StageSelectorController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<StageSelectorController>& type);

    bool IsStageSelected(int stageIndex) const { return _scrollView && _scrollView->CurrentCellIndex() == stageIndex; }
    StageSelectorScrollView* ScrollView() const { return _scrollView.Get(); }
    void SetStageModeCallback(StageDiffMode mode);
    // Goes from stage to stage where star chests have been earned but not seen yet. A touch shows them all at once.
    Engine::Task<> TryPlayChestArrivalAnimations(std::stop_token cancellation);

protected:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;

private:
    using Stage = std::shared_ptr<Level::StageInstance>;
    class ArrivalsInProgress;

    void UpdateDataAuto() { UpdateData(nullptr); }
    void UpdateData(const Stage& scrollTo);
    void RefreshCurrentStage();
    void ChooseFirstStage();
    void ShowBiome(const Stage& stage);
    void OnCarouselMoved(const StageScrollerItemData* item);
    void OnStageModeChanged(StageDiffMode mode);
    void SetTouchesBlocked(bool isBlocked);
    Engine::Task<> PlayChestArrivals(std::stop_token cancellation);
    Engine::Task<> VisitStagesWithNewChests(WorldManager& world, std::stop_token cancellation);
    Engine::Task<> ReturnToHighestStage(WorldManager& world);
    void OnTouchedMeanwhile();
    Engine::Task<> ShowNewChests(WorldManager& world, Stage stage, std::vector<StageDiffMode> modes, std::stop_token cancellation);

    Engine::Ref<StageSelectorScrollView> _scrollView;
    Orvo::VisualPresets::VisualSwitcherBundle _visual;
    Engine::Ref<Engine::CanvasGroup> _screenRaycastBlocker;
    float _delayBeforeChestArrivals = 0.3f;
    bool _autoReturnToHighestUnlockedStage = true;
    bool _focusLastWinLevel = false;
    Orvo::Localization::EngineLocalizedString _hardModeLockedMessage;

    int _lastScreenChange = -1;
    const Orvo::VisualPresets::VisualPresetBundle* _shownLook = nullptr;
    bool _isPlayingArrivals = false;
    Engine::Task<> _arrivals;
    Engine::Task<> _visits;  // a part of them
};

// After a victory the main menu goes on to the stage that it has opened.
class AutoScrollToNewStageTask : public Orvo::TaskQueue::AQueueableTask {
public:
    static void Describe(Engine::TypeBuilder<AutoScrollToNewStageTask>& type);
    bool IsToBeSeen() const override { return true; }
    Engine::Task<> Execute(std::stop_token cancellation) override;

private:
    float _delayBeforeScroll = 0.3f;
};

// And shows the star chests that he has earned, also if he went elsewhere first.
class StarChestArrivalTask : public Orvo::TaskQueue::AQueueableTask {
public:
    bool IsToBeSeen() const override { return true; }
    Engine::Task<> Execute(std::stop_token cancellation) override;
};

enum class UnclaimedStarChestButtonNotificationMode { BeforeCurrent = 0, AfterCurrent = 1 };

// Beside the carousel, the way to the first star chest on that side that waits to be opened, and from there on to the stage that comes next.
class UnclaimedStarChestNotificationController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<UnclaimedStarChestNotificationController>& type);

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    struct Unclaimed {
        Level::StageModeWrapper* Stage = nullptr;
        int Star = 0;
    };
    Unclaimed FindFirstUnclaimedReward() const;
    void Refresh();
    void OnCarouselMoved(const StageScrollerItemData*) { Refresh(); }
    void OnChestClaimed(const EventStarChestClaimed&);
    void OnClicked();
    bool IsDoneThere() const;
    Engine::Task<> GoOn();

    Engine::Ref<StageSelectorScrollView> _stageScroller;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _toggleActive;
    Orvo::VisualPresets::VisualSwitcherBundle _chestVisual;
    UnclaimedStarChestButtonNotificationMode _mode = UnclaimedStarChestButtonNotificationMode::BeforeCurrent;
    Engine::Ref<Engine::Button> _scrollShortcutButton;

    // Where it has led him.
    struct Visit {
        int Stage;
        StageDiffMode ModeBefore;
    };
    std::optional<Visit> _visit;
    Engine::Task<> _wayOn;
};

}  // namespace Entities::WorldProgress
