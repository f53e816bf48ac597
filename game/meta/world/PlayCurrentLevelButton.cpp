/*
 * Keeps the play button in step with the current stage and starts that stage on a click. OnShow
 * connects the signals of the world, the button and the carousel, and each change of stage, mode
 * or carousel position leads to a full Refresh. Refresh and OnClicked both build their level with
 * LevelOf, so the energy price on display and the price of the started level follow from the same
 * stage and mode. A click that fails for lack of energy leads to the shop or, failing that, to a
 * toast.
 */
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/deals/Deal.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/widgets/toasts/AInGameNotification.h"
#include "game/level/fight/run/LevelPlayHelper.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/meta/world/StageInstance.h"
#include "game/meta/world/StageSelectorScrollView.h"
#include "game/meta/world/WorldManager.h"

namespace Entities::WorldProgress {

using Level::LevelPlayHelper;
using Level::StageDiffMode;
using Orvo::Core::AGame;
using Orvo::Currencies::CurrencyAmount;
using Orvo::Currencies::DealResult;

// Makes a new context on each call, with the mode selected at that moment. Don't keep the result
// across a change of mode.
static std::shared_ptr<Level::ALevelContext> LevelOf(const StageInstance& stage) {
    return std::make_shared<Level::StageLevelContext>(stage.Definition(), stage.StageIndex(), stage.SelectedDiffMode());
}

// Starts the current stage and takes its price in energy.
class PlayCurrentLevelButton : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<PlayCurrentLevelButton>& type) {
        using Self = PlayCurrentLevelButton;
        type.Base<AViewBehaviour>();
        type.Fields<&Self::_playButton, &Self::_energyCostDisplay, &Self::_isStageDiffModeUnlockedToggle, &Self::_isStageCompletedToggle,
                    &Self::_notEnoughEnergyMessage, &Self::_carousel, &Self::_label, &Self::_text>();
        type.Field<&Self::_stageDiffModeMultiState>().Shows<StageDiffMode>();
        // The name must be the same as in ShowLabel, which fills in the number.
        type.Field<&Self::_otherStageText>().Placeholders({"STAGE"});
    }

protected:
    void OnShow() override {
        auto* world = AGame::Service<WorldManager>();
        // Refresh uses the WorldManager without a null check and relies on this test, as its
        // listeners are only added after it.
        if (!world || !_playButton) return;
        ListenWhileShown(_playButton->Clicked, {this, &PlayCurrentLevelButton::OnClicked});
        ListenWhileShown(world->CurrentStageChangedSignal, {this, &PlayCurrentLevelButton::Refresh});
        ListenWhileShown(world->StageModeChangedSignal, {this, &PlayCurrentLevelButton::Refresh});
        if (_carousel) ListenWhileShown(_carousel->CurrentStageChanged, {this, &PlayCurrentLevelButton::OnCarouselMoved});
        // The signals report only later changes, so the first state must be drawn here.
        Refresh();
    }

private:
    void Refresh() {
        WorldManager& world = *AGame::Service<WorldManager>();
        auto stage = world.GetCurrentStage();
        if (!stage) return;
        StageDiffMode mode = stage->SelectedDiffMode();
        if (_energyCostDisplay) _energyCostDisplay->SetAmount(LevelPlayHelper::GetPlayCost(*LevelOf(*stage)));
        if (_isStageDiffModeUnlockedToggle) _isStageDiffModeUnlockedToggle->SetState(world.IsStageDiffModeUnlocked(mode, stage->StageIndex()));
        // All stages up to the highest completed one count as completed. If that index is 4, the
        // toggle is on for stage index 4 and off for 5.
        if (_isStageCompletedToggle) _isStageCompletedToggle->SetState(world.GetHighestCompletedStageIndex(mode) >= stage->StageIndex());
        if (_stageDiffModeMultiState) _stageDiffModeMultiState->ApplyState(mode);
        ShowLabel(*stage);
    }
    void ShowLabel(const StageInstance& stage) const {
        if (!_label || !_carousel) return;
        // Compares a cell index with a stage index, so the carousel must have one cell for each
        // stage, in the same order. The text below uses StageNumber instead, which is the number
        // for players.
        bool isOtherStage = _carousel->CurrentCellIndex() != stage.StageIndex();
        _label->SetTerm(isOtherStage ? _otherStageText : _text);
        if (isOtherStage) _label->SetParameterValue("STAGE", stage.StageNumber());
    }
    void OnCarouselMoved(const StageScrollerItemData*) { Refresh(); }
    void OnClicked() {
        auto* world = AGame::Service<WorldManager>();
        auto stage = world ? world->GetCurrentStage() : nullptr;
        if (!stage) return;
        StageDiffMode mode = stage->SelectedDiffMode();
        // Refresh only shows the locked state through a toggle and doesn't disable the button, so
        // a click can still arrive for a locked mode.
        if (!world->IsStageDiffModeUnlocked(mode, stage->StageIndex())) {
            return Debug::LogError(
                fmt::format("Stage diff mode {} is not unlocked for stage {}. Cannot play.", Engine::EnumText(mode), stage->StageIndex()));
        }
        std::shared_ptr<Level::ALevelContext> level = LevelOf(*stage);
        // Needed after the attempt to play, to tell the shop which amount is missing.
        CurrencyAmount price = LevelPlayHelper::GetPlayCost(*level);
        Engine::Task<DealResult> play = Level::LevelManager::PlayAsync(level);  // the button may be destroyed before the level has loaded
        // Only a task that is already done can be judged here. One that is still running is left
        // alone, and its result isn't read.
        if (!play.IsDone() || play.Result() != DealResult::TooExpensive) return;
        // The shop itself explains that energy is missing, so no message is shown.
        if (AGame::Service<Orvo::Currencies::IShopping>() && Orvo::Currencies::IShopping::TryOpenShopForMissing({&price, 1})) return;
        // Reached only if there is no shopping service or it opened no shop for this price.
        Orvo::CustomUI::InGameNotifications::ShowToast(_notEnoughEnergyMessage);
    }

    Engine::Ref<Engine::Button> _playButton;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _energyCostDisplay;
    // The displays and toggles are optional: Refresh skips those that aren't set.
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _isStageDiffModeUnlockedToggle;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _isStageCompletedToggle;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _stageDiffModeMultiState;
    Orvo::Localization::EngineLocalizedString _notEnoughEnergyMessage;
    // If the carousel shows another stage than the current one, the label is _otherStageText, which may contain {STAGE}.
    Engine::Ref<StageSelectorScrollView> _carousel;
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _label;
    // _text is used while the carousel shows the current stage.
    Orvo::Localization::EngineLocalizedString _text, _otherStageText;
};

}  // namespace Entities::WorldProgress
