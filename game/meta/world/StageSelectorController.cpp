/*
 * Keeps a carousel of unlocked stages in step with the current stage and mode held by
 * WorldManager. OnShow connects the signals, loads the list and picks the first stage; from then
 * on a change in the world moves the carousel, and a move of the carousel selects a stage in the
 * world. While the arrival of new chests plays, _isPlayingArrivals cuts the second path, so that
 * cards passing by don't become the selected stage. A visit (_visit) means that the carousel
 * stands at a stage for its chests; it remembers the mode to return to, and the visited stage
 * number in the save data goes with it. Claiming the last chest of a visit leads to EndVisit,
 * which moves on to other chests or to the newest stage.
 */
#include "game/meta/world/StageSelectorController.h"

#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/window/WindowManager.h"
#include "game/common/Messages.h"
#include "game/level/fight/run/RunRewards.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/meta/world/WorldManager.h"
#include "game/meta/world/WorldProgressSaveData.h"

namespace Entities::WorldProgress {

using Level::LevelManager;
using Orvo::Core::AGame;
using Orvo::View::ScreenManager;

// The seconds for which Home still shows the last new chests before it returns to the highest stage, so that the player can touch them.
static constexpr double TimeToTouchAChest = 1.5;

// Only Hard can be refused, and the test is whether its first stage, index 0, is unlocked. A
// refusal also shows the message, so callers just return.
bool CheckModeUnlocked(const WorldManager& world, StageDiffMode mode, Orvo::Localization::EngineLocalizedString lockedMessage,
                       const Engine::Color& messageColor, const Engine::StageObject& messageAnchor) {
    if (mode != StageDiffMode::Hard || world.IsStageDiffModeUnlocked(StageDiffMode::Hard, 0)) return true;
    lockedMessage.SetParameterValue("STAGE", WorldManager::StageNumberForHardMode(0));
    Global::MessagesManager::Show(lockedMessage, messageAnchor, Global::MessagesManager::Kind::Warning, messageColor);
    return false;
}

// Returns true if this is the last unlocked stage of Hard mode and the player has won it.
static bool IsNextHardStageLocked(const WorldManager& world, int stageIndex, StageDiffMode mode) {
    // For example, with index 4 won in Hard and index 5 still locked, this is true. If the group
    // ends at index 4, the HasStage check makes it false, because no stage is left to wait for.
    return mode == StageDiffMode::Hard && world.IsStageCleared(stageIndex, mode) && !world.IsStageDiffModeUnlocked(mode, stageIndex + 1) &&
           world.GetStageGroup(mode)->HasStage(stageIndex + 1);
}

void ShowLockOfNextStage(const Engine::Ref<Orvo::Localization::LocalizeStringEvent>& label, const WorldManager& world, int stageIndex,
                         StageDiffMode mode) {
    // The label is optional. It is hidden before the early return below, so the text of a stage
    // shown earlier doesn't stay visible.
    if (!label) return;
    bool isLocked = IsNextHardStageLocked(world, stageIndex, mode);
    label->GetObject().SetActive(isLocked);
    if (!isLocked) return;
    label->SetParameterValue("STAGE", WorldManager::StageNumberForHardMode(stageIndex + 1));
    label->OnLocalize();
}

// Both conditions are needed: the level result tells how the last level ended, not which screen
// the player comes from. Without a previous screen, as after the start of the game, the answer is
// false.
bool HasReturnedFromVictory() {
    auto* screens = AGame::Service<ScreenManager>();
    auto* levels = AGame::Service<LevelManager>();
    if (!screens || !levels || !screens->PreviousScreenDefinition()) return false;
    return screens->PreviousScreenDefinition()->ID() == "Level" && levels->PreviousLevelResult == Level::RunResultType::Win;
}

// Returns the first stage with chests that can be claimed in the current mode, or null.
static std::shared_ptr<StageInstance> FindStageWithChests(WorldManager& world) {
    // The list is kept in a local variable so that the iterator and end() below belong to the same
    // container.
    auto stages = world.UnlockedStageInstances();
    auto found = std::ranges::find_if(
        stages, [&](const auto& stage) { return stage->GetModeInstance(world.CurrentStageDiffMode()).ClaimableRewardsCount() > 0; });
    return found == stages.end() ? nullptr : *found;
}

// Returns the first stage with chests whose arrival wasn't shown yet, or null.
static std::shared_ptr<StageInstance> FindStageWithNewChests(WorldManager& world) {
    // Looks at all modes of a stage, whereas FindStageWithChests looks at the current mode only.
    // The caller therefore has to switch to a mode from ModesWithNewChests before the chests can
    // be seen.
    auto stages = world.UnlockedStageInstances();
    auto found = std::ranges::find_if(stages, &StageInstance::HasUnseenStarRewardInAnyMode);
    return found == stages.end() ? nullptr : *found;
}

// Keeps the order of the enum values. The result is empty if the stage has no unseen chest, so
// callers check for that before they use front().
static std::vector<StageDiffMode> ModesWithNewChests(StageInstance& stage) {
    std::vector<StageDiffMode> modes = Engine::EnumValues<StageDiffMode>();
    std::erase_if(modes, [&](StageDiffMode mode) { return !stage.GetModeInstance(mode).HasUnseenStarReward(); });
    return modes;
}

// Returns the mode in which the player finds a new stage, beginning with the given mode.
static StageDiffMode ModeWithNewStage(const WorldManager& world, StageDiffMode mode) {
    // If the highest Hard stage is won and the next one is still locked, Hard has nothing new to
    // play and the result is Normal. In any other case the given mode stays.
    return IsNextHardStageLocked(world, world.GetHighestUnlockedStageIndex(mode), mode) ? StageDiffMode::Normal : mode;
}

void StageSelectorController::OnCreate() {
    AViewBehaviour::OnCreate();
    AGame::GlobalEventAggregator().Register<EventStarChestClaimed>({this, &StageSelectorController::OnChestClaimed});
}

void StageSelectorController::OnShow() {
    auto* world = AGame::Service<WorldManager>();
    if (!world || !_scrollView) return;
    ListenWhileShown(_scrollView->CurrentStageChanged, {this, &StageSelectorController::OnCarouselMoved});
    ListenWhileShown(world->WorldProgressChangedSignal, {this, &StageSelectorController::UpdateDataAuto});
    ListenWhileShown(world->CurrentStageChangedSignal, {this, &StageSelectorController::RefreshCurrentStage});
    ListenWhileShown(world->StageModeChangedSignal, {this, &StageSelectorController::OnStageModeChanged});
    SetTouchesBlocked(false);
    UpdateDataAuto();
    // Comes after the listeners are connected and the list is loaded, because the mode and stage
    // set here reach the carousel through OnStageModeChanged and RefreshCurrentStage.
    ChooseFirstStage();
    // A visit that has survived ChooseFirstStage keeps its position at the chests.
    if (_visit) return;
    Stage stageWithNewChests = FindStageWithNewChests(*world);
    if (stageWithNewChests) world->SetStageMode(ModesWithNewChests(*stageWithNewChests).front());
    RefreshCurrentStage();
    // The carousel is placed at the new chests while the selected stage stays as it was. Moving
    // the carousel can select the shown stage through OnCarouselMoved, so the selection is read
    // first and set again afterwards.
    Stage selected = world->GetCurrentStage();
    _scrollView->SetStage(stageWithNewChests);
    SelectWithoutScrolling(selected);
}

void StageSelectorController::OnHide() {
    // The tour is a task of its own that PlayChestArrivals merely polls, so it needs its own
    // cancellation.
    _newChestTour.Cancel();
    _arrivalAnimations.Cancel();
}

// Selects the stage to show first. Runs once after each change of screens.
void StageSelectorController::ChooseFirstStage() {
    auto* screens = AGame::Service<ScreenManager>();
    if (!screens || screens->ScreenChangeCount() == _lastScreenChange) return;
    _lastScreenChange = screens->ScreenChangeCount();
    bool wasInMenu = screens->PreviousScreenDefinition() && screens->PreviousScreenDefinition()->ID() != "Level";
    // A player who looked into another menu finds the unopened chests where they were. After a
    // level, at the start of the game, or once the carousel has moved away, the visit is dropped
    // instead.
    if (wasInMenu && IsAtVisitedChests() && !HasOpenedVisitedChests()) return;
    _visit.reset();

    WorldManager& world = *AGame::Service<WorldManager>();
    auto* levels = AGame::Service<LevelManager>();
    // Must come before the highest index is read below, because that index depends on the mode. If
    // there are chests to claim in the current mode, the mode stays so that they remain in view.
    if (HasReturnedFromVictory() && !FindStageWithChests(world)) world.SetStageMode(ModeWithNewStage(world, world.CurrentStageDiffMode()));
    // levels may be null, but HasReturnedFromVictory is false in that case, so the pointer isn't
    // read. An index of -1 stands for no previous stage.
    bool returnsToLastWin = _focusLastWinLevel && HasReturnedFromVictory() && levels->PreviousLevelStageIndex != -1;
    int index = returnsToLastWin ? levels->PreviousLevelStageIndex : world.SaveData().CurrentStageIndex();
    // The index can be negative if the mode has no unlocked stage. std::clamp below requires an
    // upper bound that isn't less than its lower bound of 0.
    int highest = std::max(0, world.GetHighestUnlockedStageIndex(world.CurrentStageDiffMode()));
    // True if the game ended while the player had only scrolled to an old stage to open its chest.
    bool wasOnVisit = !screens->PreviousScreenDefinition() && world.SaveData().VisitedStageNumber() == index + 1;
    // Cleared only after wasOnVisit has read it. Stage numbers are one above the index: a saved
    // index of 2 with visited number 3 counts as a visit, so the highest stage is selected instead
    // of index 2.
    if (!screens->PreviousScreenDefinition()) world.SaveData().SetVisitedStageNumber(0);
    // The player may not be able to select the last played stage here, because developers can start any stage directly.
    Stage stage = world.GetStageInstance(wasOnVisit ? highest : std::clamp(index, 0, highest));
    world.SetCurrentStage(stage);
    ShowSurroundings(stage);
}

void StageSelectorController::ShowSurroundings(const Stage& stage) {
    const WorldManager& world = *AGame::Service<WorldManager>();
    ShowLockOfNextStage(_nextStageLock, world, stage ? stage->StageIndex() : -1, world.CurrentStageDiffMode());
    const auto* visuals = stage && stage->Definition() ? stage->Definition()->Visual() : nullptr;
    // The presets are applied only when they differ from the last ones. A stage without visuals
    // leaves both the look and _shownLook unchanged.
    if (visuals && std::exchange(_shownLook, visuals) != visuals) _visual.ApplyPresets(visuals);
}

void StageSelectorController::UpdateData(const Stage& scrollTo) {
    WorldManager& world = *AGame::Service<WorldManager>();
    auto context =
        std::make_shared<StageScrollerContext>(StageScrollerContext{[] {
                                                                        // Asks for the service at each call instead of
                                                                        // capturing world, so that an item that asks after
                                                                        // the service is gone gets Normal and doesn't use a
                                                                        // dead reference.
                                                                        auto* service = AGame::Service<WorldManager>();
                                                                        return service ? service->CurrentStageDiffMode() : StageDiffMode::Normal;
                                                                    },
                                                                    {this, &StageSelectorController::SetStageModeCallback},
                                                                    &world.StageModeChangedSignal,
                                                                    _isPlayingArrivals || FindStageWithNewChests(world)});
    bool isHardModeUnlocked = world.IsStageDiffModeUnlocked(StageDiffMode::Hard, 0);
    int highest = world.GetHighestUnlockedStageIndex(world.CurrentStageDiffMode());
    StageSelectorScrollView::Items items;
    // Only stages that the current mode has reached go into the list. With a highest index of 4, a
    // stage with index 5 is left out, and with a negative one the list is empty.
    for (const Stage& stage : world.UnlockedStageInstances()) {
        if (stage->StageIndex() <= highest) items.push_back({stage, isHardModeUnlocked, context});
    }
    _scrollView->UpdateData(std::move(items), scrollTo);
}

void StageSelectorController::RefreshCurrentStage() {
    Stage stage = AGame::Service<WorldManager>()->GetCurrentStage();
    _scrollView->SetStage(stage);
    ShowSurroundings(stage);
}

void StageSelectorController::OnCarouselMoved(const StageScrollerItemData* item) {
    auto* world = AGame::Service<WorldManager>();
    if (!world || !item || !item->Stage) return;
    // During the arrivals only the surroundings follow the carousel, and the selected stage is
    // left alone.
    if (!_isPlayingArrivals) SelectWithoutScrolling(item->Stage);
    ShowSurroundings(item->Stage);
}

void StageSelectorController::SelectWithoutScrolling(const Stage& stage) {
    WorldManager& world = *AGame::Service<WorldManager>();
    // Removes the listener while the stage is set, because RefreshCurrentStage would interrupt the carousel, which may still be scrolling.
    world.CurrentStageChangedSignal.RemoveListener({this, &StageSelectorController::RefreshCurrentStage});
    world.SetCurrentStage(stage);
    world.CurrentStageChangedSignal.AddListener({this, &StageSelectorController::RefreshCurrentStage});
}

void StageSelectorController::SetStageModeCallback(StageDiffMode mode) {
    auto* world = AGame::Service<WorldManager>();
    if (!world || !CheckModeUnlocked(*world, mode, _hardModeLockedMessage, _hardModeLockedMessageColor, GetObject())) return;
    // Otherwise the mode before the visit would replace the chosen one when the last chest is opened.
    if (mode != world->CurrentStageDiffMode()) ClearVisit();
    // SetStageMode leads to OnStageModeChanged, which selects the highest stage of the new mode.
    // Going from index 8 in Normal to Hard with a highest index of 3 therefore lands on index 3,
    // and the message names that stage. The old stage has to be read before the switch for this
    // comparison.
    Stage previousStage = world->GetCurrentStage();
    world->SetStageMode(mode);
    Stage currentStage = world->GetCurrentStage();
    if (mode != StageDiffMode::Hard || !currentStage || !previousStage || currentStage->StageIndex() == previousStage->StageIndex()) return;
    Orvo::Localization::EngineLocalizedString message = _otherStageMessage;
    message.SetParameterValue("STAGE", currentStage->StageNumber());
    Global::MessagesManager::Show(message, GetObject());
}

void StageSelectorController::OnStageModeChanged(StageDiffMode mode) {
    WorldManager& world = *AGame::Service<WorldManager>();
    int highest = world.GetHighestUnlockedStageIndex(mode);
    if (highest < 0) return;
    Stage stage = world.GetStageInstance(highest);
    // ShowNewChests loads the list and moves the carousel itself during the arrivals, so only the
    // selection changes here.
    if (_isPlayingArrivals) return SelectWithoutScrolling(stage);
    // The list of the new mode is loaded before the stage is set, because RefreshCurrentStage then
    // looks for that stage in the carousel.
    UpdateData(stage);
    world.SetCurrentStage(stage);
}

void StageSelectorController::SetTouchesBlocked(bool isBlocked) {
    if (!_screenRaycastBlocker) return;
    if (isBlocked) _screenRaycastBlocker->SetBlocksRaycasts(true);
    else _screenRaycastBlocker->AllowRaycastsAtOnce();
}

// Exists while the arrival of new chests is shown. The destructor allows touches again, even if the animations were cancelled or have thrown.
class StageSelectorController::ArrivalsInProgress {
public:
    explicit ArrivalsInProgress(StageSelectorController& selector) : _selector(&selector) { selector._isPlayingArrivals = true; }
    ~ArrivalsInProgress() {
        if (!_selector) return;
        _selector->_isPlayingArrivals = false;
        _selector->SetTouchesBlocked(false);
    }

private:
    // A Ref and not a plain reference, because this object lives in a coroutine and its destructor
    // may run after the selector is gone.
    Engine::Ref<StageSelectorController> _selector;
};

Engine::Task<> StageSelectorController::TryPlayChestArrivalAnimations(std::stop_token cancellation) {
    // Ends an earlier run, so that two runs don't move the carousel at the same time. The new task
    // is stored as well as returned, which lets OnHide cancel what the caller waits for.
    _arrivalAnimations.Cancel();
    _arrivalAnimations = PlayChestArrivals(std::move(cancellation));
    return _arrivalAnimations;
}

Engine::Task<> StageSelectorController::PlayChestArrivals(std::stop_token cancellation) {
    auto* world = AGame::Service<WorldManager>();
    if (!world || !_scrollView) co_return;
    Stage lastNew;
    bool hasLeftChests = false;
    // Finds the last stage with unseen chests, and whether the previously visited stage still has
    // chests to open. The visited stage counts as left only if it has no unseen chests itself.
    for (const Stage& stage : world->UnlockedStageInstances()) {
        if (stage->HasUnseenStarRewardInAnyMode()) lastNew = stage;
        else if (stage->StageNumber() == world->SaveData().VisitedStageNumber()) hasLeftChests = stage->HasClaimableRewardInAnyMode();
    }
    // The returned task stays unfinished while this is true, which holds back whatever waits for
    // it. Scrolling away from the chests, opening them all or setting the visited number to 0
    // releases it.
    auto holdsWindows = [this, world] { return IsAtVisitedChests() && world->SaveData().VisitedStageNumber() > 0; };
    if (!lastNew) co_return co_await Engine::While(holdsWindows);
    StageDiffMode modeBefore = world->CurrentStageDiffMode();
    {
        // The inner block ends this object before the code below runs. StayAtNewChests and
        // OnStageModeChanged need the flag to be off to load and select as usual.
        ArrivalsInProgress inProgress(*this);
        _newChestTour = ScrollToStagesWithNewChests(*world, cancellation);
        // A tap can cancel the tour, and this method has to continue afterwards. It therefore
        // waits until the tour is done, for whatever reason, and doesn't await the tour itself.
        co_await Engine::Until([tour = _newChestTour] { return tour.IsDone(); });
        if (_autoReturnToHighestUnlockedStage && !_visit) co_await ReturnToHighestStage(*world);
    }
    // Read before StayAtNewChests, which also sets _visit. Afterwards a visit begun by a touch
    // couldn't be told from one begun here.
    bool hasTouchedAChest = _visit.has_value();
    if (!_autoReturnToHighestUnlockedStage && !_visit) StayAtNewChests(lastNew);
    if (_visit) {
        // Other windows wait until the chests are open. If the player has left the previous chests closed, the windows come now, because a player who
        // never opens chests would never see them.
        if (hasLeftChests && !hasTouchedAChest) world->SaveData().SetVisitedStageNumber(0);
        co_return co_await Engine::While(holdsWindows);
    }
    // Reloads the carousel, because it still contains the stages of the previous mode.
    if (world->CurrentStageDiffMode() != modeBefore) OnStageModeChanged(world->CurrentStageDiffMode());
    else UpdateDataAuto();
}

Engine::Task<> StageSelectorController::ScrollToStagesWithNewChests(WorldManager& world, std::stop_token cancellation) {
    for (const Stage& stage : world.UnlockedStageInstances()) {
        std::vector<StageDiffMode> modes = ModesWithNewChests(*stage);
        if (!modes.empty()) co_await ShowNewChests(world, stage, std::move(modes), cancellation);
    }
    if (_autoReturnToHighestUnlockedStage) co_await Engine::UnscaledSeconds(TimeToTouchAChest);
}

Engine::Task<> StageSelectorController::ReturnToHighestStage(WorldManager& world) {
    int highest = world.GetHighestUnlockedStageIndex(world.CurrentStageDiffMode());
    if (highest < 0) co_return;
    // The stage is set only when scrolling has ended, because RefreshCurrentStage would place the
    // carousel directly and cut the movement short.
    co_await _scrollView->ScrollToIndex(highest).Ended();
    world.SetCurrentStage(world.GetStageInstance(highest));
}

void StageSelectorController::OnPointerClick(Engine::PointerEvent& event) {
    auto* world = AGame::Service<WorldManager>();
    if (!world || !_isPlayingArrivals || _newChestTour.IsDone()) return;
    StageSelectorItemDisplay* card = _scrollView->TryGetCurrentCellDisplay();
    int chest = card ? card->ClaimableChestAt(event.position) : -1;
    // A tap on a chest stops the tour there and claims it. A tap anywhere else gives -1 and skips
    // the remaining animations.
    if (chest < 0) return ShowAllNewChests();
    Level::StageModeWrapper& stage = _scrollView->CurrentStage()->Stage->GetModeInstance(world->CurrentStageDiffMode());
    StayAtNewChests(_scrollView->CurrentStage()->Stage);
    // Claimed after the visit has begun, because OnChestClaimed ends a visit only if one exists.
    // The wrapper was looked up before StayAtNewChests reloads the carousel, so it still belongs
    // to the tapped card.
    stage.TryClaimStarReward(chest);
}

void StageSelectorController::ShowAllNewChests() {
    _newChestTour.Cancel();
    // Marks the chests as seen before the list is loaded again, because UpdateData tells the items
    // whether any stage still has new chests.
    for (const Stage& stage : AGame::Service<WorldManager>()->UnlockedStageInstances()) {
        for (StageDiffMode mode : Engine::EnumValues<StageDiffMode>()) stage->GetModeInstance(mode).SetAllStarRewardsSeen();
    }
    UpdateDataAuto();
}

Engine::Task<> StageSelectorController::ShowNewChests(WorldManager& world, Stage stage, std::vector<StageDiffMode> modes,
                                                      std::stop_token cancellation) {
    SetTouchesBlocked(true);
    world.SetStageMode(modes.front());
    UpdateDataAuto();  // each mode has its own list of stages
    // Measured after the list of the right mode is loaded. From index 2 to index 5 the carousel
    // scrolls; an equal or lower index is set at once.
    bool liesAhead = stage->StageIndex() > _scrollView->CurrentCellIndex();
    if (liesAhead) co_await _scrollView->ScrollToIndex(stage->StageIndex()).Ended();
    else _scrollView->SetStage(stage);  // jumps back without animation, so that the carousel visibly scrolls forward only
    Engine::Ref<StageSelectorItemDisplay> cell = _scrollView->TryGetCurrentCellDisplay();
    if (!cell) co_return;
    for (StageDiffMode mode : modes) {
        world.SetStageMode(mode);
        co_await Engine::UnscaledSeconds(_delayBeforeChestArrivals);
        // Checked again after each wait, since the card may have been destroyed in the meantime.
        if (cell) co_await cell->TryPlayChestArrivalAnimations(cancellation);
    }
}

void StageSelectorController::VisitChests(Level::StageModeWrapper& chests) {
    WorldManager& world = *AGame::Service<WorldManager>();
    _isPlayingArrivals = false;
    // A visit that follows another keeps the first ModeBefore. A player who goes from Normal to
    // chests in Hard, and from there to other chests, still returns to Normal. The mode is
    // recorded before SetStageMode changes it.
    _visit = {chests.StageIndex(), _visit ? _visit->ModeBefore : world.CurrentStageDiffMode()};
    world.SaveData().SetVisitedStageNumber(_visit->Stage + 1);
    world.SetStageMode(chests.Mode());
    ShowAllNewChests();
    _scrollView->ScrollToIndex(_visit->Stage);
}

void StageSelectorController::StayAtNewChests(Stage stage) {
    WorldManager& world = *AGame::Service<WorldManager>();
    _visit = {stage->StageIndex(), world.CurrentStageDiffMode()};
    world.SaveData().SetVisitedStageNumber(stage->StageNumber());
    // Cleared before the list is loaded and the carousel moved, because UpdateData passes the flag
    // on to the items and OnCarouselMoved reads it.
    _isPlayingArrivals = false;
    ShowAllNewChests();
    _scrollView->SetStage(stage);
    // Comes last, because SetStage can select the visited stage through OnCarouselMoved. The
    // carousel shows the chests while the highest stage is the selected one.
    SelectWithoutScrolling(world.GetStageInstance(std::max(0, world.GetHighestUnlockedStageIndex(world.CurrentStageDiffMode()))));
}

void StageSelectorController::ClearVisit() {
    if (!std::exchange(_visit, std::nullopt)) return;
    AGame::Service<WorldManager>()->SaveData().SetVisitedStageNumber(0);
}

// Scrolling away makes this false without ending the visit, and scrolling back makes it true
// again.
bool StageSelectorController::IsAtVisitedChests() const { return _visit && _scrollView->CurrentCellIndex() == _visit->Stage; }

void StageSelectorController::OnChestClaimed(const EventStarChestClaimed&) {
    // Several chests can be claimed while EndVisit still waits, and the IsDone check keeps a
    // second one from starting.
    if (_endOfVisit.IsDone() && HasOpenedVisitedChests()) _endOfVisit = EndVisit();
}

bool StageSelectorController::HasOpenedVisitedChests() const {
    auto* world = AGame::Service<WorldManager>();
    if (!world || !IsAtVisitedChests()) return false;
    return world->GetStageInstance(_visit->Stage)->GetModeInstance(world->CurrentStageDiffMode()).ClaimableRewardsCount() == 0;
}

// Shows the chests of another stage, if there are any. Otherwise scrolls to the next stage to play, so that the player doesn't repeat an old stage by
// mistake.
Engine::Task<> StageSelectorController::EndVisit() {
    constexpr double UntilTheWindowOpens = 0.5;
    // The claim may open a window with a short delay. Without this pause the loop below could find
    // no window yet and move the carousel too early.
    co_await Engine::UnscaledSeconds(UntilTheWindowOpens);
    co_await Engine::While([] {
        auto* windows = AGame::Service<Orvo::View::WindowManager>();
        return windows && !windows->OpenedWindows().empty();
    });
    // The player may have scrolled away or begun another visit during the waits. The check also
    // guarantees that _visit has a value for the lines below.
    if (!HasOpenedVisitedChests()) co_return;
    auto& world = *AGame::Service<WorldManager>();
    // Other chests are looked for only if the visit didn't change the mode. Otherwise the player
    // is first brought back to the mode from before.
    Stage otherStage = _visit->ModeBefore == world.CurrentStageDiffMode() ? FindStageWithChests(world) : nullptr;
    if (otherStage) co_return StayAtNewChests(otherStage);
    // Reads ModeBefore while the visit still exists, since ClearVisit empties it.
    StageDiffMode mode = ModeWithNewStage(world, _visit->ModeBefore);
    ClearVisit();
    world.SetStageMode(mode);
    // The stages are counted after the mode is set. With 8 unlocked stages the carousel scrolls to
    // index 7.
    _scrollView->ScrollToIndex(static_cast<int>(world.UnlockedStageInstances().size()) - 1);
}

void StageSelectorController::Describe(Engine::TypeBuilder<StageSelectorController>& type) {
    using Self = StageSelectorController;
    type.Base<AViewBehaviour>();
    type.Field<&Self::_scrollView>();
    type.Field<&Self::_visual>().FormerName("visualPreset");
    type.Field<&Self::_screenRaycastBlocker>().FormerName("raycastBlocker");
    type.Field<&Self::_delayBeforeChestArrivals>().AtLeast(0);
    type.Fields<&Self::_autoReturnToHighestUnlockedStage, &Self::_focusLastWinLevel>();
    // The placeholder must match the key that ShowLockOfNextStage passes to SetParameterValue. The
    // same holds for the two messages below and the code that fills them.
    type.Field<&Self::_nextStageLock>().Placeholders({"STAGE"});
    type.Field<&Self::_otherStageMessage>().Placeholders({"STAGE"});
    type.Field<&Self::_hardModeLockedMessage>().Placeholders({"STAGE"});
    type.Field<&Self::_hardModeLockedMessageColor>();
}

}  // namespace Entities::WorldProgress
