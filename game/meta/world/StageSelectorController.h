#pragma once

#include "engine/input/Pointer.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "game/meta/world/StageSelectorScrollView.h"

namespace Entities::WorldProgress {

class WorldManager;

// Returns true if the player may select the mode. Otherwise shows lockedMessage at messageAnchor and returns false. Hard mode is locked until the
// player has won the third stage.
bool CheckModeUnlocked(const WorldManager& world, StageDiffMode mode, Orvo::Localization::EngineLocalizedString lockedMessage,
                       const Engine::Color& messageColor, const Engine::StageObject& messageAnchor);
// Shows which stage of Normal mode unlocks the next stage, if the player has completed this one in Hard mode and can't continue. Else hides the label.
void ShowLockOfNextStage(const Engine::Ref<Orvo::Localization::LocalizeStringEvent>& label, const WorldManager& world, int stageIndex,
                         StageDiffMode mode);
// Returns true if the player has just returned from a level and has won it.
bool HasReturnedFromVictory();

// Lets the player select a stage in the main menu. The stage in the middle of the carousel and the world's current stage are kept equal. They can
// differ only while the carousel shows new chests.
class StageSelectorController : public Orvo::View::AViewBehaviour, public Engine::IPointerClickHandler {
public:
    static void Describe(Engine::TypeBuilder<StageSelectorController>& type);

    bool IsStageSelected(int stageIndex) const { return _scrollView && _scrollView->CurrentCellIndex() == stageIndex; }
    StageSelectorScrollView* ScrollView() const { return _scrollView.Get(); }
    void SetStageModeCallback(StageDiffMode mode);
    // Scrolls to each stage with new star chests and shows how they arrive. A tap on a chest opens it. Any other tap shows all chests immediately.
    // Ends when the player has opened the chests of the last of these stages or has scrolled on.
    Engine::Task<> TryPlayChestArrivalAnimations(std::stop_token cancellation);
    void OnPointerClick(Engine::PointerEvent& event) override;

    // Scrolls to a stage, so that the player can open its chests. After the last of them, selects the next stage to play and the previous mode.
    void VisitChests(Level::StageModeWrapper& stage);
    bool IsOnVisit() const { return _visit.has_value(); }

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
    // Shows the look of the stage's region, and what unlocks the next stage.
    void ShowSurroundings(const Stage& stage);
    void OnCarouselMoved(const StageScrollerItemData* item);
    void SelectWithoutScrolling(const Stage& stage);
    void OnStageModeChanged(StageDiffMode mode);
    void SetTouchesBlocked(bool isBlocked);
    Engine::Task<> PlayChestArrivals(std::stop_token cancellation);
    Engine::Task<> ScrollToStagesWithNewChests(WorldManager& world, std::stop_token cancellation);
    Engine::Task<> ReturnToHighestStage(WorldManager& world);
    void ShowAllNewChests();
    // Shows the stage until its chests are open or the player scrolls on. Until then, the next stage to play stays selected.
    void StayAtNewChests(Stage stage);
    void OnChestClaimed(const EventStarChestClaimed&);
    void ClearVisit();
    bool IsAtVisitedChests() const;
    bool HasOpenedVisitedChests() const;
    Engine::Task<> EndVisit();
    Engine::Task<> ShowNewChests(WorldManager& world, Stage stage, std::vector<StageDiffMode> modes, std::stop_token cancellation);

    Engine::Ref<StageSelectorScrollView> _scrollView;
    Orvo::VisualPresets::VisualSwitcherBundle _visual;
    Engine::Ref<Engine::CanvasGroup> _screenRaycastBlocker;
    float _delayBeforeChestArrivals = 0.3f;
    bool _autoReturnToHighestUnlockedStage = true;  // if false, stays at the last new chests
    bool _focusLastWinLevel = false;
    Orvo::Localization::EngineLocalizedString _hardModeLockedMessage;
    Engine::Color _hardModeLockedMessageColor{1, 1, 1, 1};
    Orvo::Localization::EngineLocalizedString _otherStageMessage;  // shown if the Hard mode continues with another stage
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _nextStageLock;

    int _lastScreenChange = -1;
    const Orvo::VisualPresets::VisualPresetBundle* _shownLook = nullptr;
    bool _isPlayingArrivals = false;
    Engine::Task<> _arrivalAnimations;
    Engine::Task<> _newChestTour;  // shows the stages with new chests one after the other; a tap cancels it

    // The stage whose chests the player opens, and the mode that was selected before.
    struct ChestVisit {
        int Stage;
        StageDiffMode ModeBefore;
    };
    std::optional<ChestVisit> _visit;
    Engine::Task<> _endOfVisit;
};

}  // namespace Entities::WorldProgress
