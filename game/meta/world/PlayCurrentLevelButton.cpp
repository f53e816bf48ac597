#include "game/meta/world/PlayCurrentLevelButton.h"

#include "engine/Log.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/ui/widgets/toasts/AInGameNotification.h"
#include "game/level/lifecycle/LevelManager.h"
#include "game/level/lifecycle/LevelPlayHelper.h"
#include "game/level/run/StageLevelContext.h"
#include "game/meta/world/WorldManager.h"

namespace Entities::WorldProgress {

using Level::LevelManager;
using Level::LevelPlayHelper;
using Orvo::Core::AGame;
using Orvo::Currencies::CurrencyAmount;
using Orvo::Currencies::ICurrencyManager;

static std::shared_ptr<Level::ALevelContext> LevelOf(const StageInstance& stage) {
    return std::make_shared<Level::StageLevelContext>(stage.Definition(), stage.StageIndex(), stage.SelectedDiffMode());
}

void PlayCurrentLevelButton::OnShow() {
    AViewBehaviour::OnShow();
    auto* world = AGame::Service<WorldManager>();
    if (!world || !_playButton) return;
    _playButton->Clicked.AddListener({this, &PlayCurrentLevelButton::OnClicked});
    world->CurrentStageChangedSignal.AddListener({this, &PlayCurrentLevelButton::Refresh});
    world->StageModeChangedSignal.AddListener({this, &PlayCurrentLevelButton::OnModeChanged});
    Refresh();
}

void PlayCurrentLevelButton::OnHide() {
    if (_playButton) _playButton->Clicked.RemoveListener({this, &PlayCurrentLevelButton::OnClicked});
    if (auto* world = AGame::Service<WorldManager>()) {
        world->CurrentStageChangedSignal.RemoveListener({this, &PlayCurrentLevelButton::Refresh});
        world->StageModeChangedSignal.RemoveListener({this, &PlayCurrentLevelButton::OnModeChanged});
    }
    AViewBehaviour::OnHide();
}

void PlayCurrentLevelButton::Refresh() {
    WorldManager& world = *AGame::Service<WorldManager>();
    auto stage = world.GetCurrentStage();
    if (!stage) return;
    StageDiffMode mode = stage->SelectedDiffMode();
    if (_energyCostDisplay) _energyCostDisplay->SetAmount(LevelPlayHelper::GetPlayCost(*LevelOf(*stage)));
    if (_isStageDiffModeUnlockedToggle) _isStageDiffModeUnlockedToggle->SetState(world.IsStageDiffModeUnlocked(mode, stage->StageIndex()));
    if (_isStageCompletedToggle) _isStageCompletedToggle->SetState(world.GetHighestCompletedStageIndex(mode) >= stage->StageIndex());
    if (_stageDiffModeMultiState) _stageDiffModeMultiState->ApplyState(mode);
}

// The button may be gone before the level is there.
static Engine::Task<> Play(std::shared_ptr<Level::ALevelContext> level, CurrencyAmount price) {
    try {
        co_await AGame::Service<LevelManager>()->StartLevelAsync(level);
    } catch (const std::exception& error) {
        Engine::Log::Error(fmt::format("The level didn't start: {}", error.what()));
        if (auto* currencies = AGame::Service<ICurrencyManager>()) currencies->AddCurrency(price);
    }
}

void PlayCurrentLevelButton::OnClicked() {
    auto* world = AGame::Service<WorldManager>();
    auto* currencies = AGame::Service<ICurrencyManager>();
    auto stage = world ? world->GetCurrentStage() : nullptr;
    auto* levels = AGame::Service<LevelManager>();
    // A second tap while the level comes up must not cost anything.
    if (!stage || !currencies || !levels || !levels->CanStartLevel()) return;
    StageDiffMode mode = stage->SelectedDiffMode();
    if (!world->IsStageDiffModeUnlocked(mode, stage->StageIndex())) {
        return Engine::Log::Error(
            fmt::format("Stage diff mode {} is not unlocked for stage {}. Cannot play.", Engine::EnumText(mode), stage->StageIndex()));
    }
    std::shared_ptr<Level::ALevelContext> level = LevelOf(*stage);
    CurrencyAmount price = LevelPlayHelper::GetPlayCost(*level);
    if (currencies->TrySpendCurrency(price)) {
        Play(level, price);
    } else if (!Orvo::Currencies::IShopping::TryOpenShop(price.Definition())) {
        Orvo::CustomUI::InGameNotifications::CustomUniversalNotificationEvent hint;
        hint.Translation = _notEnoughEnergyMessage;
        AGame::GlobalEventAggregator().Trigger(hint);
    }
}

void PlayCurrentLevelButton::Describe(Engine::TypeBuilder<PlayCurrentLevelButton>& type) {
    type.Base<AViewBehaviour>();
    type.Field("playButton", &PlayCurrentLevelButton::_playButton);
    type.Field("energyCostDisplay", &PlayCurrentLevelButton::_energyCostDisplay);
    type.Field("isStageDiffModeUnlockedToggle", &PlayCurrentLevelButton::_isStageDiffModeUnlockedToggle);
    type.Field("isStageCompletedToggle", &PlayCurrentLevelButton::_isStageCompletedToggle);
    type.Field("stageDiffModeMultiState", &PlayCurrentLevelButton::_stageDiffModeMultiState);
    type.Field("notEnoughEnergyMessage", &PlayCurrentLevelButton::_notEnoughEnergyMessage);
}
static const Engine::Described<PlayCurrentLevelButton> described;

}  // namespace Entities::WorldProgress
